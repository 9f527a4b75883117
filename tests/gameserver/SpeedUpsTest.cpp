/*
 * Spends consumable items on jobs through batch requests to a test server and checks what comes
 * back. An item shortens a job by moving its start into the past, so the expected numbers are
 * start times in seconds, or levels where a manual is used. Tests write items straight into the
 * inventory table, save objects as a client would, and then send their uses. The order of the uses
 * matters: within a test they share one player and one stock, and later numbers build on earlier
 * ones. Several tests save the old state again, to show that the server keeps what the items did.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <iterator>

#include "gameserver/ServerFixture.h"

namespace gameserver {
namespace {

class SpeedUpsTest : public ServerTest {
  protected:
    // The wall is initialised where it is declared, so it is ready before this body runs. The
    // player has to exist before SaveWall, which saves in that player's name. Tests therefore
    // begin with object 3 as an upgrading wall of level 1 that started at 900000.
    SpeedUpsTest() {
        DriveClock();
        owner = std::make_unique<OtherPlayer>(*server, "owner");
        SaveWall();
    }
    const JsonValue wall = FromJson(R"({"entityId":"wall","components":[{"componentType":"EntityController",
            "data":{"statsHelper":{"level":1},"upgradeHelper":{"nextState":"state_upgrading","m_startTime":"900000"}}}]})");
    // Sends the same unchanged copy each time. After an item was used it plays a client that
    // hasn't read the answer yet: level 1 and start 900000 come in again under key 3.
    void SaveWall() const { EXPECT_EQ(owner->Save(Batch(), "genericObject", "update", "3", wall), Status::OK); }
    // Writes the row past the server, through a temporary Database of its own. The player's id is
    // text here and a number in the table.
    void Give(const char* item, int count) const {
        Database(folder / "data/players.db")
            .Run("INSERT INTO inventory VALUES (?, ?, ?, 0)", JsonValue(owner->id).ToLong(), item, count);
    }
    std::string Batch() const { return "users/" + owner->id + "/batch"; }
    // Returns the job's new start or the new level, or -1 for a refusal.
    int64_t Use(const char* items, const char* use = "speed_up", const std::string& type = "building",
                const std::string& id = "3") const {
        JsonValue action = FromJson(R"({"type":"consumable","action":"update","key":"","data":{}})");
        action.Entry("data").Set("action", use);
        action.Entry("data").Set("targetType", type);
        action.Entry("data").Set("targetId", id);
        // The items are an object from item name to count, so one use can mix several kinds.
        action.Entry("data").Set("consumables", FromJson(items));
        const JsonValue reply =
            owner->Ask(Batch(), ToJson(JsonValue::MakeMap({{"actions", JsonValue::MakeList({action})}})));
        // The reply names the job by type and id, such as building!3. Without a number under that
        // name the fallback -1 comes out.
        return reply["data"]["results"][0]["data"]["archiveMessages"][type + "!" + id].ToLong(-1);
    }
    std::unique_ptr<OtherPlayer> owner;
};

TEST_F(SpeedUpsTest, OnlyItemsThatAreOwnedAndSuitTheJobShortenIt) {
    // Owned on purpose: the mixed use below has to be refused because this item doesn't suit a
    // wall, not because it is absent.
    Give("archive_speedup_library!1", 1);
    // A building item takes off 300 s and a video 900 s: 900000 - 2 * 300 = 899400, then 899400 -
    // 3 * 300 - 900 = 897600, then 897600 - 2 * 900 = 895800. A refusal spends nothing: four
    // building items and a video fail together, and the next line can still use three and one. The
    // results fit a stock of five building items and three videos.
    const std::pair<const char*, int64_t> uses[] = {
        {R"({"archive_speedup_building!1":2})", 899'400},
        {R"({"archive_speedup_building!1":4})", -1},
        {R"({"archive_speedup_building!1":1,"archive_speedup_library!1":1})", -1},
        {R"({"archive_speedup_building!1":4,"archive_speedup_video!1":1})", -1},
        {R"({"archive_speedup_building!1":3,"archive_speedup_video!1":1})", 897'600},
        {R"({"archive_speedup_video!1":3})", -1},
        {R"({"archive_speedup_video!1":2})", 895'800},
        {R"({"archive_speedup_video!1":1})", -1},
    };
    for (const auto& [items, start] : uses) EXPECT_EQ(Use(items), start) << items;
    // The last video was refused just before. A day later one works again: 895800 - 900 = 894900.
    PassTime(86'400);
    EXPECT_EQ(Use(R"({"archive_speedup_video!1":1})"), 894'900);
    Database database(folder / "data/players.db");
    // json_tree lists every nested value as a row, so the key is found at whatever depth it lies.
    // It has an id column of its own, hence objects.id.
    auto rows = database.Query("SELECT atom FROM objects, json_tree(data) WHERE objects.id = 3 AND key = 'm_spedUpAt'");
    ASSERT_TRUE(rows.Next());
    EXPECT_GE(rows.Number(0), 1'000'086'400) << "when the last item was used";
}

TEST_F(SpeedUpsTest, OnlyARunningJobCanBeShortened) {
    // Where the state and the start are kept depends on the kind of object, and the start may be
    // text or a number. The treaty has a start but no state, which isn't enough to be shortened.
    constexpr struct {
        const char *kind, *targetType, *helpers;
        bool isRunning;
    } OBJECTS[] = {
        {"house", "building", R"({"upgradeHelper":{"nextState":"state_upgrading","m_startTime":"900000"}})", true},
        {"house", "building", R"({"upgradeHelper":{"nextState":"state_idle","m_startTime":"900000"}})", false},
        {"roadManager", "building",
         R"({"roadManagementHelper":{"upgradeHelper":{"nextState":"state_upgrading","m_startTime":"900000"}}})", true},
        {"roadManager", "building",
         R"({"roadManagementHelper":{"upgradeHelper":{"nextState":"state_idle","m_startTime":"900000"}}})", false},
        {"expansion", "expansion", R"({"expansionHelper":{"nextState":"state_clearing","m_startTime":900000}})", true},
        {"wonder_pyramid", "wonder", R"({"wonderHelper":{"nextState":"state_working","m_startTime":"900000"}})", true},
        {"wonder_pyramid", "wonder", R"({"wonderHelper":{"nextState":"state_finished","m_startTime":"900000"}})",
         false},
        {"wonder_peace", "wonder", R"({"treatyHelper":{"m_startTime":900000}})", false},
    };
    // Eight items for four accepted uses, so no refusal can come from an empty stock.
    Give("archive_speedup_generic!1", std::size(OBJECTS));
    int id = 10;
    for (const auto& [kind, targetType, helpers, isRunning] : OBJECTS) {
        const JsonValue save = FromJson(fmt::format(
            R"({{"entityId":"{}","components":[{{"componentType":"EntityController","data":{}}}]}})", kind, helpers));
        // The id goes up before it is used, so the rows become objects 11 to 18 and none meets
        // another's job.
        EXPECT_EQ(owner->Save(Batch(), "genericObject", "update", std::to_string(++id), save), Status::OK);
        EXPECT_EQ(Use(R"({"archive_speedup_generic!1":1})", "speed_up", targetType, std::to_string(id)),
                  isRunning ? 899'700 : -1)
            << kind << helpers;
    }
    // Object 16 is the sixth row, the pyramid that works. The generic item left it at 899700, and
    // a building item takes another 300 s.
    EXPECT_EQ(Use(R"({"archive_speedup_building!1":1})", "speed_up", "wonder", "16"), 899'400) << "it is a building";
}

TEST_F(SpeedUpsTest, OnlyTheWonderThatShortensUpgradesMovesTheStartOfANewOne) {
    // Saves the wall with a request for an answer and the seconds to be saved. Returns the new
    // start and the one before; -1 in second place means that nothing was moved.
    const auto start = [this](const char* seconds) {
        const JsonValue actions = FromJson(fmt::format(
            R"([{{"type":"genericObject","action":"update","key":"3","data":{{"answer":true,{}}}}}])", seconds));
        JsonValue action = actions[0];
        // The wall travels as text inside the JSON. Set here, it gets its quotes escaped by
        // ToJson, which formatting it into the string above wouldn't do.
        action.Entry("data").Set("blobData", ToJson(wall));
        const JsonValue reply =
            owner->Ask(Batch(), ToJson(JsonValue::MakeMap({{"actions", JsonValue::MakeList({action})}})));
        const JsonValue& times = reply["data"]["results"][0]["data"]["burjMessages"]["building!3"];
        return std::pair(times["m_startTime"].ToLong(), times["m_oldStartTime"].ToLong());
    };
    using Times = std::pair<int64_t, int64_t>;
    // The player has no such wonder yet, so the sixty seconds are ignored.
    EXPECT_EQ(start(R"("savedSeconds":60)"), Times(900'000, -1));
    const JsonValue tower = FromJson(R"({"entityId":"wonder_burj_al_arab","components":[
        {"componentType":"EntityController","data":{"wonderHelper":{"nextState":"state_finished"}}}]})");
    EXPECT_EQ(owner->Save(Batch(), "genericObject", "update", "4", tower), Status::OK);
    EXPECT_EQ(start(R"("savedSeconds":0)"), Times(900'000, -1));
    EXPECT_EQ(start(R"("savedSeconds":60)"), Times(899'940, 900'000));
    SaveWall();  // written before the answer came
    // Counts from the moved start, 899940 - 300. Had the save put 900000 back, this would be
    // 899700.
    EXPECT_EQ(Use(R"({"archive_speedup_building!1":1})"), 899'640);
}

TEST_F(SpeedUpsTest, ASaveThatWasWrittenBeforeTheAnswerKeepsWhatTheItemsDid) {
    Give("archive_upgrade_wall!1", 3);
    // Each round ends by saving start 900000 and level 1 again. Round two still gets 899400 and
    // level 3, so both effects outlive the save.
    for (int use = 1; use <= 3; ++use) {
        EXPECT_EQ(Use(R"({"archive_speedup_building!1":1})"), 900'000 - 300 * use);
        EXPECT_EQ(Use(R"({"archive_upgrade_wall!1":1})", "manual"), 1 + use);
        // The day passes after the last item and before the last save. If that save renewed
        // m_spedUpAt, the check at the end would find 1000086400 or more.
        if (use == 3) PassTime(86'400);
        SaveWall();
    }
    Database database(folder / "data/players.db");
    auto rows = database.Query("SELECT atom FROM objects, json_tree(data) WHERE objects.id = 3 AND key = 'm_spedUpAt'");
    ASSERT_TRUE(rows.Next());
    EXPECT_LT(rows.Number(0), 1'000'086'400) << "when the last item was used";
}

TEST_F(SpeedUpsTest, ManualsRaiseAUnitInItsPlayersRecord) {
    constexpr const char *MANUAL = R"({"archive_upgrade_orvane!1":1})", *GENERAL = "general_orvane";
    Give("archive_upgrade_orvane!1", 5);
    // The saved stats know nothing of the unit, so its level would be lost if they simply replaced
    // the stored ones.
    const auto save = [this] {
        EXPECT_EQ(owner->Save(Batch(), "model", "update", "", FromJson(R"({"stats":{"GEMS":5}})")), Status::OK);
    };
    save();
    // Without a stored level the unit counts as level 1, so the first manual gives 2.
    for (const int level : {2, 3}) {
        EXPECT_EQ(Use(MANUAL, "manual", GENERAL, "general_orvane_level"), level);
        save();  // written before the answer came
    }
    EXPECT_EQ(Use(MANUAL, "manual", GENERAL, "general_orvane_unlocked"), 1);
    // Two of the five manuals are left, so this refusal and the next are about the target: a stat
    // that isn't the unit's, and a unit that the manual isn't for.
    EXPECT_EQ(Use(MANUAL, "manual", GENERAL, "GEMS"), -1);
    EXPECT_EQ(Use(MANUAL, "manual", "soldier", "soldier_level"), -1);

    Database database(folder / "data/players.db");
    auto rows = database.Query("SELECT json_extract(data, '$.stats') FROM blobs WHERE type = 'model'");
    ASSERT_TRUE(rows.Next());
    // Compared as text, so the order of the keys counts, too. GEMS is still 5 after the refused
    // use.
    EXPECT_EQ(rows.Text(0), R"({"GEMS":5,"general_orvane_level":3,"general_orvane_unlocked":1})");
}

TEST_F(SpeedUpsTest, ResearchIsFoundByWhatIsResearchedAndCountsItsOwnTime) {
    // Just enough for the four accepted uses below: a refusal that spent one would make a later
    // use fail.
    Give("archive_speedup_library!1", 4);
    const auto save = [this] {
        const JsonValue library = FromJson(R"({"entityId":"library","components":[{"componentType":"EntityController",
            "data":{"libraryHelper":{"m_techBeingResearched":"ep_crops_a","m_researchStartTime":"800000",
            "m_techBeingResearchedSecondSlot":"mp_drill_a","m_researchStartTimeSecondSlot":"900000",
            "m_secondTimeScale":"1.5"}}}]})");
        EXPECT_EQ(owner->Save(Batch(), "genericObject", "update", "4", library), Status::OK);
    };
    save();
    const char* item = R"({"archive_speedup_library!1":1})";
    // The target is the name of the research, not object 4. The first slot moves by the item's
    // full 3600 s, from 800000.
    EXPECT_EQ(Use(item, "speed_up", "library", "ep_crops_a"), 796'400);
    // The second slot has a time scale of 1.5, so the same item moves its start by 3600 / 1.5 =
    // 2400 s, from 900000.
    EXPECT_EQ(Use(item, "speed_up", "library", "mp_drill_a"), 897'600);
    EXPECT_EQ(Use(item, "speed_up", "library", "dp_masonry_a"), -1) << "nobody researches it";
    EXPECT_EQ(Use(item, "speed_up", "armory", "ep_crops_a"), -1);
    EXPECT_EQ(Use(R"({"archive_speedup_building!1":1})", "speed_up", "library", "ep_crops_a"), -1);
    save();  // written before the answers came
    // Both slots go on from their shortened starts, 796400 - 3600 and 897600 - 2400, not from the
    // saved ones.
    EXPECT_EQ(Use(item, "speed_up", "library", "ep_crops_a"), 792'800);
    EXPECT_EQ(Use(item, "speed_up", "library", "mp_drill_a"), 895'200);
}

}  // namespace
}  // namespace gameserver
