/*
 * Keeps count of the attacking army during a battle. Init gives every defined kind a count of 0,
 * and from then on units move between the held and the spent counts as they are requested and
 * returned. Beside the counts there is a list of entries with level and nation, whose numbers must
 * change in step with them. All of this is static, so there is one army at a time and Init has to
 * run before units are taken.
 */
#include "battle/army/TroopMgr.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/session/BattleMgr.h"
#include "config/bxml/DeferredConfigDictionary.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "world/entity/EntityController.h"

namespace game {

void TroopMgr::Init() {
    m_troopModels.clear();
    m_generals.clear();
    m_troops.Clear();
    if (const auto& troops = Main::gameConfig().troops)
        for (const TagEnum kind : troops->Keys_UNKNOWN_MEMORY_RESIDENCY()) m_troops.Add(kind, 0);
    // All three tables start with the same kinds, which lets the code below use At on the spent
    // counts once it has succeeded on the held ones.
    m_spentTroops = m_broughtTroops = m_troops;
    for (const auto& [kind, count] : m_troops)
        if (kind == TagEnum::general || Util::IsGeneral(kind)) m_generals.push_back(kind);
}

int32_t TroopMgr::CountOf(const Counts& counts, TagEnum kind) {
    const int32_t* count = counts.Find(kind);
    return count ? *count : 0;
}

TroopModel* TroopMgr::FindEntry(TagEnum kind) {
    const auto entry = std::ranges::find(m_troopModels, kind, &TroopModel::troopType);
    return entry == m_troopModels.end() ? nullptr : &*entry;
}

int32_t TroopMgr::GetNumberOfSpentTroops() {
    int32_t sum = 0;
    for (const auto& [kind, count] : m_spentTroops) sum += count;
    return sum;
}

int32_t TroopMgr::GetActiveTroopCount() {
    if (!m_troops.ContainsKey(m_activeTroopType))
        DBG::Log("Troops array does not contain active troop type of " + ToText(m_activeTroopType), DBG::ERROR);
    return GetTroopCount(m_activeTroopType);
}

// The count drops even if the kind has no entry, and the result is then null. Nothing here checks
// that a unit is left, so callers must ask first.
TroopModel* TroopMgr::TakeOne(TagEnum kind) {
    --m_troops.At(kind);
    SetDirty();
    TroopModel* entry = FindEntry(kind);
    if (entry) --entry->numTroops;
    return entry;
}

TroopModel* TroopMgr::RequestActiveTroop(TagEnum force) {
    const TagEnum kind = force == TagEnum::NULL_TAG ? m_activeTroopType : force;
    TroopModel* entry = TakeOne(kind);
    // Comes after TakeOne, so a kind without a definition fails before anything is counted as
    // spent. With 5 held and 0 spent, one request leaves 4 and 1.
    ++m_spentTroops.At(kind);
    return entry;
}

void TroopMgr::ReturnUnitToActiveStatus(TagEnum troopType) {
    ++m_troops.At(troopType);
    --m_spentTroops.At(troopType);
    SetDirty();
    if (TroopModel* entry = FindEntry(troopType)) {
        ++entry->numTroops;
        return;
    }
    // Without an entry a new one is built from the attacker's level and nation, or from the
    // player's own when no attacker is set.
    const PlayerModel* attacker = BattleMgr::GetAttackerModel();
    if (!attacker) attacker = Main::pm();
    m_troopModels.emplace_back(troopType, attacker->GetTroopLevel(troopType), attacker->GetNation(), 1);
}

EntityController* TroopMgr::CreateNewTroopEntity(TagEnum troopType, int32_t level, PlayerModel& pm) {
    EntityController* unit = EntityFactory::CreateEntityByConfig(troopType, pm);
    if (unit) unit->SetLevel(level);
    return unit;
}

void TroopMgr::AddPreloadedTroopEntity(TagEnum troopType, int32_t level, PlayerModel& pm) {
    if (EntityController* unit = CreateNewTroopEntity(troopType, level, pm))
        m_preloadedTroops.GetOrAdd(troopType).GetOrAdd(level).emplace_back(unit);
}

}  // namespace game
