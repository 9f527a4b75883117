/*
 * Offers the training window and its shortcuts for a selected building, by icon or by double tap.
 * Both ways end in OpenWindow, which picks the generals' window for a castle and the troop window
 * otherwise.
 */
#include "battle/army/ArmyRows.h"
#include "battle/training/TrainingIcons.h"
#include "battle/training/TroopFactoryHelper.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "ui/overlays/ActionIconData.h"
#include "world/entity/EntityController.h"

// The actions of a selected troop factory.
namespace game {

void TroopFactoryHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (ec.IsUpgrading() || ec.GetLevel() < 1) return;
    const bool isCastle = ec.HasTag(TagEnum::castle);
    ActionIconData train =
        isCastle ? ActionIconData::Make("action_generals", "helmet") : ActionIconData::Make("action_train", "train");
    // The icon may be tapped after the building is gone, so the action holds a Ref and looks the
    // helper up again; if either is missing, the tap does nothing.
    train.action = [self = engine::Ref(&ec)] {
        if (auto* factory = self ? self->Get<TroopFactoryHelper>() : nullptr) factory->OpenWindow();
    };
    list.push_back(std::move(train));
    TrainingIcons::AddFinishAll(list, isCastle ? "generals_finish_army" : "troops_finish_army");
    TrainingIcons::AddRetrain(list);
}

void TroopFactoryHelper::DoDoubleTapAction() {
    // Research blocks the double tap but not the train icon, which checks only the upgrade and the
    // level.
    if (!ec.IsUpgrading() && !ec.IsResearching() && ec.GetLevel() >= 1) OpenWindow();
}

void TroopFactoryHelper::OpenWindow() {
    if (ec.HasTag(TagEnum::castle))
        WinMgr::ShowTrainGeneral(ec, false);
    else
        WinMgr::ShowTrainTroops(ec, false);
}

void TroopFactoryHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    if (ec.GetNextLevelAmount(TagEnum::EXPERTISE_LEVEL) >= 1) ArmyRows::AddNextExpertise(list, ec);
}

}  // namespace game
