#include "world/market/windows/ConfirmationOverlay.h"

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

engine::Callback<> RunPlacementAction(ConfirmationOverlay::Action action) {
    return [action = std::move(action)] {
        if (action) action();
    };
}

}  // namespace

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
    view->SetLocalPosition({0, !isLine ? ABOVE : entity->HasTag(TagEnum::road) ? BELOW_ROAD : ABOVE_WALL, 0});
    m_viewController = view->GetComponent<PlacementConfirmationController>();
    view->SetActive(true);
}

void SimpleConfirmationOverlay::SetConfirmationAction(Action action) {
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
