#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "core/DateTime.h"
#include "player/EventMgr.h"
#include "player/client/ClientModel.h"
#include "player/server/ServerModel.h"

namespace game {

class AllianceModel;
class EntityController;
enum class AllianceRank : int32_t;
struct Clan2;
struct PromoConfig;

// One player's whole state: what this client owns (every operation of ClientModel), what the server owns (sm) and the
// alliance (am). The application keeps the home player's; a battle has one for its defender, a replay two.
class PlayerModel : public ClientModel {
    const std::unique_ptr<AllianceModel> m_allianceModel;  // so that this header needs only its name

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

    // The donations of a batch of chat messages.
    struct FulfillmentLists {
        std::vector<TroopRequestFulfillmentModel> troopFulfillments;
    };

    explicit PlayerModel(bool isMainPm = false);  // the home player's, which follows the alliance's laws
    ~PlayerModel();
    static std::shared_ptr<PlayerModel> CreateForLocalPlayer() { return std::make_shared<PlayerModel>(true); }

    ServerModel sm;
    AllianceModel& am;
    EventMgr eventMgr;
    engine::Event<> AllianceLeft, NewlyJoinedAllianceLoaded;
    int32_t lastPurchasedAgeUpDealCost = 0;

    void PlayerModelReset() { ClientModelReset(); }
    void RegisterObject(EntityController& entity);
    EntityController* GetObjectByUniqueId(int32_t uniqueId) const;

    // With what the server holds.
    int32_t GetTotalStat(TagEnum stat) const;
    bool PlayerQualifiesForNewUserAnalytics();
    std::string GetLeagueSprite() const;
    int32_t GetScaledEntityLevel() const;
    void LoadNonPersistentBonuses(bool isWorldWar);
    void SyncAlliancePerks() { ClientModel::SyncAlliancePerks(Alliance()); }
    boostFlags GetPlayerBoosts() const;

    // --- in the form that replays store; missing data changes nothing
    JsonValue GetMasteryData() const { return sm.GetMasteryData(); }
    const JsonValue& GetMuseumData() const { return sm.GetMuseumData(); }
    JsonValue GetLawData() const;
    void PrepMasteryDataForReplay(const JsonValue& data);
    void PrepMuseumDataForReplay(const JsonValue& data);
    void PrepLawDataForReplay(const JsonValue& data);

    // --- progress and live events (PlayerModelEvents.cpp)
    void UpdateLifetimeQuestStat(TagEnum stat, int32_t amount);
    void UpdateEventProgress(TagEnum stat, int32_t amount, bool updateLifetimeStat = true);
    std::set<EventRequirement> GetEventRequirementTokens() const { return sm.GetEventRequirementTokens(); }
    int32_t GetEventXP() const { return sm.GetEventXP(); }
    int32_t GetEventRP() const { return sm.GetEventRP(); }
    bool HasPurchasedEventPass() const;
    int32_t GetEventGlobalRank() const { return sm.GetEventGlobalRank(); }
    int32_t GetEventGroupRank() const { return sm.GetEventGroupRank(); }
    DateTime GetEventFirstSeenTime() const;
    bool HasSeenCurrentEvent() const;  // true without one
    void TrySetEventFirstSeenTime();
    void ClearEventAndProgress();
    bool ShouldShowEventPassPip() const;
    void DoGloryFtue(std::string_view rail);
    void TryPromoWinFtue();
    void TryShowMeWinFtue();

    // --- sales and other offers (PlayerModelSales.cpp)
    void PurchasedSale(const std::string& hash, const PromoConfig* sale = nullptr);  // looked up when not given
    int32_t GetSaleRemainingAmount(const std::string& hash) const { return sm.GetSaleRemainingAmount(hash); }
    void UpdateConditional(ConditionalID condition, int32_t amount = 1, std::string_view extraData = {},
                           bool checkSales = false);
    void UpdateComparisonConditional(ConditionalID condition, int32_t value) {
        ClientModel::UpdateConditional(condition, value);
    }
    bool HasSeenAllTreasurePassSales() const;
    bool HasSeenCurrentTravelingMerchant() const;

    // --- videos
    void AddRetrainVideoViews(int32_t views) { m_retrainVideosWatched += views; }
    void AddSpeedupVideoViews(int32_t views) { m_speedupVideosWatched += views; }
    void AddArtifactVideoViews(int32_t views) { m_artifactVideosWatched += views; }
    static int32_t GetMaxDailyVideoCount();
    static int32_t GetRemainingDailyVideoCount();  // of the home player
    bool CanWatchVideos() const { return m_dailyVideosCompleted < GetMaxDailyVideoCount(); }
    // Marks one more of the watched videos as completed. Returns how many were watched and how many are completed.
    std::pair<int32_t, int32_t> CompleteDailyVideo() {
        m_dailyVideosCompleted += m_dailyVideosWatched > m_dailyVideosCompleted;
        return {m_dailyVideosWatched, m_dailyVideosCompleted};
    }
    int32_t GetSpeedupVideosRemaining() const;
    double GetDailyVideoResetTime() const { return GetVideosWatchedResetTime(); }
    void SetRetrainVideoResetTime(double time) { SetRetrainVideosResetTime(time); }
    int64_t GetLastVIPRetrainTime() const { return GetLastVIPRetrainResetTime(); }

    // --- training again what the last attack cost
    bool EligibleForRetrain() const;
    bool CanRetrain() const;

    // --- alliance (PlayerModelAlliance.cpp)
    const Clan2* Alliance() const;
    AllianceRank GetAllianceRank() const;
    void SetAllianceRank(AllianceRank rank);
    bool AllianceRankAtLeast(AllianceRank rank) const { return GetAllianceRank() >= rank; }
    bool GetWorldWarPreference() const;
    void SetWorldWarPreference(bool takesPart);
    void LoadAlliance(const JsonValue& data, int32_t allianceId, bool isFirstSync);
    void LeaveAlliance(std::function<void()> OnComplete = {});
    void OnAllianceLeft();
    void OnAllianceJoined(const Clan2& alliance, bool sendAnalytics);
    void OnAllianceCreated(Clan2 alliance);
    void LoadDefenderAlliance(bool isWorldWar);

  private:
    void ForgetAlliance();
    void AdvanceChargeUpSales(const std::string& hash) const;
    void StartFtueOnce(TagEnum milestone, std::string_view rail);
};

}  // namespace game
