/*
 * Reads the museum's part of the game configuration from XML nodes into plain structures and
 * answers questions about them, such as costs, names and the offer of the day. Loading runs from
 * GetByXml and GetManyByXml through the helpers at the top, which turn names into enum values by
 * table and gather entries under a key. A name that ReadMuseumName can't find stops the loading
 * with an ArgumentError. Several lookups answer a gap with 0, null or NULL_TAG, but those that use
 * at() throw.
 */
#include "progression/museum/ArtifactConfigs.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "core/log/Errors.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"

namespace game {
namespace {

template <class E>
using EnumNames = std::pair<std::string_view, E>;

// The rows must stand in the order of the enum's values, because ToName uses a category as an
// index here. A new category has to be inserted at its own place, not just at the end.
constexpr EnumNames<ArtifactCategory> CATEGORY_NAMES[] = {{"WEAPON", ArtifactCategory::WEAPON},
                                                          {"ARMOR", ArtifactCategory::ARMOR},
                                                          {"JEWELRY", ArtifactCategory::JEWELRY},
                                                          {"PAINTING", ArtifactCategory::PAINTING},
                                                          {"LEGENDARY", ArtifactCategory::LEGENDARY},
                                                          {"POTTERY", ArtifactCategory::POTTERY},
                                                          {"STATUE", ArtifactCategory::STATUE},
                                                          {"TOOL", ArtifactCategory::TOOL},
                                                          {"BOOK", ArtifactCategory::BOOK},
                                                          {"INSTRUMENT", ArtifactCategory::INSTRUMENT},
                                                          {"EQUIPMENT", ArtifactCategory::EQUIPMENT},
                                                          {"ALL", ArtifactCategory::ALL},
                                                          {"WONDER_HERMITAGE", ArtifactCategory::WONDER_HERMITAGE},
                                                          {"ALL_MULTI", ArtifactCategory::ALL_MULTI},
                                                          {"FRAGMENT", ArtifactCategory::FRAGMENT},
                                                          {"MAX_VALUE", ArtifactCategory::MAX_VALUE}};
constexpr EnumNames<ArtifactQuality> QUALITY_NAMES[] = {{"TATTERED", ArtifactQuality::TATTERED},
                                                        {"STANDARD", ArtifactQuality::STANDARD},
                                                        {"REMARKABLE", ArtifactQuality::REMARKABLE},
                                                        {"EXCEPTIONAL", ArtifactQuality::EXCEPTIONAL},
                                                        {"IMMACULATE", ArtifactQuality::IMMACULATE},
                                                        {"PRISTINE", ArtifactQuality::PRISTINE},
                                                        {"ALL", ArtifactQuality::ALL},
                                                        {"MAX_VALUE", ArtifactQuality::MAX_VALUE}};
constexpr EnumNames<ArtifactRegion> REGION_NAMES[] = {{"MEDITERRANEAN", ArtifactRegion::MEDITERRANEAN},
                                                      {"ASIA", ArtifactRegion::ASIA},
                                                      {"AMERICAS", ArtifactRegion::AMERICAS},
                                                      {"EUROPEAN", ArtifactRegion::EUROPEAN},
                                                      {"AFRICAN", ArtifactRegion::AFRICAN},
                                                      {"ALL", ArtifactRegion::ALL}};
constexpr EnumNames<MuseumWing> WING_NAMES[] = {
    {"ALL", MuseumWing::ALL}, {"PEACE", MuseumWing::PEACE}, {"WAR", MuseumWing::WAR}};
constexpr EnumNames<ArtifactModifierConfig::MathType> MATH_TYPE_NAMES[] = {
    {"flat_add", ArtifactModifierConfig::MathType::flat_add},
    {"flat_subtract", ArtifactModifierConfig::MathType::flat_subtract},
    {"percent_add", ArtifactModifierConfig::MathType::percent_add},
    {"percent_subtract", ArtifactModifierConfig::MathType::percent_subtract}};

// This overload has to stand above ReadMuseumName. The lookup by argument type doesn't search an
// unnamed namespace, so the template finds it only because it is already declared at that point.
// The overloads for the other enums are in the namespace game itself and don't depend on this.
bool FromText(std::string_view name, ArtifactModifierConfig::MathType& type) {
    return RVGUtil::FindEnumName(MATH_TYPE_NAMES, name, type);
}

// The text must match a name in the table that belongs to E. An empty one matches none and throws
// like a misspelt one, so where the attribute is optional the caller tests for that first, as
// ArtifactModifierConfig does.
template <class E>
E ReadMuseumName(const BXmlNode& node, std::string_view attribute) {
    E value{};
    const std::string_view text = node.FindAttributeValue(attribute);
    if (FromText(text, value)) return value;
    throw ArgumentError("\"" + std::string(text) + "\" is no value of \"" + std::string(attribute) + "\" in <" +
                        std::string(node.Name()) + ">");
}

// Adding a second one with the same key fails.
template <class K, class T>
SmallerDictionary<K, std::shared_ptr<const T>> ByKey(const BXmlNodeIterator& nodes, K T::*key) {
    // The member pointer says which field is the key, so one loop serves modifiers by modifierId
    // and upgrades by quality. The key is read from the finished object, so T::GetByXml must have
    // filled it.
    SmallerDictionary<K, std::shared_ptr<const T>> all;
    for (const BXmlNode& node : nodes) {
        auto one = std::make_shared<const T>(T::GetByXml(node));
        all.Add((*one).*key, one);
    }
    return all;
}

template <class E>
SmallerDictionary<E, LocID> ReadMuseumLabels(const BXmlNode& list, std::string_view name) {
    SmallerDictionary<E, LocID> labels;
    for (const BXmlNode& node : list.FindChildren(name))
        labels.Add(ReadMuseumName<E>(node, "enum"), Util::BXmlLocID(node, "displayName", "displayNameID", true));
    return labels;
}

}  // namespace

bool FromText(std::string_view name, ArtifactCategory& category) {
    return RVGUtil::FindEnumName(CATEGORY_NAMES, name, category);
}
bool FromText(std::string_view name, ArtifactQuality& quality) {
    return RVGUtil::FindEnumName(QUALITY_NAMES, name, quality);
}
bool FromText(std::string_view name, ArtifactRegion& region) {
    return RVGUtil::FindEnumName(REGION_NAMES, name, region);
}
bool FromText(std::string_view name, MuseumWing& wing) {
    return RVGUtil::FindEnumName(WING_NAMES, name, wing);
}

// A category beyond the table gives an empty text. The cast to size_t would turn a negative value
// into a huge one, so one comparison covers both ends.
std::string_view ToName(ArtifactCategory category) {
    const auto index = static_cast<size_t>(category);
    return index < std::size(CATEGORY_NAMES) ? CATEGORY_NAMES[index].first : std::string_view();
}

// --- modifiers

ArtifactModifierConfig ArtifactModifierConfig::GetByXml(const BXmlNode& node) {
    // A modifier without a mathType counts as percent_add, but one with an unknown mathType
    // throws. C++ requires the fields to be named in the order of their declaration.
    return {.tag = Util::BXmlTagEnumNoEdit(node, "tag"),
            .modifierId = Util::BXmlInt(node, "modifierId", 0),
            .mathType = node.FindAttributeValue("mathType").empty() ? MathType::percent_add
                                                                    : ReadMuseumName<MathType>(node, "mathType"),
            .baseAmount = Util::BXmlFloat(node, "baseAmount", 0),
            .growthRate = Util::BXmlFloat(node, "growthRate", 0),
            .spriteName = Util::BXmlString(node, "spriteName", ""),
            .displayName = Util::BXmlString(node, "displayName", ""),
            .displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true)};
}

// An artifact's packed form names a modifier by this id alone, in 16 bits. An id above 65535 would
// be cut when packed and come back as a different one.
SmallerDictionary<int32_t, std::shared_ptr<const ArtifactModifierConfig>> ArtifactModifierConfig::GetManyByXml(
    const BXmlNodeIterator& nodes) {
    return ByKey(nodes, &ArtifactModifierConfig::modifierId);
}

// The comparison relies on the order in which MathType declares its values: the percent kinds have
// to come after the flat ones, with percent_add first. A flat kind gets no suffix.
std::string ArtifactModifierConfig::GetSuffix() const {
    return mathType >= MathType::percent_add ? NumericFormatter::PercentSign() : "";
}

std::string ArtifactModifierConfig::GetDisplayName() const {
    return LocMgr::Get(displayNameID);
}

// --- levels

ArtifactLevelingConfig ArtifactLevelingConfig::GetByXml(const BXmlNode& node) {
    constexpr int32_t MOST_LEVELS = 64;  // that a packed artifact can hold
    ArtifactLevelingConfig config;
    config.maxLevel = Util::BXmlInt(node, "maxLevel", 0);
    for (const BXmlNode& entry : node.FindChildren("config")) {
        const int32_t level = Util::BXmlInt(entry, "level", 0);
        // A packed level has six bits, so 0 to 63 fit. Level 64 would be cut to 0 by GetSaveData,
        // which is why it is refused here, while loading.
        if (level < 0 || level >= MOST_LEVELS)
            throw ArgumentError("An artifact can't have the level " + std::to_string(level));
        const auto index = static_cast<size_t>(level);
        // The list grows as needed, so entries may come in any order, and a level without an entry
        // costs 0. After level 2 and then level 0, the list has three places and the middle one
        // holds 0. A second entry for the same level replaces the first.
        const auto set = [&](std::vector<int32_t>& list, std::string_view attribute) {
            if (list.size() <= index) list.resize(index + 1);
            list[index] = Util::BXmlInt(entry, attribute, 0);
        };
        // All lists have the same length.
        set(config.m_levels, "xp");
        set(config.levelCostAmounts[FOOD], "food");
        set(config.levelCostAmounts[GOLD], "gold");
        set(config.levelCostAmounts[OIL], "oil");
    }
    const BXmlNode renown = node.FindChild("renownConfig"), levelMod = renown.FindChild("levelMod");
    config.levelMod = Util::BXmlFloat(levelMod, "amount", 0);
    config.levelWorthMod = Util::BXmlFloat(levelMod, "worthAmount", 0);
    for (const BXmlNode& mod : renown.FindChild("qualityMod").FindChildren("mod")) {
        const auto quality = static_cast<size_t>(ReadMuseumName<ArtifactQuality>(mod, "quality"));
        config.qualityMods.at(quality) = Util::BXmlFloat(mod, "amount", 0);
        config.qualityWorthMods.at(quality) = Util::BXmlFloat(mod, "worthAmount", 0);
    }
    // Each resource has its own four numbers, and LegendaryBreakdownPayout goes through this list
    // to build its result. The braces fill LegendaryConfigSell by position, so the values must
    // keep the order of its declaration.
    for (const BXmlNode& payout : node.FindChild("legendarySellConfig").FindChildren("payout")) {
        config.legendarySellConfig.Add(
            Util::BXmlTagEnumNoEdit(payout, "type"),
            LegendaryConfigSell{Util::BXmlDouble(payout, "levelMod", 0), Util::BXmlDouble(payout, "qualityMod", 0),
                                Util::BXmlDouble(payout, "legendaryBonus", 0), Util::BXmlDouble(payout, "tierMod", 0)});
    }
    const BXmlNode resources = node.FindChild("resourceLevelConfig");
    for (const BXmlNode& entry : resources.FindChild("categoryResource").FindChildren("category"))
        config.levelCostTypes.at(static_cast<size_t>(ReadMuseumName<ArtifactCategory>(entry, "type"))) =
            Util::BXmlTagEnumNoEdit(entry, "resource");
    // Legendary artifacts share one category, which can't tell their resources apart, so theirs
    // are stored by locId.
    for (const BXmlNode& entry : resources.FindChild("legendaryResource").FindChildren("artifact"))
        config.legendaryLevelCostTypes.Add(Util::BXmlInt(entry, "locId", 0),
                                           Util::BXmlTagEnumNoEdit(entry, "resource"));
    return config;
}

// The cost of reaching the next level stands at that level's index, so -1 asks for the first
// entry. With amounts 0, 10 and 25, level 1 gives 25, and level 2, the last, gives 0. The lower
// bound keeps a negative index from being cast to a huge unsigned one.
int32_t ArtifactLevelingConfig::GetNextLevelResourceCost(int32_t level) const {
    return level >= -1 && level + 1 < std::ssize(m_levels) ? m_levels[static_cast<size_t>(level + 1)] : 0;
}

// This reads the amount at the level itself, not at the next one as GetNextLevelResourceCost does.
// COST_TYPES marks a resource that is none of the three, and it is tested first so that it is
// never used as an index. Levels outside the list cost 0.
int32_t ArtifactLevelingConfig::GetLevelCostAmount(TagEnum resource, int32_t level) const {
    const size_t type = resource == TagEnum::FOOD   ? FOOD
                        : resource == TagEnum::GOLD ? GOLD
                        : resource == TagEnum::OIL  ? OIL
                                                    : COST_TYPES;
    if (type == COST_TYPES || level < 0 || level >= std::ssize(levelCostAmounts[type])) return 0;
    return levelCostAmounts[type][static_cast<size_t>(level)];
}

TagEnum ArtifactLevelingConfig::GetLevelCostType(ArtifactCategory category) const {
    return levelCostTypes.at(static_cast<size_t>(category));
}

TagEnum ArtifactLevelingConfig::GetLegendaryLevelCostType(int32_t locId) const {
    const TagEnum* type = legendaryLevelCostTypes.Find(locId);
    return type ? *type : TagEnum::NULL_TAG;
}

// --- qualities

ArtifactUpgradingConfig ArtifactUpgradingConfig::GetByXml(const BXmlNode& node) {
    // The quality comes from currentState and becomes the key in GetManyByXml, so there can be
    // just one entry for each quality.
    return {.quality = ReadMuseumName<ArtifactQuality>(node, "currentState"),
            .shardCost = Util::BXmlInt(node, "shardCost", 0),
            .rareType = Util::BXmlTagEnumNoEdit(node, "rareType1"),
            .rareType2 = Util::BXmlTagEnumNoEdit(node, "rareType2"),
            .rareCost = Util::BXmlInt(node, "rareCost1", 0),
            .rareCost2 = Util::BXmlInt(node, "rareCost2", 0),
            .timeSeconds = Util::BXmlDouble(node, "timeSeconds", 0)};
}

SmallerDictionary<ArtifactQuality, std::shared_ptr<const ArtifactUpgradingConfig>>
ArtifactUpgradingConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ByKey(nodes, &ArtifactUpgradingConfig::quality);
}

// --- names and pictures

ArtifactDisplay ArtifactDisplay::GetByXml(const BXmlNode& node) {
    // The category stays unset here, because it isn't read from the artifact's own node.
    // ArtifactDisplayConfig::GetByXml fills it in from the category node around the artifact.
    ArtifactDisplay display;
    display.locId = Util::BXmlInt(node, "locId", 0);
    display.displayName = Util::BXmlString(node, "displayName", "");
    display.displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    display.description = Util::BXmlString(node, "description", "");
    display.descriptionID = Util::BXmlLocID(node, "description", "descriptionID", true);
    display.spriteName = Util::BXmlString(node, "spriteName", "");
    display.atlas = Util::BXmlString(node, "atlas", "");
    display.cell = Util::BXmlInt(node, "cell", 0);
    display.mode = Util::BXmlInt(node, "mode", 0);
    return display;
}

std::string ArtifactDisplay::GetDisplayName() const {
    return LocMgr::Get(displayNameID);
}

std::string ArtifactDisplay::GetDescription() const {
    return LocMgr::Get(descriptionID);
}

ArtifactDisplayConfig ArtifactDisplayConfig::GetByXml(const BXmlNode& node) {
    ArtifactDisplayConfig config;
    const BXmlNode categories = node.FindChild("categories");
    config.categories = ReadMuseumLabels<ArtifactCategory>(categories, "category");
    for (const BXmlNode& category : categories.FindChildren("category"))
        config.categorySprites.Add(ReadMuseumName<ArtifactCategory>(category, "enum"),
                                   Util::BXmlString(category, "spriteName", ""));
    config.qualities = ReadMuseumLabels<ArtifactQuality>(node.FindChild("qualities"), "quality");
    config.regions = ReadMuseumLabels<ArtifactRegion>(node.FindChild("regions"), "region");
    for (const BXmlNode& category : node.FindChild("artifacts").FindChildren("category")) {
        // An artifact can stand in a region inside its category or directly in the category, so
        // the same steps run for each region and then for the category node. Which region it was
        // found in isn't recorded.
        const auto add = [&](const BXmlNode& list) {
            for (const BXmlNode& artifact : list.FindChildren("artifact")) {
                ArtifactDisplay display = ArtifactDisplay::GetByXml(artifact);
                display.category = Util::BXmlEnum(category, "enum", ArtifactCategory::MAX_VALUE);
                // All categories and regions share this one collection, so a locId must be unique
                // across all of them, not just within its region.
                config.artifacts.Add(display.locId, display);
            }
        };
        for (const BXmlNode& region : category.FindChildren("region")) add(region);
        add(category);
    }
    return config;
}

std::string ArtifactDisplayConfig::GetCategoryDisplayName(ArtifactCategory category) const {
    return LocMgr::Get(categories.At(category));
}
std::string ArtifactDisplayConfig::GetQualityDisplayName(ArtifactQuality quality) const {
    return LocMgr::Get(qualities.At(quality));
}
std::string ArtifactDisplayConfig::GetRegionDisplayName(ArtifactRegion region) const {
    return LocMgr::Get(regions.At(region));
}

// --- offers

std::vector<ArtifactDailyCurrencyConfig> ArtifactDailyCurrencyConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    std::vector<ArtifactDailyCurrencyConfig> offers;
    for (const BXmlNode& node : nodes)
        offers.push_back({.day = Util::BXmlInt(node, "day", 0),
                          .currency = Util::BXmlTagEnumNoEdit(node, "currency"),
                          .spriteName = Util::BXmlString(node, "spriteName", ""),
                          .amount = Util::BXmlInt(node, "amount", 0),
                          .cost = Util::BXmlInt(node, "cost", 0)});
    // GetCurrentDailyCurrency takes the place in the list as the day, so the order matters: days
    // 2, 0, 1 become 0, 1, 2. For place and day to match, there has to be one entry for each day
    // from 0 on.
    std::ranges::stable_sort(offers, {}, &ArtifactDailyCurrencyConfig::day);
    return offers;
}

std::shared_ptr<const ArtifactDailyCurrencyConfig> ArtifactDailyCurrencyConfig::GetCurrentDailyCurrency() {
    const auto& offers = Main::gameConfig().artifactDailyCurrencyConfigs;
    const int32_t day = Main::pm()->sm.GetDayOfWeekOnLogin();
    // Null means that there is no offer, for a negative day as well as for one past the end of the
    // list.
    return day >= 0 && day < std::ssize(offers) ? offers[static_cast<size_t>(day)] : nullptr;
}

// --- crafting

ArtifactCraftableCategory ArtifactCraftableCategory::GetByXml(const BXmlNode& node) {
    return {.category = ReadMuseumName<ArtifactCategory>(node, "enum"),
            .costKey = Util::BXmlTagEnumNoEdit(node, "costKey"),
            .cost = Util::BXmlInt(node, "cost", 0),
            .gemCost = Util::BXmlInt(node, "gemCost", 0),
            .rewardKey = Util::BXmlTagEnumNoEdit(node, "rewardKey"),
            .rewardAmount = Util::BXmlInt(node, "rewardAmount", 0),
            .spriteName = Util::BXmlString(node, "spriteName", "")};
}

// The discount is an amount, not a percentage, and the result never drops below 0: a cost of 100
// gives 70 with a discount of 30, and 0 with one of 120. At most one of the two tests holds. Other
// categories, and crafts whose discount is on cooldown, are charged without a discount.
int32_t ArtifactCraftableCategory::GetCostWithBonus() const {
    const PlayerModel& pm = *Main::pm();
    int32_t discount = 0;
    if (category == ArtifactCategory::ALL && !pm.IsArtifactSingleCraftDiscountOnCooldown())
        discount = pm.GetTotalStat(TagEnum::TECH_ARTIFACT_FIRST_SINGLE_CRAFT_COST);
    if (category == ArtifactCategory::ALL_MULTI && !pm.IsArtifactMultiCraftDiscountOnCooldown())
        discount = pm.GetTotalStat(TagEnum::TECH_ARTIFACT_FIRST_FIVE_CRAFT_COST);
    return std::max(cost - discount, 0);
}

ArtifactCraftingConfig ArtifactCraftingConfig::GetByXml(const BXmlNode& node) {
    const BXmlNode craft = node.FindChild("craftConfig"), box = node.FindChild("currencyBoxConfig");
    ArtifactCraftingConfig config{.inventoryUpgradeCost = Util::BXmlInt(craft, "inventoryUpgradeCost", 0),
                                  .inventoryUpgradeAmount = Util::BXmlInt(craft, "inventoryUpgradeAmount", 0),
                                  .craftMultipleAmount = Util::BXmlInt(craft, "craftMultipleAmount", 0),
                                  .newBadgeTimeMinutes = Util::BXmlInt(craft, "newBadgeTimeMinutes", 0),
                                  .craftableCategories = {},
                                  .currencyBoxCost = Util::BXmlInt(box, "cost", 0),
                                  .currencyBoxLootTable = Util::BXmlString(box, "lootTable", ""),
                                  .currencyBoxTitleId = Util::BXmlString(box, "boxTitleId", ""),
                                  .currencyBoxBaseSprite = Util::BXmlString(box, "boxBaseSprite", ""),
                                  .currencyBoxTopOpen = Util::BXmlString(box, "boxTopOpen", ""),
                                  .currencyBoxTopClosed = Util::BXmlString(box, "boxTopClosed", ""),
                                  .rerollCost = Util::BXmlInt(node.FindChild("rerollConfig"), "cost", 0)};
    for (const BXmlNode& category : node.FindChild("craftableCategories").FindChildren("category"))
        config.craftableCategories.push_back(ArtifactCraftableCategory::GetByXml(category));
    return config;
}

// The pointer leads into the vector, so it is valid only while this configuration lives and the
// vector doesn't change. Of two entries for one category the first is found, and null means that
// there is no entry.
const ArtifactCraftableCategory* ArtifactCraftingConfig::GetArtifactCraftableCategory(ArtifactCategory category) const {
    const auto found = std::ranges::find(craftableCategories, category, &ArtifactCraftableCategory::category);
    return found == craftableCategories.end() ? nullptr : &*found;
}

// Level 1 gives the most: the costs of a single and of a multiple craft, the supplies for an
// upgrade and three level-ups, six entries if nothing is missing. Level 2 gives only the single
// craft, and other levels nothing. Entries for the same resource aren't added up.
std::vector<std::pair<TagEnum, int32_t>> GetFirstMaterials(int32_t museumLevel, const ArtifactCraftingConfig& crafting,
                                                           const ArtifactLevelingConfig& leveling,
                                                           const ArtifactUpgradingConfig* upgrade) {
    constexpr int32_t GIVEN_LEVELS = 3;
    std::vector<std::pair<TagEnum, int32_t>> materials;
    const auto addCraft = [&](ArtifactCategory category) {
        // A category without an entry adds nothing. The plain cost is taken, without the discount
        // of GetCostWithBonus, so the result doesn't depend on the player's bonuses.
        if (const auto* entry = crafting.GetArtifactCraftableCategory(category))
            materials.emplace_back(entry->costKey, entry->cost);
    };
    if (museumLevel < 1 || museumLevel > 2) return materials;
    addCraft(ArtifactCategory::ALL);
    if (museumLevel == 2) return materials;
    addCraft(ArtifactCategory::ALL_MULTI);
    if (upgrade) materials.emplace_back(TagEnum::ARTIFACT_SUPPLIES, upgrade->shardCost);
    // Levels 0, 1 and 2 ask for the costs stored at 1, 2 and 3. If the configuration has fewer
    // levels, the amount is 0 but the entry is still added.
    for (int32_t level = 0; level < GIVEN_LEVELS; ++level)
        materials.emplace_back(TagEnum::ARTIFACT_LEVELUP1, leveling.GetNextLevelResourceCost(level));
    return materials;
}

}  // namespace game
