/*
 * Takes a plot through three states: idle, clearing, and finished but waiting for a tap.
 * StartClear charges the player and begins the citizens' job; the tick calls OnTime when the time
 * is up, and DoHarvest then leads to FinishClear. Buying through, a speed-up or an instant clear
 * reach FinishClear earlier, while CancelClear goes back to idle with a refund. Prices and times
 * follow from the number of plots bought plus those being cleared, so they shift as other plots
 * progress; m_paid and m_currentExpansions hold what applied at this plot's purchase.
 */
#include "world/land/ExpansionHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/CitySettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextNumbers.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/Analytics.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/overlays/Overlay.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/UtilBoosts.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/land/ExpansionsConfig.h"
#include "world/upgrades/JobSpeedUps.h"

// The clearing of a plot, from its price to the open land.
namespace game {

namespace {

// Falls back to an empty config, so callers can read fields without a null check.
const ExpansionsConfig& LandConfig() {
    static const ExpansionsConfig none;
    const auto& config = Main::gameConfig().expansions;
    return config ? *config : none;
}

// A bonus of 30 leaves 70. Bonuses above 100 leave 0 and negative ones leave 100, so a price or
// time can neither turn negative nor grow.
int PercentLeft(int percent) {
    return 100 - std::clamp(percent, 0, 100);
}

}  // namespace

// --- life

void ExpansionHelper::InitOnceOnCreateNew() {
    using SM = StateMachine;
    m_stateMachine.Register(STATE_IDLE, SM::ON_ENTER, [] {});
    m_stateMachine.Register(STATE_CLEARING, SM::ON_ENTER, [this] { ShowBar("clear"); });
    m_stateMachine.Register(STATE_CLEARING, SM::ON_TICK, [this] {
        if (WillBe(STATE_CLEARING) && GetJobTimeLeft() <= 0) OnTime();
    });
    m_stateMachine.Register(STATE_CLEARING, SM::ON_EXIT, [this] { HideBar(); });
    m_stateMachine.Register(STATE_FINISHED_CLEARING, SM::ON_ENTER, [this] { ShowPick(); });
}

void ExpansionHelper::Reset() {
    CitizenJob::Reset();
    m_timeScale = 1;
    m_citizenUsed = m_paid = m_currentExpansions = 0;
    m_isOpen = false;
    m_guitarPick = nullptr;
}

void ExpansionHelper::OnRemovedFromSimulation() {
    // The pick may belong to another entity by now; in that case it is left alone and just
    // forgotten here.
    if (m_guitarPick && m_guitarPick->IsOf(ec)) m_guitarPick->Object().SetActive(false);
    m_guitarPick = nullptr;
}

void ExpansionHelper::ShowPick() {
    if (!m_guitarPick) m_guitarPick = Util::AttachGuitarpickToGameObject(ec, GuitarPick::Icon::Expansion);
    if (m_guitarPick) m_guitarPick->Object().SetActive(true);
}

void ExpansionHelper::RenderTick() {
    if (Is(STATE_CLEARING)) UpdateBar(GetRampingTime(0), GetJobTimeLeft(), false);
}

JsonValue ExpansionHelper::GetSaveObject() {
    JsonValue save = CitizenJob::GetSaveObject();
    save.Set("m_paid", std::to_string(m_paid));
    save.Set("m_currentExpansions", std::to_string(m_currentExpansions));
    if (GlobalVars::TimeCitizenConfigEnabled) {
        save.Set("m_timeScale", NumberToText(m_timeScale));
        save.Set("m_citizenUsed", std::to_string(m_citizenUsed));
    }
    return save;
}

void ExpansionHelper::LoadObject(const JsonValue& save) {
    constexpr double FASTEST = 1e6;
    CitizenJob::LoadObject(save);
    // Negative numbers from a save become 0. For m_currentExpansions, 0 means that the place is
    // counted afresh.
    m_paid = std::max(save["m_paid"].ToInt(), 0);
    m_currentExpansions = std::max(save["m_currentExpansions"].ToInt(), 0);
    if (!GlobalVars::TimeCitizenConfigEnabled) return;
    const double scale = save["m_timeScale"].ToDouble(1);
    // A scale of zero or less, one from 1e6 up, or NaN fails the comparison and becomes 1, as a
    // missing one does.
    m_timeScale = scale > 0 && scale < FASTEST ? scale : 1;
    m_citizenUsed = std::max(save["m_citizenUsed"].ToInt(), 0);
}

// --- place, price and time

int ExpansionHelper::GetPurchased() const {
    return std::max(OwnerTotal(TagEnum::EXPANSIONS_PURCHASED), 0);
}

// The tier depends on the player's total, not on the plot: with 50 plots bought it stays at 42. It
// moves on as soon as FinishClear adds this plot to the total.
int ExpansionHelper::GetTier() const {
    return std::min(GetPurchased(), LAST_TIER);
}

int ExpansionHelper::GetNumExpansionsBeingCleared() const {
    int count = 0;
    // A finished plot that still waits for its tap counts as well, since IsBeingCleared covers
    // both states.
    for (const auto& plot : TagQuery::All(TagEnum::expansion)) count += plot && plot->IsBeingCleared();
    return count;
}

// Counts the running clearings that began before this one, and this one itself. For a plot that hasn't been bought,
// counts all running ones.
int ExpansionHelper::CountEarlierClearings() const {
    const double reference = m_startTime > 0 ? m_startTime : Main::getTime();
    int count = 0;
    for (const auto& plot : TagQuery::All(TagEnum::expansion))
        count += plot && plot->IsBeingCleared() && plot->GetJobStartTime() <= reference;
    return count;
}

int ExpansionHelper::GetPlaceInOrder() const {
    // With 5 bought and this plot the second to start, its place is 7. The stored number keeps the
    // clearing time steady: if a later plot were opened first, a fresh count would give 6 + 2 = 8.
    return m_currentExpansions > 0 ? m_currentExpansions : GetPurchased() + CountEarlierClearings();
}

// Takes a place counted from 0 and returns seconds. A configured time of 30 minutes with a bonus
// of 20 percent gives 30 * 0.8 * 60 = 1440.
double ExpansionHelper::TimeOf(int place) const {
    constexpr double SECONDS_PER_MINUTE = 60;
    const int bonus = PercentLeft(OwnerTotal(TagEnum::TECH_EXPANSION_CLEARING_TIME_BONUS));
    return ExpansionsConfig::GetRampingCost(std::max(place, 0)).time * (bonus / 100.0) * SECONDS_PER_MINUTE;
}

double ExpansionHelper::GetRampingTime(int rampingOffset) const {
    // Places in the order start at 1 but TimeOf counts from 0, hence the -1. For an idle plot the
    // running clearings alone are counted, so an offset of 1 matches GetNextClearTime.
    return TimeOf(rampingOffset + GetPlaceInOrder() - 1);
}

double ExpansionHelper::GetNextClearTime() const {
    return TimeOf(GetPurchased() + GetNumExpansionsBeingCleared());
}

int ExpansionHelper::Reduce(int price) const {
    const int percent = PercentLeft(OwnerTotal(TagEnum::TECH_EXPANSION_COST_REDUCTION));
    // The product is formed in 64 bits so that a large price can't overflow. The result is cut to
    // a whole number: 999 with a reduction of 15 gives 849.
    return static_cast<int>(int64_t{price} * percent / 100);
}

int ExpansionHelper::GetRampingCostAmount() const {
    // With 5 bought and 1 running, an idle plot reads step 6. Once this plot is being cleared it
    // counts itself and the result moves on by one, so this isn't what was paid for it; GetRefund
    // uses m_paid.
    return Reduce(ExpansionsConfig::GetRampingCost(GetPurchased() + CountEarlierClearings()).amount);
}

int ExpansionHelper::GetOriginalCostAmount() const {
    return Reduce(ExpansionsConfig::GetRampingCost(GetPurchased() + CountEarlierClearings()).originalAmount);
}

TagEnum ExpansionHelper::GetRampingCostType() const {
    return ExpansionsConfig::GetRampingCost(GetPurchased() + 1).resource;
}

int ExpansionHelper::GetPercentDiscount() const {
    const int price = GetRampingCostAmount(), original = GetOriginalCostAmount();
    // This also covers an original price of 0, which would otherwise be a divisor below.
    if (!GlobalVars::TimeCitizenConfigEnabled || price >= original) return 0;
    // The remaining share is cut, so the discount rounds up: 2 of 3 leaves 66 percent and shows
    // 34.
    return 100 - engine::RoundTowardZero(static_cast<float>(price) / static_cast<float>(original) * 100);
}

int ExpansionHelper::GetAgeLimit(int age) const {
    const auto& limits = LandConfig().ageLimits;
    if (limits.empty()) return 0;
    // Age 1 reads the first entry, and ages beyond the list read the last. An empty list gives a
    // limit of 0, with which CanClear refuses.
    return limits[static_cast<size_t>(std::clamp(age, 1, static_cast<int>(limits.size()))) - 1];
}

int ExpansionHelper::GetNextLevelAmount(TagEnum stat) const {
    const ExpansionClearConfig* group = LandConfig().GetExpansionClear(GetTier());
    if (!group) return 0;
    const auto reward = std::ranges::find(group->rewards, stat, &DeltaConfig::tag);
    return reward == group->rewards.end() ? 0 : reward->GetAmount();
}

double ExpansionHelper::FreeCancelSeconds() {
    return GlobalVars::FREE_CANCEL_BUFFER;
}

std::pair<TagEnum, int> ExpansionHelper::GetRefund() const {
    // Half of an odd price is rounded down: 125 gives back 62.
    return {GetRampingCostType(), HasFullRefund() ? m_paid : m_paid / 2};
}

// --- citizens

int ExpansionHelper::ReduceCitizens(int count) const {
    // At least one citizen is needed, however large the reduction: 3 less 5 gives 1.
    return std::max(count - OwnerTotal(TagEnum::TECH_EXPANSION_CITIZEN_REDUCTION), 1);
}

int ExpansionHelper::GetConfigCitizens() const {
    return GlobalVars::TimeCitizenConfigEnabled ? LandConfig().overrideNumCitizens : LandConfig().citizenCost;
}

int ExpansionHelper::NumCitizensConsumed() const {
    // What the ledger holds for this plot comes first and is returned without a further reduction.
    // Only when it holds nothing do the recorded number and then the configured one count.
    const int held = GlobalVars::UseCitizenLedger && ec.pm ? ec.pm->sm.GetCitizenUsed(m_target, ec.uniqueId()) : 0;
    if (held != 0) return held;
    return ReduceCitizens(GlobalVars::TimeCitizenConfigEnabled && m_citizenUsed > 0 ? m_citizenUsed
                                                                                    : GetConfigCitizens());
}

int ExpansionHelper::GetNumCitizenUsed() const {
    // Here the recorded number comes before the ledger, the other way round than in
    // NumCitizensConsumed.
    const bool isRecorded = GlobalVars::TimeCitizenConfigEnabled && m_citizenUsed > 0;
    return isRecorded ? ReduceCitizens(m_citizenUsed) : NumCitizensConsumed();
}

int ExpansionHelper::GetOriginalCitizenAmount() const {
    return ReduceCitizens(LandConfig().citizenCost);
}

// --- clearing

bool ExpansionHelper::CanClear() const {
    // Running clearings use up the age limit too: with a limit of 10, 7 bought and 2 running still
    // allow one more.
    return ec.pm && HasFreeCitizens() && OwnerTotal(GetRampingCostType()) >= GetRampingCostAmount() &&
           GetPurchased() + GetNumExpansionsBeingCleared() < GetAgeLimit(ec.pm->GetAge());
}

void ExpansionHelper::StartClear(bool instantOverride) {
    // Tests the state and, further down, the funds; the age limit is tested in CanClear alone.
    if (!ec.pm || !WillBe(STATE_IDLE) || m_isOpen) return;
    const TagEnum resource = GetRampingCostType();
    // Both are read before BeginJob, because a plot that is being cleared counts itself and would
    // get the values of the next purchase.
    const int price = GetRampingCostAmount(), place = GetPurchased() + GetNumExpansionsBeingCleared() + 1;
    if (OwnerTotal(resource) < price) return;
    if (!instantOverride) {
        if (!BeginJob()) return;  // without citizens nothing is paid
        m_paid = price;
        m_currentExpansions = place;
        // Drops the fraction, so the start is kept in whole seconds: 1700.8 becomes 1700.
        m_startTime = static_cast<double>(static_cast<int64_t>(m_startTime));
        if (GlobalVars::TimeCitizenConfigEnabled) {
            m_timeScale = LandConfig().timeScale;
            m_citizenUsed = LandConfig().overrideNumCitizens;
        }
    }
    Analytics::SpendEvent(
        Analytics::SpendOf(ec, {.action = "clear", .category = "expansion_item", .currency = resource, .cost = price}));
    ec.pm->SimSubtract(resource, price);
    Main::SavePlayerState();
    if (instantOverride) {
        AudioMgr::Play(TagEnum::buy_through);
        // No job was begun on this path, so FinishClear finds the plot idle and has none to end.
        return FinishClear();
    }
    Main::UpdateEntity(ec);
}

void ExpansionHelper::EndClearing(const char* nextState) {
    EndJob(nextState);
    m_timeScale = 1;
    m_citizenUsed = 0;
}

void ExpansionHelper::OnTime() {
    EndClearing(STATE_FINISHED_CLEARING);
    // A plot with this tag opens by itself; others wait in the finished state for the tap.
    if (ec.HasTag(TagEnum::ftue_forest)) return FinishClear();
    Main::UpdateEntity(ec);
}

void ExpansionHelper::CancelClear() {
    if (!WillBe(STATE_CLEARING) || m_isOpen || !ec.pm) return;
    // The refund depends on the time cleared so far, which needs m_startTime and m_timeScale, and
    // on m_paid. It has to be worked out before they are reset below.
    const auto [resource, amount] = GetRefund();
    Analytics::SpendEvent(Analytics::SpendOf(
        ec, {.action = "clear", .category = "expansion_item", .currency = resource, .cost = -amount, .quantity = -1}));
    ec.pm->SimAdd(resource, amount);
    HideBar();
    EndClearing(STATE_IDLE);
    // With the start and the place at 0, the plot counts as not bought again and its price follows
    // the current total.
    m_startTime = 0;
    m_paid = m_currentExpansions = 0;
    ec.ResetTends();
    Main::UpdateEntity(ec);
    Main::SavePlayerState();
}

bool ExpansionHelper::CanHarvest() const {
    return Main::IsAtPeacefulHome() && Is(STATE_FINISHED_CLEARING) && !m_isOpen;
}

void ExpansionHelper::DoHarvest(HarvestOptions) {
    if (CanHarvest()) FinishClear();
}

void ExpansionHelper::FinishClear() {
    // Several ways lead here, such as a tap, a purchase or a server reply. The flag is raised
    // before anything is given, so a second call can't pay the rewards twice.
    if (std::exchange(m_isOpen, true) || !ec.pm) return;
    // After a purchase or a speed-up the job is still running and its citizens are engaged; after
    // a tap OnTime has ended it already.
    if (WillBe(STATE_CLEARING)) EndClearing(STATE_FINISHED_CLEARING);
    AudioMgr::Play(TagEnum::forest_cleared);
    ParticleEffectsMgr::Play(TagEnum::forest_clear, ec);
    HideBar();
    // Objects and rewards are chosen by GetTier, so both calls must precede the increase of
    // EXPANSIONS_PURCHASED. With 5 bought they use tier 5; after it they would use tier 6.
    SpawnObjects();
    PayRewards();
    ec.pm->SimAdd(TagEnum::EXPANSIONS_PURCHASED, 1);
    if (ec.pm->PlayerQualifiesForNewUserAnalytics())
        AdjustHandler::TrackEvent(AdjustHandler::EventType::ForestsCleared);
    RailsMgr::OnFinishClear(1);
    if (OwnerTotal(TagEnum::STAT_FTUE_INITIAL_FINISHED) > 0) QuestMgr::AddLifetimeStat(TagEnum::clear_forest, 1);
    if (ec.IsSelected()) GameInputArbitrator::DoUnselect(false);
    Main::DeleteGameObject(ec);
    Main::RemoveFromSimulation(&ec);
    // Saved after the rewards and the removal, so that the saved state includes both.
    Main::SavePlayerState();
    ServerHVMREST::FlushAllBatches();
    // The new open land may border on other plots, which now have to work out their open quadrants
    // again.
    for (const auto& plot : TagQuery::All(TagEnum::expansion))
        if (plot && plot != &ec) plot->HideOuterLayer();
}

// --- finished at once

bool ExpansionHelper::CanBuyThrough() const {
    return Is(STATE_CLEARING) && !m_isOpen && OwnerTotal(TagEnum::GEMS) >= ec.GetJobBuyThroughCost();
}

void ExpansionHelper::DoJobBuyThrough() {
    if (CanBuyThrough() && PayBuyThrough("expansion_item")) FinishClear();
}

void ExpansionHelper::DoFreeBuyThrough(bool) {
    if (WillBe(STATE_CLEARING)) FinishClear();
}

void ExpansionHelper::UpdateJobTime(double delta) {
    // An earlier start means more time elapsed, so a negative delta shortens the wait. If no valid
    // time comes back, the start stays as it is.
    const auto start = JobSpeedUps::ToStoredTime(m_startTime + delta);
    if (start) m_startTime = static_cast<double>(*start);
}

bool ExpansionHelper::IsSpeedUpInFlight() const {
    return JobSpeedUps::IsInFlight(ec);
}

void ExpansionHelper::ApplySpeedUp(const Consumable::Counts& consumablesUsed, std::function<void()> onComplete) {
    // One request at a time: the mark set below stays until a reply clears it, and the cancel and
    // speed-up actions are refused meanwhile.
    if (!WillBe(STATE_CLEARING) || !ec.pm || IsSpeedUpInFlight()) return;
    JobSpeedUps::SetInFlight(ec, {}, true);
    if (Overlay* overlay = ec.GetOverlayComponent()) overlay->ShowBuildingSpinner();
    JobSpeedUps::Send(
        ec, "expansion", std::to_string(ec.uniqueId()), consumablesUsed,
        [this, onComplete = std::move(onComplete)](std::optional<int64_t> startTime) {
            JobSpeedUps::SetInFlight(ec, {}, false);
            if (Overlay* overlay = ec.GetOverlayComponent()) overlay->HideBuildingSpinner();
            if (!startTime)
                return GlobalMessage::Add(
                    MiscMessageMgr::GetWithLoc("speed_up_item_apply_failed", ec.GetDisplayName()));
            OnSpedUp(static_cast<double>(*startTime), onComplete);
        },
        [](EntityController& successor, std::optional<int64_t> startTime) {
            // This callback uses just the entity it is handed, not this helper. It passes no
            // onComplete, which belongs to the plot that sent the request.
            JobSpeedUps::SetInFlight(successor, {}, false);
            auto* land = successor.Get<ExpansionHelper>();
            if (land && startTime) land->OnSpedUp(static_cast<double>(*startTime), {});
        });
}

void ExpansionHelper::OnSpedUp(double startTime, const std::function<void()>& onComplete) {
    if (!WillBe(STATE_CLEARING)) return;  // it has ended in another way meanwhile
    m_startTime = startTime;
    // With 600 seconds in total, 400 elapsed and a start moved back by 300, -100 are left at a
    // scale of 1, and the land opens without a tap. At exactly 0 the tick ends the job through
    // OnTime instead. onComplete runs only if the clearing goes on.
    if (GetJobTimeLeft() < 0) {
        JobSpeedUps::ShowEnd(ec);
        FinishClear();
    } else if (onComplete) {
        onComplete();
    }
}

REGISTER_HELPER(ExpansionHelper, ExpansionHelperConfig);

}  // namespace game
