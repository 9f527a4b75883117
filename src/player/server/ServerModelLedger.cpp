/*
 * Records how many citizens a job holds and turns the coalitions in force into lists. A job is
 * known by its type and id together, and both starting and stopping look it up first, so a
 * repeated start leaves the ledger as it was and stopping an unknown job does nothing. The
 * coalition lists are built afresh on each call from the same pairs of coalition and level.
 */
#include <algorithm>
#include <functional>

#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "world/entity/HelperForwards.h"
#include "world/rules/UtilItemKinds.h"

// Citizens that jobs hold, and coalitions in force.
namespace game {

// The pointer aims into m_ledger, so use it before a task is added or removed.
const CitizenLedgerInfo* ServerModel::GetCitizenLedgerInfo(TargetType type, int32_t id) const {
    const auto found = std::find_if(m_ledger.begin(), m_ledger.end(),
                                    [&](const auto& task) { return task.type == type && task.id == id; });
    return found == m_ledger.end() ? nullptr : &*found;
}

int32_t ServerModel::GetCitizenUsed(TargetType type, int32_t id) const {
    const CitizenLedgerInfo* task = GetCitizenLedgerInfo(type, id);
    return task ? task->citizenUsed : 0;
}

void ServerModel::StartCitizenTask(TargetType type, int32_t id, int32_t citizens) {
    if (const CitizenLedgerInfo* task = GetCitizenLedgerInfo(type, id)) {
        DBG::Log(
            "[CITSEC] Attempted to start a new citizen task when it's already in the ledger! target={0} id={1} "
            "numCit={2} assigned={3}",
            DBG::ERROR, DBG::Main, type, id, citizens, task->citizenUsed);
        // A second entry would stay hidden behind the first in lookups, and would remain after one
        // stop.
        return;
    }
    m_ledger.push_back({type, id, citizens});
}

void ServerModel::StopCitizenTask(TargetType type, int32_t id) {
    // The lookup returns an address, and its distance from data() gives the index that erase
    // needs.
    if (const CitizenLedgerInfo* task = GetCitizenLedgerInfo(type, id))
        m_ledger.erase(m_ledger.begin() + (task - m_ledger.data()));
}

std::vector<TagEnum> ServerModel::GetActiveCoalitions() const {
    std::vector<TagEnum> coalitions;
    for (const auto& [coalition, level] : GetActiveCoalitionsAndLevels()) coalitions.push_back(coalition);
    return coalitions;
}

std::vector<TagEnum> ServerModel::GetOffensiveCoalitions() const {
    std::vector<TagEnum> coalitions = GetActiveCoalitions();
    // The predicate is negated because erase_if removes what matches, and the offensive ones must
    // stay.
    std::erase_if(coalitions, std::not_fn(Util::IsOffensiveCoalition));
    return coalitions;
}

std::vector<TagEnum> ServerModel::GetDefensiveCoalitions() const {
    std::vector<TagEnum> coalitions = GetActiveCoalitions();
    std::erase_if(coalitions, std::not_fn(Util::IsDefensiveCoalition));
    return coalitions;
}

std::vector<int32_t> ServerModel::GetCoalitionLevels() const {
    std::vector<int32_t> levels;
    for (const auto& [coalition, level] : GetActiveCoalitionsAndLevels()) levels.push_back(level);
    return levels;
}

void ServerModel::SyncEmbassy(const EntityController& embassy) const {
    TellEach<EmbassyHelper>(embassy, [this](auto& helper) { helper.SyncCoalitions(GetActiveCoalitionsAndLevels()); });
}

}  // namespace game
