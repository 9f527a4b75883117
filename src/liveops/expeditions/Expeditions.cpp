/*
 * Carries out the player's actions on the port, one request to the server at a time. An action
 * checks its slot and goes through AskServer or PayServer, which take the lock in
 * BeginPortRequest. The answer passes through EndPortRequest, which frees the lock, loads the new
 * slots, brings crews and window up to date and may start an expedition that has waited. What an
 * action needs after its answer, such as the expedition's id, it must copy beforehand, because the
 * slots have been replaced by then.
 */
#include "liveops/expeditions/Expeditions.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <utility>

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "battle/training/TrainingQueue.h"
#include "battle/training/UtilGenerals.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/expeditions/ExpeditionConfig.h"
#include "liveops/expeditions/ExpeditionData.h"
#include "liveops/expeditions/PortHelper.h"
#include "liveops/expeditions/windows/ExpeditionWinController.h"
#include "liveops/expeditions/windows/WinMgrExpeditions.h"
#include "liveops/inbox/BoxOpening.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "server/RequestLock.h"
#include "server/requests/ServerRewards.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/analytics/events/EconomyEvents.h"
#include "services/analytics/events/LiveEvents.h"
#include "social/assistance/RefusedPayments.h"
#include "ui/popups/GlobalMessage.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilItemKinds.h"

namespace game::Expeditions {
namespace {

using ServerHVMREST::DataAction;

RequestLock s_portRequest;
TagEnum s_boardingGeneral{};       // what the present request is about
std::optional<int> s_nextToStart;  // the slot that waits for the answer to the present request

// The id goes along with the index, and is 0 if there is no such slot.
JsonValue NameOfSlot(int slot) {
    return JsonValue::MakeMap({{"slot", slot}, {"id", Slot(slot) ? Slot(slot)->id : 0}});
}

// Forgets the general and the waiting slot of the request before, so whoever wants to set them
// must do it after this call.
void BeginPortRequest() {
    s_portRequest.TryHold();
    s_boardingGeneral = TagEnum::NULL_TAG;
    s_nextToStart.reset();
    WinMgr::ShowSavingAnimation();
}

// Null stands for a failed request. The lock has to be released before the waiting slot is
// started, or Start would only queue it again.
void EndPortRequest(const JsonValue& data) {
    s_portRequest.Release();
    WinMgr::HideSavingAnimation();
    if (data.IsNull()) GlobalMessage::Add(MiscMessageMgr::GetWithLoc("expedition_failed"));
    if (Main::pm()) Main::pm()->sm.LoadExpeditionData(data);
    PortHelper::UpdateCrewsAtHome();
    WinMgr::UpdateExpeditionWin();
    // The slot is taken out after a failure, too, so a start that counted on a failed buyout is
    // dropped.
    const std::optional<int> next = std::exchange(s_nextToStart, {});
    if (next && !data.IsNull()) Start(*next);
}

// Told once the server has agreed.
using ReportStep = void (ExpeditionEvent::*)(int32_t expedition, TagEnum general);

// Id and general are copied now, since the slot may hold something else when the answer is in.
// Without a general given, the slot's own is used, so the event for a removal names the one who
// leaves. A missing slot gives an empty action, which AskServer skips.
DataAction ReportThen(int slot, ReportStep step, TagEnum general = TagEnum::NULL_TAG) {
    const ExpeditionInfo* info = Slot(slot);
    if (!info) return {};
    if (general == TagEnum::NULL_TAG) general = info->general;
    return [step, general, id = info->id](const JsonValue& data) {
        if (!data.IsNull()) (Analytics::GetEvent<ExpeditionEvent>().*step)(id, general);
    };
}

// While another request is under way this does nothing, and the follow-up is dropped with it. The
// follow-up runs after EndPortRequest, so it sees the new slots and may find the next request
// already started.
void AskServer(const char* verb, const JsonValue& request, DataAction then = {}) {
    if (IsBusy()) return;
    BeginPortRequest();
    ServerHVMREST::AskPort(verb, request, [then = std::move(then)](const JsonValue& data) {
        EndPortRequest(data);
        if (then) then(data);
    });
}

// True means that the request has been sent, not that the server has agreed.
bool PayServer(const char* verb, const std::vector<int>& slots, ReportStep step) {
    const int32_t crowns = GetCrownCost(slots);
    // The reports below are called without a test, so each slot must exist here: ReportThen gives
    // an empty action for a missing one.
    if (IsBusy() || slots.empty() || !std::ranges::all_of(slots, &Slot)) return false;
    if (Main::pm()->GetTotalStat(TagEnum::GEMS) < crowns) {
        WinMgr::NotEnoughCrowns();
        return false;
    }
    Analytics::SpendEvent(verb, "expedition", TagEnum::GEMS, crowns);
    const JsonValue spend = RefusedPayments::Pay(TagEnum::GEMS, crowns);
    BeginPortRequest();
    // The first slot is the request itself and the rest go under "others": of {2, 0, 3}, slot 2
    // leads and 0 and 3 follow.
    JsonValue request = NameOfSlot(slots.front()), others = JsonValue::MakeList();
    for (const int slot : slots | std::views::drop(1)) others.Append(NameOfSlot(slot));
    if (others.Count() > 0) request.Set("others", std::move(others));
    std::vector<DataAction> reports;
    for (const int slot : slots) reports.push_back(ReportThen(slot, step));
    ServerHVMREST::PayPort(verb, std::move(request), spend, [reports](const JsonValue& data, bool isDeclined) {
        EndPortRequest(data);
        // FinishNow has already marked its slots as complete, so after a refusal the server's own
        // state is fetched. Nothing is reported.
        if (isDeclined) return Refresh();
        for (const DataAction& report : reports) report(data);
    });
    return true;
}

// Call it before the player gets the rewards, as the events contain the balance before. The general's rewards come last
// in the list.
void ReportEarnings(int32_t expeditionId, const JsonValue& rewards, size_t countOfGeneral) {
    const PlayerModel& player = *Main::pm();
    size_t left = rewards.Items().size();
    for (const JsonValue& record : rewards.Items()) {
        // Counts down to find the general's share at the end: with 5 rewards, 2 of them the
        // general's, the values 5, 4 and 3 are the citizens' and 2 and 1 the general's.
        const char* bringer = left-- <= countOfGeneral ? "general" : "citizen";
        const LootItem reward = LootItem::GetFromServer(record);
        const TagEnum resource = Tag::GetTagFromString(reward.key, true);
        if (Util::IsResource(resource))
            Analytics::GetEvent<EarnEvent>().ExpeditionReward(expeditionId, bringer, resource, reward.amount,
                                                              player.GetTotalStat(resource),
                                                              player.GetTotalMaxStat(resource));
    }
}

}  // namespace

// Also null while there is no player, which lets the checks in this namespace do without a test of
// their own.
const ExpeditionInfo* Slot(int slot) {
    return Main::pm() ? Main::pm()->sm.GetExpeditionInfo(slot) : nullptr;
}

bool IsBusy() {
    return s_portRequest.IsHeld();
}

void Refresh() {
    if (IsBusy()) return;
    BeginPortRequest();
    ServerHVMREST::ListExpeditions(&EndPortRequest);
}

void Start(int slot) {
    const ExpeditionConfig* mission =
        Slot(slot) && Slot(slot)->state == "FILLED" ? ExpeditionConfig::Get(Slot(slot)->id) : nullptr;
    if (!mission) return;
    // The crew is counted before the lock is looked at. FinishNow frees its crews while its own
    // request is still running, so a start that relies on them passes here and then waits.
    const int32_t crew = mission->GetCitizensWithBonus(*Main::pm()), free = CitizenManager::GetNumCitizensAvailable();
    if (free < crew) {
        Analytics::GetEvent<DialogEvent>().View("worker_finish_popup", std::to_string(mission->id), 0);
        // Once citizens have been freed, Start runs again from the top, as the slot or the crew
        // may have changed.
        return WinMgr::ShowWorkerFinishPopup(free, crew, [slot] { Start(slot); });
    }
    // The crowns that have freed its crew may still be on their way to the server.
    if (IsBusy()) return void(s_nextToStart = slot);
    // The bonuses are read at the moment of sending, so a start that has waited uses the present
    // ones. A crew of 4 for a mission of 5 counts as a discount.
    JsonValue request = NameOfSlot(slot);
    request.Set("citizens", crew);
    request.Set("hasCitizenDiscount", crew < mission->citizens);
    request.Set("timeBonus", ExpeditionConfig::GetTimeBonus(*Main::pm()));
    AskServer("start", request, ReportThen(slot, &ExpeditionEvent::Begin));
}

// The general stays stored after the answer, so the lock decides whether it still means anything.
TagEnum GetBoardingGeneral() {
    return IsBusy() ? s_boardingGeneral : TagEnum::NULL_TAG;
}

void SetGeneral(int slot, TagEnum general) {
    if (IsBusy()) return;
    JsonValue request = NameOfSlot(slot);
    // An empty text tells the server to take the general off the ship.
    request.Set("general", general == TagEnum::NULL_TAG ? std::string() : ToText(general));
    const ReportStep step =
        general == TagEnum::NULL_TAG ? &ExpeditionEvent::RemoveGeneral : &ExpeditionEvent::AddGeneral;
    AskServer("general", request, [general, report = ReportThen(slot, step, general)](const JsonValue& data) {
        if (!data.IsNull() && general != TagEnum::NULL_TAG) Main::pm()->TryToRemoveFromRetrainGenerals(general);
        if (report) report(data);
    });
    // This must follow AskServer, because BeginPortRequest clears the general.
    s_boardingGeneral = general;
}

std::vector<TagEnum> GetFreeGenerals() {
    const auto fort = TagQuery::FirstOfKind(TagEnum::fort);
    if (!fort || !fort->IsConstructed()) return {};
    std::vector<TagEnum> generals = fort->GetTroopTypes();
    // One tie is enough to rule a general out: still locked, on cooldown, on an expedition, at a
    // post, active at the fort or in training.
    std::erase_if(generals, [&](TagEnum general) {
        return !fort->IsTroopUnlocked(general) || fort->IsGeneralOnCooldown(general) ||
               fort->IsGeneralOnExpedition(general) || Util::GetGeneralPost(general) ||
               Util::IsGeneralActiveAt(*fort, general) || TrainingQueue::Of(fort.Get())->CountOf(general) > 0;
    });
    return generals;
}

void Claim(int slot) {
    if (!Slot(slot) || !Slot(slot)->IsClaimable()) return;
    // The report, the id and the number of the general's rewards are taken before asking, as the
    // claimed slot has been replaced when the callback runs.
    const DataAction report = ReportThen(slot, &ExpeditionEvent::ReceiveReward);
    const size_t countOfGeneral = Slot(slot)->generalRewards.size();
    AskServer("claim", NameOfSlot(slot), [report, countOfGeneral, id = Slot(slot)->id](const JsonValue& data) {
        if (data.IsNull()) return;
        ReportEarnings(id, data["items"], countOfGeneral);
        report(data);
        std::vector<LootItem> items = ReceiveLoot(data);
        // The loot is received wherever the player is by now, but the window opens only at a
        // peaceful home.
        if (Main::IsAtPeacefulHome()) WinMgr::ShowExpeditionRewardWin(id, std::move(items));
    });
}

void SpeedUp(int slot, const Consumable::Counts& items, std::function<void()> onAnswer) {
    // AskServer would drop the request as well, but by then the items would have been claimed with
    // no answer to finish the claim.
    if (IsBusy()) return;
    JsonValue request = NameOfSlot(slot);
    request.Set("consumables", Consumable::GetSaveObject(items));
    request.Set("periodEnd", static_cast<int64_t>(Main::pm()->GetSpeedupVideoResetTime()));
    Main::player()->ClaimConsumables(items);
    AskServer("speedup", request, [items, onAnswer = std::move(onAnswer)](const JsonValue& data) {
        // The claim is finished after a failure, too, while onAnswer hears only of a success.
        Main::player()->FinishConsumableClaim(items);
        if (!data.IsNull()) onAnswer();
    });
}

int32_t GetCrownCost(int slot) {
    const ExpeditionInfo* info = Slot(slot);
    if (!info) return 0;
    // A slot with a voyage is priced by the time until the ship is back, any other by the time
    // until its next offer. A moment that has passed counts as 0 seconds.
    const double seconds = info->startTime > 0 ? info->GetTimeLeft() : info->refreshTime - Main::getTime();
    return BuyoutCalculator::ConvertTimeToGems(std::max(0.0, seconds), false);
}

int32_t GetCrownCost(const std::vector<int>& slots) {
    int32_t sum = 0;
    for (const int slot : slots) sum += GetCrownCost(slot);
    return sum;
}

// The crews are freed at once, so a caller that needs them can continue in the same frame.
void FinishNow(const std::vector<int>& slots) {
    const auto isAway = [](int slot) { return Slot(slot) && Slot(slot)->IsAway(); };
    // An empty list passes the first test, but PayServer refuses it.
    if (!std::ranges::all_of(slots, isAway) || !PayServer("finish", slots, &ExpeditionEvent::InstantFinish)) return;
    // The states have to change before the crews are updated, since only the crew of a ship that
    // is no longer away is let go.
    for (const int slot : slots) Main::pm()->sm.SetExpeditionState(slot, "COMPLETE_INSTANT");
    PortHelper::UpdateCrewsAtHome();
}

// A start time other than 0 means a voyage that is under way or unclaimed, and its slot can't be
// exchanged.
void OfferAnother(int slot) {
    if (Slot(slot) && Slot(slot)->startTime == 0)
        PayServer(Slot(slot)->state == "EMPTY" ? "activate" : "cycle", {slot}, &ExpeditionEvent::Change);
}

}  // namespace game::Expeditions
