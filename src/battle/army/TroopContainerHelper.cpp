/*
 * Keeps a list of troop kinds with their counts for one building, and makes the visible units from
 * it. Loading fills the list, and at the player's own peaceful home it then takes off the losses
 * recorded in the player's battle history. When the world wakes up, the units are spawned into the
 * building's TroopCampHelper, either straight into formation or walking back one after another.
 * Changes to the record after that don't touch the units.
 */
#include "battle/army/TroopContainerHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopConfig.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/rules/UtilTroopSpawning.h"
#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "world/entity/HelperForwards.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"

namespace game {

// The walk is stopped too, so that the task doesn't go on moving units for a building that has
// been reset.
void TroopContainerHelper::Reset() {
    m_troops.clear();
    m_walkBack.Stop();
}

// --- the record

TroopData& TroopContainerHelper::EntryOf(TagEnum type) {
    // The reference points into the vector, so it holds only until the next entry is added or
    // erased.
    const auto entry = std::ranges::find(m_troops, type, &TroopData::Type);
    return entry != m_troops.end() ? *entry : m_troops.emplace_back(TroopData{type});
}

// Refuses mercenaries outside a mercenary camp and a second general of the same type. An entry
// whose count has fallen to 0 doesn't block a general, since HasTroop looks at the count.
void TroopContainerHelper::AddTroop(TagEnum type) {
    const TagEnum sort = TroopConfig::GetType(type);
    if (sort == TagEnum::mercenary && !ec.HasTag(TagEnum::mercenary_camp))
        return DBG::Log("Tried to add a mercenary to a non mercenary camp building", DBG::ERROR);
    if (Util::IsGeneral(type) && HasTroop(type))
        return DBG::Log("Tried to add too many " + ToText(type) + " for combat!", DBG::ERROR);
    if (sort == TagEnum::general)
        TellEach<GeneralHelper, GeneralDefenderHelper>(ec, [type](auto& post) { post.SetActiveGeneral(type); });
    ++EntryOf(type).Count;
}

// An entry that falls to 0 stays in the list, so code that walks m_troops must cope with empty
// entries.
void TroopContainerHelper::RemoveTroop(TagEnum type) {
    if (const auto entry = std::ranges::find(m_troops, type, &TroopData::Type); entry != m_troops.end()) {
        if (entry->Count > 0)
            --entry->Count;
        else
            DBG::Log("Trying to remove nonexistent troop of type: {0}", DBG::SEVERE, DBG::Main, type);
    }
    UpdateSecondaryDisplay();
}

// Erases the entry with its whole count, where RemoveTroop takes one unit and keeps the entry.
void TroopContainerHelper::RemoveTroopType(TagEnum type) {
    std::erase_if(m_troops, [type](const TroopData& entry) { return entry.Type == type; });
}

int32_t TroopContainerHelper::GetTroopCount(TagEnum type) const {
    const auto entry = std::ranges::find(m_troops, type, &TroopData::Type);
    return entry == m_troops.end() ? 0 : entry->Count;
}

int32_t TroopContainerHelper::GetTroopCount() const {
    int32_t sum = 0;
    for (const TroopData& entry : m_troops) sum += entry.Count;
    return sum;
}

std::vector<TagEnum> TroopContainerHelper::GetTroopsByTagEnum() const {
    std::vector<TagEnum> kinds;
    for (const TroopData& entry : m_troops) kinds.push_back(entry.Type);
    return kinds;
}

// The count itself serves as the condition, so empty entries drop out: counts of 3, 0 and 2 give
// 2.
int32_t TroopContainerHelper::TrueTypeCount() const {
    return static_cast<int32_t>(std::ranges::count_if(m_troops, &TroopData::Count));
}

// Weighs each unit by its housing: 4 units of population 3 and 2 of population 5 make 22, while
// GetTroopCount gives 6.
int32_t TroopContainerHelper::GetTroopPopulation() const {
    int32_t sum = 0;
    for (const TroopData& entry : m_troops) sum += entry.Count * entry.Population();
    return sum;
}

int32_t TroopContainerHelper::GetTroopCapacity() const {
    return ec.GetMaxStats().Get(TagEnum::CONTAINED_TROOPS);
}

// A hangar shows its aircraft in its own picture.
void TroopContainerHelper::UpdateSecondaryDisplay() {
    const bool isMixedHangar = ec.entityId == TagEnum::event_nato_hangar;
    if (!Util::IsEventHangar(ec.entityId) || !ec.display || ec.IsUpgrading()) return;
    // In the mixed hangar the bomber picture wins over the transport when both are there. With
    // neither of the two the current state stays.
    if (TrueTypeCount() < 1)
        ec.display->RemoveCurrentState("secondary");
    else if (!isMixedHangar)
        ec.display->ChangeSecondaryState("filled");
    else if (HasTroop(TagEnum::event_b45_tornado))
        ec.display->ChangeSecondaryState("filled_bomber");
    else if (HasTroop(TagEnum::event_transport))
        ec.display->ChangeSecondaryState("filled_transport");
}

// --- saving, and the losses of the last battle

JsonValue TroopContainerHelper::GetSaveObject() {
    // Empty entries are written as well; LoadObject drops them.
    JsonValue save = JsonValue::MakeList();
    for (const TroopData& entry : m_troops) save.Append(entry.GetSaveObject());
    return save;
}

void TroopContainerHelper::LoadObject(const JsonValue& save) {
    // A save of another shape leaves the present record untouched.
    if (!save.IsList()) return;
    m_troops.clear();
    for (const JsonValue& record : save.Items()) {
        TroopData read;
        read.LoadObject(record);
        if (read.Type == TagEnum::NULL_TAG)
            DBG::Log("player has NULL troop in camp model: " + std::to_string(ec.pm->id()), DBG::WARN);
        if (read.Count < 1 || !TroopConfig::ValidateType(read.Type)) continue;
        // Records of the same type are merged to keep one entry per kind: 3 and 4 become a single
        // entry of 7, up to MAX_COUNT.
        int32_t& count = EntryOf(read.Type).Count;
        count = std::min(count + read.Count, TroopData::MAX_COUNT);
        if (count > 1 && Util::IsGeneral(read.Type)) {
            DBG::Log("Tried to load " + ToText(read.Type) + " with more than one count! Resetting count to 1!",
                     DBG::ERROR);
            count = 1;
        }
    }
    // Losses are taken only from the player's own buildings at home, so loading someone else's
    // building doesn't use up the history.
    if (ec.pm == Main::pm() && Main::IsAtPeacefulHome()) ProcessBattleHistory();
}

// Each container removes what it can of the losses, and leaves the rest in the history for containers that load later.
// The building is saved in one batch with the player, who holds the history; otherwise a crash in between would take
// the losses twice.
void TroopContainerHelper::ProcessBattleHistory() {
    BattleConsumptionHistory& history = ec.pm->battleConsumptionHistory;
    // Compared at the end, so that a building that lost nothing isn't saved.
    const int32_t before = GetTroopCount();
    // Here the whole camp counts as lost, without looking at the numbers per type. The losses are
    // noted before the list is cleared.
    if (ec.HasTag(TagEnum::mercenary_camp) && history.mercsConsumed) {
        for (const TroopData& lost : m_troops) history.unitsLost.GetOrAdd(lost.Type) += lost.Count;
        m_troops.clear();
    } else {
        // The pair is a copy, so lowering spent doesn't change the history until the rest is set
        // below. With 10 spent, 4 survivors and 5 units here, 6 are due, 5 are removed and 1 is
        // left for another container.
        for (auto [type, spent] : history.GetTroopsConsumed()) {
            if (spent < 1 || type == TagEnum::NULL_TAG) continue;
            const TagCounts survivors = history.GetSurvivors();
            if (const int32_t* survived = history.defensiveBonus ? survivors.Find(type) : nullptr) {
                spent -= *survived;
                // Survivors are credited once. If they stayed, the next container would subtract
                // them again.
                history.ClearSurvivorsByType(type);
            }
            const int32_t removed = RemoveSpent(type, spent, history);
            history.troopsConsumed.Set(ToText(type), spent - removed);
            if (removed > 0) history.unitsLost.GetOrAdd(type) += removed;
        }
    }
    if (GetTroopCount() != before) Main::OnHarvestSave(ec);
}

// Returns how many it has removed.
int32_t TroopContainerHelper::RemoveSpent(TagEnum type, int32_t spent, const BattleConsumptionHistory& history) {
    // May be 0 or negative when the survivors cover the losses; nothing is removed then.
    const int32_t removed = std::min(spent, GetTroopCount(type));
    if (removed < 1) return 0;
    // A general goes into cooldown with the health that is left. Without the defensive bonus that
    // is 0. With it, the general's own percentage counts, and if that is 100 or more,
    // generalHealthPercent takes its place: 40 gives 40, while 100 with a generalHealthPercent of
    // 60 gives 60. If both are at least 100, the general stays and the loss remains in the
    // history.
    if (TroopConfig::GetType(type) == TagEnum::general) {
        int32_t health = history.defensiveBonus ? history.GetGeneralHealthPercent(type) : 0;
        if (health >= 100) health = history.generalHealthPercent;
        if (health >= 100) return 0;
        TellEach<GeneralHelper>(ec, [=](auto& generals) { generals.StartGeneralCooldown(type, health); });
    }
    EntryOf(type).Count -= removed;
    return removed;
}

// --- the figures

void TroopContainerHelper::OnNewWorldWakeup() {
    // In other worlds, such as a battle, the record stays without figures.
    if (!Main::IsAtPeacefulHome() && !Main::IsVisiting()) return;
    UpdateSecondaryDisplay();
    // The spawn methods use the TroopCampHelper without checking for it, so this test has to come
    // before them.
    if (!ec.Has<TroopCampHelper>() || ec.IsEventBuilding()) return;
    if (GlobalVars::returningFromBattle && !ScalabilityMgr::IsLowEndDevice())
        SpawnReturningTroops();
    else
        SpawnTroops();
}

// An airstrip shows two aircraft. With several kinds it shows only one of the first, so that a second kind is seen.
TroopContainerHelper::Units TroopContainerHelper::SpawnUnits(const EntityController* spawnPoint) {
    // The old figures go first, so that a repeated wakeup doesn't double them.
    TroopCampHelper& camp = *ec.Get<TroopCampHelper>();
    camp.RemoveAllTroops();
    bool showsOnlyOne = ec.HasTag(TagEnum::air_barracks) && TrueTypeCount() > 1;
    for (const auto& [type, count] : m_troops) {
        // The limit is spent on the first kind that has units; an empty entry doesn't use it up.
        // Counts of 0, 2 and 1 on an airstrip show 0, 1 and 1.
        const int32_t shown = count > 0 && std::exchange(showsOnlyOne, false) ? 1 : count;
        for (int32_t i = 0; i < shown; ++i)
            if (EntityController* unit = Util::AddTroopToSimulation(
                    ec, type, {.joinsFormation = false, .addToTroopCamp = false, .spawnPoint = spawnPoint}))
                camp.AddTroopToCamp(*unit, false);
    }
    return camp.GetTroops();
}

void TroopContainerHelper::SpawnTroops() {
    SpawnUnits(nullptr);
    ec.Get<TroopCampHelper>()->MoveTroopsIntoFormation(TroopCampHelper::MethodToFormation::SNAP);
}

void TroopContainerHelper::SpawnReturningTroops() {
    const EntityController::Ref spawnPoint = TagQuery::First(TagEnum::emissary_spawn_point);
    Units walkers;
    // The loop runs over a returned copy of the list, so moving units in the camp can't disturb
    // it.
    for (const EntityController::Ref& unit : SpawnUnits(spawnPoint.Get())) {
        if (unit->IsAirUnit()) {
            ec.Get<TroopCampHelper>()->MoveTroopToFormation(*unit, TroopCampHelper::MethodToFormation::SNAP);
        } else {
            // Hidden until its turn comes in WalkBackOneAtATime; otherwise the whole group would
            // be seen standing at the spawn point.
            if (unit->display) unit->display->Hide();
            walkers.push_back(unit);
        }
    }
    // An earlier walk must end before its handle is replaced, or two tasks could steer the units
    // of one camp.
    m_walkBack.Stop();
    m_walkBack = ec.StartTask(WalkBackOneAtATime(std::move(walkers)));
}

// Units that are still waiting when the layout editor opens appear at their places once it closes.
engine::Task TroopContainerHelper::WalkBackOneAtATime(Units troops) {
    constexpr float SECONDS_APART = 0.5f;
    using Method = TroopCampHelper::MethodToFormation;
    co_await engine::NextFixedStep();  // they join the simulation in this step
    co_await engine::NextFrame();
    // Units may disappear during any of the waits, hence the test of the reference here and again
    // in the loop below.
    for (const EntityController::Ref& unit : troops)
        if (unit) unit->Pause(true);
    // Once the editor has been open, the method stays at SNAP for the rest, and the pause between
    // units falls away. Undisturbed, four walkers set out at about 0, 0.5, 1 and 1.5 seconds.
    Method method = Method::MOVE;
    for (const EntityController::Ref& unit : troops) {
        if (GlobalVars::inMapEditorMode) {
            co_await engine::Until([] { return !GlobalVars::inMapEditorMode; });
            method = Method::SNAP;
        }
        if (!unit) continue;
        ec.Get<TroopCampHelper>()->MoveTroopToFormation(*unit, method);
        if (unit->display) unit->display->Show();
        unit->Pause(false);
        if (method == Method::MOVE) co_await engine::Seconds(SECONDS_APART);
    }
}

REGISTER_HELPER(TroopContainerHelper, TroopContainerHelperConfig);

}  // namespace game
