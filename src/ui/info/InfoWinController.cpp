/*
 * Runs what the pages of the info window have in common: resetting, building rows, closing, and
 * the WinMgr functions that open it. To draw a page, ResetInfoWindow first hides the optional
 * parts, then the page turns on what it needs. Rows collected with AddInfoBar go to BuildInfoBars,
 * which adds a child from a template for each and lets InfoBarController fill it. m_returnTarget
 * says where closing leads, and m_entityType tells which open page must be redrawn after an
 * upgrade.
 */
#include "ui/info/InfoWinController.h"

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "progression/armory/ResearchUtils.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "ui/info/DetailsWinController.h"
#include "ui/info/InfoBarController.h"
#include "ui/info/InfoBarData.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilItemKinds.h"

namespace game {

namespace {

// Pages with green figures also explain their meaning.
bool ShowsGain(const InfoBarData& row) {
    // A gain can stand in its own field or be marked by the bonus colour code inside the title, so
    // both are checked.
    return !row.changedAmount.empty() || row.title.find(UIMarkup::bonusColor) != std::string::npos;
}

}  // namespace

void InfoWinController::Init() {
    WindowController::Init();
    for (const Part* pattern :
         {&soloInfoBar, &duoInfoBar, &unitSoloInfoBar, &troopTrayInfoBar, &techInfoBar, &dynamicInfoBar, &troopSlot})
        (*pattern)->SetParent(&Object(), false);  // outside its list, so that emptying the list doesn't destroy it
    // Read before any page changes them; ResetInfoWindow puts these sizes back.
    m_iconSize = iconSprite->Size();
    m_windowHeight = window->Height();
    // Sits beside the icon, under the same parent and at the same position, so a page can use it
    // in the icon's place.
    iconParent = engine::SceneObject::Create("iconParent", iconSprite->Object().Parent());
    iconParent->SetLocalPosition(iconSprite->Object().LocalPosition());
    upgradeButtonLabel->SetText(MiscMessageMgr::GetWithLoc("info_window_upgrade_available"));
    hintLabel->SetText(MiscMessageMgr::GetWithLoc("info_window_hint"));
    Util::SetOnClick(moreInfoWin, engine::Bind<&InfoWinController::ShowMoreInfo>(this));
}

void InfoWinController::OnEnable() {
    engine::SceneObject* upgradeWin = WinMgr::GetWindow(WindowId::upgradeWin);
    // Only an upgrade window that was showing is hidden, and the flag makes OnDisable bring back
    // just that one.
    m_wasUpgradeWin = upgradeWin && upgradeWin->IsActiveSelf();
    if (m_wasUpgradeWin) upgradeWin->SetActive(false);
    WindowController::OnEnable();
}

void InfoWinController::OnDisable() {
    // Also empties m_returnTarget, so a window hidden without Close doesn't keep an old way back.
    CloseDetailsWin();
    // The exchange clears the flag before the upgrade window is shown, so a second call doesn't
    // show it again.
    if (std::exchange(m_wasUpgradeWin, false)) Util::SetActive(WinMgr::GetWindow(WindowId::upgradeWin), true);
    WindowController::OnDisable();
}

// The window stays open on the way back, so that callbacks waiting for the last window to close don't run.
void InfoWinController::Close() {
    // The target is taken out of the member first. Return therefore reads a temporary that the
    // page it opens can't overwrite, and a further Close without a new target really closes the
    // window.
    if (!Return(std::exchange(m_returnTarget, {}))) WindowController::Close();
}

bool InfoWinController::Return(const InfoReturnTarget& target) {
    // An entity wins over a tag. With neither, the result is false and Close goes on to close the
    // window. simple is tested before wasDonateWin, and a tag with neither flag leads to the plain
    // army marker page.
    if (target.overrideEC)
        WinMgr::ShowInfoWin(*target.overrideEC);
    else if (target.overrideTag == TagEnum::NULL_TAG)
        return false;
    else if (target.simple)
        WinMgr::ShowInfoWinSimple(target.overrideTag, target.overrideLevel);
    else if (target.wasDonateWin)
        WinMgr::ShowArmyMarkerDonateWin(target.overrideTag, target.donateTactics, target.donateAction);
    else
        WinMgr::ShowArmyMarkerInfoWin(target.overrideTag);
    return true;
}

void InfoWinController::CloseDetailsWin() {
    detailsWin->Object().SetActive(false);
    m_returnTarget = {};
}

// A second tap closes it again.
void InfoWinController::ShowMoreInfo() {
    detailsWin->Object().SetActive(!detailsWin->Object().IsActiveSelf());
    detailsWin->SetLabelTag(TagEnum::InfoWin);
}

// Call this after ResetInfoWindow, which clears the key and hides the button again.
void InfoWinController::SetMoreInfo(std::string key) {
    m_moreInfoTag = std::move(key);
    moreInfoWin->SetActive(true);
}

// Like SetMoreInfo, this only lasts if it comes after the reset. The tag is held by value, so the
// button keeps working on the type it was set for.
void InfoWinController::EnableUpgradeButton(TagEnum type) {
    upgradeButton->SetActive(true);
    Util::SetOnClick(upgradeButton, engine::Callback<>([type] { ResearchUtils::OpenResearchWinForUnit(type); }));
}

// Removes what the previous page turned on, so it has to run before a page shows its own parts.
// The return target and m_entityType are left alone.
void InfoWinController::ResetInfoWindow() {
    ResetInfoBars();
    for (const Part* part :
         {&upgradeButton, &troopsWin, &techBook, &moreInfoWin, &troopTrayTopPanel, &iconBacking, &donateBar})
        (*part)->SetActive(false);
    for (engine::Component* part :
         std::initializer_list<engine::Component*>{mercCountLabel, iconSprite, unitSprite, hintLabel, detailsWin})
        Util::SetActive(part, false);
    iconParent->SetActive(false);
    iconSprite->SetSize(m_iconSize);
    window->SetHeight(m_windowHeight);
    m_moreInfoTag.clear();
    infoWinContainer->SetActive(true);
}

// Hides the panels but keeps their rows; those go when BuildInfoBars next empties the list.
void InfoWinController::ResetInfoBars() {
    for (const Part* panel :
         {&techTopPanel, &dynamicPanel, &tacticStatTopPanel, &unitStatTopPanel, &statTopPanel, &purchaseGrp})
        (*panel)->SetActive(false);
}

void InfoWinController::MakeTall() {
    constexpr float TALL = 650;
    // Lasts until the next ResetInfoWindow, which restores the height read in Init.
    window->SetHeight(TALL);
}

void InfoWinController::ShowIcon(const std::string& imageId) {
    iconBacking->SetActive(true);
    iconSprite->Object().SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(iconSprite, imageId);
}

void InfoWinController::ShowStats(std::span<const InfoBarData> rows) {
    // Only one set of rows should show, so all panels are hidden before BuildInfoBars turns on its
    // own.
    ResetInfoBars();
    BuildInfoBars(*statTopPanel, *soloInfoBarGrid, *soloInfoBar, rows);
}

// Both labels stand in one row, which is left out when there is nothing to say.
void InfoWinController::ShowTrait(engine::Label& title, std::string_view titleId, engine::Label& text,
                                  std::string_view trait) {
    title.SetText(MiscMessageMgr::GetWithLoc(titleId));
    text.SetText(trait);
    text.Object().Parent()->SetActive(!trait.empty());
}

void InfoWinController::BuildInfoBars(engine::SceneObject& targetPanel, engine::SceneObject& targetGrid,
                                      const engine::SceneObject& targetBar, std::span<const InfoBarData> rows,
                                      int destroyIndex) {
    Util::DestroyChildren(targetGrid, false, destroyIndex);
    // Decided from these rows alone: one gain is enough, and an empty list hides the hint. Rows
    // added later through BuildInfoBarsWithoutDestroyingChildren don't change it.
    hintLabel->Object().SetActive(std::any_of(rows.begin(), rows.end(), ShowsGain));
    BuildInfoBarsWithoutDestroyingChildren(targetPanel, targetGrid, targetBar, rows);
}

void InfoWinController::BuildInfoBarsWithoutDestroyingChildren(engine::SceneObject& targetPanel,
                                                               engine::SceneObject& targetGrid,
                                                               const engine::SceneObject& targetBar,
                                                               std::span<const InfoBarData> rows) {
    // Happens for an empty list too, so a caller that wants no panel must not call this.
    targetPanel.SetActive(true);
    for (const InfoBarData& row : rows) {
        // The new child is a row of its own, so the template stays unfilled. SetData also makes
        // the row active.
        auto* bar = engine::AddChild(targetGrid, targetBar)->GetComponent<InfoBarController>();
        if (bar) bar->SetData(row);
    }
    // Asked for once, after the loop, when FitTitle may already have raised the height of some
    // rows.
    if (auto* grid = targetGrid.GetComponent<engine::Arrangement>()) grid->repositionNow = true;
    if (auto* scroll = targetPanel.GetComponentInChildren<engine::ScrollView>(true)) scroll->ResetPosition();
}

// The caption comes before the value in the parameters. Set further fields through the returned
// reference at once, since adding another row may move the stored ones and leave it dangling.
InfoBarData& InfoWinController::AddInfoBar(Rows& rows, std::string subtitle, std::string title, std::string spriteId) {
    InfoBarData& row = rows.emplace_back();
    row.subtitle = std::move(subtitle);
    row.title = std::move(title);
    row.spriteId = std::move(spriteId);
    return row;
}

// --- after research, an open page shows the new level

void InfoWinController::OnEntityUpgradeStateChanged(TagEnum upgradedType) {
    // Handled first because the upgraded tag is the coalition, while the open page carries the tag
    // of its troop; the comparison below would miss it.
    if (Util::IsCoalition(upgradedType)) return RefreshCoalitionTroop(upgradedType);
    if (upgradedType != m_entityType) return;
    // Redraws by running the page's own setter again, for a spell with the level the player has
    // now. Other kinds of page stay as they are.
    if (Util::IsSpell(upgradedType))
        SetSpell(upgradedType, Main::pm()->GetSpellLevel(upgradedType));
    else if (Util::IsTroop(upgradedType))
        SetTroopNode(*TroopConfig::Get(upgradedType), 0, TagEnum::NULL_TAG, TagEnum::NULL_TAG);
}

void InfoWinController::RefreshCoalitionTroop(TagEnum coalition) {
    const int level = Main::pm()->GetCoalitionLevel(coalition);
    // The troop may depend on the coalition's level, so it is looked up at the new one. The page
    // is redrawn only if it shows that troop.
    const TagEnum troop = CoalitionHelperConfig::Get(coalition)->GetCoalitionTroopType(level);
    if (troop != m_entityType || !Util::IsTroop(troop)) return;
    SetTroopNode(*TroopConfig::Get(troop), level, TagEnum::NULL_TAG, TagEnum::NULL_TAG);
    // The page to return to gets the new level as well; otherwise closing would lead back to the
    // old figures.
    if (m_returnTarget.overrideEC) m_returnTarget.overrideEC->SetLevel(level);
    if (m_returnTarget.overrideTag == coalition) m_returnTarget.overrideLevel = level;
}

void WinMgr::ShowInfoWin(EntityController& go) {
    // This callback and those below capture by reference, so Open has to run them before it
    // returns.
    Open(infoWin(), OVER_OTHERS, [&](auto& win) { win.SetGameObject(go, false); });
}

void WinMgr::ShowInfoWinSimple(EntityController& go) {
    Open(infoWin(), OVER_OTHERS, [&](auto& win) { win.SetGameObject(go, true); });
}

// The short form, also used by Return: no expiration data, with a parliament and not a war enemy.
void WinMgr::ShowInfoWinSimple(TagEnum tag, int level) {
    Open(infoWin(), OVER_OTHERS, [&](auto& win) { win.SetGameObjectSimple(tag, level, nullptr, true, false); });
}

void WinMgr::ShowInfoWinSimple(TagEnum tag, int level, const GlobalExpirationData* expirationData, bool hasParliament,
                               bool isWWEnemy) {
    Open(infoWin(), OVER_OTHERS,
         [&](auto& win) { win.SetGameObjectSimple(tag, level, expirationData, hasParliament, isWWEnemy); });
}

void WinMgr::ShowInfoWinInventory(TagEnum tag, int level) {
    Open(infoWin(), OVER_OTHERS, [&](auto& win) { win.SetInventoryItem(tag, level); });
}

void WinMgr::ShowInfoWinConsumable(TagEnum item, int level) {
    Open(infoWin(), OVER_OTHERS, [&](auto& win) { win.SetConsumableItem(item, level); });
}

void WinMgr::ShowInfoWinAllianceLaw(int lawId, bool isUserAlliance) {
    // SetAllianceLaw colours the rows up to the level looked up here, which depends on whose
    // alliance is meant.
    Open(infoWin(), OVER_OTHERS,
         [&](auto& win) { win.SetAllianceLaw(lawId, GetAllianceLawLevel(lawId, isUserAlliance)); });
}

void WinMgr::ShowTroopInfoWin(const TroopConfig& node, int levelOverride, TagEnum nationOverride, TagEnum troopTactic) {
    Open(infoWin(), OVER_OTHERS,
         [&](auto& win) { win.SetTroopNode(node, levelOverride, nationOverride, troopTactic); });
}

void WinMgr::ShowMercInfoWin(const TroopConfig& node, int troopAmount, int levelOverride, TagEnum nationOverride) {
    Open(infoWin(), OVER_OTHERS, [&](auto& win) {
        // The page comes first and the amount second, because ResetInfoWindow hides
        // mercCountLabel.
        win.SetTroopNode(node, levelOverride, nationOverride, TagEnum::NULL_TAG);
        win.SetMercTroopAmount(troopAmount);
    });
}

void WinMgr::ShowSpellInfoWin(TagEnum spell, int spellLevel) {
    Open(infoWin(), OVER_OTHERS, [&](auto& win) { win.SetSpell(spell, spellLevel); });
}

void WinMgr::ShowArmyMarkerInfoWin(TagEnum markerType) {
    Open(infoWin(), OVER_OTHERS, [&](auto& win) { win.SetArmyMarker(markerType); });
}

void WinMgr::ShowArmyMarkerDonateWin(TagEnum markerType, const std::vector<TagEnum>& allTactics,
                                     const TagAction& doDonate) {
    // SetDonateArmyMarker takes the tactics and the action by value. That matters when Return
    // calls this, as its target lives only until Close is done.
    Open(infoWin(), OVER_OTHERS, [&](auto& win) { win.SetDonateArmyMarker(markerType, allTactics, doDonate); });
}

void WinMgr::ShowRecipeInfoWin(const RecipeConfig& recipe) {
    Open(infoWin(), OVER_OTHERS, [&](auto& win) { win.SetRecipe(recipe); });
}

void WinMgr::ShowTechInfoWin(const TechConfig& tech) {
    Open(infoWin(), OVER_OTHERS, [&](auto& win) { win.SetTech(tech); });
}

void WinMgr::ShowCapstoneInfoWin(const TechConfig& tech, int capstoneState, bool infoOnly) {
    Open(infoWin(), OVER_OTHERS, [&](auto& win) { win.SetCapstone(tech, capstoneState, infoOnly); });
}

void WinMgr::ShowBlessingInfoWin(TagEnum blessing, int level, bool showBlessingBonus) {
    Open(infoWin(), OVER_OTHERS, [&](auto& win) { win.SetBlessing(blessing, level, showBlessingBonus); });
}

void WinMgr::ShowMasterySkillInfoWin(const MasterySkillConfig& config, EntityController& university) {
    Open(infoWin(), OVER_OTHERS, [&](auto& win) { win.SetMasterySkillNode(config, university); });
}

void WinMgr::UpdateWindowsAfterUpgradeStateChanged(TagEnum upgradedType) {
    // Without an open info window there is nothing to redraw, and the upgrade must not open one.
    if (InfoWinController* window = IfOpen(infoWin(Load::Never))) window->OnEntityUpgradeStateChanged(upgradedType);
}

REGISTER_WINDOW(InfoWinController);

}  // namespace game
