/*
 * Runs the store: it lists the products, takes one purchase at a time through payment and
 * verification, and picks up purchases that were paid for but not received. PurchaseItem leads
 * through the consent question to Pay, then Receive, then End, which calls the handler; late
 * purchases join at Receive with a handler from FindHandler. All of it shares the one StoreState,
 * whose flags tell the heartbeat what to ask for again. Requests are wrapped in WhileRunning, so
 * that answers from before a soft reset change nothing.
 */
#include "liveops/store/PurchaseMgr.h"

#include <algorithm>
#include <deque>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainFeatureObjects.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/LoggingSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/collections/SmallerDictionary.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/store/CashPurchase.h"
#include "player/PlayerModel.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"
#include "server/requests/ServerStore.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityConfig.h"

namespace game {
namespace {

// Either function may be empty, so each is checked before it is called.
struct PurchaseHandler {
    PurchaseMgr::OnSuccess onSuccess;
    PurchaseMgr::OnFail onFail;
};

struct StoreState {
    // A store id is the index in this list. Entries must not be removed or reordered, or ids that
    // features hold would mean other products.
    std::vector<StoreItem> items;                              // by store id
    SmallerDictionary<std::string, PurchaseHandler> handlers;  // by product
    bool isListed = false;                                     // the store has told its products
    bool isOpen = false;                                       // and sells them
    // Allows one request for the list at a time, and blocks purchases until it is answered.
    bool isAsking = false;
    // A value below items.size() means that products were added after the last request, so the
    // list must be asked for again.
    size_t known = 0;  // number of items in the last request for the list; 0: it had no answer
    std::function<void()> onListed;
    // A purchase of something that is newer than the list, which is being asked for.
    struct {
        std::function<void()> begin;
        PurchaseMgr::OnFail onFail;
    } beforePrice;

    // A new purchase goes from Idle to Paying to Verifying and back. A late one skips Paying, as
    // its money question is settled.
    enum class Stage : uint8_t { Idle, Paying, Verifying } stage = Stage::Idle;
    PurchaseHandler waiting;                // for the purchase that is under way
    std::deque<StorePurchase> late;         // paid for, and still to be received
    bool mayHaveOpen = false;               // the store must be asked for open purchases
    // An id in verified awaits its delivery by the client; one in taken is done with, and is
    // skipped if the server still lists it as open.
    std::set<std::string> verified, taken;  // transactions since the city was last loaded
    bool isResetting = false;               // until the next home has asked for open purchases
    std::set<std::string, std::less<>> logged;
    int32_t resets = 0;  // answers from before the last one are passed over
};

// Created at first use and not deleted, so it is still there for callbacks that run while the
// program shuts down.
StoreState& Store() {
    static auto* state = new StoreState;
    return *state;
}

// Wraps a callback so that it is ignored after a reset.
template <class Answer>
auto WhileRunning(Answer answer) {
    // Remembers the reset count at the time of the request. If that was 3 and a soft reset has
    // made it 4, the answer is dropped.
    return [resets = Store().resets, answer = std::move(answer)](const auto&... data) {
        if (resets == Store().resets) answer(data...);
    };
}

// Sends each step once per run unless SendAllPurchErrors is set. The order of the condition
// matters: ShouldLog also marks the step as seen.
void Report(std::string_view step, std::string_view message) {
    if (PurchaseMgr::ShouldLog(step) || GlobalVars::SendAllPurchErrors)
        Analytics::GetEvent<MiscEvent>().Purchase(step, message);
}

// Why no purchase may begin; none when one may.
const char* FindObstacle() {
    // The first obstacle found is the one returned, from the store as a whole down to purchases
    // still to be received. CanBegin and PurchaseItem both depend on this through
    // CanCurrentlyPurchase.
    const StoreState& store = Store();
    if (!store.isOpen || GlobalVars::purchasingUnavailable) return "m_canMakePayments";
    if (!PurchaseMgr::StoreDataReceived()) return "cancurrentlypurchase";
    if (store.isAsking) return "isqueryingitems";
    if (store.stage == StoreState::Stage::Paying) return "m_isInPurchase";
    if (store.stage == StoreState::Stage::Verifying) return "m_verifyingPurchase";
    if (!store.late.empty()) return "pending_trans";
    return nullptr;
}

// Returns null for any id outside the list. The pointer holds only until a product is added, since
// the vector may then move.
const StoreItem* FindItem(int storeId) {
    const auto& items = Store().items;
    return storeId >= 0 && storeId < std::ssize(items) ? &items[static_cast<size_t>(storeId)] : nullptr;
}

void FillItem(StoreItem& item, const JsonValue& record) {
    // A product that the answer leaves out keeps what it had. If that was nothing, its
    // formattedPrice stays empty and it can't be bought.
    if (!record.IsMap()) return;
    const int64_t cents = record["cents"].ToLong();
    const EntityConfig* package = EntityConfig::Get(CashPurchase::FindPackage(item.productIdentifier));
    item.title = package ? package->GetDisplayName() : record["title"].ToText();
    item.formattedPrice = CashPurchase::FormatCents(cents);
    // Drops the "$" that FormatCents puts in front: for 499 cents, formattedPrice is "$4.99",
    // price "4.99" and decimalPrice 4.99.
    item.price = item.formattedPrice.substr(1);
    item.decimalPrice = static_cast<double>(cents) / 100;
    item.currencyCode = "USD";
    item.countryCode = "US";
    // Without a number from the server, the points given at registration stay.
    item.vipPoints = record["vipPoints"].ToInt(item.vipPoints);
}

void TakeProductList(const JsonValue& data) {
    StoreState& store = Store();
    // Must be cleared before the held purchase begins below, because a running request counts as
    // an obstacle.
    store.isAsking = false;
    // Moved out of the state first, so that it is used once and its callbacks may store another.
    auto purchase = std::exchange(store.beforePrice, {});
    if (!Main::IsAtPeacefulHome()) {  // the question would cover a battle
        if (purchase.onFail) purchase.onFail(true);
        purchase = {};
    }
    if (!data.IsMap()) {
        store.known = 0;  // asked again with the next heartbeat
        if (purchase.onFail) purchase.onFail(false);
        return Report("QUERY_INVENTORY", "no answer");
    }
    store.isOpen = data["isOpen"].ToBool();
    for (StoreItem& item : store.items) FillItem(item, data["products"][item.productIdentifier]);
    // True only for the first list since the start or the last soft reset, so the funnel step and
    // onListed aren't repeated by later requests.
    if (!std::exchange(store.isListed, true)) {
        auto& funnel = Analytics::GetEvent<PaymentEvent>();
        store.isOpen ? funnel.PurchasingAvailable() : funnel.PurchasingNotAvailable();
        if (store.onListed) store.onListed();
    }
    // Comes before the next request, which would set isAsking and make this purchase fail.
    if (purchase.begin) purchase.begin();
    // Products were added while the answer was on its way. Open purchases wait for the answer to
    // the new request.
    if (store.known < store.items.size()) return PurchaseMgr::GetAllItemsFromStore();
    if (store.mayHaveOpen) PurchaseMgr::ProcessPendingPayments();
}

// --- the purchase that is under way

void ReceiveNext();

// Takes the purchase that was received, or null for a failure. The stage and the waiting handler
// are cleared before the callback, so that it finds the store idle. The next late purchase starts
// only after the callback has returned.
void End(const StorePurchase* bought) {
    StoreState& store = Store();
    store.stage = StoreState::Stage::Idle;
    const PurchaseHandler handler = std::exchange(store.waiting, {});
    if (bought && handler.onSuccess) handler.onSuccess(*bought);
    if (!bought && handler.onFail) handler.onFail(false);
    ReceiveNext();
}

// Applies what the server has paid out, without waiting for the next sync.
void TakeGoods(const JsonValue& data) {
    PlayerModel* player = Main::pm();
    // The player model can be absent when the answer comes; then nothing is applied here.
    if (!player) return;
    const JsonValue& crowns = data["crownsAndStarter"];
    if (crowns.IsMap()) player->SetServerStats(crowns["serverCrowns"].ToInt(), crowns["serverDeals"]);
    player->sm.LoadVIPData(data);
    if (const JsonValue& mail = data["mailbox"]["mail"]; mail.IsList()) ServerLayer().UpdatePlayerMailInventory(mail);
}

void Receive(const StorePurchase& purchase) {
    Store().stage = StoreState::Stage::Verifying;
    ServerHVMREST::VerifyPurchase(
        purchase.transactionId, WhileRunning([purchase](const JsonValue& data, bool isDeclined) {
            const bool isGood = data.IsMap();
            Analytics::GetEvent<PaymentEvent>().Step(isGood ? "verification_pass" : "verification_fail");
            // No answer leaves the outcome open, so open purchases are asked for later. A refusal
            // is final and doesn't set the flag, but doesn't clear an earlier one either.
            Store().mayHaveOpen |= !isGood && !isDeclined;
            if (!isGood) return End(nullptr);
            // Comes before End, so that the handler already sees the new counts.
            TakeGoods(data);
            StorePurchase received = purchase;
            received.crowns = data["crowns"].ToInt();
            // Here isOpen means that the client still has to deliver the package. The transaction
            // is then noted as verified before the handler runs, and HandOut finishes it.
            const bool isHandedOutHere = data["isOpen"].ToBool();
            if (isHandedOutHere) PurchaseMgr::AddVerifiedTransaction(purchase.transactionId);
            End(&received);
            // For goods that the server has paid out, the handler has run by now. Inserting into
            // taken makes sure that the transaction is finished once, even if it was received
            // twice.
            if (!isHandedOutHere && Store().taken.insert(purchase.transactionId).second)
                ServerHVMREST::FinishPurchase(purchase.transactionId);  // with the save that notes it
            if (!data["crownsAndStarter"]["serverDeals"].Items().empty()) Main::EnsurePurchases();
        }));
}

// Returns the handler for a purchase from before a restart: the one registered for its product, or else the one for
// packages of the market.
PurchaseHandler FindHandler(const StorePurchase& purchase) {
    const PurchaseHandler* best = nullptr;
    size_t length = 0;
    for (const auto& [product, handler] : Store().handlers) {
        // The longest matching prefix wins. With handlers for "sale" and "sale_big", the product
        // "sale_big_1" goes to "sale_big", whichever comes first in the dictionary.
        if (!purchase.productId.starts_with(product) || product.size() < length) continue;
        best = &handler;
        length = product.size();
    }
    if (best) return *best;
    const TagEnum package = CashPurchase::FindPackage(purchase.productId);
    if (package == TagEnum::NULL_TAG) {
        Report("NO_CALLBACK", purchase.productId);
        return {};
    }
    // Has no onFail, so a late package that fails its verification ends without a message.
    return {[package](const StorePurchase& bought) { CashPurchase::HandOut(package, bought); }, {}};
}

// Late purchases are received one by one, as there is only one waiting handler. Each End calls
// this again until the queue is empty.
void ReceiveNext() {
    StoreState& store = Store();
    if (store.stage != StoreState::Stage::Idle || store.late.empty()) return;
    const StorePurchase purchase = store.late.front();
    store.late.pop_front();
    store.waiting = FindHandler(purchase);
    Receive(purchase);
}

void TakeOpenPurchases(const JsonValue& data) {
    StoreState& store = Store();
    // A purchase that has begun meanwhile would be in the list too.
    store.mayHaveOpen = !data.IsMap() || PurchaseMgr::IsInPurchase();
    // The whole list is dropped, and the flag makes a later heartbeat ask anew. Past this point
    // the queue is empty, so nothing can be added to it twice.
    if (store.mayHaveOpen) return;
    // The last value marks the purchase as resumed, which tells its handler that the server's
    // counts include it already.
    for (const JsonValue& record : data["transactions"].Items())
        if (const std::string id = record["transaction"].ToText(); !store.taken.contains(id))  // its save is on the way
            store.late.push_back({id, record["product"].ToText(), record["token"].ToText(), true});
    if (!store.late.empty())
        DBG::Log("PURCH: {0} purchases are still to be received", DBG::INFO, DBG::IAP, store.late.size());
    ReceiveNext();
}

void Pay(const std::string& product, const std::string& token, PurchaseHandler handler) {
    StoreState& store = Store();
    // Set before anything is sent, so that another purchase meets an obstacle from here on.
    store.stage = StoreState::Stage::Paying;
    store.waiting = std::move(handler);
    Analytics::GetEvent<PaymentEvent>().EnterPayment(product, "initiate_payment");
    // Saves first, as the purchase may depend on recent changes, such as a new age.
    Main::FlushPersistenceQueues();
    ServerHVMREST::FlushAllBatches();
    ServerHVMREST::BuyProduct(
        product, token, WhileRunning([=](const JsonValue& data, bool isDeclined) {
            // An empty id stands for failure, either refused or unanswered. Only the second may
            // have been paid.
            const std::string transaction = data["transaction"].ToText();
            Analytics::GetEvent<PaymentEvent>().Step(transaction.empty() ? "payment_fail" : "payment_pass");
            if (transaction.empty())
                Report("PURCHASE_FAILED",
                       isDeclined ? "refused:" + std::to_string(ServerStatus::DECLINED) : "no answer:0");
            // Without an answer the purchase may still have been paid, so ask for open purchases later.
            Store().mayHaveOpen |= transaction.empty() && !isDeclined;
            if (transaction.empty()) return End(nullptr);
            // Goes on with the same waiting handler. The stage passes from Paying to Verifying
            // without being Idle, so nothing can slip in between.
            Receive({transaction, product, token});
        }));
}

// Defers the callback, so that PurchaseItem and Begin have returned before onFail runs and callers
// see the same order as with a slow failure.
void FailLater(const PurchaseMgr::OnFail& onFail, bool isCancelled) {
    if (onFail) ServerRequests::RunLater([onFail, isCancelled] { onFail(isCancelled); });
}

// The store's own question. It counts as cancelled too when something takes the place of its window.
class StoreQuestion {
  public:
    StoreQuestion(std::string product, std::string token, PurchaseHandler handler)
        : m_product(std::move(product)), m_token(std::move(token)), m_handler(std::move(handler)) {}
    // When the last callback of the popup is dropped unanswered, this turns it into a
    // cancellation. After an answer it does nothing.
    ~StoreQuestion() { Cancel(); }
    StoreQuestion(const StoreQuestion&) = delete;

    void Accept() {
        // The first answer wins. The flag is set before acting, so exactly one of Accept and
        // Cancel takes effect.
        if (std::exchange(m_isAnswered, true)) return;
        // Checks again, because the store may have become busy while the question was open.
        if (PurchaseMgr::CanCurrentlyPurchase()) return Pay(m_product, m_token, std::move(m_handler));
        FailLater(m_handler.onFail, false);
    }
    void Cancel() {
        if (std::exchange(m_isAnswered, true)) return;
        Analytics::GetEvent<PaymentEvent>().Step("payment_cancel");
        FailLater(m_handler.onFail, true);
    }

  private:
    std::string m_product, m_token;
    PurchaseHandler m_handler;
    bool m_isAnswered = false;
};

// Ignores taps at first, so that a double tap on the price doesn't confirm the purchase.
void AskForConsent(const std::string& title, const std::string& notice,
                   const std::shared_ptr<StoreQuestion>& question) {
    constexpr double LEAST_SECONDS = 0.5;
    // Both buttons share the question through the shared pointer. A tap 0.3 seconds after opening
    // shows the popup again and starts a new half second; one after 0.6 seconds counts. This
    // applies to the cancel button too.
    const auto onAnswer = [=, askedAt = engine::Clock::RealTime()](void (StoreQuestion::*answer)()) {
        return [=] {
            if (engine::Clock::RealTime() - askedAt < LEAST_SECONDS) return AskForConsent(title, notice, question);
            (question.get()->*answer)();
        };
    };
    WinMgr::ShowYesNoPopup(title, notice, onAnswer(&StoreQuestion::Accept), onAnswer(&StoreQuestion::Cancel));
}

// A deal is sold once, and not before the server's answer tells what the player has now.
bool IsDealRefused(const std::string& product) {
    // Products that aren't deals pass at once. For a deal, a killStat above 0 means that the
    // player has it already; while the sync is awaited that can't be told, so the player is asked
    // to wait.
    const SpecialDealConfig* deal = SpecialDealConfig::Get(product);
    if (!deal) return false;
    if (!SpecialDealMgr::IsWaitingForSync()) return Main::pm()->GetTotalStat(deal->killStat) > 0;
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));
    return true;
}

}  // namespace

// --- products

void PurchaseMgr::Init(std::function<void()> onSuccess, std::function<void()>,
                       const std::function<void()>& isAnswered) {
    // Kept after its first call, since the products are listed anew after a soft reset and it then
    // runs again.
    Store().onListed = std::move(onSuccess);
    isAnswered();
}

// Returns the index of the product, adding it if needed. A repeated product keeps its first
// vipPoints. Several products added in a row share one request: the first deferred call asks for
// all of them, and the others return because isAsking is set.
int PurchaseMgr::AddPurchasableItem(const PurchaseItemInit& item) {
    auto& items = Store().items;
    const auto known = std::ranges::find(items, item.googleProductId, &StoreItem::productIdentifier);
    if (known != items.end()) return static_cast<int>(known - items.begin());
    items.push_back({.productIdentifier = item.googleProductId, .vipPoints = item.vipPoints});
    // An offer of the server's, which came after the store had listed its products.
    if (StoreState& store = Store(); store.isListed && !store.isAsking) ServerRequests::RunLater(&GetAllItemsFromStore);
    return static_cast<int>(items.size()) - 1;
}

void PurchaseMgr::SetConfigsFinished() {
    if (Store().items.empty()) Report("STORE_ZERO", "");
}

bool PurchaseMgr::StoreDataReceived() {
    return Store().isListed && !Store().items.empty();
}

void PurchaseMgr::GetAllItemsFromStore() {
    StoreState& store = Store();
    if (store.isAsking || !Main::IsLoggedIn()) return;
    store.isAsking = true;
    // Notes how many products this request covers. If it asks for 10 and 2 are added meanwhile, 10
    // is less than 12 and TakeProductList asks again.
    store.known = store.items.size();
    std::vector<std::string> products;
    for (const StoreItem& item : store.items) products.push_back(item.productIdentifier);
    ServerHVMREST::GetStoreProducts(products, WhileRunning([](const JsonValue& data) { TakeProductList(data); }));
}

const StoreItem& PurchaseMgr::GetItemDescription(int storeId) {
    // Lets callers read an empty item instead of checking for null. A returned reference into the
    // list holds only until a product is added.
    static const StoreItem s_none;
    const StoreItem* item = FindItem(storeId);
    if (!item) Report("INVALID_ITEM", std::to_string(storeId) + ":" + std::to_string(Store().items.size()));
    return item ? *item : s_none;
}

std::string PurchaseMgr::GetItemStoreStringId(int storeId) {
    const StoreItem* item = FindItem(storeId);
    return item ? item->productIdentifier : std::string();
}

// --- buying

bool PurchaseMgr::IsInPurchase() {
    // Late purchases count as well, so nothing new begins until they have been received.
    return Store().stage != StoreState::Stage::Idle || !Store().late.empty();
}

bool PurchaseMgr::IsReady() {
    return !FindObstacle();
}

bool PurchaseMgr::HasUnansweredPurchase() {
    return Store().mayHaveOpen;
}

bool PurchaseMgr::CanCurrentlyPurchase() {
    const char* obstacle = FindObstacle();
    if (!obstacle) return true;
    DBG::Log("PURCH: nothing can be bought now: {0}", DBG::INFO, DBG::IAP, obstacle);
    Report("CANNOT_PURCHASE", obstacle);
    return false;
}

void PurchaseMgr::PurchaseItem(int storeId, int quantity, OnSuccess onSuccess, OnFail onFail, std::string_view token) {
    // A copy, because the list may grow while this runs.
    const StoreItem item = GetItemDescription(storeId);
    StoreState& store = Store();
    // The price is missing because the product is newer than the list, so the purchase is held
    // until the list arrives. It then enters here again; if there is still no price although the
    // list covers the product, it fails below instead of asking forever.
    if (item.formattedPrice.empty() && store.known < store.items.size() && CanCurrentlyPurchase()) {
        GetAllItemsFromStore();
        store.beforePrice = {
            [=, token = std::string(token)] { PurchaseItem(storeId, quantity, onSuccess, onFail, token); }, onFail};
        return;
    }
    // Passes false, so that CashPurchase explains the failure.
    if (item.formattedPrice.empty() || quantity != 1 || !CanCurrentlyPurchase()) return FailLater(onFail, false);
    // Passes true, as the player shouldn't read that the purchase has failed.
    if (IsDealRefused(item.productIdentifier)) return FailLater(onFail, true);
    AskForConsent(item.title.empty() ? MiscMessageMgr::GetWithLoc("store_notice_title") : item.title,
                  MiscMessageMgr::GetWithLoc("store_notice_body", item.formattedPrice),
                  std::make_shared<StoreQuestion>(item.productIdentifier, std::string(token),
                                                  PurchaseHandler{std::move(onSuccess), std::move(onFail)}));
}

void PurchaseMgr::RegisterPurchaseCallback(const std::string& productId, OnSuccess onSuccess, OnFail onFail) {
    // An empty id is passed over. As a prefix it would match all products.
    if (!productId.empty()) Store().handlers.Set(productId, {std::move(onSuccess), std::move(onFail)});
}

void PurchaseMgr::ProcessPendingPayments() {
    StoreState& store = Store();
    // Set before the early returns, so that a request that can't be made now is made up for by a
    // heartbeat or by the arriving product list.
    store.mayHaveOpen = true;
    store.isResetting = false;
    if (!StoreDataReceived()) {
        DBG::Log("PURCH: the store hasn't listed its products yet", DBG::INFO, DBG::IAP);
        return GetAllItemsFromStore();
    }
    if (IsInPurchase() || !Main::IsLoggedIn()) return;
    // Cleared just before asking. TakeOpenPurchases sets it again if there is no usable answer.
    store.mayHaveOpen = false;
    ServerHVMREST::GetOpenPurchases(WhileRunning([](const JsonValue& data) { TakeOpenPurchases(data); }));
}

void PurchaseMgr::OnHeartbeat() {
    if (Store().isResetting) return;
    // The list comes first, because open purchases can't be asked for until the store has listed
    // its products.
    if (!StoreDataReceived() || Store().known < Store().items.size())
        GetAllItemsFromStore();
    else if (Store().mayHaveOpen)
        ProcessPendingPayments();
}

// Requests outlive a pause, so a purchase simply goes on.
void PurchaseMgr::OnApplicationResume() {
    // Only notes it: ProcessPendingPayments waits until the purchase has ended, and those already
    // taken are then skipped.
    if (IsInPurchase()) Store().mayHaveOpen = true;
}

// The server keeps what was paid for; the next home asks for it.
void PurchaseMgr::OnSoftReset() {
    StoreState& store = Store();
    // Raised first, so that answers still on their way are ignored from now on. The flags they
    // would have cleared are therefore cleared here. Products and registered handlers stay.
    ++store.resets;
    store.stage = StoreState::Stage::Idle;
    store.isAsking = store.isListed = false;
    store.isResetting = true;
    store.late.clear();
    store.verified.clear();
    store.taken.clear();  // a package whose save was lost comes again
    // Both handlers are moved out before they are called, so neither can run a second time.
    if (const auto purchase = std::exchange(store.beforePrice, {}); purchase.onFail) purchase.onFail(true);
    if (const PurchaseHandler handler = std::exchange(store.waiting, {}); handler.onFail) handler.onFail(true);
}

void PurchaseMgr::SetLastPackageOfInterest(std::string_view packageId) {
    Analytics::GetEvent<MiscEvent>().SetPurchasePackage(packageId);
}

void PurchaseMgr::AddVerifiedTransaction(std::string id) {
    // A transaction that was already taken isn't noted again, or its package could be delivered
    // twice.
    if (!Store().taken.contains(id)) Store().verified.insert(std::move(id));
}

bool PurchaseMgr::TakeVerifiedTransaction(const std::string& id) {
    // True once for each verified transaction: the first call moves the id from verified to taken,
    // and a second finds nothing to erase.
    return Store().verified.erase(id) > 0 && Store().taken.insert(id).second;
}

bool PurchaseMgr::ShouldLog(std::string_view step) {
    return Store().logged.emplace(step).second;
}

}  // namespace game
