/*
 * Answers what kind of thing a tag stands for, mostly by looking it up in the configuration. An
 * entity counts as a building, blessing or item if its definition has the matching helper
 * configuration, and finer kinds are told by tags on that definition. Tactics are told by flags of
 * their SpellConfig, and a few kinds by fixed tags or by the spelling of the name. Unknown keys
 * don't cause an error: the lookups check for a missing definition and answer false, which a
 * negated test such as HasUpgradeItem turns into true.
 */
#include "world/rules/UtilItemKinds.h"

#include <algorithm>

#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/training/SpellFactoryHelper.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"
#include "progression/collections/CollectibleConfig.h"
#include "progression/library/TechConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/items/ConsumableConfig.h"
#include "world/trade/TradeHelperConfig.h"

namespace game::Util {

namespace {

// Takes the helper configuration as a pointer to a member, so one function serves all of them and
// the null check on the definition stands in one place.
template <class T>
bool DefinitionHas(TagEnum key, HelperConfigRef<T> EntityConfig::*config) {
    const EntityConfig* definition = EntityConfig::Get(key);
    return definition && static_cast<bool>(definition->*config);
}

// Parses the level in a tactic's name. Logs a warning and returns 1 if it isn't a number.
int NumberInName(TagEnum spellType, std::string_view digits) {
    const auto number = ParseNumber<int32_t>(digits);
    if (!number) DBG::Log("The name of the tactic {0} has no level at its end", DBG::WARN, DBG::World, spellType);
    return number.value_or(1);
}

}  // namespace

bool IsResource(TagEnum key) {
    using enum TagEnum;
    // Crowns count as a resource here, so callers that mean only gold, food and oil have to
    // exclude them.
    return key == GOLD || key == FOOD || key == OIL || key == GEMS;
}

bool IsVariablePackage(TagEnum key) {
    using enum TagEnum;
    return key == purchased_gold_variable_amount || key == purchased_food_variable_amount ||
           key == purchased_oil_variable_amount;
}

bool IsCrownPass(TagEnum key) {
    return key == TagEnum::purchased_crown_pass_always_on;
}

bool IsMercContract(TagEnum key) {
    return key == TagEnum::item_mercenary_contract;
}

bool IsMuseumCurrency(TagEnum key) {
    // Passes the name as text and so reaches the overload for strings, not this function again.
    return IsMuseumCurrency(Tag::GetStringFromTag(key));
}

bool IsBlacksmithUpgrade(TagEnum key) {
    const std::string& name = Tag::GetStringFromTag(key);
    // Goes by the ending alone, so a new tag with one of these endings counts as a blacksmith
    // upgrade whatever it is for.
    return name.ends_with("_level") || name.ends_with("_unlocked");
}

// --- definitions

bool KindHasTag(TagEnum kind, TagEnum tag) {
    const EntityConfig* definition = EntityConfig::Get(kind);
    return definition && definition->HasTag(tag);
}

bool IsBuilding(TagEnum key) {
    return DefinitionHas(key, &EntityConfig::buildingHelperConfig);
}

bool IsEventBuilding(TagEnum key) {
    return DefinitionHas(key, &EntityConfig::eventBuildingHelperConfig);
}

bool IsBlessing(TagEnum key) {
    return DefinitionHas(key, &EntityConfig::boostHelperConfig);
}

bool IsEventBlessing(TagEnum key) {
    // The tag alone isn't enough; the definition must also have the boost configuration. The tests
    // for air and barrack units below ask for the tag only.
    return IsBlessing(key) && KindHasTag(key, TagEnum::event_blessing);
}

bool IsAttackBlessing(TagEnum key) {
    return IsBlessing(key) && KindHasTag(key, TagEnum::attack_blessing);
}

bool IsAirUnitsBoost(TagEnum key) {
    return KindHasTag(key, TagEnum::apply_to_air_units);
}

bool IsBarrackUnitsBoost(TagEnum key) {
    return KindHasTag(key, TagEnum::apply_to_barrack_units);
}

bool IsCoalition(TagEnum key) {
    return DefinitionHas(key, &EntityConfig::coalitionHelperConfig);
}

bool IsOffensiveCoalition(TagEnum key) {
    return KindHasTag(key, TagEnum::coalition_offensive);
}

bool IsDefensiveCoalition(TagEnum key) {
    return KindHasTag(key, TagEnum::coalition_defensive);
}

bool IsItem(TagEnum key) {
    return DefinitionHas(key, &EntityConfig::itemHelperConfig);
}

bool IsArtifactToken(TagEnum key) {
    return KindHasTag(key, TagEnum::item_artifact);
}

bool IsGoodyHut(TagEnum key) {
    return DefinitionHas(key, &EntityConfig::goodyHutHelperConfig);
}

bool IsTravelingMerchant(TagEnum key) {
    return DefinitionHas(key, &EntityConfig::travelingMerchantHelperConfig);
}

bool IsPlaceableObject(TagEnum key) {
    return IsBuilding(key) || IsGoodyHut(key) || DefinitionHas(key, &EntityConfig::gatherableHelperConfig);
}

bool NonStoreBuilding(TagEnum key) {
    return KindHasTag(key, TagEnum::non_store_building);
}

bool HasUpgradeItem(TagEnum key) {
    // The tag marks the exceptions, so a key without a definition is said to have an upgrade item.
    return !KindHasTag(key, TagEnum::no_inventory_upgrade_item);
}

bool IsEventTroop(TagEnum key) {
    return KindHasTag(key, TagEnum::event_troop);
}

// --- lists

bool IsCollectible(TagEnum key) {
    return CollectibleConfig::Get(key) != nullptr;
}

bool IsNationalCollectible(TagEnum key) {
    // Every collectible that isn't one of the original trade goods falls in here, including any
    // added to the configuration later.
    return IsCollectible(key) && !CollectibleConfig::IsOriginalTradeGood(key);
}

bool IsConsumable(TagEnum key) {
    return ConsumableConfig::Get(key) != nullptr;
}

bool IsTroop(TagEnum key) {
    return TroopConfig::ValidateType(key);
}

bool IsLibraryTech(const std::string& techId) {
    return TechConfig::TryGet(techId) != nullptr;
}

// --- tactics

const SpellConfig* GetSpellConfig(TagEnum spellName) {
    return SpellConfig::Get(spellName);
}

namespace {

// Reads one flag of a tactic, chosen by a pointer to the member; false if the key is no tactic.
bool TacticIs(TagEnum key, bool SpellConfig::*flag) {
    const SpellConfig* spell = SpellConfig::Get(key);
    return spell && spell->*flag;
}

}  // namespace

bool IsSpell(TagEnum key) {
    return SpellConfig::Get(key) != nullptr;
}

bool IsTroopSpell(TagEnum key) {
    return TacticIs(key, &SpellConfig::summonTroops);
}

bool IsTroopSpell(std::string_view key) {
    return IsTroopSpell(Tag::GetTagFromString(key));
}

bool IsStrongholdSpell(TagEnum key) {
    return TacticIs(key, &SpellConfig::strongholdSpell);
}

bool IsEventTroopSpell(TagEnum key) {
    // Needs both flags. Tag::GetTagDescription relies on this test to let all levels of such a
    // tactic share a description.
    return IsStrongholdSpell(key) && TacticIs(key, &SpellConfig::alternate);
}

bool IsWarAcademyTactic(TagEnum key) {
    // The list of tactics belongs to the definition of the spell factory, so the answer is the
    // same whether or not the player has built one.
    const EntityConfig* factory = EntityConfig::Get(TagEnum::spell_factory);
    const SpellFactoryHelperConfig* config = factory ? factory->spellFactoryHelperConfig.Get() : nullptr;
    return config && std::ranges::count(config->spellTypes, key) > 0;
}

bool IsGeneralAbility(TagEnum key) {
    return TacticIs(key, &SpellConfig::generalAbility);
}

bool ShouldShowTroopFlagContainer(TagEnum key) {
    return TacticIs(key, &SpellConfig::showTroopFlagContainer);
}

bool IsTroopSpellWWDonatable(TagEnum key) {
    return TacticIs(key, &SpellConfig::wwDonatable);
}

// Reads the level from the tag's name. Expedition tactics name an age, which is converted; others
// end in the level itself, so a name ending in "_7" gives 7. Names without a usable number give 1.
int GetTroopSpellLevel(TagEnum spellType) {
    const std::string_view name = Tag::GetStringFromTag(spellType);
    if (name.find("expedition") != std::string_view::npos) {
        constexpr std::string_view AGE = "_age", LEVEL = "level_";
        const size_t from = name.rfind(AGE), end = name.rfind(LEVEL);
        // The last test keeps the length below from going under 0, which would wrap around to a
        // huge unsigned number. The extra 1 is for the character between the age and "level_".
        if (from == std::string_view::npos || end == std::string_view::npos || end < from + AGE.size() + 1) return 1;
        const auto age = ParseNumber<int32_t>(name.substr(from + AGE.size(), end - from - AGE.size() - 1));
        if (!age) return 1;
        // Ages 3 and 4 give level 1, and 5 and 6 give level 2, because the division drops the
        // remainder. From 7 on each age has its own level: 7 gives 3 and 8 gives 4.
        return *age >= 3 && *age <= 6 ? (*age + 1) / 2 - 1 : *age - 4;
    }
    const size_t separator = name.rfind('_');
    // Special deals are ruled out before the end of the name is parsed, so whatever follows their
    // last underscore is not taken for a level.
    if (separator == std::string_view::npos || name.find("special_deal") != std::string_view::npos) return 1;
    return NumberInName(spellType, name.substr(separator + 1));
}

}  // namespace game::Util
