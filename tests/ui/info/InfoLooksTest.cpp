/*
 * Starts the whole sample game on an offscreen renderer and opens one info page after another,
 * once for each screen width. Each page goes through ExpectReadable, which lays it out and checks
 * its texts, and some go on to Picture, which saves what was drawn. The log is emptied after
 * loading and must still be empty in TearDown, so whatever a page logs fails the test even if no
 * check in its body did. Further tests look at a selected building and at the order in which a
 * popup and building sprites are drawn.
 */
#include "app/MainFixture.h"
#include "app/loading/WinMgrLoading.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopModel.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/tactics/SpellConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "engine/App.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/TextFit.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "presentation/sprites/ConvertedUISprite.h"
#include "progression/library/TechConfig.h"
#include "social/laws/AllianceLawConfig.h"
#include "ui/info/InfoWinController.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/overlays/Overlay.h"
#include "ui/overlays/SelectedInfoWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilItemKinds.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/TradeHelperConfig.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {
namespace {

// The pages of everything in the sample game: no text or picture is missing, and no text has to become tiny. It leaves
// pictures of some in the build folder: look at them.
class InfoLooksTest : public MainTest, public testing::WithParamInterface<int> {
  protected:
    void SetUp() override {
        MainTest::SetUp();
        engine::Scene::Clear();
        engine::Canvas::SetScreenSize({});
        // The test's parameter is the width, and the height stays at 720. With manual time the
        // test decides when frames run.
        engine::App::Start({.renderer = {engine::RenderMode::Offscreen, GetParam(), 720}, .manualTime = true});
        Main::OpenFiles(BUILD_DIR "/data");
        RailsMgr::skipAll = true;
        Main::Create({});
        // Runs frames until the simulation is going and the loading window has left. The limit of
        // 2000 keeps a start that hangs from blocking the test run.
        for (int i = 0; i < 2000 && (!Main::IsSimulationRunning() || WinMgr::IsLoadingWinActive()); ++i)
            engine::App::RunFrame();
        // Only what is logged from here on counts against the test.
        log.clear();
    }
    void TearDown() override {
        // Checked before the engine stops, so that messages of the shutdown don't count.
        EXPECT_TRUE(log.empty()) << testing::PrintToString(log);
        engine::App::Stop();
        engine::Atlases::Clear();
        MainTest::TearDown();
    }
    // Checks the page that the info window shows now. The frame comes first, because sizes are
    // known only after the layout. Empty labels are skipped, and the further text is required only
    // where its panel is shown.
    static void ExpectReadable(const std::string& page) {
        constexpr float SMALLEST_LETTERS = 15;
        Frame();
        std::vector<engine::Label*> labels;
        WinMgr::infoWin()->Object().GetComponentsInChildren(labels);
        for (engine::Label* label : labels)
            if (!label->Text().empty())
                EXPECT_GE(label->Block().fontSize, SMALLEST_LETTERS) << page << ": " << label->Text();
        EXPECT_NE(WinMgr::infoWin()->descriptionLabel->Text(), "") << page;
        if (WinMgr::infoWin()->moreInfoWin->IsActive())
            EXPECT_NE(FlavorTextMgr::GetWithLoc(WinMgr::GetMoreInfoKey()), "") << page;
    }
    // Saving applies to the next picture that is drawn, so one more frame has to follow the
    // request. A file is named by width and page, such as info_1280_tactic.png.
    static void Picture(const std::string& name) {
        for (int frame = 0; frame < 3; ++frame) engine::App::RunFrame();
        engine::App::SaveNextPicture(BUILD_DIR "/info_" + std::to_string(GetParam()) + "_" + name + ".png");
        engine::App::RunFrame();
    }
};

TEST_P(InfoLooksTest, EveryPageIsCompleteAndReadable) {
    const GameConfig& config = Main::gameConfig();
    for (const auto& [troop, maxLevel] : config.troopMaxLevels) {
        // Level 1 comes last, so that is the page the soldier's picture shows.
        for (const int level : {maxLevel, 1}) {
            WinMgr::ShowTroopInfoWin(*TroopConfig::Get(troop), level, TagEnum::NULL_TAG, TagEnum::NULL_TAG);
            ExpectReadable(ToText(troop));
        }
        if (troop == TagEnum::soldier) Picture(ToText(troop));
    }
    for (const auto& tactic : config.spells) {
        WinMgr::ShowSpellInfoWin(tactic->name, tactic->GetMaxLevel());
        ExpectReadable(ToText(tactic->name));
    }
    Picture("tactic");
    for (const auto& [id, tech] : config.techs) {
        // An id passes if the same id with _02 exists. The second level itself would need an id
        // ending in _02_02, so it is passed over.
        if (!tech->isCapstone && !TechConfig::TryGet(id + "_02")) continue;  // a higher level
        tech->isCapstone ? WinMgr::ShowCapstoneInfoWin(*tech, 0, false) : WinMgr::ShowTechInfoWin(*tech);
        ExpectReadable(id);
    }
    Picture("technology");
    const AllianceLawDataConfig& laws = AllianceLawDataConfig::Current();
    for (int law = 0; law < static_cast<int>(AllianceLaw::MAX_VALUE); ++law) {
        // Not each number below MAX_VALUE has a law configured.
        if (laws.GetLawConfig(static_cast<AllianceLaw>(law)).IsNull()) continue;
        WinMgr::ShowInfoWinAllianceLaw(law, true);
        ExpectReadable("law " + std::to_string(law));
    }
    Picture("law");
    const InfoWinController& window = *WinMgr::infoWin();
    for (const auto& tactic : config.spells) {
        // Of the stronghold's tactics only those that aren't air mercenaries are opened, and their
        // pages must list at least one troop.
        if (!Util::IsStrongholdSpell(tactic->name) || Util::IsStrongholdAirMerc(tactic->name)) continue;
        WinMgr::ShowArmyMarkerInfoWin(tactic->name);
        ExpectReadable(ToText(tactic->name));
        EXPECT_GT(window.troopsGrid->ChildCount(), 0) << ToText(tactic->name);
    }
    Picture("troop_tactic");
    for (const auto& [kind, entity] : EntityConfig::All()) {
        // The three parts of this loop don't exclude each other. The trade part has to stay last,
        // since its continue ends the round for kinds without trade.
        if (Util::IsItem(kind)) {
            WinMgr::ShowInfoWinInventory(kind, 1);
            ExpectReadable(ToText(kind));
            if (entity->itemHelperConfig) EXPECT_GT(window.soloInfoBarGrid->ChildCount(), 0) << ToText(kind);
        }
        if (Util::IsCoalition(kind)) {
            WinMgr::ShowInfoWinSimple(kind, 1);
            ExpectReadable(ToText(kind));
            // A coalition may come without troops, but then the panel for them must be hidden
            // instead of standing empty.
            EXPECT_TRUE(window.troopsGrid->ChildCount() > 0 || !window.troopsWin->IsActiveSelf()) << ToText(kind);
            Picture("coalition");
        }
        if (!entity->tradeHelperConfig) continue;
        for (const auto& recipe : entity->tradeHelperConfig->recipes) {
            if (recipe.Type() != TagEnum::BOOST) continue;
            WinMgr::ShowRecipeInfoWin(recipe);
            ExpectReadable(recipe.name);
        }
    }
    Picture("recipe");

    EntityController& townHall = *TagQuery::FirstOfKind(TagEnum::town_hall);
    // Donated troops fill the unit tiles of the town hall's page, whose place in the scroll panel
    // is checked below.
    for (const TagEnum troop : {TagEnum::soldier, TagEnum::soldier, TagEnum::archer, TagEnum::cavalry})
        townHall.AddDonatedTroop(TroopModel(troop, 1, TagEnum::DEFAULT, 1));
    WinMgr::ShowInfoWin(townHall);
    ExpectReadable("town hall");
    Picture("units");
    // The top of the first tile and the top of the panel may differ by 1 at most.
    EXPECT_NEAR(window.troopsGrid->Child(0)->GetComponent<engine::Widget>()->WorldRect().y,
                window.troopScroll->GetPanel()->WorldRect().y, 1);  // no tile is cut off
}

TEST_P(InfoLooksTest, ASelectedBuildingShowsItsPanelItsActionsAndItsPage) {
    EntityController& farm = *TagQuery::FirstOfKind(TagEnum::food_mine);
    GameInputArbitrator::DoSelect(farm, false);
    // Gives the panel and the action icons 40 frames to appear before they are looked at.
    for (int frame = 0; frame < 40; ++frame) engine::App::RunFrame();
    Picture("selected");
    EXPECT_TRUE(farm.GetOverlayComponent()->GetSelectedInfoWin()->levelBacking->Object().IsActive());
    EXPECT_NE(engine::FindWidget("HudWin/action_upgrade"), nullptr);
    // Comparing with an empty list makes a failure print the texts that don't fit.
    EXPECT_EQ(engine::FindCrampedTexts(*WinMgr::GetWindow(WindowId::hudWin)), std::vector<std::string>());
    WinMgr::ShowInfoWin(farm);
    ExpectReadable("farm");
    Picture("building");
}

// The sprites of a building have depths, to lie in the order of the city.
TEST_P(InfoLooksTest, APopupLiesOverThePictureOfABuilding) {
    // Puts a popup over the window that is open and compares draw orders: each building sprite
    // must come before the popup's shade. Picture also runs the frames that this needs. Without
    // the check for sprites the loop could pass by having nothing to compare. All windows are
    // closed at the end, so the next case starts afresh.
    const auto expectCovered = [](WindowId id, const std::string& name) {
        WinMgr::ShowOkCancelPopup("A question", "With a text", {}, {});
        Picture(name);
        std::vector<ConvertedUISprite*> sprites;
        WinMgr::GetWindow(id)->GetComponentsInChildren(sprites);
        EXPECT_FALSE(sprites.empty()) << name;
        const int popup = engine::FindWidget("OkCancelWin/shade")->GetComponent<engine::Widget>()->DrawOrder();
        for (const ConvertedUISprite* sprite : sprites) EXPECT_LT(sprite->DrawOrder(), popup) << name;
        WinMgr::CloseUIs();
    };
    WinMgr::ShowInfoWinSimple(TagEnum::barracks, 3);
    expectCovered(WindowId::infoWin, "popup_over_info");
    WinMgr::ShowUpgradeWin(*TagQuery::FirstOfKind(TagEnum::food_mine), false);
    expectCovered(WindowId::upgradeWin, "popup_over_upgrade");
}

// At a height of 720 these are screens of 4:3, 16:9 and 21:9, so texts are tried in narrow and
// wide layouts.
INSTANTIATE_TEST_SUITE_P(ScreenWidths, InfoLooksTest, testing::Values(960, 1280, 1680));

}  // namespace
}  // namespace game
