/*
 * Draws windows offscreen with real templates, texts and pictures, and saves one image for each
 * call of Look. SetUp starts the engine with a manual clock and collects warnings; each test opens
 * a window, then Look lets it settle, saves it and closes it again. TearDown fails the test on any
 * collected warning and undoes the global settings, since engine and window manager state outlives
 * a single test.
 */
#include "content/gameconfig/GameConfig.h"
#include "content/texts/PreConfigLocMgr.h"
#include "engine/App.h"
#include "engine/Assets.h"
#include "engine/Camera.h"
#include "engine/graphics/SpriteCollection.h"
#include "engine/ui/Atlas.h"
#include "support/SampleData.h"
#include "ui/WindowsFixture.h"
#include "ui/info/BuffsListController.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIImageConfig.h"
#include "world/upgrades/windows/ComingSoonAgeWinController.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {
namespace {

constexpr char LONG_TEXT[] =
    "Your storages can't take this much. Build another one, or use some of it first: what finds no room is lost.";

// Windows as players see them, on three shapes of screen. The pictures stay in the build folder: look at them.
class WindowLooksTest : public testing::TestWithParam<std::pair<int, int>> {
  protected:
    void SetUp() override {
        engine::AppOptions options;
        options.renderer.mode = engine::RenderMode::Offscreen;
        options.renderer.width = GetParam().first;
        options.renderer.height = GetParam().second;
        // Time moves by 0.1 seconds a frame whatever the speed of the machine, so animations stand
        // at the same point in every run.
        options.manualTime = true;
        options.frameSeconds = 0.1;
        options.utcMilliseconds = 1;
        engine::Input::Reset();
        engine::Templates::SetFolder(SOURCE_DIR "/data/ui");
        engine::App::Start(options);
        engine::Atlases::Add(std::make_shared<engine::Atlas>(engine::Atlas{
            "HUD_Atlas_HD", engine::SpriteCollection::Load(BUILD_DIR "/data/UI/Source/UI_atlases", "HUD_Atlas_HD")}));
        engine::Assets::AddRoot(BUILD_DIR "/data");
        PreConfigLocMgr::Load("en-us");  // what stands on the buttons
        // Installed after the atlas and the texts are loaded, so only what is reported from here
        // on counts. The sink captures this and must be removed before the fixture goes away.
        engine::SetReportSink([this](engine::Severity severity, const std::string& message) {
            if (severity >= engine::Severity::Warning) reports.push_back(message);
        });
        auto* camera = engine::SceneObject::Create("MainCamera")->AddComponent<engine::Camera>();
        camera->SetClearColor({0.3f, 0.45f, 0.3f, 1});
        for (const char* resource : {"gold", "food", "oil", "button_dead", "button_other"}) {
            // For example, gold gets the picture round_gold, while both button entries share
            // ButtonDEAD.
            const std::string picture =
                std::string(resource).starts_with("button") ? "ButtonDEAD" : "round_" + std::string(resource);
            Main::gameConfig().uiImages.Set(
                resource, std::make_shared<const UIImageConfig>(UIImageConfig{resource, "", picture, ""}));
        }
        // Static state left by an earlier test is dropped before the new canvas becomes the root.
        WinMgr::ResetState();
        ToasterMessage::Reset();
        engine::SceneObject& root = engine::Canvas::Create()->Object();
        WinMgr::SetUIRoot(root, root);
    }
    void TearDown() override {
        // The message after << is evaluated only when the check fails, so front() is never called
        // on an empty list.
        EXPECT_TRUE(reports.empty()) << reports.front();
        engine::SetReportSink(nullptr);
        PreConfigLocMgr::Reset();
        engine::Assets::RemoveRoots();
        engine::Templates::SetFolder("");
        engine::App::Stop();
        engine::Atlases::Clear();
        engine::Clock::Reset();
        WinMgr::ResetState();
        Main::ResetContext();
    }
    // Five frames give a window half a second to settle. The picture is requested before the sixth
    // frame, which is the one saved. The file name holds only the width of the screen, so two
    // shapes of equal width would overwrite each other's pictures.
    void Look(const char* name) {
        for (int i = 0; i < 5; ++i) engine::App::RunFrame();
        engine::App::SaveNextPicture(BUILD_DIR "/window_" + std::to_string(GetParam().first) + "_" + name + ".png");
        engine::App::RunFrame();
        // The next window must be drawn alone, so everything that a test may have opened through
        // the popup and message calls is put away here.
        WinMgr::CloseUIs();
        WinMgr::HideOkCancelTogglePopup();
        WinMgr::HideInputPopup();
        WinMgr::HideAfkWin();
        GlobalMessage::ClearAll();
    }
    std::vector<std::string> reports;
};

TEST_P(WindowLooksTest, Popups) {
    // Nobody taps in these tests, so the callbacks can stay empty. The three tags have pictures
    // because SetUp registered them.
    WinMgr::ShowYesNoPopup("Leave the game?", LONG_TEXT, {}, {}, {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL});
    Look("yes_no");
    WinMgr::ShowConfirmPopup("A very long title that hardly fits", LONG_TEXT, {}, "Understood");
    Look("confirm");
    WinMgr::ShowPurchasePopup("Research", "Wait for it, or have it now?", {}, "Begin", {}, "Finish now", "2h 30m",
                              "120");
    Look("purchase");
    WinMgr::ShowOkOtherPopup("Army", LONG_TEXT, {}, "Attack", {}, "Train more", true);
    Look("other");
    WinMgr::ShowOkCancelTogglePopup("Download", "More pictures: 42 MB", "Always download", "Download", "Later", false,
                                    {}, {});
    Look("toggle");
    WinMgr::ShowInputPopup("Message", "Hello!", {});
    Look("input");
    WinMgr::ShowAFKPopup("Still there?\nType QX7 to go on playing.", {});
    Look("afk");
    WinMgr::ShowOkInputPopupForInput(
        "Name", "Ok", [](const auto&) {}, "Ann", "Up to 20 letters");
    Look("ok_input");
}

TEST_P(WindowLooksTest, SmallWindows) {
    // The lookup is global. It is taken back at the end of the test so that later tests don't read
    // the sample texts.
    engine::Templates::SetTextLookup(tests::SampleTexts("text"));
    WinMgr::ShowLevelUpWin("Level 12", "You get 5 [crown]");
    Look("level_up");
    WinMgr::Hide(WindowId::levelUpWin);
    WinMgr::ShowBuffsWin();
    // The window gets a frame before one of its slots is unfolded for the picture.
    engine::App::RunFrame();
    engine::FindWidget("lootSlot")->GetComponent<BuffSlotController>()->ToggleInfoWindow();
    Look("bonuses");
    WinMgr::Hide(WindowId::buffsWin);
    WinMgr::ShowComingSoonAgeWin(17);
    ComingSoonAgeWinController& window = *WinMgr::comingSoonAgeWin();
    // The keys end in 17 to match the age passed to ShowComingSoonAgeWin; the texts are set by
    // hand over whatever the window shows.
    window.SetTitle(engine::Templates::LookUpText("age_coming_soon_title_17"));
    window.body->SetText(engine::Templates::LookUpText("age_coming_soon_body_17"));
    window.button->SetText(engine::Templates::LookUpText("age_coming_soon_button_17"));
    Look("coming_soon");
    engine::Templates::SetTextLookup(nullptr);
}

TEST_P(WindowLooksTest, Messages) {
    // All three are added before a single Look, so that both kinds of message appear in one
    // picture.
    GlobalMessage::Add("Your city is full.");
    GlobalMessage::Add("[f65940]Not enough [coin]");
    ToasterMessage::Add("Goal reached: gather 500 food");
    Look("messages");
}

// The shapes are 16:9, 4:3 and 7:3. Each test above runs once for each of them, which makes nine
// runs.
INSTANTIATE_TEST_SUITE_P(Screens, WindowLooksTest,
                         testing::Values(std::pair(1280, 720), std::pair(1024, 768), std::pair(1680, 720)));

}  // namespace
}  // namespace game
