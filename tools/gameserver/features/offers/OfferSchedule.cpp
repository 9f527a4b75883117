/*
 * Works out which offers run at a given time and keeps what each player has done with them.
 * Offer::List filters the rules by age and lets FindRun compute the current run, whose hash then
 * is the key of an OfferState. As each repetition has a new hash, purchases and points start from
 * nothing with each run.
 */
#include "features/offers/OfferSchedule.h"

#include <fmt/format.h>

#include <algorithm>

#include "features/Stock.h"

namespace gameserver {
namespace {

constexpr int64_t HOUR = 3600 * 1000, FAR_FUTURE = 4102444800000;  // 2100

// One row for each player and run, written on the first change. "changed" tells a sync whether the
// client must get the offer again.
const Schema OFFERS_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS offers (
    player INTEGER NOT NULL REFERENCES players, hash TEXT NOT NULL, data TEXT NOT NULL, changed INTEGER NOT NULL,
    PRIMARY KEY (player, hash)) WITHOUT ROWID;
)"};

// Without "everyHours" it is always there.
std::optional<Offer> FindRun(const JsonValue& rules, int64_t now) {
    const std::string id = rules["id"].ToText();
    const int64_t period = rules["everyHours"].ToLong() * HOUR;
    if (period < 1) return Offer{&rules, id, id, 0, FAR_FUTURE};
    // With "everyHours" 168, "fromHours" 24 and "forHours" 48, hour 900 gives number (900 - 24) /
    // 168 = 5, start 864 and end 912, so the hash ends in "_5". At hour 912 nothing runs until run
    // 6 starts at hour 1032.
    const int64_t first = rules["fromHours"].ToLong() * HOUR, number = (now - first) / period;
    const int64_t start = number * period + first, end = start + rules["forHours"].ToLong() * HOUR;
    if (now >= end) return std::nullopt;
    return Offer{&rules, id, fmt::format("{}_{}", id, number), start, end};
}

}  // namespace

JsonValue Translate(Database& database, int64_t player, const JsonValue& rules) {
    const std::string language = ReadRecord(database, player, "language", "").ToText(),
                      suffix = "-" + language.substr(0, 2);
    JsonValue translated = JsonValue::MakeMap();
    for (const auto& [name, value] : rules.Entries()) {
        // Drops names such as "title-de", whose third character from the end is a hyphen. The
        // plain name stays and takes the translated value if there is one.
        const bool isTranslation = name.size() > 3 && name[name.size() - 3] == '-';
        if (!isTranslation) translated.Set(name, rules.Has(name + suffix) ? rules[name + suffix] : value);
    }
    return translated;
}

std::string Offer::PackageHash(int32_t index) const {
    return fmt::format("{}:{}", hash, index);
}

std::vector<Offer> Offer::List(std::string_view kind, int64_t now, int64_t age) {
    std::vector<Offer> offers;
    for (const JsonValue& rules : Rules()["offers"][kind].Items())
        if (age >= rules["firstAge"].ToLong(1) && age <= rules["lastAge"].ToLong(INT32_MAX))
            if (auto offer = FindRun(rules, now)) offers.push_back(std::move(*offer));
    return offers;
}

OfferState::OfferState(Call& call, int64_t player, const std::string& hash)
    : m_call(call), m_player(player), m_hash(hash), m_data(JsonValue::MakeMap()) {
    // Without a row the state is empty: step 0, nothing bought, changed at 0.
    auto rows = call.database.Query("SELECT data, changed FROM offers WHERE player = ? AND hash = ?", player, hash);
    if (!rows.Next()) return;
    m_data = FromJson(rows.Text(0));
    m_changed = rows.Number(1);
}

bool OfferState::IsBoughtOut(const Offer& offer) const {
    // A missing or zero limit means that the package can be bought without end, so its step
    // doesn't pass.
    const int64_t limit = offer.Package(Step())["purchaseLimit"].ToLong();
    return limit > 0 && Bought(Step()) >= limit;
}

void OfferState::CountPurchase(const Offer& offer, int32_t package) {
    JsonValue bought = m_data["bought"].IsMap() ? m_data["bought"] : JsonValue::MakeMap();
    bought.Set(std::to_string(package), Bought(package) + 1);
    Set("bought", bought);
    // Must follow the Set above, as IsBoughtOut reads the new count. With a limit of 2, the second
    // purchase of package 0 leads to step 1. After the last package the step stays, so the offer
    // remains bought out.
    if (package == Step() && IsBoughtOut(offer) && package + 1 < offer.CountPackages()) Set("step", package + 1);
}

// Writes the whole state at once. Another OfferState made earlier for the same run doesn't see the
// change and would overwrite it with its own copy.
void OfferState::Set(const char* name, const JsonValue& value) {
    m_data.Set(name, value);
    m_changed = m_call.now;
    m_call.database.Run("INSERT OR REPLACE INTO offers VALUES (?, ?, ?, ?)", m_player, m_hash, ToJson(m_data),
                        m_changed);
}

}  // namespace gameserver
