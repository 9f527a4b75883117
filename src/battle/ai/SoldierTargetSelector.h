#pragma once

#include <span>
#include <vector>

#include "battle/ai/GroundTargetSelector.h"

namespace game {

// Picks a target for an attacking ground unit, and finds the way there. When the best way leads through a wall, the
// answer is that wall, with the path up to it.
//
// A battering ram that still has its charge searches differently: it takes the building that is cheapest to reach, and
// passes over those that no wall guards.
class SoldierTargetSelector final : public GroundTargetSelector {
  public:
    using Entities = std::span<const EntityController::Ref>;

    SoldierTargetSelector(TroopHelper& troop, const TroopAI& ai) : GroundTargetSelector(troop, ai) {}

    // These two pick by the unit's preferences. When nothing is left to attack, the completion is never called.
    void Search(Completion onComplete);
    void SearchSuperPreferred(Entities toIgnore, Completion onComplete);

    void FindPathToTarget(EntityController& target, Completion onComplete);
    void FindPath(engine::Vector3 position, Completion onComplete);
    void Reset() override;

    UnitNodeCostData::CostFunction GetCostFunction() const;  // of the current strategy

  private:
    enum class Strategy : uint8_t { Default, BatteringRam, Position };

    // The criteria for each cell; they don't change during a search.
    struct Goal {
        engine::Vector3 center;
        float halfSize = 0, attackRadius = 0;
        bool moves = false, isOnlyItsCell = false, isShotAt = false;
        float DistanceFrom(engine::Vector3 place) const;
    };

    void SearchFor(EntityController* preferred, Entities toIgnore, Completion onComplete);
    void FindTargetAndPath(EntityController& target, Strategy strategy, Completion onComplete);
    void SetupPossibleNextTarget(EntityController& target);

    void Evaluate(FloodSearcher& searcher, FloodNode* node) override;
    void EvaluatePathToNewTarget(FloodSearcher& searcher, FloodNode& node, EntityController& target);
    bool CanAttackFromHere(const EntityController& target) const;
    bool EndsSearch(const FloodNode& node) const;
    void EvaluateIfWallOnPath(FloodSearcher& searcher, const FloodNode& last);
    bool TryTargetWallOnPath(FloodSearcher& searcher, const FloodNode& last);
    void OnPathFoundWithNoWall(FloodSearcher& searcher, std::span<FloodNode* const> path);
    bool IsInRange(engine::Vector3 place, const EntityController& target) const;

    void EvaluatePathToNewTarget_BatteringRam(FloodSearcher& searcher, FloodNode& node);
    void GiveUpUnguardedBuilding(FloodSearcher& searcher);
    void AttackLikeOthers(FloodSearcher& searcher, EntityController& target);

    Strategy m_strategy = Strategy::Default;
    Goal m_goal;
    float m_possibleNextTargetDistance = 1;
    TargetRef m_originalNonWallTarget;
    engine::Vector3 m_finalPosition;
    std::vector<EntityController::Ref> m_buildingsToIgnore;
};

}  // namespace game
