/*
 * Brings a folder of bundles up to date: uses the files that are there, deletes those that no item
 * needs, and fetches the rest on detached threads. Start lets a BundleFinder make a job for each
 * item and queue the missing ones before the first thread runs. Each thread takes permitted
 * entries from the shared queue, unpacks them into a ".part" file and renames it. Items that need
 * the same file share one job and one download. Outcomes go to the callbacks in DownloadControl,
 * on the thread that did the work.
 */
#include "content/bundles/BundleDownloader.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <set>
#include <thread>
#include <utility>

#include "content/bundles/KRBTransferUtility.h"
#include "core/collections/ReleasePool.h"
#include "core/flow/MainThreadQueue.h"
#include "core/io/LZMADecoderStream.h"
#include "core/log/DBG.h"

namespace game {
namespace {

namespace fs = std::filesystem;

// How long an idle thread waits before it asks again whether an item may be fetched.
constexpr std::chrono::milliseconds PERMISSION_CHECK(100);

// A missing file, and the items that wait for it.
struct MissingBundle {
    std::shared_ptr<BundleJob> job;
    std::vector<int32_t> items;
};

// What the threads of one Start share. The items stay fixed once the threads run; the queue
// shrinks, and from then on is touched only under the lock.
struct BundleRun {
    std::vector<BundleUrls> items;
    std::shared_ptr<DownloadControl> control;
    std::mutex lock;
    std::deque<MissingBundle> queue;
};

// Download threads don't log themselves but leave the line to the main thread.
void LogLater(std::string line, DBG::LogSeverity severity) {
    MainThreadQueue::Enqueue([line = std::move(line), severity] { DBG::Log(line, severity); });
}

ReleasePool<LZMADecoderStream>& Decoders() {
    static ReleasePool<LZMADecoderStream> pool([] { return std::make_unique<LZMADecoderStream>(); });
    return pool;
}

DownloadError DiskError(const std::string& path) {
    // Streams may fail without setting errno, and then EIO stands in. Callers clear errno
    // beforehand, so that an older error isn't reported.
    const int error = errno ? errno : EIO;
    return {path + ": " + std::strerror(error), error};
}

// A file that is renamed before it is on the disk may be empty after a power failure.
bool FlushToDisk(const std::string& path) {
    // A stream doesn't give out its descriptor, so the file is opened once more for fsync.
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    const bool isFlushed = file >= 0 && ::fsync(file) == 0;
    // Kept because close may overwrite it, and DiskError reads it afterwards.
    const int error = errno;
    if (file >= 0) ::close(file);
    errno = error;
    return isFlushed;
}

std::optional<DownloadError> Unpack(const std::string& packed, const std::string& path) {
    errno = 0;
    std::ofstream file(path, std::ios::binary | std::ios::trunc);
    if (!file) return DiskError(path);
    std::unique_ptr<LZMADecoderStream> decoder = Decoders().Acquire();
    decoder->SetOutputStream(file);
    const bool isGood =
        decoder->Write({reinterpret_cast<const uint8_t*>(packed.data()), packed.size()}) && decoder->Flush();
    std::optional<DownloadError> diskError;
    // Looked at right after writing, before other calls can change errno.
    if (!file) diskError = DiskError(path);
    // Copied before the decoder goes back to the pool, where another thread may take it.
    const std::string problem = decoder->GetError();
    Decoders().Release(decoder);
    // A disk error goes first: when the file can't be written, the decoder's complaint would hide
    // the cause.
    if (diskError) return diskError;
    errno = 0;
    // Closing writes out what is still buffered, so a full disk may show up only now.
    file.close();
    if (!file || !FlushToDisk(path)) return DiskError(path);
    if (!isGood) return DownloadError{problem};
    return std::nullopt;
}

// Downloads one file and puts it in place whole or not at all. The packed data stays in memory
// until it has been unpacked.
std::optional<DownloadError> Fetch(const std::string& url, const std::string& localPath,
                                   const DownloadControl& control) {
    const Response response = KRBTransferUtility::Download(url, {.stop = control.Stop()});
    if (!response.IsOk()) return DownloadError{response.Exception};
    if (response.Data.empty()) return DownloadError{"there is nothing in " + url};
    // When space fails, it reports the largest possible number as available, so the check below
    // passes. Otherwise a response of 10 MB with 50 MB to leave free needs 60 MB.
    std::error_code ignored;  // then there seems to be room
    // Pictures are hardly smaller when packed.
    if (fs::space(fs::path(localPath).parent_path(), ignored).available < control.RoomToLeave + response.Data.size())
        return DownloadError{localPath + ": " + std::strerror(ENOSPC), ENOSPC};
    // Stands in the same folder, so the rename stays within one file system and replaces the
    // target in one step. A part left behind by a crash belongs to no item, and DeleteUnused
    // removes it at the next Start.
    const std::string part = localPath + ".part";
    if (auto error = Unpack(response.Data, part)) {
        fs::remove(part, ignored);
        return error;
    }
    errno = 0;
    if (std::rename(part.c_str(), localPath.c_str()) != 0) return DiskError(localPath);
    return std::nullopt;
}

void TellOutcome(const BundleUrls& item, const DownloadControl& control, const std::optional<DownloadError>& error) {
    if (!error) {
        // False says that the file wasn't simply found by Start; BundleFinder::Find passes true
        // for that.
        if (control.OnItemFinished) control.OnItemFinished(item, false);
        return;
    }
    LogLater("error=bundle_download_failure, url=" + item.PreferredUrl + ", exception=\"" + error->message + "\"",
             DBG::ERROR);
    if (control.OnFailure) control.OnFailure(item, *error);
}

// Returns the first one that may be fetched. If there is none, isEmpty says whether none will follow.
std::optional<MissingBundle> TakeNext(BundleRun& run, bool& isEmpty) {
    const std::lock_guard guard(run.lock);
    // Nothing is queued once the threads run, so an empty queue stays empty and the thread can
    // end. Entries without permission leave this false, and the thread waits instead.
    isEmpty = run.queue.empty();
    const auto next = std::ranges::find_if(run.queue, [&run](const MissingBundle& missing) {
        // One item with permission is enough to fetch the file for all that wait for it.
        // HasPermission is called with the lock held.
        return std::ranges::any_of(missing.items, [&run](int32_t item) { return run.control->HasPermission(item); });
    });
    if (next == run.queue.end()) return std::nullopt;
    MissingBundle taken = std::move(*next);
    run.queue.erase(next);
    return taken;
}

void WaitForPermission(const DownloadControl& control) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    // Nobody notifies and the condition stays false, so this ends after the interval or at a stop
    // request, whichever comes first.
    std::condition_variable_any().wait_for(lock, control.Stop(), PERMISSION_CHECK, [] { return false; });
}

void FetchMissing(BundleRun& run, const MissingBundle& missing) {
    // The items share one target file, so the first one's address serves for all of them.
    const BundleUrls& first = run.items[static_cast<size_t>(missing.items.front())];
    LogLater("[BUNDLE] Downloading url=" + first.PreferredUrl + " idx=" + std::to_string(missing.items.front()),
             DBG::INFO);
    const auto error = Fetch(first.PreferredUrl, missing.job->LocalPath, *run.control);
    // A download that was broken off on purpose isn't a failure, so no callback hears of it.
    if (error && run.control->Stop().stop_requested()) return;
    // Set before the callbacks, so that they find the job complete.
    if (!error) missing.job->IsComplete = true;
    for (const int32_t item : missing.items) TellOutcome(run.items[static_cast<size_t>(item)], *run.control, error);
}

void DownloadLoop(BundleRun& run, int32_t number) {
    // An exception that left the thread's function would end the whole process.
    try {
        bool isEmpty = false;
        // Threads is read again before each file: lowered from 4 to 2, it ends threads 2 and 3
        // once they finish what they are fetching. Raising it starts no new ones.
        while (number < run.control->Threads && !isEmpty) {
            if (const auto missing = TakeNext(run, isEmpty))
                FetchMissing(run, *missing);
            else if (!isEmpty)
                WaitForPermission(*run.control);
        }
    } catch (const std::exception& error) {
        LogLater(std::string("[BUNDLE] Exception caught in DownloadLoop! ex=") + error.what(), DBG::ERROR);
    }
}

// The places where an item's file may be, in the order in which they are tried: under the
// preferred name, under the name that results with a slash before the address, and under the name
// of the other address, if there is one.
struct BundlePaths {
    std::string preferred, older, other;
    BundlePaths(const std::string& root, const BundleUrls& item)
        : preferred(root + BundleDownloader::BundleNameFromUrl(item.PreferredUrl)),
          older(root + BundleDownloader::BundleNameFromUrl("/" + item.PreferredUrl)),
          other(item.OtherUrl.empty() ? "" : root + BundleDownloader::BundleNameFromUrl(item.OtherUrl)) {}
};

// Finds out what is there, and what isn't.
class BundleFinder {
  public:
    // Counts every file in the folder as unused at first; Find crosses out those that an item
    // claims. Errors are swallowed, so a folder that can't be read looks empty.
    BundleFinder(BundleRun& run, const std::string& folderName)
        : m_run(run), m_root(BundleDownloader::BundleFolder() + "/" + folderName + "/") {
        std::error_code error;
        fs::create_directories(m_root, error);
        for (const auto& entry : fs::directory_iterator(m_root, error))
            if (entry.is_regular_file(error)) m_unused.insert(entry.path().string());
    }

    std::shared_ptr<BundleJob> Find(int32_t index, std::deque<BundleUrls>& toReplace) {
        const BundleUrls& item = m_run.items[static_cast<size_t>(index)];
        // Start still adds the null to its list, so that jobs and items keep the same positions.
        if (item.PreferredUrl.empty()) return nullptr;
        const BundlePaths paths(m_root, item);
        // Must come before MakeJob. A file that an earlier item claimed is no longer among the
        // unused ones, so MakeJob would take it for missing.
        std::shared_ptr<BundleJob> job = FindShared(paths);
        if (!job) job = MakeJob(item, paths);
        if (!job->IsComplete) {
            Queue(job, index);
        } else {
            m_unused.erase(job->LocalPath);
            // The other variant will do for now, but the caller learns that the preferred one is
            // still to be fetched. Splash pictures stay as they are.
            if (!item.IsSplash && job->LocalPath == paths.other) toReplace.push_back(item);
            // Called before Start returns, on its caller's thread.
            if (m_run.control->OnItemFinished) m_run.control->OnItemFinished(item, true);
        }
        m_jobs[job->LocalPath] = job;
        return job;
    }

    // Right only after Find has run for all items, since files not claimed by then are deleted.
    void DeleteUnused() const {
        for (const std::string& path : m_unused) {
            std::error_code error;
            fs::remove(path, error);
            if (error) DBG::Log("Failed to delete unneeded bundle: " + path, DBG::ERROR);
        }
    }

  private:
    std::shared_ptr<BundleJob> FindShared(const BundlePaths& paths) const {
        for (const std::string& path : {paths.preferred, paths.older, paths.other})
            if (const auto known = m_jobs.find(path); known != m_jobs.end()) return known->second;
        return nullptr;
    }
    std::shared_ptr<BundleJob> MakeJob(const BundleUrls& item, const BundlePaths& paths) const {
        auto job = std::make_shared<BundleJob>();
        // Stays the path if none of the files exists, and is then the target of the download.
        job->LocalPath = paths.preferred;
        for (const std::string& path : {paths.preferred, paths.older, paths.other}) {
            if (!m_unused.contains(path)) continue;
            job->LocalPath = path;
            job->IsComplete = true;
            break;
        }
        const bool isOther = job->IsComplete && job->LocalPath == paths.other;
        // Goes by the address of the variant that is really there, as the two may be of different
        // kinds.
        job->IsRVGBundle = (isOther ? item.OtherUrl : item.PreferredUrl).ends_with(".bundle");
        return job;
    }
    // Each file once, for all who need it.
    void Queue(const std::shared_ptr<BundleJob>& job, int32_t index) {
        // Needs no lock, because the threads start later. A job that is already queued gets one
        // more waiting item.
        const auto known = std::ranges::find(m_run.queue, job, &MissingBundle::job);
        if (known == m_run.queue.end())
            m_run.queue.push_back({job, {index}});
        else
            known->items.push_back(index);
    }

    BundleRun& m_run;
    std::string m_root;
    std::set<std::string> m_unused;
    std::map<std::string, std::shared_ptr<BundleJob>> m_jobs;
};

}  // namespace

BundleDownloader::Jobs BundleDownloader::Start(const std::string& folderName, std::vector<BundleUrls> items,
                                               const std::shared_ptr<DownloadControl>& control,
                                               std::deque<BundleUrls>& toReplace) {
    const auto run = std::make_shared<BundleRun>();
    run->items = std::move(items);
    run->control = control;
    BundleFinder finder(*run, folderName);
    Jobs jobs;
    // Does all the looking before any thread starts, so the finder can use the queue freely and
    // may end with this function.
    for (size_t i = 0; i < run->items.size(); ++i) jobs.push_back(finder.Find(static_cast<int32_t>(i), toReplace));
    finder.DeleteUnused();
    const int32_t threads = run->queue.empty() ? 0 : control->Threads.load();
    // Set before the first thread starts. Counted up by the threads themselves, it could read 0
    // while some had yet to begin.
    control->RunningThreads = threads;
    for (int32_t number = 0; number < threads; ++number)
        std::thread([run, number] {
            DownloadLoop(*run, number);
            --run->control->RunningThreads;
        }).detach();  // RunningThreads is the way to wait for them
    return jobs;
}

BundleDownloader::Jobs BundleDownloader::StartSplash(const std::string& folderName,
                                                     const std::vector<std::string>& addresses,
                                                     std::shared_ptr<DownloadControl> control) {
    std::vector<BundleUrls> items;
    for (const std::string& address : addresses)
        items.push_back({static_cast<int32_t>(items.size()), address, {}, true});
    if (!control) control = std::make_shared<DownloadControl>();
    std::deque<BundleUrls> toReplace;
    return Start(folderName, std::move(items), control, toReplace);
}

// Fetches one item on the caller's thread and returns when it is done. Without a job, it either
// does nothing or, if returnOnEmptyJob is false, derives the path from the address.
void BundleDownloader::DownloadBundle(const BundleUrls& item, const DownloadControl& control, bool returnOnEmptyJob,
                                      BundleJob* job) {
    if (!job && returnOnEmptyJob) return;
    // Already there, so it counts as a success without a transfer, and the callback is still
    // called.
    if (job && job->IsComplete) return TellOutcome(item, control, std::nullopt);
    const auto error =
        Fetch(item.PreferredUrl, job ? job->LocalPath : GetGameBundlePathForUrl(item.PreferredUrl), control);
    if (!error && job) job->IsComplete = true;
    TellOutcome(item, control, error);
}

}  // namespace game
