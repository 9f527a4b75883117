/*
 * Turns the list in Windows.inc into accessors that load a window on first use and return the same
 * one until its slot is emptied. A request goes through Take or GetWindow to LoadWindow, which
 * instantiates the window or finds it inside the HUD, fills its slot in the shared state and then
 * runs the set-up registered in WindowTypes. A row's flags decide where the window goes, how it is
 * set up and when it may be destroyed. DestroyAll and TryToFreeUpMemory empty slots, so the next
 * request loads those windows anew. UIRoot must be set before a window can be instantiated.
 */
#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "battle/campaign/CampaignMgr.h"
#include "content/bundles/UIAssetMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Canvas.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WorldWarWinController.h"
#include "ui/manager/WinMgrState.h"
#include "ui/manager/WindowLayer.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/ToasterMessage.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/MarketWinController.h"

// Loads the windows of Windows.inc and keeps them.
namespace game::WinMgr {
namespace {

// Bits that a row combines, so a new flag needs the next free power of two. For example 1 | 4 | 16
// = 21 is a window that runs its set-up, counts as open while active and is activated once loaded.
enum WindowFlag : uint16_t {
    PLAIN = 0,
    SETUP = 1,
    RESTARTS = 2,
    BLOCKS = 4,
    SCALE_1 = 8,
    ACTIVE = 16,
    TOP_OF_SCENE = 32,
    IN_HUD = 64,
    // Spares a window from DestroyAll but not from TryToFreeUpMemory, which goes by FREED.
    KEPT = 128,
    FREED = 256,
    LOWEST = 512,
    POPUP = 1024,
    TOPMOST = 2048,
};

struct WindowRow {
    const char* accessor;
    const char* file;
    uint16_t flags;
};

// WindowId is generated from the same list, so a row's position equals the number of its id. RowOf
// and the loops over WINDOW_COUNT depend on that.
constexpr WindowRow WINDOWS[] = {
#define WINDOW(accessor, file, Controller, flags) {#accessor, file, flags},
#define PLAIN_WINDOW(accessor, file, flags) {#accessor, file, flags},
#include "ui/manager/Windows.inc"
};

const WindowRow& RowOf(WindowId id) {
    return WINDOWS[static_cast<size_t>(id)];
}

WindowLayer::Height HeightOf(const WindowRow& row) {
    using enum WindowLayer::Height;
    // The first match wins: a row with both POPUP and TOPMOST lands in Messages, and LOWEST
    // overrides both.
    return row.flags & LOWEST ? Hud : row.flags & TOPMOST ? Messages : row.flags & POPUP ? Popups : Windows;
}

engine::SceneObject* LoadWindowInstance(const WindowRow& row) {
    DBG::Log("[UI] Loading {0}", row.file);
    engine::SceneObject* parent = State().UIRoot.Get();
    if (!parent) {
        DBG::Log("[UI] {0} is wanted before there is a place for windows", DBG::ERROR, DBG::Main, row.file);
        return nullptr;
    }
    // Such a window becomes a sibling of UIRoot instead of a child, and gets no WindowLayer below,
    // as it takes no part in the ordering of the windows.
    if (row.flags & TOP_OF_SCENE) parent = parent->Parent();
    engine::SceneObject* window = UIAssetMgr::Instantiate(row.file, parent);
    if (!window) return nullptr;
    window->SetName(row.file);
    // Keeps the depths of a window's parts below the windows that open over it.
    if (auto* widget = window->GetComponent<engine::Widget>()) widget->holdsDepths = true;
    if (row.flags & SCALE_1) window->SetLocalScale(1);
    if (!(row.flags & TOP_OF_SCENE)) window->AddComponent<WindowLayer>()->height = HeightOf(row);
    return window;
}

// A window inside the HUD is looked up by its file name among the HUD's descendants, which loads
// the HUD first if necessary. Null means that loading failed or no descendant has that name.
engine::SceneObject* FindWindowObject(const WindowRow& row) {
    if (!(row.flags & IN_HUD)) return LoadWindowInstance(row);
    engine::SceneObject* hud = GetWindow(WindowId::hudWin, Load::IfNeeded);
    return hud ? hud->FindDescendant(row.file) : nullptr;
}

// A sign for each base on the war's map.
void FillDotInfoPool(const WorldWarWinController& window) {
    const WorldWarMap map = WorldWarMgr::GetMap();
    // The map called TWENTY has 24 bases. Any map other than TWENTY and FIFTY gets 100 signs.
    const int count = map == WorldWarMap::TWENTY ? 24 : map == WorldWarMap::FIFTY ? 50 : 100;
    for (int i = 0; i < count; ++i) WorldWarWinController::dotInfoPool.emplace_back(window.dotInfo->Clone());
}

bool IsWarMap(WindowId id) {
    return id == WindowId::worldWarMap24 || id == WindowId::worldWarMap50 || id == WindowId::worldWarMap100;
}

void BeforeSetUp(WindowId id) {
    if (id == WindowId::combatSelectWin) CampaignMgr::LoadCampaign();
}

void AfterSetUp(WindowId id, engine::SceneObject& window) {
    if (id == WindowId::loadinGlobeWin) ShowPlayerIdWhileLoading(Main::pid());
    if (id == WindowId::worldWarWin) FillDotInfoPool(*worldWarWin());
    if (IsWarMap(id)) ParentWWMap(window);
}

// When no object is found the slot stays untouched, so a later request tries again.
void LoadWindow(WindowId id) {
    const WindowRow& row = RowOf(id);
    const WindowType& type = WindowTypes::Get(id);
    engine::SceneObject* window = FindWindowObject(row);
    if (!window) return;
    WinMgrState::Slot& slot = State().windows[static_cast<size_t>(id)];
    // The slot is filled before the set-up runs, so that code called from Init or AfterSetUp can
    // ask for this window without loading it a second time.
    slot.object = window;
    if (type.take) slot.controller = type.take(*window);
    BeforeSetUp(id);
    if (row.flags & SETUP && type.init) type.init(slot.controller.self);
    AfterSetUp(id, *window);
    if (row.flags & ACTIVE) window->SetActive(true);
}

bool IsPartOfWar(WindowId id) {
    return id == WindowId::worldWarHud || id == WindowId::worldWarReport || IsWarMap(id);
}

// Such a window exists as soon as the HUD does and needs no set-up, so Take may bind its
// controller even for Load::Never.
bool IsLoadedWithHud(WindowId id) {
    const int flags = RowOf(id).flags;
    return (flags & IN_HUD) && !(flags & SETUP) && GetWindow(WindowId::hudWin, Load::Never);
}

// The component reference is tested before self is handed out, because self is a raw pointer that
// can't tell whether its controller still exists. A window that is already loaded gets its ended
// set-up task restarted here, but not for Load::Never.
void* Take(WindowId id, Load load) {
    WinMgrState::Slot& slot = State().windows[static_cast<size_t>(id)];
    if (slot.controller.component) {
        const WindowType& type = WindowTypes::Get(id);
        if (load == Load::IfNeeded && RowOf(id).flags & RESTARTS && type.restart) type.restart(slot.controller.self);
        return slot.controller.self;
    }
    if (load == Load::Never && !IsLoadedWithHud(id)) return nullptr;
    LoadWindow(id);
    return slot.controller.component ? slot.controller.self : nullptr;
}

}  // namespace

// The cast from void* is valid because WindowTypes::Add stores, for this id, a pointer to exactly
// this Controller class.
#define WINDOW(accessor, file, Controller, flags)                        \
    Controller* accessor(Load load) {                                    \
        return static_cast<Controller*>(Take(WindowId::accessor, load)); \
    }
#define PLAIN_WINDOW(accessor, file, flags)         \
    engine::SceneObject* accessor(Load load) {      \
        return GetWindow(WindowId::accessor, load); \
    }
#include "ui/manager/Windows.inc"

engine::SceneObject* GetWindow(WindowId id, Load load) {
    WinMgrState::Slot& slot = State().windows[static_cast<size_t>(id)];
    if (!slot.object && load == Load::IfNeeded) LoadWindow(id);
    return slot.object.Get();
}

// Loads the war window if needed, since a map is shown as its child.
void ParentWWMap(engine::SceneObject& map) {
    engine::SceneObject* window = GetWindow(WindowId::worldWarWin, Load::IfNeeded);
    if (!window) return;
    map.SetParent(window, false);
    map.SetLocalScale(1);
    map.SetLocalPosition({});
}

bool CountsAsOpen(WindowId id) {
    return (RowOf(id).flags & BLOCKS) && IsActive(id);
}

void DestroyAll() {
    WinMgrState& state = State();
    for (int i = 0; i < WINDOW_COUNT; ++i) {
        if (WINDOWS[i].flags & KEPT || static_cast<WindowId>(i) == WindowId::loadingWin) continue;
        WinMgrState::Slot& slot = state.windows[static_cast<size_t>(i)];
        // Parts of the HUD go with the HUD, so just their slots are cleared.
        if (slot.object && !(WINDOWS[i].flags & IN_HUD)) slot.object->DestroyNow();
        slot = {};
    }
    // Must follow DestroyNow, so that references to the destroyed windows already read as null.
    // Their close actions are dropped without being run.
    std::erase_if(state.m_openedWindows, [](const auto& opened) { return !opened.window; });
    GlobalMessage::Reset();
    ToasterMessage::Reset();
}

// The slot is cleared now, although the object itself lives until the end of the frame.
void TryToFreeUpMemory() {
    WinMgrState& state = State();
    if (!IsActive(WindowId::worldWarWin)) WorldWarWinController::EmptyDotInfoPool();
    for (int i = 0; i < WINDOW_COUNT; ++i) {
        const auto id = static_cast<WindowId>(i);
        WinMgrState::Slot& slot = state.windows[static_cast<size_t>(i)];
        if (!(WINDOWS[i].flags & FREED) || !slot.object || slot.object->IsActiveSelf()) continue;
        // The war's maps, HUD and report stay loaded while the war window is active, even if they
        // are hidden at the moment.
        if (IsPartOfWar(id) && IsActive(WindowId::worldWarWin)) continue;
        const WindowType& type = WindowTypes::Get(id);
        if (type.isInUse && slot.controller.component && type.isInUse(slot.controller.self)) continue;
        slot.object->Destroy();
        slot = {};
    }
}

// These windows may have been loaded before their graphics bundles.
void RetryLoadingDependencies() {
    for (WindowId id : {WindowId::marketWin, WindowId::combatSelectWin, WindowId::hudWin})
        if (engine::SceneObject* window = GetWindow(id)) UIAssetMgr::RefreshDependencies(*window);
    if (MarketWinController* market = marketWin(Load::Never)) market->RefreshImages();
}

// Clears the initializing mark of set-ups that run as tasks. The next Take with Load::IfNeeded
// then starts an unfinished one again.
void CancelPendingWindows() {
    for (int i = 0; i < WINDOW_COUNT; ++i) {
        const WinMgrState::Slot& slot = State().windows[static_cast<size_t>(i)];
        const WindowType& type = WindowTypes::Get(static_cast<WindowId>(i));
        if (WINDOWS[i].flags & RESTARTS && slot.controller.component && type.cancel) type.cancel(slot.controller.self);
    }
}

}  // namespace game::WinMgr
