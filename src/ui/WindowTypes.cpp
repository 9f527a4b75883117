/*
 * Registers the controller classes of the built windows in one table. State hands that table out
 * and fills it through AddAll on the first call, so no separate setup call is needed.
 */
#include "ui/WindowTypes.h"

#include "app/LoadingWinController.h"
#include "engine/ui/Widgets.h"
#include "ui/BuffsListController.h"
#include "ui/ComingSoonAgeWinController.h"
#include "ui/DownloadBundleWinController.h"
#include "ui/HudWinController.h"
#include "ui/InfoWinController.h"
#include "ui/LevelUpWinController.h"
#include "ui/LoadingSnakeController.h"
#include "ui/LoadingVideoController.h"
#include "ui/MarketWinController.h"
#include "ui/OkInputWinController.h"
#include "ui/PickNameWinController.h"
#include "ui/PopupWinController.h"
#include "ui/ResourcePurchaseWinController.h"
#include "ui/UITemplateFactory.h"
#include "ui/UpgradeWinController.h"
#include "world/EntityController.h"

namespace game {

// The classes of the windows that are built.
void WindowTypes::AddAll() {
    // A new window class needs a line here and its header above, or AddAll won't register it.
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

// Returns the one table by reference, so changes made through it are seen by later callers.
WindowTypes::Table& WindowTypes::State() {
    static Table table;
    static bool isFilled = false;
    if (!isFilled) {
        // Set before AddAll, so that a call to State made while the table is being filled gets the
        // table instead of starting to fill it again.
        isFilled = true;
        AddAll();
    }
    return table;
}

}  // namespace game
