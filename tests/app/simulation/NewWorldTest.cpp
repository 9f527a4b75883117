/*
 * Checks what happens when a world is set up: feature objects added to the home city, and the
 * camera and battle record at the start of an attack or a replay. Enter sets the battle config and
 * the play state before Main::InitializeNewWorld, which depends on both.
 */
#include "app/MainFixture.h"
#include "app/simulation/MainFeatureObjects.h"
#include "app/simulation/MainHome.h"
#include "app/simulation/MainSimulation.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleConfig.h"
#include "config/settings/CitySettings.h"
#include "engine/Camera.h"
#include "engine/SceneObject.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

class NewWorldTest : public MainTest {
  protected:
    void SetUp() override {
        MainTest::SetUp();
        StartAlone();
    }
    void Enter(GamePlayState state) {
        const auto battle = std::make_shared<BattleConfig>();
        battle->gameState = state;
        Main::SetBattleConfig(battle);
        Main::SetCurrentPlayState(state);
        Main::InitializeNewWorld(Main::Context().pm, {}, {});
    }
};

TEST_F(NewWorldTest, TheEmbassyReturnsToItsPlaceAndTheLandIsLaidOutOnce) {
    GlobalVars::EmbassyEnable = GlobalVars::DoMapExpansion = true;
    Main::AddNewFeatureObjectsCheck();
    // New entities enter the simulation with a step, so frames must run before the embassy can be
    // found.
    for (int i = 0; i < 10; ++i) Frame();
    const Main::EntityRef embassy = TagQuery::First(TagEnum::embassy);
    ASSERT_TRUE(embassy);
    // Half a cell off is enough to be noticed: the second check must move this embassy back
    // exactly, without building another or counting the map expansion twice.
    embassy->ForcePosition(GlobalVars::EmbassyLocation + engine::Vector3(0.5f, 0, 0));

    Main::AddNewFeatureObjectsCheck();
    for (int i = 0; i < 10; ++i) Frame();
    EXPECT_EQ(embassy->isobody->position(), GlobalVars::EmbassyLocation);
    EXPECT_EQ(Main::GetSimulationObjectsUsingTag(TagEnum::embassy).size(), 1u);
    EXPECT_EQ(Main::pm()->GetTotalStat(TagEnum::STAT_MAP_EXPANSION), 1);
}

TEST_F(NewWorldTest, AnAttackBeginsInTheMiddleIsRecordedAndItsReplayKeepsTheRecord) {
    engine::SceneObject& camera = engine::Camera::Main()->Object();
    camera.SetPosition({900, -700, 0});  // where the player has looked at home
    Enter(GamePlayState::Attack_Single_Player);
    EXPECT_EQ(camera.Position(), engine::Vector3());
    const std::shared_ptr<Replay> record = Main::Context().replay;
    ASSERT_TRUE(record);
    EXPECT_EQ(record->defender, Main::pm()->GetPlayerID());
    EXPECT_NEAR(record->timeCreated, Main::getTime(), 1);

    Enter(GamePlayState::Replay);
    // The pointers are compared: entering the replay must keep the very record made by the attack,
    // as a fresh one would have nothing to play.
    EXPECT_EQ(Main::Context().replay, record);
}

}  // namespace
}  // namespace game
