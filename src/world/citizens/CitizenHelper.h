#pragma once

#include <cstdint>
#include <string>

#include "battle/ai/HomeUnitTargetSelector.h"
#include "battle/paths/WaypointHelper.h"
#include "core/flow/StateMachine.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

// The walking behaviour uses neither value.
class CitizenHelperConfig {
  public:
    explicit CitizenHelperConfig(const BXmlNode& node);

    int32_t nationLevel;
    bool nationSpecific;
};

// A citizen's life: at home for a while, a walk to some building, a talk, and home again; until there is work. While
// the city is attacked, they run to the town hall and hide. Orders take effect with the next step.
class CitizenHelper final : public EntityHelper {
  public:
    // Seconds, unless named otherwise.
    static constexpr float MIN_SPEED = 0.5f, MAX_SPEED = 0.7f, JOB_SPEED_BOOST = 5;
    static constexpr float MIN_TIME_TO_LEAVE_HOUSE = 2, MAX_TIME_TO_LEAVE_HOUSE = 5;
    static constexpr float MIN_IDLE_STOP_TIME = 5.5f, MAX_IDLE_STOP_TIME = 10;
    static constexpr float TALK_TIME_MIN = 5, TALK_TIME_MAX = 18, JOB_TIME_MIN = 2, JOB_TIME_MAX = 10;
    static constexpr int32_t PERCENT_CHANCE_TO_GO_HOME = 30, CHANCE_TO_TALK = 20;
    static constexpr float HUNTING_RANGE = 3, HUNTING_RANGE_MIN = 1.5f, HUNTING_RANGE_JOB_SIZE = 3.75f;
    static constexpr float HUNTING_RECOVERY_TIME = 1.5f, WAVE_TIME = 1.8f;
    static constexpr double AUDIO_THRESHOLD = 1.5;
    static constexpr TagEnum TAG_FOR_THINGS_TO_RANDOMLY_STOP_AT = TagEnum::building;

    explicit CitizenHelper(EntityController& entity);

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void SimTick() override;
    bool IsIdle() const;  // hidden, until somebody gives an order

    EntityController* GetCitizenHome() const { return home.Get(); }
    void SetCitizenHome(EntityController* entity) { home = entity; }
    TagEnum GetGender() const;

    // --- work
    void StartCitizenJob(EntityController& consumer);
    void ContinueCitizenJob(EntityController& consumer);
    void StopCitizenJob();
    void WaitWhileJobTargetMoving();
    void RushToMovedJobTarget();
    double GetJobTimeLeft() const override;

    // --- talks
    void RequestConversation(EntityController& partner, float talkTime);
    void StartTalking() { Next("talking"); }
    void CancelConversation();
    bool IsInConversation() const { return isInConversation; }
    void InConversation(bool yesNo) { isInConversation = yesNo; }

    void Select() override { DoWave(); }
    void DoWave();
    const std::string& GetState() const { return m_stateMachine.currentState; }

  private:
    void InitStateMachine();
    void Next(const char* state);
    void Show(bool isShown) const;
    void Walk();
    void WalkThen(const char* state);  // once it has arrived
    void FindPath(engine::Vector3 place);
    void FindPathToEdge(const EntityController& entity);

    // --- states, each in its steps
    void LeaveHomeInTime();
    void StepOutside();
    void ChooseBuilding();
    void StandAbout();
    void TryConversation();
    void StopStanding();
    void WaitForPartner();
    void ComeToTalk();
    void BeginTalk();
    void Talk();
    void GoHome();
    void RunForHills();

    // --- at work (CitizenHelperJobs.cpp)
    std::string GetJobType() const override;
    bool IsHunting() const { return GetJobType() == "HUNTING"; }
    bool IsJobDone() const;
    TagEnum GetJobState() const;
    engine::Vector3 ChooseJobSpot() const;
    void GoToJob();
    void TryJobAgain();  // the building has been put down
    void BeginWay();
    void GoOn();
    void GoOnHunting();
    void AppearAtJob();
    void BeginWork();
    void Work();
    void Hunt();
    void DoPounce();
    void OnHit(EntityController& animal, int32_t damage);
    void DoHuntCelebrate();
    void FireAudio() const;

    engine::Ref<EntityController> home, Target, m_citizenToConverse, m_randomTarget;
    HomeUnitTargetSelector m_targetSelector;
    WaypointHelper m_waypointer;
    StateMachine m_stateMachine;
    bool isInConversation = false, m_speedBoost = false, m_sneaking = false;
    float m_speed = MIN_SPEED;
    float m_inHomeTime = 0, m_randomActionTime = 0, m_talkTime = 0, m_timeWorking = 0, m_breakTime = 0;
    int32_t m_huntingTries = 0;
    double previousFireTime = 0;
};

}  // namespace game
