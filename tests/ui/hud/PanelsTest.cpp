/*
 * Checks the side panel and the encyclopedia window inside the running sample city. Both are
 * reached through WinMgr, changed by calls on their controllers and read back from their labels.
 */
#include "engine/ui/Widgets.h"
#include "ui/hud/LAYPWinController.h"
#include "ui/info/EncyclopediaWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrShowing.h"
#include "world/CityFixture.h"

namespace game {
namespace {

using PanelsTest = SampleCityTest;

TEST_F(PanelsTest, TheSidePanelCountsMessagesAndRepeatsItsPing) {
    LAYPWinController& panel = *WinMgr::laypWin();
    EXPECT_FALSE(panel.eventsButton->IsActiveSelf());
    for (int i = 0; i < 150; ++i) panel.IncrementUnseenClanMessageCount();
    EXPECT_EQ(panel.chatNotifLabel->Text(), "99");
    // Resets the count as well as hiding the badge, so the next message shows 1 and not 99 again.
    panel.HideAndResetUnseenClanChatNotifcation();
    panel.IncrementUnseenClanMessageCount();
    EXPECT_EQ(panel.chatNotifLabel->Text(), "1");

    panel.questButton->SetActive(true);
    panel.IsQuestPingEnabled(true);
    int pings = 0;
    bool wasGlowing = false;
    for (int frame = 0; frame < 250; ++frame) {
        const bool isGlowing = panel.questPing->Object().IsActiveSelf();
        // Adds one only when the glow begins, so three separate pings are needed within the 250
        // frames of 0.1 seconds.
        pings += isGlowing && !wasGlowing;
        wasGlowing = isGlowing;
        Frame(0.1);
    }
    EXPECT_EQ(pings, 3) << "in 25 seconds";
}

TEST_F(PanelsTest, TheEncyclopediaTurnsThePagesOfOneTopic) {
    // An entry that doesn't exist falls back to the first page of the topic.
    WinMgr::ShowEncyclopediaWin(EncyclopediaConfig::WORLD_WAR, "no such entry");
    Frame();
    EXPECT_EQ(WinMgr::EncyclopediaWin()->pageNumLabel->Text(), "1/4");

    WinMgr::ShowEncyclopediaWin(EncyclopediaConfig::MUSEUM, "encyclopedia_entry_museum_improving");
    Frame();
    EncyclopediaWinController& window = *WinMgr::EncyclopediaWin();
    EXPECT_EQ(window.entrySlotGrid->Children().size(), 3u);
    EXPECT_EQ(window.pageNumLabel->Text(), "3/3");
    // Paging wraps around at both ends: from 3 on to 1, and from 1 back to 3.
    window.SelectNextSlot();
    EXPECT_EQ(window.pageNumLabel->Text(), "1/3");
    window.SelectPreviousSlot();
    EXPECT_EQ(window.pageNumLabel->Text(), "3/3");
}

}  // namespace
}  // namespace game
