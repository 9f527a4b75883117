#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "Service.h"
#include "social/laws/AllianceLawConfig.h"

// The laws that alliances research together, by the same definitions as the client's; docs/protocol/laws.md.
namespace gameserver {

const game::AllianceLawDataConfig& LawRules();
int32_t LawLevelOf(Database& database, int64_t alliance, game::AllianceLaw law);  // 0: nothing is reached
int32_t BonusOfLaws(Database& database, int64_t alliance, game::TagEnum stat);    // what they add to it

JsonValue ListLaws(Database& database, int64_t alliance);  // those that are open, as clients read them

// For a login: what each member of the player's alliance contributed to its laws yesterday, the best first.
void AddLawReport(Call& call, JsonValue& data);

// The payment for an attempt that the server refuses was saved with the attempt. The record that this returns tells the
// client to give it back; it is kept, and repeated with each sync, until the client has saved that it did.
JsonValue OweRefund(Call& call, const char* kind, std::string_view object, int64_t points, const JsonValue& spend);
Reply SettleRefund(Call& call, const std::string& id);

// A request ends with its job; the client doesn't say so. A save that ends the job may start the next one at once, so
// this runs after each save of an object.
void EndHelpWithoutJob(Call& call);

// Help that allies have given shortens the player's jobs before the city is read.
void ApplyHelpAtLogin(Call& call);

}  // namespace gameserver
