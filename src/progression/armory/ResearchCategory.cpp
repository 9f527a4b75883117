/*
 * Ties a researchable unit to one of six categories and works out what its next level costs.
 * ResearchCategory::Of looks the unit up in the armory config's lists, and ResearchOffer::For uses
 * the category it finds to choose between the troop, tactic and coalition makers, which read the
 * player's state and the matching config. The table of categories is constant and handed out by
 * reference or pointer, so callers may keep what they get. The free functions at the end go by the
 * kind of unit alone and need no category.
 */
#include "progression/armory/ResearchCategory.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "progression/armory/ArmoryHelperConfig.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilSpriteNames.h"
#include "world/rules/UtilUnlocks.h"

namespace game {

namespace {

using Lists = ArmoryHelperConfig;

// The position of a row is the index that At() takes. A new row needs a list in
// ArmoryHelperConfig, and isTroop must fit the list's contents, because ResearchOffer::For sends
// its units to TroopOffer on that flag alone.
constexpr ResearchCategory RESEARCH_CATEGORIES[] = {
    {&Lists::troopTypes, TagEnum::armory, nullptr, "research_troops", "research_choose_troop", true,
     "research_win_troops_click"},
    {&Lists::spellTypes, TagEnum::spell_factory, "war_academy_postfix", "research_spells", "research_choose_tactic",
     false, "research_win_spells_click"},
    {&Lists::generalTypes, TagEnum::castle, "castle_postfix", "research_generals", "research_choose_general", true,
     "research_win_generals_click"},
    {&Lists::factoryTypes, TagEnum::oil_barracks, "factory_postfix", "research_factory", "research_choose_factory",
     true, "research_win_factory_click"},
    {&Lists::aircraftTypes, TagEnum::air_barracks, "airstrip_postfix", "research_aircraft", "research_choose_aircraft",
     true, "research_win_aircraft_click"},
    {&Lists::coalitionTypes, TagEnum::embassy, "embassy_postfix", "research_coalitions", "research_choose_coalition",
     false, "research_win_coalitions_click"},
};

// Makes the offer for a troop or general. At the maximum it returns early, with level and
// requiredLevel filled but price, time and experience left at their defaults.
ResearchOffer TroopOffer(TagEnum troop, const PlayerModel& player) {
    ResearchOffer offer;
    offer.isUnlocked = player.IsTroopUnlocked(troop);
    // A locked troop is never at its maximum, so it goes on to get a price.
    offer.isAtMaximum = offer.isUnlocked && TroopConfig::UnitAtMaxLevel(troop);
    offer.level = TroopConfig::GetNextLevel(troop);
    offer.requiredLevel = Util::GetBlacksmithRequirement(troop);
    if (offer.isAtMaximum) return offer;
    offer.resource = TroopConfig::GetResearchCostType(troop);
    offer.amount = TroopConfig::GetResearchCostAmount(troop);
    offer.originalAmount = TroopConfig::GetOriginalResearchCostAmount(troop);
    offer.percentDiscount = TroopConfig::GetResearchCostPercentDiscount(troop);
    offer.time = TroopConfig::GetResearchTime(troop);
    offer.timeScale = TroopConfig::GetResearchTimeScale(troop);
    offer.xp = TroopConfig::GetUpgradeXP(troop, offer.level);
    return offer;
}

// Makes the offer for a tactic. isUnlocked isn't touched and keeps its default of true, so a
// tactic never counts as locked.
ResearchOffer TacticOffer(TagEnum tactic, const PlayerModel& player) {
    ResearchOffer offer;
    // With the tactic at level 3 the offer leads to level 4; the experience below is read from
    // that level's config.
    offer.level = player.GetSpellLevel(tactic) + 1;
    offer.isAtMaximum = SpellMgr::IsMaxLevel(tactic);
    offer.requiredLevel = Util::GetTempleRequirement(tactic);
    if (offer.isAtMaximum) return offer;
    offer.resource = SpellMgr::GetUpgradeCostKey(tactic);
    offer.amount = SpellMgr::GetUpgradeCostAmount(tactic);
    offer.originalAmount = SpellMgr::GetOriginalUpgradeCostAmount(tactic);
    offer.percentDiscount = SpellMgr::GetUpgradePercentDiscount(tactic);
    offer.time = SpellMgr::GetUpgradeTime(tactic);
    offer.timeScale = SpellMgr::GetUpgradeTimeScale(tactic);
    const SpellLevelConfig* next = SpellConfig::Get(tactic)->GetSpellLevel(offer.level);
    // A level without a config brings no experience.
    offer.xp = next ? next->xp : 0;
    return offer;
}

ResearchOffer CoalitionOffer(TagEnum coalition, const PlayerModel& player) {
    ResearchOffer offer;
    const CoalitionHelperConfig* config = CoalitionHelperConfig::Get(coalition);
    offer.level = player.GetCoalitionLevel(coalition) + 1;
    // A coalition without a config counts as finished, which also keeps the calls on config below
    // from meeting null. With a maximum of 10, level 9 gives 10 and is still offered, while level
    // 10 gives 11 and isn't.
    offer.isAtMaximum = !config || offer.level > config->GetMaxLevel();
    offer.requiredLevel = Util::GetEmbassyRequirement(coalition);
    if (offer.isAtMaximum) return offer;
    offer.resource = config->GetResearchResourceKey(offer.level);
    offer.amount = config->GetResearchResourceAmount(offer.level);
    offer.originalAmount = config->GetOriginalResearchResourceAmount(offer.level);
    offer.percentDiscount = config->GetResearchPercentDiscount(offer.level);
    offer.time = config->GetResearchTime(offer.level);
    offer.timeScale = config->GetResearchTimeScale(offer.level);
    offer.xp = config->GetXP(offer.level);
    return offer;
}

}  // namespace

std::span<const ResearchCategory> ResearchCategory::All() {
    return RESEARCH_CATEGORIES;
}

// Takes any index: with six rows, -1 gives the first and 9 gives the last.
const ResearchCategory& ResearchCategory::At(int32_t index) {
    const auto last = static_cast<int32_t>(std::size(RESEARCH_CATEGORIES)) - 1;
    return RESEARCH_CATEGORIES[std::clamp(index, 0, last)];
}

const ResearchCategory* ResearchCategory::Of(TagEnum unit) {
    // The lists come from the config of the armory kind, not from a building the player owns, so a
    // category is found even before there is an armory.
    const EntityConfig* definition = EntityConfig::Get(TagEnum::armory);
    const ArmoryHelperConfig* armory = definition ? definition->armoryHelperConfig.Get() : nullptr;
    if (!armory || unit == TagEnum::NULL_TAG) return nullptr;
    // If a unit is in several lists, the first row of the table wins.
    for (const ResearchCategory& category : RESEARCH_CATEGORIES)
        if (std::ranges::count(category.KindsOf(*armory), unit) > 0) return &category;
    return nullptr;
}

EntityController* ResearchCategory::FindBuilding() const {
    EntityController* best = nullptr;
    // Only a strictly higher level replaces the best so far, so among equals the first one found
    // stays.
    for (const auto& found : TagQuery::All(building))
        if (found && !found->IsEventBuilding() && (!best || found->GetLevel() > best->GetLevel())) best = found.Get();
    return best;
}

int32_t ResearchCategory::GetBuildingLevel() const {
    const EntityController* found = FindBuilding();
    return found ? found->GetLevel() : 0;
}

std::string ResearchCategory::GetBuildingName() const {
    return buildingName ? MiscMessageMgr::GetWithLoc(buildingName) : Util::GetDisplayName(building);
}

ResearchOffer ResearchOffer::For(TagEnum unit) {
    // The player is tested first, so the makers below can dereference Main::pm().
    const ResearchCategory* category = Main::pm() ? ResearchCategory::Of(unit) : nullptr;
    if (!category) return {};
    if (category->isTroop) return TroopOffer(unit, *Main::pm());
    // A category that isn't for troops holds tactics or coalitions; having a spell config tells
    // them apart.
    return Util::GetSpellConfig(unit) ? TacticOffer(unit, *Main::pm()) : CoalitionOffer(unit, *Main::pm());
}

std::string GetResearchedName(TagEnum unit, int32_t level) {
    // The level matters for troops only; the other two branches ignore it.
    if (const SpellConfig* tactic = Util::GetSpellConfig(unit)) return tactic->GetDisplayName();
    return Util::IsTroop(unit) ? TroopConfig::GetDisplayName(unit, level) : Util::GetDisplayName(unit);
}

std::string GetResearchedPicture(TagEnum unit, int32_t level) {
    return Util::IsTroop(unit) ? Util::GetUnitSpriteName(unit, level) : ToText(unit);
}

std::string GetResearchedDescription(TagEnum unit, int32_t level) {
    if (Util::IsTroop(unit)) return TroopConfig::GetDescription(unit, level);
    const SpellConfig* tactic = Util::GetSpellConfig(unit);
    return tactic ? tactic->GetDescription() : Util::GetDescription(unit);
}

// Needs the home player to exist, as Main::pm() is dereferenced at once. What is neither a tactic
// nor a troop is taken for a coalition.
int32_t GetResearchedLevel(TagEnum unit) {
    const PlayerModel& player = *Main::pm();
    if (Util::GetSpellConfig(unit)) return player.GetSpellLevel(unit);
    return Util::IsTroop(unit) ? player.GetTroopLevel(unit) : player.GetCoalitionLevel(unit);
}

}  // namespace game
