#pragma once

#include <functional>
#include <string>

#include "engine/Task.h"

namespace game::Util {

// Asks the game server whether it answers, for at most 60 s of the application's clock.
engine::Task CheckConnection(std::function<void(bool)> OnComplete);  // not started
void HasInternetConnection(std::function<void(bool)> OnComplete);
void StopInternetConnectionCheck();  // its callback is not called any more

// Waits for the whole reply, on whatever thread calls it. Gives false, and no text, when the request failed.
bool HttpGet(const std::string& url, const std::string& user, const std::string& pw,
             const std::function<void(const std::string&)>& OnComplete);

}  // namespace game::Util
