#include "ui/info/WinMgrInventory.h"

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "player/PlayerModel.h"
#include "progression/library/TechConfig.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/items/ConsumableConfig.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilSpriteNames.h"

namespace game {

std::string WinMgr::GetInventoryIcon(const std::string& stringKey, int level) {
    if (const TechConfig* tech = TechConfig::TryGet(stringKey)) return tech->GetName();
    const TagEnum key = Tag::GetTagFromString(stringKey);
    if (key == TagEnum::RUBIES || Util::IsResource(key) || Util::IsMuseumCurrency(stringKey) ||
        Util::IsCollectible(key))
        return UIMarkup::GetResourceXmlId(key);
    if (Util::IsBoost(stringKey) || Util::IsPlaceableObject(key)) return stringKey;
    // The upgrade of a troop or a tactic looks like what it upgrades.
    const TagEnum unit = Util::IsBlacksmithUpgrade(key) ? Util::GetUpgradedUnit(stringKey) : key;
    const PlayerModel* pm = Main::pm();
    if (pm && Util::IsTroop(unit)) return Util::GetUnitSpriteName(unit, pm->GetTroopLevel(unit));
    if (pm && Util::IsSpell(unit)) return Util::GetSpellSpriteName(unit, pm->GetSpellLevel(unit));
    if (Util::IsItem(key)) return Util::GetItemIcon(key, stringKey);
    const ConsumableConfig* consumable = ConsumableConfig::Get(key);
    return consumable ? consumable->GetLevelSpriteName(level) : stringKey;
}

}  // namespace game
