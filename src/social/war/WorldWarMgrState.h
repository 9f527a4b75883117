#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/Task.h"
#include "social/alliance/AllianceRecord.h"
#include "social/laws/AllianceResearchModel.h"
#include "social/war/WorldWarMgr.h"

namespace game {

// One of the two alliances in a war, with the totals of its participants.
struct WorldWarSide {
    WorldWarMgr::Dots guys;
    std::optional<Alliance> alliance;
    std::optional<AllianceLawModels> laws;

    int32_t attackCount = 0, battlesWon = 0, battlesLost = 0;
    WorldWarMgr::Attacks bestAttacks;  // the best one on each base of the other side
    float averageDamage = 0;           // percent; the last two come with the war's results
    double totalAttackTime = 0;        // seconds

    void ResetTotals();
};

// Experience bonuses. A load updates them, and changes are announced to the player.
struct WorldWarExperience {
    bool hasFortyPercent = false, hasSixtyPercent = false;
    int32_t ofTerritories = 0;
};

// What WorldWarMgr keeps.
struct WorldWarMgrState {
    // A load that waits for its answer, with those who wait for it.
    struct Load {
        std::vector<WorldWarMgr::Action> callers;
        bool refreshesWindows = false;  // a caller without a completion refreshes the open windows instead
    };

    std::shared_ptr<Load> load;
    engine::TaskHandle heartbeat;
    bool m_inMaintenance = false;
    double cooldown = 0;  // time of the last load by the button or the open map
    bool m_searchInFlight = false, m_cancelInFlight = false, m_requestingAttackLock = false, m_awayAtWar = false;

    WorldWarState m_state = WorldWarState::NOT_IN_ALLIANCE;
    int32_t m_warID = 0, m_dataFrame = 0;
    bool m_inGracePeriod = false;
    double startTime = -1, warEndTime = -1;  // of the battle day, in the server's seconds
    WorldWarMap m_map = WorldWarMap::HUNDRED;
    int32_t winner = 0;
    std::vector<int32_t> warParticipants;

    WorldWarSide good, bad;
    WorldWarDot m_myDotData;
    int32_t myAttackCount = 0;
    int32_t lockedBase = -1;  // the owner of the base that the player is away to attack
    WorldWarMgr::Attacks warHistory;
    TagCounts myLoot, warLootBonusPercentage;

    int32_t gloryDeltaWin = 0, gloryDeltaLose = 0, gloryDeltaDraw = 0, earnedXP = 0;
    bool isLegacyGlory = false, bonusXPActive = false;
    WorldWarExperience experience, announcedExperience;

    void ResetTotals();  // the totals that each load recounts
    bool HasWar() const {
        return m_state == WorldWarState::PLANNING_DAY || m_state == WorldWarState::BATTLE_DAY ||
               m_state == WorldWarState::RESULTS;
    }
};

// The steps of a load.
namespace WorldWarLoads {
using LoadPtr = std::shared_ptr<WorldWarMgrState::Load>;
std::optional<WorldWarState> ReadState(std::string_view name);  // as the server names it
void AskForMembers(const LoadPtr& load);                        // of both alliances; the first answer ends the load
void End(const LoadPtr& load);                                  // tells everybody who waits
}  // namespace WorldWarLoads

}  // namespace game
