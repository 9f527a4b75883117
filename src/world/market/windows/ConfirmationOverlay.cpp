/*
 * Puts a confirm and a cancel button over an entity that is being placed and keeps them within the
 * camera's view. Init must run first: it clones the panel from the UI templates, and the setters
 * for the buttons pass over a missing panel. From then on the controller's LateUpdate moves the
 * panel each frame until Destroy removes it.
 */
#include "world/market/windows/ConfirmationOverlay.h"

#include <algorithm>

#include "engine/Camera.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "ui/manager/WinMgr.h"
#include "ui/overlays/Overlay.h"
#include "ui/toolkit/UITemplateFactory.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

const engine::TemplateComponent<PlacementConfirmationController> s_placement("PlacementConfirmationController");

// Calling an empty std::function throws, so the action is tested and such a button does nothing.
engine::Callback<> RunPlacementAction(ConfirmationOverlay::Action action) {
    return [action = std::move(action)] {
        if (action) action();
    };
}

}  // namespace

void PlacementConfirmationController::LateUpdate(float) {
    constexpr engine::Vector2 REACH{95, 48};            // half the template's size, and a margin
    constexpr engine::Vector2 HUD_SHARE{0.22f, 0.11f};  // of the view's height, at each edge
    // Starts again from the wanted place, as the last frame's clamped position would otherwise
    // stick after the camera has moved on.
    Object().SetLocalPosition(m_place);
    const engine::Camera* camera = engine::Camera::Main();
    if (!camera) return;
    const engine::Rect view = camera->View();
    // With a scale of 1 and a view 1000 high, reach is 95 + 220 = 315 across and 48 + 110 = 158 up
    // and down.
    const engine::Vector2 reach = REACH * std::abs(Object().LossyScale().x) + HUD_SHARE * view.height;
    engine::Vector3 place = Object().Position();
    place.x = std::max(view.x + reach.x, std::min(place.x, view.x + view.width - reach.x));
    place.y = std::max(view.y + reach.y, std::min(place.y, view.y + view.height - reach.y));
    Object().SetPosition(place);
}

void SimpleConfirmationOverlay::Init(EntityController*, Entities) {
    auto* overlay = GetComponent<Overlay>();
    UITemplateFactory* templates = m_viewController || !overlay ? nullptr : WinMgr::uiTemplates();
    if (!templates) return;
    engine::SceneObject* view = templates->confirmationPlacement->Clone();
    overlay->addOverlayTopAnchor(view);
    // Small things stay in sight below the buttons, flat ones above them. Over walls the panel needs more of the room.
    constexpr float ABOVE = 44, ABOVE_WALL = 28, BELOW_ROAD = -88;
    const auto* entity = GetComponent<EntityController>();
    const bool isLine = entity && entity->IsDraggablePurchase();
    m_viewController = view->GetComponent<PlacementConfirmationController>();
    m_viewController->SetPlace({0, !isLine ? ABOVE : entity->HasTag(TagEnum::road) ? BELOW_ROAD : ABOVE_WALL, 0});
    // Placed once before it is shown, so that the first visible frame has it in position.
    m_viewController->LateUpdate(0);
    view->SetActive(true);
}

void SimpleConfirmationOverlay::SetConfirmationAction(Action action) {
    // Copied before the move below, since GetConfirmationAction hands it out even when there is no
    // panel.
    m_confirmAction = action;
    if (m_viewController)
        Util::SetOnClick(m_viewController->m_confirmationButton, RunPlacementAction(std::move(action)));
}

void SimpleConfirmationOverlay::SetCancelAction(Action action) {
    if (m_viewController) Util::SetOnClick(m_viewController->m_cancelButton, RunPlacementAction(std::move(action)));
}

void SimpleConfirmationOverlay::SetCancelVisibility(bool onoff) {
    if (m_viewController) m_viewController->SetCancelVisibility(onoff);
}

void SimpleConfirmationOverlay::Destroy() {
    if (m_viewController) m_viewController->Object().Destroy();
}

}  // namespace game
