/*
 * Describes the device as parameters of a record: its model, system and strength, and on request
 * the versions of system, build and data. AddDeviceInfo changes just the call it is given and
 * leaves sending to the caller.
 */
#include "services/analytics/DeviceInfo.h"

#include <algorithm>

#include "app/Main.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "content/gameconfig/BuildVersion.h"
#include "core/text/ExtensionsText.h"
#include "engine/Device.h"
#include "services/analytics/AnalyticsCall.h"

namespace game {

std::string DeviceModelForRecords() {
    std::string model = engine::Device::Model();
    std::ranges::replace(model, ',', '_');
    return model;
}

void AddDeviceInfo(OmniataCall& call, bool hasVersions) {
    const auto strength = [](bool isLow) { return isLow ? "Low" : "High"; };
    bool lowMemory = false, lowCPU = false, lowGPU = false, isSupported = false;
    ScalabilityMgr::GetLowEndDeviceState(lowMemory, lowCPU, lowGPU, isSupported);
    const std::string system = engine::Device::OperatingSystem();
    call.Set({{"device", DeviceModelForRecords()},
              {"os", "Android"},
              {"os_version", system},
              {"memory", strength(lowMemory)},
              {"cpu", strength(lowCPU)},
              {"gpu", strength(lowGPU)}});
    if (!hasVersions) return;
    // Cuts the system's text before its second point, so that patch releases fall together:
    // "Android OS 8.1.0" becomes "Android OS 8.1". A text with fewer than two points, such as
    // "Android OS 9", is kept whole.
    const int32_t secondPoint = Extensions::NthIndexOf(system, '.', 2);
    call.Set({{"major_version", secondPoint < 0 ? system : system.substr(0, static_cast<size_t>(secondPoint))},
              {"asset_quality", ScalabilityMgr::IsLowEndDevice() ? "SD" : "HD"},
              {"supported", isSupported},
              {"version", BuildVersion::MasterVersionString()},
              {"data_version", Main::GetDataVersion(false)}});
}

}  // namespace game
