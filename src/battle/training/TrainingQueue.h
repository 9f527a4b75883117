#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/SmallTypes.h"
#include "world/entity/EntityHelper.h"

namespace game {

// The queue of a building that trains troops or tactics. It works from the front, one item at a time, against a saved
// timestamp: time that passes while the game is closed or the player is away is caught up at home.
//
// The subclasses say what an item costs, how long it takes and where it goes; the windows see only this class.
class TrainingQueue : public EntityHelper {
  public:
    struct Entry {
        TagEnum kind{};
        int32_t count = 0;  // at least 1
        bool operator==(const Entry&) const = default;
    };
    // The room that this queue shares with all others of its kind.
    struct Housing {
        int64_t housed = 0, queued = 0, capacity = 0;
        int64_t Used() const { return housed + queued; }
    };
    // The part of the queue that crowns can finish, and the room that it takes.
    struct FinishQuote {
        int32_t crowns = 0, items = 0;
        int64_t housing = 0;
    };

    using EntityHelper::EntityHelper;
    static TrainingQueue* Of(const EntityController* building);  // null for a building that trains nothing

    void Reset() override;
    void SimTick() override;

    // --- the kinds that it offers
    virtual const std::vector<TagEnum>& GetKinds() const = 0;
    virtual bool IsAvailable(TagEnum kind) const = 0;
    virtual Cost<TagEnum> PriceOf(TagEnum kind) const = 0;
    virtual int32_t HousingOf(TagEnum kind) const = 0;
    virtual double BuildTimeOf(TagEnum kind) const = 0;  // seconds, with all bonuses
    virtual std::string PictureOf(TagEnum kind) const = 0;
    virtual TagEnum CapStat() const = 0;  // TROOPS, AIR_TROOPS or SPELLS
    Housing GetHousing() const;
    bool HasRoomToQueue(TagEnum kind) const;

    // --- the queue. Enqueue and Dequeue move no resources; Buy and Sell do, and trust that the caller has checked.
    const std::vector<Entry>& GetEntries() const { return m_entries; }
    int32_t CountOf(TagEnum kind) const;
    int32_t GetEnqueuedHousing() const;
    void Enqueue(TagEnum kind);
    void Dequeue(TagEnum kind);
    void Buy(TagEnum kind);
    void Sell(TagEnum kind);                     // refunds its price; does nothing for a kind that isn't queued
    Cost<TagEnum> RefundOf(TagEnum kind) const;  // for one: what those in the queue have cost on average
    void ForcePersistIfDirty();

    // --- seconds
    double QueueTime() const;                            // of the front item
    double RemainingTimeInQueue() const;                 // of the front item; negative when it is overdue
    double GetRemainingTimeInQueues() const;             // of all items, as if none had begun
    double GetRemainingTimeInQueuesTilCapacity() const;  // until the last one is done
    std::optional<double> GetQueueTimeLeft() const override;
    bool IsStopped() const;                                   // the front item is done and can't leave
    void RefreshPicture() { m_barKind = TagEnum::NULL_TAG; }  // a kind can look different at its next level

    // --- finishing for crowns
    int32_t GetBuyThroughCost() const;
    bool DoesQueueFit() const;
    bool CanBuyThrough() const override;
    void DoJobBuyThrough() override { DoBuyThrough({}); }
    FinishQuote QuoteFinish(int64_t freeRoom) const;
    int64_t GetFreeRoom() const { return GetCapacity() - GetHoused(); }
    // Pays for the items that fit and delivers them. Does nothing when none fits or the player is short of crowns.
    virtual void DoBuyThrough(std::string_view classification);

  protected:
    virtual int64_t GetHoused() const = 0;
    virtual int64_t GetCapacity() const = 0;
    virtual TagEnum GetFactoryTag() const = 0;  // of the buildings that share the room
    virtual std::string_view GetAnalyticsCategory() const = 0;
    virtual bool NeedsRoom(TagEnum) const { return true; }
    virtual bool CanDeliver(TagEnum kind) const = 0;
    virtual void Deliver(TagEnum kind) = 0;
    virtual void OnBought(TagEnum kind) = 0;
    virtual void OnQueueChanged() {}  // items were delivered
    virtual void UpdateProgressBar() = 0;
    virtual void UpdateClock() {}  // before each item: what has changed the training time meanwhile

    bool FinishAllDue();  // true when it has delivered an item
    void Append(TagEnum kind, int32_t count);
    void SavePaid(JsonValue& save) const;
    void LoadPaid(const JsonValue& save);
    void SaveWithPlayer();
    double Clock() const { return m_lastProcessedTimestamp; }
    void SetClock(double time);  // whole seconds, never in the future
    void LoadClock(const JsonValue& save);
    void HoldClockWhileBlocked();
    void ShowProgressBar(TagEnum type, double secondsLeft);
    void HideProgressBar();

    std::vector<Entry> m_entries;  // one per kind

  private:
    static constexpr int64_t NOTHING_SHOWN = INT64_MIN;

    int64_t PaidFor(TagEnum kind) const;
    bool FinishFrontIfDue();
    int32_t CountThatFits(const Entry& entry, int64_t freeRoom) const;
    void DeliverAllThatFit();

    std::map<TagEnum, int64_t> m_paid;    // for all queued items of a kind
    double m_lastProcessedTimestamp = 0;  // the front item's time counts from here
    float m_persistCooldown = 0;          // seconds until a changed queue is sent
    bool m_needsPersist = false;
    TagEnum m_barType{}, m_barKind{};  // what the progress bar shows
    int64_t m_barSeconds = NOTHING_SHOWN;
};

}  // namespace game
