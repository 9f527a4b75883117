/*
 * Reads kinds of projectiles from XML nodes through one table of attributes, and looks them up by
 * name in the loaded game configuration.
 */
#include "battle/combat/ProjectileConfig.h"

#include "app/Main.h"
#include "config/bxml/AttributeTable.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"

namespace game {
namespace {

// Speed and delay decide when a hit lands, so changing them changes battles; the images, the
// height offset and the flags affect only the picture.
constexpr AttributeRow<ProjectileConfig> PROJECTILE_ATTRIBUTES[] = {
    {"name", &ProjectileConfig::name, AttributeForms::EXACT},
    {"imageId", &ProjectileConfig::imageId},
    {"smokeImageId", &ProjectileConfig::smokeImageId},
    {"speed", &ProjectileConfig::speed},
    {"heightOffset", &ProjectileConfig::heightOffset},
    {"archHeight", &ProjectileConfig::archHeight},
    {"delay", &ProjectileConfig::delay},
    {"pointsAtTarget", &ProjectileConfig::pointsAtTarget},
    {"heatSeeking", &ProjectileConfig::heatSeeking},
    {"arcPath", &ProjectileConfig::arcPath},
};

}  // namespace

ProjectileConfig ProjectileConfig::GetByXml(const BXmlNode& node) {
    // The defaults are in place before the node is read. Among them is a speed of 0, with which
    // Projectile treats a kind as unusable.
    ProjectileConfig config;
    ReadAttributes<ProjectileConfig>(node, config, PROJECTILE_ATTRIBUTES);
    return config;
}

std::vector<ProjectileConfig> ProjectileConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadConfigs<ProjectileConfig>(nodes);
}

const ProjectileConfig* ProjectileConfig::Get(TagEnum name) {
    return FindConfig(Main::gameConfig().projectiles, &ProjectileConfig::name, name);
}

}  // namespace game
