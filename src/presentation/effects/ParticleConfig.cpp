/*
 * Turns configuration nodes into particle effects and finds them again by name and size.
 * GetManyByXml builds the dictionary, Get looks a name up in the game's configuration, and
 * GetVariation then chooses the file for a size.
 */
#include "presentation/effects/ParticleConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"

namespace game {

std::shared_ptr<const ParticleConfig> ParticleConfig::GetByXml(const BXmlNode& node) {
    auto config = std::make_shared<ParticleConfig>();
    config->particleName = Util::BXmlTagEnumNoEdit(node, "name");
    // A particle without sizes gets 0 and 0, a range that no size fits. It can then be chosen only
    // as the first of the list.
    for (const BXmlNode& particle : node.FindChildren("particle"))
        config->variations.push_back({std::string(particle.FindAttributeValue("path")),
                                      Util::BXmlInt(particle, "sizeMin", 0), Util::BXmlInt(particle, "sizeMax", 0)});
    return config;
}

SmallerDictionary<TagEnum, std::shared_ptr<const ParticleConfig>> ParticleConfig::GetManyByXml(
    const BXmlNodeIterator& nodes) {
    SmallerDictionary<TagEnum, std::shared_ptr<const ParticleConfig>> effects;
    for (const BXmlNode& node : nodes) {
        auto effect = GetByXml(node);
        effects.Set(effect->particleName, effect);
    }
    return effects;
}

// The list of reported names lasts as long as the program, so an effect that is asked for again
// and again fills no log. Callers must expect null.
std::shared_ptr<const ParticleConfig> ParticleConfig::Get(TagEnum effectName) {
    if (const auto* found = Main::gameConfig().particles.Find(effectName)) return *found;
    static std::vector<TagEnum> s_reported;
    if (std::ranges::count(s_reported, effectName) == 0) {
        s_reported.push_back(effectName);
        DBG::Log("The configuration has no particle effect \"{0}\".", DBG::ERROR, DBG::Main, ToText(effectName));
    }
    return nullptr;
}

// With ranges of 1 to 3 and 3 to 5, size 3 gives the second and size 7 falls back to the first.
// The pointer leads into `variations`, so the caller must hold the configuration while using it.
const ParticleVariationConfig* ParticleConfig::GetVariation(int32_t size) const {
    if (variations.empty()) return nullptr;
    const auto found = std::ranges::find_if(
        variations, [size](const auto& variation) { return variation.sizeMin <= size && size < variation.sizeMax; });
    return found == variations.end() ? &variations.front() : &*found;
}

}  // namespace game
