/*
 * Fills a folder with configurations and language files and checks what the server hands out, what
 * it keeps back, and when it tells a player at login that newer files exist. Paths that lead out
 * of the folder must end in 404. Logins with different versions and pools then show when a newer
 * file is announced.
 */
#include <gtest/gtest.h>

#include "gameserver/ServerFixture.h"
#include "server/requests/ServerLogin.h"

namespace gameserver {
namespace {

TEST_F(ServerTest, ServesFilesAndTellsOfNewerOnes) {
    const auto write = [this](const std::string& name, const std::string& text) {
        std::filesystem::create_directories((folder / "files" / name).parent_path());
        std::ofstream(folder / "files" / name) << text;
    };
    write("configs/Development/1_3.bxml.gz", "third");
    // Versions must be compared as numbers: as text, 1_3 would come after 1_12.
    write("configs/Development/1_12.bxml.gz", "twelfth");
    // Has the highest number but another ending, so it must not be taken for version 99.
    write("configs/Development/1_99.bxml.gz.sign", "no configuration");
    write("Loc/Development/de/de_4.csv.gz", "Texte");
    std::ofstream(folder / "secret") << "secret";

    const auto get = [this](const std::string& path) { return engine::Http::Fetch({.url = server->Address() + path}); };
    EXPECT_EQ(get("configs/Development/1_12.bxml.gz").body, "twelfth");
    EXPECT_EQ(get("update").status, 200) << "players with an old client are sent there";
    // A slash or dots written with percent signs must not lead to the file beside the folder
    // either, and a folder itself is not a file.
    for (const char* path : {"nothing", "configs", "..%2Fsecret", "%2e%2e/secret", "configs/..%2f..%2fsecret"}) {
        EXPECT_EQ(get(path).status, 404) << path;
    }

    JsonValue reply;
    const auto logIn = [&](int32_t minor, const char* pool) {
        bool isDone = false;
        game::ServerHVMREST::SingleLogin({.uniqueDeviceId = "d",
                                          .majorVersion = 1,
                                          .minorVersion = minor,
                                          .assetPool = pool,
                                          .language = "de",
                                          .locVersion = 3},
                                         [&](int32_t, const std::shared_ptr<const JsonValue>& data) {
                                             reply = *data;
                                             isDone = true;
                                         });
        // Waiting here keeps isDone alive while the callback can still write to it, and the checks
        // after each login see that login's reply.
        EXPECT_TRUE(Play([&] { return isDone; }));
    };
    logIn(3, "Development");
    EXPECT_EQ(reply["minor_version"].ToInt(), 12);
    EXPECT_EQ(reply["loc_filename"].ToText(), "de_4");
    logIn(12, "Development");
    EXPECT_FALSE(reply.Has("minor_version"));
    // Version 3 is old, yet a pool outside the folder offers nothing newer.
    logIn(3, "../../data");
    EXPECT_FALSE(reply.Has("minor_version"));
    // Back to a pool that has files, before the language files are asked for.
    logIn(12, "Development");

    int64_t size = 0;
    int32_t version = 0, failures = 0;
    game::ServerHVMREST::GetLocInfo(
        "de", [&](int64_t bytes, int32_t number) { size = bytes, version = number; }, [&] { ++failures; });
    game::ServerHVMREST::GetLocInfo(
        "xx", [](int64_t, int32_t) { FAIL(); }, [&] { ++failures; });
    ASSERT_TRUE(PlayUntilQuiet());
    // "Texte" has five bytes, and the 4 comes from the name de_4.
    EXPECT_EQ(size, 5);
    EXPECT_EQ(version, 4);
    // Both questions share this counter, so the one failure must be that of "xx", which has no
    // file.
    EXPECT_EQ(failures, 1);
}

}  // namespace
}  // namespace gameserver
