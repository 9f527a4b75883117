/*
 * Grows a selection from one piece to its neighbours and treats the result as one unit for
 * upgrades. The first expansion fixes the directions, and later ones extend the run along them.
 * Upgrade queries look at the lowest-level pieces and mostly fall back to the first piece when
 * there is no run. Clearing undoes the marks on the pieces and forgets the directions.
 */
#include "world/upgrades/ExpandSelectionHelper.h"

#include <algorithm>

#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "ui/overlays/MovableArrows.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/UtilGrid.h"
#include "world/upgrades/UpgradeHelper.h"

// The pieces of a selected run, and the cost of upgrading them.
namespace game {

namespace {

// Diagonals are left out, so a run joins pieces only along the two ground axes.
constexpr engine::Vector3 EXPAND_DIRECTIONS[] = {{-1, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, -1, 0}};

bool HasSecondPrice(const EntityController& piece) {
    const auto* upgrade = piece.Get<UpgradeHelper>();
    return upgrade && upgrade->GetAlternateUpgradeType() != TagEnum::NULL_TAG;
}

bool IsManualInFlight(const EntityController& piece) {
    const auto* upgrade = piece.Get<UpgradeHelper>();
    return upgrade && upgrade->IsUpgradeManualInFlight();
}

// A piece without an UpgradeHelper adds nothing to a sum.
int UpgradePriceOf(const EntityController& piece, bool useAlternateResource) {
    const auto* upgrade = piece.Get<UpgradeHelper>();
    return upgrade ? upgrade->AmountOf(useAlternateResource) : 0;
}

// The blinking of a selection alone hardly shows on thin walls.
void MarkGroupPiece(EntityController& piece, bool isMarked) {
    if (!piece.display) return;
    piece.display->SetSelectMode(isMarked);
    if (isMarked)
        piece.display->ShowSelectionCircle();
    else
        piece.display->HideSelectionCircle();
}

}  // namespace

ExpandSelectionHelper* ExpandSelectionHelper::OfRun(const EntityController& entity) {
    auto* selection = entity.Get<ExpandSelectionHelper>();
    return selection && selection->m_selectionExpanded ? selection : nullptr;
}

void ExpandSelectionHelper::Reset() {
    ClearSelection();
    m_previousPositions.clear();
    IsChild = false;
}

// Starts from this piece and lets any member without a second price turn the option off; Add keeps
// the same rule as the run grows.
void ExpandSelectionHelper::Select() {
    m_canUseAlternateUpgradeType = HasSecondPrice(ec);
    for (const auto& piece : m_selected)
        if (piece && !HasSecondPrice(*piece)) m_canUseAlternateUpgradeType = false;
}

void ExpandSelectionHelper::ClearSelection() {
    m_selectionExpanded = false;
    m_directions.clear();
    // The exchange empties the member list before the loop, so IsInExpandedSelection already
    // answers false while the marks are being removed.
    for (const auto& piece : std::exchange(m_selected, {})) {
        if (!piece) continue;
        if (auto* selection = piece->Get<ExpandSelectionHelper>()) selection->IsChild = false;
        MarkGroupPiece(*piece, false);
    }
}

bool ExpandSelectionHelper::IsInExpandedSelection(const EntityController& entity) const {
    // Without a run the list is empty, so even the helper's own entity is reported as outside.
    return std::ranges::any_of(m_selected, [&](const auto& piece) { return piece == &entity; });
}

// Looks one step from the given piece for a building with the tag, and accepts it only if it is
// tagged as expandable.
EntityController* ExpandSelectionHelper::FindPiece(const EntityController& from, engine::Vector3 direction,
                                                   TagEnum tag) const {
    if (!from.isobody) return nullptr;
    EntityController* piece = Util::GetFirstBuildingByTagByLocation(tag, from.isobody->position() + direction);
    return piece && piece->HasTag(TagEnum::can_be_expanded) ? piece : nullptr;
}

// Only marks the piece and updates the second-price option; the caller must put it in the list
// itself.
void ExpandSelectionHelper::Add(EntityController& piece) {
    if (auto* selection = piece.Get<ExpandSelectionHelper>()) selection->IsChild = true;
    MarkGroupPiece(piece, true);
    if (!HasSecondPrice(piece)) m_canUseAlternateUpgradeType = false;
}

void ExpandSelectionHelper::ExpandSelection() {
    m_selectionExpanded ? AddNextRing() : AddFirstRing();
}

void ExpandSelectionHelper::AddFirstRing() {
    for (engine::Vector3 direction : EXPAND_DIRECTIONS) {
        EntityController* piece = FindPiece(ec, direction, ec.entityId);
        if (!piece || IsInExpandedSelection(*piece)) continue;
        // Only directions with a neighbour are kept: a wall with pieces at x - 1 and x + 1 will
        // later grow along x and not along y.
        m_directions.push_back(direction);
        Add(*piece);
        m_selected.emplace_back(piece);
    }
    // With no neighbour the run stays unexpanded, so the next call searches all four directions
    // again. This test works because the first piece is added only afterwards.
    if (m_selected.empty()) return;
    m_selected.emplace_back(&ec);
    MarkGroupPiece(ec, true);
    MovableArrows::HideArrows(ec);
    m_selectionExpanded = true;
}

void ExpandSelectionHelper::AddNextRing() {
    // New pieces are gathered apart, since adding to m_selected during the loop would invalidate
    // its iterators and let one call run on past a single step.
    Entities ring;
    for (const auto& member : m_selected) {
        if (!member) continue;
        // A gate searches for walls, so the run continues into the wall beyond it.
        const TagEnum tag = member->entityId == TagEnum::gate_base ? TagEnum::wall : member->entityId;
        for (engine::Vector3 direction : m_directions) {
            EntityController* piece = FindPiece(*member, direction, tag);
            // Inner pieces find neighbours that are already members, so only the ends add any: a
            // straight run of 3 becomes 5. The check against the ring stops two members from
            // adding the same piece.
            const bool isNew = piece && !IsInExpandedSelection(*piece) &&
                               std::ranges::none_of(ring, [&](const auto& other) { return other == piece; });
            if (!isNew) continue;
            Add(*piece);
            ring.emplace_back(piece);
        }
    }
    m_selected.insert(m_selected.end(), ring.begin(), ring.end());
}

int ExpandSelectionHelper::GetLowestLevelInSelection() const {
    // The start value also caps the result, so the lowest pieces are matched correctly only while
    // levels do not exceed NO_LEVEL.
    int lowest = NO_LEVEL;
    for (const auto& piece : m_selected)
        if (piece) lowest = std::min(lowest, piece->GetLevel());
    return lowest;
}

// With levels 3, 4 and 3 this returns the two pieces at level 3. Null references are dropped, so
// callers may dereference each entry.
ExpandSelectionHelper::Entities ExpandSelectionHelper::GetLowestEntitiesInSelection() const {
    const int lowest = GetLowestLevelInSelection();
    Entities entities;
    for (const auto& piece : m_selected)
        if (piece && piece->GetLevel() == lowest) entities.push_back(piece);
    return entities;
}

int ExpandSelectionHelper::GetUpgradeSelectionAmount(bool useAlternateResource) const {
    if (m_selected.empty()) return UpgradePriceOf(ec, useAlternateResource);
    // Summed in 64 bits and then clamped, so a long, expensive run yields the largest int rather
    // than wrapping around. Two lowest pieces at 200 each give 400.
    int64_t sum = 0;
    for (const auto& piece : GetLowestEntitiesInSelection()) sum += UpgradePriceOf(*piece, useAlternateResource);
    return engine::SaturatingCast<int>(static_cast<double>(sum));
}

// The citizens of one piece build all of them.
EntityController& ExpandSelectionHelper::PieceForCitizens() const {
    // Pieces that can't be upgraded further are passed over; if none is left, or there is no run,
    // the first piece answers.
    for (const auto& piece : GetLowestEntitiesInSelection()) {
        const auto* upgrade = piece->Get<UpgradeHelper>();
        if (upgrade && !upgrade->AtMaxUpgrades()) return *piece;
    }
    return ec;
}

int ExpandSelectionHelper::GetSelectionNumCitizensConsumed() const {
    return PieceForCitizens().NumCitizensConsumed();
}

int ExpandSelectionHelper::GetSelectionOriginalUpgradeCitizenCost() const {
    return PieceForCitizens().GetOriginalNumCitizens();
}

bool ExpandSelectionHelper::CanUpgradeSelection(bool useAlternateResource) const {
    const auto* upgrade = ec.Get<UpgradeHelper>();
    if (!upgrade || !ec.pm || CitizenManager::GetNumCitizensAvailable() < GetSelectionNumCitizensConsumed())
        return false;
    // The resource is chosen by the first piece's helper, while the amount covers the lowest
    // pieces of the run. A balance equal to the price is enough.
    return ec.pm->GetTotalStat(upgrade->TypeOf(useAlternateResource)) >=
           GetUpgradeSelectionAmount(useAlternateResource);
}

bool ExpandSelectionHelper::IsUpgradeManualInFlightForSelection() const {
    if (m_selected.empty()) return IsManualInFlight(ec);
    // One lowest piece in flight is enough to make the whole selection count as in flight.
    return std::ranges::any_of(GetLowestEntitiesInSelection(),
                               [](const auto& piece) { return IsManualInFlight(*piece); });
}

Util::ManualCost ExpandSelectionHelper::GetUpgradeSelectionManualCost() const {
    // Passes on only the lowest-level pieces, which is an empty list without a run.
    return Util::GetManualUpgradeCost(GetLowestEntitiesInSelection());
}

REGISTER_HELPER(ExpandSelectionHelper, ExpandSelectionHelperConfig);

}  // namespace game
