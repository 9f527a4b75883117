#pragma once

#include "battle/tactics/SpellMgr.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

// What SpellMgr's sources share.
struct SpellMgrState {
    SmallerDictionary<TagEnum, float> m_cooldownTimers;  // the battle time of each tactic's last cast
    TagEnum m_activeSpell{};
    SpellMgr::MissileCasts m_missileCastInfo;

    static SpellMgrState& Get();
};

}  // namespace game
