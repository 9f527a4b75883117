#include "ColdStartFixture.h"
#include "player/PlayerModel.h"

namespace gameserver {
namespace {

TEST_F(ColdStartTest, ADamagedConfigurationIsFetchedAgain) {
    ASSERT_TRUE(StartGame()) << log;
    EndGame();
    const fs::path cached = folder / "client/Configs/xmlConfig.bxml";
    const auto size = fs::file_size(cached);
    Damage(cached);
    fs::resize_file(cached, size - 100);
    EXPECT_TRUE(StartGame()) << log;
    EXPECT_EQ(fs::file_size(cached), size);
}

TEST_F(ColdStartTest, NothingIsLostWhenTheGameEndsAtOnce) {
    ASSERT_TRUE(StartGame()) << log;
    Main::pm()->SimAdd(game::TagEnum::trophy_count, 77);
    Main::SavePlayerModel();
    EndGame();
    ASSERT_TRUE(StartGame()) << log;
    EXPECT_EQ(Main::pm()->GetTotalStat(game::TagEnum::trophy_count), 77);
}

TEST_F(ColdStartTest, AForgedConfigurationIsRefused) {
    for (const auto& entry : fs::recursive_directory_iterator(folder / "files/configs"))
        if (entry.path().string().ends_with(".sign")) Damage(entry.path());
    EXPECT_FALSE(StartGame());
    EXPECT_NE(Main::GetUserId(), -1);  // it came as far as the login
    EXPECT_FALSE(Main::Context().initConfigsComplete);
    EXPECT_FALSE(fs::exists(folder / "client/Configs/xmlConfig.bxml"));
    EXPECT_TRUE(game::GlobalVars::inPersistenceError);
}

}  // namespace
}  // namespace gameserver
