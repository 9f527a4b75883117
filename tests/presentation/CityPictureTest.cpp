/*
 * Draws the sample game's buildings, streets, walls and units offscreen and saves the result as
 * pictures, with a few checks on the way. The fixture starts the engine, points it to the built
 * pictures, fills the shared tables of images, entities and art from the sample data and sets up a
 * camera; without built pictures the tests are skipped. Put and PutUnit then create entities,
 * place them in grid coordinates and choose their look, and SavePicture runs the frames that draw
 * them. The tables and the engine are global, so TearDown empties the entity and image tables and
 * stops the engine for the next test.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <pugixml.hpp>

#include "app/Main.h"
#include "app/loading/MainSplash.h"
#include "config/bxml/BXmlDocument.h"
#include "core/log/DBG.h"
#include "engine/App.h"
#include "engine/Assets.h"
#include "engine/Camera.h"
#include "engine/SceneObject.h"
#include "engine/ui/Atlas.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/effects/Woods.h"
#include "presentation/sprites/ArtConfig.h"
#include "presentation/sprites/ImageConfig.h"
#include "presentation/sprites/UtilSprites.h"
#include "support/SampleData.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilPlacement.h"

namespace game {
namespace {

const std::string FILES = BUILD_DIR "/data";

// Small walking kinds of one cell, added to those from the sample data. The caravan that
// ACityAppears also places isn't among them, so its kind has to come from the sample's entity
// files.
BXmlDocument ReadUnits() {
    pugi::xml_document xml;
    xml.load_string(R"(<units>
        <entity id="citizen"><components><component type="I2" x="1" y="1" speed="1"/><component type="Display"
            northSouthAssets="1"/><component type="Tag"/></components></entity>
        <entity id="soldier"><components><component type="I2" x="1" y="1" speed="1"/><component type="Display"
            northSouthAssets="1"/><component type="Tag"><tags>
            <tag value="tower_troop"/></tags></component></components></entity>
        <entity id="deer"><components><component type="I2" x="1" y="1" speed="1"/><component type="Display"
            northSouthAssets="1"/><component type="Tag"/></components></entity></units>)");
    BXmlDocument document;
    document.Load(xml);
    return document;
}

// The sample game's own kinds and pictures, without the rest of the game. It leaves a picture of the city to look at.
class CityPictureTest : public testing::Test {
  protected:
    void SetUp() override {
        // Skipping here leaves SetUp at once, so nothing below has been started when TearDown
        // runs.
        if (!std::filesystem::exists(FILES + "/pictures/land.json")) GTEST_SKIP() << "the pictures aren't built";
        engine::App::Start({.renderer = {engine::RenderMode::Offscreen, 1280, 720}, .manualTime = true});
        engine::Assets::AddRoot(FILES);
        // Called with an atlas name when one is needed; the name also selects the sprite
        // collection in the pictures folder.
        engine::Atlases::SetLoader([](const std::string& name) {
            return std::make_shared<engine::Atlas>(
                engine::Atlas{name, engine::SpriteCollection::Load(FILES + "/pictures", name)});
        });
        // The images are spread over five files but are looked up in one table, so all are
        // gathered before the table is handed over.
        ImageConfig::Table images;
        for (const char* file : {"images", "army/figures", "defences/images", "goods/images", "training/images"}) {
            const BXmlDocument document = tests::ReadSampleData(std::string("config/") + file + ".xml");
            for (const auto& [id, image] : ImageConfig::GetManyByXml(document.Root().FindChildren("image")))
                images.Set(id, image);
        }
        ImageConfig::Use(std::move(images));
        EntityConfig::Table kinds;
        for (const auto& file : std::filesystem::directory_iterator(SOURCE_DIR "/data/config/entities")) {
            auto kind = EntityConfig::GetByXml(
                tests::ReadSampleData("config/entities/" + file.path().filename().string()).Root());
            kinds.Set(kind->tag, kind);
        }
        for (const BXmlNode& node : ReadUnits().Root().FindChildren("entity")) {
            auto kind = EntityConfig::GetByXml(node);
            kinds.Set(kind->tag, kind);
        }
        EntityConfig::Use(std::move(kinds));
        ArtConfig::Use(ArtConfig::GetManyByXml(tests::ReadSampleData("config/artConfigs.xml").Root()));
        auto* camera = engine::SceneObject::Create("MainCamera")->AddComponent<engine::Camera>();
        camera->SetOrthographicSize(950);
        Main::ChangeTileset("default");
    }
    void TearDown() override {
        // GoogleTest calls TearDown after a skipped SetUp too; there is no engine to stop then.
        if (IsSkipped()) return;
        // Entities go first, while their configs, the engine and the atlases they draw from still
        // exist.
        EntityFactory::Reset();
        Main::ResetContext();
        EntityConfig::Use({});
        ImageConfig::Use({});
        engine::App::Stop();
        engine::Atlases::Clear();
        engine::Assets::RemoveRoots();
    }
    // Creates an entity of the player and shows it in the given state. Gives null when the factory
    // can't make one. The check on the child count catches a state without pictures, which would
    // otherwise just leave a hole in the image.
    EntityController* Put(TagEnum kind, const std::string& state, float x, float y) {
        EntityController* entity = EntityFactory::CreateEntityByConfig(kind, m_player);
        if (!entity) return nullptr;
        entity->Object().SetActive(true);
        entity->ForcePosition({x, y, 0});
        entity->display->changeState(state);
        EXPECT_GT(entity->display->GetDisplayChild("default")->ChildCount(), 0) << ToText(kind) << " " << state;
        // A store that has a filled look gets it on top: for "level_6" that is "level_6_full".
        // Kinds without such a state stay as they are.
        if (entity->display->HasSecondaryState(state + "_full")) entity->display->ChangeSecondaryState(state + "_full");
        return entity;
    }

    // Walking, in the given direction.
    void PutUnit(TagEnum kind, void (Display::*show)(TagEnum), float x, float y, engine::Vector3 direction) {
        // The caller picks the Display method that suits the kind, as soldiers, citizens, caravans
        // and animals each have their own. Returns nothing because ASSERT_NE can only be used in a
        // void function.
        EntityController* unit = EntityFactory::CreateEntityByConfig(kind, m_player);
        ASSERT_NE(unit, nullptr);
        unit->Object().SetActive(true);
        unit->SetLevel(4);  // of the city's age
        unit->ForcePosition({x, y, 0});
        unit->ForceDirection(direction);
        (unit->display->*show)(TagEnum::walk);
        EXPECT_NE(unit->display->GetLastAction(), TagEnum::NULL_TAG) << ToText(kind);
    }

    static void SavePicture(const std::string& name) {
        // The first frames let the scene settle. SaveNextPicture only asks for the picture; the
        // frame after it draws and saves it.
        for (int frame = 0; frame < 20; ++frame) engine::App::RunFrame();
        engine::App::SaveNextPicture(BUILD_DIR "/" + name);
        engine::App::RunFrame();
    }

    // Handed to every entity made here. As a member it outlives TearDown, which resets the
    // factory.
    PlayerModel m_player;
};

bool IsStreet(int x, int y) {
    // Cell x reaches from x to x + 1, so cells 2 and -3 lie equally far from the middle, with
    // centres at 2.5 and -2.5. In the same way -12 to 11 makes 24 cells around 0.
    return x >= -12 && x <= 11 && y >= -12 && y <= 11 && (x == 2 || x == -3 || y == 2 || y == -3);
}

bool IsCityWall(int x, int y) {
    // Adding 1 to negative cells makes the ring symmetrical: -11 becomes -10 and counts as far out
    // as 10. Where a street crosses the ring, the wall leaves a gap.
    const int ring = std::max(std::abs(x + (x < 0)), std::abs(y + (y < 0)));
    return ring == 10 && !IsStreet(x, y);
}

// As the network's pictures are named: by the sides to which it goes on.
template <class Is>
std::string JoinedSides(const Is& is, int x, int y) {
    // The sides are tried in a fixed order, since the name must match a picture's exactly. Street
    // cell (2, 5) goes on to (2, 6) and (2, 4) and gives "nw_se"; the crossing at (2, 2) gives
    // "ne_nw_se_sw".
    std::string sides;
    for (const auto& [name, dx, dy] :
         {std::tuple{"ne", 1, 0}, std::tuple{"nw", 0, 1}, std::tuple{"se", 0, -1}, std::tuple{"sw", -1, 0}})
        if (is(x + dx, y + dy)) sides += (sides.empty() ? "" : "_") + std::string(name);
    return sides.empty() ? "none" : sides;
}

TEST_F(CityPictureTest, ACityAppears) {
    struct Site {
        TagEnum kind;
        float x, y;
    };
    using enum TagEnum;
    const Site sites[] = {
        {town_hall, 0, 0},    {university, -5, 0}, {house, -8, 1},          {house, -8, -1},
        {museum, 6, 0},       {house, 9, 1},       {house, 9, -1},          {fort, 0, 5},
        {house, 1, 8},        {house, -1, 8},      {gold_mine, 0, -5},      {house, 0, -8},
        {barracks, -5, 5},    {armory, -8, 5},     {tower_troop, -8, 8.5f}, {mercenary_camp, -5, 8},
        {food_mine, 5, -5},   {food_mine, 8, -5},  {food_storage, 5, -8},   {fruit_tree, 8, -8},
        {house, -4, -4},      {house, -6, -4},     {house, -8, -4},         {library, -5, -8},
        {temple, -8, -8},     {gold_mine, 5, 5},   {embassy, 8, 8},         {stronghold, 5, 8.5f},
        {command_post, 8, 5}, {tree, 12, 3},       {tree, 13, -4},          {fruit_tree, -12, 4},
        {tree, -13, -3},      {tree, 3, 13},       {tree, -4, 12},          {fruit_tree, 4, -13},
        {tree, -6, -13},      {tree, 14, 9},       {tree, -10, 14},         {tree, 10, -14},
    };
    const int age = 6;
    const std::string looks = "level_" + std::to_string(age);
    for (const Site& site : sites)
        Put(site.kind, site.kind == tree || site.kind == fruit_tree ? "harvest" : looks, site.x, site.y);
    for (int x = -12; x <= 11; ++x) {
        for (int y = -12; y <= 11; ++y) {
            const auto fx = static_cast<float>(x) + 0.5f, fy = static_cast<float>(y) + 0.5f;
            if (IsStreet(x, y)) Put(road, "level_2_" + JoinedSides(IsStreet, x, y), fx, fy);
            // Only neighbours with a larger x + y count, so of two joined pieces just one names
            // the join. Corner (-11, -11) gives "ne_nw", the opposite corner (10, 10) gives
            // "none".
            const auto isWallBehind = [x, y](int atX, int atY) { return atX + atY > x + y && IsCityWall(atX, atY); };
            if (IsCityWall(x, y)) Put(wall, "level_7_" + JoinedSides(isWallBehind, x, y), fx, fy);
        }
    }
    // Seven ranks of two on the street at y = -3: i / 2 is a whole number from 0 to 6, which puts
    // x between 3.2 and 8, and i % 2 chooses the file.
    for (int i = 0; i < 14; ++i)
        PutUnit(soldier, &Display::ChangeTroopDisplayState, 3.2f + static_cast<float>(i / 2) * 0.8f,
                -2.7f + static_cast<float>(i % 2) * 0.45f, {1, 0, 0});
    const engine::Vector3 ways[] = {{1, 0, 0}, {0, -1, 0}, {-1, 0, 0}, {0, 1, 0}};
    for (int i = 0; i < 12; ++i) {
        // Runs from -11 to 9.9. Even citizens use it as y on the street at x = 2, odd ones as x on
        // the street at y = 2.
        const float along = -11 + static_cast<float>(i) * 1.9f;
        PutUnit(citizen, &Display::ChangeCitizenDisplayState, i % 2 ? along : 2.4f, i % 2 ? 2.5f : along, ways[i % 4]);
    }
    PutUnit(caravan, &Display::ChangeCaravanDisplayState, 2.5f, -7, {0, -1, 0});
    PutUnit(deer, &Display::ChangeFaunaDisplayState, 13, 6, {0, -1, 0});
    PutUnit(deer, &Display::ChangeFaunaDisplayState, 13.8f, 5, {-1, 0, 0});
    SavePicture("city.png");
    // The picture itself isn't compared. These bounds on the last frame only notice a city that is
    // mostly absent or one whose sprites are no longer drawn together.
    EXPECT_GT(engine::Renderer::Stats().triangles, 400);
    EXPECT_LT(engine::Renderer::Stats().batches, 200);
}

// The woods around the city are drawn at once, from one texture.
TEST_F(CityPictureTest, AllWildTreesShareATexture) {
    const engine::SpriteCollectionPtr land = Util::FindSprites("land");
    const auto textureOf = [&](std::string_view name) { return land->TextureOf(land->Frame(land->FindFrame(name))); };
    for (const std::string_view tree : Woods::KINDS_OF_TREE) EXPECT_EQ(textureOf(tree), textureOf("forest_01")) << tree;
}

// From left to right: being built, being upgraded, idle, selected, moved to a good and to a bad place, damaged; the
// storages of the lower rows are also full, and the mill works.
TEST_F(CityPictureTest, BuildingsShowTheirStates) {
    using enum TagEnum;
    float row = 6.5f;
    for (const TagEnum kind : {house, food_mine, gold_mine, food_storage}) {
        float column = -7.5f;
        const auto put = [&](const std::string& state) -> Display& {
            // Gives this picture's column and moves on to the next, from -7.5 to 7.5 for the seven
            // states. As x is added to one coordinate and taken from the other, their sum stays
            // the same along a row: the first house stands at (-1, 14), the second at (1.5, 11.5).
            const float x = std::exchange(column, column + 2.5f);
            return *Put(kind, state, row + x, row - x)->display;
        };
        put("level_0").ChangeSecondaryState("construction");
        put("level_6").ChangeSecondaryState("upgrade");
        put("level_6");
        put("level_6").SetSelectMode(true);
        for (const bool isAllowed : {true, false}) {
            Display& moved = put("level_6");
            // Move mode puts up the footprint, so it comes before the colour.
            moved.SetMoveMode(true);
            moved.SetFootprintColor(Util::FootprintColor(isAllowed));
        }
        put("destroyed");
        row -= 4.5f;
    }
    SavePicture("states.png");
}

}  // namespace
}  // namespace game
