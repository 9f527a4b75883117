#pragma once

#include <string>
#include <utility>
#include <vector>

#include "progression/museum/Artifact.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/MuseumExhibitionsConfig.h"

namespace gameserver {

// The client's configuration of the museum, and what only the server uses: how new artifacts are drawn.
struct MuseumRules {
    using Category = game::ArtifactCategory;
    using Quality = game::ArtifactQuality;

    game::ArtifactLevelingConfig leveling;
    game::ArtifactCraftingConfig crafting;
    game::MuseumExhibitionsConfig exhibitions;
    game::ArtifactModifier::Configs modifiers;
    game::SmallerDictionary<Quality, std::shared_ptr<const game::ArtifactUpgradingConfig>> upgrades;
    std::vector<std::pair<Quality, double>> qualities;  // with their chances
    std::vector<std::pair<Category, int32_t>> pieces;   // the artifacts that exist, by their locId
    std::vector<int32_t> peaceModifiers, warModifiers;
    game::SmallerDictionary<std::string, game::Artifact> legends;  // by the name of their item
    struct Store {
        int64_t perHour = 0, most = 0;
    };
    std::vector<Store> fragments;  // that a museum gathers, by its level
    // What technologies add to the player's stats, by their id.
    game::SmallerDictionary<std::string, std::vector<std::pair<game::TagEnum, int32_t>>> technologies;
    int32_t mostPlaces = 0, currencyLimit = 0, freeCancelSeconds = 0;
    int32_t videos = 0, videoPeriod = 0, discountPause = 0;  // seconds

    static const MuseumRules& Get();

    const std::vector<int32_t>& ModifiersOf(bool isPeace) const { return isPeace ? peaceModifiers : warModifiers; }
    std::vector<std::pair<game::TagEnum, int32_t>> UpgradeCosts(Quality quality) const;  // none: it is the best one
};

}  // namespace gameserver
