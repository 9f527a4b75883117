#pragma once

#include <vector>

#include "world/buildings/AgeTable.h"
#include "world/entity/EntityHelper.h"
#include "world/land/Spawning.h"

namespace game {

struct BXmlNode;

class DebrisSpawnerHelperConfig {
  public:
    explicit DebrisSpawnerHelperConfig(const BXmlNode& node);

    std::vector<Spawning::Choice> debris;
    AgeTable<double> respawnRates;  // seconds
    AgeTable<int> maxDebrisOnMap;
};

// Lets one tree or rock grow at most each time the city is loaded.
class DebrisSpawnerHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    double RespawnRate() const;
    int MaxDebris() const;
    TagEnum GetRandomDebris() const;

    void Reset() override;
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

  private:
    const DebrisSpawnerHelperConfig& Config() const;

    double m_lastSpawnTime = 0;
    bool m_searchForLoc = true;  // cleared by the one check of each load
};

}  // namespace game
