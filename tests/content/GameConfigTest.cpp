/*
 * Checks the game configuration as a whole: that entities have the sounds and texts they need,
 * that a newly downloaded configuration takes over only when it can be read completely, and that
 * fonts, images and templates are found through it. Tests put a signed configuration on the
 * fixture's server with Publish and run the loading task with Load. The configuration, the data
 * version and the global variables are shared state, so the order of steps within a test matters.
 * The last test works on plain structs and needs no running game.
 */
#include "content/gameconfig/GameConfig.h"

#include <gmock/gmock.h>

#include <fstream>
#include <iterator>

#include "SignedFiles.h"
#include "app/MainFixture.h"
#include "app/loading/LoadingTipConfig.h"
#include "app/loading/MainContent.h"
#include "config/bxml/UtilAssembleXML.h"
#include "config/settings/PresentationSettings.h"
#include "content/bundles/UIAssetMgr.h"
#include "content/gameconfig/DataVersion.h"
#include "content/gameconfig/DevelopmentKey.h"
#include "content/gameconfig/GameConfigDerived.h"
#include "content/gameconfig/SignedConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonText.h"
#include "engine/text/Font.h"
#include "player/nations/NationConfig.h"
#include "presentation/audio/AudioModel.h"
#include "social/leagues/LeagueConfig.h"
#include "world/entity/EntityConfig.h"

namespace game {
namespace {

class GameConfigTest : public MainTest {
  protected:
    void SetUp() override {
        MainTest::SetUp();
        StartAlone();
        Main::Context().mobileDebug = true;
        server.Use();
    }
    // Assembles the complete configuration and adds one section to it, so a test changes a single
    // thing while the rest stays as it is. The name is the minor version that Load asks for: "7"
    // ends up as configs/Dev/931_7.bxml.gz.
    void Publish(const std::string& name, const char* section) {
        pugi::xml_document xml = Util::assembleXML("config/xmlAssemblyConfig", true);
        // The text is parsed as further children of the root element, so it has to be a bare
        // section without a root of its own.
        xml.document_element().append_buffer(section, std::strlen(section));
        server.PutSigned("configs/Dev/931_" + name + ".bxml.gz", SignedFiles::Binary(xml));
    }
    // Runs the configuration task by hand, frame by frame. With a version that configuration is
    // fetched; without one, the copy kept by an earlier load can serve.
    void Load(std::optional<int32_t> newMinorVersion) {
        SignedConfig::SetPublicKey(DEVELOPMENT_PUBLIC_KEY);
        // Both flags are cleared so that their values afterwards tell of this run and not of an
        // earlier one.
        Main::Context().initConfigsComplete = Main::Context().configsHaveBeenInitOnce = false;
        const auto task = Main::Context().initTasks->StartTask(Main::InitConfigs(newMinorVersion));
        // The limit of 500 frames makes a task that hangs fail the expectation below instead of
        // stopping the whole run.
        for (int i = 0; i < 500 && task.IsRunning(); ++i) Frame();
        EXPECT_FALSE(task.IsRunning());
    }

    SignedFiles server;
};

TEST_F(GameConfigTest, WhateverCanBeSelectedAnswersATapWithASound) {
    AudioClipModel::Initialize();
    // All entities are walked, so a selectable kind that lacks a tap sound fails here under its
    // own name.
    for (const auto& [kind, config] : Main::gameConfig().entities)
        if (config->HasTag(TagEnum::selectable))
            EXPECT_TRUE(AudioClipModel::GetAudioClipModel(kind, 0, AudioClipAction::Tap)) << ToText(kind);
}

TEST_F(GameConfigTest, EveryWonderAndCoalitionHasAStoryToTell) {
    for (const auto& [kind, config] : Main::gameConfig().entities)
        if (config->HasTag(TagEnum::wonder) || config->HasTag(TagEnum::coalition))
            EXPECT_NE(FlavorTextMgr::GetWithLoc(ToText(kind)), "") << ToText(kind);
}

TEST_F(GameConfigTest, ANewOneTakesTheOldOnesPlaceOnlyWhenItIsWhole) {
    EXPECT_GT(Main::gameConfig().entities.Count(), 25);
    EXPECT_FALSE(Main::gameConfig().loadingTips.empty());
    EXPECT_EQ(Main::gameConfig().nations.back()->id, TagEnum::DEFAULT);

    // The extra image is the mark by which the test recognises that version 7 is really in use.
    Publish("7", "<uibundles><asset type='image' name='a' bundle='b'/></uibundles>");
    Load(7);
    EXPECT_TRUE(Main::Context().initConfigsComplete);
    EXPECT_TRUE(UIAssetMgr::IsAssetBundled("a", UIAssetMgr::AssetType::image));
    EXPECT_EQ(DataVersion::VersionMinor(), 7);
    EXPECT_TRUE(popups.empty());
    // The requests of the first load are dropped here, so that the check after the second load
    // counts only its own.
    server.TakeRequests();
    Load(std::nullopt);
    EXPECT_TRUE(Main::Context().initConfigsComplete);
    EXPECT_TRUE(server.TakeRequests().empty()) << "the copy on this device serves";
    LocMgr::Load(false);  // as a login goes on

    // This file is signed correctly but holds an unknown asset type, so it fails only while it is
    // being read, after the download has succeeded.
    Publish("8", "<uibundles><asset type='nonsense' name='c' bundle='b'/></uibundles>");
    // The address is kept because the failed load must leave the very same object in place, not an
    // equal one built anew.
    const GameConfig* old = &Main::gameConfig();
    Load(8);
    EXPECT_FALSE(Main::Context().initConfigsComplete);
    EXPECT_FALSE(Main::Context().configsHaveBeenInitOnce);
    EXPECT_EQ(&Main::gameConfig(), old);
    EXPECT_EQ(DataVersion::VersionMinor(), 7) << "the next login asks for it again";
    // The signature of version 8 is good, so a cached copy would be accepted at the next start and
    // fail again. After the failure there must be no copy at all.
    EXPECT_FALSE(SignedConfig::LoadCached(SignedConfig::CacheFiles()));
    EXPECT_TRUE(HasLogged("uiBundles"));
    ASSERT_EQ(popups.size(), 1u);
    EXPECT_EQ(popups[0].title, "Connection problem");
    EXPECT_TRUE(GlobalVars::inPersistenceError);
    // The flag is global, so it is put back for the tests that follow.
    GlobalVars::inPersistenceError = false;
}

TEST_F(GameConfigTest, ALanguageCanHaveItsOwnFont) {
    UIAssetMgr::UseFontsOfLanguage();
    // Taken after the fonts were chosen once, so that the comparison at the end starts from a
    // settled state.
    const engine::FontFiles usual = engine::CurrentFontFiles();
    GlobalVars::FontReplacements.Set(LocMgr::GetCurrentLanguage(), "Strange");
    UIAssetMgr::UseFontsOfLanguage();
    EXPECT_TRUE(HasLogged("Failed to dynamically load UI font Strange"));
    // No font named Strange can be loaded. The bold face then falls back to the usual regular
    // file, not to the usual bold one.
    EXPECT_EQ(engine::CurrentFontFiles().bold, usual.regular) << "the built-in one serves";
    GlobalVars::FontReplacements.Clear();
    UIAssetMgr::UseFontsOfLanguage();
    EXPECT_EQ(engine::CurrentFontFiles(), usual);
}

TEST_F(GameConfigTest, InterfaceAssetsComeFromTheirBundles) {
    using Type = UIAssetMgr::AssetType;
    Publish("7", "<uibundles><asset type='atlas' name='a' bundle='b'/></uibundles>");
    Load(7);
    // A name listed in a bundle is found there even if the type differs: the atlas a is asked for
    // as an image. The unlisted x below gets a folder that depends on the type.
    EXPECT_EQ(UIAssetMgr::GetAssetPath("a", Type::image), "UI/b/a") << "whatever it is asked for as";
    EXPECT_EQ(UIAssetMgr::GetAssetPath("x", Type::atlas), "UI/Source/UI_atlases/x");
    EXPECT_EQ(UIAssetMgr::GetAssetPath("x", Type::font), "UI/Source/fonts/Dynamic/x");
    EXPECT_EQ(UIAssetMgr::LoadImage("Default-Particle"), nullptr);
    EXPECT_TRUE(HasLogged("Failed to dynamically load UI texture UI/Source/Textures/default_particle"));
    // A missing font still gives a usable result, while a missing image gives null and a missing
    // template gives something false.
    EXPECT_FALSE(UIAssetMgr::LoadFont("missing").empty());
    EXPECT_TRUE(UIAssetMgr::LoadTemplate("LoadingWin"));
    EXPECT_FALSE(UIAssetMgr::LoadTemplate("MissingWin"));
    EXPECT_TRUE(HasLogged("UI template UI/Templates/MissingWin"));
}

TEST_F(GameConfigTest, TheServerRatesEachDivisionOfTheSampleGame) {
    std::ifstream file(SOURCE_DIR "/data/server/rules.json");
    const std::string rules((std::istreambuf_iterator<char>(file)), {});
    JsonValue read;
    std::string error;
    ASSERT_TRUE(ReadJson(rules, read, error)) << error;
    const auto& leagues = Main::gameConfig().leagues;
    ASSERT_EQ(leagues.size(), 4u);
    EXPECT_EQ(leagues[1]->divisions[2].rewards[0].rewardKey, TagEnum::GOLD);
    // The ratings come from the server's rules, so they have to be filled in before the bounds
    // below are read.
    GameConfig::PopulateLeagueRatings(Main::gameConfig(), read["leagueRatings"]);
    EXPECT_EQ(leagues[1]->divisions[2].minRating, 1000);
    EXPECT_EQ(leagues[1]->divisions[2].maxRating, 1300);
}

TEST(GameConfigDerivedTest, DivisionsEndWhereTheNextOnesStart) {
    // SetLeagueRatings works with types that have these fields, so local structs are enough here.
    struct Division {
        int32_t minRating = -1, maxRating = -1;
    };
    struct League {
        std::vector<Division> divisions = std::vector<Division>(3);
    };
    std::vector<std::shared_ptr<League>> leagues{std::make_shared<League>(), std::make_shared<League>()};
    // Keys have the form league_division with three divisions to a league: 4 becomes "1_1" with
    // the rating 400.
    const auto ratings = [](int from, int to) {
        JsonValue map = JsonValue::MakeMap();
        for (int i = from; i < to; ++i) map.Set(std::to_string(i / 3) + "_" + std::to_string(i % 3), i * 100);
        return map;
    };
    SetLeagueRatings(leagues, ratings(0, 6));
    std::vector<std::pair<int, int>> bounds;
    for (const auto& league : leagues)
        for (const Division& division : league->divisions) bounds.emplace_back(division.minRating, division.maxRating);
    // Each upper bound is the lower bound of the next division, also across leagues: the last
    // division of the first league runs from 200 to 300. The very last one has no successor, so it
    // ends at its own start, 500.
    EXPECT_THAT(bounds, testing::ElementsAre(std::pair(0, 100), std::pair(100, 200), std::pair(200, 300),
                                             std::pair(300, 400), std::pair(400, 500), std::pair(500, 500)));
    // Ratings 0 to 2 cover the first league only, so the first key of the second league, "1_0", is
    // not found.
    EXPECT_THROW(SetLeagueRatings(leagues, ratings(0, 3)), std::out_of_range);
}

}  // namespace
}  // namespace game
