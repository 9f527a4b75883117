/*
 * Fills the reports on payments, the VIP window, the window of promotions and the treasure pass.
 * Payments and promotions move on by Step while the player looks around, and Finish ends them at
 * certain actions. VIP actions and treasure pass claims are each finished at once, whereas the
 * treasure pass window only sets fields.
 */
#include "services/analytics/events/StoreEvents.h"

namespace game {

void PaymentEvent::EnterFunnel(std::string_view funnel, std::string_view action, std::string_view object) {
    Step({{"funnel", funnel}, {"object", object}, {"action", action}});
}

void PaymentEvent::ProductStep(std::string_view object, std::string_view action) {
    EnterPayment(object, action);
    // Emptied after the step has been taken, so that the product belongs to that step and later
    // ones don't carry it on.
    Call.Set("object", "");
}

void PaymentEvent::EnterPayment(std::string_view object, std::string_view action) {
    Step({{"object", object}, {"action", action}});
}

void PaymentEvent::Step(std::string_view action) {
    // The list goes to the base class's Step, which this overload would hide without the using
    // declaration in the class.
    Step({{"action", action}});
}

void PaymentEvent::PurchasingAvailable() {
    // Funnel and object are blanked, since availability has nothing to do with the funnel entered
    // before.
    Finish({{"funnel", ""}, {"object", ""}, {"action", "purchasing_available"}});
}

void PaymentEvent::PurchasingNotAvailable() {
    Finish({{"funnel", ""}, {"object", ""}, {"action", "purchasing_not_available"}});
}

void MiscEvent::Purchase(std::string_view step, std::string_view message) {
    Finish({{"source", "PURCHASE"}, {"step", step}, {"message", message}});
}

void VipEvent::SendWithActionAndTab(std::string_view action, std::string_view tab) {
    Finish({{"action", action}, {"tab_group", tab}});
}

void VipEvent::OpenWindow(std::string_view tab, std::string_view source) {
    // Only the opening names a source; the other actions of the window don't set one.
    Call.Set("source", source);
    SendWithActionAndTab("open", tab);
}

void VipEvent::ViewTab(std::string_view tab) {
    SendWithActionAndTab("view", tab);
}

void VipEvent::ClickPackage(const Package& package, bool isConfirmed) {
    Call.Set({{"packageHash", package.hash}, {"currency", package.currency}, {"currency_amount", package.price}});
    // An empty key means that the package has no item. The item's fields are then left out instead
    // of being sent as zeros.
    if (!package.key.empty())
        Call.Set({{"key", package.key}, {"amount", package.amount}, {"item_level", package.itemLevel}});
    // Packages count for the store tab, so the caller isn't asked for one.
    SendWithActionAndTab(isConfirmed ? "purchase_click" : "click", TabGroup::STORE);
}

void VipEvent::CloseWindow(std::string_view tab) {
    SendWithActionAndTab("close", tab);
}

void MultiwinEvent::Open(std::string_view tabGroup, std::string_view source, std::string_view tabName,
                         std::string_view package) {
    // A copy is kept, so it stays valid after the caller's text is gone.
    prevSource = source;
    Call.Set("source", source);
    SendTab("open", tabGroup, tabName, package);
}

void MultiwinEvent::SendTab(std::string_view action, std::string_view tabGroup, std::string_view tabName,
                            std::string_view package) {
    // Opening, viewing and clicking are steps, in contrast to Purchase and Close, which finish the
    // event.
    Step({{"tab_group", tabGroup}, {"tab_name", tabName}, {"package", package}, {"action", action}});
}

void MultiwinEvent::Purchase(std::string_view tabGroup, std::string_view tabName, std::string_view package) {
    Finish({{"tab_group", tabGroup}, {"tab_name", tabName}, {"package", package}, {"action", "purchase"}});
}

void MultiwinEvent::Close() {
    Finish({{"action", "close"}});
}

void MultiwinEvent::ViewInbox(std::string_view subject) {
    // The subject takes the place of the tab's name, and "view" stands in the source field, not in
    // the action.
    Finish({{"tab_group", "inbox"}, {"tab_name", subject}, {"action", "inbox"}, {"source", "view"}});
}

void MultiwinEvent::Send(std::string_view tabGroup, std::string_view source) {
    Finish({{"tab_group", tabGroup}, {"source", source}, {"action", "send"}});
}

void TreasurePassEvent::Claim(std::string_view packageId, int32_t claimDay) {
    Finish({{"package", packageId}, {"action", "claim"}, {"claim_day", claimDay}});
}

void TreasurePassWinEvent::Open(std::string_view tabGroup, std::string_view source, std::string_view tabName,
                                std::string_view package) {
    Call.Set("source", source);
    SetTab("open", tabGroup, tabName, package);
}

void TreasurePassWinEvent::SetTab(std::string_view action, std::string_view tabGroup, std::string_view tabName,
                                  std::string_view package) {
    // The same fields as in MultiwinEvent::SendTab, but with Set in place of Step, so nothing goes
    // out from here.
    Call.Set({{"tab_group", tabGroup}, {"tab_name", tabName}, {"package", package}, {"action", action}});
}

}  // namespace game
