#pragma once

#include <cstdint>
#include <string>

#include "ui/manager/WindowController.h"

namespace game {

enum class SocialNetwork : int32_t;

// What tells a player two cities apart.
struct AccountSyncCity {
    int32_t userId = -1;
    std::string name, nation;  // the nation's tag
    int32_t age = 0, crowns = 0, xp = 0;
    bool hasAccount = false;  // else it is that of another device
};

class AccountSyncSlotController : public engine::Controller {
  public:
    using Text = engine::Bound<engine::Label>;
    Text titleLabel{this, "titleLabel"}, nameLabel{this, "nameLabel"}, nationLabel{this, "nationLabel"},
        ageLabel{this, "ageLabel"}, crownsLabel{this, "crownsLabel"}, levelLabel{this, "levelLabel"};

    void SetCity(const char* titleId, const AccountSyncCity& city);
};

// An outside account, or another device's code, has brought another city: the player chooses which one to go on with.
// The window can't be closed without a choice.
class AccountSyncWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    Part landingWin{this, "landingWin"}, confirmWin{this, "confirmWin"};
    engine::Bound<AccountSyncSlotController> loadGameSlot{this, "loadGameSlot"},
        overwriteGameSlot{this, "overwriteGameSlot"}, confirmGameSlot{this, "confirmGameSlot"};
    Part landingOverwriteButton{this, "landingOverwriteButton"}, landingLoadButton{this, "landingLoadButton"},
        confirmLoadButton{this, "confirmLoadButton"}, confirmDenyButton{this, "confirmDenyButton"};
    engine::Bound<engine::Label> landingDescLabel{this, "landingDescLabel"}, confDescLabel{this, "confDescLabel"};

    void Init() override;
    void OnEnable() override {}  // the back key can't close it
    void OnDisable() override {}
    void DisplayGameFiles(SocialNetwork network, AccountSyncCity other);

  private:
    void ShowLanding(bool isShown);
    void DisplayConfirmedGame(bool load);
    void OnConfirm();

    SocialNetwork m_network{};
    AccountSyncCity m_other, m_own;
    bool m_overwrite = false;
};

namespace WinMgr {
void ShowAccountSyncWin(SocialNetwork network, const AccountSyncCity& other);
}

}  // namespace game
