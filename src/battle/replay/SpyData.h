#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "core/collections/SmallerDictionary.h"

namespace game {

class JsonValue;

// A spy's report on an enemy in a war between alliances. Parts that are missing or damaged stay empty.
class SpyData {
  public:
    using PackedArtifact = std::vector<int32_t>;  // see "An artifact in integers" in docs/server-protocol.md
    static constexpr int32_t LEGENDARY_CATEGORY = 4;

    std::set<std::string> researchedTechs;
    SmallerDictionary<int32_t, int32_t> masterySkillData;  // the level of each skill
    std::vector<PackedArtifact> activeArtifacts;           // of the war wing
    std::vector<PackedArtifact> activeLegendaries;
    SmallerDictionary<int32_t, std::vector<int32_t>> bonusArtifacts;  // by category
    int32_t libraryLevel = 0, universityLevel = 0, museumLevel = 0;
    int32_t spyLevel = 0;  // 2 uncovers the university, 3 the museum

    void LoadData(const JsonValue& report, const JsonValue& buildingLevels, int32_t level);

  private:
    void LoadLibraryData(const JsonValue& library);
    void LoadUniversityData(const JsonValue& university);
    void LoadMuseumData(const JsonValue& museum);
};

}  // namespace game
