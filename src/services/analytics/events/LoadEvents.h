#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "services/analytics/AnalyticsEvent.h"

namespace game {

// How long each step of a cold start takes. After a soft reset nothing is measured.
class LoadStepEvent : public AnalyticsEventOf<"om_funnel_load"> {
  public:
    void StartClock();
    void BeginLoading();
    void PassStep(std::string_view name);
    void FinishLoading();
    // For steps that are only reported while a cold start is measured.
    static void PassOpenStep(std::string_view name);

  private:
    int64_t startTime = 0, previousStepTime = 0;  // milliseconds
    bool hasTime = false, isLoading = false;
};

// A login that has led to a city. "load_type" is hard_reset, soft_reset or install.
class LoginEvent : public AnalyticsEventOf<"om_load"> {
  public:
    LoginEvent() { LoginType("hard_reset"); }
    void LoginType(std::string_view type) { Call.Set("load_type", type); }
    void Login(const std::string& deepLinkUrl);
};

class ErrorEvent : public AnalyticsEventOf<"om_error"> {
  public:
    void Error(std::string_view type, std::string_view source, std::string_view detail);
};

}  // namespace game
