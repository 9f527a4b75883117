/*
 * Copies an artifact's identity, quality and modifiers into a flat record for analytics.
 */
#pragma once

#include <algorithm>

#include "progression/museum/Artifact.h"
#include "services/analytics/events/MuseumEvents.h"

namespace game {

// An artifact as the analytics events describe it.
inline ArtifactRecord RecordOf(const Artifact& artifact) {
    ArtifactRecord record{.locId = artifact.locId,
                          .id = artifact.id,
                          .creationTime = artifact.createTimeSeconds,
                          .quality = static_cast<int32_t>(artifact.quality),
                          .rerollIndex = artifact.rerolledModNum};
    // The record has a set number of places: modifiers beyond it are left out, and places without
    // a modifier keep their initial value.
    for (size_t i = 0; i < std::min(artifact.modifiers.size(), record.modifiers.size()); ++i)
        record.modifiers[i] = {artifact.modifiers[i].modifierId, artifact.modifiers[i].level};
    return record;
}

}  // namespace game
