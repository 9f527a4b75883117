/*
 * Declares the events for windows, popups and notifications, each class tied to one record name
 * through its base. Windows and popups are reported over several calls, from Open to a closing
 * call, while a notification needs just one. The callers supply the texts; only a few actions and
 * names are fixed here.
 */
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "services/analytics/AnalyticsEvent.h"

namespace game {

// Windows, with the window as the owner; without one, the question about busy workers and one-line messages.
class DialogEvent : public AnalyticsEventOf<"om_dialog"> {
  public:
    void Open(std::string_view name, std::string_view tabName = {});
    void ChangeTab(std::string_view tabName);
    void View(std::string_view message, std::string_view object, int32_t objectLevel);
    void Close();
    void Confirm();
    // Does without Open and Close; object and level may be left out for a message that concerns no
    // object.
    void GlobalMessage(std::string_view message, std::string_view object = {}, int32_t objectLevel = 0);
};

// Promotional and social popups, with the window as the owner.
class PopupEvent : public AnalyticsEventOf<"om_popup"> {
  public:
    // Shared spellings for the name given to Open. Open takes any text, so a name outside this
    // list compiles and is reported as it is.
    struct Name {
        static constexpr std::string_view popup = "popup", sale = "sale", advisor = "advisor",
                                          traveling_merchant = "traveling_merchant", showme = "showme",
                                          daily_popup = "daily_popup", faux_alliance = "faux_alliance",
                                          alliance_daily_report = "alliance_daily_report",
                                          in_app_review = "in_app_review";
    };
    void Open(std::string_view name);
    // Adds to the current record without reporting it; call it before the Action or Close that
    // should carry the values.
    void SetDetails(std::string_view tabName, std::string_view sku);
    void Action(std::string_view action, std::string_view buttonName);
    // Shorthand for Action with the fixed word "click"; the popup stays open for further actions.
    void Click(std::string_view buttonName) { Action("click", buttonName); }
    void Close();
    void OnReviewError(std::string_view errorCode);
};

// Reminders of the device. An empty text is reported as "none".
class NotificationEvent : public AnalyticsEventOf<"local_notifications"> {
  public:
    void Schedule(std::string_view category, std::string_view resource) { Send("scheduled", category, resource); }
    void Open(std::string_view category, std::string_view resource) { Send("open", category, resource); }

  private:
    void Send(std::string_view action, std::string_view category, std::string_view resource);
};

class NotificationClickEvent : public AnalyticsEventOf<"om_notification_click"> {
  public:
    void ClickNotif(std::string_view title, std::string_view body);
    // The url is reported in the field that holds the body text for ClickNotif.
    void ClickInbox(std::string_view title, std::string_view url);
};

}  // namespace game
