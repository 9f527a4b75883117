/*
 * Shows the player's forces group by group before an attack and starts the attack through the
 * action stored by Open. A refresh gathers the troops, hides the groups that don't belong to this
 * sort of battle and lets each remaining group view read its contents and fill its cells. Open
 * refreshes at once, while other changes set isDirty and wait for the next fixed step. The flags
 * stored by Open choose the groups, the buttons and the attack text, so they have to be set before
 * the refresh.
 */
#include "battle/session/windows/BattlePrepWinController.h"

#include "app/Main.h"
#include "app/simulation/MainLoops.h"
#include "battle/army/TroopMgr.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/windows/BattlePrepSlotController.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/BattleSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/collections/CoalitionData.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<BattlePrepGroupView> s_battlePrepGroup("BattlePrepGroupView");

constexpr engine::Color GROUP_FULL{0.55f, 0.96f, 0.38f}, GROUP_HAS_ROOM{0.98f, 0.5f, 0.38f},
    GROUP_LOCKED{0.6f, 0.6f, 0.6f};

}  // namespace

// Slots are kept, so that a refresh doesn't take one away from under a finger or from the guide's arrow.
void BattlePrepGroupView::Show(const BattlePrep::Group& group, const engine::SceneObject& slotTemplate) {
    // Read once per refresh, so that the count, the flags and the items all come from the same
    // reading.
    const BattlePrep::Contents contents = group.read();
    const bool hasAddButton = contents.mayAdd && GlobalVars::battlePrepScreenForNormalBattleEnabled;
    // The add button takes one of the slots. With 8 slots and 10 items, 7 items and the button are
    // shown, or 8 items without the button; with 3 items the button comes fourth.
    const int32_t shown = std::min(static_cast<int32_t>(contents.items.size()), contents.slots - hasAddButton);
    countLabel->SetText(MiscMessageMgr::GetWithLoc(group.countTextId, contents.count, contents.capacity));
    countLabel->SetColor(!contents.isAvailable ? GROUP_LOCKED : contents.isFull ? GROUP_FULL : GROUP_HAS_ROOM);
    lockLabel->SetText(shown + hasAddButton == 0 ? contents.lockText : std::string());
    while (grid->ChildCount() < shown + hasAddButton) engine::AddChild(*grid, slotTemplate);
    // Runs over all the children, not just those in use, so that cells left over from a longer
    // list are switched off.
    for (int32_t i = 0; i < grid->ChildCount(); ++i) {
        auto& slot = *grid->Child(i)->GetComponent<BattlePrepSlotController>();
        slot.Object().SetActive(i < shown + hasAddButton);
        if (i < shown) slot.Show(contents.items[static_cast<size_t>(i)]);
        // The first group is recognised by its address, so callers must pass an element of
        // Groups() itself; a copy would never get the guided name.
        if (i == shown && hasAddButton) slot.SetIsAddButton(group.add, &group == &BattlePrep::Groups().front());
    }
    scrollView->ResetPosition();
}

void BattlePrepWinController::Init() {
    WindowController::Init();
    Util::SetOnClick(attackButton, engine::Bind<&BattlePrepWinController::Attack>(this));
    Util::SetOnClick(retrainButton, engine::Callback<>([] { WinMgr::ShowRetrainArmyWin(false); }));
    Util::SetOnClick(trainButton, engine::Callback<>([] {
                         if (!BattlePrep::OpenAnyProduction())
                             GlobalMessage::Add(MiscMessageMgr::GetWithLoc("battle_prep_error_no_barracks"));
                     }));
}

// A refused close returns before the base class and the camera are touched, so the window stays
// open as it was.
void BattlePrepWinController::Close() {
    if (!RailsMgr::ShouldAllowBattlePrepWinAction()) return;
    WindowController::Close();
    Main::SetMainCameraRender(true);
}

void BattlePrepWinController::Open(std::function<void()> onAttack, const std::string& description, bool isRegularBattle,
                                   bool isRevengeAttack) {
    OnAttack = std::move(onAttack);
    m_isRegularBattle = isRegularBattle;
    m_isRevengeAttack = isRevengeAttack;
    descLabel->SetText(description);
    UpdateUI();
}

// Neither lookup is checked: the template needs a descendant with each group's name, and that part
// must carry a BattlePrepGroupView.
BattlePrepGroupView& BattlePrepWinController::ViewOf(const BattlePrep::Group& group) const {
    return *Object().FindDescendant(group.name)->GetComponent<BattlePrepGroupView>();
}

void BattlePrepWinController::UpdateUI() {
    using enum BattlePrep::ShownIn;
    TroopMgr::GatherTroops();
    for (const BattlePrep::Group& group : BattlePrep::Groups()) {
        // Leaves out only the groups meant for the opposite sort of battle, so AllBattles passes
        // in both cases.
        const bool isShown = group.shownIn != (m_isRegularBattle ? WarsAndChallenges : RegularBattles);
        Util::SetActive(&ViewOf(group), isShown);
        if (isShown) ViewOf(group).Show(group, *armySlot);
    }
    ribbon->SetSpriteName(m_isRegularBattle ? "ribbon" : "ribbon_blue");
    attackLabel->SetText(GetAttackText());
    trainButton->SetActive(!m_isRegularBattle);
    retrainButton->SetActive(!m_isRegularBattle && GlobalVars::EnableRetrainWin && Main::pm()->CanRetrain());
    // Cleared here rather than in FixedUpdate, so that a direct call, as from Open, also settles a
    // pending refresh.
    isDirty = false;
}

std::string BattlePrepWinController::GetAttackText() const {
    if (!m_isRegularBattle) return MiscMessageMgr::GetWithLoc("campaign_attack");
    if (m_isRevengeAttack) return MiscMessageMgr::GetWithLoc("attack_history_revenge_button");
    return MiscMessageMgr::GetWithLoc("battle_prep_find_opponent") + " " + BattleUI::MatchCostText();
}

// However many changes set isDirty between two fixed steps, they cost one refresh.
void BattlePrepWinController::FixedUpdate() {
    if (isDirty) UpdateUI();
}

void BattlePrepWinController::SetScrollLock(bool isLocked) {
    for (const BattlePrep::Group& group : BattlePrep::Groups()) ViewOf(group).scrollView->SetLocked(isLocked);
}

// The guidance check comes first, so a blocked click doesn't even reach the troop check. Attacks
// other than regular battles also wait while a device owner request is in flight.
void BattlePrepWinController::Attack() {
    if (!RailsMgr::ShouldAllowBattlePrepWinAction() || BattleMatchmaker::RefuseWithoutTroops()) return;
    if (!m_isRegularBattle && CoalitionData::deviceOwnerRequestInFlight)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));
    // Calls a copy, so the running function stays alive even if it leads to another Open that
    // replaces OnAttack.
    if (const auto attack = OnAttack) attack();
}

REGISTER_WINDOW(BattlePrepWinController);

}  // namespace game
