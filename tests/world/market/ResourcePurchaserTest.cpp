/*
 * Checks which window ResourcePurchaser offers to a player who lacks a resource. Offer asks for an
 * amount, notes which window came up and closes it, so that the next call starts with none open.
 * The number of tries is kept in the purchaser, so a test must use the same one throughout.
 */
#include "config/settings/CitySettings.h"
#include "player/PlayerModel.h"
#include "ui/WindowsFixture.h"
#include "ui/popups/PopupWinController.h"
#include "world/market/windows/ResourcePurchaseWinController.h"
#include "world/market/windows/ResourcePurchaser.h"
#include "world/market/windows/WinMgrMarket.h"

namespace game {
namespace {

class ResourcePurchaserTest : public WindowsTest {
  protected:
    void SetUp() override {
        WindowsTest::SetUp();
        Main::Context().pm = home;
        home->m_stats.Set(TagEnum::RUBIES, 50);  // there is room for as many
        GlobalVars::ResourcePurchaseActive = true;
    }
    void TearDown() override {
        WindowsTest::TearDown();
        Main::ResetContext();
        GlobalVars::ResourcePurchaseActive = false;
    }
    // Which way is offered: '1' what is missing, 'n' the window with packages, '-' none.
    char Offer(ResourcePurchaser& purchaser, int32_t amount, TagEnum resource) {
        purchaser.ShowPopup(amount, resource, "army", "soldier", 1, {}, [this] { ++completed; });
        Frame();
        const char offer = WinMgr::IsActive(WindowId::okCloseWin)            ? '1'
                           : WinMgr::IsActive(WindowId::resourcePurchaseWin) ? 'n'
                                                                             : '-';
        WinMgr::HidePopups();
        WinMgr::HidePurchaseResources();
        WinMgr::HidePurchaseResources();  // its action runs once all the same
        Frame();
        return offer;
    }

    std::shared_ptr<PlayerModel> home = PlayerModel::CreateForLocalPlayer();
    int completed = 0;
};

TEST_F(ResourcePurchaserTest, WhoKeepsRunningShortIsShownThePackages) {
    ResourcePurchaser purchaser;
    std::string offers;
    for (int i = 0; i < 6; ++i) offers += Offer(purchaser, 10, TagEnum::RUBIES);
    // Two tries get the missing amount, the third gets the packages, and then the count starts
    // over.
    EXPECT_EQ(offers, "11n11n");
    // Only the two windows with packages ran the action when they were hidden, once each; the four
    // other offers were closed without it.
    EXPECT_EQ(completed, 2);

    Offer(purchaser, 10, TagEnum::RUBIES);
    // The count is 1 here and goes back to 0. The refused 51 adds nothing, so the two offers after
    // it are the second and the third, and only the last shows the packages.
    purchaser.ResetNumTaps();
    EXPECT_EQ(Offer(purchaser, 10, TagEnum::RUBIES), '1');
    EXPECT_EQ(Offer(purchaser, 51, TagEnum::RUBIES), '-') << "it wouldn't fit, and doesn't count";
    EXPECT_EQ(Offer(purchaser, 10, TagEnum::RUBIES), '1');
    EXPECT_EQ(Offer(purchaser, 10, TagEnum::RUBIES), 'n');
}

}  // namespace
}  // namespace game
