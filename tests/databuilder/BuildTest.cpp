/*
 * Exercises the data builder from single steps up to the finished data of the game. Small cases
 * work in a scratch folder: running a step again, packing rectangles and the wording of problems.
 * Two tests look at BUILD_DIR/data instead, so the data must have been built before they run.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "art/Atlas.h"
#include "build/Entry.h"
#include "build/Step.h"

namespace databuilder {
namespace {

namespace fs = std::filesystem;

// The folder carries the name of the running test, so tests of this fixture don't see each other's
// files. It is removed with the fixture, also after a failed check.
class BuildTest : public testing::Test {
  protected:
    BuildTest() { fs::create_directories(m_folder); }
    ~BuildTest() override { fs::remove_all(m_folder); }
    std::string Write(const std::string& name, const std::string& text) const {
        // The stream is a temporary that closes at the end of the statement, so the text is in the
        // file before the path is handed out.
        std::ofstream(m_folder / name) << text;
        return m_folder / name;
    }
    // A file that can't be opened reads as an empty text, so comparing with "" doesn't prove that
    // the file exists.
    std::string Read(const std::string& name) const {
        std::ifstream stream(m_folder / name);
        return {std::istreambuf_iterator<char>(stream), {}};
    }
    fs::path m_folder = fs::path(testing::TempDir()) / testing::UnitTest::GetInstance()->current_test_info()->name();
};

TEST_F(BuildTest, RunsAStepAgainOnlyWhenSomethingChangedAndKeepsTheOldResultOnFailure) {
    const std::string input = Write("input", "1");
    bool fails = false;
    // The step captures by reference, so the test can change "fails" between runs. It writes its
    // outputs before it reports the problem; that is what makes the check of the old result below
    // meaningful.
    const std::vector<Step> steps{{"copy", {input}, {}, [&](Output& output, Problems& problems) {
                                       std::ofstream(output.New("out/copy")) << Read("input");
                                       if (Read("input") == "1") std::ofstream(output.New("out/first")) << "x";
                                       if (fails) problems.Add("input", "", "broken");
                                   }}};
    Problems problems;
    // Yields the number of steps that ran with success; a step that reports a problem counts as 0.
    const auto run = [&] { return RunSteps(steps, m_folder, problems, [](const std::string&) {}).ran; };
    EXPECT_EQ(run(), 1);
    EXPECT_EQ(run(), 0);
    fs::remove(m_folder / "out/copy");
    EXPECT_EQ(run(), 1) << "a missing output is made again";

    // The changed input makes the step run and write "2", but it then reports a problem. The
    // result must still read "1", so new output may replace the old one only after the step has
    // succeeded.
    Write("input", "2");
    fails = true;
    EXPECT_EQ(run(), 0);
    EXPECT_THAT(problems.All(), testing::ElementsAre("copy: input: broken"));
    EXPECT_EQ(Read("out/copy"), "1");
    fails = false;
    EXPECT_EQ(run(), 1) << "a failed step isn't taken for done";
    EXPECT_EQ(Read("out/copy"), "2");
    EXPECT_FALSE(fs::exists(m_folder / "out/first")) << "what a step no longer makes disappears";
}

// The first start builds the data, also on a small computer.
TEST(Build, TheGamesDataIsBuiltInLittleMemory) {
    // hardware_concurrency may return 0 when the number is unknown, which leads to the stricter
    // limit.
    const int most = std::thread::hardware_concurrency() > 4 ? 1500 : 1000;
    int steps = 0;
    for (const auto& step : fs::directory_iterator(fs::path(BUILD_DIR "/data") / MEMORY_FOLDER)) {
        int megabytes = 0;
        // An empty or unreadable file leaves 0 here, which the next check refuses.
        std::ifstream(step.path()) >> megabytes;
        EXPECT_GT(megabytes, 0) << step.path();
        EXPECT_LT(megabytes, most) << step.path() << ": draw or read less at once, see AtlasPage";
        steps++;
    }
    // Without this an almost empty folder would pass, as the loop would have next to nothing to
    // check.
    EXPECT_GT(steps, 20);
}

// A step that reads what a later one writes would run again.
TEST_F(BuildTest, NothingIsLeftToDoOnceTheGamesDataIsBuilt) {
    // The command ends in ">" so that the path appended below receives the standard output, which
    // must stay empty.
    const std::string command = BUILD_DIR "/tools/databuilder/databuilder " SOURCE_DIR "/data " BUILD_DIR "/data >";
    EXPECT_EQ(std::system((command + (m_folder / "said").string()).c_str()), 0);
    EXPECT_EQ(Read("said"), "");
}

// Packs forty groups of 5 to 29 rectangles with sides from 20 to 299 and checks the borders, the
// gaps between pairs and how much area is wasted.
TEST_F(BuildTest, PlacesRectanglesTightlyAndWithoutOverlap) {
    unsigned state = 7;
    // A small generator with a fixed start, so a failure can be repeated. Unsigned overflow wraps
    // as intended. The shift drops the low bits, which repeat soonest, and keeps the number small
    // enough for a non-negative int. The upper bound is excluded: next(5, 30) gives 5 to 29.
    const auto next = [&](int low, int high) {
        return low + int((state = state * 1664525u + 1013904223u) >> 8) % (high - low);
    };
    struct Taken {
        int x0, y0, x1, y1;
    };
    std::vector<Place> places;
    for (int group = 0; group < 40; group++) {
        std::vector<std::pair<int, int>> sizes;
        for (int i = next(5, 30); i > 0; i--) sizes.emplace_back(next(20, 300), next(20, 300));
        ASSERT_TRUE(PackRectangles(sizes, places));
        std::vector<Taken> taken;
        int used = 0, width = 0, height = 0;
        for (size_t i = 0; i < sizes.size(); i++) {
            const auto [x, y] = places[i];
            const Taken now{x, y, x + sizes[i].first, y + sizes[i].second};
            ASSERT_TRUE(x >= ATLAS_PADDING && y >= ATLAS_PADDING && now.x1 <= ATLAS_SIZE - ATLAS_PADDING &&
                        now.y1 <= ATLAS_SIZE - ATLAS_PADDING);
            // Two rectangles are far enough apart when the padding fits between them along at
            // least one axis, in either order.
            for (const auto& other : taken)
                ASSERT_TRUE(other.x1 + ATLAS_PADDING <= now.x0 || now.x1 + ATLAS_PADDING <= other.x0 ||
                            other.y1 + ATLAS_PADDING <= now.y0 || now.y1 + ATLAS_PADDING <= other.y0);
            taken.push_back(now);
            used += sizes[i].first * sizes[i].second;
            width = std::max(width, now.x1), height = std::max(height, now.y1);
        }
        // The filled area must exceed two thirds of the box from the corner of the atlas to the
        // farthest edges. Padding counts as waste: in a box of 600 by 300 more than 120,000 pixels
        // must be used.
        EXPECT_GT(used, width * height * 2 / 3);
    }
    EXPECT_FALSE(PackRectangles({{ATLAS_SIZE, 10}}, places)) << "no room for padding";
}

TEST_F(BuildTest, ProblemsNameFileEntryAndWhatWasExpected) {
    const std::string file = Write("units.xml", R"(<units>
        <human id="archer" colour="red" size="x" at="1" tool="bown" typo="1"/>
        <human id="archer"/>
    </units>)");
    Problems problems;
    const auto entries = ReadEntries(file, problems);
    ASSERT_EQ(entries.size(), 2u);
    entries[0].Colour("colour");
    // A value that can't be read gives 0 here and reading goes on, so one pass can collect several
    // problems.
    EXPECT_EQ(entries[0].Number("size", 0, 2), 0);
    entries[0].Pair("at", 0, 9);
    entries[0].Choice("tool", {"bow", "sword"});
    // The id isn't in this list and still isn't reported; it is allowed without being named.
    entries[0].Allow({"colour", "size", "at", "tool"});
    const std::string start = file + ": archer: ";
    // The order matters: the double id is found while reading, the others follow in the order of
    // the calls above.
    EXPECT_THAT(problems.All(), testing::ElementsAre(start + "the id is used twice",
                                                     start + "colour: expected a colour such as #c4532f, found 'red'",
                                                     start + "size: expected a number from 0 to 2, found 'x'",
                                                     start + "at: expected two numbers from 0 to 9, found '1'",
                                                     start + "tool: expected one of bow, sword, found 'bown'",
                                                     start + "typo: unknown; expected one of colour, size, at, tool"));

    Problems broken;
    ReadEntries(Write("broken.xml", "<units><human"), broken);
    ASSERT_EQ(broken.All().size(), 1u);
    EXPECT_THAT(broken.All()[0], testing::HasSubstr("broken.xml: expected an XML document"));
}

}  // namespace
}  // namespace databuilder
