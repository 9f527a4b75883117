#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "config/tags/TagEnum.h"
#include "world/rules/UtilItemKeys.h"

namespace game {
struct SpellConfig;
}

// Classifies kinds: rewards, offers and inventories all use the same names.
namespace game::Util {

bool IsResource(TagEnum key);  // gold, food, oil, crowns
bool IsVariablePackage(TagEnum key);
bool IsCrownPass(TagEnum key);
bool IsMercContract(TagEnum key);
bool IsMuseumCurrency(TagEnum key);
bool IsBlacksmithUpgrade(TagEnum key);

// --- by the kind's definition
bool KindHasTag(TagEnum kind, TagEnum tag);
bool IsBuilding(TagEnum key);
bool IsEventBuilding(TagEnum key);
bool IsBlessing(TagEnum key);
bool IsEventBlessing(TagEnum key);
bool IsAttackBlessing(TagEnum key);
bool IsAirUnitsBoost(TagEnum key);
bool IsBarrackUnitsBoost(TagEnum key);
bool IsCoalition(TagEnum key);
bool IsOffensiveCoalition(TagEnum key);
bool IsDefensiveCoalition(TagEnum key);
bool IsItem(TagEnum key);
bool IsArtifactToken(TagEnum key);
bool IsGoodyHut(TagEnum key);
bool IsTravelingMerchant(TagEnum key);
bool IsPlaceableObject(TagEnum key);
bool NonStoreBuilding(TagEnum key);
bool HasUpgradeItem(TagEnum key);
bool IsEventTroop(TagEnum key);

// --- by the lists of the configuration
bool IsCollectible(TagEnum key);          // a trade good
bool IsNationalCollectible(TagEnum key);  // one that isn't among the original ones
bool IsConsumable(TagEnum key);
bool IsTroop(TagEnum key);
bool IsLibraryTech(const std::string& techId);

// --- tactics
const SpellConfig* GetSpellConfig(TagEnum spellName);  // null: no tactic
bool IsSpell(TagEnum key);
bool IsTroopSpell(TagEnum key);  // brings troops
bool IsTroopSpell(std::string_view key);
bool IsStrongholdSpell(TagEnum key);
bool IsEventTroopSpell(TagEnum key);
bool IsWarAcademyTactic(TagEnum key);
bool IsGeneralAbility(TagEnum key);
bool ShouldShowTroopFlagContainer(TagEnum key);
bool IsTroopSpellWWDonatable(TagEnum key);
int GetTroopSpellLevel(TagEnum spellType);  // as its name says

// The item that an offer puts first; it leaves the list.
template <class SaleItem>
std::optional<SaleItem> GetFeaturedItem(std::vector<SaleItem>& items, const std::string& featuredItemTag) {
    if (featuredItemTag.empty()) return {};
    std::string name = featuredItemTag;
    const bool isArchiveItem = IsArchiveItem(featuredItemTag);
    const int level = isArchiveItem ? ParseInventoryKey(featuredItemTag, name) : 0;
    for (auto item = items.begin(); item != items.end(); ++item) {
        if (item->key != name || (isArchiveItem && item->level != level)) continue;
        SaleItem featured = std::move(*item);
        items.erase(item);
        return featured;
    }
    return {};
}

}  // namespace game::Util
