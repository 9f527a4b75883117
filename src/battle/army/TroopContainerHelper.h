#pragma once

#include <cstdint>
#include <vector>

#include "battle/training/TroopBucket.h"
#include "engine/Ref.h"
#include "engine/Task.h"
#include "world/entity/EntityHelper.h"

namespace game {

class BattleConsumptionHistory;
struct BXmlNode;

class TroopContainerHelperConfig {
  public:
    explicit TroopContainerHelperConfig(const BXmlNode&) {}
};

// The saved record of the troops that a building houses. The figures that stand beside the building belong to its
// TroopCampHelper, and are made from this record when the world wakes up.
class TroopContainerHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Reset() override;
    void OnRemovedFromSimulation() override { Reset(); }
    void OnNewWorldWakeup() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;  // also removes the troops that the last battle spent
    void UpdateSecondaryDisplay() override;

    // --- the record; the caller checks the capacity and saves
    void AddTroop(TagEnum type);
    void RemoveTroop(TagEnum type);
    void RemoveTroopType(TagEnum type);
    void RemoveAllTroops() { m_troops.clear(); }
    bool HasTroop(TagEnum type) const { return GetTroopCount(type) > 0; }
    int32_t GetTroopCount(TagEnum type) const;
    int32_t GetTroopCount() const;
    std::vector<TagEnum> GetTroopsByTagEnum() const;  // also kinds whose count has fallen to 0
    int32_t TrueTypeCount() const;
    int32_t GetTroopPopulation() const;
    int32_t GetTroopCapacity() const;  // in units, not in housing
    bool IsAtTroopCapacity() const { return GetTroopCount() >= GetTroopCapacity(); }

    // --- info and upgrade windows (TroopContainerInfo.cpp)
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

  private:
    using Units = std::vector<engine::Ref<EntityController>>;

    TroopData& EntryOf(TagEnum type);
    void ProcessBattleHistory();
    int32_t RemoveSpent(TagEnum type, int32_t spent, const BattleConsumptionHistory& history);
    Units SpawnUnits(const EntityController* spawnPoint);
    void SpawnTroops();
    void SpawnReturningTroops();
    engine::Task WalkBackOneAtATime(Units troops);
    bool ShowsArmyRows() const;
    int32_t GetShownCapacity() const;

    std::vector<TroopData> m_troops;  // one entry per kind
    engine::TaskHandle m_walkBack;
};

}  // namespace game
