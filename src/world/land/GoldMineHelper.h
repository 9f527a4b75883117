#pragma once

#include "world/citizens/CitizenJob.h"
#include "world/land/RampingReward.h"

namespace game {

class GoldMineHelperConfig {
  public:
    explicit GoldMineHelperConfig(const BXmlNode& node);

    int numCitizens = 0, maxUses = 0;
    int level1until = 0, level2until = 0;       // uses after which it looks poorer
    std::vector<RampingReward> rampingRewards;  // one for each use
};

// A vein that citizens work a few times. Each use pays more than the one before; after the last the mine is gone.
class GoldMineHelper final : public CitizenJob {
  public:
    static constexpr const char *STATE_IDLE = "state_idle", *STATE_COLLECTING = "state_collecting",
                                *STATE_COOLDOWN = "state_cooldown", *STATE_CLEANING_UP = "cleaning_up";
    static constexpr double COOLDOWN_SECONDS = 60;

    explicit GoldMineHelper(EntityController& entity)
        : CitizenJob(entity, CitizenLedgerInfo::TargetType::mine, STATE_IDLE, STATE_COLLECTING) {}

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void RenderTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

    // --- a use
    bool IsCollecting() const { return WillBe(STATE_COLLECTING); }
    int GetMaxUses() const { return Config().maxUses; }
    TagEnum GetRewardType() const;  // NULL_TAG once the mine is used up
    int GetRewardAmount() const;
    int GetCurrentAmount() const { return Current() ? Current()->amount : 0; }  // the middle of its range
    float GetCollectTime() const;                                               // seconds
    void StartCollect() { BeginJob(); }
    void FinishCollect(bool debugCall);
    void CancelMine();  // nothing was paid, so nothing comes back

    std::string GetJobType() const override { return "CLEARING"; }
    double GetJobTimeTotal(int) const override { return GetCollectTime(); }
    bool CanBuyThrough() const override;
    void DoJobBuyThrough() override;
    void DoFreeBuyThrough(bool doRebate) override;

    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void UpdateDisplay(bool forceSimulation) override;
    void Select() override;
    void Unselect() override;
    void OnMoveStart(bool) override {}  // citizens keep working while it is moved
    void OnMoveComplete(const MoveEnd& end) override;

  private:
    const GoldMineHelperConfig& Config() const;
    int GetConfigCitizens() const override { return Config().numCitizens; }
    void CancelJob() override { CancelMine(); }
    const RampingReward* Current() const;  // null once the mine is used up
    bool IsMine() const;
    int TechPercent(bool isMine) const;
    int ArtifactPercent(bool isMine) const;
    int BlessingPercent() const;
    void GiveReward(const RampingReward& reward);
    void TryToMine();
    void CleanUp();

    int m_numUses = 0;
};

}  // namespace game
