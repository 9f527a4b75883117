/*
 * Runs one window that serves buildings, expansions, wonders, mastery skills and researched units.
 * Init makes a panel for each kind, and the buttons call whichever panel is current when they are
 * pressed. UpdateUI clears the shared parts, lets the panel draw and then settles the button
 * frame. Upgrade, instant and manual presses first redraw the window and stop if the offer has
 * changed, so the player doesn't pay a price that wasn't shown. The WinMgr functions at the end
 * open the window with the setter for the kind wanted.
 */
#include "world/upgrades/windows/UpgradeWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Markup.h"
#include "liveops/offers/AdvancementRewardsConfig.h"
#include "liveops/offers/PromoConfig.h"
#include "player/PlayerModel.h"
#include "presentation/display/TKUIScaleHelper.h"
#include "progression/armory/windows/UpgradeWinHelperUnit.h"
#include "progression/university/windows/UpgradeWinHelperMastery.h"
#include "progression/university/windows/WinMgrUniversity.h"
#include "progression/wonders/windows/UpgradeWinHelperWonder.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIImageConfig.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/land/windows/UpgradeWinHelperExpansion.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/windows/UpgradeWinHelperBuilding.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {

namespace {

// The box that icons are fitted into, whether they come from ShowIcon or from ShowImage.
constexpr engine::Vector2 ICON_ROOM{250, 230};

}  // namespace

void UpgradeWinController::Init() {
    WindowController::Init();
    // Move the templates out of the lists, so that clearing the lists doesn't destroy them.
    for (Part* row : {&soloInfoBar, &largeInfoBar, &duoInfoBar, &upgradesSlot, &techSlot}) {
        (*row)->SetParent(&Object(), false);
        (*row)->SetActive(false);
    }
    // Shares the sprite's parent and position, so an icon put together from objects appears
    // exactly where a plain sprite would.
    iconParent = engine::SceneObject::Create("iconParent", iconSprite->Object().Parent());
    iconParent->SetLocalPosition(iconSprite->Object().LocalPosition());
    MakePanels();
    WireButtons();
}

void UpgradeWinController::MakePanels() {
    // The raw pointer is taken before the move; moving a unique_ptr leaves the object where it is,
    // so buildingHelper stays valid while the map owns the panel.
    auto building = std::make_unique<UpgradeWinHelperBuilding>(*this);
    buildingHelper = building.get();
    // A default, so that the click handlers have a panel to call even before an entity has been
    // set.
    m_panel = buildingHelper;
    AddPanel(TagEnum::building, std::move(building));
    AddPanel(TagEnum::expansion, std::make_unique<UpgradeWinHelperExpansion>(*this));
    AddPanel(TagEnum::wonder, std::make_unique<UpgradeWinHelperWonder>(*this));
    AddPanel(TagEnum::wonder_replace, std::make_unique<UpgradeWinHelperWonderReplace>(*this));
    AddPanel(TagEnum::mastery_skill, std::make_unique<UpgradeWinHelperMastery>(*this));
    // These three share a class but not an object: a separate helper is kept for each kind.
    for (const TagEnum researched : {TagEnum::troop, TagEnum::spell, TagEnum::coalition})
        AddPanel(researched, std::make_unique<UpgradeWinHelperUnit>(*this));
}

// A second panel of the same kind destroys the first. For buildings that would leave
// buildingHelper pointing at a deleted object.
void UpgradeWinController::AddPanel(TagEnum kind, std::unique_ptr<UpgradeWinPanel> panel) {
    m_panels.insert_or_assign(kind, std::move(panel));
}

// Sets the captions that don't depend on the panel and connects the clicks. The handlers read
// m_panel at the moment of the click, so they needn't be connected again when the window changes
// its kind.
void UpgradeWinController::WireButtons() {
    claimButtonLabel->SetText(MiscMessageMgr::GetWithLoc("inventory_button"));
    claimButtonTimeLabel->SetText(std::string(UIMarkup::timeIcon) +
                                  MiscMessageMgr::GetWithLoc("upgrade_instant_label"));
    Util::SetOnClick(upgradeButton, [this](auto&&...) {
        DBG::AddEventHistory("upgrade_win: " + ToText(m_upgradeType));
        UnlessInAgeUpDeal(&UpgradeWinPanel::Upgrade);
    });
    Util::SetOnClick(instantButton, [this](auto&&...) { UnlessInAgeUpDeal(&UpgradeWinPanel::Instant); });
    Util::SetOnClick(useManualsButton, [this](auto&&...) { UseManuals(); });
    Util::SetOnClick(claimButton, [this](auto&&...) {
        DBG::AddEventHistory("upgrade_win_claim_button_click");
        // A claim takes an item instead of paying the shown price, so it skips both the comparison
        // of offers and the age-up deal.
        m_panel->ClaimUpgrade();
    });
}

void UpgradeWinController::UseManuals() {
    DBG::AddEventHistory("upgrade_win_use_upgrade_manuals_click");
    if (!Util::HasActiveArchive()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("manual_no_archive"));
    // When the offer has changed, this press has merely redrawn the window; using the manuals
    // takes another one.
    if (!ShowChangedOffer()) m_panel->UseManuals();
}

// Puts what the player sees of the offer into one text for comparison: title, price and time, and
// the manuals while their button is active. The crowns on the instant button aren't included; for
// buildings, StartInstantBuildingUpgrade compares those itself.
std::string UpgradeWinController::ReadOffer() const {
    std::string texts;
    for (const engine::Label* label : {titleLabel.Get(), upgradeLabel.Get(), upgradeTimeLabel.Get()})
        texts += engine::StripMarkup(label->Text()) + '\n';  // colours tell what the player can pay
    if (useManualsButton->IsActiveSelf()) texts += engine::StripMarkup(useManualsLabel->Text());
    return texts;
}

bool UpgradeWinController::ShowChangedOffer() {
    // Has to be read before Refresh overwrites the labels. If the label said 500 and now says 450,
    // the texts differ and the caller stops, leaving the new price on show.
    const std::string shown = ReadOffer();
    Refresh();
    return ReadOffer() != shown;
}

// An upgrade that the age-up offer contains is free. Any other upgrade ends the offer.
void UpgradeWinController::UnlessInAgeUpDeal(void (UpgradeWinPanel::*action)()) {
    if (ShowChangedOffer()) return;
    const bool isInDeal = m_upgradeType == TagEnum::building && ec &&
                          PromoConfig::IsBuildingInAgeUpDeal(ec->entityId) && Util::NonStoreBuilding(ec->entityId);
    // Outside the deal the action runs at once. The member pointer lets Upgrade and Instant share
    // this path and still reach the current panel.
    if (!isInDeal) return (m_panel->*action)();
    // The warning is answered later, when the window may be gone, hence the Ref. The panel is
    // looked up at that time too, not when the warning opens.
    const auto buy = [window = engine::Ref(this), action] {
        if (!window) return;
        (window->m_panel->*action)();
        WinMgr::EndAgeUpDeal();
    };
    WinMgr::ShowAgeUpDealWarning({.displayName = ec->GetDisplayName(),
                                  .buyLabel = "action_upgrade",
                                  .buy = buy,
                                  .afterDealOpened = &WinMgr::HideUpgradeWin,
                                  .asksStore = action != &UpgradeWinPanel::Instant});
}

// Takes away what the previous drawing left behind. The two buttons start hidden, so a panel that
// has no use for them needn't hide them. The slot templates survive because Init moved them out of
// the grid.
void UpgradeWinController::ClearForPanel() {
    Util::DestroyChildren(*upgradesGrid, true);
    useManualsButton->SetActive(false);
    instantButton->SetActive(false);
}

// The order matters: the panel fills the cleared window, and the frame comes last because it may
// hide parts that the panel has just shown. Without an entity nothing is drawn.
void UpgradeWinController::UpdateUI(bool displayOnly) {
    if (!ec) return;
    ClearForPanel();
    m_panel->UpdateUI(displayOnly);
    const bool hasUpgradeItem = m_upgradeType == TagEnum::building && Util::HasUpgradeInInventory(ec->entityId);
    UpdateUpgradeGridAndButtonFrame(hasUpgradeItem, displayOnly);
}

// Draws from the skills passed in and needs no entity, unlike UpdateUI. It is fixed to display
// only, so the button container ends up hidden.
void UpgradeWinController::UpdateReadOnlyUniversityUI(const UpgradeWinPanel::MasterySkills& masterySkills) {
    ClearForPanel();
    m_panel->UpdateReadOnlyUI(masterySkills);
    UpdateUpgradeGridAndButtonFrame(false, true);
}

// An upgrade that lies in the inventory takes the place of the buttons.
void UpgradeWinController::UpdateUpgradeGridAndButtonFrame(bool inventoryClaimAvailable, bool displayOnly) {
    // Display only wins over a claim: with both set, isClaim is false and the container is hidden
    // all the same.
    const bool isClaim = inventoryClaimAvailable && !displayOnly;
    upgradeButtonContainer->SetActive(!displayOnly && !isClaim);
    if (isClaim) upgradesWin->SetActive(false);
    // Back to the start, or new contents would appear at the place where the previous ones had
    // been scrolled to.
    for (Part* list : {&soloInfoBarGrid, &largeInfoBarGrid, &upgradesGrid})
        (*list)->GetComponentInParent<engine::ScrollView>()->ResetPosition();
}

// The plain price and the discount container exclude each other. A discount on citizens alone
// shows the container without the percentage; one on the cost shows both. When no actions are
// offered, the container is hidden and the other labels stay untouched.
void UpgradeWinController::UpdateButtonLabels(bool hasCostDiscount, bool hasCitizenDiscount, bool offersActions) {
    const bool hasDiscount = offersActions && (hasCostDiscount || hasCitizenDiscount);
    discountContainer->SetActive(hasDiscount);
    if (!offersActions) return;
    percentOffContainer->SetActive(hasCostDiscount);
    upgradeLabel->Object().SetActive(!hasDiscount);
}

// With false the container stays as it is and just the buttons in this list go, which leaves the
// frame for other contents.
void UpgradeWinController::DisableAllUpgradeButtons(bool disableContainer) {
    for (Part* button : {&claimButton, &upgradeButton, &useManualsButton, &instantButton}) (*button)->SetActive(false);
    if (disableContainer) upgradeButtonContainer->SetActive(false);
}

// Puts a reason in the place of the buttons. UpgradeOffer::Show hides this label again as soon as
// there is a price to show.
void UpgradeWinController::ShowRequirementLabelWithText(const std::string& text) {
    DisableAllUpgradeButtons(false);
    reqLabel->Object().SetActive(true);
    reqLabel->SetText(text);
}

// Both holders go back to a known state first, since the previous icon may have used the other
// one. The fitting comes last because it works on what SetUISprite has put there.
void UpgradeWinController::ShowIcon(TagEnum kind, int level) {
    iconSprite->Object().SetActive(true);
    iconParent->SetActive(false);
    Util::SetUISprite(kind, level, *iconSprite, *iconParent, iconSprites, UIImageConfig::Get(kind).get(),
                      TKUIScaleHelperConfig::GetInfoScale(kind));
    Util::FitUISprite(*iconSprite, *iconParent, ICON_ROOM);
}

void UpgradeWinController::ShowImage(const std::string& imageId) {
    iconSprite->Object().SetActive(true);
    // Otherwise an icon built from objects, left by an earlier ShowIcon, could stay visible
    // together with the image.
    iconParent->SetActive(false);
    iconSprite->SetType(engine::Image::Type::Fitted);
    iconSprite->SetSize(ICON_ROOM);
    Extensions::SetUISpriteNameUsingXmlId(iconSprite, imageId);
}

void UpgradeWinController::LateUpdate(float) {
    // Checked every frame because the sale can end while the window is open. A reward that has
    // been purchased keeps the bar even after the sale.
    if (advancementInfoBar && !AdvancementRewardsConfig::HasActiveAdvancementRewardsSale() &&
        !AdvancementRewardsConfig::HasPurchasedAdvancementReward())
        RemoveAdvancementRewardsInfoAndButton();
}

bool UpgradeWinController::IsTownCenter() const {
    return ec && ec->entityId == TagEnum::town_hall;
}

// Tells whether the amount still to be bought would fit into storage. Holding 800 of at most 1000,
// a need of 300 makes 1100 and is refused with a message, while 200 just fits. A refusal reads the
// entity for analytics, so one must be set.
bool UpgradeWinController::StorageCheck(int needAmount, TagEnum resourceKey) const {
    const PlayerModel& player = *Main::pm();
    // Added in 64 bits, so that two large amounts can't overflow an int and slip under the limit.
    const int64_t wanted = int64_t{needAmount} + player.GetTotalStat(resourceKey);
    // A need below 1 passes whatever the storage holds, even when it is already over its limit.
    if (needAmount < 1 || player.GetMaxResourceQuantity(resourceKey) >= wanted) return true;
    Analytics::GetEvent<DialogEvent>().GlobalMessage("resource_cant_hold", ToText(ec->entityId), ec->GetLevel() + 1);
    Util::ShowCantHoldResourceMessage(resourceKey);
    return false;
}

// An age that has been paid for and waits to begin comes before the next one.
void WinMgr::ShowUpgradeWin(EntityController& entity, bool useAlternateResource) {
    if (const auto* levels = entity.Get<UpgradeHelper>(); levels && levels->CanHarvest())
        return ShowResearchCompleteAge(entity);
    Open(upgradeWin(), OVER_OTHERS, [&](auto& win) { win.SetEntity(entity, useAlternateResource); });
}

// For a selection of several entities. Unlike the overload for one entity, it doesn't look for a
// finished age first.
void WinMgr::ShowUpgradeWin(const Entities& entities, EntityController& selected, bool useAlternateResource) {
    Open(upgradeWin(), OVER_OTHERS, [&](auto& win) { win.SetEntities(entities, selected, useAlternateResource); });
}

// Here, and in the functions below, the setter's result is returned to Open along with ASK_FIRST;
// the two ShowUpgradeWin overloads return nothing from theirs.
void WinMgr::ShowWorkWin(EntityController& ec) {
    Open(upgradeWin(), ASK_FIRST, [&](auto& win) { return win.SetWonder(ec); });
}

void WinMgr::ShowWonderReplaceUpgradeWin(EntityController& ec, TagEnum type) {
    Open(upgradeWin(), ASK_FIRST, [&](auto& win) { return win.SetWonderReplace(ec, type); });
}

void WinMgr::ShowClearExpansionWin(EntityController& ec) {
    Open(upgradeWin(), ASK_FIRST, [&](auto& win) { return win.SetExpansion(ec); });
}

void WinMgr::ShowTroopUpgradeWin(TagEnum type, EntityController& armory, bool displayOnly) {
    Open(upgradeWin(), ASK_FIRST, [&](auto& win) { return win.SetTroopNode(type, armory, displayOnly); });
}

void WinMgr::ShowSpellUpgradeWin(TagEnum spellType, EntityController& temple, bool displayOnly) {
    Open(upgradeWin(), ASK_FIRST, [&](auto& win) { return win.SetSpell(spellType, temple, displayOnly); });
}

void WinMgr::ShowCoalitionUpgradeWin(TagEnum type, EntityController& building, bool displayOnly) {
    Open(upgradeWin(), ASK_FIRST, [&](auto& win) { return win.SetCoalition(type, building, displayOnly); });
}

void WinMgr::ShowMasteryNodeUpgradeWin(const MasterySkillConfig& config, EntityController& university) {
    Open(upgradeWin(), ASK_FIRST, [&](auto& win) {
        // Recorded before the node is set, so that the university is already known while the
        // window fills itself.
        SetMasteryWinUniversity(university);
        return win.SetMasteryNode(config, university, false);
    });
}

// Takes a set of skills instead of a university, which leads to the drawing path that works
// without an entity.
void WinMgr::ShowReadOnlyMasteryNodeUpgradeWin(const MasterySkillConfig& config, const MasterySkills& masterySkills) {
    Open(upgradeWin(), ASK_FIRST, [&](auto& win) { return win.SetReadOnlyMasteryNode(config, masterySkills); });
}

REGISTER_WINDOW(UpgradeWinController);

}  // namespace game
