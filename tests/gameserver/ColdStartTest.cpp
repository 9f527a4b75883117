/*
 * Starts the whole client, disturbs it or its files, and checks what the next start or a restart
 * makes of it. Most tests call StartGame, change something, call EndGame and start again, so that
 * only what reached the server or the client's folder can come back. Objects of the world have to
 * be looked up anew after each start.
 */
#include "ColdStartFixture.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainHome.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace gameserver {
namespace {

TEST_F(ColdStartTest, ADamagedConfigurationIsFetchedAgain) {
    ASSERT_TRUE(StartGame()) << log;
    EndGame();
    const fs::path cached = folder / "client/Configs/xmlConfig.bxml";
    const auto size = fs::file_size(cached);
    Damage(cached);
    // Damage leaves the size as it was, so the file is also cut short; getting the old size back
    // then shows that it was replaced.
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
    // Exactly 77: a lost save would give less, and one that is applied twice 154.
    EXPECT_EQ(Main::pm()->GetTotalStat(game::TagEnum::trophy_count), 77);
}

TEST_F(ColdStartTest, ASavedObjectIsStoredAsTheFrameLeavesIt) {
    ASSERT_TRUE(StartGame()) << log;
    const auto change = [](game::TagEnum kind, bool leaves) {
        game::EntityController& entity = *game::TagQuery::FirstOfKind(kind);
        // Reports the object before its level changes, with no frame in between. The save has to
        // contain the later state, even for the one that is dismissed right away.
        Main::UpdateEntity(entity);
        entity.SetLevel(3);
        if (leaves) game::EntityFactory::DismissObject(entity);
    };
    change(game::TagEnum::food_mine, false);
    change(game::TagEnum::gold_mine, true);
    EndGame();
    ASSERT_TRUE(StartGame()) << log;
    for (const game::TagEnum kind : {game::TagEnum::food_mine, game::TagEnum::gold_mine})
        EXPECT_EQ(game::TagQuery::FirstOfKind(kind)->GetLevel(), 3) << ToText(kind);
}

TEST_F(ColdStartTest, AForgedConfigurationIsRefused) {
    // Only the signatures are damaged, and before the first start, so the client has no earlier
    // copy to fall back on.
    for (const auto& entry : fs::recursive_directory_iterator(folder / "files/configs"))
        if (entry.path().string().ends_with(".sign")) Damage(entry.path());
    EXPECT_FALSE(StartGame());
    EXPECT_NE(Main::GetUserId(), -1);  // it came as far as the login
    EXPECT_FALSE(Main::Context().initConfigsComplete);
    EXPECT_FALSE(fs::exists(folder / "client/Configs/xmlConfig.bxml"));
    EXPECT_TRUE(game::GlobalVars::inPersistenceError);
    EXPECT_THAT(log, testing::HasSubstr("signature is wrong"));
}

// Without what grows and comes by itself around the city.
int CountBuildings() {
    return game::TagQuery::All(game::TagEnum::building).Count();
}

TEST_F(ColdStartTest, AnotherLanguageIsFetchedByARestartThatLosesNothing) {
    ASSERT_TRUE(StartGame()) << log;
    const int buildings = CountBuildings();
    Main::pm()->SimAdd(game::TagEnum::trophy_count, 77);
    Main::SavePlayerModel();

    const auto& languages = game::LocMgr::Languages();
    // The language is chosen by its place in the list, which the distance from the beginning
    // gives.
    game::LocMgr::LoadNewLanguage(static_cast<int32_t>(std::ranges::find(languages, "de-de") - languages.begin()));
    // Waits for the stop first. The simulation is still running here, so waiting only for it to
    // run would succeed at once, before the restart.
    ASSERT_TRUE(RunUntil([] { return !Main::IsSimulationRunning(); })) << log;
    ASSERT_TRUE(RunUntil(&Main::IsSimulationRunning)) << log;
    EXPECT_GT(game::LocMgr::GetLocVersion(), 0);
    EXPECT_EQ(game::MiscMessageMgr::GetWithLoc("popup_yes"), "Ja") << log;
    EXPECT_EQ(CountBuildings(), buildings);
    EXPECT_EQ(Main::pm()->GetTotalStat(game::TagEnum::trophy_count), 77);
}

}  // namespace
}  // namespace gameserver
