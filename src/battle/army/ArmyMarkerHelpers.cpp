/*
 * Brings whole armies into a battle by queueing units at a marker and requesting one troop at a
 * time, and stands a clay army beside its building at home. The concrete markers fill the queue
 * either on entering the simulation or on their first tick, and the shared tick drains it at a
 * fixed rate. A static list of entered markers answers whether troops are still to come. The camp
 * at home uses no queue: it creates its units at once and keeps references to remove them by.
 */
#include "battle/army/ArmyMarkerHelpers.h"

#include <algorithm>

#include "app/MainContext.h"
#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopCampHelper.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilTroopSpawning.h"
#include "battle/session/MainBattle.h"
#include "core/random/UtilRandom.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/UtilDirections.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {
namespace {

// Pairs the troop to spawn with the player's stat that says how many there are.
struct ClayUnit {
    TagEnum kind, countStat;
};
constexpr ClayUnit CLAY_ARMY[] = {{TagEnum::soldier, TagEnum::terra_cotta_soldier},
                                  {TagEnum::archer, TagEnum::terra_cotta_archer}};

// Those that entered the simulation. A marker that is back in its pool compares as missing.
struct EnteredMarker {
    EntityController::Ref entity;
    const ArmyMarker* marker;
};
std::vector<EnteredMarker>& EnteredMarkers() {
    static std::vector<EnteredMarker> markers;
    return markers;
}

}  // namespace

bool ArmyMarker::IsAnyArmyEntering() {
    // Entries whose entity is gone must be dropped first, because the test below dereferences both
    // the entity and the plain marker pointer.
    std::erase_if(EnteredMarkers(), [](const EnteredMarker& entered) { return !entered.entity; });
    return std::ranges::any_of(EnteredMarkers(), [](const EnteredMarker& entered) {
        return entered.entity->InSimulation && !entered.marker->m_troops.empty();
    });
}

void ArmyMarker::Reset() {
    m_troops.clear();
    m_deployCooldown = 0;
    m_hasDeployedTroops = false;
}

void ArmyMarker::OnAddedToSimulation() {
    if (ec.display) ec.display->SetOverlayColor(Util::GetAttackerColor());
    EnteredMarkers().push_back({&ec, this});
    GatherOnEntry();
}

void ArmyMarker::SimTick() {
    if (Main::IsInReplay()) return;
    // The exchange makes the gathering happen once until Reset clears the flag.
    if (!std::exchange(m_hasDeployedTroops, true)) GatherOnFirstTick();
    m_deployCooldown -= Main::FIXED_UPDATE_TIME;
    if (m_deployCooldown > 0) return;
    // The cooldown starts at 0, so the first unit leaves on the first tick. It is set anew rather
    // than added to, so any overshoot is dropped.
    m_deployCooldown = DEPLOY_RATE;
    if (m_troops.empty()) return;
    // This is a copy because pop_front destroys the queue's element, and the unit is still needed
    // below.
    const Unit unit = m_troops.front();
    m_troops.pop_front();
    OnReleased(unit);
    Main::QueueTroopRequest({std::make_shared<TroopModel>(unit.model), unit.location.value_or(ec.isobody->position()),
                             unit.isDonated, unit.summoningEntity, nullptr});
}

void ArmyMarker::AddScattered(const TroopModel& model, int32_t count, TagEnum summoningEntity) {
    const engine::Vector3 center = ec.isobody->position();
    for (int32_t i = 0; i < count; ++i) {
        // Each unit takes two draws from the battle's random stream, x before y, and lands in a
        // square of side 2 around the marker. Changing the number or order of draws would shift
        // all later results and break replays.
        const float x = Util::RandomFloatBetweenForBattle(center.x - 1, center.x + 1);
        const float y = Util::RandomFloatBetweenForBattle(center.y - 1, center.y + 1);
        m_troops.push_back(
            {{model.troopType, model.level, model.nation, 1}, {{x, y, center.z}}, false, summoningEntity});
    }
}

void DonatedTroopsMarkerHelper::GatherOnFirstTick() {
    for (const TroopModel& model : ec.pm->GetDonatedTroops2()) m_troops.push_back({model, {}, true});
}

void MercenaryArmyMarkerHelper::GatherOnFirstTick() {
    for (const TroopModel& model : TroopMgr::GetMercenaries())
        for (int32_t i = 0; i < model.numTroops; ++i) m_troops.push_back({model, {}});
    TroopMgr::SpendMercs();
}

void MercenaryArmyMarkerHelper::OnReleased(const Unit& unit) {
    TroopMgr::RequestMercenary(unit.model.troopType);
}

void SummonArmyMarkerHelper::SetArmyInfo(const std::vector<TagEnum>& keys, const std::vector<int32_t>& amounts,
                                         const std::vector<int32_t>& levels, const std::vector<TagEnum>& nations) {
    // The base reset leaves m_army alone, so an earlier army has to be cleared here.
    m_army.clear();
    // The shortest list sets the count: three keys with two levels give two entries, and the third
    // key is ignored.
    for (size_t i = 0; i < std::min({keys.size(), amounts.size(), levels.size(), nations.size()}); ++i)
        m_army.emplace_back(keys[i], levels[i], nations[i], amounts[i]);
}

void SummonArmyMarkerHelper::GatherOnEntry() {
    for (const TroopModel& entry : m_army) AddScattered(entry, entry.numTroops, TagEnum::summon_army_marker);
}

void TerraCottaArmyMarkerHelper::GatherOnEntry() {
    // The table's order fixes the order of the random draws, so the archers' places depend on how
    // many soldiers came before them.
    for (const auto& [kind, countStat] : CLAY_ARMY)
        AddScattered({kind, TroopConfig::GetUpgradeLevel(kind), ec.pm->GetNation(), 1}, ec.pm->GetTotalStat(countStat),
                     TagEnum::wonder_summon_terracottaarmy);
}

// --- the clay army at home

void TerraCottaCampModel::Reset() {
    m_armyDisplayed = false;
    m_myTroops.clear();
}

void TerraCottaCampModel::AddTerraCottaArmy() {
    if (!Main::IsAtPeacefulHome() && !Main::IsVisiting()) return;
    // The flag is set after the check of the place, so a call made elsewhere doesn't use up the
    // one display.
    if (std::exchange(m_armyDisplayed, true)) return;
    for (const auto& [kind, countStat] : CLAY_ARMY)
        for (int32_t i = ec.pm->GetTotalStat(countStat); i > 0; --i)
            if (EntityController* unit = Util::AddTroopToSimulation(ec, kind, {.addToTroopCamp = false}))
                m_myTroops.emplace_back(unit);
    // The formation comes last, when all the units exist.
    if (auto* camp = ec.Get<TroopCampHelper>()) camp->MoveTroopsIntoFormation(TroopCampHelper::MethodToFormation::SNAP);
}

void TerraCottaCampModel::RemoveTerraCottaArmy() {
    // The exchange empties the member before the first removal, so the loop runs over its own list
    // even if a removal leads back to this helper. The displayed flag stays set, so the army
    // returns only after a reset.
    for (const EntityController::Ref& unit : std::exchange(m_myTroops, {}))
        if (unit) Main::RemoveFromSimulation(unit.Get());
}

REGISTER_HELPER(DonatedTroopsMarkerHelper, DonatedTroopsMarkerHelperConfig);
REGISTER_HELPER(MercenaryArmyMarkerHelper, MercenaryArmyMarkerHelperConfig);
REGISTER_HELPER(SummonArmyMarkerHelper, SummonArmyMarkerHelperConfig);
REGISTER_HELPER(TerraCottaArmyMarkerHelper, TerraCottaArmyMarkerHelperConfig);
REGISTER_HELPER(TerraCottaCampModel, TerraCottaCampHelperConfig);

}  // namespace game
