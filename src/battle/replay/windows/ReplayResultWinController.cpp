/*
 * Presents how a battle ended, with a headline that depends on which side the viewer is on. Show
 * has to run while the battle's state is still in place, because stars, damage, loot and trade
 * goods are read from BattleMgr. It fills the cards and labels itself and leaves the resources to
 * ShowLoot and ShowGoods. Close resets the stars, gives back an unused challenge and leaves the
 * battle.
 */
#include "battle/replay/windows/ReplayResultWinController.h"

#include "app/Main.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/replay/UtilReplayValidation.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "config/settings/ReplaySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {

// Viewers on the defending side get the result turned round: a clan mate of the defender reads a
// defeat at 2 stars and a victory at 0. The attacker gets the attacker's headline even against a
// clan mate, and so does an uninvolved viewer.
const char* ReplayResultWinController::GetTitleId(const PlayerModel& viewer, const PlayerModel& attacker,
                                                  const PlayerModel& defender, int32_t stars) {
    // Membership is tested first, so that two players without an alliance don't count as allies
    // because their clan ids happen to be equal.
    const bool isAlly = viewer.IsInAlliance() && viewer.GetClanId2() == defender.GetClanId2();
    const bool defends = viewer.id() != attacker.id() && (viewer.id() == defender.id() || isAlly);
    if (!defends) return BattleUI::GetHeadlineId(stars);
    return stars > 0 ? "battle_results_defeat_1" : "battle_results_victory_3";
}

// Both models are dereferenced without a test, so the config must carry an attacker and a
// defender.
void ReplayResultWinController::Show(const BattleConfig& config) {
    PlayerModel& attacker = *config.attackerModel;
    const int32_t stars = BattleMgr::GetVictoryCount();
    if (GlobalVars::ENABLE_VALIDATE_REPLAYS && Main::IsInReplay())
        Util::ValidateReplayResultsByAttackHistory(BattleMgr::Replay_Attack_History_Data().get(), nullptr);
    WinMgr::BlockInput(Object());
    Util::SetOnClick(goHomeButton, engine::Bind<&ReplayResultWinController::Close>(this));
    WinMgr::SetActiveAnimated(&Object(), true);
    // Without a title for this count of stars, the label keeps the text it had.
    if (const char* title = GetTitleId(*Main::pm(), attacker, *config.defenderModel, stars))
        victoryLabel->SetText(MiscMessageMgr::GetWithLoc(title));
    friendlyBattleInfoLabel->SetActive(Main::IsInFriendlyBattle());
    // The two conditions are opposites, so exactly one outcome part is visible: the attacker's
    // from one star up, the defender's at zero.
    attackerOutcome->SetActive(stars > 0);
    defenderOutcome->SetActive(stars <= 0);
    attackerCard->Show(attacker);
    defenderCard->Show(*config.defenderModel);
    totalDamageLabel->SetText(NumericFormatter::ToPercentString(BattleMgr::GetDamagePercent()));
    resultVictoryStars->ResetStars();
    resultVictoryStars->Show();
    resultVictoryStars->Animate({});
    ShowLoot(attacker);
    ShowGoods(attacker);
    // Runs before the army panel is filled, so the panel is built with the deploy counts already
    // reset.
    attacker.sm.ResetTroopTacticsDeployCount();
    armyPanel->Fill();
}

// Practice fights hide both loot parts, though their rows are filled all the same.
void ReplayResultWinController::ShowLoot(const PlayerModel& attacker) {
    const bool isPractice = Main::IsInFriendlyBattle() || Main::IsInFriendlyChallengeReplay();
    takenPart->SetActive(!isPractice);
    availablePart->SetActive(!isPractice);
    for (size_t i = 0; i < stolenLoot.size(); ++i) {
        stolenLoot[i]->Show(attacker.GetResourceLooted(BattleUI::LOOT_RESOURCES[i]));
        availableLoot[i]->Show(BattleMgr::GetResource(BattleUI::LOOT_RESOURCES[i]));
    }
    // Oil needs the stat and some oil to speak of: with 0 looted and 50 left the rows show, with 0
    // and 0 they don't.
    const bool showsOil = attacker.GetTotalStat(TagEnum::STAT_SHOULD_SHOW_OIL) > 0 &&
                          (attacker.GetOilLooted() > 0 || BattleMgr::GetResource(TagEnum::OIL) > 0);
    Util::SetActive(stolenLoot[2], showsOil);
    Util::SetActive(availableLoot[2], showsOil);
}

void ReplayResultWinController::ShowGoods(const PlayerModel& attacker) {
    // Each good adds a space and its icon, so the string is empty exactly when there are no goods,
    // and the title below relies on that.
    std::string available;
    for (const TagEnum good : BattleMgr::GetAvailableTradeGoods())
        available += " " + UIMarkup::GetResourceTextIcon(good);
    availableResources->SetText(available);
    Util::SetActive(availableGoodsTitle, !available.empty());
    TagCounts national;
    const auto& record = BattleMgr::Replay_Attack_History_Data();
    // Without a history record or an active embassy, national stays empty and just the looted
    // collectibles can fill the line.
    if (record && attacker.GetTotalStat(TagEnum::STAT_HAS_ACTIVE_EMBASSY) > 0) {
        BattleUI::AddNationalGoods(
            national, record->awardedNatTradeGood,
            BattleUI::HasCoalitionBonus(*Main::pm()) ? record->bonusNatTradeGood : BattleUI::Good{},
            record->orvaneNatTradeGood);
    }
    const std::string stolen = BattleUI::GoodsLine(BattleMgr::GetLootedCollectibles()) + BattleUI::GoodsLine(national);
    stolenResources->SetText(stolen);
    Util::SetActive(stolenGoodsTitle, !stolen.empty());
}

void ReplayResultWinController::Close() {
    resultVictoryStars->ResetStars();
    // A friendly battle left before the player began the attack releases its challenge. This is
    // asked before going home, while the queries still concern this battle.
    if (Main::IsInFriendlyBattle() && !BattleMgr::DidPlayerStartAttack()) BattleUI::ReleaseChallenge();
    if (!Main::IsAtPeacefulHome()) Main::GoHomeFromBattle();
    WindowController::Close();
}

REGISTER_WINDOW(ReplayResultWinController);

}  // namespace game
