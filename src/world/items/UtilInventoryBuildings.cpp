/*
 * Answers what buildings the player has in the inventory or bought but not yet placed, how copies
 * are counted, and leads a stored building into the city. That takes three steps.
 * StartClaimBuilding creates a movable entity with a confirmation overlay and locks the selection,
 * CompleteClaimBuilding takes the item out of the inventory and raises the building to its level,
 * and EndClaimBuilding releases the lock and the purchasing flag. The last step is due after
 * success and after cancelling alike.
 */
#include "world/items/UtilInventoryBuildings.h"

#include <algorithm>
#include <ranges>
#include <string_view>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/replay/windows/AttackHistoryWinController.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/PresentationSettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/SceneObject.h"
#include "liveops/inbox/InventoryItem.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "presentation/camera/CameraHelper.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/UtilDirections.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/ServerHVMREST.h"
#include "ui/overlays/ActionWinController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/boosts/UtilBoosts.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilPlacement.h"
#include "world/market/DraggablePurchaseHelper.h"
#include "world/market/windows/ConfirmationOverlay.h"
#include "world/rules/UtilItemKinds.h"
#include "world/upgrades/UpgradeHelper.h"

namespace game::Util {

namespace {

// The key is the name, "!" and a level.
bool IsItemOfKind(std::string_view key, TagEnum kind) {
    const std::string& name = Tag::GetStringFromTag(kind);
    // The "!" must come right after the name. For a kind named "wall", "wall!3" has it at position
    // 4 and matches, while "wallpost!3" has it at 8 and doesn't. A key without "!" never matches.
    return key.find('!') == name.size() && key.starts_with(name);
}

// The kind of the first item that is one of these.
template <class Kinds>
TagEnum FindInInventory(const Kinds& kinds) {
    // The order of the inventory decides, not that of the kinds. Entries with a count of zero are
    // passed over, and NULL_TAG stands both for nothing found and for no player.
    const Player* player = Main::player();
    if (!player) return TagEnum::NULL_TAG;
    for (const JsonValue& entry : player->GetInventory())
        for (const auto& [key, value] : entry["inventory"].Entries())
            for (TagEnum kind : kinds)
                if (IsItemOfKind(key, kind) && value.ToInt() > 0) return kind;
    return TagEnum::NULL_TAG;
}

}  // namespace

bool IsBuildingInInventory(TagEnum key) {
    if (!IsPlaceableObject(key)) return false;
    if (FindInInventory(std::initializer_list<TagEnum>{key}) != TagEnum::NULL_TAG) return true;
    // The plain house also counts as present when one of the houses from the starter offers is in
    // the inventory.
    if (key == TagEnum::house && GetHouseInInventory() != TagEnum::NULL_TAG) return true;
    return Main::pm() && Main::pm()->sm.GetPendingPurchasedCount(key) > 0;
}

TagEnum GetHouseInInventory() {
    return FindInInventory(std::views::transform(HOUSE_OFFERS, &HouseOffer::house));
}

bool HasUpgradeInInventory(TagEnum key) {
    if (!Main::player() || !NonStoreBuilding(key) || !HasUpgradeItem(key)) return false;
    int32_t level = 0;
    // Only the presence of the mail matters here. The level is filled in because the call asks for
    // it, and is then dropped.
    return Main::player()->GetInventoryMail("item_" + Tag::GetStringFromTag(key) + "_upgrade", level) != nullptr;
}

int NumBuildingInInventory(TagEnum key) {
    // Both the player model and the player must exist, unlike in IsBuildingInInventory, which
    // tests for them.
    int count = Main::pm()->sm.GetPendingPurchasedCount(key);
    for (const JsonValue& entry : Main::player()->GetInventory())
        for (const auto& [item, value] : entry["inventory"].Entries())
            if (IsItemOfKind(item, key)) count += value.ToInt();
    return count;
}

int GetNumAvailableToBuild(TagEnum key) {
    // A house from an offer isn't limited by the statistics, so it is reported as 1 whatever
    // already stands.
    if (std::ranges::count(HOUSE_OFFERS, key, &HouseOffer::house) > 0) return 1;
    const int available = Main::pm()->GetTotalMaxStat(key) - Main::GetNumInSimulationAndQueue(key);
    // For walls the gates and bastions are added back: a maximum of 100 with 90 walls counted and
    // 4 gates and bastions gives 10 + 4 = 14.
    return key == TagEnum::wall ? available + GetNumCountedApart(key) : available;
}

int GetStarterHouseAmount() {
    int count = 0;
    for (const HouseOffer& offer : HOUSE_OFFERS) count += Main::GetNumInSimulationAndQueue(offer.house);
    return count;
}

std::vector<int> GetInventoryBuildingLevels(TagEnum key, std::span<const int> levels) {
    std::vector<int> found;
    if (!IsPlaceableObject(key)) return found;
    const auto add = [&](int level) {
        // An empty list of levels means no filter. Each level is returned once, in the order in
        // which it is found.
        if ((levels.empty() || std::ranges::count(levels, level)) && !std::ranges::count(found, level))
            found.push_back(level);
    };
    for (const JsonValue& entry : Main::player()->GetInventory())
        if (const InventoryItem item = InventoryItem::Of(entry); item.tag == key) add(item.loot.level);
    // Pending purchases are consulted only if the inventory had no match, so the two sources are
    // never mixed.
    if (found.empty())
        for (const int level : Main::pm()->sm.GetPendingPurchasedLevels(key)) add(level);
    return found;
}

bool HasRepairedAllianceGate() {
    const auto gate = TagQuery::First(TagEnum::alliance_gate);
    // A gate at level 0 is there but not yet repaired.
    return gate && gate->GetLevel() > 0;
}

int GetNumEventBuildingByType(TagEnum type) {
    int count = 0;
    for (const auto& entity : TagQuery::All(type))
        if (entity->IsEventBuilding()) ++count;
    return count;
}

// Objects that take up a place of this kind without being of it: pending purchases, the starter
// houses for the house, and GoldMine for GoldMine2.
int GetNumStandIns(TagEnum kind) {
    int count = SpecialDealMgr::GetNumPendingPurchaseObjects(kind);
    if (kind == TagEnum::house) count += GetStarterHouseAmount();
    if (kind == TagEnum::GoldMine2) count += Main::GetNumInSimulationAndQueue(TagEnum::GoldMine);
    return count;
}

int GetNumCountedApart(TagEnum kind) {
    if (kind == TagEnum::wall)
        return Main::GetNumInSimulationAndQueue(TagEnum::gate_base) +
               Main::GetNumInSimulationAndQueue(TagEnum::bastion);
    // Only these kinds have their event copies taken off the count. For kinds not handled here the
    // result is 0.
    const bool hasEventCopies = kind == TagEnum::barracks || kind == TagEnum::air_barracks ||
                                kind == TagEnum::mercenary_camp || kind == TagEnum::fort;
    return hasEventCopies ? GetNumEventBuildingByType(kind) : 0;
}

// Gives the same number before and after the entity joins the simulation.
int GetCopyNumber(const EntityController& entity) {
    int others = GetNumStandIns(entity.entityId) - GetNumCountedApart(entity.entityId);
    for (const auto& other : TagQuery::All(entity.entityId)) others += other != &entity;
    return others + 1;
}

bool PlayerHasConstructedBuilding(TagEnum building) {
    for (const auto& entity : TagQuery::All(building))
        if (entity && entity->IsConstructed()) return true;
    return false;
}

bool ShouldShowStarterPack(TagEnum starterPack) {
    const PlayerModel* player = Main::pm();
    const auto offer = std::ranges::find(HOUSE_OFFERS, starterPack, &HouseOffer::offer);
    // The end of the list is tested before the offer is read, so an unknown pack gives false. A
    // pack is shown until it has been bought once or the player has passed its last age.
    return player && offer != std::end(HOUSE_OFFERS) && player->GetTotalStat(offer->purchasedStat) < 1 &&
           player->GetAge() <= offer->lastAge;
}

ConfirmationOverlay* StartClaimBuilding(TagEnum itemName, int level, EntityController*& ec, bool claimFromInventory,
                                        double expirationDuration) {
    constexpr int SEARCH_RADIUS = 20;
    ec = Main::pm() ? EntityFactory::CreateEntityByConfig(itemName, *Main::pm()) : nullptr;
    // The purchasing flag is set only after this point, so a failed start leaves nothing for
    // EndClaimBuilding to undo. The caller then gets null for both the overlay and the entity.
    if (!ec) return nullptr;
    GlobalVars::isPurchasingBuilding = true;
    // A duration of zero or less means that the building doesn't expire, which is passed on as -1
    // and false.
    ec->SetDuration(expirationDuration > 0 ? expirationDuration : -1, expirationDuration > 0);
    ec->SetEventStats(0, -1);
    if (!ec->HasTag(TagEnum::blessing)) ec->SetLevel(level);
    ec->SetEntityColor(GetDefenderColor());
    const auto spot = FindCanPlaceSpot(*ec, GetCameraIsoPosition(), SEARCH_RADIUS);
    ec->Object().SetActive(true);
    // If no spot is free within the radius, the building starts at the origin, and
    // CompleteClaimBuilding tests the placement again before anything is taken.
    ec->ForcePosition(spot.value_or(engine::Vector3{}));
    if (ec->display) ec->display->SetMoveMode(true);
    ec->UpdateDisplay(true);
    ec->StartPurchaseMode();
    if (auto* line = ec->Get<DraggablePurchaseHelper>(); line && claimFromInventory) line->StartInventoryClaim();
    GameInputArbitrator::LockSelection(*ec);
    if (ec->isobody) CenterCameraOnIsoPosition(ec->isobody->position());
    CameraHelper::OrthographicSize(GlobalVars::CAMERA_DEFAULT_ZOOM);
    auto* overlay = ec->Object().AddComponent<SimpleConfirmationOverlay>();
    overlay->Init(nullptr, {});
    ActionWinController::HideActionWin();
    if (ec->display) ec->display->FullFrontal();
    return overlay;
}

bool CompleteClaimBuilding(EntityController& building, const std::string& key) {
    // Tested before the item is touched, so a bad spot costs nothing and the player can move the
    // building and confirm again.
    if (!BuildingPlacementAllowed(building)) {
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("global_cant_place"));
        return false;
    }
    const std::optional<InventoryItem> item = InventoryItem::Find(key);
    // Before the building is finished, as that saves the city at once.
    if (!item || !Main::player()->InventoryClaim(item->claimId, key, 1)) return false;
    const int32_t level = std::max(1, item->loot.level);
    const bool isBlessing = building.HasTag(TagEnum::blessing);
    if (isBlessing && building.HasTag(TagEnum::expedition_blessing)) building.SetLevel(level);
    // Ordinary buildings start at 0, so that the free completion below brings them to level 1 and
    // the remaining levels can be counted from there.
    if (!isBlessing && !building.HasTag(TagEnum::boost)) building.SetLevel(0);
    // Must be asked before the purchase completes, or the building could find itself and never be
    // the first.
    const bool isFirst = !TagQuery::FirstOfKind(building.entityId);
    building.OnCompletePurchase({.fromStash = true, .specialDeal = true, .doRebate = false});
    if (auto* upgrade = building.Get<UpgradeHelper>(); upgrade && !building.HasTag(TagEnum::shipment))
        upgrade->DoFreeBuyThrough(false);
    if (building.HasTag(TagEnum::building) || building.HasTag(TagEnum::wall)) {
        const int scaled = IsEventBuilding(building.entityId) ? Main::pm()->GetScaledEntityLevel() : 0;
        // An item of level 3 for an ordinary building at level 1 gives 0 + 3 - 1 = 2 steps, ending
        // at 3. For an event building with a scaled level of 10 it gives 9 + 2 = 11 steps, ending
        // at 12, so each item level above the first counts on top of the scaled one.
        const int missing = std::max(0, scaled - building.GetLevel()) + level - 1;
        for (int i = 0; i < missing; ++i) building.LevelUp({.doRebate = false});
        building.FillHealth();
        if (isFirst) building.ReadyFTUE({}, GuitarPick::Icon::FTUE);
    }
    if (isBlessing) QuestMgr::AddLifetimeStat(TagEnum::boosts_purchased, 1);
    Main::InsertEntity(building);
    ServerHVMREST::FlushAllBatches();  // its levels
    if (isBlessing) ShowOnPurchaseBuildingBuffEffect(building, building.entityId);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("trade_received", building.GetDisplayName()));
    AttackHistoryWinController::SetInboxDirty();
    return true;
}

// Either pointer may be null. Pass dismiss only if the claim wasn't completed, as it removes the
// entity itself.
void EndClaimBuilding(ConfirmationOverlay* overlay, EntityController* building, bool dismiss) {
    if (overlay) {
        overlay->Destroy();
        overlay->Object().DestroyComponent(overlay);
    }
    if (dismiss && building) {
        if (building->display) building->display->EndFullFrontal();
        building->Unselect(false);
        EntityFactory::DismissObject(*building);
        GameInputArbitrator::SetMoveHappened(false);  // else the next selection would be moved back
    }
    // From here on everything runs in all cases, since it reverses what StartClaimBuilding set:
    // the selection lock and the purchasing flag would otherwise outlast the claim.
    GameInputArbitrator::UnlockSelection(false);
    GameInputArbitrator::DoUnselect(false);
    ActionWinController::SetOnMove(false);
    GlobalVars::isPurchasingBuilding = false;
}

}  // namespace game::Util
