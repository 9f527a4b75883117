/*
 * Takes research from payment to its end: started, finished at once, collected when its time is
 * up, bought through or cancelled with a refund. Pay makes the checks and takes the price, then
 * MasteryData records the change along with a description of what was paid. m_paid keeps the price
 * while a refund is possible, and m_finishedSkills remembers whose citizens are free already, so
 * that they aren't released twice. After a start, an end or a cancellation GoOn brings the
 * building's state in line.
 */
#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/CitySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "progression/university/MasteryData.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/UniversityHelper.h"
#include "server/requests/ServerUniversity.h"
#include "services/analytics/Analytics.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "social/assistance/RefusedPayments.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/BuyoutCalculator.h"

// Research costs a resource, citizens and time. The price is saved before the server hears of the research, so both
// leave in one batch. What the server refuses is given back.
namespace game {
namespace {

constexpr auto UNIVERSITY_JOB = CitizenManager::TargetType::uni;

// Has to be called before the balance and the level change: wallet_size is read here, and the
// level reported is the learnt one plus 1. A refund is passed as a negative cost, which turns the
// quantity into -1.
void ReportSkill(const UniversityHelper& university, const MasterySkillConfig& skill, std::string_view action,
                 TagEnum currency, int64_t cost) {
    const PlayerModel& pm = *university.Entity().pm;
    Analytics::SpendEvent({.action = action,
                           .category = "mastery_skill_upgrade",
                           .currency = currency,
                           .cost = cost,
                           .objectName = skill.GetObjectName(),
                           .objectLevel = university.GetResearchedMasterySkillLevel(skill) + 1,
                           .quantity = cost < 0 ? -1 : 1,
                           .wallet_size = pm.GetTotalStat(currency),
                           .cap = currency == TagEnum::GEMS ? 0 : pm.GetTotalMaxStat(currency)});
}

void AnnounceSkill(const MasterySkillConfig& skill) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("armory_research", skill.GetDisplayName()));
}

}  // namespace

// An unconfirmed request refuses everything, even with an empty list, and its message takes
// precedence. The skills only matter for speed-ups that are still unanswered.
bool UniversityHelper::RefuseBusy(const std::vector<int32_t>& skills) {
    const MasteryData& masteries = Main::pm()->sm.Masteries();
    const bool isSpedUp = std::ranges::any_of(skills, [&](int32_t id) { return masteries.IsSpeedUpInFlight(id); });
    const char* reason = masteries.IsRequestInFlight() ? "university_instant_wait"
                         : isSpedUp                    ? "speed_up_item_wait"
                                                       : nullptr;
    if (reason) GlobalMessage::Add(MiscMessageMgr::GetWithLoc(reason));
    return reason != nullptr;
}

// All checks come before the payment, so an empty result means that nothing was taken or reported.
// The price is that of the next level: with level 3 learnt, the cost of level 4.
std::optional<UniversityHelper::Price> UniversityHelper::Pay(const Skill& skill, int citizens) const {
    const Price price{skill.GetCostType(), skill.GetLevelCostAmount(GetResearchedMasterySkillLevel(skill) + 1)};
    const auto& [resource, amount] = price;
    // The rules for the skill leave its price out, so the resource is compared here.
    if (ec.IsUpgrading() || Masteries().IsRequestInFlight() || !CanResearchWithoutCheckingResource(skill) ||
        ec.pm->GetTotalStat(resource) < amount || CitizenManager::GetNumCitizensAvailable() < citizens)
        return {};
    ReportSkill(*this, skill, "start", resource, amount);
    ec.pm->SimSubtract(resource, amount);
    Main::SavePlayerState();
    return price;
}

bool UniversityHelper::StartMasterySkillResearch(const Skill& skill) {
    const int citizens = skill.GetCitizenCostWithBonus(*ec.pm);
    const auto price = Pay(skill, citizens);
    if (!price) return false;
    // Noted so that a cancellation refunds what was really paid, even if the cost has changed
    // since.
    m_paid[skill.id] = price->second;
    Masteries().StartResearchSkill(skill.id, ec.uniqueId(), false,
                                   RefusedPayments::Describe(price->first, price->second));
    // An earlier level of the same skill may have left its id here. FreeUpCitizens would then
    // return early at the end of this level and keep its citizens bound.
    std::erase(m_finishedSkills, skill.id);
    CitizenManager::StartCitizenMultiJob(ec, citizens, UNIVERSITY_JOB, skill.id);
    GoOn();
    // Shows the bar without waiting for a tick. If another research is done and waits to be
    // collected, the next state is the finished one and no bar appears.
    if (m_stateMachine.nextState == STATE_RESEARCHING) ShowProgressBar();
    Main::UpdateEntity(ec);
    UpdateWindow();
    return true;
}

// Starts and finishes within one call, so it takes no citizens, notes no price for a refund and
// leaves the building's state alone.
bool UniversityHelper::InstantResearch(const Skill& skill, Purchase purchase) {
    const auto price = Pay(skill, 0);
    if (!price) return false;
    const auto& [resource, amount] = *price;
    // The payment is left out here because the finishing call below describes it; noting it in
    // both would count it twice.
    Masteries().StartResearchSkill(skill.id, ec.uniqueId(), true, {});
    // Resources bought with crowns are listed as crowns, not as resources. For a price of 1000 of
    // which 300 were bought for 20 crowns, the description holds 700 of the resource and 20
    // crowns.
    JsonValue spend = RefusedPayments::Describe(resource, amount - purchase.resources);
    if (purchase.crowns > 0) RefusedPayments::AddPaid(spend, TagEnum::GEMS, purchase.crowns);
    Masteries().FinishResearchSkill(skill.id, ec, true, false, spend);
    AnnounceSkill(skill);
    UpdateLeaderResearchedCount();
    Main::UpdateEntity(ec);
    UpdateWindow();
    return true;
}

// --- citizens

// As many as it took when it began: bonuses may have changed since.
int32_t UniversityHelper::CitizensOf(const Skill& skill) const {
    const CitizenLedgerInfo* task = ec.pm->sm.GetCitizenLedgerInfo(UNIVERSITY_JOB, skill.id);
    // Without an entry in the ledger, the present cost has to do.
    return task ? task->citizenUsed : skill.GetCitizenCostWithBonus(*ec.pm);
}

bool UniversityHelper::IsReleased(int32_t skillId) const {
    return std::ranges::count(m_finishedSkills, skillId) > 0;
}

// Ticks and the end of a research may both call this for the same skill, and the list makes the
// second call do nothing for the citizens. The price is erased ahead of that check because Resume
// lists skills without erasing theirs.
void UniversityHelper::FreeUpCitizens(const Skill& skill) {
    m_paid.erase(skill.id);  // it can no longer be cancelled
    if (IsReleased(skill.id)) return;
    CitizenManager::StopCitizenMultiJob(ec, CitizensOf(skill), UNIVERSITY_JOB, skill.id);
    ServerHVMREST::FreeUpUniversityCitizens(ec.pm->id(), skill.id);
    m_finishedSkills.push_back(skill.id);
}

void UniversityHelper::ReleaseFinished() {
    for (const Skill* skill : RunningSkills())
        if (GetResearchTimeLeft(*skill) <= 0) FreeUpCitizens(*skill);
}

// --- the end of a research

void UniversityHelper::ShowFinishResearch() {
    // What is done is gathered before the first one is collected, since collecting changes the
    // running research that this list is drawn from.
    std::vector<const Skill*> finished;
    for (const Skill* skill : RunningSkills())
        if (GetResearchTimeLeft(*skill) <= 0) finished.push_back(skill);
    for (const Skill* skill : finished) {
        FreeUpCitizens(*skill);
        Masteries().FinishResearchSkill(skill->id, ec, false, false);
        AllianceSpeedupRequestUtility::CancelCurrentRequest(std::to_string(skill->id),
                                                            AllianceSpeedupRequestUtility::SpeedupType::UNIVERSITY);
        AnnounceSkill(*skill);
    }
    // The icon goes even if other research continues; in that case TickResearching attaches one
    // for help when allowed.
    if (m_guitarPick && m_guitarPick->IsOf(ec)) Util::DisableGameObject(&m_guitarPick->Object());
    m_guitarPick = nullptr;
    m_reminder.Restart();
    GoOn();
    UpdateLeaderResearchedCount();
    Main::UpdateEntity(ec);
    Main::SavePlayerModel();
    UpdateWindow();
}

// Unlike ShowFinishResearch, this ends one given skill without looking at its time, so the caller
// decides that it is over. A repeated call finds the skill no longer running and does nothing.
void UniversityHelper::FinishMasteryResearch(const Skill& skill, bool isSpedUp) {
    if (!Masteries().IsResearching(skill.id)) return;
    FreeUpCitizens(skill);
    Masteries().FinishResearchSkill(skill.id, ec, false, isSpedUp);
    AllianceSpeedupRequestUtility::CancelCurrentRequest(std::to_string(skill.id),
                                                        AllianceSpeedupRequestUtility::SpeedupType::UNIVERSITY);
    if (isSpedUp) AnnounceSkill(skill);
    GoOn();
    UpdateLeaderResearchedCount();
    Main::UpdateEntity(ec);
    UpdateWindow();
}

// --- for crowns

int UniversityHelper::GetBuyThroughCost(const Skill& skill) const {
    return BuyoutCalculator::ConvertTimeToGems(std::max(0.0, GetResearchTimeLeft(skill)), false);
}

int UniversityHelper::GetBuyThroughCostAll() const {
    int sum = 0;
    // Each research is priced by itself and the prices are added, which matches what
    // FinishForCrowns charges for the same skills.
    for (const Skill* skill : RunningSkills()) sum += GetBuyThroughCost(*skill);
    return sum;
}

int UniversityHelper::GetAllCivilianCost() const {
    int sum = 0;
    for (const Skill* skill : RunningSkills())
        if (!IsReleased(skill->id)) sum += CitizensOf(*skill);
    return sum;
}

// The research that ends first is the cheapest. One whose citizens are free already helps nobody.
int UniversityHelper::GetBuyThroughCostByCitizens(int numCitizens) {
    m_skillsForCitizenFreeUp.clear();
    int price = 0;
    for (const Skill* skill : RunningSkills()) {
        if (IsReleased(skill->id)) continue;
        price += GetBuyThroughCost(*skill);
        // Asked for 9 citizens, with research that holds 6, 3 and 4, the rest goes from 9 to 3 to
        // 0 and the loop stops after two skills. If all of it holds too few, everything is chosen
        // and the price covers that.
        numCitizens -= CitizensOf(*skill);
        m_skillsForCitizenFreeUp.push_back(skill->id);
        if (numCitizens < 1) break;
    }
    return price;
}

bool UniversityHelper::CanBuyThrough(const Skill& skill) const {
    return GetResearchTimeLeft(skill) > 0 && OwnerTotal(TagEnum::GEMS) >= GetBuyThroughCost(skill);
}

bool UniversityHelper::CanBuyThroughAll() const {
    return IsResearching() && OwnerTotal(TagEnum::GEMS) >= GetBuyThroughCostAll();
}

void UniversityHelper::DoBuyThrough(const Skill& skill) {
    FinishForCrowns({skill.id});
    WinMgr::UpdateShowMeSpeedUp();
}

// Works the price out anew, because time has passed since the skills were chosen; those that ended
// meanwhile no longer count. Without a choice the answer is no.
bool UniversityHelper::CanBuyThrough() const {
    int price = 0;
    for (const int32_t id : m_skillsForCitizenFreeUp)
        if (Masteries().IsResearching(id)) price += GetBuyThroughCost(*Skill::Get(id));
    return !m_skillsForCitizenFreeUp.empty() && OwnerTotal(TagEnum::GEMS) >= price;
}

void UniversityHelper::DoJobBuyThrough() {
    if (m_skillsForCitizenFreeUp.empty()) return DBG::Log("Skills for free up was not set!", DBG::ERROR);
    // The choice is emptied as it is used, so another purchase needs a new call of
    // GetBuyThroughCostByCitizens first.
    FinishForCrowns(std::exchange(m_skillsForCitizenFreeUp, {}));
}

// Reduces the list to what is still running and prices it at this moment, so the sum can be lower
// than the one shown earlier. Nothing is changed until all checks have passed.
void UniversityHelper::FinishForCrowns(const std::vector<int32_t>& skills) {
    std::vector<int32_t> running;
    int price = 0;
    for (const int32_t id : skills)
        if (const Skill* skill = Skill::Get(id); skill && Masteries().IsResearching(id)) {
            price += GetBuyThroughCost(*skill);
            running.push_back(id);
        }
    // RefuseBusy stands last because it shows a banner, which should only appear when nothing else
    // prevents the purchase.
    if (running.empty() || OwnerTotal(TagEnum::GEMS) < price || RefuseBusy(running)) return;
    for (const int32_t id : running)
        ReportSkill(*this, *Skill::Get(id), "finish", TagEnum::GEMS, GetBuyThroughCost(*Skill::Get(id)));
    const JsonValue spend = RefusedPayments::Pay(TagEnum::GEMS, price);
    Main::SavePlayerState();
    for (const int32_t id : running) {
        FreeUpCitizens(*Skill::Get(id));
        AllianceSpeedupRequestUtility::CancelCurrentRequest(std::to_string(id),
                                                            AllianceSpeedupRequestUtility::SpeedupType::UNIVERSITY);
        AnnounceSkill(*Skill::Get(id));
    }
    // The crowns were taken as one sum with one description, so all skills go to MasteryData in a
    // single call.
    Masteries().FinishResearchSkillMultiple(ec, running, spend);
    m_reminder.Restart();
    GoOn();
    UpdateLeaderResearchedCount();
    Main::UpdateEntity(ec);
    Main::SavePlayerModel();
    UpdateWindow();
}

// The confirmation only applies to the research that it was asked for. What has ended meanwhile costs nothing.
void UniversityHelper::AskToFinish(const std::vector<int32_t>& skills) const {
    const auto find = [self = engine::Ref(&ec)] { return self ? self->Get<UniversityHelper>() : nullptr; };
    // Builds the offer from the state at the time of the call, so price and time fall while the
    // question is open. An empty result means that the university is gone.
    const auto getOffer = [find, skills]() -> std::optional<WinMgr::FinishOffer> {
        const UniversityHelper* university = find();
        if (!university) return {};
        WinMgr::FinishOffer offer;
        for (const int32_t id : skills)
            if (const Skill* skill = Skill::Get(id); skill && university->IsResearchingSkill(*skill)) {
                offer.crowns += university->GetBuyThroughCost(*skill);
                offer.timeLeft += std::max(0.0, university->GetResearchTimeLeft(*skill));
            }
        return offer;
    };
    WinMgr::AskToFinishNow(getOffer, [find, skills] {
        AudioMgr::Play(TagEnum::buy_through);
        find()->FinishForCrowns(skills);
        WinMgr::UpdateShowMeSpeedUp();
    });
}

void UniversityHelper::OfferToFinish(const Skill& skill) {
    if (!Masteries().IsResearching(skill.id) || RefuseBusy({skill.id})) return;
    // Research that has run out of time is collected free of charge, before crowns are even looked
    // at.
    if (GetResearchTimeLeft(skill) <= 0) return ShowFinishResearch();
    CanBuyThrough(skill) ? AskToFinish({skill.id}) : WinMgr::NotEnoughCrowns();
}

void UniversityHelper::OfferToFinishAll() {
    if (GetNumCurrentResearch() < 1 || RefuseBusy(GetCurrentSkillsBeingResearched())) return;
    // The time left is summed over all research, so this is only reached with nothing left to buy.
    // If just one skill still needs time, all of them are offered together.
    if (!IsResearching()) return ShowFinishResearch();
    CanBuyThroughAll() ? AskToFinish(GetCurrentSkillsBeingResearched()) : WinMgr::NotEnoughCrowns();
}

// --- cancelling

bool UniversityHelper::IsRefundFull(const Skill& skill) const {
    // The difference is the time gone by, including any that bonuses took off by moving the start
    // back. If the buffer were 10, a total of 600 with 595 left would give 5 and a full refund,
    // and with 500 left only half.
    return GetResearchTimeWithBonus(skill) - GetResearchTimeLeft(skill) < GlobalVars::FREE_CANCEL_BUFFER;
}

// Research that began in an earlier version has no note of its price.
std::pair<TagEnum, int> UniversityHelper::GetRefund(const Skill& skill) const {
    const auto paid = m_paid.find(skill.id);
    const int price =
        paid != m_paid.end() ? paid->second : skill.GetLevelCostAmount(GetResearchedMasterySkillLevel(skill) + 1);
    // Half of an odd price is rounded down: 101 gives 50.
    return {skill.GetCostType(), IsRefundFull(skill) ? price : price / 2};
}

void UniversityHelper::CancelSkillResearch(const Skill& skill) {
    if (!Masteries().IsResearching(skill.id) || RefuseBusy({skill.id})) return;
    // The refund has to be worked out before FreeUpCitizens, which erases the noted price.
    const auto [resource, refund] = GetRefund(skill);
    ReportSkill(*this, skill, "cancel", resource, -refund);
    // The result of SimAdd is treated as the part that found no room: a refund of 500 with 120
    // left over gives 380 stored, and only those are noted as given.
    const int stored = refund - ec.pm->SimAdd(resource, refund);
    Main::SavePlayerState();
    FreeUpCitizens(skill);
    // FreeUpCitizens has just listed the skill as released. It was cancelled rather than finished,
    // so the entry is taken out again.
    std::erase(m_finishedSkills, skill.id);
    JsonValue spend = JsonValue::MakeMap();
    RefusedPayments::AddGiven(spend, resource, stored);
    Masteries().CancelResearchSkill(skill.id, spend);
    AllianceSpeedupRequestUtility::CancelCurrentRequest(std::to_string(skill.id),
                                                        AllianceSpeedupRequestUtility::SpeedupType::UNIVERSITY);
    ec.ResetTends();
    m_reminder.Restart();
    GoOn();
    Main::UpdateEntity(ec);
    UpdateWindow();
}

}  // namespace game
