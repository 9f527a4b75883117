/*
 * Turns a server record of the citizens held by a job into a CitizenLedgerInfo, and a job kind
 * into its name. Both directions use LEDGER_TARGETS, where a name's position is its enumeration
 * number, so the two lists must change together. FromServer reports unreadable fields in one log
 * entry and still answers with a record.
 */
#include "world/citizens/CitizenLedgerInfo.h"

#include <algorithm>
#include <iterator>
#include <string>

#include "core/io/JsonValue.h"
#include "core/log/DBG.h"

namespace game {

namespace {
// In the order of the enumeration. The server names a job's kind, or sends its number.
constexpr std::string_view LEDGER_TARGETS[] = {"build",  "hunt",   "debris", "mine", "camp", "wonder",
                                               "expand", "gather", "hut",    "uni",  "exped"};

int32_t ReadLedgerTarget(const JsonValue& value) {
    const std::string* name = value.AsText();
    const auto found = std::find(std::begin(LEDGER_TARGETS), std::end(LEDGER_TARGETS), name ? *name : "");
    // A name in the table gives its position, so "mine" becomes 3; otherwise the value is read as
    // a number.
    const int32_t number =
        found == std::end(LEDGER_TARGETS) ? value.ToInt(-1) : static_cast<int32_t>(found - std::begin(LEDGER_TARGETS));
    // Numbers from 11 up become -1. A negative one passes through, and FromServer treats it as
    // missing too.
    return number < std::ssize(LEDGER_TARGETS) ? number : -1;
}
}  // namespace

std::string_view ToText(CitizenLedgerInfo::TargetType type) {
    // The cast makes a negative number huge, so one comparison covers both ends.
    const auto number = static_cast<size_t>(type);
    return number < std::size(LEDGER_TARGETS) ? LEDGER_TARGETS[number] : std::string_view();
}

CitizenLedgerInfo CitizenLedgerInfo::FromServer(const JsonValue& record) {
    const int32_t type = ReadLedgerTarget(record["type"]);
    const auto target = record["target"].To<int32_t>(), citizens = record["citizens"].To<int32_t>();
    if (type < 0 || !target || !citizens) {
        const auto tell = [](const char* field, bool missing, const std::string& value) {
            return " " + (missing ? "Missing " + std::string(field) + " value!" : std::string(field) + "=" + value);
        };
        DBG::Log("[CITSEC] Missing data in ledger:" + tell("type", type < 0, record["type"].ToText()) +
                     tell("target", !target, record["target"].ToText()) +
                     tell("citizens", !citizens, record["citizens"].ToText()),
                 DBG::ERROR);
    }
    // An unreadable kind becomes 0, which is build, so the cast stays within the enumeration.
    return {static_cast<TargetType>(std::max(type, 0)), target.value_or(0), citizens.value_or(0)};
}

}  // namespace game
