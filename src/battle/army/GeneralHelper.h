#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "battle/defences/GeneralDefence.h"
#include "battle/training/TrainingReminder.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

class GeneralHelperConfig : public GeneralDefenceConfig {
  public:
    using GeneralDefenceConfig::GeneralDefenceConfig;
};

// The castle's generals: who is active, who defends it in a war, and who is recovering from a battle.
// Cooldowns run on the server's clock, in seconds.
class GeneralHelper final : public GeneralDefence {
  public:
    using GeneralDefence::GeneralDefence;

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void ApplyLibraryDependentStats();  // assigns the generals for a war
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;

    // --- cooldowns
    double GetGeneralCooldownStartTime(TagEnum general) const;
    double GetGeneralMaxCooldown(TagEnum general) const;  // with the recovery bonus, before the flat discount
    double GetGeneralCooldownDiscount() const;
    double GetGeneralCooldownRemainingTime(TagEnum general) const;  // negative once it is over
    bool IsGeneralOnCooldown(TagEnum general) const { return GetGeneralCooldownRemainingTime(general) > 0; }
    void StartGeneralCooldown(TagEnum general, int32_t basePercent);  // that share counts as served
    void FinishGeneralCooldown(TagEnum general);
    void DeactivateAndRecooldownGeneral(TagEnum general, int32_t healthPercent);

    bool CanTrainGeneral() const;
    bool IsGeneralOnExpedition(TagEnum general) const { return GetExpeditionState(general).has_value(); }
    bool IsGeneralOnActiveExpedition(TagEnum general) const { return GetExpeditionState(general) == "ACTIVE"; }
    bool IsGeneralOnLoadingExpedition(TagEnum general) const { return GetExpeditionState(general) == "LOADING"; }
    bool ShouldGeneralDefend() const { return m_shouldDefend; }
    void SetGeneralDefend(bool shouldDefend);
    void CheckKavrelFtue();

  private:
    using Times = SmallerDictionary<TagEnum, double>;

    const GeneralDefenceConfig& DefenceConfig() const override;
    bool DefendsNow() const override { return m_shouldDefend; }
    void TickAtHome() override;
    std::optional<std::string> GetExpeditionState(TagEnum general) const;
    double GetBaseCooldown(TagEnum general, bool afterAttack) const;
    bool HasStartedCooldown(TagEnum general) const;
    void LoadTimes(const JsonValue& save, Times& times) const;
    void LoadActiveGenerals(const JsonValue& save);
    void DismissWounded();

    Times m_generalCooldownStartTimes, m_generalMaxCooldowns;
    Generals m_startCooldown;  // since the last reset; for these a saved record is out of date
    bool m_shouldDefend = true;
    TrainingReminder m_reminder;
};

}  // namespace game
