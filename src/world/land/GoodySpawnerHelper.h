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

// Brings one find at most each time the city is loaded: from the time of oil on, or always (SupplyDropActive).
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
    bool m_searchForLoc = true;  // the one check of this load is still to come
};

}  // namespace game
