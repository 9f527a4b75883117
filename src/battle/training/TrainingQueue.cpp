/*
 * Runs the timed queue of one building. The front entry is in work, the clock marks when its
 * current item began, and m_paid notes what was paid for each kind. On a tick, elapsed time
 * becomes deliveries through the derived class's CanDeliver and Deliver, while Buy, Sell and
 * DoBuyThrough act for the player. These paths end in SaveWithPlayer, whose delayed flush SimTick
 * carries out. Paid amounts are worked out from the current count, so they have to be updated
 * before the count changes.
 */
#include "battle/training/TrainingQueue.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/training/SpellFactoryHelper.h"
#include "battle/training/TroopFactoryHelper.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/Analytics.h"
#include "ui/overlays/Overlay.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {

TrainingQueue* TrainingQueue::Of(const EntityController* building) {
    if (!building) return nullptr;
    if (auto* troops = building->Get<TroopFactoryHelper>()) return troops;
    return building->Get<SpellFactoryHelper>();
}

// Drops the queue without a refund, and a flush that was still due with it.
void TrainingQueue::Reset() {
    m_entries.clear();
    m_paid.clear();
    HideProgressBar();
    SetClock(Main::getTime());
    m_needsPersist = false;
}

// After a night all that is done comes at once: the player may attack right away.
bool TrainingQueue::FinishAllDue() {
    bool hasDelivered = false;
    // The clock is updated again after a delivery, because that may have used up the room or
    // brought another kind to the front.
    for (UpdateClock(); FinishFrontIfDue(); UpdateClock()) hasDelivered = true;
    return hasDelivered;
}

void TrainingQueue::SimTick() {
    if (!Main::IsAtPeacefulHome()) return;
    if (FinishAllDue()) {
        OnQueueChanged();
        SaveWithPlayer();
    }
    UpdateProgressBar();
    m_persistCooldown -= Main::FIXED_UPDATE_TIME;
    if (m_needsPersist && m_persistCooldown <= 0) ForcePersistIfDirty();
}

// --- room

TrainingQueue::Housing TrainingQueue::GetHousing() const {
    Housing housing{.housed = GetHoused(), .capacity = GetCapacity()};
    // What waits in the other factories takes up room here too, so their queues are added to this
    // one's.
    for (const EntityController::Ref& factory : TagQuery::All(GetFactoryTag()))
        if (const TrainingQueue* queue = Of(factory.Get())) housing.queued += queue->GetEnqueuedHousing();
    return housing;
}

bool TrainingQueue::HasRoomToQueue(TagEnum kind) const {
    const Housing housing = GetHousing();
    return housing.Used() + HousingOf(kind) <= housing.capacity;
}

// --- the queue

int32_t TrainingQueue::CountOf(TagEnum kind) const {
    const auto entry = std::ranges::find(m_entries, kind, &Entry::kind);
    return entry == m_entries.end() ? 0 : entry->count;
}

int32_t TrainingQueue::GetEnqueuedHousing() const {
    int64_t sum = 0;
    for (const auto& [kind, count] : m_entries) sum += int64_t{count} * HousingOf(kind);
    return static_cast<int32_t>(std::min<int64_t>(sum, INT32_MAX));
}

void TrainingQueue::Append(TagEnum kind, int32_t count) {
    if (count < 1) return;
    // A kind has one entry, so buying A, B and A again gives two of A followed by one of B, and
    // the second A doesn't wait behind B.
    auto entry = std::ranges::find(m_entries, kind, &Entry::kind);
    if (entry == m_entries.end()) entry = m_entries.insert(entry, {kind, 0});
    entry->count = static_cast<int32_t>(std::min<int64_t>(int64_t{entry->count} + count, TroopData::MAX_COUNT));
}

// Items that were queued in an earlier version have no note: they count with today's price.
int64_t TrainingQueue::PaidFor(TagEnum kind) const {
    const auto paid = m_paid.find(kind);
    return paid != m_paid.end() ? paid->second : int64_t{CountOf(kind)} * PriceOf(kind).Amount;
}

// The average of what was paid, rounded down. After purchases at 100 and 101 the first refund is
// 100, and the 101 that stay noted go back with the last item. The lower bound of 1 avoids a
// division by zero for a kind that isn't queued.
Cost<TagEnum> TrainingQueue::RefundOf(TagEnum kind) const {
    return {PriceOf(kind).ResourceType, static_cast<int32_t>(PaidFor(kind) / std::max(CountOf(kind), 1))};
}

void TrainingQueue::SavePaid(JsonValue& save) const {
    JsonValue paid = JsonValue::MakeMap();
    for (const auto& [kind, amount] : m_paid) paid.Set(ToText(kind), amount);
    if (!m_paid.empty()) save.Set("paid", std::move(paid));
}

void TrainingQueue::LoadPaid(const JsonValue& save) {
    m_paid.clear();
    // Needs the entries to be loaded. An amount for a kind that isn't queued would otherwise be
    // added to that kind's next purchase.
    for (const auto& [name, amount] : save["paid"].Entries())
        if (const TagEnum kind = Tag::GetTagFromString(name, true); CountOf(kind) > 0)
            m_paid[kind] = std::clamp<int64_t>(amount.ToLong(), 0, INT32_MAX);
}

void TrainingQueue::Enqueue(TagEnum kind) {
    // The clock of an empty queue may be old, and the first item would be credited with that time.
    if (m_entries.empty()) SetClock(Main::getTime());
    // Must come before Append. Two items without a note at a price of 50 count as 100, and the new
    // one makes it 150; with the count already raised it would be 200.
    m_paid[kind] = PaidFor(kind) + PriceOf(kind).Amount;
    Append(kind, 1);
}

void TrainingQueue::Dequeue(TagEnum kind) {
    const auto entry = std::ranges::find(m_entries, kind, &Entry::kind);
    if (entry == m_entries.end()) return;
    // Comes before the count is lowered, because the refund is divided by it.
    m_paid[kind] = PaidFor(kind) - RefundOf(kind).Amount;
    if (--entry->count > 0) return;
    m_paid.erase(kind);
    // The next kind starts from zero when the front entry is used up. While items of the front
    // kind are left the clock stays, and the progress passes to the next of them.
    if (entry == m_entries.begin()) SetClock(Main::getTime());
    m_entries.erase(entry);
}

void TrainingQueue::Buy(TagEnum kind) {
    const Cost<TagEnum> price = PriceOf(kind);
    ec.pm->SimSubtract(price.ResourceType, price.Amount);
    Enqueue(kind);
    OnBought(kind);
    SaveWithPlayer();
    RailsMgr::OnPurchase(kind, 1);
}

void TrainingQueue::Sell(TagEnum kind) {
    if (CountOf(kind) < 1) return;
    // Read before Dequeue, which lowers the count and the note that the refund comes from.
    const Cost<TagEnum> price = RefundOf(kind);
    Util::AddOrWarn(*ec.pm, price.ResourceType, price.Amount);
    Dequeue(kind);
    SaveWithPlayer();
}

// The queue and the player's resources go into one batch, which is sent a second after the last of a burst of changes.
void TrainingQueue::SaveWithPlayer() {
    constexpr float QUIET_SECONDS = 1;
    Main::UpdateEntity(ec);
    Main::SavePlayerState();
    m_needsPersist = true;
    // Each change starts the wait anew: after purchases at 0, 0.6 and 1.2 seconds the batch goes
    // out at about 2.2.
    m_persistCooldown = QUIET_SECONDS;
}

void TrainingQueue::ForcePersistIfDirty() {
    if (std::exchange(m_needsPersist, false)) ServerHVMREST::FlushAllBatches();
}

// --- time

void TrainingQueue::SetClock(double time) {
    const double now = Main::getTime();
    if (time > now)
        DBG::Log("Trying to set last processed time into the future.  Resetting to current time.", DBG::WARN);
    m_lastProcessedTimestamp = std::trunc(std::min(time, now));
}

void TrainingQueue::LoadClock(const JsonValue& save) {
    const double saved = save["m_lastProcessedTimestamp"].ToDouble(-1);
    SetClock(std::isfinite(saved) && saved >= 0 ? saved : Main::getTime());
}

// A blocked queue finishes its front item, but gathers no time for those behind it.
void TrainingQueue::HoldClockWhileBlocked() {
    // Limits the elapsed time to one item. At time 1000, with an item of 60 seconds and a clock at
    // 800, the clock moves to 940: the front item is just done and comes as soon as there is room.
    if (m_entries.empty() || !CanDeliver(m_entries.front().kind))
        SetClock(std::max(Clock(), Main::getTime() - QueueTime()));
}

double TrainingQueue::QueueTime() const {
    return m_entries.empty() ? 0 : BuildTimeOf(m_entries.front().kind);
}

double TrainingQueue::RemainingTimeInQueue() const {
    return m_entries.empty() ? 0 : QueueTime() - (Main::getTime() - Clock());
}

double TrainingQueue::GetRemainingTimeInQueues() const {
    double seconds = 0;
    for (const auto& [kind, count] : m_entries) seconds += count * BuildTimeOf(kind);
    return seconds;
}

double TrainingQueue::GetRemainingTimeInQueuesTilCapacity() const {
    // The bracket is the time that the front item has already had. Three items of 60 seconds with
    // 20 gone give 180 - (60 - 40) = 160. Free room plays no part.
    return std::max(0.0, GetRemainingTimeInQueues() - (QueueTime() - RemainingTimeInQueue()));
}

std::optional<double> TrainingQueue::GetQueueTimeLeft() const {
    if (m_entries.empty()) return std::nullopt;
    return GetRemainingTimeInQueuesTilCapacity();
}

bool TrainingQueue::IsStopped() const {
    return !m_entries.empty() && RemainingTimeInQueue() <= 0 && !CanDeliver(m_entries.front().kind);
}

// The clock advances by the item's time and not to now, so a clock far in the past yields one item per call.
bool TrainingQueue::FinishFrontIfDue() {
    if (m_entries.empty() || RemainingTimeInQueue() > 0) return false;
    const TagEnum kind = m_entries.front().kind;
    if (!CanDeliver(kind)) return false;
    // Worked out before Dequeue, which may bring another kind to the front and set the clock to
    // now. SetClock then puts the right time back, and has to precede Deliver, which may move the
    // clock once more.
    const double done = Clock() + QueueTime();
    Dequeue(kind);
    SetClock(done);
    Deliver(kind);
    return true;
}

// --- finishing for crowns

int32_t TrainingQueue::GetBuyThroughCost() const {
    // Prices the whole queue, even what has no room. CanBuyThrough therefore asks for a queue that
    // fits, while DoBuyThrough charges by QuoteFinish.
    return BuyoutCalculator::ConvertTimeToGems(GetRemainingTimeInQueuesTilCapacity(), false);
}

int32_t TrainingQueue::CountThatFits(const Entry& entry, int64_t freeRoom) const {
    const int32_t housing = HousingOf(entry.kind);
    if (housing < 1 || !NeedsRoom(entry.kind)) return entry.count;
    // With 7 places free and a size of 3, two fit. Negative room gives 0.
    return static_cast<int32_t>(std::clamp<int64_t>(freeRoom / housing, 0, entry.count));
}

TrainingQueue::FinishQuote TrainingQueue::QuoteFinish(int64_t freeRoom) const {
    FinishQuote quote;
    double seconds = 0;
    for (const Entry& entry : m_entries) {
        // Later entries get the room that earlier ones leave. With 7 free, two items of size 4 and
        // then three of size 1, one of the first and all three of the second are counted.
        const int32_t count = CountThatFits(entry, freeRoom - quote.housing);
        // The front item's elapsed time lowers the price only if that item is among those
        // finished.
        if (count > 0 && &entry == &m_entries.front()) seconds -= Main::getTime() - Clock();
        seconds += count * BuildTimeOf(entry.kind);
        quote.items += count;
        if (NeedsRoom(entry.kind)) quote.housing += int64_t{count} * HousingOf(entry.kind);
    }
    quote.crowns = BuyoutCalculator::ConvertTimeToGems(std::max(seconds, 0.0), false);
    return quote;
}

bool TrainingQueue::DoesQueueFit() const {
    int32_t items = 0;
    for (const Entry& entry : m_entries) items += entry.count;
    return QuoteFinish(GetFreeRoom()).items == items;
}

bool TrainingQueue::CanBuyThrough() const {
    return !m_entries.empty() && DoesQueueFit() && OwnerTotal(TagEnum::GEMS) >= GetBuyThroughCost();
}

void TrainingQueue::DoBuyThrough(std::string_view classification) {
    const FinishQuote quote = QuoteFinish(GetFreeRoom());
    const int32_t crowns = OwnerTotal(TagEnum::GEMS);
    if (quote.items == 0 || crowns < quote.crowns) return;
    std::string kinds;
    // Collected before the delivery, which removes entries.
    for (const Entry& entry : m_entries) kinds += ToText(entry.kind) + "_";
    Analytics::SpendEvent({.action = "finish",
                           .category = GetAnalyticsCategory(),
                           .classification = classification,
                           .currency = TagEnum::GEMS,
                           .cost = quote.crowns,
                           .objectName = std::move(kinds),
                           .wallet_size = crowns});
    ec.pm->SimSubtract(TagEnum::GEMS, quote.crowns);
    DeliverAllThatFit();
    OnQueueChanged();
    SaveWithPlayer();
}

void TrainingQueue::DeliverAllThatFit() {
    // Works on a copy, because Dequeue erases from m_entries. The free room is read anew for each
    // entry, since the deliveries before it have used some.
    const std::vector<Entry> entries = m_entries;
    for (const Entry& entry : entries) {
        const int32_t count = CountThatFits(entry, GetFreeRoom());
        // The elapsed time has already lowered the price, so what stays in the queue mustn't
        // profit from it again.
        if (count > 0 && &entry == &entries.front()) SetClock(Main::getTime());
        for (int32_t i = 0; i < count; ++i) {
            Dequeue(entry.kind);
            Deliver(entry.kind);
        }
    }
}

// --- the progress bar over the building; its icon and text are written only when they change

void TrainingQueue::ShowProgressBar(TagEnum type, double secondsLeft) {
    Overlay* overlay = ec.GetOverlayComponent();
    if (!overlay) return;
    // Another bar was shown or none, so the remembered icon and text no longer hold and both are
    // written again.
    if (!overlay->IsProgressBarActive() || overlay->GetProgressBarType() != type) {
        overlay->SetProgressBarActive(true, type);
        m_barKind = TagEnum::NULL_TAG;
        m_barSeconds = NOTHING_SHOWN;
    }
    m_barType = type;
    const TagEnum kind = m_entries.front().kind;
    if (std::exchange(m_barKind, kind) != kind) overlay->SetProgressBarIcon(PictureOf(kind), "isSpriteLarge");
    const double total = QueueTime();
    // With 15 of 60 seconds left the bar stands at 0.75. The -1 of a stopped queue goes past 1 and
    // is clamped to a full bar.
    overlay->UpdateProgressBarSlider(total > 0 ? engine::Clamp01(static_cast<float>(1 - secondsLeft / total)) : 1);
    const int64_t seconds = secondsLeft < 0 ? -1 : engine::RoundHalfEven<int64_t>(std::min(secondsLeft, total));
    if (std::exchange(m_barSeconds, seconds) == seconds) return;
    overlay->UpdateProgressBarText(seconds < 0 ? MiscMessageMgr::GetWithLoc("train_stopped")
                                               : UIMarkup::GetTimeString(static_cast<double>(seconds)));
}

// An upgrade's bar may have replaced this one; that stays.
void TrainingQueue::HideProgressBar() {
    const TagEnum type = std::exchange(m_barType, TagEnum::NULL_TAG);
    Overlay* overlay = ec.GetOverlayComponent();
    if (type != TagEnum::NULL_TAG && overlay && overlay->GetProgressBarType() == type)
        overlay->SetProgressBarActive(false, type);
}

}  // namespace game
