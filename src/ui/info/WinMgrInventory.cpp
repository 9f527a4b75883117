/*
 * Finds what a reward, offer or inventory entry is called, how it looks and which page explains
 * it, starting from its string key. Some kinds are recognised by the string itself; other keys
 * become a tag that runs through a chain of tests, where the first match decides, so the order of
 * the tests is part of the result. The overloads for loot and sale items look first at the objects
 * they carry and otherwise fall back to key and level. Separately, a small animation sends goods
 * to the HUD's inventory button and spaces them by counting the flights still there.
 */
#include "ui/info/WinMgrInventory.h"

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/SceneObject.h"
#include "engine/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Widgets.h"
#include "liveops/events/GlobalExpirationData.h"
#include "liveops/inbox/windows/WinMgrBoxes.h"
#include "liveops/offers/SaleItem.h"
#include "player/PlayerModel.h"
#include "progression/collections/CollectibleConfig.h"
#include "progression/library/TechConfig.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "ui/hud/HudWinController.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowIds.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIImageConfig.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilEntityIcons.h"
#include "world/entity/EntityConfig.h"
#include "world/items/ConsumableConfig.h"
#include "world/rules/UtilCurrencies.h"
#include "world/rules/UtilItemKeys.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilSpriteNames.h"
#include "world/upgrades/UpgradeConfig.h"

namespace game {
namespace {

std::string NameOfTroopOrTactic(TagEnum unit) {
    return Util::IsTroop(unit) ? TroopConfig::GetDisplayName(unit) : SpellMgr::GetDisplayName(unit);
}

}  // namespace

std::string WinMgr::GetDisplayNameTextOnly(const std::string& keyString, int level) {
    if (const TechConfig* tech = TechConfig::TryGet(keyString)) return tech->GetDisplayName();
    // The key itself comes back as the name here. The overload for sale items has the box or
    // artifact at hand and takes the name from that.
    if (Util::IsMysteryBox(keyString) || Util::IsGhostMysteryBox(keyString) || Util::IsArtifact(keyString))
        return keyString;
    const TagEnum key = Tag::GetTagFromString(keyString);
    if (key == TagEnum::any) return MiscMessageMgr::GetWithLoc("traveling_merchant_any_req");
    if (Util::IsPlainCurrency(key) || Util::IsMuseumCurrency(keyString)) return UIMarkup::GetResourceTextName(key);
    // The config is looked up for collectibles only. If there is none, the key goes on through the
    // tests below.
    if (const CollectibleConfig* good = Util::IsCollectible(key) ? CollectibleConfig::Get(key) : nullptr)
        return good->GetDisplayName();
    if (Util::IsPlaceableObject(key) || Util::NonStoreBuilding(key) || Util::IsBlessing(key))
        return Util::GetDisplayName(key);
    if (Util::IsTroop(key) || Util::IsSpell(key)) return NameOfTroopOrTactic(key);
    // An upgrade has no name of its own: the name of the troop or tactic it improves is put into a
    // common text.
    if (Util::IsBlacksmithUpgrade(key))
        return MiscMessageMgr::GetWithLoc("inventory_upgrades", NameOfTroopOrTactic(Util::GetUpgradedUnit(keyString)));
    if (Util::IsItem(key)) return Util::GetItemDisplayName(key, false, 1);
    if (Util::IsCoalition(key)) return EntityConfig::Get(key)->GetAltDisplayName();
    // The last resort, and the one branch in which the level matters. A key without a consumable's
    // config ends as an empty string.
    const ConsumableConfig* consumable = ConsumableConfig::Get(key);
    return consumable ? consumable->GetLevelDisplayName(level) : std::string();
}

std::string WinMgr::GetDisplayName(const SaleItem& item) {
    // A box decides the name even if the item also carries an artifact.
    if (item.mysteryBox) return UIMarkup::Escape(item.mysteryBox->displayName);
    return item.artifact ? item.artifact->GetDisplayName() : GetDisplayNameTextOnly(item.key, item.level);
}

// Opens one page at most. Techs and boxes are turned away at once; a box is explained by the
// overloads below, which have the box itself and not just its key.
void WinMgr::ShowInfo(const std::string& keyString, int level) {
    if (Util::IsLibraryTech(keyString) || Util::IsMysteryBox(keyString)) return;
    const TagEnum tag = Tag::GetTagFromString(keyString);
    if (Util::IsPlainCurrency(tag)) return GlobalMessage::Add(Util::GetHelpInfo(tag));
    const PlayerModel& player = *Main::pm();
    // An event building is shown at the player's scaled level if that is higher. With level 3 and
    // a scaled level of 8 it becomes 8; if the building's upgrades end at 6, the limit below
    // brings it down to 6.
    if (Util::IsEventBuilding(tag)) level = std::max(level, player.GetScaledEntityLevel());
    if (Util::IsCollectible(tag) || Util::IsMuseumCurrency(keyString)) return ShowInfoWinTradeItem(tag);
    // Event blessings, and blessings that are event buildings too, fall through to the simple page
    // below.
    if (Util::IsBlessing(tag) && !Util::IsEventBuilding(tag) && !Util::IsEventBlessing(tag))
        return ShowBlessingInfoWin(tag, level, false);
    if (Util::IsPlaceableObject(tag) || Util::IsBlessing(tag)) {
        // Only buildings have their level limited here. Without an upgrade config the level is
        // passed on unchanged.
        const UpgradeHelperConfig* upgrades =
            Util::IsBuilding(tag) ? EntityConfig::Get(tag)->upgradeHelperConfig.Get() : nullptr;
        return ShowInfoWinSimple(tag, upgrades ? std::min(level, upgrades->GetMaxLevel()) : level);
    }
    if (const auto troop = Util::IsTroop(tag) ? TroopConfig::Get(tag) : nullptr)
        return ShowTroopInfoWin(*troop, 0, TagEnum::NULL_TAG, TagEnum::NULL_TAG);
    // The key's text chooses the page: "summon" anywhere in it leads to the army marker's page.
    // Other tactics are shown at the player's own level, not at the level passed in.
    if (Util::IsSpell(tag))
        return keyString.find("summon") != std::string::npos ? ShowArmyMarkerInfoWin(tag)
                                                             : ShowSpellInfoWin(tag, player.GetSpellLevel(tag));
    // Level 0 is shown as level 1.
    if (Util::IsItem(tag)) return ShowInfoWinInventory(tag, std::max(1, level));
    if (Util::IsCoalition(tag)) return ShowInfoWinSimple(tag, player.GetCoalitionLevel(tag));
    if (Util::IsConsumable(tag)) ShowInfoWinConsumable(tag, level);
}

void WinMgr::ShowInfo(const LootItem& item) {
    // If the payload yields no artifact, the item is still tried as a box and then by its key.
    if (const auto artifact = Util::IsArtifact(item.key) ? Artifact::GetFromPayload(item.extraData) : nullptr)
        return ShowArtifactWin(artifact, true);
    const auto box = MysteryBox::OfItem(item);
    box ? ShowMysteryBoxWinInfoOnly(*box) : ShowInfo(item.key, item.level);
}

void WinMgr::ShowInfo(const SaleItem& item) {
    if (item.artifact) return ShowArtifactWin(item.artifact, true);
    // An expiration entry brings its own key, which replaces the item's key here, and it goes
    // before a box.
    if (const auto& expiration = item.globalExpirationData)
        return ShowInfoWinSimple(Tag::GetTagFromString(expiration->key), item.level, expiration.get(), true, false);
    item.mysteryBox ? ShowMysteryBoxWinInfoOnly(*item.mysteryBox) : ShowInfo(item.key, item.level);
}

std::string WinMgr::GetInventoryIcon(const std::string& stringKey, int level) {
    if (TechConfig::TryGet(stringKey)) return stringKey;
    const TagEnum key = Tag::GetTagFromString(stringKey);
    if (Util::IsPlainCurrency(key) || Util::IsMuseumCurrency(stringKey) || Util::IsCollectible(key))
        return UIMarkup::GetResourceXmlId(key);
    if (Util::IsBlessing(key) || Util::IsPlaceableObject(key)) return stringKey;
    // The upgrade of a troop or a tactic looks like what it upgrades.
    const TagEnum unit = Util::IsBlacksmithUpgrade(key) ? Util::GetUpgradedUnit(stringKey) : key;
    // Pictures of troops and tactics depend on the player's level of them. Before there is a
    // player model, both skip these two lines and end in the tests below, at worst with the key
    // itself as the picture's name.
    const PlayerModel* pm = Main::pm();
    if (pm && Util::IsTroop(unit)) return Util::GetUnitSpriteName(unit, pm->GetTroopLevel(unit));
    if (pm && Util::IsSpell(unit)) return Util::GetSpellSpriteName(unit, pm->GetSpellLevel(unit));
    if (Util::IsItem(key)) return Util::GetItemIcon(key, stringKey);
    const ConsumableConfig* consumable = ConsumableConfig::Get(key);
    return consumable ? consumable->GetLevelSpriteName(level) : stringKey;
}

std::shared_ptr<const UIImageConfig> WinMgr::GetImageConfig(const std::string& stringKey) {
    // A tech's key is sorted out first, as a string, so it is never converted to a tag.
    if (Util::IsLibraryTech(stringKey) || !Util::IsPlaceableObject(Tag::GetTagFromString(stringKey))) return nullptr;
    return UIImageConfig::Get(Util::GetImageId(stringKey));
}

void WinMgr::QueueTradeGoodIntoInventory(const std::string& spriteId, int amount) {
    constexpr float SECONDS_APART = 0.35f, SECONDS_SHOWN = 0.7f, SECONDS_IN_FLIGHT = 0.5f;
    HudWinController* hud = WinMgr::hudWin(Load::Never);
    if (!hud || !hud->inventoryButton->IsActive()) return;
    engine::SceneObject* flights = hud->inventoryButton->FindChild("goodFlights");
    // Child 0 is the template that gets cloned, so the other children are the flights under way.
    // With two of them the delay is 0.35 * 2 = 0.7 seconds. This must be counted before the new
    // clone joins them, or the clone would wait for itself.
    const float delay = SECONDS_APART * static_cast<float>(flights->ChildCount() - 1);
    engine::SceneObject* good = flights->Child(0)->Clone(flights);
    Extensions::SetUISpriteNameUsingXmlId(good->GetComponent<engine::Image>(), spriteId);
    good->GetComponentInChildren<engine::Label>(true)->SetText("+" + std::to_string(amount));
    good->SetActive(true);
    good->SetLocalPosition({-40, 150, 0});
    good->SetLocalScale(0);
    engine::Tween::Scale(good, {1, 1, 1}, 0.2f).Delay(delay);
    // The picture grows for 0.2 seconds, starts to move 0.7 seconds after its delay and arrives
    // 0.5 seconds later. With a delay of 0.7 it leaves at 1.4 and is gone at 1.9. Destroying it
    // also takes it out of the count, which would otherwise make each later flight wait longer.
    engine::Tween::Move(good, {}, SECONDS_IN_FLIGHT).Delay(delay + SECONDS_SHOWN).OnComplete([good] {
        good->Destroy();
    });
}

}  // namespace game
