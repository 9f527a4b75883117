/*
 * Makes the small tiles of unit lists and decides what their info buttons open. Add copies the
 * template into a list, then one of the Init methods packs the ids or copies it needs into a
 * function, and SetInfo puts that on the button. Most lookups wait until the tap, so the page
 * reflects the configuration and player at that moment.
 */
#include "ui/info/InfoWinTroopController.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopModel.h"
#include "config/settings/CitySettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "liveops/offers/SaleItem.h"
#include "player/PlayerModel.h"
#include "progression/library/TechConfig.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/items/LootTable.h"
#include "world/rules/UtilItemKinds.h"
#include "world/trade/TradeHelperConfig.h"

namespace game {
namespace {

const engine::TemplateComponent<InfoWinTroopController> s_infoWinTroop("InfoWinTroopController");

// Looks the troop up at the time of the tap; a type without configuration opens no page.
void ExplainTroop(TagEnum type, int level, TagEnum nation, TagEnum troopTactic) {
    if (const auto troop = TroopConfig::Get(type)) WinMgr::ShowTroopInfoWin(*troop, level, nation, troopTactic);
}

// A tactic that brings troops is explained by the army marker page, which takes no level, so level
// matters only for the spell page.
void ExplainTactic(TagEnum spell, int level, bool bringsTroops) {
    bringsTroops ? WinMgr::ShowArmyMarkerInfoWin(spell) : WinMgr::ShowSpellInfoWin(spell, level);
}

// Goes by the tag's text and is case-sensitive. It serves the InitSpell that is given a level; the
// other one asks Util::IsTroopSpell.
bool IsNamedSummon(TagEnum spell) {
    return ToText(spell).find("summon") != std::string::npos;
}

}  // namespace

InfoWinTroopController& InfoWinTroopController::Add(engine::SceneObject& list, const engine::SceneObject& tileTemplate,
                                                    const std::string& imageId) {
    engine::SceneObject* object = engine::AddChild(list, tileTemplate);
    object->SetName(imageId);
    object->SetActive(true);
    // The template must carry this component, because the result is dereferenced straight away.
    auto& tile = *object->GetComponent<InfoWinTroopController>();
    Extensions::SetUISpriteNameUsingXmlId(tile.picture, imageId);
    return tile;
}

// The page that opens may destroy this very tile, so the handler needs nothing of it.
void InfoWinTroopController::SetInfo(std::function<void()> show, InfoReturnTarget previous) {
    // Both values are moved into the handler, so it owns what it uses. The page is opened first
    // and the way back is set afterwards, for the page now showing.
    Util::SetOnClick(infoButton, engine::Callback<>([show = std::move(show), previous = std::move(previous)] {
                         show();
                         // Without a target, the closing behaviour is left alone.
                         if (previous.IsSet()) WinMgr::SetInfoWinCloseOverride(previous);
                     }));
}

void InfoWinTroopController::InitTroop(TagEnum type, int level, TagEnum nation, InfoReturnTarget previous) {
    // Read before previous is moved from in the call below, as a moved-from object can't be relied
    // on to keep its tag.
    const TagEnum troopTactic = previous.overrideTag;
    // An empty callback replaces the handler, so a tile for something that isn't a troop doesn't
    // keep an older action.
    if (!Util::IsTroop(type)) return Util::SetOnClick(infoButton, {});
    SetInfo([=] { ExplainTroop(type, level, nation, troopTactic); }, std::move(previous));
}

// Keeps a copy of the model, so the page shows the type, level and nation that the tile was made
// with, even if the caller's list has changed or gone.
void InfoWinTroopController::InitTroopModel(const TroopModel& model, InfoReturnTarget previous) {
    if (!Util::IsTroop(model.troopType)) return Util::SetOnClick(infoButton, {});
    SetInfo([model] { ExplainTroop(model.troopType, model.level, model.nation, TagEnum::NULL_TAG); },
            std::move(previous));
}

void InfoWinTroopController::InitSpell(TagEnum spell, InfoReturnTarget previous) {
    // The player's level is read inside the handler, so an upgrade made while the list is open
    // shows up on the next tap.
    SetInfo([spell] { ExplainTactic(spell, Main::pm()->GetSpellLevel(spell), Util::IsTroopSpell(spell)); },
            std::move(previous));
}

void InfoWinTroopController::InitSpell(TagEnum spell, int level) {
    // Here the level is fixed when the tile is set up.
    SetInfo([spell, level] { ExplainTactic(spell, level, IsNamedSummon(spell)); });
}

void InfoWinTroopController::InitTech(std::string techId) {
    // Keeps the id and not a pointer to the configuration. An id that no longer resolves makes the
    // tap do nothing.
    SetInfo([techId = std::move(techId)] {
        if (const TechConfig* tech = TechConfig::TryGet(techId)) WinMgr::ShowTechInfoWin(*tech);
    });
}

void InfoWinTroopController::InitRecipe(std::string recipeName, const EntityController& building) {
    // Remembers the kind of building instead of the building itself, which may be gone by the time
    // of the tap. The recipe is then searched by name among that kind's trades, and nothing opens
    // if either is missing.
    SetInfo([recipeName = std::move(recipeName), kind = building.entityId] {
        const TradeHelperConfig* trade = EntityConfig::Get(kind)->tradeHelperConfig.Get();
        if (!trade) return;
        const auto recipe = std::ranges::find(trade->recipes, recipeName, &RecipeConfig::name);
        if (recipe != trade->recipes.end()) WinMgr::ShowRecipeInfoWin(*recipe);
    });
}

void InfoWinTroopController::InitBlessing(TagEnum blessing, bool showBlessingBonus) {
    SetInfo([=] { WinMgr::ShowBlessingInfoWin(blessing, 1, showBlessingBonus); });
}

void InfoWinTroopController::InitBuilding(TagEnum kind, int level) {
    SetInfo([=] { WinMgr::ShowInfoWinSimple(kind, level); });
}

void InfoWinTroopController::InitRevolution() {
    SetInfo([] {
        // The texts and the name of the age are fetched on the tap, not when the tile is made.
        WinMgr::ShowOkClosePopup(
            MiscMessageMgr::GetWithLoc("action_icon_revolution_title"),
            MiscMessageMgr::GetWithLoc("action_icon_revolution_body", Age::GetAgeName(GlobalVars::NATION_CHANGE_AGE)),
            {}, MiscMessageMgr::GetWithLoc("popup_ok"));
    });
}

void InfoWinTroopController::InitLikeMysteryBox(const LootItem& item) {
    // Captures the item by value, as the caller's reference needn't outlive this call.
    SetInfo([item] { WinMgr::ShowInfo(item); });
}

void InfoWinTroopController::InitSaleItem(const SaleItem& item) {
    SetInfo([item] { WinMgr::ShowInfo(item); });
}

}  // namespace game
