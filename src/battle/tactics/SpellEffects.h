#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "battle/rules/UtilTroopDrop.h"
#include "engine/Math.h"

namespace game {

class EntityController;
class PlayerModel;
struct SpellConfig;
struct SpellEffectConfig;

// One cast of a tactic, during the step in which it takes effect.
struct SpellCast {
    const SpellConfig& spell;
    int32_t level;
    engine::Vector3 location;
    PlayerModel& casterModel;
    EntityController* caster = nullptr;
    EntityController* target = nullptr;
    Util::TroopDropResult decoyDropResult = Util::TroopDropResult::InvalidLocation;
    bool applyBonuses = false, forceTroopsOnly = false;

    std::vector<const SpellEffectConfig*> Effects() const;  // those that the caster's research allows
    bool HasEffect(std::string_view type) const;
};

// The kinds of effect: for each, whether an area holds anything that it could act on, and what it does.
namespace SpellEffects {

bool HasValidTargets(const SpellCast& cast);
bool ApplyEffects(const SpellCast& cast);  // true when at least one effect took hold

}  // namespace SpellEffects
}  // namespace game
