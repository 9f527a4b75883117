/*
 * Works out what a player lacks for a purchase, what that costs in crowns, and how to buy it.
 * Shortfalls are worked out afresh at each call, so income or freed workers lower the price while
 * a popup is open. Resources take one of two paths, in battle or at home, and only the second
 * records the purchase and saves here. Workers are freed through CitizenManager instead.
 */
#include "world/market/windows/ResourceNeed.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/session/BattleMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/expeditions/ExpeditionData.h"
#include "liveops/expeditions/PortHelper.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {
namespace {

int32_t PlayerTotal(TagEnum stat) {
    const PlayerModel* model = Main::pm();
    return model ? model->GetTotalStat(stat) : 0;
}

void BuyResourceInBattle(int32_t missing, int32_t price) {
    if (PlayerModel* attacker = BattleMgr::GetAttackerModel()) attacker->SimSubtract(TagEnum::GEMS, price);
    // The shortfall goes in negated: 300 missing is passed as -300.
    Main::pm()->OnFindNextMatch(-missing);
}

// The order matters for the records: crowns are reported before they are deducted, and the
// resource before it is added, so both wallet sizes are the balances before the purchase. Saving
// comes last, to include it all.
void BuyResourceAtHome(TagEnum resource, int32_t missing, int32_t price, const WinMgr::PurchaseSubject& subject) {
    PlayerModel& model = *Main::pm();
    RecordCrownsSpent(subject, price, missing);
    const int32_t paid = Main::IncrementPaidResourceTotal(resource, price, missing);
    model.DeductCrowns(resource, missing, price);
    RecordBought(subject, resource, missing, paid);
    const int32_t unplaced = model.SimAdd(resource, missing);
    // SimAdd returns what did not fit, and only the rest counts as progress: of 1000 bought with
    // 200 unplaced, 800 count.
    Util::UpdateResourceEventProgress(resource, missing - unplaced);
    Main::SavePlayerState();
}

}  // namespace

ResourceNeed ResourceNeed::Of(TagEnum resource, int32_t amount, WinMgr::PurchaseSubject subject) {
    return {resource, amount, resource == TagEnum::NULL_TAG ? 0 : PlayerTotal(resource), std::move(subject)};
}

int32_t ResourceNeed::Missing() const {
    if (resource == TagEnum::NULL_TAG) return 0;
    // The amount is the shortfall at opening, corrected by what the total has changed since. 500
    // short with 200 in hand, now 350 in hand, leaves 350; from 700 on nothing is missing. Working
    // in double keeps the sum from overflowing before the cast clamps it.
    return engine::SaturatingCast<int32_t>(std::max(0.0, double{1} * amount + totalAtOpening - PlayerTotal(resource)));
}

int32_t ResourceNeed::Price() const {
    const int32_t missing = Missing();
    return missing > 0 ? BuyoutCalculator::ConvertResourcesToGems(missing, resource) : 0;
}

void ResourceNeed::Buy() const {
    // Counted anew, so if the shortfall has closed since the popup opened, nothing is bought or
    // charged.
    const int32_t missing = Missing();
    if (missing < 1 || !Main::pm()) return;
    if (Main::IsInAttackState())
        BuyResourceInBattle(missing, Price());
    else
        BuyResourceAtHome(resource, missing, Price(), subject);
}

int32_t WorkerNeed::Missing() const {
    // Wanting 5 with 3 available gives 2; with 7 available the difference is negative and becomes
    // 0.
    return std::max(wanted - CitizenManager::GetNumCitizensAvailable(), 0);
}

int32_t WorkerNeed::Price() const {
    return Missing() > 0 ? CitizenManager::GetCostToFreeUpWorkers(Missing()) : 0;
}

// The first text names both numbers. With nobody available only the wanted number is given, in the
// singular for 1.
std::string WorkerNeed::Story() const {
    const int32_t available = CitizenManager::GetNumCitizensAvailable();
    if (available > 0) return MiscMessageMgr::GetWithLoc("popup_citizen_only", wanted, available);
    return MiscMessageMgr::GetWithLoc(wanted < 2 ? "popup_citizen_none_singular" : "popup_citizen_none_plural", wanted);
}

// Tells whether freeing the workers would touch an expedition that has a general but no rewards
// for him yet. The jobs are those CitizenManager lists for the missing workers; if none are
// missing the list stays empty and the answer is false.
bool WorkerNeed::WaitsForGeneral() const {
    CitizenManager::Citizens jobs;
    // Called for the jobs it fills in; the cost it returns is not needed here.
    if (Missing() > 0) CitizenManager::GetCostToFreeUpWorkers(Missing(), jobs);
    const auto port =
        std::ranges::find_if(jobs, [](const CitizenManager::Citizen& job) { return job->Has<PortHelper>(); });
    if (port == jobs.end()) return false;
    return std::ranges::any_of((*port)->Get<PortHelper>()->GetSlotsToFinish(), [](int slot) {
        const ExpeditionInfo* expedition = Main::pm()->sm.GetExpeditionInfo(slot);
        return expedition && expedition->general != TagEnum::NULL_TAG && expedition->generalRewards.empty();
    });
}

void WorkerNeed::FreeThem() const {
    if (Missing() > 0) CitizenManager::FreeUpWorkers(Missing());
}

// The wallet size is read at the call, so this belongs before the deduction.
void RecordCrownsSpent(const WinMgr::PurchaseSubject& subject, int32_t price, int32_t quantity) {
    Analytics::SpendEvent({.action = "buy_missing",
                           .category = subject.categoryName,
                           .currency = TagEnum::GEMS,
                           .cost = price,
                           .objectName = subject.objectName,
                           .objectLevel = subject.objectLevel,
                           .quantity = quantity,
                           .wallet_size = PlayerTotal(TagEnum::GEMS)});
}

void RecordBought(const WinMgr::PurchaseSubject& subject, TagEnum currency, int32_t amount, int32_t paidAmount) {
    // ARTIFACT_LEVELUP1 is reported with a cap of 0 instead of being looked up.
    const bool hasCap = currency != TagEnum::ARTIFACT_LEVELUP1;
    Analytics::EarnEvent({.action = "buy_missing",
                          .category = subject.categoryName,
                          .currency = currency,
                          .free_amount = amount,
                          .objectName = subject.objectName,
                          .objectLevel = subject.objectLevel,
                          .paid_amount = paidAmount,
                          .quantity = 0,
                          .wallet_size = PlayerTotal(currency),
                          .cap = hasCap ? Main::pm()->GetMaxResourceQuantity(currency) : 0});
}

std::string CrownCaption(int32_t price) {
    return NumericFormatter::ToDelimitedString(price) + std::string(UIMarkup::gemsIcon);
}

// Not a pure test: on too few crowns it also calls NotEnoughCrowns, so callers need only stop. It
// deducts nothing, and having exactly the price is enough.
bool HasCrowns(int32_t price) {
    if (PlayerTotal(TagEnum::GEMS) >= price) return true;
    WinMgr::NotEnoughCrowns();
    return false;
}

}  // namespace game
