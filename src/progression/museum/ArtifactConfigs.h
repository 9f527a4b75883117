/*
 * Describes the fixed rules and texts of museum artifacts as plain structs that are read from XML
 * by their static GetByXml or GetManyByXml and then queried through const methods. Costs,
 * multipliers and display data are kept apart and joined by shared keys: the quality, the
 * category, a TagEnum or an artifact's locId. Arrays indexed by an enum rely on the order of its
 * enumerators, while dictionaries hold just the keys that were configured. GetFirstMaterials
 * brings the crafting, leveling and upgrading rules together for a new museum.
 */
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "progression/museum/ArtifactEnums.h"

namespace game {

class BXmlDocument;
// Both node types are used below only by reference, so a declaration is enough and the XML headers
// stay out of this one.
struct BXmlNode;
struct BXmlNodeIterator;
struct GameConfig;

// A stat that artifacts change, and by how much.
struct ArtifactModifierConfig {
    // The direction of the change is part of the type. IsNegative and GetPrefix go by it alone and
    // never look at baseAmount, so a percent_add with a negative amount would still get the prefix
    // "+".
    enum class MathType : int32_t { flat_add, flat_subtract, percent_add, percent_subtract };

    TagEnum tag{};
    int32_t modifierId = 0;
    MathType mathType = MathType::percent_add;
    float baseAmount = 0, growthRate = 0;  // at level 1; for each further level
    std::string spriteName, displayName;
    LocID displayNameID{};

    static ArtifactModifierConfig GetByXml(const BXmlNode& node);
    // The entries are shared and const: a holder can keep one alive beyond the dictionary, but
    // cannot change it for the others.
    static SmallerDictionary<int32_t, std::shared_ptr<const ArtifactModifierConfig>> GetManyByXml(
        const BXmlNodeIterator& nodes);

    bool IsNegative() const { return mathType == MathType::flat_subtract || mathType == MathType::percent_subtract; }
    std::string GetPrefix() const { return IsNegative() ? "-" : "+"; }
    std::string GetSuffix() const;
    std::string GetDisplayName() const;
};

// What the levels of modifiers cost, and what artifacts are worth.
struct ArtifactLevelingConfig {
    struct LegendaryConfigSell {
        double levelMod = 0, qualityMod = 0, legendaryBonus = 0, tierMod = 0;
    };
    // Unscoped, so that its names can index levelCostAmounts without a cast. COST_TYPES is the
    // size of that array, 3, and has to stay last when a resource is added.
    enum LevelCostType : size_t { FOOD, GOLD, OIL, COST_TYPES };
    // One slot for each value below MAX_VALUE, which makes 7: TATTERED is 0, PRISTINE 5 and ALL 6.
    // Adding a quality before MAX_VALUE enlarges the arrays by itself.
    template <class T>
    using ByQuality = std::array<T, static_cast<size_t>(ArtifactQuality::MAX_VALUE)>;

    int32_t maxLevel = 0;           // of one modifier
    std::vector<int32_t> m_levels;  // blueprints that each level costs
    float levelMod = 0, levelWorthMod = 0;
    ByQuality<float> qualityMods{}, qualityWorthMods{};
    // The outer index is a LevelCostType. The three lists are separate vectors, so nothing here
    // forces them to have equal lengths.
    std::array<std::vector<int32_t>, COST_TYPES> levelCostAmounts;
    // Indexed by the number of the category, with 15 slots from WEAPON to FRAGMENT. This includes
    // values that IsRealCategory rejects, such as ALL; a slot that is not filled keeps the zero
    // tag.
    std::array<TagEnum, static_cast<size_t>(ArtifactCategory::MAX_VALUE)> levelCostTypes{};
    SmallerDictionary<int32_t, TagEnum> legendaryLevelCostTypes;
    SmallerDictionary<TagEnum, LegendaryConfigSell> legendarySellConfig;

    static ArtifactLevelingConfig GetByXml(const BXmlNode& node);

    int32_t GetMaxLevel() const { return maxLevel; }
    float GetLevelMod() const { return levelMod; }
    float GetLevelWorthMod() const { return levelWorthMod; }
    // Throws std::out_of_range for MAX_VALUE, whose index 7 is one past the end. A quality that
    // stands for "none" must be ruled out before the call.
    float GetQualityMod(ArtifactQuality quality) const { return qualityMods.at(static_cast<size_t>(quality)); }
    float GetQualityWorthMod(ArtifactQuality quality) const {
        return qualityWorthMods.at(static_cast<size_t>(quality));
    }
    int32_t GetNextLevelResourceCost(int32_t level) const;  // in blueprints
    int32_t GetLevelCostAmount(TagEnum resource, int32_t level) const;
    TagEnum GetLevelCostType(ArtifactCategory category) const;
    TagEnum GetLegendaryLevelCostType(int32_t locId) const;
};

// The upgrade that starts from a quality.
struct ArtifactUpgradingConfig {
    ArtifactQuality quality{};
    int32_t shardCost = 0;
    // Each type belongs to the cost with the same ending: rareType to rareCost, rareType2 to
    // rareCost2.
    TagEnum rareType{}, rareType2{};
    int32_t rareCost = 0, rareCost2 = 0;
    double timeSeconds = 0;

    static ArtifactUpgradingConfig GetByXml(const BXmlNode& node);
    static SmallerDictionary<ArtifactQuality, std::shared_ptr<const ArtifactUpgradingConfig>> GetManyByXml(
        const BXmlNodeIterator& nodes);
};

// Which picture, name and description an artifact has.
struct ArtifactDisplay {
    int32_t locId = 0;
    std::string displayName, description;
    LocID displayNameID{}, descriptionID{};
    std::string spriteName, atlas;
    int32_t cell = 0, mode = 0;  // the column in the atlas
    ArtifactCategory category{};

    static ArtifactDisplay GetByXml(const BXmlNode& node);
    std::string GetDisplayName() const;
    std::string GetDescription() const;
};

struct ArtifactDisplayConfig {
    SmallerDictionary<ArtifactCategory, LocID> categories;
    SmallerDictionary<ArtifactCategory, std::string> categorySprites;
    SmallerDictionary<ArtifactQuality, LocID> qualities;
    SmallerDictionary<ArtifactRegion, LocID> regions;
    SmallerDictionary<int32_t, ArtifactDisplay> artifacts;

    static ArtifactDisplayConfig GetByXml(const BXmlNode& node);

    // The pointer lets a caller test for a locId without an entry. GetArtifactDisplay returns a
    // reference and leaves no room for that test, so it suits ids that are known to be configured.
    const ArtifactDisplay* FindArtifactDisplay(int32_t locId) const { return artifacts.Find(locId); }
    const ArtifactDisplay& GetArtifactDisplay(int32_t locId) const { return artifacts.At(locId); }
    std::string GetCategoryDisplayName(ArtifactCategory category) const;
    std::string GetQualityDisplayName(ArtifactQuality quality) const;
    std::string GetRegionDisplayName(ArtifactRegion region) const;
    const std::string& GetCategorySpriteName(ArtifactCategory category) const { return categorySprites.At(category); }
};

// The museum's currency offer of a day of the week; 0 is Sunday.
struct ArtifactDailyCurrencyConfig {
    int32_t day = 0;
    TagEnum currency{};
    std::string spriteName;
    int32_t amount = 0, cost = 0;

    static std::vector<ArtifactDailyCurrencyConfig> GetManyByXml(const BXmlNodeIterator& nodes);
    static std::shared_ptr<const ArtifactDailyCurrencyConfig> GetCurrentDailyCurrency();  // null: none
};

// One thing that can be crafted. ALL is a single artifact, ALL_MULTI several at once.
struct ArtifactCraftableCategory {
    ArtifactCategory category{};
    TagEnum costKey{};
    int32_t cost = 0, gemCost = 0;  // the latter for a player who pays with crowns instead
    TagEnum rewardKey{};
    int32_t rewardAmount = 0;
    std::string spriteName;

    static ArtifactCraftableCategory GetByXml(const BXmlNode& node);
    // Depends on the player, unlike cost. Code that takes this price and may have to give it back
    // should keep the result of one call, as TryToCraftArtifact does.
    int32_t GetCostWithBonus() const;  // of the home player
};

struct ArtifactCraftingConfig {
    int32_t inventoryUpgradeCost = 0, inventoryUpgradeAmount = 0;
    int32_t craftMultipleAmount = 0, newBadgeTimeMinutes = 0;
    std::vector<ArtifactCraftableCategory> craftableCategories;
    int32_t currencyBoxCost = 0;
    std::string currencyBoxLootTable, currencyBoxTitleId;
    std::string currencyBoxBaseSprite, currencyBoxTopOpen, currencyBoxTopClosed;
    int32_t rerollCost = 0;

    static ArtifactCraftingConfig GetByXml(const BXmlNode& node);
    const ArtifactCraftableCategory* GetArtifactCraftableCategory(ArtifactCategory category) const;  // or null
    // Every category except ALL_MULTI counts as one, whether or not it has an entry in
    // craftableCategories. With a craftMultipleAmount of 10, ALL_MULTI gives 10 and ALL gives 1.
    // The room check and the craft request both use this number, so they agree.
    int32_t QuantityOf(ArtifactCategory category) const {
        return category == ArtifactCategory::ALL_MULTI ? craftMultipleAmount : 1;
    }
};

// What a museum's first levels come with: enough for the first steps with artifacts.
std::vector<std::pair<TagEnum, int32_t>> GetFirstMaterials(int32_t museumLevel, const ArtifactCraftingConfig& crafting,
                                                           const ArtifactLevelingConfig& leveling,
                                                           const ArtifactUpgradingConfig* upgrade);

}  // namespace game
