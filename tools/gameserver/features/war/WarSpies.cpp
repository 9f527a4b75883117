/*
 * Lets a player spy on an enemy base and keeps what was found as JSON text, one row for each war
 * and target. The caller's own museum decides the spy level, and the level decides how much of the
 * target's research the report holds. Spy writes the row; AddSpyReport later merges it into the
 * record that describes the base.
 */
#include "features/war/WarSpies.h"

#include <algorithm>

#include "features/Loot.h"
#include "features/progression/Museum.h"
#include "features/progression/MuseumCollection.h"
#include "features/progression/University.h"
#include "features/war/WarService.h"

namespace gameserver {
namespace {

// The player here is the one spied on. The row doesn't say who spied, so a report belongs to the
// target and not to its finder.
const Schema WAR_SPIES_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS war_spy_reports (
    war INTEGER NOT NULL REFERENCES wars, player INTEGER NOT NULL, data TEXT NOT NULL, PRIMARY KEY (war, player))
    WITHOUT ROWID;
)"};

// The technologies stand from best to least, and the distance from the first one owned to the end
// is the level: level 3 at index 0 gives 3 - 0 = 3, level 1 at index 2 gives 3 - 2 = 1, and none
// at all gives 0. Reordering the array would change the levels.
int32_t SpyLevelOf(Call& call) {
    constexpr game::TagEnum TECHNOLOGIES[] = {game::TagEnum::TECH_SPY_LEVEL_3, game::TagEnum::TECH_SPY_LEVEL_2,
                                              game::TagEnum::TECH_SPY_LEVEL_1};
    const MuseumCollection known(call, call.player);
    const auto* const best =
        std::ranges::find_if(TECHNOLOGIES, [&known](game::TagEnum stat) { return known.Bonus(stat) > 0; });
    return static_cast<int32_t>(std::end(TECHNOLOGIES) - best);
}

// Level 1 reveals the library, level 2 adds the university and level 3 the museum; the building
// levels are told at every level. Library and museum are nested as JSON text, not as maps.
JsonValue WriteReport(Call& call, int64_t target, int32_t level) {
    const auto levelOf = [&](const char* kind) { return ReadLevelOfKind(call, target, kind); };
    JsonValue technologies = JsonValue::MakeList();
    for (const std::string& id : ReadTechnologiesOf(call.database, target)) technologies.Append(id);
    JsonValue report =
        JsonValue::MakeMap({{"library", ToJson(JsonValue::MakeMap({{"researchedTechs", std::move(technologies)}}))}});
    if (level > 1) report.Set("university", ReadUniversity(call, target)["university"]);
    if (level > 2) report.Set("museum", ToJson(DescribeMuseum(call, target)));
    return JsonValue::MakeMap({{"spyData", std::move(report)},
                               {"spyLevel", level},
                               {"buildingLevels", JsonValue::MakeMap({{"LIB", levelOf("library")},
                                                                      {"UNI", levelOf("university")},
                                                                      {"MUS", levelOf("museum")}})}});
}

// Everybody spies on the enemy of the same rank.
int32_t Spy(Call& call, JsonValue&) {
    const WarTerritory territory = FindTerritory(call);
    const WarBase own = territory.IsEnemy() ? ReadBase(call.database, territory.war, call.player) : WarBase();
    // Any failed condition ends in level 0: a territory that isn't the enemy's, a caller without a
    // base in this war, or a different rank.
    const int32_t level = own && own.rank == territory.base.rank ? SpyLevelOf(call) : 0;
    if (level < 1) return WarStatus::DECLINED;
    const int64_t target = territory.base.player;
    // Spying on the same target again in the same war replaces the earlier report.
    call.database.Run("INSERT OR REPLACE INTO war_spy_reports VALUES (?, ?, ?)", territory.war.id, target,
                      ToJson(WriteReport(call, target, level)));
    return WarStatus::DONE;
}

const WarMessages WAR_SPY_MESSAGES = {{"C2S_SPY_REQUEST", Spy}};

}  // namespace

void AddSpyReport(Database& database, const WarBase& base, JsonValue& record) {
    auto rows = database.Query("SELECT data FROM war_spy_reports WHERE war = ? AND player = ?", base.war, base.player);
    if (!rows.Next()) return;
    const JsonValue report = FromJson(rows.Text(0));
    // The report's top-level keys, such as spyLevel, are set directly in the record. A base
    // without a report leaves the record untouched.
    for (const auto& [key, value] : report.Entries()) record.Set(key, value);
}

}  // namespace gameserver
