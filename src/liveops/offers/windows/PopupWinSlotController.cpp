/*
 * Fills one row of the offers list and keeps its marks up to date. Init stores the row and sets
 * what the selection doesn't touch: heading or offer, height, title and picture. UpdateUI works
 * from that stored row, so Init has to come first, and sets what depends on the open entry, the
 * player's record and the current step of a sale.
 */
#include "liveops/offers/windows/PopupWinSlotController.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "liveops/offers/PromoConfig.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/ExtensionsWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<PopupWinSlotController> s_popupWinSlot("PopupWinSlotController");

const char* HeadingOf(OfferEntry::Group group) {
    switch (group) {
        case OfferEntry::Group::EVENTS:
            return "tab_group_events";
        case OfferEntry::Group::SALES:
            return "tab_group_sales";
        default:
            return "tab_group_announcements";
    }
}

}  // namespace

void PopupWinSlotController::Init(const OfferRow& row) {
    m_row = row;
    titleSlotLabel->Object().SetActive(row.isHeading);
    saleSlot->SetActive(!row.isHeading);
    constexpr float HEADING_HEIGHT = 40, HEIGHT = 84;
    Object().GetComponent<engine::Widget>()->SetHeight(row.isHeading ? HEADING_HEIGHT : HEIGHT);
    Object().SetName(row.isHeading ? "heading" : row.entry.GetId());
    // A heading ends here, so the hidden offer part keeps the title and picture of the row's
    // former use.
    if (row.isHeading) return titleSlotLabel->SetText(MiscMessageMgr::GetWithLoc(HeadingOf(row.group)));
    titleLabel->SetText(row.entry.GetTitle());
    Extensions::SetUISpriteNameUsingXmlId(slotSprite, row.entry.GetPicture());
}

void PopupWinSlotController::UpdateUI(const OfferEntry& open) {
    if (m_row.isHeading) return;
    const OfferEntry& entry = m_row.entry;
    activeWin->SetActive(entry == open);
    unreadNotifWin->SetActive(!Main::pm()->HasSeenPromo(entry.hash, entry.IsSale(), entry.IsSpecialDeal()));
    const auto sale = entry.IsSale() ? entry.Find() : nullptr;
    // The sale's present title replaces the one that Init took from the entry.
    if (sale) titleLabel->SetText(sale->GetTitle());
    chargeUpContainer->SetActive(sale && sale->IsChargeUpEvent() && sale->IsChargeUpSaleType(ChargeUpType::PERCENT));
    // The tier is shown only from the second step on.
    const bool hasTier = sale && sale->NumSalePackages() > 1 && sale->curSaleIdx > 0;
    tierRibbonLabel->Object().SetActive(hasTier);
    // The index counts from 0 and the label from 1: in a sale of 3 packages, index 1 reads as tier
    // 2, and index 0 hides the ribbon.
    if (hasTier) tierRibbonLabel->SetText(MiscMessageMgr::GetWithLoc("step_up_sale_tier_num", sale->curSaleIdx + 1));
}

}  // namespace game
