#pragma once

#include "ui/manager/WinMgr.h"

// Whether a window is there, or open, by the names that features know. None of these loads a window.
namespace game::WinMgr {

#define LOADED(operation, window)          \
    inline bool operation() {              \
        return IsLoaded(WindowId::window); \
    }
#define OPEN(operation, window)            \
    inline bool operation() {              \
        return IsActive(WindowId::window); \
    }
// clang-format off
LOADED(IsSpecialDealWinInited, specialDealWin)
LOADED(IsAttackHistoryWinLoaded, attackHistoryWin)
LOADED(IsAttackHistoryWinInit, attackHistoryWin)
LOADED(HasMarketWinBeenOpened, marketWin)
LOADED(HasChatWinBeenOpened, chatWin)
LOADED(IsGlobalMessageWinInitialized, globalMessageWin)
LOADED(IsBattlePrepWinLoaded, battlePrep)
LOADED(IsEventWinReady, eventWin)
LOADED(IsVipWinReady, vipWin)

OPEN(IsHudWinActive, hudWin)
OPEN(IsUpgradeActive, upgradeWin)
OPEN(IsMarketWinActive, marketWin)
OPEN(IsArchiveWinActive, ArchiveInventoryWin)
OPEN(IsLibraryWinActive, libraryWin)
OPEN(IsAllianceLawWinActive, AllianceLawWin)
OPEN(IsResearchClaimWinActive, researchClaimWin)
OPEN(IsMasteryWinActive, masteryWin)
OPEN(IsTrainTroopSpellWinActive, trainTroopSpellsWin)
OPEN(IsDonatedTroopsWinActive, donateTroopsWin)
OPEN(IsExpeditionWinActive, expeditionWin)
OPEN(IsMapEditorWinActive, mapEditorWin)
OPEN(IsPickNameWinActive, pickNameWin)
OPEN(IsDownloadBundleWinActive, DownloadBundleWin)
OPEN(IsEventWinActive, eventWin)
OPEN(IsVipWinActive, vipWin)
OPEN(IsPromoWinActive, promoWin)
// clang-format on
#undef LOADED
#undef OPEN

bool DoesExist_Hudwin();  // says so in the log when it isn't loaded, as it always should be
bool IsEncyclopediaWinActive(int topic);

}  // namespace game::WinMgr
