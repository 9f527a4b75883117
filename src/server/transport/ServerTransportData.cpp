/*
 * Gives a new request the limited retries and the standard timeout of the settings, and switches
 * it to endless retries on demand.
 */
#include "server/transport/ServerTransportData.h"

#include <utility>

#include "config/settings/GlobalVarsBuiltIns.h"

namespace game {

ServerTransportData::ServerTransportData() : ServerTransportData(std::string()) {}

ServerTransportData::ServerTransportData(std::string name)
    : Name(std::move(name)),
      Retries(GlobalVars::MINOR_REQUEST_RETRIES),
      Timeout(GlobalVars::STANDARD_REQUEST_TIMEOUT_TIME) {}

void ServerTransportData::AskUntilAnswered() {
    Retries = ENDLESS;
    RampsRetryDelay = true;
}

// IsSave also makes a temporary server error count as a failure, so the save is repeated.
void ServerTransportData::BecomeSave() {
    AskUntilAnswered();
    IsSave = true;
}

}  // namespace game
