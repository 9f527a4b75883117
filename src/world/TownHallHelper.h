#pragma once

#include <memory>
#include <vector>

#include "engine/Ref.h"
#include "world/EntityHelper.h"

namespace game {

class TownHallHelperConfig {};  // a marker

// The centre of a city. Buildings that a road joins to it earn and withstand more; troops that allies donate stay here.
class TownHallHelper final : public EntityHelper {
  public:
    explicit TownHallHelper(EntityController& entity);
    ~TownHallHelper() override;

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnNewWorldWakeup() override;
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;

    // --- roads
    // Of the city that is shown, once it stands: after whatever is built, moved or removed.
    static void CheckCurrentTownHall(bool showMessages);
    void CheckTownHallConnections(bool showMessages);
    void UpdateConnections() { CheckTownHallConnections(false); }
    bool IsConnected(const EntityController& building) const;
    int GetRoadHealthBonus() const;

    bool CanDonate() const;

  private:
    // What each building was given, so that just this is taken back, whatever the road is worth by then.
    struct Connection {
        engine::Ref<EntityController> building;
        int toll = 0, health = 0;
    };

    int OwnerTotal(TagEnum stat) const;
    void Connect(EntityController& building, bool showMessages);
    void Disconnect(const Connection& connection, bool showMessages);
    void ShowConnection(EntityController& building, bool isGained) const;
    void AddNationRow(std::vector<InfoBarData>& list) const;
    void AddRoadRow(std::vector<InfoBarData>& list) const;
    void RemindOfDonations();

    std::vector<Connection> m_entitiesConnectedToTownHall;  // without the town hall itself
    std::unique_ptr<JsonValue> m_donatedTroops;
    double m_reminderStartTime = 0, m_reminderInterval = 0;
    bool m_force = false;  // the last chance to remind was missed
};

}  // namespace game
