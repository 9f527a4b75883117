// The CPU cost of 2,000 sprites and 300 labels until they are handed to the GPU. They are a pixel
// wide, so that a machine without graphics hardware measures the handing over and not the painting.
#include "engine/graphics/Renderer.h"

#include <benchmark/benchmark.h>

#include "engine/text/Font.h"

namespace {

using namespace engine;

void StartRenderer() {
    if (Renderer::Mode() == RenderMode::None) Renderer::Start({.mode = RenderMode::Offscreen});
}

void Sprites(benchmark::State& state) {
    StartRenderer();
    const uint8_t pixel[] = {255, 255, 255, 255};
    TexturePtr atlases[4];
    for (TexturePtr& atlas : atlases) atlas = Texture::FromPixels(1, 1, PixelFormat::RGBA32, pixel);
    for (auto _ : state) {
        for (int i = 0; i < 2000; ++i)
            Renderer::DrawRect(atlases[i / 500], {static_cast<float>(i % 1280), static_cast<float>(i / 4), 1, 1});
        Renderer::Present();
    }
    state.counters["batches"] = Renderer::Stats().batches;
}
BENCHMARK(Sprites)->Unit(benchmark::kMicrosecond);

// The same without the driver's part: one texture, and no Present that would hand the batch over.
void SpritesBatchedOnly(benchmark::State& state) {
    StartRenderer();
    for (auto _ : state) {
        for (int i = 0; i < 2000; ++i)
            Renderer::DrawRect(nullptr, {static_cast<float>(i % 1280), static_cast<float>(i / 4), 1, 1});
        state.PauseTiming();
        Renderer::Present();
        state.ResumeTiming();
    }
}
BENCHMARK(SpritesBatchedOnly)->Unit(benchmark::kMicrosecond);

void Labels(benchmark::State& state) {
    StartRenderer();
    const TextBlock text = LayoutText("Wood 12,500", {});
    for (auto _ : state) {
        for (int i = 0; i < 300; ++i)
            DrawText(text, {static_cast<float>(i), static_cast<float>(i * 2)}, {.outline = 1});
        Renderer::Present();
    }
}
BENCHMARK(Labels)->Unit(benchmark::kMicrosecond);

void Layout(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(LayoutText("A market stall trades goods once an hour.", {.maxWidth = 200}));
}
BENCHMARK(Layout)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
