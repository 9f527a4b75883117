#include "liveops/rails/RailPointer.h"

#include <cmath>
#include <numbers>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/GlobalVars.h"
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
    if (m_point && m_time < UPDATE_TIME) return;
    m_time = 0;
    const engine::SceneObject* target = step.TryGetUITarget();
    if (!target || !target->IsActive()) return HideArrow();
    const engine::Vector2 point = engine::WidgetCenter(*target);
    TalkingHeadsController::KeepClearOf(*target);
    if (!m_point || (point - *m_point).Length() > 1) MoveArrowTo(point);
}

void RailPointer::MoveArrowTo(engine::Vector2 point) {
    engine::SceneObject* arrow = GetArrow();
    if (!arrow) return;
    const float from = arrow->LocalEulerAngles().z, to = AngleTowards(point);
    const float start = m_point ? to - std::remainder(to - from, 360.0f) : to;  // the short way round
    m_point = point;
    Util::FadeInArrow(arrow);
    engine::Tween::Move(arrow, {point.x, point.y, 0}, GlobalVars::ARROW_MOVE_SPEED).With(engine::Ease::CubicOut);
    engine::Tween::Value<float>(arrow, "turn", start, to, GlobalVars::ARROW_MOVE_SPEED, [arrow](float angle) {
        arrow->SetLocalEulerAngles({0, 0, angle});
    });
}

void RailPointer::HideArrow() {
    m_point.reset();
    if (!m_arrow || !m_arrow->IsActiveSelf()) return;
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
    if (std::exchange(m_isPanLocked, false)) Util::UnlockCameraPan();
}

EntityController* RailPointer::ShownEntity() const {
    return m_lastEntity.Get();
}

}  // namespace game
