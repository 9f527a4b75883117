/*
 * Answers which exhibitions can take an artifact and whether one of them has a free slot. The two
 * searches at the end walk a wing through ForEachOpenExhibition, then compare the slots that the
 * museum's level opens with the artifacts already on show. Both give up when no entity is tagged
 * as the museum. Bonus exhibitions list their artifacts by id, so an artifact may stand somewhere
 * other than in its own category.
 */
#include "progression/museum/MuseumUtils.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/MuseumExhibitionsConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game::MuseumUtils {
namespace {

// The exhibitions of a wing that take the category, apart from a hermitage that the player lacks.
template <class Visit>  // visit(const MuseumExhibitionConfig&)
void ForEachOpenExhibition(ArtifactCategory category, MuseumWing wing, const Visit& visit) {
    // Without the config nothing is visited, and the callers keep their starting values: 0 slots,
    // or MAX_VALUE.
    const auto& config = Main::gameConfig().museumExhibitionsConfig;
    if (!config) return;
    // The museum's level plays no part here; the visitors compare it with the slots themselves.
    for (const auto& [exhibit, exhibition] : config->GetAllExhibitsForWing(wing))
        if (IsArtifactAssignableToExhibitType(category, exhibit) &&
            (!IsBonusExhibitCategory(exhibit) || HasMetBonusExhibitRequirements(exhibit)))
            visit(exhibition);
}

Artifacts ExhibitedIn(const PlayerModel& owner, MuseumWing wing) {
    return owner.sm.GetActiveArtifacts(wing, ArtifactCategory::ALL, ArtifactRegion::ALL);
}

}  // namespace

bool IsBonusExhibitCategory(ArtifactCategory category) {
    return category == ArtifactCategory::WONDER_HERMITAGE;
}

bool IsExhibitCategoryDisabled(ArtifactCategory category) {
    return IsBonusExhibitCategory(category) && GlobalVars::DisableHermitage;
}

// Just the hermitage has a requirement. Other categories are logged as an error and refused, so
// test IsBonusExhibitCategory first, as ForEachOpenExhibition does.
bool HasMetBonusExhibitRequirements(ArtifactCategory exhibitCategory) {
    if (IsBonusExhibitCategory(exhibitCategory))
        return Main::pm() && Main::pm()->GetTotalStat(TagEnum::WONDER_HERMITAGE_MUSEUM_EXHIBIT) > 0;
    DBG::Log("[MuseumData] Bonus exhibit requirement check not implemented for category {0}", DBG::ERROR, DBG::Main,
             ToName(exhibitCategory));
    return false;
}

bool IsArtifactAssignableToExhibitType(ArtifactCategory artifactCategory, ArtifactCategory exhibitCategory) {
    // The relation runs one way: a JEWELRY artifact fits an exhibition for ALL, but an artifact of
    // category ALL doesn't fit one for JEWELRY.
    return exhibitCategory == artifactCategory || exhibitCategory == ArtifactCategory::ALL ||
           exhibitCategory == ArtifactCategory::WONDER_HERMITAGE;
}

ArtifactCategory GetExhibitCategoryForArtifact(const Artifact& artifact, const BonusArtifacts& bonusArtifacts) {
    for (const auto& [category, ids] : bonusArtifacts)
        if (std::ranges::count(ids, artifact.id) > 0) return category;
    return artifact.category;
}

Artifacts GetActiveArtifactsInCompatibleExhibits(const Artifacts& activeArtifacts, const BonusArtifacts& bonusArtifacts,
                                                 ArtifactCategory artifactCategory) {
    Artifacts compatible;
    // Finds the artifacts that use up slots which the category could take. A piece of another
    // category counts too when the hermitage lists it, because it fills a slot there.
    std::ranges::copy_if(activeArtifacts, std::back_inserter(compatible), [&](const ArtifactPtr& artifact) {
        if (artifact->category == artifactCategory) return true;
        for (const auto& [exhibit, ids] : bonusArtifacts)
            if (IsArtifactAssignableToExhibitType(artifactCategory, exhibit) &&
                std::ranges::count(ids, artifact->id) > 0)
                return true;
        return false;
    });
    return compatible;
}

bool HasOpenExhibitsForArtifact(ArtifactCategory artifactCategory, MuseumWing wing, int32_t& numExhibits,
                                int32_t& level) {
    numExhibits = 0;
    level = 1;
    const auto museum = TagQuery::First(TagEnum::museum);
    if (!museum) return false;
    ForEachOpenExhibition(artifactCategory, wing, [&](const MuseumExhibitionConfig& exhibition) {
        for (const int32_t required : exhibition.museumReqs) {
            // Each requirement stands for one slot: at level 3, requirements of 1, 3 and 5 add 2.
            numExhibits += museum->GetLevel() >= required;
            if (level == 1 || required < level) level = required;
        }
    });
    // With no slot opened this is false, as no count is below 0.
    return std::ssize(GetActiveArtifactsInCompatibleExhibits(
               ExhibitedIn(*museum->pm, wing), museum->pm->sm.GetBonusArtifacts(), artifactCategory)) < numExhibits;
}

ArtifactCategory FindFirstOpenCompatibleExhibit(const Artifact& artifact) {
    const auto museum = TagQuery::First(TagEnum::museum);
    ArtifactCategory open = ArtifactCategory::MAX_VALUE;
    if (!museum) return open;
    const Artifacts exhibited = ExhibitedIn(*Main::pm(), artifact.Wing());
    ForEachOpenExhibition(artifact.category, artifact.Wing(), [&](const MuseumExhibitionConfig& exhibition) {
        // Counts by where the artifacts stand, so one that a bonus exhibition lists doesn't take a
        // slot in its own category.
        const auto taken = std::ranges::count_if(exhibited, [&](const ArtifactPtr& other) {
            return GetExhibitCategoryForArtifact(*other, Main::pm()->sm.GetBonusArtifacts()) == exhibition.category;
        });
        // The walk can't be stopped, so the MAX_VALUE test keeps the first exhibition with room
        // from being replaced by a later one.
        if (open == ArtifactCategory::MAX_VALUE && taken < exhibition.GetNumSlotsAvailable(museum->GetLevel()))
            open = exhibition.category;
    });
    return open;
}

}  // namespace game::MuseumUtils
