#include <algorithm>

#include "presentation/display/DisplayConfig.h"
#include "ui/toolkit/UtilEntityStates.h"
#include "world/buildings/DisplayCollectionHelperConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperForwards.h"

// How windows picture an entity that is made of several: by the sprites of each part, and its place from the entity.
namespace game {

namespace {

using PartAssets = EntityController::DisplayAssets;
using Parts = EntityController::PartDisplays;

const PartAssets& StateAssets(const EntityConfig* kind, const std::string& state) {
    static const PartAssets none;
    const PartAssets* assets = kind && kind->displayConfig ? kind->displayConfig->states.Find(state) : nullptr;
    return assets ? *assets : none;
}

void AddPart(Parts& parts, engine::Vector3 position, const PartAssets& assets) {
    const auto known = std::ranges::find(parts, position, &Parts::value_type::first);
    if (known == parts.end())
        parts.emplace_back(position, assets);
    else
        known->second.insert(known->second.end(), assets.begin(), assets.end());
}

constexpr const char* GATE_GROUP = "group1";  // the only one of a gate that is pictured

}  // namespace

EntityController::PartDisplays EntityController::GetGroupUIDisplays(bool forceSimulation) {
    PartDisplays parts;
    if (IsBastion()) return parts;
    const std::string level = "level_" + std::to_string(GetLevel()) + "_";
    TellEach<GroupHelper>(*this, [&](auto& group) {
        if (IsGate()) {
            if (const auto* children = group.Config().groups.Find(GATE_GROUP))
                for (const auto& child : *children)
                    AddPart(parts, child.position, StateAssets(EntityConfig::Get(child.entityId), level + "default"));
        } else {
            for (const auto& [child, position] : group.GetGroupPositions())
                AddPart(parts, position, StateAssets(child->c, "default"));
        }
        if (!forceSimulation) return;
        const std::string shown = IsGate() ? GATE_GROUP : GetUIDisplayState(true);
        if (IsGate() || group.HasGroupId(shown)) group.ShowGroupObjects(shown);
    });
    if (Has<RoadHelper>()) {
        AddPart(parts, {0, 1, 0}, StateAssets(c, level + "se"));
        AddPart(parts, {1, 0, 0}, StateAssets(c, level + "sw"));
        AddPart(parts, {-1, 0, 0}, StateAssets(c, level + "ne"));
        AddPart(parts, {0, -1, 0}, StateAssets(c, level + "nw"));
    }
    if (Has<ThreatHelper>()) AddPart(parts, {}, StateAssets(c, level + "idle"));
    return parts;
}

// The figures on a garrisoned building. Its active generals take the places of generals one by one.
EntityController::SoldierDisplays EntityController::GetGarrisonedSoldierUIDisplays() const {
    SoldierDisplays soldiers;
    using Generals = std::vector<TagEnum>;
    const auto generals =
        AskFirst<GeneralHelper>(*this, Generals(), [](auto& helper) { return helper.GetActiveGenerals(); });
    TellEach<GarrisonedDefenderHelper>(*this, [&](auto& garrison) {
        soldiers = Util::GetGarrisonedSoldierDisplays(garrison.GetListForLevel(),
                                                      std::max(1, garrison.GetDefenderLevel()), GetArtset(), generals);
    });
    return soldiers;
}

const EntityController::DisplayAssets* EntityController::GetExpansionAssetConfigs(
    const std::string& collectionName) const {
    const auto* collections = c->displayCollectionHelperConfig.Get();
    return collections ? collections->assetConfigs.Find(collectionName) : nullptr;
}

}  // namespace game
