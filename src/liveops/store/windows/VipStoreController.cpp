#include "liveops/store/windows/VipStoreController.h"

#include "engine/Pending.h"
#include "engine/ui/Templates.h"

namespace game {
namespace {

const engine::TemplateComponent<VipOfferController> s_vipOffer("VipOfferController");
const engine::TemplateComponent<VipStoreController> s_vipStore("VipStoreController");

}  // namespace

PENDING("the VIP store: its offers");
void VipStoreController::Init() {
    offerCard->Object().SetActive(false);
}
void VipStoreController::OnEnable() {}
void VipStoreController::FixedUpdate() {}
void VipStoreController::UpdateUI() {}

}  // namespace game
