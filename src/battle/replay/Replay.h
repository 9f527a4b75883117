#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include "engine/Math.h"

#include "core/io/JsonValue.h"
#include "engine/Pending.h"
#include "engine/Ref.h"

namespace game {

class EntityController;
class PlayerModel;
class ReplayCommand;

// All that a battle began with, and what the attacker did in it.
struct ReplayData {
    PENDING("battles: what a replay keeps");
    void SetInitialWorldObjects(std::span<const engine::Ref<EntityController>>) {}
    void SetAttackerModelSnapshot(const JsonValue&) {}
    void SetDefenderModelSnapshot(const JsonValue&) {}
    void SetAttackerMasteryData(const JsonValue&) {}
    void SetAttackerMuseumData(const JsonValue&) {}
    void SetDefenderMasteryData(const JsonValue&) {}
    void SetDefenderMuseumData(const JsonValue&) {}
    void SetDefenderLawData(const JsonValue&) {}
    void SetStartingRandomSeed(int32_t) {}
    void AddCommand(std::shared_ptr<ReplayCommand>, int32_t /*step*/) {}
    PlayerModel* GetAttackerModel() const { return nullptr; }
    bool HasBattleLog() const { return false; }
    double GetOriginalBattleStartTime() const { return 0; }
};

// A recorded battle that is played again.
struct Replay {
    int32_t attacker = -1, defender = -1;  // player ids
    double timeCreated = 0;
    ReplayData data;

    PENDING("battles: replays");
    static void RecordDropDonatedTroops(engine::Vector3) {}
    static void RecordDropMercenaries(engine::Vector3) {}
    void Tick(int) {}
    bool IsFriendlyChallenge() const { return false; }
    bool HasAttackStarted() const { return false; }
    void CreateUniqueId() {}
};

}  // namespace game
