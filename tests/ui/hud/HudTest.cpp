/*
 * Drives the HUD as a player would, by tapping widgets through their paths, or by calling its
 * controllers directly, and then reads labels and active flags back. HudTest puts a new
 * PlayerModel into the shared context before the HUD is prepared, so each test changes the same
 * model that the HUD shows. ActionBarTest adds one entity whose icons come from a static list that
 * the test fills, and looks at the row that the action bar makes of them. Where widgets follow
 * their data over time, a test has to run Frame or Wait between the change and the check.
 */
#include <pugixml.hpp>

#include "config/bxml/BXmlDocument.h"
#include "content/gameconfig/GameConfig.h"
#include "core/ApplicationHooks.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "services/platform/SocialNetworkMgr.h"
#include "services/platform/windows/AccountLoginView.h"
#include "ui/WindowsFixture.h"
#include "ui/hud/HudWinController.h"
#include "ui/hud/LAYPWinController.h"
#include "ui/info/InfoBarController.h"
#include "ui/info/InfoBarData.h"
#include "ui/info/InfoWinController.h"
#include "ui/info/InventoryWinController.h"
#include "ui/overlays/ActionIconController.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperKinds.h"
#include "world/entity/HelperTypes.h"

namespace game {
namespace {

class HudTest : public WindowsTest {
  protected:
    void SetUp() override {
        WindowsTest::SetUp();
        // The model has to be in the context before PrepareUIForDefaultPlay, and the tests reach
        // the same one through Main::pm().
        Main::Context().pm = std::make_shared<PlayerModel>();
        hud = WinMgr::hudWin();
        // A fatal failure in SetUp makes GoogleTest skip the test's body, so the tests can use hud
        // without checking it again.
        ASSERT_NE(hud, nullptr);
        hud->PrepareUIForDefaultPlay();
        Frame();
    }
    // Looks the widget up anew on each call, so it reads what is shown now. The path must name an
    // existing widget with a Label, as neither step is checked for null.
    std::string Text(const char* widget) const {
        return engine::FindWidget(widget)->GetComponent<engine::Label>()->Text();
    }
    HudWinController* hud = nullptr;
};

TEST_F(HudTest, CountersRunAfterTheirAmountAndEndOnIt) {
    hud->SetMaxGold(2'000'000'000);
    // A float has 24 significant bits, so near two billion its neighbours are 128 apart and this
    // amount would turn into 2,000,000,000.
    hud->SetTargetGold(1'999'999'999);  // more digits than a float has
    // A step of 0.0625 covers 0.625 of the way: 1,999,999,999 * 0.625 is 1,249,999,999.375, and
    // the fraction is dropped. The step is a power of two, so it is exact as a float.
    hud->gold->Follow(0.0625f);
    EXPECT_EQ(Text("goldContainer/curAmount"), "1,249,999,999");
    // Four seconds in small steps have to land on the very last digit, not just close to it.
    for (int i = 0; i < 200; ++i) hud->gold->Follow(0.02f);
    EXPECT_EQ(Text("goldContainer/curAmount"), "1,999,999,999");
    EXPECT_NEAR(hud->gold->progressBar->Value(), 1, 0.001f);
}

TEST_F(HudTest, TheLastLevelHasAFullBar) {
    hud->SetXp(10, 40);
    EXPECT_EQ(hud->xpProgressBar->Value(), 0.25f);
    // A needed amount of 0 stands for the last level. The bar must be full then, where 10 / 0
    // would give no share at all.
    hud->SetXp(10, 0);
    EXPECT_EQ(hud->xpProgressBar->Value(), 1);
}

TEST_F(HudTest, StarsCountUpToTheirBonus) {
    PlayerModel& player = *Main::pm();
    player.SetStarBonusProgress(player.GetStarBonusMax() - 1);
    hud->UpdateVictoryStarDisplay();
    const std::string most = std::to_string(player.GetStarBonusMax());
    EXPECT_EQ(Text("victoryStarsLabel"), std::to_string(player.GetStarBonusMax() - 1) + "/" + most);
    // Starting one below the maximum, 5 more would end 4 above it, but the label has to stop at
    // the maximum.
    player.AddStarBonusProgress(5);
    hud->UpdateVictoryStarDisplay();
    EXPECT_EQ(Text("victoryStarsLabel"), most + "/" + most);
}

TEST_F(HudTest, NamesDontBecomeMarkup) {
    hud->SetName("", "[FF0000]Eve");
    hud->usernameLabel->UpdateText();
    // Marked() gives the text after markup was read. Had the name been taken for markup, its
    // colour code in brackets would be gone from here.
    EXPECT_EQ(hud->usernameLabel->Marked().text, "[FF0000]Eve");
    // The details panel takes the name from the player's id instead of from SetName, so this
    // second path needs its own check. The id is copied, changed and put back as a whole.
    PlayerID id = Main::pm()->GetPlayerID();
    id.name = "[FF0000]Eve";
    Main::pm()->id(id);
    Tap("HudWin/playerButton");
    engine::Label& details = *hud->playerDetails->detailsLabel;
    details.UpdateText();
    EXPECT_TRUE(details.Marked().text.starts_with("[FF0000]Eve\n")) << details.Text();
}

TEST_F(HudTest, ATreatyCountsDownAndTurnsRedWhenItEnds) {
    // The treaty has 3 seconds left. The first wait of 1.5 stays inside them and must change the
    // text, the second brings the total to 3.5, past the end, where the colour changes.
    hud->SetShieldEndTime(Main::getUnwarpedTime() + 3);
    Frame();
    const std::string first = hud->shieldLabel->Text();
    EXPECT_TRUE(first.starts_with("[83ff97]")) << first;
    Wait(1.5);
    EXPECT_NE(hud->shieldLabel->Text(), first);
    Wait(2);
    EXPECT_TRUE(hud->shieldLabel->Text().starts_with("[ff5d3d]")) << hud->shieldLabel->Text();
}

TEST_F(HudTest, ThePanelOfThePlayerOpensAndClosesByATap) {
    Tap("HudWin/playerButton");
    EXPECT_TRUE(hud->playerDetails->Object().IsActive());
    // Opening one panel has to close the other, and a second tap on the same button closes its
    // own.
    Tap("HudWin/buildersWin");
    EXPECT_FALSE(hud->playerDetails->Object().IsActive());
    EXPECT_TRUE(hud->builderDetails->Object().IsActive());
    Tap("HudWin/buildersWin");
    EXPECT_FALSE(hud->builderDetails->Object().IsActive());
}

TEST_F(HudTest, FiguresComeWithTheAge) {
    PlayerModel& player = *Main::pm();
    player.SimAdd(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);
    for (const int age : {2, 3}) {
        player.attribs.Set("AGE", std::to_string(age));
        // The age alone changes nothing on the screen here, so the HUD is prepared again for each
        // age. Shield and trophies come with age 3, while market and attack are there at 2
        // already.
        hud->PrepareUIForDefaultPlay();
        EXPECT_EQ(hud->shieldWin->IsActive(), age == 3);
        EXPECT_EQ(hud->trophiesWin->IsActive(), age == 3);
        EXPECT_TRUE(hud->marketButton->IsActive());
        EXPECT_TRUE(hud->attackButton->IsActive());
    }
    // The loop ended at age 3 with the market button and the shield shown, so it is the visit that
    // hides them.
    hud->PrepareUIForVisit();
    EXPECT_FALSE(hud->marketButton->IsActive() || hud->shieldWin->IsActive() || hud->gold->Object().IsActive());
}

TEST_F(HudTest, TheMarketWaitsWhileTheWarLoads) {
    GlobalVars::worldWarLoadingUI = true;
    Tap("HudWin/marketButton");
    // The flag is global. It is put back right after the tap, before any check, and the second tap
    // then proves that only the flag held the market back.
    GlobalVars::worldWarLoadingUI = false;
    EXPECT_FALSE(WinMgr::IsActive(WindowId::marketWin));
    Tap("HudWin/marketButton");
    EXPECT_TRUE(WinMgr::IsActive(WindowId::marketWin));
}

TEST_F(HudTest, AnAccountIsOfferedAgainAfterItsLoginWasCancelledUntilTheFirstStepsAreDone) {
    EXPECT_EQ(hud->googlePlayButton->IsActive(), SocialNetworkMgr::IsAvailable(SocialNetwork::HVKITE));
    hud->SetEnabled(false);  // so that it leaves the button alone, whether or not there is such a network
    hud->googlePlayButton->SetActive(true);
    Frame();
    int complaints = 0;
    // The hook takes whatever arguments a popup has and just counts it. It refers to a local
    // variable, so the hooks are replaced with fresh ones before the test ends.
    Application().ShowConfirmPopup = [&](auto&&...) { ++complaints; };
    Tap("HudWin/googlePlayButton");
    EXPECT_FALSE(hud->googlePlayButton->IsActive());
    // True means that there was a login to cancel. Cancelling is no error, so it must bring the
    // button back without a popup.
    EXPECT_TRUE(AccountLoginView::Cancel());
    Application() = ApplicationHooks();
    EXPECT_EQ(complaints, 0);
    EXPECT_TRUE(hud->googlePlayButton->IsActive());
    hud->SetEnabled(true);
    Main::pm()->SimAdd(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);
    Frame();
    EXPECT_FALSE(hud->googlePlayButton->IsActive());
}

TEST_F(HudTest, ATapOnTheGroundClosesItsPanels) {
    Main::Context().gameConfig = std::make_shared<GameConfig>();
    Main::pm()->SimAdd(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);
    hud->PrepareUIForDefaultPlay();
    Frame();
    // Each tap switches the inventory over. The loop ends with it open, so the tap on the ground
    // has something to close.
    for (const bool isOpen : {true, false, true}) {
        Tap("HudWin/inventoryButton");
        EXPECT_EQ(hud->inventoryWin->Object().IsActive(), isOpen);
    }
    Tap("HudWin/playerButton");
    hud->OnHomeTap();
    EXPECT_FALSE(hud->inventoryWin->Object().IsActive() || hud->playerDetails->Object().IsActive());
}

TEST_F(HudTest, TheSidePanelCountsMessagesAndRepeatsItsPing) {
    Main::pm()->SimAdd(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);
    hud->PrepareUIForDefaultPlay();
    Frame();
    LAYPWinController& panel = *hud->laypWin;
    EXPECT_FALSE(panel.eventsButton->IsActiveSelf());
    // The label stops at 99 however many messages come. After the reset one message must show 1,
    // so the count itself starts anew and not just its text.
    for (int i = 0; i < 150; ++i) panel.IncrementUnseenClanMessageCount();
    EXPECT_EQ(panel.chatNotifLabel->Text(), "99");
    panel.HideAndResetUnseenClanChatNotifcation();
    panel.IncrementUnseenClanMessageCount();
    EXPECT_EQ(panel.chatNotifLabel->Text(), "1");

    panel.questButton->SetActive(true);
    panel.IsQuestPingEnabled(true);
    int pings = 0;
    bool wasGlowing = false;
    // 250 frames of 0.1 seconds make 25 seconds. A ping is counted when the glow goes from off to
    // on, so a glow that lasts many frames counts once.
    for (int frame = 0; frame < 250; ++frame) {
        const bool isGlowing = panel.questPing->Object().IsActiveSelf();
        pings += isGlowing && !wasGlowing;
        wasGlowing = isGlowing;
        Frame(0.1);
    }
    EXPECT_EQ(pings, 3) << "in 25 seconds";
}

// Gives its entity whatever icons a test wants.
class IconsHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override {
        for (const ActionIconData& icon : icons) list.push_back(icon);
    }
    // The entity makes its own helper, out of the test's reach, so the icons are shared through a
    // static. It outlives each test and has to be cleared.
    static inline std::vector<ActionIconData> icons;
};

class ActionBarTest : public HudTest {
  protected:
    void SetUp() override {
        HudTest::SetUp();
        // The helper has to be registered before InitOnceOnCreateNew sets the entity up from its
        // configuration, which asks for an actionIconHelper.
        HelperTypes::AddAs<IconsHelper>(HelperKind::ActionIconHelper);
        pugi::xml_document xml;
        xml.load_string(R"(<config><entity id="house"><components><component type="EntityController">
            <actionIconHelper/></component></components></entity></config>)");
        BXmlDocument document;
        document.Load(xml);
        EntityConfig::Use(EntityConfig::GetManyByXml(document.Root().FindChildren("entity")));
        entity = engine::SceneObject::Create("house")->AddComponent<EntityController>();
        ASSERT_TRUE(entity->InitOnceOnCreateNew(TagEnum::house));
        ActionWinController::SetEntity(*entity);
    }
    void TearDown() override {
        // The actions in this list hold a pointer to the test, so they must not outlive it. The
        // entity table and the helper types are reset only after the base fixture is done.
        IconsHelper::icons.clear();
        HudTest::TearDown();
        EntityConfig::Use({});
        HelperTypes::Reset();
    }
    // Replaces the offered icons and waits until the bar has taken them over. Only "turn" stays
    // available during a move, and each action appends its id to ran.
    void Show(const std::vector<std::string>& ids) {
        IconsHelper::icons.clear();
        for (const std::string& id : ids) {
            ActionIconData& icon = IconsHelper::icons.emplace_back();
            icon.id = icon.title = id;
            icon.showOnMove = id == "turn";
            // The id is captured by value, because the list it comes from is often a temporary of
            // the caller.
            icon.action = [this, id] { ran += id; };
        }
        Wait(0.6);
    }
    // Each icon's name and its distance from the middle.
    std::string Row() const {
        // Positions are cut to whole numbers, and hidden icons are skipped. Each entry ends with a
        // comma and a space, so an empty bar gives an empty string.
        std::string row;
        for (const engine::SceneObject* icon : hud->actionWin->grid->Children())
            if (icon->IsActive())
                row += icon->Name() + " " + std::to_string(static_cast<int>(icon->LocalPosition().x)) + ", ";
        return row;
    }
    EntityController* entity = nullptr;
    std::string ran;
};

TEST_F(ActionBarTest, IconsFollowWhatCanBeDone) {
    Show({"info", "turn", "sell"});
    EXPECT_EQ(Row(), "info -98, turn 0, sell 98, ");
    const engine::Ref<engine::SceneObject> first = engine::FindWidget("actionWin/info");
    Show({"info", "turn", "sell"});
    EXPECT_TRUE(first);  // nothing is made anew while the same can be done
    // The number of icons stays three, so the bar has to notice the change by the icons
    // themselves.
    Show({"info", "turn", "finish"});
    EXPECT_EQ(Row(), "info -98, turn 0, finish 98, ");
    // Only "turn" has showOnMove, and being alone it stands in the middle, at 0.
    ActionWinController::SetOnMove(true);
    Wait(0.6);
    EXPECT_EQ(Row(), "turn 0, ");
    ActionWinController::SetOnMove(false);
    Wait(0.6);
    Tap("actionWin/finish/button");
    EXPECT_EQ(ran, "finish");
    Show({});
    EXPECT_EQ(Row(), "");
}

TEST_F(ActionBarTest, WhatCantBeDoneCantBeTapped) {
    Show({"info"});
    // Changes the icon in the static list after the bar has shown it, so the bar must pick up
    // canDo while the same icon stays.
    IconsHelper::icons[0].canDo = [] { return false; };
    Wait(0.4);
    Tap("actionWin/info/button");
    EXPECT_EQ(ran, "");
}

TEST_F(ActionBarTest, AnEntityThatIsGoneLeavesNothingBehind) {
    Show({"info"});
    // The bar still has this entity set when it goes, and nobody tells it to let go. After this
    // line the entity pointer must not be used.
    entity->Object().DestroyNow();
    Wait(0.6);
    EXPECT_EQ(Row(), "");
}

TEST_F(HudTest, RowsShowValueChangeAndBar) {
    auto* window = WinMgr::infoWin();
    ASSERT_NE(window, nullptr);
    InfoBarData grown, bonus;
    grown.title = "20";
    grown.changedAmount = "5";
    grown.max = -1;
    bonus.title = "unseen";
    bonus.changedAmount = "+3";
    // Puts the change in the place of the value, so "unseen" must not appear and the additions
    // stay empty.
    bonus.changedAmountOnly = true;
    WinMgr::SetActiveAnimated(&window->Object(), true);
    window->BuildInfoBars(*window->statTopPanel, *window->soloInfoBarGrid, *window->soloInfoBar,
                          std::vector{grown, bonus});
    ASSERT_EQ(window->soloInfoBarGrid->ChildCount(), 2);
    const auto row = [&](int i) { return window->soloInfoBarGrid->Child(i)->GetComponent<InfoBarController>(); };
    // The three labels are joined, so the check is about what the player reads and not about which
    // label holds the plus sign.
    EXPECT_EQ(row(0)->titleLabel->Text() + row(0)->additionsLabel->Text() + row(0)->additionsCountLabel->Text(),
              "20 +5");
    EXPECT_EQ(row(1)->titleLabel->Text(), "+3");
    EXPECT_EQ(row(1)->additionsLabel->Text(), "");
    EXPECT_EQ(row(1)->titleLabel->GetColor(), InfoBarController::COLOR_BONUS_GREEN);
}

}  // namespace
}  // namespace game
