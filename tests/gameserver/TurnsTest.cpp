/*
 * Checks in which order a listener begins requests when a hundred come first and one more comes
 * last. MostBytes and AssignTurn work on a small database, while the tests supply the handler that
 * answers. CountBefore runs one crowd against one late request and returns how many of the crowd
 * began earlier. Players, sessions and newcomers are written straight into the tables and have to
 * be there before it runs. Two tests go without a crowd: one follows a request that is put off to
 * its second try, the other calls AddNewcomer and CountPlay with no connection at all.
 */
#include "Turns.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <list>
#include <mutex>
#include <thread>

#include "Limits.h"
#include "core/io/UtilCompression.h"
#include "features/Saves.h"
#include "features/accounts/Accounts.h"
#include "gameserver/RawConnection.h"
#include "server/transport/ServerContentTypes.h"

// However many strangers and accounts ask for much, somebody who only plays is served before them.
namespace gameserver {
namespace {

std::string Repeat(const std::string& text, size_t count) {
    std::string all;
    for (size_t i = 0; i < count; ++i) all += text;
    return all;
}

// Everything but the work itself: each handler waits until all requests have come, and notes in which order they began.
// Whoever begins after that lets the last one begin first: a busy machine may be late to run its handler.
class TurnsTest : public testing::Test {
  protected:
    // HANDLERS is the bound of the checks: at most five of the hundred may begin before the late
    // request. PATIENCE is how long a handler steps back for it.
    static constexpr int CROWD = 100, HANDLERS = 6;
    static constexpr std::chrono::milliseconds PATIENCE{500};

    // The process id keeps test runs at the same time out of each other's folder.
    TurnsTest() : folder(std::filesystem::temp_directory_path() / fmt::format("turns-{}", ::getpid())) {
        std::filesystem::create_directories(folder);
        database = std::make_unique<Database>(folder / "players.db");
    }
    ~TurnsTest() override {
        // The database has to let go of its file before the folder is removed.
        database.reset();
        std::filesystem::remove_all(folder);
    }

    // The name is the session, too, and the device.
    int64_t Found(const std::string& name, bool isNewcomer) {
        database->Run("INSERT INTO players (name, created) VALUES (?, 0)", name);
        // Has to be read before the next insert, which would change it.
        const int64_t player = database->LastId();
        database->Run("INSERT INTO logins VALUES (?, ?)", Recognise("device:", name), player);
        database->Run("INSERT INTO sessions VALUES (?, ?, 1)", Recognise("session:", name), player);
        if (isNewcomer) database->Run("INSERT INTO newcomers VALUES (?, 0, 1, 0)", player);
        return player;
    }
    static std::string Request(const std::string& path, const std::string& body) {
        // Content-Length counts the packed bytes, so a long body of repeated text looks small in
        // the head.
        const std::string packed = game::Util::CompressGZIP(body);
        return fmt::format("POST {} HTTP/1.1\r\nContent-Type: {}\r\nContent-Length: {}\r\n\r\n{}", path,
                           game::ContentType::JSON_GZIP, packed.size(), packed);
    }
    // The path names user 1 for everybody; the token tells who asks. The body is a run of actions
    // with no list around it, which will do because the handlers here don't parse it.
    std::string Batch(const std::string& name, int actions) {
        return Request("/krb/v2/users/1/batch?token=" + name, Repeat(R"({"type":"convertedCrowns"},)", actions));
    }
    // The filler is one repeated letter, which gzip shrinks to a small fraction. With 600'000 of
    // them the request is short on the wire and long once unpacked.
    static std::string Login(const std::string& device, int unsentBytes = 0) {
        return Request("/krb/login", R"({"uniqueDeviceId":")" + device + R"(","saves":[")" +
                                         std::string(unsentBytes, 'x') + R"("]})");
    }

    // Returns how many of the crowd's requests begin before one that comes last.
    int CountBefore(const std::function<std::string(int number)>& ofCrowd, const std::string& last) {
        // The crowd arrives first, and the handlers that take its requests wait. Then the last
        // request is sent, its arrival lets them all go, and it notes how many have begun when its
        // own turn comes. The mutex guards the three counters, and changed wakes whoever waits for
        // one of them.
        Listener listener;
        std::mutex mutex;
        std::condition_variable changed;
        int arrived = 0, begun = 0, before = -1;
        std::list<RawConnection> connections;
        listener.mostBytes = [&](const HttpRequest& head) { return MostBytes(*database, head); };
        listener.assign = [&](const HttpRequest& request) {
            // Held until AssignTurn has returned, so whoever waits for the count of arrivals goes
            // on only when the newest one has its turn, too.
            std::lock_guard lock(mutex);
            ++arrived;
            changed.notify_all();
            return AssignTurn(*database, request);
        };
        listener.answer = [&](const HttpRequest& request) {
            std::unique_lock lock(mutex);
            const bool isLast = request.Header("x-last") == "yes";
            // Concerns handlers that begin after everybody has come: they give the last request up
            // to PATIENCE to go first. Handlers that were already holding a request wait in the
            // next line instead and count as soon as it lets them go. If the last one is still
            // queued when the time is up, the crowd is counted ahead of it and the check fails.
            if (arrived == CROWD + 1 && !isLast) changed.wait_for(lock, PATIENCE, [&] { return before != -1; });
            changed.wait(lock, [&] { return arrived == CROWD + 1; });
            // Read before begun goes up, so the last request doesn't count itself: after three of
            // the crowd it notes 3.
            if (isLast) before = begun;
            ++begun;
            changed.notify_all();
            return HttpAnswer();
        };
        // Port 0 lets the system choose a free one. Binding comes before the thread, so the port
        // is known when the clients connect.
        const int port = listener.Bind(0);
        std::thread running([&] { listener.Run(); });
        const auto waitUntil = [&](auto isTrue) {
            std::unique_lock lock(mutex);
            changed.wait(lock, isTrue);
        };
        // The list keeps the connections open until the function returns.
        for (int i = 0; i < CROWD; ++i) connections.emplace_back(port).Send(ofCrowd(i));
        // Without this wait the last request could overtake part of the crowd and prove nothing.
        waitUntil([&] { return arrived == CROWD; });
        std::string marked = last;
        // Goes in behind the first line break, because the request line has to stay first. That
        // suits a GET as well as a POST.
        marked.insert(marked.find("\r\n") + 2, "X-Last: yes\r\n");
        connections.emplace_back(port).Send(marked);
        waitUntil([&] { return before != -1; });
        // The callbacks refer to locals of this function, so the thread has to end before those
        // do.
        listener.Stop();
        running.join();
        return before;
    }

    std::filesystem::path folder;
    std::unique_ptr<Database> database;
};

TEST_F(TurnsTest, WhoOnlyPlaysIsServedBeforeAnyCrowd) {
    // One transaction for 202 players spares a commit for each insert. It has to be committed
    // before the crowds come.
    Database::Transaction transaction(*database);
    // The first in an empty database and therefore player 1, whom the update near the end leaves
    // out.
    Found("friend", false);
    Found("beginner", true);
    for (int i = 0; i < CROWD; ++i) {
        Found(fmt::format("free{}", i), true);
        Found(fmt::format("played{}", i), false);
    }
    transaction.Commit();
    const auto batches = [&](const char* name) {
        return [this, name](int i) { return Batch(fmt::format("{}{}", name, i), Limits::BATCH_ACTIONS); };
    };
    // Packed once and copied for the whole crowd. No login is stored for this device, so these are
    // strangers.
    const auto bigLogins = [big = Login("nobody", Limits::LOGIN_BYTES / 2)](int) { return big; };
    const auto foundings = [](int i) { return Login(fmt::format("new{}", i)); };
    const auto names = [](int i) { return Request("/krb/platform/country", fmt::format(R"({{"name":"{}"}})", i)); };
    const std::string save = Batch("friend", 10), login = Login("friend"), longLogin = Login("friend", 600'000);
    EXPECT_LT(CountBefore(batches("free"), save), HANDLERS);
    // Both sides are newcomers here; ten actions against a full batch make the difference.
    EXPECT_LT(CountBefore(batches("free"), Batch("beginner", 10)), HANDLERS);
    EXPECT_LT(CountBefore(batches("played"), save), HANDLERS);
    EXPECT_LT(CountBefore(batches("played"), longLogin), HANDLERS);
    EXPECT_LT(CountBefore(bigLogins, login), HANDLERS);
    EXPECT_LT(CountBefore(bigLogins, longLogin), HANDLERS);
    EXPECT_LT(CountBefore(bigLogins, Login("somebody new")), HANDLERS);
    EXPECT_LT(CountBefore(foundings, login), HANDLERS);
    EXPECT_LT(CountBefore(names, login), HANDLERS);
    const auto replays = [](int i) { return fmt::format("GET /krb/v2/replays/1?token=played{} HTTP/1.1\r\n\r\n", i); };
    const auto searches = [](int i) {
        return fmt::format("POST /krb/v2/matchmaking?token=played{} HTTP/1.1\r\nContent-Length: 0\r\n\r\n", i);
    };
    const auto liars = [](int i) {
        // gzip keeps the unpacked size in its last four bytes. Judged by those alone, this body
        // would count as empty and get the turn of a small one.
        constexpr size_t BYTES = 200'000;  // but the last four of them say that it's none
        return fmt::format(
            "POST /krb/v2/users/1/batch?token=played{} HTTP/1.1\r\nContent-Type: {}\r\n"
            "Content-Length: {}\r\n\r\n{}",
            i, game::ContentType::JSON_GZIP, BYTES, std::string(BYTES, '\0'));
    };
    const auto longLogins = [](int i) { return Login(fmt::format("free{}", i), 600'000); };
    EXPECT_LT(CountBefore(replays, save), HANDLERS);
    EXPECT_LT(CountBefore(searches, save), HANDLERS);
    EXPECT_LT(CountBefore(liars, save), HANDLERS);
    EXPECT_LT(CountBefore(longLogins, Login("beginner")), HANDLERS);
    // Fills the storage of everybody but the friend. The crowd's logins are now as short as the
    // friend's and still have to come later.
    database->Run("UPDATE storage SET bytes = ? WHERE player <> 1", Limits::STORED_BYTES);
    EXPECT_LT(CountBefore([](int i) { return Login(fmt::format("played{}", i)); }, login), HANDLERS);
}

// It may be small and still dear.
TEST_F(TurnsTest, WhatTakesLongWaitsAgainAsALargeOne) {
    Found("friend", false);
    Listener listener;
    std::vector<std::string> tries;
    listener.mostBytes = [&](const HttpRequest& head) { return MostBytes(*database, head); };
    listener.assign = [&](const HttpRequest& request) { return AssignTurn(*database, request); };
    // Puts off the first try and answers the second, which comes with isLarge set. The client
    // sends once; it is the listener that brings the request back.
    listener.answer = [&](const HttpRequest& request) {
        tries.push_back(fmt::format("{} {}", request.isLarge, request.body.size()));
        return HttpAnswer{.isPutOff = !request.isLarge};
    };
    const int port = listener.Bind(0);
    std::thread running([&] { listener.Run(); });
    const std::string batch = Batch("friend", 10);
    RawConnection connection(port);
    connection.Send(batch);
    EXPECT_TRUE(connection.ReceivesUntil("200 OK"));
    listener.Stop();
    running.join();
    // What follows the blank line is the body; the 4 is the length of that separator. Both tries
    // have to show this size, so the body survives being put off.
    const size_t size = batch.size() - batch.find("\r\n\r\n") - 4;
    EXPECT_EQ(tries, (std::vector{fmt::format("false {}", size), fmt::format("true {}", size)}));
}

TEST_F(TurnsTest, NewNamesDontKeepOutWhoeverHasOne) {
    // Stored in lower case and entered as Ada: the spelling must not make its owner look like a
    // new name.
    database->Run("INSERT INTO users (name) VALUES ('ada')");
    const auto enter = [](const std::string& name) {
        return Request("/krb/platform/login", fmt::format(R"({{"name":"{}","password":"secret"}})", name));
    };
    EXPECT_LT(CountBefore([&](int i) { return enter(fmt::format("new{}", i)); }, enter("Ada")), HANDLERS);
}

// Founding accounts costs nothing, and together they earn no more than a few players.
TEST_F(TurnsTest, NewAccountsEarnTheirTurnsByPlaying) {
    constexpr int64_t HOUR = 3'600'000;
    // Never committed. The queries use the same connection, so they see the rows all the same.
    const Database::Transaction transaction(*database);
    Call call{*database, HOUR};
    const auto countNewcomers = [&] {
        auto rows = database->Query("SELECT count(*) FROM newcomers");
        return rows.Next() ? rows.Number(0) : -1;
    };
    // AddNewcomer makes the entry, so Found is told false and doesn't insert one, too.
    for (int i = 0; i < 1000; ++i) AddNewcomer(call, Found(fmt::format("one{}", i), false));
    const auto play = [&](int64_t time) {
        call.now = time;
        // Relies on the thousand players having the ids 1 to 1000, as they do in an empty table.
        for (call.player = 1; call.player <= 1000; ++call.player) CountPlay(call);
    };
    play(HOUR + 1000);
    EXPECT_EQ(countNewcomers(), 1000);
    // Two rounds within one hour let 20 go together, not 20 each: playing more often in an hour
    // earns nothing.
    play(2 * HOUR);
    play(2 * HOUR + 1000);
    EXPECT_EQ(countNewcomers(), 980);
    play(3 * HOUR);
    EXPECT_EQ(countNewcomers(), 960);
    // At 20 an hour these 22 rounds would let 440 go and leave 520. That none is left at hour 25,
    // a day after the founding at hour 1, shows that a day of playing is enough by itself.
    for (int hour = 4; hour <= 25; ++hour) play(hour * HOUR);
    EXPECT_EQ(countNewcomers(), 0) << "nobody has to play for longer than a day";
}

}  // namespace
}  // namespace gameserver
