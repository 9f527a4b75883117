#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "content/bundles/BundleUtil.h"
#include "engine/Assets.h"

namespace engine {
class SceneObject;
}  // namespace engine

namespace game {

struct BundleConfig;
struct BundleUrls;
class BundleReplacer;

// The graphics that are downloaded after the game itself. An asset's path is the name of its bundle, a slash, and its
// own name. Main thread only.
struct BundleMgr {
    using Configs = std::vector<std::shared_ptr<const BundleConfig>>;

    // Called once, when a bundle that the game needs can't be had.
    static inline std::function<void(const std::string& error, int32_t systemError)> OnFailure;

    // Looks which bundles are there, and fetches the others as soon as their gates are granted. Again after each login.
    static void Initialize(const Configs& bundles);
    static bool IsInitialized();
    static bool IsDownloading();  // something that is permitted is still to come
    static void Terminate();
    static void WaitForTermination();
    static void UnloadAll();

    static void GrantPermission(LoadingGate gate);
    static int64_t GetDownloadSize(LoadingGate gate);  // bytes that are still missing
    static bool IsReady(LoadingGate gate);             // with all gates before it
    static void GetProgress(LoadingGate gate, int32_t& progress, int32_t& total);
    static void GetTotals(int32_t& known, int32_t& downloaded);
    static const Configs& GetSortedConfigs();
    static BundleUtil::Variant GetDeviceVariant();
    static int32_t GetPriority(const BundleConfig& bundle);
    static std::vector<BundleUrls> GetUrlsFromConfigs(const Configs& bundles, const BundleUtil::Variant& variant);

    // -1 when no bundle has that name.
    static int32_t GetIndexFromResourcePath(std::string_view path, std::string& assetName);
    // Returns null if the bundle or the asset is missing. Callers then use the built-in asset.
    template <class T>
    static std::shared_ptr<T> Load(std::string_view path) {
        std::string assetName;
        engine::AssetSource* bundle = FindBundle(path, assetName);
        return bundle ? bundle->Load<T>(assetName) : nullptr;
    }
    static std::string FindFile(const std::string& bundle);  // empty until it is downloaded
    static engine::AssetSource* FindBundle(std::string_view path, std::string& assetName);  // loads it when needed
    // A loaded bundle stays as long as one of its owners lives.
    static bool AddRef(std::string_view path, engine::SceneObject& owner, bool purgeOldRefs);
    static void CleanupAssets();

    static BundleReplacer& Replacer();
    static void Reset();  // as before the first start, for tests
};

}  // namespace game
