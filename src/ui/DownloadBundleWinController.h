#pragma once

#include <functional>
#include <string>

#include "app/MainTypes.h"
#include "engine/Pending.h"

namespace game {

// Asks whether more may be downloaded, while the game goes on.
class DownloadBundleWinController {
  public:
    using Action = std::function<void()>;
    using CheckAction = std::function<void(bool isChecked)>;
    PENDING("the window that asks for downloads");
    game::DownloadGate DownloadGate{};  // that it asks for
    void Setup(const std::string&, Action, Action, game::DownloadGate gate) { DownloadGate = gate; }
    void SetupWithCheckbox(const std::string&, const std::string&, CheckAction, CheckAction, game::DownloadGate gate) {
        DownloadGate = gate;
    }
};

}  // namespace game
