/*
 * Answers questions about an entity and passes commands on by handing both to the helpers attached
 * to it. Two macros turn the entries of an included table into member functions and are undefined
 * right after it. The functions below are written out by hand, many because they choose between
 * helpers, test tags or join several answers. Questions go through AskFirst with a value to fall
 * back on, commands through TellEach.
 */
#include "battle/ai/ParatrooperTroopUnitHelper.h"
#include "battle/army/TroopModel.h"
#include "player/PlayerModel.h"
#include "presentation/display/DisplayConfig.h"
#include "ui/overlays/SelectedInfoWinController.h"
#include "world/entity/HelperForwards.h"
#include "world/items/LootTable.h"
#include "world/market/windows/ConfirmationOverlay.h"

// Calls that the entity forwards to its helpers.
namespace game {

// The variadic tail carries the helper types. Call is pasted after "helper.", so it can use the
// parameters named in Parameters. Without is stored as an Answer first, so a plain literal such as
// 0 already has the return type when it reaches AskFirst.
#define ENTITY_ASK(Answer, Operation, Parameters, Without, Call, ...)                                       \
    auto EntityController::Operation Parameters const->Answer {                                             \
        Answer without = Without;                                                                           \
        return AskFirst<__VA_ARGS__>(*this, std::move(without), [&](auto& helper) { return helper.Call; }); \
    }
#define ENTITY_TELL(Operation, Parameters, Call, ...)                     \
    void EntityController::Operation Parameters {                         \
        TellEach<__VA_ARGS__>(*this, [&](auto& helper) { helper.Call; }); \
    }
#include "world/entity/EntityForwards.inc"
#undef ENTITY_ASK
#undef ENTITY_TELL

void EntityController::ForcePersistIfDirty() {
    TellEach<TroopFactoryHelper>(*this, [](auto& factory) { factory.ForcePersistIfDirty(); });
}

// A castle with both helpers lists what its troop factory offers, not what its armory does.
std::vector<TagEnum> EntityController::GetTroopTypes() const {
    const auto types = [](auto& helper) { return helper.GetTroopTypes(); };
    if (Has<ArmoryHelper>() && !HasTag(TagEnum::castle))
        return AskFirst<ArmoryHelper>(*this, std::vector<TagEnum>(), types);
    return AskFirst<TroopFactoryHelper>(*this, std::vector<TagEnum>(), types);
}

int EntityController::GetMercenaryCap() const {
    return pm ? pm->GetMercenaryCap() : 0;
}

// An event building is never passed on to the merchant helper, even if it has no helper of its own
// to answer; the result is then 0.
double EntityController::GetDuration() const {
    if (IsEventBuilding())
        return AskFirst<EventBuildingHelper>(*this, 0.0,
                                             [](auto& event) { return event.GetDurationIfGlobalOrNotBoost(); });
    return AskFirst<TravelingMerchantHelper>(*this, 0.0, [](auto& merchant) { return merchant.GetDuration(); });
}

// Housed troops leave just as in RemoveTroop, but a camp is told of a donation instead of a plain
// removal, and generals are not touched.
void EntityController::DoTroopDonation(TagEnum troopType) {
    TellEach<TroopContainerHelper>(*this, [troopType](auto& housed) { housed.RemoveTroop(troopType); });
    TellEach<TroopCampHelper>(*this, [troopType](auto& camp) { camp.DonateTroop(troopType); });
}

void EntityController::RemoveTroop(TagEnum type) {
    TellEach<TroopContainerHelper>(*this, [type](auto& housed) { housed.RemoveTroop(type); });
    // With a GeneralHelper present the camp is left alone, and the type is dealt with by the two
    // steps below.
    if (!Has<GeneralHelper>()) TellEach<TroopCampHelper>(*this, [type](auto& camp) { camp.RemoveTroop(type); });
    TellEach<GeneralHelper, GeneralDefenderHelper>(*this, [type](auto& post) { post.DeactivateGeneral(type); });
    RemoveGarrisonedGeneral(type);
}

bool EntityController::IsBusy() const {
    const TrainingQueue* queue = TrainingQueue::Of(this);
    return queue && !queue->GetEntries().empty();
}

// Only the loot of a caravan needs to know the caravan; road loot ignores the argument.
void EntityController::InitLoot(EntityController* caravan) {
    TellEach<CaravanLootHelper>(*this, [caravan](auto& loot) { loot.InitLoot(caravan); });
    TellEach<RoadLootHelper>(*this, [](auto& loot) { loot.InitLoot(); });
}

void EntityController::UpdateGroupPositions() {
    TellEach<GroupHelper>(*this, [](auto& group) { group.UpdateDisplay(false); });
}

// The two flags are tested first, so the troop helper is asked only for a paratrooper that is not
// itself a transport. A troop without a parachute counts as not falling.
bool EntityController::IsFallingParatrooper() const {
    return !m_isTransportUnit && m_isParatrooperUnit && AskFirst<TroopHelper>(*this, false, [](auto& troop) {
        auto* parachute = troop.GetParatrooperHelper();
        return parachute && parachute->IsFalling();
    });
}

bool EntityController::IsChildInExpandSelection() const {
    const auto isChild = [](auto& part) { return part.IsChild; };
    return AskFirst<ExpandSelectionHelper>(*this, false, isChild) || AskFirst<GateHelper>(*this, false, isChild);
}

// An empty list counts as yes, so callers get false only when other entities are the lowest and
// this one is not among them.
bool EntityController::IsInLowestEntitiesSelection() const {
    const Entities lowest = GetLowestEntitiesInSelection();
    return lowest.empty() || std::ranges::any_of(lowest, [this](const Ref& entity) { return entity == this; });
}

// An armory that researches nothing gives 0, the same as an entity without an armory, so 0 alone
// does not tell the two apart.
double EntityController::GetJobTimeLeftArmory(bool firstSlot) const {
    return AskFirst<ArmoryHelper>(*this, 0.0, [firstSlot](auto& armory) {
        return armory.IsResearching() ? armory.GetResearchTimeLeft(firstSlot) : 0;
    });
}

double EntityController::GetJobTimeLeftLibrary(bool firstSlot) const {
    return AskFirst<LibraryHelper>(*this, 0.0, [firstSlot](auto& library) {
        return library.IsResearching() ? library.GetResearchTimeLeft(firstSlot) : 0;
    });
}

// An original boost duration of 0 or less counts as no boost. An event building with a boost of
// 3600 and no global expiration therefore answers false.
bool EntityController::ShouldGetDurationFromEventBuilding() const {
    return IsEventBuilding() && (IsGlobalExpiration() || GetOriginalBoostDuration() <= 0);
}

}  // namespace game
