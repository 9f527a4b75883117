#include "ui/toolkit/UtilEntityStates.h"

#include "app/Main.h"
#include "battle/defences/RotatingShooterHelperConfig.h"
#include "engine/Pending.h"
#include "player/PlayerModel.h"
#include "presentation/display/DisplayConfig.h"
#include "world/entity/EntityConfig.h"

namespace game::Util {

std::string GetEntityDisplayState(TagEnum entityId, int level) {
    const EntityConfig* config = EntityConfig::Get(entityId);
    if (!config || config->ageDisplayHelperConfig || !config->upgradeHelperConfig) return {};
    const std::string state = "level_" + std::to_string(level);
    if (config->wallHelperConfig) return config->gateHelperConfig ? state : state + "_ne_nw";
    if (config->roadHelperConfig) return state + "_ne_nw_se_sw";
    if (entityId == TagEnum::event_airlift_hangar || config->gatherableHelperConfig) return "harvest";
    PENDING("nations: their own look of a kind that isn't built yet");
    return level >= 1 ? state : std::string();
}

EntityController::PartDisplays GetEntityGroupDisplayState(TagEnum entityId, int level) {
    EntityController::PartDisplays parts;
    const EntityConfig* config = EntityConfig::Get(entityId);
    if (!config || !config->displayConfig) return parts;
    const auto add = [&](engine::Vector3 place, const char* suffix) {
        if (const auto* assets = config->displayConfig->states.Find("level_" + std::to_string(level) + suffix))
            parts.emplace_back(place, *assets);
    };
    PENDING("groups: the parts of a gate, and of other kinds that are made of several");
    if (config->roadHelperConfig) {
        add({0, 1, 0}, "_se");
        add({1, 0, 0}, "_sw");
        add({-1, 0, 0}, "_ne");
        add({0, -1, 0}, "_nw");
    }
    if (config->threatHelperConfig) add({}, "_idle");
    return parts;
}

EntityController::SoldierDisplays GetGarrisonedSoldierDisplays(TagEnum, int) {
    PENDING("garrisons: where their soldiers stand");
    return {};
}

bool IsRotatingShooter(const EntityConfig* config) {
    const RotatingShooterHelperConfig* shooter = config ? config->rotatingShooterHelperConfig.Get() : nullptr;
    if (!shooter) return false;
    return shooter->requiresTech == TagEnum::NULL_TAG ||
           (Main::pm() && Main::pm()->GetTotalStat(shooter->requiresTech) > 0);
}

}  // namespace game::Util
