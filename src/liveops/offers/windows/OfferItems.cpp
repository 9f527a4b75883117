#include "liveops/offers/windows/OfferItems.h"

#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widget.h"
#include "liveops/offers/SaleItem.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/rules/UtilCurrencies.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

const engine::TemplateComponent<OfferTileController> s_offerTile("OfferTileController");

std::string AmountText(const SaleItem& item) {
    const std::string amount = NumericFormatter::ToDelimitedString(item.amount);
    const bool hasIcon = Util::IsPlainCurrency(item.tag) || Util::IsCollectible(item.tag);
    return hasIcon ? "+" + amount + UIMarkup::GetResourceTextIcon(item.tag) : "x" + amount;
}

}  // namespace

void OfferTileController::Init(const SaleItem& item, bool showLevel) {
    SetItem(item, Object());
    Object().SetName(item.key);
    Extensions::SetUISpriteNameUsingXmlId(picture, item.GetSpriteName());
    nameLabel->SetText(WinMgr::GetDisplayName(item));
    amountLabel->SetText(AmountText(item));
    // A box, an artifact and a currency have no level.
    showLevel = showLevel && item.tag != TagEnum::NULL_TAG && item.level > 0;
    levelLabel->Object().SetActive(showLevel);
    if (showLevel) levelLabel->SetText(MiscMessageMgr::GetWithLoc("inventory_level_label", item.level));
    float height = Object().GetComponent<engine::Widget>()->Height();
    for (const engine::Label* line : {levelLabel.Get(), requiresLabel.Get(), expirationLabel.Get()})
        if (line->Object().IsActiveSelf()) height += line->Height();
    Object().GetComponent<engine::Widget>()->SetHeight(height);
}

void ShowOfferItems(engine::SceneObject& list, const engine::SceneObject& tile, const std::vector<SaleItem>& items,
                    bool showLevels) {
    Util::DestroyChildren(list, true);
    for (const SaleItem& item : items) {
        engine::SceneObject* object = engine::AddChild(list, tile);
        object->SetActive(true);
        object->GetComponent<OfferTileController>()->Init(item, showLevels);
    }
}

}  // namespace game
