#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "core/flow/StateMachine2.h"
#include "engine/Ref.h"
#include "services/settings/LocalNotifManager.h"
#include "ui/overlays/GuitarPick.h"
#include "world/entity/EntityHelper.h"
#include "world/items/Consumable.h"

namespace game {

class Display;
class GuitarPickController;
class Overlay;
class StatsHelper2;
class UpgradeConfig;
class UpgradeHelperConfig;
struct DeltaConfig;

// How an upgrade, or the building of a new entity, is to begin.
struct UpgradeStart {
    bool isPlacement = false;  // it has just been put into the city
    bool fromStash = false;
    bool shouldLevel = true;
    int previouslyAddedThisUpdate = 0;  // of a line that is laid at once
    bool roadPurchase = false;
    bool instantOverride = false;
    bool saveEntity = true;
    int numCoalesced = 0;  // how long that line is
    bool specialDeal = false;
    bool useAlternateResource = false;
    bool doRebate = true;
    bool ignoreSelection = false;
};

// An entity with levels: what each costs and gives, and the timed job that leads to the next. Its state changes at the
// next step; questions take both the present and the next one into account.
class UpgradeHelper final : public EntityHelper, public LocalNotifSource {
  public:
    static constexpr int32_t STATE_IDLE2 = 1, STATE_UPGRADING2 = 2, STATE_AGE_READY2 = 3, STATE_WAKING_UP2 = 4;
    static constexpr const char *STATE_IDLE = "state_idle", *STATE_UPGRADING = "state_upgrading",
                                *STATE_AGE_READY = "state_age_ready", *STATE_WAKING_UP = "state_waking_up";
    static constexpr float INSTANT_TIME = 0.1f;  // seconds: a job this short needs no timer

    using ResourceAmount = std::pair<TagEnum, int>;
    using Amounts = std::vector<std::pair<TagEnum, int>>;
    using Icons = std::vector<ActionIconData>;
    using ConsumableCounts = SmallerDictionary<Consumable, int32_t>;

    explicit UpgradeHelper(EntityController& entity);
    ~UpgradeHelper() override;

    // --- life (UpgradeHelper.cpp, UpgradeHelperSave.cpp)
    void InitOnceOnCreateNew() override;
    void Reset() override;
    void FinalFactory() override;
    void OnPreAddedToSimulation() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void OnNewWorldWakeup() override;
    void SimTick() override;
    void RenderTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void ForceReenterCurrentState() override { m_stateMachine.ReenterCurrentState(); }
    void InvalidateCaches() override { m_maxUpgradeLevel = -1; }
    std::vector<LocalNotif> onRetrieveNotif() const override;

    // --- what it does now
    bool IsUpgrading() const override;
    bool IsAgeReady() const { return m_stateMachine.nextState == STATE_AGE_READY2; }  // paid for, but not entered
    bool IsJobComplete() const override;
    bool IsConstructed() const override { return GetLevel() > 0; }
    bool CanHarvest() const override { return m_stateMachine.currentState == STATE_AGE_READY2; }
    bool ShouldHarvestOnTap() const override { return CanHarvest(); }
    void DoHarvest(HarvestOptions options) override;  // a town hall enters the next age
    bool IsNationSpecific() const override { return nationSpecific; }
    bool CanDoRebate() const { return m_doRebate; }
    bool IsSpeedUpInFlight() const;
    bool IsUpgradeManualInFlight() const;
    bool HasTimeScale() const override { return m_timeScale > 1; }
    float GetRange() const override;
    std::string GetJobType() const override;
    engine::Bounds GetJobSite() const override;
    engine::Bounds GetWorkSite() const override { return GetJobSite(); }
    double GetJobTimeTotal(int rampingOffset) const override;
    double GetJobTimeLeft() const override;  // below 0 once it is due
    double GetTimeSpent() const;
    // While the level rises: how long ago it was due. The work may have ended while the game was closed.
    double SecondsSinceDue() const { return m_secondsSinceDue; }
    void UpdateJobTime(double delta) override;
    // Sets the start that the server has moved; oldStartTime is -1 if there is none. Returns false for an invalid time.
    bool TrySetUpgradeStartTime(double startTime, double oldStartTime);

    // --- costs, times and citizens of the next level (UpgradeHelperCosts.cpp)
    TagEnum GetUpgradeType() const;
    TagEnum GetAlternateUpgradeType() const;
    int GetUpgradeAmount() const;
    int GetAlternateUpgradeAmount() const;
    int GetOriginalUpgradeAmount() const;  // before a sale
    int GetOriginalAlternateUpgradeAmount() const;
    int GetUpgradePercentDiscount() const;
    int GetAlternatePercentDiscount() const;
    TagEnum GetAppropriateUpgradeType() const { return TypeOf(m_useAlternateResource); }
    int GetAppropriateUpgradeAmount() const { return AmountOf(m_useAlternateResource); }
    TagEnum TypeOf(bool alternate) const { return alternate ? GetAlternateUpgradeType() : GetUpgradeType(); }
    int AmountOf(bool alternate) const { return alternate ? GetAlternateUpgradeAmount() : GetUpgradeAmount(); }
    int GetInitialCost() const;
    int GetOriginalCostAmount() const override { return GetOriginalUpgradeAmount(); }
    int GetPercentDiscount() const override { return GetUpgradePercentDiscount(); }
    float GetUpgradeTime() const;  // seconds
    float GetUpgradeTimeWithBurjBonus() const;
    int NumCitizensConsumed() const override;
    int GetNumCitizenUsed() const override;
    int GetOriginalCitizenAmount() const override;
    int GetMaxLevel() const;
    bool HasNextUpgradeLevel() const { return GetMaxLevel() >= GetLevel() + 1; }
    int GetMaxUpgradeLevel() const;
    bool AtMaxUpgrades() const;
    bool IsPlayerAtMaxAllowedAge() const;
    bool CanUpgrade(bool useAlternateResource) const;

    // --- beginning and finishing (UpgradeHelperStart.cpp, UpgradeHelperFinish.cpp)
    void StartUpgrade(const UpgradeStart& start);
    void StartUpgrade_WithPay(const UpgradeStart& start);     // citizens and price, without timer or level
    void StartUpgrade_WithoutPay(const UpgradeStart& start);  // timer or level, without price
    void InstantUpgrade();
    void FinishUpgrade(bool force, bool doRebate);
    void UpdateRoadConnections(bool showMessages) const;

    // --- ending early. EntityController::DoBuyThrough asks the player first.
    bool CanBuyThrough() const override;
    void DoJobBuyThrough() override;
    void DoFreeBuyThrough(bool doRebate) override;
    void CancelUpgrade();
    ResourceAmount GetRefund() const override;
    ResourceAmount GetRebate(const RebateOptions& options) const;
    bool IsRebateAvailable() const;
    void GiveRebate();

    // --- items of the archive, by way of the server (UpgradeHelperItems.cpp). A manual raises the level by itself.
    void ApplySpeedUp(const ConsumableCounts& consumablesUsed, std::function<void()> onComplete);
    void SetSpeedUpInFlight(bool inFlight, bool toggleSpinner);
    void ApplyUpgradeManual(const ConsumableCounts& consumablesUsed, std::function<void(int newLevel)> onComplete,
                            std::function<void()> onFailure);

    // --- levels and what they give (UpgradeHelperLevels.cpp)
    int GetLevel() const override;
    void SetLevel(int level) override;
    void LevelUp(const LevelUpOptions& options);
    void AgeUp();
    // These add the stats of all levels reached so far that haven't been added yet: all of them, the player's, the
    // entity's.
    void UpdateNonPersistentStats(bool showMessage);
    void UpdateNonPersistentPlayerStats(bool showMessage);
    void UpdateNonPersistentItemStats();
    void RemoveNonPersistentStats();
    void SetNonPersistentItemStats(int level);  // of a copy that only shows what a level has

    // --- what the levels add (UpgradeHelperAmounts.cpp)
    int GetLevelAmount(int level, TagEnum attribName) const;
    int GetCurrentLevelAmount(TagEnum attribName) const;
    int GetMaxLevelAmount(TagEnum attribName) const { return GetLevelAmount(GetMaxLevel(), attribName); }
    int GetNextLevelAmount(TagEnum attribName) const;
    Amounts GetQuantityIncreases(int level) const;
    Amounts GetLevelCapIncreases(int level) const;
    Amounts GetNewTroops(int level) const;  // with the level at which each comes
    std::vector<TagEnum> GetUnlocks(int level) const;

    // --- what is seen of it (UpgradeHelperIcons.cpp, UpgradeHelperDisplay.cpp, UpgradeHelperAlliance.cpp)
    void FillActionIconDataList(Icons& list) override;
    void FillActionIconDataListTownHall(Icons& list);
    void UpdateProgressBar();
    void CheckAllianceSpeedUpGuitarPick();
    void EnableSpeedUpGuitarPick();
    void DisableSpeedUpGuitarPick();
    GuitarPickController* EnsureGuitarPick(GuitarPick::Icon icon);
    void UpdateDisplay(bool forceSimulation) override;
    std::string GetDisplayPrefix(bool forceSimulation) const override;
    void UpdateSecondaryDisplay() override;

  private:
    using Deltas = std::vector<DeltaConfig>;
    struct Price {
        TagEnum resource{};
        int amount = 0;
    };

    const UpgradeHelperConfig* Config() const;
    const UpgradeConfig* LevelConfig(int level) const;
    const UpgradeConfig* NextLevel() const { return LevelConfig(GetLevel() + 1); }

    void SetTimeScale(double scale);
    void InitStateMachine();
    void ClearJob();
    void EndJob();
    void SetState(int32_t state);  // the current and the next state; runs no handler
    void EnterUpgrading();
    void TickUpgrading();
    void EnterAgeReady();

    Price BasePrice(size_t place, bool original) const;  // place: 1 for the other resource
    bool PaysRampingPrice() const;
    Price RampingPrice(int previouslyAdded) const;  // for kinds whose price rises with each copy
    Price PriceOf(const UpgradeStart& start) const;
    bool IsInstant(const UpgradeStart& start) const;
    bool TakeCitizens();
    void Pay(const UpgradeStart& start);
    void PlayFinish() const;
    void PlayInstant() const;
    void LevelAtOnce(const UpgradeStart& start);
    void StartTimer();
    void RequestStartTime();
    void OnUpgradeStartBatchReturn(const JsonValue& data);
    void GreetNewAge();
    // Each age brings a visitor, once. Pass 1 as numBefore if the age has just been marked as greeted.
    // DoBlobOnlyEmissaryLogic creates the visitor without the guided sequence and makes him wait; it returns whether
    // there is one.
    std::optional<int> NextVisitorsAge(bool instant, int numBefore);
    void DoEmissaryLogic(bool instant, int numBefore = 0);
    bool DoBlobOnlyEmissaryLogic(bool instant);
    void DoKavrelFtueCheck() const;
    void GoIdle();
    void ProduceSince(double time);
    void TakeBackNation();
    void OnSpeedUpReply(uint32_t job, std::optional<int64_t> startTime, const std::function<void()>& onComplete);
    void RaiseTo(int level);
    static void OnEntityUpdated(bool isTownHall);
    static void SaveNow();

    void _LevelUp(bool useAlternateResource, bool ignoreSelection);
    void RaiseSiloTactic();
    void ClearProductionLevel();
    void RaiseProductionLevel();
    int ProcessNonPersistentPlayerLevelDelta(int level, int previousXp, bool showMessage);
    void ProcessNonPersistentItemLevelDelta(int level);
    void ProcessPersistentLevelDelta(int level);
    void TakeBackFromPlayer(bool keepExperience);
    void TakeBackFromItem();

    ActionIconData _GetActionIconData(bool alternate) const;
    template <class Function>
    std::function<void()> UnlessInFlight(Function action) const;
    bool RefuseWhileInFlight() const;
    void _FillActionIconDataList(Icons& list);
    ActionIconData MakeFinishIcon() const;
    void AskToCancel();

    // Exactly the amounts that were given are taken back, whatever the level is by then.
    Amounts m_givenToPlayer, m_givenToItem, m_givenToItemMax;

    StateMachine2 m_stateMachine{5};
    StatsHelper2& m_stats;  // of the entity
    engine::Ref<GuitarPickController> m_guitarPick;
    int32_t nationLevel = 0;
    int32_t m_updatedLevelStats = 0;         // the first level whose stats aren't given yet
    mutable int32_t m_maxUpgradeLevel = -1;  // -1: not asked yet
    uint32_t m_job = 0;                      // changes with every start and end, so that late replies find out
    int64_t m_startTime = 0;                 // whole seconds of game time
    int64_t m_oldStartTime = -1;             // before the server moved it, or -1
    double m_spedUpAt = 0;                   // the work didn't end before, whatever its start says
    double m_timeScale = 1;                  // to a thousandth
    double m_secondsSinceDue = 0;            // only while the level rises
    int32_t m_citizenUsed = 0;               // while GlobalVars::TimeCitizenConfigEnabled
    int32_t m_resourcesUsed = 0;             // -1: not known, from an old save
    TagEnum m_rampingResource{};             // in which a ramping price was paid
    int32_t m_copyNumber = 0;                // at the start, if each copy takes longer: later ones don't count
    bool nationSpecific = false;
    bool m_useAlternateResource = false, m_doRebate = true;
    bool m_isTransitionState = false;  // finished, but not idle before the next step
    bool m_fullRefund = false;         // what the open question about cancelling promises
    bool m_needsAgeUpConfirmation = false;
    bool m_isTownHall = false;
};

}  // namespace game
