#include <algorithm>
#include <vector>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/EconomyEvents.h"
#include "services/platform/GameReviewRatingMgr.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/MarketItemConfig.h"
#include "world/roads/RoadMgr.h"
#include "world/upgrades/JobSpeedUps.h"
#include "world/upgrades/UpgradeConfig.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/visitors/UtilEmissaries.h"

// An upgrade begins: citizens come, the price is paid, and the timer runs or the level is reached at once.
namespace game {

namespace {

constexpr auto BUILD_JOB = CitizenLedgerInfo::TargetType::build;

}  // namespace

bool UpgradeHelper::IsInstant(const UpgradeStart& start) const {
    return start.roadPurchase || start.instantOverride || GetUpgradeTime() <= INSTANT_TIME;
}

// False, and nothing has changed, when too few are free.
bool UpgradeHelper::TakeCitizens() {
    const UpgradeConfig* next = NextLevel();
    const int needed = NumCitizensConsumed();
    if (!CitizenManager::StartCitizenJob(ec, BUILD_JOB, needed)) return false;
    if (GlobalVars::TimeCitizenConfigEnabled) {
        m_citizenUsed = needed;
        SetTimeScale(next ? next->timeScale() : 1);
    }
    AudioMgr::Play(TagEnum::building, AudioClipAction::Upgrade);
    return true;
}

bool UpgradeHelper::PaysRampingPrice() const {
    return GetLevel() <= 0 && MarketItemConfig::HasRampingCosts(ec.entityId);
}

UpgradeHelper::Price UpgradeHelper::RampingPrice(int previouslyAdded) const {
    const auto price = MarketItemConfig::GetRampingCost(ec.entityId, previouslyAdded + Util::GetCopyNumber(ec));
    return {price.tag, price.amount};
}

UpgradeHelper::Price UpgradeHelper::PriceOf(const UpgradeStart& start) const {
    if (PaysRampingPrice()) return RampingPrice(start.previouslyAddedThisUpdate);
    if (start.shouldLevel) return {GetAppropriateUpgradeType(), GetAppropriateUpgradeAmount()};
    // One more piece of road, at the level that the others have.
    const bool isRamping = MarketItemConfig::HasRampingCosts(ec.entityId);
    return {GetAppropriateUpgradeType(),
            isRamping ? RampingPrice(start.previouslyAddedThisUpdate).amount : GetInitialCost()};
}

void UpgradeHelper::Pay(const UpgradeStart& start) {
    if (start.fromStash || Main::GodMode() || !ec.pm) return;
    const Price price = PriceOf(start);
    // When a line is laid at once, only its first piece sends the event.
    if (start.previouslyAddedThisUpdate == 0 || start.numCoalesced == 0)
        Analytics::GetEvent<SpendEvent>().StartBuilding(ec, price.resource, price.amount,
                                                        std::max(start.numCoalesced, 1), start.shouldLevel ? 1 : 0);
    // Windows check the price before; whoever starts work in another way has to, too.
    if (ec.pm->GetTotalStat(price.resource) < price.amount)
        DBG::Log("{0} is paid with less {1} than its price", DBG::ERROR, DBG::System, ec.Name(),
                 ToText(price.resource));
    ec.pm->SimSubtract(price.resource, price.amount);
    m_resourcesUsed = price.amount;
    if (PaysRampingPrice()) m_rampingResource = price.resource;
}

void UpgradeHelper::PlayFinish() const {
    ParticleEffectsMgr::Play(TagEnum::buildingFinish, ec);
    AudioMgr::Play(TagEnum::building, AudioClipAction::Finish);
}

void UpgradeHelper::PlayInstant() const {
    PlayFinish();
    AudioMgr::Play(TagEnum::buy_through);
}

// The state is entered anew even if the last job ended in this very step.
void UpgradeHelper::StartTimer() {
    if (GetLevel() == 0 && MarketItemConfig::HasRampingBuildTimes(ec.entityId)) m_copyNumber = Util::GetCopyNumber(ec);
    m_startTime = JobSpeedUps::ToStoredTime(Main::getTime()).value_or(0);
    m_stateMachine.NextState(STATE_UPGRADING2);
    m_stateMachine.ReenterCurrentState();
}

void UpgradeHelper::StartUpgrade(const UpgradeStart& start) {
    if (IsUpgrading() || IsAgeReady()) return;
    const bool isInstant = IsInstant(start);
    ClearJob();
    m_useAlternateResource = start.useAlternateResource;
    m_doRebate = start.doRebate;
    // A guided sequence lets the player place a building while nobody is free: it is paid and built all the same.
    const bool lacksCitizens = !isInstant && !start.specialDeal && !TakeCitizens();
    if (lacksCitizens && !start.isPlacement) return;
    Pay(start);
    Main::SavePlayerModelImmediate();
    if (isInstant) {
        PlayInstant();
        if (start.shouldLevel) LevelAtOnce(start);
    } else {
        StartTimer();
        const bool hasVisitor = DoBlobOnlyEmissaryLogic(false);  // saved in one batch with the start of his age
        if (start.saveEntity) RequestStartTime();
        if (hasVisitor) DoEmissaryLogic(false, 1);
    }
    ec.ClearAgeUpRewards();  // the age after this one has others
    CheckAllianceSpeedUpGuitarPick();
    if (isInstant) DoKavrelFtueCheck();
    if (!RailsMgr::IsEnabled()) GameReviewRatingMgr::TryRateApp();
}

void UpgradeHelper::LevelAtOnce(const UpgradeStart& start) {
    ec.OnInstantUpgrade();
    ec.LevelUp({.instantUpgrade = true, .useAlternateResource = m_useAlternateResource, .doRebate = m_doRebate});
    if (m_isTownHall && ec.GetAge() != 4) GreetNewAge();
    ec.UpdateDisplay();
    if (!start.saveEntity) return;
    Main::UpdateEntity(ec, [isTownHall = m_isTownHall] { OnEntityUpdated(isTownHall); });
    if (m_isTownHall) Main::SavePlayerState();
}

// The offer for the new age comes before its visitor, who waits meanwhile.
void UpgradeHelper::GreetNewAge() {
    if (!GlobalVars::AgeUpDealEnabled || !PromoConfig::CanBeginAgeUpDeal()) return DoEmissaryLogic(true);
    if (!DoBlobOnlyEmissaryLogic(true)) return PromoConfig::BeginAgeUpDeal({});
    PromoConfig::BeginAgeUpDeal([self = engine::Ref(&ec)] {
        if (auto* upgrade = self ? self->Get<UpgradeHelper>() : nullptr) upgrade->DoEmissaryLogic(true, 1);
    });
}

// The two halves of a start: a run of walls or roads is paid before each of its pieces begins, and manuals cost
// nothing. What only buildings need, such as the offer for a new age, is left to StartUpgrade.
void UpgradeHelper::StartUpgrade_WithPay(const UpgradeStart& start) {
    const bool isInstant = IsInstant(start);
    m_useAlternateResource = start.useAlternateResource;
    if (!isInstant && !TakeCitizens()) return;
    Pay(start);
    Main::SavePlayerState();
    CheckAllianceSpeedUpGuitarPick();
    if (isInstant) DoKavrelFtueCheck();
}

void UpgradeHelper::StartUpgrade_WithoutPay(const UpgradeStart& start) {
    if (IsUpgrading() || IsAgeReady()) return;
    const bool isInstant = IsInstant(start);
    ClearJob();
    m_useAlternateResource = start.useAlternateResource;
    if (isInstant) {
        PlayInstant();
        if (start.shouldLevel) {
            ec.OnInstantUpgrade();
            DoEmissaryLogic(true);
            ec.LevelUp({.instantUpgrade = true,
                        .useAlternateResource = m_useAlternateResource,
                        .doRebate = start.doRebate,
                        .ignoreSelection = start.ignoreSelection});
            ec.UpdateDisplay();
            if (start.saveEntity) Main::UpdateEntity(ec);
        }
    } else {
        StartTimer();
        const bool hasVisitor = DoBlobOnlyEmissaryLogic(false);  // saved in one batch with the start of his age
        if (start.saveEntity) RequestStartTime();
        if (hasVisitor) DoEmissaryLogic(false, 1);
    }
    Main::SavePlayerState();
    CheckAllianceSpeedUpGuitarPick();
    if (isInstant) DoKavrelFtueCheck();
}

void UpgradeHelper::InstantUpgrade() {
    ec.LevelUp({.instantUpgrade = true, .useAlternateResource = m_useAlternateResource});
    ec.UpdateDisplay();
    Main::UpdateEntity(ec);
}

// The server moves the start back by what a wonder saves, so that the time left is the one that was offered.
void UpgradeHelper::RequestStartTime() {
    if (ec.HasTag(TagEnum::road)) RoadMgr::SetUpgradingRoad(ec);  // its job is saved with all the roads
    Main::UpdateEntityAndGetData(ec, [self = engine::Ref(&ec), uniqueId = ec.uniqueId(), job = m_job,
                                      begun = m_startTime](const JsonValue& data) {
        if (self) {
            auto* upgrade = self->Get<UpgradeHelper>();
            if (upgrade && upgrade->m_job == job) upgrade->OnUpgradeStartBatchReturn(data);
            return;
        }
        JobSpeedUps::OnceHome(uniqueId, [data, begun](EntityController& successor) {  // the city was left meanwhile
            auto* upgrade = successor.Get<UpgradeHelper>();
            if (!upgrade || upgrade->m_startTime != begun) return;
            upgrade->OnUpgradeStartBatchReturn(data);
            Main::UpdateEntity(successor);  // the city may have been saved without it
        });
    });
}

void UpgradeHelper::OnUpgradeStartBatchReturn(const JsonValue& data) {
    const JsonValue& messages = data["burjMessages"];
    if (!messages.IsMap()) return DBG::Log("StartUpgrade -> UpdateEntityAndGetData: No burjMessages found");
    const EntityController* keeper = ec.HasTag(TagEnum::road) ? RoadMgr::GetHelperEntity() : nullptr;
    const JsonValue& answer = messages["building!" + std::to_string((keeper ? keeper : &ec)->uniqueId())];
    TrySetUpgradeStartTime(answer["m_startTime"].ToDouble(-1), answer["m_oldStartTime"].ToDouble(-1));
}

std::optional<int> UpgradeHelper::NextVisitorsAge(bool instant, int numBefore) {
    if (!m_isTownHall || GetLevel() <= 0 || !ec.pm) return {};
    const int age = ec.GetAge() + (instant ? 0 : 1);
    if (ec.pm->attribs.GetNumber(PlayerModel::ATTRIB_STARTED_AGE) - numBefore >= age) return {};
    ec.pm->attribs.SetNumber(PlayerModel::ATTRIB_STARTED_AGE, age);
    if (ec.pm == Main::pm()) Main::SavePlayerModelImmediate();  // before the visitor, who may bring crowns for that age
    return age;
}

void UpgradeHelper::DoEmissaryLogic(bool instant, int numBefore) {
    const std::optional<int> age = NextVisitorsAge(instant, numBefore);
    const std::string step = age ? Util::GetEmissaryStepForAge(*age, instant) : std::string();
    if (!step.empty()) RailsMgr::Go(step);
}

bool UpgradeHelper::DoBlobOnlyEmissaryLogic(bool instant) {
    const std::optional<int> age = NextVisitorsAge(instant, 0);
    const TagEnum kind = age ? Util::GetEmissaryForAge(*age) : TagEnum::none;
    EntityController* visitor = kind == TagEnum::none ? nullptr : EntityFactory::CreateEntityByConfig(kind, *ec.pm);
    if (!visitor) return false;
    Main::AddToSimulation(visitor);
    if (visitor->isobody) visitor->isobody->MarkPositionSafeForPersistence();
    Main::InsertEntity(*visitor);
    visitor->MakeEmissaryWait();
    if (visitor->display) visitor->display->Hide();
    return true;
}

void UpgradeHelper::DoKavrelFtueCheck() const {
    if (ec.HasTag(TagEnum::fort)) ec.CheckKavrelFTUE();
}

void UpgradeHelper::OnEntityUpdated(bool isTownHall) {
    if (!isTownHall) return;
    GlobalVars::UpdateDailyVideoRewards = true;
    DBG::Log("VIDEO_ADS: UpgradeHelper.OnEntityUpdated: Aged Up. Requesting new rewards.");
}

}  // namespace game
