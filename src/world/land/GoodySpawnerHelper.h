#pragma once

#include <vector>

#include "world/buildings/AgeTable.h"
#include "world/entity/EntityHelper.h"
#include "world/land/Spawning.h"

namespace game {

struct BXmlNode;

class GoodySpawnerHelperConfig {
  public:
    struct OfAge {
        double respawnTime = 0;  // seconds
        int totalMax = 0;
        std::vector<Spawning::Choice> goodies;
    };

    explicit GoodySpawnerHelperConfig(const BXmlNode& node);
    AgeTable<OfAge> goodiesByAge;
};

// Spawns at most one find each time the city is loaded. Before the player has oil, it needs
// GlobalVars::SupplyDropActive.
class GoodySpawnerHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    double RespawnRate() const;  // seconds
    int MaxTotalDebris() const { return GetConfig().totalMax; }
    TagEnum GetGoody() const { return Spawning::Draw(GetConfig().goodies); }

    void Reset() override;
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

  private:
    const GoodySpawnerHelperConfig::OfAge& GetConfig() const;

    double m_lastSpawnTime = 0;
    bool m_searchForLoc = true;  // cleared by the one check of each load
};

}  // namespace game
