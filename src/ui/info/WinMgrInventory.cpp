#include "ui/info/WinMgrInventory.h"

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "engine/SceneObject.h"
#include "engine/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "progression/library/TechConfig.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowIds.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/items/ConsumableConfig.h"
#include "world/rules/UtilItemKeys.h"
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

void WinMgr::QueueTradeGoodIntoInventory(const std::string& spriteId, int amount) {
    constexpr float SECONDS_APART = 0.35f, SECONDS_SHOWN = 0.7f, SECONDS_IN_FLIGHT = 0.5f;
    HudWinController* hud = WinMgr::hudWin(Load::Never);
    if (!hud || !hud->inventoryButton->IsActive()) return;
    engine::SceneObject* flights = hud->inventoryButton->FindChild("goodFlights");
    const float delay = SECONDS_APART * static_cast<float>(flights->ChildCount() - 1);
    engine::SceneObject* good = flights->Child(0)->Clone(flights);
    Extensions::SetUISpriteNameUsingXmlId(good->GetComponent<engine::Image>(), spriteId);
    good->GetComponentInChildren<engine::Label>(true)->SetText("+" + std::to_string(amount));
    good->SetActive(true);
    good->SetLocalPosition({-40, 150, 0});
    good->SetLocalScale(0);
    engine::Tween::Scale(good, {1, 1, 1}, 0.2f).Delay(delay);
    engine::Tween::Move(good, {}, SECONDS_IN_FLIGHT).Delay(delay + SECONDS_SHOWN).OnComplete([good] {
        good->Destroy();
    });
}

}  // namespace game
