/*
 * Writes small archives with an atlas index to a temporary file, hands them out through the
 * FindBundle hook and checks that the atlas "oak" is read from them.
 */
#include <unistd.h>

#include <filesystem>

#include "app/MainFixture.h"
#include "core/ApplicationHooks.h"
#include "engine/Archive.h"
#include "engine/Assets.h"
#include "engine/ui/Atlas.h"

namespace game {
namespace {

// A whole index with one page. Only the frame's name differs, and it tells which archive was read.
std::string PageWith(const char* frame) {
    return std::string(R"({"texture":"oak.png","width":8,"height":8,"frames":[{"w":8,"h":8,"name":")") + frame +
           "\"}]}";
}

// Older servers name the index like the atlas. Newer ones don't, so that older clients leave it alone.
TEST(AtlasBundles, BundlesOfOlderAndNewerServersAreRead) {
    // The process id keeps test runs side by side from writing to the same file.
    const std::string path = std::filesystem::temp_directory_path() / ("atlas-" + std::to_string(::getpid()));
    const auto findBundle = Application().FindBundle;
    Main::OpenFiles(BUILD_DIR "/data");
    for (const auto& [index, frame] : {std::pair("oak.json", "older"), std::pair("oak-pages.json", "newer")}) {
        engine::ArchiveWriter archive;
        archive.Add(index, PageWith(frame));
        ASSERT_TRUE(archive.Write(path));
        const auto bundle = engine::AssetBundle::Open(path);
        // The hook returns a plain pointer to a bundle that lives only for this round, so the next
        // round has to set it anew.
        Application().FindBundle = [&](std::string_view, std::string& assetName) {
            assetName = "oak";
            return bundle.get();
        };
        const engine::AtlasPtr atlas = engine::Atlases::Find("oak");
        ASSERT_NE(atlas, nullptr) << index;
        EXPECT_NE(atlas->Find(frame), nullptr) << index;
        // Otherwise the second round could be given the atlas of the first, with the frame
        // "older".
        engine::Atlases::Clear();
    }
    Application().FindBundle = findBundle;
    engine::Atlases::SetLoader(nullptr);
    engine::Assets::RemoveRoots();
    std::filesystem::remove(path);
}

}  // namespace
}  // namespace game
