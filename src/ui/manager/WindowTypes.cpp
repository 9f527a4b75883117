#include "ui/manager/WindowTypes.h"

#include "app/loading/DownloadBundleWinController.h"
#include "app/loading/LoadingSnakeController.h"
#include "app/loading/LoadingVideoController.h"
#include "app/loading/LoadingWinController.h"
#include "engine/ui/Widgets.h"
#include "ui/hud/HudWinController.h"
#include "ui/info/BuffsListController.h"
#include "ui/info/InfoWinController.h"
#include "ui/popups/OkInputWinController.h"
#include "ui/popups/PickNameWinController.h"
#include "ui/popups/PopupWinController.h"
#include "ui/toolkit/UITemplateFactory.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/MarketWinController.h"
#include "world/market/windows/ResourcePurchaseWinController.h"
#include "world/upgrades/windows/ComingSoonAgeWinController.h"
#include "world/upgrades/windows/LevelUpWinController.h"
#include "world/upgrades/windows/UpgradeWinController.h"

namespace game {

// The classes of the windows that are built.
void WindowTypes::AddAll() {
    Add<BuffsListController>();
    Add<ComingSoonAgeWinController>();
    Add<DownloadBundleWinController>();
    Add<HudWinController>();
    Add<InfoWinController>();
    Add<LevelUpWinController>();
    Add<LoadingSnakeController>();
    Add<LoadingVideoController>();
    Add<LoadingWinController>();
    Add<MarketWinController>();
    Add<OkInputWinController>();
    Add<PickNameWinController>();
    Add<PopupWinController>();
    Add<ResourcePurchaseWinController>();
    Add<UITemplateFactory>();
    Add<UpgradeWinController>();
}

WindowTypes::Table& WindowTypes::State() {
    static Table table;
    static bool isFilled = false;
    if (!isFilled) {
        isFilled = true;
        AddAll();
    }
    return table;
}

}  // namespace game
