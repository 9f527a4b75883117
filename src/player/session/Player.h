/*
 * Declares the logged-in player on top of the inventory: identity, payer data, device settings,
 * alliance models and the heartbeat that syncs with the server. Init fills the object at login,
 * after which the getters answer from memory. Setters for device settings also write to the local
 * profile. Popup changes found in replies are passed on through the two events.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/io/JsonValue.h"
#include "engine/Callback.h"
#include "engine/Task.h"
#include "player/session/PlayerInventory.h"
#include "server/PlayerID.h"
#include "server/ServerTypes.h"
#include "social/alliance/DailyAllianceModel.h"

namespace game {

// A forward declaration is enough here, since the class is only held and returned through
// pointers.
class PlayerStatusModel;

// The account that is logged in: who plays, whether that person pays, the device's settings, mail and inventory. It
// keeps the game in step with the server.
class Player : public PlayerInventory {
  public:
    static constexpr const char *DEFAULT_PLAYER_NAME = "default", *NO_PLAYER_NAME = " ";
    using PlayerBlobType = game::PlayerBlobType;
    // The values count up from 0, with GOLD_STOLEN as 0 and BONUS_NTG as 14. A new entry in the
    // middle would shift the numbers of those after it, so add at the end.
    enum class AttackHistoryEvent : int32_t {
        GOLD_STOLEN,
        FOOD_STOLEN,
        OIL_STOLEN,
        TROOPS_DESTROYED,
        DAMAGE,
        STARS,
        ATTACK_LENGTH,
        TACTICS_USED,
        TACTICS_USED_LEVELS,
        TRADE_GOODS_STOLEN,
        STAR_TYPES_EARNED,
        TROOPS_USED,
        REPLAY_COMMAND,
        REFUND,
        BONUS_NTG
    };

    enum class MessageType : int32_t { TextMsg };

    explicit Player(PlayerID id = {}) : m_id(std::move(id)) {}
    // data: the player's part of the login reply, or null.
    void Init(int32_t id, const JsonValue& data);
    const PlayerID& GetPlayerID() const { return m_id; }
    int32_t id() const { return m_id.id; }
    // Replaces only the name; the numeric id stays as Init or the constructor set it.
    void SetPlayerName(std::string name) { m_id.name = std::move(name); }
    // Refuses only the empty string. Length and characters are not looked at.
    static bool IsValidPlayerName(std::string_view name) { return !name.empty(); }
    void PlayerLoginCallback(const JsonValue& data);
    void PlayerLogoutCallback(const JsonValue&) {}

    // The player shares ownership of the model, and a new one replaces the old.
    void SetPlayerStatusModel(std::shared_ptr<PlayerStatusModel> model) { m_playerStatusModel = std::move(model); }
    // Null until a model is set. The plain pointer does not keep the model alive, so don't hold on
    // to it after the model may have been replaced.
    PlayerStatusModel* GetPlayerStatusModel() const { return m_playerStatusModel.get(); }

    const std::string& CreationDate() const { return m_payer.creationDate; }
    int64_t CreationTimestamp() const { return m_payer.creationTimestamp; }
    bool IsPayer() const { return m_payer.hasPaid; }
    int32_t PayTier() const { return m_payer.tier; }
    double PayAmount() const { return m_payer.amount; }
    const std::string& LastPaymentDate() const { return m_payer.lastPayment; }
    const std::string& ServerIdString() const { return m_serverIdString; }
    // The type needs its game:: prefix because the method has the same name and hides it inside
    // the class. The caller gets the player's own model and can change it; Init replaces its
    // content at login.
    game::DailyAllianceModel& DailyAllianceModel() { return m_dailyAlliance; }
    game::AllianceDailyReportModel& AllianceDailyReportModel() { return m_allianceDailyReport; }

    // --- choices made on this device; each is kept in its profile
    void FillSettings();
    bool IsMusicEnabled() const { return m_settings.MusicEnabled; }
    void SetMusicEnabled(bool on);
    bool IsSoundEnabled() const { return m_settings.SoundEnabled; }
    void SetSoundEnabled(bool on);
    bool GetGooglePrompt() const { return m_settings.GooglePlayPrompt; }
    void UpdateGooglePrompt(bool prompt);
    bool IsPreloadGranted() const { return m_settings.PreloadPermission; }
    void SetPreloadPermission(bool permission);
    bool IsEventLocBundlesGranted() const { return m_settings.EventLocPermission; }
    void SetEventLocBundlesPermission(bool permission);

    // --- heartbeat and sync (PlayerSync.cpp, PlayerSyncReply.cpp)
    static inline std::function<void(const JsonValue& reply)> eventPlaySync;  // sees every reply first
    void StartPlayerStatusModelHeartbeat();                                   // one at a time
    void ServiceHeartbeat();
    void Sync(int32_t playerId, bool ignoreSaleEvents);
    void PlayerSyncCallback(const JsonValue& data, bool isFirstSync);

    // The names of popups that a reply has added or removed.
    engine::Event<const std::vector<std::string>&> PopupEventsAdded, PopupEventsRemoved;

  private:
    // These defaults apply when the profile has no stored value: sound, music and the prompt start
    // on, while both permissions start off until granted.
    struct ProfileSettings {
        bool MusicEnabled = true, SoundEnabled = true, GooglePlayPrompt = true;
        bool PreloadPermission = false, EventLocPermission = false;
    };
    // The defaults double as fallbacks in LoadPayerData, which resets to them before it reads the
    // reply.
    struct PayerData {
        std::string creationDate = "unknown", lastPayment = "unknown";
        int64_t creationTimestamp = 0;
        bool hasPaid = false;
        int32_t tier = 0;
        double amount = 0;
    };
    void LoadPayerData(const JsonValue& data);
    static void SaveLastProfileId(int32_t id);
    engine::Task BeatForever();

    PlayerID m_id;
    std::shared_ptr<PlayerStatusModel> m_playerStatusModel;
    ProfileSettings m_settings;
    PayerData m_payer;
    std::string m_serverIdString;
    game::DailyAllianceModel m_dailyAlliance;
    game::AllianceDailyReportModel m_allianceDailyReport;
    // Declared last, so it is destroyed before the other members of this class.
    engine::TaskHandle m_heartbeat;
};

}  // namespace game
