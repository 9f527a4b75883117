/*
 * Reads the sorts of consumables from the configuration and answers what an item of a given level
 * is worth, costs, shows and may be used on. GetByXml fills one ConsumableConfig, and Get finds it
 * again by id in the configuration in use. A Consumable holds just an id and a level, so its
 * getters look up the config at each call and pass the level on. An unknown id therefore yields
 * plain defaults.
 */
#include "world/items/ConsumableConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "core/text/TextFormat.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/items/Consumable.h"

namespace game {

namespace {

std::vector<TagEnum> ReadTagValues(const BXmlNode& list) {
    std::vector<TagEnum> tags;
    for (const BXmlNode& tag : list.FindChildren("tag"))
        tags.push_back(Util::BXmlTagEnum(tag, "value", TagEnum::NULL_TAG));
    return tags;
}

// Tries the level itself, then level 1, and ends with an empty value: 0 for amounts, an empty text
// for sprites.
template <class Value>
Value OfLevel(const SmallerDictionary<int32_t, Value>& values, int32_t level) {
    const Value* value = values.Find(level);
    if (!value) value = values.Find(1);
    return value ? *value : Value();
}

}  // namespace

ConsumableConfig ConsumableConfig::GetByXml(const BXmlNode& node) {
    ConsumableConfig item;
    item.id = Util::BXmlTagEnum(node, "id", TagEnum::NULL_TAG);
    std::string_view types = node.FindAttributeValue("type");
    // Splits the list at its commas. For "a,b" the first pass finds the comma at 1, adds a and
    // cuts two characters; the second finds none, adds b and leaves npos in comma, which ends the
    // loop. The body runs at least once, even for an empty text.
    for (size_t comma = 0; comma != types.npos; types.remove_prefix(comma == types.npos ? 0 : comma + 1)) {
        comma = types.find(',');
        item.types.push_back(Tag::GetTagFromString(types.substr(0, comma), true));
    }
    item.category = Util::BXmlTagEnum(node, "category", TagEnum::NULL_TAG);
    item.displayWeight = Util::BXmlInt(node, "displayWeight", 0);
    item.infoBarTitleId = node.FindAttributeValue("infoBarTitleId");
    for (const BXmlNode& level : node.FindChildren("config")) {
        const int32_t number = Util::BXmlInt(level, "level", 0);
        item.levelAmounts.Set(number, Util::BXmlInt(level, "amount", 0));
        item.levelSprites.Set(number, std::string(level.FindAttributeValue("spriteName")));
    }
    item.includes = ReadTagValues(node.FindChild("includes"));
    item.excludes = ReadTagValues(node.FindChild("excludes"));
    item.costs = ReadConfigs<UpgradeManualCostConfig>(node.FindChildren("cost"));
    item.titleID = Util::BXmlLocID(node, "title", "titleID", true);
    item.descriptionID = Util::BXmlLocID(node, "description", "descriptionID", true);
    return item;
}

const ConsumableConfig* ConsumableConfig::Get(TagEnum id) {
    return FindConfig(Main::gameConfig().consumables, &ConsumableConfig::id, id);
}

int32_t ConsumableConfig::GetLevelAmount(int32_t level) const {
    return OfLevel(levelAmounts, level);
}

std::string ConsumableConfig::GetLevelSpriteName(int32_t level) const {
    return OfLevel(levelSprites, level);
}

std::string ConsumableConfig::GetLevelDisplayName(int32_t level) const {
    return TextFormat::Format(LocMgr::Get(titleID), UIMarkup::GetTimeString(GetLevelAmount(level)));
}

std::string ConsumableConfig::GetLevelDescription(int32_t level) const {
    return TextFormat::Format(LocMgr::Get(descriptionID), UIMarkup::GetTimeString(GetLevelAmount(level)));
}

// If several ranges hold the level, the first one listed wins. Where none does, NOT_POSSIBLE lets
// a plain comparison with the held count fail without a special case.
int32_t ConsumableConfig::GetCostForLevel(int32_t level) const {
    const auto cost = std::ranges::find_if(costs, [level](const auto& range) { return range.Holds(level); });
    return cost == costs.end() ? NOT_POSSIBLE : cost->amount;
}

// An exclusion beats an inclusion: a kind that matches a tag in both lists is refused. Either the
// kind's own tag or one that it carries counts as a match.
bool ConsumableConfig::IsEntityIncluded(const EntityConfig& kind) const {
    const auto matches = [&kind](TagEnum tag) { return tag == kind.tag || kind.HasTag(tag); };
    return std::ranges::none_of(excludes, matches) && (includes.empty() || std::ranges::any_of(includes, matches));
}

bool ConsumableConfig::IsEntityIncluded(const EntityController& entity) const {
    return entity.c && IsEntityIncluded(*entity.c);
}

bool ConsumableConfig::IsEntityIncluded(TagEnum kind) const {
    const EntityConfig* config = EntityConfig::Get(kind);
    return config && IsEntityIncluded(*config);
}

const ConsumableConfig* Consumable::GetConfig() const {
    return ConsumableConfig::Get(id);
}

TagEnum Consumable::GetCategory() const {
    return GetConfig() ? GetConfig()->category : TagEnum::NULL_TAG;
}

int32_t Consumable::GetAmount() const {
    return GetConfig() ? GetConfig()->GetLevelAmount(level) : 0;
}

std::string Consumable::GetSpriteName() const {
    return GetConfig() ? GetConfig()->GetLevelSpriteName(level) : std::string();
}

std::string Consumable::GetDisplayName() const {
    return GetConfig() ? GetConfig()->GetLevelDisplayName(level) : std::string();
}

// The weight is negated so that ascending order puts the heaviest first: weights 10 and 5 become
// -10 and -5. Unknown items count as weight 0. Two items with equal weight and level are
// equivalent whatever their ids, so a sort that isn't stable may put them either way round.
bool Consumable::IsListedBefore(const Consumable& first, const Consumable& second) {
    const auto order = [](const Consumable& item) {
        return std::pair(item.GetConfig() ? -item.GetConfig()->displayWeight : 0, item.level);
    };
    return order(first) < order(second);
}

// Builds one flat map from inventory keys to counts: three items of level 2 become a key that ends
// in "!2" with the value 3. Entries with a count of 0 are written too.
JsonValue Consumable::GetSaveObject(const Counts& consumables) {
    JsonValue counts = JsonValue::MakeMap();
    for (const auto& [consumable, count] : consumables) counts.Set(consumable.GetSaveObject(), count);
    return counts;
}

}  // namespace game
