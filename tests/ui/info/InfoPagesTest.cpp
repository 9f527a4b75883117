/*
 * Checks the info window's pages for consumable items, and that closing a page can lead back to
 * another. The fixture gives the context an own player and a small configuration with two items,
 * and the tests open pages through WinMgr and compare the titles of the rows. Rows of an earlier
 * page leave only with the next frame, hence the Frame calls before a page's rows are read.
 */
#include <pugixml.hpp>

#include "config/bxml/BXmlDocument.h"
#include "content/gameconfig/GameConfig.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "ui/WindowsFixture.h"
#include "ui/info/InfoBarController.h"
#include "ui/info/InfoWinController.h"
#include "ui/info/WinMgrInfo.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/items/ConsumableConfig.h"

namespace game {
namespace {

class InfoPagesTest : public WindowsTest {
  protected:
    void SetUp() override {
        WindowsTest::SetUp();
        Main::Context().pm = std::make_shared<PlayerModel>();
        Main::Context().gameConfig = std::make_shared<GameConfig>();
        // Both items get the same costs and differ in category, so the second page shows whether a
        // speed-up lists them too.
        for (const TagEnum item : {TagEnum::archive_upgrade_wall, TagEnum::archive_speedup_building}) {
            ConsumableConfig config;
            config.id = item;
            config.category = item == TagEnum::archive_upgrade_wall ? TagEnum::upgrade_manual : TagEnum::speed_up;
            // Each entry is an amount with its first and last level: 10 for levels 1 to 5, and 1
            // from level 6 on, with the largest integer as an open end.
            config.costs = {{10, 1, 5}, {1, 6, std::numeric_limits<int32_t>::max()}};
            Main::Context().gameConfig->consumables.push_back(std::make_shared<const ConsumableConfig>(config));
        }
    }
    void TearDown() override {
        errors.clear();  // texts and pictures aren't there
        WindowsTest::TearDown();
        // The entity table and the context are global, so they are emptied for the next test,
        // after the windows are gone.
        EntityConfig::Use({});
        Main::ResetContext();
    }
    static std::vector<std::string> Rows() {
        std::vector<std::string> rows;
        for (const engine::SceneObject* row : WinMgr::infoWin()->soloInfoBarGrid->Children())
            rows.push_back(row->GetComponent<InfoBarController>()->titleLabel->Text());
        return rows;
    }
};

TEST_F(InfoPagesTest, AManualListsWhatEachRangeOfLevelsNeeds) {
    WinMgr::ShowInfoWinConsumable(TagEnum::archive_upgrade_wall, 1);
    // Asserted, because the next check takes the second row by its index.
    ASSERT_EQ(Rows().size(), 2u);
    EXPECT_EQ(Rows()[1], " 10 \n 1 ");  // the words are texts of the configuration
    Frame();
    WinMgr::ShowInfoWinConsumable(TagEnum::archive_speedup_building, 1);
    Frame();
    // Two and not four: the rows of the manual must be gone.
    EXPECT_EQ(Rows().size(), 2u);
}

TEST_F(InfoPagesTest, ClosingAPageReturnsToTheOneThatOpenedIt) {
    pugi::xml_document xml;
    xml.load_string(R"(<config><entity id="house"><components><component type="EntityController"/></components></entity>
        </config>)");
    BXmlDocument document;
    document.Load(xml);
    EntityConfig::Use(EntityConfig::GetManyByXml(document.Root().FindChildren("entity")));
    auto* house = engine::SceneObject::Create("house")->AddComponent<EntityController>();
    ASSERT_TRUE(house->InitOnceOnCreateNew(TagEnum::house));
    WinMgr::ShowInfoWinConsumable(TagEnum::archive_upgrade_wall, 1);
    // The override is good for one closing. The first Close leaves the window open and shows the
    // house, the second really closes it.
    WinMgr::SetInfoWinCloseOverride({.overrideEC = house});
    WinMgr::infoWin()->Close();
    EXPECT_TRUE(WinMgr::IsActive(WindowId::infoWin));
    Frame();
    EXPECT_TRUE(Rows().empty());  // the house's page
    WinMgr::infoWin()->Close();
    EXPECT_FALSE(WinMgr::IsActive(WindowId::infoWin));
}

}  // namespace
}  // namespace game
