#pragma once

#include <string>

#include "engine/Component.h"

namespace client {

// Takes links that open a place in the game from later starts of the program, through a socket in the data folder that
// only its owner can use.
class LinkSocket : public engine::Component {
  public:
    // True when a running game has taken the link.
    static bool HandOver(const std::string& dataFolder, const std::string& link);

    explicit LinkSocket(const std::string& dataFolder);
    ~LinkSocket() override;
    void Update(float) override;

  private:
    std::string m_path;
    int m_socket = -1;
};

}  // namespace client
