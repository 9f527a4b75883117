#pragma once

#include <chrono>
#include <cstdint>
#include <iosfwd>
#include <string>
#include <vector>

namespace game {

// How long a step of saving took and how many bytes it wrote.
struct BXmlStat {
    std::string title;
    double elapsedTime = 0;  // seconds
    int64_t elapsedMemory = 0;
    std::string ToString() const;
};

struct BXmlStats {
    std::vector<BXmlStat> stats;
    void AddStat(BXmlStat stat) { stats.push_back(std::move(stat)); }
    std::string ToString() const;
};

// Measures from its construction to its destruction, and adds the result to `output`.
class BXmlScopedStat {
  public:
    BXmlScopedStat(BXmlStats& output, std::string title, std::ostream& stream);
    BXmlScopedStat(const BXmlScopedStat&) = delete;
    ~BXmlScopedStat();

  private:
    BXmlStats& output;
    std::string title;
    std::ostream& stream;
    int64_t startMemory;
    std::chrono::steady_clock::time_point m_start;
};

}  // namespace game
