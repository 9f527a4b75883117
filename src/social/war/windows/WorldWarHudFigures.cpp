/*
 * Fills the HUD's figures from the current data of WorldWarMgr and keeps no copy of them, so
 * calling a method again brings its widgets up to date. UpdatePlayerInfo first settles which
 * containers are active and calls ShowLoot only when the rewards are among them.
 * UpdateAllianceInfo runs ShowScore once for each side and then adds glory and experience.
 * UpdateChest passes the star counts on to the chest's controller, together with destruction and
 * attack time.
 */
#include "app/Main.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/WarSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "social/war/WorldWarConfig.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WinMgrWar.h"
#include "social/war/windows/WorldWarHudController.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/grid/UtilWorldQueries.h"

// The figures in the war's HUD: the player's attacks and loot, and what both alliances have reached.
namespace game {
namespace {

using enum WorldWarState;

std::string Grouped(int64_t amount) {
    return NumericFormatter::ToDelimitedString(amount);
}

// Scales a raw ruby amount by the configured multiplier and divisor for a win, so rubies follow
// their own rule instead of the one used for the other loot.
int32_t RubyReward(int32_t amount) {
    return WorldWarMgr::GetRubiesFullWarLootValue(amount, GlobalVars::wwRewardWinFactorRubiesMultiplier,
                                                  GlobalVars::wwRewardWinFactorRubiesDivisor, false);
}

}  // namespace

// --- the player

void WorldWarHudController::UpdatePlayerInfo() {
    const bool isBattleDay = WorldWarMgr::GetState() == BATTLE_DAY, isObserver = WorldWarMgr::IsObserver();
    const bool isResults = WorldWarMgr::GetState() == RESULTS;
    // An observer sees the label in every state but RESULTS. A participant sees it only on battle
    // day after the grace period, because the attacks left mean nothing earlier.
    Util::SetActive(myAttacksLabel, !isResults && (isObserver || (isBattleDay && !WorldWarMgr::InGracePeriod())));
    myAttacksLabel->SetText(isObserver
                                ? MiscMessageMgr::GetWithLoc("world_war_observer")
                                : MiscMessageMgr::GetWithLoc("world_war_attacks", WorldWarMgr::GetAttacksLeft()));
    rewardContainer->SetActive(isBattleDay && !isObserver);
    // Reads the flags set just above, so it has to come after them. An observer on planning day
    // has the label but no rewards, and the container stays active for the label alone.
    playerInfoContainer->SetActive(myAttacksLabel->Object().IsActiveSelf() || rewardContainer->IsActiveSelf());
    if (rewardContainer->IsActiveSelf()) ShowLoot();
}

// Shows the loot for a victory, even if the war was lost.
void WorldWarHudController::ShowLoot() {
    const bool hasOil = Util::ShouldShowOil(true);
    Util::SetActive(worldWarOilReward, hasOil);
    Util::SetActive(worldWarRubyReward, GlobalVars::EnableAllianceCurrency);
    // With oil hidden, the ruby label moves from -165 to -110, so no gap is left where the oil
    // label would be.
    worldWarRubyReward->Object().SetLocalPosition({-15, hasOil ? -165.0f : -110.0f, 0});
    // Becomes true if the raw amount of at least one resource is positive. It is used only to
    // decide on the guide below, not to hide labels.
    bool hasLoot = false;
    for (const auto& [resource, amount] : WorldWarMgr::GetLoot()) {
        hasLoot |= amount > 0;
        // A label changes only if its resource occurs in the loot. Otherwise it keeps its earlier
        // text.
        const std::string full = Grouped(WorldWarMgr::GetFullWarLootValueNoTech(resource, amount, 1));
        if (resource == TagEnum::FOOD) worldWarFoodReward->SetText(full);
        if (resource == TagEnum::GOLD) worldWarCoinReward->SetText(full);
        if (resource == TagEnum::OIL) worldWarOilReward->SetText(full);
        if (resource == TagEnum::RUBIES) worldWarRubyReward->SetText(Grouped(RubyReward(amount)));
    }
    // After a replay the map opens while saving is still disabled, so the guide has to wait.
    if (hasLoot && WorldWarMgr::GetTotalStarsEarned() > 0 && !WorldWarMgr::IsDebugMode() &&
        !GlobalVars::PendingRetrainWin && !WinMgr::IsActive(WindowId::RetrainArmyWin) && !Main::IsInReplay())
        RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_WORLD_WAR_VICTORY_LOOT, "world_war_victory_loot");
}

// --- both alliances

void WorldWarHudController::UpdateAllianceInfo() {
    ShowScore(true);
    ShowScore(false);
    // The scores are drawn before this check because ShowScore copes with a missing alliance,
    // while the glory below needs the alliance's own total.
    const Alliance* own = WorldWarMgr::GetGoodAlliance();
    if (!own) return;
    int32_t loss = WorldWarMgr::GetGloryDeltaLose();
    // Under the legacy rule a defeat cannot take more than what lies above the minimum. With 1,010
    // glory, a minimum of 1,000 and a loss of 25, the label shows -10.
    if (WorldWarMgr::IsLegacyGlory()) loss = std::min(loss, own->info.glory - GlobalVars::MinGlory);
    gloryDeltaPos->SetText("+" + Grouped(WorldWarMgr::GetGloryDeltaWin()));
    // Forces a minus sign whichever sign the loss has. The gain needs its plus added by hand.
    gloryDeltaNeg->SetText(Grouped(-std::abs(loss)));
    allianceXPAmount->SetText(std::to_string(WorldWarMgr::GetTotalEarnedXP()) + "/" +
                              std::to_string(WorldWarMgr::GetTotalPossibleXP()));
    allianceXPEvent->SetActive(WorldWarMgr::IsBonusXPActive());
}

// The bases of the other side are what can be won, so the bar is full when all their stars are.
void WorldWarHudController::ShowScore(bool isGood) {
    const Alliance* alliance = isGood ? WorldWarMgr::GetGoodAlliance() : WorldWarMgr::GetBadAlliance();
    if (alliance) {
        (isGood ? goodAllianceTitle : badAllianceTitle)->SetText(UIMarkup::Escape(alliance->info.clanName));
        (isGood ? goodAllianceLevel : badAllianceLevel)->SetText(std::to_string(alliance->info.level));
        WarUI::ShowCrest(isGood ? scoreboardGoodGuys : scoreboardBadGuys, alliance);
    } else {
        // Only logs and goes on, since the stars and attacks below come from the war's manager and
        // not from the alliance.
        DBG::Log(isGood ? "World War HUD Update Alliance Info: good alliance is null"
                        : "World War HUD Update Alliance Info: bad alliance is null",
                 DBG::WARN);
    }
    // On planning day the names, levels and crests are refreshed, but the stars, bars and attack
    // counts keep what they last showed.
    if (WorldWarMgr::GetState() == PLANNING_DAY) return;
    const int32_t stars = isGood ? WorldWarMgr::GetGoodStars() : WorldWarMgr::GetBadStars();
    // Counts the opposite side's bases. If a base gives at most 3 stars, 10 enemy bases make 30,
    // and 12 stars fill the bar to 0.4. With no bases the total is 0, and the bar is set to 0
    // instead of dividing by it.
    const int32_t most = static_cast<int32_t>(WorldWarMgr::GetGuys(!isGood).size()) * GlobalVars::MAX_VICTORY_STARS;
    (isGood ? goodStars : badStars)->SetText(std::to_string(stars));
    (isGood ? goodProgress : badProgress)
        ->SetValue(most > 0 ? static_cast<float>(stars) / static_cast<float>(most) : 0);
    (isGood ? goodAttackCount : badAttackCount)
        ->SetText(std::to_string(WorldWarMgr::GetAttacksUsed(isGood)) + "/" +
                  std::to_string(WorldWarMgr::GetTotalAttacks()));
}

void WorldWarHudController::UpdateChest() {
    // An id of -1 stands for a player without an alliance, who gets no chest.
    warChestHudController->SetVisible(IsInWorldWarMap() && GlobalVars::worldWarChestEnabled &&
                                      Main::pm()->GetClanId2() != -1);
    if (!IsInWorldWarMap()) return;
    // The own side goes first and the opponent second, each as stars, average destruction and
    // total attack time. Swapping the two would reverse the comparison. The target is also set
    // when the chest is hidden by its setting.
    warChestHudController->SetNewTarget(
        {WorldWarMgr::GetGoodStars(), WorldWarMgr::GetAverageDestruction(true), WorldWarMgr::GetTotalAttackTime(true)},
        {WorldWarMgr::GetBadStars(), WorldWarMgr::GetAverageDestruction(false), WorldWarMgr::GetTotalAttackTime(false)},
        WorldWarMgr::GetConfig());
}

}  // namespace game
