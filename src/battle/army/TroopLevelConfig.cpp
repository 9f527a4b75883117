/*
 * Reads the texts of a troop level and answers lookups on its figures. Texts are held as IDs:
 * ReadTroopText obtains them and can write new ones back into the node, GetLocByXml applies it to
 * the whole table of attributes, and the getters fetch the wording. The lookups for multipliers
 * and caps return a fixed value when there is no entry.
 */
#include "battle/army/TroopLevelConfig.h"

#include "config/bxml/UtilBXml.h"
#include "content/texts/LocMgr.h"
#include "core/log/DBG.h"

namespace game {

namespace {

// Ties a text attribute and its ID attribute to the field that takes the result. A row added here
// is covered by both the handoff and the filling.
constexpr struct {
    const char *textAttr, *idAttr;
    LocID TroopLevelConfig::*field;
} TROOP_LEVEL_TEXTS[] = {
    {"displayName", "displayNameID", &TroopLevelConfig::displayNameID},
    {"preferredTargetDesc", "preferredTargetDescID", &TroopLevelConfig::preferredTargetDescID},
    {"damageBonusDesc", "damageBonusDescID", &TroopLevelConfig::damageBonusDescID},
    {"weaknessDesc", "weaknessDescID", &TroopLevelConfig::weaknessDescID},
    {"attackName", "attackNameID", &TroopLevelConfig::attackNameID},
    {"dualAttackName", "dualAttackNameID", &TroopLevelConfig::dualAttackNameID},
};

}  // namespace

// Compares the ID found without a handoff with the one found with it, and stores the latter if it
// is new. If a displayName gets ID 512, the node then carries displayNameID 512, and later reads
// without a handoff find it. An unchanged ID or NONE leaves the node as it was.
LocID ReadTroopText(const BXmlNode& node, const char* textAttr, const char* idAttr, bool shouldHandoff) {
    const LocID written = Util::BXmlLocID(node, textAttr, idAttr, false);
    const LocID given = shouldHandoff ? Util::BXmlLocID(node, textAttr, idAttr, true) : written;
    if (given == written || given == LocID::NONE) return given;
    const std::string number = std::to_string(static_cast<int32_t>(given));
    // An existing attribute is overwritten, since a second one of the same name would be
    // ambiguous.
    if (const BXmlAttribute attribute = node.FindAttribute(idAttr); attribute.IsValid())
        attribute.SetValue(number);
    else
        node.AppendAttribute(idAttr, number);
    return given;
}

// One shared instance, made on the first call and kept until the program ends.
const std::shared_ptr<const TroopLevelConfig>& TroopLevelConfig::gDefault() {
    static const auto level = std::make_shared<const TroopLevelConfig>();
    return level;
}

void TroopLevelConfig::GetLocByXml(const BXmlNode& node, bool shouldHandoff, TroopLevelConfig* configToFill) {
    for (const auto& text : TROOP_LEVEL_TEXTS) {
        const LocID id = ReadTroopText(node, text.textAttr, text.idAttr, shouldHandoff);
        // Without a config to fill, the call still has its effect on the node.
        if (configToFill) configToFill->*text.field = id;
    }
}

std::string TroopLevelConfig::GetDisplayName() const {
    // Looked up at each call, as in the getters below, since the config itself keeps no wording.
    return LocMgr::Get(displayNameID);
}

std::string TroopLevelConfig::GetPreferredTargetDesc() const {
    return LocMgr::Get(preferredTargetDescID);
}

std::string TroopLevelConfig::GetDamageBonusDesc() const {
    return LocMgr::Get(damageBonusDescID);
}

std::string TroopLevelConfig::GetWeaknessDesc() const {
    return LocMgr::Get(weaknessDescID);
}

std::string TroopLevelConfig::GetAttackName() const {
    return LocMgr::Get(attackNameID);
}

std::string TroopLevelConfig::GetDualAttackName() const {
    return LocMgr::Get(dualAttackNameID);
}

// The first entry for the target holds, and 1 leaves a value unchanged: with 1.5 and then 2 for
// the same target, the result is 1.5.
float TroopLevelConfig::GetDamageMultiplierForTarget(TagEnum target) const {
    for (const DamageMultiplierConfig& entry : DamageMultipliers)
        if (entry.Target == target) return entry.Multiplier;
    return 1;
}

float TroopLevelConfig::GetTroopNetworkEffectCap(TagEnum effectType) const {
    const float* cap = mTroopNetworkEffectCaps.Find(effectType);
    // -1 stands for no cap, which keeps it apart from a cap of 0.
    return cap ? *cap : -1;
}

void TroopLevelConfig::SetTroopNetworkEffectCap(TagEnum effectType, float amount) {
    if (mTroopNetworkEffectCaps.ContainsKey(effectType))
        return DBG::Log("A troop's level has two caps for {0}; the first holds", DBG::ERROR, DBG::System, effectType);
    mTroopNetworkEffectCaps.Add(effectType, amount);
}

// Unlike caps, amounts may repeat for the same group and effect; they are kept in the order of the
// calls.
void TroopLevelConfig::AddTroopNetworkEffectAmount(TagEnum targetGroupTag, TagEnum effectType, float amount) {
    troopNetworkEffectAmounts.push_back({targetGroupTag, effectType, amount});
}

}  // namespace game
