#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

struct AchievementConfig;
struct AdvancementRewardsConfig;
struct AdvisorConfig;
struct AllianceLawDataConfig;
struct AllianceLevelsConfig;
struct AlliancePerksConfig;
struct AnalyticsFilterConfig;
struct ArtifactCraftingConfig;
struct ArtifactDailyCurrencyConfig;
struct ArtifactDisplayConfig;
struct ArtifactLevelingConfig;
struct ArtifactModifierConfig;
struct ArtifactUpgradingConfig;
struct AudioConfig;
struct BoostEffectConfig;
struct BundleConfig;
struct CampaignConfig;
struct CampaignLevelConfig;
struct CoalitionConfig;
struct CollectibleConfig;
struct ConditionalTemplateConfig;
struct ConfigEventConfig;
struct ConsumableConfig;
struct CreditYearConfig;
struct CrownSaleInfoConfig;
struct DailyAllianceConfig;
struct EncyclopediaConfig;
struct EventConfig;
struct ExpansionsConfig;
struct ExpeditionConfig;
struct ImageConfig;
struct LeagueConfig;
struct LegacyBundleConfig;
struct LibraryConfig;
struct LoadingTipConfig;
struct LocalNotifTimeConfig;
struct LocStringConfig;
struct MasterConfig;
struct MasterySkillConfig;
struct MasterySkillCostConfig;
struct MasterySkillGrowthConfig;
struct MuseumExhibitionsConfig;
struct NationConfig;
struct NotificationConfig;
struct ParticleConfig;
struct PeaceTreatyConfig;
struct ProjectileConfig;
struct PromoConfig;
struct QuestConfig;
struct RailConfig;
struct RandomLevelBuilderConfig;
struct RecruitFriendConfig;
struct SaleCondition;
struct SpecialDealConfig;
struct SpellConfig;
struct SupplyDropEventConfig;
struct TechConfig;
struct TradeGoodDropConfig;
struct TravelingMerchantConfig;
struct TreasurePassEventConfig;
struct TroopConfig;
struct TroopTrayConfig;
struct UIAssetConfig;
struct UIImageConfig;
struct VictoryStarBonusConfig;
struct VideoRewardConfig;
struct VipBonusConfig;
struct WorldWarChestLootConfig;
struct WorldWarConfig;
class ArtConfig;
class BXmlDocument;
class EntityConfig;
class MarketItemConfig;
class JsonValue;
template <class TKey, class TValue>
class DeferredConfigDictionary;
enum class ArtifactQuality : int32_t;

// Everything that the configuration says apart from the global settings. Main::gameConfig() is the one in use; each
// load replaces it with a new one. Hold the shared pointer to use an entry beyond the current call.
//
// The lists are read in content/gameconfig/GameConfigSteps.cpp: a new list needs a line there.
struct GameConfig {
    template <class T>
    using One = std::shared_ptr<const T>;
    template <class T>
    using List = std::vector<std::shared_ptr<const T>>;
    template <class K, class T>
    using Map = SmallerDictionary<K, std::shared_ptr<const T>>;

    // --- the city and its player
    Map<TagEnum, EntityConfig> entities;
    One<ExpansionsConfig> expansions;
    List<MarketItemConfig> marketItems;
    List<NationConfig> nations;  // the last one is the default nation
    List<ConsumableConfig> consumables;
    List<CollectibleConfig> collectibles;
    List<TradeGoodDropConfig> tradeGoodDrops;
    List<PeaceTreatyConfig> peaceTreaties;
    std::vector<TagEnum> wonders;
    Map<std::string, TechConfig> techs;
    List<ExpeditionConfig> expeditions;
    One<CoalitionConfig> coalitionConfig;  // set by the server
    One<LibraryConfig> libraryConfig;
    Map<TagEnum, AdvisorConfig> advisorConfigs;
    List<AdvisorConfig> advisorConfigsExplicit;
    std::vector<TagEnum> advisorOffMarketItems;

    // --- battles
    List<CampaignConfig> campaigns;
    List<CampaignLevelConfig> campaignLevels;
    List<SpellConfig> spells, combatTactics, troopTactics, generalAbilities;
    List<ProjectileConfig> projectiles;
    std::shared_ptr<DeferredConfigDictionary<TagEnum, TroopConfig>> troops;
    std::shared_ptr<DeferredConfigDictionary<TagEnum, SmallerDictionary<int32_t, int32_t>>> troopAges;
    SmallerDictionary<TagEnum, int32_t> troopMaxLevels;
    One<TroopTrayConfig> troopTray;
    One<RandomLevelBuilderConfig> randomLevelBuilder;
    std::shared_ptr<VictoryStarBonusConfig> victoryStarBonusConfig;

    // --- pictures, sounds, texts, windows
    Map<std::string, ImageConfig> images;
    Map<std::string, UIImageConfig> uiImages;
    Map<std::string, UIAssetConfig> uiBundles;
    List<BundleConfig> bundles;
    Map<std::string, LegacyBundleConfig> legacyBundles;
    One<ArtConfig> artConfigs;
    Map<TagEnum, ParticleConfig> particles;
    One<AudioConfig> audio;
    Map<std::string, LocStringConfig> miscMessages, flavorTexts;
    Map<TagEnum, LocStringConfig> tagDescriptions;
    List<LoadingTipConfig> loadingTips;
    List<CreditYearConfig> credits;
    One<EncyclopediaConfig> encyclopediaConfig;
    One<NotificationConfig> notifConfig;
    One<LocalNotifTimeConfig> localNotifTimeConfig;
    List<AnalyticsFilterConfig> analyticsFilterConfigs;

    // --- goals
    List<RailConfig> rails;
    List<AchievementConfig> achievements;
    Map<TagEnum, QuestConfig> quests, timedQuests;
    One<AdvancementRewardsConfig> advancementRewards;

    // --- museum and university
    Map<int32_t, ArtifactModifierConfig> artifactModifierConfigs;
    Map<ArtifactQuality, ArtifactUpgradingConfig> artifactUpgradingConfig;
    One<ArtifactLevelingConfig> artifactLevelingConfig;
    std::shared_ptr<MuseumExhibitionsConfig> museumExhibitionsConfig;  // the server may switch exhibitions off
    One<ArtifactCraftingConfig> artifactCraftingConfig;
    List<ArtifactDailyCurrencyConfig> artifactDailyCurrencyConfigs;
    One<ArtifactDisplayConfig> artifactDisplayConfig;
    SmallerDictionary<int32_t, List<MasterySkillGrowthConfig>> masterySkillGrowths;
    SmallerDictionary<int32_t, List<MasterySkillCostConfig>> masterySkillCosts;
    Map<int32_t, MasterConfig> masters;
    Map<int32_t, MasterySkillConfig> masterySkills;  // by the university, with its skill trees

    // --- alliances, leagues, wars
    std::vector<std::shared_ptr<LeagueConfig>> leagues;  // the server gives the divisions' ratings
    One<AlliancePerksConfig> alliancePerksConfig;
    One<AllianceLevelsConfig> allianceLevelsConfig;
    One<AllianceLawDataConfig> allianceLawDataConfig;
    One<DailyAllianceConfig> dailyAlliance;
    One<RecruitFriendConfig> recruitFriendConfig;
    One<WorldWarConfig> worldWarConfig;
    One<WorldWarChestLootConfig> worldWarChestLootConfig;

    // --- events and offers
    std::vector<std::shared_ptr<ConfigEventConfig>> configEventConfigs;  // each finds its targets in the player's city
    List<SpecialDealConfig> specialDeals;
    Map<int32_t, ConditionalTemplateConfig> conditionalTemplates;
    List<SaleCondition> saleConditions;
    One<VipBonusConfig> vipBonusConfig;
    // Set by the sync with the server.
    std::shared_ptr<EventConfig> eventConfig;
    std::shared_ptr<SupplyDropEventConfig> supplyDropEventConfig;
    Map<std::string, TreasurePassEventConfig> treasurePassEventConfigs;
    using Offers = SmallerDictionary<std::string, std::shared_ptr<PromoConfig>>;  // by hash; they change as they run
    Offers promoConfigs, saleConfigs, conditionalSaleConfigs;
    std::shared_ptr<PromoConfig> treasurePassPromoConfig, supplyDropEventPromoConfig, ageUpDealConfig;
    std::shared_ptr<TravelingMerchantConfig> travelingMerchantConfig;  // counts the trades
    One<CrownSaleInfoConfig> crownSaleInfoConfig;
    List<VideoRewardConfig> videoRewardConfigs;

    static const List<BoostEffectConfig> EmptyEffectList;  // of boosts that name no effects

    GameConfig();
    ~GameConfig();
    GameConfig(const GameConfig&) = delete;
    GameConfig& operator=(const GameConfig&) = delete;

    // Reads everything from the document, except for the global settings, which must have been applied already, and
    // makes the result the configuration in use. Throws if something is invalid.
    static void Initialize(const std::shared_ptr<GameConfig>& gc, const BXmlDocument& document);
    // The cheapest package of crowns, with which the market compares all others.
    static void InitializeBaseCrownPackageVals(const GameConfig& gc);
    // The rating at which each division of the leagues begins and ends.
    static void PopulateLeagueRatings(GameConfig& gc, const JsonValue& leagueRatingData);

    void ClearOffers();  // promotions and sales
};

}  // namespace game
