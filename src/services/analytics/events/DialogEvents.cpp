/*
 * Fills the records for windows, popups, notifications and reward videos. Methods for something
 * that goes on, such as opening a window or changing a tab, report through Step; those that end
 * it, such as closing or confirming, use Finish. Notifications and videos are single happenings
 * and go straight to Finish. The FyberEvent methods of AdEvents.h are defined here as well.
 */
#include "services/analytics/events/DialogEvents.h"

#include "services/analytics/events/AdEvents.h"

namespace game {

void DialogEvent::Open(std::string_view name, std::string_view tabName) {
    Step({{"action", "open"}, {"name", name}, {"tab_name", tabName}});
}

void DialogEvent::ChangeTab(std::string_view tabName) {
    Step({{"action", "change_tab"}, {"tab_name", tabName}});
}

void DialogEvent::View(std::string_view message, std::string_view object, int32_t objectLevel) {
    Step({{"action", "view"}, {"name", message}, {"object", object}, {"object_level", objectLevel}});
}

void DialogEvent::Close() {
    Finish({{"action", "close"}});
}

void DialogEvent::Confirm() {
    Finish({{"action", "confirm"}});
}

// Sets the same fields as View, but through Finish, since no later Close follows a one-line
// message.
void DialogEvent::GlobalMessage(std::string_view message, std::string_view object, int32_t objectLevel) {
    Finish({{"action", "view"}, {"name", message}, {"object", object}, {"object_level", objectLevel}});
}

void PopupEvent::Open(std::string_view name) {
    Step({{"action", "open"}, {"name", name}, {"button_name", ""}});
}

void PopupEvent::SetDetails(std::string_view tabName, std::string_view sku) {
    // Only stores the values in the event's record, with neither Step nor Finish, so it reports
    // nothing by itself.
    Call.Set({{"tab_name", tabName}, {"sku", sku}});
}

void PopupEvent::Action(std::string_view action, std::string_view buttonName) {
    Step({{"action", action}, {"button_name", buttonName}});
}

void PopupEvent::Close() {
    Finish({{"action", "close"}, {"button_name", ""}});
}

void PopupEvent::OnReviewError(std::string_view errorCode) {
    // The code becomes part of the action: "12" gives "error!12", and an empty code plain "error".
    // The name is set here too, so this works without a preceding Open.
    Step({{"action", errorCode.empty() ? "error" : "error!" + std::string(errorCode)}, {"name", Name::in_app_review}});
}

void NotificationEvent::Send(std::string_view action, std::string_view category, std::string_view resource) {
    Finish({{"type", "local"},
            {"action", action},
            {"category", category.empty() ? "none" : category},
            {"resource", resource.empty() ? "none" : resource}});
}

void NotificationClickEvent::ClickNotif(std::string_view title, std::string_view body) {
    Finish({{"type", "notif"}, {"title", title}, {"body", body}});
}

void NotificationClickEvent::ClickInbox(std::string_view title, std::string_view url) {
    // The inbox has no body text, so the url travels in the body field. Unlike ClickNotif, this
    // asks for immediate sending.
    Finish({{"type", "inbox"}, {"title", title}, {"body", url}}, {.immediate = true});
}

namespace {

std::string_view VideoSource(FyberEvent::Place place) {
    // Indexed by the value of Place, so the order must match the enum: Speedup is 2 and gives
    // "video_speedup". A new Place needs an entry here, or the index runs past the end.
    constexpr std::string_view SOURCES[] = {"video_daily", "video_retrain", "video_speedup", "video_artifact",
                                            "video_traveling_merchant"};
    return SOURCES[static_cast<size_t>(place)];
}

}  // namespace

void FyberEvent::SendVideo(std::string_view action, Place place) {
    Finish({{"action", action}, {"source", VideoSource(place)}});
}

void FyberEvent::VideoClick(Place place) {
    SendVideo("video_click", place);
}

void FyberEvent::MerchantVideoClick(std::string_view item) {
    // Must come before VideoClick, which finishes the event.
    Call.Set("target", item);
    VideoClick(Place::Merchant);
}

void FyberEvent::VideoAborted(Place place) {
    // This one record has another word for the merchant.
    Finish({{"action", "video_aborted"}, {"source", place == Place::Merchant ? "video_merchant" : VideoSource(place)}});
}

void FyberEvent::RewardReceived(std::string_view item, int32_t quantity, bool isFromOfferWall) {
    // Any reward that isn't from the offer wall is reported as the daily video; other places use
    // VideoRewardReceived, which carries neither item nor quantity.
    Finish({{"action", "reward_received"},
            {"source", isFromOfferWall ? "offer_wall" : "video_daily"},
            {"object", item},
            {"quantity", quantity}});
}

}  // namespace game
