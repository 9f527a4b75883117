/*
 * Checks the alliance chat over HTTP: who may read and write, which messages are accepted, what
 * the history keeps and how troop donations travel with it. A Reader signs in with Start, which
 * sets its password and returns the history; after that Fetch brings news and Write sends a line.
 * The donation tests add a second path, in which a donor first promises through an alliance
 * request, then gives through a batch action, and the requester takes what has arrived. Floods of
 * lines are put into the database directly, past the limits that hold for clients.
 */
#include "engine/net/Http.h"
#include "gameserver/alliance/AllianceFixture.h"
#include "social/chat/ChatTime.h"

namespace gameserver {
namespace {

class ChatServerTest : public AllianceServerTest {
  protected:
    // Signs every request in, as a client does.
    struct Reader {
        // Both are references, so a Reader must not outlive the fixture or its player.
        const ChatServerTest& test;
        const Member& who;
        std::string password = "first";

        // A form makes the request a POST, an empty one a GET. The session goes into the address
        // and the password into the digest login, so a test can get one of them wrong while the
        // other is right.
        engine::HttpResponse Send(const std::string& path, const std::string& form, const std::string& user) const {
            return engine::Http::Fetch({.url = test.server->Address() + "chat/chat/" + path + "?sessionId=" + who.token,
                                        .method = form.empty() ? engine::HttpMethod::Get : engine::HttpMethod::Post,
                                        .headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
                                        .body = form,
                                        .login = engine::HttpLogin::Digest,
                                        .user = user,
                                        .password = password});
        }
        engine::HttpResponse Send(const std::string& path, const std::string& form = {}) const {
            return Send(path, form, who.id);
        }
        // The password is sent in the form and used for the login too. Later requests must use the
        // same one, or they are answered with 401.
        JsonValue Start() const { return FromJson(Send("users", "password=" + password).body); }
        // Messages are handed out once: a second call right afterwards has none. Tests that check
        // several things keep the first answer.
        JsonValue Fetch() const { return FromJson(Send("channels/" + test.alliance).body); }
        int Write(const std::string& fields) const { return Send("channels/" + test.alliance, fields).status; }
    };

    // Taken from the server's clock, since messages with a time long past are refused. The server
    // counts milliseconds and the offset seconds: 5000 with an offset of 1 becomes 5.0 + 1 = 6.0
    // before it is turned into text.
    std::string Time(int offset = 0) const {
        return game::ToChatTimeText(static_cast<double>(ada.Sync()["time"].ToLong()) / 1000 + offset);
    }

    std::string alliance = Found(ada, Settings("Talk"));
    Reader first{*this, ada}, second{*this, bob}, stranger{*this, cleo};
};

TEST_F(ChatServerTest, AMessageReachesEachMemberOnceAndNobodyElse) {
    // Bob joins before he signs in, so that he is allowed to and finds the line about his joining
    // in the history.
    bob.Do("alliance/" + alliance + "/join");
    first.Start();
    EXPECT_EQ(second.Start()[0]["messageType"].ToText(), "JOIN_MESSAGE");
    // The form claims Bob's id and, decoded, the name "[L1_2] Bob", although Ada's session sends
    // it. The server must put its own values in place of both.
    const std::string time = Time(),
                      text = "messageType=STANDARD&message=hello&username=%5BL1_2%5D%20Bob&userId=" + bob.id +
                             "&time=" + time;
    EXPECT_EQ(first.Write(text), 200);
    // Sent again with the same time, the message is accepted but not stored twice, so a client may
    // repeat it when no answer came. Bob finds one message below.
    EXPECT_EQ(first.Write(text), 200) << "its answer was lost";
    const JsonValue news = second.Fetch()["messages"];
    ASSERT_EQ(news.Count(), 1);
    EXPECT_EQ(news[0]["user"].ToText(), ada.id) << "whoever it says that it is";
    EXPECT_EQ(news[0]["username"].ToText(), "[LE_E] ") << "she is in no league";
    EXPECT_EQ(news[0]["time"].ToText(), time);
    EXPECT_EQ(second.Fetch()["messages"].Count(), 0);

    // Cleo is in no alliance yet, which gives 403 for signing in as well as for reading.
    EXPECT_EQ(stranger.Send("users", "password=x").status, 403);
    EXPECT_EQ(stranger.Send("channels/" + alliance).status, 403);
    // With an alliance of her own she can sign in, but the channel of another one is now answered
    // with 400.
    const std::string other = Found(cleo, Settings("Elsewhere"));
    stranger.password = "x";
    EXPECT_EQ(stranger.Start().Count(), 0);
    EXPECT_EQ(stranger.Send("channels/" + alliance).status, 400);
    // Ada's valid session and id with another password.
    Reader thief{*this, ada, "guess"};
    EXPECT_EQ(thief.Send("channels/" + alliance).status, 401) << "a session alone isn't enough";
}

TEST_F(ChatServerTest, ClientsSendOnlyTheirOwnKinds) {
    first.Start();
    const std::string time = "&message=x&time=" + Time();
    // These kinds are refused from a client even though the rest of the form is in order; the time
    // is a current one.
    for (const char* kind : {"KICKED_MESSAGE", "JOIN_REQUEST", "CHALLENGE_BASE_ENTRY", "GIFT_MESSAGE", "NONSENSE"})
        EXPECT_EQ(first.Write("messageType=" + std::string(kind) + time), 400) << kind;
    // Once decoded, the url names a host other than the server, which is refused.
    EXPECT_EQ(first.Write("messageType=REPLAY&url=http%3A%2F%2Felsewhere%2F1" + time), 400);
    EXPECT_EQ(first.Write("messageType=STANDARD&message=x&time=5"), 400) << "long ago";
    // Here only the length of 600 characters is at odds with an accepted message.
    EXPECT_EQ(first.Write("messageType=STANDARD&message=" + std::string(600, 'x') + "&time=" + Time()), 400);
}

TEST_F(ChatServerTest, OneMemberCannotFillTheHistory) {
    constexpr int LINES_A_MINUTE = 30;
    bob.Do("alliance/" + alliance + "/join");
    first.Start();
    second.Start();
    int written = 0;
    // The loop allows one attempt more than the limit. After 30 accepted lines the 31st must fail
    // and leave the count at 30; were it accepted, the count would be 31 and the check below would
    // fail. The offset gives each line its own time, so none passes as a repetition of the one
    // before.
    while (written <= LINES_A_MINUTE && first.Write("messageType=STANDARD&message=spam&time=" + Time(written)) == 200)
        ++written;
    EXPECT_EQ(written, LINES_A_MINUTE);
    // The limit is counted for each member, so Bob can still write.
    EXPECT_EQ(second.Write("messageType=STANDARD&message=hello&time=" + Time()), 200);

    // Nor can several together.
    Database database(folder / "data/players.db");
    // Written to the table directly, 300 lines each for Ada and Cleo. Bob's next line goes through
    // the server again, and both of his must still be there.
    for (int line = 0; line < 600; ++line)
        database.Run(
            "INSERT INTO chat (alliance, sender, time, type, text, extras) VALUES (?, ?, ?, 'REPLAY', '', '{}')",
            alliance, line % 2 ? ada.id : cleo.id, std::to_string(line));
    EXPECT_EQ(second.Write("messageType=STANDARD&message=bye&time=" + Time(1)), 200);
    auto kept = database.Query("SELECT count(*) FROM chat WHERE sender = ? AND type = 'STANDARD'", bob.id);
    ASSERT_TRUE(kept.Next());
    EXPECT_EQ(kept.Number(0), 2) << "what others wrote stays";
}

TEST_F(ChatServerTest, AMessageStaysInOneLine) {
    first.Start();
    // Each byte of a line break becomes one blank. %0A%0A gives two, and so does %C2%85, the two
    // bytes of U+0085 in UTF-8.
    EXPECT_EQ(first.Write("messageType=STANDARD&message=a%0A%0Ab%C2%85c&time=" + Time()), 200);
    EXPECT_EQ(first.Fetch()["messages"][0]["message"].ToText(), "a  b  c");
    // Blanks are all that is left of this message, so it counts as empty.
    EXPECT_EQ(first.Write("messageType=STANDARD&message=%0A%0A%0A&time=" + Time(1)), 400) << "it says nothing";
}

TEST_F(ChatServerTest, RequestsStayWhateverElseIsWritten) {
    bob.Do("alliance/" + alliance + "/join");
    first.Start();
    first.Write("messageType=TROOP_REQUEST&message=help&capacity=4&time=" + Time());
    // More lines than the history holds, all later than the request.
    for (int line = 0; line < 120; ++line)
        Database(folder / "data/players.db")
            .Run(
                "INSERT INTO chat (alliance, sender, time, type, text, extras) VALUES (?, ?, ?, 'STANDARD', 'x', '{}')",
                alliance, ada.id, std::to_string(line));
    const JsonValue history = second.Start();
    // 100 ordinary lines and the request, which isn't counted among them and keeps its place at
    // the front.
    EXPECT_EQ(history.Count(), 101);
    EXPECT_EQ(history[0]["messageType"].ToText(), "TROOP_REQUEST");
}

TEST_F(ChatServerTest, PassersByCannotPushOutWhatMembersWrote) {
    first.Start();
    EXPECT_EQ(first.Write("messageType=STANDARD&message=hello&time=" + Time()), 200);
    // Each round would leave at least one line if the server kept what it writes about joining and
    // leaving, so fewer than 60 lines show that it drops some of them.
    for (int i = 0; i < 60; ++i) {
        bob.Do("alliance/" + alliance + "/join");
        bob.Do("alliance/" + alliance + "/leave", R"({"target_id":)" + bob.id + "}");
    }
    const JsonValue lines = first.Start();
    EXPECT_LT(lines.Count(), 60);
    EXPECT_EQ(lines[0]["message"].ToText(), "hello");

    // Nor can any number of accounts that ask to join.
    Database database(folder / "data/players.db");
    // There is only this one alliance, so the statement needs no condition. From here on joining
    // leaves a request instead of a membership.
    database.Run("UPDATE alliances SET privacy = 'PRIVATE'");
    for (int i = 0; i < 500; ++i)
        database.Run(
            "INSERT INTO chat (alliance, sender, time, type, text, extras) VALUES (?, ?, ?, 'JOIN_REQUEST', 'x', '{}')",
            alliance, cleo.id, std::to_string(i));
    // A request through the server itself follows the 500 inserted ones. Ada's line must still
    // come first in a history of limited length.
    bob.Do("alliance/" + alliance + "/join");
    const JsonValue all = first.Start();
    EXPECT_LT(all.Count(), 200);
    EXPECT_EQ(all[0]["message"].ToText(), "hello");
}

// Starts with Bob and Cleo in Ada's alliance, Ada and Bob signed in to the chat, and an open
// request of Ada's for troops that take up 4 places.
class DonationServerTest : public ChatServerTest {
  protected:
    // The order matters: Bob can sign in only as a member, and Ada can write only once she has
    // signed in.
    DonationServerTest() {
        for (const Member* member : {&bob, &cleo}) member->Do("alliance/" + alliance + "/join");
        for (const Reader* reader : {&first, &second}) reader->Start();
        first.Write("messageType=TROOP_REQUEST&message=help&capacity=4&time=" + requestTime);
    }
    // Reserves room in the request. Without a requester it is Ada's, and a test may pass a level
    // that doesn't exist.
    JsonValue Promise(const Member& donor, int room, const Member* requester = nullptr, int level = 1) {
        // The fulfillment is JSON within a JSON string, hence the escaped quotes; the doubled
        // braces are those of fmt. Level 1 arrives as {"troopType":"soldier","level":1}.
        return donor.Ask("alliance/" + alliance + "/troopRequest",
                         fmt::format(R"({{"requesterId":{},"requestTime":"{}","amount":{},)"
                                     R"("fulfillment":"{{\"troopType\":\"soldier\",\"level\":{}}}"}})",
                                     requester ? requester->id : ada.id, requestTime, room, level))["data"];
    }
    // The step is "give" for the donor and "take" for the requester. The donation's id is passed
    // on just as the server sent it.
    int32_t Move(const Member& who, const char* step, const JsonValue& donation) {
        return Act(who, "troopDonation", JsonValue::MakeMap({{"step", step}, {"id", donation}}))["status_code"].ToInt();
    }

    // Read once and kept, because Ada's id followed by this time is the key by which the server
    // names the request.
    std::string requestTime = Time();
};

TEST_F(DonationServerTest, OneOfTwoGetsTheLastPlace) {
    // The request has 4 places. Bob can't promise 5, but he can promise 3, which leaves 1; Cleo's
    // 2 are then too many and her 1 fills it.
    EXPECT_EQ(Promise(ada, 1)["success"].ToInt(), 0) << "to oneself";
    EXPECT_EQ(Promise(bob, 5)["success"].ToInt(), 0) << "no room for so much";
    EXPECT_EQ(Promise(bob, 1, nullptr, 999)["success"].ToInt(), 0) << "no such soldier";
    const JsonValue given = Promise(bob, 3);
    EXPECT_EQ(given["success"].ToInt(), 1);
    // Despite its name the field holds the room left over, 4 - 3 = 1.
    EXPECT_EQ(given["troops_donated"].ToInt(), 1) << "the room that is still open";
    EXPECT_EQ(given["troops_donated_by_me"].ToInt(), 1);
    EXPECT_EQ(Promise(cleo, 2)["success"].ToInt(), 0);
    const JsonValue last = Promise(cleo, 1);
    EXPECT_EQ(last["success"].ToInt(), 1);

    // A promise only reserves room. The requester receives nothing until its donor gives, and
    // nobody else can give it, nor the donor twice.
    EXPECT_EQ(first.Fetch()["myFulfillments"].Count(), 0) << "promised only";
    EXPECT_EQ(Move(cleo, "give", given["donation"]), Status::DECLINED) << "Bob's";
    EXPECT_EQ(Move(bob, "give", given["donation"]), Status::OK);
    EXPECT_EQ(Move(bob, "give", given["donation"]), Status::DECLINED) << "twice";
    JsonValue news = first.Fetch();
    EXPECT_EQ(news["myFulfillments"].Count(), 1);
    // Cleo's promise already counts although she hasn't given yet: 4 - 3 - 1 = 0. The request is
    // only deleted after her gift.
    EXPECT_EQ(news["fulfillmentUpdates"][0]["amount"].ToInt(), 0);
    EXPECT_EQ(Move(cleo, "give", last["donation"]), Status::OK);
    news = first.Fetch();
    EXPECT_EQ(news["fulfillmentDeletions"][0].ToText(), ada.id + requestTime) << "it is full";
    EXPECT_EQ(news["myFulfillments"].Count(), 2) << "until they are taken";
    // Only the first troop is tried, as the loop ends after one pass. Bob's attempt is answered
    // with OK but removes nothing, so the count is what proves it.
    for (const JsonValue& troop : news["myFulfillments"].Items()) {
        EXPECT_EQ(Move(bob, "take", FromJson(troop.ToText())["id"]), Status::OK);
        EXPECT_EQ(first.Fetch()["myFulfillments"].Count(), 2) << "somebody else takes nothing";
        break;
    }
    for (const JsonValue& troop : news["myFulfillments"].Items()) Move(ada, "take", FromJson(troop.ToText())["id"]);
    EXPECT_EQ(first.Fetch()["myFulfillments"].Count(), 0);
}

TEST_F(DonationServerTest, ABumpedRequestKeepsItsDonations) {
    // Promised and given at once, so one of the four places is taken before the request moves.
    Move(bob, "give", Promise(bob, 1)["donation"]);
    const std::string newTime = Time(1);
    EXPECT_EQ(first
                  .Send("channels/" + alliance + "/bump",
                        "messageType=TROOP_REQUEST&newMessage=more&oldTime=" + requestTime + "&newTime=" + newTime)
                  .status,
              200);
    // The key contains the time, so a bump looks like a new request and a deleted one. The new one
    // has 4 - 1 = 3 places open, which shows that Bob's donation went along.
    const JsonValue news = second.Fetch();
    EXPECT_EQ(news["fulfillmentUpdates"].Count(), 1);
    EXPECT_EQ(news["fulfillmentUpdates"][0]["messageKey"].ToText(), ada.id + newTime);
    EXPECT_EQ(news["fulfillmentUpdates"][0]["amount"].ToInt(), 3);
    EXPECT_EQ(news["fulfillmentDeletions"][0].ToText(), ada.id + requestTime);
    // The removal takes effect on Bob's running session too; he doesn't have to sign in again to
    // be refused.
    ada.Do(alliance, "kick", bob);
    EXPECT_EQ(second.Send("channels/" + alliance).status, 403);
}

}  // namespace
}  // namespace gameserver
