/*
 * Builds tactics from XML nodes and answers questions about them. GetByXml fills one tactic from
 * two attribute tables, a set of text IDs and its levels, and GetManyByXml collects the results as
 * shared constant objects that the filtered lists then share. Lookups by tag go through Get, which
 * searches the configuration in use, so they need that configuration to be loaded.
 */
#include "battle/tactics/SpellConfig.h"

#include "app/Main.h"
#include "config/bxml/AttributeTable.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"

namespace game {

namespace {

// Read from the tactic's own node. Each row ties an attribute to a field, and the strings must
// match the configuration's spelling, whatever the field is called.
constexpr AttributeRow<SpellConfig> SPELL_ATTRIBUTES[] = {
    {"name", &SpellConfig::name, AttributeForms::EXACT},
    {"cooldown", &SpellConfig::cooldown, AttributeForms::WHOLE},
    {"popValue", &SpellConfig::popValue, AttributeForms::COUNT},
    {"capExempt", &SpellConfig::capExempt},
    {"combatTactic", &SpellConfig::combatTactic},
    {"troopTactic", &SpellConfig::troopTactic},
    {"generalAbility", &SpellConfig::generalAbility},
    {"summonTroops", &SpellConfig::summonTroops},
    {"alternate", &SpellConfig::alternate},
    {"strongholdSpell", &SpellConfig::strongholdSpell},
    {"wwDonatable", &SpellConfig::wwDonatable},
    {"showTroopFlagContainer", &SpellConfig::showTroopFlagContainer},
    {"contributesThreat", &SpellConfig::contributesThreat},
    {"targetType", &SpellConfig::targetType, AttributeForms::EXACT},
    {"selfCast", &SpellConfig::selfCast},
    {"recursiveCast", &SpellConfig::recursiveCast},
    {"instantCast", &SpellConfig::instantCast},
    {"targetEntity", &SpellConfig::targetEntity},
    {"initialCooldown", &SpellConfig::initialCooldown},
    {"needsValidTroopLocation", &SpellConfig::needsValidTroopLocation},
    {"manualParticles", &SpellConfig::manualParticles},
    {"forceNonInstant", &SpellConfig::forceNonInstant},
};

// Read from the child node "display", so a row moved between the two tables would be looked for on
// the wrong node. Note that "particle" fills particleName.
constexpr AttributeRow<SpellConfig> SPELL_DISPLAY_ATTRIBUTES[] = {
    {"particle", &SpellConfig::particleName, AttributeForms::EXACT},
    {"ammoParticleName", &SpellConfig::ammoParticleName, AttributeForms::EXACT},
    {"radius", &SpellConfig::radius},
    {"ammoRadius", &SpellConfig::ammoRadius},
    {"effectDelay", &SpellConfig::effectDelay},
    {"screenShake", &SpellConfig::screenShake},
    {"canTargetLocation", &SpellConfig::canTargetLocation},
    {"altSpriteLevel", &SpellConfig::altSpriteLevel},
    {"projectileAnimation", &SpellConfig::projectileAnimation, AttributeForms::EXACT},
    {"projectileHitAnimation", &SpellConfig::projectileHitAnimation, AttributeForms::EXACT},
    {"projectileAnimationHeightOffset", &SpellConfig::projectileAnimationHeightOffset},
    {"projectileOffsetX", &SpellConfig::projectileOffsetX},
    {"projectileOffsetY", &SpellConfig::projectileOffsetY},
    {"forwardAttackParticle", &SpellConfig::forwardAttackParticle, AttributeForms::EXACT},
    {"forwardAttackParticleHeightOffset", &SpellConfig::forwardAttackParticleHeightOffset},
    {"forwardAttackParticleOffsetX", &SpellConfig::forwardAttackParticleOffsetX},
    {"forwardAttackParticleOffsetY", &SpellConfig::forwardAttackParticleOffsetY},
    {"highlightType", &SpellConfig::highlightType},
};

// Takes the list by value and erases from that copy. The caller's list stays whole, and the result
// points to the same tactics and keeps their order.
SpellConfig::List SpellsWith(SpellConfig::List spells, bool SpellConfig::*flag) {
    std::erase_if(spells, [flag](const auto& spell) { return !((*spell).*flag); });
    return spells;
}

}  // namespace

SpellConfig SpellConfig::GetByXml(const BXmlNode& node) {
    // The name is taken from the raw attribute here, before the table has parsed it into a tag.
    return ReadEntry("tactic", node.FindAttributeValue("name"), [&] {
        SpellConfig spell;
        ReadAttributes<SpellConfig>(node, spell, SPELL_ATTRIBUTES);
        // Each text can come under two attribute names, one of them ending in ID, so the texts go
        // through BXmlLocID and not through the tables.
        spell.displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true);
        spell.descriptionID = Util::BXmlLocID(node, "description", "descriptionID", true);
        spell.preferredTargetDescID = Util::BXmlLocID(node, "preferredTargetDesc", "preferredTargetDescID", true);
        spell.damageBonusDescID = Util::BXmlLocID(node, "damageBonusDesc", "damageBonusDescID", true);
        spell.weaknessDescID = Util::BXmlLocID(node, "weaknessDesc", "weaknessDescID", true);
        ReadAttributes<SpellConfig>(node.FindChild("display"), spell, SPELL_DISPLAY_ATTRIBUTES);
        spell.spellLevels = SpellLevelConfig::GetManyByXml(node.FindChildren("config"));
        return spell;
    });
}

SpellConfig::List SpellConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    List spells;
    for (const BXmlNode& node : nodes) spells.push_back(std::make_shared<const SpellConfig>(GetByXml(node)));
    return spells;
}

SpellConfig::List SpellConfig::GetCombatTactics(const List& spells) {
    return SpellsWith(spells, &SpellConfig::combatTactic);
}

SpellConfig::List SpellConfig::GetTroopTactics(const List& spells) {
    return SpellsWith(spells, &SpellConfig::troopTactic);
}

SpellConfig::List SpellConfig::GetGeneralAbilities(const List& spells) {
    return SpellsWith(spells, &SpellConfig::generalAbility);
}

// The pointer is borrowed from the configuration, as are the effects and levels that the functions
// below reach through it. Callers must not delete it.
const SpellConfig* SpellConfig::Get(TagEnum name) {
    return FindConfig(Main::gameConfig().spells, &SpellConfig::name, name);
}

std::vector<const SpellEffectConfig*> SpellConfig::GetEffects(TagEnum name, int32_t level) {
    const SpellConfig* tactic = Get(name);
    // The level is capped in GetSpellLevel: asking for level 9 of a tactic with five levels
    // numbered 1 to 5 gives the effects of level 5.
    const SpellLevelConfig* atLevel = tactic ? tactic->GetSpellLevel(level) : nullptr;
    return atLevel ? atLevel->GetSpellEffects() : std::vector<const SpellEffectConfig*>();
}

const SpellEffectConfig* SpellConfig::GetSummonTroopEffect(TagEnum name) {
    const SpellConfig* spell = Get(name);
    // The empty check must come before front(), which is undefined on an empty vector.
    if (!spell || spell->spellLevels.empty()) return nullptr;
    // The first effect of type "summon" wins; later ones are ignored.
    for (const SpellEffectConfig* effect : spell->spellLevels.front().GetSpellEffects())
        if (effect->type == "summon") return effect;
    return nullptr;
}

const SpellLevelConfig* SpellConfig::GetSpellLevel(int32_t level) const {
    // The cap is the number of levels, which works as the highest level only while they are
    // numbered from 1 without gaps. With levels 1 to 5, a request for 7 looks for 5. A request for
    // 0 isn't raised, finds nothing and gives null, as does a tactic without levels.
    const auto found = std::ranges::find(spellLevels, std::min(level, GetMaxLevel()), &SpellLevelConfig::level);
    // Points into spellLevels, so it is valid only as long as this tactic lives and its list isn't
    // changed.
    return found == spellLevels.end() ? nullptr : &*found;
}

// Only the ID is stored. The text is fetched on each call, so it is whatever LocMgr holds at that
// moment; the other texts below work the same way.
std::string SpellConfig::GetDisplayName() const {
    return LocMgr::Get(displayNameID);
}

std::string SpellConfig::GetDescription() const {
    return LocMgr::Get(descriptionID);
}

std::string SpellConfig::GetPreferredTargetDesc() const {
    return LocMgr::Get(preferredTargetDescID);
}

std::string SpellConfig::GetDamageBonusDesc() const {
    return LocMgr::Get(damageBonusDescID);
}

std::string SpellConfig::GetWeaknessDesc() const {
    return LocMgr::Get(weaknessDescID);
}

}  // namespace game
