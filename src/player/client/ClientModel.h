#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/Object.h"
#include "engine/Callback.h"
#include "player/client/ClientModelData.h"
#include "player/client/SimpleAttribs.h"

namespace engine {
struct Vector3;
}

namespace game {

class EntityController;
class PlayerModel;
struct Clan2;
struct TroopRequestMessage;
enum class ResourceEnum : uint8_t;

// The part of a player's state that this client owns and saves. Gold, food and oil stand in the storages of the city;
// everything else that is counted is a stat. One source file for each topic.
class ClientModel : public PlayerProgress, public PlayerSession {
  public:
    static constexpr int32_t MAX_TOWN_HALL = 1, MAX_EXPLORABLE_GOLDMINE = 2, MESSAGE_COOLDOWN = 3;

    // Keys of attribs. Those of name and crest are swapped, and stored players rely on it.
    static constexpr const char *ATTRIB_AGE = "AGE", *ATTRIB_STARTED_AGE = "STARTED_AGE";
    static constexpr const char *ATTRIB_ALLIANCE_ID = "clanId", *ATTRIB_ALLIANCE_NAME = "allianceCrest";
    static constexpr const char *ATTRIB_ALLIANCE_CREST = "allianceName", *ATTRIB_ALLIANCE_NAME64 = "allianceName64";
    static constexpr const char* ATTRIB_ALLIANCE_DISPLAY_LEVEL = "allianceDisplayLevel";
    static constexpr const char *ATTRIB_NATION = "nation", *ATTRIB_DESIRED_NATION = "desired_nation";
    static constexpr const char *ATTRIB_RAIL = "rail", *ATTRIB_RAIL_POSITION = "rail_child";
    static constexpr const char* ATTRIB_CURRENT_STORE_TAB = "current_store_tab";
    static constexpr const char* ATTRIB_LAST_MESSAGE_SEEN_TIME = "ATTRIB_LAST_MESSAGE_SEEN_TIME";
    static constexpr const char* ATTRIB_LAST_MAIL_SEEN_TIME = "ATTRIB_LAST_MAIL_SEEN_TIME";
    static constexpr const char* ATTRIB_LAST_TROOP_REQUEST_TIME = "lastTroopRequestTime";
    static constexpr const char* ATTRIB_EVENT_FIRST_SEEN_TIME = "eventFirstSeenTime";
    static constexpr const char* ATTRIB_DONATE_TROOP_MESSAGE = "donateTroopMessage";
    static constexpr const char* ATTRIB_TRAVELING_MERCHANT_HASH = "travelingMerchantHash";
    static constexpr const char* ROAD_LEVEL = "road_level";

    struct CurrencyChangeEventArgs {
        ResourceEnum Resource;
        int32_t OldValue, NewValue;
    };

    // How a price is divided among the kinds of crowns.
    struct GemCosts {
        int32_t paid, paidInJapan, gifted;
    };

    explicit ClientModel(PlayerModel& owner) : pm(owner) {}
    ClientModel(const ClientModel&) = delete;
    ClientModel& operator=(const ClientModel&) = delete;

    SimpleAttribs attribs;
    engine::Event<const CurrencyChangeEventArgs&> CurrencyChanged;

    void ClientModelReset();  // a fresh start

    // --- stats and resources (ClientModelStats.cpp). PlayerModel's totals count what the server holds, too.
    int32_t GetTotalStat(TagEnum stat) const;
    int32_t GetTotalMaxStat(TagEnum stat) const;
    int32_t GetMaxResourceQuantity(TagEnum stat) const { return GetTotalMaxStat(stat); }
    bool CanHoldMoreResource(TagEnum stat) const;
    int32_t SimAdd(TagEnum stat, int32_t amount);  // returns what the storages couldn't take
    int32_t SimSubtract(TagEnum stat, int32_t amount);
    void AddNonPersistent(TagEnum stat, int32_t amount);
    void SubtractNonPersistent(TagEnum stat, int32_t amount) { m_stats.RemoveNonPersistent(stat, amount); }
    void ResetNonPersistentStats() { m_stats.ResetNonPersistentStats(); }
    void DebugSetResource(TagEnum stat, int32_t amount);
    // Moves resources that are kept as stats, by saves or from a battle, to the storages as far as they fit. Call it
    // when the home city is built: while the player loads, the storages may still be those of another world.
    void MoveResourcesToStorages();
    int32_t DeductCrowns(TagEnum resource, int32_t needAmount, int32_t resourceCost, int32_t timeCost = 0,
                         int32_t blueprintNeedAmount = 0, int32_t blueprintCost = 0,
                         std::function<void()> OnComplete = {});
    GemCosts GetIndividualGemCosts(int32_t total) const;
    void SetServerStats(int32_t crowns, const JsonValue& deals);  // without a list the deals stay
    void ResetServerStats() { m_serverDeals.Clear(); }
    int32_t ServerCrowns() const { return m_serverCrowns; }
    std::string GetStatsDebugString() const { return {}; }

    // --- battles (ClientModelLoot.cpp)
    void GatherHomeResourcesForBattle();  // while the home city still stands
    void OnResourceLooted(TagEnum stat, int32_t amount, bool fromStorage = false);
    int32_t GetResourceLooted(TagEnum stat) const;  // with bonuses
    int32_t GetGoldLooted() const;
    int32_t GetFoodLooted() const;
    int32_t GetOilLooted() const;
    void OnFindNextMatch(int32_t amount);
    int32_t GetNextMatchCost() const;
    void ProcessBattleConsumptionHistory();  // once the home city stands again (ClientModelConsumption.cpp)

    // --- who and since when (ClientModelIdentity.cpp)
    int32_t id() const { return m_id.id; }
    void id(PlayerID value) { m_id = std::move(value); }
    const PlayerID& GetPlayerID() const { return m_id; }
    const std::string& GetPlayerName() const { return m_id.name; }
    bool HasName() const;              // the player has chosen one
    std::string GetShownName() const;  // for who hasn't chosen a name yet, the city's
    int32_t GetAge() const;            // from 1 on
    bool IsInFTUE() const;
    int32_t GetNewUniqueId();  // for an entity of this player
    void ResetUniqueIdCounter();
    double GetInitialStartTime() const;
    void SetInitialStartTime(double time);
    void InitStartTime();
    double GetTotalTimePlayed();
    double GetTimeWarpTime() const;
    void UpdateTimeWarpTime(double seconds);
    void ResetWarpTime();
    JsonValue GenerateLeaderboardData() const;
    TagEnum GetNation() const { return m_nation; }
    TagEnum GetDesiredNation() const { return m_desiredNation; }
    bool HasSelectedNation() const { return m_nation != TagEnum::DEFAULT; }
    bool HasSelectedDesiredNation() const { return attribs.Has(ATTRIB_DESIRED_NATION); }

    // --- nations (ClientModelNations.cpp). One that is chosen on the way to the fourth age gives its bonuses at once.
    void ProcessNonPersistentNationDelta(TagEnum nation, bool shouldSubtractNonPersistentDeltas = false);
    void LoadNonPersistentNationBonuses();
    void SetNation(TagEnum nation, bool clearDesiredNationBonus = true);
    void SetDesiredNation(TagEnum nation, bool clearNationBonus = true);
    void TryClearNationBonus();
    void TryClearDesiredNationBonus();
    void ClearNationBonuses(bool clearNationBonus = true, bool clearDesiredNationBonus = true);

    // --- level and experience (ClientModelLevel.cpp)
    static int32_t GetLevel(double xp);
    int32_t GetLevel() const;
    int32_t GetPlayerLevel() const { return m_playerLevel; }
    int32_t GetXPTowardsNextLevel() const;
    int32_t GetXPForNextLevel() const;
    bool PlayerIsMaxLevel() const;
    void UpdatePlayerLevel();
    void DoPlayerLevelUpRewards();
    void ValidatePersistentXP();

    // --- research (ClientModelTroops.cpp); everything begins on level 1
    int32_t GetTroopLevel(TagEnum troop) const;
    void UpgradeTroopLevel(TagEnum troop);
    void RemoveTroopLevel(TagEnum troop);
    void ResetEventTroopLevel(TagEnum troop);
    bool IsTroopUnlocked(TagEnum troop) const;
    void UnlockTroop(TagEnum troop);
    int32_t GetCoalitionLevel(TagEnum coalition) const;
    void UpgradeCoalitionLevel(TagEnum coalition);
    int32_t GetCoalitionLevelAllowed(TagEnum coalition) const;
    TagCounts& GetOffensiveCoalitionTypeAndLevels() { return m_offensiveCoalitionData; }
    TagCounts& GetDefensiveCoalitionTypeAndLevels() { return m_defensiveCoalitionData; }
    int32_t GetSpellLevelAllowed(TagEnum tactic) const;
    int32_t GetMercenaryCap() const;

    // --- tactics (ClientModelSpells.cpp)
    TagCounts& GetSpellInventory() { return m_spellInventory; }
    TagCounts& GetSpellLevels() { return m_spellLevels; }
    bool HasSpells() const;
    int32_t GetSpellCount(TagEnum tactic) const;  // that can be cast now
    int32_t GetTotalSpellCount() const;           // the room that they take
    void AddToSpellInventory(TagEnum tactic);
    void RemoveSpell(TagEnum tactic);
    void MarkSpellUsed(TagEnum tactic);  // instead of RemoveSpell, in replays and friendly battles
    void OnSpellCast(TagEnum tactic);
    void ClearSpellsUsed() { m_spellsUsed.Clear(); }
    void ClearSpellInventory() { m_spellInventory.Clear(); }
    void ClearSpellLevels() { m_spellLevels.Clear(); }
    void ResetSpells();  // inventory and levels
    int32_t GetSpellLevel(TagEnum tactic) const;
    void SetSpellLevel(TagEnum tactic, int32_t level) { m_spellLevels.Set(tactic, level); }
    void UpgradeSpell(TagEnum tactic);
    const std::vector<TagEnum>& GetTroopTacticsUsed() const { return m_troopTacticsUsed; }
    void SetTroopTacticsUsed(std::vector<TagEnum> tactics) { m_troopTacticsUsed = std::move(tactics); }
    void ClearTroopTacticsUsed() { m_troopTacticsUsed.clear(); }

    // --- troops from allies (ClientModelDonatedTroops.cpp), and for them (ClientModelDonating.cpp)
    std::vector<TroopModel> GetDonatedTroops2() const;  // those that count where the player is now
    bool HasDonatedTroops2() const;
    void AddDonatedTroop2(const TroopModel& troop);  // refuses and logs invalid troops and those without room
    void ClearDonatedTroops2();
    int64_t GetDonationCap() const;
    int32_t GetExtraDonationCap() const;  // room beyond the stat DONATE
    int64_t GetDonatedHousing() const;    // how much of it is taken
    int32_t GetFrenchExtraDonation() const;
    double GetTroopRequestTimeRemaining() const;  // seconds; below 0 once it has passed
    bool CanTroopRequest() const { return GetTroopRequestTimeRemaining() <= 0 && CanTroopRequestBump(); }
    bool CanTroopRequestBump() const;
    void SetLastTroopRequestTime(double time);
    std::optional<std::string> GetDonateMessage() const;
    void SetDonateMessage(const std::string& text);
    void WorldWarSetDonatedDefenders(std::vector<TroopModel> troops) { m_donatedWorldWarDefenders = std::move(troops); }
    void WorldWarSetDonatedTroopSpells(std::vector<SpellBucket> all) { m_donatedWorldWarTroopSpells = std::move(all); }
    void DropDonatedTroops(engine::Vector3 position);
    void DropMercenaryArmy(engine::Vector3 position);
    void OnTroopDeployed(TagEnum troop);
    int32_t GetDonateLevel(TagEnum troop) const;  // the alliance may raise it
    void DonateTroop(const std::shared_ptr<TroopRequestMessage>& request, TagEnum troop);

    // --- the saved player (ClientModelSave.cpp, ClientModelLoad.cpp, ClientModelRepair.cpp)
    // Fails for a model that was never loaded: its half-empty record would replace the good one.
    JsonValue GetSaveData(bool savePlayerId = true, bool isWorldWar = false);
    JsonValue GetReplaySaveData() const;
    // False, logged, when the record is damaged. The model can't be saved then.
    bool LoadData(const JsonValue& blob);
    bool LoadSpellData(const JsonValue& blob);
    bool LoadPromoWinViewCountsData(const JsonValue& counts);
    bool LoadLibraryResearchTouchedByArtifactMods(const JsonValue& amounts);
    const auto& GetPromoWinViewCountsData() const { return m_promoWinViewCounts; }
    const auto& GetLibraryResearchTouchedByArtifactModsData() const { return m_libraryResearchTouchedByArtifactMods; }
    bool HasBeenLoaded() const { return m_loadComplete; }
    int32_t GetObjectBlobVersion() const { return m_objectBlobVersion; }
    void SetObjectBlobVersion(int32_t version) { m_objectBlobVersion = version; }
    static JsonValue TestSerializeAndReturn(JsonValue attributes);  // empties malformed texts
    void ConvertFtueStats();
    void RemoveFtueStatsFromRegularStats();
    void ValidatePlayerModel();
    bool LoadLegacyInventory(const JsonValue& items);
    bool LoadPurchaseData(const JsonValue& data);

    // --- layouts, notices, timestamps (ClientModelNotices.cpp)
    int32_t GetActiveBaseLayout() const;  // of the mode that is shown
    int32_t GetActiveWarBaseLayout() const { return m_currentWorldWarLayout; }
    void SetActiveWarBaseLayout(int32_t layout) { m_currentWorldWarLayout = layout; }
    void SetActiveBaseLayout(int32_t layout, bool activate = false);  // within the editor only shown, unless activated
    void SetMapEditorLayouts() const;
    void IncrementUnseenDefenseHistories() { ++m_unseenDefenseHistories; }
    void ClearUnseenDefenseHistories() { m_unseenDefenseHistories = 0; }
    int32_t GetUnseenDefenseHistories() const { return m_unseenDefenseHistories; }
    void IncrementUnseenAttackHistories() { ++m_unseenAttackHistories; }
    void ClearUnseenAttackHistories() { m_unseenAttackHistories = 0; }
    int32_t GetUnseenAttackHistories() const { return m_unseenAttackHistories; }
    void IncrementUnseenBattleNotifs() { ++m_unseenBattleNotifs; }
    void ClearUnseenBattleNotifs() { m_unseenBattleNotifs = 0; }
    int32_t GetUnseenBattleNotifs() const { return m_unseenBattleNotifs; }
    void UpdateDefenseCount() { ++m_defenseCount; }
    void ResetDefenseCount() { m_defenseCount = 0; }
    bool AnyDefenseNotificationActive() const { return m_defenseCount > 0; }
    void SetStoreTab(std::string_view tab) { attribs.Set(ATTRIB_CURRENT_STORE_TAB, tab); }
    std::string GetCurrentStoreTab() const { return std::string(attribs.Get(ATTRIB_CURRENT_STORE_TAB)); }
    void EnableStoreNotification(TagEnum tab);
    void DisableStoreNotification(TagEnum tab) { m_stats.Set(tab, 0); }
    void EnableAllStoreNotifications() { SetAllStoreNotifications(1); }
    void DisableAllStoreNotifications() { SetAllStoreNotifications(0); }
    bool ShouldShowStoreNotification(TagEnum tab) const { return m_stats.Get(tab) > 0; }
    bool AnyTabNotificationActive() const;
    bool GetNotificationPreference() const { return m_notification_preference; }
    void AddNotificationSetting(TagEnum kind);  // switches the kind off
    void RemoveNotificationSetting(TagEnum kind) { std::erase(m_notification_settings, kind); }
    bool HasNotificationSetting(TagEnum kind) const;  // true while the kind is on
    void RegisterChallengeAttack(std::string messageId) { m_challengesAttacked.push_back(std::move(messageId)); }
    void ClearChallengeAttacked(const std::string& messageId) { std::erase(m_challengesAttacked, messageId); }
    bool HasAttackedChallenge(const std::string& messageId) const;
    void SetChallengeString(std::string text) { challengeString = std::move(text); }
    const std::string& GetChallengeString() const { return challengeString; }
    LeagueObj& GetLeague() { return m_league; }
    const LeagueObj& GetLeague() const { return m_league; }
    void SetLeagueId(int32_t id) { m_league.id = id; }
    void SetLeagueDivision(int32_t division) { m_league.division = division; }
    void SetLeagueSeason(int32_t season) { m_league.season = season; }
    std::string GetLeagueIcon() const;  // as markup
    double GetLeagueBoatLastSpawnTime() const { return m_leagueBoatLastSpawnTime; }
    void SetLeagueBoatLastSpawnTime(double time) { m_leagueBoatLastSpawnTime = time; }
    bool ValidTollCollectTime() const { return m_tollCollectTime.has_value(); }
    double GetTollCollectTime() const { return static_cast<double>(m_tollCollectTime.value_or(0)); }
    void SetTollCollectTime(double time);
    void ResetTollCollectTime();  // to now
    void SaveTreatyTimes();
    void SetTreatyStartTime(TagEnum treaty, int32_t amount) { m_stats.Set(treaty, amount); }
    double GetLastMessageSeenTime() const { return m_lastMessageSeenTime; }
    void SetLastMessageSeenTime(double time) { m_lastMessageSeenTime = time; }
    double GetLastMailSeenTime() const { return m_lastMailSeenTime; }
    void SetLastMailSeenTime(double time) { m_lastMailSeenTime = time; }
    double GetEventFirstSeenTime() const { return m_eventFirstSeenTime; }
    void SetEventFirstSeenTime(double time) { m_eventFirstSeenTime = time; }
    double GetTimedQuestTimestamp() const { return m_timedQuestTimestamp; }
    void SetTimedQuestTimestamp(double time) { m_timedQuestTimestamp = time; }
    double GetLastInventorySubTabSeenTime(std::string_view tab) const { return attribs.GetNumber(tab); }
    void SetLastInventorySubTabSeenTime(std::string_view tab, double time) { attribs.SetNumber(tab, time); }
    double VipStoreLastSeenTime() const { return m_vipStoreLastSeenTime; }
    void VipStoreLastSeenTime(double time);  // these five save the player
    float LastLawContributionPromptTime() const { return m_lastLawContributionPromptTime; }
    void LastLawContributionPromptTime(float time);
    double eventPassPipLastSeenTime() const { return m_eventPassPipLastSeenTime; }
    void eventPassPipLastSeenTime(double time);
    double lastReviewTimeIOS() const { return m_lastReviewTimeIOS; }
    void lastReviewTimeIOS(double time);
    double lastReviewTimeAND() const { return m_lastReviewTimeAND; }
    void lastReviewTimeAND(double time);
    bool HasSentPostFTUENextActionEvent() const { return m_hasSentPostFTUENextActionEvent; }
    void SetHasSentPostFTUENextActionEvent(bool value);
    void AddLogin() { ++travelingMerchantNumLogins; }

    // --- what was lost in the last attack and can be trained again at once (ClientModelRetrain.cpp)
    TagCounts& GetRetrainArmy() { return m_retrainArmy; }
    TagCounts& GetRetrainSpells() { return m_retrainSpells; }
    TagCounts& GetRetrainMercenaries() { return m_retrainMercenaries; }
    std::vector<TagEnum>& GetRetrainGenerals() { return m_retrainGenerals; }
    void ResetRetrain();
    JsonValue GetRetrainSaveData() const;
    bool LoadRetrainData(const JsonValue& data);
    void SetRetrainArmy(const TagCounts& troops, const TagCounts& spentTroops);  // on the way home
    void SetRetrainSpells();

    // --- keeping that army valid while the player goes on (ClientModelRetrainUpkeep.cpp)
    void ValidateRetrainArmy();
    void ValidateRetrainSpells();
    bool CheckRetrainMercArmySize() const;  // they fit
    void AddToRetrainArmy(const TroopModel& donated);
    void TryToRemoveFromRetrainArmy(TagEnum troop);  // one was bought or claimed: the rest may not fit any more
    void TryToRemoveFromRetrainSpells(TagEnum tactic);
    void TryToRemoveFromRetrainGenerals(TagEnum general, bool invalidateOnAbsence = false);
    void ReorderTrainGenerals(const std::vector<TagEnum>& generals);
    void InvalidateRetrainArmy() { m_retrainArmy.Clear(); }
    void InvalidateRetrainMercenaries() { m_retrainMercenaries.Clear(); }
    void InvalidateRetrainGenerals() { m_retrainGenerals.clear(); }
    void InvalidateRetrainSpells() { m_retrainSpells.Clear(); }

    // --- the alliance as this player carries it (ClientModelAlliance.cpp)
    int32_t GetClanId2() const;  // -1: none
    void SetClanId2(int32_t id);
    bool IsInAlliance() const { return GetClanId2() != -1; }
    std::string GetAllianceName() const;
    void SetAllianceNameAndCrest(const std::string& name, int32_t crest);
    int32_t GetAllianceCrest() const;
    std::string GetAllianceCrestSprite() const { return "alliance_crest_" + std::to_string(GetAllianceCrest()); }
    std::string GetAllianceCrestIcon() const;  // as markup; empty without an alliance
    int32_t GetAllianceLevel() const;
    void SetAllianceDisplayLevel(int32_t level);
    void OnAllianceLoaded(const Clan2& alliance);
    void OnAllianceCreated(const Clan2& alliance);
    void SyncAlliancePerks(const Clan2* alliance);
    void ClearAllianceLevel() { m_currentAllianceLevel = 0; }
    void ClearAlliancePerks();
    void AddAllianceBookmark(AllianceBookmarkData alliance);  // those without members are never kept
    void RemoveAllianceBookmark(int32_t id);
    bool IsAllianceBookmarked(int32_t id) const;
    void UpdateBookmark(const AllianceBookmarkData& alliance);
    std::vector<AllianceBookmarkData>& GetAllianceBookmarks() { return allianceBookmarks; }

    // --- lifetime counters, and the luck of finding trade goods (ClientModelLifetime.cpp)
    int32_t GetLifetimeQuestStat(TagEnum stat) const { return m_lifetimeQuestStats.Get(stat); }
    void SetLifetimeQuestStat(TagEnum stat, int32_t amount) { m_lifetimeQuestStats.Set(stat, amount); }
    void UpdateLifetimeQuestStat(TagEnum stat, int32_t amount) { m_lifetimeQuestStats.Update(stat, amount); }
    void UpdateLifetimeQuestResetPoint(TagEnum stat, int32_t delta);
    void ResetLifetimeQuestStat(TagEnum stat);
    void ClearLifetimeStats();
    bool CheckForLuckyMarble(TagEnum source);
    void ResetLuckyMarbleBag(TagEnum source);

    // --- cooldowns (ClientModelCooldowns.cpp). Setters without a time use the present one.
    int32_t GetStarBonusProgress() const { return starProgress; }
    void SetStarBonusProgress(int32_t stars) { starProgress = stars; }
    void AddStarBonusProgress(int32_t stars) { starProgress += stars; }
    int32_t GetStarBonusMax() const;
    bool CanClaimStarBonus() const { return starProgress >= GetStarBonusMax(); }
    double GetStarBonusResetTime() const { return starBonusResetTime; }
    void SetStarBonusResetTime(double time) { starBonusResetTime = time; }
    bool IsStarBonusOnCooldown() const;

    int32_t GetDailyVideosCompleted() const { return m_dailyVideosCompleted; }
    void SetDailyVideosCompleted(int32_t count) { m_dailyVideosCompleted = count; }
    void AddDailyVideosCompleted(int32_t count) { m_dailyVideosCompleted += count; }
    int32_t GetDailyVideosWatched() const { return m_dailyVideosWatched; }
    void SetDailyVideosWatched(int32_t count) { m_dailyVideosWatched = count; }
    void AddDailyVideosWatched(int32_t count) { m_dailyVideosWatched += count; }
    double GetVideosWatchedResetTime() const { return static_cast<double>(m_dailyVideosWatchedResetTime); }
    void SetVideosWatchedResetTime(int64_t time) { m_dailyVideosWatchedResetTime = time; }
    int64_t GetLastDailyVideoResetTime() const { return m_lastDailyVideosWatchedResetTime; }
    void SetLastDailyVideoResetTime(int64_t time) { m_lastDailyVideosWatchedResetTime = time; }
    bool AreVideosOnCooldown() const;

    // Each kind of video has a limit for a period, which begins when CanWatch… is called.
    int32_t GetNumRetrainVideosWatched() const { return m_retrainVideosWatched; }
    void SetNumRetrainVideosWatched(int32_t count) { m_retrainVideosWatched = count; }
    double GetRetrainVideoResetTime() const { return m_retrainVideoResetTime; }
    void SetRetrainVideosResetTime(double time) { m_retrainVideoResetTime = time; }
    bool AreRetrainVideosOnCooldown() const;
    bool CanWatchRetrainVideo();
    int32_t GetNumSpeedupVideosWatched() const { return m_speedupVideosWatched; }
    void SetNumSpeedupVideosWatched(int32_t count) { m_speedupVideosWatched = count; }
    double GetSpeedupVideoResetTime() const { return m_speedupVideoResetTime; }
    bool AreSpeedupVideosOnCooldown() const;
    bool CanWatchSpeedupVideo();
    int32_t GetNumArtifactVideosWatched() const { return m_artifactVideosWatched; }
    void SetNumArtifactVideosWatched(int32_t count) { m_artifactVideosWatched = count; }
    double GetArtifactVideoResetTime() const { return m_artifactVideoResetTime; }
    void SetArtifactVideosResetTime(double time) { m_artifactVideoResetTime = time; }
    bool AreArtifactVideosOnCooldown() const;
    bool CanWatchArtifactVideo();

    // Watching videos is reported once a day.
    bool IsSendAdDailyEventOnCooldown() const;
    bool CanSendAdDailyEvent();
    void TrackAdDailyEvent() { m_hasSentAdDailyEvent = true; }
    // The live event's progress, as a popup, once in a while.
    void ClearDailyEventsGhostBarPopupTimeStamp();

    int64_t GetLastVIPRetrainResetTime() const { return m_lastVIPRetrainResetTime; }
    void SetLastVIPRetrainResetTime(int64_t time) { m_lastVIPRetrainResetTime = time; }
    void SetArtifactSingleCraftDiscountResetTime(int64_t time) { m_artifactSingleDiscountResetTime = time; }
    void SetArtifactMultiCraftDiscountResetTime(int64_t time) { m_artifactMultiDiscountResetTime = time; }
    bool IsArtifactSingleCraftDiscountOnCooldown() const;
    bool IsArtifactMultiCraftDiscountOnCooldown() const;

    void SetReplayShareTime();
    bool CanShareReplay() const { return ReplayShareCooldownRemaining() <= 0; }
    double ReplayShareCooldownRemaining() const;
    void SetChallengeRequestTime();
    bool CanChallengeRequest() const { return ChallengeRequestCooldownRemaining() <= 0; }
    double ChallengeRequestCooldownRemaining() const;
    void SetMapEditTime(int32_t layout);  // home layouts first, then those of world wars
    bool CanChallengeLayout(int32_t layout) const { return MapEditCooldownRemaining(layout) <= 0; }
    double MapEditCooldownRemaining(int32_t layout) const;

    // --- offers (ClientModelOffers.cpp)
    int32_t GetSpecialDealIndex() const { return m_currentSpecialDealIndex; }
    void SetSpecialDealIndex(int32_t index) { m_currentSpecialDealIndex = index; }
    double GetSpecialDealExpireTime() const { return m_currentSpecialDealExpireTime; }
    void SetSpecialDealExpireTime(double duration);  // from now on
    double GetSpecialDealCooldownTime(int32_t deal) const;
    void SetSpecialDealCooldownTime(int32_t deal, double time) { m_specialDealCooldownTimes.Set(deal, time); }
    const std::optional<std::string>& LastTravelingMerchantHashSeen() const { return m_lastTravelingMerchantHashSeen; }
    void LastTravelingMerchantHashSeen(std::string hash);         // saves the player at once
    std::optional<std::string> GetTravelingMerchantHash() const;  // of the visit whose offer was acted on
    void SetTravelingMerchantHash();
    const std::optional<std::string>& GetLastSeenTravelingMerchantPopup() const;
    int32_t GetTravelingMerchantNumLogins() const { return travelingMerchantNumLogins; }
    void SetTravelingMerchantNumLogins(int32_t count) { travelingMerchantNumLogins = count; }
    double GetTravelingMerchantLoginResetTime() const { return travelingMerchantLoginResetTime; }
    void SetTravelingMerchantLoginResetTime(double time) { travelingMerchantLoginResetTime = time; }
    bool ShouldShowTravelingMerchantWin() const;
    bool HasSeenTreasurePassId(const std::string& id) const;
    void AddTreasurePassIdSeen(const std::string& id);
    void CleanUpTreasurePassIds();
    const std::optional<std::string>& GetLastPurchasedAgeUpDeal() const { return m_lastPurchasedAgeUpDeal; }
    void SetLastPurchasedAgeUpDeal(std::string hash);
    void AddPurchasedSale(int32_t id) { saleIds.push_back(id); }
    bool HasPurchasedSale(int32_t) const { return false; }  // any may be bought again: the server keeps the limits
    void SetEventAmount(int32_t amount) { m_stats.Set(TagEnum::event_quest, amount); }

    // --- what was seen of promotions and sales, by their hashes (ClientModelPromotions.cpp)
    bool CanSeePromo();  // their window is to open by itself after the login
    bool CanSeePromo(const std::string& hash, bool& isSale);
    bool HasSeenPromo(const std::string& hash, bool isSale, bool isSpecialDeal) const;
    void SetPromoWinLastSeenTime(const std::string& hash, bool isSale, bool isSpecialDeal);
    void UpdatePromoViewTime(const std::string& hash, bool isSale, bool isSpecialDeal, float seconds);
    void RemovePopupInfo(const std::string& hash);  // the offer counts as never seen
    void CleanUpPromoInfos();                       // of offers that are gone
    void CleanUpSaleInfos();
    void ResetPromoWinViews() { m_promoWinViewCounts.Clear(); }
    void AddPromoWinViewCount(const std::string& hash) { ++m_promoWinViewCounts.GetOrAdd(hash); }
    int32_t GetPromoWinViewCount(const std::string& hash) const;  // -1 without a hash
    bool CheckShowDailyPopup();                                   // true: it was due
    void ClearDailyPopupTimeStamp();
    bool CheckShowDailyEventsGhostBarPopup();  // likewise, of the event's message about points that wait for the pass

    // --- sales that begin when the player has done something (ClientModelConditionals.cpp)
    void InitConditionals();  // call it once the server's sales are loaded
    void InitMinCrownThresholdConditionals();
    void UpdateFulfillSessionAmount();
    void UpdateConditional(ConditionalID condition, int32_t amount, std::string_view extraData);
    void UpdateConditional(ConditionalID condition, int32_t comparisonValue);
    void UpdateCurrentPackageId(std::string_view packageId);
    ConditionalInfo* GetConditionalInfo(const std::string& hash) { return m_conditionalInfos.Find(hash); }
    ConditionalInfo& AddConditionalInfo(const std::string& hash) { return m_conditionalInfos.GetOrAdd(hash); }
    bool CheckConditionalSaleStatus(bool bypassRailsCheck = false);  // true: one has begun, and is shown

    // --- what helps in the next battle (ClientModelBoosts.cpp)
    TagCounts& GetBoostInventory() { return m_boostInventory; }
    bool HasBoost(TagEnum boost) const;
    void GiveBoost(TagEnum boost);
    void RemoveBoost(TagEnum boost);                  // one that is held
    bool ShouldUpdateBoostUses(TagEnum boost) const;  // the last battle had units for it
    void StoreAttackBlessings();                      // those of the city, for the attack that begins
    const std::vector<TagEnum>& GetAttackBlessings() const { return m_attackBlessings; }
    std::vector<TagEnum> GetActiveTroopAttackBlessingBuffs() const;
    void StoreSpoilsOfWarTechs();  // the technologies of the library that add to the loot of the attack that begins
    const std::vector<std::string>& GetSpoilsOfWarTechs() const { return m_spoilsOfWarTechs; }
    void StoreResearchedTechs();  // for a battle, in which the library isn't there
    const std::set<std::string>& GetResearchedTechs() const { return m_researchedTechs; }
    void StoreMasterySkills();  // the university's, likewise
    bool HasResearchedMasterySkill(int32_t skillId) const { return m_skillData.ContainsKey(skillId); }
    int32_t GetMasterySkillLevel(int32_t skillId) const;  // 0: not learnt
    // Percent by which artifacts shortened a research when it began.
    int32_t GetArtifactBoostAmountsTouchingLibraryResearch(const std::string& techId) const;
    void AddLibraryResearchTouchedByArtifactMods(const std::string& techId, int32_t percent);
    bool ClearLibraryResearchTouchedByArtifactMods(const std::string& techId);  // false: there was nothing
    // The command post's loot, which the server may send while the player is away.
    void StoreCommandPostLoot(JsonValue stats) { m_commandPostStatsHelper = std::move(stats); }
    void TryLoadCommandPostLoot();

  protected:
    PlayerModel& pm;

  private:
    bool IsHomePlayer() const;
    int32_t ReadLevel(TagEnum kind, int32_t most, TagCounts& known) const;
    void RaiseLevel(TagEnum kind, int32_t level);
    bool HasAttackBonus(TagEnum stat) const;
    void AddToResource(TagEnum stat, int64_t change, int32_t& overflow);
    void SubtractFromResource(TagEnum stat, int32_t amount);
    void SubtractCrowns(int32_t amount);
    void CheckOffersAfterSpending();
    int64_t GetSpellCap() const;
    std::optional<bool> CanSeeSale(const std::string& hash);
    PopupInfo& GetOrAddView(const std::string& hash, bool isSale);
    static bool MayOfferPopUp(bool bypassRailsCheck);
    std::vector<std::string> ActivateConditionalSales();
    static void OnActivateSaleComplete(bool success);
    void SetAllStoreNotifications(int32_t value);
    bool PrivateLoadData(const JsonValue& blob);
    void LoadTollCollectTime(const JsonValue& saved);
    void LoadOldOfferView(const JsonValue& blob);
    void ForgetDesiredNation();
    void LoadDerivedState(const JsonValue& blob);
};

}  // namespace game
