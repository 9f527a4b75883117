/*
 * Runs the connection check that opens each start attempt, and builds and resets the systems the
 * game needs. StartRepeatInit asks for the connection, and the answer either starts RepeatInit or
 * shows a popup whose button leads back to StartRepeatInit. CreateOtherGameSystems makes the
 * objects held by MainContext, and SharedInitOtherGameSystems, which can run many times, resets
 * them and announces through stuffNeedsHomeReady that the home is usable. The player, the
 * purchasable items and the developer commands are set up here as well.
 */
#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainStart.h"
#include "app/loading/MainSplash.h"
#include "app/loading/RetryPopup.h"
#include "app/loading/WinMgrLoading.h"
#include "battle/army/TroopMgr.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/campaign/VictoryChest.h"
#include "battle/session/BattleMgr.h"
#include "battle/tactics/SpellMgr.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "content/bundles/UIAssetMgr.h"
#include "core/ApplicationHooks.h"
#include "core/UtilConnection.h"
#include "core/UtilPlatform.h"
#include "core/flow/ActionScheduler.h"
#include "core/flow/UpdateDelegate.h"
#include "core/io/LocalData.h"
#include "core/log/DBG.h"
#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Renderer.h"
#include "liveops/quests/AchievementMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/quests/TimedQuestMgr.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "presentation/sprites/ConfigMgr.h"
#include "presentation/sprites/SpriteConversionMgr.h"
#include "services/analytics/AdjustHandler.h"
#include "services/devtools/Terminal.h"
#include "social/laws/windows/WinMgrLaws.h"
#include "social/war/WorldWarMgr.h"
#include "ui/overlays/CommandManager.h"
#include "ui/overlays/OffScreenNotifMgr.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/TagQuery.h"
#include "world/grid/WorldGrid.h"
#include "world/production/HarvestHelper.h"

// The game's managers: made once, and set up again after every soft reset.
namespace game {
namespace {

// Receives the answer of CheckConnection. RepeatInit runs on Main's own component, while the tasks
// it starts in turn run on initTasks.
void OnConnectionChecked(bool isConnected) {
    if (isConnected) {
        Main::GetInstance()->StartTask(Main::RepeatInit());
        return;
    }
    ShowRetryPopup("error_connection_title", "error_connection_body", std::to_string(Main::GetUserId()),
                   [] { Main::StartRepeatInit(); });
    Application().RecordErrorEvent("network_connection_error", "StartRepeatInit", "No internet on hard reset");
    GlobalVars::inPersistenceError = true;  // nothing is saved until the retry
}

void AddPurchasableItem(const BXmlNode& product, std::string& report) {
    // An absent attribute becomes an empty product id or 0 points, so a product for one shop alone
    // is still added.
    const PurchaseMgr::PurchaseItemInit item{Util::BXmlString(product, "google", ""),
                                             Util::BXmlString(product, "ios", ""),
                                             Util::BXmlInt(product, "vipPoints", 0)};
    report += "*** Adding IAP " + item.iTunesProductId + "\n";
    PurchaseMgr::AddPurchasableItem(item);
}

}  // namespace

void Main::StartRepeatInit(bool withSplash) {
    // Lifts the block on saving that a failed check has set.
    GlobalVars::inPersistenceError = false;
    if (withSplash) PlaySplashFromSoft();
    WinMgr::RegisterLoadingBar(LOADING_ESTIMATE_TOTAL_TIME);
    // The step is opened before the check, because the answer can arrive inside CheckConnection,
    // and RepeatInit closes the step by the same name.
    WinMgr::StartLoadingBarStep("ping", LOADING_ESTIMATE_PING_TIME);
    CheckConnection(OnConnectionChecked);
}

// With a development map the callback runs before this function returns; otherwise it is handed on
// with the question. Callers must therefore have everything ready that the callback uses before
// they call.
void Main::CheckConnection(std::function<void(bool)> OnComplete) {
    if (Context().loadDevStartingMap)
        OnComplete(true);
    else
        Util::HasInternetConnection(std::move(OnComplete));
}

void Main::RegisterCommands() {
    using Type = CommandManager::CommandType;
    CommandManager& commands = CommandManager::Instance();
    // The tag at the end ties this command to strongholds; the other two are registered without
    // one.
    commands.RegisterCommand(
        Type::SHOW_TROOP_SPELL_WIN, [](EntityController& entity) { WinMgr::ShowTrainTroopSpellsAction(entity); },
        TagEnum::stronghold);
    commands.RegisterCommand(Type::SELECT_ENTITY,
                             [](EntityController& entity) { GameInputArbitrator::DoSelect(entity, false); });
    commands.RegisterCommand(Type::SHOW_ALLIANCE_LAW_WIN, [] { WinMgr::ShowAllianceLawWin(); });
    Terminal::Create();
}

// Must run before SharedInitOtherGameSystems, which uses the scheduler made here without testing
// for null.
void Main::CreateOtherGameSystems() {
    MainContext& main = Context();
    CitizenManager::Create();
    // In the login keep the listed entities stay, just as SharedInitOtherGameSystems leaves the
    // world alone there.
    if (!main.isInLoginKeep) main.entitiesInSimulation.clear();
    main.atHomeActionScheduler = std::make_shared<ActionScheduler>();
    main.localData = std::make_shared<LocalData>();
    main.localData->Init(LocalData::SaveLocation::STORED_SETTINGS);
    main.tagQuery = std::make_shared<TagQuery>();
    // A plain pointer to an object owned by the context: whoever replaces tagQuery has to set this
    // again, or it points to a destroyed object.
    TagQuery::simulation = main.tagQuery.get();
    main.troopRequests.clear();
    main.delayedNavGridUpdates.clear();
    main.updateEntityQueue.clear();
}

// Serves both the first start and a soft reset, so whatever is added here must bear being run
// repeatedly. The ready flag is down during the work and goes up near the end.
void Main::SharedInitOtherGameSystems() {
    MainContext& main = Context();
    main.stuffNeedsHomeReady = false;
    BattleMgr::Init();
    engine::Device::SetKeepScreenOn(true);
    WinMgr::LoadToolTip();
    if (Util::IsReallyMobileDevice()) GlobalVars::FIGHT_SPEEDUP_ENABLED = false;
    SetCurrentPlayState(GamePlayState::Home);
    main.fixedUpdateCount = 0;
    // Half the drawable height in whole numbers: a height of 1081 gives 540. Without a main camera
    // the step is skipped.
    if (engine::Camera* camera = engine::Camera::Main())
        camera->SetOrthographicSize(static_cast<float>(static_cast<int>(engine::Renderer::DrawableSize().y) / 2));
    ConfigMgr::StaticInit();
    SpriteConversionMgr::StaticInit();
    AchievementMgr::Init();
    SpellMgr::Init();
    QuestMgr::Init();
    TimedQuestMgr::Init();
    if (!main.isInLoginKeep) World::Init(GlobalVars::WorldWidth, GlobalVars::WorldHeight);
    // The middle of the world, so a world of 100 by 60 gives an offset of 50 and 30.
    main.worldOffset = {static_cast<float>(GlobalVars::WorldWidth) * 0.5f,
                        static_cast<float>(GlobalVars::WorldHeight) * 0.5f, 0};
    main.atHomeActionScheduler->Reset();
    HarvestHelper::ResetCollections();
    TroopMgr::Init();
    CampaignMgr::Reset();
    VictoryChest::Reset();
    WorldWarMgr::Init();
    BattleMgr::Reset();
    BattleMgr::ResetBattleConfig();
    UpdateDelegate::Start();
    AudioMgr::Initialize();
    OffScreenNotifMgr::Init();
    UIAssetMgr::UseFontsOfLanguage();
    // Lowered here for InitOtherGameSystemsOnSoftReset, which raises the flag but doesn't lower it
    // itself.
    main.initOtherGameSystemsOnSoftResetRunning = false;
    // Lets InitAutoLoginDetect load its map and FlushPersistenceBatchTick save again, so it has to
    // follow the set-up of the managers.
    main.stuffNeedsHomeReady = true;
    // Allows GameBehindDetectionTick to look for delays again after it has shown its popup.
    GlobalVars::hasShownNetworkErrorPopup = false;
}

// Replaces the player and both models with fresh ones for the current user id, so LoadUserId or a
// login must have set that id before. In the login keep the present player stays.
void Main::InitPlayer() {
    MainContext& main = Context();
    if (main.isInLoginKeep) return;
    main.player = std::make_shared<Player>(PlayerID{main.userId, {}});
    main.player->FillSettings();  // the download of texts asks for the stored permission
    // Keeps the previous model alive, since pm may be its last owner and other code could still
    // refer to it.
    if (main.pm) main.formerPlayers.push_back(main.pm);
    main.pm = PlayerModel::CreateForLocalPlayer();
    main.psm = std::make_shared<PlayerStatusModel>();
    main.psm->playerId.id = main.userId;
    main.psm->rating = GlobalVars::PLAYER_STARTING_TROPHIES;
    // Player and context share this one model; replacing it in one place means setting it in the
    // other, as InitAutoLoginDetect does.
    main.player->SetPlayerStatusModel(main.psm);
}

void Main::InitIAP(const BXmlNode& root) {
    std::string report;
    for (BXmlNode product : root.FindChild("IAPS").FindChildren("IAP")) AddPurchasableItem(product, report);
    // Follows the loop because it tells PurchaseMgr that no more items come; it is called even
    // when the list is empty.
    PurchaseMgr::SetConfigsFinished();
    if (!report.empty()) DBG::Log(report);
}

void Main::InitAdjust() {
    if (AdjustHandler::IsAvailable()) DBG::Log("Attribution id: {0}", AdjustHandler::GetAdjustId());
}

}  // namespace game
