/*
 * Decides whether a unit can be researched now, and opens the window for it or shows a banner with
 * the obstacle. Both entry points first replace a coalition's troop by its coalition, then look up
 * the category and the armory, and give up if either is missing. The conditions come from the
 * ResearchOffer, the armory's slots and the castle's expeditions. Nothing is stored here, so each
 * call sees the current state of the game.
 */
#include "progression/armory/ResearchUtils.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "progression/armory/ArmoryHelper.h"
#include "progression/armory/ResearchCategory.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilItemKinds.h"
#include "world/trade/TradeHelper.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {

namespace {

// Returns what must be researched to upgrade the unit: for a coalition's troops that is the coalition.
TagEnum WhatIsResearched(TagEnum unit) {
    return Util::KindHasTag(unit, TagEnum::coalition_troop) ? ResearchUtils::GetCoalitionForTroop(unit) : unit;
}

ArmoryHelper* FindArmory() {
    const auto armory = TagQuery::First(TagEnum::armory);
    return armory ? armory->Get<ArmoryHelper>() : nullptr;
}

bool IsAway(TagEnum unit) {
    const auto castle = TagQuery::First(TagEnum::castle);
    return castle && castle->IsGeneralOnExpedition(unit);  // also one that hasn't sailed yet
}

// Returns the message why the next level can't be shown, or an empty text if it can.
std::string FindObstacle(TagEnum unit, const ResearchCategory& category, const ResearchOffer& offer) {
    // The first obstacle that applies is the one told, so a general at the maximum hears of that
    // even while away. The name is asked for at level 1 because a tactic or coalition is called
    // the same at every level.
    if (offer.isAtMaximum)
        return category.isTroop ? MiscMessageMgr::GetWithLoc("research_no_more_upgrades")
                                : MiscMessageMgr::GetWithLoc("trainspell_max_level", GetResearchedName(unit, 1));
    if (IsAway(unit)) return MiscMessageMgr::GetWithLoc("research_general_on_expeditions");
    const char* special = ResearchUtils::GetSpecialUnlockText(unit);
    return special ? MiscMessageMgr::GetWithLoc(special) : std::string();
}

}  // namespace

TagEnum ResearchUtils::GetCoalitionForTroop(TagEnum troop) {
    // The first coalition that lists the troop wins; those without a config are passed over.
    for (const TagEnum coalition : GlobalVars::coalitions) {
        const CoalitionHelperConfig* config = CoalitionHelperConfig::Get(coalition);
        if (config && std::ranges::count(config->coalitionTroopTypes, troop) > 0) return coalition;
    }
    return TagEnum::NULL_TAG;
}

bool ResearchUtils::IsResearchAvailableForUnit(TagEnum unit, bool checkForOpenSlots, bool checkUnlocked) {
    // This must come first: the armory's lists, its running research and the offer are all asked
    // about the coalition, not its troop.
    unit = WhatIsResearched(unit);
    const ResearchCategory* category = ResearchCategory::Of(unit);
    const ArmoryHelper* armory = FindArmory();
    if (!category || !armory || armory->IsItemBeingResearched(unit)) return false;
    if (checkForOpenSlots && !armory->HasOpenResearchSlot()) return false;
    const ResearchOffer offer = ResearchOffer::For(unit);
    const bool isGeneral = category->building == TagEnum::castle;
    // A locked general never counts, even if the caller doesn't ask for checkUnlocked; another
    // locked troop does then.
    if (!offer.isUnlocked && (checkUnlocked || isGeneral)) return false;
    if (offer.isAtMaximum || (isGeneral && IsAway(unit))) return false;
    // At least level 1 is demanded, so a requirement of 0 still needs the building: without one
    // the level is 0, and 0 >= 1 fails.
    return category->GetBuildingLevel() >= std::max(offer.requiredLevel, 1);
}

void ResearchUtils::OpenResearchWinForUnit(TagEnum unit) {
    unit = WhatIsResearched(unit);
    const ResearchCategory* category = ResearchCategory::Of(unit);
    ArmoryHelper* armory = FindArmory();
    if (!category || !armory) return;
    EntityController& building = armory->Entity();
    // Research that is already running opens its window for display only, and then no obstacle is
    // looked for.
    const bool displayOnly = armory->IsItemBeingResearched(unit);
    const std::string obstacle = displayOnly ? std::string() : FindObstacle(unit, *category, ResearchOffer::For(unit));
    if (!obstacle.empty()) return GlobalMessage::Add(obstacle);
    // The troop flag is asked before the spell config, and what is left is a coalition. Its window
    // opens only from the callback, after the trade inputs were fetched, and not at all without an
    // embassy that has a TradeHelper.
    if (category->isTroop) return WinMgr::ShowTroopUpgradeWin(unit, building, displayOnly);
    if (Util::GetSpellConfig(unit)) return WinMgr::ShowSpellUpgradeWin(unit, building, displayOnly);
    const auto embassy = TagQuery::First(TagEnum::embassy);
    auto* trade = embassy ? embassy->Get<TradeHelper>() : nullptr;
    if (trade)
        trade->GetAndUpdateCoalitionInputs([unit, displayOnly, armory = engine::Ref(&building)] {
            if (armory) WinMgr::ShowCoalitionUpgradeWin(unit, *armory, displayOnly);
        });
}

int32_t ResearchUtils::GetResearchCostTypeAmountHeld(TagEnum researchCostType) {
    // Consumables are counted in the archive, where a missing player means 0; other types are
    // stats of the home player.
    if (!Util::IsConsumable(researchCostType)) return Main::pm()->GetTotalStat(researchCostType);
    return Main::player() ? Main::player()->GetArchiveInventoryCountForType(researchCostType) : 0;
}

const char* ResearchUtils::GetSpecialUnlockText(TagEnum unit) {
    // Once unlocked, the two generals have no special text either, and FindObstacle then lets
    // their window open.
    if (Main::pm()->IsTroopUnlocked(unit)) return nullptr;
    if (unit == TagEnum::general_sarrik) return "unlock_general_sarrik";
    return unit == TagEnum::general_orvane ? "unlock_general_orvane" : nullptr;
}

}  // namespace game
