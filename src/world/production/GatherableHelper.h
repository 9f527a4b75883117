/*
 * Declares a timed job for map objects that moves through three named states: ready, gathering and
 * regenerating. The raw yield, times and crew size come from GatherableConfig for an age, and the
 * amount and time getters adjust them by percentages drawn from the owner, blessings and wonders.
 * The harvest overrides hand the same figures to code that knows only the general job interface.
 * Action icons lead back into the cycle methods, so state, numbers and display meet in this one
 * class.
 */
#pragma once

#include <vector>

#include "engine/Ref.h"
#include "services/settings/LocalNotifManager.h"
#include "world/buildings/AgeTable.h"
#include "world/citizens/CitizenJob.h"

namespace engine {
class SceneObject;
}

namespace game {

struct BXmlNode;

// The yield and the cost of gathering in one age.
struct GatherableConfig {
    static GatherableConfig GetByXml(const BXmlNode& node);
    int numCitizens = 0;
    TagEnum resourceKey{};
    int gatherTime = 0, regenTime = 0;  // seconds
    int amount = 0;
};

class GatherableHelperConfig {
  public:
    explicit GatherableHelperConfig(const BXmlNode& node);
    // Hands out a reference into the table, so it stays valid only as long as this config does.
    const GatherableConfig& OfAge(int age) const { return configsByAge[age]; }

  private:
    AgeTable<GatherableConfig> configsByAge;
};

// Fruit trees and mines: citizens gather there, then it grows again for a while.
class GatherableHelper final : public CitizenJob, public LocalNotifSource {
  public:
    // The constructor passes the first two to CitizenJob as its resting and working states;
    // regenerating is added by this class.
    static constexpr const char *STATE_READY = "state_ready", *STATE_GATHERING = "state_gathering",
                                *STATE_REGENERATING = "state_regenerating";

    explicit GatherableHelper(EntityController& entity)
        : CitizenJob(entity, CitizenLedgerInfo::TargetType::gather, STATE_READY, STATE_GATHERING) {}
    // The registration refers to this very object, so it has to end before the object does.
    ~GatherableHelper() override { LocalNotifManager::UnregisterNotifSource(*this); }

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void RenderTick() override;
    std::vector<LocalNotif> onRetrieveNotif() const override;

    // --- the cycle
    bool CanGather() const { return HasFreeCitizens(); }
    void StartGather();
    void CancelGather();  // nothing was paid, so nothing comes back
    void FinishGather(bool debugCall);
    void FinishRegenerate();
    void ForceToBeReady();  // for guided sequences
    // WillBe() can already be true for a state while Is() still reports the one before; Unselect()
    // relies on that difference.
    bool IsGathering() const { return WillBe(STATE_GATHERING); }
    bool IsRegenerating() const { return WillBe(STATE_REGENERATING); }
    bool CanShowProgress() const { return Is(STATE_REGENERATING); }

    // --- as a job
    std::string GetJobType() const override { return "GATHERING"; }
    double GetJobTimeTotal(int rampingOffset) const override;
    bool CanBuyThrough() const override;
    void DoJobBuyThrough() override;
    void DoFreeBuyThrough(bool doRebate) override;

    // --- amounts, and times in seconds (GatherableHelperAmounts.cpp)
    float GetGatherTime() const;
    double GetRegenTime() const;
    // Not clamped: with a regen time of 300 and 120 elapsed it gives 180, and past 300 it turns
    // negative.
    double GetRegenTimeLeft() const { return GetRegenTime() - GetElapsed(); }
    int GetBaseAmount() const;
    int GetTechAmount(int baseAmount) const;
    int GetArtifactAmount(int baseAmount) const;
    int GetBoostAmount(int baseAmount) const;
    int GetRewardAmount() const;
    bool HasBonus() const;
    int GetMaxResourceAmountUnBoosted() const { return Config().amount; }
    int GetGatherTimeUnboosted() const { return Config().gatherTime; }
    int GetHarvestAmount() const override { return GetRewardAmount(); }
    int GetHarvestCapUnBoosted() const override { return GetMaxResourceAmountUnBoosted(); }
    float GetHarvestTime() const override { return GetGatherTime(); }
    float GetHarvestTimeUnBoosted() const override { return static_cast<float>(GetGatherTimeUnboosted()); }

    // --- what the player sees
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void Select() override;
    void Unselect() override;
    void UpdateDisplay(bool forceSimulation) override;
    void StartRoadBuffMode(float time) override;
    void EndRoadBuffMode() override;

  private:
    const GatherableConfig& Config() const;
    int GetConfigCitizens() const override { return Config().numCitizens; }
    // Chooses the wording and icons for the player, while IsFruit() and IsMine() decide which
    // bonuses count.
    bool IsFood() const { return Config().resourceKey == TagEnum::FOOD; }
    bool IsFruit() const;
    bool IsMine() const;
    // Gives 0 when the condition fails, so that bonus sums can list their terms without branches.
    int StatOf(bool counts, TagEnum stat) const { return counts ? OwnerTotal(stat) : 0; }
    int GetTechPercent() const;
    int GetArtifactPercent() const;
    int GetBlessingPercent() const;
    int GetWonderPercent(TagEnum boost) const;
    int GiveReward();
    void ShowCooldownBar(bool onoff) const;
    void TryToGather();
    void AskToCancelGather();
    void CancelJob() override { CancelGather(); }
    void AddBonusRows(std::vector<InfoBarData>& list) const;

    // Set while the effect plays; empty means that StartRoadBuffMode() may start one.
    engine::Ref<engine::SceneObject> m_roadBuffParticle;
};

}  // namespace game
