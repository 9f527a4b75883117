/*
 * Runs research in a library and an armory against a clock that the tests move by hand, and
 * compares totals and slots before and after. The fixture builds both buildings and fills the town
 * hall; a test then starts research, lets time go by with Pass, and collects, cancels or reloads
 * it. Starting takes the price, the end of the time only makes the result ready, and collecting it
 * grants the bonus and the XP. The last two tests need no clock: they look at how the
 * configuration links its technologies.
 */
#include <gmock/gmock.h>

#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "progression/armory/ArmoryHelper.h"
#include "progression/armory/ResearchCategory.h"
#include "progression/armory/ResearchUtils.h"
#include "progression/library/LibraryConfig.h"
#include "progression/library/LibraryHelper.h"
#include "progression/library/TechConfig.h"
#include "progression/library/TechLinks.h"
#include "services/analytics/Analytics.h"
#include "ui/overlays/Overlay.h"
#include "world/CityFixture.h"
#include "world/entity/StatsHelper2.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::Pair;

// A library and an armory in the sample's first city, whose town hall has room for every price.
class ResearchTest : public SampleCityTest {
  protected:
    static constexpr int32_t STOCK = 5'000'000;

    void SetUp() override {
        SampleCityTest::SetUp();
        const auto hall = TagQuery::First(TagEnum::town_hall);
        for (const TagEnum resource : {TagEnum::GOLD, TagEnum::FOOD}) {
            hall->GetMaxStats().Set(resource, STOCK);
            hall->SetResource(resource, STOCK);
        }
        Main::pm()->SimAdd(TagEnum::GEMS, 10'000);
        libraryBuilding = &Build(TagEnum::library, 2);
        library = libraryBuilding->Get<LibraryHelper>();
        armory = Build(TagEnum::armory, 3).Get<ArmoryHelper>();
    }
    // The clock jumps in one step, and the frames after it let work that is done once a frame
    // notice the new time.
    void Pass(double seconds) {
        engine::Clock::Advance(seconds);
        for (int i = 0; i < 30; ++i) Frame();
    }
    // The figures in the tests belong to this entry: it costs 6200 gold and yields 300 XP and 3
    // points of HARVEST_FOOD_BONUS.
    static const TechConfig& Crops() { return TechConfig::Get("ep_crops_a"); }

    // Borrowed pointers that SetUp fills. googletest makes a new fixture for each test, so they
    // never outlast one.
    EntityController* libraryBuilding = nullptr;
    LibraryHelper* library = nullptr;
    ArmoryHelper* armory = nullptr;
};

TEST_F(ResearchTest, ATechnologyIsPaidAndCountsOnceWhenItIsCollected) {
    const int32_t gold = Total(TagEnum::GOLD), xp = Total(TagEnum::XP);
    ASSERT_TRUE(library->StartLibraryResearch(Crops()));
    EXPECT_EQ(Total(TagEnum::GOLD), gold - 6200);
    EXPECT_FALSE(library->StartLibraryResearch(Crops()));
    EXPECT_FALSE(library->StartLibraryResearch(TechConfig::Get("mp_drill_a"))) << "there is one slot";

    // After 2010 s the research must still run, and 40 s later it must be done: its end at 34
    // minutes, 2040 s, lies between.
    Pass(34 * 60 - 30);
    EXPECT_TRUE(library->IsResearching());
    Pass(40);
    EXPECT_TRUE(library->IsFinishedResearching());
    EXPECT_EQ(Total(TagEnum::HARVEST_FOOD_BONUS), 0) << "nobody has collected it";
    // The second call finds nothing left to collect: the bonus must be 3 and not 6, the XP 300 and
    // not 600.
    library->DoHarvest({.single = true, .showParticles = false});
    library->DoHarvest({.single = true, .showParticles = false});
    EXPECT_TRUE(library->HasResearchedTech(Crops()));
    EXPECT_EQ(Total(TagEnum::HARVEST_FOOD_BONUS), 3);
    EXPECT_EQ(Total(TagEnum::XP), xp + 300);
    EXPECT_FALSE(library->IsResearching(true));
}

TEST_F(ResearchTest, CancellingReturnsEverythingAtFirstAndThenHalf) {
    const int32_t gold = Total(TagEnum::GOLD);
    // Cancelled after 5 s nothing is lost, after 15 s half of 6200, that is 3100. The first pair
    // names its type so that the compiler can deduce the element type of the list.
    for (const auto& [seconds, lost] : {std::pair{5, 0}, {15, 3100}}) {
        const int32_t before = Total(TagEnum::GOLD);
        ASSERT_TRUE(library->StartLibraryResearch(Crops()));
        Pass(seconds);
        // The refund is asked for while the research still runs, and must match what cancelling
        // then adds to the total.
        EXPECT_THAT(library->GetRefund(true), Pair(TagEnum::GOLD, 6200 - lost));
        library->CancelResearch(true);
        // Cancelling an empty slot must not pay a second time.
        library->CancelResearch(true);
        EXPECT_EQ(Total(TagEnum::GOLD), before - lost);
    }
    EXPECT_EQ(Total(TagEnum::GOLD), gold - 3100);
    EXPECT_FALSE(library->IsResearching());
}

TEST_F(ResearchTest, TwoSlotsRunSideBySideAndAreKeptInTheSave) {
    // The result is a price while the slot can be bought and -1 once it is owned.
    EXPECT_EQ(armory->CanBuySecondSlot(), 1500);
    armory->DoBuySecondSlot();
    armory->DoBuySecondSlot();
    EXPECT_EQ(armory->CanBuySecondSlot(), -1);
    ASSERT_TRUE(armory->StartResearch(TagEnum::cavalry));
    Pass(3);
    ASSERT_TRUE(armory->StartResearch(TagEnum::soldier));
    EXPECT_FALSE(armory->StartResearch(TagEnum::archer));
    // Which slot ends first depends on the configured times and on the 3 s head start of cavalry,
    // so the expected answer is worked out here. A tie counts for the first slot.
    const bool firstIsFirst = armory->GetResearchTimeLeft(true) <= armory->GetResearchTimeLeft(false);
    EXPECT_EQ(armory->IsCurrentSlotFirst(), firstIsFirst);

    const JsonValue save = armory->GetSaveObject();
    const double left = armory->GetResearchTimeLeft(false);
    // An empty map clears the slots. Without this step the checks below would also pass if
    // LoadObject took nothing from the save.
    armory->LoadObject(JsonValue::MakeMap());
    EXPECT_FALSE(armory->IsResearching());
    armory->LoadObject(save);
    EXPECT_THAT(armory->GetResearchingArmoryTags(), ElementsAre(TagEnum::cavalry, TagEnum::soldier));
    EXPECT_NEAR(armory->GetResearchTimeLeft(false), left, 1);
    EXPECT_TRUE(armory->HasSecondSlotUnlocked());
    EXPECT_EQ(armory->GetSlot(true).paid.second, ResearchOffer::For(TagEnum::cavalry).amount);
}

TEST_F(ResearchTest, AfterTheLastResearchASecondSlotIsOfNoUse) {
    EXPECT_TRUE(library->HasMoreToResearch());
    for (const auto& [id, tech] : Main::gameConfig().techs) library->InstantResearch(*tech);
    EXPECT_FALSE(library->HasMoreToResearch());

    const auto finish = [this](TagEnum unit) {
        // Bounds the loop: a unit that never reaches its maximum fails the check below under its
        // own name and doesn't hang the test.
        constexpr int MOST_LEVELS = 100;
        if (ResearchUtils::GetSpecialUnlockText(unit)) return;
        for (int i = 0; i < MOST_LEVELS && !ResearchOffer::For(unit).isAtMaximum; ++i)
            armory->StartInstantResearch(unit, false);
        EXPECT_TRUE(ResearchOffer::For(unit).isAtMaximum) << ToText(unit);
    };
    for (const ResearchCategory& category : ResearchCategory::All())
        for (const TagEnum unit : category.KindsOf(armory->Config())) {
            // The unit that comes last in this order must be one that finish can still raise.
            // Otherwise nothing would change between this check and the final one, and one of the
            // two would fail.
            EXPECT_TRUE(armory->HasMoreToResearch());
            finish(unit);
        }
    EXPECT_FALSE(armory->HasMoreToResearch());
}

TEST_F(ResearchTest, TheBubbleGoesWhenTheResultIsCollectedThoughOtherResearchRuns) {
    armory->DoBuySecondSlot();
    ASSERT_TRUE(armory->StartResearch(TagEnum::cavalry));
    ASSERT_TRUE(armory->StartResearch(TagEnum::soldier));
    Pass(armory->GetResearchTimeLeft() + 5);
    // The pointer is kept across the harvest, so the last check looks at the same bubble that was
    // seen active here.
    const engine::SceneObject* bubble = armory->Entity().GetOverlayComponent()->GetGuitarPick();
    ASSERT_TRUE(bubble && bubble->IsActiveSelf());
    armory->DoHarvest({.single = true, .showParticles = false});
    Pass(1);
    EXPECT_TRUE(armory->IsResearching());
    EXPECT_FALSE(bubble->IsActiveSelf());
}

TEST_F(ResearchTest, ABonusThatEndsGivesTimeAgain) {
    Main::pm()->AddNonPersistent(TagEnum::TECH_TIME_DISCOUNT, 50);
    ASSERT_TRUE(library->StartLibraryResearch(Crops()));
    // Half of 34 minutes is 17, or 1020 s, so 1030 s are enough while the discount of 50 lasts.
    // Without it they fall short of 2040 s, and a result that nobody has collected goes back to
    // being under way.
    Pass(17 * 60 + 10);
    EXPECT_TRUE(library->IsFinishedResearching());
    Main::pm()->SubtractNonPersistent(TagEnum::TECH_TIME_DISCOUNT, 50);
    Pass(1);
    EXPECT_TRUE(library->IsResearching());
}

TEST_F(ResearchTest, AnOldSaveHasAnotherNameForTheFirstSlot) {
    armory->LoadObject(JsonValue::MakeMap({{"nextState", "researching"}, {"m_troopBeingResearched", "soldier"}}));
    EXPECT_EQ(armory->GetItemBeingResearched(true), TagEnum::soldier);
}

TEST_F(ResearchTest, ARecordOfSpendingNamesWhatIsResearched) {
    EXPECT_EQ(Analytics::SpendOf(*libraryBuilding, {}).objectName, "library");
    EXPECT_EQ(Analytics::SpendOf(*libraryBuilding, {}).objectLevel, 2);
    // A name that is passed in replaces that of the building, and the building's level 2 must not
    // be attached to it.
    const SpendRecord record = Analytics::SpendOf(*libraryBuilding, {.objectName = "ep_crops_a"});
    EXPECT_EQ(record.objectName, "ep_crops_a");
    EXPECT_EQ(record.objectLevel, 0);
}

TEST_F(ResearchTest, TheFirstResearchUnlocksATroopAndTheNextOnesRaiseIt) {
    ASSERT_FALSE(Main::pm()->IsTroopUnlocked(TagEnum::cavalry));
    for (const int32_t level : {1, 2}) {
        ASSERT_TRUE(armory->StartResearch(TagEnum::cavalry));
        // Ends the research at once, so no time has to pass. The first round takes cavalry from
        // locked to level 1, the second to level 2.
        armory->DoBuyThrough(true);
        EXPECT_TRUE(Main::pm()->IsTroopUnlocked(TagEnum::cavalry));
        EXPECT_EQ(GetResearchedLevel(TagEnum::cavalry), level);
    }
}

TEST_F(ResearchTest, WhatTheConfigurationNoLongerKnowsIsPaidBack) {
    const int32_t gold = Total(TagEnum::GOLD);
    // The price of an unknown technology can't be looked up, so the refund rests on the type and
    // amount in the save. All 500 come back, not the half that a late cancel gives.
    library->LoadObject(JsonValue::MakeMap({{"nextState", "researching"},
                                            {"m_techBeingResearched", "ep_alchemy_a"},
                                            {"m_researchStartTime", "1700000000"},
                                            {"m_refundTypeFirstSlot", "GOLD"},
                                            {"m_refundAmountFirstSlot", 500}}));
    Pass(1);
    EXPECT_FALSE(library->IsResearching());
    EXPECT_EQ(Total(TagEnum::GOLD), gold + 500);
}

// A book that builds on two has either two lines, or shares a crossing with its neighbour.
TEST_F(ResearchTest, LinesLeadToTheBooksThatAreNeeded) {
    using enum TechLink::Line;
    const LibraryTreeConfig& tree = *LibraryConfig::Current().GetById(0);
    const LibraryBranchConfig& second = *tree.GetById(1);
    EXPECT_TRUE(TechLink::Find(tree, *tree.GetById(0), 0).empty());
    const std::vector<std::string> both = {"ep_crops_a", "dp_masonry_a"};
    // Books 0 and 1 need the same two technologies, so their lines cross: one link carries both
    // names, and only its direction differs.
    EXPECT_THAT(TechLink::Find(tree, second, 0), ElementsAre(TechLink{XDown, both}));
    EXPECT_THAT(TechLink::Find(tree, second, 1), ElementsAre(TechLink{XUp, both}));
    EXPECT_THAT(TechLink::Find(tree, second, 3), ElementsAre(TechLink{Down, {"mp_drill_a"}}));
    EXPECT_EQ(TechLink::Find(tree, second, 2).size(), 1u);
    EXPECT_TRUE(TechLink::Find(tree, second, 9).empty());
}

// Every chapter can be reached from what can be had before it.
TEST_F(ResearchTest, TheWholeLibraryCanBeRead) {
    // Grows the set of reachable technologies until a whole pass adds none. A technology found in
    // a pass already counts for those after it, so the order of the map changes the number of
    // passes but not the result.
    std::set<std::string> known;
    for (size_t before = 0;; before = known.size()) {
        for (const auto& [id, tech] : Main::gameConfig().techs) {
            bool needsTech = false, hasTech = false;
            for (const TechConfig::Requirement& needed : tech->requirements) {
                // One known technology among those needed is enough here, and requirements of
                // other types are ignored.
                needsTech |= needed.type == "TECH";
                hasTech |= needed.type == "TECH" && known.contains(needed.value);
            }
            if (!needsTech || hasTech) known.insert(id);
        }
        if (known.size() == before) break;
    }
    // Two technologies that need only each other would never get in, and the count would fall
    // short.
    EXPECT_EQ(known.size(), static_cast<size_t>(Main::gameConfig().techs.Count()));
}

}  // namespace
}  // namespace game
