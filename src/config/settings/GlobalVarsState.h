#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace game {

class KRBStopWatch;

// What the whole process shares while it runs: flags and values that their owners write at any time. Use them through
// GlobalVars.
struct GlobalVarsState {
    // Application
    inline static bool isLoadingPlayer = false;
    inline static bool isWaitingForAttackToComplete = false;
    inline static bool isInSoftReset = false;
    inline static bool isInAssetBundleFailure = false;
    inline static bool ForceNextConfigDownload = false;
    inline static bool isWakingUp = false;
    inline static bool isResetting = false;
    inline static bool isWorldFinishedPopulating = false;
    inline static bool isInWorldInitialization = false;
    inline static bool isPaused = false;
    inline static bool isInRequiresAppUpdate = false;
    inline static bool isUnderAttack = false;
    inline static bool isPossiblyIdle = false;
    inline static bool isPossiblyAFK = false;
    inline static bool ForceDisableIdle = false;
    inline static bool isLoadingFromFile = false;
    inline static int32_t initCounter = 0;              // elements read by all time-sliced loaders
    inline static int64_t firstConnectedLoginTime = 0;  // server's milliseconds
    inline static double lastInputTime = 0;             // device's seconds
    inline static bool hasRecievedLowMemoryWarning = false;
    inline static bool hasShownNetworkErrorPopup = false;
    inline static bool shouldAlwaysShowDebugInterrupt = false;
    inline static bool isAutomatedBuild = false;
    inline static bool DisableIsobodyVerification = false;
    inline static float frameTimeLost = 0;
    static std::string lastElapsedTimeString;
    inline static bool inUnitTestMode = false;
    inline static bool inputEnabled = false;
    static KRBStopWatch gameInitStopwatch;
    static KRBStopWatch sw;

    // Battles, replays and matchmaking
    inline static bool inStartPlayerAttack = false;
    inline static bool inFindingNextMatch = false;
    inline static bool noOpponentFound = false;
    inline static bool isInBattleCompletion = false;
    inline static bool isInBattle = false;
    inline static bool returningFromBattle = false;
    inline static bool isFightFastEnabled = false;
    inline static bool isInReplayTestMode = false;
    inline static bool isInReplayInitialization = false;
    inline static bool isInReplayPausedState = false;
    inline static bool isInStreamingReplayMode = false;
    inline static bool isDoingCombatTest = false;
    inline static bool combatDebug = false;
    inline static bool artVideoMode = false;
    inline static bool fastReplays = false;
    inline static bool LeagueDebug = false;
    inline static bool PendingRetrainWin = false;
    inline static bool EnableReplayDebug = false;

    // City and layouts
    inline static bool inMapEditorMode = false;
    inline static bool isPurchasingBuilding = false;
    inline static bool isToggleDeleteOn = false;
    inline static bool useWorldWarLayout = false;
    inline static int32_t currentLayout = 0;          // that the editor shows
    inline static int32_t currentWorldWarLayout = 0;  // the same
    inline static int32_t emissaryCounter = 0;
    inline static bool timeWarpMode = false;
    inline static bool timedQuestsOnly = false;

    // Requests on their way, alliances, world war
    inline static int32_t SpeedUpInFlight = 0;
    inline static int32_t ManualsInFlight = 0;
    inline static bool requestingInventoryUpdate = false;
    inline static uint8_t createdAlliance = 0;
    inline static bool worldWarMode = false;
    inline static bool worldWarLoadingUI = false;

    // Store, events and promotions; a hash is "0" while there is nothing
    inline static bool saleActive = false;
    inline static bool crownSaleActive = false;
    inline static bool TreasurePassPromoWinActive = false;
    inline static bool HasOpenedMultipopDrawer = false;
    inline static bool UpdateDailyVideoRewards = false;
    inline static bool TravelingMerchantIsActive = false;
    inline static int32_t BaseCrownPackageCost = 0;
    inline static int32_t BaseCrownPackageGems = 0;
    static std::string CurrencyCode;
    static std::string SupplyDropHash, EventId, EventInfoHash, AgeUpDealHash, AdvancementRewardHash;
    static std::string TravelingMerchantHash;
    static std::vector<std::string> PromoHashes, SaleHashes, ConditionalSaleHashes, TreasurePassHashes;

    // Switches that the server's replies change
    inline static bool EnableTOSPrompt = true;
    inline static bool UseWebSocket = false;
    inline static bool m_enableRecruitFriend = true;
    inline static bool DisableHermitage = false;
    inline static bool matchmakingUnavailable = false;
    inline static bool purchasingUnavailable = false;

    static std::vector<int32_t> m_debugHashes;
};

}  // namespace game
