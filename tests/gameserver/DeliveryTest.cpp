/*
 * Checks that a player's saves reach the server once and in order while answers get lost, the
 * client starts anew, or the server falls silent or is killed. A relay passes each request on
 * first and only then decides whether the answer goes back intact, so a save can be stored
 * although the client has to send it again. The tests play until the queue is quiet, then compare
 * the client's callbacks with the number of saves on the server and with the number in the last
 * one.
 */
#include <gtest/gtest.h>
#include <signal.h>

#include <chrono>

#include "gameserver/ServerFixture.h"
#include "server/requests/ServerPlayerBlobs.h"
#include "support/ServerProcess.h"
#include "support/SocketServer.h"

namespace gameserver {
namespace {

enum class Fault { None, Refuses, Delays, CutsBefore, CutsBody, Garbage, Empty, NoEnvelope, AnswersTwice };

// Stands between client and server, and spoils every second answer: the server has done what was asked, and the client
// doesn't know.
class BadLine {
  public:
    BadLine(std::string target, Fault fault)
        : m_target(std::move(target)), m_fault(fault), m_line([this](auto& connection) { Serve(connection); }) {}
    std::string Address() const { return m_line.Url("/"); }

  private:
    using Connection = tests::SocketServer::Connection;

    // The name must match in its capitals and be followed by a colon and one space. A missing
    // field gives an empty string, which Serve takes to mean that no body follows.
    static std::string Field(const std::string& head, const std::string& name) {
        const size_t place = head.find(name + ": ");
        if (place == head.npos) return {};
        const size_t begin = place + name.size() + 2;
        return head.substr(begin, head.find('\r', begin) - begin);
    }

    void Serve(Connection& connection) {
        for (std::string head; !(head = connection.ReadUntil("\r\n\r\n")).empty();) {
            const std::string size = Field(head, "Content-Length");
            const std::string body = size.empty() ? size : connection.Read(std::stoul(size));
            // In "POST /krb/x HTTP/1.1" the blank is at 4, so the path starts at 6, behind the
            // slash: m_target already ends with one.
            const size_t path = head.find(' ') + 2;
            const auto answer = engine::Http::Fetch({.url = m_target + head.substr(path, head.find(' ', path) - path),
                                                     .method = engine::HttpMethod::Post,
                                                     .headers = {{"Content-Type", Field(head, "Content-Type")}},
                                                     .body = body});
            const std::string type = "Content-Type: " + std::string(answer.Header("content-type")) + "\r\n";
            const std::string good = tests::HttpAnswer("200 OK", answer.body, type);
            // The count starts at 0 and goes on across connections: requests 1, 3 and 5 get the
            // good answer, 2, 4 and 6 the spoiled one. So a request that is repeated at once over
            // a new connection gets through.
            if (m_requests++ % 2 == 0 || m_fault == Fault::None) {
                connection.Write(good);
            } else if (!Spoil(connection, good)) {
                return;
            }
        }
    }
    // Tells Serve whether to wait for another request on this connection. With false, Serve
    // returns.
    bool Spoil(Connection& connection, const std::string& good) const {
        switch (m_fault) {
            case Fault::Refuses:
                return connection.Write(tests::HttpAnswer("503 Service Unavailable", "later"));
            case Fault::Delays:
                std::this_thread::sleep_for(std::chrono::milliseconds(100));
                return connection.Write(good);
            case Fault::CutsBefore:
                return false;
            case Fault::CutsBody:
                // The head arrives whole and only the end of the body is lacking, so the status
                // alone doesn't tell the client that something is wrong.
                connection.Write(good.substr(0, good.size() - 5));
                return false;
            case Fault::Garbage:
                return connection.Write(tests::HttpAnswer("200 OK", "\x1f\x8b{]"));
            case Fault::Empty:
                return connection.Write(tests::HttpAnswer("200 OK", ""));
            case Fault::NoEnvelope:
                return connection.Write(tests::HttpAnswer("200 OK", R"({"results":[]})"));
            case Fault::AnswersTwice:
                // The second copy is on the line before the next request, and a client that keeps
                // the connection could take it for the answer to that one.
                return connection.Write(good + good);
            case Fault::None:
                break;
        }
        return true;
    }

    std::string m_target;
    Fault m_fault;
    std::atomic<int> m_requests = 0;
    // Declared last because its callback uses the target, the fault and the count: members are
    // built in this order and destroyed in reverse, so these three outlive the line.
    tests::SocketServer m_line;
};

class BadLineTest : public ServerTest, public testing::WithParamInterface<Fault> {};

TEST_P(BadLineTest, EverySaveArrivesOnceAndInOrder) {
    LogIn();
    const BadLine line(server->Address(), GetParam());
    UseAddress(line.Address());
    LogIn();
    constexpr int SAVES = 20;
    int answered = 0;
    for (int i = 1; i <= SAVES; ++i) {
        Save(i);
        // The callback of save i must be the i-th to run. One that is skipped, repeated or out of
        // turn makes the two numbers differ.
        game::ServerHVMREST::UpdatePlayerBlob(player, game::PlayerBlobType::Quest, JsonValue::MakeMap({{"last", i}}),
                                              [&answered, i] { EXPECT_EQ(++answered, i); });
    }
    game::ServerHVMREST::FlushAllBatches();
    ASSERT_TRUE(PlayUntilQuiet());
    EXPECT_EQ(answered, SAVES);
    // A save that was carried out again after a lost answer would make this more than 20.
    EXPECT_EQ(CountSaves(), SAVES);
    EXPECT_FALSE(game::GlobalVars::inPersistenceError);
    // The final number is read straight from the server, past the relay.
    UseAddress(server->Address());
    EXPECT_EQ(SavedNumber(), SAVES);
}

TEST_P(BadLineTest, ALoginBringsTheRestOnce) {
    LogIn();
    const BadLine line(server->Address(), GetParam());
    UseAddress(line.Address());
    LogIn();
    for (int restart = 1; restart <= 3; ++restart) {
        // The numbers are 6 to 10, then 11 to 15, then 16 to 20. They start at 6, so the last
        // number is always 5 more than the count of saves: 10 and 5 after the first round.
        for (int i = 1; i <= 5; ++i) Save(5 * restart + i);
        // The condition never holds, so this plays until its second argument ends it: 2, then 4,
        // then 6.
        Play([] { return false; }, 2 * restart);  // so some are there, some on their way
        game::ServerHVMREST::ResetTransport();
        const JsonValue city = LogIn("device", player)["blobs"]["model"];
        // The login's own reply must already contain the last save, including those that hadn't
        // been sent before the reset.
        EXPECT_EQ(FromJson(city.ToText())["number"].ToInt(), 5 * restart + 5);
        EXPECT_EQ(CountSaves(), 5 * restart);
    }
    EXPECT_FALSE(game::GlobalVars::inPersistenceError);
}

INSTANTIATE_TEST_SUITE_P(Faults, BadLineTest,
                         testing::Values(Fault::None, Fault::Refuses, Fault::Delays, Fault::CutsBefore, Fault::CutsBody,
                                         Fault::Garbage, Fault::Empty, Fault::NoEnvelope, Fault::AnswersTwice));

TEST_F(ServerTest, WaitsForAServerThatGoesAwayForAMinute) {
    LogIn();
    Save(1);
    ASSERT_TRUE(PlayUntilQuiet());
    server->SetSilent(true);
    const double start = engine::Clock::RealTime();
    for (int i = 2; i <= 10; ++i) Save(i);
    Play([start] { return engine::Clock::RealTime() > start + 60; });
    // Save 1 has been answered, and 2 to 10 are waiting, which makes nine.
    EXPECT_EQ(game::ServerHVMREST::GetQueueSize(), 9);
    EXPECT_GT(game::ServerHVMREST::GetCPUTimeBehind(), 59);
    EXPECT_EQ(game::ServerHVMREST::GetErrorType(), "Batch");
    server->SetSilent(false);
    ASSERT_TRUE(PlayUntilQuiet());
    EXPECT_EQ(CountSaves(), 10);
    EXPECT_EQ(SavedNumber(), 10);
}

TEST_F(ServerTest, LosesNothingWhenKilledInABurstOfSaves) {
    // A kill would take the test along if the server ran inside it. The fixture's server stops
    // first, since the new process works on the same data folder.
    StopServer();
    auto process = std::make_unique<tests::ServerProcess>(folder / "data", folder / "files");
    const int port = process->Port();
    ASSERT_GT(port, 0);
    UseAddress("http://127.0.0.1:" + std::to_string(port) + "/");
    LogIn();
    constexpr int SAVES = 300;
    int acknowledged = 0;
    for (int i = 1; i <= SAVES; ++i) {
        Save(i);
        game::ServerHVMREST::ConvertedCrownsToWallet(player, "ARTIFACT_LEVELUP1", 1,
                                                     [&acknowledged] { ++acknowledged; });
        // Flushing in each round keeps the 300 saves from being gathered into a few big batches,
        // so that the kill falls between them.
        game::ServerHVMREST::FlushAllBatches();
    }
    ASSERT_TRUE(Play([&acknowledged] { return acknowledged >= 100; }));
    process->End(SIGKILL);
    // Whatever the client was told is done must have outlived the kill. There may be more, as
    // answers can be lost on their way.
    EXPECT_GE(CountSaves(), acknowledged);
    // If all 300 were already stored, the kill would have come too late to test anything.
    EXPECT_LT(CountSaves(), SAVES);

    // The client still has the old address, so the new process must get the same port. It is
    // started before the old object is released, which is why End comes first.
    process = std::make_unique<tests::ServerProcess>(folder / "data", folder / "files", port);
    ASSERT_EQ(process->Port(), port);
    ASSERT_TRUE(PlayUntilQuiet());
    EXPECT_EQ(acknowledged, SAVES);
    EXPECT_EQ(CountSaves(), SAVES);
    EXPECT_EQ(SavedNumber(), SAVES);
    EXPECT_FALSE(game::GlobalVars::inPersistenceError);
    EXPECT_EQ(process->End(SIGTERM), 0);
}

}  // namespace
}  // namespace gameserver
