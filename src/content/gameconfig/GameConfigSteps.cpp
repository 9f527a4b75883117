/*
 * Turns the sections of a binary document into the fields of a GameConfig, driven by a table of
 * steps. RunSteps puts the half-filled configuration in use, runs steps until its time is up and
 * then puts the former one back. Readers take their nodes through Node, Every or Troops, and
 * StoreConfig brings what they return into the form that the field has. One more step after the
 * table works out the base crown package, and then the new configuration stays in use. m_nextStep
 * carries the progress from one call to the next.
 */
#include <string_view>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/loading/LoadingTipConfig.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopTrayConfig.h"
#include "battle/campaign/BattleLevelConfigs.h"
#include "battle/campaign/CampaignConfig.h"
#include "battle/combat/ProjectileConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "config/bxml/BXmlDocument.h"
#include "config/bxml/BXmlUtil.h"
#include "config/bxml/DeferredConfigDictionary.h"
#include "config/bxml/UtilBXml.h"
#include "content/bundles/BundleConfig.h"
#include "content/bundles/LegacyBundleCache.h"
#include "content/bundles/UIAssetMgr.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "content/gameconfig/GameConfigLoad.h"
#include "content/texts/LocStringConfig.h"
#include "core/log/Errors.h"
#include "engine/Stopwatch.h"
#include "liveops/expeditions/ExpeditionConfig.h"
#include "liveops/offers/AdvancementRewardsConfig.h"
#include "liveops/offers/ConditionalTemplateConfig.h"
#include "liveops/offers/ConfigEventConfig.h"
#include "liveops/offers/SaleCondition.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/quests/AchievementConfig.h"
#include "liveops/quests/QuestConfig.h"
#include "liveops/rails/RailConfig.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/nations/NationConfig.h"
#include "presentation/audio/AudioConfig.h"
#include "presentation/effects/ParticleConfig.h"
#include "presentation/sprites/ArtConfig.h"
#include "presentation/sprites/ImageConfig.h"
#include "progression/advisor/AdvisorConfig.h"
#include "progression/collections/CoalitionConfig.h"
#include "progression/collections/CollectibleConfig.h"
#include "progression/collections/TradeGoodDropConfig.h"
#include "progression/library/LibraryConfig.h"
#include "progression/library/TechConfig.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/MuseumExhibitionsConfig.h"
#include "progression/university/MasterConfig.h"
#include "progression/university/MasteryLevels.h"
#include "progression/wonders/PeaceTreatyConfig.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/AnalyticsCall.h"
#include "services/devtools/CombatTestConfig.h"
#include "services/settings/CreditConfig.h"
#include "services/settings/NotificationConfig.h"
#include "social/alliance/AllianceLevelsConfig.h"
#include "social/alliance/DailyAllianceConfig.h"
#include "social/laws/AllianceLawConfig.h"
#include "social/leagues/LeagueConfig.h"
#include "social/leagues/RecruitFriendConfig.h"
#include "social/war/WorldWarConfig.h"
#include "ui/info/EncyclopediaConfig.h"
#include "ui/toolkit/UIImageConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/items/ConsumableConfig.h"
#include "world/land/ExpansionsConfig.h"
#include "world/market/MarketItemConfig.h"

// The steps that fill a GameConfig, in order: a later step may use the results of an earlier one.
//
// READ(field, reader): the reader gets in.Node("a/b"), the first node there, or in.Every("a/b"), all that have that
// place. A section that the document lacks gives it nothing to read. A reader may return a list of plain values too.
namespace game {
namespace {

// One entry of the table. The label ends up in the error message if the step fails; READ takes it
// from the field's name. The readers capture nothing, so a plain function pointer holds them and
// the table can be constexpr.
struct ConfigStep {
    std::string_view label;
    void (*read)(GameConfig& gc, GameConfigLoad& in);
};

// Takes values that already have the field's form or convert to it, such as dictionaries, lists of
// tags or a ready shared pointer. The two overloads below are more specialized and win whenever
// their types can be deduced.
template <class Field, class Value>
void StoreConfig(Field& field, Value value) {
    field = std::move(value);
}
// Chosen when a reader returns plain values for a list of shared pointers: each value moves into
// an object of its own, in the same order. It appends and doesn't clear the field first, so the
// GameConfig to be filled has to start out empty.
template <class T>
void StoreConfig(std::vector<std::shared_ptr<const T>>& field, std::vector<T> values) {
    for (T& value : values) field.push_back(std::make_shared<const T>(std::move(value)));
}

// Chosen when a reader returns the bare object for a shared pointer field. If the reader returns a
// shared pointer itself, as for audio, T can't be deduced the same way from both arguments, and
// the first template assigns the pointer instead.
template <class T>
void StoreConfig(std::shared_ptr<const T>& field, T value) {
    field = std::make_shared<const T>(std::move(value));
}

// Adds the nation of players who haven't chosen one.
std::vector<NationConfig> WithDefaultNation(std::vector<NationConfig> nations) {
    // It has to be added at the end, because the last nation counts as the default one. With two
    // nations in the document it gets index 2; with none it is the whole list.
    nations.emplace_back().id = TagEnum::DEFAULT;
    return nations;
}

// Both values go into other classes and not into the GameConfig, so they apply as soon as this
// step has run, while the lists wait for the end of the load.
void ReadAnalytics(const BXmlNode& node) {
    OmniataCall::SigningConstant = Util::BXmlString(node, "signingConstant", "");
    AdjustHandler::LoadTokens(node.FindChild("attribution"));
}

// clang-format off
#define READ(field, reader) {#field, [](GameConfig& gc, GameConfigLoad& in) { StoreConfig(gc.field, reader); }}

// Move an entry only after checking what its reader uses. The wonders come from gc.marketItems,
// and the combat tactics, troop tactics and general abilities from gc.spells, so those lists must
// be read before them. The reader of the masters gets all of gc and not just its nodes; it stands
// after the growths and costs of the mastery skills. The steps for coalitionConfig and
// victoryStarBonusConfig read nothing from the document: they only create the objects, so that the
// pointers aren't null.
constexpr ConfigStep CONFIG_STEPS[] = {
    READ(images, ImageConfig::GetManyByXml(in.Every("images/image"))),
    READ(campaignLevels, CampaignLevelConfig::GetManyByXml(in.Every("campaigns/campaignLevels/campaignLevel"))),
    READ(campaigns, CampaignConfig::GetManyByXml(in.Every("campaigns/campaign"))),
    READ(audio, std::make_shared<const AudioConfig>(AudioConfig::GetByXml(in.Node("Audio")))),
    READ(rails, RailConfig::GetManyByXml(in.Every("rails/rail"))),
    READ(expansions, ExpansionsConfig::GetByXml(in.Node("expansions"))),
    READ(uiImages, UIImageConfig::GetManyByXml(in.Every("uiimages/image"))),
    READ(miscMessages, LocStringConfig::GetManyMiscByXml(in.Every("miscMessages/message"))),
    READ(flavorTexts, LocStringConfig::GetManyFlavorByXml(in.Every("flavorText/text"))),
    READ(credits, CreditYearConfig::GetManyByXml(in.Every("credits/year"))),
    READ(collectibles, ReadConfigs<CollectibleConfig>(in.Every("collectibles/collectible"))),
    READ(tradeGoodDrops, ReadConfigs<TradeGoodDropConfig>(in.Every("collectibles/tradeGoodDropTable/config"))),
    READ(peaceTreaties, PeaceTreatyConfig::GetManyByXml(in.Every("peaceTreaties/peaceTreaty"))),
    READ(specialDeals, SpecialDealConfig::GetManyByXml(in.Every("specialDeals/specialDeal"))),
    READ(nations, WithDefaultNation(NationConfig::GetManyByXml(in.Every("nations/nation")))),
    READ(projectiles, ProjectileConfig::GetManyByXml(in.Every("projectiles/projectile"))),
    READ(tagDescriptions, LocStringConfig::GetManyTagDescriptionsByXml(in.Every("tagDescriptions/tagDescription"))),
    READ(particles, ParticleConfig::GetManyByXml(in.Every("particleEffects/effect"))),
    READ(quests, QuestConfig::GetManyByXml(in.Every("quests/quest"))),
    READ(timedQuests, QuestConfig::GetManyByXml(in.Every("timedQuests/quest"))),
    READ(marketItems, MarketItemConfig::GetManyByXml(in.Every("market/marketItem"))),
    READ(troops, TroopConfig::GetManyByXml(in.Troops())),
    READ(troopAges, TroopConfig::GetTroopAges(in.Troops())),
    READ(troopMaxLevels, TroopConfig::GetTroopMaxLevels(in.Troops())),
    READ(loadingTips, LoadingTipConfig::GetManyByXml(in.Node("tips"))),
    READ(achievements, AchievementConfig::GetManyByXml(in.Every("achievements/achievement"))),
    READ(techs, TechConfig::GetManyByXml(in.Every("techs/tech"))),
    READ(leagues, LeagueConfig::GetManyByXml(in.Every("leagues/league"))),
    READ(masterySkillGrowths, MasterySkillGrowthConfig::GetManyManyByXml(in.Every("university/growths/tier"))),
    READ(masterySkillCosts, MasterySkillCostConfig::GetManyManyByXml(in.Every("university/costs/tier"))),
    READ(masters, MasterConfig::GetManyByXml(in.Every("university/masters/master"), gc)),
    READ(expeditions, ExpeditionConfig::GetManyByXml(in.Every("expeditions/missions/mission"))),
    READ(wonders, MarketItemConfig::GetWonders(gc.marketItems)),
    READ(spells, SpellConfig::GetManyByXml(in.Every("spells/spell"))),
    READ(combatTactics, SpellConfig::GetCombatTactics(gc.spells)),
    READ(troopTactics, SpellConfig::GetTroopTactics(gc.spells)),
    READ(generalAbilities, SpellConfig::GetGeneralAbilities(gc.spells)),
    READ(entities, EntityConfig::GetManyByXml(in.Every("entities/entity"))),
    READ(randomLevelBuilder, RandomLevelBuilderConfig(in.Node(""))),
    READ(analyticsFilterConfigs, AnalyticsFilterConfig::GetManyByXml(in.Every("analytics/filter"))),
    {"combat tests", [](GameConfig&, GameConfigLoad& in) {
         // These sections go to CombatTestConfig and fill no field of gc, so the step is written
         // out with a label of its own instead of using READ.
         CombatTestConfig::Load(in.Node("combattest"), in.Node("combattestarmyconfig"));
     }},
    {"analytics", [](GameConfig&, GameConfigLoad& in) { ReadAnalytics(in.Node("analytics")); }},
    READ(artifactModifierConfigs, ArtifactModifierConfig::GetManyByXml(in.Every("artifactModifiers/modifier"))),
    READ(artifactUpgradingConfig, ArtifactUpgradingConfig::GetManyByXml(in.Every("artifactUpgrading/qualities/quality"))),
    READ(artifactLevelingConfig, ArtifactLevelingConfig::GetByXml(in.Node("artifactLeveling"))),
    READ(museumExhibitionsConfig, std::make_shared<MuseumExhibitionsConfig>(MuseumExhibitionsConfig::GetByXml(in.Node("museumExhibitions")))),
    READ(artifactCraftingConfig, ArtifactCraftingConfig::GetByXml(in.Node("artifactCrafting"))),
    READ(artifactDailyCurrencyConfigs, ArtifactDailyCurrencyConfig::GetManyByXml(in.Every("artifactDailyCurrency/daily"))),
    READ(artifactDisplayConfig, ArtifactDisplayConfig::GetByXml(in.Node("artifactDisplayConfig"))),
    READ(worldWarChestLootConfig, WorldWarChestLootConfig::GetByXml(in.Node("worldWarChestLoot"))),
    READ(worldWarConfig, WorldWarConfig::GetByXml(in.Node("worldWar"))),
    READ(uiBundles, UIAssetConfig::GetManyByXml(in.Every("uibundles/asset"))),
    READ(bundles, BundleConfig::GetManyByXml(in.Every("bundles/group"))),
    READ(legacyBundles, LegacyBundleConfig::GetManyByXml(in.Every("legacyBundles/bundle"))),
    READ(coalitionConfig, CoalitionConfig()),
    READ(victoryStarBonusConfig, std::make_shared<VictoryStarBonusConfig>()),
    READ(libraryConfig, LibraryConfig::GetByXml(in.Node("library"))),
    READ(advisorConfigs, AdvisorConfig::GetManyByXml(in.Node("advisor"))),
    READ(advisorConfigsExplicit, AdvisorConfig::GetManyByXmlExplicit(in.Node("advisor"))),
    READ(advisorOffMarketItems, AdvisorConfig::GetManyByXMLOffMarket(in.Node("advisor"))),
    READ(notifConfig, NotificationConfig::GetByXml(in.Node("notificationCategories"))),
    READ(alliancePerksConfig, AlliancePerksConfig::GetByXml(in.Node("alliancePerks"))),
    READ(allianceLevelsConfig, AllianceLevelsConfig::GetByXml(in.Node("allianceLevels"))),
    READ(allianceLawDataConfig, AllianceLawDataConfig::GetByXml(in.Node("allianceLaws"), in.Node("allianceLawConstants"),
                                                                in.Node("allianceLawLayout"))),
    READ(configEventConfigs, ConfigEventConfig::GetManyByXml(in.Node("configEvents"))),
    READ(consumables, ReadConfigs<ConsumableConfig>(in.Every("consumables/consumable"))),
    READ(encyclopediaConfig, EncyclopediaConfig(in.Node("encyclopedia"))),
    READ(conditionalTemplates, ConditionalTemplateConfig::GetManyByXml(in.Every("conditionalTemplates/template"))),
    READ(saleConditions, SaleCondition::GetManyByXml(in.Every("saleConditions/condition"))),
    READ(artConfigs, ArtConfig::GetManyByXml(in.Node("artConfigs"))),
    READ(advancementRewards, AdvancementRewardsConfig::MakeConfig(in.Every("advancementRewards/activation"))),
    READ(vipBonusConfig, VipBonusConfig::MakeConfig(in.Node("vipBonus"))),
    READ(dailyAlliance, DailyAllianceConfig::MakeConfig(in.Node("dailyAlliance"))),
    READ(recruitFriendConfig, RecruitFriendConfig(in.Node("recruitFriend"))),
    READ(troopTray, std::make_shared<TroopTrayConfig>(TroopTrayConfig::GetByXml(in.Node("troopTrayGroupOrder")))),
    READ(localNotifTimeConfig, LocalNotifTimeConfig::GetByXml(in.Node("localNotifs"))),
};
// clang-format on
#undef READ

// The nodes at a path but for its last name.
BXmlNode FindConfigParent(BXmlNode node, std::string_view& path) {
    // Goes down one node for each name before a slash and cuts that name off the caller's path.
    // For "university/growths/tier" it goes from the root to university and on to growths, and
    // leaves "tier" in path. A path without a slash, or an empty one, returns the node it was
    // given and stays as it is.
    for (size_t slash = path.find('/'); slash != path.npos; slash = path.find('/')) {
        node = node.FindChild(path.substr(0, slash));
        path.remove_prefix(slash + 1);
    }
    return node;
}

}  // namespace

// Nothing is read yet. The configuration passed in is only filled here, and it comes into use
// while RunSteps is running, so the caller can create the load at any time without changing the
// game.
GameConfigLoad::GameConfigLoad(std::shared_ptr<GameConfig> gc, const BXmlDocument& document)
    : m_gameConfig(std::move(gc)), m_root(document.Root()) {}

BXmlNode GameConfigLoad::Node(std::string_view path) const {
    // This shortens path to its last name, so it has to come before path is used below.
    const BXmlNode parent = FindConfigParent(m_root, path);
    // An empty path means the root itself, which is what the step for randomLevelBuilder asks for
    // with Node("").
    return path.empty() ? parent : parent.FindChild(path);
}

BXmlNodeIterator GameConfigLoad::Every(std::string_view path) const {
    // Only the last name may stand for several nodes. For "quests/quest" this finds one quests
    // node, and the iterator then goes through the quest nodes in it.
    const BXmlNode parent = FindConfigParent(m_root, path);
    return parent.FindChildren(path);
}

const BXmlNodeIterator& GameConfigLoad::Troops() {
    // Three steps ask for the troops, one each for the entries, the ages and the highest levels.
    // The copy is made for the first of them and kept, so that the others needn't clone the
    // subtree again.
    if (m_troops.IsNull()) m_troops = BXmlUtil::CloneSubtree(Every("troops/troop"));
    return m_troops;
}

bool GameConfigLoad::IsDone() const {
    // Greater and not equal, because one step follows the table. With a table of 3 steps,
    // m_nextStep is 0 to 2 for the lists and 3 for the crown package, and only 4 means done.
    return m_nextStep > std::size(CONFIG_STEPS);
}

void GameConfigLoad::RunNextStep() {
    // This can't be done right after marketItems is read: the search also looks up the entity of
    // each crown package, and the entities come much later in the table. Its errors get no label,
    // unlike those of the steps in the table.
    if (m_nextStep == std::size(CONFIG_STEPS)) {
        GameConfig::InitializeBaseCrownPackageVals(*m_gameConfig);
    } else {
        const ConfigStep& step = CONFIG_STEPS[m_nextStep];
        // Puts the label in front of the reader's own message, so that a failure in the quests
        // starts with "The configuration's quests: ". What isn't a std::exception passes through
        // unchanged.
        try {
            step.read(*m_gameConfig, *this);
        } catch (const std::exception& error) {
            throw ArgumentError("The configuration's " + std::string(step.label) + ": " + error.what());
        }
    }
    // Not reached if the step throws, so m_nextStep still points at the step that failed, and
    // another call would start with it again.
    ++m_nextStep;
}

// Can be called once per frame until IsDone. It swaps the configuration that the whole game sees,
// so other code must not read Main's configuration at the same time from another thread.
void GameConfigLoad::RunSteps(double milliseconds) {
    // Readers look into the configuration in use for what earlier steps have read. Between two calls the game goes on
    // with the whole old one.
    struct InUse {
        // A reference to Main's own pointer, so assigning to it changes what the game uses. It is
        // declared before old because members are initialized in that order, and old is set by an
        // exchange through it.
        std::shared_ptr<GameConfig>& current = Main::Context().gameConfig;
        std::shared_ptr<GameConfig> old;
        explicit InUse(std::shared_ptr<GameConfig> gc) : old(std::exchange(current, std::move(gc))) {}
        // Also runs when a step throws, which is how the former configuration gets back into use
        // after an error.
        ~InUse() { current = std::move(old); }
    } inUse(m_gameConfig);
    // The time is checked before a step and not within it, so a call can overrun by the length of
    // its last step, and a limit of 0 runs none. Ticks are divided by 1e6 to get milliseconds:
    // 4,000,000 ticks count as 4.
    engine::Stopwatch watch;
    watch.Start();
    while (!IsDone() && static_cast<double>(watch.ElapsedTicks()) / 1e6 < milliseconds) RunNextStep();
    // Time is up with steps left: inUse puts the former configuration back, and m_gameConfig keeps
    // what has been read so far.
    if (!IsDone()) return;
    // The destructor of inUse makes old the current one again, so putting the new configuration
    // there lets it stay. The former one is released here, unless someone else still holds it.
    inUse.old = m_gameConfig;
    ConfigMgr::StaticInit();  // it caches values of the configuration in use
}

void GameConfig::Initialize(const std::shared_ptr<GameConfig>& gc, const BXmlDocument& document) {
    // Does the whole load before it returns. The limit of 1e9 milliseconds is more than eleven
    // days, so in practice a single call runs all the steps. An invalid list ends it with the
    // exception from RunNextStep.
    GameConfigLoad load(gc, document);
    while (!load.IsDone()) load.RunSteps(1e9);
}

}  // namespace game
