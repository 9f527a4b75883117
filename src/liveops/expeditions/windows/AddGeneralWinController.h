#pragma once

#include <vector>

#include "battle/training/windows/GeneralCardController.h"
#include "ui/manager/WindowController.h"

namespace game {

// A general who can go along on an expedition. One who waits at another ship can change over.
class ExpeditionGeneralController final : public GeneralCardController {
  public:
    void Init(TagEnum general, EntityController& castle, int slot, std::function<void()> onDone);

  private:
    void ShowState(State state) override;
    void OnActivate() override;
    void RecordFinishClick() const override;
    bool IsHere() const;
    void Board() const;

    int m_slot = -1;
    std::function<void()> m_onDone;
};

// The part of the port's window in which the player chooses a slot's general.
class AddGeneralWinController final : public engine::Controller {
  public:
    void Show(int slot, const std::function<void()>& onDone);

  private:
    engine::Bound<engine::SceneObject> m_grid{this, "cardGrid"}, m_card{this, "expeditionGeneral"};
    engine::Bound<engine::ScrollView> m_scroll{this, "cardWin"};
    engine::Bound<engine::Button> m_noGeneral{this, "noGeneralButton"};
};

}  // namespace game
