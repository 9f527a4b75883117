/*
 * Stages a raid on the player's home city, with eight raiders that the city's own buildings face.
 * Start switches the game to a battle configuration and play state for the raid, readies the
 * towers and queues the raiders. Update waits until the first raiders exist, then watches them
 * until none is left alive, and OnSequenceComplete returns to the normal home state. Stop puts
 * back the configuration that Start has saved, so it relies on Start having run.
 */
#include "battle/session/HomeAttackSequence.h"

#include <algorithm>
#include <random>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/simulation/MainSimulation.h"
#include "battle/ai/AoeManager.h"
#include "battle/army/TroopModel.h"
#include "battle/defences/CannonHelper.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/MainBattle.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

constexpr TagEnum RAIDER_KINDS[] = {TagEnum::barbarian_melee_attacker, TagEnum::barbarian_ranged_attacker};
constexpr int RAIDERS_OF_EACH_KIND = 4;
constexpr engine::Vector3 RAID_ORIGIN{6, -13, 0};
constexpr float SECONDS_OF_FOLLOWING_RAIDERS = 6;
constexpr double LONGEST_RAID = 30;  // seconds; a tower may stand out of reach

// A random point in the unit ball, projected to the ground. It has its own generator, so that the game's two random
// streams stay as they are.
engine::Vector3 DrawRaiderOffset() {
    // Static and seeded by default, so the offsets continue from one raid to the next and repeat
    // when the program is started again.
    static std::minstd_rand s_random;
    std::uniform_real_distribution<float> coordinate(-1, 1);
    while (true) {
        const engine::Vector3 point{coordinate(s_random), coordinate(s_random), coordinate(s_random)};
        // Points outside the ball are drawn again: (0.9, 0.9, 0) has a squared length of 1.62 and
        // is rejected, while (0.5, 0.5, 0.5) has 0.75 and passes. Raiders thus start at most 1
        // away from RAID_ORIGIN.
        if (point.LengthSquared() <= 1) return point.XY();
    }
}

void QueueRaider(TagEnum kind) {
    TroopRequest request;
    request.model = std::make_shared<TroopModel>(kind, 1, TagEnum::DEFAULT, 1);
    request.position = RAID_ORIGIN + DrawRaiderOffset();
    Main::QueueTroopRequest(std::move(request));
}

}  // namespace

void HomeAttackSequence::Start() {
    AudioMgr::Play(TagEnum::barbarian_attack_sequence_start);
    AudioMgr::Stream(TagEnum::attack_music);
    Main::pm()->GatherHomeResourcesForBattle();  // the HUD goes on showing them
    const auto config = std::make_shared<BattleConfig>();
    config->saveReplay = config->gatherHomeTroops = config->timedDecision = false;
    config->gameState = GamePlayState::Home_Defense;
    // Has to be read before SetBattleConfig replaces it, as Stop restores this one.
    m_configBefore = Main::Context().currentBattleConfig;
    Main::SetBattleConfig(config);
    Main::SetCurrentPlayState(GamePlayState::Home_Defense);
    // The troops at home take no part in the fight.
    for (const auto& troop : TagQuery::AllAlive(TagEnum::troop)) Main::RemoveFromSimulation(troop.Get());
    // A tower that was built since the city was loaded still watches with the range of its building site.
    for (const auto& building : TagQuery::AllAlive(TagEnum::building)) {
        CannonHelper* cannon = building->Get<CannonHelper>();
        if (!cannon) continue;
        // An existing source is removed before the cannon is set up again; a building that isn't a
        // source skips this.
        if (AoeManager::IsSource(*building)) AoeManager::UnregisterAoeSource(*building);
        cannon->OnAddedToSimulation();
    }
    for (const TagEnum kind : RAIDER_KINDS)
        for (int i = 0; i < RAIDERS_OF_EACH_KIND; ++i) QueueRaider(kind);
}

void HomeAttackSequence::Update() {
    const auto raiders = TagQuery::AllAlive(TagEnum::home_attacker);
    if (!barbsStartedAttacking) {
        if (raiders.empty()) return;  // they are still queued
        Util::CameraFollowEntity(*raiders.front(), SECONDS_OF_FOLLOWING_RAIDERS);
        barbsStartedAttacking = true;
        // Counted from the first sight of a raider, not from Start, so time spent in the queue
        // doesn't shorten the raid. If they appear at 100, the limit passes after 130.
        m_endTime = Main::getTime() + LONGEST_RAID;
    }
    if (Main::getTime() > m_endTime)
        for (const auto& raider : raiders)
            if (!raider->IsDead()) raider->UpdateHealth(-raider->GetHealth(), true);
    // Also true for an empty list, so raiders that have died and gone end the raid too. That is
    // why the empty list before their arrival has to be caught above.
    if (std::ranges::all_of(raiders, [](const auto& raider) { return raider->IsDead(); })) OnSequenceComplete();
}

void HomeAttackSequence::Stop() {
    Main::SetBattleConfig(m_configBefore);  // or the citizens would hide for good
}

void HomeAttackSequence::OnSequenceComplete() {
    GameInputArbitrator::EnableInput();
    AudioMgr::Play(TagEnum::barbarian_attack_sequence_end);
    Main::StopSequence();
    Main::SetCurrentPlayState(GamePlayState::Home);
    // The raid leaves no lasting damage. The display is updated after the health, so that it shows
    // the restored state.
    for (const auto& building : TagQuery::AllAlive(TagEnum::building)) {
        building->RegenerateHealth();
        building->UpdateDisplay();
    }
    RailsMgr::OnFinishSequence();
    const bool isNewPlayer = Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1;
    AudioMgr::Stream(isNewPlayer ? TagEnum::ftue_home_music : TagEnum::home_music);
}

}  // namespace game
