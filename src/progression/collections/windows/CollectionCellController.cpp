/*
 * Fills two small widgets with the player's stock of one good: a cell with the amount held, and a
 * slot that sets it against the amount needed. Init stores the type, sets icon, name and tap
 * action, and ends with UpdateUI, which reads the stock from the player model. Later changes need
 * just UpdateUI.
 */
#include "progression/collections/windows/CollectionCellController.h"

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/collections/CollectibleConfig.h"
#include "progression/collections/windows/WinMgrCollections.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilPriceTexts.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/rules/UtilItemKeys.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

const engine::TemplateComponent<CollectionCellController> s_collectionCell("CollectionCellController");
const engine::TemplateComponent<CollectionSlotController> s_collectionSlot("CollectionSlotController");

}  // namespace

void CollectionCellController::Init(TagEnum type) {
    m_type = type;
    Object().SetName(ToText(type));
    Object().SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(
        iconSprite, Util::IsMuseumCurrency(type) ? UIMarkup::GetResourceXmlId(type) : ToText(type));
    Extensions::TrySetText(nameLabel, CollectibleConfig::NameOf(type));
    Util::OnTap(&Object(), "collection_cell_info_click", [type] {
        // While rails run, they can forbid this tap, and then nothing opens.
        if (RailsMgr::IsEnabled() && !RailsMgr::ShouldAllowCollectionsWinAction()) return;
        // Cards in the trade window that show their back are turned to the front before the info
        // window opens.
        WinMgr::HideTradeWinInfoBoxes();
        WinMgr::ShowInfoWinTradeItem(type);
    });
    UpdateUI();
}

void CollectionCellController::UpdateUI() {
    const int32_t held = Main::pm()->GetTotalStat(m_type);
    if (Util::IsMuseumCurrency(m_type)) return amountlabel->SetText(Util::FormatItemCount(held));
    // Reaching the cap counts as full: with a cap of 50, 50 is orange and 49 is plain. Museum
    // currencies have returned above, so the cap isn't applied to them.
    const bool isFull = held >= Main::pm()->GetTotalMaxStat(TagEnum::COLLECTIBLES);
    amountlabel->SetText(std::string(isFull ? UIMarkup::orangeColor : "") + std::to_string(held));
}

void CollectionSlotController::Init(TagEnum type, int32_t amountNeeded) {
    // Both fields are set before SetActive, because enabling the object can run OnEnable, which
    // calls UpdateUI with them.
    m_type = type;
    m_amountNeeded = amountNeeded;
    Object().SetActive(true);
    nameLabel->SetText(CollectibleConfig::NameOf(type));
    Extensions::SetUISpriteNameUsingXmlId(iconSprite, UIMarkup::GetResourceXmlId(type));
    Util::OnTap(&Object(), "collection_slot_info_click: " + ToText(type),
                [type] { WinMgr::ShowInfo(ToText(type), 1); });
    UpdateUI();
}

void CollectionSlotController::UpdateUI() {
    // OnEnable can come before Init, when there is no type to look up yet.
    if (m_type == TagEnum::NULL_TAG) return;
    const int32_t held = Main::pm()->GetTotalStat(m_type);
    std::string text = NumericFormatter::ToDelimitedString(held);
    if (m_amountNeeded > 0) text += "/" + NumericFormatter::ToDelimitedString(m_amountNeeded);
    // With 5 needed, 3 held gives "3/5" in the error colour and 5 held a plain "5/5". With 0
    // needed the stock stands alone.
    amountlabel->SetText(std::string(held < m_amountNeeded ? UIMarkup::errorColor : "") + text);
}

}  // namespace game
