#pragma once
#include <string>
#include <vector>

#include "art/Atlas.h"
#include "art/Emblems.h"
#include "art/Noise.h"
#include "build/Entry.h"

namespace databuilder {

// A place on a map of the war, in its units from the middle, with y upwards.
struct WarPoint {
    double x = 0, y = 0;
};

struct Territory {
    std::string name;
    size_t continent = 0;
    WarPoint at;
};

// Continents divided into territories of about one size. The same seed always gives the same map.
class WarMap {
  public:
    WarMap(const std::vector<Entry>& continents, size_t territories, uint32_t seed);

    const std::vector<Territory>& Territories() const { return m_territories; }
    // The template with a node for each territory.
    std::string Template(const std::string& name) const;
    // First the territories, light enough to be tinted; then the shallow water and the shadow below them, as `ground`.
    std::vector<PictureGroup> Pictures() const;

  private:
    struct Continent {
        std::string name;
        WarPoint middle, half;
    };
    struct Spot;

    double Inland(size_t continent, WarPoint point) const;
    double Inland(WarPoint point, size_t& continent) const;  // of the land there; below 0 at sea
    void Settle(size_t continent, size_t count);
    Spot Look(WarPoint point) const;
    void AddScenery(Drawing& drawing) const;
    Drawing Ground() const;

    std::vector<Continent> m_continents;
    std::vector<Territory> m_territories;
    Noise m_noise;
};

// The sea that surrounds all maps.
Drawing WarSea(const Emblems& emblems);

}  // namespace databuilder
