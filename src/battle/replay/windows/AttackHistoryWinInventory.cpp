/*
 * Sorts items into the five inventory sub-tabs of the attack history window. An item's text id is
 * turned into a tag, whose entity config may name a category outright. Failing that, the kind of
 * tag, the helper configs it carries and the item's effects decide. The category read from the
 * config thus overrides the rules in code, and what no rule claims lands in MISC_TAB.
 */
#include "battle/replay/windows/AttackHistoryWinController.h"

#include <algorithm>

#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperTypes.h"
#include "world/items/ItemHelperConfig.h"
#include "world/rules/UtilItemKinds.h"

namespace game {

using SubTab = AttackHistoryWinController::INVENTORY_SUB_TABS;

// The names are indexed by the enum's value, so their order must match INVENTORY_SUB_TABS, and a
// new sub-tab needs a name here too.
std::string_view AttackHistoryWinController::GetSubTabName(SubTab tab) {
    constexpr std::string_view NAMES[] = {"CHEST_TAB", "RESOURCE_TAB", "BUILDING_TAB", "COMBAT_TAB", "MISC_TAB"};
    return NAMES[static_cast<size_t>(tab)];
}

// MISC_TAB stays when the attribute is absent or holds a word that isn't in the table.
InventoryCategoryHelperConfig::InventoryCategoryHelperConfig(const BXmlNode& node) : category(SubTab::MISC_TAB) {
    struct Name {
        std::string_view text;
        SubTab tab;
    };
    constexpr Name NAMES[] = {{"resource", SubTab::RESOURCE_TAB},
                              {"building", SubTab::BUILDING_TAB},
                              {"chest", SubTab::CHEST_TAB},
                              {"combat", SubTab::COMBAT_TAB}};
    std::string text = Util::BXmlString(node, "category", "");
    // Lowers ASCII capitals only, so "Chest" and "CHEST" both match "chest" whatever the locale.
    std::ranges::transform(text, text.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; });
    for (const Name& name : NAMES)
        if (name.text == text) category = name.tab;
}

// An item's first effect decides in which sub-tab it is listed.
static SubTab GetCategoryOfEffect(const ItemHelperConfig& item) {
    // An item without effects is treated as NULL_TAG, because front() must not be called on an
    // empty list.
    switch (item.effects.empty() ? TagEnum::NULL_TAG : item.effects.front().tag) {
        case TagEnum::random_mercenary:
        case TagEnum::spawn_troop:
        case TagEnum::spawn_mercenary:
            return SubTab::COMBAT_TAB;
        case TagEnum::rearm_trap:
        case TagEnum::upgrade_building:
            return SubTab::BUILDING_TAB;
        default:
            return SubTab::MISC_TAB;
    }
}

// The first rule that matches wins, so the order matters: a troop whose config has an
// itemHelperConfig is placed by its effect and never reaches the IsTroop test.
SubTab AttackHistoryWinController::GetInventoryCategory(const std::string& item) {
    const bool isBox = Util::IsMysteryBox(item) || Util::IsGhostMysteryBox(item);
    // Boxes and artifacts skip the tag lookup and share NULL_TAG, so isBox is kept to tell them
    // apart at the end.
    const TagEnum kind = isBox || Util::IsArtifact(item) ? TagEnum::NULL_TAG : Tag::GetTagFromString(item, true);
    const EntityConfig* definition = EntityConfig::Get(kind);
    if (definition && definition->inventoryCategoryHelperConfig)
        return definition->inventoryCategoryHelperConfig->category;
    if (kind == TagEnum::GEMS || Util::IsResource(kind) || Util::IsCollectible(kind)) return SubTab::RESOURCE_TAB;
    if (definition && definition->boostHelperConfig) return SubTab::MISC_TAB;
    if (definition && (definition->buildingHelperConfig || definition->gatherableHelperConfig))
        return SubTab::BUILDING_TAB;
    if (definition && definition->itemHelperConfig) return GetCategoryOfEffect(*definition->itemHelperConfig);
    if (Util::IsTroop(kind) || Util::IsSpell(kind)) return SubTab::COMBAT_TAB;
    if (isBox) return SubTab::CHEST_TAB;
    return Util::IsCoalition(kind) ? SubTab::COMBAT_TAB : SubTab::MISC_TAB;
}

REGISTER_HELPER_CONFIG(InventoryCategoryHelperConfig);

}  // namespace game
