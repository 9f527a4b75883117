#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/io/JsonValue.h"

namespace game {

// One slot of the port. Times are seconds on the server's clock.
struct ExpeditionInfo {
    int32_t id = 0;
    std::string state;  // EMPTY, FILLED (on offer), ACTIVE, COMPLETE or COMPLETE_INSTANT
    bool hasCitizenDiscount = false;
    TagEnum general{};                    // who goes along; NULL_TAG: none
    std::vector<TagEnum> generalRewards;  // empty until the server has drawn them
    int32_t citizens = 0;
    double startTime = 0, duration = 0;
    double refreshTime = 0;  // when the slot gets a new offer

    double GetTimeLeft() const;  // 0 unless its ship is away
    bool IsAway() const { return GetTimeLeft() > 0; }
    bool IsClaimable() const { return startTime > 0 && !IsAway(); }
};

// The port's expeditions, as the server last told them.
class ExpeditionData {
  public:
    void LoadData(const JsonValue& record);
    const std::vector<ExpeditionInfo>& GetCurrentExpeditions() const { return m_slots; }
    const ExpeditionInfo* GetExpeditionInfo(int index) const;  // null for an index of no slot, such as -1
    void SetState(int index, std::string state);               // ahead of the server's answer

  private:
    std::vector<ExpeditionInfo> m_slots;
};

}  // namespace game
