/*
 * Takes an entity through its life by calling its helpers in the turns that HelperOrder sets:
 * before, on and after entering, at each tick and frame, and on leaving. FinalFactoryCall gives an
 * id to an entity that has none yet. The counters are shared by all entities through one static
 * object, and the reset functions clear them separately. Bubble messages gather between ticks and
 * are fired together at the end of SimTick.
 */
#include <algorithm>

#include "config/GlobalVars.h"
#include "config/Tag.h"
#include "core/SmallerDictionary.h"
#include "engine/Pending.h"
#include "world/EntityConfig.h"
#include "world/EntityController.h"
#include "world/EntityHelper.h"
#include "world/HelperOrder.h"

// An entity enters the simulation, lives in it step by step, and leaves it.
namespace game {

namespace {

// What counts on from entity to entity. Each has a reset moment of its own.
struct EntityCounters {
    int awayUniqueId = 50000;  // never reset
    int battleId = 0;          // in the running battle
    int count = 0;             // entries into the simulation since the world was loaded
    SmallerDictionary<TagEnum, int> countByType;
};

EntityCounters& Counters() {
    static EntityCounters counters;
    return counters;
}

}  // namespace

void EntityController::AddCountByType(TagEnum kind) {
    ++Counters().countByType.GetOrAdd(kind);
}

void EntityController::RemoveCountByType(TagEnum kind) {
    int* count = Counters().countByType.Find(kind);
    // An entry is dropped when its count falls below 1, so the dictionary holds only kinds that
    // are present. A kind without an entry, as after a reset, is ignored instead of going below
    // zero.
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
    Counters().battleId = 0;
}

void EntityController::ResetCount() {
    Counters().count = 0;
}

void EntityController::FinalFactoryCall() {
    PENDING("Main::IsAtPeacefulHome and PlayerModel::GetNewUniqueId; the battle ids in the determinism log");
    // An id of -1 means none was given. The first entity to need one gets 50000, the next 50001.
    if (m_uniqueId == -1) m_uniqueId = Counters().awayUniqueId++;
    PENDING("UpgradeHelper::FinalFactory");
}

void EntityController::OnPreAddedToSimulation() {
    Call(HelperOrder::Turn::PRE_ADDED);
}

void EntityController::OnAddedToSimulation() {
    // The count is stored before it goes up, so the first entity after a reset gets 0.
    debugC = Counters().count++;
    AddCountByType(entityId);
    InSimulation = true;
    PENDING("IsoBody::OnAddedToSimulation");
    if (m_tag) m_tag->OnAddedToSimulation();
    PENDING("Display::OnAddedToSimulation");
    Call(HelperOrder::Turn::ADDED);
    PENDING("a market under attack glows, and the loot of a caravan has the enemy's colour");
}

void EntityController::OnPostAddedToSimulation() {
    Call(HelperOrder::Turn::POST_ADDED);
}

void EntityController::RemoveFromSimulation() {
    InSimulation = false;
    // A health bar fades out over the dead unit, so it must stay a little.
    m_isSafeToDismiss = !Has<HealthBarHelper>();
    PENDING("BattleMgr's scheduler makes it safe to dismiss after 8 seconds of battle, or when the battle ends");
    PENDING("Main::RemoveFromSimulation");
}

void EntityController::OnRemovedFromSimulation() {
    // This undoes the count made on entering, so entityId must not change while the entity is in
    // the simulation.
    RemoveCountByType(entityId);
    InSimulation = false;
    PENDING("IsoBody::OnRemovedFromSimulation");
    if (m_tag) m_tag->OnRemovedFromSimulation();
    PENDING("the input arbitrator unselects it; the display leaves");
    Call(HelperOrder::Turn::REMOVED_FIRST);
    PENDING("the overlay and the circle of a selected unit leave");
    Call(HelperOrder::Turn::REMOVED);
    // The listener is taken out of the field before it runs, so it is called once and may itself
    // set a new one without losing it.
    if (const auto listener = std::exchange(_onRemoveFromSimulationListener, nullptr)) listener(*this);
}

void EntityController::AddListenerOnRemoveFromSimulation(std::function<void(EntityController&)> listener) {
    // There is room for one listener; a new one replaces the old.
    _onRemoveFromSimulationListener = std::move(listener);
}

void EntityController::OnNewWorldWakeup() {
    Call(HelperOrder::Turn::WAKEUP);
}

void EntityController::OnSoftReset() {
    Call(HelperOrder::Turn::SOFT_RESET);
}

void EntityController::SimTick(bool forceSimulation) {
    // forceSimulation lets an entity outside the simulation tick, but it does not get past an
    // animation interrupt.
    if (isInAnimationInterrupt || (!InSimulation && !forceSimulation)) return;
    Call(HelperOrder::Turn::TICK);
    if (m_fireBubbleText) FireBubbleText();
}

void EntityController::RenderTick() {
    PENDING("Display::DoUpdate2 while an action is shown");
    Call(HelperOrder::Turn::FRAME);
}

void EntityController::AddBubbleText(const std::string& message) {
    m_fireBubbleText = true;
    if (m_bubbleTextMessage.empty()) {
        m_bubbleTextMessage = message + "[-]";
        return;
    }
    // The first line is padded just once, when a second arrives. Messages A, B and C become " A[-]
    // ", "B[-]" and "C[-]" on three lines.
    if (!m_multiLines) {
        m_bubbleTextMessage = " " + m_bubbleTextMessage + " ";
        m_multiLines = true;
    }
    m_bubbleTextMessage += "\n" + message + "[-]";
}

void EntityController::FireBubbleText() {
    m_fireBubbleText = false;
    m_multiLines = false;
    PENDING("BubbleText::Fire shows it over the entity");
    m_bubbleTextMessage.clear();
}

}  // namespace game
