/*
 * Reads the recipes of trading buildings from the binary XML config and answers questions about
 * their outputs and their price per level. Input prices are stored by level, with level 1 at index
 * 0, and have to be read through GetInputs, which handles levels outside the list. SetInputs can
 * later replace the prices as a whole, even on a const recipe, because the list is mutable.
 */
#include "world/trade/RecipeConfig.h"

#include <algorithm>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "content/gameconfig/FindConfig.h"
#include "content/texts/LocMgr.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"

namespace game {
namespace {

// Levels have to run from 1 to their number. Any other is logged and skipped, and a gap costs as the level before it.
std::vector<RecipeConfig::Deltas> ReadRecipeInputs(const BXmlNode& node, const std::string& recipe) {
    // The number of lists fixes the valid levels: three lists mean levels 1 to 3.
    std::vector<RecipeConfig::Deltas> inputs(static_cast<size_t>(node.FindChildren("inputs").Count()));
    std::vector<bool> isRead(inputs.size());
    for (const BXmlNode& list : node.FindChildren("inputs")) {
        const int32_t level = Util::BXmlInt(list, "level", 1);
        // Level 0 or a negative one wraps round to a huge index, so the single size check below
        // rejects it too.
        const auto index = static_cast<size_t>(level) - 1;
        if (index >= inputs.size() || isRead[index]) {
            DBG::Log("The recipe {0} has inputs of level {1}; expected each of 1 to {2} once.", DBG::ERROR, DBG::World,
                     recipe, level, inputs.size());
            continue;
        }
        inputs[index] = DeltaConfig::GetManyByXml(list.FindChildren("input"));
        isRead[index] = true;
    }
    // Going upwards lets several gaps in a row inherit the same prices. With lists for levels 1, 2
    // and 2, the second 2 is dropped and level 3 costs as level 2. A missing level 1 has nothing
    // before it and stays empty.
    for (size_t i = 1; i < inputs.size(); ++i)
        if (!isRead[i]) inputs[i] = inputs[i - 1];
    return inputs;
}

}  // namespace

RecipeLevelCostConfig RecipeLevelCostConfig::GetByXml(const BXmlNode& node) {
    return {.id = Util::BXmlInt(node, "id", 0),
            .resourceKey = Util::BXmlTagEnumNoEdit(node, "resourceKey"),
            .amount = Util::BXmlInt(node, "amount", 0),
            .time = Util::BXmlFloat(node, "time", 0),
            .timeScale = Util::BXmlFloat(node, "timeScale", 1)};
}

RecipeConfig RecipeConfig::GetByXml(const BXmlNode& node) {
    RecipeConfig recipe;
    recipe.name = node.FindAttributeValue("name");
    recipe.displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    recipe.minLevel = Util::BXmlInt(node, "minLevel", 0);
    recipe.maxLevel = Util::BXmlInt(node, "maxLevel", 0);
    recipe.deliveryTime = Util::BXmlDouble(node, "deliveryTime", 0);
    recipe.prereq = Util::BXmlTagEnumNoEdit(node, "prereq");
    recipe.levelCosts = ReadConfigs<RecipeLevelCostConfig>(node.FindChild("levelCosts").FindChildren("level"));
    // The name must have been read by now, as it goes into the error log.
    recipe.inputs = ReadRecipeInputs(node, recipe.name);
    recipe.outputs = DeltaConfig::GetManyByXml(node.FindChild("outputs").FindChildren("output"));
    return recipe;
}

std::string RecipeConfig::GetDisplayName() const {
    return LocMgr::Get(displayNameID);
}

// Points into outputs, so the pointer is valid only while that list stays unchanged.
const DeltaConfig* RecipeConfig::FindOutput(TagEnum type) const {
    const auto output = std::ranges::find(outputs, type, &DeltaConfig::type);
    return output == outputs.end() ? nullptr : &*output;
}

bool RecipeConfig::DoesOutputObject(TagEnum tag) const {
    return std::ranges::count(outputs, tag, &DeltaConfig::tag) > 0;
}

// The reference leads into the price list, which SetInputs replaces, so don't keep it across a
// price update.
const RecipeConfig::Deltas& RecipeConfig::GetInputs(int32_t level) const {
    static const Deltas none;
    if (inputs.empty()) return none;
    return level >= 1 && level <= std::ssize(inputs) ? inputs[static_cast<size_t>(level) - 1] : inputs.front();
}

bool RecipeConfig::SetInputs(const JsonValue& newInputs) const {
    if (!newInputs.IsList()) return false;
    // Prices are collected in a local list and moved over only at the end, which keeps the old
    // ones intact on failure.
    std::vector<Deltas> levels;
    for (const JsonValue& prices : *newInputs.AsList()) {
        Deltas& level = levels.emplace_back();
        for (const auto& [good, price] : prices.Entries()) {
            // The fallback of -1 turns a value that is no number into a negative amount, so one
            // test catches both. A price of 0 is accepted.
            level.push_back(DeltaConfig::Get(Tag::GetTagFromString(good), price.ToInt(-1)));
            if (level.back().amount >= 0) continue;
            DBG::Log("The server's price of {0} for {1} is no amount.", DBG::ERROR, DBG::Server, good, name);
            return false;
        }
    }
    inputs = std::move(levels);
    return true;
}

}  // namespace game
