#include "presentation/input/InputHandler.h"

#include "config/settings/GlobalVars.h"
#include "engine/SceneObject.h"
#include "engine/ui/Touches.h"
#include "liveops/rails/RailsMgr.h"
#include "presentation/audio/AudioMgr.h"

namespace game {

void InputHandler::InstallClickRules() {
    // After an error the war never finishes loading, and the player has to be able to press the popup's button.
    engine::Touches::SetClickGate([] { return !GlobalVars::worldWarLoadingUI || GlobalVars::inPersistenceError; });
    engine::Touches::OnClickTaken().AddOnce([](engine::SceneObject* object) {
        AudioMgr::Play(TagEnum::ui_click);
        if (!object) return;
        RailsMgr::OnUIClick(object);
        if (auto* handler = object->GetComponent<InputHandler>()) handler->OnClickFromClickListener();
    });
}

void InputHandler::OnClick() {
    if ((OnClickEventCallback.IsEmpty() && !OnClickAction) || !engine::Touches::TakeClick()) return;
    AudioMgr::Play(TagEnum::ui_click);
    RailsMgr::OnUIClick(&Object());
    const engine::Ref<engine::SceneObject> object = &Object();
    DoClick();
    if (!object) return;
    if (auto* listener = object->GetComponent<engine::TouchEvents>()) listener->RunOnClick();
}

void InputHandler::DoClick() {
    const engine::Ref<InputHandler> self = this;
    const engine::Callback<> action = OnClickAction;  // a handler may destroy this object
    OnClickEventCallback();
    if (self) action();
}

void InputHandler::ProcessClicks() {
    AudioMgr::Play(TagEnum::ui_click);
    DoClick();
}

}  // namespace game
