#pragma once

#include <optional>

#include "battle/army/TroopSpellContainerHelper.h"
#include "battle/training/windows/TrainingWinController.h"
#include "battle/training/windows/UnitCardController.h"

namespace game {

// A troop tactic or an air mercenary that waits in the stronghold.
class StrongholdSlotController : public UnitCardController {
  public:
    engine::Bound<engine::Button> buyButton{this, "buyButton"};
    Text amountLabel{this, "amountLabel"};
    Part loadingSnake{this, "loadingSnake"};

    void SetTroopSpell(const SpellBucket& bucket, EntityController& stronghold);

  private:
    void ActivateSpell();

    engine::Ref<EntityController> m_stronghold;
    double m_lastAddedTime = 0;  // seconds
};

// Moves troop tactics from the stronghold into the army.
class TrainArmySpellsWinController : public TrainingWinController {
  public:
    using SortType = TroopSpellContainerHelper::SortType;
    using Part = engine::Bound<engine::SceneObject>;
    Part cardGrid{this, "cardGrid"}, cardSlot{this, "cardSlot"}, noTroopsLabel{this, "noTroopsLabel"};
    engine::Bound<engine::ScrollView> cardWin{this, "cardWin"};
    Part sortAZ{this, "sortAZ"}, sortRecent{this, "sortRecent"};
    Part sortTroopAmount{this, "sortTroopAmount"}, sortTroopLevel{this, "sortTroopLevel"};

    void Init() override;

  private:
    void OnBuildingChanged() override;
    void Refresh() override;
    void UpdateCapacityLabel(const TroopSpellContainerHelper& store);
    void OnSortButtonClick(SortType sortType);
    void ShowSortArrows();

    std::optional<SortType> m_sortType;  // none until a button is tapped
    bool m_ascending = false;
};

}  // namespace game
