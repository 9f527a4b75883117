/*
 * Measures a cold start step by step, and reports logins and errors together with details of the
 * device. StartClock and BeginLoading each set one flag, and PassStep and FinishLoading do nothing
 * until both are set. Each step gives the time since the step before it, while the finish gives
 * the whole time since StartClock.
 */
#include "services/analytics/events/LoadEvents.h"

#include <fmt/format.h>

#include <functional>
#include <random>

#include "engine/Clock.h"
#include "engine/Device.h"
#include "liveops/store/VipBonusConfig.h"
#include "services/analytics/DeviceInfo.h"
#include "services/analytics/Omniata.h"
#include "world/citizens/CitizenManager.h"

namespace game {

namespace {

// Scaled before the cast, so that parts of a second survive: 12.3456 seconds become 12345.
int64_t StartMilliseconds() {
    return static_cast<int64_t>(engine::Clock::RealTime() * 1000);
}

std::string MakeSessionCode() {
    static std::random_device random;
    // The mask clears the top bit of the random number, so bit 31 of the code comes from the
    // user's hash alone.
    const auto user = static_cast<uint32_t>(std::hash<std::string>()(Omniata::Instance().UserCode()));
    return fmt::format("{:02x}", (random() & 0x7fffffff) ^ user);
}

}  // namespace

void LoadStepEvent::StartClock() {
    hasTime = true;
    startTime = previousStepTime = StartMilliseconds();
}

void LoadStepEvent::BeginLoading() {
    isLoading = true;
    AddDeviceInfo(Call, true);
    Call.Set({{"session_code", MakeSessionCode()},
              {"wifi", engine::Device::Reachability() == engine::Device::Network::Local}});
}

void LoadStepEvent::PassStep(std::string_view name) {
    if (!hasTime || !isLoading) return;
    const int64_t now = StartMilliseconds();
    // With the previous step at 5000 and now at 5320, the value is "320ms".
    Call.Set("step_" + std::string(name), std::to_string(now - previousStepTime) + "ms");
    // Only this mark moves on. startTime stays, because the total is counted from it.
    previousStepTime = now;
    Call.Send({.immediate = true, .printEvent = false});
}

void LoadStepEvent::PassOpenStep(std::string_view name) {
    // Without a measurement in progress the step is dropped.
    if (Analytics::IsInProgress<LoadStepEvent>()) Analytics::GetEvent<LoadStepEvent>().PassStep(name);
}

void LoadStepEvent::FinishLoading() {
    if (!hasTime || !isLoading) return;
    FinishWithoutPlayer({{"total", StartMilliseconds() - startTime}, {"vip_level", VipBonusConfig::CurrentLevel()}},
                        {.immediate = true, .printEvent = false});
}

void LoginEvent::Login(const std::string& deepLinkUrl) {
    AddDeviceInfo(Call, true);
    Finish({{"available_citizens", CitizenManager::GetNumCitizensAvailable()},
            {"deep_link", deepLinkUrl},
            {"vip_level", VipBonusConfig::CurrentLevel()}});
}

void ErrorEvent::Error(std::string_view type, std::string_view source, std::string_view detail) {
    AddDeviceInfo(Call, false);
    FinishWithoutPlayer({{"error_type", type}, {"error_source", source}, {"error_detail", detail}},
                        {.immediate = true});
}

}  // namespace game
