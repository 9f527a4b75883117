#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "core/io/JsonValue.h"
#include "engine/Pending.h"

namespace game {

// The player's university research.
class MasteryData {
  public:
    PENDING("the university: its skills and what they add; until then the record is kept as it came");
    void LoadData(JsonValue record, bool /*shouldProcessTree*/) { m_record = std::move(record); }
    void LoadNonPersistentBonuses(bool /*isWorldWar*/) {}
    std::vector<int32_t> GetCurrentSkillsBeingResearched() const { return {}; }
    const JsonValue& GetSaveData() const { return m_forReplay; }  // the levels alone, by skill
    void SetDataForReplay(JsonValue levels) { m_forReplay = std::move(levels); }

  private:
    JsonValue m_record, m_forReplay;
};

}  // namespace game
