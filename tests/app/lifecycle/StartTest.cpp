/*
 * Takes the game through its start and through what can interrupt it: pauses, soft resets, another
 * language, visits, missing maps and restarts that fail. The tests start it with StartAlone or
 * Main::Create, step frames until a flag or window shows the state they wait for, and then read
 * Main's context and GlobalVars. The waiting loops have an upper bound, so a start that hangs ends
 * in a failed expectation and not in an endless run.
 */
#include <gmock/gmock.h>

#include "app/MainFixture.h"
#include "app/lifecycle/MainLogin.h"
#include "app/lifecycle/MainPause.h"
#include "app/lifecycle/MainStart.h"
#include "app/loading/WinMgrLoading.h"
#include "app/simulation/MainLoops.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/DeviceSettings.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "content/gameconfig/BuildVersion.h"
#include "core/flow/UtilWaits.h"
#include "core/io/SaveDataUtil.h"
#include "player/PlayerModel.h"
#include "services/devtools/MainDeveloper.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

class StartTest : public MainTest {};

TEST_F(StartTest, AloneItEndsInARunningCity) {
    StartAlone();
    const MainContext& main = Main::Context();
    EXPECT_TRUE(main.initSimulationComplete && main.devLoginMode && GlobalVars::isWorldFinishedPopulating);
    EXPECT_EQ(main.userId, -1);
    for (int i = 0; i < 4; ++i) Frame();
    EXPECT_FALSE(WinMgr::IsLoadingWinActive());
    EXPECT_THAT(reports, testing::IsEmpty());
    const int32_t steps = main.fixedUpdateCount;
    // 26 frames of 0.05 s hold ten fixed steps of 0.13 s. One more or less depends on how far the
    // current step had come.
    for (int i = 0; i < 26; ++i) Frame();  // 1.3 s
    EXPECT_NEAR(main.fixedUpdateCount - steps, 10, 1);
}

TEST_F(StartTest, RestsWithoutDiskSpace) {
    // This has to come before Create, because the start itself looks at the free space. One
    // megabyte under the threshold is enough to hold it up.
    MemoryMgr::SetFreeDiskMB(GlobalVars::OUT_OF_DISK_SPACE_THRESHOLD_MB - 1);
    Main::Create({});
    for (int i = 0; i < 10; ++i) Frame();
    ASSERT_TRUE(engine::NativeAlert::Current());
    EXPECT_EQ(engine::NativeAlert::Current()->title, "Not enough disk space");
    EXPECT_FALSE(Main::Context().isStarted);
    // The amount is static and outlives the test. Left low, it would stop the starts of later
    // tests too.
    MemoryMgr::SetFreeDiskMB(std::numeric_limits<int32_t>::max());
}

TEST_F(StartTest, AUserIdOfTheOldFormIsKept) {
    IOUtil::CreateOrLoadLocalProfile("default");
    IOUtil::WriteBoolToLocalProfileRoot("auto_login", true);
    IOUtil::WriteValueToLocalProfile("last_profile", "../elsewhere");  // must not become a path
    // The profile changes before the id is written, so the id belongs to the profile named by a
    // single space and not to "default".
    IOUtil::CreateOrLoadLocalProfile(" ");
    IOUtil::WriteIntValueToLocalProfile("HVMDev", 4711);
    Main::Create({});
    EXPECT_EQ(Main::GetUserId(), 4711);
    // Taken as a path, the stored name would lead one level up and leave a file here.
    EXPECT_FALSE(std::filesystem::exists(folder + "/elsewhere.xml"));
}

TEST_F(StartTest, ADirtyWorldIsSavedOnTheSecondStep) {
    StartAlone();
    MainContext& main = Main::Context();
    main.dirty = true;
    // The steps are called directly, without frames, so that exactly two of them run: the first
    // leaves the mark in place and the second saves and clears it.
    Main::GetInstance()->FixedUpdate();
    EXPECT_TRUE(main.dirty);
    Main::GetInstance()->FixedUpdate();
    EXPECT_FALSE(main.dirty);
}

TEST_F(StartTest, TheBranchOfTheBuildShowsInTheVersionOfItsSaves) {
    // The version before any raise, against which every branch is measured.
    const int32_t plain = SaveDataUtil::NEW_DEV_SAVE_VERSION();
    const BuildBranch own = BuildVersion::Branch;
    using enum BuildBranch;
    for (const auto& [branch, raise] :
         {std::pair{Dev, 0}, {QAPROD, 0}, {QAAsia, 20000}, {SixTwoAsiaADK, 20000}, {LiveADKAsia, 30000}}) {
        BuildVersion::Branch = branch;
        // InitServer reads the branch, so the branch has to be set first.
        Main::InitServer();
        EXPECT_EQ(SaveDataUtil::NEW_DEV_SAVE_VERSION(), plain + raise) << ToText(branch);
        // Each branch starts from the plain version again. Otherwise the two raises of 20000 in a
        // row could add up to 40000.
        SaveDataUtil::NEW_DEV_SAVE_VERSION(plain);
    }
    // The branch is global, and later tests need the build's own one.
    BuildVersion::Branch = own;
}

// One pause and the state of the game around it. The last field is the expected outcome, not an
// input.
struct Away {
    const char* name;
    double seconds;
    bool inVideo, resetsOnResume, isIdle, restarts;
};
// GoogleTest finds this by its name and the type's namespace, and shows the case's name instead of
// the raw bytes of the struct.
void PrintTo(const Away& away, std::ostream* out) {
    *out << away.name;
}

class ResumeTest : public MainTest, public testing::WithParamInterface<Away> {};

TEST_P(ResumeTest, RestartsAfterALongPause) {
    const Away& away = GetParam();
    StartAlone();
    MainContext& main = Main::Context();
    main.softResetOnResume = away.resetsOnResume;
    const int32_t resets = main.softResetCounter;
    Main::GetInstance()->OnApplicationPause(true);
    EXPECT_TRUE(GlobalVars::isPaused);
    // The video and the idle flag are set between pause and resume, so the resume finds them just
    // as the case wants them.
    AdMgr::InVideoAd = away.inVideo;
    GlobalVars::isPossiblyIdle = away.isIdle;
    engine::Clock::Advance(away.seconds);
    Main::GetInstance()->OnApplicationPause(false);
    // The bool counts as 0 or 1, so this also fails if one resume restarts the game twice.
    EXPECT_EQ(main.softResetCounter - resets, away.restarts);
    EXPECT_EQ(main.pauseStartTime, 0);  // it doesn't count for the next one
}

// The limit lies between 59 and 61 seconds. A video outweighs both a long absence and the idle
// flag, while the idle flag alone restarts the game after a single second. With softResetOnResume
// off, neither the time nor the flag has any effect.
INSTANTIATE_TEST_SUITE_P(Pauses, ResumeTest,
                         testing::Values(Away{"short", 59, false, true, false, false},
                                         Away{"long", 61, false, true, false, true},
                                         Away{"in a video", 300, true, true, true, false},
                                         Away{"idle", 1, false, true, true, true},
                                         Away{"switched off", 300, false, false, true, false}));

TEST_F(StartTest, TimedCallbacksOutlastAPauseButNotTheirWorld) {
    StartAlone();
    int calls = 0;
    // The wait is pending when the pause comes. The 30 frames afterwards make 1.5 s, far more than
    // it needs, and it must fire once, not twice.
    Util::WaitSeconds(0.1f, [&calls] { ++calls; });
    Main::GetInstance()->OnApplicationPause(true);
    Main::GetInstance()->OnApplicationPause(false);
    for (int i = 0; i < 30; ++i) Frame();
    EXPECT_EQ(calls, 1);
    Util::WaitSeconds(0.1f, [&calls] { ++calls; });
    // This drops the second wait along with everything else, so the count stays at 1.
    Main::StopEverything();
    for (int i = 0; i < 30; ++i) Frame();
    EXPECT_EQ(calls, 1);
}

TEST_F(StartTest, PausesBeforeTheCityOnlyLeaveAMark) {
    // No frame follows, so the city isn't there yet when the pause comes. In a running city,
    // ResumeTest expects a restart after a much shorter absence than these 1000 s.
    Main::Create({});
    Main::GetInstance()->OnApplicationPause(true);
    engine::Clock::Advance(1000);
    Main::GetInstance()->OnApplicationPause(false);
    EXPECT_FALSE(GlobalVars::isPaused);
    EXPECT_EQ(Main::Context().softResetCounter, 0);
}

TEST_F(StartTest, ASoftResetComesBackToTheCity) {
    StartAlone();
    MainContext& main = Main::Context();
    // Any text will do here. It shows below that the reset has emptied the state of the context.
    main.lastName = "shown";
    Main::SoftReset();
    Main::SoftReset();  // the second finds the first one running
    EXPECT_TRUE(WinMgr::IsLoadingWinActive());
    EXPECT_TRUE(main.lastName.empty());
    // The reset has lowered the flag, so this waits for the new city and not for the old one.
    for (int i = 0; i < 100 && !GlobalVars::isWorldFinishedPopulating; ++i) Frame();
    EXPECT_TRUE(GlobalVars::isWorldFinishedPopulating);
    EXPECT_FALSE(GlobalVars::isInSoftReset()) << "else there would be no other one";
}

TEST_F(StartTest, AnotherLanguageRebuildsTheWindowsAndTheCity) {
    engine::Assets::AddRoot(BUILD_DIR "/data");  // the ground's picture
    StartAlone();
    for (int i = 0; i < 20; ++i) Frame();
    const size_t entities = Main::GetObjectsInSimulation().size();
    // The reference becomes empty when its object is destroyed. That is how the test tells a
    // rebuilt window from one that was merely kept.
    const engine::Ref<engine::SceneObject> hud = WinMgr::GetWindow(WindowId::hudWin);
    LocMgr::LoadNewLanguage(1);
    for (int i = 0; i < 200 && WinMgr::IsLoadingWinActive(); ++i) Frame();
    EXPECT_FALSE(WinMgr::IsLoadingWinActive());
    EXPECT_FALSE(hud);
    EXPECT_TRUE(WinMgr::IsActive(WindowId::hudWin));
    // The same number as before: the rebuilt city has neither lost objects nor kept the old ones
    // beside the new.
    EXPECT_EQ(Main::GetObjectsInSimulation().size(), entities);
    EXPECT_TRUE(engine::SceneObject::Find("Tilesets")->ChildCount() > 0) << "the city has its ground";
}

TEST_F(StartTest, CheatsNeedTheToolsForDevelopers) {
    StartAlone();
    // The round without the tools has to be first. The values set in the other round, such as the
    // age of 3, would remain and look like a cheat that got through.
    for (const bool hasTools : {false, true}) {
        Util::SetDeveloperTools(hasTools);
        Main::ToggleGodMode();
        EXPECT_EQ(Main::GodMode(), hasTools);
        Main::SetTimeOffset(60);
        EXPECT_NEAR(Main::getTime() - Main::getUnwarpedTime(), hasTools ? 60 : 0, 0.01);
        // Takes the offset away again, so that the next round starts from the true time.
        Main::SetTimeOffset(0);
        Main::LoginAtSpecificAge(3, "DEFAULT");
        EXPECT_EQ(Main::Context().specificAge, hasTools ? 3 : 0);
        Main::LoginByID(77, false);
        EXPECT_EQ(Main::GetUserId() == 77, hasTools);
    }
}

TEST_F(StartTest, ADeveloperMayBeginInALaterAge) {
    StartAlone();
    // The number asked for isn't the age that comes out: 1 to 6 give the age after it, 9 gives 8,
    // and 10 begins at age 1.
    for (const auto& [asked, age] : {std::pair{1, 2}, {2, 3}, {3, 4}, {4, 5}, {5, 6}, {6, 7}, {9, 8}, {10, 1}}) {
        Main::PreparePlayerAtSpecificAge(asked, "DEFAULT");
        // If the flag stayed up after the call, this loop would end at once and the old city would
        // be checked.
        for (int i = 0; i < 100 && !GlobalVars::isWorldFinishedPopulating; ++i) Frame();
        EXPECT_EQ(Main::pm()->GetAge(), age);
        // The town hall has to be built at the level of the age, or player and city would not
        // match.
        EXPECT_EQ(Main::GetSimulationObjectsUsingTag(TagEnum::town_hall).at(0)->GetLevel(), age);
    }
}

TEST_F(StartTest, APauseGivesTheCameraItsDampingBack) {
    StartAlone();
    Main::PauseCameraDampening(1);
    ASSERT_TRUE(Main::Context().isCameraPaused);
    // No frame runs between these calls, so it is the pause that ends the camera's state and not
    // the passing of time.
    Main::GetInstance()->OnApplicationPause(true);
    Main::GetInstance()->OnApplicationPause(false);
    EXPECT_FALSE(Main::Context().isCameraPaused);
}

TEST_F(StartTest, AMissingMapIsTold) {
    StartAlone();
    // Collects what each load reports, so that a missing report shows as well as a wrong one.
    std::vector<bool> answers;
    const auto load = [&](const char* file) {
        Main::LoadEntireGameStateByFile(
            file, true, [&](bool isLoaded) { answers.push_back(isLoaded); }, "");
    };
    load("nowhere");
    // The failure is reported within the call, before any frame has run.
    EXPECT_THAT(answers, testing::ElementsAre(false));
    EXPECT_TRUE(GlobalVars::isWorldFinishedPopulating) << "the city stays";
    load("startingmap");
    for (int i = 0; i < 100 && answers.size() < 2; ++i) Frame();
    EXPECT_THAT(answers, testing::ElementsAre(false, true));

    // Pretends that there is no city to fall back on. Without a callback to tell, the missing file
    // then leads to a popup, and its button has to bring a city.
    GlobalVars::isWorldFinishedPopulating = false;
    Main::LoadEntireGameStateByFile("nowhere");
    EXPECT_FALSE(GlobalVars::isLoadingFromFile);
    for (int i = 0; i < 20; ++i) Frame();
    Tap("OkConfirmWin/doButton");
    for (int i = 0; i < 100 && !GlobalVars::isWorldFinishedPopulating; ++i) Frame();
    EXPECT_TRUE(GlobalVars::isWorldFinishedPopulating);
}

TEST_F(StartTest, ARestartFromAVisitEndsAtHome) {
    for (const GamePlayState state : {GamePlayState::Visit, GamePlayState::Replay}) {
        // The second round goes on in the game that the first one has reloaded.
        if (!Main::GetInstance()) StartAlone();
        Main::SetCurrentPlayState(state);
        Main::ForceReload();
        for (int i = 0; i < 100 && !GlobalVars::isWorldFinishedPopulating; ++i) Frame();
        // The visit or replay must not survive the reload, so the play state is checked along with
        // the city.
        EXPECT_TRUE(GlobalVars::isWorldFinishedPopulating && Main::IsAtPeacefulHome()) << ToText(state);
        EXPECT_FALSE(GlobalVars::isInSoftReset()) << "else nothing would be saved";
    }
}

TEST_F(StartTest, ALoginThatIsDueComesWhateverIsAbandoned) {
    StartAlone();
    Main::ForceReload();
    // Comes after the restart was asked for but before a frame could carry it out. The login still
    // has to follow, or no city would ever appear.
    Main::AbandonLoading();
    for (int i = 0; i < 100 && !GlobalVars::isWorldFinishedPopulating; ++i) Frame();
    EXPECT_TRUE(GlobalVars::isWorldFinishedPopulating);
}

// The popup of a restart that failed starts another one.
TEST_F(StartTest, AFailedRestartCanBeRepeated) {
    StartAlone();
    Main::SoftReset();
    ASSERT_TRUE(GlobalVars::isInSoftReset());
    // Cuts the restart off halfway. Its flag stays up with no task left to finish it.
    Main::GetInstance()->StopAllTasks();
    Main::SingleLoginCallback(500, nullptr);
    ASSERT_EQ(popups.size(), 1u) << "the server layer is silent during a restart";
    Main::SingleLoginCallback(406, nullptr);
    ASSERT_EQ(popups.size(), 2u);
    // Puts the restart into the phase in which it waits for a login, as the popup would find it.
    GlobalVars::restartPhase = RestartPhase::LoggingIn;
    // The button has to start a restart although the old one still counts as running. A plain
    // second SoftReset would change nothing.
    popups[1].onButton();
    EXPECT_TRUE(MainContext::restartFlag());
    for (int i = 0; i < 100 && !GlobalVars::isWorldFinishedPopulating; ++i) Frame();
    EXPECT_TRUE(GlobalVars::isWorldFinishedPopulating);
}

TEST_F(StartTest, DownloadedTextsAreReadWithinTheDataFolder) {
    IOUtil::WriteTextFile(IOUtil::GetLocalFilePath("news.txt", "Texts"), "news");
    // A leading backslash in the folder is accepted, and the text comes back with a line break at
    // its end. A file that doesn't exist gives an empty text.
    EXPECT_EQ(Main::GetDownloadedTextContents("news.txt", "\\Texts"), "news\n");
    EXPECT_EQ(Main::GetDownloadedTextContents("other.txt", "Texts"), "");
    // Both names would lead back to the file that exists, so the empty result shows that ".." is
    // refused wherever it stands.
    EXPECT_EQ(Main::GetDownloadedTextContents("news.txt", "Texts/../Texts"), "");
    EXPECT_EQ(Main::GetDownloadedTextContents("../Texts/news.txt", "Texts"), "");
}

TEST_F(StartTest, ALayoutOfAnotherAccountIsntOffered) {
    StartAlone();
    // The number under this key marks a layout copy as waiting. The same key also names the copy's
    // folder and file.
    IOUtil::WriteIntValueToLocalProfile(GlobalVars::MAP_EDIT_KEY, 1);
    // Added to the player's own id, 1 makes another account and 0 the player's. The stranger goes
    // first, because the popup of the other round is never closed.
    for (const int stranger : {1, 0}) {
        IOUtil::WriteTextFile(IOUtil::GetLocalFilePath(GlobalVars::MAP_EDIT_KEY, GlobalVars::MAP_EDIT_KEY),
                              "{\"playerId\": " + std::to_string(Main::pm()->id() + stranger) + "}");
        Main::DoMapEditResumeCheck();
        EXPECT_EQ(WinMgr::IsPopupUp(), stranger == 0);
    }
}

TEST_F(StartTest, ABrokenLayoutCopyIsForgotten) {
    StartAlone();
    // The text breaks off inside a name, so it can't be parsed as JSON.
    IOUtil::WriteTextFile(IOUtil::GetLocalFilePath(GlobalVars::MAP_EDIT_KEY, GlobalVars::MAP_EDIT_KEY), "{\"entity");
    IOUtil::WriteIntValueToLocalProfile(GlobalVars::MAP_EDIT_KEY, 1);
    Main::DoMapEditResumeCheck();
    for (int i = 0; i < 20; ++i) Frame();
    Tap("OkCancelWin/doButton");
    // 7 is the answer for a missing value, so a 0 shows that the mark was really written back.
    EXPECT_EQ(IOUtil::ReadIntValueFromLocalProfile(GlobalVars::MAP_EDIT_KEY, 7), 0);
    EXPECT_FALSE(GlobalVars::inMapEditorMode);
}

}  // namespace
}  // namespace game
