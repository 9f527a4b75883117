/*
 * Holds the controllers of the windows for combat tests, which are nested. The window of tests
 * opens the army window for one test, and the army window fills one row for each configured unit.
 * Each passes a reference down and gets word of changes through a callback, so a row knows nothing
 * of the army window, nor the army window of the one that opened it.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "battle/training/windows/RepeatingButton.h"
#include "engine/ui/InputField.h"
#include "services/devtools/CombatTestConfig.h"
#include "ui/info/KeyValuePairListController.h"
#include "ui/manager/WindowController.h"

namespace game {

// One kind of unit in the army of a test.
class CombatTestArmyConfigSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> titleLabel{this, "titleLabel"}, quantityLabel{this, "quantityLabel"},
        levelLabel{this, "levelLabel"};
    engine::Bound<RepeatingButton> increaseQuantityButton{this, "increaseQuantityButton"},
        decreaseQuantityButton{this, "decreaseQuantityButton"};
    engine::Bound<engine::SceneObject> increaseLevelButton{this, "increaseLevelButton"},
        decreaseLevelButton{this, "decreaseLevelButton"};

    // Must come before the other methods, which read the unit through m_unit.
    void Init(const CombatTestConfig::Unit& unit, std::function<void()> onChanged);
    // Clamps both values and redraws the row, but doesn't report the change.
    void Set(int32_t quantity, int32_t level);
    void StepToAge(int32_t age, int32_t step);  // if that level belongs to the age
    void UpdateUI();
    TagEnum Key() const;  // of a mercenary, the kind of its level
    const CombatTestConfig::Unit& Unit() const { return *m_unit; }
    int32_t Quantity() const { return m_quantity; }
    int32_t Level() const { return m_level; }

  private:
    // Takes differences, not new values, and reports the change through m_onChanged.
    void Step(int32_t quantity, int32_t level);

    // Not owned: it points into the units of CombatTestConfig.
    const CombatTestConfig::Unit* m_unit = nullptr;
    // Levels start at 1, and a quantity is never below 0.
    int32_t m_quantity = 0, m_level = 1;
    std::function<void()> m_onChanged;
};

// Changes the army of a test.
class CombatTestArmyConfigWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> armyGrid{this, "armyGrid"};
    engine::Bound<CombatTestArmyConfigSlotController> armySlot{this, "armySlot"};
    engine::Bound<engine::Label> capLabel{this, "capLabel"}, nationLabel{this, "nationLabel"};
    engine::Bound<engine::SceneObject> globalIncreaseLevelButton{this, "globalIncreaseLevelButton"},
        globalDecreaseLevelButton{this, "globalDecreaseLevelButton"}, nationButton{this, "nationButton"},
        loadPredefinedArmyButton{this, "loadPredefinedArmyButton"}, setButton{this, "setButton"},
        clearButton{this, "clearButton"};

    void Init() override;
    void Show(CombatTest& test, std::function<void()> onSet);

  private:
    void StepAge(int32_t step);
    void UpdateUI();
    void LoadPredefinedArmy();
    void Set();

    // Not owned: the rows are objects in armyGrid, in the order of the configuration's units.
    std::vector<CombatTestArmyConfigSlotController*> m_slotControllers;
    // Null until Show. Set writes straight into this test, which therefore has to outlive the
    // editing.
    CombatTest* m_test = nullptr;
    std::function<void()> m_onSet;
    // Starts as the test's age at Show. Stepping it changes the rows and caps here, but not the
    // test's own age.
    int32_t m_age = 1;
};

// Tries a battle with a given army against a stored city. From its first opening on, the player's state isn't saved.
class CombatTestWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> ctGrid{this, "ctGrid"}, ctSlot{this, "ctSlot"},
        attackButton{this, "attackButton"}, chooseArmyButton{this, "chooseArmyButton"};
    engine::Bound<engine::Label> mapNameLabel{this, "mapNameLabel"};
    engine::Bound<engine::InputField> overrideMapName{this, "overrideMapName"};
    engine::Bound<KeyValuePairListController> armyListController{this, "armyListController"};

    static void Toggle();
    void Init() override;

  private:
    void Select(size_t index);
    void UpdateUI();
    void Attack();

    // May lie past the end when there are no tests, so users check it against the size first.
    size_t m_selected = 0;
};

}  // namespace game
