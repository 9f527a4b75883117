/*
 * Starts, continues and cancels the placement of an entity, with m_itemToPurchase as the one being
 * placed and m_lastPurchased as the one the next piece follows. StartPurchase either makes a fresh
 * entity at a free spot or carries on from the last one, then attaches the confirmation overlay to
 * it. CancelPurchase takes this down in a fixed order, since the overlay and arrows depend on the
 * entity. The selection stays locked to the entity from the start of a placement until it is
 * unlocked by a cancellation or at the end of a first purchase.
 */
#include "world/market/ItemPurchaser.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/PresentationSettings.h"
#include "core/flow/UtilWaits.h"
#include "core/random/UtilRandom.h"
#include "engine/SceneObject.h"
#include "player/PlayerModel.h"
#include "presentation/camera/CameraHelper.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/overlays/ActionWinController.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/buildings/TownHallHelper.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/WorldGrid.h"
#include "world/market/DraggablePurchaseHelper.h"
#include "world/market/windows/ConfirmationOverlay.h"
#include "world/roads/RoadMgr.h"

// How a placement begins, goes on and is given up.
namespace game {

namespace {

constexpr int SEARCH_RADIUS = 20;

// Gives null if there is no home or the factory makes nothing, so callers have to test the result.
EntityController* MakeForHome(TagEnum kind) {
    PlayerModel* home = Main::pm();
    EntityController* entity = home ? EntityFactory::CreateEntityByConfig(kind, *home) : nullptr;
    if (entity) entity->Object().SetActive(true);
    return entity;
}

// Looks near the camera first. If that fails and squeezing is enabled, the city is moved together
// and the search runs again around the default position. If no spot is found, the entity is put at
// the default position anyway; the placement still begins, and the place is checked on
// confirmation.
void MoveToFreeSpot(EntityController& entity) {
    auto spot = Util::FindCanPlaceSpot(entity, Util::GetCameraIsoPosition(), SEARCH_RADIUS);
    if (!spot && ItemPurchaser::baseSqueezeEnabled) {
        Main::SqueezeBase();
        spot = Util::FindCanPlaceSpot(entity, {}, SEARCH_RADIUS);
    }
    entity.ForcePosition(spot.value_or(engine::Vector3{}));
}

void ShowInFront(EntityController& entity) {
    if (entity.display) entity.display->FullFrontal();
}

}  // namespace

void ItemPurchaser::EndShowInFront(EntityController& entity) {
    if (entity.display) entity.display->EndFullFrontal();
}

void ItemPurchaser::DelayedShowRoadCircuit() {
    Util::WaitForNextFrame([] {
        TownHallHelper::CheckCurrentTownHall(true);
        Util::ShowRoadCircuit();
    });
}

void ItemPurchaser::DelayedHideRoadCircuit() {
    Util::WaitForNextFrame(&Util::HideRoadCircuit);
}

EntityController* ItemPurchaser::ItemToPurchase() const {
    return m_itemToPurchase.Get();
}

bool ItemPurchaser::IsPurchaseAllowed() const {
    // False when nothing is being placed, so a caller that gets true may dereference
    // m_itemToPurchase.
    return m_itemToPurchase && Util::BuildingPlacementAllowed(*m_itemToPurchase);
}

ConfirmationOverlay* ItemPurchaser::AttachOverlay() {
    // The overlay is a component of the item's own object, so m_itemToPurchase must be set, and
    // RemoveOverlay must run before that object is dismissed.
    auto* overlay = m_itemToPurchase->Object().AddComponent<SimpleConfirmationOverlay>();
    overlay->Init(nullptr, {});
    m_confirmationOverlay = overlay;
    ActionWinController::HideActionWin();
    return overlay;
}

void ItemPurchaser::RemoveOverlay() {
    if (!m_confirmationOverlay) return;
    // The reference is cleared last because it is still needed to find the object that holds the
    // component. A second call then does nothing.
    m_confirmationOverlay->Destroy();
    m_confirmationOverlay->Object().DestroyComponent(m_confirmationOverlay.Get());
    m_confirmationOverlay = nullptr;
}

void ItemPurchaser::PlaceFirst(TagEnum itemName) {
    m_itemToPurchase = MakeForHome(itemName);
    // StartPurchase notices the missing item and cancels.
    if (!m_itemToPurchase) return;
    EntityController& entity = *m_itemToPurchase;
    MoveToFreeSpot(entity);
    RoadMgr::TakeNetworkLevel(entity);
    if (entity.display) entity.display->SetMoveMode(true);
    entity.UpdateDisplay(true);
    if (entity.HasTag(TagEnum::road)) Util::ShowRoadCircuit();
    entity.StartPurchaseMode();
    GameInputArbitrator::LockSelection(entity);
    if (entity.isobody) Util::CenterCameraOnIsoPosition(entity.isobody->position());
    CameraHelper::OrthographicSize(GlobalVars::CAMERA_DEFAULT_ZOOM);
}

ConfirmationOverlay* ItemPurchaser::StartPurchase(TagEnum itemName, bool firstPurchase) {
    RemoveOverlay();
    m_firstPurchase = firstPurchase;
    GlobalVars::isPurchasingBuilding = true;
    if (firstPurchase)
        PlaceFirst(itemName);
    else
        ContinuePurchaseMode(itemName);
    // Cancelling also takes back isPurchasingBuilding, which was set above, and unlocks the
    // selection. The caller gets null and has no overlay to set actions on.
    if (!m_itemToPurchase) {
        CancelPurchase(true);
        return nullptr;
    }
    ConfirmationOverlay* overlay = AttachOverlay();
    ShowInFront(*m_itemToPurchase);
    m_itemToPurchase->SetEntityColor(GlobalVars::GoodGuyColor);
    return overlay;
}

// The next piece lies on the last one until the player drags it.
bool ItemPurchaser::ContinuePurchaseMode(TagEnum itemName) {
    if (!m_lastPurchased || !m_lastPurchased->isobody) return false;
    engine::Vector3 place = m_lastPurchased->isobody->position();
    // After a single piece, a new entity is made at that piece's position and becomes the dragger.
    // After a line, the same dragger is kept and goes on from the line's end: if the last point
    // was (2, 6), the next anchor is (2, 6). The place is read before m_lastPurchased is replaced.
    if (m_lastPurchased->IsDragging())
        place = m_lastPurchased->Get<DraggablePurchaseHelper>()->GetNextAnchorPosition();
    else
        m_lastPurchased = MakeForHome(itemName);
    m_itemToPurchase = m_lastPurchased;
    if (!m_itemToPurchase) return false;

    EntityController& entity = *m_itemToPurchase;
    RoadMgr::TakeNetworkLevel(entity);
    entity.UpdateDisplay(false);
    entity.UpdatePositionAndWorldGrid(place);
    entity.StartPurchaseMode();
    // The anchor must be set before OnMoving below, because the helper ignores moves until it is a
    // dragger. A move to the anchor itself then gives an empty line.
    if (auto* line = entity.Get<DraggablePurchaseHelper>()) line->SetDragger(place);
    GameInputArbitrator::LockSelection(entity);
    entity.OnMoving(place);
    if (!entity.display) return true;
    entity.display->Show();
    entity.display->SetMoveMode(true);
    // The dragger starts on ground that is already taken, so its footprint begins in the colour of
    // a refused place.
    entity.display->SetFootprintColor(Util::FootprintColor(false));
    return true;
}

ConfirmationOverlay* ItemPurchaser::StartReplace(TagEnum itemName, EntityController& oldItem) {
    m_oldItemBeingReplaced = &oldItem;
    m_firstPurchase = true;
    m_itemToPurchase = MakeForHome(itemName);
    if (!m_itemToPurchase || !m_itemToPurchase->isobody || !oldItem.isobody) return nullptr;
    GlobalVars::isPurchasingBuilding = true;
    // Takes the old building out of the grid so that its own ground doesn't block the new one.
    World::RemoveObjectBuilding(oldItem);
    EntityController& entity = *m_itemToPurchase;
    if (entity.display) entity.display->SetMoveMode(true);
    entity.UpdateDisplay(false);
    const float x = Util::RandomFloatBetween(-1, 1);
    const float y = Util::RandomFloatBetween(-1, 1);
    // The new entity is shifted by up to 1 each way from the old: from (10, 10), offsets of 0.4
    // and -0.7 give (10.4, 9.3) before clamping.
    entity.isobody->position(Util::EntityClamp(entity, oldItem.isobody->position() + engine::Vector3(x, y)));
    ShowInFront(entity);
    GameInputArbitrator::LockSelection(entity);
    ConfirmationOverlay* overlay = AttachOverlay();
    Util::CenterCameraOnIsoPosition(entity.isobody->position());
    return overlay;
}

void ItemPurchaser::CancelItem() {
    if (!m_itemToPurchase) return;
    EntityController& entity = *m_itemToPurchase;
    // The entity gives up its purchase while it is still in use; it is dismissed only after its
    // preview and selection have ended.
    entity.CancelPurchase();
    GameInputArbitrator::SetMoveHappened(false);  // else the next selection would be moved back
    if (!m_lastPurchased && entity.HasTag(TagEnum::road)) DelayedHideRoadCircuit();
    EndShowInFront(entity);
    entity.Unselect(false);  // ends what it highlights; back in its pool it can't any more
    EntityFactory::DismissObject(entity);
    m_itemToPurchase = nullptr;
}

void ItemPurchaser::ForgetLastPurchased() {
    if (!m_lastPurchased) return;
    if (m_lastPurchased->HasTag(TagEnum::road)) DelayedHideRoadCircuit();
    EndShowInFront(*m_lastPurchased);
    // Ends the purchase state without dismissing anything, so an entity that was built stays on
    // the map.
    if (auto* line = m_lastPurchased->Get<DraggablePurchaseHelper>()) {
        line->RemovePurchaser();
        line->EndPurchaseMode();
    }
    m_lastPurchased = nullptr;
}

void ItemPurchaser::CancelPurchase(bool unselect) {
    // These must go before their entity returns to the pool.
    RemoveOverlay();
    arrows.clear();
    // CancelItem must come first. It leaves hiding the road highlight to ForgetLastPurchased when
    // there is a last piece; the other way round, both would schedule it for roads.
    CancelItem();
    ForgetLastPurchased();
    // With unselect false the selection stays locked, and the caller has to deal with it.
    if (unselect) {
        GameInputArbitrator::UnlockSelection(false);
        GameInputArbitrator::DoUnselect(false);
    }
    m_firstPurchase = true;
    GlobalVars::isPurchasingBuilding = false;
    ActionWinController::SetOnMove(false);
}

void ItemPurchaser::CreateMultidropArrows() {
    using enum MultidropArrow::Direction;
    arrows.clear();
    for (const auto direction : {NW, NE, SW, SE}) {
        arrows.push_back(std::make_unique<MultidropArrow>(direction, *this));
        // Without an item the arrows are created but not positioned.
        if (m_itemToPurchase) arrows.back()->ShowBeside(*m_itemToPurchase);
    }
}

// A tap on an arrow works like a tap on empty ground.
void ItemPurchaser::OnArrowClicked(const MultidropArrow&) {
    GameInputArbitrator::OnHomeTerrainTap();
}

void ItemPurchaser::SetMultidropPurchase(EntityController& purchase) {
    if (!m_lastPurchased || !m_lastPurchased->isobody || !purchase.isobody) return;
    if (auto* line = m_lastPurchased->Get<DraggablePurchaseHelper>()) line->RemovePurchaser();
    // The position of the new piece is taken as an offset: (2, 0) after a last piece at (10, 4)
    // becomes (12, 4). Call this once for each piece, since a second call would add the piece's
    // position to itself.
    purchase.isobody->position(purchase.isobody->position() + m_lastPurchased->isobody->position());
    m_lastPurchased = &purchase;
    if (purchase.display) purchase.display->SetAlphaMode(false);
}

}  // namespace game
