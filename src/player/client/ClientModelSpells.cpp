/*
 * Keeps count of the tactics a player holds and the level of each. AddToSpellInventory and
 * RemoveSpell change the inventory itself, while MarkSpellUsed notes a use in a separate count,
 * which GetSpellCount takes off during a friendly battle. OnSpellCast records a cast in the battle
 * history and has the player saved. Levels are kept apart from the inventory, and a tactic without
 * an entry is at level 1.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopMgr.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "battle/tactics/SpellConfig.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "liveops/quests/QuestMgr.h"
#include "player/client/ClientModel.h"
#include "server/ServerHVMREST.h"

// The tactics that the player holds, and how far each is researched.
namespace game {

int32_t ClientModel::GetSpellCount(TagEnum tactic) const {
    const int32_t* held = m_spellInventory.Find(tactic);
    if (!held) return 0;
    const int32_t* used = Main::IsInFriendlyBattle() ? m_spellsUsed.Find(tactic) : nullptr;
    // With 3 held and 1 marked as used this gives 2 in a friendly battle, and 3 elsewhere.
    return *held - (used ? *used : 0);
}

bool ClientModel::HasSpells() const {
    for (const auto& [tactic, count] : m_spellInventory)
        if (GetSpellCount(tactic) >= 1) return true;
    return false;
}

// Sums housing, not pieces: two tactics with a popValue of 3 and one with 1 make 7. Uses marked in
// a friendly battle don't lower it. Entries without a usable config are logged and take no room.
int32_t ClientModel::GetTotalSpellCount() const {
    int64_t housing = 0;
    for (const auto& [tactic, count] : m_spellInventory) {
        const SpellConfig* config = SpellConfig::Get(tactic);
        if (tactic == TagEnum::NULL_TAG)
            DBG::Log("NULL spell found in spell inventory", DBG::SEVERE, DBG::Player);
        else if (!config)
            DBG::Log("Bad spell found in spell inventory: {0}", DBG::SEVERE, DBG::Player, tactic);
        else if (!config->capExempt)
            housing += int64_t{count} * config->popValue;
    }
    return static_cast<int32_t>(std::clamp<int64_t>(housing, 0, INT32_MAX));
}

int64_t ClientModel::GetSpellCap() const {
    // Widened before adding, because each of the two totals may already be at the 32-bit limit.
    return int64_t{GetTotalStat(TagEnum::SPELLS)} + GetTotalStat(TagEnum::BONUS_SPELLS);
}

void ClientModel::AddToSpellInventory(TagEnum tactic) {
    ++m_spellInventory.GetOrAdd(tactic);
    const SpellConfig* config = SpellConfig::Get(tactic);
    // The quest stat grows by the tactic's housing, or by 1 if it has no config.
    QuestMgr::AddLifetimeStat(TagEnum::spells_purchased, config ? config->popValue : 1);
    TroopMgr::SetDirty();
    WinMgr::UpdateBattlePrepWin();
}

void ClientModel::RemoveSpell(TagEnum tactic) {
    const SpellConfig* config = SpellConfig::Get(tactic);
    // Returns ahead of the lookup, so that using one of these doesn't log a missing inventory
    // entry.
    if (config && (config->combatTactic || config->generalAbility)) return;
    int32_t* count = m_spellInventory.Find(tactic);
    if (!count) return DBG::Log("The spell used is not in the inventory.", DBG::ERROR, DBG::Player);
    // Only logged: the entry still goes on to be removed below.
    if (*count == 0) DBG::Log("Spell count is 0.", DBG::ERROR, DBG::Player);
    if (*count > 1)
        --*count;
    else
        m_spellInventory.Remove(tactic);
    TroopMgr::SetDirty();
}

void ClientModel::MarkSpellUsed(TagEnum tactic) {
    if (const SpellConfig* config = SpellConfig::Get(tactic); config && config->combatTactic) return;
    ++m_spellsUsed.GetOrAdd(tactic);
    TroopMgr::SetDirty();
}

void ClientModel::OnSpellCast(TagEnum tactic) {
    if (!Main::ShouldSaveInBattle()) return;
    // Has to come before the save, which would otherwise be requested without this cast in the
    // history.
    battleConsumptionHistory.UpdateSpellConsumption(tactic);
    Main::SavePlayerModel();
    // A tactic whose effect comes later has been saved as spent already. If its use waited for the next save, a crash
    // would leave it out of the lost ones.
    const SpellConfig* config = SpellConfig::Get(tactic);
    if (!config || config->effectDelay <= 0) return;
    Main::SavePlayerModelImmediate();
    ServerHVMREST::FlushAllBatches();
}

void ClientModel::ResetSpells() {
    ClearSpellInventory();
    ClearSpellLevels();
}

int32_t ClientModel::GetSpellLevel(TagEnum tactic) const {
    const int32_t* level = m_spellLevels.Find(tactic);
    return level ? *level : 1;
}

void ClientModel::UpgradeSpell(TagEnum tactic) {
    const SpellConfig* config = SpellConfig::Get(tactic);
    const int32_t level = GetSpellLevel(tactic);
    // At the highest level, or without a config, nothing changes.
    if (config && level < config->GetMaxLevel()) SetSpellLevel(tactic, level + 1);
}

}  // namespace game
