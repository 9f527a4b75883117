/*
 * Checks how the player's own city is loaded, held back while somebody attacks it, and restored
 * from a local copy. The fixture starts the game and lets the loading window go; most tests then
 * feed Main::PreparePlayerWorld with the blobs a login would bring, or call the loading and
 * caching functions directly. Frames drive the rest, and the outcome is read from the popup shown
 * and from softResetCounter, which counts the restarts asked for.
 */
#include <gmock/gmock.h>

#include "app/MainFixture.h"
#include "app/lifecycle/MainPause.h"
#include "app/loading/WinMgrLoading.h"
#include "app/simulation/MainHome.h"
#include "app/simulation/MainSimulation.h"
#include "core/io/UtilJson.h"
#include "engine/ui/Label.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

class HomeWorldTest : public MainTest {
  protected:
    void SetUp() override {
        MainTest::SetUp();
        StartAlone();
        // Waits at most 20 frames, so a window that never closes doesn't hang the run.
        for (int i = 0; i < 20 && WinMgr::IsLoadingWinActive(); ++i) Frame();
    }
    // As a login brings them, for the player that is there now.
    static std::shared_ptr<JsonValue> BlobsWith(const char* key, const JsonValue& blob) {
        // Each blob is itself a string of serialized JSON inside the map, not a nested map.
        return std::make_shared<JsonValue>(JsonValue::MakeMap(
            {{"model", Util::JsonSerialize(Main::pm()->GetSaveData())}, {key, Util::JsonSerialize(blob)}}));
    }
    // Puts the start of the attack secondsAgo into the past, which decides how much waiting is
    // left. isCertain tells a real attack from a possible one.
    static void LoadUnderAttack(bool isCertain, double secondsAgo) {
        const JsonValue status = JsonValue::MakeMap({{"attacker_id", 5},
                                                     {"last_time_played", 0},
                                                     {"shield_end_time", 0},
                                                     {"is_actually_under_attack", isCertain},
                                                     {"current_attacker_time", Main::getUnwarpedTime() - secondsAgo}});
        const auto blobs = BlobsWith("playerStatusModel", status);
        blobs->Set("objects", "{}");
        GlobalVars::isUnderAttack = true;
        Main::PreparePlayerWorld(blobs, false);
    }
    static bool IsPopupTitled(std::string_view textId) {
        return WinMgr::IsActive(WindowId::confirmWin) &&
               Get<engine::Label>("OkConfirmWin/titleLabel")->Text() == MiscMessageMgr::GetWithLoc(textId);
    }
    static Main::Entities LastingEntities() {
        return Main::GetPersistentObjectsFromList(Main::GetObjectsInSimulation());
    }
};

TEST_F(HomeWorldTest, WithoutItsObjectsNoEmptyCityIsBuilt) {
    // The running city has to be dropped first, or its entities would hide that none were loaded.
    Main::ResetForNewWorldLoad();
    Main::PreparePlayerWorld(BlobsWith("objects", JsonValue::MakeList({})), false);
    for (int i = 0; i < 20; ++i) Frame();
    EXPECT_TRUE(IsPopupTitled("popup_could_not_load_game_data_title"));
    EXPECT_FALSE(GlobalVars::isWorldFinishedPopulating);
}

TEST_F(HomeWorldTest, WhoIsAttackedWaitsUntilItMustBeOver) {
    LoadUnderAttack(true, 100);
    // The attack is 100 seconds old, so after 79 frames of one second it is at 179 and the player
    // still waits. Three more bring it to 182, and by then one restart has been asked for.
    for (int i = 0; i < 79; ++i) Frame(1);
    EXPECT_TRUE(IsPopupTitled("popup_battle_under_attack_title"));
    EXPECT_EQ(Main::Context().softResetCounter, 0);
    for (int i = 0; i < 3; ++i) Frame(1);
    EXPECT_EQ(Main::Context().softResetCounter, 1);
}

TEST_F(HomeWorldTest, TheCountdownGoesOnWhileTheServerHoldsTheCity) {
    LoadUnderAttack(true, 200);
    // At 200 seconds the attack should be over already, yet no restart comes at once: a further
    // wait outlasts 40 frames and ends within the next four.
    for (int i = 0; i < 40; ++i) Frame(1);
    EXPECT_TRUE(IsPopupTitled("popup_battle_under_attack_title"));
    EXPECT_EQ(Main::Context().softResetCounter, 0);
    for (int i = 0; i < 4; ++i) Frame(1);
    EXPECT_EQ(Main::Context().softResetCounter, 1);
}

TEST_F(HomeWorldTest, AfterAScoutsTimeIsOverThePlayerDecidesWhenToTryAgain) {
    LoadUnderAttack(false, 100);
    // This runs to 200 seconds, past the point where a certain attack leads to a restart. Here the
    // popup stays and nothing restarts by itself.
    for (int i = 0; i < 100; ++i) Frame(1);
    EXPECT_TRUE(IsPopupTitled("popup_battle_maybe_under_attack_title"));
    EXPECT_EQ(Main::Context().softResetCounter, 0);
}

TEST_F(HomeWorldTest, ASecondLoadLeavesTheRunningOneAlone) {
    const size_t entities = LastingEntities().size();
    // Marks a load as running, so the LoadPlayer started next must give up before it touches the
    // player or the entities.
    GlobalVars::isLoadingPlayer = true;
    Main::Context().initTasks->StartTask(Main::LoadPlayer(7, false, std::make_shared<JsonValue>()));
    EXPECT_TRUE(Main::pm()->HasBeenLoaded());
    EXPECT_EQ(LastingEntities().size(), entities);
}

TEST_F(HomeWorldTest, TheCityComesBackFromItsCopyButNeverFromAForeignOne) {
    using Place = std::pair<TagEnum, engine::Vector3>;
    const auto placesOf = [](const Main::Entities& entities) {
        std::vector<Place> places;
        for (const auto& entity : entities)  // animals wander
            if (!entity->HasTag(TagEnum::huntable)) places.emplace_back(entity->entityId, entity->isobody->position());
        return places;
    };
    const std::vector<Place> home = placesOf(LastingEntities());
    std::vector<Place> restored;
    const auto restore = [&] {
        // Cleared first, so a result from an earlier restore can't pass for a new one.
        restored.clear();
        Main::RestoreHomeObjects([&](const Main::Entities& entities) { restored = placesOf(entities); });
    };
    // The copy must be taken before the reset empties the city.
    Main::CacheHomeObjects();
    Main::ResetForNewWorldLoad();
    restore();
    ASSERT_GT(home.size(), 3u);
    EXPECT_EQ(restored, home);

    // The cache is still there after the first restore. One record out of many gets another owner,
    // and that must discard the whole copy, not just this entity.
    std::string& third = Main::Context().homeObjectCache[2];
    JsonValue record = Util::JsonDeserialize(third);
    record.Set("ownerPlayerId", 4711);
    third = Util::JsonSerialize(record);
    restore();
    EXPECT_THAT(restored, testing::IsEmpty());
    EXPECT_TRUE(HasLogged("Loading from server instead"));
}

}  // namespace
}  // namespace game
