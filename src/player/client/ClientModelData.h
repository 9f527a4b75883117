#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "battle/army/TroopModel.h"
#include "battle/session/BattleConsumptionHistory.h"
#include "battle/tactics/SpellBucket.h"
#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "core/io/JsonValue.h"
#include "liveops/offers/ConditionalInfo.h"
#include "liveops/offers/PopupInfo.h"
#include "liveops/rails/FtueStatsHelper.h"
#include "progression/collections/MarbleBag.h"
#include "progression/university/MasterySkillInfo.h"
#include "server/PlayerID.h"
#include "social/alliance/AllianceBookmarkData.h"
#include "social/leagues/LeagueObj.h"
#include "world/upgrades/StatsHelper.h"

// The fields of ClientModel: the player's possessions and progress, apart from server-held data. Times are
// seconds since 1970. The names are those of the saved player.
namespace game {

// Cleared by a new start.
struct PlayerProgress {
    JsonValue m_unreadEntries;  // of a later version: saved again as they came

    int32_t m_playerLevel = 0;  // the last one whose gain was processed
    StatsHelper m_stats, m_lifetimeQuestStats;
    TagCounts m_lifetimeQuestStatResetPoints;
    SmallerDictionary<TagEnum, MarbleBag> m_marbleBags;  // by the source of trade goods
    FtueStatsHelper m_ftueStats;
    TagCounts m_serverDeals;  // what the server counts for special deals, by the stat that ends each
    TagEnum m_nation = TagEnum::DEFAULT, m_desiredNation = TagEnum::DEFAULT;

    // Possessions
    TagCounts m_boostInventory, m_spellInventory, m_spellLevels;
    TagCounts m_spellsUsed;                                          // in a battle that doesn't use them up
    TagCounts m_retrainArmy, m_retrainSpells, m_retrainMercenaries;  // lost in the last attack
    std::vector<TagEnum> m_retrainGenerals;

    mutable TagCounts m_cachedTroopLevels, m_cachedCoalitionLevels;  // as the stats gave them

    // Alliance, league, war
    std::vector<AllianceBookmarkData> allianceBookmarks;
    JsonValue m_commandPostStatsHelper;  // came while the player was away; null: nothing waits
    int32_t m_currentAllianceLevel = 0;  // whose perks are in the stats
    LeagueObj m_league;
    double m_leagueBoatLastSpawnTime = 0;
    TagCounts m_offensiveCoalitionData, m_defensiveCoalitionData;
    std::vector<std::string> m_challengesAttacked;

    // Layouts
    int32_t m_currentBaseLayout = 0, m_currentWorldWarLayout = 0;
    std::vector<double> m_mapEditTimes;  // of each home layout, then of each war layout

    // Unseen news
    int32_t m_unseenDefenseHistories = 0, m_unseenAttackHistories = 0, m_unseenBattleNotifs = 0;
    bool m_notification_preference = false;
    std::vector<TagEnum> m_notification_settings;  // kinds that are switched off

    // Offers
    std::vector<std::string> m_treasurePassIdsSeen;
    std::vector<int32_t> saleIds;
    int32_t travelingMerchantNumLogins = 0;
    double travelingMerchantLoginResetTime = 0;
    std::optional<std::string> m_lastTravelingMerchantHashSeen;

    // Videos and the star bonus
    int32_t starProgress = 0, m_dailyVideosCompleted = 0, m_dailyVideosWatched = 0;
    int32_t m_retrainVideosWatched = 0, m_speedupVideosWatched = 0, m_artifactVideosWatched = 0;
    double starBonusResetTime = 0;
    int64_t m_dailyVideosWatchedResetTime = 0, m_lastDailyVideosWatchedResetTime = 0;
    double m_retrainVideoResetTime = 0, m_speedupVideoResetTime = 0, m_artifactVideoResetTime = 0;

    // When something last happened
    std::optional<int64_t> m_tollCollectTime;
    double m_vipStoreLastSeenTime = 0, m_eventPassPipLastSeenTime = 0;
    double m_lastReviewTimeIOS = 0, m_lastReviewTimeAND = 0;
    double m_timedQuestTimestamp = 0, m_replayShareTime = 0, m_challengeRequestTime = 0;
    double m_showedDailyPopupTimeStamp = 0, m_showedEventGhostBarPopupTimeStamp = 0;
    double m_adDailyEventResetTime = 0, LastIdfaPopupTimestamp = 0;
    float m_lastLawContributionPromptTime = 0;
    bool m_hasSentAdDailyEvent = false;

    SmallerDictionary<std::string, int32_t> m_libraryResearchTouchedByArtifactMods;
    std::vector<std::string> m_spoilsOfWarTechs;
    std::set<std::string> m_researchedTechs;  // as a battle began
    MasterySkills m_skillData;                // the university's, likewise

    bool m_loadComplete = false;  // only then may the model be saved
    bool m_spellDataLoaded = false;
};

// Kept by a new start.
struct PlayerSession {
    PlayerID m_id;
    int32_t m_serverCrowns = 0;
    int32_t m_defenseCount = 0;
    int32_t m_objectBlobVersion = 0;  // form of the saved positions in the player's world
    std::vector<TagEnum> m_attackBlessings;
    JsonValue networkPreferences;

    BattleConsumptionHistory battleConsumptionHistory;
    // Loot of the running battle, before bonuses, and what stood at home when it began
    int32_t m_goldLooted = 0, m_foodLooted = 0, m_oilLooted = 0;
    TagCounts m_tradeGoodsLooted;
    int32_t m_maxGoldStorageAtHome = 0, m_maxFoodStorageAtHome = 0, m_maxOilStorageAtHome = 0;
    int32_t m_goldInStoragesAtHome = 0, m_foodInStoragesAtHome = 0, m_oilInStoragesAtHome = 0;

    std::vector<TagEnum> m_troopTacticsUsed;  // in the last battle, until the stronghold has taken note

    // Donations from allies: for attacks, and for the city's defence in a world war
    std::vector<TroopModel> m_donatedTroopsAtHome;
    std::optional<std::vector<TroopModel>> m_donatedWorldWarDefenders;
    std::vector<SpellBucket> m_donatedWorldWarTroopSpells;

    // Offers
    int32_t m_currentSpecialDealIndex = 0;
    double m_currentSpecialDealExpireTime = 0;
    SmallerDictionary<int32_t, double> m_specialDealCooldownTimes;
    std::optional<std::string> m_lastSeenSpecialDeal, m_lastPurchasedAgeUpDeal, m_lastSeenTravelingMerchantPopup;
    SmallerDictionary<std::string, int32_t> m_promoWinViewCounts;
    PopupInfo::Map m_promoInfos, m_saleInfos;  // what was seen of them, by their hashes
    ConditionalInfo::Map m_conditionalInfos;
    std::string m_pendingTargetConditionalHash;  // of a sale that began while it couldn't be shown

    std::string challengeString;
    bool m_hasSentPostFTUENextActionEvent = false;
    double m_lastMessageSeenTime = 0, m_lastMailSeenTime = 0, m_eventFirstSeenTime = 0, m_lastTroopRequestTime = 0;
    int64_t m_lastVIPRetrainResetTime = 0, m_artifactSingleDiscountResetTime = 0, m_artifactMultiDiscountResetTime = 0;
};

}  // namespace game
