#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "core/flow/StateMachine.h"
#include "world/citizens/CitizenLedgerInfo.h"
#include "world/entity/EntityHelper.h"

namespace game {

// The common part of all timed jobs on the map: citizens gather, mine, hunt or explore for a while. The helper that
// derives from it says how many citizens that takes and for how long, and what happens in its states.
//
// A new state is requested and saved at once, and entered in the next fixed step at home.
class CitizenJob : public EntityHelper {
  public:
    CitizenJob(EntityController& entity, CitizenLedgerInfo::TargetType target, const char* restingState,
               const char* workingState)
        : EntityHelper(entity), m_target(target), m_restingState(restingState), m_workingState(workingState) {}

    void Reset() override;
    void SimTick() override;
    void OnAddedToSimulation() override { m_inSimulation = true; }
    void OnNewWorldWakeup() override;  // sends the workers back to a running job
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

    engine::Bounds GetJobSite() const override;
    bool IsJobComplete() const override { return !Is(m_workingState); }
    double GetJobTimeLeft() const override { return GetJobTimeTotal(0) - GetElapsed(); }
    int NumCitizensConsumed() const override;
    void OnMoveStart(bool showRoadCircuit) override;
    void OnMoveComplete(const MoveEnd& end) override;

  protected:
    using Icons = std::vector<ActionIconData>;

    virtual int GetConfigCitizens() const = 0;
    virtual void CancelJob() {}  // the player has agreed, and it still runs

    bool Is(const char* state) const { return m_stateMachine.currentState == state; }
    bool WillBe(const char* state) const { return m_stateMachine.nextState == state; }
    double GetElapsed() const;

    bool IsResting() const { return WillBe(m_restingState); }  // otherwise a second tap on the button came too late
    bool HasFreeCitizens() const;
    bool BeginJob();  // false, and nothing happens, without citizens or while it runs
    void EndJob(const char* nextState);
    void TellThatCitizensLack(const std::function<void()>& retry) const;
    bool PayBuyThrough(std::string_view category);  // false with too few crowns

    // --- actions
    ActionIconData& AddIcon(Icons& list, const char* id, const char* icon, std::function<void()> action) const;
    void AddFinishIcon(Icons& list) const;  // at once, for crowns
    // With getQuestion, the question is renewed while it is open.
    void AskToCancel(const std::string& question, std::function<std::string()> getQuestion = {});

    void ShowBar(const char* icon, TagEnum kind = TagEnum::progress_bar_default) const;
    void HideBar(TagEnum kind = TagEnum::progress_bar_default) const;
    void UpdateBar(double total, double left, bool emptiesItself) const;

    const CitizenLedgerInfo::TargetType m_target;
    const char *const m_restingState, *const m_workingState;
    StateMachine m_stateMachine;
    double m_startTime = 0;  // of the state
    bool m_inSimulation = false;
};

}  // namespace game
