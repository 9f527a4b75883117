/*
 * Puts the input into a file in memory, because a container is opened by its path, and loads its
 * assets from there with reports and log messages silenced.
 */
#include <sys/mman.h>
#include <unistd.h>

#include <string>

#include "content/container/RVGAssetLoader.h"
#include "core/log/DBG.h"
#include "engine/Report.h"
#include "engine/graphics/SpriteCollection.h"

// Opens any bytes as a container and builds every asset that it claims to have.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    engine::SetReportSink([](engine::Severity, const std::string&) {});
    game::DBG::SetConsole([](game::DBG::LogSeverity, const std::string&) {});
    const int file = ::memfd_create("container", 0);
    const bool written = ::write(file, data, size) == static_cast<ssize_t>(size);
    const std::string path = "/proc/self/fd/" + std::to_string(file);
    if (const auto container = written ? game::RVGBundle::FromFile(path) : std::nullopt) {
        game::RVGAssetLoader loader(*container);
        for (const auto& asset : container->Assets) {
            // Each name is asked for as both types, whatever the asset really is, so the loader
            // also meets requests that don't fit the data.
            loader.Load<engine::Texture>(asset.Name);
            loader.Load<engine::SpriteCollection>(asset.Name);
        }
    }
    ::close(file);
    return 0;
}
