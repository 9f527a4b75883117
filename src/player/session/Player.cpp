/*
 * Sets up the logged-in account and keeps the device's choices in step with the local profile.
 * Init clears what belonged to the former account, reads the settings, takes the payer data from
 * the login reply and ends with the login callback. Each setter goes through ChangeSetting, so the
 * profile and the copy in memory change together.
 */
#include "player/session/Player.h"

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/WarSettings.h"
#include "core/io/IOUtil.h"
#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"
#include "player/session/PlayerStatusModel.h"
#include "server/ServerHVMREST.h"
#include "social/war/WarSeasonButtonConfig.h"

namespace game {

namespace {
// The player's choices that this device stores, with their keys in the profile.
constexpr const char *MUSIC = "music", *SOUND = "sound", *GOOGLE_PROMPT = "GooglePlayPrompt",
                     *PRELOAD = "PreloadPermission", *EVENT_LOC = "EventLocPermission";

void ChangeSetting(const char* key, bool& setting, bool value) {
    IOUtil::WriteBoolToLocalProfileRoot(key, value);
    setting = value;
}
}  // namespace

// The order matters: m_id must be set before LoadPayerData, which writes the id to the log. The
// name stays at the default until SetPlayerName is called.
void Player::Init(int32_t id, const JsonValue& data) {
    ResetInventory();
    m_dailyAlliance = {};
    m_allianceDailyReport = {};
    SaveLastProfileId(id);
    FillSettings();
    m_id = {id, DEFAULT_PLAYER_NAME};
    LoadPayerData(data);
    if (const auto& season = GlobalVars::WarSeasonButtonConfig) season->SubscribeToPopupEventChanges();
    PlayerLoginCallback(data);
}

void Player::LoadPayerData(const JsonValue& data) {
    // Starting from a fresh PayerData keeps the former account's values out and supplies the
    // fallbacks, such as "unknown" for a missing creation date.
    m_payer = {};
    const auto text = [&data](const char* key) { return data[key].ToText(); };
    // Only a text value counts. A missing "p", or text that does not parse as a boolean, leaves
    // hasPaid false.
    m_payer.hasPaid = data["p"].IsText() && ParseBool(text("p")).value_or(false);
    m_payer.creationDate = data["created"].ToText(m_payer.creationDate);
    m_payer.creationTimestamp = data["createdTimestamp"].ToLong();
    // The tier and the amount arrive as text; what does not parse as a number becomes 0.
    m_payer.tier = ParseNumber<int32_t>(text("tier")).value_or(0);
    m_payer.amount = ParseNumber<double>(text("pamt")).value_or(0);
    m_payer.lastPayment = data["lastp"].ToText(m_payer.lastPayment);
    // The flag is only raised here, so a reply without a pending attack does not lower it.
    if (data["pendingattack"].ToBool()) GlobalVars::isUnderAttack = true;

    // Payment amounts and times stay out of a log that may leave the device.
    std::string log = "[Player] Player logged in as " + std::to_string(id());
    // Logs a line only for a key that the reply contains, so a fallback value is not reported as
    // if it had been sent.
    const auto tell = [&](const char* key, const char* what, const std::string& value) {
        if (data.Has(key)) log += "\n[Player] Setting user " + std::string(what) + " with value: " + value;
    };
    tell("p", "as purchaser", m_payer.hasPaid ? "True" : "False");
    tell("created", "createdate", m_payer.creationDate);
    tell("createdTimestamp", "createtimestamp", std::to_string(m_payer.creationTimestamp));
    DBG::Log(log, DBG::INFO, DBG::Player);
}

void Player::PlayerLoginCallback(const JsonValue&) {
    DBG::AddEventHistory("playerlogin");
}

void Player::SaveLastProfileId(int32_t id) {
    IOUtil::SaveLastProfileId(ServerHVMREST::GetServerName(), Main::GetShaderMaxValue(), id);
}

void Player::FillSettings() {
    // The fallbacks come from a new ProfileSettings, not from m_settings, which may still hold the
    // former player's choices.
    const ProfileSettings defaults;
    m_settings.MusicEnabled = IOUtil::ReadBoolFromLocalProfileRoot(MUSIC, defaults.MusicEnabled);
    m_settings.SoundEnabled = IOUtil::ReadBoolFromLocalProfileRoot(SOUND, defaults.SoundEnabled);
    m_settings.GooglePlayPrompt = IOUtil::ReadBoolFromLocalProfileRoot(GOOGLE_PROMPT, defaults.GooglePlayPrompt);
    m_settings.PreloadPermission = IOUtil::ReadBoolFromLocalProfileRoot(PRELOAD, defaults.PreloadPermission);
    m_settings.EventLocPermission = IOUtil::ReadBoolFromLocalProfileRoot(EVENT_LOC, defaults.EventLocPermission);
}

void Player::SetMusicEnabled(bool on) {
    ChangeSetting(MUSIC, m_settings.MusicEnabled, on);
}
void Player::SetSoundEnabled(bool on) {
    ChangeSetting(SOUND, m_settings.SoundEnabled, on);
}
void Player::UpdateGooglePrompt(bool prompt) {
    ChangeSetting(GOOGLE_PROMPT, m_settings.GooglePlayPrompt, prompt);
}
void Player::SetPreloadPermission(bool permission) {
    ChangeSetting(PRELOAD, m_settings.PreloadPermission, permission);
}
void Player::SetEventLocBundlesPermission(bool permission) {
    ChangeSetting(EVENT_LOC, m_settings.EventLocPermission, permission);
}

}  // namespace game
