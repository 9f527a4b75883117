// The entities of the sample game, in the city of a running game.
#include <gmock/gmock.h>

#include <regex>

#include "app/MainFixture.h"
#include "app/simulation/MainSimulation.h"
#include "battle/session/BattleConfig.h"
#include "config/settings/CitySettings.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/UtilJson.h"
#include "liveops/offers/PromoConfig.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "world/buildings/TownHallHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/TagQuery.h"
#include "world/grid/WorldGrid.h"
#include "world/market/DraggablePlacementHelper.h"
#include "world/market/MarketItemConfig.h"
#include "world/roads/RoadMgr.h"

namespace game {
namespace {

using engine::Vector3;
using testing::ElementsAre;

class CityTest : public MainTest {
  protected:
    // Everything but the town hall is taken out, so each test sees just the entities that it puts
    // there itself. Main::RemoveFromSimulation merely queues an entity until the next step, hence
    // the loop runs over a copy and Pass(1) comes before the connections are computed; earlier,
    // they would still count the old buildings.
    void SetUp() override {
        MainTest::SetUp();
        StartAlone();
        for (const auto& entity : Main::GetSimEntitiesCopy())
            if (!entity->HasTag(TagEnum::town_hall)) Main::RemoveFromSimulation(entity.Get());
        Pass(1);
        TownHall().Get<TownHallHelper>()->UpdateConnections();
    }
    // The end is fixed before the loop, and whole frames run until the game clock reaches it, so a
    // little more than the wanted time may pass. The clock must advance with the frames, or the
    // loop never ends.
    void Pass(double seconds) {
        for (const double end = Main::getTime() + seconds; Main::getTime() < end;) Frame();
    }
    static EntityController& TownHall() { return *TagQuery::First(TagEnum::town_hall); }
    // The entity is placed but not in the simulation, which lets a test ask about a place or set
    // more on it first. Put also queues it, and it takes part once a Pass has run.
    static EntityController& Make(TagEnum kind, Vector3 place, int level = 1) {
        EntityController& entity = *EntityFactory::CreateEntityByConfig(kind, *Main::pm());
        entity.SetLevel(level);
        entity.ForcePosition(place);
        return entity;
    }
    static EntityController& Put(TagEnum kind, Vector3 place, int level = 1) {
        EntityController& entity = Make(kind, place, level);
        Main::AddToSimulation(&entity);
        return entity;
    }
    // Goes through the steps of a drag by hand. The building leaves the grid while the entity
    // still has its old position, and is entered again after ForcePosition has set the new one; in
    // another order the grid and the entity would disagree about its cells.
    static void Move(EntityController& entity, Vector3 place) {
        entity.OnMoveStart(true);
        World::RemoveObjectBuilding(entity);
        entity.ForcePosition(place);
        World::StartObjectBuilding(entity);
        World::CompleteObjectBuilding(entity);
        entity.OnMoveComplete({});
    }
};

TEST_F(CityTest, WallsJoinTheirNeighboursWhereverTheyAreMoved) {
    EntityController& middle = Put(TagEnum::wall, {10, 10}, 2);
    EntityController& behind = Put(TagEnum::wall, {11, 10});
    EntityController& before = Put(TagEnum::wall, {9, 10});
    Pass(1);
    // A wall shows joints towards higher coordinates only: the neighbour at x + 1 gives "ne", the
    // one at x - 1 gives nothing. So the wall at (11, 10) is drawn with "none" although it touches
    // the middle one.
    EXPECT_EQ(middle.display->GetState(), "level_2_ne");
    EXPECT_EQ(behind.display->GetState(), "level_1_none");
    EXPECT_EQ(middle.GetWallType(), WallType::NE);

    // From x - 1 the wall goes to y + 1 of the middle one, which now adds "nw" to its state and
    // changes its type from NE to S.
    Move(before, {10, 11});
    Pass(1);
    EXPECT_EQ(middle.display->GetState(), "level_2_ne_nw");
    EXPECT_EQ(before.display->GetState(), "level_1_none");
    EXPECT_EQ(middle.GetWallType(), WallType::S);

    // Health is filled first, so that losing the maximum takes all of it. The joint towards the
    // destroyed wall must go, while the one at y + 1 stays.
    behind.FillHealth();
    behind.UpdateHealth(-behind.GetMaxHealth());
    Pass(1);
    EXPECT_EQ(middle.display->GetState(), "level_2_nw");
}

TEST_F(CityTest, AWallThatWasMovedIsSaved) {
    EntityController& wall = Put(TagEnum::wall, {10, 10});
    Pass(1);
    // Set after the wall has entered the city, so that the queue holds what the move causes. The
    // steps in Move may ask for more than one save, but the wall must wait there once.
    Main::Context().isPlayerLoaded = true;
    auto attack = std::make_shared<BattleConfig>();  // saves wait then, where they can be seen
    attack->isAttackingRealPerson = true;
    Main::SetBattleConfig(attack);
    Main::SetCurrentPlayState(GamePlayState::Attack_Multi_Player);
    Move(wall, {12, 10});
    EXPECT_EQ(Main::Context().updateEntityQueue.size(), 1u);
}

TEST_F(CityTest, NoWallMakesACornerAtAGate) {
    Put(TagEnum::gate_base, {10, 10});
    Put(TagEnum::wall, {11, 10});
    Pass(1);
    // The gate at (10, 10) has its wall at x + 1, so its line runs along x. (9, 10) continues that
    // line, (10, 11) and (10, 9) would join the gate from the side, and (11, 11) touches it only
    // diagonally.
    EXPECT_TRUE(Make(TagEnum::wall, {9, 10}).IsWallPlacementAllowed());
    EXPECT_FALSE(Make(TagEnum::wall, {10, 11}).IsWallPlacementAllowed());
    EXPECT_FALSE(Make(TagEnum::wall, {10, 9}).IsWallPlacementAllowed());
    EXPECT_TRUE(Make(TagEnum::wall, {11, 11}).IsWallPlacementAllowed());
}

TEST_F(CityTest, ALineOfRoadsConnectsWhatItReachesWithoutEndingTheirUpgrade) {
    const CellRange hall = World::GetEntityExtents(TownHall());
    // The first free column beside the hall. Roads take the offsets 0 to 7 from here, and the
    // house is centred at 8.5, just beyond the last of them.
    const Vector3 start = World::WorldPosToGamePos(Vector3(hall.endx + 1, hall.starty));
    constexpr int ROADS = 8;
    EntityController& house = Put(TagEnum::house, start + Vector3(ROADS + 0.5f, 0.5f));
    EntityController& upgraded = Put(TagEnum::road, {-10, -10});
    Pass(1);
    // A road far from the line stands for an upgrade that is already running when the new roads
    // are bought.
    RoadMgr::SetUpgradingRoad(upgraded);
    for (int i = 0; i < ROADS; ++i) {
        EntityController& road = Make(TagEnum::road, start + Vector3(i, 0), 0);
        RoadMgr::TakeNetworkLevel(road);
        // The roads arrive as one purchase of eight, numbered 0 to 7 by numPreviousAdded. The
        // house isn't connected right after the last of them, but is once 0.3 seconds have passed.
        road.OnCompletePurchase({.numPreviousAdded = i, .numCoalesced = ROADS});
    }
    EXPECT_FALSE(TownHall().Get<TownHallHelper>()->IsConnected(house));
    Pass(0.3);
    EXPECT_TRUE(TownHall().Get<TownHallHelper>()->IsConnected(house));
    EXPECT_TRUE(RoadMgr::IsRoadNetworkUpgrading());
}

TEST_F(CityTest, ThePurchasesOfEachBuildingCanBeCounted) {
    for (const auto& item : Main::gameConfig().marketItems) {
        const EntityConfig* kind = EntityConfig::Get(item->tag);
        // Items without an entity, those with a purchased resource helper and those paid by
        // watching a video need no counter. Any other needs its own tag, such as purchase_house
        // for house; an unknown name gives NULL_TAG.
        if (!kind || kind->purchasedResourceHelperConfig || item->purchaseType == "watch_video") continue;
        EXPECT_NE(Tag::GetTagFromString("purchase_" + ToText(item->tag)), TagEnum::NULL_TAG) << ToText(item->tag);
    }
}

// A training queue writes down the second in which it was last looked at.
std::string WithoutClock(const JsonValue& record) {
    // Key and value are cut out but the commas around them stay, so the result is fit for
    // comparing and not for parsing.
    static const std::regex CLOCK(R"("m_lastProcessedTimestamp":"\d+")");
    return std::regex_replace(Util::JsonSerialize(record), CLOCK, "");
}

TEST_F(CityTest, TheRecordOfEveryKindReadsAndWritesTheSame) {
    for (const auto& [kind, config] : EntityConfig::All()) {
        const bool walks = config->citizenHelperConfig || config->emissaryHelperConfig;
        if (!config->HasTag(TagEnum::selectable) || walks) continue;
        EntityController& entity = Make(kind, {12, -7});
        entity.SetOrientation(TagEnum::w);
        Main::AddToSimulation(&entity);
        Pass(0.2);
        // Record and orientation are read before the entity leaves, since it goes back to its pool
        // and can't be asked later. The copy is created from the record alone, so whatever the
        // record lacks shows up as a difference below.
        const JsonValue record = entity.GetEntityRecord();
        const TagEnum facing = entity.GetOrientation();
        Main::RemoveFromSimulation(&entity);
        EntityController* copy = EntityFactory::CreateEntityByConfig(kind, *Main::pm(), &record);
        ASSERT_TRUE(copy) << ToText(kind);
        Main::AddToSimulation(copy);
        Pass(0.2);
        EXPECT_EQ(WithoutClock(copy->GetEntityRecord()), WithoutClock(record));
        EXPECT_EQ(copy->GetOrientation(), facing) << ToText(kind);
        Main::RemoveFromSimulation(copy);
    }
}

TEST_F(CityTest, ObjectsArePlacedInLinesFromAnAnchor) {
    Put(TagEnum::wall, {12, 10});
    // A Ref rather than a plain reference, because the helper ends the dragger's life with the
    // line and the last check asks whether it is gone.
    EntityController::Ref dragger = &Make(TagEnum::wall, {12, 10});
    Pass(1);
    std::vector<Vector3> placed;
    const auto note = [&placed](DraggablePlacementHelper& line) {
        for (const auto& ghost : line.GetObjectsToPlace()) placed.push_back(ghost->isobody->position());
    };
    dragger->InitDraggablePlacementMode(4, note, {});
    auto& line = *dragger->Get<DraggablePlacementHelper>();
    // The first click sets the anchor, but a wall already stands at (12, 10), so no line starts
    // and the move yields no ghosts.
    line.InternalOnConfirmationClick();
    line.OnMoving({15, 10});
    EXPECT_TRUE(placed.empty() && line.GetObjectsToPlace().empty()) << "no line begins on a forbidden spot";

    dragger->ForcePosition({10, 10});
    line.InternalOnConfirmationClick();
    line.OnMoving({20, 10});
    // Back on the anchor the line shrinks to nothing, and must grow again from there with the next
    // move.
    line.OnMoving({10, 10});
    EXPECT_TRUE(line.GetObjectsToPlace().empty());
    line.OnMoving({20, 10});
    line.InternalOnConfirmationClick();
    // At most four are placed from (10, 10) towards (20, 10). The occupied (12, 10) is skipped
    // without using up one of the four, so the line ends at x = 14.
    EXPECT_THAT(placed, ElementsAre(Vector3(10, 10), Vector3(11, 10), Vector3(13, 10), Vector3(14, 10)));
    EXPECT_FALSE(dragger) << "it is back in its pool";
}

TEST_F(CityTest, TheThirdAgeBringsAShieldAndLessonsWaitForADeal) {
    Main::Context().psm = std::make_shared<PlayerStatusModel>();
    // These flags are static and outlive a test, so they start from a known value here;
    // std::exchange below reads and clears them in one step.
    EntityController::m_scheduleMapEditorFTUE = EntityController::m_scheduleRevolutionFTUE = false;
    const auto enter = [](int age) {
        TownHall().SetLevel(age);
        TownHall().DoTownHallLevelUp();
    };
    enter(2);
    EXPECT_EQ(Main::pm()->GetAge(), 2);
    EXPECT_LT(Main::psm()->shieldEndTime, Main::getUnwarpedTime());
    enter(3);
    EXPECT_GT(Main::psm()->shieldEndTime, Main::getUnwarpedTime() + 3600);
    EXPECT_TRUE(std::exchange(EntityController::m_scheduleMapEditorFTUE, false));

    GlobalVars::NATION_CHANGE_AGE = 5;
    enter(5);
    EXPECT_FALSE(EntityController::m_scheduleRevolutionFTUE) << "it is taught at once";
    // The same age is entered again, now with a deal configured: the lesson that ran at once
    // before is scheduled instead.
    Main::gameConfig().ageUpDealConfig = std::make_shared<PromoConfig>();
    enter(5);
    EXPECT_TRUE(std::exchange(EntityController::m_scheduleRevolutionFTUE, false));
}

}  // namespace
}  // namespace game
