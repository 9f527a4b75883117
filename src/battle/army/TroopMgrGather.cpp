/*
 * Builds the army that goes into battle, either from what the camps hold or from given counts.
 * GatherTroops starts the list of TroopModel entries afresh, sums each kind over the camps, stores
 * the counts through Enlist, lets the fort add a rested general where generals need no training,
 * and then compares the population with the capacity. GatherTroopsPredefined fills the same list
 * and counts without the camps and without that comparison. HasTroops and GetActiveGenerals gather
 * first and then read m_troops; away from the peaceful home that gathering does nothing, so they
 * answer from the army as it last stood.
 */
#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainPause.h"
#include "app/loading/RetryPopup.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/training/TroopFactoryHelperConfig.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/ChecksSettings.h"
#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "services/analytics/Analytics.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperForwards.h"
#include "world/entity/TagQuery.h"

// How the army is put together.
namespace game {

namespace {

// The kinds are copied out first, so that a caller's loop doesn't run over a container while
// Enlist writes counts.
std::vector<TagEnum> KindsOfArmy() {
    std::vector<TagEnum> kinds;
    for (const auto& [kind, count] : TroopMgr::GetCurrentTroops()) kinds.push_back(kind);
    return kinds;
}

// A sum of 3 stays 3 for an ordinary kind but becomes 1 for a general; 0 and 1 pass unchanged.
int32_t CountForBattle(TagEnum kind) {
    const int32_t housed = TroopMgr::GetUpdatedTroopCount(kind);
    if (housed < 2 || !Util::IsGeneral(kind)) return housed;
    DBG::Log("Tried to add too many " + ToText(kind) + " for combat! Resetting total to 1", DBG::ERROR);
    return 1;
}

// An army that no camps could hold comes from a damaged or forged record.
void ReportArmyTooLarge(std::string_view detail) {
    if (GlobalVars::TroopPersistenceError) {
        for (const EntityController::Ref& camp : TagQuery::AllAlive(TagEnum::troop_camp)) {
            camp->RemoveAllTroops();
            Main::UpdateEntity(*camp);
        }
        ShowRetryPopup("error_connection_title", "error_connection_body", std::to_string(Main::GetUserId()),
                       [] { Main::SoftReset(); });
    }
    Analytics::ErrorEvent("troop_cap_error", "GatherTroops", detail);
}

void CheckArmySize(const PlayerModel& pm, int64_t ground, int64_t air) {
    constexpr float GROUND_TOLERANCE = 1.2f;
    const auto room = [&pm](TagEnum stat) {
        return int64_t{pm.GetTotalStat(stat)} + GlobalVars::GetTroopQueueOverflowAmount();
    };
    // Bonuses can raise the capacity beyond the tolerance.
    const auto isLegal = [](int64_t population, TagEnum stat) {
        return population <=
               int64_t{TroopMgr::GetTroopCapacityNoWarning(stat)} + GlobalVars::GetTroopQueueOverflowAmount();
    };
    // With 200 from GetTotalStat and no overflow amount, up to 240 ground troops pass at once.
    // Above that isLegal decides: a maximum of 200 with a 25 percent bonus allows 250, so 245 is
    // still accepted and 251 is reported. Air has no such tolerance.
    if (ground > engine::RoundTowardZero(static_cast<float>(room(TagEnum::TROOPS)) * GROUND_TOLERANCE) &&
        !isLegal(ground, TagEnum::TROOPS))
        ReportArmyTooLarge("ground troop cap error");
    if (air > room(TagEnum::AIR_TROOPS) && !isLegal(air, TagEnum::AIR_TROOPS))
        ReportArmyTooLarge("air troop cap error");
}

}  // namespace

int32_t TroopMgr::GetUpdatedTroopCount(TagEnum troopType) {
    int32_t sum = 0;
    for (const EntityController::Ref& camp : TagQuery::All(TagEnum::troop_camp)) sum += camp->GetTroopCount(troopType);
    return sum;
}

// Appends without looking for an earlier entry of the kind, so callers first clear the list or
// erase that entry. A count of 0 still overwrites the old counts.
void TroopMgr::Enlist(TagEnum kind, int32_t level, int32_t count) {
    m_spentTroops.Set(kind, 0);
    m_troops.Set(kind, count);
    m_broughtTroops.Set(kind, count);
    m_troopModels.emplace_back(kind, level, Main::pm()->GetNation(), count);
}

// Without an active general, the army takes the rested one with the highest level.
void TroopMgr::EnlistGeneralOfFort() {
    const EntityController::Ref fort = TagQuery::First(TagEnum::fort);
    const TroopFactoryHelperConfig* factory = fort ? fort->c->troopFactoryHelperConfig.Get() : nullptr;
    if (!factory) return;
    if (AskFirst<GeneralHelper>(*fort, false, [](auto& generals) { return !generals.GetActiveGenerals().empty(); }))
        return;
    const PlayerModel& pm = *Main::pm();
    TagEnum best = TagEnum::NULL_TAG;
    int32_t bestLevel = 0;
    for (const TagEnum kind : factory->troopTypes) {
        // The strict comparison keeps the first of equals and leaves out level 0: of levels 3, 5
        // and 5 the second general is taken.
        if (!pm.IsTroopUnlocked(kind) || pm.GetTroopLevel(kind) <= bestLevel) continue;
        if (AskFirst<GeneralHelper>(*fort, false,
                                    [kind](auto& generals) { return generals.IsGeneralOnCooldown(kind); }))
            continue;
        best = kind;
        bestLevel = pm.GetTroopLevel(kind);
    }
    if (best == TagEnum::NULL_TAG) return;
    // Units are taken from a kind's first entry: an empty one must not stand before this one.
    std::erase_if(m_troopModels, [best](const TroopModel& entry) { return entry.troopType == best; });
    Enlist(best, bestLevel, 1);
}

void TroopMgr::GatherTroops() {
    if (!Main::IsAtPeacefulHome()) return;
    const PlayerModel& pm = *Main::pm();
    m_troopModels.clear();
    int64_t ground = 0, air = 0;
    for (const TagEnum kind : KindsOfArmy()) {
        const int32_t count = CountForBattle(kind), level = pm.GetTroopLevel(kind);
        Enlist(kind, level, count);
        if (count == 0) continue;  // its definition needn't be read
        // 64 bits keep count * room from overflowing. Cavalry is priced at level 1 whatever level
        // it has.
        const int64_t room = TroopConfig::GetQueueCost(kind, kind == TagEnum::cavalry ? 1 : level);
        (TroopConfig::IsAir(kind) ? air : ground) += count * room;
    }
    // Comes after the loop because it replaces the entry of count 0 that the loop may have made
    // for this general. Its room isn't added to ground or air.
    if (!GlobalVars::GeneralsRequireTraining) EnlistGeneralOfFort();
    CheckArmySize(pm, ground, air);
    isDirty = false;
}

void TroopMgr::GatherTroopsPredefined(const Counts& troopsToGrant, const Counts& troopLevel, bool isCombatTest) {
    if (isCombatTest) Main::Context().inCombatTest = true;
    m_troopModels.clear();
    m_spentTroops.Clear();
    // A kind that GetCurrentTroops doesn't hold is left out even if troopsToGrant names it.
    // Without a given level, a kind fights at level 1.
    for (const TagEnum kind : KindsOfArmy()) {
        Enlist(kind, troopLevel.ContainsKey(kind) ? troopLevel.At(kind) : 1, CountOf(troopsToGrant, kind));
        EntityFactory::AllocateEntityPool(kind, 1);
    }
}

bool TroopMgr::HasTroops() {
    GatherTroops();
    for (const auto& [kind, count] : m_troops)
        if (count > 0) return true;
    return false;
}

std::vector<TagEnum> TroopMgr::GetActiveGenerals() {
    GatherTroops();
    std::vector<TagEnum> generals;
    for (const auto& [kind, count] : m_troops)
        if (count > 0 && TroopConfig::GetType(kind) == TagEnum::general) generals.push_back(kind);
    return generals;
}

}  // namespace game
