/*
 * Answers which of the city's windows are open, opens the library and the list of buffs, and fills
 * rows with the icons of boosters. The questions and the opening go through the shared window
 * functions by WindowId, while the choice of a nation is a flag in the shared State. Both
 * ShowBuffs versions lead to FillBuffs and differ in where an icon's name comes from.
 */
#include "ui/WinMgrCity.h"

#include "app/Main.h"
#include "config/Tag.h"
#include "core/UtilWaits.h"
#include "engine/Pending.h"
#include "engine/ui/Arrangement.h"
#include "engine/ui/Image.h"
#include "presentation/GameInputArbitrator.h"
#include "ui/ExtensionsWidgets.h"
#include "ui/MarketWinController.h"
#include "ui/UpgradeWinController.h"
#include "ui/UtilWidgets.h"
#include "ui/WinMgrHiding.h"
#include "ui/WinMgrState.h"

namespace game::WinMgr {
namespace {

using BuffIcon = std::function<std::string(TagEnum)>;

void FillBuffs(engine::SceneObject& table, engine::SceneObject& slot, const std::vector<TagEnum>& boosters,
               const BuffIcon& iconOf, bool destroyChildren) {
    table.SetActive(true);
    // Without this step the new entries join those already in the table, which lets a caller fill
    // one table in several calls.
    if (destroyChildren) Util::DestroyChildren(table);
    for (const TagEnum booster : boosters) {
        engine::SceneObject* entry = engine::AddChild(table, slot);
        auto* sprite = entry->GetComponent<engine::Image>();
        Extensions::SetUISpriteNameUsingXmlId(sprite, iconOf(booster));
        if (sprite) sprite->MakePixelPerfect();
        entry->SetActive(true);
        PENDING("details of coalitions: a boost's icon tells its level when it is touched");
    }
    // An empty list hides the table that was switched on above, so no empty frame remains.
    if (boosters.empty()) return table.SetActive(false);
    // New entries don't place themselves; this flag asks the arrangement to lay the table out
    // again.
    if (auto* arrangement = table.GetComponent<engine::Arrangement>()) arrangement->repositionNow = true;
}

}  // namespace

bool IsUpgradeActive() {
    return IsActive(WindowId::upgradeWin);
}
bool IsMarketWinActive() {
    return IsActive(WindowId::marketWin);
}
bool IsArchiveWinActive() {
    return IsActive(WindowId::ArchiveInventoryWin);
}
bool IsLibraryWinActive() {
    return IsActive(WindowId::libraryWin);
}
bool IsResearchClaimWinActive() {
    return IsActive(WindowId::researchClaimWin);
}
bool IsNationSelectActive() {
    return State().revolutionWindowActive;
}
void SetNationSelectActive(bool active) {
    State().revolutionWindowActive = active;
}

void ForceWinUIUpdate() {
    if (IsUpgradeActive()) upgradeWin()->UpdateUI(false);
    if (IsMarketWinActive()) marketWin()->UpdateResources();
    PENDING("university, expeditions and the choice of a nation: their open windows");
}

void ShowLibraryWin(Action onComplete) {
    // Has to be asked before GetWindow, which may load the window and so change the answer.
    const bool isNew = !IsLoaded(WindowId::libraryWin);
    if (!GetWindow(WindowId::libraryWin, Load::IfNeeded)) return;
    const auto show = [onComplete = std::move(onComplete)] {
        // If the window can't be shown, the city's camera stays on and onComplete isn't called.
        if (!Show(WindowId::libraryWin)) return;
        Main::SetMainCameraRender(false);
        if (onComplete) onComplete();
    };
    // A window that was loaded just now is shown two frames later, so this function can return
    // before onComplete has run. One that was loaded already is shown, and onComplete called,
    // within this call.
    isNew ? Util::WaitForFrames(2, show) : show();
}

void ShowBuffsWin() {
    GameInputArbitrator::OnOpenWindow();
    Show(WindowId::buffsWin);
}

// The buffs window can lie over the university or the library. Going to the one beneath only hides
// the buffs; going to the other also swaps the window beneath. Any other destination does nothing,
// and the buffs stay open.
void LeaveBuffsWin(std::string_view destination) {
    PENDING("university and research: their windows open for the building that stands in the city");
    const bool isAtUniversity = IsActive(WindowId::masteryWin);
    if (destination == "university") {
        HideBuffsWin();
        if (isAtUniversity) return;
        HideLibraryWin();
        Show(WindowId::masteryWin);
    } else if (destination == "library") {
        HideBuffsWin();
        if (!isAtUniversity) return;
        HideMasteryWin();
        ShowLibraryWin({});
    }
}

void ShowBuffs(engine::SceneObject& table, engine::SceneObject& slot, const std::vector<TagEnum>& boosters) {
    FillBuffs(
        table, slot, boosters, [](TagEnum booster) { return "buff_" + Tag::GetStringFromTag(booster); }, true);
}

void ShowBuffs(engine::SceneObject& table, engine::SceneObject& slot, const std::vector<TagEnum>& boosters,
               const std::string& icon, bool destroyChildren) {
    // The lambda may hold icon by reference because FillBuffs uses it only before returning.
    FillBuffs(
        table, slot, boosters, [&icon](TagEnum) { return icon; }, destroyChildren);
}

}  // namespace game::WinMgr
