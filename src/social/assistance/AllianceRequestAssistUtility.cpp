/*
 * Lets the player pay to help with an ally's speedup request. TryAssistSpeedupRequest checks the
 * request, fixes the price and asks for consent; PayForAssist has missing resources bought first;
 * SendAssist checks once more, takes the price, saves and calls the server. Between sending and
 * answer the request's id is kept in a shared set, which blocks a second help on it. A good answer
 * is merged into the alliance's request list.
 */
#include "social/assistance/AllianceRequestAssistUtility.h"

#include <algorithm>
#include <set>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/tags/ResourceEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerLaws.h"
#include "services/analytics/Analytics.h"
#include "social/alliance/AllianceModel.h"
#include "social/assistance/AllianceRequest.h"
#include "social/assistance/RefusedPayments.h"
#include "social/laws/AllianceLawMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilPriceTexts.h"
#include "world/market/windows/ResourcePurchaser.h"

namespace game {
namespace {

using SpeedupRequest = std::shared_ptr<AllianceSpeedupRequest>;

// Fixed before the popup opens and handed through the callbacks, so the player pays the amount
// that was shown, even if a cost worked out later would differ.
struct AssistPrice {
    TagEnum resource;
    int32_t amount;
};

struct AssistState {
    ResourcePurchaser purchaser;
    std::set<std::string> underWay;  // requests whose answer is still to come
};
// One state for the whole program, built on first use. It outlives the popups and server calls
// whose callbacks come back to it.
AssistState& Assists() {
    static AssistState s_state;
    return s_state;
}

void TellAboutAssist(const char* message) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(message));
}

// The first reason against it; null: the player may help.
const char* FindObjectionToAssist(const AllianceSpeedupRequest& request, const PlayerModel& player) {
    // The order decides which text the player sees if several reasons hold: a missing parliament
    // is told before anything about the request itself.
    if (!AllianceLawMgr::HasBuiltParliament()) return "alliance_speedup_assist_requires_parliament";
    if (request.IsExpired()) return "alliance_speedup_assist_failed";
    if (request.IsFulfilledToMax()) return "alliance_speedup_assist_failed_fulfilled";
    // The list of helps doesn't contain the player's own until the answer has been merged, so
    // requests under way have to count as well. Otherwise a second tap in between would pay twice.
    if (AllianceRequestAssistUtility::HasAlreadyAssisted(request, player.id()) ||
        Assists().underWay.contains(request.Id))
        return "alliance_speedup_assist_failed_assisted";
    if (request.AssistResourceType == ResourceEnum::OIL && player.GetTotalStat(TagEnum::STAT_SHOULD_SHOW_OIL) < 1)
        return "refinery_required";
    // A cost below 1 means that no price is known, not that the help is free.
    return request.GetAssistCost(player.GetAge()) < 1 ? "alliance_speedup_assist_failed" : nullptr;
}

void SendAssist(const SpeedupRequest& request, AssistPrice price) {
    PlayerModel& player = *Main::pm();
    // Time may have passed in the popup or the purchase, and the request may have expired or
    // filled up. Nothing has been subtracted yet, so stopping here costs the player nothing of the
    // price.
    if (const char* objection = FindObjectionToAssist(*request, player)) return TellAboutAssist(objection);
    // Reported before the subtraction, so wallet_size is the balance before paying.
    Analytics::SpendEvent({.action = "contribute",
                           .category = "alliance_speedup",
                           .currency = price.resource,
                           .cost = price.amount,
                           .objectName = "alliance_speedup_" + ToLowerLetters(ToText(request->SpeedupType)),
                           .objectLevel = 1,
                           .wallet_size = player.GetTotalStat(price.resource),
                           .cap = player.GetTotalMaxStat(price.resource),
                           .allianceId = player.GetClanId2()});
    // From here on FindObjectionToAssist refuses this request. Both callbacks take the id out
    // again; a path that forgot to would block the request until the program ends.
    Assists().underWay.insert(request->Id);
    player.SimSubtract(price.resource, price.amount);
    // Saved before the request goes out, so the payment is already on record when the server hears
    // of the help.
    Main::SavePlayerModelImmediate();
    Main::SavePlayerState();
    const JsonValue spend =
        JsonValue::MakeMap({{"resource", ToText(price.resource)}, {"resourceAmount", price.amount}});
    ServerHVMREST::AssistAllianceSpeedupRequest(
        {player.id(), player.GetClanId2(), player.GetPlayerName(), request->Id, spend},
        [id = request->Id](const SpeedupRequest& updated) {
            Assists().underWay.erase(id);
            // The player may have left the alliance or the session while the call was running;
            // then there is no list to merge the answer into.
            if (updated && Main::pm() && Main::pm()->am.IsPlayerCurrentAllianceLoaded())
                Main::pm()->am.RequestData.UpdateRequest(*updated);
        },
        [id = request->Id](const JsonValue& data) {
            Assists().underWay.erase(id);
            DBG::Log(
                "[AllianceRequestAssistUtility] Alliance speedup assist failed for request with ID: {0}. Refunding "
                "resource cost.",
                DBG::WARN, DBG::Player, id);
            TellAboutAssist("alliance_speedup_assist_failed");
        });
}

void PayForAssist(const SpeedupRequest& request, AssistPrice price) {
    // With a price of 500 and 320 in stock, 180 are missing and offered for purchase. With 600 in
    // stock the result is -100 and the help is sent at once.
    const int32_t missing = price.amount - Main::pm()->GetTotalStat(price.resource);
    if (missing <= 0) return SendAssist(request, price);
    // The callback carries the full price, not the missing part: SendAssist subtracts all of it,
    // bought resources included.
    Assists().purchaser.ShowPopup(missing, price.resource, "alliance_speedup", "assist", request->LawLevel,
                                  [request, price] { SendAssist(request, price); }, {});
}

std::string GetAssistQuestion(const AllianceSpeedupRequest& request) {
    const bool isBuilding = request.SpeedupType == AllianceSpeedupType::BUILDING;
    // The name is another player's text, so it is escaped first and coloured afterwards; the other
    // way round, the colour markup would be escaped too. Types other than BUILDING are worded as
    // research.
    return MiscMessageMgr::GetWithLoc(
        "alliance_speedup_assist_confirm_format",
        Extensions::Colorized(UIMarkup::EscapeName(request.Message.Username), UIMarkup::greenColor),
        MiscMessageMgr::GetWithLoc(isBuilding ? "alliance_speedup_assist_confirm_building"
                                              : "alliance_speedup_assist_confirm_research"));
}

}  // namespace

bool AllianceRequestAssistUtility::HasAlreadyAssisted(const AllianceSpeedupRequest& request, int32_t userId) {
    return std::ranges::find(request.Fulfillments, userId, &AllianceRequestFulfillment::UserId) !=
           request.Fulfillments.end();
}

// True means that the help was set going, not that it was given: the player may still decline, or
// SendAssist may find a new objection.
bool AllianceRequestAssistUtility::TryAssistSpeedupRequest(const SpeedupRequest& request, bool skipPopupConfirm) {
    const PlayerModel& player = *Main::pm();
    if (request->UserId == player.id()) {
        DBG::Log(
            "[AllianceRequestAssistUtility] A player attempted to assist their own speedup request. This should never "
            "happen.",
            DBG::WARN, DBG::Player);
        return false;
    }
    // Checked before the popup, so that nobody is asked to pay for a help that would be refused
    // anyway.
    if (const char* objection = FindObjectionToAssist(*request, player)) {
        TellAboutAssist(objection);
        return false;
    }
    const AssistPrice price{ResourceEnumExtensions::ToTagEnum(request->AssistResourceType),
                            request->GetAssistCost(player.GetAge())};
    if (skipPopupConfirm) {
        PayForAssist(request, price);
        return true;
    }
    // The callback shares ownership of the request, which therefore stays valid even if a sync
    // drops it from the list while the popup is open.
    WinMgr::ShowOkInputPopupForMessage(
        MiscMessageMgr::GetWithLoc("alliance_speedup_assist_title"),
        Util::FormatPrice(price.amount, price.resource, player.GetTotalStat(price.resource)),
        [request, price](const std::string&) { PayForAssist(request, price); }, GetAssistQuestion(*request));
    return true;
}

}  // namespace game
