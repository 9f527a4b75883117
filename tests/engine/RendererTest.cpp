/*
 * Draws offscreen and reads the pixels back to check blending, clipping, views, targets,
 * screenshots and the loading and unloading of textures. Two long tests compare pictures that
 * reuse the one before with pictures drawn from nothing, which they force by resizing the renderer
 * to another height and back. The renderer is one static state that the fixture starts and stops
 * around each test. Coordinates grow upwards from the lower left, while a Picture begins with its
 * top row. Random scenes use a fixed seed, so a failing frame comes back in every run.
 */
#include "engine/graphics/Renderer.h"
#include "engine/graphics/TextureLoading.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <fstream>
#include <random>

#include "engine/Camera.h"
#include "engine/Report.h"
#include "engine/SceneObject.h"
#include "engine/graphics/PictureScroll.h"
#include "engine/graphics/SpriteCollection.h"
#include "support/Reports.h"

namespace engine {
namespace {

using Rgba = std::array<int, 4>;

// Turns the height round, because row 0 of a Picture is at the top: in a picture 32 high, 5 from
// below is row 26.
Rgba PixelAt(const Picture& picture, int x, int yFromBelow) {
    const uint8_t* p = picture.At(x, picture.height - 1 - yFromBelow);
    return {p[0], p[1], p[2], p[3]};
}

class RendererTest : public testing::Test {
  protected:
    // The tests' coordinates rely on this size, as one unit is one pixel until a view is set.
    void SetUp() override { ASSERT_TRUE(Renderer::Start({.mode = RenderMode::Offscreen, .width = 64, .height = 32})); }
    void TearDown() override { Renderer::Stop(); }
};

TEST_F(RendererTest, OpensNoWindowThatNobodySees) {
    tests::Reports reports;
    EXPECT_FALSE(Renderer::Start({.mode = RenderMode::Window}));  // the fixture has chosen SDL's driver without windows
    // The failed start has also ended the offscreen renderer of the fixture, so TearDown stops one
    // that no longer runs.
    EXPECT_EQ(Renderer::Mode(), RenderMode::None);
    EXPECT_TRUE(reports.Mention("there is no display"));
}

TEST_F(RendererTest, DrawsTintsAddsAndClips) {
    // Lower row red and green, upper row blue and clear.
    const uint8_t pixels[] = {255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 9, 9, 9, 0};
    // Without smoothing, each of the four pixels becomes a plain field of 10 by 10 when drawn 20
    // wide, so a pixel read from a field's middle has an exact colour.
    const TexturePtr texture = Texture::FromPixels(2, 2, PixelFormat::RGBA32, pixels, {.filter = Filter::Point});
    Renderer::Clear({0.2f, 0.2f, 0.2f, 1});
    Renderer::DrawRect(texture, {0, 0, 20, 20});
    // Half of red 255 over half of the grey 51 gives the 153 expected below.
    Renderer::DrawRect(texture, {20, 0, 20, 20}, {0, 0, 1, 1}, {1, 1, 1, 0.5f});
    // Adding to the grey gives red 255, cut off at the top, and leaves green and blue at 51.
    Renderer::DrawRect(texture, {40, 0, 20, 20}, {0, 0, 1, 1}, {}, Blend::Additive);
    // The last member of a vertex is added to the texture's colour: red with 100 of green becomes
    // 255, 100, 0.
    Vertex glowing[] = {{{0, 20}, {0, 0}, {}, {0, 100, 0}},
                        {{10, 20}, {1, 0}, {}, {0, 100, 0}},
                        {{10, 30}, {1, 1}, {}, {0, 100, 0}},
                        {{0, 30}, {0, 1}, {}, {0, 100, 0}}};
    Renderer::DrawQuads(texture, glowing);
    // Lets through x from 30 to 40 only. The white rectangle begins at 20, so the pixel at 25 must
    // keep the background and the one at 35 turn white.
    Renderer::SetClip({30, 20, 10, 100});
    Renderer::DrawRect(nullptr, {20, 22, 44, 10});
    Renderer::ClearClip();
    const Picture picture = Renderer::ReadPixels();
    ASSERT_EQ(picture.width, 64);
    EXPECT_EQ(PixelAt(picture, 5, 5), (Rgba{255, 0, 0, 255}));
    EXPECT_EQ(PixelAt(picture, 15, 5), (Rgba{0, 255, 0, 255}));
    EXPECT_EQ(PixelAt(picture, 5, 15), (Rgba{0, 0, 255, 255}));
    EXPECT_EQ(PixelAt(picture, 15, 15), (Rgba{51, 51, 51, 255}));
    EXPECT_NEAR(PixelAt(picture, 25, 5)[0], 153, 2);
    EXPECT_EQ(PixelAt(picture, 45, 5), (Rgba{255, 51, 51, 255}));
    EXPECT_EQ(PixelAt(picture, 2, 22), (Rgba{255, 100, 0, 255}));
    EXPECT_EQ(PixelAt(picture, 8, 28), (Rgba{51, 51, 51, 255}));  // no glow where the texture is clear
    EXPECT_EQ(PixelAt(picture, 35, 25), (Rgba{255, 255, 255, 255}));
    EXPECT_EQ(PixelAt(picture, 25, 25), (Rgba{51, 51, 51, 255}));
    Renderer::Present();
    EXPECT_EQ(Renderer::Stats().batches, 2);  // one texture, whatever the blending, and the clipped white
}

// Only what differs from the picture before is drawn. It must look as if all had been.
TEST_F(RendererTest, PicturesDrawnInPartsAreTheWholePicture) {
    constexpr int WIDTH = 300, HEIGHT = 200, THINGS = 60;
    const uint8_t pixels[] = {255, 0, 0, 255, 0, 255, 0, 128, 0, 0, 255, 255, 9, 9, 9, 0};
    const TexturePtr texture = Texture::FromPixels(2, 2, PixelFormat::RGBA32, pixels);
    std::mt19937 random(1);
    std::vector<Rect> things(THINGS);
    const auto number = [&](int end) { return static_cast<float>(random() % static_cast<unsigned>(end)); };
    // Things may hang over the left and lower edge by 20, and over the others by their size, and
    // may have no width or height at all.
    const auto change = [&](Rect& thing) { thing = {number(WIDTH) - 20, number(HEIGHT) - 20, number(50), number(50)}; };
    const auto draw = [&](bool isClipped) {
        Renderer::SetView({0, 0, WIDTH, HEIGHT});
        Renderer::Clear({0.2f, 0.3f, 0.4f, 1});
        if (isClipped) Renderer::SetClip({30, 30, 200, 100});
        // Half transparent, so that a wrong order or a thing drawn twice changes the colour. Wide
        // things take the texture and the others plain white, which mixes the two through the
        // list.
        for (const Rect& thing : things)
            Renderer::DrawRect(thing.width > 25 ? texture : nullptr, thing, {0, 0, 1, 1}, {1, 1, 1, 0.5f});
        Renderer::ClearClip();
        const Picture picture = Renderer::ReadPixels();
        Renderer::Present();
        return picture.pixels;
    };
    Renderer::Resize(WIDTH, HEIGHT);
    for (Rect& thing : things) change(thing);
    for (int frame = 0; frame < 100; ++frame) {
        // Every third frame changes nothing here, which tests a picture that is the same as the
        // one before.
        if (frame % 3) change(things[random() % THINGS]);
        if (frame % 10 == 4) std::swap(things[random() % THINGS], things[random() % THINGS]);  // another is in front
        // The rectangles stay as they are while the texture they show gets new content, so
        // comparing positions alone would keep old pixels.
        if (frame == 50) {
            const uint8_t other[] = {0, 99, 0, 255};
            texture->Update(1, 1, 1, 1, other);
        }
        // Frames 16 to 19 of each 20 are clipped, so turning the clip on and off is also among the
        // changes.
        const auto inParts = draw(frame % 20 > 15);
        Renderer::Resize(WIDTH, HEIGHT + 1);  // forgets the picture
        Renderer::Resize(WIDTH, HEIGHT);
        const auto whole = draw(frame % 20 > 15);
        ASSERT_EQ(inParts, whole) << frame;
        // After an odd frame one more picture is drawn without the clip, so the next one may
        // differ from its forerunner in the clip as well as in a thing.
        if (frame % 2) draw(false);
    }
}

// What stays in view is copied while the world moves. It must look as if all had been drawn; copies may differ from
// that by a shade until the world rests.
TEST_F(RendererTest, ScrolledPicturesAreTheWholePicture) {
    constexpr int WIDTH = 300, HEIGHT = 200;
    // How far each channel may be off, out of 255, while the world moves.
    constexpr uint8_t MOST_BESIDE = 2;
    const uint8_t pixels[] = {255, 0, 0, 255, 0, 255, 0, 128, 0, 0, 255, 255, 9, 9, 9, 0};
    const TexturePtr texture = Texture::FromPixels(2, 2, PixelFormat::RGBA32, pixels);
    std::mt19937 random(1);
    const auto number = [&](int end) { return static_cast<float>(random() % static_cast<unsigned>(end)); };
    // The world is 1200 by 800, much larger than the view, so things come in at the edges as it
    // scrolls.
    std::vector<Rect> things(400);
    for (Rect& thing : things) thing = {number(1200) - 600, number(800) - 400, number(50), number(50)};

    struct Frame {
        Rect view;
        float bird;  // something in the world that moves
    };
    std::vector<Frame> frames;
    Vector2 place{0.25f, 0.25f};
    float zoom = 1;
    const auto add = [&] {
        frames.push_back({{place.x, place.y, WIDTH / zoom, HEIGHT / zoom}, static_cast<float>(frames.size())});
    };
    // Mixes the cases: the zoom changes at 49, 99 and 149, most steps go up to 20 each way, and
    // every thirtieth goes up to 200, which can leave hardly anything to copy. Steps divisible by
    // 7 are not shown, so the next frame makes up for two moves.
    for (int i = 0; i < 150; ++i) {
        if (i % 50 == 49) zoom = zoom == 1 ? 2 : 1;
        if (i % 20 == 19) place.x += 0.125f;  // less than a pixel
        const int reach = i % 30 == 29 ? 400 : 40;
        place += Vector2{number(reach) - static_cast<float>(reach / 2), number(reach) - static_cast<float>(reach / 2)};
        if (i % 7) add();
    }
    // The view stands still for one frame more than the scroll needs to rest, so the last frame
    // has to be exact. Only the bird still moves, one unit a frame.
    for (int i = 0; i <= PictureScroll::FRAMES_TO_REST; ++i) add();

    const auto draw = [&](const Frame& frame) {
        Renderer::SetView(frame.view);
        Renderer::Clear({0.2f, 0.3f, 0.4f, 1});
        for (const Rect& thing : things)
            Renderer::DrawRect(thing.width > 25 ? texture : nullptr, thing, {0, 0, 1, 1}, {1, 1, 1, 0.5f});
        Renderer::DrawRect(nullptr, {frame.bird, 20, 10, 10});
        // Drawn after the world and in a view of its own. Were it copied along with the scrolled
        // world, it would leave traces beside its place.
        Renderer::SetView({0, 0, WIDTH, HEIGHT});  // the interface stays where it is
        Renderer::DrawRect(texture, {10, 150, 90, 40});
        Renderer::SetClip({200, 10, 60, 30});
        Renderer::DrawRect(nullptr, {190, 0, 50, 50}, {0, 0, 1, 1}, {1, 0, 0, 0.5f});
        Renderer::ClearClip();
        const Picture picture = Renderer::ReadPixels();
        Renderer::Present();
        return picture.pixels;
    };
    Renderer::Resize(WIDTH, HEIGHT);
    std::vector<std::vector<uint8_t>> scrolled;
    // All frames are drawn in one go before any is compared, because drawing one from nothing in
    // between would take away the picture that the next is scrolled from.
    for (const Frame& frame : frames) scrolled.push_back(draw(frame));
    for (size_t i = 0; i < frames.size(); ++i) {
        Renderer::Resize(WIDTH, HEIGHT + 1);  // forgets the picture
        Renderer::Resize(WIDTH, HEIGHT);
        const auto whole = draw(frames[i]);
        const bool isAlike = std::ranges::equal(
            scrolled[i], whole, [](uint8_t a, uint8_t b) { return std::max(a, b) - std::min(a, b) <= MOST_BESIDE; });
        ASSERT_TRUE(isAlike) << i;
        if (i + 1 == frames.size()) ASSERT_EQ(scrolled[i], whole);
    }
}

TEST_F(RendererTest, ViewMapsItsUnitsAndTexturesCanBeDrawnInto) {
    const TexturePtr canvas = Texture::ForDrawing(16, 16, {.filter = Filter::Point});
    Renderer::SetTarget(canvas);
    // The view is 2 by 2 units over 16 by 16 pixels, so the rectangle from -1 to 0 fills the left
    // 8 columns. The pixel at column 12 stays clear, as a new canvas is.
    Renderer::SetView({-1, -1, 2, 2});
    Renderer::DrawRect(nullptr, {-1, -1, 1, 2}, {}, {1, 0, 0, 1});
    EXPECT_EQ(PixelAt(Renderer::ReadPixels(), 12, 2)[3], 0);
    Renderer::SetTarget(nullptr);
    Renderer::Clear({0, 0, 0, 1});
    // The canvas is drawn at twice its size: x 8 shows column 4, which is red, and x 24 shows
    // column 12, where the black behind it remains.
    Renderer::DrawRect(canvas, {0, 0, 32, 32});
    Picture picture = Renderer::ReadPixels();
    EXPECT_EQ(PixelAt(picture, 8, 16), (Rgba{255, 0, 0, 255}));
    EXPECT_EQ(PixelAt(picture, 24, 16), (Rgba{0, 0, 0, 255}));

    Renderer::Resize(40, 50);
    EXPECT_EQ(Renderer::DrawableSize(), (Vector2{40, 50}));
    // The view follows the new size, so this rectangle reaches exactly into the upper right
    // corner, which the old 64 by 32 would have cut off.
    Renderer::DrawRect(nullptr, {30, 40, 10, 10});
    picture = Renderer::ReadPixels();
    EXPECT_EQ(picture.height, 50);
    EXPECT_EQ(PixelAt(picture, 39, 49), (Rgba{255, 255, 255, 255}));
}

TEST_F(RendererTest, ScreenshotReadsBackAsItWas) {
    const std::string path = testing::TempDir() + "screenshot.png";
    Renderer::Clear({1, 0.5f, 0, 1});
    ASSERT_TRUE(Renderer::SaveScreenshot(path));
    const TexturePtr texture = Texture::Load(path);
    EXPECT_FALSE(texture->IsBroken());
    EXPECT_EQ(texture->Width(), 64);
    EXPECT_EQ(Picture::Load(path).pixels, Renderer::ReadPixels().pixels);
    // Without a renderer the size is still known, and old handles do no harm.
    Renderer::Stop();
    EXPECT_EQ(Texture::Load(path)->Height(), 32);
    Renderer::DrawRect(texture, {0, 0, 1, 1});
    EXPECT_TRUE(Renderer::ReadPixels().IsEmpty());
    std::filesystem::remove(path);
}

TEST_F(RendererTest, PicturesTakeRoomOnlyWhileTheyAreWanted) {
    // The process number keeps test runs that go on at the same time from using each other's file.
    const std::string path = std::filesystem::temp_directory_path() / ("later-" + std::to_string(::getpid()) + ".png");
    constexpr int SIDE = 1000;
    Picture picture{SIDE, SIDE, std::vector<uint8_t>(SIDE * SIDE * 4, 255)};
    for (size_t i = 0; i < picture.pixels.size(); i += 4) picture.pixels[i + 1] = picture.pixels[i + 2] = 0;
    ASSERT_TRUE(picture.SavePng(path));
    // Asks for the texture, finishes its loading, and returns the lower left pixel, which is red
    // only if the pixels have really arrived.
    const auto draw = [](const TexturePtr& texture, float size) {
        WantTexture(*texture);
        Texture::FinishLoading(true);
        Renderer::Clear({0, 0, 0, 1});
        Renderer::DrawRect(texture, {0, 0, size, size});
        return PixelAt(Renderer::ReadPixels(), 0, 0);
    };
    // A texture with its smaller copies takes four thirds of the picture: 4,000,000 bytes become
    // about 5.3 million. Two more are made than fit into the room.
    const size_t fitting = ROOM_FOR_TEXTURES / (picture.pixels.size() / 3 * 4);
    std::vector<TexturePtr> textures(fitting + 2);
    for (TexturePtr& texture : textures) {
        texture = LoadTextureWhenWanted(path, {.filter = Filter::Trilinear});
        Texture::FinishLoading(true);
        EXPECT_EQ(texture->Width(), SIDE);
        // The size is known from the file before anybody wants the texture, but nothing has been
        // given to the graphics card yet.
        EXPECT_EQ(texture->Handle(), 0u);
        EXPECT_EQ(draw(texture, 20), (Rgba{255, 0, 0, 255}));
    }
    const auto drawForLong = [&] {
        for (uint32_t frame = 0; frame < 2 * FRAMES_TO_KEEP_TEXTURES; ++frame) draw(textures[0], 20);
    };
    SceneObject* world = SceneObject::Create("MainCamera");
    // An active camera that shows no layer stands for a world that is hidden for a while. As long
    // as it is there, textures are kept although they exceed the room.
    world->AddComponent<Camera>()->SetCullingMask(0);
    drawForLong();
    EXPECT_TRUE(std::ranges::all_of(textures, &Texture::Handle)) << "the world would come back with gaps";
    // Without an active camera the textures that are not drawn may go. The first one is drawn all
    // the time and stays, though it is the oldest.
    world->SetActive(false);
    drawForLong();
    // Two too many: the oldest that nobody draws have gone.
    for (size_t i = 0; i < textures.size(); ++i) EXPECT_EQ(textures[i]->Handle() == 0, i == 1 || i == 2) << i;
    EXPECT_EQ(draw(textures[1], 1), (Rgba{255, 0, 0, 255}));  // back again, with its smaller copies
    std::filesystem::remove(path);
}

TEST_F(RendererTest, ALargePagesTexturesComeTogether) {
    const auto folder = std::filesystem::temp_directory_path() / ("page-" + std::to_string(::getpid()));
    std::filesystem::create_directory(folder);
    // Red and blue are 255 in both pictures, so the first is magenta and the second white. The
    // white pixel read later proves that the second was drawn.
    for (const auto& [name, green] : {std::pair("page.png", 0), std::pair("page-2.png", 255)}) {
        Picture picture{8, 8, std::vector<uint8_t>(8 * 8 * 4, 255)};
        for (size_t i = 0; i < picture.pixels.size(); i += 4) picture.pixels[i + 1] = static_cast<uint8_t>(green);
        ASSERT_TRUE(picture.SavePng(folder / name));
    }
    // Writes the page's description anew and loads it. The number says which texture frame "b"
    // lies on: 0 is the page's own, 1 the first of moreTextures. The stream is a temporary, so the
    // file is closed and complete before Load reads it.
    const auto load = [&](int textureOfSecond) {
        std::ofstream(folder / "page.json") << fmt::format(
            R"({{"texture":"page.png","width":8,"height":8,"moreTextures":[{{"texture":"page-2.png","width":8,"height":8}}],
                "frames":[{{"name":"a","w":8,"h":8}},{{"name":"b","w":4,"h":8,"texture":{}}}],
                "clips":[{{"name":"both","frames":["a","b"]}}]}})",
            textureOfSecond);
        return SpriteCollection::Load(folder, "page");
    };
    const SpriteCollectionPtr page = load(1);
    ASSERT_EQ(page->FrameCount(), 2);
    const TexturePtr &first = page->TextureOf(page->Frame(0)), &second = page->TextureOf(page->Frame(1));
    ASSERT_NE(first, second);
    // Only the first texture is wanted, yet both must have a handle afterwards, or a clip that
    // runs over both would show gaps.
    WantTexture(*first);
    Texture::FinishLoading(true);
    EXPECT_NE(first->Handle(), 0u);
    EXPECT_NE(second->Handle(), 0u);
    Renderer::DrawRect(second, {0, 0, 8, 8});
    EXPECT_EQ(PixelAt(Renderer::ReadPixels(), 2, 2), (Rgba{255, 255, 255, 255}));

    tests::Reports reports;
    // With two textures only 0 and 1 are valid. One wrong number empties the whole collection, and
    // each load reports one error.
    EXPECT_EQ(load(2)->FrameCount(), 0);
    EXPECT_EQ(load(-1)->FrameCount(), 0);
    EXPECT_EQ(reports.Count(Severity::Error), 2);
    std::filesystem::remove_all(folder);
}

TEST(Texture, BrokenPicturesAreReportedAndHarmless) {
    tests::Reports reports;
    // A PNG signature and the start of a header whose width is above two thousand million, with
    // nothing but zeros after it.
    const uint8_t huge[40] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1a, '\n', 0, 0, 0, 13, 'I', 'H', 'D', 'R', 0x7f, 0xff};
    EXPECT_TRUE(Texture::Load("/no/such.png")->IsBroken());
    EXPECT_TRUE(Texture::Decode(huge, "huge")->IsBroken());
    EXPECT_TRUE(Texture::Decode({}, "empty")->IsBroken());
    // A 4 by 4 block of DXT5 takes 16 bytes, and only 8 are given.
    EXPECT_TRUE(Texture::FromPixels(4, 4, PixelFormat::DXT5, std::span(huge).first(8))->IsBroken());
    // At one byte per pixel this needs 2 to the power of 40 bytes, a product that would wrap to 0
    // in 32 bits and then seem to fit.
    EXPECT_TRUE(Texture::FromPixels(1 << 20, 1 << 20, PixelFormat::A8, huge)->IsBroken());
    // Each of the five gives a broken texture instead of null and exactly one error. No renderer
    // runs here, so the checks do not depend on one.
    EXPECT_EQ(reports.Count(Severity::Error), 5);
    EXPECT_TRUE(reports.Mention("/no/such.png"));
}

}  // namespace
}  // namespace engine
