#pragma once

#include "engine/Ref.h"
#include "world/citizens/CitizenJob.h"
#include "world/items/Consumable.h"

namespace game {

class GuitarPickController;
class ExpansionHelperConfig {};  // a marker

// A plot of forest. Citizens clear it for a price; then it waits for a tap, which opens the land and puts on it what
// its tier brings. Price and time rise with each plot. What all plots share is in ExpansionsConfig.
class ExpansionHelper final : public CitizenJob {
  public:
    static constexpr const char *STATE_IDLE = "state_idle", *STATE_CLEARING = "state_clearing",
                                *STATE_FINISHED_CLEARING = "state_finished_clearing";
    static constexpr int LAST_TIER = 42;

    explicit ExpansionHelper(EntityController& entity)
        : CitizenJob(entity, CitizenLedgerInfo::TargetType::expand, STATE_IDLE, STATE_CLEARING) {}

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void RenderTick() override;
    void OnRemovedFromSimulation() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

    // --- the clearing
    bool IsBeingCleared() const { return WillBe(STATE_CLEARING) || WillBe(STATE_FINISHED_CLEARING); }
    bool IsUpgrading() const override { return WillBe(STATE_CLEARING); }
    bool CanClear() const;
    void StartClear(bool instantOverride);
    void StartInstantClear() { StartClear(true); }
    void FinishClear();  // opens the land; later calls do nothing
    void CancelClear();
    bool CanHarvest() const override;
    bool ShouldHarvestOnTap() const override { return CanHarvest(); }
    void DoHarvest(HarvestOptions options) override;

    // --- its price and its place in the order of purchases
    int GetTier() const;
    int GetNumExpansionsBeingCleared() const;
    int GetAgeLimit(int age) const;
    int GetNextLevelAmount(TagEnum stat) const;  // that the open land brings
    TagEnum GetRampingCostType() const;
    int GetRampingCostAmount() const;
    int GetOriginalCostAmount() const override;
    int GetPercentDiscount() const override;
    std::pair<TagEnum, int> GetRefund() const override;
    double GetRampingTime(int rampingOffset) const;  // seconds
    double GetNextClearTime() const;                 // of the plot that is bought next

    // --- as a job
    std::string GetJobType() const override { return "CLEARING"; }
    double GetJobStartTime() const { return m_startTime; }
    double GetJobTimeTotal(int rampingOffset) const override { return GetRampingTime(rampingOffset); }
    double GetJobTimeLeft() const override { return GetRampingTime(0) - GetClearedTime(); }
    bool HasTimeScale() const override { return m_timeScale > 1; }
    void UpdateJobTime(double delta) override;
    int NumCitizensConsumed() const override;
    int GetNumCitizenUsed() const override;
    int GetOriginalCitizenAmount() const override;
    bool CanBuyThrough() const override;
    void DoJobBuyThrough() override;
    void DoFreeBuyThrough(bool doRebate) override;
    bool IsSpeedUpInFlight() const;
    void ApplySpeedUp(const Consumable::Counts& consumablesUsed, std::function<void()> onComplete);

    void FillActionIconDataList(std::vector<ActionIconData>& list) override;

  private:
    void OnSpedUp(double startTime, const std::function<void()>& onComplete);
    int GetConfigCitizens() const override;
    int ReduceCitizens(int count) const;
    void CancelJob() override { CancelClear(); }
    double GetClearedTime() const { return GetElapsed() * m_timeScale; }
    int GetPurchased() const;
    int CountEarlierClearings() const;
    int GetPlaceInOrder() const;
    double TimeOf(int place) const;
    int Reduce(int price) const;
    bool HasFullRefund() const { return GetClearedTime() < FreeCancelSeconds(); }
    static double FreeCancelSeconds();
    void OnTime();
    void EndClearing(const char* nextState);
    void ShowPick();
    void SpawnObjects();
    void PayRewards();
    void AskToCancelClear();

    double m_timeScale = 1;
    int m_citizenUsed = 0, m_paid = 0;
    int m_currentExpansions = 0;  // its place in the order of purchases; 0: not bought yet
    bool m_isOpen = false;        // the land has been given
    engine::Ref<GuitarPickController> m_guitarPick;
};

}  // namespace game
