#include "world/items/UtilInventoryBuildings.h"

#include <algorithm>
#include <string_view>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "engine/Pending.h"
#include "engine/SceneObject.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "presentation/camera/CameraHelper.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/UtilDirections.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/overlays/ActionWinController.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilPlacement.h"
#include "world/market/DraggablePurchaseHelper.h"
#include "world/market/windows/ConfirmationOverlay.h"
#include "world/rules/UtilItemKinds.h"

namespace game::Util {

namespace {

constexpr TagEnum STARTER_HOUSES[] = {TagEnum::starter_house, TagEnum::starter_house2, TagEnum::starter_house_digital};

struct StarterOffer {
    TagEnum offer, purchasedStat;
    int ageLimit;
};
constexpr StarterOffer STARTER_OFFERS[] = {
    {TagEnum::purchased_crowns_starter, TagEnum::STAT_STARTER_PACK_PURCHASED, 9},
    {TagEnum::purchased_atomic_house, TagEnum::STAT_ATOMIC_HOUSE_PURCHASED, 11},
    {TagEnum::purchased_digital_house, TagEnum::STAT_DIGITAL_HOUSE_PURCHASED, 14},
};

// The key is the name, "!" and a level.
bool IsItemOfKind(std::string_view key, TagEnum kind) {
    const std::string& name = Tag::GetStringFromTag(kind);
    return key.find('!') == name.size() && key.starts_with(name);
}

// The kind of the first item that is one of these.
template <class Kinds>
TagEnum FindInInventory(const Kinds& kinds) {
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
    if (key == TagEnum::house && GetHouseInInventory() != TagEnum::NULL_TAG) return true;
    return Main::pm() && Main::pm()->sm.GetPendingPurchasedCount(key) > 0;
}

TagEnum GetHouseInInventory() {
    return FindInInventory(STARTER_HOUSES);
}

bool HasUpgradeInInventory(TagEnum key) {
    if (!Main::player() || !NonStoreBuilding(key) || !HasUpgradeItem(key)) return false;
    int32_t level = 0;
    return Main::player()->GetInventoryMail("item_" + Tag::GetStringFromTag(key) + "_upgrade", level) != nullptr;
}

int GetNumEventBuildingByType(TagEnum type) {
    int count = 0;
    for (const auto& entity : TagQuery::All(type))
        if (entity->IsEventBuilding()) ++count;
    return count;
}

int GetNumStandIns(TagEnum kind) {
    int count = SpecialDealMgr::GetNumPendingPurchaseObjects(kind);
    if (kind == TagEnum::house)
        for (TagEnum house : STARTER_HOUSES) count += Main::GetNumInSimulationAndQueue(house);
    if (kind == TagEnum::GoldMine2) count += Main::GetNumInSimulationAndQueue(TagEnum::GoldMine);
    return count;
}

int GetNumCountedApart(TagEnum kind) {
    if (kind == TagEnum::wall)
        return Main::GetNumInSimulationAndQueue(TagEnum::gate_base) +
               Main::GetNumInSimulationAndQueue(TagEnum::bastion);
    const bool hasEventCopies = kind == TagEnum::barracks || kind == TagEnum::air_barracks ||
                                kind == TagEnum::mercenary_camp || kind == TagEnum::fort;
    return hasEventCopies ? GetNumEventBuildingByType(kind) : 0;
}

// Whether it has joined the simulation yet or not.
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
    const auto offer = std::ranges::find(STARTER_OFFERS, starterPack, &StarterOffer::offer);
    return player && offer != std::end(STARTER_OFFERS) && player->GetTotalStat(offer->purchasedStat) < 1 &&
           player->GetAge() < offer->ageLimit;
}

ConfirmationOverlay* StartClaimBuilding(TagEnum itemName, int level, EntityController*& ec, bool claimFromInventory) {
    constexpr int SEARCH_RADIUS = 20;
    ec = Main::pm() ? EntityFactory::CreateEntityByConfig(itemName, *Main::pm()) : nullptr;
    if (!ec) return nullptr;
    GlobalVars::isPurchasingBuilding = true;
    PENDING("event buildings: the time that the claim gives them");
    ec->SetDuration(-1, false);
    ec->SetEventStats(0, -1);
    if (!ec->HasTag(TagEnum::blessing)) ec->SetLevel(level);
    ec->SetEntityColor(GetDefenderColor());
    const auto spot = FindCanPlaceSpot(*ec, GetCameraIsoPosition(), SEARCH_RADIUS);
    ec->Object().SetActive(true);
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

}  // namespace game::Util
