/*
 * Starts the whole game offscreen in one language and opens the information window for troops,
 * tactics, technologies and a town hall. SetUp writes translated copies of the data first, since
 * the game reads them while it is created. Each page then goes through ExpectReadable, which
 * checks its labels, and some through Picture. TearDown fails the test if anything was logged on
 * the way.
 */
#include <pugixml.hpp>

#include "app/MainFixture.h"
#include "battle/SpellConfig.h"
#include "battle/TroopConfig.h"
#include "battle/TroopModel.h"
#include "config/TagQuery.h"
#include "content/GameConfig.h"
#include "engine/App.h"
#include "engine/ui/Atlas.h"
#include "player/PlayerModel.h"
#include "progression/TechConfig.h"
#include "ui/InfoWinController.h"
#include "ui/WinMgrInfo.h"
#include "ui/WinMgrLoading.h"
#include "world/EntityController.h"

namespace game {
namespace {

struct InfoScreen {
    int width;
    std::string language;
};

// The pages of everything in the sample game: no text or picture is missing, and no text has to become tiny. It leaves
// pictures of some in the build folder: look at them.
class InfoLooksTest : public MainTest, public testing::WithParamInterface<InfoScreen> {
  protected:
    void SetUp() override {
        MainTest::SetUp();
        // Anything that the base fixture has put into the scene goes before the app starts with a
        // renderer of its own.
        engine::Scene::Clear();
        engine::Canvas::SetScreenSize({});
        engine::App::Start({.renderer = {engine::RenderMode::Offscreen, GetParam().width, 720}, .manualTime = true});
        Main::OpenFiles(BUILD_DIR "/data");
        Translate("-" + GetParam().language);
        // The copies must be written and known before Main::Create loads the game.
        engine::Assets::AddRoot(Translated());
        Main::Create({});
        // Runs frames until the simulation runs and the loading window is gone, but at most 2000,
        // so that a start that never finishes can't hang the test.
        for (int i = 0; i < 2000 && (!Main::IsSimulationRunning() || WinMgr::IsLoadingWinActive()); ++i)
            engine::App::RunFrame();
        // Messages from the start don't count: TearDown judges only what the pages log.
        log.clear();
    }
    void TearDown() override {
        EXPECT_TRUE(log.empty()) << testing::PrintToString(log);
        engine::App::Stop();
        engine::Atlases::Clear();
        MainTest::TearDown();
    }
    // Only a server hands out translations: a game by itself gets files in which they stand in the place of English.
    void Translate(const std::string& suffix) const {
        for (const auto& file : std::filesystem::recursive_directory_iterator(SOURCE_DIR "/data")) {
            pugi::xml_document xml;
            if (file.path().extension() != ".xml" || !xml.load_file(file.path().c_str())) continue;
            // Every attribute looks for a sibling with the suffix. With "-de", text="Yes"
            // text-de="Ja" becomes text="Ja", while text-de looks for "text-de-de", finds none and
            // stays. Without a translation the value remains as it was.
            for (const pugi::xpath_node& found : xml.select_nodes("//@*")) {
                const std::string name = found.attribute().name();
                if (const pugi::xml_attribute translated = found.parent().attribute((name + suffix).c_str()))
                    found.attribute().set_value(translated.value());
            }
            // Keeps the path below data/, so texts/a.xml becomes translated/texts/a.xml. Files
            // without translations are copied too.
            const auto copy = Translated() / file.path().lexically_relative(SOURCE_DIR "/data");
            std::filesystem::create_directories(copy.parent_path());
            xml.save_file(copy.c_str());
        }
    }
    std::filesystem::path Translated() const { return std::filesystem::path(folder) / "translated"; }
    static void ExpectReadable(const std::string& page) {
        constexpr float SMALLEST_LETTERS = 15;
        // The page was filled just now: a frame has to pass before the labels' sizes are read.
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
    static void Picture(const std::string& name) {
        for (int frame = 0; frame < 3; ++frame) engine::App::RunFrame();
        // The picture is taken of a frame yet to come, hence the frame after this call. The width
        // in the name keeps the three screens from overwriting each other's files.
        engine::App::SaveNextPicture(BUILD_DIR "/info_" + std::to_string(GetParam().width) + "_" + name + ".png");
        engine::App::RunFrame();
    }
};

TEST_P(InfoLooksTest, EveryPageIsCompleteAndReadable) {
    const GameConfig& config = Main::gameConfig();
    for (const auto& [troop, maxLevel] : config.troopMaxLevels) {
        // The two ends of the range of levels. Level 1 comes last, so it is the one in the
        // picture.
        for (const int level : {maxLevel, 1}) {
            WinMgr::ShowTroopInfoWin(*TroopConfig::Get(troop), level, TagEnum::NULL_TAG, TagEnum::NULL_TAG);
            ExpectReadable(ToText(troop));
        }
        // Without ALL in the environment, one troop stands for the rest.
        if (getenv("ALL") || troop == TagEnum::soldier) Picture(ToText(troop));
    }
    for (const auto& tactic : config.spells) {
        WinMgr::ShowSpellInfoWin(tactic->name, tactic->GetMaxLevel());
        ExpectReadable(ToText(tactic->name));
        if (getenv("ALL")) Picture(ToText(tactic->name));
    }
    // The window still shows the last tactic of the loop, so this gives one picture even without
    // ALL.
    Picture("tactic");
    for (const auto& [id, tech] : config.techs) {
        // A technology that is no capstone needs a second level to get past this: "a" passes if
        // "a_02" exists, but "a_02" would need "a_02_02".
        if (!tech->isCapstone && !TechConfig::TryGet(id + "_02")) continue;  // a higher level
        tech->isCapstone ? WinMgr::ShowCapstoneInfoWin(*tech, 0, false) : WinMgr::ShowTechInfoWin(*tech);
        ExpectReadable(id);
        if (getenv("ALL")) Picture(id);
    }
    Picture("technology");

    EntityController& townHall = *TagQuery::FirstOfKind(TagEnum::town_hall);
    // The soldier is there twice, so the page also has to cope with a kind that was donated more
    // than once.
    for (const TagEnum troop : {TagEnum::soldier, TagEnum::soldier, TagEnum::archer, TagEnum::cavalry})
        townHall.AddDonatedTroop(TroopModel(troop, 1, TagEnum::DEFAULT, 1));
    WinMgr::ShowInfoWin(townHall);
    ExpectReadable("town hall");
    Picture("units");
}

// Each width is paired with one language, which makes three runs instead of nine. The width alone
// names a run, so it must be unique.
INSTANTIATE_TEST_SUITE_P(Screens, InfoLooksTest,
                         testing::Values(InfoScreen{960, "de"}, InfoScreen{1280, "en"}, InfoScreen{1680, "es"}),
                         [](const auto& screen) { return std::to_string(screen.param.width); });

}  // namespace
}  // namespace game
