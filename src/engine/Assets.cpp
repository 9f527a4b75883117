/*
 * Finds assets by name, in folders or in an archive, and keeps the loaded ones for sharing. The
 * Load template asks Find first, which gives either a cached asset or the file to read; the bytes
 * then go through the AssetType of the wanted kind, and Keep stores the result. Folder lookups
 * depend on the list of roots, while a bundle depends on its open archive.
 */
#include "engine/Assets.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "engine/Archive.h"
#include "engine/Files.h"
#include "engine/graphics/TextureLoading.h"

namespace engine {

// The key joins the kind's address with the file name, so one .png can be cached as a Texture and
// as a Picture at the same time.
class AssetCache {
  public:
    std::map<std::pair<const void*, std::string>, std::shared_ptr<void>> assets;
};

namespace {

std::vector<std::string> s_assetRoots;

class FolderSource final : public AssetSource {
    bool Has(const std::string& file) const override { return !Assets::Resolve(file).empty(); }
    bool Read(const std::string& file, std::vector<uint8_t>& bytes) const override {
        return ReadFile(Assets::Resolve(file), bytes);
    }
};

bool EndsWithOneOf(std::string_view name, std::span<const std::string_view> extensions) {
    return std::any_of(extensions.begin(), extensions.end(), [name](std::string_view e) { return name.ends_with(e); });
}

}  // namespace

std::shared_ptr<std::string> AssetType<std::string>::Read(std::vector<uint8_t> bytes, const std::string&) {
    return std::make_shared<std::string>(bytes.begin(), bytes.end());
}
// Decoded in the background, because a large picture would delay the frame that opens its window.
std::shared_ptr<Texture> AssetType<Texture>::Read(std::vector<uint8_t> bytes, const std::string& name) {
    const TexturePtr texture = DecodeTextureWhenWanted(std::move(bytes), name);
    WantTexture(*texture);
    return texture;
}
std::shared_ptr<Picture> AssetType<Picture>::Read(std::vector<uint8_t> bytes, const std::string& name) {
    return std::make_shared<Picture>(Picture::Decode(bytes, name));
}
std::shared_ptr<AudioClip> AssetType<AudioClip>::Read(std::vector<uint8_t> bytes, const std::string& name) {
    return AudioClip::Decode(std::move(bytes), name);
}

// Constructor and destructor are defined here because AssetCache is an incomplete type in the
// header, and unique_ptr needs the full one.
AssetSource::AssetSource() : m_cache(std::make_unique<AssetCache>()) {}
AssetSource::~AssetSource() = default;

// Null with `file` set means that the file is still to be read; null with `file` empty ends the
// load.
std::shared_ptr<void> AssetSource::Find(const void* kind, std::string_view name,
                                        std::span<const std::string_view> extensions, std::string& file) const {
    if (!IsRelativeName(name)) {
        ReportRefusedName(name);
        return nullptr;
    }
    std::vector<std::string> candidates;
    // With .png and .jpg, "icon" gives icon.png and icon.jpg, while "icon.png" is tried as it is
    // before icon.png.png and icon.png.jpg. A name with an ending foreign to the kind is never
    // tried bare.
    if (EndsWithOneOf(name, extensions)) candidates.emplace_back(name);
    for (const std::string_view extension : extensions) candidates.push_back(std::string(name).append(extension));
    // The cache is asked for all candidates before any file is looked up. This spares the disk and
    // still works when a bundle's archive is closed, but a loaded icon.jpg wins over an icon.png
    // that isn't loaded yet.
    for (const std::string& candidate : candidates)
        if (const auto known = m_cache->assets.find({kind, candidate}); known != m_cache->assets.end())
            return known->second;
    for (std::string& candidate : candidates) {
        if (!Has(candidate)) continue;
        file = std::move(candidate);
        break;
    }
    return nullptr;
}

void AssetSource::Keep(const void* kind, const std::string& file, std::shared_ptr<void> asset) {
    // A null asset is kept too. Find then returns it with `file` empty, so the file isn't read
    // again until ForgetAll; UnloadUnused leaves it, since its use count is 0.
    m_cache->assets[{kind, file}] = std::move(asset);
}

int AssetSource::LoadedCount() const {
    return static_cast<int>(m_cache->assets.size());
}

int AssetSource::UnusedCount() const {
    return static_cast<int>(std::count_if(m_cache->assets.begin(), m_cache->assets.end(),
                                          [](const auto& entry) { return entry.second.use_count() == 1; }));
}

void AssetSource::UnloadUnused() {
    // A single pass: an asset that was held by another one erased later in the same pass stays
    // until the next call.
    std::erase_if(m_cache->assets, [](const auto& entry) { return entry.second.use_count() == 1; });
}

void AssetSource::ForgetAll() {
    m_cache->assets.clear();
}

AssetBundle::AssetBundle(std::unique_ptr<Archive> archive) : m_archive(std::move(archive)) {}
AssetBundle::~AssetBundle() = default;

std::shared_ptr<AssetBundle> AssetBundle::Open(const std::string& path) {
    std::unique_ptr<Archive> archive = Archive::Open(path);
    return archive ? std::shared_ptr<AssetBundle>(new AssetBundle(std::move(archive))) : nullptr;
}

// The result refers into the archive, so it must not be used after Unload.
const std::vector<std::string>& AssetBundle::Names() const {
    static const std::vector<std::string> NONE;
    return m_archive ? m_archive->Names() : NONE;
}

void AssetBundle::Unload(bool withAssets) {
    m_archive.reset();
    if (withAssets) ForgetAll();
}

bool AssetBundle::Has(const std::string& file) const {
    return m_archive && m_archive->Has(file);
}
bool AssetBundle::Read(const std::string& file, std::vector<uint8_t>& bytes) const {
    return m_archive && m_archive->Read(file, bytes);
}

namespace Assets {

void AddRoot(const std::string& folder) {
    // Order matters: a later folder supplies just the names that earlier ones lack. Assets already
    // in the cache stay as they are.
    s_assetRoots.push_back(folder);
}

void RemoveRoots() {
    s_assetRoots.clear();
    // Cached assets are known by relative name, which may mean another file once new roots are
    // added.
    Source().ForgetAll();
}

AssetSource& Source() {
    static FolderSource s_source;
    return s_source;
}

std::string Resolve(std::string_view name) {
    if (!IsRelativeName(name)) {
        ReportRefusedName(name);
        return {};
    }
    // Most calls try an extension that the file doesn't have, so the expensive check for links comes last.
    for (const std::string& root : s_assetRoots) {
        std::error_code ignored;
        // An error counts as a missing file. The first root that has the file decides: if
        // ResolveBelow then gives nothing, later roots aren't tried.
        if (std::filesystem::is_regular_file(std::filesystem::path(root) / name, ignored))
            return ResolveBelow(root, name);
    }
    return {};
}

}  // namespace Assets
}  // namespace engine
