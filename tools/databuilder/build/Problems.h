#pragma once
#include <mutex>
#include <string>
#include <vector>

namespace databuilder {

// Collects the errors in the data. Steps go on after a problem, so that one run shows them all.
class Problems {
  public:
    // "data/art/units.xml: archer: colour: expected a colour such as #c4532f, found 'red'"
    void Add(const std::string& file, const std::string& entry, const std::string& message);
    bool Any() const;
    std::vector<std::string> All() const;

  private:
    mutable std::mutex m_mutex;
    std::vector<std::string> m_messages;
};

}  // namespace databuilder
