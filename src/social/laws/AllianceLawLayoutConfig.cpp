/*
 * Turns the layout nodes of the config into one tree layout for each branch. Reading goes from the
 * outside in: a branch holds law slots, a slot holds paths to other laws, and a path holds its
 * line pieces. Each level hands its child nodes to the next reader and keeps what comes back by
 * value. Missing coordinates and scales read as 0, and missing law ids as NONE.
 */
#include "social/laws/AllianceLawLayoutConfig.h"

#include "config/bxml/UtilBXml.h"

namespace game {
namespace {

engine::Vector3 ReadLawPosition(const BXmlNode& node) {
    return Util::BXmlVector3(node, "x", "y", "z", 0, 0, 0);
}
engine::Quaternion ReadLawRotation(const BXmlNode& node) {
    return Util::BXmlQuaternion(node, "rw", "rx", "ry", "rz", 0, 0, 0, 0);
}

}  // namespace

std::vector<LawPathConfig::PathData> LawPathConfig::PathData::GetManyByXml(const BXmlNodeIterator& nodes) {
    std::vector<PathData> pieces;
    // Each piece starts active; the XML has no say in that flag.
    for (const BXmlNode& node : nodes)
        pieces.push_back({true, ReadLawPosition(node), ReadLawRotation(node), Util::BXmlInt(node, "s", 0)});
    return pieces;
}

std::vector<LawPathConfig> LawPathConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    std::vector<LawPathConfig> paths;
    for (const BXmlNode& node : nodes)
        paths.push_back({Util::BXmlEnum(node, "toLawId", AllianceLaw::NONE),
                         PathData::GetManyByXml(node.FindChildren("line")), ReadLawPosition(node),
                         ReadLawRotation(node)});
    return paths;
}

std::vector<LawSlotConfig> LawSlotConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    std::vector<LawSlotConfig> slots;
    for (const BXmlNode& node : nodes)
        slots.push_back({Util::BXmlVector3(node, "posX", "posY", "posZ", 0, 0, 0),
                         Util::BXmlEnum(node, "id", AllianceLaw::NONE),
                         LawPathConfig::GetManyByXml(node.FindChildren("path"))});
    return slots;
}

AllianceLawLayoutConfig AllianceLawLayoutConfig::GetByXml(const BXmlNode& node) {
    return {LawSlotConfig::GetManyByXml(node.FindChildren("lawSlot"))};
}

std::vector<AllianceLawLayoutConfig> AllianceLawLayoutConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    // Sized up front so that a branch's value is its index; a branch without a node keeps an empty
    // layout.
    std::vector<AllianceLawLayoutConfig> layouts(ALLIANCE_BRANCH_COUNT);
    for (const BXmlNode& node : nodes) {
        const AllianceBranch branch = Util::BXmlEnum(node, "id", AllianceBranch::NONE);
        // Nodes with an unknown id are dropped, and a repeated id replaces the earlier layout.
        if (IsBranch(branch)) layouts[static_cast<size_t>(branch)] = GetByXml(node);
    }
    return layouts;
}

}  // namespace game
