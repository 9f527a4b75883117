/*
 * Plays several devices against a running server to check how cities follow accounts, link codes
 * and tokens, and how wrong guesses are counted. Device keeps the name and the current token of
 * one installation, sends platform requests with them and then opens a city on the game server.
 * Because the tests change who a device belongs to, the order of their requests matters: many
 * expectations hold only between two particular logins. The last tests cover developer logs,
 * secrets in stored files and analytics records.
 */
#include <gtest/gtest.h>

#include "gameserver/ServerFixture.h"
#include "services/platform/ZelTypes.h"

// Accounts that move between devices, and what nobody gets by guessing.
namespace gameserver {
namespace {

using game::ZelErrorCode;

// A device that is logged in to the platform.
struct Device {
    // Each device starts as a guest. A second Device with the same name stands for the same
    // installation started again without its token, which several tests use.
    Device(const GameServer& server, std::string name) : base(server.Address() + "krb/"), device(std::move(name)) {
        token = Ask("guest")["token"].ToText();
    }
    // The result; the code is kept.
    JsonValue Ask(const std::string& operation, JsonValue body = JsonValue::MakeMap()) {
        body.Set("token", token);
        body.Set("device", device);
        const JsonValue data = Post(base + "platform/" + operation, ToJson(body))["data"];
        // The fallback of -1 keeps a reply without an error code from reading as 0. Each request
        // overwrites code, and City and LogInToGame make one too, so a test must look at code
        // before it opens a city.
        code = ZelErrorCode{data["errorCode"].ToInt(-1)};
        // An answer may bring a new token, and later requests must use that one. A test that plays
        // a lost answer has to put the old token back by hand.
        if (data["result"].Has("token")) token = data["result"]["token"].ToText();
        return data["result"];
    }
    ZelErrorCode LogIn(const std::string& user, const std::string& password, bool isSwitch = false) {
        Ask("login", JsonValue::MakeMap({{"name", user}, {"password", password}, {"switch", isSwitch}}));
        return code;
    }
    // The city that the game server opens for this device.
    int64_t City(int64_t asked = -1) {
        const JsonValue reply = LogInToGame(asked);
        // A refusal comes back as the negated status, so a test can tell it from a city's id and
        // compare it with, for example, -Status::LOGIN_AGAIN.
        return reply["data"]["userId"].ToLong(-reply["status_code"].ToLong());
    }
    JsonValue LogInToGame(int64_t asked = -1) {
        const JsonValue login = JsonValue::MakeMap({{"playerId", asked},
                                                    {"uniqueDeviceId", device},
                                                    {"auth_info", Ask("user")["zelsn"]},
                                                    {"platform_token", token}});
        return Post(base + "login", ToJson(login));
    }
    std::string base, device, token;
    ZelErrorCode code{};
};

TEST_F(ServerTest, MovesACityByNameAndPassword) {
    Device first(*server, "first"), second(*server, "second");
    const int64_t city = first.City(), other = second.City();
    ASSERT_GT(city, 0);
    ASSERT_NE(city, other);
    // Nobody has the name ada yet. The short password is refused, and the next login founds the
    // account with this device's city. After that the device belongs to ada, so another name is
    // refused as well.
    EXPECT_EQ(first.LogIn("ada", "123"), ZelErrorCode::CODE_BAD_NAME_OR_PASSWORD);
    EXPECT_EQ(first.LogIn("ada", "secret words"), ZelErrorCode::Success);
    EXPECT_EQ(first.LogIn("ada", "secret words"), ZelErrorCode::Success);  // the answer may have got lost
    EXPECT_EQ(first.LogIn("another name", "secret words"), ZelErrorCode::CODE_WRONG_NAME_OR_PASSWORD);
    EXPECT_EQ(first.City(city), city);

    // The second device has a city of its own, so logging in to an account with another one needs
    // the player's consent, which is the switch flag.
    EXPECT_EQ(second.LogIn("ada", "secret words"), ZelErrorCode::CODE_USING_ZelSN_USER_NEED_RESOLVE);
    EXPECT_EQ(second.City(), other);  // until the player has said so
    EXPECT_EQ(second.LogIn("ada", "secret words", true), ZelErrorCode::Success);
    // The game may end before the player has chosen one of the two.
    EXPECT_EQ(second.City(other), other);
    EXPECT_TRUE(second.LogInToGame(other)["data"]["other_city"].ToBool());
    EXPECT_FALSE(second.LogInToGame(city)["data"]["other_city"].ToBool());
    EXPECT_EQ(second.City(), city);

    // After logging out, the device begins a new city, and finds the old one again.
    second.Ask("logout");
    // Logging out cuts the device from its user, so the same name now gets a third city and not
    // one of the two before.
    Device again(*server, "second");
    const int64_t fresh = again.City();
    EXPECT_NE(fresh, city);
    EXPECT_NE(fresh, other);
    EXPECT_EQ(again.LogIn("ada", "secret words", true), ZelErrorCode::Success);
    EXPECT_EQ(again.City(), city);
}

TEST_F(ServerTest, ASlipInANameFoundsNoAccount) {
    Device first(*server, "first"), second(*server, "second");
    const int64_t city = first.City();
    ASSERT_EQ(first.LogIn("queen-of-rome", "secret words"), ZelErrorCode::Success);
    // With the existing flag, an unknown name is reported instead of founding an account, as a
    // plain login would do. This lambda returns the code because it needs more fields than LogIn
    // sends.
    const auto enter = [&second](const std::string& name, const std::string& password) {
        second.Ask("login",
                   JsonValue::MakeMap({{"name", name}, {"password", password}, {"switch", true}, {"existing", true}}));
        return second.code;
    };
    EXPECT_EQ(enter("queen-of-roma", "secret words"), ZelErrorCode::CODE_UNKNOWN_NAME);
    EXPECT_EQ(enter("Queen-of-Rome", "other words"), ZelErrorCode::CODE_WRONG_NAME_OR_PASSWORD);
    EXPECT_EQ(enter("Queen-of-Rome", "secret words"), ZelErrorCode::Success);
    EXPECT_EQ(second.City(), city);
    // Capitals don't give a guesser more tries.
    for (const char* name : {"Queen-of-Rome", "QUEEN-OF-ROME", "queen-Of-Rome", "queen-of-Rome"})
        EXPECT_EQ(Device(*server, "thief").LogIn(name, "guessed"), ZelErrorCode::CODE_WRONG_NAME_OR_PASSWORD);
    EXPECT_EQ(Device(*server, "thief").LogIn("qUeen-of-rome", "secret words"), ZelErrorCode::CODE_TOO_MANY_TRIES);
}

TEST_F(ServerTest, GivesNoCityToWhoGuesses) {
    Device owner(*server, "owner"), thief(*server, "thief");
    const int64_t city = owner.City();
    ASSERT_EQ(owner.LogIn("ada", "secret words"), ZelErrorCode::Success);
    const std::string number = owner.Ask("user")["zelsn"].ToText();

    // The number alone opens nothing, nor does it with another user's token.
    for (const std::string& token : {std::string(), thief.token, std::string("x")}) {
        const JsonValue login = JsonValue::MakeMap(
            {{"uniqueDeviceId", "thief"}, {"auth_info", number}, {"platform_token", token}, {"playerId", city}});
        EXPECT_EQ(Post(thief.base + "login", ToJson(login))["status_code"].ToInt(),
                  token == thief.token ? Status::LOGIN_AGAIN : Status::FORBIDDEN);
    }
    // Five wrong passwords are answered as wrong; the sixth try is turned away even with the right
    // one. The owner logs in from another device in between and isn't held up by them.
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(thief.LogIn("ada", "guess " + std::to_string(i), true), ZelErrorCode::CODE_WRONG_NAME_OR_PASSWORD);
    EXPECT_EQ(thief.LogIn("ada", "secret words", true), ZelErrorCode::CODE_TOO_MANY_TRIES);
    EXPECT_EQ(owner.LogIn("ada", "secret words"), ZelErrorCode::Success) << "others' guesses don't lock the owner out";
    for (int i = 0; i < 5; ++i) {
        thief.Ask("restore", JsonValue::MakeMap({{"code", "GUESS"}}));
        EXPECT_EQ(thief.code, ZelErrorCode::CODE_WRONG_LINK_CODE);
    }
    // The code is real, but the five wrong ones before it have used up the thief's tries.
    const JsonValue code = owner.Ask("backup")["code"];
    thief.Ask("restore", JsonValue::MakeMap({{"code", code}}));
    EXPECT_EQ(thief.code, ZelErrorCode::CODE_TOO_MANY_TRIES);
    EXPECT_NE(thief.City(), city);
}

TEST_F(ServerTest, TakesALinkCodeOnce) {
    Device first(*server, "first"), second(*server, "second"), third(*server, "third");
    const int64_t city = first.City(), other = second.City();
    const JsonValue code = JsonValue::MakeMap({{"code", first.Ask("backup")["code"]}});
    for (int tries = 0; tries < 2; ++tries) {  // the first answer may have got lost
        // The same device may repeat the code and succeeds again, while a third device can't use
        // it any more.
        second.Ask("restore", code);
        EXPECT_EQ(second.code, ZelErrorCode::Success);
    }
    EXPECT_TRUE(second.LogInToGame(other)["data"]["other_city"].ToBool());
    // Both calls are needed: the first is answered with LOGIN_AGAIN because the device has changed
    // its user, and the second opens the city.
    EXPECT_EQ(second.City(city), -Status::LOGIN_AGAIN) << "the device is another user's now";
    EXPECT_EQ(second.City(city), city);
    third.Ask("restore", code);
    EXPECT_EQ(third.code, ZelErrorCode::CODE_WRONG_LINK_CODE);
}

// A slow server's answer with the new token never arrives: neither the old city nor the new one may be lost.
TEST_F(ServerTest, ADeviceKeepsItsUserWithoutTheLastToken) {
    Device first(*server, "first"), second(*server, "second");
    const int64_t city = first.City(), other = second.City();
    ASSERT_EQ(first.LogIn("ada", "secret words"), ZelErrorCode::Success);
    // Started again under its old name, the device gets its guest user back, and with it the same
    // city.
    Device again(*server, "second");
    EXPECT_EQ(again.City(other), other);
    const std::string old = again.token;
    again.LogIn("ada", "secret words", true);
    // Putting the old token back plays the lost answer: the server has moved the device to ada,
    // but the device doesn't know. The old token is unknown by now, and asking as a guest under
    // the device's name brings a new one with which both cities can be reached.
    again.token = old;
    EXPECT_TRUE(again.Ask("enter").IsMap());
    EXPECT_EQ(again.code, ZelErrorCode::CODE_UNKNOWN_TOKEN);
    again.Ask("guest");
    EXPECT_EQ(again.City(other), other);
    EXPECT_EQ(again.City(city), city);
}

TEST_F(ServerTest, AnAccountTakesOverACityByItsCode) {
    Device phone(*server, "phone"), desktop(*server, "desktop");
    const int64_t city = phone.City();
    desktop.LogIn("ada", "secret words");
    const JsonValue login = desktop.LogInToGame()["data"];
    const std::string own = login["userId"].ToText(), number = desktop.Ask("user")["zelsn"].ToText();
    // Each call sends the desktop's number and current token in the body, and in the address the
    // user id and session from its first login. The key differs because the two paths expect the
    // code under different names.
    const auto ask = [&](const std::string& path, const char* key, const std::string& code) {
        const JsonValue body = JsonValue::MakeMap(
            {{"network", "HVKITE"}, {"network_id", number}, {"network_token", desktop.token}, {key, code}});
        return Post(desktop.base + "v2/users/" + own + path + "?user=" + own + "&token=" + login["session"].ToText(),
                    ToJson(body));
    };
    const std::string code = phone.Ask("backup")["code"].ToText();
    EXPECT_FALSE(ask("/linktoken", "token", "WRONGCODE")["data"].Has("existing_network"));
    // This only looks up whose city the code belongs to. The code isn't used up by it, as linking
    // with it below still works.
    EXPECT_EQ(ask("/linktoken", "token", code)["data"]["existing_network_id"].ToLong(), city);
    const auto isLinked = [&](const std::string& tried) {
        return ask("/network/login", "link_code", tried)["data"]["linked"].ToBool();
    };
    EXPECT_FALSE(isLinked("WRONGCODE"));
    EXPECT_TRUE(isLinked(code));
    EXPECT_NE(phone.City(), city) << "it has moved";

    const std::string next = phone.Ask("backup")["code"].ToText();
    // One wrong code went to /linktoken and one to /network/login before, so these three make
    // five. The successful link in between didn't clear the count, and the valid new code is
    // refused.
    for (int i = 0; i < 3; ++i) EXPECT_FALSE(isLinked("WRONGCODE"));
    EXPECT_FALSE(isLinked(next)) << "there were five wrong tries";
    EXPECT_EQ(desktop.City(), city);
}

TEST_F(ServerTest, AnswersDevelopersOnlyOnRequest) {
    const char* log = R"({"name":"1_battle_log.csv","data":"H4sI"})";
    EXPECT_NE(OtherPlayer(*server, "one").Ask("replaylogs", log)["status_code"].ToInt(), Status::OK);
    // The setting is given when the server starts, so it takes a restart to turn the answer
    // around. The same log is refused before and accepted after.
    StopServer();
    StartServer(false, true);
    EXPECT_EQ(OtherPlayer(*server, "two").Ask("replaylogs", log)["status_code"].ToInt(), Status::OK);
}

TEST_F(ServerTest, StoresNoSecretInTheClear) {
    Device device(*server, "installation-0815");
    device.City();
    device.LogIn("ada", "secret words");
    const std::string code = device.Ask("backup")["code"].ToText();
    // The server is stopped before its files are read, so that they are complete and no longer
    // changing.
    StopServer();
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder / "data")) {
        if (!entry.is_regular_file()) continue;
        std::ifstream file(entry.path(), std::ios::binary);
        const std::string bytes(std::istreambuf_iterator<char>(file), {});
        // The device's name counts as a secret too, since a guest request with it is enough to get
        // the device's user back. An empty token or code would be found in every file, so the test
        // also fails if one was never given.
        for (const std::string& secret : {device.device, device.token, code, std::string("secret words")})
            EXPECT_EQ(bytes.find(secret), bytes.npos) << entry.path() << " holds " << secret;
    }
}

TEST_F(ServerTest, KeepsAnalyticsRecords) {
    const auto send = [this](const std::string& body) {
        return engine::Http::Fetch({.url = server->Address() + "firehose",
                                    .method = engine::HttpMethod::Post,
                                    .headers = {{"Content-Type", "application/json"}},
                                    .body = body})
            .body;
    };
    const std::string record = R"({"Data":"eyJhIjoiMSJ9"})";  // {"a":"1"}
    // The replies are searched for a piece of text instead of being parsed: a good record must
    // bring 200, and one whose data isn't Base64 must be called damaged.
    EXPECT_NE(send(R"({"DeliveryStreamName":"live-test","Records":[)" + record + "]}").find("200"), std::string::npos);
    EXPECT_NE(send(R"({"DeliveryStreamName":"live-test","Records":[{"Data":"???"}]})").find("damaged"),
              std::string::npos);
    std::string many = R"({"DeliveryStreamName":"live-test","Records":[)" + record;
    // One record and 500 more make 501, and the request is refused for their number although each
    // record is valid by itself.
    for (int i = 0; i < 500; ++i) many += "," + record;
    EXPECT_NE(send(many + "]}").find("too many"), std::string::npos);
}

}  // namespace
}  // namespace gameserver
