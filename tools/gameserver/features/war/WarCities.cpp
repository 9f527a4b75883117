/*
 * Measures the cities of a war's participants, keeps a copy of them for the battle day and hands
 * them out for battles and visits. SurveyCity sums up a player in one record: strengths, room for
 * donated troops and tactics, research savings. FreezeCities stores each base's city packed,
 * together with the player's coalition levels, over as many calls as it needs. GetWarCity prefers
 * that copy and otherwise reads the city as it is now; both come from ReadCityNow, so they have
 * the same form. StandsInWarLayout tells whether a building has a place in the layout chosen for
 * wars.
 */
#include "features/war/WarCities.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <set>
#include <span>

#include "battle/rules/UtilTroopKinds.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/tags/Tag.h"
#include "core/io/Base64BitSerializer.h"
#include "features/GlobalSettings.h"
#include "features/Loot.h"
#include "features/Sync.h"
#include "features/alliances/AllianceChat.h"
#include "features/alliances/Alliances.h"
#include "features/attacks/Rivals.h"
#include "features/progression/Coalitions.h"
#include "features/progression/Museum.h"
#include "features/progression/MuseumCollection.h"
#include "features/progression/PlayerBonuses.h"
#include "features/progression/University.h"
#include "player/client/PlayerLevels.h"
#include "server/transport/ServerContentTypes.h"

namespace gameserver {
namespace {

using BuildingLevels = game::SmallerDictionary<std::string, int64_t>;  // the highest of each kind

// The kinds of both lists are spelled out again in the query of ReadBuildingLevels. One that is
// added only here would count as level 0.
constexpr std::string_view DEFENCES[] = {"tower_troop", "tower_air", "stronghold", "command_post", "bastion", "cannon"};
constexpr std::string_view ARMY[] = {"barracks", "armory", "fort", "spell_factory", "oil_barracks", "air_barracks"};

// Keeps one number for each kind, so two cannons of levels 3 and 5 give 5, not 8. A building's
// level may be in any of its components, hence the search through all of them.
BuildingLevels ReadBuildingLevels(Call& call, int64_t player) {
    BuildingLevels levels;
    auto rows = call.database.Query(
        "SELECT data FROM objects WHERE player = ? AND json_valid(data) AND json_extract(data, '$.entityId') IN "
        "('tower_troop', 'tower_air', 'stronghold', 'command_post', 'bastion', 'cannon', 'barracks', 'armory', 'fort', "
        "'spell_factory', 'oil_barracks', 'air_barracks', 'parliament')",
        player);
    while (rows.Next()) {
        const JsonValue object = FromJson(rows.Text(0));
        int64_t& highest = levels.GetOrAdd(object["entityId"].ToText());
        for (const JsonValue& component : object["components"].Items())
            highest = std::max(highest, component["data"]["statsHelper"]["level"].ToLong());
    }
    return levels;
}

int64_t LevelOf(const BuildingLevels& levels, std::string_view kind) {
    const int64_t* level = levels.Find(std::string(kind));
    return level ? *level : 0;
}

// An age counts as ten levels of all buildings.
int64_t StrengthOf(const BuildingLevels& levels, int64_t age, std::span<const std::string_view> kinds) {
    // A missing building adds 0 but still counts in the divisor. At age 4 with levels 5, 5, 4, 3,
    // 0 and 0, the sum 17 over 6 kinds is cut to 2, and the strength is 42. The list of kinds must
    // not be empty.
    int64_t sum = 0;
    for (const std::string_view kind : kinds) sum += LevelOf(levels, kind);
    return 10 * age + sum / std::ssize(kinds);
}

// The same room as in the alliance gate at home.
int64_t RoomForTroops(Call& call, int64_t player) {
    using enum game::TagEnum;
    const JsonValue& room = Rules()["war"]["troopRoom"];
    const int64_t gateLevel = ReadLevelOfKind(call, player, "alliance_gate");
    // Without a gate there is no room at all, whatever the bonuses are.
    if (gateLevel < 1) return 0;
    // The first level brings "first", each further one "perLevel": with 10 and 5, a gate of level
    // 3 gives 10 + 2 * 5 = 20.
    int64_t sum = room["first"].ToLong() + (gateLevel - 1) * room["perLevel"].ToLong();
    if (ReadLevelOfKind(call, player, "event_french_consulate") > 0)
        sum += GlobalSettings::Number("frenchExtraDonationCap");
    for (const game::TagEnum stat : {alliance_perk_donate_cap, TECH_DONATED_TROOPS_CAP_BONUS, allied_forces_donation})
        sum += BonusOf(call, player, stat);
    return sum;
}

// Each listed level that the stronghold has reached gives one place: with 2, 5 and 9 in the list,
// level 6 gives two.
int64_t RoomForTactics(int64_t strongholdLevel) {
    return std::ranges::count_if(
        Rules()["war"]["tacticRoomAtLevels"].Items(),
        [strongholdLevel](const JsonValue& level) { return level.ToLong() <= strongholdLevel; });
}

// How much less room troops take, thanks to research.
JsonValue ReadRoomSavings(Call& call, int64_t player) {
    using game::TagEnum;
    // The collection is read once for all three troops. Troops without a saving are left out of
    // the map.
    const MuseumCollection technologies(call, player);
    JsonValue savings = JsonValue::MakeMap();
    for (const TagEnum troop : {TagEnum::heavytank, TagEnum::commando, TagEnum::rangedsiege})
        if (const int32_t saved = technologies.Bonus(game::Util::GetTechPopBonusStat(troop)); saved > 0)
            savings.Set(ToText(troop), saved);
    return savings;
}

// The model and the objects stay the texts they were. The server's part becomes text too, and the
// museum is already text within it, so a reader has to parse that one twice.
JsonValue DescribeCity(Call& call, int64_t player, std::string model, std::string objects) {
    const JsonValue progress = JsonValue::MakeMap(
        {{"university", ReadUniversity(call, player)}, {"museum", ToJson(DescribeMuseum(call, player))}});
    return JsonValue::MakeMap({{"model_blob_snapshot", std::move(model)},
                               {"objects_blob_snapshot", std::move(objects)},
                               {"server_model_snapshot", ToJson(progress)}});
}

// A rival's is as new, whatever raids have left of it.
JsonValue ReadCityNow(Call& call, int64_t player) {
    // An empty model means that the player is no rival, and the stored record is read instead. If
    // there is none either, the result is null, which GetWarCity declines.
    if (const RivalCity city = ReadRivalCity(call, player); !city.model.empty())
        return DescribeCity(call, player, city.model, city.objects);
    auto rows = call.database.Query("SELECT data FROM blobs WHERE player = ? AND type = 'model'", player);
    return rows.Next() ? DescribeCity(call, player, rows.Text(0), ReadObjects(call.database, player)) : JsonValue();
}

// An entity's places are a short text, in cities of old players a map: docs/city-record.md.
bool HasPlaceForWar(const JsonValue& places, int64_t layout) {
    constexpr double NOWHERE = 100;
    const std::string* text = places.AsText();
    // In the map form, a layout in which the entity doesn't stand has a position of 100 or more.
    if (!text) return places["world_war_layout" + std::to_string(layout)]["positionX"].ToDouble() < NOWHERE;
    game::Base64BitSerializer bits(*text);
    // The text has one bit for each layout, followed by two numbers if the entity stands there.
    // The war layouts come after numLayouts others, so everything before the wanted one must be
    // read through: with 3 layouts and war layout 1, four entries are passed and the fifth bit is
    // the answer. A text that ends too early stops the loop.
    for (int64_t other = game::GlobalVars::numLayouts + layout; other > 0 && !bits.HasFailed(); --other) {
        if (!bits.SyncBit(false)) continue;
        // Both numbers are read only to get past them; otherwise their bits would be taken for the
        // next layouts' flags.
        bits.SyncFixed(6, 1, 0);
        bits.SyncFixed(6, 1, 0);
    }
    return bits.SyncBit(false);
}

// For a battle or a visit.
Reply GetWarCity(Call& call) {
    AdvanceWars(call);
    // The newest war, not only a running one, so its cities can still be visited after its end.
    const War war = FindWarOf(call.database, MembershipOf(call.database, call.player).alliance);
    const int64_t owner = call.Part(0);
    // Also covers a player without a war: the empty war has no bases.
    if (!ReadBase(call.database, war, owner)) return Reply::Decline("not in the player's war");
    auto frozen = call.database.Query("SELECT city FROM war_bases WHERE war = ? AND player = ? AND city IS NOT NULL",
                                      war.id, owner);
    JsonValue city = frozen.Next() ? FromJson(game::ContentType::UnpackBase64(frozen.Text(0)).value_or(""))
                                   : ReadCityNow(call, owner);
    if (!city.IsMap()) return Reply::Decline("no such city");
    // Done on the way out for both sources, as the frozen copy is stored with its units.
    city.Set("objects_blob_snapshot", LeaveOutUnits(city["objects_blob_snapshot"].ToText()));
    return {.data = std::move(city)};
}

const RouteTable WAR_CITY_ROUTES = {{"GET", "cities/{}/war", GetWarCity}};

}  // namespace

// Reduces each coalition to its level, and one without a stored level counts as 1.
JsonValue ReadCoalitionsOf(Database& database, int64_t player) {
    JsonValue levels = JsonValue::MakeMap();
    const JsonValue coalitions = ReadCoalitions(database, player);
    for (const auto& [name, coalition] : coalitions.Entries()) levels.Set(name, coalition["coalitionLevel"].ToInt(1));
    return levels;
}

JsonValue MeasureRoom(Call& call, int64_t player) {
    return JsonValue::MakeMap(
        {{"territory_donated_defensive_troop_capacity", RoomForTroops(call, player)},
         {"territory_donated_troop_tactic_capacity", RoomForTactics(ReadLevelOfKind(call, player, "stronghold"))}});
}

bool StandsInWarLayout(Call& call, int64_t player, std::string_view kind) {
    auto model = call.database.Query(
        "SELECT data ->> '$.m_currentWorldWarLayout' FROM blobs WHERE player = ? AND type = 'model' AND "
        "json_valid(data)",
        player);
    // Without a readable model, layout 0 is assumed.
    const int64_t layout = model.Next() ? model.Number(0) : 0;
    auto rows = call.database.Query(
        "SELECT data FROM objects WHERE player = ? AND json_valid(data) AND json_extract(data, '$.entityId') = ?",
        player, kind);
    // Only the first object of the kind is looked at, so the answer is meant for kinds that a city
    // has once.
    if (!rows.Next()) return false;
    const JsonValue object = FromJson(rows.Text(0));
    return std::ranges::any_of(object["components"].Items(), [layout](const JsonValue& component) {
        return component["componentType"].ToText() == "I2" && HasPlaceForWar(component["data"], layout);
    });
}

JsonValue SurveyCity(Call& call, int64_t player, int64_t alliance) {
    auto rows = call.database.Query(
        "SELECT data ->> '$.m_playerLevel', data ->> '$.attribs.AGE', data ->> '$.attribs.nation' FROM blobs WHERE "
        "player = ? AND type = 'model' AND json_valid(data)",
        player);
    // A player without a readable model still gets a full record, with level 1, age 1 and no
    // nation. An age below 1 is raised to 1.
    const bool hasCity = rows.Next();
    const int64_t level = hasCity ? rows.Number(0) : 1;
    const int64_t age = hasCity ? std::max<int64_t>(1, rows.Number(1)) : 1;
    const BuildingLevels buildings = ReadBuildingLevels(call, player);
    JsonValue record = JsonValue::MakeMap({{"clan_member_user_id", player},
                                           {"clan_member_alliance_id", alliance},
                                           {"clan_member_name", NameOf(call.database, player)},
                                           {"level", game::PlayerLevels::GetTotalXPForStoredLevel(level)},
                                           {"nation", hasCity ? rows.Text(2) : ""},
                                           {"age", age},
                                           {"offensive_level", StrengthOf(buildings, age, ARMY)},
                                           {"defensive_level", StrengthOf(buildings, age, DEFENCES)},
                                           {"troop_space_deductions", ReadRoomSavings(call, player)},
                                           {"parliamentLevel", LevelOf(buildings, "parliament")}});
    const JsonValue room = MeasureRoom(call, player);
    // The two capacities are put among the record's own keys, not into a map below it.
    for (const auto& [key, amount] : room.Entries()) record.Set(key, amount);
    return record;
}

// A request waits for this, so many cities take several calls. A city that isn't frozen yet is shown as it is now.
void FreezeCities(Call& call, const War& war) {
    constexpr auto PATIENCE = std::chrono::milliseconds(100);
    const auto start = std::chrono::steady_clock::now();
    // The players are collected before the loop, so that this query has been read to its end when
    // the updates begin to change the rows it selects by.
    auto waiting = call.database.Query("SELECT player FROM war_bases WHERE war = ? AND city IS NULL", war.id);
    std::set<int64_t> players;
    while (waiting.Next()) players.insert(waiting.Number(0));
    for (WarBase& base : ReadBases(call.database, war)) {
        if (!players.contains(base.player)) continue;
        // Looked at between cities only: one that was begun is finished, even if that takes
        // longer. If 12 of 30 are done by then, the next call finds the other 18 by their missing
        // city.
        if (std::chrono::steady_clock::now() - start > PATIENCE) return;
        base.data.Set("active_coalitions", ReadCoalitionsOf(call.database, base.player));
        // City and data are written in one statement, so that a base doesn't count as frozen
        // without its coalitions.
        call.database.Run("UPDATE war_bases SET city = ?, data = ? WHERE war = ? AND player = ?",
                          game::ContentType::PackAsBase64(ToJson(ReadCityNow(call, base.player))), ToJson(base.data),
                          war.id, base.player);
    }
    // Reached only when the loop got through without running out of time, so the mark means that
    // no base is left waiting.
    call.database.Run("UPDATE wars SET frozen = 1 WHERE id = ?", war.id);
}

// Holds from the battle's start through the grace time, and only for players with a base in the
// war: a member who doesn't take part gets false.
bool IsOnBattleDay(Call& call, int64_t player) {
    const War war = FindRunningWarOf(call, MembershipOf(call.database, player).alliance);
    return war && war.PhaseAt(call.Seconds()) != WarPhase::Planning && ReadBase(call.database, war, player);
}

}  // namespace gameserver
