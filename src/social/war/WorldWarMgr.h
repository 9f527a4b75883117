#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "social/laws/AllianceLawModel.h"
#include "social/war/WorldWarDotData.h"
#include "social/war/WorldWarState.h"

namespace game {

class JsonValue;
class PlayerModel;
struct Alliance;
struct MysteryBox;
struct WorldWarConfig;
struct WorldWarMgrState;
struct WorldWarSide;

// The war between two alliances, as the player's game sees it: its day, its participants and its totals. It asks the
// server now and then, and tells the war's windows what has changed (WinMgrWar.h).
//
// "Good" is the player's own side, "bad" the enemy's; a flag `good` chooses one. Participants stand by rank, the
// strongest defence first. Pointers to them are good until the war's data is loaded again.
struct WorldWarMgr {
    using Action = std::function<void()>;
    using Dots = std::vector<WorldWarDot>;
    using Attacks = std::vector<std::shared_ptr<AttackHistoryData>>;

    // --- life
    static void Init();
    static void Reset();                   // for another player or alliance
    static void ResetData();               // forgets the war's sides and results
    static void StartWorldWarHeartbeat();  // runs once, however often it is started
    static void CreateAlliance();
    static void LeaveAlliance();

    // --- loading. Every load calls its completion, also when the server has no war or doesn't answer.
    static void ServerLoadData(const Action& OnComplete = {});
    static void ButtonLoadData(const Action& OnComplete);  // at most once in 30 seconds
    static void AllianceCheck(const Action& OnComplete = {});
    static bool LoadWorldWarData(const JsonValue& reply);  // false: it has no war that can be read
    static void SetDirty();                                // the next load brings everything anew
    static int32_t GetDataFrame();
    static bool WorldWarDataReadyToBeUsed();  // else its state may change in a moment
    static bool InMaintenance();
    static bool IsDebugMode();  // its configuration makes the war a trial, without the server

    // --- the war
    static WorldWarState GetState();
    static int32_t GetWarID();
    static WorldWarMap GetMap();
    static WorldWarMap GetMap(int32_t participantCount);  // for the search of a war with that many participants
    static const WorldWarConfig& GetConfig();
    static bool InGracePeriod();  // after the battle day, for attacks that are still running
    static bool InTransition();   // the day is over, and the server hasn't said so yet
    static bool IsPlanDayOver();
    static bool IsWarDayOver();
    static double GetPlanDayStartTime();  // despite its name: seconds until the battle day
    static std::string GetPlanDayTimeRemainingText();
    static std::string GetWarDayTimeRemainingText();

    // --- the search for an opponent
    static void BeginSearchForOpponent(const std::vector<int32_t>& participants);
    static void CancelSearchForOpponent();
    static bool IsSearchInFlight();
    static bool IsCancelInFlight();
    static const std::vector<int32_t>& GetWarParticipants();

    // --- both alliances. Null until the server has answered.
    static const Alliance* GetGoodAlliance();
    static const Alliance* GetBadAlliance();
    static std::vector<const Alliance*> GetAlliances() { return {GetGoodAlliance(), GetBadAlliance()}; }
    static int32_t GetGoodNodeCount();  // bases
    static int32_t GetBadNodeCount();
    static const AllianceLawModels* GetGoodLawData();
    static const AllianceLawModels* GetBadLawData();
    static int32_t GetBadLawBonus(TagEnum effect);  // percent

    // --- participants. Null for somebody who takes no part.
    static const Dots& GetGoodGuys();
    static const Dots& GetBadGuys();
    static const Dots& GetGuys(bool good) { return good ? GetGoodGuys() : GetBadGuys(); }
    static Dots GetPlayers();  // the good ones first
    static std::vector<ClanMember> GetGoodAllianceMembers();
    static std::vector<ClanMember> GetBadAllianceMembers();
    static WorldWarDotData* GetDot(int32_t playerId);
    static WorldWarDotData* GetDot(const std::string& territoryName);
    static WorldWarDotData* GetGoodGuyDot(int32_t playerId);
    static WorldWarDotData* GetBadGuyDot(int32_t playerId);
    static WorldWarDotData* GetMyDotData();
    static bool IsObserver();  // the player doesn't take part
    static bool IsGoodGuy(int32_t playerId);
    static int32_t GetIndexOfGoodAllianceMember(int32_t playerId);  // -1: none of them
    static int32_t GetIndexOfBadAllianceMember(int32_t playerId);
    static int32_t GetRank(const WorldWarDotData& dot);  // from 1, in its own side; 0: in none
    // Wraps around. For a player who isn't on that side, it counts from the first member.
    static PlayerID GetNextGoodMember(int32_t playerId);
    static PlayerID GetNextBadMember(int32_t playerId);
    static PlayerID GetPreviousGoodMember(int32_t playerId);
    static PlayerID GetPreviousBadMember(int32_t playerId);
    static PlayerID GetNeighbouringMember(int32_t playerId, bool isForward);  // on the player's own side
    static bool DoesTargetMatchMyRank(const WorldWarDotData& target);         // players may spy on this target only
    static WorldWarDotData* GetMySpyTarget();

    // --- territories. The server's ids have the continent's number in place of its name.
    static std::string GetTerritoryID(const std::string& territoryName);
    static std::string GetTerritory(const std::string& territoryId);

    // --- attacking and scouting
    static bool CanAttack();  // the player has attacks left
    // Nobody attacks the same base twice, so a war against few enemies has fewer attacks.
    static int32_t GetAttacksOfEach();
    static int32_t GetAttacksLeft();  // the player's
    static void RequestAttack(const WorldWarDotData& target);
    static void StartAttack(const PlayerID& target);
    static void RemoveAttackBlessings();
    static void RestoreAttackBlessings();  // the attack didn't begin
    static void ScoutPlayer(const PlayerID& target);
    static void OnBattleStart();
    static bool IsAwayAtWar();
    static void GoHomeFromWar();
    static void ReportAttack(int32_t victoryStars, const PlayerModel& defender);  // that has just been fought
    static void Conquer(int32_t playerId);
    static void WorldWarRemoveCoalition(TagEnum coalition);

    // --- the score
    static int32_t GetAttackCount();  // that the player has made
    static int32_t GetAttacksUsed(bool good);
    static int32_t GetTotalAttacks();
    static int32_t GetAttacksWon(bool good);
    static int32_t GetAttacksLost(bool good);
    static int32_t GetAttacksRemaining(bool good);
    static int32_t GetGoodStars();
    static int32_t GetBadStars();
    static int32_t GetTotalStarsEarned();                        // by the player
    static int32_t GetGoodSideBattleResultCount(int32_t stars);  // enemy bases with exactly so many
    static int32_t GetBadSideBattleResultCount(int32_t stars);
    static float GetNewStarsPerAttack(bool good);
    static float GetAverageDestruction(bool good);  // percent
    static double GetTotalAttackTime(bool good);    // seconds
    static double GetAverageAttackTime(bool good);
    static const Attacks& GetWarHistory();
    static const Attacks& GetBestGoodAttacks();  // the best one on each enemy base
    static const Attacks& GetBestBadAttacks();
    // The battle against the strongest opponent. Empty and null when there is none worth naming.
    static void GetBestAttack(bool good, std::string& name, std::shared_ptr<AttackHistoryData>& record);
    static void GetBestDefense(bool good, std::string& name, std::shared_ptr<AttackHistoryData>& record);

    // --- the result
    static int32_t GetWinner();  // an alliance; TIE, or WALKOVER for the player's own
    static constexpr int32_t TIE = -1, WALKOVER = -2;
    static int32_t GetGloryDeltaWin();
    static int32_t GetGloryDeltaLose();
    static int32_t GetGloryDeltaDraw();
    static bool IsLegacyGlory();
    static int32_t GetEarnedXP();
    static bool HasFortyPercentXP();  // the bonus for 40 % of the stars
    static bool HasSixtyPercentXP();
    static int32_t GetTotalTerritoryEarnedXP();
    static int32_t GetTotalTerritoryPossibleXP();
    static int32_t GetTotalEarnedXP();
    static int32_t GetTotalPossibleXP();
    static bool IsBonusXPActive();

    // --- loot
    static const TagCounts& GetLoot();  // the player's loot, before the war's result is applied
    static int32_t GetBonusPercentage(TagEnum resource);
    static int32_t GetFullWarLootValue(TagEnum resource, int32_t amount, float coefficient);
    static int32_t GetFullWarLootValueNoTech(TagEnum resource, int32_t amount, float coefficient);
    static int32_t GetRubiesFullWarLootValue(int32_t amount, int32_t multiplier, int32_t divisor, bool includeBonus);
    static bool HasPlayersSideWon();  // that for which the player fought, whatever alliance they are in now
    static int32_t GetResultWarLoot(int32_t amount);
    static int32_t GetResultWarLootRubies(int32_t amount);
    static void DistributeLoot();
    // Asks the server for a chest (WorldWarChestLootConfig) of the player's age. The callback doesn't run for one that
    // the server doesn't know.
    static void DescribeWarChest(const std::string& chest, std::function<void(const MysteryBox& box)> OnComplete);

    // --- totals that are set while a participant's record is loaded
    static void SetAttackCount(int32_t count);
    static void SetLoot(TagEnum resource, int32_t amount);
    static void SetBonusPercentage(TagEnum resource, int32_t percent);
    static void AddWarHistory(const std::shared_ptr<AttackHistoryData>& attack);
    static WorldWarSide& Side(bool good);
    static WorldWarMgrState& State();
};

}  // namespace game
