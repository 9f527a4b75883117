/*
 * Keeps pooled markers on the rim of a screen area and turns each towards its target while that
 * target is outside. Init builds the shared parent, the pool and two areas, and has to succeed
 * before markers can be registered or updated. In each update the rules on visibility come first;
 * then markers are placed again only if the camera, the selection or an area has changed. All
 * functions share one static state, and the order of its marker list decides which marker gives
 * way to which.
 */
#include "ui/overlays/OffScreenNotifMgr.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <vector>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/PresentationSettings.h"
#include "core/log/DBG.h"
#include "engine/Camera.h"
#include "engine/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "liveops/rails/RailsMgr.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowLayer.h"
#include "ui/overlays/OffScreenNotifController.h"
#include "ui/toolkit/GameObjectPool.h"
#include "ui/toolkit/Polygon.h"
#include "world/entity/EntityController.h"
#include "world/land/ExtensionsShapes.h"

namespace game {
namespace {

using Marker = engine::Ref<OffScreenNotifController>;

// Where markers may stand.
struct Area {
    engine::Ref<engine::Widget> panel;
    engine::Rect bounds;
    Polygon outline;

    // Takes two shapes from the same panel: the rectangle serves for clamping to the rim, the
    // polygon for testing whether a target is in view.
    void Measure() {
        bounds = panel->WorldRect();
        std::vector<engine::Vector2> corners;
        for (const engine::Vector3 corner : panel->WorldCorners()) corners.push_back(corner.XY());
        outline = Polygon(std::move(corners));
    }
};

struct NotifState {
    engine::Ref<engine::SceneObject> parent;
    std::optional<ScenePool> pool;
    std::array<Area, 2> areas;  // the second while something is selected
    std::vector<Marker> markers;
    engine::Vector3 lastCameraPos;
    float lastCameraSize = 0;
    bool lastSelectedState = false, areForceDeactivated = false, haveBoundsChanged = false, isInitialized = false;

    // Follows the selection as HasViewChanged last saw it, not the live one. When that value
    // flips, the same update places the markers again.
    Area& AreaInUse() { return areas[lastSelectedState ? 1 : 0]; }
};

NotifState& Notifs() {
    static NotifState state;
    return state;
}

engine::Vector2 ToCanvas(const engine::Camera& camera, engine::Vector3 inWorld) {
    return engine::Canvas::PixelToPoint(camera.WorldToScreen(inWorld));
}

// Projects the corners at height 0, so only the ground area of a building counts as being in view.
// Without an isobody the polygon has no corners.
Polygon FootprintOnCanvas(const engine::Camera& camera, const EntityController& target) {
    std::vector<engine::Vector2> corners;
    if (target.isobody)
        for (const engine::Vector3 corner : Extensions::ToCorners(target.isobody->GetBaseBounds()))
            corners.push_back(ToCanvas(camera, IsoTransform::iso2Screen({corner.x, corner.y, 0})));
    return Polygon(std::move(corners));
}

// Moves the marker along the edge if it would cover an earlier one.
engine::Vector2 FindRoom(const OffScreenNotifController& marker, engine::Vector2 place, const engine::Rect& bounds) {
    constexpr float DISTANCE = 76;
    // Exact comparison works here because std::clamp returns the bound itself for a target that
    // lies beyond it.
    const bool isAboveOrBelow = place.y == bounds.y || place.y == bounds.YMax();
    const engine::Vector2 middle = bounds.Center();
    for (const Marker& other : Notifs().markers) {
        // Only earlier markers count, so the first one keeps its place and later ones move aside.
        if (other.Get() == &marker) break;
        if (!other || !other->container || !other->container->IsActive()) continue;
        const engine::Vector2 taken = other->Object().Position().XY();
        if (std::abs(taken.x - place.x) >= DISTANCE || std::abs(taken.y - place.y) >= DISTANCE) continue;
        // The step leads from the earlier marker towards the middle. With the middle at 500, a
        // neighbour at 900 gives 824 and one at 200 gives 276.
        if (isAboveOrBelow)
            place.x = taken.x + (taken.x > middle.x ? -DISTANCE : DISTANCE);
        else
            place.y = taken.y + (taken.y > middle.y ? -DISTANCE : DISTANCE);
    }
    return place;
}

void Place(OffScreenNotifController& marker) {
    const engine::Camera* camera = engine::Camera::Main();
    if (!marker.CanBeUpdated || !marker.Target || !camera) return;
    const Area& area = Notifs().AreaInUse();
    const bool isInView = FootprintOnCanvas(*camera, *marker.Target).CollidesWith(area.outline);
    // This switches only the container. Whether the whole object is active is decided by SetActive
    // and the visibility rules.
    marker.SetVisibility(!isInView);
    if (isInView) return;
    const engine::Vector2 target = ToCanvas(*camera, marker.TargetWorldPosition());
    const engine::Vector2 onRim{std::clamp(target.x, area.bounds.x, area.bounds.XMax()),
                                std::clamp(target.y, area.bounds.y, area.bounds.YMax())};
    const engine::Vector2 place = FindRoom(marker, onRim, area.bounds);
    marker.Object().SetPosition({place.x, place.y, 0});
    // Measured from the final place, so a marker that was moved aside still points at its target.
    const float radians = std::atan2(target.y - place.y, target.x - place.x);
    // atan2 gives 0 for a target to the right, which becomes 90, and 90 for one straight above,
    // which becomes 180. A target at -135, down to the left, gives -45 and is wrapped to 315.
    const float degrees = radians * 180 / std::numbers::pi_v<float> + 90;
    marker.RotateToDegree(degrees < 0 ? degrees + 360 : degrees);
}

// A marker goes with its building.
bool IsValid(const Marker& marker) {
    if (marker && marker->Target) return true;
    if (marker) OffScreenNotifMgr::Deregister(marker->TargetEntityId);
    return false;
}

void SetActive(const Marker& marker, bool active) {
    // Hiding is not restricted, but showing has to pass the rules. A marker registered under an
    // open window is therefore left for FollowRules to activate.
    if (active && (Notifs().areForceDeactivated || !OffScreenNotifMgr::ShouldNotifsBeVisible())) return;
    if (!IsValid(marker)) return;
    // Activation comes before placing, because Place does nothing until OnEnable has set
    // CanBeUpdated.
    marker->Object().SetActive(active);
    Place(*marker);
}

template <class Action>
void ForEachMarker(const Action& action) {
    const std::vector<Marker> markers = Notifs().markers;  // invalid ones deregister meanwhile
    for (const Marker& marker : markers) action(marker);
}

void FollowRules() {
    NotifState& state = Notifs();
    const bool shouldHide = !OffScreenNotifMgr::ShouldNotifsBeVisible();
    if (shouldHide == state.areForceDeactivated) return;
    // Has to change before the loop: SetActive refuses to show markers while this flag is set.
    state.areForceDeactivated = shouldHide;
    ForEachMarker([shouldHide](const Marker& marker) { SetActive(marker, !shouldHide); });
}

bool HasViewChanged() {
    NotifState& state = Notifs();
    // Each check stores the present value even if a change is already known. With a
    // short-circuiting test, skipped values would stay old and report the same change again in the
    // next frame.
    bool hasChanged = std::exchange(state.haveBoundsChanged, false);
    const bool isSelected = GameInputArbitrator::SelectedObject() != nullptr;
    hasChanged |= std::exchange(state.lastSelectedState, isSelected) != isSelected;
    const engine::Camera* camera = engine::Camera::Main();
    if (!camera) return hasChanged;
    hasChanged |= std::exchange(state.lastCameraPos, camera->Object().Position()) != camera->Object().Position();
    hasChanged |= std::exchange(state.lastCameraSize, camera->OrthographicSize()) != camera->OrthographicSize();
    return hasChanged;
}

OffScreenNotifController* MakeMarker(EntityController& target) {
    NotifState& state = Notifs();
    engine::SceneObject* object = state.pool->GetOne(*state.parent);
    auto* marker = object ? object->GetComponent<OffScreenNotifController>() : nullptr;
    if (!marker)
        DBG::Log("Attempted to make an off-screen notification with a null prefab. Bundles may not have loaded yet.",
                 DBG::INFO, DBG::Main);
    else
        marker->Init(target, *state.parent);
    return marker;
}

}  // namespace

void OffScreenNotifMgr::Init() {
    NotifState& state = Notifs();
    engine::SceneObject* root = Main::Context().uiRoot.Get();
    if (!root) return;
    // Reset leaves the parent and the pool in place, so a later Init only measures the areas again
    // and sets the flag. If the parent is gone, everything is built anew.
    if (!state.parent) {
        state.parent = engine::Templates::Instantiate("OffScreenNotifications", root);
        if (!state.parent) return;
        state.parent->SetName("Off-Screen Notifications");
        state.parent->GetComponent<engine::Widget>()->holdsDepths = true;  // else pictures lie above later windows
        state.parent->AddComponent<WindowLayer>()->height = WindowLayer::Height::Markers;
        state.parent->SetActive(true);
        state.pool.emplace(ScenePool::UIPrefabTemplate("OffScreenNotif"), *state.parent, false);
        static constexpr const char* PANELS[] = {"DefaultBounds", "SelectedBounds"};
        for (size_t i = 0; i < state.areas.size(); ++i) {
            Area& area = state.areas[i];
            area.panel = state.parent->FindChild(PANELS[i])->GetComponent<engine::Widget>();
            area.panel->OnInvalidated().Add(engine::Callback<engine::Widget*>{area.panel.Get(), [i](engine::Widget*) {
                                                                                  // Measures at once, but leaves the placing to the
                                                                                  // next OnUpdate, which picks up haveBoundsChanged.
                                                                                  Notifs().areas[i].Measure();
                                                                                  Notifs().haveBoundsChanged = true;
                                                                              }});
        }
    }
    // Markers may be registered before a panel reports its first change, so the areas need valid
    // bounds from the start.
    for (Area& area : state.areas) area.Measure();
    state.isInitialized = true;
}

void OffScreenNotifMgr::Reset() {
    ForEachMarker([](const Marker& marker) {
        if (marker) Deregister(marker->TargetEntityId);
    });
    Notifs().markers.clear();
    // Cleared last, because Deregister returns early without it and the markers would not go back
    // to the pool.
    Notifs().isInitialized = false;
}

bool OffScreenNotifMgr::ShouldNotifsBeVisible() {
    return Notifs().isInitialized && !RailsMgr::IsEnabled() && !GlobalVars::inMapEditorMode &&
           Main::IsAtPeacefulHome() && !WinMgr::IsAnyWindowOpen();
}

void OffScreenNotifMgr::Register(EntityController* target) {
    NotifState& state = Notifs();
    // A kind that has no entry in the switches counts as turned off.
    const bool* isOn = target ? GlobalVars::OffScreenNotifSwitches.Find(target->entityId) : nullptr;
    if (!state.isInitialized || !isOn || !*isOn) return;
    const auto isOfKind = [target](const Marker& marker) {
        return marker && marker->TargetEntityId == target->entityId;
    };
    // A second entity of the same kind is ignored, and the marker goes on pointing to the first.
    if (std::ranges::any_of(state.markers, isOfKind)) return;
    OffScreenNotifController* marker = MakeMarker(*target);
    if (!marker) return;
    state.markers.emplace_back(marker);
    SetActive(state.markers.back(), true);
}

void OffScreenNotifMgr::Deregister(const EntityController* target) {
    // Goes by kind alone, so another entity of that kind also removes the marker.
    if (target) Deregister(target->entityId);
}

void OffScreenNotifMgr::Deregister(TagEnum kind) {
    NotifState& state = Notifs();
    if (!state.isInitialized) return;
    std::erase_if(state.markers, [&](const Marker& marker) {
        // References to markers that no longer exist are dropped along with the requested kind.
        if (!marker) return true;
        if (marker->TargetEntityId != kind) return false;
        // Lets go of the target and switches the object off before the pool gets it back.
        marker->PrepareToDeregister();
        state.pool->PutOneBack(&marker->Object());
        return true;
    });
}

void OffScreenNotifMgr::OnUpdate() {
    if (!Notifs().isInitialized) return;
    FollowRules();
    // Markers that FollowRules has just shown were placed there, so an unchanged view needs no
    // further work.
    if (!HasViewChanged()) return;
    ForEachMarker([](const Marker& marker) {
        if (IsValid(marker)) Place(*marker);
    });
}

}  // namespace game
