/*
 * Opens the encyclopedia in the sample city at a topic and an entry, and checks by the page number
 * where it lands and how it turns pages.
 */
#include "config/settings/WarSettings.h"
#include "engine/ui/Widgets.h"
#include "ui/info/EncyclopediaWinController.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "world/CityFixture.h"

namespace game {
namespace {

using EncyclopediaTest = SampleCityTest;

TEST_F(EncyclopediaTest, ItTurnsThePagesOfOneTopic) {
    GlobalVars::worldWarChestEnabled = true;
    // The unknown entry must still open the topic, at its first page.
    WinMgr::ShowEncyclopediaWin(EncyclopediaConfig::WORLD_WAR, "no such entry");
    Frame();
    EXPECT_EQ(WinMgr::EncyclopediaWin()->pageNumLabel->Text(), "1/4");

    WinMgr::ShowEncyclopediaWin(EncyclopediaConfig::MUSEUM, "encyclopedia_entry_museum_improving");
    Frame();
    EncyclopediaWinController& window = *WinMgr::EncyclopediaWin();
    EXPECT_EQ(window.entrySlotGrid->Children().size(), 3u);
    EXPECT_EQ(window.pageNumLabel->Text(), "3/3");
    // The last page is followed by the first, and going back from the first leads to the last,
    // always within the three entries of this topic.
    window.SelectNextSlot();
    EXPECT_EQ(window.pageNumLabel->Text(), "1/3");
    window.SelectPreviousSlot();
    EXPECT_EQ(window.pageNumLabel->Text(), "3/3");
}

}  // namespace
}  // namespace game
