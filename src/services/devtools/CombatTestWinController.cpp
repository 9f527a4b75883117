/*
 * Lets developers pick a trial battle, change its army and start the attack. The window of tests
 * keeps only an index into the shared CombatTestConfig and redraws itself from there. It hands the
 * selected test to the army window, whose rows hold quantities and levels of their own until Set
 * writes them back and calls onSet. Attack then reads the test's lists, puts spells and troops in
 * place and starts the battle, so changes in the rows that weren't set have no effect on it.
 */
#include "services/devtools/CombatTestWinController.h"

#include <fmt/format.h>

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/session/MainBattle.h"
#include "battle/tactics/SpellConfig.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "services/devtools/DeveloperWindow.h"
#include "services/devtools/NationButton.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/buildings/Age.h"

namespace game {

namespace {

const engine::TemplateComponent<CombatTestArmyConfigSlotController> s_armyConfigSlot(
    "CombatTestArmyConfigSlotController");

// StepAge keeps the age within these two, both included.
constexpr int32_t YOUNGEST_TEST = 2, OLDEST_TEST = 9;

// A spell without a configuration is shown by its tag.
std::string SpellTitle(TagEnum spell, int32_t level) {
    const auto config = SpellConfig::Get(spell);
    return fmt::format("{} (Level {})", config ? config->GetDisplayName() : ToText(spell), level);
}

// A kind that is missing from the levels counts as level 1.
int32_t LevelOf(const CombatTest::Counts& levels, TagEnum kind) {
    const int32_t* level = levels.Find(kind);
    return level ? *level : 1;
}

}  // namespace

// --- a unit's row

void CombatTestArmyConfigSlotController::Init(const CombatTestConfig::Unit& unit, std::function<void()> onChanged) {
    // The row keeps a pointer into the configuration's units, so that list must stay in place as
    // long as the row is used. It is set first because UpdateUI reads it.
    m_unit = &unit;
    m_onChanged = std::move(onChanged);
    increaseQuantityButton->SetAction([this] { Step(1, 0); });
    decreaseQuantityButton->SetAction([this] { Step(-1, 0); });
    Util::OnTap(increaseLevelButton, "army_higher", [this] { Step(0, 1); });
    Util::OnTap(decreaseLevelButton, "army_lower", [this] { Step(0, -1); });
    UpdateUI();
}

// Brings both values into range: with 10 levels, level 12 becomes 10 and level 0 becomes 1. The
// inner max keeps the upper bound at 1 for a unit without levels, as clamp needs bounds in order.
// It doesn't call m_onChanged, so a caller that sets many rows updates the totals once at the end.
void CombatTestArmyConfigSlotController::Set(int32_t quantity, int32_t level) {
    m_quantity = std::max(0, quantity);
    m_level = std::clamp(level, 1, std::max(1, static_cast<int32_t>(m_unit->levels.size())));
    UpdateUI();
}

void CombatTestArmyConfigSlotController::Step(int32_t quantity, int32_t level) {
    Set(m_quantity + quantity, m_level + level);
    m_onChanged();
}

// Moves by one level at most, and only if that level belongs to exactly this age. At level 3 with
// a step of 1 and age 5, the row goes to level 4 if the age of level 4 is 5, and otherwise stays
// at 3.
void CombatTestArmyConfigSlotController::StepToAge(int32_t age, int32_t step) {
    for (const auto& level : m_unit->levels)
        if (level.level == m_level + step && level.age == age) return Set(m_quantity, level.level);
}

// The level picks a mercenary's tag, so stepping the level changes the key under which the row is
// counted and stored. If no level matches, the unit's own key is used.
TagEnum CombatTestArmyConfigSlotController::Key() const {
    const auto found = std::ranges::find(m_unit->levels, m_level, &CombatTestConfig::Unit::Level::level);
    return m_unit->type == TagEnum::mercenary && found != m_unit->levels.end() ? found->type : m_unit->key;
}

void CombatTestArmyConfigSlotController::UpdateUI() {
    const bool isSpell = m_unit->type == TagEnum::spell;
    titleLabel->SetText(isSpell ? SpellTitle(m_unit->key, m_level) : TroopConfig::GetDisplayName(Key(), m_level));
    quantityLabel->SetText(std::to_string(m_quantity));
    levelLabel->SetText(std::to_string(m_level));
}

// --- the army

void CombatTestArmyConfigWinController::Init() {
    WindowController::Init();
    for (const CombatTestConfig::Unit& unit : CombatTestConfig::Instance().units) {
        // Each unit gets a copy of the template row, in the order of the configuration.
        CombatTestArmyConfigSlotController& slot = Util::AddCopy(*armySlot, *armyGrid);
        slot.Object().SetName("army_" + ToText(unit.key));
        slot.Init(unit, [this] { UpdateUI(); });
        slot.Object().SetActive(true);
        m_slotControllers.push_back(&slot);
    }
    Util::OnTap(globalIncreaseLevelButton, "army_later_age", [this] { StepAge(1); });
    Util::OnTap(globalDecreaseLevelButton, "army_earlier_age", [this] { StepAge(-1); });
    Util::OnTap(nationButton, "army_nation", [this] {
        TakeNextNation();
        UpdateUI();
    });
    Util::OnTap(loadPredefinedArmyButton, "army_load", [this] { LoadPredefinedArmy(); });
    Util::OnTap(setButton, "army_set", [this] { Set(); });
    Util::OnTap(clearButton, "army_clear", [this] {
        // This empties the rows only. The test keeps its army until Set.
        for (auto* slot : m_slotControllers) slot->Set(0, 1);
        UpdateUI();
    });
}

void CombatTestArmyConfigWinController::Show(CombatTest& test, std::function<void()> onSet) {
    m_test = &test;
    m_onSet = std::move(onSet);
    // Test and age must be in place before LoadPredefinedArmy, which reads the test and then draws
    // the title and caps for the age.
    m_age = test.age;
    LoadPredefinedArmy();
    WinMgr::SetActiveAnimated(&Object(), true);
}

void CombatTestArmyConfigWinController::StepAge(int32_t step) {
    const int32_t age = std::clamp(m_age + step, YOUNGEST_TEST, OLDEST_TEST);
    // At the end of the range the age doesn't change: from 9, a step of 1 is clamped back to 9.
    // Without this return, a row with another level of that age would still move.
    if (age == m_age) return;
    for (auto* slot : m_slotControllers) slot->StepToAge(age, step);
    m_age = age;
    UpdateUI();
}

// Adds up the army from the rows. Troops count by quantity times queue cost, so 10 troops of cost
// 3 make 30, while a spell counts as one whatever its level. Generals are in none of the sums. The
// caps are only shown beside the sums and limit nothing.
void CombatTestArmyConfigWinController::UpdateUI() {
    int32_t army = 0, mercs = 0, spells = 0;
    for (const auto* slot : m_slotControllers) {
        if (slot->Unit().type == TagEnum::troop)
            army += slot->Quantity() * TroopConfig::GetQueueCost(slot->Key(), slot->Level());
        else if (slot->Unit().type == TagEnum::mercenary)
            mercs += slot->Quantity() * TroopConfig::GetMercenaryCost(slot->Key(), 1);
        else if (slot->Unit().type == TagEnum::spell)
            spells += slot->Quantity();
    }
    const CombatTestConfig::CapInfo* found = CombatTestConfig::Instance().caps.Find(m_age);
    // An age without an entry shows caps of 0.
    const CombatTestConfig::CapInfo caps = found ? *found : CombatTestConfig::CapInfo();
    SetTitle(Age::GetAgeName(m_age));
    nationLabel->SetText(NationConfig::GetDisplayName(Main::pm()->GetNation()));
    capLabel->SetText(fmt::format("Recommended Caps: Army {}/{}   Mercs {}/{}   Spells {}/{}", army, caps.troops, mercs,
                                  caps.mercs, spells, caps.spells));
}

// Fills the rows from the test and drops what was changed since the last Set. A row takes the
// first of its levels whose tag is in the test's list. For a mercenary that level is also the one
// to show: if the tag of level 3 is listed with a count of 4, the row becomes 4 at level 3. For
// other units the level comes from the test's list of levels.
void CombatTestArmyConfigWinController::LoadPredefinedArmy() {
    for (auto* slot : m_slotControllers) {
        const bool isSpell = slot->Unit().type == TagEnum::spell;
        const auto& counts = isSpell ? m_test->spellList : m_test->troopValueList;
        const auto& levels = isSpell ? m_test->spellLevelList : m_test->troopLevelList;
        // A row whose unit isn't in this test must not keep the numbers of the test before.
        slot->Set(0, 1);
        for (const auto& level : slot->Unit().levels) {
            const int32_t* count = counts.Find(level.type);
            if (!count) continue;
            slot->Set(*count, slot->Unit().type == TagEnum::mercenary ? level.level : LevelOf(levels, level.type));
            break;
        }
    }
    UpdateUI();
}

void CombatTestArmyConfigWinController::Set() {
    // The lists are emptied first, so a unit whose quantity is now 0 disappears from the test.
    for (CombatTest::Counts* list :
         {&m_test->troopValueList, &m_test->troopLevelList, &m_test->spellList, &m_test->spellLevelList})
        list->Clear();
    for (const auto* slot : m_slotControllers) {
        if (slot->Quantity() < 1) continue;
        const bool isSpell = slot->Unit().type == TagEnum::spell, isMerc = slot->Unit().type == TagEnum::mercenary;
        // A general is stored once, whatever quantity the row shows. A mercenary is stored at
        // level 1, since its key stands for the level.
        const bool isGeneral = slot->Unit().type == TagEnum::general;
        (isSpell ? m_test->spellList : m_test->troopValueList).Set(slot->Key(), isGeneral ? 1 : slot->Quantity());
        (isSpell ? m_test->spellLevelList : m_test->troopLevelList).Set(slot->Key(), isMerc ? 1 : slot->Level());
    }
    Close();
    // Called after the lists are complete, because the window of tests redraws its army from them.
    m_onSet();
}

// --- the tests

void CombatTestWinController::Toggle() {
    auto* window = DeveloperWindow<CombatTestWinController>("CombatTestWin");
    // Without the window nothing else may happen: saving goes on and the rails stay as they are.
    if (!window) return;
    StopSavingForTests();
    if (RailsMgr::IsEnabled()) RailsMgr::Finish();
    WinMgr::SetActiveAnimated(&window->Object(), !window->IsShown());
}

void CombatTestWinController::Init() {
    WindowController::Init();
    // The list must be ready before UpdateUI gives it data at the end of Init.
    armyListController->Init();
    const auto& tests = CombatTestConfig::Instance().tests;
    for (size_t i = 0; i < tests.size(); ++i) {
        engine::SceneObject& row = *ctSlot->Clone(ctGrid.Get());
        row.SetName("test" + std::to_string(i + 1));
        // The index is captured by value, since the loop's variable is gone when the row is
        // tapped.
        Util::OnTap(&row, "combat_test_row", [this, i] { Select(i); });
        row.SetActive(true);
    }
    Util::OnTap(attackButton, "combat_test_attack", [this] { Attack(); });
    Util::OnTap(chooseArmyButton, "combat_test_army", [this] {
        auto* army = DeveloperWindow<CombatTestArmyConfigWinController>("CombatTestArmyConfigWin");
        if (army && m_selected < CombatTestConfig::Instance().tests.size())
            army->Show(CombatTestConfig::Instance().tests[m_selected], [this] { UpdateUI(); });
    });
    UpdateUI();
}

void CombatTestWinController::Select(size_t index) {
    m_selected = index;
    UpdateUI();
}

void CombatTestWinController::UpdateUI() {
    const auto& tests = CombatTestConfig::Instance().tests;
    if (m_selected >= tests.size()) return;
    for (size_t i = 0; i < tests.size(); ++i) {
        // Row i belongs to test i, so the grid may hold nothing but the rows, in the order of the
        // tests.
        auto* label = ctGrid->Child(static_cast<int>(i))->FindDescendant("titleLabel")->GetComponent<engine::Label>();
        label->SetText(tests[i].title);
        label->SetColor(i == m_selected ? engine::Color{0, 0.6f, 0, 1} : engine::Color{0.29f, 0.23f, 0.15f, 1});
    }
    const CombatTest& test = tests[m_selected];
    // For a test with a list of maps this is the "maptype", as the map itself is drawn only on
    // attack.
    mapNameLabel->SetText("Map Name:\n" + test.mapName);
    KeyValuePairListController::Pairs army;
    for (const auto& [troop, count] : test.troopValueList)
        army.emplace_back(TroopConfig::GetDisplayName(troop, LevelOf(test.troopLevelList, troop)),
                          std::to_string(count));
    for (const auto& [spell, count] : test.spellList)
        army.emplace_back(SpellTitle(spell, LevelOf(test.spellLevelList, spell)), std::to_string(count));
    armyListController->SetData(army);
}

void CombatTestWinController::Attack() {
    Close();
    const auto& tests = CombatTestConfig::Instance().tests;
    if (m_selected >= tests.size()) return;
    const CombatTest& test = tests[m_selected];
    const std::string typed = overrideMapName->Value();
    // A typed name goes before the test's own map, unless it is "none". Otherwise GetMapName is
    // asked at each attack, so a test with a list can get another map every time.
    const std::string map = typed.empty() || typed == "none" ? test.GetMapName() : typed;
    PlayerModel& player = *Main::pm();
    // The inventory is emptied first, so the battle has the test's spells only. They are added one
    // by one: a count of 3 makes three calls.
    player.ClearSpellInventory();
    for (const auto& [spell, count] : test.spellList)
        for (int32_t i = 0; i < count; ++i) player.AddToSpellInventory(spell);
    for (const auto& [spell, level] : test.spellLevelList) player.SetSpellLevel(spell, level);
    // Spells and troops have to be in place before the attack starts.
    TroopMgr::GatherTroopsPredefined(test.troopValueList, test.troopLevelList, true);
    Main::StartFakeMultiplayerAttack(map);
}

}  // namespace game
