#pragma once

#include <cstdint>

#include "battle/training/windows/UnitCardController.h"
#include "engine/Ref.h"

namespace game {

class EntityController;

// Base of the cards of one general (the template part `generalCard`). It finds out what the general is doing, shows
// the wait with the button that ends it, and redraws the card when that changes.
class GeneralCardController : public UnitCardController {
  public:
    Part activateButton{this, "activateButton"}, finishButton{this, "finishButton"}, activeLabel{this, "activeLabel"};
    Text costLabel{this, "costLabel"}, finishButtonLabel{this, "finishButtonLabel"};
    Text progressTimeLabel{this, "progressTimeLabel"};
    engine::Bound<engine::ProgressBar> progressBar{this, "progressBar"};

    void UpdateUI();
    void FixedUpdate() override;

  protected:
    // Boarding: chosen for an expedition that hasn't left. OnExpedition lasts until its reward is claimed.
    enum class State : uint8_t {
        Locked,
        OnDefense,
        Boarding,
        OnExpedition,
        InArmory,  // being upgraded; an active general stays active
        Cooldown,
        Training,
        Active,
        Available
    };

    void SetGeneral(TagEnum general, EntityController& castle);
    State GetState() const;
    std::string GetBusyText(State state) const;  // why it can't be chosen; empty when a bar or a button tells
    virtual void ShowState(State state) = 0;
    virtual void OnActivate() = 0;
    virtual void RecordFinishClick() const = 0;

    engine::Ref<EntityController> m_castle;

  private:
    void UpdateProgress();
    void ShowProgress(double secondsLeft, double totalSeconds);
    void ShowWait(double secondsLeft, double totalSeconds, int32_t crowns);
    void OnFinish();
    void AskToFinishCooldown();
    void AskToFinishExpedition();

    State m_shownState = State::Locked;
    int64_t m_shownSeconds = -1;
};

}  // namespace game
