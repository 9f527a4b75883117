/*
 * Creates the managers and the local player, and sets them up again for each session.
 * StartRepeatInit checks the connection and then either runs the RepeatInit task or offers a
 * retry. CreateOtherGameSystems has to come before SharedInitOtherGameSystems, which uses the
 * scheduler made there and raises the mark that LoadPlayer waits for. When isInLoginKeep is set,
 * the entities, the grid and the player are kept while the managers around them are renewed.
 * InitIAP and InitAdjust set up purchases and attribution on their own.
 */
#include "app/Main.h"
#include "app/MainContext.h"
#include "app/RetryPopup.h"
#include "battle/BattleMgr.h"
#include "battle/CampaignMgr.h"
#include "battle/SpellMgr.h"
#include "battle/TroopMgr.h"
#include "config/BXmlNode.h"
#include "config/GlobalVars.h"
#include "config/TagQuery.h"
#include "config/UtilBXml.h"
#include "content/UIAssetMgr.h"
#include "core/ActionScheduler.h"
#include "core/ApplicationHooks.h"
#include "core/DBG.h"
#include "core/IOUtil.h"
#include "core/LocalData.h"
#include "core/UpdateDelegate.h"
#include "core/UtilConnection.h"
#include "core/UtilPlatform.h"
#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/Renderer.h"
#include "engine/SceneObject.h"
#include "liveops/PurchaseMgr.h"
#include "player/Player.h"
#include "player/PlayerModel.h"
#include "player/PlayerStatusModel.h"
#include "presentation/AudioMgr.h"
#include "presentation/ConfigMgr.h"
#include "presentation/GameInputArbitrator.h"
#include "presentation/SpriteConversionMgr.h"
#include "progression/AchievementMgr.h"
#include "progression/QuestMgr.h"
#include "progression/TimedQuestMgr.h"
#include "services/AdjustHandler.h"
#include "social/WorldWarMgr.h"
#include "ui/CommandManager.h"
#include "ui/OffScreenNotifMgr.h"
#include "ui/WinMgrLoading.h"
#include "ui/WinMgrShowing.h"
#include "world/CitizenManager.h"
#include "world/HarvestHelper.h"
#include "world/WorldGrid.h"

// The game's managers: made once, and set up again after every soft reset.
namespace game {
namespace {

// The task starts only with a connection. Otherwise the popup's retry goes back to
// StartRepeatInit, which lowers the error flag and checks again.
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

// An attribute that is missing gives an empty id or 0 points, and the product is added all the
// same. The report gathers one line for each product, so that InitIAP writes a single log entry.
void AddPurchasableItem(const BXmlNode& product, std::string& report) {
    const PurchaseMgr::PurchaseItemInit item{Util::BXmlString(product, "google", ""),
                                             Util::BXmlString(product, "ios", ""),
                                             Util::BXmlInt(product, "vipPoints", 0)};
    report += "*** Adding IAP " + item.iTunesProductId + "\n";
    PurchaseMgr::AddPurchasableItem(item);
}

}  // namespace

void Main::StartRepeatInit(bool withSplash) {
    GlobalVars::inPersistenceError = false;
    if (withSplash) PlaySplashFromSoft();
    // The bar is registered with its total before its first step starts.
    WinMgr::RegisterLoadingBar(LOADING_ESTIMATE_TOTAL_TIME);
    WinMgr::StartLoadingBarStep("ping", LOADING_ESTIMATE_PING_TIME);
    CheckConnection(OnConnectionChecked);
}

// A development map needs no network: the callback then runs inside the call, with true. Otherwise
// the check decides when it runs, so callers must cope with both.
void Main::CheckConnection(std::function<void(bool)> OnComplete) {
    if (Context().loadDevStartingMap)
        OnComplete(true);
    else
        Util::HasInternetConnection(std::move(OnComplete));
}

void Main::RegisterCommands() {
    using Type = CommandManager::CommandType;
    CommandManager& commands = CommandManager::Instance();
    commands.RegisterCommand(
        Type::SHOW_TROOP_SPELL_WIN, [](EntityController& entity) { WinMgr::ShowTrainTroopSpellsAction(entity); },
        TagEnum::stronghold);
    commands.RegisterCommand(Type::SELECT_ENTITY,
                             [](EntityController& entity) { GameInputArbitrator::DoSelect(entity, false); });
    commands.RegisterCommand(Type::SHOW_ALLIANCE_LAW_WIN, [] { WinMgr::ShowAllianceLawWin(); });
}

void Main::CreateOtherGameSystems() {
    MainContext& main = Context();
    CitizenManager::Create();
    // A login that keeps its world still needs these entities; otherwise the list starts empty.
    if (!main.isInLoginKeep) main.m_entitiesInSimulation.clear();
    main.atHomeActionScheduler = std::make_shared<ActionScheduler>();
    main.localData = std::make_shared<LocalData>();
    main.localData->Init(LocalData::SaveLocation::FILESYSTEM);
    main.tagQuery = std::make_shared<TagQuery>();
    // A plain pointer to an object that the context owns. It must be set again whenever a new
    // TagQuery is made, or it would point to the one just released.
    TagQuery::simulation = main.tagQuery.get();
    main.m_troopRequests.clear();
    main.m_delayedNavGridUpdates.clear();
    main.m_updateEntityQueue.clear();
}

// Needs CreateOtherGameSystems to have run, because the scheduler is used without a test. It can
// run again after each reset.
void Main::SharedInitOtherGameSystems() {
    MainContext& main = Context();
    main.stuffNeedsHomeReady = false;
    BattleMgr::Init();
    engine::Device::SetKeepScreenOn(true);
    WinMgr::LoadToolTip();
    if (Util::IsReallyMobileDevice()) GlobalVars::FIGHT_SPEEDUP_ENABLED = false;
    SetCurrentPlayState(GamePlayState::Home);
    main.m_fixedUpdateCount = 0;
    // Half the drawable height in whole pixels: a height of 1081 gives 540, not 540.5. Without a
    // main camera the step is skipped.
    if (engine::Camera* camera = engine::Camera::Main())
        camera->SetOrthographicSize(static_cast<float>(static_cast<int>(engine::Renderer::DrawableSize().y) / 2));
    ConfigMgr::StaticInit();
    SpriteConversionMgr::StaticInit();
    AchievementMgr::Init();
    SpellMgr::Init();
    QuestMgr::Init();
    TimedQuestMgr::Init();
    // Setting up the grid anew would lose the places of entities that a kept login still shows.
    if (!main.isInLoginKeep) World::Init(GlobalVars::WorldWidth, GlobalVars::WorldHeight);
    // Half the world's size in each direction: a width of 40 gives an offset of 20. It is computed
    // for a kept world too, since it depends only on the two sizes.
    main.worldOffset = {static_cast<float>(GlobalVars::WorldWidth) * 0.5f,
                        static_cast<float>(GlobalVars::WorldHeight) * 0.5f, 0};
    main.atHomeActionScheduler->Reset();
    HarvestHelper::ResetCollections();
    TroopMgr::Init();
    CampaignMgr::Reset();
    WorldWarMgr::Init();
    BattleMgr::Reset();
    BattleMgr::ResetBattleConfig();
    UpdateDelegate::Start();
    AudioMgr::Initialize();
    OffScreenNotifMgr::Init();
    UIAssetMgr::UseFontsOfLanguage();
    main.m_initOtherGameSystemsOnSoftResetRunnning = false;
    // Raised after the managers above are set up, because LoadPlayer starts the home world as soon
    // as it sees this.
    main.stuffNeedsHomeReady = true;
    GlobalVars::hasShownNetworkErrorPopup = false;
}

void Main::InitPlayer() {
    MainContext& main = Context();
    if (main.isInLoginKeep) return;
    main.player = std::make_shared<Player>(PlayerID{main.userId, {}});
    // The old model is put aside instead of released, as entities of the world still standing may
    // refer to it. DismissAllEntities clears the list once they are gone.
    if (main.pm) main.formerPlayers.push_back(main.pm);
    main.pm = PlayerModel::CreateForLocalPlayer();
    main.psm = std::make_shared<PlayerStatusModel>();
    main.psm->playerId.id = main.userId;
    main.psm->rating = GlobalVars::PLAYER_STARTING_TROPHIES;
    // The player and the context share this record, so a change to the rating is seen through
    // both. FoundCity later replaces it in both places for a new player.
    main.player->SetPlayerStatusModel(main.psm);
}

void Main::InitIAP(const BXmlNode& root) {
    std::string report;
    // Products are read on a mobile device, or elsewhere if the local profile has auto_login
    // switched on; the default is off.
    if (IOUtil::ReadBoolFromLocalProfileRoot("auto_login", false) || Util::IsMobileDevice())
        for (BXmlNode product : root.FindChild("IAPS").FindChildren("IAP")) AddPurchasableItem(product, report);
    // Called even when no product was added, so the end of the configuration is reported on each
    // platform.
    PurchaseMgr::SetConfigsFinished();
    if (!report.empty()) DBG::Log(report);
}

void Main::InitAdjust() {
    if (!AdjustHandler::IsAvailable()) return;
    // The user id is handed over before the start, so it is already set when the service begins.
    AdjustHandler::SetUserId();
    AdjustHandler::Start(Util::IsShipBuild());
    DBG::Log("Attribution ad id: {0}", DBG::WARN, DBG::Main, AdjustHandler::GetAdId());
}

}  // namespace game
