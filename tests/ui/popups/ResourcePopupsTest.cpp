/*
 * Checks that the popups selling missing resources charge and deliver the right amounts. A test
 * typically opens one through WinMgr, changes the player's stock behind it, taps doButton and
 * reads the balances and the callback flag. What counts is the stock at the moment of the tap, not
 * when the popup opened. The fixture puts one player into the global context, so tear-down has to
 * reset it.
 */
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "ui/WindowsFixture.h"
#include "ui/popups/PopupWinController.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/BuyoutCalculator.h"

namespace game {
namespace {

class ResourcePopupsTest : public WindowsTest {
  protected:
    void SetUp() override {
        WindowsTest::SetUp();
        Main::Context().pm = home;
        home->m_stats.Set(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);
        home->m_stats.Set(TagEnum::GEMS, 1000);
    }
    void TearDown() override {
        WindowsTest::TearDown();
        Main::ResetContext();
    }
    // Crowns are stored under the GEMS tag, so setting or subtracting GEMS changes this number.
    int32_t Crowns() const { return home->GetTotalStat(TagEnum::GEMS); }
    int32_t Rubies() const { return home->GetTotalStat(TagEnum::RUBIES); }
    void AskForRubies(int32_t amount) {
        WinMgr::ShowResourceBuyPopup(amount, TagEnum::RUBIES, [this] { isBought = true; });
        Frame();
    }

    std::shared_ptr<PlayerModel> home = PlayerModel::CreateForLocalPlayer();
    bool isBought = false;
};

TEST_F(ResourcePopupsTest, BuysWhatIsStillMissing) {
    // Only 60 of the 100 are paid for, because 40 arrive before the tap.
    const int32_t price = BuyoutCalculator::ConvertResourcesToGems(60, TagEnum::RUBIES);
    ASSERT_GT(price, 0);
    AskForRubies(100);
    home->SimAdd(TagEnum::RUBIES, 40);  // came in meanwhile
    Frame();
    Tap("doButton");
    EXPECT_EQ(Rubies(), 100);
    EXPECT_EQ(Crowns(), 1000 - price);
    EXPECT_TRUE(isBought);
}

TEST_F(ResourcePopupsTest, NothingMissingCostsNothing) {
    AskForRubies(50);
    // The 60 in stock cover the 50 asked for, so the shortage is zero, not minus ten; the callback
    // still has to run.
    home->SimAdd(TagEnum::RUBIES, 60);
    Frame();
    Tap("doButton");
    EXPECT_EQ(Rubies(), 60);
    EXPECT_EQ(Crowns(), 1000);
    EXPECT_TRUE(isBought);
}

TEST_F(ResourcePopupsTest, TooFewCrownsBuyNothing) {
    AskForRubies(100);
    // The crowns go after the popup has opened, so the tap itself has to check the balance.
    home->SimSubtract(TagEnum::GEMS, 1000);
    Tap("doButton");
    EXPECT_EQ(Rubies(), 0);
    EXPECT_FALSE(isBought);
    EXPECT_TRUE(WinMgr::IsActive(WindowId::okCancelWin));  // asks whether to visit the store
}

TEST_F(ResourcePopupsTest, NothingIsOfferedThatHasNoRoom) {
    WinMgr::ShowResourceBuyPopup(100, TagEnum::GOLD, {});  // without any storage
    EXPECT_FALSE(WinMgr::IsActive(WindowId::okCloseWin));
    EXPECT_FALSE(WinMgr::IsActive(WindowId::globalMessageWin));  // in the first age nothing is said
}

TEST_F(ResourcePopupsTest, BlueprintsAndAResourceArePaidTogether) {
    bool isConfirmed = false;
    // The last callback is expected when blueprints are bought too, the one before it when only
    // the resource was missing.
    WinMgr::ShowMuseumResourcePopup(10, 100, TagEnum::RUBIES, {}, [&] { isConfirmed = true; });
    Frame();
    const int32_t price =
        BuyoutCalculator::ConvertResourcesToGems(100, TagEnum::RUBIES) + BuyoutCalculator::ConvertBlueprintsToGems(10);
    Tap("doButton");
    EXPECT_TRUE(isConfirmed);
    EXPECT_EQ(Rubies(), 100);
    EXPECT_EQ(home->GetTotalStat(TagEnum::ARTIFACT_LEVELUP1), 10);
    EXPECT_EQ(Crowns(), 1000 - price);
}

TEST_F(ResourcePopupsTest, TheMuseumGoesOnWhenNoBlueprintWasMissing) {
    WinMgr::ShowMuseumResourcePopup(0, 100, TagEnum::RUBIES, [this] { isBought = true; }, {});
    Frame();
    Tap("doButton");
    EXPECT_EQ(Rubies(), 100);
    EXPECT_TRUE(isBought);
}

}  // namespace
}  // namespace game
