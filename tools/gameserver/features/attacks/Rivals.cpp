/*
 * Turns city files into stored opponents and picks which of them a player may attack. EnsureRivals
 * inserts each listed rival that the database lacks, and RestoreRival writes its city, status and
 * objects from its file. OfferRivals sorts them by nearness in age, may end one treaty, and
 * restores a chosen rival if it was attacked since it was last written. The status field
 * current_attacker_time carries that fact: 0 stands for a city as new, and RenewRivals raises it
 * to 1 to force a restoration.
 */
#include "features/attacks/Rivals.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <stdexcept>

#include "features/Saves.h"
#include "features/alliances/Alliances.h"
#include "features/attacks/Attacks.h"

namespace gameserver {
namespace {

const Schema RIVALS_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS rivals (
    player INTEGER PRIMARY KEY REFERENCES players, key TEXT NOT NULL UNIQUE, age INTEGER NOT NULL);
)"};

struct Rival {
    // The gap has no sign, so a rival two ages older and one two ages younger count as equally
    // far.
    int64_t id = -1, ageGap = 0;
    std::string key;
    JsonValue status;

    double LastAttacked() const { return status["current_attacker_time"].ToDouble(); }
};

JsonValue ReadRivalFile(const Call& call, const std::string& name) {
    // A file that can't be opened gives an empty text here and no error, so a caller that depends
    // on the content has to check the result.
    std::ifstream file(call.filesFolder + "/rivals/" + name + ".json");
    return FromJson(std::string(std::istreambuf_iterator<char>(file), {}));
}

JsonValue MakeRivalStatus() {
    return JsonValue::MakeMap({{"attacker_name64", ""},
                               {"attacker_id", -1},
                               {"last_time_played", 0.0},
                               {"shield_end_time", 0.0},
                               {"shield_hidden", false},
                               {"current_attacker_time", 0.0},
                               {"is_actually_under_attack", false}});
}

int64_t UniqueIdOf(const JsonValue& record) {
    int64_t id = -1;
    // The id found so far is the fallback, so components without a uniqueId leave it alone. The
    // last component that has one wins, and -1 remains if none does.
    for (const JsonValue& component : record["components"].Items()) id = component["data"]["uniqueId"].ToLong(id);
    return id;
}

void StoreRivalBlob(Database& database, int64_t rival, const char* type, const JsonValue& blob) {
    database.Run("INSERT OR REPLACE INTO blobs VALUES (?, ?, ?, 0)", rival, type, ToJson(blob));
}

// Rivals never come home to repair and harvest, so this does it for them. Their rating stays.
void RestoreRival(Call& call, int64_t rival, const std::string& key) {
    // Reading and checking come before the first write, so a missing or broken file leaves the
    // stored city as it was.
    const JsonValue city = ReadRivalFile(call, key);
    if (!city.IsMap()) throw std::runtime_error("the city of the rival " + key + " can't be read");
    StoreRivalBlob(call.database, rival, "model", city["player"]);
    StoreRivalBlob(call.database, rival, "playerStatusModel", MakeRivalStatus());
    call.database.Run("DELETE FROM records WHERE player = ? AND kind = 'news'", rival);
    // All objects go first: those that the file doesn't know would otherwise stay in the city
    // beside the restored ones.
    call.database.Run("DELETE FROM objects WHERE player = ?", rival);
    for (const JsonValue& record : city["entities"].Items())
        call.database.Run("INSERT INTO objects (player, id, data) VALUES (?, ?, ?)", rival, UniqueIdOf(record),
                          ToJson(record));
}

std::vector<Rival> ListRivals(Call& call, int64_t age) {
    std::vector<Rival> rivals;
    // For age 5 the order is 5, 4, 6, 3, 7: by gap, then the younger, then the lower id.
    // EndOldestTreaty and OfferRivals both stop early and depend on this order. A rival without a
    // status blob isn't listed.
    auto rows = call.database.Query(
        "SELECT rivals.player, abs(age - ?1), key, data FROM rivals JOIN blobs ON blobs.player = rivals.player AND "
        "type = 'playerStatusModel' ORDER BY abs(age - ?1), age, rivals.player",
        age);
    while (rows.Next()) rivals.push_back({rows.Number(0), rows.Number(1), rows.Text(2), FromJson(rows.Text(3))});
    return rivals;
}

// A player who has beaten all rivals near their age would meet only far stronger ones, so the oldest treaty ends.
void EndOldestTreaty(Call& call, std::vector<Rival>& rivals) {
    Rival* oldest = nullptr;
    for (Rival& rival : rivals) {
        if (rival.ageGap > 1) break;
        // One near rival who can be attacked is enough, and then no treaty is touched.
        if (CanBeAttacked(call, rival.id, rival.status)) return;
        // Asking again with a fresh status shows whether the stored status is the only obstacle.
        // If the answer is still no, ending the treaty wouldn't help.
        const bool hasOnlyTreaty = CanBeAttacked(call, rival.id, MakeRivalStatus());
        if (hasOnlyTreaty && (!oldest || rival.LastAttacked() < oldest->LastAttacked())) oldest = &rival;
    }
    // This changes just the copy in memory. OfferRivals then sees the rival as open, and its
    // RestoreRival stores a fresh status.
    if (oldest) oldest->status.Set("shield_end_time", 0.0);
}

}  // namespace

void EnsureRivals(Call& call) {
    Database& database = call.database;
    const JsonValue listed = ReadRivalFile(call, "rivals");
    for (const JsonValue& rival : listed.Items()) {
        const std::string key = rival["key"].ToText();
        // The key identifies a rival across calls, so repeated calls add nothing twice and leave
        // known rivals untouched.
        if (database.Query("SELECT 1 FROM rivals WHERE key = ?", key).Next()) continue;
        database.Run("INSERT INTO players (name, created, last_sync, rating) VALUES (?, ?, 0, ?)",
                     rival["name"].ToText(), call.now, rival["rating"].ToLong());
        const int64_t id = database.LastId();
        database.Run("INSERT INTO rivals VALUES (?, ?, ?)", id, key, rival["age"].ToLong());
        SetNewestSave(database, id, {});
        RestoreRival(call, id, key);
    }
}

// Rivals with another time than 0 are left out, since OfferRivals restores those anyway.
void RenewRivals(Database& database) {
    // As if somebody had attacked them long ago.
    database.Run(
        "UPDATE blobs SET data = json_set(data, '$.current_attacker_time', 1) WHERE type = 'playerStatusModel' AND "
        "player IN (SELECT player FROM rivals) AND json_valid(data) AND data ->> '$.current_attacker_time' = 0");
}

bool IsRival(Database& database, int64_t player) {
    return database.Query("SELECT 1 FROM rivals WHERE player = ?", player).Next();
}

RivalCity ReadRivalCity(Call& call, int64_t player) {
    auto rows = call.database.Query("SELECT key FROM rivals WHERE player = ?", player);
    if (!rows.Next()) return {};
    // The city comes from the file and not from the database, so damage done in battles doesn't
    // show here.
    const JsonValue city = ReadRivalFile(call, rows.Text(0));
    JsonValue objects = JsonValue::MakeMap();
    for (const JsonValue& record : city["entities"].Items()) objects.Set(std::to_string(UniqueIdOf(record)), record);
    return {ToJson(city["player"]), ToJson(objects)};
}

std::vector<int64_t> OfferRivals(Call& call, int64_t age, size_t count, const std::vector<int64_t>& excluded) {
    EnsureAlliances(call);  // and the rivals: only those of other alliances can be attacked
    std::vector<Rival> rivals = ListRivals(call, age);
    std::erase_if(rivals, [&excluded](const Rival& rival) { return std::ranges::count(excluded, rival.id) > 0; });
    EndOldestTreaty(call, rivals);
    std::vector<int64_t> offered;
    // With near rivals open, the list ends at the first gap above 1, even if it is shorter than
    // the count. With none open, the first distant rival is taken and the next distant one ends
    // the loop, so at most one is offered.
    for (const Rival& rival : rivals) {
        // Those of distant ages come only when nobody nearer is left.
        if (offered.size() == count || (rival.ageGap > 1 && !offered.empty())) break;
        if (!CanBeAttacked(call, rival.id, rival.status)) continue;
        // A time of 0 means that the stored city is still as new, which spares rewriting all its
        // objects.
        if (rival.LastAttacked() > 0) RestoreRival(call, rival.id, rival.key);
        offered.push_back(rival.id);
    }
    return offered;
}

}  // namespace gameserver
