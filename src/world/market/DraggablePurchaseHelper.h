#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/Math.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

class ConfirmationOverlay;
class SelectedInfoWinController;
class DraggablePurchaseHelperConfig {};  // a marker

// Buys a straight line of objects of one kind, such as roads or walls. The dragger is an unbought entity of the kind;
// dragging it away from its anchor lays the pieces, which are bought together.
class DraggablePurchaseHelper : public EntityHelper {
  public:
    using Entities = std::vector<engine::Ref<EntityController>>;
    using EntityHelper::EntityHelper;

    void Reset() override;
    void SetDragger(engine::Vector3 anchor);
    bool IsDragging() const { return m_dragger; }
    engine::Vector3 GetNextAnchorPosition() const { return m_nextAnchor; }  // where the next line begins
    void OnMoveStart(bool showRoadCircuit) override;
    void OnMoving(engine::Vector3 endPosition) override;

    // Buys the line. Returns nothing if it was bought or is empty, an empty text if a popup already offers what is
    // missing, or else the reason for the player.
    std::optional<std::string> CanMakeDraggablePurchase(ConfirmationOverlay& overlay);
    std::vector<engine::Vector3> GetPreviouslyPurchasedThisUpdate() const;  // the places of the line

    void StartPurchaseMode() override { SetPurchaseMode(true); }
    void EndPurchaseMode() { SetPurchaseMode(false); }
    bool IsPurchaseMode() const { return m_purchaseMode; }  // not placed for good
    void CancelPurchase() override;
    void RemovePurchaser();
    void SetSelectedInfoWin(SelectedInfoWinController& window);  // it shows what the line costs
    void OnCompletePurchase(bool) { EndPurchaseMode(); }

    // While it comes from the player's inventory, nothing is paid.
    void StartInventoryClaim() { m_fromInventory = true; }
    void FinishInventoryClaim() { m_fromInventory = false; }
    bool IsFromInventory() const { return m_fromInventory; }

  private:
    void SetPurchaseMode(bool onOff);
    void ProcessPath(const std::vector<engine::Vector3>& points);
    EntityController* TakePiece(size_t number);
    void HideBridges(size_t first);
    void DismissBridges(size_t first);
    int CountOnMap() const;
    std::pair<TagEnum, int> GetLineCost(int onMap) const;
    void PurchaseBridges();
    void ShowCost() const;

    bool m_purchaseMode = false, m_fromInventory = false, m_dragger = false, m_placeable = false;
    engine::Vector3 m_anchor, m_nextAnchor, m_lastPosition;
    int m_bridgeIndex = 0;
    engine::Ref<SelectedInfoWinController> m_infoWin;
    Entities m_bridges;  // the first m_bridgeIndex form the line; the others wait
};

}  // namespace game
