/*
 * Turns loot from the server's JSON into LootItem values, stores and restores them in the game's
 * own save form, and finds the name and sprite to show for them. The two readers expect different
 * field names and can't be swapped. Name and sprite are resolved in the same order: a mystery box
 * first, then an artifact, and only then the key itself.
 */
#include "world/items/LootTable.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/StoreSettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "liveops/inbox/MysteryBox.h"
#include "player/PlayerModel.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/wonders/PeaceTreatyConfig.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/rules/UtilItemKeys.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilSpriteNames.h"

namespace game {
namespace {

// Null for a key that isn't an artifact's. The payload is read anew on each call, so callers keep
// the result while they use it.
ArtifactPtr ArtifactOf(const LootItem& item) {
    return Util::IsArtifact(item.key) ? Artifact::GetFromPayload(item.extraData) : nullptr;
}

}  // namespace

LootItem LootItem::GetFromServer(const JsonValue& item) {
    return {.key = item["tag"].ToText(),
            .amount = item["quantity"].ToInt(),
            .level = item["level"].ToInt(),
            .chance = item["percentChance"].ToFloat(),
            .showCase = item["showcase"].ToBool(),
            .extraData = item["jsonPayload"].ToText(),
            .rollNum = item["rollNum"].ToInt()};
}

// The names must stay those that GetSaveObject writes. A field renamed on one side only would be
// lost when a save is loaded.
LootItem LootItem::GetFromBlob(const JsonValue& save) {
    return {.key = save["key"].ToText(),
            .amount = save["amount"].ToInt(),
            .level = save["level"].ToInt(),
            .chance = save["chance"].ToFloat(),
            .showCase = save["showCase"].ToBool(),
            .extraData = save["extraData"].ToText(),
            .rollNum = save["rollNum"].ToInt()};
}

JsonValue LootItem::GetSaveObject() const {
    return JsonValue::MakeMap({{"key", key},
                               {"amount", amount},
                               {"level", level},
                               {"chance", chance},
                               {"showCase", showCase},
                               {"extraData", extraData},
                               {"rollNum", rollNum}});
}

bool LootItem::IsRare() const {
    // The comparison is strict, so a chance equal to the threshold isn't rare.
    return chance < GlobalVars::MysteryBoxRarityThreshold;
}

std::string LootItem::GetDisplayName() const {
    if (const auto box = MysteryBox::OfItem(*this)) return box->displayName;
    if (const auto artifact = ArtifactOf(*this)) return artifact->GetDisplayName();
    const TagEnum tag = Tag::GetTagFromString(key, true);
    // The length of a treaty depends on the player, so without a player model the name comes from
    // the general lookup below.
    if (const PeaceTreatyConfig* treaty = Main::pm() ? PeaceTreatyConfig::Get(tag) : nullptr)
        return UIMarkup::GetTimeString(treaty->GetTreatyLength(*Main::pm(), true)) + " " +
               MiscMessageMgr::GetWithLoc("market_treaty_name_display");
    return WinMgr::GetDisplayNameTextOnly(key, level);
}

std::string LootItem::GetSpriteName() const {
    if (const auto box = MysteryBox::OfItem(*this)) return box->sprite;
    if (const auto artifact = ArtifactOf(*this)) return artifact->Display()->spriteName;
    const TagEnum tag = Tag::GetTagFromString(key, true);
    if (!Util::IsSpell(tag)) return WinMgr::GetInventoryIcon(key, level);
    // A spell's sprite follows the player's level in it. A level of 0, or no player model, counts
    // as 1.
    return Util::GetSpellSpriteName(tag, Main::pm() ? std::max(Main::pm()->GetSpellLevel(tag), 1) : 1);
}

LootTable LootTable::GetFromServer(const JsonValue& table) {
    LootTable loot;
    for (const JsonValue& item : table["guaranteed"].Items())
        if (item.IsMap()) loot.guaranteedItems.push_back(LootItem::GetFromServer(item));
    for (const JsonValue& item : table["possible"].Items())
        if (item.IsMap()) loot.possibleItems.push_back(LootItem::GetFromServer(item));
    loot.numRolls = table["numRolls"].ToInt();
    return loot;
}

void LootTable::SortPossible() {
    // Stable, so items of equal chance keep the server's order: chances of 0.5, 0.1 and 0.5 become
    // 0.1 followed by the two others as they came.
    std::ranges::stable_sort(possibleItems, {}, &LootItem::chance);
}

}  // namespace game
