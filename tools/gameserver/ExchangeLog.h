#pragma once

#include <fstream>
#include <string>

#include "Service.h"

namespace gameserver {

// Writes each request of the game and its answer to a file, as a line of JSON, for checks of the protocol
// (tests/scenarios/exchanges.py). The lines stand in the order in which the server has answered.
class ExchangeLog {
  public:
    explicit ExchangeLog(const std::string& file);  // none: nothing is written

    bool IsOpen() const { return m_file.is_open(); }
    void Add(const Route& route, const Call& call, const std::string& request, const std::string& answer);

  private:
    std::ofstream m_file;
};

}  // namespace gameserver
