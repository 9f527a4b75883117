/*
 * Keeps alerts in a queue whose front is the current one. Show appends, while Reply and Dismiss
 * remove without telling the presenter. Update compares the front's id with the last one presented
 * and passes on a change, so several changes within a frame reach the presenter as one.
 */
#include "engine/NativeAlert.h"

#include <deque>
#include <utility>

namespace engine::NativeAlert {
namespace {

std::deque<Alert> s_alerts;
int s_lastAlertId = 0;
int s_presentedAlertId = 0;
std::function<void(const Alert*)> s_alertPresenter;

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
    // Taken out and removed from the queue before the call, so the completion may itself call Show
    // or Reply.
    const Completion completion = std::move(s_alerts.front().completion);
    s_alerts.pop_front();
    if (completion) completion(answer);
}

void SetPresenter(std::function<void(const Alert*)> presenter) {
    s_alertPresenter = std::move(presenter);
    // Ids start at 1, so 0 makes the next Update present a waiting alert to the new presenter.
    s_presentedAlertId = 0;
}

void Update() {
    const int id = Current() ? Current()->id : 0;
    if (s_alertPresenter && std::exchange(s_presentedAlertId, id) != id) s_alertPresenter(Current());
}

}  // namespace engine::NativeAlert
