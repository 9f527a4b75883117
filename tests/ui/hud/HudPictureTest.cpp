/*
 * Builds just enough of the game to draw the HUD: a player, pictures, four kinds of buildings, a
 * camera and a canvas. The tests place buildings through Put, fill the widgets with fixed values
 * instead of a running game's, and call Picture, which also gives animations time to finish.
 * Checks on room, hits and visibility follow the pictures because they need those frames. Much of
 * the setup is global state, so TearDown has to undo it before the next screen's run.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/loading/MainSplash.h"
#include "config/bxml/BXmlDocument.h"
#include "content/gameconfig/GameConfig.h"
#include "engine/App.h"
#include "engine/Assets.h"
#include "engine/Camera.h"
#include "engine/Tween.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Templates.h"
#include "engine/ui/TextFit.h"
#include "engine/ui/Touches.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/effects/RangeRadiusGraphic.h"
#include "presentation/sprites/ArtConfig.h"
#include "presentation/sprites/ImageConfig.h"
#include "support/SampleData.h"
#include "ui/hud/HudWinController.h"
#include "ui/info/InfoBarData.h"
#include "ui/info/InfoWinController.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/overlays/BubbleText.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/overlays/MovableArrows.h"
#include "ui/overlays/Overlay.h"
#include "ui/overlays/SelectedInfoWinController.h"
#include "ui/overlays/UtilArrows.h"
#include "ui/toolkit/UIImageConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

const std::string DATA_FILES = BUILD_DIR "/data";

// The HUD over a few buildings. It leaves pictures to look at, one for each shape of a screen.
class HudPictureTest : public testing::TestWithParam<engine::Vector2> {
  protected:
    void SetUp() override {
        // Skipping here leaves SetUp before the app has started, and TearDown still runs
        // afterwards.
        if (!std::filesystem::exists(DATA_FILES + "/pictures/land.json")) GTEST_SKIP() << "the pictures aren't built";
        Main::ResetContext();
        WinMgr::ResetState();
        // The context shares the fixture's player, so what a test changes in it is what the HUD
        // sees.
        Main::Context().pm = player;
        Main::Context().gameConfig = std::make_shared<GameConfig>();
        Main::Context().gameConfig->uiImages =
            UIImageConfig::GetManyByXml(tests::ReadSampleData("config/uiimages.xml").Root().FindChildren("image"));
        const engine::Vector2 size = GetParam();
        engine::App::Start(
            {.renderer = {engine::RenderMode::Offscreen, static_cast<int>(size.x), static_cast<int>(size.y)},
             .manualTime = true});
        Main::OpenFiles(DATA_FILES);
        engine::Templates::SetFolder(SOURCE_DIR "/data/ui");
        engine::Templates::SetTextLookup([](std::string_view id) {
            // Read at the first lookup and kept for the rest of the program.
            static const BXmlDocument texts = tests::ReadSampleData("texts/interface.xml");
            for (const BXmlNode& text : texts.Root().FindChildren("message"))
                if (text.FindAttributeValue("id") == id) return std::string(text.FindAttributeValue("text"));
            // An unknown id stands for itself: a gap is visible in the picture but fails nothing.
            return std::string(id);
        });
        const BXmlDocument images = tests::ReadSampleData("config/images.xml");
        ImageConfig::Use(ImageConfig::GetManyByXml(images.Root().FindChildren("image")));
        EntityConfig::Table kinds;
        // Put can only create these four kinds, since the table holds no others. A new building in
        // a test needs its file named here.
        for (const char* name : {"town_hall", "house", "barracks", "food_mine"}) {
            auto kind =
                EntityConfig::GetByXml(tests::ReadSampleData("config/entities/" + std::string(name) + ".xml").Root());
            // The key is the tag that the file declares, not the file's name.
            kinds.Set(kind->tag, kind);
        }
        EntityConfig::Use(std::move(kinds));
        ArtConfig::Use(ArtConfig::GetManyByXml(tests::ReadSampleData("config/artConfigs.xml").Root()));
        auto* camera = engine::SceneObject::Create("MainCamera")->AddComponent<engine::Camera>();
        camera->SetOrthographicSize(620);
        // Every layer but the canvas's: the camera of the world must not draw the HUD as well.
        camera->SetCullingMask(~(1u << engine::Canvas::LAYER));
        engine::SceneObject& root = engine::Canvas::Create()->Object();
        // One canvas object serves as both roots.
        WinMgr::SetUIRoot(root, root);
        Main::ChangeTileset("default");
    }
    void TearDown() override {
        // After a skip no app is running, so there is nothing to stop.
        if (IsSkipped()) return;
        // Tables, lookups and roots are static and outlive the fixture. The next run, with another
        // screen, must not find entities or configurations of this one.
        EntityFactory::Reset();
        EntityConfig::Use({});
        ImageConfig::Use({});
        ArtConfig::Use({});
        engine::Templates::SetTextLookup(nullptr);
        engine::Templates::SetFolder("");
        engine::App::Stop();
        engine::Atlases::Clear();
        engine::Assets::RemoveRoots();
        Main::ResetContext();
        WinMgr::ResetState();
    }
    // Creates a building of the fixture's player and puts it straight onto a place of the ground,
    // in the look of level 5.
    EntityController& Put(TagEnum kind, float x, float y) {
        EntityController* entity = EntityFactory::CreateEntityByConfig(kind, *player);
        EXPECT_NE(entity, nullptr);
        entity->Object().SetActive(true);
        entity->ForcePosition({x, y, 0});
        entity->display->changeState("level_5");
        return *entity;
    }
    static void Picture(const std::string& name) {
        // Twenty frames let layouts and animations settle, which the exact comparisons after a
        // picture rely on.
        for (int frame = 0; frame < 20; ++frame) engine::App::RunFrame();
        // Asks for the picture of the next frame, so one more has to run. The screen's width keeps
        // the names apart.
        engine::App::SaveNextPicture(BUILD_DIR "/hud_" + std::to_string(static_cast<int>(GetParam().x)) + "_" + name +
                                     ".png");
        engine::App::RunFrame();
    }
    std::shared_ptr<PlayerModel> player = std::make_shared<PlayerModel>();
};

TEST_P(HudPictureTest, EverythingHasItsPlace) {
    EntityController& townHall = Put(TagEnum::town_hall, 0, 0);
    EntityController& barracks = Put(TagEnum::barracks, -5, 1);
    EntityController& farm = Put(TagEnum::food_mine, 4, -3);
    EntityController& house = Put(TagEnum::house, 1, 4.5f);
    HudWinController& hud = *WinMgr::hudWin();
    hud.PrepareUIForDefaultPlay();
    hud.ActivateOilHUD();
    // Which of these parts show normally depends on the state of the game. Here all are switched
    // on, so that they compete for the same room.
    for (engine::SceneObject* part :
         {hud.settingsButton.Get(), hud.editorButton.Get(), hud.leaderboardButton.Get(), hud.marketButton.Get(),
          hud.attackButton.Get(), hud.combatLogButton.Get(), hud.messagesButton.Get(), hud.allianceButton.Get(),
          hud.inventoryButton.Get(), hud.shieldWin.Get(), hud.trophiesWin.Get()})
        part->SetActive(true);
    // From here on the values are long names and large numbers, because short ones would hide a
    // label that is too narrow.
    hud.SetLevel(27);
    hud.SetXp(1240, 2000);
    hud.SetName("", "Maximiliana");
    hud.SetNation("Britain - Iron Age");
    hud.SetTrophies(1234);
    hud.SetGems(12345);
    hud.SetBuilders(3, 12);
    hud.shieldLabel->SetText("[83ff97]2d 12h");
    for (HudCounter* counter : {hud.gold.Get(), hud.food.Get(), hud.oil.Get()}) {
        // 1,112,050 of 2,000,000 is a little over half, with seven digits to fit in.
        counter->SetMax(2'000'000);
        counter->SetTarget(1'112'050);
        counter->Follow(1);
    }
    // The barracks carry a range circle and a progress bar, the farm an icon and a rising text,
    // the house the panel of a selection: each building shows other overlays, so they don't cover
    // each other.
    Util::AttachRangeRadiusToGameObject(barracks)->SetActive(true);
    Overlay& overlay = *barracks.GetOverlayComponent();
    overlay.SetProgressBarActive(true);
    overlay.SetProgressBarIcon("upgrade", "isSpriteMedium");
    overlay.UpdateProgressBarSlider(0.6f);
    overlay.UpdateProgressBarText("2d 12h");
    engine::SceneObject& pick = Util::AttachGuitarpickToGameObject(farm, GuitarPick::Icon::Food)->Object();
    pick.SetActive(true);
    BubbleText::Fire("+250[food]", farm);
    house.GetOverlayComponent()->ShowSelectedInfoWin(house);
    // The panel is fetched only after ShowSelectedInfoWin has been called for the house.
    SelectedInfoWinController& panel = *house.GetOverlayComponent()->GetSelectedInfoWin();
    panel.titleLabel->SetText("House");
    panel.titleBacking->Object().SetActive(true);
    panel.levelLabel->SetText("[ffe114]Level 4");
    panel.levelBacking->Object().SetActive(true);
    ActionWinController::SetEntity(townHall);
    std::vector<ActionIconData> icons(4);
    const char* const names[] = {"info", "upgrade", "speed_up", "collect"};
    for (size_t i = 0; i < icons.size(); ++i) {
        icons[i].id = icons[i].title = icons[i].icon = names[i];
        // The costs grow from 40 through 2,000 and 100,000 to 5,000,000, so the four buttons cover
        // short and long numbers. The citizens are 0, 2, 4 and 6.
        icons[i].cost = std::pow(50.0f, static_cast<float>(i)) * 40;
        icons[i].citizensConsumed = static_cast<int>(i) * 2;
        // The first icon has no currency, as an action without a price.
        icons[i].costType = i == 0 ? TagEnum::NULL_TAG : TagEnum::GOLD;
    }
    hud.actionWin->UpdateUI(icons);
    engine::App::RunFrame();  // before a fixed step asks the town hall itself
    // Once disabled, the controller no longer updates itself, and the icons given by hand stay for
    // the picture.
    hud.actionWin->SetEnabled(false);
    MovableArrows::ShowArrows(house);
    EXPECT_TRUE(Util::BounceArrowOnObject(townHall));
    Picture("city");
    // Comparing with an empty list, rather than asking for its size, prints the cramped texts on
    // failure.
    EXPECT_EQ(engine::FindCrampedTexts(hud.Object()), std::vector<std::string>());
    // An empty or nearly empty frame would stay below this, so it shows that the scene was really
    // drawn.
    EXPECT_GT(engine::Renderer::Stats().triangles, 400);
    // Widgets in the world are hit where they are drawn.
    const engine::Vector2 onScreen = engine::Camera::Main()->WorldToScreen(pick.Position() + engine::Vector3{0, 50, 0});
    // WorldToScreen gives pixels but HitAt wants points of the canvas, hence the conversion. The
    // place 50 above the icon's origin must hit it.
    EXPECT_EQ(engine::Touches::HitAt(engine::Canvas::PixelToPoint(onScreen)), &pick);
    // 90 pixels further on must miss, or the icon would catch touches meant for something else.
    EXPECT_NE(engine::Touches::HitAt(engine::Canvas::PixelToPoint(onScreen + engine::Vector2{0, 90})), &pick);

    WinMgr::ShowInfoWin(townHall);
    std::vector<InfoBarData> rows;
    for (const char* name : {"Hitpoints", "Storage", "Production", "Range", "Housing", "Citizens", "Speed"})
        InfoWinController::AddInfoBar(rows, name, "12,500", "xp");
    // The second row, "Storage", also gets a changed amount, so both forms of a row are in one
    // picture.
    rows[1].changedAmount = "1,500";
    InfoWinController& info = *WinMgr::infoWin();
    info.descriptionLabel->SetText(
        "The heart of your city. Upgrade it to reach the next age, with new buildings and troops.");
    // Comes after ShowInfoWin, so that these seven rows are what the picture shows, not the town
    // hall's own.
    info.BuildInfoBars(*info.statTopPanel, *info.soloInfoBarGrid, *info.soloInfoBar, rows);
    Picture("info");
}

TEST_P(HudPictureTest, TheActionBarNamesABuildingThatIsOutOfView) {
    EntityController& house = Put(TagEnum::house, 0, 0);
    HudWinController& hud = *WinMgr::hudWin();
    hud.PrepareUIForDefaultPlay();
    player->attribs.Set("AGE", "2");  // so it has an icon
    ActionWinController::SetEntity(house);
    // The same image is looked at twice. Its alpha means something only after Picture has run
    // frames, since the bar reacts to the camera while frames pass.
    const engine::Image& title = *hud.actionWin->titleLabelBacking;
    Picture("building_in_view");
    // The building is in view, so its name isn't needed and the title is fully transparent.
    EXPECT_EQ(title.FinalAlpha(), 0);
    // 2000 is far more than the camera's size of 620, and the move is vertical, so the house
    // leaves the view on each of the widths.
    engine::Camera::Main()->Object().Translate({0, 2000, 0});
    Picture("title");
    // Exactly 1: any fading has to be over within the frames of the picture.
    EXPECT_EQ(title.FinalAlpha(), 1);
}

// The height is the same in all three; only the width changes, from 4:3 to wider than 16:9.
INSTANTIATE_TEST_SUITE_P(Screens, HudPictureTest,
                         testing::Values(engine::Vector2{960, 720}, engine::Vector2{1280, 720},
                                         engine::Vector2{1680, 720}));

}  // namespace
}  // namespace game
