#pragma once

#include <string>

namespace game {

class OmniataCall;

std::string DeviceModelForRecords();  // without commas

// What records of starts, logins and errors tell of the device; `hasVersions` adds the build's and the system's.
void AddDeviceInfo(OmniataCall& call, bool hasVersions);

}  // namespace game
