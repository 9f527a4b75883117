/*
 * Assigns an entity's ids, brings it into the simulation, ticks it and cleans up after it. At most
 * stages the entity updates its own state and then uses Call with a HelperOrder::Turn, which
 * selects the helpers' turn for that stage. Counters shared by all entities supply battle ids and
 * the number of entities per kind, so additions and removals must stay paired. Away from home,
 * ticking is narrowed to the places in the helper plan, and an idle entity may be put to sleep
 * until something wakes it.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "battle/ai/AoeManager.h"
#include "battle/combat/UnitMarkers.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/tags/Tag.h"
#include "core/collections/SmallerDictionary.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/devtools/ReplayTester.h"
#include "ui/overlays/BubbleText.h"
#include "ui/overlays/Overlay.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/HelperForwards.h"
#include "world/entity/HelperOrder.h"
#include "world/entity/HelperPlan.h"
#include "world/entity/IdEqualityComparer.h"
#include "world/entity/SleepingEntities.h"

// An entity enters the simulation, lives in it step by step, and leaves it.
namespace game {

namespace {

// Counters shared by all entities. Each is reset at a different moment.
struct EntityCounters {
    // Ids given out away from home start here, so the first two are 50000 and 50001.
    static constexpr int FIRST_AWAY_ID = 50000;
    int awayUniqueId = FIRST_AWAY_ID;  // in the running battle
    int battleId = 0;                  // in the running battle
    int count = 0;                     // entries into the simulation since the world was loaded
    SmallerDictionary<TagEnum, int> countByType;
};

EntityCounters& Counters() {
    // A function-local static is built on first use, so the counters are ready even for a caller
    // that runs during static initialization.
    static EntityCounters counters;
    return counters;
}

}  // namespace

void EntityController::AddCountByType(TagEnum kind) {
    ++Counters().countByType.GetOrAdd(kind);
}

void EntityController::RemoveCountByType(TagEnum kind) {
    int* count = Counters().countByType.Find(kind);
    // The entry goes when its last entity does: a count of 2 drops to 1 and stays, a count of 1
    // drops to 0 and is removed. A kind that was not counted is ignored.
    if (count && --*count < 1) Counters().countByType.Remove(kind);
}

int EntityController::GetCountByType(TagEnum kind) {
    const int* count = Counters().countByType.Find(kind);
    return count ? *count : 0;
}

void EntityController::ResetCountByType() {
    Counters().countByType.Clear();
}

void EntityController::ResetBattleIds() {
    // Both counters restart together, so that the same sequence of entities receives the same ids
    // again.
    Counters().battleId = 0;
    Counters().awayUniqueId = EntityCounters::FIRST_AWAY_ID;
}

void EntityController::ResetCount() {
    Counters().count = 0;
}

IdEqualityComparer EntityController::IdComparer() {
    return {};
}

void EntityController::FinalFactoryCall() {
    if (m_groupChild.isChild) return;  // parts get no id; they are found through their owner
    const bool isAtHome = Main::IsAtPeacefulHome();
    // An id that was already set is kept. The player's model numbers entities at home; away, or
    // without a model, the shared counter does.
    if (m_uniqueId == -1) m_uniqueId = isAtHome && pm ? pm->GetNewUniqueId() : Counters().awayUniqueId++;
    // Scenery takes no battle id: a replay may have other scenery than the battle, but its units need the same ids.
    const bool isScenery =
        entityId == TagEnum::expansion_quadrant || entityId == TagEnum::leagueDock || HasTag(TagEnum::expansion);
    if (!isAtHome && !isScenery) {
        // A unit, a piece of scenery and another unit get 0, no id and 1, because scenery does not
        // advance the counter.
        battleId = Counters().battleId++;
        if (Main::ShouldBattleLogData() || Main::ShouldReplayLogData())
            ReplayTester::RecordReplayCall("battleIds", Tag::GetStringFromTag(entityId) + std::to_string(battleId));
    }
    if (EntityHelper* upgrade = Find(HelperKind::UpgradeHelper)) upgrade->FinalFactory();
}

void EntityController::OnPreAddedToSimulation() {
    Call(HelperOrder::Turn::PRE_ADDED);
}

void EntityController::OnAddedToSimulation() {
    debugC = Counters().count++;
    AddCountByType(entityId);
    // Set before the helpers are called, so they already see the entity as being in the
    // simulation. The isobody, tag and display are told before the helpers as well.
    InSimulation = true;
    SleepingEntities::WakeUp(*this);
    if (isobody) isobody->OnAddedToSimulation();
    if (m_tag) m_tag->OnAddedToSimulation();
    if (display) display->OnAddedToSimulation();
    Call(HelperOrder::Turn::ADDED);
    if (IsMarket() && Main::IsInAttackState()) PlayParticle(TagEnum::market_glow);
    if (entityId == TagEnum::caravan_loot) SetEntityColor(GlobalVars::BadGuyColor);
    SizeRangeCircle();
}

void EntityController::OnPostAddedToSimulation() {
    Call(HelperOrder::Turn::POST_ADDED);
}

void EntityController::RemoveFromSimulation() {
    InSimulation = false;
    // Keep a dead unit with a health bar for some seconds, until the bar has faded out.
    m_isSafeToDismiss = !Has<HealthBarHelper>();
    if (!m_isSafeToDismiss)
        BattleMgr::WaitSecondsDeterministic(8, [entity = Ref(this)] {
            // The wait can outlast the entity, so the callback holds a Ref and tests it before
            // use.
            if (entity) entity->m_isSafeToDismiss = true;
        });
    Main::RemoveFromSimulation(this);
}

void EntityController::OnRemovedFromSimulation() {
    // Balances AddCountByType in OnAddedToSimulation; without it GetCountByType would keep
    // counting entities that have left.
    RemoveCountByType(entityId);
    InSimulation = false;
    if (isobody) isobody->OnRemovedFromSimulation();
    if (m_tag) m_tag->OnRemovedFromSimulation();
    if (IsSelected()) GameInputArbitrator::DoUnselect(false);
    if (display) display->OnRemovedFromSimulation();
    // Helpers get two turns on removal: this one while the overlay and the selection circle have
    // not yet been told, and a second one after them.
    Call(HelperOrder::Turn::REMOVED_FIRST);
    if (m_overlay) m_overlay->OnRemovedFromSimulation();
    if (auto* circle = GetComponent<SelectedUnitCircle>()) circle->OnRemovedFromSimulation();
    Call(HelperOrder::Turn::REMOVED);
    if (AoeManager::IsSource(*this)) AoeManager::UnregisterAoeSource(*this);
    // The listener is taken out of its slot before it runs, so it fires once, and a new one
    // registered from inside the call is not wiped.
    if (const auto listener = std::exchange(_onRemoveFromSimulationListener, nullptr)) listener(*this);
}

void EntityController::GarrisonDefenderInit() {
    // Only the display is told; the entity is not counted, its helpers are not called and
    // InSimulation stays as it was.
    if (display) display->OnAddedToSimulation();
}

void EntityController::AddListenerOnRemoveFromSimulation(std::function<void(EntityController&)> listener) {
    // There is a single slot, so a second listener replaces the first.
    _onRemoveFromSimulationListener = std::move(listener);
}

void EntityController::OnNewWorldWakeup() {
    Call(HelperOrder::Turn::WAKEUP);
}

void EntityController::ApplyLibraryDependentStats() {
    TellEach<BoostHelper>(*this, [](auto& boost) { boost.TryToApplyBoost(); });
    TellEach<GeneralHelper, WonderHelper, UniversityHelper, PortHelper, ThreatHelper, SpellFactoryHelper>(
        *this, [](auto& helper) { helper.ApplyLibraryDependentStats(); });
}

void EntityController::OnSoftReset() {
    Call(HelperOrder::Turn::SOFT_RESET);
}

void EntityController::SimTick(bool forceSimulation) {
    // forceSimulation lets an entity tick outside the simulation, but does not override an
    // animation interrupt.
    if (isInAnimationInterrupt || (!InSimulation && !forceSimulation)) return;
    const bool isAway = !Main::IsAtPeacefulHome();
    if (!isAway)
        Call(HelperOrder::Turn::TICK);
    else if (m_plan)
        for (uint8_t place : m_plan->TickPlacesAway()) m_helpers[place]->SimTick();
    // Runs after the helpers, so messages they added during this tick appear together in the same
    // step. The sleep test comes last, when that work is done.
    if (m_fireBubbleText) FireBubbleText();
    if (isAway && m_plan && m_plan->MaySleepAway(*this)) SleepingEntities::Add(*this);
}

void EntityController::FetchHelpers() const {
    if (!m_plan) return;
    // Loads the helpers that the next away tick will touch into the cache. This is a hint without
    // effect on game state, and a prefetch of a null address does not fault.
    for (uint8_t place : m_plan->TickPlacesAway()) __builtin_prefetch(m_helpers[place].get());
}

void EntityController::RenderTick() {
    if (display && currentDisplayAction != TagEnum::NULL_TAG) display->DoUpdate2();
    Call(HelperOrder::Turn::FRAME);
}

void EntityController::AddBubbleText(const std::string& message) {
    m_fireBubbleText = true;
    // A sleeping entity has to be woken, because the text is fired from SimTick.
    SleepingEntities::WakeUp(*this);
    if (m_bubbleTextMessage.empty()) {
        m_bubbleTextMessage = message + "[-]";
        return;
    }
    // The first line is padded once, when a second arrives. "A" and then "B" give " A[-] ", a line
    // break and "B[-]"; a third message just adds its own line.
    if (!m_multiLines) {
        m_bubbleTextMessage = " " + m_bubbleTextMessage + " ";
        m_multiLines = true;
    }
    m_bubbleTextMessage += "\n" + message + "[-]";
}

void EntityController::FireBubbleText() {
    m_fireBubbleText = false;
    m_multiLines = false;
    BubbleText::Fire(std::exchange(m_bubbleTextMessage, {}), *this);
}

}  // namespace game
