#pragma once

#include <functional>

#include "battle/army/TroopComparer.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// Chooses how the window that donates troops sorts its list. A second tap on the same row turns the order round. Troops
// and tactics each keep their own order.
class WorldWarStrongholdTroopsSortMenuController : public engine::Controller {
  public:
    using SortType = TroopComparer::SortType;
    struct Order {
        SortType sort;
        bool isAscending;
    };

    engine::Bound<engine::SceneObject> grid{this, "sortGrid"}, buttonSlot{this, "buttonSlot"};

    // onSort also runs when the window opens or changes its tab.
    void Init(engine::Label& dropdownLabel, std::function<void()> onSort);
    void Reset();                          // call it whenever the window opens
    void UpdateSorting(bool showTactics);  // the other tab is opened
    Order Current() const { return m_orders[m_isSortingTroopSpells]; }
    void OnEnable() override;
    void OnDisable() override;

  private:
    void Choose(SortType sort);
    void ApplySort();
    void ShowTexts();

    engine::Ref<engine::Label> sortDropdownLabel;
    std::function<void()> m_onSort;
    Order m_orders[2] = {};  // of troops, and of tactics
    bool m_isSortingTroopSpells = false;
};

}  // namespace game
