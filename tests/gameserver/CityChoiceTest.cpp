/*
 * Plays several devices as Player objects against one real server and checks which city each of
 * them opens afterwards. A Player starts as a guest, logs in, and may then meet another city
 * through a code or an account; Link finds that city and leaves it in m_other as an open question,
 * which Keep or Load answers. Send is the one way out to the server, so a loss can be planned for
 * any request by its number. The tables of Step hold the meetings and disturbances, and the tests
 * combine them in loops. Since only m_stored and the token survive a start, calling Start last
 * shows what a player really owns.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "features/accounts/Accounts.h"
#include "gameserver/ServerFixture.h"
#include "services/platform/ZelTypes.h"

// Players who choose between two cities, because of a code or an account, while the connection fails or the game ends
// at any step: nobody's city is lost or becomes another player's.
namespace gameserver {
namespace {

using game::ZelErrorCode;

constexpr const char* PASSWORD = "secret words";

// OnlyOnce: the game repeats the request, and gets an answer then.
enum class Loss { Request, Answer, OnlyOnce };
// Leaves the whole step from within Send, so that what would have followed the lost request is
// skipped, as in a game that hears nothing more.
struct NoAnswer {};

// The game's side of logins and accounts. Its token and its city's number outlive the running game.
class Player {
  public:
    // The device is already logged in when the constructor returns; a later Start of the tests
    // only opens the same city again and tells its number.
    Player(const GameServer& server, std::string name) : device(std::move(name)), m_base(server.Address() + "krb/") {
        Start();
    }

    // Starts the program anew, and returns the city that opens.
    int64_t Start() {
        // Forgets a city that was asked for but never opened, so a failed Load or TakeOver doesn't
        // outlast the running game.
        m_city = m_stored;
        if (Ask("enter") == ZelErrorCode::CODE_UNKNOWN_TOKEN) Ask("guest");
        return LogIn();
    }
    std::string ShowCode() {
        // Ask overwrites m_result each time, so the code has to be read before the next request.
        Ask("backup");
        return m_result["code"].ToText();
    }
    void EnterCode(const std::string& code) {
        if (Ask("restore", JsonValue::MakeMap({{"code", code}})) == ZelErrorCode::Success) Connect();
    }
    void UseAccount(const std::string& name) {
        JsonValue login = JsonValue::MakeMap({{"name", name}, {"password", PASSWORD}});
        ZelErrorCode code = Ask("login", login);
        // The first login goes without "switch". Only when the platform wants the conflict
        // resolved is the same login repeated with it, which costs one more request that can be
        // lost.
        login.Set("switch", true);
        if (code == ZelErrorCode::CODE_USING_ZelSN_USER_NEED_RESOLVE) code = Ask("login", login);
        if (code == ZelErrorCode::Success) Connect();
    }
    // "Try again", if a login had no answer.
    void GoOn() {
        // LogIn empties the session before its first request, so an empty one means that a login
        // was cut off. A loss anywhere else leaves the session in place, and nothing is repeated.
        if (m_session.empty()) LogIn();
    }
    // As a player with an account, who keeps it and gets the other device's city.
    void TakeOver(const std::string& code) {
        // The city's number is taken from this reply, because the one to the takeover is only read
        // for "linked". If the takeover isn't confirmed, m_city stays as it was.
        const int64_t given = AskNetwork("linktoken", {{"token", code}})["existing_network_id"].ToLong(-1);
        if (!AskNetwork("network/login", {{"link_code", code}})["linked"].ToBool()) return;
        m_city = given;
        LogIn();
    }
    void Connect() {
        // Comes before Link, which sends the number as its network_id: a code or an account may
        // have put the device under another user.
        ReadUser();
        Link();
    }
    bool IsAsked() const { return m_other != -1; }
    // Closes the question before asking. If the account holds yet another city by now, the reply
    // opens a new question with that one.
    void Keep() { Link(std::exchange(m_other, -1)); }
    void Load() {
        // Only m_city changes here. m_stored follows when the server has accepted the login, so
        // after a refusal the next start opens the old city.
        m_city = std::exchange(m_other, -1);
        LogIn();
    }

    std::string device, token, number;  // number: the platform's user
    // Requests that still get through before one is lost; negative means that none will be. With
    // 2, two pass, the third is lost, and the count ends at -1, so the later ones pass again.
    int requestsUntilLoss = -1;
    Loss loss{};

  private:
    JsonValue Send(const std::string& path, const JsonValue& body) {
        const std::string url = m_base + path, text = ToJson(body);
        if (requestsUntilLoss < 0 || requestsUntilLoss-- > 0) return Post(url, text);
        // With Loss::Answer the server has carried out the request although the player never
        // learns of it. With OnlyOnce it gets the same URL and body twice, including the same
        // request number, and must cope with the repetition.
        if (loss != Loss::Request) Post(url, text);
        if (loss != Loss::OnlyOnce) throw NoAnswer();
        return Post(url, text);
    }
    ZelErrorCode Ask(const std::string& operation, JsonValue body = JsonValue::MakeMap()) {
        body.Set("token", token);
        body.Set("device", device);
        const JsonValue data = Send("platform/" + operation, body)["data"];
        m_result = data["result"];
        // A reply without a token leaves the old one in use.
        if (m_result.Has("token")) token = m_result["token"].ToText();
        return ZelErrorCode{data["errorCode"].ToInt(-1)};
    }
    void ReadUser() {
        if (Ask("user") == ZelErrorCode::Success) number = m_result["zelsn"].ToText();
    }
    JsonValue AskNetwork(const std::string& path, std::initializer_list<JsonValue::Member> members) {
        JsonValue body = JsonValue::MakeMap(members);
        body.Set("network", "HVKITE");
        body.Set("network_id", number);
        body.Set("network_token", token);
        // The number grows with each call, so two different requests never share one: r1, r2 and
        // so on.
        return Send(
            fmt::format("v2/users/{0}/{1}?user={0}&token={2}&request=r{3}", m_city, path, m_session, ++m_requests),
            body)["data"];
    }
    // Without an argument it only asks whether there is another city. With one it sends
    // "overwrite" and names the city that the player has rejected, so the server can tell whether
    // that is still the one in question.
    void Link(int64_t rejected = -1) {
        m_other = AskNetwork("network/login",
                             {{"overwrite", rejected != -1}, {"existing_network_id", rejected}})["existing_network_id"]
                      .ToLong(-1);
    }
    // Returns the city's number, the negated status if the server refuses, or -1 if five tries
    // weren't enough. Callers can therefore compare the result with a city or with
    // -Status::UNKNOWN_PLAYER.
    int64_t LogIn() {
        m_session.clear();
        constexpr int MOST_TRIES = 5;
        for (int tries = 0; tries < MOST_TRIES; ++tries) {
            // Read again in each try, since the user may be another one after a reply that demands
            // a new login.
            ReadUser();
            const JsonValue reply = Send("login", JsonValue::MakeMap({{"playerId", m_city},
                                                                      {"uniqueDeviceId", device},
                                                                      {"auth_info", number},
                                                                      {"platform_token", token}}));
            const int32_t status = reply["status_code"].ToInt();
            if (status == Status::LOGIN_AGAIN) continue;
            if (status != Status::OK && status != Status::PLAYER_RESTORED) return -status;
            m_city = m_stored = reply["data"]["userId"].ToLong();
            // The reply already names the restored city, which is stored, but the session comes
            // from one more login with that number.
            if (status == Status::PLAYER_RESTORED) continue;
            m_session = reply["data"]["session"].ToText();
            // A question from before this login is void. It is opened again only if the server
            // still reports another city.
            m_other = -1;
            if (reply["data"]["other_city"].ToBool()) Link();
            return m_city;
        }
        return -1;
    }

    std::string m_base, m_session;
    JsonValue m_result;
    // m_city is the one that the next login asks for, m_stored the last one that a login
    // confirmed.
    int64_t m_city = -1, m_stored = -1, m_other = -1;  // other: the one in the question that is open
    int m_requests = 0;
};

struct Step {
    const char* name;
    // A plain function pointer, so the lambdas can't capture anything; the account's name is
    // handed in because it differs from run to run.
    void (*run)(Player& ada, Player& bob, const std::string& account);
    // Set if the step moves her city to an account, after which her own device may fail to open
    // it.
    bool takesOver = false;
};

// How Bob meets Ada's city.
const Step MEETINGS[] = {
    {"her code", [](Player& ada, Player& bob, const std::string&) { bob.EnterCode(ada.ShowCode()); }},
    {"her account",
     [](Player& ada, Player& bob, const std::string& account) {
         // She goes first, so that the account already has her city when he logs in. PlayWithLoss
         // answers questions for Bob alone.
         ada.UseAccount(account);
         bob.UseAccount(account);
     }},
    {"her code, for his account",
     [](Player& ada, Player& bob, const std::string& account) {
         bob.UseAccount(account);
         bob.TakeOver(ada.ShowCode());
     },
     true},
};

// What happens after one of his requests was lost.
const Step NEXT_STEPS[] = {
    {"a new start", [](Player&, Player& bob, const std::string&) { bob.Start(); }},
    {"another name", [](Player&, Player& bob, const std::string& account) { bob.UseAccount("bob-" + account); }},
    {"another code", [](Player& ada, Player& bob, const std::string&) { bob.EnterCode(ada.ShowCode()); }},
    {"an account for her", [](Player& ada, Player&, const std::string& account) { ada.UseAccount("new-" + account); }},
};

class CityChoiceTest : public ServerTest {
  protected:
    CityChoiceTest() {
        // The first test plays 18 combinations, each once for every request that can be lost, with
        // two or three new players a time on the same server.
        constexpr int64_t ENOUGH_PLAYERS = 10'000;
        StopServer();
        StartServer(false, false, ENOUGH_PLAYERS);
    }
    // False if Bob has lost no request, as there were fewer.
    bool PlayWithLoss(const Step& meeting, bool isKeeping, bool hasMoved, int requests, Loss loss, const Step& next) {
        // Fresh names keep the runs apart, as they share the server: the first has "ada1", "bob1"
        // and "account1".
        const std::string number = std::to_string(++runs), account = "account" + number;
        Player ada(*server, "ada" + number), bob(*server, "bob" + number);
        // Gives Bob a city that came from another device, before any loss is planned.
        if (hasMoved) {
            Player oldDevice(*server, "old" + number);
            bob.EnterCode(oldDevice.ShowCode());
            bob.Load();
        }
        const int64_t hers = ada.Start(), his = bob.Start();
        // A refused login would show up here as a negative number.
        EXPECT_GT(std::min(hers, his), 0);
        // Repeats, because keeping a city can lead to the next question.
        const auto choose = [isKeeping](Player& player) {
            while (player.IsAsked()) isKeeping ? player.Keep() : player.Load();
        };
        // Set after the preparations, so that request 0 is the first one of the meeting.
        bob.requestsUntilLoss = requests;
        bob.loss = loss;
        try {
            meeting.run(ada, bob, account);
            choose(bob);
        } catch (const NoAnswer&) {
            // The count is negative by now, so this login can't be lost as well. A question that
            // is still open waits until after the next step.
            bob.GoOn();
        }
        // If meeting and choice need four requests, 0 to 3 each lose one and leave -1. With 4 the
        // count stops at 0, and the run is given up.
        if (std::exchange(bob.requestsUntilLoss, -1) >= 0) return false;
        next.run(ada, bob, account);
        choose(bob);
        bob.Start();
        choose(bob);
        const int64_t opened = bob.Start(), left = ada.Start();
        EXPECT_FALSE(bob.IsAsked());
        // Her city is right for him only if he chose to load it or his account took it over; after
        // "keep" in the other meetings it has to be his own.
        EXPECT_TRUE(opened == his || (opened == hers && (!isKeeping || meeting.takesOver))) << opened;
        // Once his account has taken over her city, her device opens it no more.
        EXPECT_TRUE(left == hers || (opened == hers && meeting.takesOver)) << left;
        return true;
    }

    int runs = 0;
};

TEST_F(CityChoiceTest, NobodyLosesACityByALostRequest) {
    for (const Step& meeting : MEETINGS)
        for (const bool isKeeping : {true, false})
            for (const Loss loss : {Loss::Request, Loss::Answer, Loss::OnlyOnce})
                for (int requests = 0;; ++requests) {
                    // Both values come from the same counter. As 4 and 3 have no common divisor,
                    // twelve runs in a row bring each next step together with each hasMoved.
                    const Step& next = NEXT_STEPS[runs % std::size(NEXT_STEPS)];
                    const bool hasMoved = runs % 3 == 0;
                    SCOPED_TRACE(fmt::format("{}, {}{}, request {} lost ({}), then {}", meeting.name,
                                             isKeeping ? "keep" : "load", hasMoved ? ", moved before" : "", requests,
                                             static_cast<int>(loss), next.name));
                    if (!PlayWithLoss(meeting, isKeeping, hasMoved, requests, loss, next)) break;
                }
}

// What others do while Bob is asked.
const Step MEANWHILE[] = {
    {"nothing", [](Player&, Player&, const std::string&) {}},
    {"an account for her", [](Player& ada, Player&, const std::string& account) { ada.UseAccount(account); }},
    {"an account for him", [](Player&, Player& bob, const std::string& account) { bob.UseAccount(account); }},
    {"his game ends", [](Player&, Player& bob, const std::string&) { bob.Start(); }},
    {"her game ends", [](Player& ada, Player&, const std::string&) { ada.Start(); }},
};

TEST_F(CityChoiceTest, ACodeTakesNothingFromWhoShowedIt) {
    for (const Step& meanwhile : MEANWHILE)
        for (const bool isKeeping : {true, false}) {
            SCOPED_TRACE(fmt::format("{}, {}", meanwhile.name, isKeeping ? "keep" : "load"));
            const std::string number = std::to_string(++runs);
            Player ada(*server, "ada" + number), bob(*server, "bob" + number);
            const int64_t hers = ada.Start(), his = bob.Start();
            bob.EnterCode(ada.ShowCode());
            // Without an open question, Keep would only ask for one and Load would log in with -1.
            ASSERT_TRUE(bob.IsAsked());
            meanwhile.run(ada, bob, "account" + number);
            isKeeping ? bob.Keep() : bob.Load();
            // An account's city opens only with its name and password.
            const bool isHers = !isKeeping && meanwhile.name != std::string("an account for her");
            EXPECT_EQ(bob.Start(), isHers ? hers : his);
            EXPECT_FALSE(bob.IsAsked());
            EXPECT_EQ(ada.Start(), hers);
            EXPECT_FALSE(ada.IsAsked());
        }
}

// Earlier servers made a device that had entered a code the other one's guest at once. Its player may still be asked.
TEST_F(CityChoiceTest, AQuestionFromBeforeAnUpdateCostsNoCity) {
    // The first two are taken by their place in MEANWHILE, so its order matters. They run with Eve
    // in Bob's role, which makes her the one who takes over the city.
    const Step since[] = {
        MEANWHILE[0],
        MEANWHILE[1],
        {"a takeover of her city", [](Player& ada, Player& bob, const std::string&) { bob.TakeOver(ada.ShowCode()); },
         true},
    };
    for (const Step& step : since)
        for (const bool isKeeping : {true, false})
            for (const bool isNewStart : {true, false}) {
                SCOPED_TRACE(fmt::format("{}, {}{}", step.name, isKeeping ? "keep" : "load",
                                         isNewStart ? " after a new start" : ""));
                const std::string number = std::to_string(++runs);
                Player ada(*server, "ada" + number), bob(*server, "bob" + number), eve(*server, "eve" + number);
                const int64_t hers = ada.Start(), his = bob.Start();
                eve.UseAccount("eve" + number);
                {
                    Database database(folder / "data/players.db");
                    // Puts Bob's token and device under Ada's user, as those servers did, while
                    // his stored city stays his own. The rows are found by what Recognise makes of
                    // the secret.
                    database.Run("UPDATE user_tokens SET user = ? WHERE secret = ?", ada.number,
                                 Recognise("platform:", bob.token));
                    database.Run("UPDATE device_users SET user = ? WHERE secret = ?", ada.number,
                                 Recognise("device:", bob.device));
                }
                bob.Connect();
                ASSERT_TRUE(bob.IsAsked());
                step.run(ada, eve, "account" + number);
                if (isNewStart) EXPECT_EQ(bob.Start(), his);
                // The step may have ended the offer, so a question is no longer certain here.
                if (bob.IsAsked()) isKeeping ? bob.Keep() : bob.Load();
                const int64_t opened = bob.Start();
                EXPECT_FALSE(bob.IsAsked());
                EXPECT_TRUE(opened == his || (!isKeeping && opened == hers)) << opened;
                EXPECT_EQ(step.takesOver ? eve.Start() : ada.Start(), hers);
                // An account of his own has to keep the city that he has now, whichever it is,
                // without a new question.
                bob.UseAccount("bob" + number);
                EXPECT_FALSE(bob.IsAsked());
                EXPECT_EQ(bob.Start(), opened);
                EXPECT_EQ(step.takesOver ? eve.Start() : ada.Start(), hers);
            }
}

// His city stays on his device while a third player's account takes over the one that he is offered.
TEST_F(CityChoiceTest, AnOfferEndsWithItsCity) {
    Player ada(*server, "ada"), bob(*server, "bob"), eve(*server, "eve");
    const int64_t hers = ada.Start(), his = bob.Start();
    bob.EnterCode(ada.ShowCode());
    eve.UseAccount("eve");
    eve.TakeOver(ada.ShowCode());
    EXPECT_EQ(bob.Start(), his);
    EXPECT_FALSE(bob.IsAsked());
    EXPECT_EQ(eve.Start(), hers);
    // Her device still asks for the city that it has stored, and the server no longer knows it as
    // hers.
    EXPECT_EQ(ada.Start(), -Status::UNKNOWN_PLAYER);
}

// While she is asked, another device replaces the account's city: "Load" doesn't open one that she hasn't seen.
TEST_F(CityChoiceTest, LoadingOpensOnlyTheCityThatWasShown) {
    Player ada(*server, "ada"), bob(*server, "bob"), eve(*server, "eve");
    ada.Start();
    const int64_t his = bob.Start(), eves = eve.Start();
    // The order counts: Ada's city becomes the account's, and the two others are asked about it.
    for (Player* player : {&ada, &bob, &eve}) player->UseAccount("rome");
    bob.Keep();
    eve.Load();
    // Load has closed the old question, so this one comes from its login and is about Bob's city.
    ASSERT_TRUE(eve.IsAsked());
    EXPECT_EQ(eve.Start(), eves);
    eve.Load();
    EXPECT_EQ(eve.Start(), his);
    EXPECT_FALSE(eve.IsAsked());
}

// Two devices log in to an account, and both are asked. Both keep their city, the second one against the first one's.
TEST_F(CityChoiceTest, KeepingACityReplacesOnlyTheOneThatWasShown) {
    Player ada(*server, "ada"), bob(*server, "bob"), eve(*server, "eve");
    const int64_t hers = ada.Start(), his = bob.Start(), eves = eve.Start();
    for (Player* player : {&ada, &bob, &eve}) player->UseAccount("rome");
    bob.Keep();
    EXPECT_FALSE(bob.IsAsked());
    // Names Ada's city as the rejected one, but Bob's has replaced it, so nothing is overwritten
    // and she is asked again.
    eve.Keep();
    EXPECT_TRUE(eve.IsAsked());
    EXPECT_EQ(eve.Start(), eves);
    eve.Load();
    EXPECT_EQ(eve.Start(), his);
    // The device whose city was replaced goes on with it until its player chooses.
    EXPECT_EQ(ada.Start(), hers);
    EXPECT_TRUE(ada.IsAsked());
    EXPECT_EQ(bob.Start(), his);
}

}  // namespace
}  // namespace gameserver
