/*
 * Fills the info window for an item. ShowItem does the part that both kinds of item share: it
 * resets the window and sets title, description and picture, but no figures. SetInventoryItem then
 * takes the figures from an entity that it creates for this purpose and dismisses again, while
 * SetConsumableItem builds them from the config, with one helper for manuals and one for
 * speed-ups.
 */
#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextFormat.h"
#include "engine/ui/Widgets.h"
#include "presentation/display/EntityFactory.h"
#include "ui/info/InfoBarData.h"
#include "ui/info/InfoWinController.h"
#include "world/entity/EntityController.h"
#include "world/items/ConsumableConfig.h"
#include "world/items/ItemHelper.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilSpriteNames.h"

// The pages of items: those of the inventory, and the speed-ups and manuals of the archive.
namespace game {
namespace {

// "Levels 1 to 5: 10 manuals"
std::string DescribeManualCost(const UpgradeManualCostConfig& cost) {
    // A maxLevel equal to minLevel or at the int32 limit gives no range, so the text names just
    // the first level. Levels 6 to 6 read as 6 alone, levels 1 to 5 as a range.
    const bool isRange = cost.maxLevel != std::numeric_limits<int32_t>::max() && cost.maxLevel != cost.minLevel;
    const std::string from = NumericFormatter::ToDelimitedString(cost.minLevel);
    const std::string levels =
        isRange ? MiscMessageMgr::GetWithLoc("manual_item_amount_required_format_range_title", from,
                                             NumericFormatter::ToDelimitedString(cost.maxLevel))
                : MiscMessageMgr::GetWithLoc("manual_item_amount_required_format_single_title", from);
    return TextFormat::Format(
        "{0} {1} {2}", levels, NumericFormatter::ToDelimitedString(cost.amount),
        MiscMessageMgr::GetWithLoc(cost.amount == 1 ? "manual_item_singular" : "manual_tab_label"));
}

// Null means that the manual has no line about its target, and DescribeManual then leaves the
// subtitle empty.
const char* FindManualTarget(TagEnum item) {
    if (item == TagEnum::archive_upgrade_orvane) return "orvane_manual_item_target_subtitle";
    return item == TagEnum::archive_upgrade_wall ? "wall_manual_item_target_subtitle" : nullptr;
}

std::vector<InfoBarData> DescribeManual(const ConsumableConfig& manual) {
    std::vector<InfoBarData> rows(2);
    rows[0].title = MiscMessageMgr::GetWithLoc(manual.infoBarTitleId);
    rows[0].spriteId = "icon_action_discount";
    if (const char* target = FindManualTarget(manual.id)) rows[0].subtitle = MiscMessageMgr::GetWithLoc(target);
    rows[1].subtitle = MiscMessageMgr::GetWithLoc("manual_item_amount_required_subtitle");
    rows[1].spriteId = "icon_action_manual";
    // The costs share one row, one line for each. The break goes in front of every line but the
    // first, so three costs give two breaks.
    for (const UpgradeManualCostConfig& cost : manual.costs)
        rows[1].title += (rows[1].title.empty() ? "" : "\n") + DescribeManualCost(cost);
    return rows;
}

std::vector<InfoBarData> DescribeSpeedUp(const ConsumableConfig& speedUp, int level) {
    std::vector<InfoBarData> rows(2);
    rows[0].title = speedUp.GetLevelDisplayName(level);
    rows[0].spriteId = "icon_action_duration";
    rows[1].title = MiscMessageMgr::GetWithLoc(speedUp.infoBarTitleId);
    rows[1].subtitle = MiscMessageMgr::GetWithLoc("speed_up_item_target_subtitle");
    return rows;
}

}  // namespace

void InfoWinController::ShowItem(TagEnum item, std::string_view title, std::string_view description,
                                 const std::string& imageId) {
    m_entityType = item;
    ResetInfoWindow();
    SetTitle(title);
    descriptionLabel->SetText(description);
    ShowIcon(imageId);
}

// The title and picture are set before the example is created, so without a player or a config the
// page still shows, without figures.
void InfoWinController::SetInventoryItem(TagEnum item, int level) {
    ShowItem(item, Util::GetItemDisplayName(item, true, level), Util::GetItemDescription(item),
             Util::GetItemIcon(item, ToText(item)));
    EntityController* example = Main::pm() ? EntityFactory::CreateEntityByConfig(item, *Main::pm()) : nullptr;
    if (!example) return;
    example->SetLevel(0);
    // The item's level goes to its ItemHelper, if it has one; the entity itself stays at level 0.
    if (auto* effects = example->Get<ItemHelper>()) effects->level = level;
    example->SetNonPersistentItemStats(0);
    example->SetDuration(-1, false);  // as configured
    example->SetEventStats(0, -1);
    ShowStats(example->GetInfoBarDataList(false, false));
    EntityFactory::DismissObject(*example);
}

void InfoWinController::SetConsumableItem(TagEnum item, int level) {
    const ConsumableConfig* config = ConsumableConfig::Get(item);
    // An unknown item leaves the window as it was, since nothing has been reset yet.
    if (!config) return;
    ShowItem(item, config->GetLevelDisplayName(level), config->GetLevelDescription(level),
             config->GetLevelSpriteName(level));
    std::vector<InfoBarData> rows;
    // A category other than these two leaves the rows empty.
    if (config->category == TagEnum::upgrade_manual) rows = DescribeManual(*config);
    if (config->category == TagEnum::speed_up) rows = DescribeSpeedUp(*config, level);
    ShowStats(rows);
}

}  // namespace game
