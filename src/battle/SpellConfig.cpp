/*
 * Reads tactics from the configuration's XML and looks them up by name in the configuration in
 * use. GetByXml builds one SpellConfig from a node, including the lists of units that it summons.
 * The lookups return pointers, null when there is nothing to find, and names and descriptions are
 * kept as ids that become text only when asked for.
 */
#include "battle/SpellConfig.h"

#include "app/Main.h"
#include "config/Tag.h"
#include "config/UtilBXml.h"
#include "content/FindConfig.h"
#include "content/GameConfig.h"
#include "content/LocMgr.h"
#include "core/TextNumbers.h"

namespace game {

namespace {

// "a,b": empty items are left out.
template <class Read>
auto ReadSummonList(const BXmlNode& effect, std::string_view attribute, const Read& read) {
    // The element type is whatever read returns, so one function serves lists of tags and of
    // numbers.
    std::vector<decltype(read(std::string_view()))> items;
    std::string_view text = effect.FindAttributeValue(attribute);
    while (!text.empty()) {
        const std::string_view item = text.substr(0, text.find(','));
        if (!item.empty()) items.push_back(read(item));
        // The comma goes with its item, except after the last one, which has none. In "a,b" the
        // first pass removes 2 characters and leaves "b"; the second would remove 2 again, so min
        // holds it to the 1 that is left and the loop ends.
        text.remove_prefix(std::min(item.size() + 1, text.size()));
    }
    return items;
}

SummonTroopEffect ReadSummonEffect(const BXmlNode& node) {
    const auto tag = [](std::string_view name) { return Tag::GetTagFromString(name); };
    // An amount or level that isn't a number counts as 0, so the entry keeps its position in the
    // list.
    const auto number = [](std::string_view text) { return ParseNumber<int32_t>(text).value_or(0); };
    SummonTroopEffect effect;
    effect.summonedTroopKeys = ReadSummonList(node, "summonedTroopKeys", tag);
    effect.summonedTroopAmounts = ReadSummonList(node, "summonedTroopAmounts", number);
    effect.summonedTroopLevels = ReadSummonList(node, "summonedTroopLevels", number);
    effect.summonedTroopNations = ReadSummonList(node, "summonedTroopNations", tag);
    // Without nations each key gets DEFAULT, because the lists are matched by position: three keys
    // give three DEFAULT entries.
    if (effect.summonedTroopNations.empty())
        effect.summonedTroopNations.assign(effect.summonedTroopKeys.size(), TagEnum::DEFAULT);
    return effect;
}

}  // namespace

SpellConfig SpellConfig::GetByXml(const BXmlNode& node) {
    SpellConfig spell;
    spell.name = Util::BXmlTagEnumNoEdit(node, "name");
    spell.displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    spell.descriptionID = Util::BXmlLocID(node, "description", "descriptionID", true);
    spell.summonTroops = Util::BXmlBool(node, "summonTroops", false);
    spell.alternate = Util::BXmlBool(node, "alternate", true);
    spell.strongholdSpell = Util::BXmlBool(node, "strongholdSpell", false);
    spell.wwDonatable = Util::BXmlBool(node, "wwDonatable", false);
    spell.generalAbility = Util::BXmlBool(node, "generalAbility", false);
    spell.showTroopFlagContainer = Util::BXmlBool(node, "showTroopFlagContainer", false);
    spell.altSpriteLevel = Util::BXmlInt(node.FindChild("display"), "altSpriteLevel", 0);
    for (const BXmlNode& effect : node.FindChild("config").FindChildren("effect")) {
        if (effect.FindAttributeValue("type") != "summon") continue;
        spell.summonTroopEffect = ReadSummonEffect(effect);
        // The first summon effect counts; later ones are not read.
        break;
    }
    return spell;
}

const SpellConfig* SpellConfig::Get(TagEnum name) {
    return FindConfig(Main::gameConfig().spells, &SpellConfig::name, name);
}

const SummonTroopEffect* SpellConfig::GetSummonTroopEffect(TagEnum name) {
    const SpellConfig* spell = Get(name);
    // Null both for an unknown tactic and for one without a summon effect. Otherwise the pointer
    // leads into the found SpellConfig, not to a copy.
    return spell && spell->summonTroopEffect ? &*spell->summonTroopEffect : nullptr;
}

std::string SpellConfig::GetDisplayName() const {
    return LocMgr::Get(displayNameID);
}

std::string SpellConfig::GetDescription() const {
    return LocMgr::Get(descriptionID);
}

}  // namespace game
