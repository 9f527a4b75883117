/*
 * Fills the archive's window with slots for the consumables that the layout in the archive's
 * config calls for, one tab at a time. The chosen category is the state that the window keeps: a
 * tab stores it and rebuilds the grid, and a refresh rebuilds the grid from it again. Counts and
 * locks are read during a rebuild and copied into the slots, so a slot shows old numbers until the
 * next refresh. Items pass from the config through the filter of their group, are sorted there,
 * and then become slots.
 */
#include "world/items/windows/ArchiveInventoryWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "config/tags/TagEnum.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilPriceTexts.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/ArchiveHelper.h"
#include "world/items/ConsumableConfig.h"
#include "world/items/SpeedUpVideo.h"
#include "world/items/windows/WinMgrArchive.h"

namespace game {
namespace {

const engine::TemplateComponent<ConsumableSlotController> s_consumableSlot("ConsumableSlotController");

// Zero stands for two cases: the player holds none, or the item shares no type with the group. One
// common type is enough, so an item of types A and B counts in a group that names B alone.
int32_t CountHeldInGroup(const Consumable& item, const ConsumableInventoryConfig::GroupConfig& group) {
    const auto& types = item.GetConfig()->types;
    const int32_t* count = Main::player()->GetArchiveInventory().Find(item);
    return count && std::ranges::find_first_of(types, group.Types) != types.end() ? *count : 0;
}

}  // namespace

// --- a slot

void ConsumableSlotController::Show(const Consumable& item, const std::string& imageId, int32_t count, bool isLive) {
    // `isLive` changes nothing but the looks, so the info button of a greyed slot still opens its
    // window.
    constexpr engine::Color LIVE{1, 1, 1, 1}, DEAD{0.65f, 0.65f, 0.65f, 0.8f}, DEAD_BUTTON{0.71f, 0.71f, 0.71f, 1};
    Object().SetName(item.GetSaveObject());
    Object().SetActive(true);
    nameLabel->SetText(item.GetDisplayName());
    const std::string amount = Util::FormatItemCount(count);
    // A text that ends in a plus stays bare: "7" becomes "x7", while "99+" would be shown as it
    // is.
    amountLabel->SetText(amount.ends_with('+') ? amount : "x" + amount);
    Extensions::SetUISpriteNameUsingXmlId(iconSprite, imageId);
    iconSprite->SetColor(isLive ? LIVE : DEAD);
    amountLabel->SetAlpha(isLive ? 1 : 0.63f);
    // The button may have no image of its own; the tint is then skipped and the tap still works.
    if (auto* button = infoButton->GetComponent<engine::Image>()) button->SetColor(isLive ? LIVE : DEAD_BUTTON);
    backingSprite->SetSpriteName(isLive ? "buildingBackground" : "buildingBackgroundDEAD");
    // The item is captured by copy, because the list in SetupGroup that it came from is gone by
    // the time of a tap.
    Util::OnTap(infoButton, "consumableSlotController_infoButton_click_" + item.GetDisplayName(),
                [item] { WinMgr::ShowInfoWinConsumable(item.id, item.level); });
}

// A slot is lit when the archive allows the item and the player holds some. A count of 0 in a
// sufficient archive gives a grey slot without the label; a count of 3 in an insufficient one
// gives a grey slot that names the required level.
void ConsumableSlotController::Setup(const Consumable& item, int32_t count, const EntityController& archive) {
    const bool isUsable = archive.CanUseConsumable(item.id, item.level);
    Show(item, item.GetSpriteName(), count, isUsable && count > 0);
    requiresLabel->Object().SetActive(!isUsable);
    if (!isUsable)
        requiresLabel->SetText(MiscMessageMgr::GetWithLoc(
            "requires_archive_level", ArchiveHelper::GetLevelRequiredForConsumable(item.id, item.level)));
}

// The number is that of the videos left, not of items held. At 0 the slot is still shown, but
// grey.
void ConsumableSlotController::SetupForVideoRewards(const Consumable& item) {
    const int32_t remaining = Main::pm()->GetSpeedupVideosRemaining();
    Show(item, "video", remaining, remaining >= 1);
}

// --- the window

void ArchiveInventoryWinController::Init() {
    WindowController::Init();
    Util::OnTap(closeButton, "archiveInventoryWin_closeButton_click", [] {
        if (!RailsMgr::IsEnabled() && RailsMgr::RailId() != "archive") WinMgr::HideArchiveWin();
    });
    Util::OnTap(speedUpButton, "archiveInventoryWin_speedUpButton_click", [] {
        WinMgr::HideArchiveWin();
        WinMgr::ShowShowMeWin({.speedUp = true});
    });
    // Both tabs refill the same grid, so a tap on the tab already shown rebuilds it too and resets
    // the scrolling.
    Util::OnTap(speedUpTab, "archive_speed_up_tab_pressed", [this] {
        Show(TagEnum::speed_up);
        Analytics::GetEvent<DialogEvent>(&Object()).ChangeTab("speed_up_tab");
    });
    Util::OnTap(manualsTab, "archive_manual_tab_pressed", [this] {
        Show(TagEnum::upgrade_manual);
        Analytics::GetEvent<DialogEvent>(&Object()).ChangeTab("manual_tab");
    });
}

// The category must be stored before Refresh, which reads it. The scroll reset belongs here
// because a new category brings a different list.
void ArchiveInventoryWinController::Show(TagEnum category) {
    m_category = category;
    Refresh();
    speedUpWin->ResetPosition();
}

// A category without a tab shows the first.
void ArchiveInventoryWinController::Refresh() {
    const auto archive = TagQuery::FirstOfKind(TagEnum::archive);
    const ConsumableInventoryConfig* layout = archive ? archive->c->consumableInventoryConfig.Get() : nullptr;
    // Without an archive or tabs there is nothing to lay out, and the window keeps what it showed
    // before.
    if (!layout || layout->Tabs.empty()) return;
    const auto found = std::ranges::find(layout->Tabs, m_category, &ConsumableInventoryConfig::TabConfig::Category);
    const auto& tab = found == layout->Tabs.end() ? layout->Tabs.front() : *found;

    // From here on the category of the tab counts, not the stored one. If the stored one has no
    // tab, the highlighted parts still match the list on show.
    SetTitle(tab.Title());
    SetupTab(tab, *archive);
    for (engine::SceneObject* part : {speedUpTabActive.Get(), speedUpButton.Get()})
        part->SetActive(tab.Category == TagEnum::speed_up);
    for (engine::SceneObject* part : {manualsTabActive.Get(), helperTextLabel.Get()})
        part->SetActive(tab.Category == TagEnum::upgrade_manual);
}

// The video comes first while it can be watched, else last.
void ArchiveInventoryWinController::SetupTab(const ConsumableInventoryConfig::TabConfig& tab,
                                             const EntityController& archive) {
    // The old slots go first, or each refresh would add another set to the grid.
    grid->DestroyChildren(true);
    // Outside the speed-ups there is no video item, so neither of the two additions below runs.
    // Within them the conditions exclude each other, and the video gets one slot at most.
    const auto video = tab.Category == TagEnum::speed_up ? SpeedUpVideo::GetItem() : std::nullopt;
    const bool isVideoFirst = video && SpeedUpVideo::CanWatch();
    if (isVideoFirst) Util::AddCopy(*slot, *grid).SetupForVideoRewards(*video);
    for (const auto& group : tab.Groups) SetupGroup(group, tab.Category, archive);
    if (video && !isVideoFirst) Util::AddCopy(*slot, *grid).SetupForVideoRewards(*video);
}

// The items are gathered before a slot is made, because the sort needs the whole group. Sorting
// stays within the group; the groups themselves follow the order of the layout.
void ArchiveInventoryWinController::SetupGroup(const ConsumableInventoryConfig::GroupConfig& group, TagEnum category,
                                               const EntityController& archive) {
    std::vector<Consumable> items;
    for (const auto& config : Main::gameConfig().consumables) {
        if (config->category != category) continue;
        // Each level of a consumable is an item of its own, with its own count and its own
        // requirement.
        for (const auto& [level, amount] : config->levelAmounts) {
            const Consumable item{config->id, level};
            if (group.Lists(CountHeldInGroup(item, group) > 0, archive.CanUseConsumable(item.id, level)))
                items.push_back(item);
        }
    }
    // The sort is stable, so items that compare equal keep the order of the config and don't swap
    // places between refreshes.
    std::ranges::stable_sort(items, Consumable::IsListedBefore);
    for (const Consumable& item : items)
        Util::AddCopy(*slot, *grid).Setup(item, CountHeldInGroup(item, group), archive);
}

void WinMgr::ShowArchiveWin() {
    // Show overwrites the stored category, so the window opens on the speed-ups whichever tab was
    // seen last.
    Open(ArchiveInventoryWin(), DROP_INPUT, [&](auto& win) { win.Show(TagEnum::speed_up); });
}

void WinMgr::RefreshArchiveWin() {
    // The check comes first and Load::Never goes with it: a refresh must not bring in a window
    // that isn't open.
    if (IsActive(WindowId::ArchiveInventoryWin)) ArchiveInventoryWin(Load::Never)->Refresh();
}

REGISTER_WINDOW(ArchiveInventoryWinController);

}  // namespace game
