#include "world/items/ItemUtil.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "engine/Pending.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/ItemHelperConfig.h"
#include "world/upgrades/UpgradeHelper.h"

namespace game {

namespace {

const std::vector<ItemEffect>& EffectsOf(TagEnum key) {
    static const std::vector<ItemEffect> NONE;
    const EntityConfig* item = EntityConfig::Get(key);
    return item && item->itemHelperConfig ? item->itemHelperConfig->effects : NONE;
}

}  // namespace

bool ItemUtil::CanClaimItem(TagEnum key, int level) {
    PENDING("items that bring troops, animals, treaties, artifacts or coalitions, and those that re-arm traps");
    const auto& effects = EffectsOf(key);
    return !effects.empty() && std::ranges::all_of(effects, [level](const ItemEffect& effect) {
        return effect.tag == TagEnum::upgrade_building && CanClaimUpgradeBuilding(effect.extra, level);
    });
}

void ItemUtil::ClaimItem(TagEnum key, int level) {
    for (const ItemEffect& effect : EffectsOf(key))
        if (effect.tag == TagEnum::upgrade_building) ClaimUpgradeBuilding(effect.extra, level);
}

bool ItemUtil::CanClaimUpgradeBuilding(TagEnum kind, int level) {
    const auto building = TagQuery::First(kind);
    return building && building->IsUpgradable() && building->GetLevel() < level;
}

// The item has been taken already, so nothing waits for the camera: a finger may end its way.
void ItemUtil::ClaimUpgradeBuilding(TagEnum kind, int level) {
    const auto building = TagQuery::First(kind);
    auto* upgrade = building ? building->Get<UpgradeHelper>() : nullptr;
    if (!upgrade) return;
    if (building->isobody) Util::LookAtAndZoom(*building, GlobalVars::CAMERA_DEFAULT_ZOOM);
    if (building->IsUpgrading()) upgrade->DoFreeBuyThrough(false);
    const int steps = std::min(level, upgrade->GetMaxUpgradeLevel()) - building->GetLevel();
    for (int i = 0; i < steps; ++i) building->LevelUp(true, false, false, false, true);
    building->UpdateDisplay();
    Main::UpdateEntity(*building);
    Main::SavePlayerModel();
}

}  // namespace game
