#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

// Alerts of the desktop itself, for what must be said when the game's own windows can't. Main thread only.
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
void Dismiss(int id);  // calls nothing
const Alert* Current();
void Reply(Answer answer);  // to the current one, as a hand would

// Once a frame. With a window the current alert is shown here, and everything waits for the answer; without one it
// stays until Reply() or Dismiss().
void Update();

}  // namespace engine::NativeAlert
