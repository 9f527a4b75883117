#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <memory>
#include <vector>

#include "content/bundles/BundleDownloader.h"
#include "content/bundles/BundleUtil.h"
#include "core/collections/SmallerDictionary.h"
#include "core/flow/ThreadPoolThread.h"

namespace game {

struct BXmlNode;

// The global setting "BundleReplacement": which form of textures takes the place of which.
struct BundleReplacerConfig {
    bool IsReplacementEnabled = false;
    int32_t MaxSideBySideFiles = 0;
    SmallerDictionary<BundleUtil::Compression, BundleUtil::Compression> OldToNewMap;

    static std::shared_ptr<BundleReplacerConfig> Initialize(const BXmlNode& node);
};

// Fetches bundles in their newer form while the older one serves: one at a time, and only while the player is at home.
// A bundle that is in use changes at the next start.
class BundleReplacer {
  public:
    using Config = BundleReplacerConfig;
    static bool IsEnabled();

    // Refused, and logged, while earlier ones are still waiting or on their way.
    bool EnqueueBundlesToDownloadAndReplace(const std::deque<BundleUrls>& bundles, DownloadPermissionsPtr permissions,
                                            const BundleDownloader::Jobs& jobs);
    void TryBeginNextBundleDownloadAndReplace();  // each fixed step

    bool IsDownloadInProgress() const;
    bool IsAtLimitSideBySideBundles() const;
    void Terminate();
    void Reset();

  private:
    using ControlPtr = std::shared_ptr<DownloadControl>;
    static bool IsInPerformanceCriticalGameState();
    bool BundleAtIndexHasOwner(int32_t index) const;
    ControlPtr MakeControl(void (BundleReplacer::*OnSuccess)(const BundleUrls&));
    void Download(const BundleUrls& bundle, const ControlPtr& control);
    void TryBeginNextPostponedDownload();
    // On the worker.
    void OnReplacementBundleDownloadSucceeded(const BundleUrls& bundle);
    void OnPostponedBundleDownloadSucceeded(const BundleUrls& bundle);
    void OnReplacementBundleDownloadFailed(const BundleUrls& bundle, const DownloadError& error);
    void DeleteOldFileForReplacedBundle(const BundleUrls& bundle);
    void TryReplaceBundle(const BundleUrls& bundle);

    ControlPtr m_downloadControl, m_postponedDownloadControl;
    DownloadPermissionsPtr m_permissions;
    BundleDownloader::Jobs m_bundleJobs;
    std::deque<BundleUrls> m_bundlesToDownloadAndReplace, m_bundlesToReplaceWithOwners;
    std::atomic<bool> m_stopAllTheDownloading = false;  // the disk is full
    std::atomic<int32_t> m_numDownloadedPendingReplacement = 0, m_numDownloadsFailed = 0;
    ThreadPoolThread m_worker;
};

}  // namespace game
