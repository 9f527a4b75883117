#pragma once

#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

#include "battle/tactics/SpellBucket.h"
#include "battle/training/TrainingReminder.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class TroopSpellContainerHelperConfig {
  public:
    explicit TroopSpellContainerHelperConfig(const BXmlNode&) {}
};

// The stronghold's troop tactics and air mercenaries. The server holds both the inventory and the tray, which is the
// part of the inventory that goes into the next battle. This helper shows the difference, the items that wait in the
// stronghold. Nothing here is saved.
class TroopSpellContainerHelper final : public EntityHelper {
  public:
    enum SortType : uint8_t { SORT_ALPHA, SORT_RECENT, SORT_AMOUNT, SORT_LEVEL };

    static inline bool requestInFlight = false;  // one change of the tray at a time

    using EntityHelper::EntityHelper;

    void InitOnceOnCreateNew() override { m_reminder.Restart(); }
    void Reset() override;
    void OnAddedToSimulation() override;
    void OnNewWorldWakeup() override;
    void OnLevelUp(bool instantUpgrade) override;
    void SimTick() override;

    // --- the items that wait in the stronghold
    void UpdateTroopSpellsInStronghold();  // from the inventory
    const std::vector<SpellBucket>& GetStrongholdBuckets() const { return m_spellBuckets; }
    int32_t GetAvailableCountByTroopSpell(TagEnum spellType) const;
    void SortSpellBuckets(SortType sortType, bool ascending);
    void DonateTroopSpell(TagEnum spellType);  // the caller sends the donation

    // --- the tray. A change that can't be made is explained in a banner.
    void ActivateTroopSpell(TagEnum spellType);
    void DeactivateTroopSpell(TagEnum spellType);
    bool IsProcessing(TagEnum spellType) const { return requestInFlight && spellType == m_requested; }
    std::vector<std::pair<TagEnum, int>> GetActiveTroopSpells() const;
    int32_t GetActiveTroopSpellCount() const;
    int32_t CountActive(TagEnum spellType) const;
    int32_t GetTroopSpellCapacity(bool includeBonus) const;
    int32_t GetTroopSpellCapacity(bool includeBonus, bool& foundBonus) const;
    bool CanActivateTroopSpells() const { return GetActiveTroopSpellCount() < GetTroopSpellCapacity(true); }
    bool IsAtTroopSpellCapacity() const { return !CanActivateTroopSpells(); }

    // --- the server's tray has arrived: clear, one count for each kind, check
    void ClearActiveTroopSpellCounts() { m_activeSpells.clear(); }
    void CheckActiveTroopSpellCount(TagEnum spellType, int32_t count);
    void CheckTroopSpellDesyncs();

    // --- presentation
    void UpdateSecondaryDisplay() override;
    void DoDoubleTapAction() override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

  private:
    bool IsOwnAtHome() const;
    bool RefuseWhileWaiting() const;
    void RequestTrayChange(TagEnum spellType, bool add);
    void ChangeActiveCount(TagEnum spellType, int32_t change);
    int32_t CountInArmy(TagEnum spellType) const;
    void ChangeArmy(TagEnum spellType, int32_t change);

    std::vector<SpellBucket> m_spellBuckets, m_activeSpells;
    TagEnum m_requested{};
    TrainingReminder m_reminder;
    bool m_loggedToSplunk = false;
};

}  // namespace game
