#pragma once

#include "battle/tactics/SpellMgr.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

// State shared by SpellMgr's source files.
struct SpellMgrState {
    SmallerDictionary<TagEnum, float> m_cooldownTimers;  // the battle time of each tactic's last cast
    TagEnum m_activeSpell{};
    SpellMgr::MissileCasts m_missileCastInfo;
    int32_t m_effectsAwaited = 0;

    static SpellMgrState& Get();
};

}  // namespace game
