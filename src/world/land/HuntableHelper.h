/*
 * Declares a hunted animal as a citizen job, with its config for each age. The base class runs the
 * job between the idle and the hunting state; this class adds health, the harvest and the reward.
 * Most getters read the config of the entity's present age, so their values can change when the
 * age does. The methods are split between the course of the hunt and what the player sees of it.
 */
#pragma once

#include "world/buildings/AgeTable.h"
#include "world/citizens/CitizenJob.h"

namespace game {

struct BXmlNode;

// A hunt in one age.
struct HuntableConfig {
    static HuntableConfig GetByXml(const BXmlNode& node);
    int numCitizensConsumed = 0;
    // The first limits how long the shooting may last, the second runs after the death.
    float totalHuntTime = 0, totalHarvestTime = 0;  // seconds
    TagEnum resourceKey{};
    int rewardAmount = 0, maxHealth = 0;
};

class HuntableHelperConfig {
  public:
    explicit HuntableHelperConfig(const BXmlNode& node);
    AgeTable<HuntableConfig> configsByAge;
};

// An animal that citizens hunt: they wound it until it dies, or for as long as a hunt may last; then they harvest it,
// and it fades away. FaunaHelper moves it.
class HuntableHelper final : public CitizenJob {
  public:
    // The job goes down this list in order, except that a hunt out of time skips the harvest.
    static constexpr const char *STATE_IDLE = "state_idle", *STATE_HUNTING = "state_hunting",
                                *STATE_HARVESTING = "state_harvesting", *STATE_CLEANING_UP = "cleaning_up";

    explicit HuntableHelper(EntityController& entity)
        : CitizenJob(entity, CitizenLedgerInfo::TargetType::hunt, STATE_IDLE, STATE_HUNTING) {}

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void OnNewWorldWakeup() override;
    void RenderTick() override;

    // --- the hunt
    bool CanHunt() const { return HasFreeCitizens(); }
    // Does nothing if the job can't begin.
    void StartHunt();
    bool HasCitizenAttackFinishedHunt(int damage);  // also false if it flees, because the shot missed
    void Die();
    void FinishHunt();
    // A hunt that needs 0 citizens is ready at once.
    bool EveryoneReadyToAttack() const { return numCitizensReadyToAttack >= NumCitizensConsumed(); }
    void OnEnterJobState();
    // Goes back to 0 with each new hunt, so that it waits for its own citizens.
    int numCitizensReadyToAttack = 0;

    float GetHealth() const override { return m_health; }
    float GetMaxHealth() const override { return static_cast<float>(Config().maxHealth); }
    // A body that is about to fade can't be selected.
    bool CanBeSelected() const override { return !WillBe(STATE_CLEANING_UP); }

    // --- amounts, and times in seconds
    TagEnum GetRewardType() const { return Config().resourceKey; }
    // Rolls the variance at each call, so two calls can differ, and neither need match what
    // GiveReward pays.
    int GetRewardAmount() const;
    int GetHarvestAmount() const override { return GetRewardAmount(); }
    // The plain config value, without variance or bonuses; the same goes for the unboosted time
    // below.
    int GetHarvestCapUnBoosted() const override { return Config().rewardAmount; }
    float GetTotalHuntTime() const;
    float GetTotalHarvestTime() const;
    float GetHarvestTime() const override { return GetTotalHarvestTime(); }
    float GetHarvestTimeUnBoosted() const override { return Config().totalHarvestTime; }
    // Has a meaning just during the harvest, since the clock restarts at the death.
    double GetHarvestTimeLeft() const { return GetTotalHarvestTime() - GetElapsed(); }

    // --- as a job
    std::string GetJobType() const override { return WillBe(STATE_HARVESTING) ? "HARVESTING" : "HUNTING"; }
    // Also true for an idle animal, which has no job to complete.
    bool IsJobComplete() const override { return !IsBeingHunted(); }
    // Follows the phase: the total changes from hunt time to harvest time once Die has run, in
    // step with the restarted clock.
    double GetJobTimeTotal(int) const override {
        return WillBe(STATE_HARVESTING) ? GetTotalHarvestTime() : GetTotalHuntTime();
    }
    bool CanBuyThrough() const override;
    void DoJobBuyThrough() override;
    void DoFreeBuyThrough(bool doRebate) override;

    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;

  private:
    const HuntableConfig& Config() const;
    int GetConfigCitizens() const override { return Config().numCitizensConsumed; }
    // WillBe counts a change of state that is asked for but not yet made, so a hunt that just
    // ended is no longer paid.
    bool IsBeingHunted() const { return WillBe(STATE_HUNTING) || WillBe(STATE_HARVESTING); }
    // Crowns are exempt from variance and bonuses wherever amounts are worked out.
    bool PaysCrowns() const { return Config().resourceKey == TagEnum::GEMS; }
    const char* RewardIcon() const;
    int TechPercent() const;
    int BlessingPercent() const;
    int ArtifactPercent() const;
    void TryToHunt();
    void GiveReward();
    void CountKill(int stored, int total) const;
    void BeginHarvest();
    void BeginCleanUp();
    void FadeAway();

    float m_health = 0;
    // Set by FadeAway and cleared by Reset; the delayed removal goes ahead just while it is set.
    bool m_dieing = false;  // it fades already
};

}  // namespace game
