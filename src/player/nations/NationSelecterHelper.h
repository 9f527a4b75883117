#pragma once

#include <cstdint>
#include <vector>

#include "core/flow/StateMachine.h"
#include "world/entity/EntityHelper.h"

namespace game {

class PlayerModel;

class NationSelecterHelperConfig {};  // a marker

// The town hall's part in the choice of a nation. While it leaves the third age it asks for one; a player of a later
// age without one is asked at once. From a certain age on a revolution changes the nation, for crowns.
class NationSelecterHelper final : public EntityHelper {
  public:
    static constexpr const char *STATE_IDLE = "state_idle",
                                *STATE_SELECTING_DESIRED_NATION = "state_selecting_desired_nation",
                                *STATE_SELECTING_NATION = "state_selecting_nation";

    using EntityHelper::EntityHelper;

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void SimTick() override { m_stateMachine.Tick(); }
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;

    bool IsSelectingNation() const;  // the window is open, or is about to
    void OnInstantUpgrade();
    void OnNationSelected(TagEnum nation);

    static int32_t GetRevolutionCost(const PlayerModel& player, int32_t changesMade);
    static int32_t GetRevolutionCost(const PlayerModel& player);
    void OfferRevolution(TagEnum suggested = {});      // or explains why there is none now
    void Revolt(TagEnum nation, int32_t changesMade);  // asks for crowns if there are too few

  private:
    void WatchPlayer();
    void MoveBusyCitizensOut();
    void Celebrate(TagEnum nation);

    StateMachine m_stateMachine;
    int32_t m_levelAtTimeOfDesiredNationSelect = 0;
    bool m_desiresToEmigrate = false, m_didRespondToEmigrationRequest = false;  // kept for saved towns
};

}  // namespace game
