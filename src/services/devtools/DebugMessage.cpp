/*
 * Shows developers' messages one at a time from a queue. Each new message goes to the end and
 * tries to start the display, which does nothing while a label is in use. When a message has
 * faded, its callback frees the label and starts the next, so two messages of 3 seconds plus 1
 * second of fading take 8 seconds together.
 */
#include "services/devtools/DebugMessage.h"

#include <deque>
#include <utility>

#include "core/UtilPlatform.h"
#include "engine/Tween.h"
#include "engine/ui/Label.h"
#include "ui/manager/WinMgr.h"

namespace game {

namespace {

struct MessageData {
    std::string msg;
    float showTime, transitionTime;
    bool isError;
};

std::deque<MessageData> s_debugMessages;
engine::Ref<engine::Label> s_debugMessageLabel;  // while it shows one; a restart takes it away

void PlayDebugMessage() {
    if (s_debugMessageLabel) return;
    // With an empty queue the window isn't loaded just to be hidden.
    engine::SceneObject* window = WinMgr::debugMessageWin(s_debugMessages.empty() ? Load::Never : Load::IfNeeded);
    // Messages that can't be shown are dropped, so the queue doesn't grow without a window.
    if (!window) return s_debugMessages.clear();
    window->SetActive(!s_debugMessages.empty());
    if (s_debugMessages.empty()) return;
    const MessageData message = std::move(s_debugMessages.front());
    s_debugMessages.pop_front();
    auto* label = window->GetComponent<engine::Label>();
    s_debugMessageLabel = label;
    label->SetText(message.msg);
    label->SetColor(message.isError ? engine::Color{1, 0, 0, 1} : engine::Color{1, 0, 1, 1});
    engine::Tween::Wait(label, message.showTime)
        .Then(engine::Tween::Fade(window, 0, message.transitionTime).OnComplete([] {
            // The label must be freed first, or PlayDebugMessage would return at once and the
            // queue would stop.
            s_debugMessageLabel = nullptr;
            PlayDebugMessage();
        }));
}

void QueueDebugMessage(MessageData message) {
    if (!Util::HasDeveloperTools()) return;
    s_debugMessages.push_back(std::move(message));
    PlayDebugMessage();
}

}  // namespace

void DebugMessage::AddError(const std::string& message) {
    QueueDebugMessage({message, 3, 1, true});
}

void DebugMessage::AddTimed(const std::string& message, float showSeconds, float fadeSeconds) {
    QueueDebugMessage({message, showSeconds, fadeSeconds, false});
}

void DebugMessage::ClearAll() {
    s_debugMessages.clear();
    s_debugMessageLabel = nullptr;
    if (engine::SceneObject* window = WinMgr::debugMessageWin(Load::Never)) {
        // Stopped so that an old fade doesn't run on into the next message.
        engine::Tween::StopAll(window->GetComponent<engine::Label>());
        window->SetActive(false);
    }
}

}  // namespace game
