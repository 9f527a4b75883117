/*
 * Fills the upgrade window's grid with a slot for each thing the next level brings. AddUnlockSlots
 * picks the source by the building's id: units, consumables, or by default larger quantities and
 * the visitor's rewards; recipes follow for every kind. All slots come from AddSlot, which copies
 * the window's template, and AddUnlockSlot adds a click that opens the information about the
 * thing. Nothing is removed here: the window's UpdateUI empties the grid beforehand.
 */
#include <algorithm>

#include "content/MiscMessageMgr.h"
#include "core/NumericFormatter.h"
#include "engine/Pending.h"
#include "player/PlayerModel.h"
#include "ui/ExtensionsWidgets.h"
#include "ui/UpgradeWinHelperBuilding.h"
#include "ui/UtilWidgets.h"
#include "ui/WinMgrInfo.h"
#include "ui/WinMgrUpgrade.h"
#include "world/ConsumableConfig.h"
#include "world/EntityConfig.h"
#include "world/EntityController.h"
#include "world/LootTable.h"
#include "world/TownHallHelper.h"
#include "world/TradeHelperConfig.h"
#include "world/UpgradeHelper.h"
#include "world/UtilItemKinds.h"
#include "world/UtilSpriteNames.h"

// What a building's next level unlocks, as a row of pictures.
namespace game {

namespace {

// Amounts that no picture stands for.
constexpr TagEnum HIDDEN_QUANTITIES[] = {
    TagEnum::TROOPS,
    TagEnum::MERCENARIES,
    TagEnum::SPELLS,
    TagEnum::COLLECTIBLES,
    TagEnum::DONATE,
    TagEnum::TENDS,
    TagEnum::TROOP_SPELLS,
    TagEnum::DONATED_TROOP_SPELLS,
    TagEnum::offensive_missile,
};

// Some offers contain a house of a later age: who bought one has it already.
struct BoughtHouse {
    // The town hall's level before the upgrade, not the one it rises to.
    int level;
    TagEnum stat;
};
constexpr BoughtHouse BOUGHT_HOUSES[] = {
    {8, TagEnum::STAT_STARTER_PACK_PURCHASED},
    {10, TagEnum::STAT_ATOMIC_HOUSE_PURCHASED},
    {13, TagEnum::STAT_DIGITAL_HOUSE_PURCHASED},
};

// True only at the very level in the table: at level 8 with the starter pack bought it holds, at
// level 9 it doesn't, whatever was bought.
bool HasBoughtHouse(const EntityController& townHall) {
    return std::ranges::any_of(BOUGHT_HOUSES, [&](const BoughtHouse& house) {
        return townHall.GetLevel() == house.level && townHall.pm && townHall.pm->GetTotalStat(house.stat) >= 1;
    });
}

// A kind without an EntityConfig is left out as well, so what passes here has a config behind it.
bool IsShownQuantity(TagEnum kind) {
    if (std::ranges::count(HIDDEN_QUANTITIES, kind) > 0 || Util::IsEventBuilding(kind)) return false;
    if (ToText(kind).find("purchased") != std::string::npos) return false;
    const EntityConfig* config = EntityConfig::Get(kind);
    return config && !config->HasTag(TagEnum::hide_item_increases_in_upgrade_win);
}

}  // namespace

engine::SceneObject& UpgradeWinHelperBuilding::AddSlot(const std::string& spriteId, const std::string& text) {
    engine::SceneObject* slot = engine::AddChild(*upgradeWin.upgradesGrid, *upgradeWin.upgradesSlot);
    // The template was switched off in the window's Init, so a copy has to be switched on.
    slot->SetActive(true);
    // A template may lack the picture or the label; the slot is still made and returned.
    if (auto* picture = slot->FindDescendant("FrontSprite"))
        Extensions::SetUISpriteNameUsingXmlId(picture->GetComponent<engine::Image>(), spriteId);
    if (auto* label = slot->FindDescendant("AmountLabel"))
        Extensions::TrySetText(label->GetComponent<engine::Label>(), text);
    return *slot;
}

void UpgradeWinHelperBuilding::AddUnlockSlot(TagEnum kind, const std::string& text) {
    // The kind is captured by value, because the click comes long after this call has returned.
    Util::SetOnClick(&AddSlot(ToText(kind), text), [kind](auto&&...) { WinMgr::ShowInfoWinSimple(kind, 1); });
}

void UpgradeWinHelperBuilding::AddQuantitySlots() {
    const bool isTownHall = ec->HasTag(TagEnum::town_hall);
    for (const auto& [kind, amount] : Levels()->GetQuantityIncreases(ec->GetLevel() + 1)) {
        // Only the house is passed over; the town hall's other increases still get their slots.
        if (isTownHall && kind == TagEnum::house && HasBoughtHouse(*ec)) continue;
        // An increase of 2 reads "+2".
        if (IsShownQuantity(kind)) AddUnlockSlot(kind, "+" + NumericFormatter::ToDelimitedString(amount));
    }
}

// Of a building that trades: what its new recipes make.
void UpgradeWinHelperBuilding::AddRecipeSlots(const std::string& isNew) {
    // Used only inside the loop, so a building that unlocks no recipes never needs this config.
    const auto* trade = ec->c->tradeHelperConfig.Get();
    for (const std::string& name : ec->GetRecipeUnlocks(ec->GetLevel() + 1)) {
        const auto recipe = std::ranges::find(trade->recipes, name, &RecipeConfig::name);
        // A name that isn't in the config, or a recipe without outputs, is passed over. Of several
        // outputs, only the first is pictured.
        if (recipe != trade->recipes.end() && !recipe->outputs.empty()) AddUnlockSlot(recipe->outputs[0].tag, isNew);
    }
}

// What the next age's visitor will bring; until the server has told, a place that waits for it.
void UpgradeWinHelperBuilding::SetupAgeUpRewards() {
    auto* townHall = ec->Get<TownHallHelper>();
    // Lets the default case call this for any building: without a TownHallHelper it ends here.
    if (!townHall || !townHall->HasSupplyDropReward()) return;
    // The refresh is handed over for when the rewards arrive. UpdateUI then clears the grid, and
    // with it the loading slot.
    const auto& rewards = townHall->GetAgeUpRewards(&WinMgr::RefreshUpgradeUI);
    if (rewards.empty()) AddSlot("loading", "…");
    for (const LootItem& reward : rewards)
        AddSlot(Util::GetSpriteName(reward), "x" + NumericFormatter::ToDelimitedString(reward.amount));
}

void UpgradeWinHelperBuilding::AddUnlockSlots() {
    PENDING("technologies that a library's next level unlocks; the new nation that an age allows");
    // Levels() must not be null here; the calls below use it untested.
    const int next = ec->GetLevel() + 1;
    const std::string isNew = MiscMessageMgr::GetWithLoc("upgrade_window_new_unit");
    const auto unlocks = Levels()->GetUnlocks(next);
    switch (ec->entityId) {
        case TagEnum::armory:
            // The armory shows both lists in full, first the unlocks, then the new troops.
            for (TagEnum unit : unlocks) AddUnlockSlot(unit, isNew);
            for (const auto& [unit, level] : Levels()->GetNewTroops(next)) AddUnlockSlot(unit, isNew);
            break;
        case TagEnum::oil_barracks:
        case TagEnum::air_barracks:
            // Only what is in both lists: with unlocks A and B and new troops B and C, B alone
            // gets a slot.
            for (const auto& [unit, level] : Levels()->GetNewTroops(next))
                if (std::ranges::count(unlocks, unit) > 0) AddUnlockSlot(unit, isNew);
            break;
        case TagEnum::fort:
        case TagEnum::spell_factory:
            for (TagEnum unit : unlocks) AddUnlockSlot(unit, isNew);
            break;
        case TagEnum::library:
            // Nothing of its own, but the recipes after the switch still apply.
            break;
        case TagEnum::archive:
            // These slots go through AddSlot and so take no click. Picture and name depend on the
            // item's level, and an item without a config is left out.
            for (const auto& [item, level] : ec->GetNewConsumables())
                if (const ConsumableConfig* config = ConsumableConfig::Get(item))
                    AddSlot(config->GetLevelSpriteName(level), config->GetLevelDisplayName(level));
            break;
        default:
            AddQuantitySlots();
            SetupAgeUpRewards();
    }
    // Outside the switch, so that a building of any kind shows the recipes it gains.
    AddRecipeSlots(isNew);
}

}  // namespace game
