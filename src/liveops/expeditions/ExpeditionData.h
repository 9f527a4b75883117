#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/io/JsonValue.h"
#include "engine/Pending.h"

namespace game {

struct ExpeditionInfo {
    int32_t id = 0;
    std::string state;  // "ACTIVE" while its ship is away
    bool hasCitizenDiscount = false;
    TagEnum general{};                    // who has gone along; NULL_TAG: none
    std::vector<TagEnum> generalRewards;  // empty until the server has drawn them
};

// The port's expeditions.
class ExpeditionData {
  public:
    PENDING("expeditions: until then their record is kept as it came");
    void LoadData(JsonValue record) { m_record = std::move(record); }
    std::vector<ExpeditionInfo> GetCurrentExpeditions() const { return {}; }
    const ExpeditionInfo* GetExpeditionInfo(int /*index*/) const { return nullptr; }

  private:
    JsonValue m_record;
};

}  // namespace game
