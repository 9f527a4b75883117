/*
 * Keeps the state of one run of bundle downloads and serves assets from the files. Initialize
 * stops the previous run, sorts the configurations, fills the counters and starts the download
 * threads, whose callbacks move the atomic counters that IsReady and GetProgress read. One index
 * addresses Configs, Jobs, Owners and Permissions alike, so their order must not change during a
 * run. FindBundle opens a finished file on first use, AddRef records who uses it, and
 * CleanupAssets closes it when its owners are gone.
 */
#include "content/bundles/BundleMgr.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <deque>
#include <optional>
#include <thread>
#include <utility>

#include "app/lifecycle/ScalabilityMgr.h"
#include "config/settings/DeviceSettings.h"
#include "content/bundles/BundleConfig.h"
#include "content/bundles/BundleDownloader.h"
#include "content/bundles/BundleReplacer.h"
#include "core/collections/SmallerDictionary.h"
#include "core/flow/MainThreadQueue.h"
#include "core/log/DBG.h"
#include "engine/Ref.h"
#include "engine/SceneObject.h"

namespace game {
namespace {

using BundleOwners = std::vector<engine::Ref<engine::SceneObject>>;

constexpr int32_t THREAD_PRESET_COUNT = 2;

// One run, from a login to the next. A bundle's place in Configs is its index everywhere.
struct BundleRunState {
    BundleMgr::Configs Configs;
    std::shared_ptr<DownloadControl> DownloadControl = std::make_shared<game::DownloadControl>();
    DownloadPermissionsPtr Permissions;
    BundleDownloader::Jobs Jobs;
    SmallerDictionary<int32_t, int32_t> ThreadAdjustments;  // new number of threads, by number of completed bundles
    SmallerDictionary<std::string, int32_t> BundleNameToIndex;
    std::vector<std::optional<BundleOwners>> Owners;  // of those that are loaded
    // Updated by the download threads.
    std::array<std::atomic<int32_t>, LOADING_GATE_COUNT> GateProgress{}, GateTotals{};
    // Counts files that were already there as well as fetched ones, since both advance the thread
    // plan.
    std::atomic<int32_t> OverallCompletion = 0;
    std::atomic<bool> HasFailed = false;
};

std::unique_ptr<BundleRunState>& BundleRun() {
    static std::unique_ptr<BundleRunState> run;  // none: not initialized
    return run;
}

size_t GateIndex(LoadingGate gate) {
    return static_cast<size_t>(gate);
}

int32_t GetThreadCount(BundleConfig::Threads threads) {
    if (threads == BundleConfig::Threads::single) return 1;
    return ScalabilityMgr::IsLowEndDevice() ? GlobalVars::MaxBundleDownloadThreadsSD
                                            : GlobalVars::MaxBundleDownloadThreadsHD;
}

// Called through the control, possibly from several threads at once. A file that was already there
// lowers the total instead of raising the progress: of 5 bundles with 2 present, the gate counts
// from 0 to 3.
void OnBundleDownloaded(BundleRunState& run, const BundleUrls& item, bool preexisting) {
    const size_t gate = GateIndex(run.Configs[static_cast<size_t>(item.ConfigIndex)]->loadingGate);
    if (preexisting)
        --run.GateTotals[gate];
    else
        ++run.GateProgress[gate];
    // The atomic increment gives each count to exactly one caller, so an adjustment is applied
    // once.
    if (const int32_t* threads = run.ThreadAdjustments.Find(++run.OverallCompletion))
        run.DownloadControl->ReduceThreads(*threads);
}

void OnBundleFailed(BundleRunState& run, const BundleUrls& item, const DownloadError& error) {
    const BundleConfig& bundle = *run.Configs[static_cast<size_t>(item.ConfigIndex)];
    // Nobody waits for these: the next login tries again.
    if (!bundle.active || bundle.loadingGate == LoadingGate::preload) {
        // Without this, IsReady would wait for a file that won't come: 4 of 5 with one failure
        // becomes 4 of 4.
        --run.GateTotals[GateIndex(bundle.loadingGate)];
        return;
    }
    run.DownloadControl->Abort();
    // Several threads can fail together; the exchange lets just the first one report.
    if (run.HasFailed.exchange(true)) return;
    // The error is copied because the task runs after this call. OnFailure is tested inside the
    // task, as Reset may have cleared it by then.
    MainThreadQueue::Enqueue([error] {
        if (BundleMgr::OnFailure) BundleMgr::OnFailure(error.message, error.systemError);
    });
}

// The number of threads can only fall during a run.
int32_t PlanThreads(BundleRunState& run) {
    const int32_t first = run.Configs.empty() ? 0 : GetThreadCount(run.Configs.front()->threads);
    int32_t threads = first;
    for (size_t i = 0; i < run.Configs.size(); ++i) {
        const int32_t count = GetThreadCount(run.Configs[i]->threads);
        // With counts of 4, 4, 1 and 4, only index 2 is stored: after two completed bundles the
        // limit falls to 1, and the last 4 is ignored. Index 0 is never stored, since it equals
        // the starting value.
        if (count >= threads) continue;
        run.ThreadAdjustments.Add(static_cast<int32_t>(i), count);
        threads = count;
    }
    return first;
}

// Inactive bundles get no name, so lookups by path don't find them. Of two active bundles with one
// name, the first in sorted order wins and the other can't be reached by path.
void NameBundles(BundleRunState& run) {
    for (size_t i = 0; i < run.Configs.size(); ++i) {
        const BundleConfig& bundle = *run.Configs[i];
        if (!bundle.active) continue;
        if (run.BundleNameToIndex.ContainsKey(bundle.name))
            DBG::Log("[Bundles] Found bundle with duplicate name \"" + bundle.name + "\"", DBG::ERROR);
        else
            run.BundleNameToIndex.Add(bundle.name, static_cast<int32_t>(i));
    }
}

void RemoveDestroyed(BundleOwners& owners) {
    std::erase_if(owners, [](const auto& owner) { return !owner; });
}

}  // namespace

void BundleMgr::Initialize(const Configs& bundles) {
    // Cancelling only asks the threads to stop, so the wait must follow it. Unloading needs the
    // old Jobs and therefore comes before the new state replaces them.
    Terminate();
    WaitForTermination();
    UnloadAll();
    BundleRun() = std::make_unique<BundleRunState>();
    BundleRunState& run = *BundleRun();
    if (bundles.empty()) DBG::Log("[Bundles] No bundles were requested", DBG::ERROR);
    run.Configs = bundles;
    // Stable, so bundles of equal priority keep the order in which the caller listed them.
    std::ranges::stable_sort(run.Configs, {}, [](const auto& bundle) { return GetPriority(*bundle); });
    run.Owners.resize(run.Configs.size());
    // The totals must be full before Start, because the callbacks subtract from them.
    for (const auto& bundle : run.Configs) ++run.GateTotals[GateIndex(bundle->loadingGate)];
    run.Permissions = std::make_shared<DownloadPermissions>(run.Configs.size());
    // The run outlives its threads: the next one begins when they have ended.
    run.DownloadControl->OnItemFinished = [&run](const BundleUrls& item, bool preexisting) {
        OnBundleDownloaded(run, item, preexisting);
    };
    run.DownloadControl->OnFailure = [&run](const BundleUrls& item, const DownloadError& error) {
        OnBundleFailed(run, item, error);
    };
    // PlanThreads also fills ThreadAdjustments, which the callbacks read without a lock. It must
    // not change once Start has been called.
    run.DownloadControl->Threads = PlanThreads(run);
    run.DownloadControl->Permissions = run.Permissions;
    std::deque<BundleUrls> toReplace;
    // The addresses are made from the sorted list, so each ConfigIndex matches the place in
    // Configs that the callbacks look up.
    run.Jobs = BundleDownloader::Start("Game", GetUrlsFromConfigs(run.Configs, GetDeviceVariant()), run.DownloadControl,
                                       toReplace);
    // The replacer shares the permissions and the jobs of this run, so one GrantPermission call
    // covers its downloads too.
    if (BundleReplacer::IsEnabled())
        Replacer().EnqueueBundlesToDownloadAndReplace(toReplace, run.Permissions, run.Jobs);
    // The callbacks don't use the names, so they can be filled in after the threads have started.
    NameBundles(run);
}

bool BundleMgr::IsInitialized() {
    return BundleRun() != nullptr;
}

BundleReplacer& BundleMgr::Replacer() {
    static BundleReplacer replacer;
    return replacer;
}

// Bundles that are inactive, have no job or lack a permission don't count. The result is thus
// false while the threads merely wait for a gate to be granted.
bool BundleMgr::IsDownloading() {
    if (!IsInitialized() || BundleRun()->HasFailed || BundleRun()->DownloadControl->RunningThreads == 0) return false;
    const BundleRunState& run = *BundleRun();
    for (size_t i = 0; i < run.Configs.size(); ++i)
        if (run.Configs[i]->active && run.Jobs[i] && !run.Jobs[i]->IsComplete && run.Permissions->Has(i)) return true;
    return false;
}

// Returns at once. Callbacks can still arrive until WaitForTermination has returned.
void BundleMgr::Terminate() {
    if (!IsInitialized()) return;
    BundleRun()->DownloadControl->Cancel();
    Replacer().Terminate();
}

// Blocks the calling thread until the downloads of the run and of the replacer have ended. Call
// Terminate first, or it waits for them to run their course.
void BundleMgr::WaitForTermination() {
    if (!IsInitialized()) return;
    while (BundleRun()->DownloadControl->RunningThreads > 0 || Replacer().IsDownloadInProgress())
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

// The entries in Owners stay, so FindBundle doesn't load these bundles again in this run.
// Initialize and Reset discard the run right afterwards.
void BundleMgr::UnloadAll() {
    if (!IsInitialized()) return;
    for (const auto& job : BundleRun()->Jobs)
        if (job) job->UnloadBundle();
}

void BundleMgr::GrantPermission(LoadingGate gate) {
    if (!IsInitialized()) return;
    const BundleRunState& run = *BundleRun();
    for (size_t i = 0; i < run.Configs.size(); ++i)
        if (run.Configs[i]->loadingGate == gate) run.Permissions->Grant(i);
}

int64_t BundleMgr::GetDownloadSize(LoadingGate gate) {
    if (!IsInitialized()) return 0;
    const BundleRunState& run = *BundleRun();
    int64_t size = 0;
    for (size_t i = 0; i < run.Configs.size(); ++i)
        if (run.Configs[i]->loadingGate == gate && run.Jobs[i] && !run.Jobs[i]->IsComplete)
            size += run.Configs[i]->size;
    return size;
}

// A gate without bundles has 0 of 0 and passes. So does one whose files were all there, as its
// total has been lowered to 0.
bool BundleMgr::IsReady(LoadingGate gate) {
    if (!IsInitialized()) return false;
    const BundleRunState& run = *BundleRun();
    for (size_t i = 0; i <= GateIndex(gate); ++i)
        if (run.GateProgress[i] < run.GateTotals[i]) return false;
    return true;
}

void BundleMgr::GetProgress(LoadingGate gate, int32_t& progress, int32_t& total) {
    progress = total = 0;
    if (!IsInitialized()) return;
    progress = BundleRun()->GateProgress[GateIndex(gate)];
    total = BundleRun()->GateTotals[GateIndex(gate)];
}

void BundleMgr::GetTotals(int32_t& known, int32_t& downloaded) {
    known = downloaded = 0;
    if (!IsInitialized()) return;
    const auto& jobs = BundleRun()->Jobs;
    known = static_cast<int32_t>(jobs.size());
    downloaded =
        static_cast<int32_t>(std::ranges::count_if(jobs, [](const auto& job) { return job && job->IsComplete; }));
}

const BundleMgr::Configs& BundleMgr::GetSortedConfigs() {
    static const Configs none;
    return IsInitialized() ? BundleRun()->Configs : none;
}

BundleUtil::Variant BundleMgr::GetDeviceVariant() {
    using enum BundleUtil::Quality;
    return {.Compression = BundleUtil::ConvertDeviceToBundleCompression(
                static_cast<int32_t>(ScalabilityMgr::GetDeviceCompression())),
            .Quality = ScalabilityMgr::IsLowEndDevice() ? SD : HD,
            .Platform = BundleUtil::Platform::Standalone};
}

int32_t BundleMgr::GetPriority(const BundleConfig& bundle) {
    // The gate weighs more than the thread preset: preset value 1 at gate value 2 gives 1 + 2 * 2
    // = 5, and the next gate starts at 6. This holds as long as preset values stay below
    // THREAD_PRESET_COUNT.
    const int32_t priority =
        static_cast<int32_t>(bundle.threads) + static_cast<int32_t>(bundle.loadingGate) * THREAD_PRESET_COUNT;
    // The offset is the size of the whole active range, which puts inactive bundles behind all
    // active ones.
    return bundle.active ? priority : priority + THREAD_PRESET_COUNT * static_cast<int32_t>(LOADING_GATE_COUNT);
}

std::vector<BundleUrls> BundleMgr::GetUrlsFromConfigs(const Configs& bundles, const BundleUtil::Variant& variant) {
    BundleUtil::Variant preferred = variant;
    preferred.Compression = BundleUtil::GetPreferredCompressionType(variant.Compression);
    // Both lists are indexed by the variant flags of a bundle, which pick the suffix with just the
    // parts it varies in.
    const auto suffixes = preferred.GetAllFlagCombos(), otherSuffixes = variant.GetAllFlagCombos();
    std::vector<BundleUrls> urls;
    for (const auto& bundle : bundles) {
        std::string name = bundle->name;
        std::ranges::replace(name, '/', '-');
        const auto flags = static_cast<size_t>(bundle->variantFlags);
        // A bundle "ui/icons" of version "7" gives "Bundles/Game/ui-icons_7", then the suffix and
        // the extension. The slash is replaced so that the name adds no folder to the address.
        const auto address = [&](const std::string& suffix) {
            return "Bundles/Game/" + name + "_" + bundle->version + suffix +
                   (bundle->format == BundleConfig::Format::vexa ? ".vexa3d" : ".bundle");
        };
        BundleUrls& item = urls.emplace_back();
        item.ConfigIndex = static_cast<int32_t>(urls.size()) - 1;
        item.PreferredUrl = address(suffixes[flags]);
        // OtherUrl stays empty when both compressions lead to the same address, so there is no
        // older form to look for.
        if (suffixes[flags] != otherSuffixes[flags]) item.OtherUrl = address(otherSuffixes[flags]);
    }
    return urls;
}

int32_t BundleMgr::GetIndexFromResourcePath(std::string_view path, std::string& assetName) {
    assetName.clear();
    // Bundle names may contain slashes themselves, so the last one separates: "ui/icons/star" is
    // the asset "star" in "ui/icons".
    const size_t slash = path.rfind('/');
    // Rejects "star", "/star" and "ui/", where the bundle or the asset name would be empty. After
    // this check assetName is filled even if the bundle turns out to be unknown.
    if (slash == path.npos || slash == 0 || slash + 1 == path.size() || !IsInitialized()) return -1;
    assetName = path.substr(slash + 1);
    const int32_t* index = BundleRun()->BundleNameToIndex.Find(std::string(path.substr(0, slash)));
    return index ? *index : -1;
}

std::string BundleMgr::FindFile(const std::string& bundle) {
    const int32_t* index = IsInitialized() ? BundleRun()->BundleNameToIndex.Find(bundle) : nullptr;
    const auto job = index ? BundleRun()->Jobs[static_cast<size_t>(*index)] : nullptr;
    return job && job->IsComplete ? job->LocalPath : "";
}

engine::AssetSource* BundleMgr::FindBundle(std::string_view path, std::string& assetName) {
    if (!IsInitialized()) return nullptr;
    const int32_t index = GetIndexFromResourcePath(path, assetName);
    if (assetName.find("Font_Atlas") != assetName.npos) DBG::Log("loading font atlas via: {0} w/ {1}", path, index);
    if (index < 0) return nullptr;
    BundleRunState& run = *BundleRun();
    const auto& job = run.Jobs[static_cast<size_t>(index)];
    if (!job || !job->IsComplete) return nullptr;
    auto& owners = run.Owners[static_cast<size_t>(index)];
    // An entry in Owners means that loading was tried, whether it worked or not. A damaged file is
    // thus not opened again on each request; null is returned until CleanupAssets clears the
    // entry.
    if (!owners) {
        owners.emplace();
        job->LoadBundle();
    }
    return job->GetBundle();
}

bool BundleMgr::AddRef(std::string_view path, engine::SceneObject& owner, bool purgeOldRefs) {
    if (!IsInitialized()) return false;
    std::string assetName;
    const int32_t index = GetIndexFromResourcePath(path, assetName);
    if (index < 0) return false;
    auto& owners = BundleRun()->Owners[static_cast<size_t>(index)];
    // An owner can be added only after FindBundle has made the entry, so load first and call
    // AddRef next. A bundle without owners is closed by the next CleanupAssets.
    if (!owners) return false;
    if (purgeOldRefs) RemoveDestroyed(*owners);
    // The same owner may be listed twice; both entries go when it is destroyed.
    owners->emplace_back(&owner);
    return true;
}

void BundleMgr::CleanupAssets() {
    if (!IsInitialized()) return;
    BundleRunState& run = *BundleRun();
    for (size_t i = 0; i < run.Owners.size(); ++i) {
        auto& owners = run.Owners[i];
        if (!owners) continue;
        RemoveDestroyed(*owners);
        if (!owners->empty()) continue;
        // Needs no null check: FindBundle makes an entry only where there is a job.
        run.Jobs[i]->UnloadBundle();
        // Clearing the entry lets FindBundle open the file again on the next request.
        owners.reset();
    }
}

void BundleMgr::Reset() {
    Terminate();
    WaitForTermination();
    UnloadAll();
    BundleRun().reset();
    // A failure task that is still queued then finds no handler and does nothing.
    OnFailure = nullptr;
}

}  // namespace game
