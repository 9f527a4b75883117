/*
 * Declares the general cards, the entries of the active panel and the window that owns the flow
 * between them; the cards take their state handling from GeneralCardController and add the price
 * and the purchase.
 */
#pragma once

#include "battle/training/windows/GeneralCardController.h"
#include "battle/training/windows/TrainingWinController.h"

namespace game {

// A general whom the castle can activate.
class TrainGeneralSlotController : public GeneralCardController {
  public:
    void Init(TagEnum general, EntityController& castle) { SetGeneral(general, castle); }

  private:
    // Private overrides, reached through the base class: it supplies the state to draw and passes
    // the tap on.
    void ShowState(State state) override;
    void OnActivate() override;
    void RecordFinishClick() const override;
    void AttemptTrain();
};

// One place of the panel of active generals.
class ActiveGeneralSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Image> activeGeneralSprite{this, "activeGeneralSprite"};
    engine::Bound<engine::Label> generalNameLabel{this, "generalNameLabel"};
    engine::Bound<engine::Label> generalLevelLabel{this, "generalLevelLabel"};

    void Set(TagEnum general);
};

// Activates the castle's generals.
class TrainGeneralWinController : public TrainingWinController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    // Two bound names differ from their members: generalGrid is bound as "cardGrid" and dragWin as
    // "cardWin". Renaming a member therefore doesn't call for a new string.
    Part generalGrid{this, "cardGrid"}, generalSlot{this, "generalSlot"};
    engine::Bound<engine::ScrollView> dragWin{this, "cardWin"};
    Part sideWin{this, "sideWin"}, noGeneralLabel{this, "noGeneralLabel"}, deactivateButton{this, "deactivateButton"};
    Part activeGeneralGrid{this, "activeGeneralGrid"}, activeGeneralSlot{this, "activeGeneralSlot"};
    engine::Bound<engine::Label> bodyLabel{this, "bodyLabel"};

    void Init() override;

  private:
    void OnBuildingChanged() override;
    void Refresh() override;
    void AskToDeactivateGenerals();

    // Not owned; replaced as a whole when the building changes and walked on each refresh.
    std::vector<TrainGeneralSlotController*> m_slotControllers;
};

}  // namespace game
