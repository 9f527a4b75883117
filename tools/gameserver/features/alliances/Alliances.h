#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Service.h"
#include "server/requests/ServerAllianceStatus.h"
#include "social/alliance/AllianceRank.h"

// Who is in which alliance, and with what rank. Other features build on these functions; only Alliances.cpp and
// AllianceRanks.cpp change a membership. docs/protocol/alliances.md.
namespace gameserver {

using game::AllianceRank;

struct Membership {
    int64_t alliance = -1;  // -1: in none
    AllianceRank rank = AllianceRank::ALLY;
    bool IsIn() const { return alliance != -1; }
};
Membership MembershipOf(Database& database, int64_t player);
std::vector<int64_t> MembersOf(Database& database, int64_t alliance);  // the highest first, then the oldest

// For a route "alliance/{}/...": refuses callers who aren't in that alliance, or have a lower rank.
std::optional<Reply> RefuseStranger(Call& call, AllianceRank least = AllianceRank::ALLY);

// Each is called after somebody has left the alliance, or was removed from it.
using LeaveHook = void (*)(Call& call, int64_t player, int64_t alliance);
using LeaveHooks = Registry<LeaveHook>;

// Adds a feature's fields to a member, wherever members are listed.
using MemberPart = void (*)(Call& call, int64_t player, JsonValue& member);
using MemberParts = Registry<MemberPart>;

// A request's last step, in its transaction; the caller has made all checks.
void EnterAlliance(Call& call, int64_t player, int64_t alliance, AllianceRank rank);
void ExitAlliance(Call& call, int64_t player);  // when the leader goes, the next in rank follows

// What a player may read of an alliance, without its members. Null for an unknown one.
JsonValue DescribeAlliance(Call& call, int64_t alliance);
JsonValue MakeAllianceMail(Call& call, int64_t alliance, std::string_view type);  // from the caller
int64_t CountMembers(Database& database, int64_t alliance);
int32_t LevelOfAlliance(Database& database, int64_t alliance);
// Experience comes from wars, and raises the level.
void AddAllianceXp(Call& call, int64_t alliance, int64_t xp);
int64_t ChangeGlory(Database& database, int64_t alliance, int64_t delta, int64_t least);  // returns the real change

// The rivals' alliances, for a server with few players. Those that players can join have one rival of each age: nobody
// attacks allies, and their members need others of their own age to attack.
void EnsureAlliances(Call& call);

}  // namespace gameserver
