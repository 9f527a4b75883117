#pragma once

#include <cstdint>
#include <vector>

#include "Service.h"
#include "social/laws/AllianceLawConfig.h"

// The laws that alliances research together, by the same definitions as the client's; docs/protocol/laws.md.
namespace gameserver {

const game::AllianceLawDataConfig& LawRules();
int32_t LawLevelOf(Database& database, int64_t alliance, game::AllianceLaw law);  // 0: nothing is reached

struct LawContributor {
    int64_t player, points;
};
// Who has contributed to an alliance's laws on a day (counted since 1970), the best first.
std::vector<LawContributor> LawContributorsOf(Database& database, int64_t alliance, int64_t day);

// The payment for an attempt that the server refuses was saved with the attempt. The record that this returns tells the
// client to give it back; it is kept, and repeated with each sync, until the client has saved that it did.
JsonValue OweRefund(Call& call, const char* kind, std::string_view object, int64_t points, const JsonValue& spend);
Reply SettleRefund(Call& call, const std::string& id);

// Help that allies have given shortens the player's jobs before the city is read.
void ApplyHelpAtLogin(Call& call);

}  // namespace gameserver
