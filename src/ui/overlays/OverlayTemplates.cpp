/*
 * Copies a named template once the group that holds them all is found, and otherwise returns null;
 * a static object ties RoadBuffIndicatorController to its name.
 */
#include "ui/overlays/OverlayTemplates.h"

#include "engine/ui/Templates.h"
#include "ui/overlays/RoadBuffIndicatorController.h"

namespace game {
namespace {

const engine::TemplateComponent<RoadBuffIndicatorController> s_roadBuffIndicator("RoadBuffIndicatorController");

}  // namespace

engine::SceneObject* MakeOverlay(std::string_view templateName) {
    if (!engine::Templates::Find("Overlays")) return nullptr;  // the file holds them all
    return engine::Templates::Instantiate(templateName);
}

}  // namespace game
