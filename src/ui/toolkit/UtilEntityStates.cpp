#include "ui/toolkit/UtilEntityStates.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/defences/GarrisonedDefenderHelper.h"
#include "battle/defences/RotatingShooterHelperConfig.h"
#include "config/settings/GlobalVars.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "presentation/display/DisplayConfig.h"
#include "presentation/sprites/ConfigMgr.h"
#include "world/buildings/GroupHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/upgrades/UpgradeConfig.h"

namespace game::Util {

std::string GetEntityDisplayState(TagEnum entityId, int level) {
    const EntityConfig* config = EntityConfig::Get(entityId);
    if (!config || config->ageDisplayHelperConfig || !config->upgradeHelperConfig) return {};
    const std::string state = "level_" + std::to_string(level);
    if (config->wallHelperConfig) return config->gateHelperConfig ? state : state + "_ne_nw";
    if (config->roadHelperConfig) return state + "_ne_nw_se_sw";
    if (entityId == TagEnum::event_airlift_hangar || config->gatherableHelperConfig) return "harvest";
    if (level < 1) return {};
    const std::string own = NationConfig::GetBuildingArtSetPrefix() + "_" + state;
    return config->displayConfig && config->displayConfig->states.Find(own) ? own : state;
}

// A part of a gate, which shows its closed look.
static void AddPart(const GroupChildConfig& child, int level, EntityController::PartDisplays& parts) {
    const EntityConfig* config = EntityConfig::Get(child.entityId);
    if (!config || !config->displayConfig) return;
    if (const auto* assets = config->displayConfig->states.Find("level_" + std::to_string(level) + "_default"))
        parts.emplace_back(child.position, *assets);
}

EntityController::PartDisplays GetEntityGroupDisplayState(TagEnum entityId, int level) {
    EntityController::PartDisplays parts;
    const EntityConfig* config = EntityConfig::Get(entityId);
    if (!config || !config->displayConfig) return parts;
    const auto add = [&](engine::Vector3 place, const char* suffix) {
        if (const auto* assets = config->displayConfig->states.Find("level_" + std::to_string(level) + suffix))
            parts.emplace_back(place, *assets);
    };
    if (const GroupHelperConfig* group = config->groupHelperConfig.Get()) {
        if (const auto* children = group->groups.Find("group1"))
            for (const GroupChildConfig& child : *children) AddPart(child, level, parts);
    }
    if (config->roadHelperConfig) {
        add({0, 1, 0}, "_se");
        add({1, 0, 0}, "_sw");
        add({-1, 0, 0}, "_ne");
        add({0, -1, 0}, "_nw");
    }
    if (config->threatHelperConfig) add({}, "_idle");
    return parts;
}

EntityController::SoldierDisplays GetGarrisonedSoldierDisplays(std::span<const EntityPlacementConfig> places, int level,
                                                               TagEnum artset, std::span<const TagEnum> generals) {
    EntityController::SoldierDisplays soldiers;
    if (generals.empty())
        generals = std::span(GlobalVars::generalTypes).first(std::min<size_t>(1, GlobalVars::generalTypes.size()));
    for (const EntityPlacementConfig& place : places) {
        std::shared_ptr<const SpriteConfig> sprite;
        if (place.type == TagEnum::general) {
            if (generals.empty()) break;
            sprite = ConfigMgr::GetGeneralSpriteConfig(generals.front(), 1, artset, TagEnum::idle_castle, TagEnum::se);
            generals = generals.subspan(1);
        } else if (std::ranges::find(GlobalVars::mercTypes, place.type) != GlobalVars::mercTypes.end()) {
            sprite = ConfigMgr::GetMercenarySpriteConfig(place.type, level, artset, TagEnum::idle, TagEnum::se);
        } else {
            sprite = ConfigMgr::GetBarracksTroopSpriteConfig(place.type, level, artset, TagEnum::idle, TagEnum::se,
                                                             TagEnum::display_mode_a);
        }
        soldiers.emplace_back(engine::Vector3(place.xOffset, place.yOffset, place.zOffset), sprite);
    }
    return soldiers;
}

EntityController::SoldierDisplays GetGarrisonedSoldierDisplays(TagEnum building, int level) {
    const EntityConfig* config = EntityConfig::Get(building);
    if (!config || !config->garrisonedDefenderHelperConfig || !config->upgradeHelperConfig) return {};
    int soldierLevel = 0;
    for (int reached = 0; reached <= level; ++reached) {
        const UpgradeConfig* step = config->upgradeHelperConfig->TryGetUpgradeConfigLevel(reached);
        if (!step) break;
        const auto delta =
            std::ranges::find(step->nonPersistentItemDeltas, TagEnum::garrisoned_level, &DeltaConfig::tag);
        if (delta != step->nonPersistentItemDeltas.end()) soldierLevel += delta->amount;
    }
    return GetGarrisonedSoldierDisplays(config->garrisonedDefenderHelperConfig->PlacementsFor(level, 0), soldierLevel,
                                        TagEnum::DEFAULT, {});
}

bool IsRotatingShooter(const EntityConfig* config) {
    const RotatingShooterHelperConfig* shooter = config ? config->rotatingShooterHelperConfig.Get() : nullptr;
    if (!shooter) return false;
    return shooter->requiresTech == TagEnum::NULL_TAG ||
           (Main::pm() && Main::pm()->GetTotalStat(shooter->requiresTech) > 0);
}

}  // namespace game::Util
