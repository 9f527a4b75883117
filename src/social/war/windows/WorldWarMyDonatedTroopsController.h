#pragma once

#include <tuple>
#include <vector>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "social/war/WorldWarDotData.h"

namespace game {

// What allies have given to the player's base: a tile for each kind of troop and tactic.
class WorldWarMyDonatedTroopsController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;

    Part grid{this, "donatedGrid"}, strongholdGrid{this, "donatedTacticsGrid"}, troopSlot{this, "donatedSlot"};
    Part closeButton{this, "donatedCloseButton"};
    Part noTroopsLabel{this, "noTroopsLabel"}, noTacticsLabel{this, "noTacticsLabel"};
    engine::Bound<engine::Label> capacityLabel{this, "capacityLabel"};
    engine::Bound<engine::Label> strongholdCapacityLabel{this, "strongholdCapacityLabel"};
    engine::Bound<engine::Image> allianceSprite{this, "allianceSprite"};

    void Init();
    void Open(const WorldWarDotData& dot);
    void Follow(const WorldWarDotData& dot);  // the same, if it is open and shows something else
    void Close();
    void UpdateUI(const WorldWarDotData& dot);  // only how full the base is
    void OnEnable() override;
    void OnDisable() override;

  private:
    using Donations = std::vector<std::tuple<TagEnum, int32_t, TagEnum>>;  // kinds, levels and nations

    static Donations ListOf(const WorldWarDotData& dot);
    void ShowTroops(const WorldWarDotData& dot);
    void ShowTactics(const WorldWarDotData& dot);
    void AddRemoval(engine::SceneObject& tile, const TroopModel& troop);
    void Remove(const TroopModel& troop);
    static void OnRemoved(WorldWarMyDonatedTroopsController* panel, const TroopModel& troop);

    Donations m_shown;
};

}  // namespace game
