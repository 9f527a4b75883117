/*
 * Moves bundle files listed by LegacyBundleCache into the folder of the game's bundles, under the
 * names derived from their current addresses. A record qualifies if its checksum matches the
 * configuration and a bundle of the same name and version still exists. BundleDownloader::Start
 * fetches whatever is missing there, so the moves have to come first to spare a download.
 */
#include <algorithm>
#include <filesystem>

#include "app/Main.h"
#include "content/bundles/BundleConfig.h"
#include "content/bundles/BundleDownloader.h"
#include "content/bundles/BundleMgr.h"
#include "content/bundles/LegacyBundleCache.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "engine/Files.h"

namespace game {
namespace {

using LegacyRecord = LegacyBundleCache::CacheRecord;

// The bundle of today's configuration that the file still serves for; none when it is out of date.
std::shared_ptr<const BundleConfig> FindSuccessor(const LegacyRecord& record) {
    const GameConfig& config = Main::gameConfig();
    const auto* legacy = config.legacyBundles.Find(record.Name);
    // An unknown name or another checksum means that the file's content isn't what the
    // configuration describes.
    if (!legacy || (*legacy)->contentHashV3 != record.ContentChecksum) return nullptr;
    const auto found = std::ranges::find_if(config.bundles, [&](const auto& bundle) {
        return bundle->name == (*legacy)->name && bundle->version == (*legacy)->version;
    });
    if (found == config.bundles.end()) return nullptr;
    const bool isContainer = (*found)->format == BundleConfig::Format::rvg;
    return record.Path.ends_with(".bundle") == isContainer ? *found : nullptr;
}

void MoveLegacyBundle(const std::string& folder, const LegacyRecord& record,
                      const std::shared_ptr<const BundleConfig>& bundle) {
    // The list has one bundle, hence element 0. The address must be built as for a download, since
    // the file name is its hash.
    const std::string address = BundleMgr::GetUrlsFromConfigs({bundle}, BundleMgr::GetDeviceVariant())[0].PreferredUrl;
    const std::string place = BundleDownloader::GetGameBundlePathForUrl(address);
    // A file that is already in place wins, and the old one is left where it is.
    if (std::filesystem::exists(place)) return;
    // Starts as a failure, so that an empty result from ResolveBelow is logged as one. A
    // successful rename clears it.
    std::error_code error = std::make_error_code(std::errc::no_such_file_or_directory);
    // The index is a file that anyone can edit.
    const std::string file = engine::ResolveBelow(folder, record.Path);
    if (!file.empty()) std::filesystem::rename(file, place, error);
    if (error)
        DBG::Log("[Bundles] Error while trying to migrate bundle \"{0}\": {1}", DBG::ERROR, DBG::Main, record.Name,
                 error.message());
    else
        DBG::Log("[Bundles] Migrated " + record.Name);
}

}  // namespace

void BundleMigrator::Migrate() {
    const std::string folder = LegacyBundleCache::Initialize();
    std::error_code error;  // after a failure, each move below fails and is logged
    std::filesystem::create_directories(BundleDownloader::BundleFolder() + "/Game", error);
    bool hasChanged = false;
    for (const LegacyRecord& record : LegacyBundleCache::GetCachedAssetBundleRecords()) {
        const auto bundle = FindSuccessor(record);
        if (!bundle) continue;
        MoveLegacyBundle(folder, record, bundle);
        // The record is dropped even if the move failed, so it isn't tried again. The index is
        // saved once, after the loop.
        LegacyBundleCache::Invalidate(record.Name, false);
        hasChanged = true;
    }
    if (hasChanged) LegacyBundleCache::Save();
}

}  // namespace game
