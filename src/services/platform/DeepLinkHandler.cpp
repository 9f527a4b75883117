/*
 * Holds at most one link in a static state that the methods share: Open parses it, looks up its
 * action and tries it at once, and a link that can't run yet stays for a later ProcessDeepLink. A
 * newer link replaces the waiting one. Reset has to be followed by OnSoftResetComplete, because no
 * link opens between the two.
 */
#include "services/platform/DeepLinkHandler.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/loading/WinMgrLoading.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/events/LoadEvents.h"
#include "ui/popups/GlobalMessage.h"

namespace game {

namespace {

struct DeepLinkState {
    const DeepLinkAction* action = nullptr;
    DeepLinkParameters parameters;
    std::string url;
    bool isSoftReseting = false, wasReady = false;
};

DeepLinkState& Links() {
    static DeepLinkState state;
    return state;
}

// The result points into the registry's rows and is kept while the link waits, so those rows must
// stay where they are.
const DeepLinkAction* FindDeepLinkAction(const DeepLinkParameters& parameters) {
    const std::string* found = parameters.Find("type");
    const std::string type = found ? *found : std::string();
    for (const DeepLinkAction& action : DeepLinkActions::Rows())
        if (action.type == type) return &action;
    DBG::Log("No Deep Link Action matches the path: {0}", DBG::WARN, DBG::Main, type);
    return nullptr;
}

bool IsReadyForLinks() {
    return Main::Context().initializedWorld && Main::IsAtPeacefulHome() && !GlobalVars::isPossiblyIdle &&
           !Links().isSoftReseting && !WinMgr::IsLoadingWinActive();
}

}  // namespace

// Reads the parameters from the last part of the path. It stops at the first piece that isn't a pair, and for a
// repeated name the first value counts.
DeepLinkParameters DeepLinkHandler::GetParams(std::string_view url) {
    DeepLinkParameters parameters;
    // The query goes before the search for the last slash, since it may contain slashes itself:
    // "game/type=promo?from=a/b" becomes "game/type=promo", and then "type=promo".
    if (const size_t query = url.find('?'); query != url.npos && query > 0) url = url.substr(0, query);
    url.remove_prefix(url.rfind('/') + 1);  // the whole text without a slash
    while (true) {
        // Without another '&', find gives npos, which is larger than the size, so the piece
        // reaches to the end and the loop returns after it.
        const size_t end = std::min(url.find('&'), url.size());
        const std::string_view piece = url.substr(0, end);
        const size_t sign = piece.find('=');
        if (sign == piece.npos) return parameters;
        const std::string_view value = piece.substr(sign + 1);
        const std::string key(piece.substr(0, sign));
        // The value ends at a second '=': "a=b=c" gives "b" for "a".
        if (!parameters.ContainsKey(key)) parameters.Set(key, std::string(value.substr(0, value.find('='))));
        if (end == url.size()) return parameters;
        url.remove_prefix(end + 1);
    }
}

void DeepLinkHandler::Open(const std::string& url) {
    DeepLinkState& links = Links();
    links.url = url;
    links.parameters = GetParams(url);
    links.action = FindDeepLinkAction(links.parameters);
    ProcessDeepLink();
}

bool DeepLinkHandler::HasDeepLinkAction() {
    return Links().action != nullptr;
}

void DeepLinkHandler::ProcessDeepLink() {
    DeepLinkState& links = Links();
    if (!links.action || !IsReadyForLinks()) return;
    if (links.action->CanPerformAction && !links.action->CanPerformAction(links.parameters)) return;
    // The message doesn't use up the link, which stays in the state.
    if (RailsMgr::IsEnabled()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("deep_link_ftue_error"));
    // The link leaves the state before its action runs. An action that opens another link would
    // otherwise have that one wiped here, or could run its own a second time.
    const DeepLinkAction* action = std::exchange(links.action, nullptr);
    links.url.clear();
    action->DoAction(std::exchange(links.parameters, {}));
}

void DeepLinkHandler::Update() {
    const bool isReady = IsReadyForLinks();
    // Tries the link only on the change from not ready to ready. The exchange is skipped while
    // isReady is false, so the next line is needed to store that value.
    if (isReady && !std::exchange(Links().wasReady, isReady)) ProcessDeepLink();
    Links().wasReady = isReady;
}

void DeepLinkHandler::SendAnalytic() {
    Analytics::GetEvent<LoginEvent>().Login(Links().url);
    if (Main::pm() && Main::pm()->PlayerQualifiesForNewUserAnalytics())
        AdjustHandler::TrackEvent(AdjustHandler::EventType::Logins);
}

void DeepLinkHandler::Reset() {
    Links().isSoftReseting = true;
}

void DeepLinkHandler::OnSoftResetComplete() {
    Links().isSoftReseting = false;
}

}  // namespace game
