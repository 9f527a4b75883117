#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// An effect for things of sizeMin to below sizeMax.
struct ParticleVariationConfig {
    std::string fileName;
    int32_t sizeMin = 0, sizeMax = 0;
};

struct ParticleConfig {
    TagEnum particleName{};
    std::vector<ParticleVariationConfig> variations;

    // If several effects have the same name, the last one counts.
    static SmallerDictionary<TagEnum, std::shared_ptr<const ParticleConfig>> GetManyByXml(
        const BXmlNodeIterator& nodes);
    static std::shared_ptr<const ParticleConfig> GetByXml(const BXmlNode& node);
    static std::shared_ptr<const ParticleConfig> Get(TagEnum effectName);  // none, logged once, for an unknown effect
    // The first that fits, else the first of all; none without any.
    const ParticleVariationConfig* GetVariation(int32_t size) const;
};

}  // namespace game
