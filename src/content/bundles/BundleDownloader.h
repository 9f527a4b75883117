#pragma once

#include <atomic>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "content/bundles/DownloadControl.h"
#include "engine/Assets.h"

namespace game {

// A file that is on this device, or on its way. Several items may share it.
class BundleJob {
  public:
    std::atomic<bool> IsComplete = false;
    std::string LocalPath;
    bool IsRVGBundle = false;  // a container of our own, not a bundle of the engine

    // Main thread only.
    void LoadBundle();
    void UnloadBundle();  // with everything in it that nobody holds
    bool IsLoaded() const { return Bundle != nullptr; }
    engine::AssetSource* GetBundle() const { return Bundle.get(); }
    template <class T>
    std::shared_ptr<T> LoadTrackedAsset(std::string_view name) {
        return Bundle ? Bundle->Load<T>(name) : nullptr;
    }
    // Opens the file for this one asset, which then belongs to the caller alone.
    template <class T>
    std::shared_ptr<T> LoadDetachedAsset(std::string_view name) {
        if (Bundle) return nullptr;
        LoadBundle();
        std::shared_ptr<T> asset = LoadTrackedAsset<T>(name);
        UnloadBundle();
        return asset;
    }

  private:
    std::shared_ptr<engine::AssetSource> Bundle;
};

// Fetches bundles and pictures on threads of their own, and unpacks them on the way.
struct BundleDownloader {
    using Jobs = std::vector<std::shared_ptr<BundleJob>>;  // null for an item without an address

    // Deletes every file of the folder that none of the items needs, and fetches the missing ones. toReplace gets the
    // items of which only the older form is there.
    static Jobs Start(const std::string& folderName, std::vector<BundleUrls> items,
                      const std::shared_ptr<DownloadControl>& control, std::deque<BundleUrls>& toReplace);
    static Jobs StartSplash(const std::string& folderName, const std::vector<std::string>& addresses,
                            std::shared_ptr<DownloadControl> control = nullptr);
    // Downloads on the calling thread. Without a job, the file goes to the folder of the game's bundles.
    static void DownloadBundle(const BundleUrls& item, const DownloadControl& control, bool returnOnEmptyJob,
                               BundleJob* job);

    static std::string BundleFolder();
    static std::string BundleNameFromUrl(std::string_view url);
    static std::string GetGameBundlePathForUrl(std::string_view url);
};

}  // namespace game
