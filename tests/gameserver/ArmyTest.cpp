/*
 * Checks the rules for a player's tray of units and for the daily VIP retraining. The fixture logs
 * an owner in, whose requests go straight to the server without the game's client, and the results
 * are read from status codes and from the database. Stock and points are written into the database
 * first, as the checks depend on them.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "gameserver/ServerFixture.h"

namespace gameserver {
namespace {

class ServerArmyTest : public ServerTest {
  protected:
    // Sends a batch of one action and returns the status of that action, not of the batch; -1 if
    // there is none. The data goes in as raw JSON, and doubled braces are fmt's way to write one.
    int32_t Act(const char* type, const char* verb, const std::string& data) const {
        const std::string action = fmt::format(R"({{"type":"{}","action":"{}","key":"","data":{}}})", type, verb, data);
        return owner
            .Ask("users/" + owner.id + "/batch", R"({"actions":[)" + action + "]}")["data"]["results"][0]["status_code"]
            .ToInt(-1);
    }
    int32_t ChangeTray(const char* action, const char* item, int level) const {
        return Act(
            "serverDataModel", "update",
            fmt::format(R"({{"subType":"stronghold","stronghold":{{"action":"{}","requestedName":"{}","level":{}}}}})",
                        action, item, level));
    }
    // Returns the first column of the first row, or 0 without a row.
    int64_t Number(const char* query) const {
        Database database(folder / "data/players.db");
        auto rows = database.Query(query);
        return rows.Next() ? rows.Number(0) : 0;
    }

    OtherPlayer owner{*server, "owner"};
};

TEST_F(ServerArmyTest, TheTrayTakesOnlyWhatIsOwnedAndFits) {
    // ?1 binds the owner's id a second time, so one argument serves both rows.
    Database(folder / "data/players.db")
        .Run("INSERT INTO inventory VALUES (?, 'band', 2, 0), (?1, 'riders!2', 5, 0)", owner.id);
    // The order matters, as each step finds the tray that the ones before left. Level 1 has room
    // for one band and level 3 for the second; a third fails even at level 9, because only two are
    // owned.
    const struct {
        const char *action, *item;
        int level;
        bool isDone;
    } STEPS[] = {{"add", "other!1", 9, false}, {"add", "riders!1", 9, false}, {"remove", "band!1", 9, false},
                 {"add", "band!1", 1, true},   {"add", "band!1", 1, false},   {"add", "band!1", 3, true},
                 {"add", "band!1", 9, false},  {"add", "riders!2", 9, true},  {"remove", "riders!2", 9, true},
                 {"update", "", 9, true}};
    for (const auto& [action, item, level, isDone] : STEPS)
        EXPECT_EQ(ChangeTray(action, item, level) == Status::OK, isDone) << action << " " << item << " at " << level;

    // Of the two bands in the tray one is used up, which leaves one there and one in the
    // inventory.
    Act("attackHistoryData", "completeCampaign",
        R"({"troopTactics":[{"tactic":"band","level":1},{"tactic":"riders","level":2}]})");
    EXPECT_EQ(Number("SELECT sum(count) FROM tray"), 1);
    EXPECT_EQ(Number("SELECT count FROM inventory WHERE item = 'band'"), 1);
    EXPECT_EQ(Number("SELECT count FROM inventory WHERE item = 'riders!2'"), 5) << "it wasn't in the tray";
}

TEST_F(ServerArmyTest, AVipRetrainsOnceBetweenTwoDailyResets) {
    Database database(folder / "data/players.db");
    const int64_t id = std::stoll(owner.id);
    const auto isGranted = [this] {
        return owner.Ask("vipretrain/" + owner.id)["status_code"].ToInt(-1) == Status::OK;
    };
    EXPECT_FALSE(isGranted());
    SetAmount(database, id, "vipPoints", 600);  // the level that brings it
    EXPECT_TRUE(isGranted());
    EXPECT_FALSE(isGranted());
    // Rounding down to whole days gives the last reset, and one less is the second before it: with
    // days of 86400 seconds, 90000 becomes 86399.
    SetAmount(database, id, "vipRetrainTime",
              ReadAmount(database, id, "vipRetrainTime") / DAY_SECONDS * DAY_SECONDS - 1);
    EXPECT_TRUE(isGranted()) << "the last one was a second before the reset";
}

}  // namespace
}  // namespace gameserver
