#pragma once

#include <vector>

#include "engine/Math.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"
#include "world/upgrades/UtilUpgradeCosts.h"

namespace game {

class UpgradeHelper;
class ExpandSelectionHelperConfig {};  // a marker

// Walls and roads that are selected as a run, to be moved, turned or upgraded together. The run belongs to the piece
// that was selected first; the others only know that they are part of one. It grows by a piece at each end, and only in
// the directions in which it began.
class ExpandSelectionHelper final : public EntityHelper {
  public:
    using Entities = std::vector<engine::Ref<EntityController>>;
    using Icons = std::vector<ActionIconData>;
    static constexpr int NO_LEVEL = 100;

    using EntityHelper::EntityHelper;

    // Returns the entity's helper if a run is selected through it, else null.
    static ExpandSelectionHelper* OfRun(const EntityController& entity);

    void ExpandSelection();
    void ClearSelection();
    void Select() override;
    void Unselect() override { ClearSelection(); }
    void DoDoubleTapAction() override { ExpandSelection(); }
    void Reset() override;

    bool IsSelectionExpanded() const { return m_selectionExpanded; }
    bool IsInExpandedSelection(const EntityController& entity) const;
    const Entities& GetAllSelected() const { return m_selected; }  // itself included; empty without a run
    int GetLowestLevelInSelection() const;                         // NO_LEVEL without a run
    Entities GetLowestEntitiesInSelection() const;

    // --- their upgrade: those of the lowest level together
    int GetUpgradeSelectionAmount(bool useAlternateResource) const;
    int GetSelectionNumCitizensConsumed() const;
    int GetSelectionOriginalUpgradeCitizenCost() const;
    bool CanUpgradeSelection(bool useAlternateResource) const;
    bool IsUpgradeManualInFlightForSelection() const;
    Util::ManualCost GetUpgradeSelectionManualCost() const;  // one kind of manual that works for all pieces

    // --- their move
    void OnMoveStart(bool showRoadCircuit) override;
    void OnMoving(engine::Vector3 endPosition) override;
    void OnMoveComplete(const MoveEnd& end) override;
    void MoveSelection(engine::Vector3 from, engine::Vector3 to);
    void MoveSelectionBack();
    bool CanPlaceSelection() const;  // and colours the footprints
    void UpdateSelectedWorldLocations(engine::Vector3 size);
    void RotateSelection();

    void FillActionIconDataList(Icons& list) override;
    void FillSecondaryActionIconDataList(Icons& list);

    bool IsChild = false;  // of another piece's run

  private:
    void Add(EntityController& piece);
    void AddFirstRing();
    void AddNextRing();
    EntityController* FindPiece(const EntityController& from, engine::Vector3 direction, TagEnum tag) const;
    EntityController& PieceForCitizens() const;
    ActionIconData MakeUpgradeIcon(bool alternate) const;

    struct Place {
        engine::Ref<EntityController> entity;
        engine::Vector3 position;
    };
    bool m_selectionExpanded = false;
    bool m_canUseAlternateUpgradeType = false;  // all of them have a second price
    Entities m_selected;
    std::vector<Place> m_previousPositions;  // when the drag began
    std::vector<engine::Vector3> m_directions;
};

}  // namespace game
