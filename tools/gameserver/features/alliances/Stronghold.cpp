/*
 * Keeps, for each player, a count of the items set aside for battle, next to an inventory that
 * goes on counting the same items. Putting an item in or taking it out changes just the tray
 * table, while using one in a battle lowers both. The tray should never hold more of an item than
 * the inventory does, so adding and giving away each compare the two counts first. Level and
 * layout are stored apart, in a record, and are joined with the tray's rows when a client reads
 * the stronghold.
 */
#include "features/alliances/Stronghold.h"

#include <algorithm>

#include "features/Batch.h"
#include "features/Stock.h"

// The stronghold's tray: which items of the inventory go into the next battle. docs/protocol/army.md
namespace gameserver {
namespace {

const Schema STRONGHOLD_SCHEMA = {
    "CREATE TABLE IF NOT EXISTS tray (player INTEGER, item TEXT, count INTEGER, PRIMARY KEY (player, item))"};

int64_t CountInTray(Call& call, const std::string& item) {
    auto rows = call.database.Query("SELECT count FROM tray WHERE player = ? AND item = ?", call.player, item);
    return rows.Next() ? rows.Number(0) : 0;
}

int64_t CountOwned(Call& call, const std::string& item) {
    auto rows = call.database.Query("SELECT count FROM inventory WHERE player = ? AND item = ?", call.player, item);
    return rows.Next() ? rows.Number(0) : 0;
}

// The insert relies on the primary key of player and item to add to an existing row. Rows that
// fall below 1 are then deleted: a count of 1 changed by -1 becomes 0 and disappears, so a stored
// row means at least one item.
void ChangeTray(Call& call, const std::string& item, int64_t change) {
    call.database.Run("INSERT INTO tray VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET count = count + excluded.count",
                      call.player, item, change);
    call.database.Run("DELETE FROM tray WHERE player = ? AND count < 1", call.player);
}

// The inventory's key of a first level may lack its "!1".
std::string WithoutFirstLevel(const std::string& item) {
    return item.ends_with("!1") ? item.substr(0, item.size() - 2) : item;
}

// The shorter key is returned without a check that the tray has it, so callers count again before
// they take anything.
std::string KeyInTray(Call& call, const std::string& item) {
    return CountInTray(call, item) > 0 ? item : WithoutFirstLevel(item);
}

// Each entry of placeAtLevels that the level has reached gives one place. With entries 1, 3 and 5,
// level 3 gives two, plus the bonus places. The sum counts copies, so two of one item fill two
// places.
bool HasFreePlace(Call& call, int64_t strongholdLevel) {
    const JsonValue& rules = Rules()["stronghold"];
    const int64_t places = std::ranges::count_if(
        rules["placeAtLevels"].Items(), [&](const JsonValue& level) { return level.ToLong() <= strongholdLevel; });
    auto rows = call.database.Query("SELECT coalesce(sum(count), 0) FROM tray WHERE player = ?", call.player);
    return rows.Next() && rows.Number(0) < places + rules["bonusPlaces"].ToLong();
}

Reply AddToTray(Call& call, const JsonValue& change) {
    if (!HasFreePlace(call, change["level"].ToLong())) return Reply::Decline("the tray is full");
    const std::string requested = change["requestedName"].ToText();
    for (const std::string& item : {requested, WithoutFirstLevel(requested)}) {
        // Owning 2 with 2 in the tray leaves none to add under this key, so the other spelling is
        // tried.
        if (CountInTray(call, item) >= CountOwned(call, item)) continue;
        ChangeTray(call, item, 1);
        return {};
    }
    return Reply::Decline("not in the inventory");
}

Reply RemoveFromTray(Call& call, const JsonValue& change) {
    const std::string item = KeyInTray(call, change["requestedName"].ToText());
    if (CountInTray(call, item) < 1) return Reply::Decline("not in the tray");
    ChangeTray(call, item, -1);
    return {};
}

Reply SaveServerData(Call& call, const Action& action) {
    const JsonValue& change = action.data["stronghold"];
    const std::string verb = change["action"].ToText();
    if (verb == "add") return AddToTray(call, change);
    if (verb == "remove") return RemoveFromTray(call, change);
    if (verb != "update") return Reply::Decline("unknown action");
    // Replaces the whole record. The tray's contents have their own table and survive this.
    SetRecord(
        call.database, call.player, "stronghold", "",
        JsonValue::MakeMap({{"level", change["level"].ToInt()}, {"worldWarLayout", change["worldWarLayout"].ToInt()}}));
    return {};
}

Reply GetStronghold(Call& call) {
    JsonValue data = ReadRecord(call.database, call.player, "stronghold", "");
    // A player who has never saved an update has no record, but may still have a tray to show.
    if (!data.IsMap()) data = JsonValue::MakeMap();
    JsonValue tray = JsonValue::MakeList();
    for (auto rows = call.database.Query("SELECT item, count FROM tray WHERE player = ? ORDER BY item", call.player);
         rows.Next();)
        tray.Append(JsonValue::MakeMap({{"tacticName", rows.Text(0)}, {"tacticCount", rows.Number(1)}}));
    data.Set("inTrayTroopTactics", std::move(tray));
    return {.data = std::move(data)};
}

const DataTopicTable STRONGHOLD_TOPICS = {{"stronghold", SaveServerData}};
const RouteTable STRONGHOLD_ROUTES = {{"GET", "stronghold/{player}", GetStronghold}};

}  // namespace

void UseTroopTactic(Call& call, const JsonValue& used) {
    const std::string item = KeyInTray(call, used["tactic"].ToText() + "!" + std::to_string(used["level"].ToInt(1)));
    if (CountInTray(call, item) < 1) return;
    // Tray and inventory go down together by one, under the same key, which keeps the tray within
    // what is owned.
    ChangeTray(call, item, -1);
    TakeItems(call, JsonValue::MakeMap({{item, 1}}));
}

bool GiveAwayTactic(Call& call, const std::string& requested) {
    // Only spare copies may go: with 3 owned and 2 in the tray, one can be given away, and then no
    // more.
    for (const std::string& item : {requested, WithoutFirstLevel(requested)})
        if (CountOwned(call, item) > CountInTray(call, item)) return TakeItems(call, JsonValue::MakeMap({{item, 1}}));
    return false;
}

}  // namespace gameserver
