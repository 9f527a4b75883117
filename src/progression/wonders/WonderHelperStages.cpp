/*
 * Raises a wonder stage by stage, from the first payment to the tap that switches its powers on.
 * ContributeResources takes the price and starts the job, FinishWork closes the stage with its
 * statistics, rebate and experience, and CancelWork takes the stage back for a full or half
 * refund. Progress is kept as an amount paid, m_resourcesContributed, and the number of stages is
 * derived from it by rounding, because the price of a stage can change along the way. After the
 * last stage the wonder waits for FinishConstruction.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/CitySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/Math.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "progression/wonders/WonderHelper.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "services/analytics/Analytics.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/UtilBoosts.h"
#include "world/buildings/TownHallHelper.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/rules/UtilResourceMessages.h"

// How a wonder is raised: contributions, the end of a stage, refunds, and the tap that completes it.
namespace game {
namespace {

// Links the tag of an era to the lifetime statistic that counts its stages.
struct WonderEra {
    TagEnum era, stagesStat;
};
constexpr WonderEra WONDER_ERAS[] = {
    {TagEnum::wonder_bronze, TagEnum::wonder_stages_bronze},
    {TagEnum::wonder_classical, TagEnum::wonder_stages_classical},
    {TagEnum::wonder_gunpowder, TagEnum::wonder_stages_gunpowder},
    {TagEnum::wonder_industrial, TagEnum::wonder_stages_industrial},
};

// Indexed by the number of the stage less one. Later stages than the table holds end without a
// sound.
constexpr AudioClipAction STAGE_SOUNDS[] = {AudioClipAction::WonderStage1, AudioClipAction::WonderStage2,
                                            AudioClipAction::WonderStage3, AudioClipAction::WonderStage4,
                                            AudioClipAction::WonderStage5};

}  // namespace

// --- arithmetic. The discount counts as it is now, so it may change between two stages.

TagEnum WonderHelper::GetContributionType() const {
    return Config().contributionType;
}

// Rounds down: with a discount of 10, an amount of 1005 gives 904.5 and so costs 904.
int32_t WonderHelper::DiscountedCost(int32_t amount) const {
    const auto percent = static_cast<float>(100 - OwnerTotal(TagEnum::WONDER_COST_DISCOUNT));
    return engine::RoundTowardZero(percent / 100.0f * static_cast<float>(amount));
}

int32_t WonderHelper::GetConstructionCost() const {
    return DiscountedCost(Config().contributionAmount);
}

int32_t WonderHelper::GetOriginalConstructionCost() const {
    return DiscountedCost(Config().originalContributionAmount);
}

// The remainder of the division is dropped: 1000 over six stages is 166 each, 996 in all. Code
// that compares payments with the full cost has to allow for that gap. The minimum of 1 also keeps
// NumStagesComplete from dividing by 0.
int32_t WonderHelper::GetContributionAmount() const {
    return std::max(GetConstructionCost() / NumStages(), 1);
}

int32_t WonderHelper::GetOriginalContributionAmount() const {
    return std::max(GetOriginalConstructionCost() / NumStages(), 1);
}

// Cutting off the share that is still paid rounds the discount up: 2 instead of 3 leaves 66
// percent and shows 34.
int32_t WonderHelper::GetContributionPercentDiscount() const {
    const int32_t amount = GetContributionAmount(), original = GetOriginalContributionAmount();
    if (!GlobalVars::TimeCitizenConfigEnabled || amount >= original) return 0;
    return 100 - engine::RoundTowardZero(static_cast<float>(amount) / static_cast<float>(original) * 100.0f);
}

int32_t WonderHelper::NumStages() const {
    return Config().stages;
}

int32_t WonderHelper::NumStagesComplete() const {
    if (IsConstructed()) return NumStages();
    // Half a stage is added so that the division rounds to the nearest stage. If 166 was paid and
    // the price is 200 now, (166 + 100) / 200 still gives 1, where plain division would lose the
    // stage.
    const int64_t stage = GetContributionAmount();
    return static_cast<int32_t>(std::min<int64_t>((m_resourcesContributed + stage / 2) / stage, NumStages()));
}

int32_t WonderHelper::GetTotalXp() const {
    return Config().totalXp;
}

// Also drops the remainder, so the stages together may give slightly less than the total.
int32_t WonderHelper::GetStageXp() const {
    return GetTotalXp() / NumStages();
}

// Asks for the same number of citizens that StartJob will reserve. ContributeResources doesn't
// compare the stock with the price itself, so this is the check to make before it.
bool WonderHelper::CanContribute() const {
    return OwnerTotal(GetContributionType()) >= GetContributionAmount() &&
           CitizenManager::GetNumCitizensAvailable() >= NumCitizensConsumed();
}

// --- a stage

void WonderHelper::StartConstruction() {
    m_stateMachine.NextState(STATE_CONSTRUCTION2);
    RailsMgr::OnPurchase(TagEnum::wonder, 1);
}

void WonderHelper::ContributeResources(bool instantOverride) {
    if (!ec.pm || m_stateMachine.nextState != STATE_CONSTRUCTION2) return;
    const int32_t amount = GetContributionAmount();
    // Comes before the payment, so a lack of citizens costs the player nothing. An instant stage
    // needs no citizens and no time.
    if (!instantOverride && !StartJob(STATE_WORKING2)) return;
    Analytics::SpendEvent(Analytics::SpendOf(ec, {.action = "start",
                                                  .category = "building",
                                                  .classification = "wonder",
                                                  .currency = GetContributionType(),
                                                  .cost = amount,
                                                  .objectLevel = NumStagesComplete()}));
    ec.pm->SimSubtract(GetContributionType(), amount);
    // The stage counts as paid from its start, not from its end. NumStagesComplete therefore
    // includes a stage that is still being worked on.
    m_resourcesContributed += amount;
    // Remembered for a refund, since the discount may be different by the time the stage is
    // cancelled.
    m_paidForStage = amount;
    if (instantOverride) return FinishWork(true);
    SaveWonder();
    Main::SavePlayerState();
}

void WonderHelper::FinishWork(bool instantOverride) {
    // The payment is already in the total, so the first stage gives 1 and plays the first sound.
    const int32_t done = NumStagesComplete();
    if (done >= 1 && done <= static_cast<int32_t>(std::size(STAGE_SOUNDS)))
        AudioMgr::Play(TagEnum::wonder, STAGE_SOUNDS[done - 1]);
    // Must precede NextState: once the state has changed, EndJob would take the job for finished
    // and not release its citizens.
    EndJob();
    // Half a stage makes up for dropped remainders. With a cost of 1000 and stages of 166, five
    // payments give 830 + 83, too little, and six give 996 + 83, which is enough. The sum is made
    // in 64 bits so that it can't overflow.
    const bool isLast = int64_t{m_resourcesContributed} + GetContributionAmount() / 2 >= GetConstructionCost();
    m_stateMachine.NextState(isLast ? STATE_TAP_TO_FINISH2 : STATE_CONSTRUCTION2);
    CountStage();
    if (instantOverride) ec.UpdateDisplay();
    // Follows NextState because the message of the rebate depends on whether the wonder now waits
    // for its tap.
    if (IsRebateAvailable()) GiveRebate();
    ProcessXP(GetStageXp(), true);
    SaveWonder();
    Main::SavePlayerState();  // in the same batch: crowns may have ended it
    CheckAllianceSpeedUpGuitarPick();
}

// Stops at the first era that matches, so a stage is counted once. A wonder without an era tag
// adds to neither statistic.
void WonderHelper::CountStage() const {
    for (const auto& [era, stat] : WONDER_ERAS) {
        if (!ec.HasTag(era)) continue;
        QuestMgr::AddLifetimeStat(TagEnum::wonder_work_stages, 1);
        QuestMgr::AddLifetimeStat(stat, 1);
        return;
    }
}

// The experience isn't stored by this call; FinishWork saves the player afterwards.
void WonderHelper::ProcessXP(int32_t amount, bool showMsg) {
    if (!ec.pm || amount == 0) return;
    ec.pm->AddNonPersistent(TagEnum::XP, amount);
    m_xpGiven += amount;
    if (showMsg) ec.AddBubbleText(NumericFormatter::ToDelimitedString(amount) + std::string(UIMarkup::xpIcon));
}

// --- cancelling

int32_t WonderHelper::GetPaidForStage() const {
    // Falls back to the present price when no payment is on record.
    return m_paidForStage > 0 ? m_paidForStage : GetContributionAmount();
}

// Full within the buffer, half after it, rounded down: 167 gives 83. The elapsed time is scaled by
// m_timeScale, which EndJob sets back to 1, so the refund must be read while the job still runs.
WonderHelper::ResourceAmount WonderHelper::GetRefund() const {
    const int32_t share = GetScaledElapsed() < GlobalVars::FREE_CANCEL_BUFFER ? 1 : 2;
    return {GetContributionType(), GetPaidForStage() / share};
}

void WonderHelper::CancelWork() {
    if (m_stateMachine.nextState != STATE_WORKING2 || !ec.pm) return;
    const auto [resource, amount] = GetRefund();  // the end of the job changes it
    EndJob();
    // The whole payment leaves the total even if just half is refunded, because the stage has to
    // be paid for and built again.
    m_resourcesContributed = std::max(m_resourcesContributed - GetPaidForStage(), 0);
    m_stateMachine.NextState(STATE_CONSTRUCTION2);
    // Mirrors the event of the start with negative cost and quantity. It is sent after the
    // subtraction, so the level no longer includes the cancelled stage.
    Analytics::SpendEvent(Analytics::SpendOf(ec, {.action = "start",
                                                  .category = "building",
                                                  .classification = "wonder",
                                                  .currency = resource,
                                                  .cost = -amount,
                                                  .objectLevel = NumStagesComplete(),
                                                  .quantity = -1}));
    ec.pm->SimAdd(resource, amount);
    SaveWonder();
    Main::SavePlayerState();
    CheckAllianceSpeedUpGuitarPick();
}

// --- rebates

WonderHelper::ResourceAmount WonderHelper::GetRebate() const {
    // Without an owner the percentage is 0, so no rebate is available and FinishWork doesn't go on
    // to GiveRebate.
    const float percent = ec.pm ? static_cast<float>(Util::GetBuildingRebateAmount(*ec.pm)) : 0;
    const auto stage = static_cast<float>(GetContributionAmount());
    return {GetContributionType(), engine::RoundTowardZero(percent / 100.0f * stage)};
}

bool WonderHelper::IsRebateAvailable() const {
    const auto [resource, amount] = GetRebate();
    return amount >= 1 && resource != TagEnum::GEMS;
}

void WonderHelper::GiveRebate() {
    const auto [resource, amount] = GetRebate();
    Analytics::EarnEvent(Analytics::EarnOf(
        ec, {.action = "rebate", .category = "building", .currency = resource, .free_amount = amount}));
    // Storage may take less than the rebate. The message names what was stored and is left out if
    // that is nothing.
    const int32_t stored = Util::AddOrWarn(*ec.pm, resource, amount);
    if (stored < 1) return;
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(
        IsWaitingForTap() ? "construction_complete_rebate" : "upgrade_complete_rebate",
        NumericFormatter::ToDelimitedString(stored), UIMarkup::GetResourceTextIcon(resource), ec.GetDisplayName()));
}

// --- the tap that completes it

void WonderHelper::FinishConstruction() {
    // Finished stages and a timed replacement both end in the waiting state, so this tap completes
    // either. Further taps find another state and do nothing.
    if (!IsWaitingForTap()) return;
    m_stateMachine.NextState(STATE_FINISHED2);
    Celebrate();
    ec.FillHealth();
    SaveWonder();
}

// Its powers begin.
void WonderHelper::Celebrate() {
    // Also reached from BeginInPlace, when a finished wonder is exchanged at once and there is no
    // tap. The state must already be the finished one.
    ParticleEffectsMgr::Play(TagEnum::fireworks, ec);
    AudioMgr::Play(TagEnum::fireworks);
    GiveStandingBonuses();
    TownHallHelper::CheckCurrentTownHall(true);
    GiveRoadBonus();
    EnsureGuitarPick();
}

}  // namespace game
