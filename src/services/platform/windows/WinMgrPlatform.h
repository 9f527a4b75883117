#pragma once

#include <functional>
#include <string>

namespace game::WinMgr {

using Action = std::function<void()>;
using FlagAction = std::function<void(bool)>;

void ShowOptInPopup(const FlagAction& OnComplete, const std::string& title, const std::string& body,
                    const std::string& accept, const std::string& decline);
void ShowTOSWin(const Action& onAccept);  // without that window there is nothing to accept: the action runs at once

}  // namespace game::WinMgr
