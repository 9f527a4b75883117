#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/Pending.h"
#include "player/ClientModel.h"
#include "player/EventMgr.h"
#include "player/ServerModel.h"
#include "social/AllianceModel.h"

namespace game {

class EntityController;

// One player's whole state: what this client owns (every operation of ClientModel), what the server owns (sm) and the
// alliance (am). The application keeps the home player's; a battle has one for its defender, a replay two.
class PlayerModel : public ClientModel {
  public:
    static constexpr const char* EVENT_DIRTY = "dirty";

    // Player-wide boosts that the server must know of.
    enum boostFlags : int64_t {
        wonder_hanging_gardens = 1,
        boost_unit_training_time = 2,
        tech_zeal_chapter1 = 4,
        event_boost_tactics = 8,
        event_power_plant = 16,  // and its kin
    };

    PlayerModel();
    static std::shared_ptr<PlayerModel> CreateForLocalPlayer();

    ServerModel sm;
    AllianceModel am;
    EventMgr eventMgr;
    engine::Event<> AllianceLeft, NewlyJoinedAllianceLoaded;
    int32_t lastPurchasedAgeUpDealCost = 0;

    void PlayerModelReset() { ClientModelReset(); }
    void RegisterObject(EntityController& entity);
    EntityController* GetObjectByUniqueId(int32_t uniqueId) const;

    // With what the server holds.
    int32_t GetTotalStat(TagEnum stat) const { return ClientModel::GetTotalStat(stat) + sm.GetCurrency(stat); }
    bool PlayerQualifiesForNewUserAnalytics();
    std::string GetLeagueSprite() const;
    PENDING("army, tactics, coalitions: the player's levels of them");
    int32_t GetTroopLevel(TagEnum) const { return 1; }
    int32_t GetSpellLevel(TagEnum) const { return 1; }
    int32_t GetCoalitionLevel(TagEnum) const { return 1; }
    int32_t GetScaledEntityLevel() const;
    void LoadNonPersistentBonuses(bool isWorldWar);
    void LoadNonPersistentNationBonuses();
    void SyncAlliancePerks() { ClientModel::SyncAlliancePerks(Alliance()); }
    boostFlags GetPlayerBoosts() const;

    // --- progress, live events and offers (PlayerModelEvents.cpp)
    void UpdateLifetimeQuestStat(TagEnum stat, int32_t amount);
    void UpdateEventProgress(TagEnum stat, int32_t amount, bool updateLifetimeStat = true);
    void ClearEventAndProgress();
    bool ShouldShowEventPassPip() const;
    bool HasSeenCurrentTravelingMerchant() const;
    void DoGloryFtue(std::string_view rail);
    void TryPromoWinFtue();
    void TryShowMeWinFtue();
    bool EligibleForRetrain() const;

    // --- videos
    void AddRetrainVideoViews(int32_t views) { m_retrainVideosWatched += views; }
    void AddSpeedupVideoViews(int32_t views) { m_speedupVideosWatched += views; }
    void AddArtifactVideoViews(int32_t views) { m_artifactVideosWatched += views; }
    // Of those watched, one more is done with. Answers both counts.
    std::pair<int32_t, int32_t> CompleteDailyVideo() {
        m_dailyVideosCompleted += m_dailyVideosWatched > m_dailyVideosCompleted;
        return {m_dailyVideosWatched, m_dailyVideosCompleted};
    }
    int32_t GetSpeedupVideosRemaining() const;
    double GetDailyVideoResetTime() const { return static_cast<double>(m_dailyVideosWatchedResetTime); }

    // --- alliance (PlayerModelAlliance.cpp)
    const Clan2* Alliance() const { return am.SharedData ? &*am.SharedData : nullptr; }
    AllianceRank GetAllianceRank() const { return am.PlayerData.Rank; }
    void SetAllianceRank(AllianceRank rank) { am.PlayerData.Rank = rank; }
    bool AllianceRankAtLeast(AllianceRank rank) const { return GetAllianceRank() >= rank; }
    bool GetWorldWarPreference() const { return am.PlayerData.WarPreference; }
    void SetWorldWarPreference(bool takesPart) { am.PlayerData.WarPreference = takesPart; }
    void LoadAlliance(const JsonValue& data, int32_t allianceId, bool isFirstSync);
    void LeaveAlliance(std::function<void()> OnComplete = {});
    void OnAllianceLeft();
    void OnAllianceJoined(const Clan2& alliance, bool sendAnalytics);
    void OnAllianceCreated(Clan2 alliance);
    void LoadDefenderAlliance(bool isWorldWar);

  private:
    void ForgetAlliance();
    void StartFtueOnce(TagEnum milestone, std::string_view rail);
};

}  // namespace game
