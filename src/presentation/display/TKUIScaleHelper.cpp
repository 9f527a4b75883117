/*
 * Reads the picture scales of an entity kind from its configuration node and looks them up again.
 * The static getters go from a kind to its configuration and fall back to a constant, while a
 * helper reads the configuration of its own entity. Both ways end at the same
 * TKUIScaleHelperConfig.
 */
#include "presentation/display/TKUIScaleHelper.h"

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

namespace {

// The pointer to a member chooses the field, so that six getters share one lookup. The fallback
// covers two cases: the kind has no configuration at all, or its configuration has no scales.
float ScaleOfKind(TagEnum kind, float TKUIScaleHelperConfig::*scale, float otherwise) {
    const EntityConfig* config = EntityConfig::Get(kind);
    const TKUIScaleHelperConfig* scales = config ? config->tkUIScaleHelperConfig.Get() : nullptr;
    return scales ? scales->*scale : otherwise;
}

}  // namespace

// The defaults here are the constants that the getters fall back to. A node without "info" and a
// kind without a node therefore both give 1.5.
TKUIScaleHelperConfig::TKUIScaleHelperConfig(const BXmlNode& node)
    : advisorScale(Util::BXmlFloat(node, "advisor", ADVISOR_SCALE)),
      infoScale(Util::BXmlFloat(node, "info", INFO_SCALE)),
      inventoryScale(Util::BXmlFloat(node, "inventory", INVENTORY_SCALE)),
      recommendScale(Util::BXmlFloat(node, "recommend", RECOMMENDATION_SCALE)),
      showMeScale(Util::BXmlFloat(node, "showme", SHOW_ME_SCALE)),
      mapEditScale(Util::BXmlFloat(node, "mapEdit", MAP_EDITOR_SCALE)),
      useOffsets(Util::BXmlBool(node, "useOffsets", false)) {
    // Positions in the node are ignored unless useOffsets is set. It can be tested here because
    // the members are initialized before the body runs.
    if (useOffsets) offsets = {Util::BXmlFloat(node, "positionX", 0), Util::BXmlFloat(node, "positionY", 0)};
}

float TKUIScaleHelperConfig::GetAdvisorScale(TagEnum kind) {
    return ScaleOfKind(kind, &TKUIScaleHelperConfig::advisorScale, ADVISOR_SCALE);
}
float TKUIScaleHelperConfig::GetInfoScale(TagEnum kind) {
    return ScaleOfKind(kind, &TKUIScaleHelperConfig::infoScale, INFO_SCALE);
}
float TKUIScaleHelperConfig::GetInventoryScale(TagEnum kind) {
    return ScaleOfKind(kind, &TKUIScaleHelperConfig::inventoryScale, INVENTORY_SCALE);
}
float TKUIScaleHelperConfig::GetRecommendationScale(TagEnum kind) {
    return ScaleOfKind(kind, &TKUIScaleHelperConfig::recommendScale, RECOMMENDATION_SCALE);
}
float TKUIScaleHelperConfig::GetShowMeScale(TagEnum kind) {
    return ScaleOfKind(kind, &TKUIScaleHelperConfig::showMeScale, SHOW_ME_SCALE);
}
float TKUIScaleHelperConfig::GetMapEditorScale(TagEnum kind) {
    return ScaleOfKind(kind, &TKUIScaleHelperConfig::mapEditScale, MAP_EDITOR_SCALE);
}

// Nothing is checked and there is no fallback, unlike in ScaleOfKind: the entity's configuration
// must have these scales.
const TKUIScaleHelperConfig& TKUIScaleHelper::Config() const {
    return *ec.c->tkUIScaleHelperConfig;
}

REGISTER_HELPER(TKUIScaleHelper, TKUIScaleHelperConfig);

}  // namespace game
