#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/flow/StateMachine2.h"
#include "engine/Ref.h"
#include "ui/overlays/GuitarPick.h"
#include "world/entity/EntityHelper.h"
#include "world/items/Consumable.h"

namespace game {

class GuitarPickController;
class WonderHelperConfig;
struct WonderBonus;

// A wonder is raised in stages. Each is paid with the wonder's resource and then keeps citizens busy for a while. After
// the last one a tap completes it, and its powers begin: some are collected from time to time, others always hold. It
// can be exchanged for another wonder of its age.
class WonderHelper final : public EntityHelper {
  public:
    static constexpr int32_t STATE_IDLE2 = 0, STATE_CONSTRUCTION2 = 1, STATE_WORKING2 = 2, STATE_FINISHED2 = 3,
                             STATE_TAP_TO_FINISH2 = 4, STATE_REPLACING2 = 5;
    static constexpr const char *STATE_IDLE = "state_idle", *STATE_CONSTRUCTION = "state_construction",
                                *STATE_WORKING = "state_working", *STATE_FINISHED = "state_finished",
                                *STATE_TAP_TO_FINISH = "state_tap_to_finish", *STATE_REPLACING = "state_replacing";

    using ResourceAmount = std::pair<TagEnum, int32_t>;
    using Icons = std::vector<ActionIconData>;

    explicit WonderHelper(EntityController& entity);
    const WonderHelperConfig& Config() const;

    // --- life (WonderHelper.cpp)
    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void OnNewWorldWakeup() override;
    void OnMoveComplete(const MoveEnd& end) override;
    void SimTick() override;
    void RenderTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

    // --- stages (WonderHelperStages.cpp)
    TagEnum GetContributionType() const;
    int32_t GetConstructionCost() const;  // of all stages, with the player's discount
    int32_t GetOriginalConstructionCost() const;
    int32_t GetContributionAmount() const;  // of one stage, at least 1
    int32_t GetPaidForStage() const;        // that is being built
    int32_t GetOriginalContributionAmount() const;
    int32_t GetContributionPercentDiscount() const;
    int32_t NumStages() const;
    int32_t NumStagesComplete() const;
    int32_t GetStageXp() const;
    int32_t GetTotalXp() const;
    bool CanContribute() const;  // the resources and the citizens are there
    void SetContributedResources(int32_t amount) { m_resourcesContributed = amount; }
    void StartConstruction();
    void ContributeResources(bool instantOverride = false);  // the caller must check CanContribute
    void InstantContributeResources() { ContributeResources(true); }
    void FinishWork(bool instantOverride);
    void CancelWork();
    void FinishConstruction();
    ResourceAmount GetRefund() const override;
    ResourceAmount GetRebate() const;
    bool IsRebateAvailable() const;
    void ProcessXP(int32_t amount, bool showMsg);

    // --- the running job: a stage's work or a replacement (WonderHelperJob.cpp)
    bool IsConstructed() const override { return m_stateMachine.nextState == STATE_FINISHED2; }
    bool IsUnderConstruction() const {
        return m_stateMachine.nextState == STATE_CONSTRUCTION2;
    }  // it waits for a stage
    bool IsJobComplete() const override;
    bool IsUpgrading() const override;
    bool CanBuyThrough() const override;
    void DoJobBuyThrough() override;
    int NumCitizensConsumed() const override;
    int GetNumCitizenUsed() const override;
    int GetOriginalCitizenAmount() const override;
    int GetOriginalCostAmount() const override { return GetOriginalContributionAmount(); }
    int GetPercentDiscount() const override { return GetContributionPercentDiscount(); }
    double GetWorkTime() const;
    double GetJobTimeTotal(int rampingOffset) const override;
    double GetJobTimeLeft() const override;  // 0 without a job; below 0 once it is due
    bool HasTimeScale() const override { return m_timeScale > 1; }
    std::string GetJobType() const override { return "BUILDING"; }
    engine::Bounds GetJobSite() const override;
    engine::Bounds GetWorkSite() const override { return GetJobSite(); }
    void UpdateJobTime(double delta) override;
    void ApplySpeedUp(const Consumable::Counts& consumablesUsed, std::function<void()> onComplete);
    bool IsSpeedUpInFlight() const;
    bool TrySetWonderStartTime(double startTime);  // allies have helped. False for no valid time.
    void CheckAllianceSpeedUpGuitarPick();

    // --- exchanging it for another kind (WonderHelperReplace.cpp). The terms are those of this wonder's age.
    struct ReplaceTerms {
        TagEnum resource{};  // GEMS, or a resource of the storages
        int32_t amount = 0, citizens = 0;
        double time = 0;  // seconds
    };
    int32_t GetWonderAge() const;
    ReplaceTerms GetReplaceTerms() const;
    bool CanBeExchanged() const;                             // no job runs
    std::vector<ResourceAmount> GetLossesWithoutIt() const;  // what the other storages couldn't take, after the price
    struct ReplaceOptions {
        bool take_resources = false;
        bool instant = false;
    };
    void ReplaceWonder(TagEnum type, const ReplaceOptions& options);
    void FinishReplace();
    void BuyThroughReplace(int32_t cost);  // for the price that the player has seen

    // --- what is seen of it (WonderHelperDisplay.cpp)
    void UpdateDisplay(bool forceSimulation) override;
    void FillActionIconDataList(Icons& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void ShowWonderCancelPopup();
    void Select() override;
    void Unselect() override;

    // --- powers that the player collects (WonderHelperPowers.cpp, WonderHelperCollect.cpp)
    void ProcessWonderPower(TagEnum bonusType, TagEnum key = TagEnum::NULL_TAG, int32_t amount = 0);
    double GetWonderBonusProcessTime() const;  // the cooldown, in seconds
    bool IsReady() const;
    bool OnCooldown() const;
    void ResetBonusCooldown() { m_bonusStartTime = 0; }
    void SetBonusCooldownRemaining(double remaining);
    bool CanBeHarvested() const;
    bool CanHarvest() const override;
    bool ShouldHarvestOnTap() const override;
    TagEnum GetHarvestResourceType() const override;
    void DoHarvest(HarvestOptions options) override;
    bool IsWonderBonusActive() const;  // the temporary boost

    // --- powers that always hold (WonderHelperBonuses.cpp)
    void ApplyLibraryDependentStats();  // the world is complete, or a technology has changed
    void AddWonderRoadBonus();
    void RemoveWonderRoadBonus();
    int32_t GetWonderRoadBonus(bool withTechModifier) const;
    int32_t GetWonderRoadTechBonus() const;
    bool IsConnectedToTownHall() const override { return m_connectedToRoad; }
    int32_t GetWonderHarvestBonus() const;
    float GetRange() const override;
    int32_t GetBoostAmount(TagEnum stat) const;
    int32_t GetBattlePulse() const;  // milliseconds
    int32_t GetWonderHeal() const;
    int GetSlow() const override;
    bool ShouldSlow() const override;
    int32_t GetTroopCapacity() const;
    int32_t GetLotusTempleBoostAmount(TagEnum resource) const;
    static int32_t GetBurjAlArabHouseBonus();

  private:
    // Where an amount was added, so that exactly this is taken back.
    enum class GivenTo : uint8_t { Player, Wonder, WonderMax };
    struct Given {
        GivenTo owner;
        TagEnum stat;
        int32_t amount;
    };
    using GivenAmounts = std::vector<Given>;

    bool Has(TagEnum power) const;
    bool IsWaitingForTap() const { return m_stateMachine.nextState == STATE_TAP_TO_FINISH2; }
    void SaveWonder() const;

    // --- states
    void On(int32_t state, StateMachine2::StateAction action, void (WonderHelper::*handler)());
    void SetState(int32_t state);  // sets the current and the next state without running handlers
    void EnterConstruction();
    void EnterWorking();
    void EnterReplacing();
    void EnterTapToFinish();
    void ExitTapToFinish();
    void TickJob();
    void TickHealPulse();

    // --- stages and jobs
    int32_t DiscountedCost(int32_t amount) const;
    void CountStage() const;
    void GiveRebate();
    void Celebrate();
    bool StartJob(int32_t state);  // false, and nothing has changed: too few citizens are free
    void EndJob();
    void FinishJob();
    double GetScaledElapsed() const;
    void SetSpeedUpInFlight(bool inFlight);
    void OnSpeedUpReply(std::optional<int64_t> startTime, const std::function<void()>& onComplete);

    // --- exchanging
    void PayForReplacement(TagEnum type) const;
    void KeepPowerUse() const;
    void PrepareToReplace(const WonderHelper& old, bool instant);
    void BeginInPlace(bool isTimed);
    void DestroyMe();

    // --- display
    void ShowJobBar(const char* icon) const;
    void ShowStageBar(const char* icon) const;
    void HideJobBars() const;
    void UpdateProgressBar() const;
    void SetProgressBarIcon() const;
    template <class Action>
    std::function<void()> UnlessInFlight(Action action) const;
    void AddWorkIcon(Icons& list) const;
    void AddJobIcons(Icons& list) const;
    void AddExchangeIcon(Icons& list) const;
    void AddReplacingIcon(Icons& list) const;
    void AddPowerIcons(Icons& list) const;
    void AskToFinishReplace();
    std::string DescribeRefund() const;

    // --- collected powers
    bool IsAvailable(TagEnum power) const;
    int32_t GetMissingTactics(const WonderBonus& tactic) const;
    bool LacksOilStorage() const;
    bool CanTake(TagEnum reward) const;
    void ShowReadiness(TagEnum power);
    GuitarPick::Icon FindPickIcon() const;
    void EnsureGuitarPick();
    GuitarPickController* EnsurePick(GuitarPick::Icon icon);
    void ShowHelpPick(GuitarPickController& pick);
    bool IsPickShown() const;
    void SetPickShown(bool isShown);
    void EndCollecting();
    void RefuseCollecting(const std::string& message);
    void CollectWonderPowerSpell();
    void RemoveWonderSpell() const;
    void CollectWonderPowerResourceGeneration();
    void GiveGoods(const WonderBonus& reward);
    void AnnounceItem(const WonderBonus& reward) const;
    void GiveRandomReward(const WonderBonus& reward);
    void GiveResource(const WonderBonus& reward);
    void CollectWonderHireTroop();
    void CollectWonderPowerResetWonderPowers();
    void ResetOtherPowers();
    void CollectTemporaryWonderBoost();
    void CollectWonderChest();
    void ToggleWonderBoost();

    // --- standing bonuses
    void Give(GivenAmounts& given, GivenTo owner, TagEnum stat, int32_t amount) const;
    void TakeBack(GivenAmounts& given) const;
    void GiveStandingBonuses();
    void GiveRoadBonus();
    template <class Amount>
    int32_t SumOf(TagEnum power, const Amount& amountOf) const;
    void AddHarvestBonus(TagEnum resource, int32_t harvested);
    void ShowBuffEffect();
    void HideBuffEffect();

    StateMachine2 m_stateMachine{6};
    engine::Ref<GuitarPickController> m_finishPick, m_guitarPick;  // the second for a power, or for the help of allies
    GivenAmounts m_given, m_givenByRoad;
    std::vector<engine::Ref<EntityController>> m_buffedTargets;

    int32_t m_resourcesContributed = 0;
    int32_t m_paidForStage = 0;  // 0: not known, from an old save
    int64_t m_startTime = 0;     // of the job, in whole seconds of game time
    double m_timeScale = 1;
    int32_t m_citizenUsed = 0;  // while GlobalVars::TimeCitizenConfigEnabled
    uint32_t m_job = 0;         // changes with every start and end, so that late replies find out
    int32_t m_xpGiven = 0;
    int32_t m_lastBattleTick = 0, m_battleTimer = 0;  // milliseconds
    float m_WonderHeal = 0;                           // by each pulse of a battle
    double m_bonusStartTime = 0;                      // of the cooldown; 0: the power is ready
    int64_t m_tempBonusEndTime = 0;
    int32_t m_rewardAmount = 0;  // the last random reward, for the server

    bool m_isChanged = false;  // it has replaced an unfinished wonder; its bar shows that once
    bool m_noxp = false;       // made by an exchange: the wonder before it has given the experience already
    bool m_hideDisabledPick = false;
    bool m_isShowingWonderBoost = false;
    bool m_connectedToRoad = false;
};

}  // namespace game
