#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "social/chat/windows/DonateTroopsWinController.h"
#include "social/war/WorldWarDotData.h"
#include "social/war/windows/WorldWarStrongholdTroopsSortMenuController.h"
#include "ui/toolkit/RecyclingGrid.h"

namespace game {

// Gives troops and tactics to an ally's base on planning day. A troop leaves its camp when the server has taken it; a
// tactic leaves at once, and comes back when it is refused.
class WorldWarDonateTroopsWinController final : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    static constexpr size_t SLOTS_PER_ROW = 4;

    Part container{this, "container"}, rowObj{this, "rowObj"};
    engine::Bound<DonateTroopsSlotController> slot{this, "slot"};
    engine::Bound<engine::Button> troopsTab{this, "troopsTab"}, strongholdTab{this, "strongholdTab"};
    Text troopsCapacityLabel{this, "troopsCapacityLabel"}, strongholdCapacityLabel{this, "strongholdCapacityLabel"};
    Text ownerLabel{this, "ownerLabel"};
    Part strongholdEmptyLabel{this, "strongholdEmptyLabel"}, sortDropdownButton{this, "sortDropdownButton"};
    Text sortDropdownLabel{this, "sortDropdownLabel"};
    engine::Bound<WorldWarStrongholdTroopsSortMenuController> sortMenu{this, "sortMenu"};

    void Init() override;
    void Open(const std::string& territoryName);
    void UpdateTerritory(const std::string& territoryName);  // while it is open
    void UpdateSlots(bool resetToOrigin);
    void OnArmyChanged();
    bool CanDonateTroopSpell(TagEnum tactic, bool printErrors) const;
    void DonateTactic(TagEnum tactic);

  private:
    WorldWarDotData* Base() const;  // null if another war has begun
    void OpenTab(bool isStronghold);
    void TryOpenStronghold();
    void Sort();
    void FillRow(int row, engine::SceneObject& rowObject);
    void InitSlot(DonateTroopsSlotController& slot, TagEnum troop);
    void InitTroopSpellSlot(DonateTroopsSlotController& slot, TagEnum tactic);
    void UpdateCapacityLabel();
    bool CanDonate(TagEnum troop, int32_t housing, bool printErrors) const;
    void DonateTroop(TagEnum troop);
    std::vector<TagEnum>& Kinds() { return m_isStronghold ? m_donatableTroopSpells : m_donatableTroops; }

    std::string m_territoryName;
    std::vector<TagEnum> m_donatableTroops, m_donatableTroopSpells;
    bool m_isStronghold = false;
    InfiniteScrollingGridHelper m_infScroller;
};

}  // namespace game
