/*
 * Raises buildings with items and manuals through the upgrade window, and checks that the running
 * game and the server's database end at the same level. A typical test builds, stores the
 * building, gives the item, presses the button, lets the answers arrive, and then compares
 * GetLevel() with StoredLevel() and counts the items left. The order matters, as a building that
 * was not stored has no row to read or change. Some tests first alter stored rows by SQL, so that
 * client and server disagree. The last three use the plain PurchasesTest and look at other effects
 * of a building's level.
 */
#include <fmt/format.h>

#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "gameserver/PurchasesFixture.h"
#include "player/session/Player.h"
#include "presentation/display/IsoBody.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/items/ConsumableConfig.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// Levels that are paid with items, and what comes with a level.
namespace game {
namespace {

// An archive that can use wall manuals and may rise to level 3, and the item that raises it.
constexpr const char* ARCHIVE_AND_ITEM = R"(
    <entity id="archive"><components><component type="IsoBody" x="1" y="1" z="1"/>
        <component type="Tag"><tags><tag value="archive"/><tag value="non_store_building"/></tags></component>
        <component type="EntityController"><upgradeHelper><upgrade level="0"/>
            <upgrade level="1">
                <nonPersistentItemDeltas><delta name="archive_upgrade_wall" amount="1"/></nonPersistentItemDeltas>
            </upgrade>
            <upgrade level="2" time="60"/><upgrade level="3" time="60"/><upgrade level="4" time="60"/>
        </upgradeHelper></component></components></entity>
    <entity id="item_archive_upgrade"><components><component type="Tag"><tags/></component>
        <component type="EntityController"><itemHelper><effect tag="upgrade_building" extra="archive"/></itemHelper>
        </component></components></entity>)";
// An item is held under its name and its level, joined by an exclamation mark, just as
// item_archive_upgrade!3 is below.
constexpr const char* WALL_MANUAL = "archive_upgrade_wall!1";

// The archive above has entries up to level 4 while the player may only reach 3, so a stop at 3
// comes from what the age allows and not from the end of the archive's own list.
class UpgradeItemsTest : public PurchasesTest {
  protected:
    void SetUp() override {
        PurchasesTest::SetUp();
        Define(ARCHIVE_AND_ITEM);
        AllowFrom(2, TagEnum::LEVEL_ARCHIVE, 1);  // beside the two of the sample game
        AdvanceTo(4);
        Main::pm()->AddNonPersistent(TagEnum::STAT_HAS_ACTIVE_ARCHIVE, 1);
    }
    // Settle() comes last so that the row exists when a test reads or changes it. Without the row
    // StoredLevel() would answer -1.
    static void Store(EntityController& building) {
        building.isobody->MarkPositionSafeForPersistence();
        Main::InsertEntity(building);
        Settle();
    }
    // The query runs afresh in each round, because the building found before is gone by then. The
    // pause lets the removal take effect before the next search.
    static void RemoveAll(TagEnum kind) {
        while (const auto building = TagQuery::First(kind)) {
            Main::RemoveFromSimulation(building.Get());
            Pass(0.3);
        }
    }
    // Searches the whole saved object with json_tree, so the depth at which the level lies does
    // not matter; the first match counts. With no match it gives -1, which equals no real level,
    // so a building that was never saved fails the comparison.
    int64_t StoredLevel(const EntityController& building) const {
        gameserver::Database database = Stored();
        auto rows = database.Query("SELECT atom FROM objects, json_tree(data) WHERE objects.id = ? AND key = 'level'",
                                   building.uniqueId());
        return rows.Next() ? rows.Number(0) : -1;
    }
};

// The item names the level to reach, not the number of steps: at level 1 an item for 3 gives two
// levels at once. An item for 4 is used up too, though it only brings 3. At level 2 an item for 2
// would bring nothing, so it must stay in the inventory.
TEST_P(UpgradeItemsTest, AnItemIsTakenOnlyTogetherWithItsLevels) {
    struct Case {
        const char* what;
        int level, itemLevel;
        bool isUpgrading;
        int reached, left;
    };
    const Case cases[] = {
        {"two levels", 1, 3, false, 3, 0},
        {"more than the age allows", 1, 4, false, 3, 0},
        {"a running job ends", 1, 2, true, 2, 0},
        {"as high already", 2, 2, false, 2, 1},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        EntityController& archive = Build(TagEnum::archive, each.level);
        Store(archive);
        // The job from 1 to 2 is still running when the item for 2 is claimed. The building must
        // reach 2 once, with no job left behind.
        if (each.isUpgrading) archive.StartUpgrade(false);
        const std::string item = fmt::format("item_archive_upgrade!{}", each.itemLevel);
        Give(item, 1);
        WinMgr::ShowUpgradeWin(archive, false);
        Pass(0.5);
        Tap("UpgradeWin/claimButton");
        Util::CenterCameraOnIsoPosition({});  // it never arrives at the building
        Settle();
        EXPECT_EQ(archive.GetLevel(), each.reached);
        EXPECT_EQ(StoredLevel(archive), each.reached);
        EXPECT_FALSE(archive.IsUpgrading());
        EXPECT_EQ(Held(item), each.left);
        // This question is asked by kind of building, so it has to follow the item count: false
        // once the item is spent, true while it is still held.
        EXPECT_EQ(Util::HasUpgradeInInventory(TagEnum::archive), each.left > 0);
        RemoveAll(TagEnum::archive);
    }
}

// Pressing the button asks for three manuals, one for each wall. With 2 known nothing is raised
// and both stay. With 3 known but only 2 on the server, two walls rise, the third is refused and
// the banner tells of the failure.
TEST_P(UpgradeItemsTest, EachManualThatTheServerTakesRaisesAWall) {
    Build(TagEnum::archive, 1, 8);
    struct Case {
        int known, held;  // by the client and on the server
        int raised;
        const char* banner;
    };
    const Case cases[] = {
        {4, 4, 3, nullptr},
        {2, 2, 0, "manual_item_use_error"},
        {3, 0, 0, "manual_item_apply_failed"},  // its answers say nothing of the walls
        {3, 2, 2, "manual_item_apply_failed"},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(fmt::format("{} known, {} held", each.known, each.held));
        Give(WALL_MANUAL, each.known);
        ShowUpgradeOfWalls(1);
        for (const auto& wall : TagQuery::All(TagEnum::wall)) Store(*wall);
        // Changes the count behind the client's back, which goes on believing in the number it was
        // given. It has to follow Give(), and having no WHERE it sets every row of the inventory.
        Stored().Run("UPDATE inventory SET count = ?", each.held);
        const int gold = Total(TagEnum::GOLD);
        Press("UpgradeWin/useManualsButton");
        ServerHVMREST::FlushAllBatches();
        Pass(1);
        const std::string name = TagQuery::First(TagEnum::wall)->GetDisplayName();
        // The expected banner is the message with the wall's name filled in, closed by the same
        // end mark and line break that the game adds.
        EXPECT_EQ(Banner(), each.banner ? MiscMessageMgr::GetWithLoc(each.banner, name) + "[-]\n" : "");
        Settle();
        int raised = 0;
        for (const auto& wall : TagQuery::All(TagEnum::wall)) {
            // Each wall starts at level 1, so its level less one is the number of manuals it took.
            raised += wall->GetLevel() - 1;
            EXPECT_EQ(StoredLevel(*wall), wall->GetLevel());
            // The mark must be gone from refused walls as well, or they would go on waiting for an
            // answer that has already come.
            EXPECT_FALSE(wall->Get<UpgradeHelper>()->IsUpgradeManualInFlight());
        }
        EXPECT_EQ(raised, each.raised);
        EXPECT_EQ(Held(WALL_MANUAL), each.held - each.raised);
        // The client has to correct its own count after a refusal: in the third case it believed
        // in 3 and must end at 0, as the server does.
        EXPECT_EQ(Main::player()->GetArchiveInventoryCountForType(TagEnum::archive_upgrade_wall), Held(WALL_MANUAL));
        EXPECT_EQ(Total(TagEnum::GOLD), gold);
        WinMgr::HideUpgradeWin();
        RemoveAll(TagEnum::wall);
    }
}

// The server's level decides the result. From a stored 1 a manual leads to 2; from a stored
// 2,000,000,000, which still fits an int, the building ends at its highest level instead of one
// above the stored number.
TEST_P(UpgradeItemsTest, ManualsSkipTheTimerAndStopAtTheHighestLevel) {
    // Empties the list in the shared configuration, so that the client offers the manual for the
    // farm too.
    const_cast<ConsumableConfig*>(ConsumableConfig::Get(TagEnum::archive_upgrade_wall))->includes.clear();
    Build(TagEnum::archive, 1);
    Give(WALL_MANUAL, 2);
    const int highest = Farm().Get<UpgradeHelper>()->GetMaxLevel();
    for (const auto& [stored, reached] : {std::pair{1, 2}, {2'000'000'000, highest}}) {
        // The inner SELECT finds the path of the level inside the JSON, and json_set writes to
        // that path. The client is not told, so it can learn of the number only through the
        // server's answer.
        Stored().Run(
            "UPDATE objects SET data = json_set(data, (SELECT fullkey FROM json_tree(data) WHERE key = 'level'), ?) "
            "WHERE id = ?",
            stored, Farm().uniqueId());
        // The server takes these manuals only for a wall.
        Stored().Run("UPDATE objects SET data = json_set(data, '$.entityId', 'wall') WHERE id = ?", Farm().uniqueId());
        WinMgr::ShowUpgradeWin(Farm(), false);
        Pass(0.5);
        Press("UpgradeWin/useManualsButton");
        Settle();
        EXPECT_EQ(Farm().GetLevel(), reached);
        EXPECT_EQ(StoredLevel(Farm()), reached);
        EXPECT_FALSE(Farm().IsUpgrading());
    }
}

INSTANTIATE_TEST_SUITE_P(InEnglish, UpgradeItemsTest, testing::Values("en_US"));

// The total follows the highest mill and is not a sum. The mills start at 1 and 3: low to 2 leaves
// 3, high to 4 gives 4, low to 3 leaves 4, high to 5 gives 5. Both ways of upgrading are tried on
// both mills.
TEST_P(PurchasesTest, TheLevelOfProductionIsThatOfTheHighestBuilding) {
    EntityController &low = Build(TagEnum::food_storage, 1, 0), &high = Build(TagEnum::food_storage, 3, 4);
    struct Case {
        EntityController& mill;
        bool isInstant;
        int level;
    };
    for (const Case& each : {Case{low, false, 3}, {high, false, 4}, {low, true, 4}, {high, true, 5}}) {
        if (each.isInstant) {
            each.mill.StartInstantUpgrade(false);
        } else {
            each.mill.StartUpgrade(false);
            each.mill.Get<UpgradeHelper>()->DoFreeBuyThrough(false);
        }
        Pass(0.3);
        EXPECT_EQ(Total(TagEnum::mill_level), each.level) << "after level " << each.mill.GetLevel();
    }
}

TEST_P(PurchasesTest, TheGiftsOfTheNextAgeAreAskedForAgainAfterAFailure) {
    AdvanceTo(2);
    Define(R"(<entity id="emissary_bronze"><components><component type="EntityController">
        <emissaryHelper><reward type="supplydrop" name="emissary_supplydrop"/></emissaryHelper>
        </component></components></entity>)");
    EntityController& hall = *TagQuery::First(TagEnum::town_hall);
    // The first round names a loot table that does not exist, so the loading sprite stays and no
    // gift appears. The second defines the same drop with a real table; the gift shows only if the
    // window asks again instead of remembering the failure.
    for (const auto& [table, arrives] : {std::pair{"unknown", false}, {"emissary_3", true}}) {
        Define(fmt::format(R"(<entity id="emissary_supplydrop"><components><component type="EntityController">
            <supplyDropHelper lootTable="{}"/></component></components></entity>)",
                           table));
        WinMgr::ShowUpgradeWin(hall, false);
        Pass(1);
        EXPECT_EQ(engine::FindWidget("UpgradeWin/GiftLabel")->IsActive(), arrives) << table;
        EXPECT_EQ(engine::FindWidget("UpgradeWin/LoadingSprite")->IsActive(), !arrives) << table;
        WinMgr::HideUpgradeWin();
        Pass(0.5);
    }
}

TEST_P(PurchasesTest, TheFirstCommandPostOptsInWithoutAWordAboutAlliances) {
    // Starts from a refusal, so that the preference can be true at the end only because the
    // command post was built.
    Main::pm()->SetWorldWarPreference(false);
    Build(TagEnum::command_post, 0).InstantUpgrade();
    Pass(1);
    EXPECT_EQ(Banner(), "");
    EXPECT_TRUE(Main::pm()->GetWorldWarPreference());
}

}  // namespace
}  // namespace game
