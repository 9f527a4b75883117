/*
 * Presents the outcome of a battle: stars, rating, losses, trade goods, loot and bonuses, and then
 * takes the player home. OnEnable fills everything from BattleMgr's data and does nothing beyond
 * the base class when that data isn't valid. Two things go on afterwards: the stars pop one after
 * another and feed the bonus bars, and Update counts the loot up from zero. Continue leaves
 * through ReturnHome, with the retrain window to follow if there are spent troops to retrain.
 */
#include "battle/session/windows/BattleResultWinController.h"

#include "app/Main.h"
#include "battle/army/TroopMgr.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/UtilResultSlots.h"
#include "battle/training/UtilTraining.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/ReplaySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "server/ServerHVMREST.h"
#include "server/ServerRequests.h"
#include "server/requests/ServerPlayerBlobs.h"
#include "social/war/WorldWarMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {
namespace {

const engine::TemplateComponent<ArmyUsedPanel> s_armyUsedPanel("ArmyUsedPanel");
const engine::TemplateComponent<BattleResultWinController> s_battleResultWin("BattleResultWinController");

constexpr engine::Color RATING_WON{0.365f, 0.969f, 0.365f}, RATING_LOST{0.965f, 0.349f, 0.251f},
    GOODS_AT_CAPACITY{0.922f, 0.294f, 0.294f};

// Gives 0 outside a world war, without a star, with the currency switched off or when the defender
// has no dot on the war map. The loot depends on the attacker's age minus the defender's: ages 8
// and 6 pass 2, the reverse passes -2. Both player models must exist, since the defender's is read
// before any of the checks.
int32_t GetWarRubies(int32_t stars) {
    const PlayerModel& defender = *BattleMgr::GetDefenderModel();
    const WorldWarDotData* dot = WorldWarMgr::GetDot(defender.id());
    if (!GlobalVars::EnableAllianceCurrency || !BattleMgr::IsWorldWar() || stars < 1 || !dot) return 0;
    return dot->GetRubiesLoot(BattleMgr::GetAttackerModel()->GetAge() - defender.GetAge(), false);
}

}  // namespace

// With the defensive bonus the survivors come home, so only the dead are listed.
void ArmyUsedPanel::Fill() {
    Util::DestroyChildren(*troopsLostGrid, true);
    PlayerModel& attacker = *BattleMgr::GetAttackerModel();
    // The bonus changes the lists of own and donated troops only; mercenaries and spells are
    // listed as spent in either case.
    const bool onlyDead = BattleMgr::GetDefensiveBonus();
    int32_t count = 0;
    Util::DisplayTroopsOnResultWin(onlyDead ? BattleMgr::GetDeadTroops(true) : BattleMgr::GetSpentTroops(),
                                   BattleMgr::GetSpentMercenaries(),
                                   onlyDead ? BattleMgr::GetDeadDonatedTroops() : BattleMgr::GetSpentDonatedTroops(),
                                   *troopsLostGrid, *troopsLostSlot, attacker, count);
    // The same count goes through the troop and the spell call, so the label for no losses appears
    // only if both leave it at zero.
    Util::DisplaySpellsOnResultWin(BattleMgr::GetSpellsUsed(), *troopsLostGrid, *troopsLostSlot, attacker, count);
    scrollView->ResetPosition();
    noLossesLabel->SetActive(count == 0);
}

// Runs Init itself, so the button handlers are set without the opener having to call it.
void BattleResultWinController::Awake() {
    WindowController::Awake();
    Init();
}

void BattleResultWinController::Init() {
    WindowController::Init();
    homeButton->SetOnClick(engine::Bind<&BattleResultWinController::OnClickContinue>(this));
    shareButton->SetOnClick(engine::Callback<>(&Share));
}

void BattleResultWinController::OnEnable() {
    WindowController::OnEnable();
    if (!BattleMgr::ValidBattleData()) return;
    if (GlobalVars::isDoingCombatTest) ServerRequests::ResetBatches();
    const int32_t stars = BattleMgr::GetVictoryCount();
    const bool isWar = BattleMgr::IsWorldWar();
    resultVictoryStars->ResetStars();
    resultVictoryStars->Show();
    // The stars start one fixed step later, when the rest of this method has run. ShowBonuses sets
    // the star counters to zero, so a star popped before it would be lost from the bars.
    After(Main::FIXED_UPDATE_TIME,
          [this, stars] { resultVictoryStars->Animate([this, stars] { OnStarPopped(stars); }); });
    // Without a headline for this number of stars the label keeps the text it has.
    if (const char* headline = BattleUI::GetHeadlineId(stars))
        victoryLabel->SetText(MiscMessageMgr::GetWithLoc(headline));
    ribbon->SetSpriteName(stars > 0 ? "ribbon_gold" : "ribbon");
    homeButtonLabel->SetText(MiscMessageMgr::GetWithLoc(isWar ? "worldwar_battlewin_war_map" : "action_continue"));
    Util::SetActive(shareButton, !Main::IsInSinglePlayerAttack());
    // Sharing needs the general switch and an alliance, and after a war battle the war switch as
    // well. In single player attacks the button is hidden altogether.
    Util::EnableOtherButton(shareButton, GlobalVars::shareReplaysEnabled && Main::pm()->IsInAlliance() &&
                                             (!isWar || GlobalVars::shareWorldWarReplaysEnabled));
    damageLabel->SetText(NumericFormatter::ToPercentString(BattleMgr::GetDamagePercent()));
    defendersKilledLabel->SetText(MiscMessageMgr::GetWithLoc(
        "battle_results_kills", NumericFormatter::ToDelimitedString(BattleMgr::GetDefendersKilled())));
    BattleUI::FunnelStep(stars > 0 ? "victory_screen" : "defeat_screen");
    ShowRating(stars);
    armyPanel->Fill();
    ShowTradeGoods();
    ShowLoot(stars);
    ShowBonuses(stars);
    if (Main::IsInSinglePlayerAttack()) ServerHVMREST::UpdatePlayerCampaignBlob(Main::pm()->id());
}

void BattleResultWinController::ShowRating(int32_t stars) {
    // World war battles don't count for the rating. The label is still filled for them, but the
    // panel that holds the rating is hidden.
    const bool isRated = Main::IsInMultiplayerPlayerAttack() && !BattleMgr::IsWorldWar();
    trophiesWin->SetActive(isRated);
    ShowLeagueReward(isRated && stars > 0);
    const int32_t amount =
        stars > 0 ? BattleMgr::GetRatingPointsWin()
                  : BattleUI::GetRatingLoss(BattleMgr::GetRatingPointsLose(), BattleMgr::GetStartingRating());
    // The amount carries no sign of its own for a loss, so the minus is added here: a win of 30
    // reads +30, a loss of 12 reads -12, and zero stands without a sign.
    const std::string sign = amount == 0 ? "" : stars > 0 ? "+" : "-";
    trophiesLabel->SetText(sign + NumericFormatter::ToDelimitedString(amount) + "[trophylarge]");
    trophiesLabel->SetColor(stars > 0 ? RATING_WON : RATING_LOST);
}

void BattleResultWinController::ShowLeagueReward(bool isWon) {
    const LeagueObj& league = Main::pm()->GetLeague();
    std::string rewards;
    for (const auto& [resource, amount] : Main::pm()->battleConsumptionHistory.GetLeagueBattleRewards())
        rewards += "+" + BattleUI::AmountWithIcon(amount, resource) + " ";
    // All three conditions are needed: a win in a rated battle, a league with a valid id, and at
    // least one reward. The texts below are set even when the panel stays hidden.
    leagueRewardWin->SetActive(isWon && league.id >= 0 && !rewards.empty());
    leagueRewardTitle->SetText(UIMarkup::GetLeagueTextIcon(league.id, league.division, league.season) +
                               MiscMessageMgr::GetWithLoc("battle_results_league_reward_title"));
    leagueRewards->SetText(rewards);
}

void BattleResultWinController::ShowTradeGoods() {
    Util::DestroyChildren(*rareItemsGrid, true);
    for (const auto& [good, amount] : BattleMgr::GetLootedCollectibles())
        if (good != TagEnum::NULL_TAG) CreateTradeGoodSlot(good, amount);
    // Depends on the slots just created, so it has to follow the loop: entries with NULL_TAG make
    // no slot and can't open the panel by themselves.
    tradeGoodPanel->SetActive(GlobalVars::STOREHOUSE_ENABLED && rareItemsGrid->ChildCount() > 0);
}

void BattleResultWinController::CreateTradeGoodSlot(TagEnum good, int32_t amount) {
    engine::SceneObject& item = *engine::AddChild(*rareItemsGrid, *rareItemsSlot);
    item.SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(item.FindChild("ItemSprite")->GetComponent<engine::Image>(), ToText(good));
    auto& count = *item.FindChild("ItemCountLabel")->GetComponent<engine::Label>();
    count.SetText("+" + NumericFormatter::ToDelimitedString(amount));
    // The stock of this one good is compared with the maximum that is kept under COLLECTIBLES for
    // trade goods in general. Reaching the maximum already counts as full. The colour never needs
    // resetting, because each slot is a new copy of the template.
    const bool isFull = Main::pm()->GetTotalStat(good) >= Main::pm()->GetTotalMaxStat(TagEnum::COLLECTIBLES);
    item.FindChild("capacityError")->SetActive(isFull);
    if (isFull) count.SetColor(GOODS_AT_CAPACITY);
}

void BattleResultWinController::ShowLoot(int32_t stars) {
    const PlayerModel& player = *Main::pm();
    // Starting point of the count in Update; the loot rows are set to 0 below to match it.
    m_onEnableTimestamp = Main::getUnwarpedTime();
    lootTitleLabel->SetText(
        MiscMessageMgr::GetWithLoc(BattleMgr::IsWorldWar() ? "battle_war_loot" : "battle_results_resources"));
    for (const auto& row : loot) row->Show(0);
    // The third row is the one for oil, and it disappears when none was looted.
    Util::SetActive(loot[2], Util::ShouldShowOil(true) && player.GetOilLooted() > 0);
    const int32_t rubies = GetWarRubies(stars);
    const int32_t fragments = Util::HasActiveMuseum() ? BattleMgr::GetMysteriousFragments() : 0;
    // Rubies and fragments show their final amounts at once; only the rows in `loot` are counted
    // up.
    rubyRow->Show(rubies);
    fragmentRow->Show(fragments);
    Util::SetActive(rubyRow, rubies > 0);
    Util::SetActive(fragmentRow, fragments > 0);
    // The counting sound is left out when there is nothing to count.
    if (player.GetGoldLooted() > 0 || player.GetFoodLooted() > 0 || player.GetOilLooted() > 0)
        AudioMgr::Play(TagEnum::slot_machine_numbers);
}

void BattleResultWinController::Update(float) {
    if (!BattleMgr::ValidBattleData()) return;
    // Clamping holds the share at 1 once the time is up, so the rows end on the exact amounts. If
    // the clock were behind the starting point, they would stay at 0.
    const double share = std::clamp((Main::getUnwarpedTime() - m_onEnableTimestamp) / REWARDS_ANIM_TIME_SECS, 0.0, 1.0);
    // Rows and resources are paired by index, so `loot` and LOOT_RESOURCES must keep the same
    // order and LOOT_RESOURCES must be at least as long. Rounding toward zero keeps a row from
    // running ahead: half of 1,001 shows as 500.
    for (size_t i = 0; i < loot.size(); ++i)
        loot[i]->Show(engine::RoundTowardZero(share * Main::pm()->GetResourceLooted(BattleUI::LOOT_RESOURCES[i])));
}

void BattleResultWinController::OnClickContinue() {
    DBG::AddEventHistory("battle_results_win_on_click_continue");
    PlayerModel& player = *Main::pm();
    // HasRetrainable is asked only for an eligible player, and before ReturnHome, while the
    // battle's spent troops are still at hand.
    if (!player.EligibleForRetrain() ||
        !Util::HasRetrainable(TroopMgr::GetCurrentTroops(), BattleMgr::GetSpentTroops(), player))
        return ReturnHome();
    // Set before the trip home begins, because the window itself opens only in the callback at its
    // end.
    GlobalVars::PendingRetrainWin = true;
    ReturnHome([] { WinMgr::ShowRetrainArmyWin(true); });
}

// The window hides in any case. Without valid battle data there is no trip home, and onComplete
// isn't called.
void BattleResultWinController::ReturnHome(std::function<void()> onComplete) {
    resultVictoryStars->ResetStars();
    if (BattleMgr::ValidBattleData()) BattleUI::ReturnHomeFromResult(std::move(onComplete));
    Object().SetActive(false);
}

void BattleResultWinController::Share() {
    // Membership is checked again at the click, since it was last looked at when the window was
    // enabled; the player gets a message instead of silence.
    if (!Main::pm()->IsInAlliance()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("share_replay_no_alliance"));
    // Without a recorded attack the click does nothing.
    if (const auto& record = BattleMgr::Replay_Attack_History_Data()) Main::TryShareReplay(record);
}

}  // namespace game
