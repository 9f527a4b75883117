/*
 * Runs the upgrade window: it binds the buttons, keeps the entity that is shown and hands the real
 * work to a panel, at present the one for buildings. SetEntity or SetEntities chooses the panel
 * and gives it the target; UpdateUI then clears the unlock grid, lets the panel fill the window
 * and settles the button frame last. The panel calls back into the window for rows, icons, labels
 * and the storage check. Layout is put off: changes set m_framesToArrange, and LateUpdate arranges
 * the lists while it counts down.
 */
#include "ui/UpgradeWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "content/MiscMessageMgr.h"
#include "core/DBG.h"
#include "core/NumericFormatter.h"
#include "engine/Pending.h"
#include "liveops/AdvancementRewardsConfig.h"
#include "liveops/PromoConfig.h"
#include "player/PlayerModel.h"
#include "presentation/TKUIScaleHelper.h"
#include "progression/RailsMgr.h"
#include "ui/GlobalMessage.h"
#include "ui/InfoBarController.h"
#include "ui/InfoBarData.h"
#include "ui/UIImageConfig.h"
#include "ui/UIMarkup.h"
#include "ui/UpgradeWinHelperBuilding.h"
#include "ui/UtilWidgets.h"
#include "ui/WinMgrResources.h"
#include "ui/WinMgrUpgrade.h"
#include "world/EntityController.h"
#include "world/UpgradeHelper.h"
#include "world/UtilInventoryBuildings.h"
#include "world/UtilItemKinds.h"
#include "world/UtilWorldQueries.h"

namespace game {

namespace {

constexpr engine::Vector2 ICON_ROOM{250, 230};

// Either component may be absent. The children take their places first, and only then does the
// list around them scroll back to its start.
void ArrangeAgain(engine::SceneObject& object) {
    if (auto* arrangement = object.GetComponent<engine::Arrangement>()) arrangement->Reposition();
    if (auto* scroll = object.GetComponentInParent<engine::ScrollView>()) scroll->ResetPosition();
}

}  // namespace

PENDING("upgrades of expansions, troops, tactics, wonders, coalitions and masteries: a panel for each");

UpgradeWinController::UpgradeWinController() = default;
UpgradeWinController::~UpgradeWinController() = default;

void UpgradeWinController::Init() {
    WindowController::Init();
    // They survive the rows and slots that are made of them.
    for (Part* row : {&soloInfoBar, &largeInfoBar, &duoInfoBar, &upgradesSlot}) {
        (*row)->SetParent(&Object(), false);
        (*row)->SetActive(false);
    }
    // A sibling of iconSprite at the same place, so that ShowIcon can use one in the stead of the
    // other.
    iconParent = engine::SceneObject::Create("iconParent", iconSprite->Object().Parent());
    iconParent->SetLocalPosition(iconSprite->Object().LocalPosition());
    buildingHelper = std::make_unique<UpgradeWinHelperBuilding>(*this);
    // Set before any button is bound, because the click handlers call through m_panel without a
    // null test.
    m_panel = buildingHelper.get();
    claimButtonLabel->SetText(MiscMessageMgr::GetWithLoc("inventory_button"));
    claimButtonTimeLabel->SetText(std::string(UIMarkup::timeIcon) +
                                  MiscMessageMgr::GetWithLoc("upgrade_instant_label"));
    Util::SetOnClick(upgradeButton, [this](auto&&...) {
        DBG::AddEventHistory("upgrade_win: building");
        UnlessInAgeUpDeal(&UpgradeWinPanel::Upgrade);
    });
    Util::SetOnClick(instantButton, [this](auto&&...) { UnlessInAgeUpDeal(&UpgradeWinPanel::Instant); });
    Util::SetOnClick(useManualsButton, [this](auto&&...) { UseManuals(); });
    Util::SetOnClick(claimButton, [this](auto&&...) {
        DBG::AddEventHistory("upgrade_win_claim_button_click");
        // Goes straight to the panel: claiming, like the use of manuals, doesn't pass the warning
        // about the age-up deal.
        m_panel->ClaimUpgrade();
    });
}

void UpgradeWinController::UseManuals() {
    DBG::AddEventHistory("upgrade_win_use_upgrade_manuals_click");
    if (Util::HasActiveArchive())
        m_panel->UseManuals();
    else
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("manual_no_archive"));
}

// What the offer for the new age contains needn't be paid. The offer ends with an upgrade outside of it.
void UpgradeWinController::UnlessInAgeUpDeal(void (UpgradeWinPanel::*action)()) {
    // With no entity the action runs at once, and the panel's own checks decide. The warning needs
    // both: the building is in the deal, and NonStoreBuilding holds for it.
    if (!ec || !PromoConfig::IsBuildingInAgeUpDeal(ec->entityId) || !Util::NonStoreBuilding(ec->entityId))
        return (m_panel->*action)();
    // m_panel is read when the callback runs, not when the warning opens.
    WinMgr::ShowAgeUpDealWarning(ec->GetDisplayName(), "action_upgrade", [this, action] { (m_panel->*action)(); });
}

void UpgradeWinController::SetEntity(EntityController& target, bool useAlternateResource) {
    // The window's own reference comes first, since the helpers it offers to panels, such as
    // StorageCheck and the XP row, read ec without a null test.
    ec = &target;
    m_panel = buildingHelper.get();
    buildingHelper->SetBuilding(target, useAlternateResource);
}

// The window itself knows only the target: its level, tags and deal stand for the whole selection.
// The full list goes to the panel alone.
void UpgradeWinController::SetEntities(const Entities& ecs, EntityController& target, bool useAlternateResource) {
    ec = &target;
    m_panel = buildingHelper.get();
    buildingHelper->SetBuildings(ecs, target, useAlternateResource);
}

void UpgradeWinController::UpdateUI(bool displayOnly) {
    if (!ec || !m_panel) return;
    // Must come before the panel's update, or each refresh would add its slots to the old ones.
    Util::DestroyChildren(*upgradesGrid);
    m_panel->UpdateUI(displayOnly);
    // Comes after the panel, so that what is hidden here stays hidden whatever the panel has
    // switched on.
    UpdateUpgradeGridAndButtonFrame(Util::HasUpgradeInInventory(ec->entityId), displayOnly);
}

// An upgrade that lies in the inventory takes the place of the buttons.
void UpgradeWinController::UpdateUpgradeGridAndButtonFrame(bool inventoryClaimAvailable, bool displayOnly) {
    // The container is hidden in both cases, for display only and for a claim, but the unlocks are
    // hidden only for a claim.
    const bool isClaim = inventoryClaimAvailable && !displayOnly;
    upgradeButtonContainer->SetActive(!displayOnly && !isClaim);
    if (isClaim) upgradesWin->SetActive(false);
    // Set, not added to: several updates in one frame still lead to two rounds of arranging.
    m_framesToArrange = 2;
}

// With a discount on citizens alone, the discount container shows without its percent part, and
// the plain label is hidden. When no actions are offered, only the container is touched and the
// other two keep their state.
void UpgradeWinController::UpdateButtonLabels(bool hasCostDiscount, bool hasCitizenDiscount, bool offersActions) {
    const bool hasDiscount = offersActions && (hasCostDiscount || hasCitizenDiscount);
    discountContainer->SetActive(hasDiscount);
    if (!offersActions) return;
    percentOffContainer->SetActive(hasCostDiscount);
    upgradeLabel->Object().SetActive(!hasDiscount);
}

// The buttons stay off until something switches each one on again; this only hides.
void UpgradeWinController::DisableAllUpgradeButtons(bool disableContainer) {
    for (Part* button : {&claimButton, &upgradeButton, &useManualsButton, &instantButton}) (*button)->SetActive(false);
    if (disableContainer) upgradeButtonContainer->SetActive(false);
}

void UpgradeWinController::ShowRequirementLabelWithText(const std::string& text) {
    // The container is left as it was, so a container that is already hidden isn't brought back
    // here.
    DisableAllUpgradeButtons(false);
    reqLabel->Object().SetActive(true);
    reqLabel->SetText(text);
}

void UpgradeWinController::ShowIcon(TagEnum kind, int level) {
    // Back to the single picture first, so that parts put together for the entity before don't
    // stay in view. SetUISprite gets both objects, and the fitting comes last because it needs the
    // picture that was set.
    iconSprite->Object().SetActive(true);
    iconParent->SetActive(false);
    Util::SetUISprite(kind, level, *iconSprite, *iconParent, iconSprites, UIImageConfig::Get(kind).get(),
                      TKUIScaleHelperConfig::GetInfoScale(kind));
    Util::FitUISprite(*iconSprite, *iconParent, ICON_ROOM);
}

// A window that has only just been shown is laid out after this.
void UpgradeWinController::LateUpdate(float) {
    // Takes the row away when the sale ends while the window is open. After a purchase the second
    // test fails, and the row stays.
    if (advancementInfoBar && !AdvancementRewardsConfig::HasActiveAdvancementRewardsSale() &&
        !AdvancementRewardsConfig::HasPurchasedAdvancementReward())
        RemoveAdvancementRewardsInfoAndButton();
    // From 2, the lists are arranged in this call and the next, then left alone. A row removed
    // just above sets the count to 1, so its gap closes in this same call.
    if (m_framesToArrange <= 0) return;
    --m_framesToArrange;
    for (Part* list : {&soloInfoBarGrid, &largeInfoBarGrid, &duoInfoBarGrid, &upgradesGrid, &buttonGrid})
        ArrangeAgain(**list);
}

bool UpgradeWinController::IsTownCenter() const {
    // Goes by the exact id, whereas the advancement row goes by the town_hall tag.
    return ec && ec->entityId == TagEnum::town_hall;
}

// Adds nothing unless the entity has the town_hall tag, a player model exists, and the reward is
// either bought or on sale. Needs ec to be set.
void UpgradeWinController::AddAdvancementRewardsInfoAndButton(engine::SceneObject& parent,
                                                              const engine::SceneObject& rowTemplate) {
    const bool isBought = AdvancementRewardsConfig::HasPurchasedAdvancementReward();
    if (!ec->HasTag(TagEnum::town_hall) || !Main::pm() ||
        (!isBought && !AdvancementRewardsConfig::HasActiveAdvancementRewardsSale()))
        return;
    // Gray marks a bonus that is still for sale; once bought, it has no colour of its own.
    const std::string color(isBought ? std::string_view() : UIMarkup::grayColor);
    InfoBarData row;
    // The bonus of the age to come: in age 3, the figure for age 4.
    row.title = color + std::to_string(AdvancementRewardsConfig::GetAgeUpBonus(Main::pm()->GetAge() + 1));
    row.subtitle = color + MiscMessageMgr::GetWithLoc("action_sub_advancement_rewards");
    row.hideChange = true;
    row.spriteId = "icon_action_gems";
    if (!isBought) {
        row.buttonLabel = MiscMessageMgr::GetWithLoc("action_sub_advancement_rewards_button");
        row.buttonOnClick = &AdvancementRewardsConfig::ShowSale;
    } else if (Main::pm()->GetTotalStat(TagEnum::ADVANCEMENT_REWARD_FTUE) < 1 && !RailsMgr::IsEnabled()) {
        // Runs once per player: the stat is raised and saved, so a later refresh finds it at 1 and
        // passes by. While RailsMgr is enabled nothing is counted, and the introduction waits for
        // another refresh.
        RailsMgr::Go("advancement_rewards");
        Main::pm()->SimAdd(TagEnum::ADVANCEMENT_REWARD_FTUE, 1);
        Main::SavePlayerModel();
    }
    AddInfoDataList(parent, rowTemplate, {&row, 1});
    // AddInfoDataList returns nothing, so the new row is picked up as the last child. LateUpdate
    // and the removal need it.
    advancementInfoBar = parent.Child(parent.ChildCount() - 1);
}

void UpgradeWinController::RemoveAdvancementRewardsInfoAndButton() {
    // Not put off, since LateUpdate goes on to arrange the lists in the same call.
    if (advancementInfoBar) advancementInfoBar->DestroyNow();
    advancementInfoBar = nullptr;
    m_framesToArrange = 1;
}

bool UpgradeWinController::StorageCheck(int needAmount, TagEnum resourceKey) const {
    return needAmount < 1 ||
           !WinMgr::ExceedResourceCapacity(needAmount, resourceKey,
                                           {.objectName = ec->Name(), .objectLevel = ec->GetLevel() + 1});
}

void UpgradeWinController::AddXPDataList(engine::SceneObject& parent, const engine::SceneObject& rowTemplate) const {
    const auto* upgrade = ec->Get<UpgradeHelper>();
    // An entity without an UpgradeHelper counts as 0 and gets no row, like a level that brings no
    // XP.
    const int xp = upgrade ? upgrade->GetNextLevelAmount(TagEnum::XP) : 0;
    if (xp <= 0) return;
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc("action_sub_xp");
    row.title = std::string(UIMarkup::upgradeColor) + NumericFormatter::ToDelimitedString(xp);
    row.hideChange = true;
    row.spriteId = "icon_action_xp";
    AddInfoDataList(parent, rowTemplate, {&row, 1});
}

void UpgradeWinController::AddInfoDataList(engine::SceneObject& parent, const engine::SceneObject& rowTemplate,
                                           std::span<const InfoBarData> rows) {
    for (const InfoBarData& data : rows) {
        auto* row = engine::AddChild(parent, rowTemplate)->GetComponent<InfoBarController>();
        // A template without an InfoBarController still leaves its copy in the parent, only
        // without data.
        if (row) row->SetData(data);
    }
}

}  // namespace game
