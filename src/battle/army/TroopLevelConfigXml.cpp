/*
 * Turns the nodes of a troop's definition into TroopLevelConfig values. Attributes that map
 * straight to a member go through tables of rows, while nested nodes such as network caps, damage
 * multipliers and cooldowns have code of their own. GetManyByXml runs GetByXml once per node, and
 * GetByXml fills one config step by step, calling itself for a dual attack. The display level
 * depends on another member, so it is settled after the table has been read. Cooldowns can fall
 * back to the global settings, which must therefore be loaded before any level that has a cooldown
 * node.
 */
#include "battle/army/TroopLevelConfig.h"
#include "config/bxml/AttributeTable.h"
#include "config/settings/ArmySettings.h"
#include "content/gameconfig/FindConfig.h"

// Reads a level of a troop.
namespace game {
namespace {
namespace TroopLevelXml {

using namespace AttributeForms;
using Level = TroopLevelConfig;

// Each row ties the name of an attribute to the member that receives it, so a new plain attribute
// needs both a member and a row here. The two names needn't match: projectileHitAnimSize fills
// projectileHitAnimationSize, and forwardAttackParticleHeightOffset fills
// forwardAttackParticleOffset. Where a row has a fourth value, it differs from the member's
// initializer in the struct, for example 3 against 0 for projectileHitAnimSize, 1 against 0 for
// abilityLevel and 0 against 5 for rangedAttackRadius. Changing one of the two leaves the other as
// it was.
constexpr AttributeRow<Level> ATTRIBUTES[] = {
    {"researchCostType", &Level::researchCostType, EXACT},
    {"buildCostType", &Level::buildCostType},
    {"level", &Level::level},
    {"researchTime", &Level::researchTime, WHOLE},
    {"researchTimeScale", &Level::researchTimeScale, PLAIN, 0},
    {"researchCostAmount", &Level::researchCostAmount},
    {"originalResearchCostAmount", &Level::originalResearchCostAmount},
    {"buildTime", &Level::buildTime, WHOLE},
    {"buildCostAmount", &Level::buildCostAmount},
    {"damage", &Level::damage, WHOLE},
    {"meleeFlatDamageModifier", &Level::meleeFlatDamageModifier, WHOLE},
    {"rangedFlatDamageModifier", &Level::rangedFlatDamageModifier, WHOLE},
    {"maxHealth", &Level::maxHealth, WHOLE},
    {"popValue", &Level::popValue},
    {"mercValue", &Level::mercValue},
    {"xp", &Level::xp},
    {"threatValue", &Level::threatValue},
    {"attackSpeed", &Level::attackSpeed},
    {"attackRadius", &Level::attackRadius},
    {"preferredTargetAttackRange", &Level::preferredTargetAttackRange},
    {"superPreferredTargetAttackRange", &Level::superPreferredTargetAttackRange},
    {"minRange", &Level::minRange},
    {"projectileAnimation", &Level::projectileAnimation, EXACT},
    {"projectileHitAnimation", &Level::projectileHitAnimation, EXACT},
    {"projectileHitAnimSize", &Level::projectileHitAnimationSize, PLAIN, 3},
    {"dualAttackType", &Level::dualAttackType},
    {"nation", &Level::nation},
    {"splashRadius", &Level::splashRadius},
    {"isConeAttack", &Level::isConeAttack},
    {"turningSpeed", &Level::turningSpeed},
    {"flightSpeed", &Level::flightSpeed},
    {"pathingEvaluator", &Level::pathingEvaluator},
    {"preferredTarget", &Level::preferredTarget},
    {"superPreferredTarget", &Level::superPreferredTarget},
    {"dualTargetOnly", &Level::dualTargetOnly},
    {"isMeleeUnit", &Level::isMeleeUnit},
    {"isMeleeRangeDescription", &Level::isMeleeRangeDescription},
    {"isTankGeneral", &Level::isTankGeneral},
    {"displayLevel", &Level::displayLevel},
    {"stealth", &Level::stealth},
    {"deployCountUndetectable", &Level::deployCountUndetectable},
    {"suppressionDamage", &Level::suppressionDamage},
    {"suppressionSpeed", &Level::suppressionSpeed},
    {"suppressionDuration", &Level::suppressionDuration},
    {"enrageBoostDamage", &Level::enrageBoostDamage, PLAIN, 0},
    {"enrageBoostAttackSpeed", &Level::enrageBoostAttackSpeed, PLAIN, 0},
    {"enrageDuration", &Level::enrageDuration},
    {"enrageTargetHealthPercent", &Level::enrageTargetHealthPercent},
    {"lockdownDuration", &Level::lockdownDuration},
    {"lockdownDelay", &Level::lockdownDelay},
    {"disarmDelay", &Level::disarmDelay},
    {"minHeight", &Level::minHeight},
    {"maxHeight", &Level::maxHeight},
    {"airParticleFire", &Level::airParticleFire},
    {"isHybrid", &Level::isHybrid},
    {"isMeleeAndRanged", &Level::isMeleeAndRanged},
    {"doesMeleeBuildings", &Level::doesMeleeBuildings},
    {"meleeAttackSpeed", &Level::meleeAttackSpeed},
    {"meleeAttackRadius", &Level::meleeAttackRadius},
    {"rangedAttackSpeed", &Level::rangedAttackSpeed},
    {"rangedAttackRadius", &Level::rangedAttackRadius, PLAIN, 0},
    {"rangedAttackTarget", &Level::rangedAttackTarget},
    {"canTargetAirHoverUnits", &Level::canTargetAirHoverUnits},
    {"preferredTargetOnDefense", &Level::preferredTargetOnDefense},
    {"troopAuraTargetsOnOffense", &Level::troopAuraTargetsOnOffense},
    {"troopAuraTargetsOnDefense", &Level::troopAuraTargetsOnDefense},
    {"persistentBattleFx", &Level::persistentBattleFx},
    {"updateRotationOfPersistentBattleFx", &Level::updateRotationOfPersistentBattleFx},
    {"strafingRuns", &Level::strafingRuns, COUNT},
    {"strafingDistance", &Level::strafingDistance},
    {"hideInfowinStrafingRuns", &Level::hideInfowinStrafingRuns},
    {"buildingSuppression", &Level::buildingSuppression},
    {"buildingSuppressionDuration", &Level::buildingSuppressionDuration},
    {"bombingRuns", &Level::bombingRuns, COUNT},
    {"bombingDistance", &Level::bombingDistance},
    {"doesKnockback", &Level::doesKnockback},
    {"forwardAttackParticle", &Level::forwardAttackParticle, EXACT},
    {"forwardAttackParticleHeightOffset", &Level::forwardAttackParticleOffset},
    {"forwardAttackParticleSlideOffset", &Level::forwardAttackParticleSlideOffset},
    {"projectileAnimationHeightOffset", &Level::projectileAnimationHeightOffset},
    {"damageDelay", &Level::damageDelay},
    {"abilityLevel", &Level::abilityLevel, PLAIN, 1},
    {"moveSpeed", &Level::moveSpeed},
    {"defenseMoveSpeedMultiplier", &Level::defenseMoveSpeedMultiplier},
    {"deployCooldownInSeconds", &Level::deployCooldownInSeconds},
    {"onlyDeploySingleWave", &Level::onlyDeploySingleWave},
    {"firstDeployInSeconds", &Level::firstDeployInSeconds},
    {"deployedUnitName", &Level::deployedUnitName},
    {"deployedUnitLevel", &Level::deployedUnitLevel},
    {"numUnitsDeployedPerUse", &Level::numUnitsDeployedPerUse, COUNT},
    {"maxNumUnitsDeployed", &Level::maxNumUnitsDeployed, COUNT},
    {"deployScanRadius", &Level::deployScanRadius},
    {"appropriateAge", &Level::appropriateAge},
    {"persistentAttackRadius", &Level::persistentAttackRadius},
    {"durationProtectOnRally", &Level::durationProtectOnRally},
    {"percentProtectOnRally", &Level::percentProtectOnRally},
    {"multiAttackCount", &Level::multiAttackCount, COUNT},
    {"multiAttackDelay", &Level::multiAttackDelay},
    {"castOnDeathSpell", &Level::castOnDeathSpell, EXACT},
    {"castOnDeathSpellRequirement", &Level::castOnDeathSpellRequirement},
    {"castOnDeathSpellLevel", &Level::castOnDeathSpellLevel, PLAIN, 0},
    {"castSpell", &Level::castSpell},
    {"spellLevel", &Level::spellLevel},
    {"castOnAttackCount", &Level::castOnAttackCount},
    {"animateEachBurstAttack", &Level::animateEachBurstAttack},
    {"burstOnAttackCount", &Level::burstOnAttackCount},
    {"numberOfBurstAttacks", &Level::numberOfBurstAttacks, COUNT},
    {"burstAttackCooldown", &Level::burstAttackCooldown},
    {"infoWinDpsMultiply", &Level::infoWinDpsMultiply, PLAIN, 0},
    {"additionalInfoWin", &Level::additionalInfoWin},
    {"onDeathInfoWin", &Level::onDeathInfoWin},
    {"hasCastOnAttackVariants", &Level::hasCastOnAttackVariants},
    {"castOnAttackForwardAttackParticle", &Level::castOnAttackForwardAttackParticle, EXACT},
    {"castOnAttackProjectileAnimation", &Level::castOnAttackProjectileAnimation, EXACT},
    {"castOnAttackForwardAttackParticleHeightOffset", &Level::castOnAttackForwardAttackParticleHeightOffset},
    {"castOnAttackForwardAttackParticleSlideOffset", &Level::castOnAttackForwardAttackParticleSlideOffset},
    {"multiAttackRadius", &Level::multiAttackRadius},
    {"auraRadius", &Level::auraRadius},
    {"auraDelay", &Level::auraDelay},
    {"auraDuration", &Level::auraDuration},
    {"auraHealAmountFlat", &Level::auraHealAmountFlat},
    {"auraBuffAmountPercentage", &Level::auraBuffAmountPercentage},
    {"auraParticleType", &Level::auraParticleType},
    {"auraEffectType", &Level::auraEffectType},
    {"troopNetworkTargetTagGroupOther", &Level::troopNetworkTargetTagGroupOther},
};

// Rows for one defender node. Both kinds are called names in the data, so "name" fills type and
// "upgradedName" fills upgradedType. The two amounts are read as COUNT, the two levels in the
// plain form.
constexpr AttributeRow<GeneralDefenderData> DEFENDER_ATTRIBUTES[] = {
    {"name", &GeneralDefenderData::type},
    {"level", &GeneralDefenderData::level},
    {"amount", &GeneralDefenderData::amount, COUNT},
    {"upgradedName", &GeneralDefenderData::upgradedType},
    {"upgradedLevel", &GeneralDefenderData::upgradedLevel},
    {"upgradedAmount", &GeneralDefenderData::upgradedAmount, COUNT},
};

// Copies the network's caps and amounts into the level through its setters, because the caps are
// private to it. The parent nodes are looked up without a check, so a level without a network
// relies on a missing node having no children.
void ReadNetwork(const BXmlNode& node, Level& level) {
    const auto tag = [](const BXmlNode& entry, const char* key) {
        return Util::BXmlTagEnum(entry, key, TagEnum::NULL_TAG);
    };
    const auto percent = [](const BXmlNode& entry) { return Util::BXmlFloat(entry, "percentAmount", 0); };
    // A second cap for the same effect fails, so an effect may be listed once per level. Two caps
    // without an effectType collide as well, since both are read as NULL_TAG.
    for (const BXmlNode& cap : node.FindChild("troopNetworkEffectCaps").FindChildren("troopNetworkEffectCap"))
        level.SetTroopNetworkEffectCap(tag(cap, "effectType"), percent(cap));
    // An amount belongs to a group and an effect together, whereas a cap is stored by effect
    // alone.
    for (const BXmlNode& amount : node.FindChild("troopNetworkEffectAmounts").FindChildren("troopNetworkEffectAmount"))
        level.AddTroopNetworkEffectAmount(tag(amount, "group"), tag(amount, "effectType"), percent(amount));
}

// Two attributes of the level are a shorthand for its first multiplier.
std::vector<DamageMultiplierConfig> ReadMultipliers(const BXmlNode& node) {
    // The nested list has already lost its entries without a target here, so the shorthand needs
    // its own check for one below.
    auto multipliers = DamageMultiplierConfig::GetManyByXml(node.FindChild("damageMultipliers"));
    const TagEnum target = Util::BXmlTagEnum(node, "damageBonusTarget", TagEnum::NULL_TAG);
    const float modifier = Util::BXmlFloat(node, "damageBonusModifier", 0);
    // A modifier that is missing or 0 counts as 1, which leaves the damage unchanged instead of
    // wiping it out. With a modifier of 1.5 and two nested entries the result has three, the 1.5
    // in front. A nested entry for the same target isn't removed, and a 0 written in a nested
    // entry stays 0.
    if (target != TagEnum::NULL_TAG) multipliers.insert(multipliers.begin(), {target, modifier == 0 ? 1 : modifier});
    return multipliers;
}

}  // namespace TroopLevelXml
}  // namespace

TroopLevelConfig TroopLevelConfig::GetByXml(const BXmlNode& node, bool shouldHandoff) {
    using namespace TroopLevelXml;
    TroopLevelConfig config;
    // Fills the members that have a row. What the steps below read comes from child nodes, from
    // texts or from the damage shorthand, and has no row in the table.
    ReadAttributes<Level>(node, config, ATTRIBUTES);
    GetLocByXml(node, shouldHandoff, &config);
    // Each defender is added empty and then filled in place. The reference from emplace_back is
    // used up within the same statement, so it doesn't matter that the next addition may move the
    // vector.
    for (const BXmlNode& defender : node.FindChild("defenders").FindChildren("defender"))
        ReadAttributes<GeneralDefenderData>(defender, config.defenders.emplace_back(), DEFENDER_ATTRIBUTES);
    ReadNetwork(node, config);
    // Stays empty when the node is missing, which tells users of the level to take the global
    // cooldowns.
    config.ActivationCooldowns = ActivationCooldownConfig::GetByXml(node.FindChild("activationCooldown"));
    config.bonusNtgPercent = Util::BXmlFloat(node.FindChild("bonusNtgs"), "percentChance", 0);
    config.bonusNtgCapPerBattle = Util::BXmlInt(node.FindChild("bonusNtgs"), "capPerBattle", 0);
    config.DamageMultipliers = ReadMultipliers(node);
    const BXmlNode dual = node.FindChild("dualAttack");
    // The nested node is read as a complete level, with its own texts, multipliers and display
    // level. It inherits nothing from the outer level, so whatever it leaves out gets the usual
    // defaults. Levels without the node share the one empty level, so compare with gDefault()
    // rather than with null to learn whether there is a dual attack.
    config.dualAttack = dual.IsNull() ? gDefault() : std::make_shared<const Level>(GetByXml(dual, shouldHandoff));
    // Needs both members from the table, so it can't move above ReadAttributes. A level 7 without
    // a displayLevel is shown as 7, and one with displayLevel 3 keeps the 3.
    if (config.displayLevel < 1) config.displayLevel = config.level;
    return config;
}

// Keeps the order of the nodes. Levels are neither sorted nor checked for gaps or duplicates here,
// so an index in the result is a position and not a level number.
std::vector<TroopLevelConfig> TroopLevelConfig::GetManyByXml(const BXmlNodeIterator& nodes, bool shouldHandoff) {
    std::vector<TroopLevelConfig> levels;
    levels.reserve(static_cast<size_t>(nodes.Count()));
    // ReadEntry gets the level's number as raw text beside the actual read, so the entry can be
    // identified even before its node has been parsed.
    for (const BXmlNode& node : nodes)
        levels.push_back(
            ReadEntry("level", node.FindAttributeValue("level"), [&] { return GetByXml(node, shouldHandoff); }));
    return levels;
}

// Without a multiplier the entry gets 1, which is neutral. A missing target becomes NULL_TAG,
// which GetManyByXml uses to drop the entry.
DamageMultiplierConfig DamageMultiplierConfig::GetByXml(const BXmlNode& node) {
    return {Util::BXmlTagEnum(node, "target", TagEnum::NULL_TAG), Util::BXmlFloat(node, "multiplier", 1)};
}

std::vector<DamageMultiplierConfig> DamageMultiplierConfig::GetManyByXml(const BXmlNode& parent) {
    auto multipliers = ReadConfigs<DamageMultiplierConfig>(parent.FindChildren("damageMultiplier"));
    // Runs after all entries have been read, so an entry without a target is still parsed before
    // it goes. The others keep their order.
    std::erase_if(multipliers, [](const auto& entry) { return entry.Target == TagEnum::NULL_TAG; });
    return multipliers;
}

// Tells a missing node from an incomplete one: the first gives nothing, the second gives a full
// pair of times.
std::optional<ActivationCooldownConfig> ActivationCooldownConfig::GetByXml(const BXmlNode& node) {
    if (node.IsNull()) return std::nullopt;
    // Each time falls back on its own. A node with only defenseSeconds="600" rests 600 seconds
    // after a defense and takes the offense time from the global settings. That value is copied
    // now, so a later change of the setting doesn't reach this level.
    return ActivationCooldownConfig{Util::BXmlDouble(node, "defenseSeconds", GlobalVars::generalCooldownDefense),
                                    Util::BXmlDouble(node, "offenseSeconds", GlobalVars::generalCooldownOffense)};
}

}  // namespace game
