/*
 * Fills the large panel that presents one item of an offer. Init first writes the look of an
 * ordinary item, then ShowResource or ShowMysteryBox overwrites parts of it, so both rely on the
 * defaults set before them. A box's content is either worked out from its tag at once or, for an
 * artifact, searched in a loot table that arrives later through a callback. Both ways end in
 * ShowBoxContent.
 */
#include "liveops/offers/windows/FeaturedItemWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/text/NumericFormatter.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "liveops/inbox/MysteryBox.h"
#include "liveops/offers/SaleConfig.h"
#include "server/requests/ServerItems.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/items/LootTable.h"
#include "world/rules/UtilCurrencies.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

const engine::TemplateComponent<FeaturedItemWinController> s_featuredItem("FeaturedItemWinController");

// An empty text switches the label's object off, so a caller can pass "" for a line it doesn't
// need.
void ShowTextOrHide(engine::Label& label, const std::string& text) {
    label.SetText(text);
    label.Object().SetActive(!text.empty());
}

}  // namespace

// Everything is set anew: the panel may have shown another offer's item.
void FeaturedItemWinController::Init(const SaleItem& item, const SaleConfig& package) {
    // Stores a new copy of the item, which also makes a loot table reply still under way for the
    // previous item count as outdated.
    SetItem(item, featuredItemSprite->Object());
    featuredMysteryBoxItemSprite->Object().SetActive(false);
    includesLabel->SetText(MiscMessageMgr::GetWithLoc("step_up_sale_includes"));
    includesLabel->Object().SetActive(true);
    oldPriceLabel->Object().SetActive(false);
    infoLabel->Object().SetActive(false);
    featuredItemAmountLabel->SetText("x" + NumericFormatter::ToDelimitedString(item.amount));
    featuredItemAmountLabel->Object().SetActive(true);
    const LootItem loot = item.AsLoot();
    Extensions::SetUISpriteNameUsingXmlId(featuredItemSprite, loot.GetSpriteName());
    featuredItemLabel->SetText(loot.GetDisplayName());
    if (Util::IsPlainCurrency(item.tag)) ShowResource(item, package);
    if (item.mysteryBox) ShowMysteryBox(item, package);
}

void FeaturedItemWinController::ShowResource(const SaleItem& item, const SaleConfig& package) {
    // The amount moves into the name line together with the icon, so the separate "x" label is
    // switched off below.
    featuredItemLabel->SetText(NumericFormatter::ToDelimitedString(item.amount) + " " +
                               UIMarkup::GetResourceTextIcon(item.tag));
    featuredItemAmountLabel->Object().SetActive(false);
    // The "includes" line and the crossed-out old amount exclude each other. With oldAmount 0 the
    // first is shown and the second hidden; with 500 the first is hidden and "[s]500[/s]" appears.
    includesLabel->Object().SetActive(package.oldAmount < 1);
    ShowTextOrHide(*oldPriceLabel, package.oldAmount < 1
                                       ? ""
                                       : "[s]" + NumericFormatter::ToDelimitedString(package.oldAmount) + "[/s]");
    ShowTextOrHide(*infoLabel, package.bannerText);
}

// Shows the package's highlighted item as a possible content of the box.
void FeaturedItemWinController::ShowMysteryBox(const SaleItem& item, const SaleConfig& package) {
    // If both fields name the same chest, the first highlight wins. A box that matches neither of
    // them also falls back to highlightedTag.
    const bool isSecond = item.key == package.secondHighlightedChest && item.key != package.highlightedChest;
    const std::string& content = isSecond ? package.secondHighlightedTag : package.highlightedTag;
    // Leaves the content picture hidden, as Init has set it.
    if (content.empty() || Util::IsMysteryBox(content)) return;
    if (Util::IsArtifact(content)) return FindArtifactInBox(item.mysteryBox->lootTable, content);
    LootItem loot;
    loot.level = Util::ParseInventoryKey(content, loot.key);
    ShowBoxContent(loot.GetSpriteName(), loot.GetDisplayName());
}

void FeaturedItemWinController::ShowBoxContent(const std::string& picture, const std::string& name) {
    featuredMysteryBoxItemSprite->Object().SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(featuredMysteryBoxItemSprite, picture);
    ShowTextOrHide(*infoLabel, MiscMessageMgr::GetWithLoc("step_up_sale_chance_at", name));
}

void FeaturedItemWinController::FindArtifactInBox(const std::string& lootTable, const std::string& artifactKey) {
    // The weak pointer doesn't keep the item alive while the request runs. Comparing pointers is
    // enough, as SetItem makes a new object for each call, even for an equal item.
    ServerHVMREST::GetLootTable(
        lootTable, [panel = engine::Ref(this), asked = std::weak_ptr(m_item), artifactKey](const JsonValue& data) {
            const auto item = asked.lock();
            if (!panel || !item || item != panel->m_item) return;  // it shows something else by now
            const LootTable table = LootTable::GetFromServer(data);
            // Guaranteed items are searched first, and the first match ends the search. Without a
            // match the panel stays as it is.
            for (const auto* items : {&table.guaranteedItems, &table.possibleItems})
                if (const auto found = std::ranges::find(*items, artifactKey, &LootItem::key); found != items->end())
                    return panel->ShowBoxContent(found->GetSpriteName(), found->GetDisplayName());
        });
}

void FeaturedItemWinController::SetTint(engine::Color color) {
    featuredItemSprite->SetColor(color);
    featuredMysteryBoxItemSprite->SetColor(color);
}

}  // namespace game
