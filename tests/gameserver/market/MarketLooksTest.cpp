/*
 * Opens the market, upgrade, encyclopedia and question windows in three languages and fails where
 * a text lacks room. Every Look lets the window settle, asks for a picture if wanted and hands
 * over to the fixture's LookAt. Complaints are gathered in cramped and reported in TearDown, so
 * one run names them all instead of stopping at the first.
 */
#include "app/simulation/MainSimulation.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/ServerSettings.h"
#include "engine/App.h"
#include "gameserver/WindowPagesFixture.h"
#include "player/PlayerModel.h"
#include "ui/info/EncyclopediaConfig.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/MarketWinController.h"
#include "world/market/windows/WinMgrMarket.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/upgrades/UpgradeConfig.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {
namespace {

// The windows that a player sees most, in early and late ages. With PICTURES set to a folder they are drawn into it;
// run one test at a time for that, since textures don't outlive their renderer.
class MarketLooksTest : public WindowPagesTest {
  protected:
    // The app starts before the fixture and stops after the fixture's own teardown, so whatever
    // the fixture creates lives within the app's lifetime.
    void SetUp() override {
        if (pictures)
            engine::App::Start({.renderer = {engine::RenderMode::Offscreen, 1280, 720, {}},
                                .manualTime = true,
                                .drawsOnRequest = true});
        WindowPagesTest::SetUp();
    }
    void TearDown() override {
        for (const std::string& text : cramped) ADD_FAILURE() << text;
        EXPECT_THAT(log, testing::Not(testing::HasSubstr("misc message")));
        WindowPagesTest::TearDown();
        if (pictures) engine::App::Stop();
    }
    // The picture is requested before LookAt, since the request is for the next one drawn. The
    // language leads its name, as in de_DE_packages.png, so the runs don't overwrite each other.
    void Look(WindowId id, const std::string& name) {
        GlobalVars::TIME_BEHIND_FOR_ERROR = 3600;  // the test's clock runs minutes ahead of the server's
        Pass(0.5);
        if (pictures) engine::App::SaveNextPicture(std::string(pictures) + "/" + GetParam() + "_" + name + ".png");
        LookAt(id);
    }
    // Each tab is looked at twice, with the fronts and then the backs of its cards. It is shown
    // anew before the flip, and inactive cards are passed over.
    void LookAtMarket(const std::string& age) {
        using Market = MarketWinController;
        for (const char* tab : {Market::ECONOMY, Market::DEFENSES, Market::ARMY, Market::WONDERS, Market::TREASURE}) {
            WinMgr::ShowMarketCategory(tab);
            Look(WindowId::marketWin, age + "_" + tab);
            WinMgr::ShowMarketCategory(tab);
            for (engine::SceneObject* card : WinMgr::marketWin()->marketSlotContainer->Object().Children())
                if (card->IsActive()) card->GetComponent<MarketSlotController>()->FlipCard();
            Look(WindowId::marketWin, age + "_" + tab + "_flipped");
        }
    }
    void LookAtUpgrade(EntityController& building) {
        WinMgr::ShowUpgradeWin(building, false);
        Look(WindowId::upgradeWin, ToText(building.entityId) + "_" + std::to_string(building.GetLevel()));
    }

    // Null if the variable isn't set, which turns drawing off. An empty value still counts as set.
    const char* const pictures = std::getenv("PICTURES");
};

TEST_P(MarketLooksTest, TheMarketsTextsHaveRoom) {
    // A new city is already in the first age, so only the later ones need AdvanceTo.
    for (const int age : {1, 4, GlobalVars::GetMaximumAllowedAge()}) {
        if (age > 1) AdvanceTo(age);
        LookAtMarket("age" + std::to_string(age));
    }
    WinMgr::ShowPurchaseResources(1'234'567, TagEnum::GOLD, {});
    Look(WindowId::resourcePurchaseWin, "packages");
}

TEST_P(MarketLooksTest, TheUpgradeWindowsTextsHaveRoom) {
    const int lastAge = GlobalVars::GetMaximumAllowedAge();
    // The last age is entered without looking at the town hall. It is entered all the same,
    // because the buildings below are looked at in that age.
    for (const int age : {1, 2, 8, lastAge - 1, lastAge}) {
        AdvanceTo(age);
        if (age < lastAge) LookAtUpgrade(*TagQuery::First(TagEnum::town_hall));
    }
    for (const auto& [kind, config] : EntityConfig::All()) {
        if (!config->upgradeHelperConfig || config->HasTag(TagEnum::citizen_home) || kind == TagEnum::town_hall)
            continue;
        const int highest = config->upgradeHelperConfig->GetMaxLevel();
        // One below the highest is the last level that still has an upgrade to show. The set drops
        // duplicates: a highest level of 10 gives 1 and 9, while 2 or 1 gives just 1.
        for (const int level : std::set{1, std::max(highest - 1, 1)}) {
            EntityController& building = Build(kind, level);
            LookAtUpgrade(building);
            // Each building is taken away before the next is built, so that they don't pile up in
            // the city.
            Main::RemoveFromSimulation(&building);
        }
    }
    ShowUpgradeOfWalls(4);
    Look(WindowId::upgradeWin, "walls");
}

TEST_P(MarketLooksTest, TheEncyclopediasTextsHaveRoom) {
    // The window is opened by number, so topic has to count in step with TOPIC_NAMES.
    for (int topic = 0; const std::string_view name : EncyclopediaConfig::TOPIC_NAMES) {
        WinMgr::ShowEncyclopediaWin(topic++, "");
        Look(WindowId::EncyclopediaWin, std::string(name));
    }
}

TEST_P(MarketLooksTest, DiscountsHaveRoom) {
    AdvanceTo(4);
    GlobalVars::TimeCitizenConfigEnabled = true;
    // Cheaper, faster, with fewer citizens, and all of it.
    for (int offer = 0;
         const TagEnum kind : {TagEnum::caravan, TagEnum::gold_mine, TagEnum::food_storage, TagEnum::food_mine}) {
        // Both levels are changed, since the market's card sells the first and the upgrade window
        // of a building at level 1 offers the second.
        for (const size_t level : {1u, 2u}) {
            // The configs are handed out as const, so the cast is what lets the test turn them
            // into offers in place.
            auto& sale = const_cast<UpgradeConfig&>(UpgradeConfigsOf(kind)[level]);
            DeltaConfig& cost = sale.persistentCostDeltas[0];
            if (offer == 0 || offer == 3) cost.originalAmount = cost.amount * 2;
            if (offer == 1 || offer == 3) sale.timeScale(1.5);
            if (offer == 2 || offer == 3) sale.numCitizens += 1;
        }
        ++offer;
    }
    WinMgr::ShowMarketCategory(MarketWinController::ECONOMY);
    Look(WindowId::marketWin, "discounts");
    LookAtUpgrade(*TagQuery::First(TagEnum::food_mine));
}

TEST_P(MarketLooksTest, TheQuestionsBeforeAPurchaseHaveRoom) {
    AdvanceTo(4);
    WinMgr::ShowMarketCategory(MarketWinController::TREASURE);
    engine::FindWidget("MarketWin/purchased_gold_tenth")->GetComponent<MarketSlotController>()->OnClickHandler();
    Look(WindowId::okCancelWin, "ask_package");
    WinMgr::HideMarket();
    // Each button gets a new barracks and its own kind of window: upgradeButton leads to one that
    // can only be closed, instantButton to a question. Look has to be told which one to expect.
    for (const std::string button : {"upgradeButton", "instantButton"}) {
        WinMgr::ShowUpgradeWin(Build(TagEnum::barracks, 1), false);
        Pass(0.5);
        engine::TouchEvents::Of(*engine::FindWidget("UpgradeWin/" + button)).OnClick();
        Look(button == "upgradeButton" ? WindowId::okCloseWin : WindowId::okCancelWin, "ask_" + button);
    }
}

INSTANTIATE_TEST_SUITE_P(Languages, MarketLooksTest, testing::Values("de_DE", "es_ES", "en_US"));

}  // namespace
}  // namespace game
