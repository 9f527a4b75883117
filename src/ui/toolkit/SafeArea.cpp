/*
 * Fits a widget to the safe part of the screen, switches objects on or off on devices with a safe
 * area, and puts objects at places read from a template. SetSafeArea is called on waking and again
 * at fixed updates, and remembers the last area to notice a change. The others act in OnEnable,
 * each time their object is shown; what ReadSettings looked up there is first passed through
 * OnCloned's map, so that a copy works on its own objects.
 */
#include "ui/toolkit/SafeArea.h"

#include <cmath>

#include "engine/ui/Canvas.h"
#include "engine/ui/TemplateText.h"
#include "engine/ui/Templates.h"
#include "ui/manager/WinMgr.h"

namespace game {
namespace {

const engine::TemplateComponent<UISafeArea> s_safeArea("UISafeArea");
const engine::TemplateComponent<SafeAreaDisabler> s_safeAreaDisabler("SafeAreaDisabler");
const engine::TemplateComponent<SafeAreaEnabler> s_safeAreaEnabler("SafeAreaEnabler");
const engine::TemplateComponent<RVGPositioner> s_positioner("RVGPositioner");

}  // namespace

void UISafeArea::ReadSettings(const engine::TemplateAttributes& attributes) {
    IgnoreYAxis = attributes.Flag("ignore-y");
}

void UISafeArea::SetSafeArea() {
    const engine::Vector2 screen = engine::Canvas::ScreenSize();
    engine::Rect safe = engine::Canvas::SafeArea();
    // The area is compared as the canvas reports it, before IgnoreYAxis widens it to the full
    // height.
    if (safe == mLastSafeArea) return;
    mLastSafeArea = safe;
    if (IgnoreYAxis) safe = {safe.x, 0, safe.width, screen.y};
    auto* panel = GetComponent<engine::Widget>();
    if (!panel) return;
    const float factor = engine::Canvas::UnitsPerPixel();
    engine::Anchors anchors = engine::Anchors::Fill();
    // Top and right count inwards from the far edges, so they are zero or negative: on a screen
    // 2400 high with a safe area from 60 to 2300 and a factor of 0.5, top is -50 and bottom 30.
    anchors.top.absolute = std::nearbyint(factor * (safe.y + safe.height - screen.y));
    anchors.right.absolute = std::nearbyint(factor * (safe.x + safe.width - screen.x));
    anchors.bottom.absolute = std::nearbyint(factor * safe.y);
    anchors.left.absolute = std::nearbyint(factor * safe.x);
    panel->SetAnchors(anchors);
}

void SafeAreaEnabler::ReadSettings(const engine::TemplateAttributes& attributes) {
    for (const std::string& name : attributes.Words("enable")) {
        ToEnable.emplace_back(Object().FindDescendant(name));
        if (!ToEnable.back()) attributes.Expected("enable", "names of what stands below this line");
    }
}

void SafeAreaEnabler::OnCloned(const engine::CloneMap& map) {
    for (auto& object : ToEnable) object = map(object);
}

void SafeAreaEnabler::OnEnable() {
    if (!WinMgr::IsSafeAreaDevice()) return;
    for (const auto& object : ToEnable)
        if (object) object->SetActive(true);
}

void SafeAreaDisabler::OnEnable() {
    if (WinMgr::IsSafeAreaDevice()) Object().SetActive(false);
}

void RVGPositioner::ReadSettings(const engine::TemplateAttributes& attributes) {
    const bool isCorner = attributes.Has("corner");
    _position = attributes.Pair(isCorner ? "corner" : "place");
    _transform = &Object();
    // A corner without a widget leaves this null, and OnEnable then uses the pair as a local
    // position.
    _rect = isCorner ? GetComponent<engine::Widget>() : nullptr;
}

void RVGPositioner::OnCloned(const engine::CloneMap& map) {
    _transform = map(_transform);
    _rect = map(_rect);
}

void RVGPositioner::OnEnable() {
    if (_rect)
        _rect->SetRect({_position.x, _position.y, _rect->Width(), _rect->Height()});
    else if (_transform)
        _transform->SetLocalPosition({_position.x, _position.y, 0});
}

}  // namespace game
