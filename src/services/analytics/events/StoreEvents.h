/*
 * Declares the reports on buying: the payment funnel, technical messages on purchases, the VIP
 * window, the window of promotions and the treasure pass. Callers describe where the player is by
 * tab, source and package, mostly with the text constants nested in the classes. Windows are
 * expected to be opened first, because Open or OpenWindow is what records the source.
 */
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "services/analytics/AnalyticsEvent.h"

namespace game {

// The way from the first interest to the verified payment. All later steps also report the funnel that was entered
// last.
class PaymentEvent : public AnalyticsEventOf<"om_funnel_payment"> {
  public:
    using AnalyticsEvent::Step;
    void EnterFunnel(std::string_view funnel, std::string_view action, std::string_view object = {});
    // The object counts for this step only and is emptied afterwards.
    void ProductStep(std::string_view object, std::string_view action);
    // Unlike ProductStep, this leaves the object set, so that the plain steps after it still
    // belong to the same purchase.
    void EnterPayment(std::string_view object, std::string_view action);
    // Changes nothing but the action; funnel and object are whatever the earlier calls have set.
    void Step(std::string_view action);
    void PurchasingAvailable();
    void PurchasingNotAvailable();
};

// Technical failures of purchases. Never a purchase's token.
class MiscEvent : public AnalyticsEventOf<"om_misc"> {
  public:
    // The package's id is reported under the name "token". Call this before Purchase, which
    // finishes the report and takes no package itself.
    void SetPurchasePackage(std::string_view packageId) { Call.Set("token", packageId); }
    void Purchase(std::string_view step, std::string_view message);
};

// Each public method ends in SendWithActionAndTab, which finishes the call, so each action is a
// report of its own.
class VipEvent : public AnalyticsEventOf<"vip"> {
  public:
    struct TabGroup {
        static constexpr std::string_view NONE = "NONE", MAIN = "MAIN", STORE = "STORE";
    };
    struct Source {
        static constexpr std::string_view NONE = "NONE", PLAYER_OPENED = "PLAYER_OPENED",
                                          CROWN_PURCHASE = "CROWN_PURCHASE", MARKET = "MARKET";
    };
    // Filled by the caller for ClickPackage. It owns its texts, so it doesn't depend on the
    // lifetime of the data it was made from.
    struct Package {
        std::string hash;
        TagEnum currency{};
        // Reported as "currency_amount"; the plain "amount" is that of the item.
        int32_t price = 0;
        // The first item, if there is one.
        std::string key;
        // Read only if the key isn't empty.
        int32_t amount = 0, itemLevel = 0;
    };
    void OpenWindow(std::string_view tab, std::string_view source);
    void ViewTab(std::string_view tab);
    // A first click is reported as "click", a confirmed one as "purchase_click".
    void ClickPackage(const Package& package, bool isConfirmed);
    void CloseWindow(std::string_view tab);

  private:
    void SendWithActionAndTab(std::string_view action, std::string_view tab);
};

// The window of promotions, with its tabs.
class MultiwinEvent : public AnalyticsEventOf<"om_multiwin"> {
  public:
    struct Source {
        static constexpr std::string_view login = "login", player_open = "player_open",
                                          targeted_popup = "targeted_popup", deep_link = "deep_link", inbox = "inbox",
                                          daily_popup = "daily_popup";
    };
    struct TabGroup {
        static constexpr std::string_view sales = "sales", events = "events", announcements = "announcements",
                                          recruit = "recruit";
    };
    // Shared by all instances, so it outlives the single event. It starts as player_open, which
    // gives readers a usable source even before the first Open.
    static inline std::string prevSource{Source::player_open};  // of the last Open

    // The only method here that updates prevSource. ViewInbox and Send report a source too, but
    // leave it unchanged.
    void Open(std::string_view tabGroup, std::string_view source, std::string_view tabName, std::string_view package);
    void View(std::string_view tabGroup, std::string_view tabName, std::string_view package) {
        SendTab("view", tabGroup, tabName, package);
    }
    void Click(std::string_view tabGroup, std::string_view tabName, std::string_view package) {
        SendTab("click", tabGroup, tabName, package);
    }
    // Finishes the event, while View and Click keep it going.
    void Purchase(std::string_view tabGroup, std::string_view tabName, std::string_view package);
    void Close();
    void ViewInbox(std::string_view subject);
    void Send(std::string_view tabGroup, std::string_view source);

  private:
    void SendTab(std::string_view action, std::string_view tabGroup, std::string_view tabName,
                 std::string_view package);
};

// The claim itself is sent at once, independently of the window's event below.
class TreasurePassEvent : public AnalyticsEventOf<"om_treasure_pass"> {
  public:
    void Claim(std::string_view packageId, int32_t claimDay);
};

// The window of the treasure pass. Its details are gathered, and never sent by themselves.
class TreasurePassWinEvent : public AnalyticsEventOf<"om_treasure_pass_win"> {
  public:
    struct Source {
        static constexpr std::string_view multiwin = "multiwin", crown_dock = "crown_dock", market_win = "market_win",
                                          final_claim_win = "final_claim_win";
    };
    struct TabGroup {
        static constexpr std::string_view available = "available", active = "active";
    };
    // Sets the source, which View, Click and Purchase don't touch.
    void Open(std::string_view tabGroup, std::string_view source, std::string_view tabName, std::string_view package);
    void View(std::string_view tabGroup, std::string_view tabName, std::string_view package) {
        SetTab("view", tabGroup, tabName, package);
    }
    void Click(std::string_view tabGroup, std::string_view tabName, std::string_view package) {
        SetTab("click", tabGroup, tabName, package);
    }
    // Only gathered as well, unlike the purchase in MultiwinEvent, which finishes its event.
    void Purchase(std::string_view tabGroup, std::string_view tabName, std::string_view package) {
        SetTab("purchase", tabGroup, tabName, package);
    }
    // Sets the action alone; tab and package aren't cleared.
    void Close() { Call.Set("action", "close"); }

  private:
    void SetTab(std::string_view action, std::string_view tabGroup, std::string_view tabName, std::string_view package);
};

}  // namespace game
