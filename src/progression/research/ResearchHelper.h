#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/flow/StateMachine.h"
#include "engine/Ref.h"
#include "ui/overlays/GuitarPick.h"
#include "ui/speedups/SpeedableTarget.h"
#include "world/entity/EntityHelper.h"
#include "world/items/Consumable.h"
#include "world/rules/Reminder.h"

namespace game {

class GuitarPickController;
struct SpendRecord;

// One of the two places of a building for research.
struct ResearchSlot {
    std::string id;                      // of the technology, or the name of the unit's kind; empty: free
    TagEnum item{};                      // that kind
    int64_t startTime = 0;               // whole seconds of game time
    double timeScale = 1;                // factor for the speed of the research, rounded to a thousandth
    std::pair<TagEnum, int32_t> paid{};  // NULL_TAG: not known, from an old save
    bool isQueued = false;               // its result follows the one that is shown
    uint32_t number = 0;                 // identifies the research, so that late answers to an earlier one are ignored

    bool IsFree() const { return id.empty(); }
};

// What libraries and armories have in common: a price is paid, time passes, and a tap collects the result. Two slots
// run side by side; the second one is bought once. Calls without a slot concern the current one, which finishes first.
// The first slot is called firstSlot = true, the second one false.
class ResearchHelper : public EntityHelper {
  public:
    using Action = std::function<void()>;
    using Amount = std::pair<TagEnum, int32_t>;

    static constexpr const char *STATE_IDLE = "idle", *STATE_RESEARCHING = "researching",
                                *STATE_FINISHED_RESEARCHING = "finished_researching";

    static ResearchHelper* Of(const EntityController& building);  // null for one that researches nothing like that

    // --- life
    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void SimTick() override;
    void RenderTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void ForceReenterCurrentState() override { m_stateMachine.ReenterCurrentState(); }

    // --- what it does now
    bool IsResearching() const { return m_stateMachine.nextState == STATE_RESEARCHING; }
    bool IsFinishedResearching() const { return m_stateMachine.nextState == STATE_FINISHED_RESEARCHING; }
    bool IsResearching(bool firstSlot) const { return !Slot(firstSlot).IsFree(); }
    bool IsBeingResearched(const std::string& id) const { return FindSlot(id) != nullptr; }
    bool HasOpenResearchSlot() const;
    const ResearchSlot& GetSlot(bool firstSlot) const { return Slot(firstSlot); }
    bool IsCurrentSlotFirst() const;
    std::string GetItemBeingResearchedDisplayName(bool firstSlot) const;
    std::string GetItemBeingResearchedDisplayName() const {
        return GetItemBeingResearchedDisplayName(IsCurrentSlotFirst());
    }

    // --- time, in seconds; of a free slot none
    double GetResearchTime(bool firstSlot) const;
    double GetResearchTimeLeft(bool firstSlot) const;  // below 0 once it is due
    double GetResearchTimeLeft() const { return GetResearchTimeLeft(IsCurrentSlotFirst()); }
    std::optional<double> GetQueueTimeLeft() const override;
    bool IsDue(bool firstSlot) const { return IsResearching(firstSlot) && GetResearchTimeLeft(firstSlot) <= 0; }

    // --- collecting
    bool CanHarvest() const override;
    bool ShouldHarvestOnTap() const override { return IsFinishedResearching(); }
    void DoHarvest(HarvestOptions options) override;
    void FinishResearch(bool firstSlot);
    void FinishResearch() { FinishResearch(IsCurrentSlotFirst()); }
    void TryToFinishResearch(bool firstSlot);  // waits until the player has closed the result that is shown

    // --- cancelling. The whole price comes back for a short time, then half of it.
    bool IsRefundFull(bool firstSlot) const;
    using EntityHelper::GetRefund;
    Amount GetRefund(bool firstSlot) const;
    void CancelResearch(bool firstSlot);
    void CancelResearch() { CancelResearch(IsCurrentSlotFirst()); }

    // --- finishing for crowns
    int32_t GetBuyThroughCost(bool firstSlot) const;
    int32_t GetBuyThroughCost() const { return GetBuyThroughCost(IsCurrentSlotFirst()); }
    bool CanBuyThrough(bool firstSlot) const;
    bool CanBuyThrough() const override { return CanBuyThrough(IsCurrentSlotFirst()); }
    bool CanBuyThroughAll() const;
    void DoBuyThrough(bool firstSlot);
    void DoJobBuyThrough() override { DoBuyThrough(IsCurrentSlotFirst()); }
    void AskToBuyThrough(bool firstSlot, Action onDone = {});  // what costs nothing is finished without a question

    // --- the second slot
    virtual bool IsSecondSlotEnabled() const { return true; }
    bool HasSecondSlotUnlocked() const { return m_secondSlotUnlocked; }
    virtual Amount GetSecondSlotPrice() const = 0;
    int32_t GetSecondSlotCost() const { return GetSecondSlotPrice().second; }
    TagEnum GetSecondSlotCostType() const { return GetSecondSlotPrice().first; }
    int32_t CanBuySecondSlot() const;  // its price; -1: not for sale, or too dear
    void DoBuySecondSlot();
    virtual bool HasMoreToResearch() const = 0;  // than what is running

    // --- speed-up items, by way of the server
    bool IsSpeedUpInFlight(bool firstSlot) const;
    bool IsSpeedUpInFlight() const { return IsSpeedUpInFlight(IsCurrentSlotFirst()); }
    void SetSpeedUpInFlight(const std::string& id, bool inFlight, bool toggleSpinner);
    void ApplySpeedUpResearch(const Consumable::Counts& consumablesUsed, const std::string& id, Action onComplete);
    // Moves the start of a running research to what the server says; finishes it if no time is left.
    bool TrySetResearchStartTime(const std::string& id, double startTime, const Action& onComplete = {});
    virtual SpeedableTarget::Ptr MakeSpeedableTarget(bool firstSlot) = 0;
    virtual void ShowInfo(bool firstSlot) const = 0;  // about what is being researched
    using SpeedupType = AllianceSpeedupRequestUtility::SpeedupType;
    virtual SpeedupType GetSpeedupType() const { return SpeedupType::UNKNOWN; }  // that allies can help with

    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void DoDoubleTapAction() override;

  protected:
    // How the two sorts of buildings differ.
    struct Traits {
        std::string_view serverTarget;    // by which the server knows what they research
        std::string_view secondSlotName;  // in analytics events
        std::string_view inSecondSlot;    // marks research in the second slot in analytics events
        std::string_view finishName;      // name in analytics for research that is finished for crowns
        GuitarPick::Icon pick;            // over the building when something is to be collected
        std::string_view actionIcon, progressIconType;
        std::string_view slotKey;   // of a slot's research in the save
        std::string_view freeSlot;  // what stands there while the slot is free
        TagEnum secondSlotStat;     // counts that the player has seen the offer
        bool firstSlotWinsTies;
    };
    ResearchHelper(EntityController& entity, const Traits& traits);

    // Takes the price and the first free slot. False, and nothing happens, when that can't be.
    bool Begin(const std::string& id, TagEnum item, Amount price, double timeScale);
    void RecordSpending(const ResearchSlot& research, SpendRecord payment) const;
    void RecordBeginning(const ResearchSlot& research, Amount price) const;  // before it takes its slot
    void Save();           // the building, the player and what the player paid, together
    bool CanOpen() const;  // its window
    void RestartReminder() { m_reminder.Restart(); }
    ResearchSlot& Slot(bool firstSlot) { return m_slots[firstSlot ? 0 : 1]; }
    const ResearchSlot& Slot(bool firstSlot) const { return m_slots[firstSlot ? 0 : 1]; }
    const ResearchSlot* FindSlot(const std::string& id) const;
    // Returns an action that finishes the research in the given slot; empty if it isn't due, or is queued already.
    Action ContinueWith(bool firstSlot);
    void AddExperience(int32_t xp);

    virtual bool IsKnown(const ResearchSlot& slot) const = 0;  // to the configuration
    virtual double TimeOf(const ResearchSlot& slot) const = 0;
    virtual std::string NameOf(const ResearchSlot& slot) const = 0;
    virtual std::string IconOf(const ResearchSlot& slot) const = 0;  // on the progress bar
    virtual Amount CurrentPriceOf(const ResearchSlot& slot) const = 0;
    virtual int32_t LevelOf(const ResearchSlot& slot) const = 0;  // that it leads to
    // Names for analytics events: the kind of research, and its start.
    virtual std::string_view SpendingOf(const ResearchSlot& slot) const = 0;
    virtual std::string_view BeginningOf(const ResearchSlot&) const { return "start"; }
    virtual void Collect(const ResearchSlot& done, const Action& next) = 0;
    virtual void OnBegun(const ResearchSlot&) {}
    virtual void OnEnded(const ResearchSlot&) {}
    virtual bool HasReasonToRemind() const = 0;
    virtual void OpenWindow() = 0;
    virtual void RefreshWindow() = 0;
    virtual bool HideWindow() = 0;  // true if it was open
    virtual void CheckAllianceSpeedUpGuitarPick() {}

    GuitarPickController* EnsureGuitarPick(GuitarPick::Icon icon);  // hidden; null when there is none
    void ShowFinishedPick();
    void HideGuitarPick(GuitarPick::Icon icon);
    bool IsGuitarPickShown(GuitarPick::Icon icon) const;

    StateMachine m_stateMachine;

  private:
    void SetState(const char* state);
    void EnterResearching();
    void TickResearching();
    void EnterFinished();
    void TickFinished();
    void GoOn();  // after a slot has become free
    void Free(ResearchSlot& slot);
    void ReturnUnknownResearch();
    void ShowProgressBar();
    void HideProgressBar();
    void UpdateProgressBar();
    void Remind();
    void OnSpeedUpReply(const std::string& id, uint32_t number, double startTime, const Action& onComplete);
    void SaveSlot(JsonValue& save, bool firstSlot) const;
    void LoadSlot(const JsonValue& save, bool firstSlot);

    const Traits& m_traits;
    ResearchSlot m_slots[2];
    uint32_t m_lastNumber = 0;
    bool m_secondSlotUnlocked = false;
    bool m_hasChecked = false;  // whether the configuration knows what was loaded
    Reminder m_reminder{85};
    engine::Ref<GuitarPickController> m_guitarPick;
};

}  // namespace game
