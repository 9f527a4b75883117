/*
 * Registers the resource slot component under its template name and gives the slot the icon that
 * the toolkit finds for the resource it is set up with.
 */
#include "liveops/merchant/TravelingMerchantSlots.h"

#include "engine/ui/Templates.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

const engine::TemplateComponent<TravelingMerchantResourceSlotController> s_merchantResourceSlot(
    "TravelingMerchantResourceSlotController");

}  // namespace

void TravelingMerchantResourceSlotController::SetupWithResource(TagEnum resource, bool /*flipTooltip*/) {
    PENDING("merchant: a slot tells how much the player has, and more when it is touched");
    Extensions::SetUISpriteNameUsingXmlId(icon, UIMarkup::GetResourceXmlId(resource, true));
}

}  // namespace game
