/*
 * Decides which country's legal panel appears beside a price, and wires its buttons to web pages.
 * Show depends on the player's country and on the seller, and sets both panels on each call, so it
 * can be called again for another seller without Hide in between.
 */
#include "liveops/store/windows/RegionNoticesController.h"

#include <string>

#include "config/settings/PlatformSettings.h"
#include "config/settings/StoreSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Label.h"
#include "engine/ui/Templates.h"
#include "services/platform/CountryMgr.h"
#include "services/platform/Kite.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<RegionNoticesController> s_regionNotices("RegionNoticesController");

// A notice without an address has nothing to open, so its button is hidden.
void LinkNotice(engine::SceneObject* button, engine::Label& label, const char* text, const std::string& address) {
    button->SetActive(!address.empty());
    label.SetText(MiscMessageMgr::GetWithLoc(text));
    // The callback holds its own copy of the address, because it runs at a later tap, when the
    // reference passed in may be gone.
    Util::SetOnClick(button, engine::Callback<>([address] {
                         Kite::ShowWeb(MiscMessageMgr::GetWithLoc("asia_refund_announcement_title"), address);
                     }));
}

}  // namespace

void RegionNoticesController::Show(Seller seller) {
    const bool isDeal = seller == Seller::SpecialDeal;
    // A special deal needs the policy flag as well as the country; for the other three sellers the
    // country is enough.
    const bool isInKorea = CountryMgr::IsKorea() && (!isDeal || GlobalVars::krSpecialDealRefundPolicy);
    jpPurchasingPanel->SetActive(CountryMgr::IsJapan());
    krRefundPanel->SetActive(isInKorea);
    if (CountryMgr::IsJapan()) {
        LinkNotice(jpCommercialTransaction, *jpCommercialLabel, "jp_commercial_label",
                   GlobalVars::jpCommercialTransactionURL);
        LinkNotice(jpSettlementFunds, *jpSettlementLabel, "jp_settlement_label", GlobalVars::jpSettlementFundsURL);
    }
    if (!isInKorea) return;
    krFinePrintLabel->SetText(MiscMessageMgr::GetWithLoc(isDeal ? "kr_refund_special_deal" : "kr_refund_fine_print"));
    LinkNotice(krRefundButton, *krRefundLabel, "kr_refund_label",
               isDeal                   ? ""
               : seller == Seller::Sale ? GlobalVars::krSaleRefundURL
                                        : GlobalVars::krRefundURL);
}

void RegionNoticesController::Hide() {
    jpPurchasingPanel->SetActive(false);
    krRefundPanel->SetActive(false);
}

}  // namespace game
