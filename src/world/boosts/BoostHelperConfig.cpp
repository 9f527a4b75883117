/*
 * Turns the XML of a boost into lists with one entry for each "config" node, so level n is at
 * index n - 1. Beyond the last level, a limit is reported as -1, while effects fall back to those
 * of the last level. Replacing effects alters this object in place, and everyone who holds it sees
 * the change.
 */
#include "world/boosts/BoostHelperConfig.h"

#include <algorithm>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "world/entity/EntityConfig.h"

namespace game {
namespace {

// Returns one limit for each level, or none at all when no level has the attribute.
std::vector<int32_t> ReadBoostLimits(const BXmlNode& node, const char* attribute) {
    std::vector<int32_t> limits;
    bool isUsed = false;
    for (const BXmlNode& level : node.FindChildren("config")) {
        // Three levels with no value, 3 and 5 give 0, 3, 5. A written -1 counts as absent.
        const int32_t limit = Util::BXmlInt(level, attribute, -1);
        isUsed |= limit != -1;
        limits.push_back(limit == -1 ? 0 : limit);
    }
    return isUsed ? limits : std::vector<int32_t>();
}

}  // namespace

BoostHelperConfig::BoostHelperConfig(const BXmlNode& node)
    : rateInSecs(Util::BXmlInt(node, "rateInSecs", 0)),
      defaultDuration(engine::SaturatingCast<int32_t>(Util::BXmlDouble(node, "defaultDuration", 7 * 24 * 60))),
      maxDefenseUsesByLevel(ReadBoostLimits(node, "maxDefenseUses")),
      maxAttackUsesByLevel(ReadBoostLimits(node, "maxAttackUses")),
      durationByLevel(ReadBoostLimits(node, "duration")) {
    for (const BXmlNode& level : node.FindChildren("config"))
        effects.push_back(BoostEffectConfig::GetManyByXml(level.FindChildren("effect")));
    for (const BXmlNode& tag : node.FindChild("boostTags").FindChildren("tag"))
        boostTags.push_back(Util::BXmlTagEnumNoEdit(tag, "value"));
}

const BoostHelperConfig* BoostHelperConfig::Get(TagEnum kind) {
    const EntityConfig* definition = EntityConfig::Get(kind);
    return definition ? definition->boostHelperConfig.Get() : nullptr;
}

int32_t BoostHelperConfig::OfLevel(const std::vector<int32_t>& limits, int32_t level) {
    return level >= 1 && level <= std::ssize(limits) ? limits[static_cast<size_t>(level) - 1] : -1;
}

const std::vector<BoostEffectConfig>& BoostHelperConfig::GetEffects(int32_t level) const {
    // Static because a reference to it is returned.
    static const std::vector<BoostEffectConfig> none;
    if (effects.empty() || level < 1) return none;
    return effects[std::min(static_cast<size_t>(level), effects.size()) - 1];
}

// The pointer leads into the stored list, so it must not be kept across a call of ReplaceEffects.
const BoostEffectConfig* BoostHelperConfig::GetEffect(TagEnum type, int32_t level) const {
    const auto& ofLevel = GetEffects(level);
    const auto effect = std::ranges::find(ofLevel, type, &BoostEffectConfig::type);
    return effect == ofLevel.end() ? nullptr : &*effect;
}

// A level below 1 is taken as 1. Missing levels before it are filled with empty lists, which also
// raises GetMaxLevel: replacing level 3 of a single-level boost makes three levels, the second
// without effects.
void BoostHelperConfig::ReplaceEffects(int32_t level, std::vector<BoostEffectConfig> others) const {
    const auto index = static_cast<size_t>(std::max(level, 1)) - 1;
    if (effects.size() <= index) effects.resize(index + 1);
    effects[index] = std::move(others);
}

}  // namespace game
