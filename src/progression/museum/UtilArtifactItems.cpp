/*
 * Serves the inventory and the currency window with what they need from the museum. Before an item
 * is used, one function names the reason a new artifact can't be taken; two others pass the item
 * on to ArtifactCrafting, with the same callback to show the result. The last gathers what a
 * currency can be spent on, from the game's configuration and the home player's discounts. Nothing
 * is stored here, so each call reflects the current state.
 */
#include "progression/museum/UtilArtifactItems.h"

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/ArtifactCrafting.h"
#include "progression/museum/UtilArtifacts.h"
#include "progression/museum/windows/WinMgrArtifacts.h"

namespace game::Util {

// Returns a text key, not the text itself. A lack of room is reported before a crafting in flight,
// so with both only the first is named.
const char* GetArtifactTokenRefusal() {
    if (!ArtifactCrafting::CapCheck(ArtifactCategory::ALL)) return "museum_craft_not_enough_room";
    // The artifact that is being crafted will need a place, too.
    return ArtifactCrafting::IsInFlight() ? "settings_please_wait" : nullptr;
}

void CraftArtifactOfItem(const ItemEffect& effect) {
    ArtifactCrafting::CraftForItem(effect, WinMgr::ShowCrafted);
}

void TakeLegendOfItem(const std::string& item) {
    ArtifactCrafting::TakeLegend(item, WinMgr::ShowCrafted);
}

// Lists all uses, including crafting several artifacts at once and restoring those of the lowest quality.
std::vector<MuseumCurrencyUse> GetMuseumCurrencyUses(TagEnum currency) {
    const GameConfig& config = Main::gameConfig();
    std::vector<MuseumCurrencyUse> uses;
    for (const ArtifactCraftableCategory& entry : config.artifactCraftingConfig->craftableCategories)
        if (entry.costKey == currency)
            uses.push_back(
                {MiscMessageMgr::GetWithLoc(entry.category == ArtifactCategory::ALL_MULTI ? "craft_artifact_multi_label"
                                                                                          : "craft_artifact_label",
                                            config.artifactCraftingConfig->QuantityOf(entry.category)),
                 {{currency, entry.cost}}});
    // The currency is tested in the loop's condition, so others skip the loop. It stops below the
    // highest level, which has no next step: with a maximum of 5, levels 1 to 4 give the costs,
    // under the titles 2 to 5.
    for (int32_t level = 1; currency == TagEnum::ARTIFACT_LEVELUP1 && level < ArtifactModifier::MaxLevel(); ++level) {
        const int32_t cost = config.artifactLevelingConfig->GetNextLevelResourceCost(level);
        uses.push_back({MiscMessageMgr::GetWithLoc("artifact_bonus_level", level + 1),
                        {{currency, GetArtifactModifiedResourceAmount(cost, currency, *Main::pm())}}});
    }
    // The stars are one above the quality that an upgrade is listed under, as it leads to the
    // next: an entry under value 2 gets 3.
    for (const auto& [quality, upgrade] : GetArtifactUpgradesContaining(currency))
        uses.push_back({MiscMessageMgr::GetWithLoc("museum_upgrade_button"), GetArtifactUpgradeCosts(upgrade),
                        static_cast<int>(quality) + 1});
    return uses;
}

}  // namespace game::Util
