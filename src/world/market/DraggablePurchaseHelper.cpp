/*
 * Lays a row of preview pieces between an anchor and the dragged position, then checks and buys
 * them together. SetDragger fixes the anchor and each OnMoving rebuilds the row through
 * ProcessPath, which reuses pieces from m_bridges and counts those in the line with m_bridgeIndex.
 * CanMakeDraggablePurchase reads that count and m_placeable, so it judges the line as the last
 * move left it. After a purchase m_bridges holds the bought pieces until the next SetDragger, and
 * their places must be read before then.
 */
#include "world/market/DraggablePurchaseHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/flow/UtilWaits.h"
#include "engine/SceneObject.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/overlays/SelectedInfoWinController.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/buildings/Age.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilPlacement.h"
#include "world/market/DragLine.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/windows/ConfirmationOverlay.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/roads/RoadMgr.h"
#include "world/rules/UtilUnlocks.h"

namespace game {

namespace {

// Whether the line skips a cell because of what stands there.
bool IsPassedOver(TagEnum kind, const Util::PlacementAnswer& answer) {
    // Asked only about cells where placement is refused. A road skips existing roads and plain
    // walls, but a wall cell with a gate isn't skipped and so blocks the line; a wall skips roads,
    // walls and gates alike. Other kinds skip nothing.
    if (kind == TagEnum::road) return answer.roadHere || (answer.wallHere && !answer.gateHere);
    return kind == TagEnum::wall && (answer.roadHere || answer.wallHere || answer.gateHere);
}

// Needed for reused pieces as well as new ones, because HideBridges has hidden them and ended
// their move mode.
void ShowPiece(EntityController& piece) {
    if (!piece.display) return;
    piece.display->SetMoveMode(true);
    piece.display->Show();
}

// Undoes the preview look both for pieces that stay on the map and for those about to be
// dismissed, so that neither carries it on.
void LeavePreview(EntityController& piece) {
    if (!piece.display) return;
    piece.display->EndFullFrontal();
    piece.display->SetMoveMode(false);
    piece.display->Show();
}

}  // namespace

void DraggablePurchaseHelper::Reset() {
    // The list of pieces is merely dropped here; dismissing unbought ones is the work of
    // CancelPurchase and PurchaseBridges.
    m_purchaseMode = m_fromInventory = m_dragger = m_placeable = false;
    m_bridgeIndex = 0;
    m_bridges.clear();
    m_infoWin = nullptr;
}

void DraggablePurchaseHelper::SetPurchaseMode(bool onOff) {
    m_purchaseMode = onOff;
    if (m_infoWin && ec.IsSelected()) m_infoWin->SetLevelLabel(ec);  // otherwise the panel already shows another entity
}

void DraggablePurchaseHelper::SetDragger(engine::Vector3 anchor) {
    m_anchor = anchor;
    m_dragger = true;
    // After a purchase the list holds bought pieces, so dropping the references leaves them
    // standing on the map and keeps the next line from touching them.
    m_bridges.clear();
    m_bridgeIndex = 0;
}

void DraggablePurchaseHelper::OnMoveStart(bool) {
    if (m_dragger && ec.isobody) m_lastPosition = ec.isobody->position();
}

void DraggablePurchaseHelper::SetSelectedInfoWin(SelectedInfoWinController& window) {
    m_infoWin = &window;
    ShowCost();
}

// Runs a step later, when the new pieces have joined the simulation and are counted.
void DraggablePurchaseHelper::ShowCost() const {
    Util::WaitForNextFrame([entity = engine::Ref(&ec)] {
        const auto* line = entity ? entity->Get<DraggablePurchaseHelper>() : nullptr;
        // The entity may have gone or left purchase mode since the call, so both are tested again.
        // A dragger shows the price of its line, which may be of 0 pieces; an entity placed singly
        // counts as 1.
        if (line && line->m_infoWin && line->m_purchaseMode)
            line->m_infoWin->SetCostLabel(line->ec, line->m_dragger ? line->m_bridgeIndex : 1, 0);
    });
}

void DraggablePurchaseHelper::OnMoving(engine::Vector3 endPosition) {
    if (!m_dragger) return;
    m_lastPosition = endPosition;
    // Back on the anchor the line is empty. Its pieces are hidden rather than dismissed, so
    // dragging out again can reuse them.
    if (endPosition == m_anchor) {
        m_bridgeIndex = 0;
        ShowCost();
        return HideBridges(0);
    }
    ProcessPath(DragLine::Make(m_anchor, endPosition).points);
}

void DraggablePurchaseHelper::ProcessPath(const std::vector<engine::Vector3>& points) {
    m_bridgeIndex = 0;
    m_placeable = true;
    for (engine::Vector3 point : points) {
        // Set for skipped cells too, so the next line begins at the end of the path even if
        // nothing was laid there.
        m_nextAnchor = point;
        EntityController* piece = TakePiece(static_cast<size_t>(m_bridgeIndex));
        if (!piece) return;
        ShowPiece(*piece);
        // The path supplies x and y, while z comes from the dragged position. The piece has to be
        // moved before the check below, which judges it where it stands.
        piece->UpdatePositionAndWorldGrid({point.x, point.y, m_lastPosition.z});
        const Util::PlacementAnswer answer = Util::CheckBuildingPlacement(*piece);
        // The count doesn't rise for a skipped cell, so the same piece moves on to the next point.
        // With five points and a road on the third, piece 2 goes to the third and then the fourth,
        // piece 3 to the fifth, and the line has 4 pieces. If the last cell is skipped,
        // HideBridges hides the piece left there.
        if (!answer.isAllowed && IsPassedOver(ec.entityId, answer)) continue;
        if (piece->display) piece->display->SetFootprintColor(Util::FootprintColor(answer.isAllowed));
        // One blocked piece makes the whole line unplaceable; the footprint colours show which.
        m_placeable = m_placeable && answer.isAllowed;
        ++m_bridgeIndex;
    }
    HideBridges(static_cast<size_t>(m_bridgeIndex));
    ShowCost();
}

EntityController* DraggablePurchaseHelper::TakePiece(size_t number) {
    // A piece in the simulation has been bought, and reusing it would move a built object, so its
    // slot gets a new one.
    if (number < m_bridges.size() && m_bridges[number] && !m_bridges[number]->InSimulation)
        return m_bridges[number].Get();
    EntityController* piece = EntityFactory::CreateEntityByConfig(ec.entityId, *Main::pm());
    if (!piece) return nullptr;
    piece->Object().SetActive(true);
    piece->StartPurchaseMode();
    RoadMgr::TakeNetworkLevel(*piece);
    if (piece->display) piece->display->FullFrontal();
    piece->UpdateDisplay(false);
    if (number >= m_bridges.size()) m_bridges.resize(number + 1);
    m_bridges[number] = piece;
    return piece;
}

void DraggablePurchaseHelper::HideBridges(size_t first) {
    for (size_t i = first; i < m_bridges.size(); ++i) {
        if (!m_bridges[i] || !m_bridges[i]->display) continue;
        m_bridges[i]->display->SetMoveMode(false);
        m_bridges[i]->display->Hide();
    }
}

int DraggablePurchaseHelper::CountOnMap() const {
    const int count = TagQuery::All(ec.entityId).Count();
    if (ec.entityId != TagEnum::wall) return count;
    // Gate bases and bastions are taken off the walls: a count of 50 with 2 gate bases and 3
    // bastions gives 45. Both the limit and the ramping cost work with this number.
    return count - TagQuery::All(TagEnum::gate_base).Count() - TagQuery::All(TagEnum::bastion).Count();
}

std::pair<TagEnum, int> DraggablePurchaseHelper::GetLineCost(int onMap) const {
    if (!MarketItemConfig::HasRampingCosts(ec.entityId))
        return {ec.GetCostType(), std::max(0, m_bridgeIndex * ec.GetCostAmount())};
    int total = 0;
    // Each piece has its own price. With 4 on the map and 3 in the line, the prices of numbers 5,
    // 6 and 7 are added up.
    for (int i = 1; i <= m_bridgeIndex; ++i) total += MarketItemConfig::GetRampingCost(ec.entityId, onMap + i).amount;
    return {MarketItemConfig::GetRampingCost(ec.entityId, onMap).tag, total};
}

std::optional<std::string> DraggablePurchaseHelper::CanMakeDraggablePurchase(ConfirmationOverlay& overlay) {
    if (!m_dragger) return std::nullopt;
    // An empty line passes, whatever m_placeable still says from an earlier path.
    if (!m_placeable && m_bridgeIndex != 0) return MiscMessageMgr::GetWithLoc("global_cant_place");
    const int onMap = CountOnMap();
    // The line is bought whole or not at all: with 48 on the map, a limit of 50 and 3 pieces, it
    // is refused rather than cut to 2. The text names the age that is needed, or the plain limit
    // if the age comes back negative.
    if (onMap + m_bridgeIndex > Main::pm()->GetTotalMaxStat(ec.entityId)) {
        const int age = Util::GetAgeRequirement(ec.entityId, m_bridgeIndex, false);
        return std::string(UIMarkup::errorColor) +
               (age < 0 ? MiscMessageMgr::GetWithLoc("global_object_limit")
                        : MiscMessageMgr::GetWithLoc("global_requires_age", Age::GetAgeName(age)));
    }
    const auto [resource, total] = GetLineCost(onMap);
    const int held = Main::pm()->GetTotalStat(resource);
    if (held >= total) {
        PurchaseBridges();
        return std::nullopt;
    }
    WinMgr::ShowResourceBuyPopup(total - held, resource, overlay.GetConfirmationAction(),
                                 {.objectName = ec.Name(), .objectLevel = 1});
    // The optional holds a value here, so the callers take it as a refusal and keep the placement
    // open.
    return std::string();
}

void DraggablePurchaseHelper::PurchaseBridges() {
    const auto count = std::min(static_cast<size_t>(m_bridgeIndex), m_bridges.size());
    const Entities bought(m_bridges.begin(), m_bridges.begin() + static_cast<ptrdiff_t>(count));
    for (size_t i = 0; i < count; ++i) {
        LeavePreview(*bought[i]);
        // In a line of 3 the pieces are told 0, 1 and 2 as numPreviousAdded, and 3 as
        // numCoalesced.
        bought[i]->OnCompletePurchase({.numPreviousAdded = static_cast<int>(i), .numCoalesced = m_bridgeIndex});
    }
    if (!bought.empty()) Main::InsertEntitiesOfPlayer(bought);
    // Spare pieces from longer drags go, while the bought ones and m_bridgeIndex stay for
    // GetPreviouslyPurchasedThisUpdate.
    DismissBridges(count);
}

std::vector<engine::Vector3> DraggablePurchaseHelper::GetPreviouslyPurchasedThisUpdate() const {
    std::vector<engine::Vector3> places;
    for (size_t i = 0; m_dragger && i < static_cast<size_t>(m_bridgeIndex) && i < m_bridges.size(); ++i)
        if (m_bridges[i] && m_bridges[i]->isobody) places.push_back(m_bridges[i]->isobody->position());
    return places;
}

// Removes the pieces from `first` on. Those before it have been bought.
void DraggablePurchaseHelper::DismissBridges(size_t first) {
    for (size_t i = first; i < m_bridges.size(); ++i) {
        if (!m_bridges[i]) continue;
        LeavePreview(*m_bridges[i]);
        EntityFactory::DismissObject(*m_bridges[i]);
    }
    m_bridges.resize(std::min(first, m_bridges.size()));
}

void DraggablePurchaseHelper::CancelPurchase() {
    if (m_dragger) {
        // Bought pieces must leave the list first, or DismissBridges would take built objects off
        // the map.
        std::erase_if(m_bridges, [](const auto& piece) { return !piece || piece->InSimulation; });
        DismissBridges(0);
        m_bridgeIndex = 0;
        m_placeable = m_dragger = false;
    }
    GameInputArbitrator::SetMoveHappened(false);
    EndPurchaseMode();
}

void DraggablePurchaseHelper::RemovePurchaser() {
    if (ec.display) ec.display->SetAlphaMode(false);
}

REGISTER_HELPER(DraggablePurchaseHelper, DraggablePurchaseHelperConfig);

}  // namespace game
