#include "liveops/offers/windows/OfferItemController.h"

#include "content/texts/MiscMessageMgr.h"
#include "engine/SceneObject.h"
#include "liveops/events/GlobalExpirationData.h"
#include "liveops/events/windows/WinMgrEvents.h"
#include "liveops/offers/SaleItem.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "presentation/display/IsoBody.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilCamera.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/rules/UtilCurrencies.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"

namespace game {
namespace {

// The building that the player lacks to make use of it; null: none.
const char* FindRequirement(const SaleItem& item) {
    if ((item.artifact || Util::IsArtifactToken(item.tag)) && !Util::HasActiveMuseum()) return "sale_item_needs_museum";
    if (Util::IsNationalCollectible(item.tag) && !Util::HasActiveEmbassy()) return "sale_item_needs_embassy";
    return Util::IsConsumable(item.tag) && !Util::HasActiveArchive() ? "sale_item_needs_archive" : nullptr;
}

std::string ExpirationText(const GlobalExpirationData& data) {
    return MiscMessageMgr::GetWithLoc("global_expiration_expire_text") + std::string(UIMarkup::orangeColor) +
           UIMarkup::GetDateStringSansYear(data.expirationTimeSeconds) + " " +
           MiscMessageMgr::GetWithLoc("inventory_utc_label");
}

void GoToMerchant() {
    const auto merchant = TagQuery::First(TagEnum::traveling_merchant);
    if (!merchant) return;
    WinMgr::HidePromoWin();
    WinMgr::HideEventWin();
    Util::CenterCameraOnIsoPosition(merchant->isobody->position(), [] {});
}

}  // namespace

void OfferItemController::SetItem(const SaleItem& item, engine::SceneObject& touched) {
    m_item = std::make_shared<const SaleItem>(item);
    HideInfo();
    const char* requirement = FindRequirement(item);
    requiresLabel->Object().SetActive(requirement != nullptr);
    if (requirement) requiresLabel->SetText(MiscMessageMgr::GetWithLoc(requirement));
    expirationLabel->Object().SetActive(item.globalExpirationData != nullptr);
    if (item.globalExpirationData) expirationLabel->SetText(ExpirationText(*item.globalExpirationData));
    Util::SetOnClick(&touched, engine::Bind<&OfferItemController::OnTap>(this));
}

void OfferItemController::OnTap() {
    if (Util::IsTravelingMerchant(m_item->tag)) return GoToMerchant();
    if (m_item->tag == TagEnum::event_boost_funky) return WinMgr::ShowEventWin();
    if (!Util::IsPlainCurrency(m_item->tag)) return WinMgr::ShowInfo(*m_item);
    const bool wasShown = infoPanel->IsActiveSelf();
    if (const PromoWinController* offers = WinMgr::promoWin(Load::Never)) offers->HideAllInfoBubbles();
    infoPanelLabel->SetText(Util::GetHelpInfo(m_item->tag));
    infoPanel->SetActive(!wasShown);
}

}  // namespace game
