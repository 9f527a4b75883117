#pragma once

#include "world/citizens/CitizenJob.h"
#include "world/land/RampingReward.h"

namespace game {

// A hut has explorations, one reward, or a reward picked from a list.
class GoodyHutHelperConfig {
  public:
    explicit GoodyHutHelperConfig(const BXmlNode& node);

    int numCitizens = 0, maxExplorations = 0, ageRequirement = 0;
    std::vector<RampingReward> rampingRewards;  // by the number of explorations done
    bool cleanUp = true;                        // else it stays, to be sold
    int sellPrice = 0;
    TagEnum sellResource{};
    int maxHealth = 0;
    TagEnum bonusCollectible{};  // on top of each reward
    int bonusAmount = 0;
    bool isMystery = false, hasWeights = false;
};

// Ruins, crates, shipments and oil spills. Citizens explore them for a while, once or several times; each time brings a
// reward. Then they are gone, or stay as a decoration that can be sold. Some can be plundered in a battle.
class GoodyHutHelper final : public CitizenJob {
  public:
    static constexpr const char *STATE_IDLE = "state_idle", *STATE_COLLECTING = "state_collecting",
                                *STATE_COOLDOWN = "state_cooldown", *STATE_CLEANING_UP = "cleaning_up",
                                *STATE_DECORATION = "decoration";
    static constexpr double COOLDOWN_SECONDS = 60;

    explicit GoodyHutHelper(EntityController& entity)
        : CitizenJob(entity, CitizenLedgerInfo::TargetType::hut, STATE_IDLE, STATE_COLLECTING) {}

    const GoodyHutHelperConfig& Config() const;
    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void RenderTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void OnMoveComplete(const MoveEnd& end) override;

    // --- an exploration
    int GetExplorations() const { return Config().maxExplorations; }
    int GetNumExplorations() const { return m_numExplorations; }  // so far
    TagEnum GetRewardType() const;                                // NULL_TAG once there is nothing left
    int GetRewardAmount() const;
    std::pair<int, int> GetRewardRange() const;
    float GetCollectTime() const;  // seconds
    bool IsCollecting() const { return WillBe(STATE_COLLECTING); }
    bool CanCollect() const;
    void FinishCollect();
    void CancelExplore();  // nothing was paid, so nothing comes back
    void SellRuins();      // once

    std::string GetJobType() const override { return "GATHERING"; }
    double GetJobTimeTotal(int) const override { return GetCollectTime(); }
    bool CanBuyThrough() const override;
    void DoJobBuyThrough() override;
    void DoFreeBuyThrough(bool) override { FinishCollect(); }

    // --- in a battle
    float GetHealth() const override { return static_cast<float>(m_health); }
    float GetMaxHealth() const override { return static_cast<float>(Config().maxHealth); }
    bool IsDead() const override { return m_dead; }
    void UpdateHealth(float delta, bool fireEffects) override;

    // --- what the player sees (GoodyHutHelperDisplay.cpp)
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void Select() override;
    void Unselect() override;

  private:
    int GetConfigCitizens() const override { return Config().numCitizens; }
    void CancelJob() override { CancelExplore(); }
    const RampingReward* Current() const;
    bool IsStored(TagEnum type) const;  // in storages, which may be full
    int SpillBonus() const;
    bool HasRoom() const;
    void GiveReward(const RampingReward& reward);
    void GiveMysteryReward();
    int GiveResource(TagEnum type, int amount);  // how much of it found room
    void FireParticles(TagEnum type, int amount);
    void KilledInCombat();
    void CleanUp();
    const char* GetIcon(TagEnum resource, bool isAction) const;
    void TryToCollect();
    void TellThatRoomLacks() const;
    void AskToSell();
    void AddShipmentRow(std::vector<InfoBarData>& list) const;

    int m_health = 0, m_numExplorations = 0;
    bool m_dead = false, m_isSold = false;
};

}  // namespace game
