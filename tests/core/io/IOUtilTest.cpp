/*
 * Checks files kept below a data folder: text files, streams, a log file and the local profile, an
 * XML file with a player's settings. Names that would lead elsewhere are refused, and a failed or
 * interrupted save must leave the earlier content. To prove that, some saves run in a child
 * process with a file size limit or are ended by a signal, and the parent then reads what is left
 * on disk. The profile tests close and reopen it, since values could otherwise come from memory.
 */
#include "core/io/IOUtil.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <thread>

#include "core/ApplicationHooks.h"
#include "core/DataFolder.h"
#include "core/flow/MainThreadQueue.h"
#include "core/io/UtilFiles.h"

namespace game {
namespace {

class IOUtilTest : public DataFolder {};
class LocalProfileTest : public DataFolder {};

TEST_F(IOUtilTest, PathsLieInTheDataFolderAndNowhereElse) {
    EXPECT_EQ(IOUtil::PersistentDataPath(), m_folder + "/");
    const std::string path = IOUtil::GetLocalFilePath("en.csv", "Loc");
    EXPECT_EQ(path, m_folder + "/Loc/en.csv");
    // Asking for a path creates the folder, but not the file.
    EXPECT_TRUE(std::filesystem::is_directory(m_folder + "/Loc"));
    EXPECT_FALSE(std::filesystem::exists(path));
    EXPECT_EQ(IOUtil::GetSavePath("home"), m_folder + "/Saves/home.txt");
    EXPECT_EQ(IOUtil::GetSavePath({}), m_folder + "/Saves/");
    // The last name is built with its length, so that the zero byte is part of it; read as a C
    // string it would be just "a".
    for (const std::string& name :
         std::initializer_list<std::string>{"../x", "..", "/etc/passwd", "a/b", "a\\b", {"a\0b", 3}}) {
        EXPECT_EQ(IOUtil::GetLocalFilePath(name, "Loc"), "") << name;
        EXPECT_EQ(IOUtil::GetLocalFilePath("x", name), "") << name;
        EXPECT_FALSE(Util::saveToFile("x", name, "")) << name;
    }
    // From maps, two steps up lead above the starting folder, though the path begins with a plain
    // name.
    EXPECT_FALSE(Util::saveToFile("x", "a", "maps/../../out"));
    EXPECT_FALSE(IOUtil::WriteTextFile("", "x"));
}

TEST_F(IOUtilTest, TextFilesThereAndBack) {
    const std::string path = IOUtil::GetLocalFilePath("a.txt", "Saves");
    EXPECT_EQ(IOUtil::ReadTextFile(path), std::nullopt);
    EXPECT_TRUE(IOUtil::WriteTextFile(path, "x"));
    // Writing adds a line break, which reading keeps.
    EXPECT_EQ(IOUtil::ReadTextFile(path), "x\n");
    std::ofstream(path, std::ios::trunc) << "\xEF\xBB\xBFté";
    // The three-byte mark at the start of a UTF-8 file isn't part of the text.
    EXPECT_EQ(IOUtil::ReadTextFile(path), "té");
    std::ofstream(path, std::ios::trunc).close();
    EXPECT_EQ(IOUtil::ReadTextFile(path), "") << "an empty file isn't a missing one";

    EXPECT_TRUE(Util::saveToFile("world", "battle", ""));
    EXPECT_EQ(Util::loadFromFile("battle", ""), "world");
    // Finds a.txt, emptied above: the name goes without its ending, and an empty file still gives
    // a value.
    EXPECT_EQ(Util::loadFromFile("a", "").has_value(), true);
}

TEST_F(IOUtilTest, StreamsReplaceTheFileOnlyWhenTheyAreWhole) {
    const std::string path = IOUtil::GetLocalFilePath("index", "Configs");
    {
        auto writer = IOUtil::OpenWrite(path);
        writer << "first";
        // Close() puts the new content in place and tells whether that worked. A second call
        // fails, as nothing is open any more. The abandoned writer is destroyed without Close(),
        // so "first" remains.
        EXPECT_TRUE(writer.Close());
        EXPECT_FALSE(writer.Close());
        auto abandoned = IOUtil::OpenWrite(path);
        abandoned << "half";
    }
    EXPECT_EQ(IOUtil::ReadTextFile(path), "first");
    // A failed opening doesn't throw here; it shows when the writer is closed.
    EXPECT_FALSE(IOUtil::OpenWrite(m_folder + "/no/folder").Close());
    EXPECT_FALSE(IOUtil::OpenRead(m_folder + "/none"));
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(m_folder + "/Configs"), {}), 1) << "no rest lies about";
}

// Runs the work in a process of its own and gives its exit code, or minus the signal that ended it.
template <class Work>
int RunApart(Work work, int killAfterMilliseconds = 0) {
    const pid_t child = ::fork();
    // _exit ends the child at once, without the destructors and exit handlers of the test program
    // it was copied from. The child has its own copy of the memory, so just its exit code and its
    // files reach the parent.
    if (child == 0) ::_exit(work());
    if (killAfterMilliseconds > 0) {
        ::usleep(killAfterMilliseconds * 1000);
        ::kill(child, SIGKILL);
    }
    int status = 0;
    ::waitpid(child, &status, 0);
    // An exit code keeps its low 8 bits only, so the work must return a number from 0 to 255.
    return WIFSIGNALED(status) ? -WTERMSIG(status) : WEXITSTATUS(status);
}

TEST_F(IOUtilTest, AFullDiskLosesNothingThatWasSavedBefore) {
    const std::string path = IOUtil::GetLocalFilePath("home.txt", "Saves");
    ASSERT_TRUE(IOUtil::WriteTextFile(path, "old"));
    ASSERT_TRUE(IOUtil::CreateOrLoadLocalProfile("1"));
    IOUtil::WriteValueToLocalProfile("language", "de");
    // The limit, the signal setting and the changed hook end with the child and don't disturb
    // later tests.
    const int reported = RunApart([&] {
        // Stands for a full disk: no file may grow beyond the limit.
        ::signal(SIGXFSZ, SIG_IGN);
        // With SIGXFSZ ignored, a write beyond 64 bytes fails with EFBIG instead of ending the
        // process.
        const rlimit limit{64, 64};
        ::setrlimit(RLIMIT_FSIZE, &limit);
        // Static, so that the handler can reach it without a capture.
        static int s_error = 0;
        Application().OnWriteTextFileFailed = [](int error) { s_error = error; };
        const bool text = IOUtil::WriteTextFile(path, std::string(1000, 'x'));
        // Runs what waits for the main thread, so that a failure handed over that way is known
        // before the result is formed.
        MainThreadQueue::Drain();
        IOUtil::WriteValueToLocalProfile("language", std::string(1000, 'x'));
        auto writer = IOUtil::OpenWrite(path);
        writer << std::string(100000, 'x');
        // Gives 0 if either save succeeded, which can't equal the EFBIG expected below.
        return !text && !writer.Close() ? s_error : 0;
    });
    EXPECT_EQ(reported, EFBIG) << "the application learns why";
    EXPECT_EQ(IOUtil::ReadTextFile(path), "old\n");
    // Closing first makes the next call read the profile from disk.
    IOUtil::CloseLocalProfile();
    IOUtil::CreateOrLoadLocalProfile("1");
    EXPECT_EQ(IOUtil::ReadValueFromLocalProfile("language", ""), "de");
}

TEST_F(IOUtilTest, AKillInTheMiddleOfASaveLeavesTheOldFileOrTheNew) {
    const std::string path = IOUtil::GetLocalFilePath("home.txt", "Saves");
    ASSERT_TRUE(IOUtil::WriteTextFile(path, std::string(300000, 'a')));
    // Different delays let the kill fall into different stages of a save.
    for (const int milliseconds : {3, 7, 12, 20, 31}) {
        const int ended = RunApart(
            [&] {
                // Each save holds a single letter repeated, so a file mixed from two saves would
                // be noticed. The loop ends only with the process.
                for (char c = 'a';; c = c == 'z' ? 'a' : static_cast<char>(c + 1)) {
                    IOUtil::WriteTextFile(path, std::string(300000, c));
                }
                // Never reached, but it gives the lambda the int result that RunApart hands to
                // _exit.
                return 0;
            },
            milliseconds);
        // Proves that the child was still saving when the signal came, and hadn't ended by itself.
        ASSERT_EQ(ended, -SIGKILL);
        const auto text = IOUtil::ReadTextFile(path);
        ASSERT_TRUE(text && text->size() == 300001);
        // The first character that differs from the front one must be the closing line break,
        // after 300000 equal letters.
        EXPECT_EQ(text->find_first_not_of(text->front()), 300000u);
    }
}

TEST_F(IOUtilTest, TheLogFileTakesLinesWhileItIsOpen) {
    IOUtil::WriteToLogFile("lost");
    EXPECT_FALSE(IOUtil::CreateLogFile("../x"));
    ASSERT_TRUE(IOUtil::CreateLogFile("today.log"));
    IOUtil::WriteToLogFile("kept");
    IOUtil::CloseLogFile();
    IOUtil::WriteToLogFile("lost");
    // Lines written before the file was created or after it was closed are dropped without an
    // error.
    EXPECT_EQ(IOUtil::ReadTextFile(m_folder + "/Logs/today.log"), "kept\n");
    EXPECT_EQ(CountLines("Created LogFile " + m_folder), 1);
}

TEST_F(LocalProfileTest, IsMadeFilledAndFoundAgain) {
    const std::string path = m_folder + "/Profiles/Profile_42.xml";
    ASSERT_TRUE(IOUtil::CreateOrLoadLocalProfile("42"));
    EXPECT_NE(IOUtil::ReadTextFile(path)->find("<ROOT profilename=\"42\" />"), std::string::npos);

    IOUtil::WriteBoolToLocalProfileRoot("sound", false);
    EXPECT_EQ(IOUtil::ReadIntValueFromLocalProfile("push_notif", 0), 0);
    // The new profile was empty, so it was the read above that stored its default under this key.
    EXPECT_TRUE(IOUtil::HasIntValueInLocalProfile("push_notif"));
    IOUtil::WriteValueToLocalProfile("age", "abc");
    EXPECT_EQ(IOUtil::ReadValueFromLocalProfileRoot("showInfoLogsPref", "NORMAL"), "NORMAL");
    // Holds markup signs, outer blanks and a carriage return, which XML readers turn into a line
    // feed unless it is written as a reference.
    const std::string odd = " \t<&>\"' é\n\r ";
    IOUtil::WriteValueToLocalProfile("starting_map", odd);
    IOUtil::WriteValueToLocalProfile("blank", "  ");

    const auto before = std::filesystem::last_write_time(path);
    // Long enough for a save to show in the file's time.
    std::this_thread::sleep_for(std::chrono::milliseconds(15));
    IOUtil::WriteBoolToLocalProfileRoot("sound", false);
    EXPECT_EQ(std::filesystem::last_write_time(path), before) << "nothing changed, nothing saved";

    IOUtil::CloseLocalProfile();
    EXPECT_EQ(IOUtil::ReadValueFromLocalProfile("age", "none"), "none");
    IOUtil::WriteValueToLocalProfile("age", "1");
    // The read and the write on a closed profile log one line each; the read falls back to its
    // default and the write is dropped.
    EXPECT_EQ(CountLines("m_LocalProfileRoot is null"), 2);

    ASSERT_TRUE(IOUtil::CreateOrLoadLocalProfile("42"));
    EXPECT_FALSE(IOUtil::ReadBoolFromLocalProfileRoot("sound", true));
    EXPECT_TRUE(IOUtil::ReadBoolFromLocalProfileRoot("music", true));
    // "abc" is no number, so the default is returned, but it doesn't replace the stored text, as
    // the next line shows.
    EXPECT_EQ(IOUtil::ReadIntValueFromLocalProfile("age", 5), 5);
    EXPECT_EQ(IOUtil::ReadValueFromLocalProfile("age", ""), "abc");
    EXPECT_EQ(IOUtil::ReadValueFromLocalProfile("starting_map", ""), odd);
    EXPECT_EQ(IOUtil::ReadValueFromLocalProfile("blank", ""), "  ");

    EXPECT_EQ(IOUtil::ReadIntValueFromLocalProfile("mapedit", 0), 0);
    IOUtil::CloseLocalProfile();
    // The default stored by the read must also reach the file by the time the profile is closed.
    EXPECT_NE(IOUtil::ReadTextFile(path)->find("<mapedit>0</mapedit>"), std::string::npos);
}

TEST_F(LocalProfileTest, TheLastPlayerIsRemembered) {
    IOUtil::SaveLastProfileId("HVMlive", 3, 7);
    EXPECT_EQ(IOUtil::ReadIntValueFromLocalProfile2("HVMlive", 3, -1), 7);
    IOUtil::WriteValueToDefaultProfile("useSplunk", "True");
    IOUtil::CreateOrLoadLocalProfile("default");
    // The id saved above is also kept in the default profile, as text.
    EXPECT_EQ(IOUtil::ReadValueFromLocalProfile("last_profile", ""), "7");
    EXPECT_EQ(IOUtil::ReadValueFromLocalProfile("useSplunk", ""), "True");
    EXPECT_FALSE(IOUtil::HasIntValueInLocalProfile("HVMlive"));
    EXPECT_FALSE(IOUtil::CreateOrLoadLocalProfile("../7"));
    // Keys become XML element names, which can't hold blanks or apostrophes.
    IOUtil::WriteValueToLocalProfile("a server's name", "1");
    EXPECT_EQ(CountLines("Not a key for the local profile"), 1);
}

TEST_F(LocalProfileTest, ThisDevicesChoicesStayWithAnotherCity) {
    const auto play = [](int32_t city) { IOUtil::SaveLastProfileId("HVMlive", 3, city); };
    const auto language = [] { return IOUtil::ReadValueFromLocalProfile("language", "en-us"); };
    play(7);
    IOUtil::WriteBoolToLocalProfileRoot("music", false);
    IOUtil::WriteValueToLocalProfile("language", "de-de");
    play(8);
    // City 8 has no profile yet, so it starts with the choices made under city 7.
    EXPECT_FALSE(IOUtil::ReadBoolFromLocalProfileRoot("music", true));
    EXPECT_EQ(language(), "de-de");
    IOUtil::WriteValueToLocalProfile("language", "es-latm");
    play(-1);  // logged out
    EXPECT_EQ(language(), "es-latm");
    play(7);
    EXPECT_EQ(language(), "de-de") << "it has its own";
    play(-1);
    // Logged out, the language follows the city played last: es-latm after city 8, de-de after
    // city 7.
    EXPECT_EQ(language(), "de-de");
}

TEST_F(LocalProfileTest, ADamagedOneIsKeptAsideAndANewOneTakesItsPlace) {
    const std::string path = IOUtil::GetLocalFilePath("Profile_9.xml", "Profiles");
    // The text breaks off inside a closing tag, so it can't be parsed, though the age was
    // complete.
    std::ofstream(path) << "<ROOT profilename=\"9\"><age>44</a";
    ASSERT_TRUE(IOUtil::CreateOrLoadLocalProfile("9"));
    EXPECT_FALSE(IOUtil::HasIntValueInLocalProfile("age"));
    EXPECT_TRUE(IOUtil::ReadTextFile(path + ".damaged")->starts_with("<ROOT profilename"));
    EXPECT_EQ(CountLines("<age>"), 0) << "what the player stored isn't logged";

    // A file that can't be read at all isn't touched, and counts as not open.
    std::filesystem::create_directories(m_folder + "/Profiles/Profile_8.xml");
    // A folder stands where the file should be, so there is nothing to read or set aside. Once it
    // is gone, the same id works again.
    EXPECT_FALSE(IOUtil::CreateOrLoadLocalProfile("8"));
    std::filesystem::remove(m_folder + "/Profiles/Profile_8.xml");
    EXPECT_TRUE(IOUtil::CreateOrLoadLocalProfile("8"));
}

}  // namespace
}  // namespace game
