/*
 * Checks how assets are found by name, shared and released, both from a folder and from a packed
 * bundle. A root with good, broken and forbidden files is laid out anew for each test. The last
 * tests go below the asset layer to the archive itself and damage it on purpose.
 */
#include "engine/Assets.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "engine/Archive.h"
#include "engine/Files.h"
#include "support/Reports.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

// The process number in the folder's name keeps test processes that run at the same time from
// deleting each other's files. The path is made canonical so that comparing resolved paths as text
// also works where the temporary folder is a link.
class AssetsTest : public testing::Test {
  protected:
    void SetUp() override {
        fs::remove_all(m_folder);
        WriteFileAtomically(m_folder + "/root/texts/welcome.txt", "Hello");
        WriteFileAtomically(m_folder + "/root/broken.png", "no picture");
        WriteFileAtomically(m_folder + "/secret.txt", "secret");
        // The secret lies beside the root, and this link leads to it from inside.
        fs::create_symlink(m_folder + "/secret.txt", m_folder + "/root/link.txt");
        Assets::AddRoot(m_folder + "/root");
    }
    void TearDown() override {
        Assets::RemoveRoots();
        fs::remove_all(m_folder);
    }
    const std::string m_folder =
        fs::canonical(testing::TempDir()).string() + "/assets-test-" + std::to_string(getpid());
};

TEST_F(AssetsTest, LoadsByNameAndKindAndSharesWhatIsLoaded) {
    const auto text = Assets::Load<std::string>("texts/welcome");
    ASSERT_TRUE(text);
    EXPECT_EQ(*text, "Hello");
    // This compares pointers, not texts: the name with and without its ending must lead to the
    // same loaded object.
    EXPECT_EQ(Assets::Load<std::string>("texts/welcome.txt"), text);
    EXPECT_FALSE(Assets::Load<Texture>("texts/welcome"));
    EXPECT_FALSE(Assets::Load<Texture>("texts/welcome.txt"));
    EXPECT_FALSE(Assets::Load<std::string>("texts"));
    // The handle above is still held, so the text counts as used and survives the unloading.
    EXPECT_EQ(Assets::Source().UnusedCount(), 0);
    Assets::UnloadUnused();
    EXPECT_EQ(Assets::Source().LoadedCount(), 1);
    tests::Reports reports;
    // A damaged picture gives a texture marked as broken instead of null, along with one error.
    // Its handle is gone at the end of this line, so the next unloading drops it and the count
    // returns to 1.
    EXPECT_TRUE(Assets::Load<Texture>("broken")->IsBroken());
    EXPECT_EQ(reports.Count(Severity::Error), 1);
    Assets::UnloadUnused();
    EXPECT_EQ(Assets::Source().LoadedCount(), 1);
}

TEST_F(AssetsTest, NamesNeverLeadOutOfTheRoot) {
    tests::Reports reports;
    // Ways out of the root: steps upwards, an absolute path and a link, then a zero byte and an
    // empty name. The length 8 keeps what follows the zero byte; without it the string would end
    // at "texts".
    for (const std::string& name :
         {std::string("../secret.txt"), std::string("texts/../../secret.txt"), m_folder + "/secret.txt",
          std::string("link.txt"), std::string("texts\0/x", 8), std::string()})
        EXPECT_FALSE(Assets::Load<std::string>(name)) << name;
    EXPECT_GE(reports.Count(Severity::Error), 6);
    // The file doesn't have to exist yet, but the folder itself isn't below itself and gives an
    // empty path.
    EXPECT_EQ(ResolveBelow(m_folder, "new/file.txt"), m_folder + "/new/file.txt");
    EXPECT_EQ(ResolveBelow(m_folder, "."), "");
}

TEST_F(AssetsTest, BundleGivesItsAssetsAndClosesWithOrWithoutThem) {
    ArchiveWriter writer;
    writer.Add("a.txt", std::string(5000, 'a'));
    writer.Add("sub/b.txt", "b");
    writer.Add("empty.txt", "");
    ASSERT_TRUE(writer.Write(m_folder + "/pack.bundle"));
    const auto bundle = AssetBundle::Open(m_folder + "/pack.bundle");
    ASSERT_TRUE(bundle);
    // 5000 equal letters in less than 1000 bytes show that the content is compressed.
    EXPECT_LT(fs::file_size(m_folder + "/pack.bundle"), 1000u);
    EXPECT_EQ(bundle->Load<std::string>("a")->size(), 5000u);
    EXPECT_TRUE(bundle->Load<std::string>("empty"));
    // With false the bundle closes but keeps what it has loaded: "a" is still found, while "sub/b"
    // was not loaded in time.
    bundle->Unload(false);
    EXPECT_TRUE(bundle->Load<std::string>("a"));
    EXPECT_FALSE(bundle->Load<std::string>("sub/b"));
    const auto held = bundle->Load<std::string>("a");
    // With true the bundle lets go of its loaded assets too; the text held above lives on through
    // its own handle.
    bundle->Unload(true);
    EXPECT_FALSE(bundle->Load<std::string>("a"));
    EXPECT_EQ(held->size(), 5000u);
}

// Every byte of a small archive is damaged in turn: it may be refused or read as it was, but never read wrongly.
TEST_F(AssetsTest, DamagedArchivesAreRefused) {
    tests::Reports reports;
    ArchiveWriter writer;
    writer.Add("a.txt", "some text");
    const std::string path = m_folder + "/damaged.bundle";
    ASSERT_TRUE(writer.Write(path));
    std::string good;
    ReadFile(path, good);
    std::vector<uint8_t> bytes;
    for (size_t i = 0; i < good.size(); ++i) {
        std::string bad = good;
        // Flips all eight bits, so the byte is certain to differ.
        bad[i] = static_cast<char>(bad[i] ^ 0xff);
        WriteFileAtomically(path, bad);
        const auto archive = Archive::Open(path);
        if (archive && archive->Read("a.txt", bytes))
            EXPECT_EQ(std::string(bytes.begin(), bytes.end()), "some text") << i;
        // Cut to its first i bytes, from nothing up to one byte short, the archive must not open
        // at all.
        WriteFileAtomically(path, good.substr(0, i));
        EXPECT_FALSE(Archive::Open(path));
    }
}

}  // namespace
}  // namespace engine
