/*
 * Passes combat counts on to the player's events and quests, each function behind its own test of
 * the kind of battle.
 */
#include "battle/combat/CombatProgress.h"

#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"

namespace game::CombatProgress {

void Count(TagEnum eventStat, int amount) {
    if (amount > 0 && Main::IsAttackingRealPerson()) Main::pm()->UpdateEventProgress(eventStat, amount);
}

void CountTacticCast(int popValue) {
    if (!Main::ShouldSaveInBattle()) return;
    QuestMgr::AddLifetimeStat(TagEnum::spells_cast, popValue);
    Main::pm()->UpdateEventProgress(TagEnum::event_spells_cast, popValue);
    // A world war cast adds to both event counters, 3 to each for a popValue of 3.
    if (BattleMgr::IsWorldWar()) Main::pm()->UpdateEventProgress(TagEnum::event_spells_cast_ww, popValue);
}

}  // namespace game::CombatProgress
