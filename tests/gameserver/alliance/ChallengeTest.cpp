/*
 * Checks to whom, and for how long, a challenge opens the challenger's city. Ada founds the
 * alliance and challenges, Bob is her ally and Cleo stays outside. Battles aren't fought here:
 * their rows are written straight into the database, and the tests then ask the server over HTTP
 * what it makes of them.
 */
#include "gameserver/alliance/AllianceFixture.h"

namespace gameserver {
namespace {

class ChallengeServerTest : public AllianceServerTest {
  protected:
    // The members below are initialised before this body runs, so the alliance exists when Bob
    // joins. Ada is given a stored model because MayAttack looks for one in the server's answer.
    ChallengeServerTest() {
        bob.Do("alliance/" + alliance + "/join");
        stored.Run("INSERT INTO blobs (player, type, data, boosts) VALUES (?, 'model', '{\"number\":7}', 0)", ada.id);
    }
    int32_t Challenge(int layout = 0) const {
        return ada.Do("challengeBase/create", fmt::format(R"({{"message":"","layoutIndex":{}}})", layout));
    }
    JsonValue FetchCity(const Member& attacker) const {
        const std::string url =
            attacker.base + "v2/cities/" + ada.id + "/challenge/0?user=" + attacker.id + "&token=" + attacker.token;
        return FromJson(engine::Http::Fetch({.url = url}).body);
    }
    // Permission is read from the presence of the model, so a refused request and an answer
    // without a city count alike.
    bool MayAttack(const Member& attacker) const { return FetchCity(attacker)["data"].Has("model"); }
    void AddAttack(const Member& attacker, bool isSettled) {
        // The start time is copied from the challenge, so Challenge must have succeeded before;
        // otherwise the subquery finds no row and yields NULL.
        stored.Run(
            "INSERT INTO battles (attacker, defender, key, started, ranked, settled, record, replay) "
            "VALUES (?, ?, 'key', (SELECT created FROM challenges), 0, ?, '{\"stars\":3}', '')",
            attacker.id, ada.id, isSettled);
    }
    int CountResults(const Member& reader) const {
        return reader.Ask("challengeBase/attackResults", R"({"userId":)" + ada.id + "}")["data"]["attacks"].Count();
    }

    std::string alliance = Found(ada, Settings("Practice"));
    // A connection of the test's own, for changes that no request of a player could make.
    Database stored{folder / "data/players.db"};
};

TEST_F(ChallengeServerTest, EachAllyAttacksOnceWithinADay) {
    // Layouts on both sides of the valid range are refused, and the check after them shows that
    // neither attempt left a challenge behind.
    EXPECT_NE(Challenge(-1), Status::OK);
    EXPECT_NE(Challenge(99), Status::OK);
    EXPECT_FALSE(MayAttack(bob)) << "before there is a challenge";
    ASSERT_EQ(Challenge(), Status::OK);
    EXPECT_TRUE(MayAttack(bob));
    EXPECT_GT(FetchCity(bob)["data"]["alliance_laws"].Count(), 0);
    EXPECT_FALSE(MayAttack(ada)) << "the challenger";
    EXPECT_FALSE(MayAttack(cleo)) << "somebody in no alliance";

    // The row of a battle doesn't use up Bob's attack yet. Its first event does, and only settling
    // it makes the result visible.
    AddAttack(bob, false);
    EXPECT_TRUE(MayAttack(bob)) << "he has only watched the countdown run out";
    stored.Run("INSERT INTO battle_events VALUES ((SELECT id FROM battles), 0, 1, '{\"eventType\":3,\"troop\":{}}')");
    EXPECT_FALSE(MayAttack(bob)) << "even while the battle goes on";
    EXPECT_EQ(CountResults(bob), 0);
    stored.Run("UPDATE battles SET settled = 1");
    EXPECT_EQ(CountResults(bob), 1);
    EXPECT_EQ(CountResults(cleo), 0) << "results are for members";

    ASSERT_EQ(Challenge(), Status::OK);
    // With the earlier battle gone, nothing but the age of the new challenge can close the city to
    // Bob.
    stored.Run("DELETE FROM battles");
    EXPECT_TRUE(MayAttack(bob));
    // 86400 seconds are exactly one day, so a challenge of that age is already over.
    stored.Run("UPDATE challenges SET created = created - 86400");
    EXPECT_FALSE(MayAttack(bob)) << "a day later";
}

TEST_F(ChallengeServerTest, ItEndsWhenTheChallengerLeaves) {
    Challenge();
    // Leaving takes the permission away and joining again restores it, as the challenge itself
    // still runs. When Ada leaves, Bob loses it although he is still a member.
    bob.Do("alliance/" + alliance + "/leave", R"({"target_id":)" + bob.id + "}");
    EXPECT_FALSE(MayAttack(bob));
    bob.Do("alliance/" + alliance + "/join");
    EXPECT_TRUE(MayAttack(bob));
    ada.Do("alliance/" + alliance + "/leave", R"({"target_id":)" + ada.id + "}");
    EXPECT_FALSE(MayAttack(bob));
}

}  // namespace
}  // namespace gameserver
