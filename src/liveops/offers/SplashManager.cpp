/*
 * Downloads a list of pictures into one folder and tells waiting owners when theirs is there.
 * Download builds a Run and gives its control to BundleDownloader; the control's callbacks update
 * the counters and pass the rest to the main thread, where Requests answers the owners. GetJob is
 * the other entrance: it returns a finished file or leaves a request. Stopping takes two steps,
 * Terminate to cancel and WaitForTermination to block until the threads are gone.
 */
#include "liveops/offers/SplashManager.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <thread>
#include <utility>
#include <vector>

#include "content/bundles/BundleDownloader.h"
#include "core/flow/MainThreadQueue.h"
#include "core/log/DBG.h"

namespace game {

// The download of one list. It owns its jobs and counters, so a late download can't affect a newer list.
struct SplashManager::Run {
    // The addresses, sizes, jobs and permissions share one index, which comes back from the
    // downloader as ConfigIndex. Their order mustn't change after the start.
    std::vector<std::string> splashUrls;
    std::vector<int64_t> splashSizes;
    BundleDownloader::Jobs splashJobs;
    std::shared_ptr<DownloadControl> downloadControl = std::make_shared<DownloadControl>();
    std::atomic<size_t> total = 0, progress = 0;  // of the files that were missing
};

// The callbacks that wait for a file, by its address. They outlive the list. Main thread only.
struct SplashManager::Requests {
    struct Request {
        engine::Ref<const engine::Referable> owner;  // a Ref, as a new object may reuse the address of a destroyed one
        OnComplete onComplete;
    };
    SmallerDictionary<std::string, std::vector<Request>> byAddress;

    void Answer(const std::string& address, const std::shared_ptr<BundleJob>& job) {
        auto* waiting = byAddress.Find(address);
        if (!waiting) return;
        // The list is emptied before the calls, so each request is answered once, and a callback
        // may call GetJob for the same address without changing the list that is being walked.
        for (const Request& request : std::exchange(*waiting, {}))
            if (request.owner) request.onComplete(address, job);
    }
};

SplashManager::SplashManager(const char* folder) : m_folder(folder), m_requests(std::make_shared<Requests>()) {}

SplashManager::~SplashManager() {
    // Cancelling first keeps the wait short; waiting alone would last until the threads finish by
    // themselves.
    Terminate();
    WaitForTermination();
}

SplashManager& SplashManager::operator=(SplashManager&& other) noexcept {
    // The old download must end before m_run is replaced, as its control is reached through m_run.
    // The source loses its m_requests and mustn't be used for files until it is assigned again.
    Terminate();
    WaitForTermination();
    m_folder = std::move(other.m_folder);
    m_hasPermission = other.m_hasPermission;
    m_run = std::move(other.m_run);
    m_requests = std::move(other.m_requests);
    return *this;
}

void SplashManager::Download(const Sizes& sizesByAddress) {
    Terminate();
    // Old and new lists use the same folder, so the old threads must be gone before the new ones
    // start. This blocks the caller.
    WaitForTermination();
    const auto run = std::make_shared<Run>();
    for (const auto& [address, size] : sizesByAddress) {
        run->splashUrls.push_back(address);
        run->splashSizes.push_back(size);
    }
    run->total = run->splashUrls.size();
    DownloadControl& control = *run->downloadControl;
    control.Permissions = std::make_shared<DownloadPermissions>(run->splashUrls.size());
    // The run owns the control, and the control owns these callbacks. A shared pointer in them
    // would close a circle, and the run would never be freed.
    const std::weak_ptr<Run> weakRun = run;
    control.OnItemFinished = [weakRun, requests = m_requests](const BundleUrls& item, bool preexisting) {
        const auto run = weakRun.lock();
        if (!run) return;
        // Files that were already in the folder leave the total instead of adding to the progress.
        // With 5 files, 2 of them present, the total drops to 3 and the list is ready at a
        // progress of 3.
        preexisting ? --run->total : ++run->progress;
        MainThreadQueue::Enqueue([run, requests, index = static_cast<size_t>(item.ConfigIndex)] {
            // The index is tested because splashJobs stays empty until StartSplash has returned.
            if (index < run->splashJobs.size()) requests->Answer(run->splashUrls[index], run->splashJobs[index]);
        });
    };
    // One failed file aborts the whole run. The address and the message are copied, since the
    // logging happens later on the main thread.
    control.OnFailure = [weakRun](const BundleUrls& item, const DownloadError& error) {
        MainThreadQueue::Enqueue([address = item.PreferredUrl, message = error.message] {
            DBG::Log("Failed to download splash at {0}: {1}", DBG::ERROR, DBG::Main, address, message);
        });
        if (const auto run = weakRun.lock()) run->downloadControl->Abort();
    };
    m_run = run;
    // ChangePermission works through m_run, so it comes after the assignment, and before the start
    // so that the threads find the permissions set.
    ChangePermission(m_hasPermission);
    run->splashJobs = BundleDownloader::StartSplash(m_folder, run->splashUrls, run->downloadControl);
}

void SplashManager::ChangePermission(bool isPermitted) {
    // Remembered even without a list, so that the next Download begins with it.
    m_hasPermission = isPermitted;
    for (size_t i = 0; m_run && i < m_run->splashUrls.size(); ++i)
        m_run->downloadControl->Permissions->Set(i, isPermitted);
}

std::shared_ptr<BundleJob> SplashManager::GetJob(const std::string& address, const engine::Referable* owner,
                                                 OnComplete onComplete) {
    if (m_run) {
        const auto found = std::ranges::find(m_run->splashUrls, address);
        // An address that isn't in the list gives the index just past its end, which the next
        // check rejects.
        const auto index = static_cast<size_t>(found - m_run->splashUrls.begin());
        if (index < m_run->splashJobs.size())
            if (const auto& job = m_run->splashJobs[index]; job && job->IsComplete) return job;
    }
    // A request is kept even if no list contains the address yet; a later list can still answer
    // it.
    auto& waiting = m_requests->byAddress.GetOrAdd(address);
    // Requests of destroyed owners are removed here, so they don't pile up. An owner that asks
    // again while waiting keeps its first callback.
    std::erase_if(waiting, [](const Requests::Request& request) { return !request.owner; });
    if (onComplete && std::ranges::none_of(waiting, [owner](const auto& request) { return request.owner == owner; }))
        waiting.push_back({owner, std::move(onComplete)});
    return nullptr;
}

bool SplashManager::IsInitialized() const {
    return m_run != nullptr;
}

bool SplashManager::IsReady() const {
    // An empty list is ready at once, as 0 equals 0.
    return m_run && m_run->total == m_run->progress;
}

int64_t SplashManager::GetDownloadSize() const {
    // An unfinished file counts with its full size, however much of it has arrived. Of 300, 200
    // and 100 bytes with the 200 finished, 400 remain.
    int64_t size = 0;
    for (size_t i = 0; m_run && i < m_run->splashJobs.size(); ++i)
        if (const auto& job = m_run->splashJobs[i]; job && !job->IsComplete) size += m_run->splashSizes[i];
    return size;
}

// This only asks the threads to stop; they may still be running when it returns.
void SplashManager::Terminate() {
    if (m_run) m_run->downloadControl->Cancel();
}

void SplashManager::WaitForTermination() {
    while (m_run && m_run->downloadControl->RunningThreads > 0)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
}

}  // namespace game
