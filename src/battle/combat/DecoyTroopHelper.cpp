/*
 * Links a decoy to the marker that placed it, so that its death is reported there before the
 * display changes.
 */
#include "battle/combat/DecoyTroopHelper.h"

#include "battle/tactics/SpellMarkerHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

void DecoyTroopHelper::SetSpellMarker(const SpellMarkerHelper& marker) {
    m_spell_marker = &marker.Entity();
}

void DecoyTroopHelper::OnDeath() {
    // Without a marker, as after Reset, nothing is reported.
    if (m_spell_marker) m_spell_marker->Get<SpellMarkerHelper>()->ReportDecoyDeath(ec);
    ec.ChangeDisplayState(TagEnum::die);
}

REGISTER_HELPER(DecoyTroopHelper, DecoyTroopHelperConfig);

}  // namespace game
