/*
 * Carries out the two things a member can do with a challenge in the chat: attack its layout or
 * look at the results. Attack goes through the battle preparation window, whose callback records
 * the attack, saves and starts the battle. ShowResults asks the server and opens the results
 * window when the answer comes.
 */
#include "social/chat/windows/Challenges.h"

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "config/settings/GlobalVars.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "server/RequestLock.h"
#include "server/requests/ServerChat.h"
#include "social/alliance/windows/AllianceBanners.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "social/chat/ChatMessages.h"

namespace game {
namespace {

// Held from the request to its answer; taps in between are ignored without a message.
RequestLock s_resultsRequest;

void StartFriendlyBattle(const std::shared_ptr<ChallengeMessage>& challenge) {
    // Asked here and not at the tap, since the state may have changed while the preparation window
    // was open. The row is then redrawn instead.
    if (challenge->GetState() != ChallengeMessage::State::HasNotAttacked) return challenge->UpdateUI();
    PlayerModel& player = *Main::pm();
    QuestMgr::AddLifetimeStat(TagEnum::STAT_friendly_battle_attacks, 1);
    player.RegisterChallengeAttack(challenge->id);
    challenge->isUpdating = true;
    if (!challenge->isWorldWar) player.StoreAttackBlessings();
    player.StoreSpoilsOfWarTechs();
    // Saved before the battle starts, so that the registered attack is already on record whatever
    // happens during it.
    Main::SavePlayerModelImmediate();
    WinMgr::CloseUIs();
    Main::StartFriendlyBattle({challenge->userId, challenge->username}, challenge->baseLayout, challenge->isWorldWar,
                              challenge);
}

}  // namespace

void Challenges::Attack(const std::shared_ptr<ChallengeMessage>& challenge) {
    if (challenge->GetTimeRemaining() <= 0) return AllianceBanners::Say("challenge_expired");
    WinMgr::ShowBattlePrepWin([challenge] { StartFriendlyBattle(challenge); },
                              MiscMessageMgr::GetWithLoc("battle_prep_desc_friendly"), false, false);
}

void Challenges::ShowResults(const ChallengeMessage& challenge) {
    // Spares the server a request when neither the challenge nor the player's own record knows of
    // an attack.
    if (!challenge.attackOccurred && !challenge.HasAttacked()) return AllianceBanners::Say("challenge_no_battles");
    if (!s_resultsRequest.TryHold()) return;
    WinMgr::ShowSavingAnimation();
    ServerHVMREST::GetFriendlyBattleResults(
        challenge.userId, challenge.allianceId,
        [isWorldWar = challenge.isWorldWar](const std::vector<std::shared_ptr<AttackHistoryData>>* attacks) {
            s_resultsRequest.Release();
            WinMgr::HideSavingAnimation();
            if (!attacks) return AllianceBanners::Refuse("alliance_cant_happen");
            // The player may have moved on while waiting; the results are then dropped silently.
            if (Main::IsAtPeacefulHome() && !GlobalVars::inMapEditorMode)
                WinMgr::ShowAllianceBattleResultsWin(*attacks, isWorldWar);
        });
}

}  // namespace game
