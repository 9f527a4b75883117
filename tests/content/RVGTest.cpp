/*
 * Packs textures, atlases and clips into one container file and reads them back, checking that
 * they survive the trip and that incomplete or damaged content is dealt with. MakeRecords supplies
 * the records, tests alter them, BuildBundle writes them to path and RVGAssetLoader opens the
 * result. Records refer to each other by name: the clips to the atlas "world", and that atlas to
 * its texture. A test that renames or removes a record therefore affects those that point to it.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <limits>

#include "content/bundles/UtilShaders.h"
#include "content/container/RVGAssetBuilder.h"
#include "content/container/RVGAssetLoader.h"
#include "core/DataFolder.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/SpriteCollection.h"

namespace game {
namespace {

using testing::ElementsAre;
using Format = RVGTextureAsset::TextureFormat;

TEST(RVGTexture, SizeOfItsLevels) {
    const auto size = [](int width, int levels, Format format) {
        RVGTextureAsset texture;
        texture.Width = texture.Height = static_cast<uint16_t>(width);
        texture.MipLevels = static_cast<uint8_t>(levels);
        texture.Format = format;
        return texture.CalculateSize();
    };
    EXPECT_EQ(size(2048, 1, Format::RGBA32), 16777216u);
    // Eleven levels go from 1024 down to 1 pixel, each a quarter of the one before: 4 bytes times
    // 1398101 pixels.
    EXPECT_EQ(size(1024, 11, Format::RGBA32), 5592404u);
    // Half a byte per pixel gives 32768 bytes for the first level. From 8 x 8 pixels down each
    // level takes 32 bytes, so the last four add 128 rather than shrinking further.
    EXPECT_EQ(size(256, 9, Format::PVRTC_RGBA4), 43776u);
    // A format whose size isn't computed gives 0, and so does a number that is no format at all.
    EXPECT_EQ(size(256, 1, Format::ATC_RGB4), 0u);
    EXPECT_EQ(size(256, 1, static_cast<Format>(200)), 0u);
}

class RVGTest : public DataFolder {
  protected:
    using Records = std::vector<std::unique_ptr<RVGAsset>>;

    // A texture of 7 x 4 pixels, two sprites on it, and a clip.
    static Records MakeRecords() {
        const engine::Picture picture{7, 4, std::vector<uint8_t>(7 * 4 * 4, 200)};
        // The first sprite covers the left three of seven columns over the full height; the other
        // one below takes the remaining four columns at half the height.
        engine::SpriteFrame frame{.name = "first", .uv = {0, 0, 3 / 7.0f, 1}, .area = {-2, -1, 3, 4}, .size = {3, 4}};
        engine::SpriteFrame other = frame;
        // The accented letter takes two bytes in UTF-8, so a name whose length in bytes differs
        // from its length in letters is covered too.
        other.name = "sécond";
        other.uv = {3 / 7.0f, 0, 4 / 7.0f, 0.5f};
        other.border[1] = 0.5f;
        const engine::SpriteCollection collection("ui", {engine::Texture::FromPicture(picture)}, {frame, other},
                                                  {{"blink", {1, 0, 1}, 12, 0, engine::WrapMode::PingPong}});
        // The order is fixed, because tests reach records by index and cast them: 0 is the
        // texture, 1 the simple atlas, 2 the complex atlas and 3 the animation.
        Records records;
        records.push_back(RVGAssetBuilder::CreateTextureAsset("ui", picture, {engine::Filter::Point}));
        records.push_back(RVGAssetBuilder::CreateSimpleAtlasAsset(collection, 0, "ui"));
        records.push_back(RVGAssetBuilder::CreateComplexAtlasAsset(collection, 0, "world", "ui"));
        records.push_back(RVGAssetBuilder::CreateAnimationAsset(collection, {"world"}));
        // The animation asset is created without a name of its own, and it can be loaded only by
        // name.
        records.back()->Name = "clips";
        return records;
    }
    std::string path = m_folder + "/container";
};

TEST_F(RVGTest, WhatIsPackedComesOutAgain) {
    ASSERT_TRUE(RVGBundle::BuildBundle(path, MakeRecords()));
    const auto container = RVGAssetLoader::Open(path);
    ASSERT_TRUE(container);
    const auto texture = container->Load<engine::Texture>("ui");
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->Width(), 7);
    EXPECT_EQ(texture->Options().filter, engine::Filter::Point);

    const auto ui = container->Load<engine::SpriteCollection>("ui");
    ASSERT_TRUE(ui);
    // Asking twice gives the same object, not a second copy.
    EXPECT_EQ(ui, container->Load<engine::SpriteCollection>("ui"));
    const engine::SpriteFrame& second = ui->Frame(ui->FindFrame("sécond"));
    EXPECT_EQ(ui->TextureOf(second), texture);
    // The sprite starts at 0 in uv and is half of 4 rows high, yet its pixels start at row 2: uv
    // and pixels count rows from opposite edges.
    EXPECT_FLOAT_EQ(second.pixels.y, 2);
    EXPECT_FLOAT_EQ(second.border[1], 0.5f);

    const auto clips = container->Load<engine::SpriteCollection>("clips");
    ASSERT_TRUE(clips);
    EXPECT_EQ(clips->Frame(0).name, "sécond") << "frames stand in the order in which clips show them";
    // The clip was 1, 0, 1 in the original collection. Its first frame shown, "sécond", becomes
    // number 0 here, so the same sequence reads 0, 1, 0.
    EXPECT_THAT(clips->Clip(0).frames, ElementsAre(0, 1, 0));
    EXPECT_EQ(clips->Clip(0).wrap, engine::WrapMode::PingPong);
    EXPECT_FLOAT_EQ(clips->Frame(1).area.x, -2);
    EXPECT_EQ(clips->TextureOf(clips->Frame(1)), texture);

    EXPECT_FALSE(container->Load<engine::Texture>("world")) << "of another kind";
    container->Unload("ui", RVGAsset::AssetType::SimpleAtlas);
    // The variable ui still holds the old object, so a newly loaded one can't have the same
    // address by chance.
    EXPECT_NE(ui, container->Load<engine::SpriteCollection>("ui"));
}

TEST_F(RVGTest, ShadersAreReplacedByTheGamesOwn) {
    const std::pair<const char*, bool> shaders[] = {
        {"", false},
        {"kit2d/BlendVertexColor", false},
        {"kit2d/Additive_ZDepth2", true},
        {"Mobile/Particles/Additive 3 (needs RenderQueueM component)", true},
        {"Unlit/Blend", false}};
    for (const auto& [shader, isAdditive] : shaders) {
        Records records = MakeRecords();
        // The shader is set on the atlas "world", from which the clips take their frames, so its
        // effect shows in the loaded clips.
        static_cast<RVGComplexAtlasAsset&>(*records[2]).ShaderName = shader;
        ASSERT_TRUE(RVGBundle::BuildBundle(path, records));
        const auto clips = RVGAssetLoader::Open(path)->Load<engine::SpriteCollection>("clips");
        ASSERT_TRUE(clips);
        EXPECT_EQ(clips->Frame(0).isAdditive, isAdditive) << shader;
    }
    EXPECT_EQ(Util::GetShaderAssetName("Legacy Shaders/Diffuse"), "Shaders/Normal-Diffuse");
    // The name has to match in upper and lower case too.
    EXPECT_EQ(Util::GetShaderAssetName("legacy shaders/diffuse"), "");
}

TEST_F(RVGTest, AlphaMayComeAsATextureOfItsOwn) {
    // The target has the size of the texture, so one texel falls on one pixel when it is drawn
    // over the whole area.
    ASSERT_TRUE(engine::Renderer::Start({.mode = engine::RenderMode::Offscreen, .width = 7, .height = 4}));
    Records records = MakeRecords();
    records[0] = RVGAssetBuilder::CreateTextureAsset("ui_SD", {7, 4, std::vector<uint8_t>(7 * 4 * 4, 255)}, {});
    auto& atlas = static_cast<RVGComplexAtlasAsset&>(*records[2]);
    // The alpha texture is found by name: "ui_SD" leads to "ui_SeparateAlpha", with the last part
    // exchanged.
    atlas.TextureName = "ui_SD";
    atlas.ShaderName = "kit2d/BlendVertexColor_SeparateAlpha";
    // Both pixels have full alpha and differ only in colour, so the result shows that the colour
    // of this picture is used as alpha.
    const engine::Picture leftHalf{2, 1, {255, 255, 255, 255, 0, 0, 0, 255}};
    records.push_back(RVGAssetBuilder::CreateTextureAsset("ui_SeparateAlpha", leftHalf, {}));
    ASSERT_TRUE(RVGBundle::BuildBundle(path, records));
    const auto world = RVGAssetLoader::Open(path)->Load<engine::SpriteCollection>("world");
    ASSERT_TRUE(world);
    // On an opaque black ground a fully transparent pixel reads 0, while the white texture reads
    // 255.
    engine::Renderer::Clear({0, 0, 0, 1});
    engine::Renderer::DrawRect(world->TextureOf(world->Frame(0)), {0, 0, 7, 4});
    const engine::Picture seen = engine::Renderer::ReadPixels();
    engine::Renderer::Stop();
    // The two halves meet at x = 3.5. Columns 1 and 5 lie well away from there, where filtering
    // could mix them.
    EXPECT_EQ(*seen.At(1, 2), 255);
    EXPECT_EQ(*seen.At(5, 2), 0);
}

TEST_F(RVGTest, AnEmptyOne) {
    ASSERT_TRUE(RVGBundle::BuildBundle(path, {}));
    // With no records just 8 bytes remain, and they must still be readable as a container.
    EXPECT_EQ(std::filesystem::file_size(path), 8u);
    EXPECT_TRUE(RVGBundle::FromFile(path)->Assets.empty());
    EXPECT_FALSE(RVGBundle::FromFile(m_folder + "/missing"));
}

TEST_F(RVGTest, WhatIsIncompleteIsRefused) {
    std::vector<std::string> errors;
    // The logger is shared by all and refers to a local list, so it has to be taken away again
    // before this test ends.
    RVGAssetBuilder::ErrorLogger = [&](const std::string& text) { errors.push_back(text); };
    Records records = MakeRecords();
    // One byte less than the 112 that 7 x 4 pixels of 4 bytes need.
    static_cast<RVGTextureAsset&>(*records[0]).Data.pop_back();
    EXPECT_FALSE(RVGBundle::BuildBundle(path, records));
    RVGAssetBuilder::ErrorLogger = nullptr;
    EXPECT_THAT(errors, ElementsAre("Unable to save RVGTextureAsset due to invalid data size"));

    records = MakeRecords();
    // Without the texture record the file can still be built, since a missing reference is noticed
    // only on loading.
    records.erase(records.begin());
    ASSERT_TRUE(RVGBundle::BuildBundle(path, records));
    EXPECT_FALSE(RVGAssetLoader::Open(path)->Load<engine::SpriteCollection>("clips")) << "its texture is missing";
}

TEST_F(RVGTest, AClipThatCannotPlayIsLeftOut) {
    for (const float rate : {-1.0f, std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity()}) {
        Records records = MakeRecords();
        // A clip needs a finite rate that isn't negative. Only the clip is dropped; the collection
        // still loads.
        static_cast<RVGAnimationAsset&>(*records[3]).Clips[0].Framerate = rate;
        ASSERT_TRUE(RVGBundle::BuildBundle(path, records));
        const auto clips = RVGAssetLoader::Open(path)->Load<engine::SpriteCollection>("clips");
        ASSERT_TRUE(clips);
        EXPECT_EQ(clips->FindClip("blink"), -1) << rate;
    }
}

// Reading ends for any content: with an asset, or with none.
TEST_F(RVGTest, DamagedFiles) {
    // There are no expectations about the results: the test passes if each damaged file is read
    // without a crash or an endless loop.
    ASSERT_TRUE(RVGBundle::BuildBundle(path, MakeRecords()));
    std::ifstream file(path, std::ios::binary);
    const std::string good{std::istreambuf_iterator<char>(file), {}};
    const auto readAll = [&](const std::string& bytes) {
        // The stream is a temporary, so the file is written out and closed before it is opened for
        // reading.
        std::ofstream(path, std::ios::binary) << bytes;
        if (const auto container = RVGAssetLoader::Open(path))
            for (const char* name : {"ui", "world", "clips"}) container->Load<engine::SpriteCollection>(name);
    };
    // Each of the first 200 bytes is tried and after that every ninth, which limits the number of
    // files to read. At 0 the shortened file is empty.
    for (size_t i = 0; i < good.size(); i += i < 200 ? 1 : 9) {
        readAll(good.substr(0, i));
        std::string changed = good;
        // Flipping all bits guarantees that the byte really changes, whatever it was.
        changed[i] = static_cast<char>(changed[i] ^ 0xff);
        readAll(changed);
    }
}

}  // namespace
}  // namespace game
