/*
 * Builds the configs of a tactic's levels from XML and picks out the effects that a caster's
 * research allows. Two tables pair attribute names with fields for a shared reader; lists and
 * values that depend on other fields are filled in by hand after that pass. A level reads its own
 * attributes first and then its "effect" children, which it keeps in m_effects. GetSpellEffects
 * hands out pointers into that vector, so they hold only as long as the level's list does.
 */
#include "battle/tactics/SpellLevelConfig.h"

#include "battle/tactics/SpellMgr.h"
#include "config/bxml/AttributeTable.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/FindConfig.h"
#include "core/log/Errors.h"
#include "core/text/Decimals.h"
#include "core/text/TextFormat.h"
#include "core/text/TextNumbers.h"
#include "player/PlayerModel.h"

namespace game {
namespace {
namespace SpellLevelXml {

using namespace AttributeForms;
using Effect = SpellEffectConfig;

// A single-valued attribute needs just a row here. The four summonedTroop lists are absent because
// GetByXml splits them itself, and damageMultiplier is reworked there after it is read.
constexpr AttributeRow<Effect> EFFECT_ATTRIBUTES[] = {
    {"type", &Effect::type},
    {"troop", &Effect::troopType, EXACT},
    {"targetType", &Effect::targetType, EXACT},
    {"markerType", &Effect::markerType, EXACT},
    {"decoyType", &Effect::decoyType, EXACT},
    {"troopLevelIsSpellLevel", &Effect::troopLevelIsSpellLevel},
    {"amount", &Effect::amount},
    {"amountBonusVsWalls", &Effect::amountBonusVsWalls},
    {"blocksCastOnAttackCountingDuration", &Effect::blocksCastOnAttackCountingDuration},
    {"damageMultiplier", &Effect::damageMultiplierAmount},
    {"damageMultiplierTarget", &Effect::damageMultiplierTarget, EXACT},
    {"attackSpeedBonus", &Effect::attackSpeedBonus, PLAIN, 0},
    {"damageBonus", &Effect::damageBonus},
    {"speedBonus", &Effect::speedBonus},
    {"radius", &Effect::radius},
    {"stunRadius", &Effect::stunRadius},
    {"duration", &Effect::duration},
    {"decoyRingRadius", &Effect::decoyRingRadius},
    {"decoyTankAmount", &Effect::decoyTankAmount, COUNT},
    {"pulse", &Effect::pulse},
    {"falloffAmount", &Effect::falloffAmount},
    {"falloffRadius", &Effect::falloffRadius, PLAIN, 1},
    {"animation", &Effect::animation},
    {"skipInInfoWins", &Effect::skipInInfoWins},
    {"artifactModifier", &Effect::artifactModifier},
    {"excludeIfResearched", &Effect::excludeIfResearched},
    {"includeIfResearched", &Effect::includeIfResearched},
    {"overrideParticle", &Effect::overrideParticle},
    {"spawnRadius", &Effect::spawnRadius},
};

// originalUpgradeCostAmount has no row because its fallback is upgradeCostAmount, which must be
// read first. upgradeTimeScale is not read from the XML either and keeps its initial 1.
constexpr AttributeRow<SpellLevelConfig> LEVEL_ATTRIBUTES[] = {
    {"level", &SpellLevelConfig::level},
    {"buildCostKey", &SpellLevelConfig::buildCostKey},
    {"buildCostAmount", &SpellLevelConfig::buildCostAmount},
    {"buildTime", &SpellLevelConfig::buildTime, WHOLE},
    {"xp", &SpellLevelConfig::xp},
    {"upgradeCostKey", &SpellLevelConfig::upgradeCostKey},
    {"upgradeCostAmount", &SpellLevelConfig::upgradeCostAmount},
    {"upgradeTime", &SpellLevelConfig::upgradeTime, WHOLE},
    {"particleNameOverride", &SpellLevelConfig::particleNameOverride, EXACT},
};

// "a,b": empty items are left out.
std::vector<std::string_view> Items(const BXmlNode& effect, std::string_view key) {
    // The items are views into the node's own text, so they must not outlive it.
    std::vector<std::string_view> items;
    for (std::string_view text = effect.FindAttributeValue(key); !text.empty();) {
        const std::string_view item = text.substr(0, text.find(','));
        if (!item.empty()) items.push_back(item);
        // The last item has no comma after it, so the length is capped at what is left. "a,,b"
        // loses 2 characters, then 1, then 1 instead of 2, and yields "a" and "b".
        text.remove_prefix(std::min(item.size() + 1, text.size()));
    }
    return items;
}

// Keeps order and duplicates, since an entry's position ties it to the same position in the
// parallel lists. An empty item leaves no gap: later entries move up by one.
std::vector<TagEnum> Tags(const BXmlNode& effect, std::string_view key) {
    std::vector<TagEnum> tags;
    for (const std::string_view item : Items(effect, key)) tags.push_back(Tag::GetTagFromString(item));
    return tags;
}

// Stops at the first item that is not a whole number: "3,x" throws an error that names the key and
// "x", and no partial list is returned.
std::vector<int32_t> Counts(const BXmlNode& effect, std::string_view key) {
    std::vector<int32_t> counts;
    for (const std::string_view item : Items(effect, key)) {
        const auto count = ParseNumber<int32_t>(item);
        if (!count) throw ArgumentError(TextFormat::Format("{0} holds \"{1}\", expected a whole number", key, item));
        counts.push_back(CheckedCount(key, *count));
    }
    return counts;
}

}  // namespace SpellLevelXml
}  // namespace

SpellEffectConfig SpellEffectConfig::GetByXml(const BXmlNode& node) {
    SpellEffectConfig effect;
    ReadAttributes<SpellEffectConfig>(node, effect, SpellLevelXml::EFFECT_ATTRIBUTES);
    // Must follow ReadAttributes, because it reworks the value that was read there.
    effect.damageMultiplierAmount = CutToHundredths(effect.damageMultiplierAmount);
    effect.summonedTroopKeys = SpellLevelXml::Tags(node, "summonedTroopKeys");
    effect.summonedTroopAmounts = SpellLevelXml::Counts(node, "summonedTroopAmounts");
    effect.summonedTroopLevels = SpellLevelXml::Counts(node, "summonedTroopLevels");
    effect.summonedTroopNations = SpellLevelXml::Tags(node, "summonedTroopNations");
    // Without nations, each summoned kind gets DEFAULT, so that the list can be walked in step
    // with the keys: two keys give two entries. This has to come after the keys are read. A list
    // that is given stays as it is, whatever its length.
    if (effect.summonedTroopNations.empty())
        effect.summonedTroopNations.assign(effect.summonedTroopKeys.size(), TagEnum::DEFAULT);
    return effect;
}

std::vector<SpellEffectConfig> SpellEffectConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadConfigs<SpellEffectConfig>(nodes);
}

std::string SpellEffectConfig::GetDamageMultiplierDesc() const {
    return "action_sub_damage_" + ToText(damageMultiplierTarget);
}

SpellLevelConfig SpellLevelConfig::GetByXml(const BXmlNode& node) {
    return ReadEntry("level", node.FindAttributeValue("level"), [&] {
        SpellLevelConfig config;
        ReadAttributes<SpellLevelConfig>(node, config, SpellLevelXml::LEVEL_ATTRIBUTES);
        // Without an original price the current one is taken, so the two are equal and show no
        // price cut: a cost of 80 alone gives 80 for both. The table pass above must have set
        // upgradeCostAmount by now.
        config.originalUpgradeCostAmount = Util::BXmlInt(node, "originalUpgradeCostAmount", config.upgradeCostAmount);
        config.m_effects = SpellEffectConfig::GetManyByXml(node.FindChildren("effect"));
        return config;
    });
}

std::vector<SpellLevelConfig> SpellLevelConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadConfigs<SpellLevelConfig>(nodes);
}

// Keeps the order of the XML. The pointers refer to the elements of m_effects, not to copies.
std::vector<const SpellEffectConfig*> SpellLevelConfig::GetSpellEffects(const PlayerModel* caster) const {
    if (!caster) caster = SpellMgr::GetPlayerModel();
    // With no player model at all, every stat counts as not researched: effects with an
    // includeIfResearched drop out, and those with just an excludeIfResearched stay.
    const auto has = [caster](TagEnum stat) { return caster && caster->GetTotalStat(stat) > 0; };
    std::vector<const SpellEffectConfig*> effects;
    for (const SpellEffectConfig& effect : m_effects) {
        // An effect that names both stats must pass both tests. Two effects can thus replace each
        // other: if one excludes a stat and the other includes the same stat, a total of 0 selects
        // the first and a total of 1 the second.
        if (effect.excludeIfResearched != TagEnum::NULL_TAG && has(effect.excludeIfResearched)) continue;
        if (effect.includeIfResearched != TagEnum::NULL_TAG && !has(effect.includeIfResearched)) continue;
        effects.push_back(&effect);
    }
    return effects;
}

}  // namespace game
