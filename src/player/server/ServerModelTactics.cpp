/*
 * Keeps a tally of troop tactics by inventory key: how many are owned, how many are active in the
 * tray and how many are deployed. Totals arrive through ProcessTroopTacticLevelCount, active
 * counts through the server's tray list, and the two request methods then move the counts by type.
 * All of them share m_troopTacticLevels, where one type can have several entries because the level
 * is part of the key.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopSpellContainerHelper.h"
#include "battle/training/TroopBucket.h"
#include "config/tags/Tag.h"
#include "player/PlayerModel.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerItems.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilItemKeys.h"

// Tactics that the stronghold holds.
namespace game {

namespace {
// ParseInventoryKey returns the level and hands back the name through its second argument.
// KindOfTactic uses the same call for the name.
int32_t LevelOfTactic(const std::string& inventoryKey) {
    std::string name;
    return Util::ParseInventoryKey(inventoryKey, name);
}

// Null if the key is new. The pointer leads into the vector, so adding or erasing an entry can
// invalidate it.
ServerModel::TroopTacticLevelCount* FindTactic(std::vector<ServerModel::TroopTacticLevelCount>& tactics,
                                               const std::string& inventoryKey) {
    const auto found = std::ranges::find(tactics, inventoryKey, &ServerModel::TroopTacticLevelCount::inventoryKey);
    return found == tactics.end() ? nullptr : &*found;
}

TagEnum KindOfTactic(const std::string& inventoryKey) {
    std::string name;
    Util::ParseInventoryKey(inventoryKey, name);
    return Tag::GetTagFromString(name);
}
}  // namespace

// Returns the sum for the whole type, not for this key alone: with 3 of one level and 2 set here
// for another, the result is 5.
int32_t ServerModel::ProcessTroopTacticLevelCount(const std::string& inventoryKey, TagEnum type, int32_t total) {
    if (TroopTacticLevelCount* known = FindTactic(m_troopTacticLevels, inventoryKey))
        known->totalCount = total;
    else
        m_troopTacticLevels.push_back({.inventoryKey = inventoryKey, .spellType = type, .totalCount = total});
    return GetTroopSpellsTotalCount(type);
}

int32_t ServerModel::GetTroopSpellsTotalCount(TagEnum type) const {
    int32_t total = 0;
    for (const TroopTacticLevelCount& tactic : m_troopTacticLevels)
        if (tactic.spellType == type) total += tactic.totalCount;
    return total;
}

void ServerModel::UpdateTroopTacticLevels() {
    ServerHVMREST::GetActiveTroopSpellsInStronghold(pm.id(), [](bool success) {
        if (!success || !Main::pm()) return;
        auto& tactics = Main::pm()->sm.m_troopTacticLevels;
        // A total below 1 falls back to the active count: total 0 with 2 active becomes 2 and
        // stays, total 0 with none active is dropped.
        std::erase_if(tactics, [](TroopTacticLevelCount& tactic) {
            if (tactic.totalCount < 1) tactic.totalCount = tactic.activeCount;
            return tactic.totalCount < 1;
        });
    });
}

void ServerModel::LoadStrongholdTroopSpells(const JsonValue& data) {
    const auto stronghold = TagQuery::First(TagEnum::stronghold);
    if (TroopSpellContainerHelper::requestInFlight) return;  // this answer is older than that change
    // Tactics that the answer omits must end with none active, so the old counts go before the
    // records are applied.
    for (TroopTacticLevelCount& tactic : m_troopTacticLevels) tactic.activeCount = 0;
    TagCounts activeByKind;
    for (const JsonValue& record : data["inTrayTroopTactics"].Items()) {
        const std::string* name = record["tacticName"].AsText();
        const std::string key = name ? *name : std::string();
        const int32_t count = std::clamp(record["tacticCount"].ToInt(), 0, TroopData::MAX_COUNT);
        TroopTacticLevelCount* tactic = FindTactic(m_troopTacticLevels, key);
        if (!tactic)
            tactic = &m_troopTacticLevels.emplace_back(
                TroopTacticLevelCount{.inventoryKey = key, .spellType = KindOfTactic(key), .totalCount = count});
        tactic->activeCount = count;
        activeByKind.GetOrAdd(tactic->spellType) += count;
    }
    // The entries are already up to date here; without a stronghold entity only its own counts are
    // skipped.
    if (!stronghold) return;
    stronghold->ClearActiveTroopSpellCounts();
    for (const auto& [kind, count] : activeByKind) stronghold->CheckActiveTroopSpellCount(kind, count);
    stronghold->CheckTroopSpellDesyncs();
}

void ServerModel::ResetTroopTacticsDeployCount() {
    for (TroopTacticLevelCount& tactic : m_troopTacticLevels) tactic.deployedCount = 0;
}

int32_t ServerModel::ProcessTroopTacticsRequest(TagEnum type, bool addToTray) {
    int32_t level = 1;
    for (TroopTacticLevelCount& tactic : m_troopTacticLevels) {
        if (tactic.spellType != type || tactic.totalCount < 1) continue;
        level = LevelOfTactic(tactic.inventoryKey);
        // Changes the first entry that can change. With totals 2 and 3 and active counts 2 and 1,
        // adding skips the full first entry and raises the second to 2. If none can change, the
        // level of the last matching entry is returned, or 1 without a match.
        if (addToTray ? tactic.activeCount < tactic.totalCount : tactic.activeCount > 0) {
            tactic.activeCount += addToTray ? 1 : -1;
            break;
        }
    }
    return level;
}

int32_t ServerModel::ProcessTroopTacticsDeployRequest(TagEnum type, bool& previouslyDeployed,
                                                      int32_t uniqueDeployLimit) {
    previouslyDeployed = true;
    int32_t level = 1;
    for (TroopTacticLevelCount& tactic : m_troopTacticLevels) {
        if (tactic.spellType != type || tactic.totalCount < 1) continue;
        level = LevelOfTactic(tactic.inventoryKey);
        if (uniqueDeployLimit >= 1 && tactic.deployedCount >= uniqueDeployLimit) continue;
        ++tactic.deployedCount;
        if (uniqueDeployLimit >= 1) previouslyDeployed = false;
    }
    return level;
}

}  // namespace game
