/*
 * Works out which display states, parts and soldiers show a kind at a level when there is no
 * entity to ask. States are keys into a DisplayConfig, built from "level_N" with a prefix for the
 * nation's style or a suffix for a variant. The main state, the group parts and the garrison are
 * separate questions with separate answers, which the caller draws together. Age, nation and
 * research come from the current player, so the same kind and level can give different results as
 * the player advances.
 */
#include "ui/toolkit/UtilEntityStates.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/defences/GarrisonedDefenderHelper.h"
#include "battle/defences/RotatingShooterHelperConfig.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "presentation/display/DisplayConfig.h"
#include "presentation/sprites/ConfigMgr.h"
#include "world/buildings/AgeDisplayHelper.h"
#include "world/buildings/GroupHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/UpgradeConfig.h"

namespace game::Util {

namespace {

std::string LevelState(int level) {
    return "level_" + std::to_string(level);
}

// Without a player the first age is assumed, so pictures can still be chosen.
int GetHomeAge() {
    return Main::pm() ? Main::pm()->GetAge() : 1;
}

// With a prefix "p", "level_5" becomes "p_level_5". An empty result means there is no such style,
// and callers must check for it or let their lookup fail.
std::string WithArtSet(bool nextAge, const std::string& state) {
    const std::string prefix = NationConfig::GetBuildingArtSetPrefix(nextAge);
    return prefix.empty() ? std::string() : prefix + "_" + state;
}

// Whether the level is above the player's current maximum. Such a building is shown in the style of the next age.
bool IsOfNextAge(TagEnum kind, const EntityConfig& config, int level) {
    const PlayerModel* player = Main::pm();
    if (!player) return false;
    const int cap = player->GetTotalMaxStat(GetLevelKey(kind));
    // The town hall is compared with the age as well: at age 4 its level 5 counts as the next age
    // even if the cap is already 5.
    return level > cap || (config.HasTag(TagEnum::town_hall) && level > player->GetAge());
}

std::string GetAgeDisplayState(const AgeDisplayHelperConfig& config, int level) {
    const int age = GetHomeAge();
    // Such a kind follows the age, unless the level asked for is higher. At age 4, level 2 gives
    // "level_4" in the current style and level 6 gives "level_6" in the next one.
    const int shown = std::max(age, level);
    if (!config.nationSpecific || shown < config.nationLevel) return {};
    return WithArtSet(shown > age, LevelState(shown));
}

// A part whose state isn't configured is left out without notice.
void AddPart(EntityController::PartDisplays& parts, engine::Vector3 place, const EntityConfig& config,
             const std::string& state) {
    const auto* assets = config.displayConfig ? config.displayConfig->states.Find(state) : nullptr;
    if (assets) parts.emplace_back(place, *assets);
}

// The caller must have checked groupHelperConfig. Normally the level chooses the group and the
// children show "default".
void AddGroup(EntityController::PartDisplays& parts, const EntityConfig& config, int level) {
    std::string group = LevelState(level), state = "default";
    if (config.gateHelperConfig) {
        // A gate turns this round: the group is fixed and the level goes into the children's
        // state. Level 3 shows GATE_GROUP with "level_3_default". The state is built first,
        // because group is overwritten next.
        state = group + "_default";
        group = GATE_GROUP;
    } else if (const auto* upgrades = config.upgradeHelperConfig.Get();
               upgrades && upgrades->nationSpecific && level >= upgrades->nationLevel) {
        // The nation's group replaces the plain one by name alone. If it isn't configured, the
        // lookup below finds nothing and no parts are added.
        if (const std::string own = WithArtSet(false, group); !own.empty()) group = own;
    }
    const auto* children = config.groupHelperConfig->groups.Find(group);
    if (!children) return;
    for (const GroupChildConfig& child : *children)
        if (const EntityConfig* part = EntityConfig::Get(child.entityId)) AddPart(parts, child.position, *part, state);
}

TagEnum GetArtSet() {
    using enum TagEnum;
    static constexpr std::pair<std::string_view, TagEnum> ART_SETS[] = {
        {"m", MED},     {"ne", NEURO}, {"a", ASIA},   {"j", JAPAN},  {"c", CHINA}, {"e", ENGLAND},
        {"d", GERMANY}, {"r", ROME},   {"f", FRANCE}, {"g", GREECE}, {"k", KOREA}};
    const std::string prefix = NationConfig::GetArtSetPrefix();
    const auto* found = std::ranges::find(ART_SETS, prefix, &std::pair<std::string_view, TagEnum>::first);
    // A prefix outside the table gives DEFAULT.
    return found == std::end(ART_SETS) ? DEFAULT : found->second;
}

}  // namespace

// The order of the tests matters. An age display overrides the rest, and walls, roads and
// gatherables are answered before the check for levels below 1, so they have a state even at level
// 0.
std::string GetEntityDisplayState(TagEnum entityId, int level) {
    const EntityConfig* config = EntityConfig::Get(entityId);
    if (!config) return {};
    if (config->ageDisplayHelperConfig) return GetAgeDisplayState(*config->ageDisplayHelperConfig, level);
    const auto* upgrades = config->upgradeHelperConfig.Get();
    if (!upgrades) return {};
    std::string state = LevelState(level);
    if (config->wallHelperConfig) return config->gateHelperConfig ? state : state + "_ne_nw";
    // The piece with four arms. GetEntityGroupDisplayState adds the pieces around it.
    if (config->roadHelperConfig) return state + "_ne_nw_se_sw";
    if (entityId == TagEnum::event_airlift_hangar || config->gatherableHelperConfig) return "harvest";
    if (level < 1) return {};
    // Comes before the nation's style, so a state chosen by age wins over it.
    if (config->displayConfig && config->displayConfig->ChangeToStateOfAge(state, GetHomeAge())) return state;
    if (!upgrades->nationSpecific || level < upgrades->nationLevel) return state;
    const std::string own = WithArtSet(IsOfNextAge(entityId, *config, level), state);
    // Not every style has a drawing for each level; the plain state stands in when this one is
    // missing.
    const bool isDrawn = config->displayConfig && config->displayConfig->states.Find(own);
    return isDrawn ? own : state;
}

EntityController::PartDisplays GetEntityGroupDisplayState(TagEnum entityId, int level) {
    EntityController::PartDisplays parts;
    const EntityConfig* config = EntityConfig::Get(entityId);
    if (!config) return parts;
    if (config->groupHelperConfig) AddGroup(parts, *config, level);
    const std::string state = LevelState(level);
    if (config->roadHelperConfig) {
        // One end piece on each of the four cells around the middle. Their order here is also the
        // order in which the icon stacks them.
        AddPart(parts, {0, 1, 0}, *config, state + "_se");
        AddPart(parts, {1, 0, 0}, *config, state + "_sw");
        AddPart(parts, {-1, 0, 0}, *config, state + "_ne");
        AddPart(parts, {0, -1, 0}, *config, state + "_nw");
    }
    // Lies on the same place as the main state, in addition to it.
    if (config->threatHelperConfig) AddPart(parts, {}, *config, state + "_idle");
    return parts;
}

EntityController::SoldierDisplays GetGarrisonedSoldierDisplays(std::span<const EntityPlacementConfig> places, int level,
                                                               TagEnum artset, std::span<const TagEnum> generals) {
    EntityController::SoldierDisplays soldiers;
    // Noted before the loop, because generals shrinks as they are placed and would look the same
    // as none given once it is used up.
    const bool hasGenerals = !generals.empty();  // without generals, each place shows a default one
    for (const EntityPlacementConfig& place : places) {
        std::shared_ptr<const SpriteConfig> sprite;
        if (place.type == TagEnum::general) {
            // Ends the whole loop, not just this place. With two generals given and three places
            // for them, the third place and whatever follows it, troops included, stay empty.
            if (hasGenerals ? generals.empty() : std::ranges::empty(GlobalVars::generalTypes)) break;
            const TagEnum general = hasGenerals ? generals.front() : GlobalVars::generalTypes[0];
            // Generals are drawn at level 1, whatever level the soldiers have.
            sprite = ConfigMgr::GetGeneralSpriteConfig(general, 1, artset, TagEnum::idle_castle, TagEnum::se);
            // Shortens the local view; the caller's span and its contents don't change.
            if (hasGenerals) generals = generals.subspan(1);
        } else if (std::ranges::find(GlobalVars::mercTypes, place.type) != GlobalVars::mercTypes.end()) {
            sprite = ConfigMgr::GetMercenarySpriteConfig(place.type, level, artset, TagEnum::idle, TagEnum::se);
        } else {
            sprite = ConfigMgr::GetBarracksTroopSpriteConfig(place.type, level, artset, TagEnum::idle, TagEnum::se,
                                                             TagEnum::display_mode_a);
        }
        // The sprite is stored without a check, so users of the list must test it for null.
        soldiers.emplace_back(engine::Vector3(place.xOffset, place.yOffset, place.zOffset), sprite);
    }
    return soldiers;
}

EntityController::SoldierDisplays GetGarrisonedSoldierDisplays(TagEnum building, int level) {
    const EntityConfig* config = EntityConfig::Get(building);
    if (!config || !config->garrisonedDefenderHelperConfig || !config->upgradeHelperConfig) return {};
    int soldierLevel = 0;
    // The soldiers' level is the sum of the steps up to the building's level. If steps 1, 3 and 5
    // each add 1, a building of level 4 has soldiers of level 2. Steps without a configuration are
    // skipped.
    for (int reached = 0; reached <= level; ++reached) {
        const UpgradeConfig* step = config->upgradeHelperConfig->TryGetUpgradeConfigLevel(reached);
        if (!step) continue;
        const auto delta =
            std::ranges::find(step->nonPersistentItemDeltas, TagEnum::garrisoned_level, &DeltaConfig::tag);
        if (delta != step->nonPersistentItemDeltas.end()) soldierLevel += delta->amount;
    }
    // The places depend on the building's level, the sprites on the soldiers' level.
    return GetGarrisonedSoldierDisplays(config->garrisonedDefenderHelperConfig->PlacementsFor(level, 0), soldierLevel,
                                        GetArtSet(), {});
}

bool IsRotatingShooter(const EntityConfig* config) {
    const RotatingShooterHelperConfig* shooter = config ? config->rotatingShooterHelperConfig.Get() : nullptr;
    if (!shooter) return false;
    // Without a player, a turret that needs research counts as missing.
    return shooter->requiresTech == TagEnum::NULL_TAG ||
           (Main::pm() && Main::pm()->GetTotalStat(shooter->requiresTech) > 0);
}

}  // namespace game::Util
