/*
 * Builds the column of tiles that shows what an offer holds. ShowOfferItems empties the list,
 * copies the template tile for each item and lets the copy fill itself. In Init the order matters:
 * the texts and the visibility of the optional lines are settled first, because the height is then
 * enlarged by the lines that are switched on.
 */
#include "liveops/offers/windows/OfferItems.h"

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widget.h"
#include "liveops/events/GlobalExpirationData.h"
#include "liveops/offers/SaleItem.h"
#include "player/PlayerModel.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/toolkit/UIImageConfig.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/items/ConsumableConfig.h"
#include "world/rules/UtilCurrencies.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

const engine::TemplateComponent<OfferTileController> s_offerTile("OfferTileController");

// An amount of 5 becomes "+5" and an icon for currencies and collectibles, and "x5" for the rest.
std::string AmountText(const SaleItem& item) {
    const std::string amount = NumericFormatter::ToDelimitedString(item.amount);
    const bool hasIcon = Util::IsPlainCurrency(item.tag) || Util::IsCollectible(item.tag);
    return hasIcon ? "+" + amount + UIMarkup::GetResourceTextIcon(item.tag) : "x" + amount;
}

}  // namespace

void OfferTileController::Init(const SaleItem& item, bool showLevel) {
    SetItem(item, Object());
    Object().SetName(item.key);
    ShowPicture(item);
    nameLabel->SetText(WinMgr::GetDisplayName(item));
    amountLabel->SetText(AmountText(item));
    // A box, an artifact and a currency have no level, and a speed-up's name tells its time instead.
    showLevel = showLevel && item.tag != TagEnum::NULL_TAG && item.level > 0 && !ConsumableConfig::Get(item.tag);
    levelLabel->Object().SetActive(showLevel);
    if (showLevel) levelLabel->SetText(MiscMessageMgr::GetWithLoc("inventory_level_label", item.level));
    // Starts from the template's height: at 100, with a level line of 20 and a requirement of 30
    // shown and no expiration, the tile becomes 150 high.
    float height = Object().GetComponent<engine::Widget>()->Height();
    for (const engine::Label* line : {levelLabel.Get(), requiresLabel.Get(), expirationLabel.Get()})
        if (line->Object().IsActiveSelf()) height += line->Height();
    Object().GetComponent<engine::Widget>()->SetHeight(height);
}

// Shows a building as it looks at the level that is sold.
void OfferTileController::ShowPicture(const SaleItem& item) {
    // With global expiration data, the kind comes from the key in that data and not from the
    // item's tag.
    const TagEnum kind = item.globalExpirationData ? Tag::GetTagFromString(item.globalExpirationData->key) : item.tag;
    // A tactic is drawn at the level the player has reached, not at the item's level.
    if (Util::IsSpell(kind)) return picture->ShowTactic(kind, Main::pm()->GetSpellLevel(kind));
    if (!Util::IsPlaceableObject(kind)) return picture->Show(item.GetSpriteName());
    picture->Clear();
    // Taken before the sprite is set, as setting it may change the size; the new sprite is then
    // fitted into this room.
    const engine::Vector2 room = buildingSprite->Size();
    Util::SetUISprite(kind, item.level, *buildingSprite, *iconParent, m_iconSprites, UIImageConfig::Get(kind).get());
    Util::FitUISprite(*buildingSprite, *iconParent, room);
}

void ShowOfferItems(engine::SceneObject& list, const engine::SceneObject& tile, const std::vector<SaleItem>& items,
                    bool showLevels) {
    Util::DestroyChildren(list, true);
    for (const SaleItem& item : items) {
        engine::SceneObject* object = engine::AddChild(list, tile);
        // The template may be inactive, and its copy would be too.
        object->SetActive(true);
        object->GetComponent<OfferTileController>()->Init(item, showLevels);
    }
}

}  // namespace game
