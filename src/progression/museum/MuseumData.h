#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "core/DateTime.h"
#include "core/io/JsonValue.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/MuseumUtils.h"

namespace game {

class PlayerModel;

// One player's artifacts: those that are exhibited, and the others. The server decides. Each change is a command to it,
// and happens here once it has said yes. Commands that cost the player's own resources are sent in the same batch as
// the save with the payment.
//
// An artifact is in the inventory or in the exhibits, never both.
class MuseumData {
  public:
    using Action = std::function<void()>;
    using SuccessAction = std::function<void(bool success)>;
    using Artifacts = MuseumUtils::Artifacts;

    explicit MuseumData(PlayerModel& owner);

    // --- records; docs/protocol/museum.md
    bool LoadData(const JsonValue& record);  // false, logged, with everything as it was: that is no such record
    void LoadDailyData(const JsonValue& record);
    const JsonValue& GetSaveData();  // only the exhibits; battles and replays store it
    void LoadDataForReplay(const JsonValue& record);

    // --- lists, in the server's order
    Artifacts GetActiveArtifacts(MuseumWing wing, ArtifactCategory category, ArtifactRegion region) const;
    Artifacts GetArtifactInventory(ArtifactCategory category, ArtifactRegion region, MuseumWing wing) const;
    Artifacts GetAssignableArtifacts(MuseumWing wing, ArtifactCategory exhibitCategory, ArtifactRegion region) const;
    Artifacts GetBreakableArtifacts(ArtifactCategory category, ArtifactRegion region) const;
    Artifacts GetUpgradingArtifacts() const;
    Artifacts GetOwnedArtifacts() const;  // the inventory's first
    ArtifactPtr FindArtifact(int32_t id) const;
    const MuseumUtils::BonusArtifacts& GetBonusArtifacts() const { return m_bonusArtifacts; }
    const ArtifactPtr& GetDailyArtifact() const { return m_dailyArtifact; }
    bool IsArtifactActive(const Artifact& artifact) const;
    bool IsArtifactInventoryFull() const { return GetArtifactCount() >= m_artifactInventoryCap; }
    int32_t GetArtifactInventoryCap() const { return m_artifactInventoryCap; }
    int32_t GetArtifactCount() const {
        return static_cast<int32_t>(m_artifactInventory.size() + m_artifactsActive.size());
    }
    int32_t NumArtifactsInInventory() const { return static_cast<int32_t>(m_artifactInventory.size()); }

    // --- changes of this record alone
    void AddArtifactToInventory(const ArtifactPtr& artifact);
    void AddDailyArtifactToInventory();
    void RemoveArtifactFromInventory(const Artifact& artifact);
    void AddArtifactToActive(const ArtifactPtr& artifact);  // also adds its bonuses to the owner's stats
    void RemoveArtifactFromActive(const Artifact& artifact);
    void RemoveArtifactsInBonusExhibit(ArtifactCategory exhibitCategory);
    void RemoveBonusExhibitArtifactsInWing(MuseumWing wing);
    void RemoveAllWorldWarArtifactsFromActive();

    // --- commands (MuseumCommands.cpp). Every completion runs, also after a refusal.
    void AssignArtifact(const ArtifactPtr& artifact, const ArtifactPtr& originalArtifact,
                        ArtifactCategory exhibitCategory, SuccessAction onComplete, bool showGlobal);
    void UnassignArtifact(const ArtifactPtr& artifact, ArtifactCategory exhibitCategory, SuccessAction onComplete);
    void StartUpgradeArtifactQuality(const ArtifactPtr& artifact, SuccessAction onComplete);
    void CancelUpgradeArtifactQuality(const ArtifactPtr& artifact, SuccessAction onComplete);
    void LevelUpArtifactModifier(const ArtifactPtr& artifact, int32_t blueprints, int32_t modifier,
                                 SuccessAction onComplete);
    void RerollArtifactModifier(const ArtifactPtr& artifact, int32_t modifier, SuccessAction onComplete);
    void BreakdownArtifact(Artifacts artifacts, SuccessAction onComplete);
    void IncreaseArtifactCap(SuccessAction onComplete);
    static Artifact::Payout GetBreakdownPayout(const Artifact& artifact);

    // --- time
    void FixedUpdate();  // ends upgrades that are due
    double GetLastHarvestedTime() const { return m_lastMuseumHarvestTime; }
    void ResetLastHarvestTime();
    double GetLastPurchasedDailyArtifactTime() const { return m_lastPurchasedDailyArtifactTime; }
    double GetLastPurchasedDailyCurrencyTime() const { return m_lastPurchasedDailyCurrencyTime; }
    void OnPurchaseDailyArtifactSuccess();
    void OnPurchaseDailyCurrencySuccess();
    DateTime GetDayOnLogin() const { return m_dayOnLogin; }
    int32_t GetDayOfWeekOnLogin() const;  // 0 is Sunday

    // --- artifacts whose new quality the player hasn't seen
    const std::vector<int32_t>& GetUpgradedArtifactIds() const { return m_upgradedArtifactIds; }
    void AddNewlyUpgradedArtifactId(int32_t id);
    void RemoveSeenUpgradedArtifact(int32_t id) { std::erase(m_upgradedArtifactIds, id); }
    void RemoveSeenUpgradedArtifacts(const Artifacts& artifacts);
    void ResetUpgradedArtifactIds() { m_upgradedArtifactIds = {}; }

    // --- what exhibits add (MuseumBonuses.cpp): those of the peace wing always, those of the other in world wars
    void LoadNonPersistentBonuses(bool isWorldWar);
    void ReloadNonPersistentBonuses(bool isWorldWar);
    void RemoveAllNonPersistentBonuses();

  private:
    void AddNonPersistentBonuses(const Artifact& artifact, bool isPeace);
    void RemoveNonPersistentBonuses(const Artifact& artifact);
    void MoveToInventory(const ArtifactPtr& artifact);
    void TryAddToBonusArtifacts(int32_t id, ArtifactCategory exhibitCategory);
    void TryRemoveFromBonusArtifacts(int32_t id, ArtifactCategory exhibitCategory);
    void PayOut(const Artifact& artifact);
    void ReplaceData(const ArtifactPtr& artifact, const Artifact::Packed& packed);

    PlayerModel& m_owner;
    int32_t m_artifactInventoryCap = 20;
    Artifacts m_artifactInventory, m_artifactsActive;
    MuseumUtils::BonusArtifacts m_bonusArtifacts;
    double m_lastMuseumHarvestTime = 0, m_lastPurchasedDailyArtifactTime = 0, m_lastPurchasedDailyCurrencyTime = 0;
    ArtifactPtr m_dailyArtifact;
    std::vector<int32_t> m_upgradedArtifactIds;
    DateTime m_dayOnLogin;
    JsonValue m_battleCopy;
    // The amounts by which the owner's stats were raised, so that exactly these are taken back.
    SmallerDictionary<int32_t, std::vector<std::pair<TagEnum, int32_t>>> m_appliedBonuses;  // by the artifact's id
};

}  // namespace game
