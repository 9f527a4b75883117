#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "core/collections/SmallerDictionary.h"
#include "engine/Ref.h"

namespace game {

class BundleJob;

// Pictures of promotions and events, which the server names by their addresses. One list of them at a time is
// downloaded, file by file, into a folder of its own.
class SplashManager {
  public:
    using Sizes = SmallerDictionary<std::string, int64_t>;  // bytes by address
    // Called on the main thread with the finished file.
    using OnComplete = std::function<void(const std::string& address, const std::shared_ptr<BundleJob>& job)>;

    explicit SplashManager(const char* folder);
    ~SplashManager();
    SplashManager(SplashManager&& other) noexcept = default;
    SplashManager& operator=(SplashManager&& other) noexcept;

    // Replaces the current list, whose other files are deleted.
    void Download(const Sizes& sizesByAddress);
    void ChangePermission(bool isPermitted);
    // Returns the file if it has been downloaded. Otherwise returns null and calls onComplete when it arrives: once for
    // each owner, and not after the owner's destruction.
    std::shared_ptr<BundleJob> GetJob(const std::string& address, const engine::Referable* owner,
                                      OnComplete onComplete);

    bool IsInitialized() const;       // a list was started
    bool IsReady() const;             // and is complete
    int64_t GetDownloadSize() const;  // that is still missing

    void Terminate();
    void WaitForTermination();

  private:
    struct Run;
    struct Requests;

    std::string m_folder;
    bool m_hasPermission = false;
    std::shared_ptr<Run> m_run;  // none before the first list
    std::shared_ptr<Requests> m_requests;
};

}  // namespace game
