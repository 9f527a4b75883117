#include "server/transport/ServerTransportData.h"

#include <utility>

#include "config/settings/GlobalVarsBuiltIns.h"

namespace game {

ServerTransportData::ServerTransportData() : ServerTransportData(std::string()) {}

ServerTransportData::ServerTransportData(std::string name)
    : Name(std::move(name)),
      Retries(GlobalVars::MINOR_REQUEST_RETRIES),
      Timeout(GlobalVars::STANDARD_REQUEST_TIMEOUT_TIME) {}

void ServerTransportData::BecomeSave() {
    IsSave = RampsRetryDelay = true;
    Retries = ENDLESS;
}

}  // namespace game
