/*
 * Runs a settings object's sync callback once per operation, under a mode that tells SyncVar
 * whether to reset, read or write. ReadVars and WriteVars lend the caller's JSON value to that one
 * run through a pointer and clear it afterwards. Without a callback from Init a run does nothing.
 */
#include "core/io/LocalConfigManager.h"

#include "core/log/DBG.h"

namespace game {

void LocalConfigManager::Init(SyncCallback syncCallback, SaveAllCallback saveAllCallback) {
    mSyncCallback = std::move(syncCallback);
    mSaveAllCallback = std::move(saveAllCallback);
    mSyncMode = SyncMode::NONE;
    mNumItems = 0;
    mReadDict = nullptr;
    mWriteDict = nullptr;
}

void LocalConfigManager::Run(SyncMode mode) {
    if (!mSyncCallback) return;
    // A reset counts the items anew; reading and writing leave the count as it was.
    if (mode == SyncMode::RESET_VARS) mNumItems = 0;
    mSyncMode = mode;
    mSyncCallback(*this);
    // Back to NONE, so that a SyncVar call outside a run changes nothing.
    mSyncMode = SyncMode::NONE;
}

void LocalConfigManager::ReadVars(const JsonValue& readDict) {
    mReadDict = readDict.IsMap() ? &readDict : nullptr;
    Run(SyncMode::READ_VARS);
    mReadDict = nullptr;
}

void LocalConfigManager::WriteVars(JsonValue& writeDict) {
    writeDict.BecomeMap();
    mWriteDict = &writeDict;
    Run(SyncMode::WRITE_VARS);
    mWriteDict = nullptr;
}

bool LocalConfigManager::SaveAll() {
    if (mSaveAllCallback) mSaveAllCallback();
    return static_cast<bool>(mSaveAllCallback);
}

bool LocalConfigManager::ReadClassOrStructFromString(const JsonValue& stored, JsonValue& value) {
    std::string error;
    // A null text gives false, as does text that ReadJson rejects. The parse error is dropped
    // here; SyncVar logs the misfit.
    const std::string* text = stored.AsText();
    return text && ReadJson(*text, value, error);
}

void LocalConfigManager::LogMissing(std::string_view key, std::string_view defaultText) {
    DBG::Log("UserConfig: Var field \"{0}\" doesn't exist in dictionary.  Using default value {1} instead.", DBG::INFO,
             DBG::Main, key, defaultText);
}

void LocalConfigManager::LogMisfit(std::string_view key, const char* type, std::string_view defaultText) {
    DBG::Log(
        "UserConfig: Var field \"{0}\" exception when converting to \"{1}\". Exception: \"{2}\". Using default value "
        "{3} instead.",
        DBG::WARN, DBG::Main, key, type, "The value doesn't fit.", defaultText);
}

}  // namespace game
