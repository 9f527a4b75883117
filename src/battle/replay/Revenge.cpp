/*
 * Handles what a defender can do with the record of an attack: strike back, or collect the reward
 * for the defence. A revenge runs through a chain of asynchronous answers, first the opponent's
 * status and then the server's hold on the city, while a timer runs beside them. One shared flag
 * lets just one of attack, refusal and timeout end it. A claim runs straight through: it works out
 * the rewards, checks the room for them, credits them and only then marks the record and reports
 * it.
 */
#include "battle/replay/Revenge.h"

#include <algorithm>

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/BattleUI.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/ReplaySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/flow/UtilWaits.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "server/requests/ServerAttacks.h"
#include "server/requests/ServerMatchmaking.h"
#include "services/analytics/Analytics.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {
namespace {

constexpr const char* REVENGE_LOADING_STEP = "get_psm_for_revenge";

// Also takes down the loading window that Start has put up, so a refusal that went round this
// function would leave the player in front of it.
void RefuseRevenge(const char* textId, const PlayerID& opponent) {
    GlobalMessage::Add(std::string(UIMarkup::errorColor) +
                       MiscMessageMgr::GetWithLoc(textId, BattleUI::SafeName(opponent.name)));
    WinMgr::SetLoadingWinActive(false);
}

// Null means that nothing stands in the way. The null test must come first, since the others read
// the record; after that the first match wins, so an ally under a shield is reported as an ally.
const char* FindRevengeObstacle(const PlayerStatusModel* opponent) {
    const double now = Main::getUnwarpedTime();
    if (!opponent) return "attack_unable_error";
    if (opponent->isAlly) return "attack_unable_ally";
    if (opponent->shieldEndTime > now) return "attack_unable_treaty";
    return now - opponent->lastTimePlayed < GlobalVars::OFFLINE_TIMEOUT ? "attack_unable_online" : nullptr;
}

// The server counts a player as online for longer than OFFLINE_TIMEOUT, and doesn't say why it refuses. It also holds
// cities for others who search, and new accounts can't attack players.
const char* ExplainServerRefusal(const PlayerStatusModel& opponent) {
    constexpr double SERVER_OFFLINE_SECONDS = 300;
    const double now = Main::getUnwarpedTime();
    if (now - opponent.lastTimePlayed < SERVER_OFFLINE_SECONDS) return "attack_unable_online";
    // The hold is taken to last from currentAttackerTime for one of two lengths, the choice
    // depending on whether a battle is really under way. Once that time is over, neither known
    // reason fits and the general error remains.
    const double length = opponent.isActuallyUnderAttack ? Main::ATTACK_WAIT_TIME : Main::SHORT_ATTACK_WAIT_TIME;
    return now < opponent.currentAttackerTime + length ? "attack_unable_currentlyattacked" : "attack_unable_error";
}

void AttackInRevenge(const PlayerID& opponent, const PlayerStatusQuery::Record& status) {
    Main::pm()->StoreAttackBlessings();
    Main::pm()->StoreSpoilsOfWarTechs();
    Main::StartPlayerAttack(opponent, status->rating_delta, status, true, status->loss_rating_delta);
}

}  // namespace

// An attack that was itself a revenge can't be avenged, and no attack can be avenged twice. A
// version that can't be parsed counts as 0.
bool Revenge::IsOffered(const AttackHistoryData& defense) {
    return !defense.isRevengeAttack && !defense.revenged &&
           Util::ParseInt(defense.gameDataVersion, 0) <= GlobalVars::ReplayDataVersion;
}

// The player waits for some seconds only, but the answers may still come when the server is back.
void Revenge::Start(const PlayerID& opponent) {
    constexpr float ESTIMATED_SECONDS = 6.5f, ESTIMATED_STATUS_SECONDS = 2.5f, SECONDS_OF_PATIENCE = 15;
    WinMgr::HideAttackHistoryWin();
    WinMgr::HideBattlePrepWin();
    WinMgr::RegisterLoadingBar(ESTIMATED_SECONDS);
    WinMgr::StartLoadingBarStep(REVENGE_LOADING_STEP, ESTIMATED_STATUS_SECONDS);
    // Start returns long before the answers come, so the flag lives on the heap and each callback
    // holds a share of it.
    const auto isSettled = std::make_shared<bool>(false);
    const auto refuse = [opponent, isSettled](const char* textId) {
        // The exchange sets the flag and returns its old value, so only the first caller gets
        // through. If the timer fires at 15 seconds, a refusal at 20 seconds finds true and shows
        // no second banner.
        if (!std::exchange(*isSettled, true)) RefuseRevenge(textId, opponent);
    };
    Util::WaitSeconds(SECONDS_OF_PATIENCE, [refuse] { refuse("attack_unable_error"); });
    PlayerStatusQuery::GetPlayerStatusData(opponent, [=](const PlayerStatusQuery::Record& status) {
        // A status that comes too late ends here, before the server is asked to hold the city, so
        // there is nothing to release.
        if (*isSettled) return;
        WinMgr::FinishLoadingBarStep(REVENGE_LOADING_STEP);
        // A null status is turned into a refusal here, which is why the code below may dereference
        // it.
        if (const char* obstacle = FindRevengeObstacle(status.get())) return refuse(obstacle);
        ServerHVMREST::TryToStartAttack(opponent.id, [=](bool isHeld) {
            if (!isHeld) return refuse(ExplainServerRefusal(*status));
            if (!std::exchange(*isSettled, true)) return AttackInRevenge(opponent, status);
            // The hold was granted after the timeout. Nobody will use it, so the city is given
            // back.
            ServerHVMREST::UnlockPeopleForAttack({opponent.id});
        });
    });
}

std::vector<DeltaConfig> DefenseReward::Get(const AttackHistoryData& defense) {
    if (defense.redeemed) return {};
    // The clamp keeps a bad percentage from creating a negative refund or one above the loot. With
    // 25 percent of 1999 stolen, the product is 499.75 and the player gets 499.
    const float share = static_cast<float>(std::clamp(defense.boost_storage_refund, 0, 100)) / 100.0f;
    const auto refund = [share](TagEnum resource, int32_t stolen) {
        return DeltaConfig::Get(resource, engine::RoundTowardZero(share * static_cast<float>(stolen)));
    };
    std::vector<DeltaConfig> rewards = {
        DeltaConfig::Get(TagEnum::GEMS, defense.defenseReward), refund(TagEnum::GOLD, defense.goldStolen),
        refund(TagEnum::FOOD, defense.foodStolen), refund(TagEnum::OIL, defense.oilStolen)};
    // Drops what came to nothing, such as 10 percent of 9, so an empty list means that there is
    // nothing to claim.
    std::erase_if(rewards, [](const DeltaConfig& reward) { return reward.amount < 1; });
    return rewards;
}

bool DefenseReward::Claim(AttackHistoryData& defense) {
    const std::vector<DeltaConfig> rewards = Get(defense);
    const auto lacksRoom = [](const DeltaConfig& reward) { return Util::RefuseWithoutRoom(reward.tag, reward.amount); };
    // The room for all rewards is checked before the first is credited, so a claim is never paid
    // in part. The check stops at the first reward that doesn't fit.
    if (rewards.empty() || std::ranges::any_of(rewards, lacksRoom)) return false;
    PlayerModel& player = *Main::pm();
    const std::string attacker = std::to_string(defense.attacker.id);
    for (const DeltaConfig& reward : rewards) {
        player.SimAdd(reward.tag, reward.amount);
        // Sent after SimAdd, so the wallet size already includes the reward. The level is the
        // number of destroyed troops for crowns, and the refund percentage for loot.
        Analytics::EarnEvent(
            {.action = "defend",
             .category = "battle",
             .classification = attacker,
             .currency = reward.tag,
             .free_amount = reward.amount,
             .objectName = "pvp",
             .objectLevel = reward.tag == TagEnum::GEMS ? defense.troopsDestroyed : defense.boost_storage_refund,
             .wallet_size = player.GetTotalStat(reward.tag),
             .cap = player.GetTotalMaxStat(reward.tag)});
    }
    // Set before the record is passed on. From here Get returns an empty list, so a second claim
    // fails.
    defense.redeemed = true;
    ServerHVMREST::ClaimAttackHistoryReward(player.id(), defense);
    Main::SavePlayerState();
    return true;
}

}  // namespace game
