#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "progression/museum/ArtifactEnums.h"

namespace game {

struct Artifact;

// Which exhibitions take an artifact.
namespace MuseumUtils {

using Artifacts = std::vector<std::shared_ptr<Artifact>>;
using BonusArtifacts = SmallerDictionary<ArtifactCategory, std::vector<int32_t>>;  // ids by exhibition

bool IsBonusExhibitCategory(ArtifactCategory category);
bool IsExhibitCategoryDisabled(ArtifactCategory category);              // for now, or in a game without its wonder
bool HasMetBonusExhibitRequirements(ArtifactCategory exhibitCategory);  // by the home player
bool IsArtifactAssignableToExhibitType(ArtifactCategory artifactCategory, ArtifactCategory exhibitCategory);

// Where an exhibited artifact stands: in a bonus exhibition that lists it, else in that of its own category.
ArtifactCategory GetExhibitCategoryForArtifact(const Artifact& artifact, const BonusArtifacts& bonusArtifacts);
Artifacts GetActiveArtifactsInCompatibleExhibits(const Artifacts& activeArtifacts, const BonusArtifacts& bonusArtifacts,
                                                 ArtifactCategory artifactCategory);
// numExhibits: slots that the museum's level has opened; level: the lowest one that opens any.
bool HasOpenExhibitsForArtifact(ArtifactCategory artifactCategory, MuseumWing wing, int32_t& numExhibits,
                                int32_t& level);
ArtifactCategory FindFirstOpenCompatibleExhibit(const Artifact& artifact);  // MAX_VALUE: none

}  // namespace MuseumUtils
}  // namespace game
