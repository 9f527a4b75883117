/*
 * Turns a confirmed placement into a purchase, either of a single entity or of a dragged line.
 * Both ways check the place first and let DraggablePurchaseHelper buy a line's pieces, then drop
 * the overlay and clear isPurchasingBuilding. A refusal returns before that, so the item and its
 * overlay remain and the player can move it and confirm again. m_lastPurchased is kept afterwards
 * as the starting point for the next piece.
 */
#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainHome.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "world/boosts/UtilBoosts.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPaths.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/grid/WorldGrid.h"
#include "world/market/DraggablePurchaseHelper.h"
#include "world/market/ItemPurchaser.h"
#include "world/market/windows/ConfirmationOverlay.h"

// The player has agreed to a place.
namespace game {

namespace {

std::string CantPlace() {
    return MiscMessageMgr::GetWithLoc("global_cant_place");
}

// Clears the ground under a town hall: rubble is removed, visitors' huts are moved aside.
void MakeRoomForTownHall(EntityController& townHall) {
    const auto debris = World::GetBuildsInEntityOfType(townHall, TagEnum::debris);
    // Runs over a copy, so that entries leaving the query's list during the loop can't upset it.
    for (const auto& piece : std::vector(debris->List)) {
        if (!piece) continue;
        Main::DeleteGameObject(*piece);
        Main::RemoveFromSimulation(piece.Get());
    }
    const auto huts = World::GetBuildsInEntityOfType(townHall, TagEnum::goody_hut);
    for (const auto& hut : std::vector(huts->List)) {
        if (!hut || !hut->isobody) continue;
        // The hut leaves the grid while it still has its old position and is added again at the
        // new one, so the grid frees the right cells and takes the right ones.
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
    Main::Entities city = Main::GetPersistentObjectsFromList(Main::GetObjectsInSimulation());
    for (const auto& road : TagQuery::All(TagEnum::road)) city.emplace_back(road);  // their keeper saves them
    for (const auto& entity : city) {
        if (!entity) continue;
        CopyLayoutToWorldWar(*entity);
        // Starts at 1, leaving out the 0 that CopyLayoutToWorldWar passes. With numWorldWarLayouts
        // at 3, layouts 1 and 2 are invalidated.
        for (int layout = 1; entity->IsValidMultiLayout() && layout < GlobalVars::numWorldWarLayouts; ++layout)
            entity->InvalidateLayout(layout, true);
        Main::UpdateEntity(*entity);
    }
    // The new post gets its copy separately, so this doesn't depend on its being in the
    // simulation's list already.
    CopyLayoutToWorldWar(commandPost);
}

}  // namespace

ItemPurchaser::Refusal ItemPurchaser::CompleteReplacement() {
    if (!IsPurchaseAllowed()) return CantPlace();  // the citizens stay where they are
    // Has to come before CompletePurchase, which clears m_itemToPurchase.
    if (m_oldItemBeingReplaced) m_oldItemBeingReplaced->TransferCitizens(*m_itemToPurchase);
    return CompletePurchase();
}

ItemPurchaser::Refusal ItemPurchaser::CompletePurchase(Places* previouslyPurchasedThisUpdate) {
    // Emptied first, so that after a refusal the caller doesn't read places from an earlier
    // purchase.
    if (previouslyPurchasedThisUpdate) previouslyPurchasedThisUpdate->clear();
    if (!IsPurchaseAllowed()) return CantPlace();
    m_lastPurchased = m_itemToPurchase;
    EntityController& target = *m_lastPurchased;
    if (target.HasTag(TagEnum::town_hall)) MakeRoomForTownHall(target);

    Places places;
    if (auto* line = target.Get<DraggablePurchaseHelper>()) {
        // This call buys the line as well as checking it, and for an entity that isn't a dragger
        // it returns at once. The places are read afterwards, when the line's bought pieces are
        // settled.
        if (m_confirmationOverlay)
            if (Refusal refusal = line->CanMakeDraggablePurchase(*m_confirmationOverlay)) return refusal;
        places = line->GetPreviouslyPurchasedThisUpdate();
    }
    // A dragger isn't bought itself: its pieces already were, through PurchaseBridges, and it
    // stays unbought to lay the next line. An entity placed singly is completed, saved and
    // inserted here.
    if (!target.IsDragging()) {
        target.isobody->MarkPositionSafeForPersistence();
        target.OnCompletePurchase({.numPreviousAdded = static_cast<int>(places.size())});
        if (target.HasTag(TagEnum::road)) DelayedShowRoadCircuit();
        Main::SavePlayerState();
        Main::InsertEntity(target, "purchased");
    }
    // Only a first purchase releases the selection. For later pieces it stays locked, and just the
    // view in front ends.
    if (m_firstPurchase)
        EndSelection(target);
    else
        EndShowInFront(target);
    if (target.HasTag(TagEnum::blessing)) Util::ShowOnPurchaseBuildingBuffEffect(target, target.entityId);
    if (target.HasTag(TagEnum::command_post)) StartWorldWarLayouts(target);
    m_itemToPurchase = nullptr;
    RemoveOverlay();
    GlobalVars::isPurchasingBuilding = false;
    if (previouslyPurchasedThisUpdate) *previouslyPurchasedThisUpdate = std::move(places);
    return std::nullopt;
}

void ItemPurchaser::EndSelection(const EntityController& target) const {
    const bool isHome = target.HasTag(TagEnum::citizen_home);
    // Uses m_lastPurchased, which CompletePurchase has already set to the same entity as target. A
    // citizen home passes null instead, so it isn't handed over as the new selection.
    GameInputArbitrator::ChangeSelection(isHome ? nullptr : m_lastPurchased.Get(), !isHome);
    GameInputArbitrator::UnlockSelection(false);
    GameInputArbitrator::DoUnselect(false);
    GameInputArbitrator::SetMoveHappened(false);
}

ItemPurchaser::Refusal ItemPurchaser::DraggablePurchaseComplete(Places* previouslyPurchasedThisUpdate) {
    if (previouslyPurchasedThisUpdate) previouslyPurchasedThisUpdate->clear();
    // With no dragged line there is nothing to do, and the result looks like success. A caller
    // that needs to know whether something was bought has to look at the places, which are empty
    // then.
    if (m_firstPurchase || !m_itemToPurchase || !m_itemToPurchase->IsDragging()) return std::nullopt;
    auto& line = *m_itemToPurchase->Get<DraggablePurchaseHelper>();
    if (!IsPurchaseAllowed()) return CantPlace();
    // Unlike CompletePurchase, this leaves m_itemToPurchase set. Both references name the dragger,
    // so a following StartPurchase with firstPurchase false goes on from the end of its line.
    m_lastPurchased = m_itemToPurchase;
    if (m_confirmationOverlay)
        if (Refusal refusal = line.CanMakeDraggablePurchase(*m_confirmationOverlay)) return refusal;
    // Must be read now, because the next SetDragger clears the pieces these places come from.
    if (previouslyPurchasedThisUpdate) *previouslyPurchasedThisUpdate = line.GetPreviouslyPurchasedThisUpdate();
    Main::SavePlayerState();
    RemoveOverlay();
    GlobalVars::isPurchasingBuilding = false;
    return std::nullopt;
}

}  // namespace game
