/*
 * Shortens research for crowns or speed-up items and sells the second slot. Crowns are taken at
 * once and the research is finished on the spot, while items go through the server, which answers
 * with an earlier start time that TrySetResearchStartTime puts into the slot. Questions and server
 * replies come back later, so they carry the research's number or start time and are dropped if
 * the slot has moved on. While a request is in flight, a second one for the same research is
 * refused.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "progression/armory/windows/ResearchClaimWinController.h"
#include "progression/research/ResearchHelper.h"
#include "services/analytics/Analytics.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/overlays/Overlay.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/upgrades/JobSpeedUps.h"

// What makes research shorter or gives it more room: crowns, speed-up items, and the second slot.
namespace game {

// Fills in the name and level from the research itself, so callers have to record before the slot
// is freed.
void ResearchHelper::RecordSpending(const ResearchSlot& research, SpendRecord payment) const {
    payment.objectName = research.id;
    payment.objectLevel = LevelOf(research);
    Analytics::SpendEvent(Analytics::SpendOf(ec, std::move(payment)));
}

void ResearchHelper::RecordBeginning(const ResearchSlot& research, Amount price) const {
    // If the first slot is taken at this moment, the new research goes to the second one. This
    // holds because the research has no slot yet; recorded later, it would find itself in the
    // first slot and be marked wrongly.
    RecordSpending(research, {.action = BeginningOf(research),
                              .category = SpendingOf(research),
                              .classification = IsResearching(true) ? m_traits.inSecondSlot : "",
                              .currency = price.first,
                              .cost = price.second});
}

// --- crowns

int32_t ResearchHelper::GetBuyThroughCost(bool firstSlot) const {
    // Overdue research has a negative time left, which counts as 0 here.
    return BuyoutCalculator::ConvertTimeToGems(std::max(GetResearchTimeLeft(firstSlot), 0.0), true);
}

bool ResearchHelper::CanBuyThrough(bool firstSlot) const {
    return IsResearching(firstSlot) && GetResearchTimeLeft(firstSlot) > 0 &&
           OwnerTotal(TagEnum::GEMS) >= GetBuyThroughCost(firstSlot);
}

bool ResearchHelper::CanBuyThroughAll() const {
    // The two costs are added up, so crowns that would pay for either slot alone may not be
    // enough: with costs of 30 and 40, a player with 50 gets false.
    return OwnerTotal(TagEnum::GEMS) >= GetBuyThroughCost(true) + GetBuyThroughCost(false);
}

void ResearchHelper::DoBuyThrough(bool firstSlot) {
    if (!CanBuyThrough(firstSlot)) return;
    // The cost follows from the time left, so it is read once, before finishing changes the slot,
    // and the same amount is recorded and subtracted.
    const int32_t cost = GetBuyThroughCost(firstSlot);
    RecordSpending(Slot(firstSlot),
                   {.action = "finish", .category = m_traits.finishName, .currency = TagEnum::GEMS, .cost = cost});
    ec.pm->SimSubtract(TagEnum::GEMS, cost);
    FinishResearch(firstSlot);
    WinMgr::UpdateShowMeSpeedUp();
}

void ResearchHelper::AskToBuyThrough(bool firstSlot, Action onDone) {
    // The number ties the offer to this research. If the slot has been freed or refilled while the
    // question is open, the offer comes back empty; otherwise cost and time left are worked out
    // anew on each call.
    const auto getOffer = [this, self = engine::Ref(&ec), firstSlot,
                           number = Slot(firstSlot).number]() -> std::optional<WinMgr::FinishOffer> {
        if (!self || Slot(firstSlot).number != number) return {};
        return WinMgr::FinishOffer{GetBuyThroughCost(firstSlot), GetResearchTimeLeft(firstSlot)};
    };
    WinMgr::AskToFinishNow(getOffer, [this, firstSlot, onDone = std::move(onDone)] {
        // Items may have been sent after the question was opened, so this is tested again on the
        // answer. DoBuyThrough likewise checks the crowns and computes the cost at that moment.
        if (IsSpeedUpInFlight(firstSlot)) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_wait"));
        AudioMgr::Play(TagEnum::buy_through);
        DoBuyThrough(firstSlot);
        if (onDone) onDone();
    });
}

// --- the second slot

int32_t ResearchHelper::CanBuySecondSlot() const {
    const auto [resource, cost] = GetSecondSlotPrice();
    // A price of 500 gives 500 to a player who owns 500, and -1 to one who owns 499.
    return m_secondSlotUnlocked || !IsSecondSlotEnabled() || OwnerTotal(resource) < cost ? -1 : cost;
}

void ResearchHelper::DoBuySecondSlot() {
    if (CanBuySecondSlot() < 0 || !ec.pm) return;
    const auto [resource, cost] = GetSecondSlotPrice();
    // Recorded before the subtraction, so that wallet_size is what the player owned before paying.
    Analytics::SpendEvent({.action = "buy",
                           .category = m_traits.secondSlotName,
                           .currency = resource,
                           .cost = cost,
                           .objectLevel = 1,
                           .wallet_size = OwnerTotal(resource),
                           .cap = 1});
    ec.pm->SimSubtract(resource, cost);
    m_secondSlotUnlocked = true;
    if (m_traits.secondSlotStat != TagEnum::NULL_TAG) ec.pm->SimAdd(m_traits.secondSlotStat, 1);
    // Saved after the price, the unlocked slot and the statistic have all changed, so that they
    // are stored together.
    Save();
    RefreshWindow();
}

// --- items

bool ResearchHelper::IsSpeedUpInFlight(bool firstSlot) const {
    return IsResearching(firstSlot) && JobSpeedUps::IsInFlight(ec, Slot(firstSlot).id);
}

void ResearchHelper::SetSpeedUpInFlight(const std::string& id, bool inFlight, bool toggleSpinner) {
    if (FindSlot(id)) JobSpeedUps::SetInFlight(ec, id, inFlight);
    // The finished state is entered once more when the answer is in, whether or not a slot still
    // holds this id.
    if (!inFlight && IsFinishedResearching()) m_stateMachine.ReenterCurrentState();  // it had to wait for the answer
    Overlay* overlay = toggleSpinner ? ec.GetOverlayComponent() : nullptr;
    if (overlay) inFlight ? overlay->ShowBuildingSpinner() : overlay->HideBuildingSpinner();
}

// The server changes the building as it is saved, so it has to know of this research before it gets the items.
void ResearchHelper::ApplySpeedUpResearch(const Consumable::Counts& consumablesUsed, const std::string& id,
                                          Action onComplete) {
    const ResearchSlot* slot = FindSlot(id);
    if (!slot || JobSpeedUps::IsInFlight(ec, id) || !ec.pm) return;
    // The mark is set before the window is refreshed and the request is sent, so the window
    // already shows the waiting state and a second call returns above.
    SetSpeedUpInFlight(id, true, false);
    RefreshWindow();
    Main::UpdateEntity(ec);
    // The first callback serves this helper, the second a successor of the building, whose helper
    // has to be looked up again. A missing start time reaches OnSpeedUpReply as -1.
    JobSpeedUps::Send(
        ec, std::string(m_traits.serverTarget), id, consumablesUsed,
        [this, id, number = slot->number, onComplete = std::move(onComplete)](std::optional<int64_t> startTime) {
            OnSpeedUpReply(id, number, static_cast<double>(startTime.value_or(-1)), onComplete);
        },
        [id, begun = slot->startTime](EntityController& successor, std::optional<int64_t> startTime) {
            ResearchHelper* researcher = Of(successor);
            const ResearchSlot* research = researcher ? researcher->FindSlot(id) : nullptr;
            // Speed-ups move a start back, never forward. If the research began at 1000, one that
            // starts at 400 is accepted as the same, but one that starts at 1500 was begun later
            // under the same id.
            if (!research || research->startTime > begun) return;  // another one
            researcher->SetSpeedUpInFlight(id, false, false);
            if (startTime) researcher->TrySetResearchStartTime(id, static_cast<double>(*startTime));
        });
}

void ResearchHelper::OnSpeedUpReply(const std::string& id, uint32_t number, double startTime,
                                    const Action& onComplete) {
    const ResearchSlot* slot = FindSlot(id);
    if (!slot || slot->number != number) return;  // it has ended in another way meanwhile
    SetSpeedUpInFlight(id, false, false);
    // False is returned before anything is changed, so the slot still holds the research and can
    // be named in the message.
    if (!TrySetResearchStartTime(id, startTime, onComplete))
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_apply_failed", NameOf(*slot)));
    RefreshWindow();
}

// Returns false, with nothing changed, if no slot holds the id or the time can't be stored.
// onComplete is called only if the research goes on; when it is finished here, the call is left
// out although the result is true.
bool ResearchHelper::TrySetResearchStartTime(const std::string& id, double startTime, const Action& onComplete) {
    const ResearchSlot* slot = FindSlot(id);
    const auto start = JobSpeedUps::ToStoredTime(startTime);
    if (!slot || !start) return false;
    const bool firstSlot = slot == &Slot(true);
    Slot(firstSlot).startTime = *start;
    Main::UpdateEntity(ec);
    // The result waits until the player has left the layout editor.
    if (GetResearchTimeLeft(firstSlot) < 0 && !GlobalVars::inMapEditorMode) {
        WinMgr::HidePopups();  // they may ask about this research
        TryToFinishResearch(firstSlot);
        WinMgr::UpdateShowMeSpeedUp();
    } else {
        // With 100 s left in one slot and 300 s in the other, taking 250 s off the latter makes it
        // the one that finishes first.
        if (IsResearching()) m_stateMachine.ReenterCurrentState();  // another slot may be the current one now
        if (onComplete) onComplete();
    }
    return true;
}

void ResearchHelper::TryToFinishResearch(bool firstSlot) {
    if (!IsResearching(firstSlot)) return;
    if (!WinMgr::IsResearchClaimWinActive()) return FinishResearch(firstSlot);
    // The claim window is showing another result, so this one is chained to its continue button.
    // ContinueWith gives an empty action if the research isn't due or is queued already, and then
    // nothing is added.
    if (Action next = ContinueWith(firstSlot)) WinMgr::researchClaimWin()->AddOnContinue(std::move(next));
}

}  // namespace game
