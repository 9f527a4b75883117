/*
 * Turns promotions into addresses on the game server's own site and hands banners, pages and the
 * purchase notice to Kite. showCrossPromo first asks the site by HTTP whether there is anything to
 * show and continues in showPromo only after a yes. showPromo checks that an address belongs to
 * the site before the player's data is appended.
 */
#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "core/io/RVGUtil.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/text/ExtensionsText.h"
#include "engine/net/Http.h"
#include "player/PlayerModel.h"
#include "server/ServerHVMREST.h"
#include "server/transport/ServerUrl.h"
#include "services/platform/CountryMgr.h"
#include "services/platform/Kite.h"
#include "services/platform/KiteHelper.h"

// Banners, promotion pages and the notice before a purchase in Japan.
namespace game {

namespace {

// The base is joined without a slash, so it has to end in one.
std::string PromotionSite() {
    return ServerHVMREST::GetBaseURL() + "promotion";
}

// Country and number are escaped because they stand inside a query. Without a player model the age
// is sent as 0.
std::string PromotionQuery() {
    return fmt::format("country={}&age={}&zelsn={}&os=a", EscapeUrl(CountryMgr::Country()),
                       Main::pm() ? Main::pm()->GetAge() : 0, EscapeUrl(KiteHelper::User().ZelSN));
}

}  // namespace

void KiteHelper::showBanner(int32_t group, Action OnComplete) {
    Kite::ShowBanner(group, std::move(OnComplete));
}

void KiteHelper::showCrossPromo() {
    // Without a base the address would be just "promotion", with no host to ask.
    if (ServerHVMREST::GetBaseURL().empty()) return;
    engine::HttpRequest request;
    request.url = PromotionSite() + "/promotionCheck?" + PromotionQuery();
    request.timeout = 10;
    engine::Http::Start(std::move(request), [](const engine::HttpTransfer& transfer) {
        JsonValue answer;
        std::string error;
        const bool isGood = transfer.Response().IsOk() && ReadJson(transfer.Response().body, answer, error);
        if (!isGood) return DBG::Log("The promotion check has no answer", DBG::WARN);
        if (RVGUtil::EqualsIgnoringCase(answer["promotion_yn"].ToText(), "y")) showPromo(PromotionSite(), {}, "0");
    });
}

// Opens only pages of the platform's own site, as the address contains the player's data. It never contains the token.
void KiteHelper::showPromo(const std::string& url, const std::string& title, const std::string& promoCode) {
    // The slash is part of the comparison: ".../promotion" and ".../promotion/a" pass,
    // ".../promotions" doesn't.
    if (url != PromotionSite() && !url.starts_with(PromotionSite() + "/"))
        return DBG::Log("A promotion leads to another site: {0}", DBG::WARN, DBG::Main, UrlForLog(url));
    // The "?" is added here, so the given address must come without a query of its own.
    Kite::ShowWeb(title, url + "?" + PromotionQuery() + "&pcode=" + EscapeUrl(promoCode));
}

void KiteHelper::showSettlementFund(const std::string& itemName, const std::string& itemPrice, Action OnComplete,
                                    ErrorAction OnError) {
    std::string price = itemPrice.empty() ? "0" : itemPrice;
    // Searching from the start again also finds a "JP" that an erasure has just joined: "JJPP"
    // becomes "JP" and then "". Each pass shortens the text by two, so the loop ends.
    for (size_t at = price.find("JP"); at != price.npos; at = price.find("JP")) price.erase(at, 2);
    Kite::ShowSettlementFund(itemName, price, [OnComplete, OnError](const ZelResult& result) {
        if (result.IsGood())
            OnComplete();
        else
            OnError(ToText(result.errorCode), result.errorText);
    });
}

}  // namespace game
