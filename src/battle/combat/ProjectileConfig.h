#pragma once

#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// A kind of projectile.
struct ProjectileConfig {
    TagEnum name{};
    std::string imageId, smokeImageId;
    float speed = 0;
    float heightOffset = 0;  // an arched path starts this far above its source
    float archHeight = 0;    // the launch angle, in steps of 9 degrees
    float delay = 0;         // seconds until it leaves
    bool pointsAtTarget = false, heatSeeking = false, arcPath = true;

    static ProjectileConfig GetByXml(const BXmlNode& node);
    static std::vector<ProjectileConfig> GetManyByXml(const BXmlNodeIterator& nodes);
    static const ProjectileConfig* Get(TagEnum name);  // from the configuration in use, or null

    float FlightTime() const { return 70 / (speed * speed); }  // seconds, whatever the distance
};

}  // namespace game
