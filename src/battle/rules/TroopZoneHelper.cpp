/*
 * Registers an area where troop drops are forbidden or allowed as soon as its entity joins the
 * simulation. The config gives the size, the weight and the kind of zone, and World does the work
 * on the grid.
 */
#include "battle/rules/TroopZoneHelper.h"

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "presentation/display/Display.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/WorldGrid.h"

namespace game {

// A missing attribute means 0 or false, so a node without isAddingNoTroopZone describes a zone
// that allows drops.
TroopZoneHelperConfig::TroopZoneHelperConfig(const BXmlNode& node)
    : size(Util::BXmlInt(node, "size", 0)),
      weight(Util::BXmlInt(node, "weight", 0)),
      isAddingNoTroopZone(Util::BXmlBool(node, "isAddingNoTroopZone", false)),
      isVisibleObject(Util::BXmlBool(node, "isVisibleObject", false)) {}

void TroopZoneHelper::OnAddedToSimulation() {
    const TroopZoneHelperConfig& config = *ec.c->troopZoneHelperConfig.Get();
    // The zone for the full map is moved to the origin first, because the next step works from the
    // entity's position.
    if (ec.entityId == TagEnum::full_map_no_troop_zone) ec.ForcePosition({});
    const auto size = static_cast<float>(config.size);
    World::ProcessTroopZonesWithNegativeWeights(ec, {size, size, size}, config.isAddingNoTroopZone, config.weight);
    // Hidden in single-player attacks alone, unless the config marks the object as visible. An
    // entity may have no display.
    if (Main::IsInSinglePlayerAttack() && !config.isVisibleObject && ec.display) ec.display->Hide();
}

REGISTER_HELPER(TroopZoneHelper, TroopZoneHelperConfig);

}  // namespace game
