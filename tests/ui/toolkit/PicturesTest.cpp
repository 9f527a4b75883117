/*
 * Tests how an image id leads to an atlas and a sprite, and how pooled scene objects are reused.
 * SetUp fills the global atlases and image settings in which the helpers look things up, and
 * TearDown clears the atlases and resets the context for the next test.
 */
#include "content/gameconfig/GameConfig.h"
#include "engine/graphics/SpriteCollection.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "ui/WindowsFixture.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/GameObjectPool.h"
#include "ui/toolkit/UIImageConfig.h"
#include "ui/toolkit/UtilEntityIcons.h"

namespace game {
namespace {

class PicturesTest : public WindowsTest {
  protected:
    void SetUp() override {
        WindowsTest::SetUp();
        // Both atlases hold a sprite of the same name, so only the atlas found tells whether the
        // lookup was right.
        for (const char* name : {"HUD_Atlas_HD", "buildings"}) {
            auto sprites = std::make_shared<const engine::SpriteCollection>(
                name, std::vector<engine::TexturePtr>(), std::vector<engine::SpriteFrame>{{"house_05"}},
                std::vector<engine::SpriteClip>());
            engine::Atlases::Add(std::make_shared<engine::Atlas>(engine::Atlas{name, sprites}));
        }
        AddImage("house", "buildings");
        AddImage("gold", "");
    }
    void TearDown() override {
        engine::Atlases::Clear();
        WindowsTest::TearDown();
        Main::ResetContext();
    }
    static void AddImage(const char* id, const char* collection) {
        Main::gameConfig().uiImages.Set(
            id, std::make_shared<const UIImageConfig>(UIImageConfig{id, collection, "house_05", ""}));
    }
};

TEST_F(PicturesTest, AnIdFindsItsAtlas) {
    auto* image = Build("image icon")->GetComponent<engine::Image>();
    // With this set, the image counts as a user of its atlas: buildings goes to 1, and back to 0
    // once the image changes to another atlas. The test's own pointer doesn't count.
    image->usesMemoryManagedAtlas = true;
    EXPECT_TRUE(Extensions::SetUISpriteNameUsingXmlId(image, "house"));
    const engine::AtlasPtr buildings = image->GetAtlas();
    EXPECT_EQ(buildings->name, "buildings");
    EXPECT_EQ(buildings->refCount, 1);
    EXPECT_TRUE(Extensions::SetUISpriteNameUsingXmlId(image, "gold"));
    EXPECT_EQ(image->GetAtlas()->name, "HUD_Atlas_HD");
    EXPECT_EQ(buildings->refCount, 0);
    // The last argument keeps a failed lookup quiet; without it the same id reports one error.
    EXPECT_FALSE(Extensions::SetUISpriteNameUsingXmlId(image, "unknown", true));
    EXPECT_TRUE(errors.empty());
    EXPECT_FALSE(Extensions::SetUISpriteNameUsingXmlId(image, "unknown"));
    ASSERT_EQ(errors.size(), 1u);
    errors.clear();
}

TEST_F(PicturesTest, AHouseIsShownAsThePlayersAgeBuildsIt) {
    // Replaces the entry from SetUp. Get puts the player's age in place of {age} with two digits,
    // so 1 becomes 01 and 12 stays.
    Main::gameConfig().uiImages.Set(
        "house", std::make_shared<const UIImageConfig>(UIImageConfig{"house", "buildings_{age}", "house_{age}", ""}));
    Main::Context().pm = std::make_shared<PlayerModel>();
    for (const auto& [age, number] : {std::pair("1", "01"), {"12", "12"}}) {
        Main::pm()->attribs.Set("AGE", age);
        EXPECT_EQ(UIImageConfig::Get("house")->collection, std::string("buildings_") + number);
        EXPECT_EQ(UIImageConfig::Get("house")->spriteName, std::string("house_") + number);
    }
}

TEST_F(PicturesTest, ArtifactsSharePicturesByQuality) {
    // The number in the id isn't the token's: 35 gives token 3 and 52 gives token 2. An artifact
    // without a number gets token 1, and a house keeps its name.
    for (const auto& [key, picture] : {std::pair("artifact_35", "artifact_token_3"),
                                       {"artifact_52", "artifact_token_2"},
                                       {"artifact", "artifact_token_1"},
                                       {"house_2", "house_2"}}) {
        std::string text = key;
        Util::CheckArtifactTokenSpriteName(text);
        EXPECT_EQ(text, picture);
    }
}

TEST_F(PicturesTest, PooledObjectsComeBackOnce) {
    using Category = GameObjectPool::Category;
    engine::SceneObject* parent = engine::SceneObject::Create("parent");
    ScenePool& pool = GameObjectPool::GetPool(Category::UI_FX, ScenePool::CustomTemplate("spark"));
    EXPECT_EQ(&pool, &GameObjectPool::GetPool(Category::UI_FX, ScenePool::CustomTemplate("spark")));
    engine::SceneObject* spark = pool.GetOne(*parent);
    EXPECT_EQ(spark->Parent(), parent);
    EXPECT_FALSE(spark->IsActiveSelf());
    pool.PutOneBack(spark);
    // The second return must be ignored; if spark were pooled twice, both calls below would hand
    // it out.
    pool.PutOneBack(spark);
    EXPECT_EQ(pool.GetOne(), spark);
    EXPECT_NE(pool.GetOne(), spark);  // not handed out twice
    GameObjectPool::ResetPools(Category::UI_FX);
}

}  // namespace
}  // namespace game
