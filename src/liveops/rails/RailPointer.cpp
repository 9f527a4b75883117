/*
 * Places the arrows that show the player where to tap. For a control, the owner calls the update
 * every frame; it looks up the step's target a few times a second and, when the target has moved,
 * slides and turns a single reused arrow towards it. For entities, separate arrows are collected
 * in a list until they are removed together. m_point is the state that links the interface
 * methods: while it is empty the arrow counts as hidden, and the next placement appears without a
 * turn.
 */
#include "liveops/rails/RailPointer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "engine/Tween.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Touches.h"
#include "liveops/rails/RailStep.h"
#include "liveops/rails/windows/TalkingHeadsController.h"
#include "ui/manager/WindowLayer.h"
#include "ui/overlays/UtilArrows.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

constexpr float TIP_FROM_CENTER = 30;  // in the arrow's template

// Returns the distance from the control's centre to its edge, on the side from which the arrow comes. Treats the
// control as an ellipse.
float ReachOf(const engine::Rect& control, float degrees) {
    // The radius of an ellipse with half-axes a and b is ab / sqrt((b cos)² + (a sin)²), written
    // here with whole sides. A control of 200 by 100 gives 20000 / 2 / 100 = 100 at 0 degrees and
    // 20000 / 2 / 200 = 50 at 90. The lower bound of 1 avoids a division by zero for a control
    // without size.
    const float radians = degrees * std::numbers::pi_v<float> / 180;
    const engine::Vector2 inwards{std::cos(radians) * control.height, std::sin(radians) * control.width};
    return control.width * control.height / 2 / std::max(1.0f, inwards.Length());
}

}  // namespace

// On a canvas of 2000 by 1000 the point (500, 250) lies at a quarter of both sides, which gives 45
// degrees, though the plain angle would be about 27. The centre itself gives 0.
float RailPointer::AngleTowards(engine::Vector2 point) {
    const engine::Rect view = engine::Canvas::View();
    const float radians = std::atan2(point.y / view.height, point.x / view.width);
    return std::round(radians * 180 / std::numbers::pi_v<float>);
}

engine::SceneObject* RailPointer::GetArrow() {
    if (m_arrow) return m_arrow.Get();
    m_arrow = engine::Templates::Instantiate("arrowContainer", Main::Context().uiRoot.Get());
    if (!m_arrow) return nullptr;
    m_arrow->AddComponent<WindowLayer>()->height = WindowLayer::Height::Popups;
    if (engine::SceneObject* sprite = m_arrow->FindDescendant("arrowSprite")) Util::FtueArrowBounce(*sprite);
    return m_arrow.Get();
}

void RailPointer::UpdatePositionAndRotationOfArrow(const RailStep& step, float seconds) {
    m_time += seconds;
    // Only a shown arrow waits for UPDATE_TIME. While it is hidden the target is looked up in
    // every call, so the arrow appears as soon as the control does.
    if (m_point && m_time < UPDATE_TIME) return;
    m_time = 0;
    const engine::SceneObject* target = step.TryGetUITarget();
    if (!target || !target->IsActive()) return HideArrow();
    const engine::Rect control = engine::WidgetRect(*target);
    TalkingHeadsController::KeepClearOf(*target);
    // Shifts of up to one unit are ignored, or the tweens would restart over and over. The
    // comparison is with the last destination, not with where the arrow is on its way.
    if (!m_point || (control.Center() - *m_point).Length() > 1) MoveArrowTo(control);
}

void RailPointer::MoveArrowTo(const engine::Rect& control) {
    engine::SceneObject* arrow = GetArrow();
    if (!arrow) return;
    const engine::Vector2 point = control.Center();
    const float from = arrow->LocalEulerAngles().z, to = AngleTowards(point);
    // From 350 to 10 degrees the remainder of -340 is 20, so the turn starts at -10 and covers 20
    // degrees instead of 340. This must be read before m_point is set, because an arrow that was
    // hidden starts at its final angle.
    const float start = m_point ? to - std::remainder(to - from, 360.0f) : to;  // rotates in the shorter direction
    m_point = point;
    // The arrow object sits on the control's centre, and its sprite is pushed back along the
    // turned x axis until the tip meets the edge. With a reach of 100 the shift is -70; with a
    // reach below 30 there is none.
    if (engine::SceneObject* holder = arrow->FindDescendant("spriteContainer"))
        holder->SetLocalPosition({-std::max(0.0f, ReachOf(control, to) - TIP_FROM_CENTER), 0, 0});
    Util::FadeInArrow(arrow);
    arrow->GetComponent<WindowLayer>()->OnEnable();  // over a window that has opened meanwhile
    engine::Tween::Move(arrow, {point.x, point.y, 0}, GlobalVars::ARROW_MOVE_SPEED).With(engine::Ease::CubicOut);
    engine::Tween::Value<float>(arrow, "turn", start, to, GlobalVars::ARROW_MOVE_SPEED, [arrow](float angle) {
        arrow->SetLocalEulerAngles({0, 0, angle});
    });
}

void RailPointer::HideArrow() {
    m_point.reset();
    if (!m_arrow || !m_arrow->IsActiveSelf()) return;
    // The move must stop before the position is reset, or it would carry the arrow away from the
    // centre again.
    engine::Tween::StopAll(m_arrow.Get());
    Util::FadeOutArrow(m_arrow.Get());
    m_arrow->SetLocalPosition({});
}

void RailPointer::PointAt(EntityController& entity) {
    m_worldArrows.emplace_back(Util::BounceArrowOnObject(entity));
    m_lastEntity = &entity;
}

void RailPointer::Follow(EntityController& entity) {
    m_followed = &entity;
    m_isPanLocked = true;
    Util::LockCameraPan();
}

void RailPointer::KeepCameraOnTarget() const {
    if (m_followed) Util::LookAt(*m_followed);
}

void RailPointer::RemoveWorldArrows() {
    for (const auto& arrow : std::exchange(m_worldArrows, {}))
        if (arrow) arrow->Destroy();
    m_lastEntity = m_followed = nullptr;
    // The flag records that Follow took the lock, so it is released once, and a call without a
    // followed entity leaves the panning alone.
    if (std::exchange(m_isPanLocked, false)) Util::UnlockCameraPan();
}

EntityController* RailPointer::ShownEntity() const {
    return m_lastEntity.Get();
}

}  // namespace game
