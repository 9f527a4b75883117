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

// For an attempt that the server refuses, although its payment is already saved. Returns a record that tells the client
// to give the payment back. It is repeated with each sync until the client has saved the refund.
JsonValue OweRefund(Call& call, std::string_view kind, std::string_view object, int64_t points, const JsonValue& spend);
bool IsPayment(const JsonValue& spend);
Reply SettleRefund(Call& call, const std::string& id);

// Ends the requests whose jobs are over, which the client doesn't report. A save that ends a job may start the next one
// at once, so this runs after each save of an object.
void EndHelpWithoutJob(Call& call);

// The player's own speed-ups have shortened a job, so allies can help with it for less time.
void EndHelpSooner(Call& call, const std::string& targetType, const std::string& targetId, int64_t seconds);

// Help that allies have given shortens the player's jobs before the city is read.
void ApplyHelpAtLogin(Call& call);

}  // namespace gameserver
