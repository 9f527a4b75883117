/*
 * Leads a building from the choice in the shop to its place on the map. StartPurchase or
 * StartReplace creates the entity, locks the selection to it and attaches a confirmation overlay;
 * from there CompletePurchase, DraggablePurchaseComplete or CancelPurchase takes over.
 * m_itemToPurchase is the piece still being placed, and m_lastPurchased is the one the next piece
 * continues from. An overlay sits on the entity's own object, so it has to go before that entity
 * does.
 */
#include "world/ItemPurchaser.h"

#include "app/Main.h"
#include "config/GlobalVars.h"
#include "config/Tag.h"
#include "content/MiscMessageMgr.h"
#include "core/UtilRandom.h"
#include "core/UtilWaits.h"
#include "engine/Pending.h"
#include "engine/SceneObject.h"
#include "player/PlayerModel.h"
#include "presentation/CameraHelper.h"
#include "presentation/Display.h"
#include "presentation/EntityFactory.h"
#include "presentation/GameInputArbitrator.h"
#include "presentation/IsoBody.h"
#include "ui/ActionWinController.h"
#include "ui/ConfirmationOverlay.h"
#include "ui/UtilCamera.h"
#include "world/DraggablePurchaseHelper.h"
#include "world/EntityController.h"
#include "world/RoadMgr.h"
#include "world/TownHallHelper.h"
#include "world/UtilGrid.h"
#include "world/UtilPlacement.h"
#include "world/UtilWorldQueries.h"
#include "world/WorldGrid.h"

namespace game {

namespace {

constexpr int SEARCH_RADIUS = 20;

// Gives null when there is no home player or the factory makes nothing, so callers have to check
// the result.
EntityController* MakeForHome(TagEnum kind) {
    PlayerModel* home = Main::pm();
    EntityController* entity = home ? EntityFactory::CreateEntityByConfig(kind, *home) : nullptr;
    if (entity) entity->Object().SetActive(true);
    return entity;
}

void MoveToFreeSpot(EntityController& entity) {
    // Searches around the camera first, so the piece appears where the player looks. If that fails
    // and squeezing is enabled, the base is squeezed and the search starts again from the origin.
    // Without any spot the piece lands on the origin, and IsPurchaseAllowed still decides whether
    // it can stay there.
    auto spot = Util::FindCanPlaceSpot(entity, Util::GetCameraIsoPosition(), SEARCH_RADIUS);
    if (!spot && ItemPurchaser::baseSqueezeEnabled) {
        Main::SqueezeBase();
        spot = Util::FindCanPlaceSpot(entity, {}, SEARCH_RADIUS);
    }
    entity.ForcePosition(spot.value_or(engine::Vector3{}));
}

// Roads light up with what they connect, once the simulation knows them.
void ShowRoadCircuitSoon() {
    Util::WaitForNextFrame([] {
        TownHallHelper::CheckCurrentTownHall(true);
        Util::ShowRoadCircuit();
    });
}
void HideRoadCircuitSoon() {
    Util::WaitForNextFrame(&Util::HideRoadCircuit);
}

std::string CantPlace() {
    return MiscMessageMgr::GetWithLoc("global_cant_place");
}

// What a town hall is put on: rubble goes, visitors' huts step aside.
void MakeRoomForTownHall(EntityController& townHall) {
    const auto debris = World::GetBuildsInEntityOfType(townHall, TagEnum::debris);
    // Walks over a copy, since deleting pieces could change the list during the loop.
    for (const auto& piece : std::vector(debris->List)) {
        if (!piece) continue;
        Main::DeleteGameObject(*piece);
        Main::RemoveFromSimulation(piece.Get());
    }
    const auto huts = World::GetBuildsInEntityOfType(townHall, TagEnum::goody_hut);
    for (const auto& hut : std::vector(huts->List)) {
        if (!hut || !hut->isobody) continue;
        // The hut leaves the grid before it moves and returns afterwards, so the grid does not
        // keep it registered at the old place.
        World::RemoveObjectBuilding(*hut);
        hut->ForcePosition(Util::SquareIntersect(hut->isobody->position(), townHall.GetAttackBounds(), 1, 30));
        hut->isobody->MarkPositionSafeForPersistence();
        World::AddObjectBuilding(*hut);
        Main::UpdateEntity(*hut);
    }
}

// The city for world war starts as the one that is shown.
void CopyLayoutToWorldWar(EntityController& entity) {
    entity.CopyLayout(Main::pm()->GetActiveBaseLayout(), 0, false, true);
}
void StartWorldWarLayouts(EntityController& commandPost) {
    for (const auto& entity : Main::GetSimEntitiesCopy()) {
        if (!entity) continue;
        CopyLayoutToWorldWar(*entity);
        // Layout 0 is left out: with numWorldWarLayouts at 3, layouts 1 and 2 are invalidated.
        for (int layout = 1; entity->IsValidMultiLayout() && layout < GlobalVars::numWorldWarLayouts; ++layout)
            entity->InvalidateLayout(layout, true);
        Main::UpdateEntity(*entity);
    }
    // Done separately, so the command post is covered even if it is not yet among the simulated
    // entities.
    CopyLayoutToWorldWar(commandPost);
}

void ShowInFront(EntityController& entity) {
    if (entity.display) entity.display->FullFrontal();
}
void EndShowInFront(EntityController& entity) {
    if (entity.display) entity.display->EndFullFrontal();
}

}  // namespace

bool ItemPurchaser::IsPurchaseAllowed() const {
    return m_itemToPurchase && Util::BuildingPlacementAllowed(*m_itemToPurchase);
}

// Needs an item to purchase; StartPurchase and StartReplace both check for one before they call
// this.
ConfirmationOverlay* ItemPurchaser::AttachOverlay() {
    auto* overlay = m_itemToPurchase->Object().AddComponent<SimpleConfirmationOverlay>();
    overlay->Init(nullptr, {});
    m_confirmationOverlay = overlay;
    ActionWinController::HideActionWin();
    return overlay;
}

void ItemPurchaser::RemoveOverlay() {
    // Makes a repeated call harmless, so each way out of a purchase can call this without asking
    // first.
    if (!m_confirmationOverlay) return;
    m_confirmationOverlay->Destroy();
    m_confirmationOverlay->Object().DestroyComponent(m_confirmationOverlay.Get());
    m_confirmationOverlay = nullptr;
}

void ItemPurchaser::PlaceFirst(TagEnum itemName) {
    m_itemToPurchase = MakeForHome(itemName);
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
    // An overlay left from the previous piece goes first, since AttachOverlay overwrites the
    // pointer to it.
    RemoveOverlay();
    m_firstPurchase = firstPurchase;
    GlobalVars::isPurchasingBuilding = true;
    if (firstPurchase)
        PlaceFirst(itemName);
    else
        ContinuePurchaseMode(itemName);
    // Either path can end without an entity. Cancelling then takes back the purchasing flag that
    // was set above and releases the selection.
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
    // Read before m_lastPurchased may be replaced below, since the new piece starts where the last
    // one lies.
    engine::Vector3 place = m_lastPurchased->isobody->position();
    // During a drag the same entity goes on as the next piece, from its next anchor. Otherwise a
    // new entity is made, and from here on both members point to it.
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
    if (auto* line = entity.Get<DraggablePurchaseHelper>()) line->SetDragger(place);
    GameInputArbitrator::LockSelection(entity);
    entity.OnMoving(place);
    // An entity without a display still counts as a successful continuation.
    if (!entity.display) return true;
    entity.display->Show();
    entity.display->SetMoveMode(true);
    entity.display->SetFootprintColor(Util::FootprintColor(false));
    return true;
}

ConfirmationOverlay* ItemPurchaser::StartReplace(TagEnum itemName, EntityController& oldItem) {
    m_oldItemBeingReplaced = &oldItem;
    m_firstPurchase = true;
    m_itemToPurchase = MakeForHome(itemName);
    if (!m_itemToPurchase || !m_itemToPurchase->isobody || !oldItem.isobody) return nullptr;
    // The old item leaves the grid so that it does not block the spot its replacement is meant to
    // take.
    World::RemoveObjectBuilding(oldItem);
    EntityController& entity = *m_itemToPurchase;
    if (entity.display) entity.display->SetMoveMode(true);
    entity.UpdateDisplay(false);
    // Shifts the new piece by up to 1 along each axis from the old one: from x = 10 it starts
    // between 9 and 11, before EntityClamp is applied.
    const float x = Util::RandomFloatBetween(-1, 1);
    const float y = Util::RandomFloatBetween(-1, 1);
    entity.isobody->position(Util::EntityClamp(entity, oldItem.isobody->position() + engine::Vector3(x, y)));
    ShowInFront(entity);
    GameInputArbitrator::LockSelection(entity);
    ConfirmationOverlay* overlay = AttachOverlay();
    Util::CenterCameraOnIsoPosition(entity.isobody->position());
    return overlay;
}

ItemPurchaser::Refusal ItemPurchaser::CompleteReplacement() {
    if (m_oldItemBeingReplaced && m_itemToPurchase) m_oldItemBeingReplaced->TransferCitizens(*m_itemToPurchase);
    return CompletePurchase();
}

// An empty result means success, otherwise it holds the text of the refusal. A refusal returns
// while the item, its overlay and the purchasing flag are still in place, so the player can move
// the piece and try again. The caller's list is cleared first and filled at the end, so it is
// empty after a refusal.
ItemPurchaser::Refusal ItemPurchaser::CompletePurchase(Places* previouslyPurchasedThisUpdate) {
    if (previouslyPurchasedThisUpdate) previouslyPurchasedThisUpdate->clear();
    if (!IsPurchaseAllowed()) return CantPlace();
    m_lastPurchased = m_itemToPurchase;
    EntityController& target = *m_lastPurchased;
    if (target.HasTag(TagEnum::town_hall)) MakeRoomForTownHall(target);

    Places places;
    if (auto* line = target.Get<DraggablePurchaseHelper>()) {
        if (m_confirmationOverlay)
            if (Refusal refusal = line->CanMakeDraggablePurchase(*m_confirmationOverlay)) return refusal;
        places = line->GetPreviouslyPurchasedThisUpdate();
    }
    // The steps for a single piece. The position is marked for persistence before the entity is
    // inserted; a piece that is part of a drag skips this block.
    if (!target.IsDragging()) {
        target.isobody->MarkPositionSafeForPersistence();
        target.OnCompletePurchase(false, static_cast<int>(places.size()), false, 0, false, true);
        if (target.HasTag(TagEnum::road)) ShowRoadCircuitSoon();
        Main::SavePlayerState();
        Main::InsertEntity(target, "purchased");
    }
    // After a first purchase the selection is released. Later pieces just lose their place in
    // front, and the selection stays as it is.
    if (m_firstPurchase)
        EndSelection(target);
    else
        EndShowInFront(target);
    PENDING("blessings: the effect on a building that was bought");
    if (target.HasTag(TagEnum::command_post)) StartWorldWarLayouts(target);
    // m_lastPurchased still points to the piece, which is what lets ContinuePurchaseMode start the
    // next one from it.
    m_itemToPurchase = nullptr;
    RemoveOverlay();
    GlobalVars::isPurchasingBuilding = false;
    if (previouslyPurchasedThisUpdate) *previouslyPurchasedThisUpdate = std::move(places);
    return std::nullopt;
}

void ItemPurchaser::EndSelection(const EntityController& target) const {
    const bool isHome = target.HasTag(TagEnum::citizen_home);
    // A citizen home ends with nothing selected; other buildings are handed over as the new
    // selection before the lock is released.
    GameInputArbitrator::ChangeSelection(isHome ? nullptr : m_lastPurchased.Get(), !isHome);
    GameInputArbitrator::UnlockSelection(false);
    GameInputArbitrator::DoUnselect(false);
    GameInputArbitrator::SetMoveHappened(false);
}

ItemPurchaser::Refusal ItemPurchaser::DraggablePurchaseComplete(Places* previouslyPurchasedThisUpdate) {
    if (previouslyPurchasedThisUpdate) previouslyPurchasedThisUpdate->clear();
    // Also answers with an empty result when there is no drag to complete, so that result alone
    // does not prove a purchase.
    if (m_firstPurchase || !m_itemToPurchase || !m_itemToPurchase->IsDragging()) return std::nullopt;
    auto& line = *m_itemToPurchase->Get<DraggablePurchaseHelper>();
    if (!IsPurchaseAllowed()) return CantPlace();
    // Unlike in CompletePurchase, m_itemToPurchase stays set, because the dragged entity itself
    // carries on as the next piece.
    m_lastPurchased = m_itemToPurchase;
    if (m_confirmationOverlay)
        if (Refusal refusal = line.CanMakeDraggablePurchase(*m_confirmationOverlay)) return refusal;
    if (previouslyPurchasedThisUpdate) *previouslyPurchasedThisUpdate = line.GetPreviouslyPurchasedThisUpdate();
    Main::SavePlayerState();
    RemoveOverlay();
    GlobalVars::isPurchasingBuilding = false;
    return std::nullopt;
}

void ItemPurchaser::CancelItem() {
    if (!m_itemToPurchase) return;
    EntityController& entity = *m_itemToPurchase;
    entity.CancelPurchase();
    // With an earlier piece around, hiding the road circuit is left to ForgetLastPurchased.
    if (!m_lastPurchased && entity.HasTag(TagEnum::road)) HideRoadCircuitSoon();
    EndShowInFront(entity);
    EntityFactory::DismissObject(entity);
    m_itemToPurchase = nullptr;
}

void ItemPurchaser::ForgetLastPurchased() {
    if (!m_lastPurchased) return;
    if (m_lastPurchased->HasTag(TagEnum::road)) HideRoadCircuitSoon();
    EndShowInFront(*m_lastPurchased);
    if (auto* line = m_lastPurchased->Get<DraggablePurchaseHelper>()) {
        line->RemovePurchaser();
        line->EndPurchaseMode();
    }
    m_lastPurchased = nullptr;
}

void ItemPurchaser::CancelPurchase(bool unselect) {
    RemoveOverlay();  // before its entity goes back to the pool
    CancelItem();
    ForgetLastPurchased();
    // Without unselect the selection stays locked, and the caller has to release it.
    if (unselect) {
        GameInputArbitrator::UnlockSelection(false);
        GameInputArbitrator::DoUnselect(false);
    }
    // Back to the starting state, so the next purchase does not count as a continuation.
    m_firstPurchase = true;
    GlobalVars::isPurchasingBuilding = false;
    ActionWinController::SetOnMove(false);
}

void ItemPurchaser::SetMultidropPurchase(EntityController& purchase) {
    PENDING("battle screens: the arrows that drop the next piece beside the last one");
    if (!m_lastPurchased || !m_lastPurchased->isobody || !purchase.isobody) return;
    if (auto* line = m_lastPurchased->Get<DraggablePurchaseHelper>()) line->RemovePurchaser();
    // The position of the new piece is taken as an offset from the last one: (1, 0) beside a piece
    // at (10, 4) becomes (11, 4). It then becomes the last piece itself, so offsets add up along a
    // row.
    purchase.isobody->position(purchase.isobody->position() + m_lastPurchased->isobody->position());
    m_lastPurchased = &purchase;
    if (purchase.display) purchase.display->SetAlphaMode(false);
}

}  // namespace game
