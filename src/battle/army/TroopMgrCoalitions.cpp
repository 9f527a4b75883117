/*
 * Works out which coalitions support the attacker in a world war, and which troops they send.
 * AttackerCoalitionLevels is the common source: the list of armies, the handing out of the
 * summoning tactic and the troop details are all derived from its result, which is built anew on
 * each call. HasOffensiveCoalitionTroopArmy goes by the attacker's stats instead.
 */
#include "app/Main.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilBattleBonuses.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "player/PlayerModel.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "social/war/WorldWarDotData.h"
#include "social/war/WorldWarMgr.h"
#include "world/rules/UtilItemKinds.h"

// In a world war the attacker's coalitions send an army, which one borrowed tactic summons.
namespace game {
namespace {

TagCounts AttackerCoalitionLevels() {
    PlayerModel* attacker = BattleMgr::GetAttackerModel();
    if (!attacker || !Main::ShouldApplyCoalitions()) return {};
    // A replay takes the levels from the attacker's model and not from the current war, whose
    // state may have moved on since the battle.
    if (Main::IsInReplay()) return attacker->GetOffensiveCoalitionTypeAndLevels();
    TagCounts offensive;
    if (const WorldWarDotData* dot = WorldWarMgr::GetDot(attacker->id()))
        for (const auto& [coalition, level] : dot->GetActiveCoalitionLevels())
            if (Util::IsOffensiveCoalition(coalition)) offensive.Add(coalition, level);
    return offensive;
}

}  // namespace

std::vector<TagEnum> TroopMgr::GetBattleActiveOffensiveCoalitionArmies() {
    std::vector<TagEnum> coalitions;
    for (const auto& [coalition, level] : AttackerCoalitionLevels()) coalitions.push_back(coalition);
    return coalitions;
}

void TroopMgr::GiveOutWorldWarOffensiveCoalitionArmySpells() {
    bool hasArmy = false;
    for (const auto& [coalition, level] : AttackerCoalitionLevels())
        hasArmy |= Util::GetCoalitionArmyDescription(coalition, level) != nullptr;
    if (!hasArmy) return;
    // The attacker can't be null here: without one the levels are empty, and hasArmy would have
    // stayed false.
    PlayerModel& attacker = *BattleMgr::GetAttackerModel();
    // Handing out again while the tactic is still there adds no second one.
    if (attacker.GetSpellCount(GlobalVars::COALITION_SUMMON_ARMY_SPELL) < 1)
        attacker.AddToSpellInventory(GlobalVars::COALITION_SUMMON_ARMY_SPELL);
}

void TroopMgr::CleanupWorldWarOffensiveCoalitionArmySpells(PlayerModel& pm) {
    pm.GetSpellInventory().Remove(GlobalVars::COALITION_SUMMON_ARMY_SPELL);
}

void TroopMgr::AppendOffensiveCoalitionTroopInfoInWarCombat(TagEnum coalitionKey, std::vector<TagEnum>& troops,
                                                            std::vector<int32_t>& amount, std::vector<int32_t>& levels,
                                                            std::vector<TagEnum>& nations) {
    // Must stay a named local, because the level pointer below points into it.
    const TagCounts coalitions = AttackerCoalitionLevels();
    const int32_t* level = coalitions.Find(coalitionKey);
    const CoalitionTroopConfig* sent = level ? Util::GetCoalitionArmyDescription(coalitionKey, *level) : nullptr;
    if (!sent) return;
    // The four lists run in parallel, so each gets exactly one element or, after the return above,
    // none. An army of 10 units at level 3 adds 10 to the amounts and 3 to the levels at the same
    // index.
    troops.push_back(sent->type);
    amount.push_back(sent->amount);
    levels.push_back(sent->level);
    nations.push_back(TagEnum::DEFAULT);
}

bool TroopMgr::HasOffensiveCoalitionTroopArmy() {
    const PlayerModel* attacker = BattleMgr::GetAttackerModel();
    return attacker && std::ranges::any_of(GlobalVars::coalitionsWithOffensiveTroopArmies,
                                           [attacker](TagEnum stat) { return attacker->GetTotalStat(stat) > 0; });
}

}  // namespace game
