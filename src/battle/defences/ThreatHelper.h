#pragma once

#include <functional>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "core/flow/StateMachine2.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

// How much threat the units of one category add.
struct ThreatType {
    enum class SourceType { PopValue, MercValue, General, TroopLevel, Invalid };
    using HasTag = std::function<bool(TagEnum)>;

    static ThreatType GetByXml(const BXmlNode& node);
    bool IsExcluded(const HasTag& hasTag) const;
    const std::vector<TagEnum>& GetExcludedTags() const { return excludeTags; }
    float GetThreat(TagEnum troop, int level) const;

    float multiplier = 0;
    float flat = 0;  // the least that a general adds
    SourceType sourceType = SourceType::Invalid;
    std::vector<TagEnum> excludeTags;  // a unit with one of these isn't of the category
};

class ThreatHelperConfig {
  public:
    explicit ThreatHelperConfig(const BXmlNode& node);

    int warningThreshold, activeThreshold;
    float reloadAnimTime;                                       // seconds
    SmallerDictionary<TagEnum, ThreatType> threatLevelsByType;  // by a unit's tag, or `spell` for tactics
};

// The missile silo stays closed until the attacker's deployments add up to enough threat. CannonHelper does the firing.
class ThreatHelper final : public EntityHelper {
  public:
    enum State {
        INACTIVE,
        IDLE_STATE,
        MAIN_BATTLE_STATE,
        WARNING_THRESHOLD_REACHED,
        ACTIVE_THRESHOLD_REACHED,
        RELOAD,
        NUM_STATES
    };

    using EntityHelper::EntityHelper;
    const ThreatHelperConfig& Config() const;
    // The threat that a kind of troop or tactic adds to a tower_silo. `tags` has a child "tag" for each of a
    // troop's.
    static float GetThreatValueByEntityId(TagEnum kind, int level, const BXmlNode& tags);

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void SimTick() override;
    void ApplyLibraryDependentStats();
    void UpdateSecondaryDisplay() override;

    void FindAndUpdateThreatLevel_Troop(const EntityController& troop);
    void FindAndUpdateThreatLevel_Spell(TagEnum spell);
    void UpdateThreatLevel(float delta);
    void ResetThreatLevel() { m_threatLevel = 0; }
    float GetThreatLevel() const { return m_threatLevel; }
    float GetActiveThresholdAmount() const { return m_activeThreshold; }
    bool HasReachedWarningThreshold() const { return hasReachedWarningThreshold; }
    bool HasReachedActiveThreshold() const { return hasReachedActiveThreshold; }
    void ReloadMissile() { m_stateMachine.NextState(RELOAD); }
    void FireThreatText() const;

  private:
    void SetThresholds(float factor);
    const ThreatType* GetThreatTypeForTroop(const EntityController& troop) const;
    void CheckThresholdReached();
    void ReloadTick();

    StateMachine2 m_stateMachine{NUM_STATES};
    float m_threatLevel = 0, m_warningThreshold = 0, m_activeThreshold = 0;
    bool hasReachedWarningThreshold = false, hasReachedActiveThreshold = false;
    float m_sigmaDelta = 0;  // seconds of the current reload
};

}  // namespace game
