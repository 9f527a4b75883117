#pragma once

#include <cstdint>
#include <vector>

#include "engine/Math.h"
#include "social/laws/AllianceLaw.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// A line that leads from a law to one that needs it, in straight pieces.
struct LawPathConfig {
    struct PathData {
        bool IsActive = true;  // it is drawn
        engine::Vector3 Position;
        engine::Quaternion Rotation;
        int32_t Scale = 0;  // its length

        static std::vector<PathData> GetManyByXml(const BXmlNodeIterator& nodes);
    };

    AllianceLaw DestinationLawId = AllianceLaw::NONE;
    std::vector<PathData> pieces;
    engine::Vector3 Position;
    engine::Quaternion Rotation;

    static std::vector<LawPathConfig> GetManyByXml(const BXmlNodeIterator& nodes);
};

// The place of a law in the tree of its branch; without a law, a place that is still to come.
struct LawSlotConfig {
    engine::Vector3 LocalPosition;
    AllianceLaw LawId = AllianceLaw::NONE;
    std::vector<LawPathConfig> Paths;

    static std::vector<LawSlotConfig> GetManyByXml(const BXmlNodeIterator& nodes);
};

// The positions of a branch's laws in its tree.
struct AllianceLawLayoutConfig {
    std::vector<LawSlotConfig> LawSlots;

    static std::vector<AllianceLawLayoutConfig> GetManyByXml(const BXmlNodeIterator& nodes);  // by branch
    static AllianceLawLayoutConfig GetByXml(const BXmlNode& node);
};

}  // namespace game
