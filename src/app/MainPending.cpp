#include "app/Main.h"
#include "app/MainContext.h"
#include "engine/Pending.h"
#include "engine/Task.h"

// What the application object can't do yet. Each operation leaves this file when it gets a source of its own.
namespace game {

PENDING("content: texts, graphics bundles and their download gates");

engine::Task Main::InitLocalization(std::string, bool, int64_t) {
    Context().initLocComplete = true;
    co_return;
}

void Main::GatherPermissions() {}
void Main::InitAssets() {}

void Main::BundleSyncTick() {
    Context().initAssetsComplete = Context().initLateAssetsComplete = true;
}

void Main::OnWriteTextFileFailed(int32_t) {}

bool Main::ShouldPauseForBundleDownload() {
    return false;
}

}  // namespace game
