/*
 * Counts how often an action lacked a resource and chooses between a popup for the missing amount
 * and the window with packages. With the default of 2, the first two calls that reach the counter
 * show the popup; the third opens the window and sets the counter back to 0, so the fourth shows
 * the popup again.
 */
#include "world/market/windows/ResourcePurchaser.h"

#include "app/Main.h"
#include "config/settings/CitySettings.h"
#include "player/PlayerModel.h"
#include "services/analytics/events/DialogEvents.h"
#include "world/market/windows/WinMgrMarket.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {

void ResourcePurchaser::ShowPopup(int32_t needAmount, TagEnum costType, const std::string& categoryName,
                                  const std::string& objectName, int32_t objectLevel, const Action& onSingleComplete,
                                  const Action& onBulkComplete) {
    const auto offerWhatIsMissing = [&] {
        WinMgr::ShowResourceBuyPopup(needAmount, costType, onSingleComplete, {categoryName, objectName, objectLevel});
    };
    // Gems, and every resource while the switch is off, get the popup without being counted.
    if (costType == TagEnum::GEMS || !GlobalVars::ResourcePurchaseActive) return offerWhatIsMissing();
    if (!Main::pm() || Main::pm()->GetMaxResourceQuantity(costType) < needAmount) {
        Analytics::GetEvent<DialogEvent>().GlobalMessage("resource_cant_hold", objectName, objectLevel);
        return Util::ShowCantHoldResourceMessage(costType);
    }
    if (m_numTaps < m_numTapsBeforeBulk) {
        ++m_numTaps;
        return offerWhatIsMissing();
    }
    m_numTaps = 0;
    WinMgr::ShowPurchaseResources(needAmount, costType, onBulkComplete);
}

}  // namespace game
