/*
 * Runs the connection check, the blocking download and the forced log reports against a real
 * socket server. The handler in the constructor records each request with its body and answers
 * with the current status, so a test steers the server by changing that one string. Answers arrive
 * in real time but timeouts follow the manual clock, which is why FrameWithAnswer first waits for
 * the network and then moves the time.
 */
#include <gmock/gmock.h>

#include <mutex>

#include "ApplicationTest.h"
#include "config/settings/LoggingSettings.h"
#include "core/UtilConnection.h"
#include "core/log/UtilSplunk.h"
#include "engine/net/Http.h"
#include "support/SocketServer.h"

namespace game {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

// A server that answers what the test tells it to, or nothing at all.
class ConnectionTest : public ApplicationTest {
  protected:
    ConnectionTest()
        : server([this](tests::SocketServer::Connection& connection) {
              while (true) {
                  std::string request = connection.ReadUntil("\r\n\r\n");
                  if (request.empty()) return;
                  const size_t length = request.find("Content-Length: ");
                  // The header name with its colon and space is 16 characters long, and stoul
                  // stops at the line end behind the digits. Without reading the body here, it
                  // would be taken for the start of the next request.
                  if (length != std::string::npos) request += connection.Read(std::stoul(request.substr(length + 16)));
                  {
                      std::lock_guard guard(lock);
                      requests.push_back(request);
                  }
                  // The connection stays open without an answer, so the client sees silence and
                  // not an error.
                  if (status.empty()) continue;
                  connection.Write(tests::HttpAnswer(status, "pong"));
              }
          }) {
        Application().GetServerBaseUrl = [this] { return server.Url("/"); };
        DBG::StaticInit();
        DBG::SetFileLogger([this](const std::string& line) { log.push_back(line); });
    }
    // Transfers are stopped here because this body runs before the members are destroyed, among
    // them the server and the lists that callbacks write to.
    ~ConnectionTest() override {
        engine::Http::Stop();
        GlobalVars::SPLUNK_URL = GlobalVars::SPLUNK_USER = GlobalVars::SPLUNK_PASSWORD = "";
    }

    void Ping() {
        Util::HasInternetConnection([this](bool success) { results.push_back(success); });
    }
    // Update delivers the answer that Wait has waited for, and Frame then moves the clock. The
    // check thus ends in this frame and its log line shows exactly the given seconds.
    void FrameWithAnswer(double seconds) {
        engine::Http::Wait(5);
        engine::Http::Update();
        Frame(seconds);
    }

    std::string status = "200 OK";
    std::mutex lock;
    std::vector<std::string> requests, log;
    std::vector<bool> results;
    // Declared last, so that it goes first and its handler never sees a destroyed list, mutex or
    // status.
    tests::SocketServer server;
};

TEST_F(ConnectionTest, AnAnswerIsAConnection) {
    Ping();
    FrameWithAnswer(2);
    EXPECT_THAT(results, ElementsAre(true));
    EXPECT_THAT(requests, ElementsAre(StartsWith("GET /krb/ping ")));
    EXPECT_THAT(log, ElementsAre(AllOf(HasSubstr("krb/ping) complete, success: 2.000s (1 Frames)"))));
}

TEST_F(ConnectionTest, AnErrorIsNone) {
    status = "503 Busy";
    Ping();
    FrameWithAnswer(1);
    EXPECT_THAT(results, ElementsAre(false));
    EXPECT_THAT(log, ElementsAre(HasSubstr("complete, fail: status 503 : 1.000s (1 Frames)")));
}

TEST_F(ConnectionTest, SilenceEndsAfterAMinute) {
    status = "";
    Ping();
    // No real minute passes: the clock stands at 59.9 s, just under the limit, and the next frame
    // brings it to 60 s.
    Frame(59.9);
    EXPECT_THAT(results, IsEmpty());
    Frame(0.1);
    EXPECT_THAT(results, ElementsAre(false));
    EXPECT_EQ(engine::Http::Running(), 0);
    Ping();
    // Stopping drops the callback too, so results keeps its single entry even after 61 more
    // seconds.
    Util::StopInternetConnectionCheck();
    Frame(61);
    EXPECT_THAT(results, ElementsAre(false)) << "a stopped check stays silent";
}

TEST_F(ConnectionTest, BlockingGet) {
    std::string text;
    // The call returns with the body already delivered, so neither Update nor a frame is needed.
    EXPECT_TRUE(Util::HttpGet(server.Url("/x"), "", "", [&text](const std::string& body) { text = body; }));
    EXPECT_EQ(text, "pong");
    status = "500 Broken";
    // On an error status the callback isn't called, and the name and password travel in a Basic
    // header.
    EXPECT_FALSE(Util::HttpGet(server.Url("/x"), "me", "pw", [](const std::string&) { FAIL(); }));
    EXPECT_THAT(requests.back(), HasSubstr("Authorization: Basic "));
}

TEST_F(ConnectionTest, ForcedReports) {
    GlobalVars::SPLUNK_URL = server.Url("/collect");
    GlobalVars::SPLUNK_USER = "user";
    GlobalVars::SPLUNK_PASSWORD = "secret";
    GlobalVars::MasterSplunkEnable = true;
    // With this switch off, only forced reports go out. "held back" returns an empty string, just
    // as a sent report does, so only the list of requests shows the difference.
    GlobalVars::WriteToSplunk = false;
    EXPECT_EQ(Util::ForceBlockingSplunkLog("held back", false), "");
    EXPECT_EQ(Util::ForceBlockingSplunkLog("first", true), "");
    Util::ForceSplunkLog("second", true, DBG::WARN, DBG::IAP, {{"retryLog", "r"}});
    // ForceSplunkLog doesn't block, so its request has to be awaited before the list is compared.
    engine::Http::Wait(5);
    engine::Http::Update();
    // The master switch outranks the force flag: "never" must not show up among the requests.
    GlobalVars::MasterSplunkEnable = false;
    Util::ForceSplunkLog("never", true, DBG::WARN);
    GlobalVars::MasterSplunkEnable = GlobalVars::WriteToSplunk = true;
    EXPECT_THAT(requests, ElementsAre(AllOf(StartsWith("POST /collect "), HasSubstr("Authorization: Basic "),
                                            HasSubstr("application/x-www-form-urlencoded"),
                                            HasSubstr("severity=\"SEVERE\" cat=\"System\" message=\"first\" ")),
                                      HasSubstr("cat=\"IAP\" message=\"second\" retryLog=\"r\" ")));
    // The returned text is the error, and an empty one means that none occurred.
    status = "403 No";
    EXPECT_EQ(Util::ForceBlockingSplunkLog("refused", false), "status 403");
    // Without a collector the game server takes them, and without a server nobody.
    GlobalVars::SPLUNK_URL = "";
    Application().GetServerBaseUrl = [] { return std::string(); };
    EXPECT_EQ(Util::ForceBlockingSplunkLog("nobody there", false), "");
    Application().GetServerBaseUrl = [this] { return server.Url("/"); };
    status = "200 OK";
    EXPECT_EQ(Util::ForceBlockingSplunkLog("to the server", false), "");
    EXPECT_THAT(requests.back(), StartsWith("POST /services/receivers/simple "));
}

}  // namespace
}  // namespace game
