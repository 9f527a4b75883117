#pragma once

#include <cstdint>

#include "core/io/JsonValue.h"
#include "engine/Pending.h"

namespace game {

struct AllianceLawModel {
    int32_t Progress = 0;  // points contributed
};

// How far an alliance's laws have come.
struct AllianceResearchModel {
    PENDING("alliance laws: how far each has come");
    const AllianceLawModel* GetLawModel(int /*lawId*/) const { return nullptr; }
    void LoadNonPersistentLawBonuses() {}
    void Load(const JsonValue& /*lawData*/, bool /*isFirstSync*/) {}
    void Clear() {}
    JsonValue GetLawDataForReplay() const { return {}; }
    void LoadLawsForReplay(const JsonValue& /*laws*/) {}
};

}  // namespace game
