#pragma once

#include <functional>
#include <string>
#include <vector>

#include "battle/army/TroopModel.h"
#include "engine/Ref.h"
#include "engine/Task.h"
#include "world/entity/EntityHelper.h"
#include "world/items/LootTable.h"
#include "world/rules/Reminder.h"

namespace game {

class SupplyDropHelperConfig;

class TownHallHelperConfig {};  // a marker

// The centre of a city. Buildings that a road joins to it earn and withstand more; troops that allies donate stay here;
// and it knows what the next age will bring.
class TownHallHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnNewWorldWakeup() override;
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;

    // --- roads
    // Updates the connections of the current city's town hall. Call it after anything is built, moved or removed.
    static void CheckCurrentTownHall(bool showMessages);
    void CheckTownHallConnections(bool showMessages);
    void UpdateConnections() { CheckTownHallConnections(false); }
    bool IsConnected(const EntityController& building) const;
    int GetRoadHealthBonus() const;
    void CheckAndApplyWonderRoadBonus(EntityController& wonder) const;  // for a wonder that has just been finished
    int GetWonderRoadBonus() const;                                     // sum over all connected wonders

    // --- donated troops
    bool CanDonate() const;                  // its owner may ask the alliance for some
    void AddDonatedTroop(TroopModel troop);  // they walk in
    void ClearDonatedTroops() { m_donatedTroops.clear(); }
    std::vector<TroopModel>& GetDonatedTroops() { return m_donatedTroops; }
    bool HasDonatedTroops() const;
    void OnDonatedTroopDeath(const EntityController& troop);  // removes the group that the troop belongs to

    // --- rewards of the next age. They are empty until the server has replied; then onGot runs.
    static const SupplyDropHelperConfig* FindSupplyDropOfAge(int age);  // that its visitor brings; null: none
    const std::vector<LootItem>& GetAgeUpRewards(std::function<void()> onGot);
    void ClearAgeUpRewards() { m_ageUpRewards.clear(); }

  private:
    // The bonus given to each building, so that exactly this amount is taken back even if the road's value has changed.
    struct Connection {
        engine::Ref<EntityController> building;
        int toll = 0, health = 0;
    };

    void Connect(EntityController& building, bool showMessages);
    void Disconnect(const Connection& connection, bool showMessages);
    void RenewHealthBonus();
    void AddNationRow(std::vector<InfoBarData>& list) const;
    void AddRoadRow(std::vector<InfoBarData>& list) const;
    engine::Task WalkIn(TroopModel troop);

    std::vector<Connection> m_entitiesConnectedToTownHall;  // without the town hall itself
    std::vector<TroopModel> m_donatedTroops;
    std::vector<LootItem> m_ageUpRewards;
    int32_t m_ageOfRewards = 0;
    bool m_ageUpRewardsRequestInFlight = false;
    Reminder m_reminder;
};

}  // namespace game
