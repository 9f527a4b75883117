/*
 * Keeps the groups of troops donated to a town hall and fetches what its next age will give. A
 * donated group counts from the moment it is added; the figure that then walks in is only for show
 * and is taken out of the simulation when it arrives. Rewards are requested from the server on
 * demand and then kept in the helper, which the reply finds again through a reference to the
 * entity.
 */
#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerItems.h"
#include "world/buildings/TownHallHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilRandomPoints.h"
#include "world/visitors/EmissaryHelperConfig.h"
#include "world/visitors/SupplyDropHelper.h"
#include "world/visitors/UtilEmissaries.h"

// Donated troops, and the rewards of the next age.
namespace game {

JsonValue TownHallHelper::GetSaveObject() {
    JsonValue troops = JsonValue::MakeList();
    for (const TroopModel& troop : m_donatedTroops) troops.Append(troop.GetSaveObject());
    return JsonValue::MakeMap({{"m_donatedTroops", std::move(troops)}});
}

void TownHallHelper::LoadObject(const JsonValue& save) {
    m_donatedTroops.clear();
    for (const JsonValue& saved : save["m_donatedTroops"].Items()) {
        TroopModel troop;
        // An entry that doesn't load or has no troop type is dropped, and the other groups still
        // load.
        if (troop.LoadObject(saved) && troop.troopType != TagEnum::NULL_TAG) m_donatedTroops.push_back(troop);
    }
}

// --- troops

void TownHallHelper::AddDonatedTroop(TroopModel troop) {
    AudioMgr::Play(TagEnum::received_troop_donation);
    m_donatedTroops.push_back(troop);
    // The list has taken its copy by now, because the move hands this troop over to the task.
    ec.StartTask(WalkIn(std::move(troop)));
}

bool TownHallHelper::HasDonatedTroops() const {
    return std::ranges::any_of(m_donatedTroops, [](const TroopModel& troop) { return troop.numTroops > 0; });
}

// Nation, level and type must all match, and only the first such group goes: of two equal groups,
// one call leaves the second. Without a match the list stays as it is.
void TownHallHelper::OnDonatedTroopDeath(const EntityController& troop) {
    const auto group = std::ranges::find_if(m_donatedTroops, [&troop](const TroopModel& donated) {
        return donated.nation == troop.GetNation() && donated.level == troop.GetLevel() &&
               donated.troopType == troop.entityId;
    });
    if (group != m_donatedTroops.end()) m_donatedTroops.erase(group);
    if (Main::IsAttackingRealPerson() && Main::ShouldSaveInBattle()) Main::UpdateEntity(ec);
}

// Donated troops walk to the town hall from the spawn point of visitors.
engine::Task TownHallHelper::WalkIn(TroopModel troop) {
    engine::Ref<EntityController> gate;
    while (!gate) {
        // The wait comes before the lookup, so at least one fixed step passes even if the spawn
        // point already exists.
        co_await engine::NextFixedStep();
        gate = TagQuery::First(TagEnum::emissary_spawn_point);
    }
    const engine::Ref<EntityController> walker =
        ec.pm ? EntityFactory::CreateEntityByConfig(troop.troopType, *ec.pm) : nullptr;
    if (!walker) co_return;
    walker->SetLevel(troop.level);
    walker->OverrideNation(troop.nation);
    Main::AddToSimulation(walker.Get());
    while (walker && !walker->InSimulation) co_await engine::NextFixedStep();
    // Both references are tested again, since either entity may have gone during the wait.
    if (!walker || !gate) co_return;
    walker->ForceDirection({0, -1, 0});
    walker->ChangeDisplayState(TagEnum::idle);
    walker->ForcePosition(gate->isobody->position() + engine::Vector3(0, 1));
    engine::Bounds door = ec.GetBounds();
    // Extents are half sizes, so 3 becomes 2.5 and the goal lies half a unit inside the town
    // hall's edge.
    door.extents += {-0.5f, -0.5f, 0};
    walker->PathTo(Util::GetRandomOnBoundsEdgeForBattle(door, false), [walker] {
        if (walker) Main::RemoveFromSimulation(walker.Get());
    });
}

// --- rewards

const SupplyDropHelperConfig* TownHallHelper::FindSupplyDropOfAge(int age) {
    // The age leads to a visitor, the visitor to a gift, the gift's name to a box. A missing link
    // anywhere gives null, and GetAgeUpRewards then sends no request.
    const EntityConfig* visitor = EntityConfig::Get(Util::GetEmissaryForAge(age));
    const auto* gifts = visitor ? visitor->emissaryHelperConfig.Get() : nullptr;
    const auto* reward = gifts ? gifts->FindSupplyDropReward() : nullptr;
    const EntityConfig* box = reward ? EntityConfig::Get(Tag::GetTagFromString(reward->name)) : nullptr;
    return box ? box->supplyDropHelperConfig.Get() : nullptr;
}

const std::vector<LootItem>& TownHallHelper::GetAgeUpRewards(std::function<void()> onGot) {
    const int32_t age = ec.GetAge() + 1;
    const SupplyDropHelperConfig* box = FindSupplyDropOfAge(age);
    if (age != m_ageOfRewards) m_ageUpRewards.clear();
    // A call that ends here drops its onGot, which runs only for the call that sends the request.
    if (!m_ageUpRewards.empty() || m_ageUpRewardsRequestInFlight || !box) return m_ageUpRewards;
    // Set before the request goes out: a reply that came within the call would otherwise be
    // followed by this line, and the flag would stay on.
    m_ageUpRewardsRequestInFlight = true;
    const auto onReply = [self = engine::Ref(&ec), age, onGot = std::move(onGot)](const JsonValue& data) {
        auto* helper = self ? self->Get<TownHallHelper>() : nullptr;
        if (!helper) return;
        // After a failure the next question asks again.
        helper->m_ageUpRewardsRequestInFlight = false;
        // This is the age that was asked for, not the present one. If the town hall went from age
        // 5 to 6 meanwhile, 6 is stored, the next call wants 7, and the old rewards are cleared.
        helper->m_ageOfRewards = age;
        helper->m_ageUpRewards = LootTable::GetFromServer(data).guaranteedItems;
        if (!helper->m_ageUpRewards.empty() && onGot) onGot();
    };
    ServerHVMREST::GetLootTable(box->lootTable, onReply);
    return m_ageUpRewards;
}

}  // namespace game
