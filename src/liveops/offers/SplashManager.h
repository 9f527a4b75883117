#pragma once

#include <cstdint>

#include "core/collections/SmallerDictionary.h"
#include "engine/Pending.h"

namespace game {

// Pictures of promotions and events that are downloaded beside the game.
struct SplashManager {
    PENDING("pictures of promotions");
    explicit SplashManager(const char* /*folder*/) {}
    static void Terminate() {}
    bool IsInitialized() const { return false; }
    bool IsReady() const { return true; }
    int64_t GetDownloadSize() const { return 0; }
    void Download(const SmallerDictionary<std::string, int64_t>& /*sizesByAddress*/) {}
    void ChangePermission(bool) {}
};

}  // namespace game
