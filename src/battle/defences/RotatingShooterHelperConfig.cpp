/*
 * Reads a turret's settings from a configuration node and looks them up by building level. The
 * order of the display children sets their levels, and a level without a display falls back to the
 * building's own offset.
 */
#include "battle/defences/RotatingShooterHelperConfig.h"

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"

namespace game {

namespace {

engine::Vector3 ReadTurretOffset(const BXmlNode& node) {
    return Util::BXmlVector3(node, "sourceOffsetX", "sourceOffsetY", "sourceOffsetZ", 0, 0, 0);
}

}  // namespace

RotatingShooterHelperConfig::RotatingShooterHelperConfig(const BXmlNode& node)
    : sourceOffset(ReadTurretOffset(node)), requiresTech(Util::BXmlTagEnumNoEdit(node, "requiresTech")) {
    for (const BXmlNode& display : node.FindChildren("display"))
        displays.push_back({std::string(display.FindAttributeValue("path")),
                            std::string(display.FindAttributeValue("animation")), ReadTurretOffset(display)});
}

// Levels count from 1 and the list from 0, so level 1 is displays[0]. The range check also covers
// zero and negative levels.
const RotatingShooterDisplayConfig* RotatingShooterHelperConfig::FindDisplay(int level) const {
    return level >= 1 && level <= std::ssize(displays) ? &displays[static_cast<size_t>(level - 1)] : nullptr;
}

engine::Vector3 RotatingShooterHelperConfig::GetSourceOffset(int level) const {
    const RotatingShooterDisplayConfig* display = FindDisplay(level);
    // A display that gives no offset of its own has zeros here, not the building's offset.
    return display ? display->sourceOffset : sourceOffset;
}

}  // namespace game
