/*
 * Runs the research of a building in up to two slots, from paying for it to collecting or
 * cancelling it. A state machine moves between idle, researching and finished, and GoOn picks the
 * state anew from the slots after one of them has been freed. Each slot carries a number that
 * changes whenever it is filled or freed, by which a delayed action can tell that its research is
 * gone. Changes to slots and balance are made first and then stored together by Save.
 */
#include "progression/research/ResearchHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/CitySettings.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "core/text/Decimals.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "player/PlayerModel.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/Analytics.h"
#include "ui/manager/WinMgrQueries.h"
#include "world/citizens/TendHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperKinds.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/upgrades/JobSpeedUps.h"

// Slots, states and time of research; beginning, collecting and cancelling it.
namespace game {

ResearchHelper::ResearchHelper(EntityController& entity, const Traits& traits)
    : EntityHelper(entity), m_traits(traits) {}

// A building is expected to have one of the two kinds, both of which must derive from
// ResearchHelper for the cast to hold. The result is null if it has neither.
ResearchHelper* ResearchHelper::Of(const EntityController& building) {
    EntityHelper* helper = building.Find(HelperKind::ArmoryHelper);
    if (!helper) helper = building.Find(HelperKind::LibraryHelper);
    return static_cast<ResearchHelper*>(helper);
}

void ResearchHelper::InitOnceOnCreateNew() {
    // Binds a member function to an event of a state, so the table below can be read line by line.
    const auto on = [this](const char* state, std::string_view event, void (ResearchHelper::*handler)()) {
        m_stateMachine.Register(state, event, [this, handler] { (this->*handler)(); });
    };
    m_stateMachine.Register(STATE_IDLE);
    on(STATE_RESEARCHING, StateMachine::ON_ENTER, &ResearchHelper::EnterResearching);
    on(STATE_RESEARCHING, StateMachine::ON_TICK, &ResearchHelper::TickResearching);
    on(STATE_FINISHED_RESEARCHING, StateMachine::ON_ENTER, &ResearchHelper::EnterFinished);
    on(STATE_FINISHED_RESEARCHING, StateMachine::ON_TICK, &ResearchHelper::TickFinished);
    SetState(STATE_IDLE);
}

// The research numbers aren't reset, so that late answers from before the entity was pooled are ignored.
void ResearchHelper::Reset() {
    // Counting goes on across a reset: if the last number was 4, the first slot gets 5 and the
    // next one 6, and an answer for number 4 matches neither.
    for (ResearchSlot& slot : m_slots) slot = {.number = ++m_lastNumber};
    m_secondSlotUnlocked = m_hasChecked = false;
    SetState(STATE_IDLE);
    RestartReminder();
    HideProgressBar();
    HideGuitarPick(m_traits.pick);
    m_guitarPick = nullptr;
}

void ResearchHelper::OnAddedToSimulation() {
    HideProgressBar();
    // Runs the enter handler of the present state again, which brings back the progress bar hidden
    // above if research is going on.
    m_stateMachine.ReenterCurrentState();
}

void ResearchHelper::OnRemovedFromSimulation() {
    m_guitarPick = nullptr;
}

void ResearchHelper::SimTick() {
    if (!Main::IsAtPeacefulHome()) return;
    // Once after each reset, on the first tick at home. It comes before the state machine's tick,
    // which would otherwise work with research that the configuration lacks.
    if (!std::exchange(m_hasChecked, true)) ReturnUnknownResearch();
    m_stateMachine.Tick();
    Remind();
}

void ResearchHelper::SetState(const char* state) {
    // Both are set, so no change of state that was asked for earlier is left pending.
    m_stateMachine.currentState = m_stateMachine.nextState = state;
}

// A newer configuration may have lost what was being researched.
void ResearchHelper::ReturnUnknownResearch() {
    for (ResearchSlot& slot : m_slots) {
        if (slot.IsFree() || IsKnown(slot)) continue;
        DBG::Log("Research of {0} was ended: the configuration doesn't know it", DBG::WARN, DBG::World, slot.id);
        // Returns the full price, however long the research has run. Without a recorded price
        // nothing is given back. This has to happen before Free, which clears the record.
        if (ec.pm && slot.paid.first != TagEnum::NULL_TAG) Util::AddOrWarn(*ec.pm, slot.paid.first, slot.paid.second);
        Free(slot);
        GoOn();
        Save();
    }
}

// --- states

void ResearchHelper::EnterResearching() {
    ShowProgressBar();
}

void ResearchHelper::TickResearching() {
    // The state is derived from the slots, so it can't stay at researching with both of them free.
    if (!IsResearching(true) && !IsResearching(false)) {
        DBG::Log("in research state with no tech being researched set, resetting " + ToText(ec.entityId), DBG::ERROR,
                 DBG::World);
        SetState(STATE_IDLE);
        return HideProgressBar();
    }
    // Zero counts as finished, and so does a negative value, which arises when the time ran out
    // between two ticks or while the player was away.
    if (GetResearchTimeLeft() > 0) return;
    HideProgressBar();
    m_stateMachine.nextState = STATE_FINISHED_RESEARCHING;
    Main::UpdateEntity(ec);
}

// An open window shows the result at once, or after the one that the player is looking at.
void ResearchHelper::EnterFinished() {
    // While a speed-up is awaiting its answer, for either slot, the result isn't presented.
    if (!Main::IsAtPeacefulHome() || IsSpeedUpInFlight(true) || IsSpeedUpInFlight(false)) return;
    ShowFinishedPick();
    // If no window had to be hidden, the pick above the building is all that appears and the
    // player collects the result by hand.
    if (!HideWindow()) return;
    WinMgr::IsResearchClaimWinActive() ? TryToFinishResearch(IsCurrentSlotFirst()) : ec.DoHarvest({});
}

// The research may need time again if a bonus has ended.
void ResearchHelper::TickFinished() {
    // GoOn finds the slot still occupied and therefore returns to researching.
    if (!IsDue(IsCurrentSlotFirst())) GoOn();
}

// Call it after the slots have been changed, since it decides by what they hold. With one slot
// still occupied it goes to researching, even if that research is due; the next tick then finds
// this out.
void ResearchHelper::GoOn() {
    m_stateMachine.ReenterCurrentState();
    HideGuitarPick(m_traits.pick);
    if (IsResearching(true) || IsResearching(false)) {
        m_stateMachine.nextState = STATE_RESEARCHING;
        return;
    }
    m_stateMachine.nextState = STATE_IDLE;
    HideProgressBar();
    RestartReminder();
}

// --- queries

const ResearchSlot* ResearchHelper::FindSlot(const std::string& id) const {
    // A free slot has an empty id, so searching for an empty one could hit it; the line below
    // rules that out.
    const auto found = std::ranges::find(m_slots, id, &ResearchSlot::id);
    return id.empty() || found == std::end(m_slots) ? nullptr : &*found;
}

bool ResearchHelper::HasOpenResearchSlot() const {
    // The second slot counts if the feature is enabled and this building has unlocked it. The
    // first needs neither.
    return !IsResearching(true) || (IsSecondSlotEnabled() && m_secondSlotUnlocked && !IsResearching(false));
}

// The current slot is the one that ends sooner. With 120 seconds left in the first and 90 in the
// second it is the second; at 90 each the trait decides. If both are free the answer is the first.
bool ResearchHelper::IsCurrentSlotFirst() const {
    if (!IsResearching(true)) return !IsResearching(false);
    if (!IsResearching(false)) return true;
    const double first = GetResearchTimeLeft(true), second = GetResearchTimeLeft(false);
    return first < second || (first == second && m_traits.firstSlotWinsTies);
}

std::string ResearchHelper::GetItemBeingResearchedDisplayName(bool firstSlot) const {
    return IsResearching(firstSlot) ? NameOf(Slot(firstSlot)) : std::string();
}

double ResearchHelper::GetResearchTime(bool firstSlot) const {
    return IsResearching(firstSlot) ? TimeOf(Slot(firstSlot)) : 0;
}

double ResearchHelper::GetResearchTimeLeft(bool firstSlot) const {
    const ResearchSlot& slot = Slot(firstSlot);
    if (slot.IsFree()) return 0;
    // The time passed counts multiplied by the slot's scale. Of 3600 seconds, 1000 seconds at a
    // scale of 2 leave 1600, and 2000 seconds leave -400, so callers must expect negative values.
    return TimeOf(slot) - (Main::getTime() - static_cast<double>(slot.startTime)) * slot.timeScale;
}

std::optional<double> ResearchHelper::GetQueueTimeLeft() const {
    // Nothing being researched is told apart from research with no time left, which gives a value
    // of 0 or less.
    return IsResearching() ? std::optional(GetResearchTimeLeft()) : std::nullopt;
}

// --- beginning

// The price is taken here and nowhere else, so what forbids the research is asked once more.
bool ResearchHelper::Begin(const std::string& id, TagEnum item, Amount price, double timeScale) {
    if (!ec.pm || !HasOpenResearchSlot() || IsBeingResearched(id)) return false;
    // God mode lifts this check alone; the price is still subtracted below.
    if (!Main::GodMode() && ec.pm->GetTotalStat(price.first) < price.second) return false;
    // Takes the first slot if it is free, else the second, which HasOpenResearchSlot has just
    // found to be available.
    ResearchSlot& slot = Slot(!IsResearching(true));
    RecordBeginning({.id = id, .item = item}, price);
    // The price paid is stored with the research, so a refund doesn't depend on what the
    // configuration asks later.
    slot = {.id = id,
            .item = item,
            .startTime = static_cast<int64_t>(Main::getTime()),
            .timeScale = CutToThousandths(timeScale),
            .paid = price,
            .number = ++m_lastNumber};
    OnBegun(slot);
    ec.pm->SimSubtract(price.first, price.second);
    // A finished research in the other slot keeps its state until it is collected. GoOn then finds
    // the new one and moves to researching.
    if (!IsFinishedResearching()) {
        m_stateMachine.nextState = STATE_RESEARCHING;
        m_stateMachine.ReenterCurrentState();
    }
    constexpr double SECONDS_PER_HOUR = 3600;
    // The condition is measured in hours: research of 7200 seconds counts as 2.
    ec.pm->UpdateComparisonConditional(ConditionalID::ResearchUpgradeLength,
                                       engine::SaturatingCast<int32_t>(TimeOf(slot) / SECONDS_PER_HOUR));
    Save();
    RefreshWindow();
    CheckAllianceSpeedUpGuitarPick();
    return true;
}

// In one batch: a crash must neither lose the price without the research nor the other way round.
void ResearchHelper::Save() {
    // Slot and balance must both have been changed by now, as the entity and the player are
    // written here and sent together.
    Main::UpdateEntity(ec);
    Main::SavePlayerState();
    ServerHVMREST::FlushAllBatches(BatchType::CHANGE);
    // A special deal may offer the level that is now being researched.
    SpecialDealMgr::SetWaitingForSync();
    SpecialDealMgr::refreshSpecialDealsFlag = true;
}

void ResearchHelper::Free(ResearchSlot& slot) {
    // Needs the id, so it comes before the slot is cleared.
    if (!slot.IsFree()) JobSpeedUps::SetInFlight(ec, slot.id, false);
    // The new number makes actions that were prepared for the old research do nothing.
    slot = {.number = ++m_lastNumber};
}

// --- collecting

bool ResearchHelper::CanHarvest() const {
    return IsFinishedResearching() && Main::IsAtPeacefulHome();
}

void ResearchHelper::DoHarvest(HarvestOptions) {
    // Asks for itself whether the slot is due, because EnterFinished calls this without asking
    // CanHarvest.
    if (const bool current = IsCurrentSlotFirst(); IsDue(current)) FinishResearch(current);
}

void ResearchHelper::FinishResearch(bool firstSlot) {
    if (!IsResearching(firstSlot)) return DBG::Log("Trying to research tech without one being set");
    // A copy, because the slot is cleared next while OnEnded and Collect still need to know what
    // it held.
    const ResearchSlot done = Slot(firstSlot);
    Free(Slot(firstSlot));
    GoOn();
    OnEnded(done);
    // Collect also gets the way to go on with the other slot, which is empty unless that one is
    // due too.
    Collect(done, ContinueWith(!firstSlot));
    Save();
    RefreshWindow();
    CheckAllianceSpeedUpGuitarPick();
}

ResearchHelper::Action ResearchHelper::ContinueWith(bool firstSlot) {
    if (!IsDue(firstSlot)) return {};
    // The first call marks the research as queued. A later call while the claim window is open
    // gets no action, so the same research isn't presented twice; with that window closed it is
    // offered again.
    if (std::exchange(Slot(firstSlot).isQueued, true) && WinMgr::IsResearchClaimWinActive()) return {};
    return [this, self = engine::Ref(&ec), firstSlot, number = Slot(firstSlot).number] {
        // Runs later, so it first makes sure that the entity still exists and then that the slot
        // holds the same research. If number 7 was collected meanwhile, the slot has a higher one
        // and nothing happens.
        if (self && Slot(firstSlot).number == number) FinishResearch(firstSlot);
    };
}

// --- cancelling

bool ResearchHelper::IsRefundFull(bool firstSlot) const {
    // Compares the research time used up, not the time on the clock: at a scale of 2, 10 seconds
    // count as 20. Once the time used reaches the buffer the refund is no longer full.
    return GlobalVars::FREE_CANCEL_BUFFER > GetResearchTime(firstSlot) - GetResearchTimeLeft(firstSlot);
}

ResearchHelper::Amount ResearchHelper::GetRefund(bool firstSlot) const {
    const ResearchSlot& slot = Slot(firstSlot);
    if (slot.IsFree()) return {};
    // Research without a recorded price is refunded by what it costs at present.
    const auto [resource, amount] = slot.paid.first != TagEnum::NULL_TAG ? slot.paid : CurrentPriceOf(slot);
    // Halves are rounded down: of 101 paid, 50 come back.
    return {resource, IsRefundFull(firstSlot) ? amount : amount / 2};
}

void ResearchHelper::CancelResearch(bool firstSlot) {
    // With a speed-up in flight cancelling is refused, since its answer still concerns this
    // research.
    if (!IsResearching(firstSlot) || !ec.pm || IsSpeedUpInFlight(firstSlot)) return;
    // Worked out before Free, which wipes the price and the start time that it depends on.
    const auto [resource, amount] = GetRefund(firstSlot);
    const ResearchSlot cancelled = Slot(firstSlot);
    // Entered with a negative cost and quantity, so it offsets the entry made at the beginning, by
    // half if the refund is half.
    RecordSpending(cancelled, {.action = BeginningOf(cancelled),
                               .category = SpendingOf(cancelled),
                               .currency = resource,
                               .cost = -int64_t{amount},
                               .quantity = -1});
    ec.pm->SimAdd(resource, amount);
    Free(Slot(firstSlot));
    GoOn();
    OnEnded(cancelled);
    // The tends belonged to the cancelled research. Not every entity has this helper.
    if (auto* tends = ec.Get<TendHelper>()) tends->ResetTends();
    Save();
    RefreshWindow();
    CheckAllianceSpeedUpGuitarPick();
}

}  // namespace game
