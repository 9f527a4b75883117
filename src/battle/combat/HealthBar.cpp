/*
 * Drives the bar that hangs over one entity. Attach ties it to the entity, colours it and anchors
 * it to the entity's overlay, and Detach undoes this and hides it. A change of health sets the
 * fill and may push the bar aside; UpdateShake then has to run once per fixed step to bring it
 * back. The step counter links the two and keeps a running jolt from starting again.
 */
#include "battle/combat/HealthBar.h"

#include "battle/session/BattleMgr.h"
#include "engine/ui/Image.h"
#include "ui/overlays/Overlay.h"
#include "ui/overlays/OverlayTemplates.h"
#include "world/entity/EntityController.h"
#include "presentation/display/UtilDirections.h"

namespace game {
namespace {

// A jolted bar goes back at its second update, and may jolt again after the third.
constexpr int SHAKE_STEPS = 3, SHAKE_STEPS_AT_REST = 1;

// Most buildings have no colour of their own.
engine::Color SideColorOf(const EntityController& entity) {
    const engine::Color own = entity.GetEntityColor();
    // An alpha of 0 means that the entity has no colour, so the defenders' colour is used.
    return own.a > 0 ? own : Util::GetDefenderColor();
}

}  // namespace

EntityBar::EntityBar(engine::SceneObject* object) : m_object(object) {
    if (const engine::SceneObject* foreground = object ? object->FindDescendant("Foreground") : nullptr)
        m_slider = foreground->GetComponent<engine::Image>();
}

engine::SceneObject* EntityBar::Object() const {
    return m_object.Get();
}

void EntityBar::SetActive(bool active) const {
    if (m_object) m_object->SetActive(active);
}

void EntityBar::SetColor(engine::Color color) const {
    // An equal colour isn't set again, because UpdateColor asks for the same one step after step.
    if (m_slider && m_slider->GetColor() != color) m_slider->SetColor(color);
}

void EntityBar::SetFill(float fraction) const {
    if (m_slider) m_slider->SetFillAmount(engine::Clamp01(fraction));
}

float EntityBar::GetFill() const {
    return m_slider ? m_slider->FillAmount() : 0;
}

HealthBar HealthBar::InstantiateHealthBar() {
    return HealthBar(MakeOverlay("healthBar"));
}

void HealthBar::Attach(EntityController& entity) {
    assignedEntity = &entity;
    // The bar may come straight from another holder in the middle of a jolt, so its offset is
    // cleared first.
    Reset();
    SetColor(SideColorOf(entity));
    if (!Object() || !entity.GetOverlayComponent()) return;
    entity.GetOverlayComponent()->addOverlayTopAnchor(Object());
    Object()->SetLocalScale(entity.HasTag(TagEnum::building) ? BuildingScale : OtherScale);
}

void HealthBar::Detach() {
    // A bar without an entity counts as free, so this is what returns it to the pool.
    assignedEntity = nullptr;
    Disable();
    Overlay::removeOverlay(Object());
}

void HealthBar::SetHealthPercentage(float fraction) {
    SetFill(fraction);
    // A fill of exactly 1 doesn't jolt the bar, and a hit during a jolt changes only the fill.
    if (fraction == 1 || m_shakeStepsLeft > 0 || !assignedEntity || !assignedEntity->IsWeakened()) return;
    if (!BattleMgr::IsBattleRaging()) return;
    m_shakeStepsLeft = SHAKE_STEPS;
    MoveTo(DEFAULT_SHAKE_OFFSET);
}

void HealthBar::Disable() {
    Reset();
    SetActive(false);
}

void HealthBar::Reset() {
    if (std::exchange(m_shakeStepsLeft, 0) > 0) MoveTo({});
}

void HealthBar::MoveTo(engine::Vector3 offset) const {
    if (Object()) Object()->SetLocalPosition(offset);
}

void HealthBar::UpdateColor() const {
    const EntityController* entity = assignedEntity.Get();
    if (!entity) return;
    SetColor(entity->HasHealthBarColorOverride() ? entity->GetHealthBarColorOverride() : SideColorOf(*entity));
}

void HealthBar::UpdateShake() {
    if (m_shakeStepsLeft > 0 && --m_shakeStepsLeft == SHAKE_STEPS_AT_REST) MoveTo({});
}

}  // namespace game
