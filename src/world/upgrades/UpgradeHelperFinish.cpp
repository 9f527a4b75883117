/*
 * Ends a running upgrade in one of two ways. FinishUpgrade raises the level, or leaves a higher
 * town hall waiting for its new age, and both buy-through methods lead into it. CancelUpgrade pays
 * a refund and may remove the building. Both read what they need from the job first, then call
 * EndJob, which resets it, and finish with SaveNow. The refund and rebate sums are worked out here
 * too, as is the player's production level, which follows the city's buildings.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/CitySettings.h"
#include "core/log/DBG.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/EconomyEvents.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "ui/overlays/ActionWinController.h"
#include "ui/overlays/Overlay.h"
#include "world/citizens/CitizenManager.h"
#include "world/citizens/TendHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/MarketItemConfig.h"
#include "world/production/HarvestHelper.h"
#include "world/roads/RoadMgr.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/upgrades/JobSpeedUps.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// An upgrade ends: in its time, for crowns, or cancelled.
namespace game {

namespace {

struct ProductionLevel {
    TagEnum building;
    TagEnum stat;
};
// How far a city's production of each sort has come.
constexpr ProductionLevel PRODUCTION_LEVELS[] = {
    {TagEnum::gold_mine, TagEnum::market_level},
    {TagEnum::food_storage, TagEnum::mill_level},
    {TagEnum::oil_storage, TagEnum::oilrefinery_level},
    {TagEnum::trade_good_storage, TagEnum::storehouse_level},
};

// Null for a building of no listed sort, so callers have to test the result.
const ProductionLevel* FindProductionLevel(const EntityController& entity) {
    for (const ProductionLevel& production : PRODUCTION_LEVELS)
        if (entity.HasTag(production.building)) return &production;
    return nullptr;
}

}  // namespace

void UpgradeHelper::ClearProductionLevel() {
    const ProductionLevel* production = FindProductionLevel(ec);
    // Subtracting the stat's own total brings it down by all it holds. SetLevel does this on each
    // change, and _LevelUp then calls RaiseProductionLevel to build it up again.
    if (ec.pm && production) ec.pm->SubtractNonPersistent(production->stat, ec.pm->GetTotalStat(production->stat));
}

// The stat follows the highest building of this sort, which may be another one.
void UpgradeHelper::RaiseProductionLevel() {
    const ProductionLevel* production = FindProductionLevel(ec);
    if (!ec.pm || !production) return;
    // Starting from the entity's own level makes it count even if the query does not return it.
    // With mills at 3 and 5 and the stat at 0, 5 is added; a stat that is already high enough
    // stays as it is.
    int highest = GetLevel();
    for (const auto& other : TagQuery::All(production->building)) highest = std::max(highest, other->GetLevel());
    const int missing = highest - ec.pm->GetTotalStat(production->stat);
    if (missing > 0) ec.pm->AddNonPersistent(production->stat, missing);
}

// Releases the citizens. Late server replies about the job are ignored, as its number has changed.
void UpgradeHelper::EndJob() {
    ++m_job;
    if (Overlay* overlay = ec.GetOverlayComponent()) overlay->SetProgressBarActive(false);
    CitizenManager::StopCitizenJob(ec, CitizenLedgerInfo::TargetType::build);
    // FinishUpgrade divides by this scale to find when the work ended, so EndJob must come after
    // that sum.
    m_timeScale = 1;
    m_citizenUsed = 0;
    m_copyNumber = 0;
    JobSpeedUps::SetInFlight(ec, {}, false);
    if (auto* tends = ec.Get<TendHelper>()) tends->ResetTends();
    AllianceSpeedupRequestUtility::CancelCurrentRequest(std::to_string(ec.uniqueId()));
}

void UpgradeHelper::GoIdle() {
    if (m_stateMachine.currentState == STATE_IDLE2) m_stateMachine.ReenterCurrentState();
    m_stateMachine.NextState(STATE_IDLE2);
    m_isTransitionState = true;
}

// Dates production and tolls from the given moment instead of from now, so the time between the
// end of the work and this call is not lost to the player.
void UpgradeHelper::ProduceSince(double time) {
    if (auto* harvest = ec.Get<HarvestHelper>()) harvest->BeginHarvestAt(time);
    if (ec.pm && ec.HasTag(TagEnum::road)) ec.pm->SetTollCollectTime(time);
}

// Does nothing without a running upgrade. With force the work ends before its time, as after a
// purchase.
void UpgradeHelper::FinishUpgrade(bool force, bool doRebate) {
    if (!IsUpgrading()) return;
    PlayFinish();
    // From level 2 on, a town hall does not rise here. It waits in STATE_AGE_READY2 until AgeUp
    // raises the level; with force the window for this opens at once. At level 1 it takes the
    // other branch and rises immediately.
    if (m_isTownHall && GetLevel() >= 2) {
        m_stateMachine.NextState(STATE_AGE_READY2);
        m_isTransitionState = true;
        if (force) {
            m_needsAgeUpConfirmation = true;
            WinMgr::ShowResearchCompleteAge(ec);
        }
    } else {
        // The moment the work was done, in real time, but no earlier than the speed-up that
        // shortened it. At time 1000 with -120 left and a scale of 2 this gives 940; if m_spedUpAt
        // is 970, the end is 970 and the job is 30 seconds overdue. A forced finish gives an end
        // in the future, hence the lower bound of 0 below.
        const double end = std::max(Main::getTime() + GetJobTimeLeft() / m_timeScale, m_spedUpAt);
        m_secondsSinceDue = std::max(Main::getTime() - end, 0.0);
        ec.LevelUp({.instantUpgrade = force, .useAlternateResource = m_useAlternateResource, .doRebate = doRebate});
        // The value is meant for the LevelUp call alone, so it is cleared as soon as that returns.
        m_secondsSinceDue = 0;
        if (end < Main::getTime()) ProduceSince(end);
        GoIdle();
    }
    if (ec.HasTag(TagEnum::road)) RoadMgr::FinishRoadUpgrade();
    EndJob();
    // The callback takes a copy of the flag and not this helper, so it does not depend on the
    // entity still existing when it runs.
    Main::UpdateEntity(ec, [isTownHall = m_isTownHall] { OnEntityUpdated(isTownHall); });
    DisableSpeedUpGuitarPick();
    DoKavrelFtueCheck();
    SaveNow();
}

void UpgradeHelper::SaveNow() {
    Main::SavePlayerState();
    ServerHVMREST::FlushAllBatches(BatchType::CHANGE);
}

bool UpgradeHelper::CanBuyThrough() const {
    return IsUpgrading() && OwnerTotal(TagEnum::GEMS) >= ec.GetJobBuyThroughCost();
}

void UpgradeHelper::DoJobBuyThrough() {
    if (!CanBuyThrough()) return;
    ParticleEffectsMgr::Play(TagEnum::ageUp, ec);
    // The price is read while the job still runs, because finishing it ends the time the price is
    // asked for.
    const int cost = ec.GetJobBuyThroughCost();
    if (ec.pm->PlayerQualifiesForNewUserAnalytics())
        AdjustHandler::TrackEvent(AdjustHandler::EventType::BuildingUpgrade);
    Analytics::GetEvent<SpendEvent>().FinishBuilding(ec);
    // Crowns are taken before FinishUpgrade, which saves at its end, so the payment and its result
    // go into the same save.
    ec.pm->SimSubtract(TagEnum::GEMS, cost);
    FinishUpgrade(true, true);
}

// Charges nothing and leaves it to FinishUpgrade to check that an upgrade is running.
void UpgradeHelper::DoFreeBuyThrough(bool doRebate) {
    ParticleEffectsMgr::Play(TagEnum::ageUp, ec);
    FinishUpgrade(true, doRebate);
}

void UpgradeHelper::CancelUpgrade() {
    if (!IsUpgrading()) return;
    // Must come first: the refund depends on the time spent and on m_resourcesUsed, which is set
    // to 0 further down.
    const auto [resource, amount] = GetRefund();
    EndJob();
    SetState(STATE_IDLE2);
    m_isTransitionState = false;
    ec.UpdateDisplay();
    Analytics::GetEvent<SpendEvent>().CancelBuilding(ec, resource, amount);
    if (ec.pm) ec.pm->SimAdd(resource, amount);
    // Zero means nothing is left to refund. It differs from -1, for which GetRefund falls back on
    // the price.
    m_resourcesUsed = 0;
    CheckAllianceSpeedUpGuitarPick();
    DoKavrelFtueCheck();
    if (m_isTownHall && ec.GetAge() == NationConfig::FIRST_AGE - 1) TakeBackNation();

    // At level 0 the building was still under construction, so cancelling removes it altogether. A
    // non_store_building stays even then.
    if (GetLevel() != 0 || ec.HasTag(TagEnum::non_store_building)) {
        Main::UpdateEntity(ec);
    } else {
        ActionWinController::HideActionWin();
        Main::DeleteGameObject(ec);
        Main::RemoveFromSimulation(&ec);
    }
    SaveNow();
}

// A nation is chosen on leaving the third age: a player who stays there has none of its bonuses and troops.
void UpgradeHelper::TakeBackNation() {
    if (ec.pm) ec.pm->ClearNationBonuses(true, true);
    const auto troop = TagQuery::First(TagEnum::bonus_troop);
    if (!troop) return;
    // One troop is enough, since its entity id names the kind that every barracks must drop.
    const TagEnum kind = troop->entityId;
    for (const auto& barracks : TagQuery::All(TagEnum::barracks)) barracks->RemoveTroopType(kind);
}

// The full price at first, half of it later. A level with two prices always refunds the first one's resource.
UpgradeHelper::ResourceAmount UpgradeHelper::GetRefund() const {
    // Full refund only while the time spent is below the buffer. After that, 2500 paid gives back
    // 1250.
    const int divisor = GetTimeSpent() < GlobalVars::FREE_CANCEL_BUFFER ? 1 : 2;
    Price price = PaysRampingPrice() ? RampingPrice(0) : BasePrice(0, false);
    // Refund the resource that was paid. The current price may be in another one, because it depends on the number of
    // copies.
    if (m_rampingResource != TagEnum::NULL_TAG) price.resource = m_rampingResource;
    // A negative m_resourcesUsed means the amount paid is unknown, and the current price stands in
    // for it.
    return {price.resource, (m_resourcesUsed >= 0 ? m_resourcesUsed : price.amount) / divisor};
}

// A new building, or anything that is not an upgrade, uses the ramping price if its kind has one;
// otherwise the upgrade price in the chosen resource counts. The share is a percentage and the
// result is cut: 15 percent of 250 is 37.5 and gives 37.
UpgradeHelper::ResourceAmount UpgradeHelper::GetRebate(const RebateOptions& options) const {
    const bool isRamping = (GetLevel() == 0 || !options.isUpgrade) && MarketItemConfig::HasRampingCosts(ec.entityId);
    const Price price = isRamping ? RampingPrice(options.numPreviousAdded)
                                  : Price{TypeOf(options.useAlternateResource), AmountOf(options.useAlternateResource)};
    const float share = static_cast<float>(OwnerTotal(TagEnum::BUILDING_REBATE_AMOUNT)) / 100;
    return {price.resource, engine::RoundTowardZero(static_cast<float>(price.amount) * share)};
}

// Upgrades priced in crowns and roads get no rebate here, whatever the player's percentage.
bool UpgradeHelper::IsRebateAvailable() const {
    return GetRebate({.isUpgrade = true}).first != TagEnum::GEMS && !ec.HasTag(TagEnum::road) &&
           OwnerTotal(TagEnum::BUILDING_REBATE_AMOUNT) > 0;
}

// Does not ask IsRebateAvailable itself, so the caller has to; otherwise a price in crowns would
// be partly paid back in crowns.
void UpgradeHelper::GiveRebate() {
    const auto [resource, amount] = GetRebate({.isUpgrade = true});
    Analytics::GetEvent<EarnEvent>().Rebate(ec, resource, amount);
    if (ec.pm) ec.pm->SimAdd(resource, amount);
}

}  // namespace game
