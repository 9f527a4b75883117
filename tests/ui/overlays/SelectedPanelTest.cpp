/*
 * Checks the lines that the selected entity's panel shows: how full a building is, and what a
 * purchase costs and how it counts against the limit. Each test starts a new city from the data
 * files, and SetUp selects the town hall to get hold of the panel. That one panel is then asked
 * about other entities too, so a line left over from the one before would show up as a wrong text.
 */
#include "app/MainFixture.h"
#include "app/simulation/MainSimulation.h"
#include "battle/tactics/SpellConfig.h"
#include "config/settings/ArmySettings.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "engine/ui/Atlas.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/overlays/Overlay.h"
#include "ui/overlays/SelectedInfoWinController.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

// The lines below the name of the selected entity, in the sample game's new city.
class SelectedPanelTest : public MainTest {
  protected:
    void SetUp() override {
        MainTest::SetUp();
        // The order matters: the files must be open before the game starts, and the town hall must
        // be selected before its overlay has a panel to give.
        Main::OpenFiles(BUILD_DIR "/data");
        StartAlone();
        EntityController& townHall = *TagQuery::FirstOfKind(TagEnum::town_hall);
        GameInputArbitrator::DoSelect(townHall, false);
        panel = townHall.GetOverlayComponent()->GetSelectedInfoWin();
        ASSERT_NE(panel, nullptr);
    }
    // The atlases and the settings are global, and a test here changes a setting, so they are put
    // back once the game itself is down.
    void TearDown() override {
        MainTest::TearDown();
        engine::Atlases::SetLoader(nullptr);
        engine::Atlases::Clear();
        GlobalVars::Reset();
    }
    static EntityController& Make(TagEnum kind) { return *EntityFactory::CreateEntityByConfig(kind, *Main::pm()); }
    // Make alone leaves an entity out of the simulation. Build adds it and works off the queue at
    // once, so that the next count includes it.
    static void Build(TagEnum kind) {
        Main::AddToSimulation(&Make(kind));
        Main::ProcessAddToSimulationQueueNow();
    }
    // The level line is written into the cost label, which is why that label is read after
    // SetLevelLabel.
    std::string Capacity(EntityController& entity) const {
        panel->SetLevelLabel(entity);
        return panel->costLabel->Text();
    }
    std::string CostAndLimit(const EntityController& entity, int count, int modifier) const {
        panel->SetCostLabel(entity, count, modifier);
        return panel->costLabel->Text() + " " + panel->limitLabel->Text();
    }

    SelectedInfoWinController* panel = nullptr;
};

TEST_F(SelectedPanelTest, ABuildingThatHoldsSomethingSaysHowFullItIs) {
    EntityController& embassy = Make(TagEnum::embassy);
    embassy.SetLevel(1);
    embassy.GetMaxStats().Set(TagEnum::COALITIONS, 1200);
    EXPECT_EQ(Capacity(embassy), "0/1,200");
    EXPECT_EQ(Capacity(*TagQuery::FirstOfKind(TagEnum::food_mine)), "") << "the last one's line doesn't stay";
    embassy.SetLevel(0);
    EXPECT_EQ(Capacity(embassy), "") << "it isn't built yet";

    EntityController& academy = Make(TagEnum::spell_factory);
    academy.SetLevel(1);
    Main::pm()->SimAdd(TagEnum::SPELLS, 2);
    Main::pm()->SimAdd(TagEnum::BONUS_SPELLS, 1);
    // The room is 2 + 1 = 3, as the bonus adds to the ordinary places, and one spell is in stock:
    // 1/3.
    Main::pm()->GetSpellInventory().Set(Main::gameConfig().spells.front()->name, 1);
    EXPECT_EQ(Capacity(academy), "1/3");
}

TEST_F(SelectedPanelTest, MercenariesAreCountedInBlocks) {
    EntityController& camp = *TagQuery::FirstOfKind(TagEnum::food_mine);
    for (const TagEnum tag : {TagEnum::troop_camp, TagEnum::mercenary_camp}) camp.GetTagComponent()->AddTag(tag);
    Main::pm()->SimAdd(TagEnum::MERCENARIES, 65);
    GlobalVars::MercArmyBlockSize = 10;
    // Only whole blocks count: 65 / 10 gives 6, and the odd 5 are dropped. A block size of 0 must
    // leave the line empty instead of being divided by.
    EXPECT_EQ(Capacity(camp), "0/6");
    GlobalVars::MercArmyBlockSize = 0;
    EXPECT_EQ(Capacity(camp), "");
}

TEST_F(SelectedPanelTest, ALineOfWallsTellsItsPriceAndWhatIsTooMuch) {
    for (const TagEnum kind : {TagEnum::wall, TagEnum::wall, TagEnum::gate_base}) Build(kind);
    // This wall is made but not built, so the limit line counts two walls, as the case with a
    // count of 0 shows.
    const EntityController& wall = Make(TagEnum::wall);
    const std::string gold = UIMarkup::GetResourceTextIcon(TagEnum::GOLD), red(UIMarkup::errorColor);
    // A wall costs 8, so three cost 24, and 2 + 3 makes 5 of 20. Exactly 20 is still allowed; 21
    // turns the limit red, and a price above what the player has turns red on its own.
    EXPECT_EQ(CostAndLimit(wall, 3, 0), "24" + gold + " 5\\20") << "a gate doesn't count";
    EXPECT_EQ(CostAndLimit(wall, 0, 0), "0" + gold + " 2\\20");
    EXPECT_EQ(CostAndLimit(wall, 18, 0), "144" + gold + " 20\\20");
    EXPECT_EQ(CostAndLimit(wall, 18, 1), "144" + gold + " " + red + "21\\20");
    EXPECT_EQ(CostAndLimit(wall, 200, 0), red + "1,600[-]" + gold + " " + red + "202\\20");
}

TEST_F(SelectedPanelTest, WhatGetsDearerIsSummedPieceByPiece) {
    const int houses = TagQuery::All(TagEnum::house).Count();
    const EntityController& house = Make(TagEnum::house);
    const std::string food = UIMarkup::GetResourceTextIcon(TagEnum::FOOD);
    // The modifier cancels the houses that the city already has, so prices start as if there were
    // three, however many the sample holds. With four, the pair costs 60 + 910 = 970.
    panel->SetCostLabel(house, 2, 3 - houses);
    EXPECT_EQ(panel->costLabel->Text(), "120" + food) << "the fourth and the fifth";
    panel->SetCostLabel(house, 2, 4 - houses);
    EXPECT_EQ(panel->costLabel->Text(), std::string(UIMarkup::errorColor) + "970[-]" + food) << "the sixth costs 910";
}

}  // namespace
}  // namespace game
