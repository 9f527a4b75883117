/*
 * Keeps a handful of settings as one JSON text, either in the engine's preferences or in a file.
 * Init binds Sync to the config manager, which then walks the same fields for defaults, reading
 * and writing. Load goes from the stored text through ReadJson to ReadVars, and Save goes from
 * WriteVars through JsonSerialize back to the same place, which both take from the members that
 * Init set.
 */
#include "core/io/LocalData.h"

#include <filesystem>

#include "core/io/IOUtil.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "engine/Preferences.h"

namespace game {

void LocalData::Init(SaveLocation saveLocalConfig) {
    Init(saveLocalConfig, "LocalConfig", IOUtil::GetLocalFilePath("LocalConfig.json", "PersistentDataFiles"));
    // Defaults must not replace what may only be unreadable just now.
    if (Load()) Save();
}

void LocalData::Init(SaveLocation saveLocation, std::string_view key, std::string_view configFileName) {
    Uninit();
    mSaveLocation = saveLocation;
    mStoredSettingsKeyString = key;
    mConfigFileName = configFileName;
    // Both callbacks capture this, so they are good only for this object at this address. They
    // must be in place before ResetVars, which does nothing without a sync callback.
    mLocalConfigManager.Init([this](LocalConfigManager& manager) { Sync(manager); }, [this] { Save(); });
    ResetVars();
}

void LocalData::Uninit() {
    // The fields keep their values, and with the callbacks gone ResetVars no longer reaches them
    // until the next Init.
    mSaveLocation = SaveLocation::NONE;
    mStoredSettingsKeyString.clear();
    mConfigFileName.clear();
    mLocalConfigManager.Uninit();
}

// The names are the keys of the stored text. Renaming one makes an older save fall back to that
// field's default.
void LocalData::Sync(LocalConfigManager& configManager) {
    configManager.SyncVar(AllianceResearch_LastKnownAllianceData, "AllianceResearch_LastKnownAllianceData", nullptr);
    configManager.SyncVar(LastKnownRecruitFriendData, "LastKnownRecruitFriendData", nullptr);
    configManager.SyncVar(HasDeniedInGameIdfaPrompt, "HasDeniedInGameIdfaPrompt", false);
    configManager.SyncVar(LastWarSeasonEventIdSeen, "LastWarSeasonEventIdSeen", "");
}

// False when there is a stored text that can't be read.
bool LocalData::ReadStoredText(std::string& text) const {
    if (mSaveLocation == SaveLocation::STORED_SETTINGS && !mStoredSettingsKeyString.empty()) {
        text = engine::Preferences::GetText(mStoredSettingsKeyString);
        if (text.empty()) DBG::Log("LocalConfig.Load(): jsonString in StoredSettings is empty or null.");
    } else if (mSaveLocation == SaveLocation::FILESYSTEM && !mConfigFileName.empty()) {
        std::error_code ignored;
        if (!std::filesystem::exists(mConfigFileName, ignored)) {
            DBG::Log("LocalConfig.Load(): Log file \"{0}\" doesn't exist!", mConfigFileName);
            // A missing file counts as success with an empty text, so on a first start Init goes
            // on to store the defaults.
            return true;
        }
        auto stored = IOUtil::ReadTextFile(mConfigFileName);
        if (!stored) {
            DBG::Log("LocalConfig.Load():  Exception! We are nuking the config, ex: {0} can't be read", DBG::ERROR,
                     DBG::Main, mConfigFileName);
            return false;
        }
        text = std::move(*stored);
        if (text.empty()) {
            DBG::Log("LocalConfig.Load(): jsonString in file \"{0}\" is empty or null.", mConfigFileName);
        }
    }
    return true;
}

bool LocalData::Load() {
    // Defaults come first, so a failure below doesn't leave values from an earlier load.
    ResetVars();
    std::string text, error;
    if (!ReadStoredText(text)) return false;
    if (text.empty()) return true;
    JsonValue stored;
    if (!ReadJson(text, stored, error)) {
        DBG::Log("LocalConfig.Load(): JsonReader.Deserialize Exception=\"{0}\"", DBG::ERROR, DBG::Main, error);
        return false;
    }
    // A single field that is missing or doesn't fit takes its default and is logged, without
    // making the whole load fail.
    mLocalConfigManager.ReadVars(stored);
    return true;
}

bool LocalData::Save() {
    JsonValue stored;
    mLocalConfigManager.WriteVars(stored);
    const std::string text = Util::JsonSerialize(stored);
    // An empty text counts as a failure and isn't stored, which leaves an earlier save as it is.
    bool done = !text.empty();
    if (done && mSaveLocation == SaveLocation::STORED_SETTINGS && !mStoredSettingsKeyString.empty()) {
        engine::Preferences::SetText(mStoredSettingsKeyString, text);
        done = engine::Preferences::Save();
    } else if (done && mSaveLocation == SaveLocation::FILESYSTEM && !mConfigFileName.empty()) {
        done = IOUtil::WriteTextFile(mConfigFileName, text);
    }
    if (!done) DBG::Log("LocalConfig.Save():  Exception! {0}", DBG::INFO, DBG::Main, "The settings weren't stored.");
    return done;
}

void LocalData::SaveIfQueued() {
    // The flag is cleared only after a save that worked, so a failed one is tried again at the
    // next call.
    if (m_queuedSave && Save()) m_queuedSave = false;
}

}  // namespace game
