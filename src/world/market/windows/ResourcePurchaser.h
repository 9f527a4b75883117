#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "config/tags/TagEnum.h"

namespace game {

// Offers a resource that an action lacks. The first offers are for just the missing amount; a player who keeps running
// short then gets the window with whole packages.
class ResourcePurchaser {
  public:
    using Action = std::function<void()>;
    static constexpr uint8_t DEFAULT_NUM_TAPS = 2;

    explicit ResourcePurchaser(uint8_t numTapsBeforeBulk = DEFAULT_NUM_TAPS) : m_numTapsBeforeBulk(numTapsBeforeBulk) {}

    void ResetNumTaps() { m_numTaps = 0; }
    void ShowPopup(int32_t needAmount, TagEnum costType, const std::string& categoryName, const std::string& objectName,
                   int32_t objectLevel, const Action& onSingleComplete, const Action& onBulkComplete);

  private:
    uint8_t m_numTapsBeforeBulk, m_numTaps = 0;
};

}  // namespace game
