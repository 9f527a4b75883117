#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "progression/museum/ArtifactEnums.h"

namespace game {

class JsonValue;
struct Artifact;

// A spy's report on an enemy in a war between alliances. Parts that are missing or damaged stay empty.
class SpyData {
  public:
    using Artifacts = std::vector<std::shared_ptr<Artifact>>;

    std::set<std::string> researchedTechs;
    SmallerDictionary<int32_t, int32_t> masterySkillData;  // the level of each skill
    Artifacts activeArtifacts;                             // of the war wing
    Artifacts activeLegendaries;
    SmallerDictionary<ArtifactCategory, std::vector<int32_t>> bonusArtifacts;  // ids by exhibition
    int32_t libraryLevel = 0, universityLevel = 0, museumLevel = 0;
    int32_t spyLevel = 0;  // 2 uncovers the university, 3 the museum

    void LoadData(const JsonValue& report, const JsonValue& buildingLevels, int32_t level);

  private:
    void LoadLibraryData(const JsonValue& library);
    void LoadUniversityData(const JsonValue& university);
    void LoadMuseumData(const JsonValue& museum);
};

}  // namespace game
