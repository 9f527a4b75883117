#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/audio/Audio.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/Texture.h"

// Everything that is loaded by name. Main thread only.
namespace engine {

// How a kind of asset is recognised and read. The game adds its own kinds by specialising this.
// EXTENSIONS lists the endings of its files, the preferred one first. A kind that consists of several files has a Read
// that also takes the source, for the others.
template <class T>
struct AssetType;

template <>
struct AssetType<std::string> {
    static constexpr std::string_view EXTENSIONS[] = {".txt", ".xml", ".json", ".csv"};
    static std::shared_ptr<std::string> Read(std::vector<uint8_t> bytes, const std::string& name);
};
template <>
struct AssetType<Texture> {
    static constexpr std::string_view EXTENSIONS[] = {".png", ".jpg"};
    static std::shared_ptr<Texture> Read(std::vector<uint8_t> bytes, const std::string& name);
};
template <>
struct AssetType<Picture> {
    static constexpr std::string_view EXTENSIONS[] = {".png", ".jpg"};
    static std::shared_ptr<Picture> Read(std::vector<uint8_t> bytes, const std::string& name);
};
template <>
struct AssetType<AudioClip> {
    static constexpr std::string_view EXTENSIONS[] = {".ogg", ".wav"};
    static std::shared_ptr<AudioClip> Read(std::vector<uint8_t> bytes, const std::string& name);
};

class Archive;
class AssetCache;

// A place that assets come from: folders, or one archive.
class AssetSource {
  public:
    AssetSource();
    virtual ~AssetSource();
    AssetSource(const AssetSource&) = delete;

    // Loads an asset by its relative name, with or without extension. Returns null when it is missing or of another
    // kind. A broken file is reported and gives the kind's placeholder, such as a transparent texture. A loaded asset
    // is shared until it is unloaded.
    template <class T>
    std::shared_ptr<T> Load(std::string_view name) {
        if (const std::shared_ptr<void> made = Make(typeid(T), name)) return std::static_pointer_cast<T>(made);
        static char s_kind;  // its address tells the kinds apart
        std::string file;
        if (const auto known = Find(&s_kind, name, AssetType<T>::EXTENSIONS, file))
            return std::static_pointer_cast<T>(known);
        std::vector<uint8_t> bytes;
        if (file.empty() || !Read(file, bytes)) return nullptr;
        std::shared_ptr<T> asset;
        if constexpr (requires { AssetType<T>::Read(std::move(bytes), file, *this); })
            asset = AssetType<T>::Read(std::move(bytes), file, *this);
        else
            asset = AssetType<T>::Read(std::move(bytes), file);
        Keep(&s_kind, file, asset);
        return asset;
    }

    int LoadedCount() const;
    int UnusedCount() const;  // held by nobody but this source
    void UnloadUnused();
    void ForgetAll();  // whoever holds an asset keeps it; the next Load reads it anew

  protected:
    virtual bool Has(const std::string& file) const = 0;
    virtual bool Read(const std::string& file, std::vector<uint8_t>& bytes) const = 0;
    // For a source that holds assets in another form than files.
    virtual std::shared_ptr<void> Make(std::type_index, std::string_view) { return nullptr; }

  private:
    // Returns the asset if it is already loaded; otherwise sets the file to read, if there is one.
    std::shared_ptr<void> Find(const void* kind, std::string_view name, std::span<const std::string_view> extensions,
                               std::string& file) const;
    void Keep(const void* kind, const std::string& file, std::shared_ptr<void> asset);
    std::unique_ptr<AssetCache> m_cache;
};

// Many assets in one file.
class AssetBundle final : public AssetSource {
  public:
    static std::shared_ptr<AssetBundle> Open(const std::string& path);  // nothing if it can't be read: reported
    ~AssetBundle() override;

    const std::vector<std::string>& Names() const;
    // Closes the file. Load still returns the assets loaded so far, unless `withAssets` drops them from the cache too:
    // then they live only as long as somebody holds them.
    void Unload(bool withAssets);

  private:
    explicit AssetBundle(std::unique_ptr<Archive> archive);
    bool Has(const std::string& file) const override;
    bool Read(const std::string& file, std::vector<uint8_t>& bytes) const override;
    std::unique_ptr<Archive> m_archive;
};

// Built-in assets: the files below the given folders, the first that has a name wins.
namespace Assets {

void AddRoot(const std::string& folder);
void RemoveRoots();
AssetSource& Source();

// The full path of a name, or empty when it is missing or leads out of its root (reported).
std::string Resolve(std::string_view name);

template <class T>
std::shared_ptr<T> Load(std::string_view name) {
    return Source().Load<T>(name);
}
inline void UnloadUnused() {
    Source().UnloadUnused();
}

}  // namespace Assets
}  // namespace engine
