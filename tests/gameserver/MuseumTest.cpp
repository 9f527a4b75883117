/*
 * Checks the museum's rules against a running server, from making artifacts to exhibiting,
 * restoring, improving and breaking them. The fixture logs a player in, builds a level 3 museum
 * and then works from two sides: amounts and artifacts are written straight into the player
 * database, while commands go through the server as a client would send them. Results are read
 * back from the database or from a fresh login, whose museum record is decoded into artifacts.
 * Several tests step through tables whose rows build on each other, so the order of the rows is
 * part of the test.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "features/progression/MuseumRules.h"
#include "gameserver/ServerFixture.h"

namespace gameserver {
namespace {

using game::ArtifactCategory;
using game::ArtifactQuality;

// The database is opened beside the running server, so a test's writes count only because the
// server looks the amounts and the museum record up again for its next answer. Record() replaces
// the player object, but ownerId stays valid, since the same name leads to the same player.
class MuseumTest : public ServerTest {
  protected:
    // The clock is taken over before the player logs in, so that times can be compared exactly: an
    // hour's restoration begun at once must end at 1'000'003'600. BuildMuseum needs owner->id and
    // so comes last.
    MuseumTest() {
        DriveClock();
        owner = std::make_unique<OtherPlayer>(*server, "owner");
        ownerId = JsonValue(owner->id).ToLong();
        BuildMuseum(3);
    }
    // The museum is saved under the key 3. Build takes its key from the caller, who must pick
    // another one to leave the museum standing.
    void BuildMuseum(int level) const {
        JsonValue museum = FromJson(R"({"entityId":"museum","components":[{"componentType":"EntityController",
            "data":{"statsHelper":{"level":1}}}]})");
        museum.Entry("components").AsList()->front().Entry("data").Entry("statsHelper").Set("level", level);
        EXPECT_EQ(owner->Save("users/" + owner->id + "/batch", "genericObject", "update", "3", museum), Status::OK);
    }
    // An object of the city with one helper's data.
    void Build(const char* key, const char* kind, const char* helperData) const {
        JsonValue object = FromJson(R"({"components":[{"componentType":"EntityController"}]})");
        object.Set("entityId", kind);
        object.Entry("components").AsList()->front().Set("data", FromJson(helperData));
        EXPECT_EQ(owner->Save("users/" + owner->id + "/batch", "genericObject", "update", key, object), Status::OK);
    }
    // Replaces the balance rather than adding to it, so a test knows the exact amount before the
    // command it checks.
    void Set(const char* amount, int64_t value) const {
        Database database(folder / "data/players.db");
        SetAmount(database, ownerId, amount, value);
    }
    int64_t Held(const char* amount) const {
        Database database(folder / "data/players.db");
        return ReadAmount(database, ownerId, amount);
    }
    // Appends to the stored record, and begins one with 20 places if the player has none yet. The
    // artifact lands in the inventory, not in an exhibition.
    void GiveArtifact(int id, ArtifactCategory category, int quality, int piece, bool isPeace = true) const {
        Database database(folder / "data/players.db");
        JsonValue record = ReadRecord(database, ownerId, "museum", "");
        if (!record.IsMap()) record = JsonValue::MakeMap({{"places", 20}, {"pieces", JsonValue::MakeList()}});
        const int first = isPeace ? 1 : 201;
        // The first number holds the id from bit 0, the category from bit 8 and the quality from
        // bit 24, so an id above 255 would spill into the category. The third holds the piece,
        // with bit 16 set for the peace wing. The last three carry five modifier ids in a row, two
        // to a number: with first = 1 they are 1 | 2 << 16, 3 | 4 << 16 and 5, and for the war
        // wing they run from 201 to 205.
        record.Entry("pieces").Append(JsonValue::MakeMap(
            {{"packed", JsonValue::MakeList({id | static_cast<int>(category) << 8 | quality << 24, 0x1041041,
                                             piece | (isPeace ? 1 << 16 : 0), 1, 0, first | (first + 1) << 16,
                                             (first + 2) | (first + 3) << 16, first + 4})}}));
        SetRecord(database, ownerId, "museum", "", record);
    }

    // The whole reply.
    JsonValue Do(const char* command, const char* fields = "{}") const {
        JsonValue data = FromJson(fields);
        data.Set("cmd", command);
        data.Set("uid", owner->id);
        return owner->Ask("museum", ToJson(data));
    }
    static bool IsDone(const JsonValue& reply) { return reply["status_code"].ToInt() == Status::OK; }
    // Sends the change as a batch with a single action, hence results[0]. Do asks the museum
    // directly; this is the way of changes that the client reports, such as a craft or a
    // restoration paid for in crowns.
    JsonValue Change(const char* command, const char* fields = "{}") const {
        JsonValue change = FromJson(fields);
        change.Set("command", command);
        const JsonValue action =
            JsonValue::MakeMap({{"type", "serverDataModel"},
                                {"action", "update"},
                                {"key", ""},
                                {"data", JsonValue::MakeMap({{"subType", "museum"}, {"museum", std::move(change)}})}});
        return owner->Ask(
            "users/" + owner->id + "/batch",
            ToJson(JsonValue::MakeMap({{"actions", JsonValue::MakeList({action})}})))["data"]["results"][0];
    }
    // As the player's next login shows it.
    JsonValue Record() {
        // Logging in again is more than reading: it finishes restorations that are due and makes
        // artifacts already paid for, and it reports finished restorations a single time. A test
        // that needs several fields of one login must therefore keep the returned record instead
        // of calling this again.
        owner = std::make_unique<OtherPlayer>(*server, "owner");
        return FromJson(owner->museum);
    }
    static std::vector<game::Artifact> Read(const JsonValue& texts) {
        std::vector<game::Artifact> artifacts;
        for (const JsonValue& text : texts.Items()) {
            game::Artifact::Packed packed;
            // The parsed list has a name so that it outlives the loop; before C++23 a temporary
            // inside the range expression would be destroyed before the first pass.
            const JsonValue numbers = FromJson(text.ToText());
            for (const JsonValue& number : numbers.Items()) packed.push_back(number.ToInt());
            // An artifact that doesn't load fails the test but stays in the list, so the counts
            // that callers compare still match the record.
            EXPECT_TRUE(artifacts.emplace_back().LoadData(packed, MuseumRules::Get().modifiers));
        }
        return artifacts;
    }

    std::unique_ptr<OtherPlayer> owner;
    int64_t ownerId = -1;
};

TEST_F(MuseumTest, MakesSoundArtifactsAndTakesTheirPriceOnce) {
    // 1 + 5 + 5 = 11 artifacts use up exactly 1000 fragments, so the test notices a change to the
    // price of one or of five. The craft after that must fail on an empty balance.
    Set("MYSTERIOUS_FRAGMENT", 1000);
    EXPECT_TRUE(IsDone(Do("create", R"({"quant":1})")));
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(IsDone(Do("create", R"({"quant":5})")));
    EXPECT_EQ(Held("MYSTERIOUS_FRAGMENT"), 0);
    EXPECT_FALSE(IsDone(Do("create", R"({"quant":1})")));
    const auto artifacts = Read(Record()["artInv"]);
    ASSERT_EQ(artifacts.size(), 11u);
    for (const game::Artifact& artifact : artifacts) {
        EXPECT_TRUE(std::ranges::count(MuseumRules::Get().pieces, std::pair(artifact.category, artifact.locId)));
        EXPECT_FALSE(artifact.IsLegendary());
        const auto& pool = MuseumRules::Get().ModifiersOf(artifact.isPeace);
        std::set<int32_t> ids;
        for (const game::ArtifactModifier& modifier : artifact.modifiers) {
            EXPECT_EQ(std::ranges::count(pool, modifier.modifierId), 1);
            ids.insert(modifier.modifierId);
        }
        // A set drops duplicates, so five ids here mean that no bonus occurs twice on one
        // artifact.
        EXPECT_EQ(ids.size(), 5u);
    }
}

TEST_F(MuseumTest, CrownsAndItemsPayForArtifactsThatAKillDoesNotLose) {
    // Nothing has been paid for yet, so there is nothing to take from the inventory.
    EXPECT_FALSE(IsDone(Do("create", R"({"quant":1,"fromInventory":true})")));
    // The crowns were spent in the client, and the server only learns of it here. The next craft
    // of five uses up this credit instead of fragments, and a second one finds neither credit nor
    // enough fragments.
    Change("artCraft", R"({"quant":5})");
    EXPECT_TRUE(IsDone(Do("create", R"({"quant":5})")));
    EXPECT_EQ(Held("MYSTERIOUS_FRAGMENT"), 50);  // as at the start
    EXPECT_FALSE(IsDone(Do("create", R"({"quant":5})")));
    // No create follows this payment, as if the game had ended in between, and the grail is simply
    // put among the player's amounts. The login must still turn both into artifacts: 5 + 1 + 1 =
    // 7, one of them legendary. The second login must not make them again.
    Change("artCraft", R"({"quant":1})");
    Set("artifact_grail", 1);
    const auto artifacts = Read(Record()["artInv"]);
    EXPECT_EQ(artifacts.size(), 7u);
    EXPECT_EQ(std::ranges::count(artifacts, ArtifactCategory::LEGENDARY, &game::Artifact::category), 1);
    EXPECT_EQ(Record()["artInv"].Count(), 7);
}

TEST_F(MuseumTest, GuidedArtifactsAreMadeOnceEach) {
    Set("MYSTERIOUS_FRAGMENT", 1000);
    // Each guided category is given once. ARMOR is refused although none has been made before and
    // the first craft of WEAPON shows that a guided one can be had.
    const std::pair<const char*, bool> crafts[] = {
        {"WEAPON", true}, {"WEAPON", false}, {"JEWELRY", true}, {"ARMOR", false}};
    for (const auto& [category, isGiven] : crafts) {
        // The request asks for quality 5 and level 9, but the check below expects STANDARD and
        // level 1: the client may choose the category, not how good the artifact is.
        const std::string fields = R"({"quant":1,"quality":5,"level":9,"category":")" + std::string(category) + "\"}";
        EXPECT_EQ(IsDone(Do("create", fields.c_str())), isGiven) << category;
    }
    for (const game::Artifact& artifact : Read(Record()["artInv"]))
        EXPECT_TRUE(artifact.quality == ArtifactQuality::STANDARD && artifact.Level() == 1 && artifact.isPeace);
}

TEST_F(MuseumTest, ExhibitsOnlyWhatFitsAndHasAPlace) {
    GiveArtifact(0, ArtifactCategory::WEAPON, 2, 1);
    GiveArtifact(1, ArtifactCategory::WEAPON, 2, 2);
    GiveArtifact(2, ArtifactCategory::WEAPON, 2, 3);
    GiveArtifact(3, ArtifactCategory::ARMOR, 2, 5);
    GiveArtifact(4, ArtifactCategory::WEAPON, 2, 1, false);
    struct Try {
        const char *command, *fields;
        bool isDone;
    };
    // The museum's third level has two places for weapons in the peace wing, one in the other, and none for armour.
    const Try tries[] = {
        {"activate", R"({"artId":0})", true},
        {"activate", R"({"artId":0})", false},
        {"activate", R"({"artId":1})", true},
        {"activate", R"({"artId":2})", false},
        {"activate", R"({"artId":2,"replace":3})", false},
        {"activate", R"({"artId":2,"replace":0})", true},
        {"activate", R"({"artId":3})", false},
        {"activate", R"({"artId":3,"bonusExhibitCategory":"wonder_hermitage"})", false},
        {"activate", R"({"artId":4})", true},
        {"activate", R"({"artId":77})", false},
        {"destroy", R"({"artIds":[3,1]})", false},
        {"upquality", R"({"artId":1})", false},
        {"deactivate", R"({"artId":1})", true},
        {"deactivate", R"({"artId":1})", false},
        {"unequipWing", R"({"wing":2})", true},
    };
    for (const auto& [command, fields, isDone] : tries)
        EXPECT_EQ(IsDone(Do(command, fields)), isDone) << command << fields;
    const auto exhibited = Read(Record()["artAct"]);
    ASSERT_EQ(exhibited.size(), 1u);
    EXPECT_EQ(exhibited.front().id, 2);
}

TEST_F(MuseumTest, WhoLeavesAnAllianceHasTheWarWingsArtifactsBack) {
    GiveArtifact(0, ArtifactCategory::WEAPON, 2, 1);
    GiveArtifact(1, ArtifactCategory::WEAPON, 2, 1, false);
    // Both wings are filled first. Destroying serves as the probe afterwards, since an exhibited
    // artifact can't be destroyed: success means that it is back in the inventory.
    for (const char* fields : {R"({"artId":0})", R"({"artId":1})"}) EXPECT_TRUE(IsDone(Do("activate", fields)));
    Database database(folder / "data/players.db");
    database.Run(
        "INSERT INTO alliances (id, name, crest, motto, description, privacy, rating_requirement, language) "
        "VALUES (5, 'Curators', 1, '', '', 'PUBLIC', 0, '')");
    // The membership is written by hand in both tables, so that the player has an alliance to
    // leave.
    database.Run("UPDATE players SET alliance = 5 WHERE id = ?", ownerId);
    database.Run("INSERT INTO alliance_standing (player, rank, joined) VALUES (?, 0, 1)", ownerId);
    EXPECT_TRUE(IsDone(owner->Ask("alliance/5/leave", R"({"target_id":)" + owner->id + "}")));
    EXPECT_FALSE(IsDone(Do("destroy", R"({"artIds":[0]})"))) << "the peace wing stays";
    EXPECT_TRUE(IsDone(Do("destroy", R"({"artIds":[1]})")));
}

TEST_F(MuseumTest, AFreeCraftComesBackWhenTheClientsPeriodBegins) {
    // START is the time at which the fixture's clock begins, and the ends of the periods are
    // counted in hours from it.
    constexpr int64_t HOUR = 3600, START = 1'000'000'000;
    constexpr struct {
        int hoursPassed, endOfPeriod;
        bool isGiven;
    } VIDEOS[] = {
        {5, 24, true},   // the client has asked five hours ago whether there is one
        {0, 24, false},  // one in a period
        {0, 48, false},  // which hasn't begun
        {20, 49, true},  // a day after that first question, but not after the first video
        {0, -400, false}, {0, 49, false},
    };
    for (const auto& [hoursPassed, endOfPeriod, isGiven] : VIDEOS) {
        PassTime(static_cast<double>(hoursPassed * HOUR));
        const std::string fields = R"({"periodEnd":)" + std::to_string(START + endOfPeriod * HOUR) + "}";
        EXPECT_EQ(IsDone(Do("video", fields.c_str())), isGiven) << hoursPassed << " " << endOfPeriod;
    }
}

TEST_F(MuseumTest, TheHermitageTakesAnyArtifactWhileItStands) {
    // Armour has no ordinary place at this museum level, so a success below can only come from the
    // hermitage.
    for (int id = 0; id < 3; ++id) GiveArtifact(id, ArtifactCategory::ARMOR, 2, 5);
    const auto isExhibited = [this](int id) {
        const std::string fields = R"({"bonusExhibitCategory":"wonder_hermitage","artId":)" + std::to_string(id) + "}";
        return IsDone(Do("activate", fields.c_str()));
    };
    Build("9", "wonder_hermitage", R"({"wonderHelper":{"nextState":"state_construction"}})");
    EXPECT_FALSE(isExhibited(0));
    // Saving under the same key turns the building site into the finished wonder. It has two
    // places, so the third artifact is refused.
    Build("9", "wonder_hermitage", R"({"wonderHelper":{"nextState":"state_finished"}})");
    EXPECT_TRUE(isExhibited(0));
    EXPECT_TRUE(isExhibited(1));
    EXPECT_FALSE(isExhibited(2));
    EXPECT_EQ(ToJson(Record()["artBon"]), R"({"WONDER_HERMITAGE":[0,1]})");
    // Another wonder under key 9 means that the hermitage is gone. Its two artifacts must return
    // to the inventory rather than vanish with it, which makes three again.
    Build("9", "wonder_pyramid", R"({"wonderHelper":{"nextState":"state_finished"}})");
    const JsonValue record = Record();
    EXPECT_EQ(record["artAct"].Count(), 0);
    EXPECT_EQ(record["artInv"].Count(), 3);
}

TEST_F(MuseumTest, RestoringTakesMaterialsAndTimeAndGivesBackWhatIsLeft) {
    GiveArtifact(7, ArtifactCategory::WEAPON, 1, 1);  // 15 supplies, an hour
    Set("ARTIFACT_SUPPLIES", 60);
    const char* artifact = R"({"artId":7})";
    EXPECT_EQ(Do("upquality", artifact)["data"]["endTime"].ToLong(), 1'000'003'600);
    EXPECT_EQ(Held("ARTIFACT_SUPPLIES"), 45);
    EXPECT_FALSE(IsDone(Do("upquality", artifact)));
    // Stopped before any time has passed, the restoration gives back all 15 supplies.
    EXPECT_TRUE(IsDone(Do("stopup", artifact)));
    EXPECT_EQ(Held("ARTIFACT_SUPPLIES"), 60);
    Do("upquality", artifact);
    // After 11 seconds only 7 of the 15 supplies come back: 45 + 7 = 52.
    PassTime(11);
    EXPECT_TRUE(IsDone(Do("stopup", artifact)));
    EXPECT_EQ(Held("ARTIFACT_SUPPLIES"), 52);
    // A login ends what is due, and names it once.
    Do("upquality", artifact);
    PassTime(3600);
    const JsonValue record = Record();
    EXPECT_EQ(ToJson(record["upgradedArt"]), "[7]");
    EXPECT_EQ(Read(record["artInv"]).front().quality, ArtifactQuality::REMARKABLE);
    EXPECT_EQ(Record()["upgradedArt"].Count(), 0);
    // The client's crowns end the next one, once.
    Set("ARTIFACT_UNLOCK1", 2);
    // The balance left from above, 52 - 15 = 37, still covers this restoration.
    Do("upquality", artifact);
    EXPECT_EQ(Change("artQualInc", R"({"artifact":7})")["status_code"].ToInt(), Status::OK);
    // The first change has already ended the restoration, so a repeated one finds nothing to end
    // and the quality rises by a single step.
    EXPECT_NE(Change("artQualInc", R"({"artifact":7})")["status_code"].ToInt(), Status::OK);
    EXPECT_EQ(Read(Record()["artInv"]).front().quality, ArtifactQuality::EXCEPTIONAL);
}

TEST_F(MuseumTest, BonusesAreImprovedForBlueprintsAndOneIsRerolled) {
    GiveArtifact(0, ArtifactCategory::WEAPON, 2, 1);
    GiveArtifact(1, ArtifactCategory::LEGENDARY, 3, 101);
    Set("ARTIFACT_LEVELUP1", 2);  // what the second level costs
    const auto isDone = [this](const char* command, const char* fields) {
        return Change(command, fields)["status_code"].ToInt() == Status::OK;
    };
    EXPECT_FALSE(isDone("uplevel", R"({"artId":0,"mod":2,"amt":0})"));  // locked
    EXPECT_TRUE(isDone("uplevel", R"({"artId":0,"mod":1,"amt":0})"));
    EXPECT_FALSE(isDone("uplevel", R"({"artId":0,"mod":1,"amt":0})"));
    EXPECT_EQ(Held("ARTIFACT_LEVELUP1"), 0);
    // The same bonus may be rerolled again, but after that no other bonus of this artifact, and
    // none of a legendary one. The level bought above stays through both rerolls.
    EXPECT_TRUE(isDone("rerollMod", R"({"artId":0,"modIdx":1})"));
    EXPECT_TRUE(isDone("rerollMod", R"({"artId":0,"modIdx":1})"));
    EXPECT_FALSE(isDone("rerollMod", R"({"artId":0,"modIdx":0})"));
    EXPECT_FALSE(isDone("rerollMod", R"({"artId":1,"modIdx":0})"));
    const game::Artifact artifact = Read(Record()["artInv"]).front();
    EXPECT_EQ(artifact.modifiers[1].level, 2);
    EXPECT_EQ(artifact.rerolledModNum, 2);
    // GiveArtifact gave the ids 1 to 5, and 2 was in the rerolled place. It isn't checked here, as
    // the second reroll may bring it back.
    for (const int32_t other : {1, 3, 4, 5})
        EXPECT_NE(artifact.modifiers[1].modifierId, other);  // it has these already
}

TEST_F(MuseumTest, BrokenArtifactsPayWhatTheyAreWorthUpToTheLimit) {
    for (int id = 0; id < 4; ++id) GiveArtifact(id, ArtifactCategory::WEAPON, 3, 1);
    // All four artifacts are built alike, so the worth of one stands for each of them.
    const game::Artifact one = Read(Record()["artInv"]).front();
    const auto& leveling = MuseumRules::Get().leveling;
    Set("MYSTERIOUS_FRAGMENT", 0);
    // The id 2 is listed twice but pays once, hence three times the worth below and not four.
    EXPECT_TRUE(IsDone(Do("destroy", R"({"artIds":[0,1,2,2]})")));
    EXPECT_EQ(Held("MYSTERIOUS_FRAGMENT"), 3 * one.Renown(leveling));
    EXPECT_EQ(Held("ARTIFACT_LEVELUP1"), 3 * one.Worth(leveling));
    // With room for only 20 more fragments, the payment is cut at the limit, and the artifact is
    // gone all the same, as the last request shows.
    Set("MYSTERIOUS_FRAGMENT", MuseumRules::Get().currencyLimit - 20);
    EXPECT_TRUE(IsDone(Do("destroy", R"({"artIds":[3]})")));
    EXPECT_EQ(Held("MYSTERIOUS_FRAGMENT"), MuseumRules::Get().currencyLimit);
    EXPECT_FALSE(IsDone(Do("destroy", R"({"artIds":[3]})")));
}

TEST_F(MuseumTest, FragmentsGatherAtTheRateOfTheMuseum) {
    Record();  // time counts from the first login
    Set("MYSTERIOUS_FRAGMENT", 0);
    EXPECT_TRUE(IsDone(Do("harvest")));
    // Harvesting empties the store, so the amounts held add up. The second wait is over 27,000
    // hours and would yield more than 388,000 fragments at 14 an hour, but the store stops at 280,
    // which makes 294 in all.
    const std::pair<int, int> harvests[] = {{3600, 14}, {100'000'000, 14 + 280}};  // level 3: 14 an hour, room for 280
    for (const auto& [seconds, held] : harvests) {
        PassTime(seconds);
        EXPECT_TRUE(IsDone(Do("harvest")));
        EXPECT_EQ(Held("MYSTERIOUS_FRAGMENT"), held) << seconds;
    }
}

TEST_F(MuseumTest, SpeedUpsEndARestoration) {
    GiveArtifact(7, ArtifactCategory::WEAPON, 0, 1);  // five minutes
    Set("ARTIFACT_SUPPLIES", 60);
    Database(folder / "data/players.db")
        .Run("INSERT INTO inventory VALUES (?, 'archive_speedup_generic!1', 2, 0)", ownerId);
    Do("upquality", R"({"artId":7})");
    const JsonValue action = FromJson(R"({"type":"consumable","action":"update","key":"","data":{"action":"speed_up",
        "targetType":"artifact","targetId":"7","consumables":{"archive_speedup_generic!1":1}}})");
    const std::string batch = ToJson(JsonValue::MakeMap({{"actions", JsonValue::MakeList({action})}}));
    const JsonValue reply = owner->Ask("users/" + owner->id + "/batch", batch)["data"]["results"][0];
    // The clock hasn't moved, so an end time equal to its start means that the restoration is over
    // now. One of the two speed-ups covers the five minutes.
    EXPECT_EQ(reply["data"]["archiveMessages"]["artifact!7"].ToLong(), 1'000'000'000) << ToJson(reply);
    EXPECT_EQ(Read(Record()["artInv"]).front().quality, ArtifactQuality::STANDARD);
}

}  // namespace
}  // namespace gameserver
