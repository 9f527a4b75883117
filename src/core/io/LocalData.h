#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/io/LocalConfigManager.h"
#include "core/io/LocalRecords.h"

namespace game {

// A few settings that outlive a restart and never go to the game server. Game code reads and assigns the fields, then
// calls QueueSave; the application stores a queued save when it pauses, loses focus, quits or restarts, and after each
// sync with the server.
class LocalData {
  public:
    enum class SaveLocation { NONE = 0, STORED_SETTINGS = 1, FILESYSTEM = 2 };

    std::optional<LastKnownAllianceLawData> AllianceResearch_LastKnownAllianceData;
    std::optional<game::LastKnownRecruitFriendData> LastKnownRecruitFriendData;
    bool HasDeniedInGameIdfaPrompt = false;
    std::string LastWarSeasonEventIdSeen;

    LocalData() = default;
    LocalData(const LocalData&) = delete;
    LocalData& operator=(const LocalData&) = delete;

    void Init(SaveLocation saveLocalConfig);  // loads, and saves when that went well
    void Init(SaveLocation saveLocation, std::string_view key, std::string_view configFileName);
    void Uninit();
    void ResetVars() { mLocalConfigManager.ResetVars(); }

    // False when something stored couldn't be read: the fields then have their defaults, and what is stored stays until
    // the next Save.
    bool Load();
    bool Save();
    void QueueSave() { m_queuedSave = true; }
    void SaveIfQueued();

    const LocalConfigManager& GetManager() const { return mLocalConfigManager; }

  private:
    void Sync(LocalConfigManager& configManager);
    bool ReadStoredText(std::string& text) const;

    SaveLocation mSaveLocation = SaveLocation::NONE;
    std::string mStoredSettingsKeyString;
    std::string mConfigFileName;
    LocalConfigManager mLocalConfigManager;
    bool m_queuedSave = false;
};

}  // namespace game
