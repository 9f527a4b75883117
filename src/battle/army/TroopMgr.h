#pragma once

#include <cstdint>
#include <vector>

#include "battle/army/TroopModel.h"
#include "core/collections/SmallerDictionary.h"
#include "engine/Ref.h"

namespace game {

class EntityController;
class PlayerModel;
struct TroopBucket;

// The player's army as a battle sees it: gathered from the camps at home, handed out unit by unit in the battle. A
// returned entry is valid until the next one is added.
class TroopMgr {
  public:
    using Counts = SmallerDictionary<TagEnum, int32_t>;  // by kind, in the order of the definitions

    static inline bool isDirty = false;  // the army has changed since GatherTroops

    static void Init();
    static void Reset() { Init(); }
    static void SetDirty() { isDirty = true, ++m_version; }
    // Changes with each SetDirty. Unlike isDirty, gathering doesn't reset it, so any number of windows can watch it.
    static uint32_t GetVersion() { return m_version; }

    // --- gathering (TroopMgrGather.cpp); away from home the army stays as it is
    static void GatherTroops();
    static void GatherTroopsPredefined(const Counts& troopsToGrant, const Counts& troopLevel, bool isCombatTest);
    static int32_t GetUpdatedTroopCount(TagEnum troopType);  // in the camps right now
    static bool HasTroops();                                 // gathers
    static std::vector<TagEnum> GetActiveGenerals();         // gathers

    // --- what it holds; a kind without a definition counts 0
    static const Counts& GetCurrentTroops() { return m_troops; }
    static const std::vector<TroopModel>& GetTroops() { return m_troopModels; }
    static const std::vector<TagEnum>& GetGenerals() { return m_generals; }
    static int32_t GetTroopCount(TagEnum type) { return CountOf(m_troops, type); }
    static int32_t GetNumTroopsInTray(TagEnum tag) { return GetTroopCount(tag); }
    static auto GetBroughtTroops() { return m_broughtTroops.Keys(); }
    static int32_t GetBroughtTroopsCount(TagEnum troop) { return CountOf(m_broughtTroops, troop); }
    static int32_t GetMaxNumTroopsInTray(TagEnum tag) { return m_broughtTroops.At(tag); }  // fails for such a kind
    static const Counts& GetSpentTroops() { return m_spentTroops; }
    static int32_t GetSpentTroop(TagEnum key) { return CountOf(m_spentTroops, key); }
    static void SetSpentTroop(TagEnum key, int32_t amount) { m_spentTroops.Set(key, amount); }
    static int32_t GetNumberOfSpentTroops();

    // --- the kind that is chosen in the tray. Taking or returning one without a definition fails and changes nothing.
    static void SetActiveTroopType(TagEnum activeTroopType) { m_activeTroopType = activeTroopType; }
    static TagEnum GetActiveTroopType() { return m_activeTroopType; }
    static bool HasActiveTroop() { return m_activeTroopType != TagEnum::NULL_TAG && GetActiveTroopCount() > 0; }
    static int32_t GetActiveTroopCount();
    static TroopModel* PeekActiveTroop() { return FindEntry(m_activeTroopType); }
    static TroopModel* RequestActiveTroop(TagEnum force = TagEnum::NULL_TAG);
    static void ReturnUnitToActiveStatus(TagEnum troopType);

    // --- room in the camps, for TROOPS or AIR_TROOPS (TroopMgrHousing.cpp)
    static int32_t GetTotalTroopPopulation(TagEnum capStat);
    static int32_t GetTroopCapacity(TagEnum capStat);
    static int32_t GetTroopCapacityNoWarning(TagEnum capStat);
    static bool IsAtTroopCapacity(TagEnum capStat);
    static bool IsAtTroopCapacityNoWarning(TagEnum capStat);
    static bool HasRoomFor(const TroopBucket& troopBucket, TagEnum capStat);  // for one; a general always fits

    // --- mercenaries
    static std::vector<TroopModel> GetMercenaries();
    static Counts GetActiveMercenaries();               // gathers
    static int32_t GetTotalMercenaryPopulation();       // gathers; with those who are being hired
    static void SpendMercs();                           // counts all as spent when their marker is dropped
    static TroopModel* RequestMercenary(TagEnum merc);  // takes one from the army when it is placed

    // --- units
    static EntityController* CreateNewTroopEntity(TagEnum troopType, int32_t level, PlayerModel& pm);
    static void AddPreloadedTroopEntity(TagEnum troopType, int32_t level, PlayerModel& pm);

    // --- the armies that the attacker's coalitions send to a world war (TroopMgrCoalitions.cpp)
    static std::vector<TagEnum> GetBattleActiveOffensiveCoalitionArmies();
    static void GiveOutWorldWarOffensiveCoalitionArmySpells();  // one tactic summons them all
    static void CleanupWorldWarOffensiveCoalitionArmySpells(PlayerModel& pm);
    static void AppendOffensiveCoalitionTroopInfoInWarCombat(TagEnum coalitionKey, std::vector<TagEnum>& troops,
                                                             std::vector<int32_t>& amount, std::vector<int32_t>& levels,
                                                             std::vector<TagEnum>& nations);
    static bool HasOffensiveCoalitionTroopArmy();

  private:
    static int32_t CountOf(const Counts& counts, TagEnum kind);
    static TroopModel* FindEntry(TagEnum kind);
    static TroopModel* TakeOne(TagEnum kind);
    static void Enlist(TagEnum kind, int32_t level, int32_t count);
    static void EnlistGeneralOfFort();

    using UnitsByLevel = SmallerDictionary<int32_t, std::vector<engine::Ref<EntityController>>>;
    static inline uint32_t m_version = 0;
    static inline TagEnum m_activeTroopType{};
    static inline Counts m_troops, m_spentTroops, m_broughtTroops;
    static inline std::vector<TroopModel> m_troopModels;
    static inline std::vector<TagEnum> m_generals;
    static inline SmallerDictionary<TagEnum, UnitsByLevel> m_preloadedTroops;
};

}  // namespace game
