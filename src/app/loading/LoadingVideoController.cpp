#include "app/loading/LoadingVideoController.h"

#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Label.h"
#include "ui/manager/WindowTypes.h"

namespace game {

void LoadingVideoController::Init() {
    WindowController::Init();
    SetLoadingStatus();
}

void LoadingVideoController::SetStatus(std::string_view title, std::string_view subtitle) {
    SetTitle(MiscMessageMgr::GetWithLoc(title));
    subtitleLabel->SetText(MiscMessageMgr::GetWithLoc(subtitle));
}

REGISTER_WINDOW(LoadingVideoController);

}  // namespace game
