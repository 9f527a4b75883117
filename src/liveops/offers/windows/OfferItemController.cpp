/*
 * Keeps the offer item that a panel or tile shows, and fills the lines that both have in common:
 * what the player lacks for it and how long it lasts. SetItem has to come first, since OnTap reads
 * the stored item without a null check; for that reason the tap handler is connected there. A tap
 * is then answered according to the item's tag.
 */
#include "liveops/offers/windows/OfferItemController.h"

#include "content/texts/MiscMessageMgr.h"
#include "engine/SceneObject.h"
#include "liveops/events/GlobalExpirationData.h"
#include "liveops/events/buildings/EventBuildingHelper.h"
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
#include "world/items/ArchiveHelper.h"
#include "world/rules/UtilCurrencies.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"

namespace game {
namespace {

std::string ExpirationText(const GlobalExpirationData& data) {
    return MiscMessageMgr::GetWithLoc("global_expiration_expire_text") + std::string(UIMarkup::orangeColor) +
           UIMarkup::GetDateStringSansYear(data.expirationTimeSeconds) + " " +
           MiscMessageMgr::GetWithLoc("inventory_utc_label");
}

void GoToMerchant() {
    const auto merchant = TagQuery::First(TagEnum::traveling_merchant);
    // Checked before the windows are hidden, so that without a merchant the player stays in the
    // offer.
    if (!merchant) return;
    WinMgr::HidePromoWin();
    WinMgr::HideEventWin();
    Util::CenterCameraOnIsoPosition(merchant->isobody->position(), [] {});
}

}  // namespace

// Names only the first thing that is lacking. A missing building is found before a level that is
// too low.
std::string OfferItemController::DescribeRequirement(const SaleItem& item) {
    const auto needs = [](const char* building) { return MiscMessageMgr::GetWithLoc(building); };
    if ((item.artifact || Util::IsArtifactToken(item.tag)) && !Util::HasActiveMuseum())
        return needs("sale_item_needs_museum");
    if (Util::IsNationalCollectible(item.tag) && !Util::HasActiveEmbassy()) return needs("sale_item_needs_embassy");
    if (!Util::IsConsumable(item.tag)) return {};
    const auto archive = TagQuery::First(TagEnum::archive);
    // The archive's level is read below, so the building itself has to be found as well.
    if (!Util::HasActiveArchive() || !archive) return needs("sale_item_needs_archive");
    const int32_t level = ArchiveHelper::GetLevelRequiredForConsumable(item.tag, item.level);
    // With level 3 required, an archive at level 2 gives the text and one at level 3 gives none.
    return archive->GetLevel() < level ? MiscMessageMgr::GetWithLoc("requires_archive_level", level) : std::string();
}

void OfferItemController::SetItem(const SaleItem& item, engine::SceneObject& touched) {
    // A copy, so the caller's item doesn't have to outlive the panel.
    m_item = std::make_shared<const SaleItem>(item);
    // A bubble left open would still explain the previous item.
    HideInfo();
    const std::string requirement = DescribeRequirement(item);
    requiresLabel->Object().SetActive(!requirement.empty());
    requiresLabel->SetText(requirement);
    // The item's own expiration data takes precedence; without it the text comes from the tag and
    // may be empty, which hides the line.
    const std::string expiration = item.globalExpirationData ? ExpirationText(*item.globalExpirationData)
                                                             : EventBuildingHelper::DescribeStay(item.tag);
    expirationLabel->Object().SetActive(!expiration.empty());
    expirationLabel->SetText(expiration);
    Util::SetOnClick(&touched, engine::Bind<&OfferItemController::OnTap>(this));
}

void OfferItemController::OnTap() {
    if (Util::IsTravelingMerchant(m_item->tag)) return GoToMerchant();
    if (m_item->tag == TagEnum::event_boost_funky) return WinMgr::ShowEventWin();
    if (!Util::IsPlainCurrency(m_item->tag)) return WinMgr::ShowInfo(*m_item);
    // Read before the bubbles are hidden, as this one may be among them. Read afterwards, it would
    // be false, and a second tap would open the bubble again instead of closing it.
    const bool wasShown = infoPanel->IsActiveSelf();
    if (const PromoWinController* offers = WinMgr::promoWin(Load::Never)) offers->HideAllInfoBubbles();
    infoPanelLabel->SetText(Util::GetHelpInfo(m_item->tag));
    infoPanel->SetActive(!wasShown);
}

}  // namespace game
