/*
 * Declares the window that posts a general and its slots, which extend the general card with a
 * post and a button to leave it.
 */
#pragma once

#include "battle/training/windows/GeneralCardController.h"
#include "ui/manager/WindowController.h"

namespace game {

// A general who can be posted at a building.
class AddGeneralSlotController : public GeneralCardController {
  public:
    Part deactivateButton{this, "deactivateButton"};

    void Init(TagEnum general, EntityController& castle, EntityController& generalDefender);

  private:
    void ShowState(State state) override;
    void OnActivate() override;
    void RecordFinishClick() const override;
    bool IsOnDefenseHere() const;

    // Empty until Init, so the slot tests it before each use.
    engine::Ref<EntityController> m_generalDefender;
};

// Chooses the general who defends a post.
class AddGeneralOnDefenseWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> addGeneralGrid{this, "cardGrid"}, addGeneralSlot{this, "addGeneralSlot"};
    engine::Bound<engine::ScrollView> scrollView{this, "cardWin"};

    void OnShow(EntityController& generalDefender);
    void UpdateUI();
    void Update(float seconds) override;

  private:
    // Set by OnShow and reused by each redraw, which creates no slots.
    std::vector<AddGeneralSlotController*> m_slots;
    // The army version that the slots show; Update compares it with the current one.
    uint32_t m_shownArmyVersion = 0;
};

}  // namespace game
