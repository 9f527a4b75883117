#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "app/Main.h"

namespace game {
class JsonValue;
}  // namespace game

namespace game::Main {

// Login, and what leads to a new one (MainLogin.cpp, MainLoginComplete.cpp, MainRestart.cpp).
void SingleLogin();
void SingleLoginCallback(int32_t status, std::shared_ptr<const JsonValue> reply);
void CompleteLogin(std::shared_ptr<const JsonValue> reply, bool newUser);
void StopLogin();        // ends what the last start has begun, up to the loading of the city, and closes its alerts
void StartHeartbeats();  // the player's, and that of the world war
std::string GetDeviceId();
const JsonValue* AnalyticsEnrichment();  // null until it arrives
void ShowAppUpdateScreen(std::string_view extraTitle = {});
void SetNeedsUpdate();
void StopEverything();
void StopForPause();  // stops all tasks except the timers of Util::WaitSeconds and the like
void ShowServerMaintenanceScreen(const std::string& message);
void ServerMaintenanceButtonClicked(const std::string& button);
void ServerMaintenanceButtonCancel();
void CloseApplication();
void ForceReload();
void ForgetOffers();  // events and promotions: the next login tells them anew
void LoginAndKeepWorld();
void LoginByID(int32_t id, bool notFromTerminal);
void LoginAsNewPlayer(bool tutorial);
void LoginAtSpecificAge(int32_t age, const std::string& nation);
void OnLoadLocatedCountry(const JsonValue& result);
void AnalyticsEnrichmentCallback(int32_t status, const JsonValue& data);
void InitLeagueRankings();
void SendLoginStats();
void SendNewPlayerStats();
void InitVersioningSystem(Action OnComplete);

}  // namespace game::Main
