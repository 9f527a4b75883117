#pragma once

// Features introduce themselves when they first matter. Each check is silent while its conditions don't hold.
namespace game::Main {

bool IsIdleGameState();  // at home, past the tutorial, and nothing loads or resets
void AskForNotificationPermission();
inline bool asksForNotifications = true;  // off in scenarios, except those that test the question
void DoCommandPostFtue();
void DoAdvisorFtue();
void DoEmissaryFtue();
void TryVideoAdsFTUE();
void TryLearnedSpySkillFTUE();
void TrySpyWinFTUE();
void GetPromoSplashes();  // starts the downloads of the pictures of all running promotions

}  // namespace game::Main
