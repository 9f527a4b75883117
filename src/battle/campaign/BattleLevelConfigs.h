#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

// Records that the configuration holds about battles. The game reads them, but doesn't use them.
namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// How many buildings of one kind a horde level has, and how strong they are.
struct RandomBuildingConfig {
    TagEnum buildingType{}, category{};
    int32_t size = 0;
    int32_t minLevel = 1, maxLevel = 1, minNumber = 1, maxNumber = 1, minKhanLevel = 1, maxKhanLevel = 1;

    static RandomBuildingConfig GetByXml(const BXmlNode& node);
};

struct MongolLevelConfig {
    bool hasKhan = false;
    std::string mapFile;
    int32_t level = 0, age = 0;
    std::string excludedVariants, ftue;
    std::vector<RandomBuildingConfig> levelBuildings;

    static MongolLevelConfig GetByXml(const BXmlNode& node);
};

// A change that can be applied to a horde level.
struct MongolVariantConfig {
    int32_t number = 0;
    TagEnum type{};
    int32_t buildingSize = 0, levelDelta = 0, amount = 0;
    TagEnum oldBuildingType{}, newBuildingType{};

    static MongolVariantConfig GetByXml(const BXmlNode& node);
    static std::vector<MongolVariantConfig> GetManyByXml(const BXmlNodeIterator& nodes);
};

struct RandomLevelBuilderConfig {
    std::vector<MongolLevelConfig> mongolLevels;
    std::vector<MongolVariantConfig> mongolLevelVariants;

    explicit RandomLevelBuilderConfig(const BXmlNode& root);
};

// The chest that players see is kept by the player model, not here.
struct VictoryStarBonusConfig {
    double resetTime = 0;  // game time
    int32_t starProgress = 0;

    bool IsOnCooldown() const;
    void AddStarProgress(int32_t stars) { starProgress += stars; }
};

}  // namespace game
