#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "config/TagEnum.h"
#include "world/UtilItemKeys.h"

// What sort of thing a kind is: rewards, offers and inventories name everything alike.
namespace game::Util {

bool IsResource(TagEnum key);  // gold, food, oil, crowns
bool IsVariablePackage(TagEnum key);
bool IsCrownPass(TagEnum key);
bool IsMercContract(TagEnum key);
bool IsMuseumCurrency(TagEnum key);
bool IsBlacksmithUpgrade(TagEnum key);

// --- by the kind's definition
bool IsBuilding(TagEnum key);
bool IsEventBuilding(TagEnum key);
bool IsBlessing(TagEnum key);
bool IsEventBlessing(TagEnum key);
bool IsAttackBlessing(TagEnum key);
bool IsCoalition(TagEnum key);
bool IsItem(TagEnum key);
bool IsArtifactToken(TagEnum key);
bool IsGoodyHut(TagEnum key);
bool IsTravelingMerchant(TagEnum key);
bool IsPlaceableObject(TagEnum key);
bool NonStoreBuilding(TagEnum key);
bool HasUpgradeItem(TagEnum key);
bool IsEventTroop(TagEnum key);

// --- by the lists of the configuration
bool IsCollectible(TagEnum key);  // a trade good
bool IsConsumable(TagEnum key);
bool IsTroop(TagEnum key);
bool IsSpell(TagEnum key);
bool IsTroopSpell(TagEnum key);
bool IsLibraryTech(std::string_view techId);

int GetTroopSpellLevel(TagEnum spellType);  // as its name says

// The item that an offer puts first; it leaves the list.
template <class SaleItem>
bool GetFeaturedItem(std::vector<SaleItem>& items, const std::string& featuredItemTag, SaleItem& featured) {
    if (featuredItemTag.empty()) return false;
    std::string name = featuredItemTag;
    const bool isArchiveItem = IsArchiveItem(featuredItemTag);
    const int level = isArchiveItem ? ParseInventoryKey(featuredItemTag, name) : 0;
    for (auto item = items.begin(); item != items.end(); ++item) {
        if (item->key != name || (isArchiveItem && item->level != level)) continue;
        featured = std::move(*item);
        items.erase(item);
        return true;
    }
    return false;
}

}  // namespace game::Util
