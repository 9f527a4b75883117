#include "services/settings/windows/ProfileWinController.h"

#include <utility>

#include "app/Main.h"
#include "player/PlayerModel.h"
#include "ui/manager/WindowTypes.h"

namespace game {

void ProfileWinController::Init() {
    if (!std::exchange(m_isSetUp, true)) WindowController::Init();
    if (Main::pm()) playerLevel->SetText(std::to_string(Main::pm()->GetLevel()));
}

REGISTER_WINDOW(ProfileWinController);

}  // namespace game
