/*
 * Builds the rows of figures that the panels place in their grids. The crown and XP rows each make
 * one InfoBarData and pass it to AddInfoDataList, which clones the row template under the parent
 * and fills the clone. Rows are only appended, so callers clear the grid before a redraw. The
 * crown row is also remembered in advancementInfoBar, so that it can be removed alone.
 */
#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/offers/AdvancementRewardsConfig.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/university/MasterySkillConfig.h"
#include "ui/info/InfoBarController.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/upgrades/windows/UpgradeWinController.h"

// Rows of figures that all panels of the upgrade window may show.
namespace game {

void UpgradeWinController::AddAdvancementRewardsInfoAndButton(engine::SceneObject& parent,
                                                              const engine::SceneObject& rowTemplate) {
    const bool isBought = AdvancementRewardsConfig::HasPurchasedAdvancementReward();
    if (!ec->HasTag(TagEnum::town_hall) || !Main::pm() ||
        (!isBought && !AdvancementRewardsConfig::HasActiveAdvancementRewardsSale()))
        return;
    // Before the purchase, the amount and its caption are gray; afterwards the prefix is empty and
    // they keep the normal color.
    const std::string color(isBought ? std::string_view() : UIMarkup::grayColor);
    InfoBarData row;
    // The bonus is that of the next age: a player in age 4 sees the crowns for age 5.
    row.title = color + std::to_string(AdvancementRewardsConfig::GetAgeUpBonus(Main::pm()->GetAge() + 1));
    row.subtitle = color + MiscMessageMgr::GetWithLoc("action_sub_advancement_rewards");
    row.hideChange = true;
    row.spriteId = "icon_action_gems";
    if (!isBought) {
        row.buttonLabel = MiscMessageMgr::GetWithLoc("action_sub_advancement_rewards_button");
        row.buttonOnClick = &AdvancementRewardsConfig::ShowSale;
    } else if (Main::pm()->GetTotalStat(TagEnum::ADVANCEMENT_REWARD_FTUE) < 1 && !RailsMgr::IsEnabled()) {
        // Meant to run once for each player: the stat goes from 0 to 1 and is saved at once. While
        // RailsMgr is already enabled nothing is counted, so a later redraw can still start it.
        RailsMgr::Go("advancement_rewards");
        Main::pm()->SimAdd(TagEnum::ADVANCEMENT_REWARD_FTUE, 1);
        Main::SavePlayerModel();
    }
    AddInfoDataList(parent, rowTemplate, {&row, 1});
    // The new row is the last child only until another is appended, so it has to be picked up
    // right here.
    advancementInfoBar = parent.Child(parent.ChildCount() - 1);
}

void UpgradeWinController::RemoveAdvancementRewardsInfoAndButton() {
    if (advancementInfoBar) advancementInfoBar->DestroyNow();
    // Cleared so that a second call finds nothing to destroy.
    advancementInfoBar = nullptr;
}

int UpgradeWinController::GetXP() const {
    if (!ec) return 0;
    // The reward belongs to the level being offered: with level 2 researched, it is that of level
    // 3.
    if (m_upgradeType == TagEnum::mastery_skill)
        return m_masterySkill->GetLevelXPReward(ec->GetResearchedMasterySkillLevel(*m_masterySkill) + 1);
    return m_upgradeType == TagEnum::wonder ? ec->GetStageXp() : ec->GetNextLevelAmount(TagEnum::XP);
}

void UpgradeWinController::AddXPDataList(engine::SceneObject& parent, const engine::SceneObject& rowTemplate) const {
    const int xp = GetXP();
    if (xp <= 0) return;
    const InfoBarData row = InfoBarData::MakeXpReward(xp);
    AddInfoDataList(parent, rowTemplate, {&row, 1});
}

void UpgradeWinController::AddInfoDataList(engine::SceneObject& parent, const engine::SceneObject& rowTemplate,
                                           std::span<const InfoBarData> rows) {
    for (const InfoBarData& data : rows) {
        // The clone is added to the grid even if it has no InfoBarController; it then keeps the
        // template's content.
        auto* row = engine::AddChild(parent, rowTemplate)->GetComponent<InfoBarController>();
        if (row) row->SetData(data);
    }
}

}  // namespace game
