/*
 * Plays clients that send too much, too slowly or without end against a server in a process of its
 * own. The constructor starts the server and logs in a player called victim, and a test then
 * misbehaves through raw sockets, many threads or large batches. After each test, TearDown lets
 * the victim sync and looks at the time this took and at the server's peak memory. Limits.h gives
 * the amounts that several tests go beyond, and what was stored is read from the database while
 * the server runs.
 */
#include <fmt/format.h>
#include <gmock/gmock.h>
#include <sys/resource.h>

#include <atomic>
#include <future>
#include <list>
#include <thread>

#include "Limits.h"
#include "core/io/UtilEncoding.h"
#include "features/Saves.h"
#include "gameserver/RawConnection.h"
#include "gameserver/ServerFixture.h"
#include "support/Sanitizers.h"
#include "support/ServerProcess.h"

// One client or one program on the machine must not stop the server, take its memory, or hold up the others.
namespace gameserver {
namespace {

// The server is a process of its own, whose memory can be measured.
class HostileClientsTest : public testing::Test {
  protected:
    // The process number keeps test programs that run at the same time out of each other's
    // folders.
    HostileClientsTest() : folder(std::filesystem::temp_directory_path() / fmt::format("hostile-{}", ::getpid())) {
        rlimit files{};
        ::getrlimit(RLIMIT_NOFILE, &files);
        // Some tests open more connections than the server allows, each of which takes a file
        // descriptor here. The server inherits the raised limit because it is started afterwards.
        files.rlim_cur = files.rlim_max;
        ::setrlimit(RLIMIT_NOFILE, &files);
        std::filesystem::create_directories(folder / "files");
        std::ofstream(folder / "files/bundle") << std::string(BUNDLE_BYTES, 'x');
        server = std::make_unique<tests::ServerProcess>(folder / "data", folder / "files");
        // A ServerProcess gives its address without a slash at the end, so it is added here and
        // for every other player.
        victim = std::make_unique<OtherPlayer>(server->Address() + "/", "victim");
    }
    ~HostileClientsTest() override {
        // The server must have ended before its folder is removed, or it could still be writing
        // there.
        server.reset();
        std::filesystem::remove_all(folder);
    }
    // Runs after the test's own variables are gone, so its connections are closed by then. Peak
    // memory still shows what was needed while they were open.
    void TearDown() override {
        constexpr int64_t MOST_MEMORY = 300 << 20;
        constexpr double MOST_SECONDS = 10;  // the server itself needs far less than one, but other tests run meanwhile
        const auto start = std::chrono::steady_clock::now();
        EXPECT_EQ(victim->Ask("users/" + victim->id + "/sync")["status_code"].ToInt(), Status::OK);
        EXPECT_LT(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(), MOST_SECONDS);
        // Sanitizers need much memory of their own, which would say nothing about the server.
        if (!IS_SANITIZED) EXPECT_LT(server->PeakMemory(), MOST_MEMORY);
    }

    // Repeats the action with commas between, so 3 gives "a,a,a". The action may itself be a list
    // of several, and count must be at least 1.
    static std::string Batch(const std::string& action, int count) {
        std::string actions = action;
        for (int i = 1; i < count; ++i) actions += ',' + action;
        return "{\"actions\":[" + actions + "]}";
    }
    static int32_t Send(const OtherPlayer& who, const std::string& batch) {
        return who.Ask("users/" + who.id + "/batch", batch)["status_code"].ToInt();
    }

    // Only announces that many bytes. The caller decides how many really follow.
    static std::string Head(size_t bytes) {
        return fmt::format("POST /krb/login HTTP/1.1\r\nContent-Type: {}\r\nContent-Length: {}\r\n\r\n",
                           game::ContentType::JSON, bytes);
    }

    // 20 MiB, so that a hundred readers with a copy each would need 2000 MiB, far beyond the 300
    // that TearDown allows.
    static constexpr size_t BUNDLE_BYTES = 20u << 20;
    std::filesystem::path folder;
    std::unique_ptr<tests::ServerProcess> server;
    std::unique_ptr<OtherPlayer> victim;
};

TEST_F(HostileClientsTest, RangesAndReadersWhoFallAsleepCostNothing) {
    std::string ranges = "0-";
    // Together with the first there are 2001 ranges, each the whole file. Answered literally that
    // would be about 39 GiB, but the body must have the size of one file.
    for (int i = 0; i < 2000; ++i) ranges += ",0-";
    EXPECT_EQ(engine::Http::Fetch({.url = server->Address() + "/bundle", .headers = {{"Range", "bytes=" + ranges}}})
                  .body.size(),
              BUNDLE_BYTES);
    std::list<RawConnection> readers;
    for (int i = 0; i < 100; ++i) readers.emplace_back(server->Port()).Send("GET /bundle HTTP/1.1\r\n\r\n");
    // Reads only until the status has arrived and then no further, so most of the file is still to
    // be sent.
    for (RawConnection& reader : readers) EXPECT_TRUE(reader.ReceivesUntil("200 OK"));
    readers.clear();  // in the midst of the file
    // Gives the server time to notice the closed connections before TearDown measures.
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
}

TEST_F(HostileClientsTest, IdleConnectionsLeaveRoomForOthers) {
    std::list<RawConnection> idle;
    // The list keeps all of them open until the test ends, 100 more than the server has room for,
    // and the newcomer must still get a token.
    for (size_t i = 0; i < Limits::CONNECTIONS + 100; ++i) idle.emplace_back(server->Port());
    EXPECT_FALSE(OtherPlayer(server->Address() + "/", "newcomer").token.empty());
}

TEST_F(HostileClientsTest, LongBodiesThatNeverEndLeaveRoomForOthers) {
    std::list<RawConnection> senders;
    // One byte less than announced, so the server goes on waiting for the end of each body.
    const std::string part(Limits::LOGIN_BYTES - 1, 'x');
    for (int i = 0; i < 30; ++i) {
        senders.emplace_back(server->Port())
            .Send(fmt::format("POST /krb/login HTTP/1.1\r\nContent-Length: {}\r\n\r\n", Limits::LOGIN_BYTES));
        senders.back().Send(part);
    }
    EXPECT_FALSE(OtherPlayer(server->Address() + "/", "newcomer").token.empty());
    // Many small ones don't cut off a long one either.
    for (int i = 0; i < 600; ++i) {
        // Each lacks 3000 bytes of what it announces. Together the 600 hold back about 76 MB.
        senders.emplace_back(server->Port()).Send("POST /krb/login HTTP/1.1\r\nContent-Length: 130000\r\n\r\n");
        senders.back().Send(std::string_view(part).substr(0, 127'000));
    }
    const JsonValue login = JsonValue::MakeMap({{"uniqueDeviceId", "victim"}, {"saves", std::string(500'000, 'x')}});
    // The same device must find its account again, in spite of a long body among all those
    // unfinished ones.
    EXPECT_EQ(Post(victim->base + "login", ToJson(login))["data"]["userId"].ToText(), victim->id);
    // Without a session nothing long is read at all.
    RawConnection stranger(server->Port());
    stranger.Send(fmt::format("POST /krb/v2/users/1/batch HTTP/1.1\r\nContent-Length: {}\r\n\r\n", part.size()));
    // The stranger sends no body at all, so the refusal must come from the head alone. Afterwards
    // the victim logs in anew, since TearDown asks with the token it then holds.
    EXPECT_TRUE(stranger.ReceivesUntil("\"status_code\":403"));
    *victim = OtherPlayer(server->Address() + "/", "victim");
}

TEST_F(HostileClientsTest, ASlowLoginOutlivesHeldOnes) {
    constexpr int HOLDERS = 80, PARTS = 30;
    // 900,000 of 1,000,000 bytes, so no holder's login ever gets complete. 80 of them send 72 MB
    // at a time.
    const std::string held = Head(1'000'000) + std::string(900'000, 'x');
    std::atomic<bool> isOver = false;
    std::vector<std::thread> holders;
    for (int i = 0; i < HOLDERS; ++i)
        holders.emplace_back([&] {
            // A holder whose connection the server has closed comes back at once with a new one,
            // so the pressure lasts as long as the slow login.
            while (!isOver) {
                RawConnection connection(server->Port());
                connection.Send(held);
                while (!isOver && !connection.IsClosed()) std::this_thread::sleep_for(std::chrono::milliseconds(50));
            }
        });
    // Lets the holders take their places before the slow client arrives.
    std::this_thread::sleep_for(std::chrono::seconds(1));
    const std::string login =
        ToJson(JsonValue::MakeMap({{"uniqueDeviceId", "victim"}, {"saves", std::string(128'000, 'x')}}));
    RawConnection slow(server->Port());
    slow.Send(Head(login.size()));
    for (size_t part = 0; part < PARTS; ++part) {
        // Each part ends where the next begins, so rounding loses no byte: 100 bytes would be cut
        // at 3, 6, 10 and so on. With 30 pauses of 50 milliseconds the login takes at least 1.5
        // seconds.
        slow.Send(std::string_view(login).substr(login.size() * part / PARTS,
                                                 login.size() * (part + 1) / PARTS - login.size() * part / PARTS));
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    // This must not be an ASSERT: it would leave the test while the threads still run, and
    // destroying a thread that hasn't been joined ends the program.
    EXPECT_TRUE(slow.ReceivesUntil("200 OK"));
    // Must be set before joining, or the holders would never leave their loops.
    isOver = true;
    for (std::thread& holder : holders) holder.join();
    *victim = OtherPlayer(server->Address() + "/", "victim");
}

TEST_F(HostileClientsTest, AHeadHasFewParts) {
    const auto send = [&](const std::string& head) {
        RawConnection connection(server->Port());
        connection.Send(head + "\r\n");
        return connection.ReceivesUntil("400 Bad Request");
    };
    // Few bytes but many parts: 16,000 separators make 16,001 empty parameters.
    EXPECT_TRUE(send("POST /x?" + std::string(16'000, '&') + " HTTP/1.1\r\n"));
    std::string headers;
    // 3000 headers of four bytes are only 12,000 bytes, so it is their number that must be
    // refused.
    for (int i = 0; i < 3000; ++i) headers += "a:\r\n";
    EXPECT_TRUE(send("GET /x HTTP/1.1\r\n" + headers));
}

TEST_F(HostileClientsTest, AnswersOnTheirWayOutliveIdleConnections) {
    // The download runs in a thread of its own, because it has to be still on its way while the
    // idle connections are opened.
    std::future<size_t> download = std::async(std::launch::async, [&] {
        RawConnection slow(server->Port());
        slow.Send("GET /bundle HTTP/1.1\r\n\r\n");
        return slow.Receive(BUNDLE_BYTES, std::chrono::milliseconds(5));
    });
    std::list<RawConnection> idle;
    for (size_t i = 0; i < Limits::CONNECTIONS + 100; ++i) idle.emplace_back(server->Port());
    // Waits for the thread. At least, and not exactly, because the head of the answer may be
    // counted too.
    EXPECT_GE(download.get(), BUNDLE_BYTES);
}

TEST_F(HostileClientsTest, AClientMayCloseItsSendingSideFirst) {
    RawConnection client(server->Port());
    client.Send("GET /bundle HTTP/1.1\r\n\r\n");
    // The end of input must not be taken for a client that has gone, as it still reads the answer.
    client.EndInput();
    EXPECT_TRUE(client.ReceivesUntil("200 OK"));
}

// Whoever hangs up, guesses at many names, or has no account to name costs the others nothing.
TEST_F(HostileClientsTest, PasswordGuessesLeaveRoomForOthers) {
    const auto guess = [&](int number) {
        const std::string body = fmt::format(R"(data={{"name":"somebody {}","password":"a guess"}})", number);
        // The connection is a temporary that is closed at the end of the statement, before any
        // answer is read. The server may find work for somebody who no longer waits.
        RawConnection(server->Port())
            .Send(fmt::format("POST /krb/platform/login HTTP/1.1\r\nContent-Length: {}\r\n\r\n{}", body.size(), body));
    };
    // Every guess has another name, so a limit for each name wouldn't hold them back.
    for (int i = 0; i < 1000; ++i) guess(i);
    const auto start = std::chrono::steady_clock::now();
    EXPECT_FALSE(OtherPlayer(server->Address() + "/", "newcomer").token.empty());
    EXPECT_LT(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(), 10);
}

TEST_F(HostileClientsTest, NewAccountsTakeTheirTurnsTogether) {
    Database database(folder / "data/players.db");
    // Without its row here the victim no longer counts as a newcomer and need not wait in line
    // with the crowd.
    database.Run("DELETE FROM newcomers");  // the victim has played for long
    const std::string batch =
        Batch(R"({"type":"model","action":"update","data":{"blobData":"{\"attribs\":{\"AGE\":5}}"}})", 3000);
    std::atomic<bool> isOver = false;
    std::vector<std::thread> crowd;
    for (int i = 0; i < 40; ++i)
        crowd.emplace_back([&, i] {
            const OtherPlayer one(server->Address() + "/", fmt::format("one of many {}", i));
            while (!isOver) Send(one, batch);
        });
    std::this_thread::sleep_for(std::chrono::seconds(1));
    const auto start = std::chrono::steady_clock::now();
    // Five syncs in a row, so that a single lucky turn isn't enough.
    for (int i = 0; i < 5; ++i) victim->Ask("users/" + victim->id + "/sync");
    EXPECT_LT(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(), 10);
    isOver = true;
    for (std::thread& one : crowd) one.join();
}

TEST_F(HostileClientsTest, WhatOthersReadOfAPlayerIsSmall) {
    const OtherPlayer hoarder(server->Address() + "/", "hoarder");
    const JsonValue record = JsonValue::MakeMap({{"a", std::string(100'000, 'x')}});
    for (const char* type : {"model", "playerStatusModel", "leaderboard"})
        EXPECT_EQ(hoarder.Save("users/" + hoarder.id + "/batch", type, "insert", "", record), Status::DECLINED) << type;
    // The same record is accepted as a quest, so it is the type that makes it too large and not
    // the size alone.
    EXPECT_EQ(hoarder.Save("users/" + hoarder.id + "/batch", "quest", "insert", "", record), Status::OK);
}

TEST_F(HostileClientsTest, APlayerStoresAndReadsOnlySoMuch) {
    const OtherPlayer hoarder(server->Address() + "/", "hoarder");
    const std::string save(100'000, 'x');
    // Stores ten records of 100,000 bytes under the keys from first on, about a megabyte in one
    // batch.
    const auto store = [&](int first) {
        std::string actions;
        for (int i = first; i < first + 10; ++i)
            actions += fmt::format(
                R"({}{{"type":"genericObject","action":"insert","key":"{}","data":{{"blobData":"{{\"a\":\"{}\"}}"}}}})",
                actions.empty() ? "" : ",", i, save);
        return Send(hoarder, "{\"actions\":[" + actions + "]}");
    };
    int batches = 0;
    while (batches < 100 && store(10 * batches) == Status::OK) ++batches;
    // The loop ends at the first batch that is declined. 100 only keeps it from running forever if
    // none is.
    EXPECT_EQ(batches, Limits::STORED_BYTES / 1'000'000) << "a megabyte each";
    // Replaces the keys 0 to 9 with records of the same size, so the total stays the same although
    // it is at the limit.
    EXPECT_EQ(store(0), Status::OK) << "what doesn't grow is still saved";
    // The request is short, but each action would return everything the player has stored.
    EXPECT_EQ(Send(hoarder, Batch(R"({"type":"genericObject","action":"getAll"})", 10'000)), Status::DECLINED);
    EXPECT_EQ(Send(hoarder, Batch(R"({"type":"genericObject","action":"getAll"})", 1)), Status::OK);

    // Small by its size, it takes so long that it is undone, and carried out later.
    const std::string dear = R"({"type":"convertedCrowns","action":"update","data":{"GOLD":1}},)"
                             R"({"type":"genericObject","action":"getAll"},{"type":"genericObject","action":"getAll"},)"
                             R"({"type":"genericObject","action":"getAll"})";
    EXPECT_EQ(Send(hoarder, Batch(dear, 1)), Status::OK);
    Database database(folder / "data/players.db");
    // Exactly 1: the crown from the first attempt must be undone before the batch is repeated, or
    // there would be 2.
    EXPECT_EQ(ReadAmount(database, JsonValue(hoarder.id).ToLong(), "convertedCrowns GOLD"), 1);

    // A record as large as the whole limit, written past the server as if others had caused it.
    database.Run("INSERT INTO records (player, kind, key, data) VALUES (?, 'news', '', ?)", hoarder.id,
                 std::string(Limits::STORED_BYTES, 'x'));
    // The key 1000 is new, since 100 batches of ten would end at 999. So this record really adds
    // to what is stored.
    EXPECT_EQ(
        Send(hoarder, Batch(R"({"type":"genericObject","action":"insert","key":"1000","data":{"blobData":"{}"}})", 1)),
        Status::OK)
        << "what others have reported doesn't count";
}

TEST_F(HostileClientsTest, ALoginBringsManySavesInTurnsAndWithinTheLimits) {
    constexpr int SAVES = 10, ACTIONS = 1000, RECORD_BYTES = 250'000;
    const OtherPlayer hoarder(server->Address() + "/", "hoarder");
    Database database(folder / "data/players.db");
    JsonValue saves = JsonValue::MakeList();
    // Numbers the saves by the length of the list before each is added: save0, save1 and so on.
    const auto add = [&](const std::string& batch) {
        saves.Append(JsonValue::MakeMap({{"request", fmt::format("save{}", saves.Count())},
                                         {"path", "users/" + hoarder.id + "/batch"},
                                         {"body", batch}}));
    };
    // Two saves in each round, one with many small actions and one with a single large record, so
    // that both kinds of limit are met in turn.
    for (int i = 0; i < SAVES; ++i) {
        add(Batch(R"({"type":"convertedCrowns","action":"update","data":{"GOLD":1}})", ACTIONS));
        add(Batch(
            fmt::format(R"({{"type":"genericObject","action":"insert","key":"{}","data":{{"blobData":"[\"{}\"]"}}}})",
                        i, std::string(RECORD_BYTES, 'x')),
            1));
    }
    const JsonValue login = JsonValue::MakeMap({{"playerId", -1},
                                                {"uniqueDeviceId", "hoarder"},
                                                {"newest_save", NewestSave(database, JsonValue(hoarder.id).ToLong())},
                                                {"saves", std::move(saves)}});
    const JsonValue answer = Post(hoarder.base + "login", ToJson(login))["data"];
    // The list ends with save19. Reaching it shows that saves declined for lack of room don't hold
    // up those behind them.
    EXPECT_EQ(answer["newest_save"].ToText(), fmt::format("save{}", 2 * SAVES - 1));
    // Ten saves of 1000 crowns, 10,000 in all: each is carried out in full and once, however many
    // turns it took.
    EXPECT_EQ(ReadAmount(database, JsonValue(hoarder.id).ToLong(), "convertedCrowns GOLD"), SAVES * ACTIONS);
    auto rows = database.Query("SELECT count(*) FROM objects WHERE player = ?", hoarder.id);
    ASSERT_TRUE(rows.Next());
    // Only as many records as fit under the limit are stored, the same as in ordinary batches.
    EXPECT_EQ(rows.Number(0), Limits::STORED_BYTES / RECORD_BYTES);
}

TEST_F(HostileClientsTest, AWebSocketIsNoWayAroundTheLimits) {
    constexpr char TEXT = '\x81', PING = '\x89';
    constexpr int RECORD_BYTES = 200'000, MESSAGES = 15, PINGS = 200'000;
    const auto frame = [](char kind, const std::string& text) {
        // The second byte says that a mask is used and that the length follows in eight bytes,
        // whatever the size of the text.
        std::string bytes{kind, '\xFF'};
        // Highest byte first. For the seven letters of "the end" that is seven zero bytes and a 7.
        for (int shift = 56; shift >= 0; shift -= 8) bytes += static_cast<char>(text.size() >> shift);
        return bytes + std::string(4, '\0') + text;  // a mask that changes nothing
    };
    const OtherPlayer hoarder(server->Address() + "/", "hoarder");
    RawConnection socket(server->Port());
    socket.Send(fmt::format("GET /krb/socket?user={}&token={} HTTP/1.1\r\nSec-WebSocket-Key: x\r\n\r\n", hoarder.id,
                            hoarder.token));
    EXPECT_TRUE(socket.ReceivesUntil("101 Switching Protocols"));
    std::string bytes;
    // An empty frame has 14 bytes: two, eight for the length and four for the mask. So 2.8 MB of
    // input ask for 200,000 answers.
    for (int i = 0; i < PINGS; ++i) bytes += frame(PING, "");
    for (int i = 0; i < MESSAGES; ++i)
        bytes += frame(TEXT, fmt::format(R"({{"action":1,"data":{{"key":{},"blobData":"[\"{}\"]"}}}})", i,
                                         std::string(RECORD_BYTES, 'x')));
    // Everything is sent before anything is read, so answers pile up at the server meanwhile.
    socket.Send(bytes + frame(PING, "the end"));
    // A ping's answer repeats its text. This one stands last, so when it comes back the messages
    // before it have been dealt with and the records can be counted.
    EXPECT_TRUE(socket.ReceivesUntil("the end"));
    Database database(folder / "data/players.db");
    auto rows = database.Query("SELECT count(*) FROM objects WHERE player = ?", hoarder.id);
    ASSERT_TRUE(rows.Next());
    EXPECT_EQ(rows.Number(0), Limits::STORED_BYTES / RECORD_BYTES);
}

TEST_F(HostileClientsTest, ALongNameIsCut) {
    const OtherPlayer loud(server->Address() + "/", "loud");
    const JsonValue model = JsonValue::MakeMap({{"name64", game::Util::Base64Encode(std::string(10'000, 'n'))},
                                                {"attribs", JsonValue::MakeMap({{"AGE", "5"}})}});
    // The save is accepted in spite of its name, so a player with a long name still gets progress
    // stored.
    EXPECT_EQ(loud.Save("users/" + loud.id + "/batch", "model", "insert", "", model), Status::OK);
    Database database(folder / "data/players.db");
    auto rows = database.Query("SELECT length(name) FROM players WHERE id = ?", loud.id);
    ASSERT_TRUE(rows.Next());
    // Exactly the limit, which shows that the name was shortened and neither dropped nor kept
    // whole.
    EXPECT_EQ(rows.Number(0), static_cast<int64_t>(Limits::NAME_LENGTH));
}

}  // namespace
}  // namespace gameserver
