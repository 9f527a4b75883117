#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/Callback.h"
#include "ui/manager/WindowIds.h"

// Opens and closes the game's windows. This is what they all share; what belongs to one feature stands in a header of
// its own (WinMgrPopups.h, WinMgrLoading.h, WinMgrCity.h …), in the same namespace.
//
// A window is loaded when its accessor is first used, set up once, and kept until memory is needed:
//
//     WinMgr::marketWin()                shows nothing yet; none when its template or its class is missing
//     WinMgr::marketWin(Load::Never)     none unless it was loaded
//     WinMgr::SetActiveAnimated(&win->Object(), true);
//     WinMgr::Hide(WindowId::marketWin)  does nothing to a window that was never loaded
//
// A new window: a line in Windows.inc, a template in data/ui, and a WindowController with REGISTER_WINDOW.
namespace game::WinMgr {

using Action = std::function<void()>;

// --- the windows
#define WINDOW(accessor, file, Controller, flags) Controller* accessor(Load load = Load::IfNeeded);
#define PLAIN_WINDOW(accessor, file, flags) engine::SceneObject* accessor(Load load = Load::IfNeeded);
#include "ui/manager/Windows.inc"

engine::SceneObject* GetWindow(WindowId id, Load load = Load::Never);  // its object
inline bool IsLoaded(WindowId id) {
    return GetWindow(id) != nullptr;
}
bool IsActive(WindowId id);  // loaded, and its object's own flag is set
bool Show(WindowId id);      // loads it; false: it can't be
void Hide(WindowId id);
void ParentWWMap(engine::SceneObject& map);  // below the war's window

// --- life
void SetUIRoot(engine::SceneObject& root, engine::SceneObject& safeRoot);
void Init();   // at the start and after each soft reset
void Reset();  // for a soft reset
void DestroyAll();
void TryToFreeUpMemory();         // hidden windows go; each is loaded again when it is wanted
void RetryLoadingDependencies();  // once the late graphics bundles are there
void ResetState();                // as before the first start, for tests
void RecordInitialLogin();
bool IsInitialLogin();

// --- showing and hiding
// The one way in which windows open and close. The window is an active one's object or its controller's.
void SetActiveAnimated(engine::SceneObject* window, bool active, const Action& onFinished = {});
// Runs the action as soon as the player is at home with no window open. Adding the same action twice has no effect.
void OnShowMainHud(engine::Callback<> action);

// --- what the back key closes: the newest first. Windows put themselves here while they show.
void AddOpenedWindow(engine::SceneObject* window);
void AddOpenedWindowWithAction(engine::SceneObject* window, Action closeAction);
void RemoveOpenedWindow(engine::SceneObject* window);
bool IsAnyWindowOpen();
void OnBackKey();

// --- windows that keep touches away from everything behind them
void ModalInitHelper(engine::SceneObject& window, engine::SceneObject* closeButton, Action onClose = {});
void WireUpCloseButton(engine::SceneObject& window, engine::SceneObject* closeButton, Action onClose = {});
void BlockInput(engine::SceneObject& window);

// --- what is open
bool IsAnyWindowActive();  // only windows that keep the city's HUD hidden
bool IsPopupUp();          // one of the standard popups
bool IsWindowObjectActive(const engine::SceneObject* window);
bool IsSafeAreaDevice();  // notches or round corners cover a part of the screen

// --- the HUD
void PrepareHud();
void SetLowerHUDActive(bool on);
bool ShowAddButtons();
void ShowAddButtons(bool show);
void SetAddButtons(engine::SceneObject* addCitizens, engine::SceneObject* addCrowns);

// --- closing many at once (WinMgrClosing.cpp); the hiding of each window is in WinMgrHiding.h
void CloseUIs();
void CloseUIsAndBattleScreen();  // for another world: nothing else brings a battle's or replay's own screen back
void CloseUIsWithoutUnselect();
void SharedCloseUIs(bool unselect);
void HidePopups();
void HidePopupWins();
void OnSoftReset();
void CancelPendingWindows();  // set-ups that run as tasks end with a pause; they start again with their window

}  // namespace game::WinMgr
