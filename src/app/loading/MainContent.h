#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "app/Main.h"
#include "engine/Callback.h"
#include "engine/Task.h"

namespace game {
enum class LoadingGate : int32_t;
}  // namespace game

namespace game::Main {

// --- configuration, texts, bundles: in src/content
// Reads the configuration step by step. Downloads the minor version if one is given; otherwise it uses this device's
// copy if that is valid. Sets initConfigsComplete on success, and tells the player of a failure.
engine::Task InitConfigs(std::optional<int32_t> newMinorVersion);
engine::Task InitLocalization(std::string fileName, bool resetForConfig, int64_t fileSize);
void OnLocLoadFailed(int32_t systemError);
void GatherPermissions();
void InitAssets();
void RenewPictures();  // those whose newer version has been downloaded
bool HasPermission(DownloadGate gate);
bool IsBundleGate(DownloadGate gate, LoadingGate& loadingGate);
void ChangePermission(DownloadGate gate, bool permission);
void ChangeEventDownloadPermission(bool permission);
void RememberEventPermission(bool permission);  // stored with the player; otherwise it ends with the next login
std::string GetMegabytesText(int64_t bytes);    // as prompts show a download's size
bool ShouldPromptForPreload();
bool ShouldPromptForOffRails();
bool ShouldPromptForEvent();
bool ShouldPauseForBundleDownload();
void BundleSyncTick();  // once per fixed step, first
void LateAssetsInited();
using GateSizes = std::vector<std::pair<DownloadGate, int64_t>>;
void HardPromptForDownload(const GateSizes& gates, engine::Callback<> OnConfirm);
void PromptSoftly();
void OnConfirmPreload();
void OnConfirmOffRails();
void OnConfirmEvent(bool isChecked);
void OnDenySoftPrompt();
void OnDenySoftPrompt(bool isChecked);
void OnDenyHardPrompt();
void OnAssetBundlesFailed(const std::string& error, int32_t systemError);
void OnWriteTextFileFailed(int32_t systemError);

}  // namespace game::Main
