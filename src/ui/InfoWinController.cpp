/*
 * Runs the frame that the pages of the information window share: clearing it, filling its rows of
 * statistics, and what happens when it shows, hides or closes. A page starts from ResetInfoWindow,
 * sets its texts and picture, and hands a list of InfoBarData to BuildInfoBars, which makes a bar
 * from each row. m_returnTarget holds the page to go back to; hiding clears it, while Close reads
 * it first and then opens that page.
 */
#include "ui/InfoWinController.h"

#include "content/MiscMessageMgr.h"
#include "engine/Pending.h"
#include "engine/ui/Widgets.h"
#include "ui/DetailsWinController.h"
#include "ui/ExtensionsWidgets.h"
#include "ui/InfoBarController.h"
#include "ui/InfoBarData.h"
#include "ui/UIMarkup.h"
#include "ui/UtilWidgets.h"
#include "ui/WinMgrInfo.h"
#include "world/EntityController.h"

namespace game {

namespace {

// Green figures are explained where there are any.
bool ShowsGain(const InfoBarData& row) {
    // A changed amount counts as a gain, and so does a title that contains the bonus color. One
    // such row is enough for BuildInfoBars to show the hint.
    return !row.changedAmount.empty() || row.title.find(UIMarkup::bonusColor) != std::string::npos;
}

}  // namespace

void InfoWinController::Init() {
    WindowController::Init();
    soloInfoBar->SetParent(&Object(), false);  // it survives the rows
    soloInfoBar->SetActive(false);
    // The new parent stands beside the icon at the same position, so a picture put together under
    // it appears where the plain icon would.
    iconParent = engine::SceneObject::Create("iconParent", iconSprite->Object().Parent());
    iconParent->SetLocalPosition(iconSprite->Object().LocalPosition());
    upgradeButton->SetActive(false);
    upgradeButtonLabel->SetText(MiscMessageMgr::GetWithLoc("info_window_upgrade_available"));
    hintLabel->SetText(MiscMessageMgr::GetWithLoc("info_window_hint"));
    Util::SetOnClick(moreInfoWin, engine::Bind<&InfoWinController::ShowMoreInfo>(this));
}

void InfoWinController::OnEnable() {
    engine::SceneObject* upgradeWin = WinMgr::GetWindow(WindowId::upgradeWin);
    // Noted before the upgrade window is hidden, so that OnDisable brings it back only if it was
    // open.
    m_wasUpgradeWin = upgradeWin && upgradeWin->IsActiveSelf();
    if (m_wasUpgradeWin) upgradeWin->SetActive(false);
    WindowController::OnEnable();
}

void InfoWinController::OnDisable() {
    CloseDetailsWin();
    // The flag is cleared as it is read: a second OnDisable without an OnEnable in between doesn't
    // show the upgrade window again.
    if (std::exchange(m_wasUpgradeWin, false)) Util::SetActive(WinMgr::GetWindow(WindowId::upgradeWin), true);
    WindowController::OnDisable();
}

// Hiding forgets the page to return to, so it is taken out before.
void InfoWinController::Close() {
    const InfoReturnTarget target = std::exchange(m_returnTarget, {});
    WindowController::Close();
    Return(target);
}

void InfoWinController::Return(const InfoReturnTarget& target) {
    // An empty target opens nothing. If both a tag and an entity are set, the entity's page is
    // asked for last.
    if (target.overrideTag != TagEnum::NULL_TAG) {
        PENDING("army markers: their pages, also while donating");
        if (target.simple) WinMgr::ShowInfoWinSimple(target.overrideTag, target.overrideLevel);
    }
    if (target.overrideEC) WinMgr::ShowInfoWin(*target.overrideEC);
}

void InfoWinController::CloseDetailsWin() {
    detailsWin->Object().SetActive(false);
    // The way back is forgotten together with the details, so a return target has to be set after
    // this call, not before.
    m_returnTarget = {};
}

int InfoWinController::GetIndex(int currentIndex, bool isIncrement) const {
    const int count = static_cast<int>(m_returnTarget.donateTactics.size());
    if (count == 0) return 0;
    // Adding count - 1 steps back without going below zero, where % would give a negative result.
    // With 3 tactics, index 0 goes back to (0 + 2) % 3 = 2, and index 2 goes on to (2 + 1) % 3 =
    // 0.
    return (currentIndex + (isIncrement ? 1 : count - 1)) % count;
}

void InfoWinController::ShowMoreInfo() {
    detailsWin->Object().SetActive(true);
    detailsWin->SetLabelTag(TagEnum::InfoWin);
}

void InfoWinController::SetMoreInfo(TagEnum kind) {
    m_moreInfoTag = ToText(kind);
    moreInfoWin->SetActive(true);
}

void InfoWinController::ResetInfoWindow() {
    for (engine::SceneObject* part :
         {upgradeButton.Get(), troopsWin.Get(), moreInfoWin.Get(), statTopPanel.Get(), iconBacking.Get(),
          &iconSprite->Object(), iconParent.Get(), &detailsWin->Object()})
        part->SetActive(false);
    // GetMoreInfoKey answers with an empty key until the page calls SetMoreInfo, so that call must
    // come after the reset.
    m_moreInfoTag.clear();
    infoWinContainer->SetActive(true);
}

void InfoWinController::ResetInfoBars() {
    statTopPanel->SetActive(false);
}

void InfoWinController::BuildInfoBars(engine::SceneObject& targetPanel, engine::SceneObject& targetGrid,
                                      const engine::SceneObject& targetBar, std::span<const InfoBarData> rows,
                                      int destroyIndex) {
    Util::DestroyChildren(targetGrid, false, destroyIndex);
    // Only the new rows decide on the hint; rows kept below destroyIndex aren't looked at.
    hintLabel->Object().SetActive(std::any_of(rows.begin(), rows.end(), ShowsGain));
    BuildInfoBarsWithoutDestroyingChildren(targetPanel, targetGrid, targetBar, rows);
}

void InfoWinController::BuildInfoBarsWithoutDestroyingChildren(engine::SceneObject& targetPanel,
                                                               engine::SceneObject& targetGrid,
                                                               const engine::SceneObject& targetBar,
                                                               std::span<const InfoBarData> rows) {
    targetPanel.SetActive(true);
    for (const InfoBarData& row : rows) {
        auto* bar = engine::AddChild(targetGrid, targetBar)->GetComponent<InfoBarController>();
        if (bar) bar->SetData(row);
    }
    // The grid is told to arrange itself once the bars are in it, and the scroll view goes back to
    // its start so that a new page isn't shown half scrolled.
    if (auto* grid = targetGrid.GetComponent<engine::Arrangement>()) grid->repositionNow = true;
    if (auto* scroll = targetPanel.GetComponentInChildren<engine::ScrollView>(true)) scroll->ResetPosition();
}

void InfoWinController::AddInfoBar(std::vector<InfoBarData>& rows, std::string subtitle, std::string title,
                                   std::string spriteId) {
    InfoBarData& row = rows.emplace_back();
    row.subtitle = std::move(subtitle);
    row.title = std::move(title);
    row.spriteId = std::move(spriteId);
}

void InfoWinController::OnEntityUpgradeStateChanged(TagEnum) {
    PENDING("troops, tactics and coalitions: an open page of the upgraded one is drawn anew");
}

}  // namespace game
