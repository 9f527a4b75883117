/*
 * Ties one marker to its target entity and shows, turns or clears it on request. Init has to set
 * the target before the object is enabled, because enabling either draws the target's icon or,
 * without a target, switches the object off again. CanBeUpdated tells the placing code whether the
 * marker is ready for it.
 */
#include "ui/overlays/OffScreenNotifController.h"

#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "world/entity/EntityController.h"

namespace game {

void OffScreenNotifController::Init(EntityController& target, engine::SceneObject& parent) {
    Target = &target;
    // Kept beside the reference so that the marker can still be found by kind after its target is
    // gone.
    TargetEntityId = target.entityId;
    Object().SetParent(&parent);
    Object().SetName(TextFormat::Format("OffScreenNotif ({0})", target.Name()));
}

void OffScreenNotifController::PrepareToDeregister() {
    CanBeUpdated = false;
    Target = nullptr;
    Object().SetActive(false);
}

void OffScreenNotifController::OnEnable() {
    CanBeUpdated = Target != nullptr;
    if (CanBeUpdated) return icon->ShowEntity(*Target);
    DBG::Log("Tried to enable an OffScreenNotifController with a null target. Target ID: {0}", DBG::WARN, DBG::Main,
             Tag::GetStringFromTag(TargetEntityId));
    Object().SetActive(false);
}

void OffScreenNotifController::SetVisibility(bool visible) {
    // A marker that lacks this part drops out of updating instead of failing on each call.
    if (container)
        container->SetActive(visible);
    else
        CanBeUpdated = false;
}

void OffScreenNotifController::RotateToDegree(float degrees) {
    if (arrowDirection)
        arrowDirection->SetLocalEulerAngles({0, 0, degrees});
    else
        CanBeUpdated = false;
}

engine::Vector3 OffScreenNotifController::TargetWorldPosition() const {
    if (!Target) return {};
    return Target->isobody ? IsoTransform::iso2Screen(Target->isobody->position()) : Target->Object().Position();
}

const engine::TemplateComponent<OffScreenNotifController> s_offScreenNotif("OffScreenNotifController");

}  // namespace game
