/*
 * Checks what the engine keeps in files and what it asks of the device: preferences, local
 * notifications, native alerts, facts about the machine and web pages. The storage tests play a
 * restart by calling Open again on the same path, so what they then read must have come from the
 * file. The classes are used through static calls and keep their state for the whole process,
 * which is why the notification test takes back its receiver and its manual clock at the end.
 */
#include "engine/Device.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/LocalNotifications.h"
#include "engine/NativeAlert.h"
#include "engine/Preferences.h"
#include "support/Reports.h"

namespace engine {
namespace {

// The folder goes before each test as well as after it, so files of a run that broke off cannot be
// read as saved state.
class StoredTest : public testing::Test {
  protected:
    void SetUp() override { std::filesystem::remove_all(m_folder); }
    void TearDown() override { std::filesystem::remove_all(m_folder); }
    const std::string m_folder = testing::TempDir() + "stored-test";
};

TEST_F(StoredTest, PreferencesSurviveARestartAndABrokenFile) {
    const std::string path = m_folder + "/preferences";
    Preferences::Open(path);
    // The file puts a tab between name and value and ends an entry with a line break, so these
    // texts come back only if Save escapes both, and the backslash too.
    Preferences::SetText("name\twith tab", "two\nlines \\ end");
    ASSERT_TRUE(Preferences::Save());
    Preferences::Open(path);
    EXPECT_EQ(Preferences::GetText("name\twith tab"), "two\nlines \\ end");
    constexpr auto OTHERS = std::filesystem::perms::group_all | std::filesystem::perms::others_all;
    EXPECT_EQ(std::filesystem::status(path).permissions() & OTHERS, std::filesystem::perms::none);

    tests::Reports reports;
    // The first line is well formed, the second has no tab. The good entry must be kept although
    // the file as a whole counts as broken.
    WriteFileAtomically(path, "count\t3\nrubbish\n");
    Preferences::Open(path);
    EXPECT_EQ(Preferences::GetText("count"), "3");
    EXPECT_TRUE(std::filesystem::exists(path + ".broken"));
    EXPECT_TRUE(Preferences::Save());
    EXPECT_TRUE(std::filesystem::exists(path));
}

TEST_F(StoredTest, NotificationsBecomeDueAcrossARestart) {
    // The manual time is in milliseconds while Advance takes seconds: 1,000,000 plus 6 s is
    // 1,006,000, past the first delivery at 1,005,000 and far before the second at 9,000,000.
    Clock::UseManualTime(1'000'000);
    LocalNotifications::Open(m_folder + "/notifications");
    const int first = LocalNotifications::Schedule(
        {.title = "Storage", .data = "Building.farm", .deliveryUtcMilliseconds = 1'005'000});
    const int second = LocalNotifications::Schedule({.body = "later", .deliveryUtcMilliseconds = 9'000'000});
    EXPECT_NE(first, second);
    LocalNotifications::Update();
    EXPECT_TRUE(LocalNotifications::Displayed().empty());
    Clock::Advance(6);
    LocalNotifications::Open(m_folder + "/notifications");
    int received = 0;
    LocalNotifications::SetReceived([&received](const LocalNotification& n) { received = n.id; });
    LocalNotifications::Update();
    EXPECT_EQ(received, first);
    ASSERT_EQ(LocalNotifications::Displayed().size(), 1u);
    LocalNotifications::Respond(first);
    EXPECT_EQ(LocalNotifications::TakeRespondedData(), "Building.farm");
    LocalNotifications::CancelAll();
    EXPECT_TRUE(LocalNotifications::Scheduled().empty() && LocalNotifications::Displayed().empty());
    // The receiver holds a reference to a local variable, so it must be gone before the test
    // returns.
    LocalNotifications::SetReceived({});
    Clock::UseMachineTime();
    Clock::Reset();
}

TEST(NativeAlert, OneAfterTheOtherUntilAnsweredOrDismissed) {
    using NativeAlert::Answer;
    std::string log;
    const int first = NativeAlert::Show("Idle", "Still there?", {"Yes"}, [&](Answer) { log += "first "; });
    NativeAlert::Show("Locked", "", {"Bind", "Quit"},
                      [&](Answer a) { log += a == Answer::Second ? "quit " : "other "; });
    NativeAlert::Update();  // no window: nobody is asked
    ASSERT_TRUE(NativeAlert::Current());
    EXPECT_EQ(NativeAlert::Current()->title, "Idle");
    // Dismissing takes the first alert away without calling its handler and brings up the second,
    // so the reply below reaches "Locked", where the second answer is "Quit".
    NativeAlert::Dismiss(first);
    NativeAlert::Reply(Answer::Second);
    EXPECT_EQ(log, "quit ");
    EXPECT_FALSE(NativeAlert::Current());
}

TEST(Device, TellsFactsAndOpensOnlyWebPages) {
    EXPECT_GT(Device::SystemMemoryMegabytes(), 100);
    EXPECT_GE(Device::ProcessorCount(), 1);
    EXPECT_FALSE(Device::SystemLanguage().empty());
    Device::SetLocalServer(true);
    EXPECT_EQ(Device::Reachability(), Device::Network::Local);
    Device::SetLocalServer(false);
    tests::Reports reports;
    EXPECT_TRUE(Device::OpenWebPage("https://example.com/page?x=1"));
    // Another scheme, a script, a blank inside the address, a word that a command would read as an
    // option, and nothing at all.
    for (const char* url : {"file:///etc/passwd", "javascript:alert(1)", "https://a b", "--help", ""})
        EXPECT_FALSE(Device::OpenWebPage(url)) << url;
}

}  // namespace
}  // namespace engine
