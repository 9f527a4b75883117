/*
 * Fills the grid of the upgrade window with slots that preview a building's next level.
 * AddUnlockSlots is the entry: it takes the current level plus one, chooses by entityId which
 * lists of the EntityController to read, and ends with the recipe outputs. The other methods turn
 * list entries into slots through AddNewSlot or AddSlot, which build them from a template of the
 * window, and then usually call an Init method that ties the slot to its unit, spell, tech, item
 * or building. The gift of a town hall's next age is fetched, so a loading placeholder may stand
 * in for it.
 */
#include <algorithm>

#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "config/settings/CitySettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "ui/info/InfoWinTroopController.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "world/buildings/TownHallHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/items/ConsumableConfig.h"
#include "world/items/LootTable.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilSpriteNames.h"
#include "world/upgrades/windows/UpgradeWinHelperBuilding.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// The unlocks of a building's next level, as a row of pictures.
namespace game {

namespace {

// Amounts that have no picture and aren't shown.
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

// A kind has to pass four tests: it isn't in the list above or an event building, its text doesn't
// contain "purchased", it has an EntityConfig, and that config lacks the hiding tag. A kind
// without a config counts as not shown, which also keeps the tag test from reading a null pointer.
bool IsShownQuantity(TagEnum kind) {
    if (std::ranges::count(HIDDEN_QUANTITIES, kind) > 0 || Util::IsEventBuilding(kind)) return false;
    if (ToText(kind).find("purchased") != std::string::npos) return false;
    const EntityConfig* config = EntityConfig::Get(kind);
    return config && !config->HasTag(TagEnum::hide_item_increases_in_upgrade_win);
}

// The lookup has no fallback: the slot must have a descendant of this name that carries a Part
// component, since both results are dereferenced at once. Renaming a child in the slot template
// means changing the name here too.
template <class Part>
Part& PartOfSlot(const InfoWinTroopController& slot, const char* name) {
    return *slot.Object().FindDescendant(name)->GetComponent<Part>();
}

// Activates the label as well as filling it, so it shows even if the template has it switched off.
void SetSlotText(const InfoWinTroopController& slot, const char* label, const std::string& text) {
    auto& part = PartOfSlot<engine::Label>(slot, label);
    part.SetText(text);
    part.Object().SetActive(true);
}

// A tactic that summons troops may show the first of them on a flag, in place of its own picture.
void ShowSummonedOnFlag(const InfoWinTroopController& slot, TagEnum kind) {
    // The summon effect is only looked up for kinds that use the flag; for others the pointer
    // stays null and the slot keeps its own picture.
    const auto* summons = Util::ShouldShowTroopFlagContainer(kind) ? SpellConfig::GetSummonTroopEffect(kind) : nullptr;
    if (!summons || summons->summonedTroopKeys.empty()) return;
    // The lists of keys, levels and nations are read at index 0, for the first troop. Levels and
    // nations may be empty even when there is a key, so a missing level counts as 1.
    const int level = summons->summonedTroopLevels.empty() ? 1 : summons->summonedTroopLevels[0];
    const std::string nation = summons->summonedTroopNations.empty() ? "" : ToText(summons->summonedTroopNations[0]);
    slot.picture->Object().SetActive(false);
    slot.Object().FindDescendant("TroopFlagContainer")->SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(&PartOfSlot<engine::Image>(slot, "TroopSprite"),
                                          Util::GetUnitSpriteName(summons->summonedTroopKeys[0], level, nation));
}

// Only the later levels of a technology have a number at the end of their names.
bool IsLaterTechLevel(const std::string& name) {
    // Looks at the last character alone: a name ending in "3" is a later level, while one ending
    // in a letter or in "1" is not. The empty test must come first, because back() on an empty
    // string is undefined.
    return !name.empty() && name.back() >= '2' && name.back() <= '5';
}

}  // namespace

// Works on its own list of pairs of kind and increase, and drops the kinds that IsShownQuantity
// rejects. The order of the rest is kept.
std::vector<std::pair<TagEnum, int>> WinMgr::GetShownQuantityIncreases(const EntityController& building, int level) {
    auto increases = building.GetQuantityIncreases(level);
    std::erase_if(increases, [](const auto& increase) { return !IsShownQuantity(increase.first); });
    return increases;
}

// Gives back the slot so that the caller can set its label and call the Init method that fits its
// content; this method does neither.
InfoWinTroopController& UpgradeWinHelperBuilding::AddSlot(const engine::SceneObject& slotTemplate,
                                                          const std::string& spriteId) const {
    return InfoWinTroopController::Add(*upgradeWin.upgradesGrid, slotTemplate, spriteId);
}

// For things that are new rather than more numerous: the label that holds a number in
// AddQuantitySlots says "new" here. Techs use a template of their own.
InfoWinTroopController& UpgradeWinHelperBuilding::AddNewSlot(const std::string& spriteId, bool isTech) const {
    InfoWinTroopController& slot = AddSlot(isTech ? *upgradeWin.techSlot : *upgradeWin.upgradesSlot, spriteId);
    slot.amountLabel->SetText(MiscMessageMgr::GetWithLoc("upgrade_window_new_unit"));
    return slot;
}

void UpgradeWinHelperBuilding::AddTroopSlot(TagEnum unit, int level) const {
    AddNewSlot(Util::GetUnitSpriteName(unit, level)).InitTroop(unit, level);
}

void UpgradeWinHelperBuilding::AddArmoryUpgradeUnlocksSlots(int next) const {
    // Unlocked units come without a level and are shown at 1, while the new troops bring their own
    // level. Both lists are added in full, unlike in the barracks.
    for (TagEnum unit : ec->GetUnlocks(next)) AddTroopSlot(unit, 1);
    for (const auto& [unit, level] : ec->GetNewTroops(next)) AddTroopSlot(unit, level);
}

void UpgradeWinHelperBuilding::AddBarrackUpgradeUnlocksSlots(int next) const {
    // GetNewTroops supplies the level and the unlocks act as a filter, so a troop that is in just
    // one of the two lists gets no slot.
    const std::vector<TagEnum> unlocks = ec->GetUnlocks(next);
    for (const auto& [unit, level] : ec->GetNewTroops(next))
        if (std::ranges::count(unlocks, unit) > 0) AddTroopSlot(unit, level);
}

void UpgradeWinHelperBuilding::AddFortUpgradeUnlocksSlots(int next) const {
    for (TagEnum general : ec->GetUnlocks(next)) AddTroopSlot(general, 1);
}

void UpgradeWinHelperBuilding::AddSpellFactoryUpgradeUnlocksSlots(int next) const {
    for (TagEnum spell : ec->GetUnlocks(next)) AddNewSlot(ToText(spell)).InitSpell(spell, 1);
}

void UpgradeWinHelperBuilding::AddLibraryUpgradeUnlocksSlots(int next) const {
    // Later levels of a tech are left out, so the row shows a tech where it first appears and not
    // its improvements.
    for (const std::string& tech : ec->GetTechUnlocks(next))
        if (!IsLaterTechLevel(tech)) AddNewSlot(tech, true).InitTech(tech);
}

void UpgradeWinHelperBuilding::AddArchiveUnlockSlots() const {
    for (const auto& [kind, level] : ec->GetNewConsumables()) {
        const ConsumableConfig* config = ConsumableConfig::Get(kind);
        // A consumable without a config has no sprite name to ask for, so it is skipped.
        if (!config) continue;
        // The slot wants a loot item, so one is made up from the kind and level just for the
        // display.
        LootItem item;
        item.key = ToText(kind);
        item.level = level;
        AddNewSlot(config->GetLevelSpriteName(level)).InitLikeMysteryBox(item);
    }
}

void UpgradeWinHelperBuilding::AddQuantitySlots(int next) const {
    for (const auto& [kind, amount] : WinMgr::GetShownQuantityIncreases(*ec, next)) {
        InfoWinTroopController& slot = AddSlot(*upgradeWin.upgradesSlot, ToText(kind));
        // The number is the increase and not the new total: if a level allows 2 more of a
        // building, the label says 2.
        slot.amountLabel->SetText(NumericFormatter::ToDelimitedString(amount));
        slot.InitBuilding(kind, 1);
    }
}

// Adds the outputs of a trade building's new recipes.
void UpgradeWinHelperBuilding::AddRecipeSlots(int next) const {
    for (const std::string& recipe : ec->GetRecipeUnlocks(next)) {
        const TagEnum output = ec->GetRecipeOutput(recipe);
        InfoWinTroopController& slot = AddNewSlot(ToText(output));
        // Mercenary camps show the output as a troop at its upgrade level, temples and embassies
        // show the recipe itself. For other buildings the slot keeps just the picture and the
        // "new" label from AddNewSlot.
        if (ec->HasTag(TagEnum::mercenary_camp))
            slot.InitTroop(output, TroopConfig::GetUpgradeLevel(output));
        else if (ec->HasTag(TagEnum::temple) || ec->HasTag(TagEnum::embassy))
            slot.InitRecipe(recipe, *ec);
    }
}

void UpgradeWinHelperBuilding::AddRewardSlot(const LootItem& reward) const {
    InfoWinTroopController& slot = AddSlot(*upgradeWin.upgradesSlot, reward.GetSpriteName());
    ShowSummonedOnFlag(slot, Tag::GetTagFromString(reward.key, true));
    // A gift has its own amount label, written as "x5" for five, so the usual one is hidden to
    // avoid two texts.
    slot.amountLabel->Object().SetActive(false);
    SetSlotText(slot, "GiftLabel", MiscMessageMgr::GetWithLoc("action_free"));
    SetSlotText(slot, "GiftAmountLabel", "x" + NumericFormatter::ToDelimitedString(reward.amount));
    slot.InitLikeMysteryBox(reward);
}

// The gift of the next age's visitor; a placeholder until the server has answered.
void UpgradeWinHelperBuilding::SetupAgeUpRewards() const {
    // The list may be empty on the first call. The callback refreshes the upgrade window later,
    // and does nothing if that window is no longer active.
    const std::vector<LootItem> rewards = ec->GetAgeUpRewards(&WinMgr::RefreshUpgradeUI);
    for (const LootItem& reward : rewards) AddRewardSlot(reward);
    if (!rewards.empty()) return;
    engine::SceneObject* slot = engine::AddChild(*upgradeWin.upgradesGrid, *upgradeWin.upgradesSlot);
    slot->SetActive(true);
    // The placeholder is a bare copy of the template without a sprite or an Init call, so the
    // parts that would show content are switched off.
    for (const char* part : {"FrontSprite", "AmountLabel", "infoButton"}) slot->FindDescendant(part)->SetActive(false);
    slot->FindDescendant("LoadingSprite")->SetActive(true);
}

void UpgradeWinHelperBuilding::AddUnlockSlots() const {
    // The lists are asked for by the level to be reached: a building at level 4 shows what level 5
    // brings.
    const int next = ec->GetLevel() + 1;
    switch (ec->entityId) {
        case TagEnum::armory:
            AddArmoryUpgradeUnlocksSlots(next);
            break;
        case TagEnum::oil_barracks:
        case TagEnum::air_barracks:
            AddBarrackUpgradeUnlocksSlots(next);
            break;
        case TagEnum::fort:
            AddFortUpgradeUnlocksSlots(next);
            break;
        case TagEnum::spell_factory:
            AddSpellFactoryUpgradeUnlocksSlots(next);
            break;
        case TagEnum::library:
            AddLibraryUpgradeUnlocksSlots(next);
            break;
        case TagEnum::archive:
            AddArchiveUnlockSlots();
            break;
        case TagEnum::town_hall:
            // The town hall can show three groups: the change of nation if the next level is the
            // age for it, then the quantities, then the gift if a supply drop exists for the next
            // age.
            if (next == GlobalVars::NATION_CHANGE_AGE) AddNewSlot("change_nation").InitRevolution();
            AddQuantitySlots(next);
            if (TownHallHelper::FindSupplyDropOfAge(ec->GetAge() + 1)) SetupAgeUpRewards();
            break;
        default:
            // Quantities appear for the town hall and for buildings without a case of their own.
            // Giving a building its own case therefore drops them unless that case adds them too.
            AddQuantitySlots(next);
    }
    // Outside the switch, so recipes are added whatever the building is.
    AddRecipeSlots(next);
}

}  // namespace game
