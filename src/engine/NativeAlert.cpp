#include "engine/NativeAlert.h"

#include <SDL.h>
#include <fmt/format.h>

#include <deque>

#include "engine/GlDevice.h"
#include "engine/Renderer.h"
#include "engine/Report.h"

namespace engine::NativeAlert {
namespace {

std::deque<Alert> s_alerts;
int s_lastAlertId = 0;

Answer AskPlayer(const Alert& alert) {
    std::vector<SDL_MessageBoxButtonData> buttons;
    for (size_t i = 0; i < alert.buttons.size(); ++i)
        buttons.push_back({i == 0 ? Uint32{SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT} : 0, static_cast<int>(i),
                           alert.buttons[i].c_str()});
    const SDL_MessageBoxData box{SDL_MESSAGEBOX_INFORMATION,
                                 GlWindow(),
                                 alert.title.c_str(),
                                 alert.message.c_str(),
                                 static_cast<int>(buttons.size()),
                                 buttons.data(),
                                 nullptr};
    int pressed = -1;
    if (SDL_ShowMessageBox(&box, &pressed) != 0) {
        Report(Severity::Error, fmt::format("Can't show the alert \"{}\": {}", alert.title, SDL_GetError()));
        return Answer::Canceled;
    }
    return pressed == 0 ? Answer::First : pressed == 1 ? Answer::Second : Answer::Canceled;
}

}  // namespace

int Show(const std::string& title, const std::string& message, const std::vector<std::string>& buttons,
         Completion completion) {
    s_alerts.push_back({++s_lastAlertId, title, message, buttons, std::move(completion)});
    std::vector<std::string>& shown = s_alerts.back().buttons;
    if (shown.empty()) shown.emplace_back("OK");
    if (shown.size() > 2) shown.resize(2);
    return s_lastAlertId;
}

void Dismiss(int id) {
    std::erase_if(s_alerts, [id](const Alert& alert) { return alert.id == id; });
}

const Alert* Current() {
    return s_alerts.empty() ? nullptr : &s_alerts.front();
}

void Reply(Answer answer) {
    if (s_alerts.empty() || (answer == Answer::Second && s_alerts.front().buttons.size() < 2)) return;
    const Completion completion = std::move(s_alerts.front().completion);
    s_alerts.pop_front();
    if (completion) completion(answer);
}

void Update() {
    if (!s_alerts.empty() && Renderer::Mode() == RenderMode::Window) Reply(AskPlayer(s_alerts.front()));
}

}  // namespace engine::NativeAlert
