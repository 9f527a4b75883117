/*
 * Replaces the older form of bundles with the preferred one while the game runs. Each call of
 * TryBeginNextBundleDownloadAndReplace starts at most one download on m_worker; after a success,
 * the main thread points the job at the new file and the worker deletes the old one. Bundles in
 * use go to a second queue, served when the first is empty, whose files are fetched but not
 * swapped in. m_numDownloadedPendingReplacement counts the new files whose predecessors haven't
 * been deleted, and blocks further downloads at the configured limit.
 */
#include "content/bundles/BundleReplacer.h"

#include <filesystem>
#include <string_view>
#include <utility>

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/PresentationSettings.h"
#include "content/gameconfig/ContentFailure.h"
#include "core/flow/MainThreadQueue.h"
#include "core/log/DBG.h"

namespace game {
namespace {

// From any thread.
void LogReplacement(std::string text, DBG::LogSeverity severity = DBG::INFO) {
    // The text is put together on the calling thread and moved into the task, so nothing is shared
    // with the main thread.
    MainThreadQueue::Enqueue(
        [line = "[BUNDLE REPLACEMENT] - " + std::move(text), severity] { DBG::Log(line, severity); });
}

BundleUtil::Compression ReadCompression(const BXmlNode& node, std::string_view attribute) {
    using enum BundleUtil::Compression;
    const std::string_view name = node.FindAttributeValue(attribute);
    for (const auto compression : {DXT, PVRTC})
        if (name == ToText(compression)) return compression;
    // Whatever matches neither name counts as ETC.
    return ETC;
}

}  // namespace

std::shared_ptr<BundleReplacerConfig> BundleReplacerConfig::Initialize(const BXmlNode& node) {
    auto config = std::make_shared<BundleReplacerConfig>();
    config->IsReplacementEnabled = Util::BXmlBool(node, "enabled", false);
    config->MaxSideBySideFiles = Util::BXmlInt(node, "maxSideBySideFiles", 0);
    for (const BXmlNode replacement : node.FindChildren("replacement")) {
        const auto older = ReadCompression(replacement, "old"), newer = ReadCompression(replacement, "new");
        // A pair of equal types has nothing to replace. This also drops a pair of two unknown
        // names, as both read as ETC.
        if (older != newer) config->OldToNewMap.Set(older, newer);
    }
    return config;
}

bool BundleReplacer::IsEnabled() {
    const auto& config = GlobalVars::BundleReplacementConfig;
    return config && config->IsReplacementEnabled;
}

BundleReplacer::ControlPtr BundleReplacer::MakeControl(void (BundleReplacer::*OnSuccess)(const BundleUrls&)) {
    auto control = std::make_shared<DownloadControl>();
    // A shared pointer in the callbacks would make the control own itself, and it would never be
    // freed.
    DownloadControl* shared = control.get();  // valid in the callbacks, which the control owns
    control->Permissions = m_permissions;
    control->OnItemFinished = [this, shared, OnSuccess](const BundleUrls& bundle, bool) {
        // Counted before RunningThreads falls. The other way round, the main thread could see no
        // download in progress and a count without this file, and start one beyond the limit.
        ++m_numDownloadedPendingReplacement;
        --shared->RunningThreads;
        (this->*OnSuccess)(bundle);
    };
    control->OnFailure = [this, shared](const BundleUrls& bundle, const DownloadError& error) {
        --shared->RunningThreads;
        OnReplacementBundleDownloadFailed(bundle, error);
    };
    return control;
}

// False means that earlier work is still under way and the new list was not taken. An empty list
// counts as success and leaves the stored permissions and jobs as they are.
bool BundleReplacer::EnqueueBundlesToDownloadAndReplace(const std::deque<BundleUrls>& bundles,
                                                        DownloadPermissionsPtr permissions,
                                                        const BundleDownloader::Jobs& jobs) {
    if (bundles.empty()) {
        LogReplacement("No bundles needing replacement were found.");
        return true;
    }
    if (!m_bundlesToDownloadAndReplace.empty() || IsDownloadInProgress()) {
        LogReplacement("Cannot enqueue new bundles to download/replace while processing the existing queue.",
                       DBG::ERROR);
        return false;
    }
    m_permissions = std::move(permissions);
    if (!m_downloadControl) m_downloadControl = MakeControl(&BundleReplacer::OnReplacementBundleDownloadSucceeded);
    // A control kept from an earlier run still refers to the permissions of that run.
    m_downloadControl->Permissions = m_permissions;
    m_bundlesToDownloadAndReplace = bundles;
    m_bundleJobs = jobs;
    return true;
}

bool BundleReplacer::IsDownloadInProgress() const {
    const auto isRunning = [](const ControlPtr& control) { return control && control->RunningThreads > 0; };
    return isRunning(m_downloadControl) || isRunning(m_postponedDownloadControl);
}

bool BundleReplacer::IsAtLimitSideBySideBundles() const {
    const auto& config = GlobalVars::BundleReplacementConfig;
    // With a limit of 2, a third download waits until an old file has been deleted. Without a
    // configuration, or with a limit of 0, nothing starts, since 0 >= 0 holds.
    return m_numDownloadedPendingReplacement >= (config ? config->MaxSideBySideFiles : 0);
}

bool BundleReplacer::IsInPerformanceCriticalGameState() {
    return !Main::IsAtPeacefulHome();
}

// A loaded bundle reads from its file, whether anybody owns it yet or not.
bool BundleReplacer::BundleAtIndexHasOwner(int32_t index) const {
    // A negative index becomes a huge number here and fails the range check.
    const auto place = static_cast<size_t>(index);
    return place < m_bundleJobs.size() && m_bundleJobs[place] && m_bundleJobs[place]->IsLoaded();
}

void BundleReplacer::TryBeginNextBundleDownloadAndReplace() {
    if (m_bundlesToDownloadAndReplace.empty() && m_bundlesToReplaceWithOwners.empty()) return;
    // These conditions pass with time or with a Reset, so the queues stay untouched and a later
    // call tries again.
    if (m_stopAllTheDownloading || IsDownloadInProgress() || IsAtLimitSideBySideBundles() ||
        IsInPerformanceCriticalGameState())
        return;
    if (!m_downloadControl || m_downloadControl->Threads < 1) return;
    if (m_bundlesToDownloadAndReplace.empty()) return TryBeginNextPostponedDownload();
    // An item without permission holds up those behind it, and the postponed ones too, as their
    // queue is served only when this one is empty.
    if (!m_downloadControl->HasPermission(m_bundlesToDownloadAndReplace.front().ConfigIndex)) return;
    BundleUrls bundle = std::move(m_bundlesToDownloadAndReplace.front());
    m_bundlesToDownloadAndReplace.pop_front();
    // Tested just before the download, as the bundle may have been opened or closed since it was
    // queued.
    if (!BundleAtIndexHasOwner(bundle.ConfigIndex)) return Download(bundle, m_downloadControl);
    LogReplacement("Bundle has an owner. Postponing download: " + bundle.PreferredUrl);
    m_bundlesToReplaceWithOwners.push_back(std::move(bundle));
}

void BundleReplacer::TryBeginNextPostponedDownload() {
    if (!m_postponedDownloadControl)
        m_postponedDownloadControl = MakeControl(&BundleReplacer::OnPostponedBundleDownloadSucceeded);
    // The item leaves the queue before its download begins, so a failure doesn't put it back.
    const BundleUrls bundle = std::move(m_bundlesToReplaceWithOwners.front());
    m_bundlesToReplaceWithOwners.pop_front();
    LogReplacement("Downloading postponed replacement bundle: " + bundle.PreferredUrl);
    Download(bundle, m_postponedDownloadControl);
}

void BundleReplacer::Download(const BundleUrls& bundle, const ControlPtr& control) {
    // Marked as running before the worker gets the task. Otherwise another call could start a
    // second download while the first still waits in the worker's queue.
    control->RunningThreads = control->Threads.load();
    m_worker.Enqueue([bundle, control] { BundleDownloader::DownloadBundle(bundle, *control, false, nullptr); });
}

void BundleReplacer::OnReplacementBundleDownloadSucceeded(const BundleUrls& bundle) {
    LogReplacement("Succeeded downloading bundle: " + bundle.PreferredUrl);
    // LocalPath and the loaded state of a job belong to the main thread, so the swap is handed
    // over to it.
    MainThreadQueue::Enqueue([this, bundle] { TryReplaceBundle(bundle); });
}

// The job keeps its LocalPath, so the old file remains in use for this run. The new one still
// counts towards the limit.
void BundleReplacer::OnPostponedBundleDownloadSucceeded(const BundleUrls& bundle) {
    LogReplacement("Succeeded downloading postponed replacement bundle. Replacement will occur on next reset: " +
                   bundle.PreferredUrl);
}

void BundleReplacer::OnReplacementBundleDownloadFailed(const BundleUrls& bundle, const DownloadError& error) {
    ++m_numDownloadsFailed;
    // A full disk would fail the next downloads as well, so no more are started until Reset clears
    // the flag.
    if (IsDiskFull(error.systemError)) m_stopAllTheDownloading = true;
    const std::string name = NameContentError(error.systemError, "FAILED_TO_DOWNLOAD_ASSET_BUNDLE");
    LogReplacement(
        "Failed to download bundle: " + bundle.PreferredUrl + " | " + DescribeContentError(name, error.message),
        DBG::ERROR);
}

// Checks the jobs again, because this task runs some time after the download was started.
void BundleReplacer::TryReplaceBundle(const BundleUrls& bundle) {
    if (m_bundleJobs.empty()) return LogReplacement("Failed to replace bundle. Jobs array was empty.", DBG::ERROR);
    const auto index = static_cast<size_t>(bundle.ConfigIndex);
    if (index >= m_bundleJobs.size() || !m_bundleJobs[index])
        return LogReplacement(
            TextFormat::Format("Failed to replace bundle. Config index {0} was out-of-bounds. Jobs array length: {1}.",
                               bundle.ConfigIndex, m_bundleJobs.size()),
            DBG::ERROR);
    // The bundle may have been opened while its replacement was downloading. The new file then
    // stays beside the old one and keeps its place in the count.
    if (BundleAtIndexHasOwner(bundle.ConfigIndex))
        return LogReplacement("Bundle has an owner. Postponing replacement until next reset: " + bundle.PreferredUrl);
    // The path changes before the deletion is queued, so a LoadBundle call in between opens the
    // new file and not the one about to go.
    m_bundleJobs[index]->LocalPath = BundleDownloader::GetGameBundlePathForUrl(bundle.PreferredUrl);
    m_worker.Enqueue([this, bundle] { DeleteOldFileForReplacedBundle(bundle); });
}

void BundleReplacer::DeleteOldFileForReplacedBundle(const BundleUrls& bundle) {
    const std::string path = BundleDownloader::GetGameBundlePathForUrl(bundle.OtherUrl);
    std::error_code error;
    // The result is false for a file that doesn't exist, too. The count falls only when a file was
    // really deleted.
    if (!std::filesystem::remove(path, error))
        return LogReplacement("Failed to delete replaced bundle: " + path, DBG::ERROR);
    LogReplacement("Successfully deleted replaced bundle: " + path);
    --m_numDownloadedPendingReplacement;
}

// Only asks the downloads to stop; IsDownloadInProgress tells when they have. The queues are kept.
void BundleReplacer::Terminate() {
    for (const ControlPtr& control : {m_downloadControl, m_postponedDownloadControl})
        if (control) control->Cancel();
}

// Forgets the queued items and allows downloads again after a full disk. The files on the device
// aren't touched.
void BundleReplacer::Reset() {
    Terminate();
    m_bundlesToDownloadAndReplace.clear();
    m_bundlesToReplaceWithOwners.clear();
    m_stopAllTheDownloading = false;
    m_numDownloadedPendingReplacement = m_numDownloadsFailed = 0;
}

}  // namespace game
