#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "engine/Component.h"
#include "liveops/rails/RailPointer.h"
#include "liveops/rails/RailStep.h"
#include "liveops/rails/RailsMgr.h"

namespace game {

// The state behind RailsMgr, with its ticks and tasks. Only the rails' own source files use it.
// A step's actions may start another rail, which replaces the steps: so whoever runs one holds its shared pointer.
class RailsRunner final : public engine::Component {
  public:
    using Step = std::shared_ptr<RailStep>;

    static RailsRunner& Instance();  // made on first use
    static RailsRunner* Existing();

    void StartStep(Step step);  // RailsStepStart.cpp
    void FTUEHideUILogic();
    void EndStep(Step step);  // RailsStepEnd.cpp
    static bool StartsNewRail(const RailStep& step);
    void ClearStepDisplay();  // speakers, arrows, the camera's lock and all that the step waits for
    void StartStepTask(engine::Task task) { m_stepTasks.push_back(StartTask(std::move(task))); }

    // RailsWorld.cpp
    engine::Task FindObjects(Step step);
    engine::Task DoStartEmissary(Step step, TagEnum kind);
    engine::Task DoBoatFollow(Step step);

    engine::Task Advance();
    void EndRail();
    void EndWhenStuck();
    int32_t IndexOf(const Step& step) const;                            // -1: not of the running rail
    static void StorePosition(std::string_view railId, int32_t index);  // in the player's attributes

    void Update(float seconds) override;
    void LateUpdate(float) override { pointer.KeepCameraOnTarget(); }
    void FixedUpdate() override;

    std::string m_railId;
    engine::Ref<EntityController> m_ecCallBack;
    std::vector<Step> m_currentSteps;
    Step m_currentStep, m_previousStep;
    bool m_enabled = false;
    engine::TaskHandle m_advance;           // runs while an advance is queued
    std::optional<double> m_forceStepTime;  // when a timed step advances by itself
    std::optional<double> m_stuckSince;     // the step refuses all taps but one that can't be made
    bool m_lastTalkingHeadWasFlipped = false;
    std::deque<std::string> m_queuedFtues;
    bool m_needsUpdating = true;  // the HUD hasn't been restored to the saved position yet
    RailPointer pointer;

  private:
    std::vector<engine::TaskHandle> m_stepTasks;
};

// Step actions on the city (RailsWorld.cpp).
namespace RailsWorld {
void PanCamera(const RailStep& step);
void ZoomCamera(const RailStep& step);
void FocusOnObject(const RailStep& step);
void GiveTroop(const RailStep& step);
void EnsureTroops(const RailStep& step);
void EmptyTroopCamps(const RailStep& step);
void CreateObject(const RailStep& step);
void ReplaceEntities(const RailStep& step);
void GiveResource(const RailStep& step);
void EnsureResourceMinimum(const RailStep& step);
void EnsureFreeCitizens(const RailStep& step);
void RefreshGatherables(const RailStep& step);
void SelectFirst(TagEnum tag);
bool IsSelected(TagEnum tag);
void LockSelection(const RailStep& step);
}  // namespace RailsWorld

}  // namespace game
