#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

// Alerts for what must be said whatever state the game is in. They never block the loop. Main thread only.
namespace engine::NativeAlert {

enum class Answer : uint8_t { First, Second, Canceled };
using Completion = std::function<void(Answer)>;

struct Alert {
    int id = 0;
    std::string title, message;
    std::vector<std::string> buttons;  // one or two
    Completion completion;
};

// Returns the alert's id at once. One shows at a time, in order.
int Show(const std::string& title, const std::string& message, const std::vector<std::string>& buttons,
         Completion completion = {});
void Dismiss(int id);  // without calling the completion
const Alert* Current();
void Reply(Answer answer);  // answers the current one, as the player would

// The presenter shows the alert, or removes it when given null. Without one, an alert only waits for Reply or Dismiss.
void SetPresenter(std::function<void(const Alert*)> presenter);
// Once a frame: tells the presenter when the current alert has changed.
void Update();

}  // namespace engine::NativeAlert
