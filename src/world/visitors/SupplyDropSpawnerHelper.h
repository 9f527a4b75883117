#pragma once

#include <deque>

#include "world/entity/EntityHelper.h"
#include "world/visitors/SupplyDropLoot.h"

namespace game {

struct SupplyDropEventConfig;

class SupplyDropSpawnerHelperConfig {};  // a marker

// While a supply-drop event runs, it fetches the drops from the server and puts them into the city.
class SupplyDropSpawnerHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    static void EnsureSpawner();  // at home, during an event; it isn't saved
    void Reset() override;
    void SimTick() override;

  private:
    void Fetch(const SupplyDropEventConfig& event);
    void GetSupplyDropsCallback(const SupplyDropEventConfig& event, const JsonValue& reply);
    void DeleteOldSupplyDrops(const SupplyDropEventConfig& event);
    bool Place(const SupplyDropLoot& loot, const SupplyDropEventConfig& event);

    std::deque<SupplyDropLoot> m_supplyDropsToSpawn;
    std::string m_eventHash;
    double m_nextFetchTime = 0, m_nextPlaceTime = 0;
    bool m_fetchingSupplyDrops = false;
};

}  // namespace game
