/*
 * Lets a developer look at troops of one kind at a time beside the first barracks found. Open
 * prepares the window and adds a row for each kind of troop the first time. A tap on a row leads
 * to Select, which clears the troops in the city and creates new ones, and the animation buttons
 * then act on the barracks' active troops through ForTroops. The rows hold their own type and
 * level, while the window keeps the selected row that UpdateUI draws from.
 */
#include "services/devtools/UnitTestWinController.h"

#include <functional>
#include <utility>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopCampHelper.h"
#include "battle/army/TroopConfig.h"
#include "battle/rules/UtilTroopSpawning.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "core/UtilPlatform.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "services/devtools/NationButton.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilSpriteNames.h"

namespace game {

namespace {

const engine::TemplateComponent<UnitTestSlotController> s_unitTestSlot("UnitTestSlotController");

constexpr int TROOPS_TO_SHOW = 5;

EntityController* FirstBarracks() {
    return TagQuery::First(TagEnum::barracks).Get();
}

// Creates one troop, offset by 1 on the y axis from the barracks' position, and puts it in the
// camp of the barracks. The level is set before the troop joins the camp. If no figure comes back,
// nothing is added.
void AddTestTroop(EntityController& barracks, TagEnum type, int32_t level) {
    EntityController* troop =
        Util::CreateFigure(barracks, type, barracks.isobody->position() + engine::Vector3{0, 1, 0});
    if (!troop) return;
    troop->SetLevel(level);
    barracks.Get<TroopCampHelper>()->AddTroopToCamp(*troop);
}

// Runs the action on the active troops of the first barracks. Null entries and inactive troops are
// passed over, and without a barracks nothing happens, so the buttons need no check of their own.
void ForTroops(const std::function<void(EntityController&)>& action) {
    if (EntityController* barracks = FirstBarracks())
        for (const auto& troop : barracks->GetTroops())
            if (troop && troop->Object().IsActive()) action(*troop);
}

void PlayOnTroops(TagEnum animation, float seconds, std::optional<AudioClipAction> sound = {}) {
    ForTroops([&](EntityController& troop) {
        // The sound is played once for each troop, so five troops give five calls. Walking and
        // idling pass no sound.
        if (sound) AudioMgr::Play(troop, *sound);
        troop.display->DoInteruptingAnimation(animation, seconds);
    });
}

}  // namespace

// The selected row swaps its select button for the level and the two level buttons, so a level can
// be changed only on the selected row.
void UnitTestSlotController::UpdateUI(bool isSelected) {
    titleLabel->SetText(TroopConfig::GetDisplayName(type, level));
    levelLabel->SetText(std::to_string(level));
    selectButton->SetActive(!isSelected);
    for (engine::SceneObject* part : {&levelLabel->Object(), increaseLevelButton.Get(), decreaseLevelButton.Get()})
        part->SetActive(isSelected);
}

void UnitTestWinController::Open() {
    // The barracks is checked here because AddRows dereferences it without another check.
    if (!Util::HasDeveloperTools() || !FirstBarracks() || !WinMgr::unitTestWin()) return;
    StopSavingForTests();
    UnitTestWinController& window = *WinMgr::unitTestWin();
    // Rows are added only while there are none; a later opening reuses them with their levels and
    // the selection.
    if (window.m_slots.empty()) window.AddRows();
    window.UpdateUI();
    WinMgr::SetActiveAnimated(&window.Object(), true);
    GlobalVars::inUnitTestMode = true;
}

void UnitTestWinController::Close() {
    WindowController::Close();
    GlobalVars::inUnitTestMode = false;
}

void UnitTestWinController::Init() {
    WindowController::Init();
    Util::OnTap(playAttack, "unit_attack", [] { PlayOnTroops(TagEnum::attack, 2, AudioClipAction::Attack); });
    Util::OnTap(playHurt, "unit_hurt", [] { PlayOnTroops(TagEnum::attack, 2, AudioClipAction::Hurt); });
    Util::OnTap(playDeath, "unit_death", [] { PlayOnTroops(TagEnum::die, 2, AudioClipAction::Die); });
    Util::OnTap(playWalk, "unit_walk", [] { PlayOnTroops(TagEnum::walk, 4); });
    Util::OnTap(playCastleIdle, "unit_idle", [] { PlayOnTroops(TagEnum::idle_castle, 4); });
    Util::OnTap(teamColorButton, "unit_color", [this] {
        // The exchange returns the old value and flips the member. It starts as false, so the
        // first tap gives red and the second blue.
        const bool isHome = std::exchange(m_teamColor, !m_teamColor);
        const auto& color = isHome ? GlobalVars::GoodGuyColor : GlobalVars::BadGuyColor;
        teamColorLabel->SetText(isHome ? "Blue" : "Red");
        ForTroops([&](EntityController& troop) { troop.SetEntityColor(color); });
    });
    Util::OnTap(nationButton, "unit_nation", [this] {
        TakeNextNation();
        // Figures of the selected kind drop their cached art, so that they can take up the new
        // nation's look. Before the first selection only the label changes.
        if (m_selected)
            for (const auto& troop : TagQuery::All(m_selected->type))
                if (troop) troop->InvalidateCachedArtset();
        UpdateUI();
    });
}

// Gathers the kinds the barracks trains, then those of the four global lists, and makes a row for
// each that has a troop config. The rows keep this order.
void UnitTestWinController::AddRows() {
    std::vector<TagEnum> kinds = FirstBarracks()->GetTroopTypes();
    for (const auto* more : {&GlobalVars::factoryTroopTypes, &GlobalVars::airTroopTypes, &GlobalVars::generalTypes,
                             &GlobalVars::mercTypes})
        kinds.insert(kinds.end(), more->begin(), more->end());
    for (const TagEnum kind : kinds) {
        if (!TroopConfig::Get(kind)) continue;
        UnitTestSlotController& slot = Util::AddCopy(*armySlot, *armyGrid);
        slot.Object().SetName("unit_" + ToText(kind));
        slot.type = kind;
        // The handlers hold a reference to the row, so the row has to live as long as its buttons
        // can be tapped.
        Util::OnTap(slot.selectButton, "unit_select", [this, &slot] { Select(slot); });
        Util::OnTap(slot.increaseLevelButton, "unit_higher", [this, &slot] { StepLevel(slot, 1); });
        Util::OnTap(slot.decreaseLevelButton, "unit_lower", [this, &slot] { StepLevel(slot, -1); });
        slot.Object().SetActive(true);
        m_slots.push_back(&slot);
    }
}

// Replaces the city's troops with TROOPS_TO_SHOW of the row's kind at the row's level. The
// removals come first, because the queries don't tell old troops from new ones.
void UnitTestWinController::Select(UnitTestSlotController& slot) {
    m_selected = &slot;
    for (const auto& camp : TagQuery::AllAlive(TagEnum::troop_camp)) camp->RemoveAllTroops();
    for (const auto& troop : TagQuery::AllAlive(TagEnum::troop)) Main::RemoveFromSimulation(troop.Get());
    if (EntityController* barracks = FirstBarracks())
        for (int i = 0; i < TROOPS_TO_SHOW; ++i) AddTestTroop(*barracks, slot.type, slot.level);
    UpdateUI();
}

void UnitTestWinController::StepLevel(UnitTestSlotController& slot, int32_t step) {
    // The level stays within 1 and the kind's maximum. At level 1 a step of -1 gives 0, so the
    // method returns and the row and troops stay as they are.
    const int32_t level = slot.level + step;
    if (level < 1 || level > TroopConfig::GetMaxLevel(slot.type)) return;
    slot.level = level;
    // Living troops are changed in place instead of being created again. Each returns to idle and
    // has its display invalidated so that it's drawn for the new level.
    for (const auto& troop : TagQuery::AllAlive(slot.type)) {
        troop->SetLevel(level);
        troop->ChangeDisplayState(TagEnum::idle);
        troop->display->InvalidateDisplay();
    }
    UpdateUI();
}

void UnitTestWinController::UpdateUI() {
    nationLabel->SetText(NationConfig::GetDisplayName(Main::pm()->GetNation()));
    for (UnitTestSlotController* slot : m_slots) slot->UpdateUI(slot == m_selected);
    // The large picture follows the selected row's type and level, and isn't touched until a row
    // has been selected.
    if (m_selected)
        Extensions::SetUISpriteNameUsingXmlId(troopSprite.Get(),
                                              Util::GetUnitSpriteName(m_selected->type, m_selected->level));
}

REGISTER_WINDOW(UnitTestWinController);

}  // namespace game
