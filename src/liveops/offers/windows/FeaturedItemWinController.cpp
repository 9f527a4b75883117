#include "liveops/offers/windows/FeaturedItemWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/text/NumericFormatter.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "liveops/events/GlobalExpirationData.h"
#include "liveops/inbox/MysteryBox.h"
#include "liveops/offers/SaleConfig.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "presentation/display/IsoBody.h"
#include "progression/museum/Artifact.h"
#include "server/requests/ServerItems.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilCamera.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/items/LootTable.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"

namespace game {
namespace {

const engine::TemplateComponent<FeaturedItemWinController> s_featuredItem("FeaturedItemWinController");

bool IsCurrencyItem(TagEnum tag) {
    return Util::IsResource(tag) || tag == TagEnum::vip_points || tag == TagEnum::RUBIES;
}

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

void ShowTextOrHide(engine::Label& label, const std::string& text) {
    label.SetText(text);
    label.Object().SetActive(!text.empty());
}

void GoToMerchant() {
    const auto merchant = TagQuery::First(TagEnum::traveling_merchant);
    if (!merchant) return;
    WinMgr::HidePromoWin();
    WinMgr::HideEventWin();
    Util::CenterCameraOnIsoPosition(merchant->isobody->position(), [] {});
}

}  // namespace

// Everything is set anew: the panel may have shown another offer's item.
void FeaturedItemWinController::Init(const SaleItem& item, const SaleConfig& package) {
    m_item = std::make_shared<const SaleItem>(item);
    HideInfo();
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
    const char* requirement = FindRequirement(item);
    ShowTextOrHide(*requiresLabel, requirement ? MiscMessageMgr::GetWithLoc(requirement) : "");
    ShowTextOrHide(*expirationLabel, item.globalExpirationData ? ExpirationText(*item.globalExpirationData) : "");
    if (IsCurrencyItem(item.tag)) ShowResource(item, package);
    if (item.mysteryBox) ShowMysteryBox(item, package);
    Util::SetOnClick(&featuredItemSprite->Object(), engine::Bind<&FeaturedItemWinController::OnTap>(this));
}

void FeaturedItemWinController::ShowResource(const SaleItem& item, const SaleConfig& package) {
    featuredItemLabel->SetText(NumericFormatter::ToDelimitedString(item.amount) + " " +
                               UIMarkup::GetResourceTextIcon(item.tag));
    featuredItemAmountLabel->Object().SetActive(false);
    includesLabel->Object().SetActive(package.oldAmount < 1);
    ShowTextOrHide(*oldPriceLabel, package.oldAmount < 1
                                       ? ""
                                       : "[s]" + NumericFormatter::ToDelimitedString(package.oldAmount) + "[/s]");
    ShowTextOrHide(*infoLabel, package.bannerText);
}

// The highlighted item of the package is what the box may hold.
void FeaturedItemWinController::ShowMysteryBox(const SaleItem& item, const SaleConfig& package) {
    const bool isSecond = item.key == package.secondHighlightedChest && item.key != package.highlightedChest;
    const std::string& content = isSecond ? package.secondHighlightedTag : package.highlightedTag;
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
    ServerHVMREST::GetLootTable(
        lootTable, [panel = engine::Ref(this), asked = std::weak_ptr(m_item), artifactKey](const JsonValue& data) {
            const auto item = asked.lock();
            if (!panel || !item || item != panel->m_item) return;  // it shows something else by now
            const LootTable table = LootTable::GetFromServer(data);
            for (const auto* items : {&table.guaranteedItems, &table.possibleItems})
                if (const auto found = std::ranges::find(*items, artifactKey, &LootItem::key); found != items->end())
                    return panel->ShowBoxContent(found->GetSpriteName(), found->GetDisplayName());
        });
}

void FeaturedItemWinController::SetTint(engine::Color color) {
    featuredItemSprite->SetColor(color);
    featuredMysteryBoxItemSprite->SetColor(color);
}

void FeaturedItemWinController::OnTap() {
    if (Util::IsTravelingMerchant(m_item->tag)) return GoToMerchant();
    if (!IsCurrencyItem(m_item->tag)) return WinMgr::ShowInfo(m_item->AsLoot());
    const bool wasShown = infoPanel->IsActiveSelf();
    if (const PromoWinController* offers = WinMgr::promoWin(Load::Never)) offers->HideAllInfoBubbles();
    infoPanelLabel->SetText(Util::GetHelpInfo(m_item->tag));
    infoPanel->SetActive(!wasShown);
}

}  // namespace game
