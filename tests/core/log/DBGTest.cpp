/*
 * Checks where DBG sends a line, depending on its severity, its category and the preferences, and
 * what it does to the text on the way. DBG keeps its state in statics, so the fixture resets it
 * around each test and collects the console and file output in vectors. Most tests call Start
 * first; without it DBG is in its state before initialization and writes plain lines. The last
 * tests look at the reports made by CreateSplunkLog, without sending them.
 */
#include "core/log/DBG.h"

#include <gmock/gmock.h>

#include <thread>

#include "core/ApplicationHooks.h"
#include "core/UtilPlatform.h"

namespace game {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;
using testing::StartsWith;

// Builds its text only when somebody reads the line.
struct CountsUse {
    int* uses;
};
// DBG::Log calls this to fill a placeholder, so the counter tells how often the text was really
// built.
std::string ToText(const CountsUse& value) {
    ++*value.uses;
    return "used";
}

class DBGTest : public testing::Test {
  protected:
    DBGTest() {
        DBG::Reset();
        DBG::SetConsole([this](DBG::LogSeverity severity, const std::string& text) {
            console.push_back(std::string(ToText(severity)) + ": " + text);
        });
    }
    // The callbacks hold this, and the reset runs while the vectors they write to still exist.
    ~DBGTest() override { DBG::Reset(); }

    void Start() {
        DBG::StaticInit();
        const DBG::DebugLogSettings both{true, true, false};
        // Other categories, such as Server and Player, keep what StaticInit gives them. The
        // routing tests rely on that difference.
        for (const auto category : {DBG::Main, DBG::Temp, DBG::System}) {
            DBG::AddLogSetting(category, both, both, both);
        }
        DBG::SetFileLogger([this](const std::string& line) { file.push_back(line); });
    }

    std::vector<std::string> console, file;
};

TEST_F(DBGTest, WritesToTheConsoleUntilInitialized) {
    DBG::Log("early", DBG::WARN);
    EXPECT_THAT(console, ElementsAre("WARN: early"));
}

// The line may quote what another player's device has saved.
TEST_F(DBGTest, ALineGivesTheTerminalNoCommands) {
    // The literal is split after \x9b because a hex escape takes all hex digits that follow and
    // would swallow the 2. Escape and bell each become "?", and the control character U+009B
    // becomes two, one for each of its bytes. Line breaks, tabs and letters beyond ASCII stay.
    DBG::Log(
        "kind \x1b]52;c;eA==\x07 \xc2\x9b"
        "2J\n\t\u00dfre \u2014",
        DBG::WARN);
    EXPECT_THAT(console, ElementsAre("WARN: kind ?]52;c;eA==? ??2J\n\t\u00dfre \u2014"));
}

TEST_F(DBGTest, ErrorsShowOnTheScreenOfDevelopers) {
    Start();
    std::vector<std::string> screen;
    DBG::SetErrorDisplay([&screen](const std::string& line) { screen.push_back(line); });
    DBG::Log("in a player's game", DBG::ERROR);
    Util::SetDeveloperTools(true);
    DBG::Log("in a developer's", DBG::ERROR);
    DBG::Log("no error", DBG::WARN);
    // Switched off before the check, as the setting is shared with other tests.
    Util::SetDeveloperTools(false);
    EXPECT_THAT(screen, ElementsAre(HasSubstr("developer's")));
}

TEST_F(DBGTest, RoutesBySeverityAndCategory) {
    Start();
    // Moves the counter in the line's ending from [U:0] to [U:1].
    DBG::Update();
    DBG::Log("a {0}", "b");
    DBG::Log("warned", DBG::WARN);
    // In Server a warning goes to the file only, while the error after it also reaches the
    // console.
    DBG::Log("server", DBG::WARN, DBG::Server);
    DBG::Log("refused", DBG::ERROR, DBG::Server);
    DBG::Log("shown only", DBG::WARN, DBG::Deferred);
    EXPECT_THAT(file, ElementsAre("(I) a b [U:1]", "(W) warned [U:1]", "(W) server [U:1]", "(E) refused [U:1]"));
    EXPECT_THAT(console,
                ElementsAre("WARN: (W) warned [U:1]", "ERROR: (E) refused [U:1]", "WARN: (W) shown only [U:1]"));
}

TEST_F(DBGTest, SevereGoesEverywhere) {
    Start();
    std::vector<std::string> server;
    DBG::SetServerLogger([&](const std::string& line) { server.push_back(line); });
    // Pathing wasn't set up in Start, yet a SEVERE line reaches the console, the file and the
    // server.
    DBG::Log("lost", DBG::SEVERE, DBG::Pathing);
    EXPECT_THAT(console, SizeIs(1));
    EXPECT_THAT(file, SizeIs(1));
    EXPECT_THAT(server, ElementsAre("(S) lost [U:0]"));
}

TEST_F(DBGTest, AnAddressLosesItsSessionToken) {
    Start();
    DBG::Log("a?user=7&token=s3cret&v=2 b?token=other", DBG::SEVERE);
    EXPECT_THAT(file, ElementsAre("(S) a?user=7&token=***&v=2 b?token=*** [U:0]"));
}

TEST_F(DBGTest, PreferencesShowMoreOrHoldBack) {
    Start();
    // The names of the preferences are case-sensitive, so this one changes nothing.
    DBG::SetShowWarn("show_all");
    DBG::Log("still hidden", DBG::WARN, DBG::Server);
    DBG::SetShowWarn("SHOW_ALL");
    DBG::Log("shown", DBG::WARN, DBG::Server);
    EXPECT_THAT(console, ElementsAre(HasSubstr("shown")));

    console.clear();
    DBG::SetShowWarn("SHOW_NONE");
    DBG::SetShowError("SHOW_NONE");
    // A Server warning wouldn't reach the console anyway, so there is nothing to hold back. The
    // two lines below would, and they wait until DumpDeferredMessages writes them in their order.
    DBG::Log("neither shown nor held", DBG::WARN, DBG::Server);
    EXPECT_FALSE(DBG::HasDeferredMessages());
    DBG::Log("held", DBG::WARN);
    DBG::Log("held too", DBG::ERROR, DBG::Server);
    EXPECT_TRUE(DBG::HasDeferredMessages());
    EXPECT_TRUE(DBG::HasDeferredErrors());
    EXPECT_THAT(console, IsEmpty());

    DBG::DumpDeferredMessages();
    EXPECT_THAT(console, ElementsAre("WARN: (W) held [U:0]", "ERROR: (E) held too [U:0]"));
    EXPECT_FALSE(DBG::HasDeferredMessages() || DBG::HasDeferredErrors());
}

TEST_F(DBGTest, ASuppressedLineBuildsNoText) {
    Start();
    int uses = 0;
    // The second function says that the file takes no lines. With no other taker for INFO, the
    // text must not be built.
    DBG::SetFileLogger([](const std::string&) {}, [] { return false; });
    DBG::Log("{0}", CountsUse{&uses});
    DBG::Log("{0}", DBG::INFO, DBG::Player, CountsUse{&uses});
    EXPECT_EQ(uses, 0);
    DBG::Log("{0}", DBG::WARN, DBG::Player, CountsUse{&uses});
    EXPECT_EQ(uses, 1);
}

TEST_F(DBGTest, AssertNamesItsCaller) {
    Start();
    DBG::Assert(true, "fine");
    DBG::Assert(false, "x");
    // The place is that of the Assert call, not one inside DBG. The single line also shows that
    // the true condition wrote nothing.
    EXPECT_THAT(file, ElementsAre(AllOf(StartsWith("(E) Assert fail: x at "), HasSubstr("DBGTest.cpp"))));
}

TEST_F(DBGTest, ReportsCarryRecentEventsOnce) {
    for (int i = 0; i < 25; ++i) DBG::AddEventHistory("tap " + std::to_string(i));
    // A warning leaves the history out and also leaves it in place. The error report then carries
    // it and empties it, so the SEVERE one has none.
    const std::string warning = DBG::CreateSplunkLog("m", DBG::WARN, DBG::Main).log;
    EXPECT_THAT(warning, Not(HasSubstr("eventHistory")));
    const std::string error = DBG::CreateSplunkLog("m", DBG::ERROR, DBG::Main).log;
    EXPECT_THAT(error, AllOf(HasSubstr("tap 4"), HasSubstr("tap 24"), Not(HasSubstr("tap 3\n"))));
    EXPECT_THAT(DBG::CreateSplunkLog("m", DBG::SEVERE, DBG::Main).log, HasSubstr("eventHistory=\"\" "));
}

TEST_F(DBGTest, ReportValuesCannotForgeFields) {
    // Quotes, line breaks and the backslash at the end are all escaped; a bare backslash there
    // would cancel the closing quote of the field.
    const std::string report =
        DBG::CreateSplunkLog("abc\" extra=\"1\r\nnext\\", DBG::WARN, DBG::System, {{"retryLog", "r"}}).log;
    EXPECT_THAT(report, HasSubstr(R"(severity="WARN" cat="System" message="abc\" extra=\"1\r\nnext\\" retryLog="r" )"));
}

}  // namespace
}  // namespace game
