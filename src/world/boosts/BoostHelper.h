#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "world/entity/EntityHelper.h"

namespace game {

struct BoostEffectConfig;
class BoostHelperConfig;

// A blessing or event boost. While it stands, its effects are part of the player's non-persistent stats. It ends when
// its time or its uses run out.
//
// The helper remembers what it added, because research or another boost may change the amount before it is taken back.
// Leaving the simulation takes nothing back: an attacker's blessings work in the other city.
class BoostHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    const BoostHelperConfig& Config() const;

    void Reset() override;
    void OnAddedToSimulation() override;
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void OnMoveComplete(const MoveEnd& end) override;
    int GetLevel() const override { return level; }
    void SetLevel(int value) override;
    float GetRange() const override;

    void OnPlaced();  // its time begins

    // --- effects. Adding an effect again replaces what it added before.
    void TryToApplyBoost();  // only for a kind tagged player_boost
    void ApplyPlayerBoost(bool calledFromOnAddToSimulation = false);
    void RemovePlayerBoost();
    void AddPlayerBoostsByConfig(std::span<const BoostEffectConfig> effects);
    void RemovePlayerBoostsByConfig(std::span<const BoostEffectConfig> effects);
    int32_t GetBoostAmount(TagEnum type) const;
    int32_t GetBoostAmountByConfig(const BoostEffectConfig* effect) const;  // with the player's bonuses
    int32_t GetUniversityBonus(TagEnum type) const;
    bool GetBoostIsPercent(TagEnum type) const;

    // --- time, in seconds
    double GetOriginalDuration() const;  // -1 without a time limit
    double GetBoostTimeRemaining() const;
    bool IsGlobalExpiration() const { return m_isGlobalExpiration; }

    // --- what an event grants on top of the level; durations in minutes, -1 for the configured one
    void SetDuration(double durationMinutes, bool isGlobalExpiration);
    void SetEventStats(int32_t uses, double duration);  // takes totals
    void AddEventStats(int32_t uses, double duration);

    // --- uses. A limit below 1 means that there is none.
    static double GetUsesMultiplier();
    int32_t GetMaxDefenseUses() const;
    int32_t GetMaxAttackUses() const;
    bool HasDefenseUsesRemaining() const { return m_defenseUses < GetMaxDefenseUses(); }
    void UpdateDefenseUses();
    void UpdateAttackUses();
    void CheckUses();  // ends the boost if its limits have shrunk

    // --- display (BoostHelperDisplay.cpp)
    void Select() override;
    void Unselect() override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;

  private:
    struct AddedEffect {
        TagEnum type;
        int32_t amount;
    };

    void AddPlayerBoostEffect(const BoostEffectConfig& effect);
    void RemovePlayerBoostEffect(TagEnum type);
    void RescaleTraining() const;
    int32_t ScaleUses(int32_t configured) const;
    bool WaitsForEventData() const;
    void EndAfterLastUse(std::string_view source);
    void Destroy(std::string_view source);

    void ShowProgressBar();
    void UpdateProgressBar();
    bool HasProgressBar() const;
    void AddDurationRow(std::vector<InfoBarData>& list, bool simple) const;

    double m_startTime = 0;
    int32_t m_defenseUses = 0, m_attackUses = 0;
    int32_t m_eventMaxUses = 0;
    int64_t m_eventMaxDuration = 0;  // minutes
    int32_t level = 1;
    bool m_inSimulation = false, m_isGlobalExpiration = false;
    std::vector<AddedEffect> m_added;
    int64_t m_shownSeconds = -1;
};

}  // namespace game
