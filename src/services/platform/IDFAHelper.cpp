/*
 * Shows the opt-in popup and spreads its answer: the time goes to the player model, a refusal to
 * analytics, and the refusal flag to the device's local data. CanShowAdTrackingPrompt reads that
 * flag, but ShowIngamePrompt doesn't test it, so the caller has to ask first.
 */
#include "services/platform/IDFAHelper.h"

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/LocalData.h"
#include "player/PlayerModel.h"
#include "services/analytics/events/AdEvents.h"
#include "services/platform/windows/WinMgrPlatform.h"

namespace game {

namespace {

constexpr const char* IDFA_TEXT = "idfa_ingame_prompt_description";

void HandleIngameIDFAResponse(const std::string& location, bool accepted, const IDFAHelper::Action& onComplete) {
    constexpr int32_t DENIED = 2;
    Main::pm()->LastIdfaPopupTimestamp = Main::getUnwarpedTime();
    if (!accepted) Analytics::GetEvent<AdTrackingTransparencyEvent>().TrackPromptResponse(location, DENIED, IDFA_TEXT);
    // Runs before the flag is changed, so a callback that calls CanShowAdTrackingPrompt still gets
    // the earlier state.
    if (onComplete) onComplete();
    if (LocalData* settings = Main::Context().localData.get()) {
        // Accepting also clears an earlier refusal.
        settings->HasDeniedInGameIdfaPrompt = !accepted;
        settings->Save();
    }
    Main::SavePlayerModel();
}

}  // namespace

bool IDFAHelper::CanShowAdTrackingPrompt() {
    // Without local data there is no recorded refusal, so the prompt is allowed.
    return !Main::Context().localData || !Main::Context().localData->HasDeniedInGameIdfaPrompt;
}

void IDFAHelper::ShowIngamePrompt(Action onComplete, const std::string& location) {
    const auto text = [](const char* id) { return MiscMessageMgr::GetWithLoc(id); };
    WinMgr::ShowOptInPopup([location, onComplete = std::move(onComplete)](
                               bool accepted) { HandleIngameIDFAResponse(location, accepted, onComplete); },
                           text("idfa_ingame_prompt_title"), text(IDFA_TEXT), text("action_continue"), {});
}

}  // namespace game
