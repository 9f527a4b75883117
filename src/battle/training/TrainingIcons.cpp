/*
 * Adds the finish and retrain icons to a building's action bar and asks the question behind the
 * first. The finish icon leads to AskToFinishAll, which quotes one price for the training and on a
 * yes hands over to Util::FinishAllTraining. Filling the list isn't free of side effects:
 * AddRetrain can start a guide and save the player.
 */
#include "battle/training/TrainingIcons.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/training/UtilTraining.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/settings/ArmySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/market/windows/WinMgrResources.h"

namespace game::TrainingIcons {

void AskToFinishAll(const char* classification) {
    const char* body =
        Util::HasActiveWarAcademy() ? "action_finish_all_training_body" : "action_finish_all_troop_training_body";
    const int32_t cost = Util::GetFinishAllTrainingCost();
    const std::string price = NumericFormatter::ToDelimitedString(cost);
    // The answer compares today's price with the one shown. Shown 40 and now 55, the question is
    // asked again with 55; at 40 or less it goes straight on.
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("action_finish_all_training_title"),
                           MiscMessageMgr::GetWithLoc(body, price, UIMarkup::GetResourceTextIcon(TagEnum::GEMS)),
                           [classification, cost] {
                               // A barracks whose upgrade has ended meanwhile trains again.
                               if (Util::GetFinishAllTrainingCost() > cost) return AskToFinishAll(classification);
                               if (!Util::FinishAllTraining(classification)) WinMgr::NotEnoughCrowns();
                           });
}

void AddFinishAll(std::vector<ActionIconData>& list, const char* classification) {
    if (!Util::CanFinishTraining()) return;
    ActionIconData icon = ActionIconData::Make("action_finish", "finish_train");
    icon.id = "action_finish_train";
    icon.costType = TagEnum::GEMS;
    icon.cost = static_cast<float>(Util::GetFinishAllTrainingCost());
    // The callbacks keep the bare pointer, so the text must outlive both the icon and the popup.
    icon.action = [classification] { AskToFinishAll(classification); };
    list.push_back(std::move(icon));
}

void AddRetrain(std::vector<ActionIconData>& list) {
    PlayerModel& player = *Main::pm();
    if (!GlobalVars::EnableRetrainWin || !player.CanRetrain()) return;
    ActionIconData icon = ActionIconData::Make("action_icon_retrain", "retrain");
    icon.id = "action_retrain";
    icon.action = [] { WinMgr::ShowRetrainArmyWin(false); };
    list.push_back(std::move(icon));
    // The icon is in the list before its guide starts. While rails are enabled the stat stays 0,
    // so a later call can still start it.
    if (player.GetTotalStat(TagEnum::STAT_FTUE_RETRAIN_ARMY) != 0 || RailsMgr::IsEnabled()) return;
    player.SimAdd(TagEnum::STAT_FTUE_RETRAIN_ARMY, 1);
    Main::SavePlayerModel();
    RailsMgr::Go("retrain_army_button");
}

}  // namespace game::TrainingIcons
