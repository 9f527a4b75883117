/*
 * Returns spent traps to STATE_IDLE, for a price or for free, and shows the player which traps
 * need it. FillActionIconDataList adds up the cost and offers one icon for all traps; its action
 * leads through OfferToRearmAll to RearmAllTraps, with a purchase popup in between if the owner
 * has too little. Each trap keeps its own copy of the total in m_rearmCostTotal, which must be
 * recalculated when traps change. The bubble is shared through one static reference, so a trap
 * must give it up before another can show it.
 */
#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/defences/TrapHelper.h"
#include "config/settings/ArmySettings.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "services/analytics/Analytics.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/WinMgrResources.h"

// A trap at home: rearming it, and selecting it.
namespace game {

namespace {

// One trap at a time shows the bubble that reminds of rearming.
engine::Ref<EntityController>& TrapWithRearmBubble() {
    static engine::Ref<EntityController> trap;
    return trap;
}

}  // namespace

TagEnum TrapHelper::GetRearmKey() {
    return GlobalVars::TrapRearmCostKey;
}

// The sum covers every spent trap, not just this one: spent traps costing 100, 100 and 300 give
// 500, whichever trap is asked.
void TrapHelper::RecalculateRearmCost() {
    m_rearmCostTotal = 0;
    for (const auto& trap : TagQuery::All(TagEnum::trap))
        if (trap && trap->IsTrapSpent()) m_rearmCostTotal += trap->GetRearmCost();
}

void TrapHelper::RecalculateAllRearmCost() {
    for (const auto& trap : TagQuery::AllAlive(TagEnum::trap)) trap->RecalculateRearmCost();
}

// Doesn't check that the owner can pay. OfferToRearmAll compares the whole total with the owner's
// amount beforehand.
void TrapHelper::RearmTrap() {
    Analytics::SpendEvent(Analytics::SpendOf(
        ec, {.action = "rearm", .category = "trap", .currency = GetRearmKey(), .cost = GetRearmCost()}));
    ec.pm->SimSubtract(GetRearmKey(), GetRearmCost());
    m_stateMachine.nextState = STATE_IDLE;
    m_battlesSinceTriggered = 0;
    ec.UpdateDisplay();
    Main::UpdateEntity(ec);
    Main::SavePlayerState();
}

void TrapHelper::RearmAllTraps() {
    for (const auto& trap : TagQuery::AllAlive(TagEnum::trap)) {
        if (trap->IsTrapSpent()) trap->RearmTrap();
        // Traps that weren't spent are reset too, because their copy of the total is just as
        // outdated.
        trap->ResetRearmCost();
    }
}

// Makes the same change of state as RearmTrap but charges nothing, and passes the entity on only
// when battles are to be saved.
void TrapHelper::FreeRearmTrap() {
    m_stateMachine.nextState = STATE_IDLE;
    m_battlesSinceTriggered = 0;
    ec.UpdateDisplay();
    if (Main::ShouldSaveInBattle()) Main::UpdateEntity(ec);
}

void TrapHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (ec.IsUpgrading() || ec.GetLevel() == 0) return;
    RecalculateRearmCost();  // a blessing may have rearmed some for free
    if (m_rearmCostTotal <= 0) return;
    ActionIconData icon = ActionIconData::Make("action_rearm_all", "rearmall");
    icon.cost = static_cast<float>(m_rearmCostTotal);
    icon.costType = GetRearmKey();
    // The icon may outlive the trap, so the action holds a Ref and tests it instead of capturing
    // `this`.
    icon.action = [trap = engine::Ref(&ec)] {
        if (trap) trap->Get<TrapHelper>()->OfferToRearmAll();
    };
    list.push_back(std::move(icon));
}

void TrapHelper::OfferToRearmAll() {
    // With a total of 500 and 350 owned, 150 are missing and the popup opens. With 500 or more
    // owned, the traps are rearmed at once.
    const int missing = m_rearmCostTotal - OwnerTotal(GetRearmKey());
    if (missing < 1) return RearmAllTraps();
    WinMgr::ShowResourceBuyPopup(missing, GetRearmKey(), RearmAllTraps, {"trap", "rearm_all_traps", 0});
}

// --- the bubble

void TrapHelper::UpdateRearmBubble() {
    if (!IsTrapSpent() || ec.IsUpgrading()) return HideRearmBubble();
    // Any trap holding the bubble stops this one, even if it is this trap itself, so repeated
    // calls change nothing.
    if (TrapWithRearmBubble() || m_rearmCostTotal < 1 || !Main::IsAtPeacefulHome()) return;
    if (!m_guitarPick || !m_guitarPick->IsOf(ec))
        m_guitarPick = Util::AttachGuitarpickToGameObject(ec, GuitarPick::Icon::RearmTrap);
    if (m_guitarPick) Util::EnableGameObject(&m_guitarPick->Object());
    TrapWithRearmBubble() = &ec;
}

void TrapHelper::HideRearmBubble() {
    // Other traps call this as well when they aren't spent, and must not take the bubble from the
    // one that holds it.
    if (TrapWithRearmBubble() != &ec) return;
    TrapWithRearmBubble() = nullptr;
    if (m_guitarPick && m_guitarPick->IsOf(ec)) Util::DisableGameObject(&m_guitarPick->Object());
}

// --- selection

void TrapHelper::Select() {
    if (ec.HasTag(TagEnum::trap_tripwire)) {
        // Stops the effects of an earlier selection before the list is replaced; otherwise nothing
        // would remember which spawners still play them.
        Unselect();
        m_buffedTargets = FindAlertableSpawners();
        for (const auto& spawner : m_buffedTargets) ParticleEffectsMgr::PlayBuffParticle(TagEnum::wonderBuff, *spawner);
    }
    // The stat is raised to 1 below, so the guide runs once for a player.
    if (!IsTrapSpent() || !Main::IsAtPeacefulHome() || OwnerTotal(TagEnum::STAT_FTUE_TRAP_REARM) >= 1) return;
    RailsMgr::Go("trap_rearm");
    ec.pm->SimAdd(TagEnum::STAT_FTUE_TRAP_REARM, 1);
    Main::SavePlayerModel();
}

void TrapHelper::Unselect() {
    // The member is emptied before the loop, so a second call finds nothing to stop.
    for (const auto& spawner : std::exchange(m_buffedTargets, {}))
        if (spawner) ParticleEffectsMgr::StopLoopedParticle(TagEnum::wonderBuff, *spawner);
}

}  // namespace game
