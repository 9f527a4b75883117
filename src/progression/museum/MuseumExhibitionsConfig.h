#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "core/collections/SmallerDictionary.h"
#include "progression/museum/ArtifactEnums.h"

namespace game {

struct BXmlNode;

// The slots for artifacts of one category in a wing.
struct MuseumExhibitionConfig {
    ArtifactCategory category{};
    std::vector<int32_t> museumReqs;  // for each slot the level of the museum that opens it
    MuseumWing museumWing{};

    static MuseumExhibitionConfig GetByXml(const BXmlNode& node);
    // The slots that open above the starting level and up to the museum's level.
    int32_t CountSlots(int32_t museumLevel, int32_t startingMuseumLevel = 0) const;
    // The same, but none in a hermitage whose wonder the player lacks.
    int32_t GetNumSlotsAvailable(int32_t museumLevel, int32_t startingMuseumLevel = 0) const;
};

// The museum's two wings. The server may switch the hermitage's exhibitions off and on while the game runs.
struct MuseumExhibitionsConfig {
    using Exhibits = SmallerDictionary<ArtifactCategory, MuseumExhibitionConfig>;

    std::vector<MuseumExhibitionConfig> disabledExhibitions;
    SmallerDictionary<MuseumWing, Exhibits> exhibitions;
    SmallerDictionary<MuseumWing, LocID> wingDisplayNames;
    SmallerDictionary<MuseumWing, std::vector<ArtifactCategory>> categories;  // as the museum orders them

    static MuseumExhibitionsConfig GetByXml(const BXmlNode& node);

    std::string GetDisplayNameForWing(MuseumWing wing) const;
    const Exhibits& GetAllExhibitsForWing(MuseumWing wing) const;
    int32_t GetNumExhibits(ArtifactCategory exhibitCategory, MuseumWing wing) const;
    int32_t GetNumExhibitsAvailable(ArtifactCategory exhibitCategory, MuseumWing wing, int32_t museumLevel,
                                    int32_t startingMuseumLevel = 0) const;
    int32_t GetNumCompatibleExhibits(ArtifactCategory artifactCategory, MuseumWing wing, int32_t museumLevel) const;
    int32_t GetMuseumReq(ArtifactCategory exhibitCategory, int32_t slot, MuseumWing wing) const;
    int32_t PlaceOf(ArtifactCategory category, MuseumWing wing) const;  // in the wing's order; -1: not there
    void ToggleExhibitionsWithCategory(ArtifactCategory category, bool enable);

  private:
    void Enable(const MuseumExhibitionConfig& exhibition);
    const MuseumExhibitionConfig* Find(ArtifactCategory exhibitCategory, MuseumWing wing) const;
};

}  // namespace game
