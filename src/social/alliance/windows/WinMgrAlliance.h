#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "ui/manager/WinMgr.h"

namespace game {
class AttackHistoryData;
struct Clan2;
}  // namespace game

// The windows of alliances and their chat.
namespace game::WinMgr {

// --- alliances: one, or those that could be joined for a player without one
void ShowAllianceManagerWin();
void ShowAllianceManagerWin(int32_t allianceId);
void ShowCreateAllianceManagerWin();
void RefreshAllianceWin(int32_t allianceId);  // if it is open
void ShowAlliancePerksWin(const Clan2& alliance);
void TryAllianceLevelUpWin(int32_t level);  // now, or as soon as the player is at home
void TryAllianceLevelUpWin();               // if one waits
void ShowAllianceUpsellWin();               // for a player with a gate and no alliance
void ShowDailyAllianceWin();                // the invitation or the report, if one is due
void ShowLawReportWin();
void ShowAllianceMessageWin();
void AcceptAllianceInvite(int32_t allianceId, const Action& onJoined);

// --- chat
void ShowChatWin(bool closeOthers);
void SendTroopRequest();
void RushTroopRequest();  // for a price, while the last one is still too recent
void SendReplayMessage(const std::shared_ptr<AttackHistoryData>& attack);
void ShowAllianceBattleWin();
void ShowAllianceBattleResultsWin(std::vector<std::shared_ptr<AttackHistoryData>> attacks, bool isWorldWar);

}  // namespace game::WinMgr
