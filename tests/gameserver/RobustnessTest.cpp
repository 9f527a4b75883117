/*
 * Puts the server under strain and checks that it keeps its players' data and goes on serving. The
 * tests send oversized or endless requests, connect hundreds of players, fill the disk, and damage
 * the database, its copies or the client's saves file. Those that touch the database stop the
 * server first, change the file, start it again and point the client to the new address, then look
 * at the next login for the saved number and the sign of a restored copy. The last ones feed the
 * server's clock with made-up times and need no server.
 */
#include <fmt/format.h>
#include <gmock/gmock.h>
#include <sys/resource.h>

#include <csignal>
#include <list>

#include "Limits.h"
#include "ServerClock.h"
#include "core/io/UtilCompression.h"
#include "gameserver/RawConnection.h"
#include "gameserver/ServerFixture.h"
#include "server/transport/ServerContentTypes.h"
#include "services/platform/Kite.h"

namespace gameserver {
namespace {

namespace fs = std::filesystem;

// Sends the body as it is, with one header of the caller's choice, whereas Post wraps its data in
// a form.
int PostBytes(const std::string& url, const std::string& header, const std::string& value, std::string body) {
    return engine::Http::Fetch(
               {.url = url, .method = engine::HttpMethod::Post, .headers = {{header, value}}, .body = std::move(body)})
        .status;
}

std::string Repeat(std::string_view text, size_t times) {
    std::string all;
    for (size_t i = 0; i < times; ++i) all += text;
    return all;
}

TEST_F(ServerTest, AnAccountNameWithoutProofOpensNothing) {
    const JsonValue login = JsonValue::MakeMap({{"uniqueDeviceId", "thief"}, {"auth_info", "1"}});
    const JsonValue reply = Post(server->Address() + "krb/login", ToJson(login));
    EXPECT_FALSE(reply["data"].Has("userId")) << ToJson(reply);
}

TEST_F(ServerTest, ADeviceThatRemembersACityGetsNoNewOneUnasked) {
    LogIn("wiped", 7);
    EXPECT_EQ(loginStatus, Status::UNKNOWN_PLAYER);
    EXPECT_FALSE(game::GlobalVars::inPersistenceError) << "or the new city would never be saved";
    // The first account gets the id 1. Had the refused login made one, this would be 2.
    EXPECT_EQ(LogIn("wiped")["userId"].ToInt(), 1) << "the refused login has made no account";
}

TEST_F(ServerTest, SmallRequestsCostLittle) {
    const std::string login = server->Address() + "krb/login";
    // Each body breaks one limit: a device name that alone fills the bytes allowed, a list with
    // one value more than allowed, and lists nested a hundred deep. Packed they are tiny, so the
    // server has to notice while or after unpacking.
    const std::string bodies[] = {
        R"({"uniqueDeviceId":")" + std::string(Limits::LOGIN_BYTES, 'x') + "\"}",
        R"({"uniqueDeviceId":"a","list":[)" + Repeat("0,", Limits::JSON_VALUES) + "0]}",
        R"({"uniqueDeviceId":"a","list":)" + Repeat("[", 100) + Repeat("]", 100) + "}",
    };
    for (const std::string& body : bodies)
        EXPECT_EQ(PostBytes(login, "Content-Type", game::ContentType::JSON_GZIP, game::Util::CompressGZIP(body)), 400);

    // Four MiB each time, once packed and once plain. Together the two requests must leave less in
    // the log than twice the limit for one.
    const std::string collector = server->Address() + "services/receivers/simple", lines(4u << 20, 'x');
    PostBytes(collector, "Content-Encoding", "gzip", game::Util::CompressGZIP(lines));
    PostBytes(collector, "Content-Type", "text/plain", lines);
    EXPECT_LT(fs::file_size(folder / "data/client-log.txt"), 2 * Limits::CLIENT_LOG_REQUEST_BYTES);

    const OtherPlayer other(*server, "device");
    // One action more than a batch may have, since the last 0 follows as many others as are
    // allowed.
    const std::string actions = R"({"actions":[)" + Repeat("0,", Limits::BATCH_ACTIONS) + "0]}";
    EXPECT_EQ(other.Ask("users/" + other.id + "/batch", actions)["status_code"].ToInt(), Status::DECLINED);

    RawConnection endless(server->Port());
    endless.Send("POST /krb/login HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n");
    // The chunk's size is in hexadecimal: 10000 stands for the 65536 bytes that follow. No chunk
    // of size 0 is ever sent, so the request doesn't end by itself.
    const std::string chunk = "10000\r\n" + std::string(0x10000, 'x') + "\r\n";
    // The loop gives up at eight times the limit, so a server that reads on fails the check
    // instead of keeping the test busy forever.
    size_t sent = 0;
    while (sent < 8 * Limits::REQUEST_BYTES && endless.Send(chunk)) sent += chunk.size();
    EXPECT_LT(sent, 8 * Limits::REQUEST_BYTES) << "the server hangs up";
}

TEST_F(ServerTest, ServesFiveHundredConnectedPlayers) {
    StopServer();
    // The fixture's usual 100 places would not be enough for the 501 accounts made here.
    StartServer(false, false, 1000);
    UseAddress(server->Address());
    rlimit files{};
    ::getrlimit(RLIMIT_NOFILE, &files);
    // Client and server share this process, so 600 connections need about 1200 descriptors, more
    // than the common soft limit of 1024. A process may raise its soft limit up to the hard one.
    files.rlim_cur = files.rlim_max;
    ::setrlimit(RLIMIT_NOFILE, &files);
    // A list builds each connection in place and never moves it. A vector would have to move them
    // when it grows, which this class doesn't allow.
    std::list<RawConnection> connections;
    std::list<RawConnection> idle;
    // These connect first and send nothing. They must not keep the others from being served.
    for (int i = 0; i < 100; ++i) idle.emplace_back(server->Port());
    for (int i = 0; i < 500; ++i) connections.emplace_back(server->Port());
    int number = 0;
    // All requests are sent before the first answer is read, so that the server has to deal with
    // them side by side.
    for (RawConnection& connection : connections) {
        const std::string body = R"({"uniqueDeviceId":")" + std::to_string(++number) + "\"}";
        connection.Send(fmt::format("POST /krb/login HTTP/1.1\r\nContent-Type: {}\r\nContent-Length: {}\r\n\r\n{}",
                                    game::ContentType::JSON, body.size(), body));
    }
    for (RawConnection& connection : connections) ASSERT_TRUE(connection.ReceivesUntil("200 OK"));
    EXPECT_EQ(LogIn()["userId"].ToInt(), 501);
}

TEST_F(ServerTest, TakesAsManyPlayersAsItsHostSays) {
    const auto logIn = [this](const char* device) {
        return Post(server->Address() + "krb/login",
                    fmt::format(R"({{"playerId":-1,"uniqueDeviceId":"{}","language":"de_DE"}})", device));
    };
    for (const char* device : {"ann", "bob", "cy"}) logIn(device);
    // Three players exist. With 2 places there are already too many, with 3 it is just full, and
    // both times the known player gets in but the new one doesn't. With 4 places the new one fits.
    for (const int places : {2, 3, 4}) {
        StopServer();
        StartServer(false, false, places);
        EXPECT_EQ(logIn("bob")["data"]["userId"].ToInt(), 2) << "who is there stays";
        const JsonValue answer = logIn("dora");
        EXPECT_EQ(answer["status_code"].ToInt(), places == 4 ? Status::OK : Status::MAINTENANCE);
        EXPECT_EQ(answer["message"].ToText().starts_with("Dieser Spielserver ist voll."), places < 4);
    }
}

TEST_F(ServerTest, ARepeatedRequestRunsOnceHoweverBusyOthersAre) {
    const OtherPlayer slow(*server, "slow"), busy(*server, "busy");
    const auto save = [](const OtherPlayer& who, int request) {
        // The request's number is given by hand, so that the very same request can be sent again
        // later.
        Post(fmt::format("{0}v2/users/{1}/batch?user={1}&token={2}&request={3}", who.base, who.id, who.token, request),
             R"({"actions":[{"type":"convertedCrowns","action":"update","data":{"GOLD":1}}]})");
    };
    save(slow, 1);
    // So many requests in between would push out the first one if the server remembered a limited
    // number for all players together.
    for (int request = 1; request <= 2100; ++request) save(busy, request);
    save(slow, 1);
    // CountSaves asks for the fixture's player, which is set by LogIn and not by OtherPlayer.
    player = std::stoi(slow.id);
    EXPECT_EQ(CountSaves(), 1);
}

TEST_F(ServerTest, AFullDiskIsReportedAndTheSaveArrivesLater) {
    LogIn();
    std::string popup;
    game::Application().ShowConfirmPopup = [&popup](auto&&, const std::string& body, auto&&...) { popup = body; };
    rlimit usual{};
    ::getrlimit(RLIMIT_FSIZE, &usual);
    // Only the soft limit is lowered. The hard one stays, or the usual limit could not be set
    // again below.
    const rlimit full{1, usual.rlim_max};  // no file may grow
    // Writing past the limit raises this signal, which by default ends the process. When it is
    // ignored, the write fails with an error, much as on a full disk.
    std::signal(SIGXFSZ, SIG_IGN);
    ::setrlimit(RLIMIT_FSIZE, &full);
    Save(5);
    const bool isTold = Play([&popup] { return !popup.empty(); });
    game::ZelErrorCode login{};
    game::Kite::EnterKite([&login](const game::ZelResult& result) { login = result.errorCode; });
    Play([&login] { return login != game::ZelErrorCode::Success; });
    ::setrlimit(RLIMIT_FSIZE, &usual);
    // Checked only now that the limit is lifted, because a failed assertion returns at once and
    // would leave the whole process unable to write files.
    ASSERT_TRUE(isTold);
    EXPECT_THAT(popup, testing::StartsWith("error_saving_fails"));
    EXPECT_EQ(login, game::ZelErrorCode::SERVER_DISK_FULL);
    game::GlobalVars::inPersistenceError = false;
    EXPECT_EQ(SavedNumber(), 5);
}

TEST_F(ServerTest, AnEmptiedOrGarbledDatabaseIsRestoredFromItsCopy) {
    LogIn();
    Save(3);
    ASSERT_TRUE(PlayUntilQuiet());
    // SQLite takes an empty file for a new, empty database and reports no error, so this case has
    // to be noticed in another way than the garbage.
    for (const std::string content : {"", "not a database, though long enough to be mistaken for the head of one"}) {
        StopServer();
        std::ofstream(folder / "data/players.db") << content;
        StartServer();
        UseAddress(server->Address());
        EXPECT_TRUE(LogIn("device", player)["restored_from_copy"].ToBool());
        // The player is told once. The next login no longer mentions it.
        EXPECT_FALSE(LogIn()["restored_from_copy"].ToBool());
        EXPECT_EQ(SavedNumber(), 3);
    }
}

TEST_F(ServerTest, ARunningServerCopiesItsDatabaseEveryDay) {
    DriveClock();
    const fs::path copy = folder / "data/players-copy.db";
    PassTime(3600);
    EXPECT_FALSE(fs::exists(copy)) << "nobody has a city";
    // This saves for the bystander, whose login in PassTime has set the fixture's player.
    Save(1);
    ASSERT_TRUE(PlayUntilQuiet());
    PassTime(700);
    // The removal succeeds only if the file was there, so it checks for the copy and clears the
    // way for the next check.
    EXPECT_TRUE(fs::remove(copy)) << "soon after the first save";
    // The copy was made at most 700 seconds ago, so after 23 hours the next one isn't due yet.
    // With the hour that follows, a full day has passed for certain.
    PassTime(23 * 3600);
    EXPECT_FALSE(fs::exists(copy));
    PassTime(3600);
    EXPECT_TRUE(fs::exists(copy));
}

// SQLite finds nothing wrong with it.
TEST_F(ServerTest, ACityWithADamagedSaveComesBackFromTheNewestSoundCopy) {
    LogIn();
    // The first makes the model's text invalid JSON by changing its first character, the second
    // adds an object that is cut off. The database's own structure stays intact both times. The
    // player is the first account, hence the 1.
    for (const char* damaged : {"UPDATE blobs SET data = 'x' || substr(data, 2) WHERE type = 'model'",
                                "INSERT INTO objects (player, id, data) VALUES (1, 5, '{\"entityId\":')"}) {
        Save(3);
        ASSERT_TRUE(PlayUntilQuiet());
        StopServer();
        // The temporary database is closed at the end of this statement, before the server opens
        // the file again.
        Database(folder / "data/players.db").Run(damaged);
        StartServer();
        UseAddress(server->Address());
        EXPECT_TRUE(LogIn("device", player)["restored_from_copy"].ToBool()) << damaged;
        EXPECT_EQ(SavedNumber(), 3);
        StopServer();  // the copies are still good
        StartServer();
        UseAddress(server->Address());
        EXPECT_EQ(SavedNumber(), 3);
        EXPECT_FALSE(LogIn()["restored_from_copy"].ToBool());
    }
}

// Everybody's searches read them, and an earlier version took any length.
TEST_F(ServerTest, RecordsThatAreTooLargeAreDeletedAtTheStart) {
    const OtherPlayer hoarder(*server, "hoarder"), friendly(*server, "friend");
    StopServer();
    {
        // The inner block closes this connection before the server starts.
        Database database(folder / "data/players.db");
        // Two characters for each byte allowed, so about twice the limit for a model.
        const std::string zeros = "[" + Repeat("0,", Limits::MODEL_BYTES) + "0]";
        database.Run("INSERT INTO blobs VALUES (?, 'model', ?, 0)", hoarder.id, zeros);
        database.Run("INSERT INTO blobs VALUES (?, 'quest', ?, 0)", hoarder.id, zeros);
        database.Run("INSERT INTO blobs VALUES (?, 'model', '{}', 0)", friendly.id);
    }
    StartServer();
    Database database(folder / "data/players.db");
    // The rows are sorted in the inner query, so that they are joined in a known order.
    auto rows = database.Query("SELECT group_concat(player || type) FROM (SELECT * FROM blobs ORDER BY player, type)");
    ASSERT_TRUE(rows.Next());
    // The same text is too large for a model but not for a quest, so the limit goes by the type.
    // The small model stays too.
    EXPECT_EQ(rows.Text(0), hoarder.id + "quest," + friendly.id + "model");
}

TEST_F(ServerTest, OfManyVersionsOfARecordTheLastIsWritten) {
    const OtherPlayer player(*server, "device");
    const auto save = [](const char* type, int number) {
        return fmt::format(R"({{"type":"{}","action":"update","key":"5","data":{{"blobData":"{{\"number\":{}}}"}}}},)",
                           type, number);
    };
    std::string actions;
    // Three versions of three records make nine actions. With the unknown one at the end, which
    // also spares the list a trailing comma, there are ten results.
    for (int i = 1; i <= 3; ++i) actions += save("model", i) + save("genericObject", i) + save("quest", i);
    const JsonValue results = player.Ask("users/" + player.id + "/batch",
                                         R"({"actions":[)" + actions + R"({"type":"nothing"}]})")["data"]["results"];
    ASSERT_EQ(results.Count(), 10);
    for (int i = 0; i < 9; ++i) EXPECT_EQ(results[i]["status_code"].ToInt(), Status::OK) << i;
    Database database(folder / "data/players.db");
    // UNION ALL keeps equal rows. A plain UNION would merge the three records if their texts were
    // the same, and the count would be wrong.
    auto rows = database.Query("SELECT data FROM blobs UNION ALL SELECT data FROM objects");
    int records = 0;
    for (; rows.Next(); ++records) EXPECT_EQ(FromJson(rows.Text(0))["number"].ToInt(), 3);
    EXPECT_EQ(records, 3);
}

TEST_F(ServerTest, ALostLogFileIsNoticedByThePlayerWhoKnowsOfNewerSaves) {
    LogIn();
    Save(1);
    ASSERT_TRUE(PlayUntilQuiet());
    StopServer();
    // Copied while the server is stopped, so that the file is complete and holds save 1 but not
    // save 2.
    std::filesystem::copy(folder / "data/players.db", folder / "older.db");
    const auto restart = [this] {
        StopServer();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));  // the server's clock goes on
        StartServer();
        UseAddress(server->Address(), folder / "unsent.txt");
    };
    restart();
    EXPECT_FALSE(LogIn()["restored_from_copy"].ToBool());
    Save(2);
    ASSERT_TRUE(PlayUntilQuiet());
    StopServer();
    std::filesystem::copy(folder / "older.db", folder / "data/players.db",
                          std::filesystem::copy_options::overwrite_existing);  // as after a kill, without the log
    restart();
    // The file is sound in itself. Only the client, which has seen save 2 confirmed, can tell that
    // something is missing.
    EXPECT_TRUE(LogIn()["restored_from_copy"].ToBool());
    restart();
    EXPECT_FALSE(LogIn()["restored_from_copy"].ToBool()) << "the player knows";
}

TEST_F(ServerTest, ADamagedCopyIsPassedOver) {
    LogIn();
    Save(3);
    ASSERT_TRUE(PlayUntilQuiet());
    StopServer();
    // Another start and stop, so that there is an older copy besides the newest one.
    StartServer();
    StopServer();
    const std::string garbage = "not a database, though long enough to be mistaken for the head of one";
    std::ofstream(folder / "data/players.db") << garbage;
    std::ofstream(folder / "data/players-copy.db") << garbage;
    StartServer();
    UseAddress(server->Address());
    EXPECT_TRUE(LogIn("device", player)["restored_from_copy"].ToBool()) << "from the older copy";
    StopServer();
    // With nothing left to restore from, the server must still start and take new players.
    for (const char* file : {"players.db", "players-copy.db", "players-copy-old.db"})
        std::ofstream(folder / "data" / file) << garbage;
    StartServer();
    UseAddress(server->Address());
    EXPECT_GT(LogIn("newcomer")["userId"].ToInt(), 0);
}

TEST_F(ServerTest, ASecondServerIsRefusedWithTheReason) {
    const auto reason = [&](int port, const char* data) -> std::string {
        try {
            // The server is only constructed and never run, so the reasons must come from its
            // constructor.
            GameServer second({port, folder / data, folder / "files"});
            return "it runs";
        } catch (const std::exception& error) {
            return error.what();
        }
    };
    EXPECT_THAT(reason(server->Port(), "other"), testing::HasSubstr("Another server may be running"));
    EXPECT_THAT(reason(0, "data"), testing::HasSubstr("another server uses"));
    // Port 0 takes any free port. The first attempt with this folder failed because of its port
    // and must not have left the folder locked.
    EXPECT_EQ(reason(0, "other"), "it runs");
    // The bits of everybody but the owner. None of them may be set.
    const auto open = std::filesystem::perms::group_all | std::filesystem::perms::others_all;
    EXPECT_EQ(std::filesystem::status(folder / "other/players.db").permissions() & open, std::filesystem::perms::none)
        << "it holds chats and hashes of passwords";
}

TEST_F(ServerTest, SavesBeforeADamagedOneArriveAndTheLossIsLogged) {
    const std::string file = folder / "unsent.txt";
    UseAddress(server->Address(), file);
    LogIn();
    Save(1);
    Save(2);
    Save(3);
    // Nothing has been played since the saves, so no answer was handled and the file still holds
    // all three.
    std::fstream saves(file, std::ios::in | std::ios::out);
    const std::string text(std::istreambuf_iterator<char>(saves), {});
    // Turns the last "number" into "namber" without changing the length, so only the third save is
    // damaged. It is flushed so that the client reads the change.
    saves.seekp(static_cast<std::streamoff>(text.rfind("number") + 1)).put('a').flush();
    game::DBG::StaticInit();
    game::DBG::AddLogSetting(game::DBG::Server, {false, true}, {false, true}, {false, true});
    // Setting up the client again makes it read the file. It keeps the saves 1 and 2 and logs the
    // loss of the third.
    UseAddress(server->Address(), file);
    EXPECT_THAT(console, testing::Contains(testing::HasSubstr("damaged or cut off after 2 saves")));
    EXPECT_EQ(SavedNumber(), 2);
}

// Follow gets the machine's time and a steady count, both in milliseconds, and returns the
// server's time. After the restart the machine is a day behind, so the saved noon is used. From
// 500 to 45,500 on the steady count, 45,000 pass, and the server's time moves by just as much.
TEST(ServerClock, GoesOnWhenTheMachineIsSetBackAlsoOverARestart) {
    constexpr int64_t NOON = 1'800'000'000'000, DAY = DAY_SECONDS * 1000;
    Database database(":memory:");
    ServerClock clock(database);
    EXPECT_EQ(clock.Follow(NOON, 1000), NOON);
    clock.Save();
    ServerClock restarted(database);
    EXPECT_EQ(restarted.Follow(NOON - DAY, 500), NOON);
    EXPECT_EQ(restarted.Follow(NOON - DAY + 45'000, 45'500), NOON + 45'000);
    // The machine's clock is put right.
    EXPECT_EQ(restarted.Follow(NOON + 60'000, 60'500), NOON + 60'000);
    restarted.Save();
    EXPECT_EQ(ServerClock(database).Follow(NOON + 70'000, 70'500), NOON + 70'000);
}

TEST(ServerClock, IsRightAgainWhenTheMachinesClockWasPutRightWhileTheServerWasOff) {
    constexpr int64_t NOON = 1'800'000'000'000, DAY = DAY_SECONDS * 1000;
    Database database(":memory:");
    // Each call is a new start: a new clock reads what the last one saved, and its steady count
    // begins at 0.
    const auto start = [&](int64_t machineTime) {
        ServerClock clock(database);
        const int64_t time = clock.Follow(machineTime, 0);
        clock.Save();
        return time;
    };
    EXPECT_EQ(start(NOON), NOON);
    EXPECT_EQ(start(NOON - DAY), NOON);
    // A second has passed on a machine that is still a day behind. To get noon plus 1000, the
    // clock must have kept the day's difference and not just the last time.
    EXPECT_EQ(start(NOON - DAY + 1000), NOON + 1000) << "as wrong as before";
    EXPECT_EQ(start(NOON + 2000), NOON + 2000);
}

TEST(ServerClock, CountsWhatHasPassedWhateverTheMachinesClockSays) {
    constexpr int64_t NOON = 1'800'000'000'000, HOUR = 3'600'000;
    Database database(":memory:");
    ServerClock clock(database);
    EXPECT_EQ(clock.Follow(NOON, 0), NOON);
    // The steady count has gone 10 milliseconds on. Whether the machine jumps an hour back, an
    // hour ahead or not at all, the result is noon plus 10.
    for (const int64_t jump : {-HOUR, HOUR, int64_t{0}}) EXPECT_EQ(clock.Follow(NOON + 10 + jump, 10), NOON + 10);
}

}  // namespace
}  // namespace gameserver
