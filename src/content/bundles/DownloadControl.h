#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <stop_token>
#include <string>
#include <vector>

namespace game {

// One file to fetch.
struct BundleUrls {
    int32_t ConfigIndex = 0;             // its place in the list that it comes from
    std::string PreferredUrl, OtherUrl;  // the other one: the same in an older form, which serves meanwhile
    bool IsSplash = false;
};

struct DownloadError {
    std::string message;
    int32_t systemError = 0;  // the errno value, if the disk caused the error
};

// Which files may be fetched, by their place in the list. Set on the main thread, asked on all.
class DownloadPermissions {
  public:
    explicit DownloadPermissions(size_t count) : m_granted(count) {}
    void Grant(size_t index) { m_granted[index] = true; }
    void Set(size_t index, bool isGranted) { m_granted[index] = isGranted; }
    bool Has(size_t index) const { return index >= m_granted.size() || m_granted[index]; }

  private:
    std::vector<std::atomic<bool>> m_granted;
};
using DownloadPermissionsPtr = std::shared_ptr<DownloadPermissions>;

// The state that all threads of a download share.
class DownloadControl {
  public:
    // Both are called on the thread that fetched the file, or, for a file that exists already, on the thread that
    // starts the download.
    std::function<void(const BundleUrls& item, bool preexisting)> OnItemFinished;
    std::function<void(const BundleUrls& item, const DownloadError& error)> OnFailure;
    // Thread n works as long as n is below this.
    std::atomic<int32_t> Threads = 1;
    std::atomic<int32_t> RunningThreads = 0;
    DownloadPermissionsPtr Permissions;  // none: everything may be fetched
    uintmax_t RoomToLeave = 25'000'000;  // bytes on the disk, so that the player's city can still be saved

    bool HasPermission(int32_t index) const { return !Permissions || Permissions->Has(static_cast<size_t>(index)); }
    void ReduceThreads(int32_t count);
    // Lets each thread finish the file that it is at.
    void Abort() { Threads = 0; }
    // Stops at once, and leaves files unfinished.
    void Cancel();
    std::stop_token Stop() const { return m_stop.get_token(); }

  private:
    std::stop_source m_stop;
};

}  // namespace game
