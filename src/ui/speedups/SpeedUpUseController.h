#pragma once

#include <cstdint>
#include <vector>

#include "ui/manager/WindowController.h"
#include "ui/speedups/JobIcon.h"
#include "ui/speedups/SpeedUpUseSlotController.h"
#include "ui/speedups/SpeedableTarget.h"

namespace game {

// Shortens one timed job with items, a video or the alliance's help, or finishes it for crowns. The items that the
// player picks stay in the inventory until they are applied.
class SpeedUpUseController : public WindowController {
  public:
    using Action = SpeedableTarget::Action;
    using Text = engine::Bound<engine::Label>;

    engine::Bound<JobIcon> icon{this, "jobIcon"};
    Text descriptionLabel{this, "descriptionLabel"}, timeLabel{this, "timeLabel"}, noSlotsLabel{this, "noSlotsLabel"};
    engine::Bound<engine::ProgressBar> spentBar{this, "spentBar"}, addedBar{this, "addedBar"};
    engine::Bound<engine::Button> finishButton{this, "finishButton"}, speedUpButton{this, "speedUpButton"};
    Text finishLabel{this, "finishLabel"}, speedUpLabel{this, "speedUpLabel"};
    engine::Bound<engine::ScrollView> scrollView{this, "scrollView"};
    engine::Bound<engine::SceneObject> table{this, "table"}, loadingWin{this, "loadingWin"};
    engine::Bound<SpeedUpUseSlotController> slot{this, "speedUpSlot"};

    void Init() override;
    void Close() override;
    void FixedUpdate() override { UpdateUI(); }

    // onApplied runs when items are sent, onSuccess when the server has accepted them and time still remains.
    void SetTarget(SpeedableTarget::Ptr target, Action onApplied, Action onSuccess);
    const SpeedableTarget::Ptr& Target() const { return m_target; }
    void UpdateUI();

    // --- the selection
    int32_t GetSelected(const Consumable& item) const;
    int32_t GetTimeAdded() const;  // seconds
    bool IsTimeCovered() const { return m_target->GetTimeLeft() <= GetTimeAdded(); }
    void AddSpeedUp(const Consumable& item);  // refused, with a banner, once the time is covered
    void RemoveSpeedUp(const Consumable& item);
    void ApplySpeedUp();
    void ApplyVideo(const Consumable& item);  // that a video has brought, with what the player has picked

  private:
    void FillRows();
    void AddItemRows(const EntityController& archive);
    SpeedUpUseSlotController& AddRow();
    void UpdateSpeedUpButton();
    void UpdateFinishLabel();

    void OnFinishClicked();
    void ApplyFulfillmentsAndBuyThrough();
    void OnFulfillmentsApplied(bool wasSpedUp);
    void DoBuyThrough();

    SpeedableTarget::Ptr m_target;
    Consumable::Counts m_consumablesUsed;
    Action m_onSpeedUpApplied, m_onSpeedUpSuccess;
    std::vector<engine::Ref<SpeedUpUseSlotController>> m_slotControllers;
    bool m_isApplyingHelp = false;
    int32_t m_shownSeconds = -1, m_shownCrowns = -1;  // the texts are written only when these change
};

}  // namespace game
