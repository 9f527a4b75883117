/*
 * Puts a confirm and a cancel button above an entity by adding a view to the UI root that follows
 * the entity. Init must come first, because the other methods reach the buttons through the view
 * it makes and leave them alone without one.
 */
#include "ui/ConfirmationOverlay.h"

#include "engine/Pending.h"
#include "engine/ui/FollowTarget.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "ui/UITemplateFactory.h"
#include "ui/UtilWidgets.h"
#include "ui/WinMgrState.h"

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
    // A second call gets no templates here and returns below, so one overlay never makes two
    // views.
    UITemplateFactory* templates = m_viewController ? nullptr : WinMgr::uiTemplates();
    engine::SceneObject* root = WinMgr::State().UIRoot.Get();
    if (!templates || !root) return;
    PENDING("overlays of entities: the buttons stand at their upper end");
    engine::SceneObject* view = engine::AddChild(*root, *templates->confirmationPlacement);
    auto* follow = view->AddComponent<engine::FollowTarget>();
    follow->target = &Object();
    follow->offset = {0, 110};
    m_viewController = view->GetComponent<PlacementConfirmationController>();
    view->SetActive(true);
}

void SimpleConfirmationOverlay::SetConfirmationAction(Action action) {
    // Copied before the move below, so the overlay and the button each hold the action.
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
    // The view is a child of the UI root, not of the entity, so it has to be destroyed by itself.
    if (m_viewController) m_viewController->Object().Destroy();
}

}  // namespace game
