#pragma once

#include <string>
#include <utility>

#include "core/io/JsonValue.h"
#include "engine/Pending.h"

namespace game {

// One of the museum's pieces, as far as its picture goes.
struct Artifact {
    std::string atlas;
    int cell = 0;  // in that image
    int shaderNum = 0, quality = 0;
};

// The museum's artifacts and exhibitions.
class MuseumData {
  public:
    PENDING("the museum: its artifacts and what they add; until then the records are kept as they came");
    void LoadData(JsonValue record) { m_record = std::move(record); }
    void LoadDailyData(JsonValue record) { m_daily = std::move(record); }  // today's artifact
    void LoadDataForReplay(JsonValue record) { m_record = std::move(record); }
    const JsonValue& GetSaveData() const { return m_record; }
    void LoadNonPersistentBonuses(bool /*isWorldWar*/) {}
    void ReloadNonPersistentBonuses(bool /*isWorldWar*/) {}
    void RemoveAllWorldWarArtifactsFromActive() {}

  private:
    JsonValue m_record, m_daily;
};

}  // namespace game
