/*
 * Takes a citizen through a job: "start" picks a spot at the site and a path to it, "moving" walks
 * there, and "in_job" works for some seconds before choosing another spot. Hunters use the same
 * states, but throw once, recover and start over until the animal is dead. Target is the link to
 * the job and is shared by all these steps; once it is null or its job is complete, the citizen
 * heads home. The boost set when a job starts lasts for the way and is dropped at work, except for
 * hunters.
 */
#include <string>

#include "app/Main.h"
#include "battle/combat/Projectile.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "core/flow/UtilWaits.h"
#include "core/random/UtilRandom.h"
#include "liveops/rails/RailsMgr.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/IsoBody.h"
#include "ui/manager/WinMgrModes.h"
#include "world/citizens/CitizenHelper.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/UtilRandomPoints.h"

// How citizens work.
namespace game {

void CitizenHelper::StartCitizenJob(EntityController& consumer) {
    if (isInConversation) {
        // The own flag is cleared first, then the partner is released; otherwise the partner would
        // go on waiting or talking with someone who has left.
        isInConversation = false;
        auto* partner = m_citizenToConverse ? m_citizenToConverse->Get<CitizenHelper>() : nullptr;
        if (partner && partner->isInConversation) partner->CancelConversation();
    }
    Target = &consumer;
    m_speedBoost = true;
    Next("start");
    // A citizen who is already in "start", perhaps because the former building can't be placed,
    // has to enter it again so that GoToJob runs for the new target.
    if (m_stateMachine.currentState == "start") m_stateMachine.ReenterCurrentState();
}

// Skips the walk: the state "continue" puts the citizen at the site at once.
void CitizenHelper::ContinueCitizenJob(EntityController& consumer) {
    Target = &consumer;
    Next("continue");
}

void CitizenHelper::StopCitizenJob() {
    Target = nullptr;
    m_speedBoost = false;
    Next("moving_home");
}

// Borrows the waiting state of talks, whose tick does nothing while the citizen is in no
// conversation. Target is kept, so RushToMovedJobTarget can take the job up again.
void CitizenHelper::WaitWhileJobTargetMoving() {
    Next("waiting_for_talk");
    ec.ChangeDisplayState(TagEnum::talk);
}

void CitizenHelper::RushToMovedJobTarget() {
    m_speedBoost = true;
    Next("start");
    if (m_stateMachine.currentState == "start") m_stateMachine.ReenterCurrentState();
}

double CitizenHelper::GetJobTimeLeft() const {
    return Target ? Target->GetJobTimeLeft() : 0;
}

std::string CitizenHelper::GetJobType() const {
    return Target ? Target->GetJobType() : std::string();
}

// No target counts as done. GoOn and Work ask this first and may therefore use Target afterwards
// without another check.
bool CitizenHelper::IsJobDone() const {
    return !Target || Target->IsJobComplete();
}

TagEnum CitizenHelper::GetJobState() const {
    const std::string type = GetJobType();
    if (type == "HARVESTING" || type == "GATHERING") return TagEnum::gather;
    if (type == "HUNTING") return TagEnum::hunt;
    if (type == "CLEARING") return TagEnum::chop;
    // Any type not named above is shown as work.
    return type == "TALKING" ? TagEnum::idle : TagEnum::work;
}

// Needs a Target; the callers check for one before.
engine::Vector3 CitizenHelper::ChooseJobSpot() const {
    engine::Bounds site = Target->GetJobSite();
    if (IsHunting()) {
        // The square around the animal is 3.75 wide, so on the ground its edge is 1.875 away at
        // the nearest and about 2.65 at the corners. Both lie between HUNTING_RANGE_MIN, 1.5, and
        // HUNTING_RANGE, 3.
        constexpr float HALF = HUNTING_RANGE_JOB_SIZE / 2;
        site.extents = {HALF, HALF, HALF};
    }
    return Util::GetRandomOnBoundsEdge(site, true);
}

// A job may report its state one step after its start, so whether it is over is checked on the way.
void CitizenHelper::GoToJob() {
    if (!Target) return Next("moving_home");
    // While the player holds the building over a place where it can't stand, there is nowhere to go.
    if (!IsHunting() && !Util::BuildingPlacementAllowed(*Target)) return;
    FindPath(ChooseJobSpot());
    Next("moving");
}

void CitizenHelper::TryJobAgain() {
    if (m_stateMachine.nextState == "start") GoToJob();
}

void CitizenHelper::BeginWay() {
    if (IsHunting()) m_speedBoost = true;
    ec.ChangeDisplayState(IsHunting() ? TagEnum::run : TagEnum::walk);
}

void CitizenHelper::GoOn() {
    if (m_stateMachine.nextState != "moving") return;
    if (IsJobDone()) return Next("moving_home");
    if (IsHunting())
        GoOnHunting();
    else
        WalkThen("in_job");
}

// Near enough to throw, but not so near that the animal would notice.
void CitizenHelper::GoOnHunting() {
    const engine::Vector3 way = Target->GetJobSite().center - ec.isobody->position();
    const bool isTooNear = way.Length() <= HUNTING_RANGE_MIN;
    if (m_waypointer.HasArrived()) {
        // The animal may have come too close by the time the path ends. A hunter then tries up to
        // four new spots, and after that attacks from wherever it is; BeginWork sets the count
        // back.
        if (!isTooNear || m_huntingTries >= 4) return Next("in_job");
        ++m_huntingTries;
        return Next("start");
    }
    // The way is cut short once the range is right: at 2.8 the hunter stops, at 1.2 it walks on to
    // its chosen spot.
    if (way.XY().Length() <= HUNTING_RANGE && !isTooNear)
        Next("in_job");
    else
        Walk();
}

void CitizenHelper::AppearAtJob() {
    if (!Target) return Next("moving_home");
    const engine::Bounds site = Target->GetJobSite();
    ec.ForcePosition(IsHunting() ? site.center : Util::GetRandomOnBoundsEdge(site, true));
    Next("in_job");
}

void CitizenHelper::BeginWork() {
    m_breakTime = 0;
    m_huntingTries = 0;
    m_waypointer.ClearWaypoints();
    m_timeWorking = Util::RandomFloatBetween(JOB_TIME_MIN, JOB_TIME_MAX);
    if (!Target) return;
    ec.isobody->LookAt(Target->GetJobSite().center);
    ec.ChangeDisplayState(GetJobState());
    // For a hunter m_sneaking marks that the throw is still to come; Hunt clears it with the first
    // tick.
    m_sneaking = m_speedBoost = IsHunting();
    if (IsHunting())
        Target->DeltaCitizensReadyToAttack(1);
    else if (Target->HasTag(TagEnum::university) && Target->IsResearching())
        Show(false);  // it works inside
    Target->OnEnterJobState();
    // Starts the pause between sounds, so the first one comes after 1.5 seconds of work and not on
    // arrival.
    previousFireTime = Main::getUnwarpedTime();
}

void CitizenHelper::Work() {
    if (m_stateMachine.nextState != "in_job") return;
    if (IsJobDone()) return Next("moving_home");
    if (Main::getUnwarpedTime() - previousFireTime >= AUDIO_THRESHOLD) {
        FireAudio();
        previousFireTime = Main::getUnwarpedTime();
    }
    if (IsHunting()) return Hunt();
    m_timeWorking -= Main::FIXED_UPDATE_TIME;
    // If the building can't stand where it is held, the time stays used up and the test is
    // repeated with each tick until it can.
    if (m_timeWorking > 0 || !Util::BuildingPlacementAllowed(*Target)) return;
    FindPath(ChooseJobSpot());
    // The path is there already, so "start" is skipped.
    Next("moving");
}

void CitizenHelper::Hunt() {
    if (m_sneaking) {
        m_sneaking = false;
        // Away from a peaceful home nothing is thrown, but the recovery and the new start follow
        // all the same.
        if (Main::IsAtPeacefulHome()) DoPounce();
        return;
    }
    m_breakTime += Main::FIXED_UPDATE_TIME;
    if (m_breakTime < HUNTING_RECOVERY_TIME) return;
    m_speedBoost = true;
    m_timeWorking = 0;
    // A new start picks a spot around the place where the animal is now, as it flees after a hit
    // that doesn't kill it.
    Next("start");
}

// Spears, and rifles from the seventh age on.
void CitizenHelper::DoPounce() {
    // Another hunter may have killed it since this one set out.
    if (Target->IsDead()) return DoHuntCelebrate();
    ec.isobody->LookAt(Target->GetJobSite().center);
    const bool hasRifle = ec.GetAge() > 6;
    AudioMgr::Play(TagEnum::citizen, hasRifle ? AudioClipAction::ShootGun : AudioClipAction::ThrowSpear);
    ec.ChangeDisplayState(TagEnum::hunt);
    // The animal and the damage are fixed at the throw, so a new job or a new age during the
    // flight changes neither. Both entities are held as references and tested on arrival, since
    // either may be gone.
    const auto onArrival = [self = engine::Ref(&ec), animal = Target, damage = GlobalVars::huntingDamage(ec.GetAge())] {
        if (self && animal) self->Get<CitizenHelper>()->OnHit(*animal, damage);
    };
    Projectile::Fire(hasRifle ? TagEnum::Ammo_Rifleman01 : TagEnum::Ammo_Peasant01, ec.isobody->position(),
                     Target->GetJobSite().center, onArrival);
}

// In a guided sequence the first hit is enough.
void CitizenHelper::OnHit(EntityController& animal, int32_t damage) {
    // The order matters: the hit is passed to the animal in a guided sequence too, while the other
    // way round the call would be skipped there.
    const bool isKill = animal.HasCitizenAttackFinishedHunt(damage) || RailsMgr::IsEnabled();
    if (isKill) animal.Die();
    // An animal that died of something else while the projectile flew is celebrated as well, and
    // must not flee.
    if (isKill || animal.IsDead()) return DoHuntCelebrate();
    animal.Flee();
    animal.DeltaCitizensReadyToAttack(-1);
}

void CitizenHelper::DoHuntCelebrate() {
    if (!Main::IsAtPeacefulHome()) return;
    ec.ChangeDisplayState(TagEnum::idle);
    Util::WaitSeconds(&ec, 1, [this] {
        AudioMgr::Play(TagEnum::citizen, AudioClipAction::Celebrate);
        ec.DoInteruptingAnimation(TagEnum::celebrate, 1.25f);
        m_timeWorking = 0;
    });
}

void CitizenHelper::FireAudio() const {
    if (WinMgr::IsWorldWarActive()) return;
    const std::string type = GetJobType();
    const auto play = [](AudioClipAction action) { AudioMgr::Play(TagEnum::citizen, action); };
    if (type == "UPGRADING" || type == "BUILDING") return play(AudioClipAction::Work);
    if (type == "CLEARING") return play(AudioClipAction::Clear);
    if (type != "GATHERING" && type != "HARVESTING") return;
    // Target can't be null here: without one there is no job type, and the line above has
    // returned.
    const std::string& kind = Tag::GetStringFromTag(Target->entityId);
    const auto has = [&kind](const char* part) { return kind.find(part) != std::string::npos; };
    // The first match decides, so a name with both "Gold" and "Oil" sounds like gold; a name with
    // none of the parts sounds like food.
    play(has("Gold") || has("GoodyChest") ? AudioClipAction::GatherGold
         : has("Oil")                     ? AudioClipAction::GatherOil
                                          : AudioClipAction::GatherFood);
}

}  // namespace game
