/*
 * Packs picture atlases and event pictures into compressed archives for the game to download. The
 * bundle step packs the atlases in parallel, each job filling in its bundle's version, size and
 * local name; then it writes these to the versions file and the lists of packaged bundles. Once
 * that step has been published, AddBundleVersions copies versions and sizes into the
 * configuration.
 */
#include "bundles/BundleSteps.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <sstream>
#include <string>
#include <string_view>

#include "art/Splashes.h"
#include "build/Parallel.h"
#include "content/bundles/AtlasIndex.h"
#include "content/bundles/BundleDownloader.h"
#include "core/io/UtilCompression.h"
#include "engine/Archive.h"
#include "engine/Files.h"

namespace databuilder {
namespace {

namespace fs = std::filesystem;

constexpr const char* BUNDLE_VERSIONS = "Bundles/versions.xml";

// The list gives `name` and `isPackaged`; Pack fills in the rest and leaves it empty if it fails.
struct PackedBundle {
    std::string name, version;
    size_t size = 0;
    bool isPackaged = false;  // comes with the game, for the tutorial
    std::string localName{};  // the name under which a client stores it
};

// This is 32-bit FNV-1a: equal bytes always give the same version. The cast matters where char is
// signed, as bytes from 0x80 would otherwise extend into the upper bits.
uint32_t VersionOf(std::string_view bytes) {
    uint32_t hash = 2166136261;
    for (const char c : bytes) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619;
    return hash;
}

// An atlas may have several pages: NAME, NAME_2 and so on. Each has an index and a texture, a large one also NAME-2 …
std::vector<fs::path> FilesOfAtlas(const fs::path& atlas) {
    std::vector<fs::path> files;
    // The first page without an index ends the search, so pages must be numbered without gaps; the
    // same holds for extra textures. No first page gives an empty list, which Pack reports.
    for (int page = 1;; ++page) {
        const std::string base = page == 1 ? atlas.string() : fmt::format("{}_{}", atlas.string(), page);
        if (!fs::exists(base + ".json")) return files;
        files.insert(files.end(), {base + ".json", base + ".png"});
        for (int texture = 2; fs::exists(fmt::format("{}-{}.png", base, texture)); ++texture)
            files.push_back(fmt::format("{}-{}.png", base, texture));
    }
}

// Runs on several threads at once, so it changes only its own bundle; Output and Problems do their
// own locking.
void Pack(PackedBundle& bundle, const fs::path& built, Output& output, Problems& problems) {
    const std::vector<fs::path> files = FilesOfAtlas(built / bundle.name);
    if (files.empty()) return problems.Add("config/bundles.xml", bundle.name, "there is no such atlas");
    engine::ArchiveWriter archive;
    for (const fs::path& file : files) {
        std::string bytes;
        if (!engine::ReadFile(file, bytes)) return problems.Add(file, "", "can't be read");
        std::string name = file.filename();
        // In an index's name, ATLAS_INDEX goes right after the atlas's name and before any page
        // number: in "icons_2.json" it is inserted between "icons" and "_2.json". Textures keep
        // their names.
        if (file.extension() == ".json")
            name.insert(fs::path(bundle.name).filename().string().size(), game::ATLAS_INDEX);
        archive.Add(name, bytes);
    }
    std::string address = bundle.name;
    // A name such as "pictures/icons" becomes "pictures-icons", so that all bundles lie in one
    // folder.
    std::ranges::replace(address, '/', '-');
    std::istringstream plain(archive.Bytes());
    std::ostringstream packed;
    if (!game::Util::CompressLZMA(plain, packed)) return problems.Add("pictures", bundle.name, "can't be packed");
    // The version comes from the compressed bytes and is part of the address, so changed content
    // normally gets a new address.
    bundle.version = std::to_string(VersionOf(packed.view()));
    bundle.size = packed.view().size();
    const std::string url = fmt::format("Bundles/Game/{}_{}.vexa3d", address, bundle.version);
    std::ofstream(output.New(url), std::ios::binary) << packed.view();
    bundle.localName = game::BundleDownloader::BundleNameFromUrl(url);
    // A packaged bundle is also stored uncompressed: view() returns the stream's whole text, even
    // after the compressor has read it.
    if (bundle.isPackaged) std::ofstream(output.New(bundle.localName + ".bytes"), std::ios::binary) << plain.view();
}

// Cairo hands over the PNG in pieces. Its callback is a plain function pointer that can't capture,
// so the string travels through the closure argument.
std::string PngOf(const Drawing& drawing) {
    std::string bytes;
    cairo_surface_write_to_png_stream(
        drawing.Surface(),
        [](void* target, const unsigned char* data, unsigned int size) {
            static_cast<std::string*>(target)->append(reinterpret_cast<const char*>(data), size);
            return CAIRO_STATUS_SUCCESS;
        },
        &bytes);
    return bytes;
}

// The same for devices of both qualities.
void PackSplash(const Splash& splash, Output& output, Problems& problems) {
    engine::ArchiveWriter archive;
    for (const Drawing* picture : {&splash.image, &splash.icon}) archive.Add(picture->name + ".png", PngOf(*picture));
    std::istringstream plain(archive.Bytes());
    std::ostringstream packed;
    if (!game::Util::CompressLZMA(plain, packed)) return problems.Add("pictures", splash.name, "can't be packed");
    for (const char* quality : {"HD", "SD"})
        std::ofstream(output.New(fmt::format("EventSystem/{}_DXT_{}.vexa3d", splash.name, quality)), std::ios::binary)
            << packed.view();
}

// Needs the local names, so it runs after all the packing. It follows the order of the list, which
// keeps the text and its version independent of the threads.
void ListPackagedBundles(const std::vector<PackedBundle>& bundles, Output& output) {
    std::string names;
    for (const PackedBundle& bundle : bundles)
        if (bundle.isPackaged) names += bundle.localName + '\n';
    for (const char* list : {"ftue_bundles_hd.txt", "ftue_bundles_sd.txt"}) std::ofstream(output.New(list)) << names;
    std::ofstream(output.New("ftue_bundles_version.txt")) << VersionOf(names);
}

void BuildBundles(const fs::path& list, const fs::path& built, Output& output, Problems& problems) {
    pugi::xml_document document;
    if (const auto result = document.load_file(list.c_str()); !result)
        return problems.Add(list, "", result.description());
    // The vector is complete before the jobs start, as they hold references into it that growing
    // would break.
    std::vector<PackedBundle> bundles;
    for (const auto& found : document.select_nodes("bundles/group/bundle"))
        bundles.push_back({.name = found.node().attribute("name").value(),
                           .version = {},
                           .isPackaged = found.node().attribute("packaged").as_bool()});
    InParallel(bundles.size(), [&](size_t i) { Pack(bundles[i], built, output, problems); });
    // InParallel has returned, so versions and sizes are final. If a bundle failed, its row lacks
    // them, but then the step has a problem and the file isn't published.
    std::ofstream versions(output.New(BUNDLE_VERSIONS));
    versions << "<versions>\n";
    for (const PackedBundle& bundle : bundles)
        versions << fmt::format("<bundle name=\"{}\" version=\"{}\" size=\"{}\"/>\n", bundle.name, bundle.version,
                                bundle.size);
    versions << "</versions>\n";
    ListPackagedBundles(bundles, output);
}

}  // namespace

Step SplashStep(const fs::path& data, const fs::path& emblems) {
    const fs::path list = data / "art/splashes.xml";
    // The drawing code in "art" counts as a source here because the pictures are drawn within the
    // step; the bundles take finished ones as input. Paths are captured by value, since the step
    // runs after this function has returned.
    return {"event pictures", {list, emblems}, {"art", "bundles"}, [=](Output& output, Problems& problems) {
                for (const Splash& splash : DrawSplashes(list, Emblems(emblems, problems), problems))
                    PackSplash(splash, output, problems);
            }};
}

fs::path BundleVersions(const fs::path& output) {
    return output / BUNDLE_VERSIONS;
}

// Reads pictures from the output folder itself, so it has to come after whatever fills that
// folder. Atlases are looked up as output / name, but only those below "pictures" are watched for
// changes.
std::vector<Step> BundleSteps(const fs::path& data, const fs::path& output) {
    const fs::path list = data / "config/bundles.xml";
    return {{"graphics bundles", {list, output / "pictures"}, {"bundles"}, [=](Output& files, Problems& problems) {
                 BuildBundles(list, output, files, problems);
             }}};
}

// Changes the caller's document, since a pugixml node is a handle. Call it once for each
// configuration: append_attribute adds a further attribute even if one of that name exists.
void AddBundleVersions(pugi::xml_node config, const fs::path& output, Problems& problems) {
    pugi::xml_document versions;
    // A failed load isn't reported here; it leaves the document empty, so each bundle is then
    // reported as not packed.
    versions.load_file(BundleVersions(output).c_str());
    for (const auto& found : config.select_nodes("bundles/group/bundle")) {
        pugi::xml_node bundle = found.node();
        const std::string name = bundle.attribute("name").value();
        const auto known = versions.document_element().find_child_by_attribute("name", name.c_str());
        if (!known) problems.Add("config/bundles.xml", name, "hasn't been packed");
        // For an unknown bundle pugixml's null node yields empty texts, so both attributes are
        // added with no value.
        for (const char* attribute : {"version", "size"})
            bundle.append_attribute(attribute).set_value(known.attribute(attribute).value());
    }
}

}  // namespace databuilder
