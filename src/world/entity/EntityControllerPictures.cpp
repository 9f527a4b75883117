/*
 * Collects the sprites and offsets that windows need to draw an entity made of several parts, and
 * the figures of its garrison. Group parts are gathered child by child, with sprites that share an
 * offset merged into one entry; some kinds take a ready-made list from Util instead. Asking for
 * the group can also switch which of its objects are shown.
 */
#include <algorithm>

#include "presentation/display/DisplayConfig.h"
#include "ui/toolkit/UtilEntityStates.h"
#include "world/buildings/DisplayCollectionHelperConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperForwards.h"

// How windows draw an entity that has several parts: the sprites of each part, and its offset from the entity.
namespace game {

namespace {

using PartAssets = EntityController::DisplayAssets;
using Parts = EntityController::PartDisplays;

const PartAssets& StateAssets(const EntityConfig* kind, const std::string& state) {
    // A missing config, display config or state yields this shared empty list. It is static
    // because the function returns a reference.
    static const PartAssets none;
    const PartAssets* assets = kind && kind->displayConfig ? kind->displayConfig->states.Find(state) : nullptr;
    return assets ? *assets : none;
}

void AddPart(Parts& parts, engine::Vector3 position, const PartAssets& assets) {
    // Two parts at the same offset with 2 and 3 sprites become one entry with 5, in the order they
    // were added.
    const auto known = std::ranges::find(parts, position, &Parts::value_type::first);
    if (known == parts.end())
        parts.emplace_back(position, assets);
    else
        known->second.insert(known->second.end(), assets.begin(), assets.end());
}

}  // namespace

EntityController::PartDisplays EntityController::GetGroupUIDisplays(bool forceSimulation) {
    // Leaves before the group helper is reached, so a bastion's group objects are not switched
    // either, even with forceSimulation.
    if (IsBastion()) return {};
    PartDisplays parts;
    TellEach<GroupHelper>(*this, [&](auto& group) {
        if (!IsGate())
            for (const auto& [child, position] : group.GetGroupPositions())
                AddPart(parts, position, StateAssets(child->c, "default"));
        // This return leaves the lambda, not the method, so the result below is still produced.
        if (!forceSimulation) return;
        const std::string shown = IsGate() ? Util::GATE_GROUP : GetUIDisplayState(true);
        if (IsGate() || group.HasGroupId(shown)) group.ShowGroupObjects(shown);
    });
    return IsGate() || Has<RoadHelper>() || Has<ThreatHelper>() ? Util::GetEntityGroupDisplayState(entityId, GetLevel())
                                                                : parts;
}

// The figures on a garrisoned building. Active generals replace the default ones in order.
EntityController::SoldierDisplays EntityController::GetGarrisonedSoldierUIDisplays() const {
    SoldierDisplays soldiers;
    using Generals = std::vector<TagEnum>;
    // Without a GeneralHelper the list is empty and the default figures stay.
    const auto generals =
        AskFirst<GeneralHelper>(*this, Generals(), [](auto& helper) { return helper.GetActiveGenerals(); });
    TellEach<GarrisonedDefenderHelper>(*this, [&](auto& garrison) {
        // A defender level of 0 is drawn as level 1.
        soldiers = Util::GetGarrisonedSoldierDisplays(garrison.GetListForLevel(),
                                                      std::max(1, garrison.GetDefenderLevel()), GetArtset(), generals);
    });
    return soldiers;
}

const EntityController::DisplayAssets* EntityController::GetExpansionAssetConfigs(
    const std::string& collectionName) const {
    // Null means that the entity has no collections or none of this name; callers must test for
    // it.
    const auto* collections = c->displayCollectionHelperConfig.Get();
    return collections ? collections->assetConfigs.Find(collectionName) : nullptr;
}

}  // namespace game
