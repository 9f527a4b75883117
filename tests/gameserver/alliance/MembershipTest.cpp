/*
 * Checks how alliances are founded, found, joined, led and left. The steps go through the server's
 * requests, and afterwards the sync data of the players shows whether membership, rank, crowns or
 * mail have changed. Database writes only stand in for what would take long to reach, such as a
 * rating or a full alliance. Within a test the steps build on each other, so their order can't be
 * changed freely.
 */
#include "gameserver/alliance/AllianceFixture.h"

namespace gameserver {
namespace {

TEST_F(AllianceServerTest, FoundingChecksWhatTheClientSends) {
    // Each entry spoils one key of otherwise valid settings. Crest numbers are tried on both sides
    // of their range, and a name of blanks alone is as wrong as none.
    const struct {
        const char* key;
        JsonValue value;
    } WRONG[] = {{"clanName64", ""},
                 {"clanName64", game::Util::Base64Encode("  ")},
                 {"crest", 36},
                 {"crest", -1},
                 {"privacy", "OPEN"},
                 {"ratingRequirement", -100},
                 {"motto64", game::Util::Base64Encode(std::string(200, 'x'))}};
    // Settings are built anew for each entry, so an earlier mistake doesn't carry over. No attempt
    // may succeed, or the ones after it would fail merely because Ada is a member.
    for (const auto& [key, value] : WRONG) {
        JsonValue settings = Settings("Bridge & Sons");
        settings.Set(key, value);
        EXPECT_EQ(Found(ada, settings), "") << key;
    }
    JsonValue settings = Settings("Bridge & Sons");
    const std::string motto = R"(C:\u00e4 \\ "/")";
    settings.Set("motto64", game::Util::Base64Encode(motto));
    const std::string alliance = Found(ada, settings);
    ASSERT_NE(alliance, "");
    EXPECT_EQ(Found(ada, Settings("Another")), "") << "a member founds none";
    const JsonValue sync = ada.Sync();
    EXPECT_EQ(sync["allianceId"].ToText(), alliance);
    // The founder leads, with 3 as the highest rank.
    EXPECT_EQ(sync["allianceRank"].ToInt(), 3);
    EXPECT_EQ(game::Util::Base64Decode(sync["alliance"]["name64"].ToText()), "Bridge & Sons");
    EXPECT_EQ(game::Util::Base64Decode(sync["alliance"]["motto64"].ToText()), motto);
    EXPECT_EQ(sync["alliance"]["memberCount"].ToInt(), 1);
    EXPECT_EQ(bob.Sync()["allianceId"].ToInt(), -1);
    EXPECT_EQ(bob.Do("alliance/" + alliance + "/update", ToJson(Settings("Mine"))), Status::NOT_IN_ALLIANCE);
}

// Their badges show it.
TEST_F(AllianceServerTest, MembersAreListedWithTheirLeague) {
    const std::string alliance = Found(ada, Settings("Badges"));
    // The rating is set directly, and the league and division in the member list must follow from
    // it: 800 gives 1 and 1.
    Database(folder / "data/players.db").Run(("UPDATE players SET rating = 800 WHERE id = " + ada.id).c_str());
    const std::string url = ada.base + "v2/alliance/" + alliance + "?user=" + ada.id + "&token=" + ada.token;
    const JsonValue member = FromJson(engine::Http::Fetch({.url = url}).body)["data"]["alliance"]["memberData"][0];
    EXPECT_EQ(member["league"].ToInt(-1), 1);
    EXPECT_EQ(member["division"].ToInt(-1), 1);
}

TEST_F(AllianceServerTest, SearchingTakesWildcardsAsTheyStand) {
    Found(ada, Settings("100% Oak"));
    Found(bob, Settings("Under_score"));
    // What is passed as more is put in right behind the search text, so it has to begin with a
    // comma.
    const auto count = [&](const char* part, const char* more = "") {
        return cleo.Ask("alliance/search", fmt::format(R"({{"search_like":"{}"{}}})", part, more))["data"]["alliances"]
            .Count();
    };
    // The name has a capital O, so case doesn't matter in a search.
    EXPECT_EQ(count("oak"), 1);
    // Both characters are wildcards in an SQL LIKE pattern. Taken as such they would match both
    // names and give 2 instead of 1.
    EXPECT_EQ(count("%"), 1);
    EXPECT_EQ(count("_"), 1);
    EXPECT_EQ(count(""), 2);
    // Both alliances have the language English and a rating requirement of 0, so either filter
    // leaves none.
    EXPECT_EQ(count("", R"(,"language":"Deutsch")"), 0);
    EXPECT_EQ(count("", R"(,"min_rating_requirement":100)"), 0);
}

TEST_F(AllianceServerTest, JoiningGoesByPrivacyMedalsAndRoom) {
    const std::string alliance = Found(ada, Settings("Door", "CLOSED"));
    const std::string join = "alliance/" + alliance + "/join";
    // Each change starts again from settings that are public and require nothing. Setting the
    // requirement to 3000 therefore also opens the closed alliance, and setting the privacy
    // afterwards takes the requirement back to 0.
    const auto change = [&](const char* key, const JsonValue& value) {
        JsonValue settings = Settings("Door");
        settings.Set(key, value);
        ASSERT_EQ(ada.Do("alliance/" + alliance + "/update", ToJson(settings)), Status::OK);
    };
    EXPECT_EQ(bob.Do(join), Status::ALLIANCE_CLOSED);
    change("ratingRequirement", 3000);
    EXPECT_EQ(bob.Do(join), Status::TOO_FEW_MEDALS);
    change("privacy", "PUBLIC");
    EXPECT_EQ(bob.Do("alliance/9999/join"), Status::UNKNOWN_ALLIANCE);
    EXPECT_EQ(bob.Do(join), Status::OK);
    EXPECT_EQ(bob.Do(join), Status::NOT_IN_ALLIANCE) << "in one already";

    Database database(folder / "data/players.db");
    // The loop adds 48 members, 2 to 49. With Ada and Bob that makes 50, and there is no place for
    // Cleo.
    for (int i = 2; i < 50; ++i)
        database.Run("INSERT INTO players (created, alliance) VALUES (0, ?)", std::stoll(alliance));
    EXPECT_EQ(cleo.Do(join), Status::ALLIANCE_FULL);
}

TEST_F(AllianceServerTest, TheJoinBonusComesOnce) {
    const std::string alliance = Found(ada, Settings("Bonus"));
    const std::string path = "alliance/" + alliance;
    const auto crowns = [&] { return bob.Sync()["crownsAndStarter"]["serverCrowns"].ToInt(); };
    const int32_t before = crowns();
    // The fallback is true, so a missing field would fail the check rather than pass as false.
    EXPECT_FALSE(bob.Sync()["hasJoinedAlliance"].ToBool(true));
    // Both rounds expect the same sum. In the second, a bonus paid again would show as twice the
    // amount.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(bob.Do(path + "/join"), Status::OK);
        EXPECT_EQ(crowns(), before + Rules()["alliances"]["joinBonus"].ToInt());
        EXPECT_EQ(bob.Do(path + "/leave", R"({"target_id":)" + bob.id + "}"), Status::OK);
    }
    EXPECT_TRUE(bob.Sync()["hasJoinedAlliance"].ToBool());
}

TEST_F(AllianceServerTest, APrivateAllianceDecides) {
    const std::string alliance = Found(ada, Settings("Private", "PRIVATE"));
    const std::string join = "alliance/" + alliance + "/join";
    // OK only means that the request was taken; Bob is no member yet, as the -1 shows.
    EXPECT_EQ(bob.Do(join, R"({"message":"please"})"), Status::OK);
    EXPECT_EQ(bob.Sync()["allianceId"].ToInt(), -1);
    EXPECT_EQ(bob.Do(join), Status::ALREADY_ASKED_TO_JOIN);
    EXPECT_EQ(bob.Do(alliance, "accept", bob), Status::NOT_IN_ALLIANCE) << "accepts himself";
    EXPECT_EQ(ada.Do(alliance, "accept", cleo), Status::DECLINED) << "has not asked";
    // A rejection removes the request, otherwise the next one would be refused as a second.
    EXPECT_EQ(ada.Do(alliance, "reject", bob), Status::OK);
    EXPECT_EQ(bob.Do(join), Status::OK) << "may ask again";
    EXPECT_EQ(cleo.Do(join), Status::OK);
    EXPECT_EQ(ada.Do(alliance, "accept", bob), Status::OK);
    // An accepted member starts at rank 0, which isn't enough to accept others.
    EXPECT_EQ(bob.Rank(), 0);
    EXPECT_EQ(bob.Do(alliance, "accept", cleo), Status::RANK_TOO_LOW);
    // Cleo's request is still open here. Founding her own alliance ends it, so Ada has nothing
    // left to accept.
    Found(cleo, Settings("Own"));
    EXPECT_EQ(ada.Do(alliance, "accept", cleo), Status::DECLINED) << "the request ended with the founding";
}

TEST_F(AllianceServerTest, RanksRuleThoseBelow) {
    const std::string alliance = Found(ada, Settings("Ranks"));
    for (const Member* member : {&bob, &cleo}) member->Do("alliance/" + alliance + "/join");
    // Each step starts from the ranks that the one before it left. Members can raise others up to
    // their own rank, and can't remove anyone of the same or a higher one. Raising someone from 2
    // to 3 hands the lead over: Ada drops from 3 to 2 in that step. A rank of -1 means no
    // alliance.
    const struct {
        const Member* who;
        const char* operation;
        const Member* whom;
        int32_t status;
        int32_t ranks[3];  // of Ada, Bob and Cleo, afterwards
    } STEPS[] = {{&bob, "promote", &cleo, Status::RANK_TOO_LOW, {3, 0, 0}},
                 {&ada, "promote", &bob, Status::OK, {3, 1, 0}},
                 {&bob, "promote", &cleo, Status::OK, {3, 1, 1}},
                 {&bob, "kick", &cleo, Status::RANK_TOO_LOW, {3, 1, 1}},
                 {&ada, "demote", &cleo, Status::OK, {3, 1, 0}},
                 {&ada, "demote", &cleo, Status::DECLINED, {3, 1, 0}},
                 {&ada, "promote", &bob, Status::OK, {3, 2, 0}},
                 {&ada, "promote", &bob, Status::OK, {2, 3, 0}},
                 {&ada, "kick", &bob, Status::RANK_TOO_LOW, {2, 3, 0}},
                 {&bob, "kick", &cleo, Status::OK, {2, 3, -1}},
                 {&cleo, "kick", &ada, Status::NOT_IN_ALLIANCE, {2, 3, -1}}};
    // The ranks of all three are compared after each step, so a refused one must leave them
    // untouched.
    for (const auto& [who, operation, whom, status, ranks] : STEPS) {
        EXPECT_EQ(who->Do(alliance, operation, *whom), status) << operation;
        EXPECT_EQ(ada.Rank(), ranks[0]) << operation;
        EXPECT_EQ(bob.Rank(), ranks[1]) << operation;
        EXPECT_EQ(cleo.Rank(), ranks[2]) << operation;
    }
    EXPECT_EQ(bob.Do("alliance/" + alliance + "/leave", R"({"target_id":)" + bob.id + "}"), Status::OK);
    EXPECT_EQ(ada.Rank(), 3) << "the next in rank follows the leader";
    // Ada is the last member, so the alliance ends with her leaving and its number is no longer
    // known.
    EXPECT_EQ(ada.Do("alliance/" + alliance + "/leave", R"({"target_id":)" + ada.id + "}"), Status::OK);
    EXPECT_EQ(cleo.Do("alliance/" + alliance + "/join"), Status::UNKNOWN_ALLIANCE) << "disbanded";
}

TEST_F(AllianceServerTest, LeadersWriteToAll) {
    const std::string alliance = Found(ada, Settings("Mail"));
    bob.Do("alliance/" + alliance + "/join");
    const std::string mail = R"({"subject":"War","message":"at dawn"})", path = "alliance/" + alliance + "/leaderMail";
    // Bob has the lowest rank, which isn't enough. A mail with an empty subject is declined even
    // from the leader.
    EXPECT_EQ(bob.Do(path, mail), Status::RANK_TOO_LOW);
    EXPECT_EQ(ada.Do(path, R"({"subject":""})"), Status::DECLINED);
    EXPECT_EQ(ada.Do(path, mail), Status::OK);
    EXPECT_NE(ToJson(bob.Sync()["mailbox"]).find("at dawn"), std::string::npos);
    // Cleo never joined, so the mail must not reach her.
    EXPECT_EQ(ToJson(cleo.Sync()["mailbox"]).find("at dawn"), std::string::npos);
}

}  // namespace
}  // namespace gameserver
