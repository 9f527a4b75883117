/*
 * Builds the war map and keeps its dots current. UpdateUI compares the war's state with
 * m_cachedWorldState: a difference or a requested rebuild leads through DoTransition to InitUI,
 * and otherwise the existing dots are only refreshed. Building has a fixed order: InitMap creates
 * or finds the dots, ClearMap resets them, and PopulateMap hands them their participants. These
 * steps share m_dotControllers, keyed by territory name. m_alpha carries the visibility of details
 * from the camera's distance to the dots.
 */
#include "social/war/windows/WorldWarWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/loading/WinMgrLoading.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "engine/Camera.h"
#include "engine/graphics/Sprite.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/WorldWidgets.h"
#include "liveops/rails/MainFirstTime.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/camera/PerspectiveCameraHelper.h"
#include "presentation/input/GameInputArbitrator.h"
#include "social/war/WorldWarConfig.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WinMgrWar.h"
#include "social/war/windows/WorldWarDonateTroopsWinController.h"
#include "social/war/windows/WorldWarDotController.h"
#include "social/war/windows/WorldWarHudController.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"

// The map itself: its states, its dots and their participants. The selection is in WorldWarMapSelection.cpp.
namespace game {
namespace {

using enum WorldWarState;

// Ties a kind of map to its window and layout. The name is also the key by which InitMap finds the
// atlas.
struct WarMapRow {
    WorldWarMap map;
    WindowId window;
    const char* name;
    size_t territories;
    float nameWidth;  // longer names shrink, so that they stay clear of the neighbors'
};
// InitMap falls back on the second row by its index, so a change of order here changes that
// fallback.
constexpr WarMapRow WAR_MAPS[] = {
    {WorldWarMap::TWENTY, WindowId::worldWarMap24, "WorldWar_Map_24", 24, 230},
    {WorldWarMap::FIFTY, WindowId::worldWarMap50, "WorldWar_Map", 50, 190},
    {WorldWarMap::HUNDRED, WindowId::worldWarMap100, "WorldWar_Map_100", 100, 150},
};

// Null for a map without a row. Callers have to handle it: the pool then stays empty, and InitMap
// uses its fallback.
const WarMapRow* FindWarMap(WorldWarMap map) {
    const auto found = std::ranges::find(WAR_MAPS, map, &WarMapRow::map);
    return found == std::end(WAR_MAPS) ? nullptr : found;
}

// Territories stand below all dots, and their ground and the sea below them.
constexpr float TERRITORY_DEPTH = 50, GROUND_DEPTH = 60, SEA_DEPTH = 70;

// May run again on the same object, since it reuses an existing sprite. Without an atlas no frame
// is set, but depth and layer still are; the war's camera draws nothing outside that layer.
void AddMapPicture(engine::SceneObject& object, const engine::AtlasPtr& atlas, const std::string& frame, float depth) {
    auto* sprite = object.GetOrAddComponent<engine::Sprite>();
    if (atlas) sprite->SetFrame(atlas->sprites, atlas->sprites->FindFrame(frame));
    sprite->SetDepthOffset(depth);
    object.SetLayer(WorldWarWinController::LAYER);
}

bool IsWarUnderWay(WorldWarState state) {
    return state == PLANNING_DAY || state == BATTLE_DAY || state == RESULTS;
}

// Updates the HUD only if it is already loaded; a war update should not load it.
void RefreshWarMark() {
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->UpdateWorldWarNotifPanel();
}

// Ends the running guide only if it is one of these, so that an unrelated guide goes on.
void FinishGuide(std::initializer_list<std::string_view> ids) {
    if (std::ranges::count(ids, RailsMgr::RailId()) > 0) RailsMgr::Finish();
}

bool IsTraining() {
    return WinMgr::IsActive(WindowId::trainNavWin) || WinMgr::IsActive(WindowId::RetrainArmyWin);
}

}  // namespace

// --- the window

void WorldWarWinController::Init() {
    // This object is only the pattern for the signs, so it stays hidden; InitMap activates the
    // copies.
    dotInfo->SetActive(false);
    recommendedContainer->SetActive(false);
    auto* sea = background->GetOrAddComponent<engine::WorldWidgets>();
    sea->SetDepthOffset(SEA_DEPTH);
    background->SetLayer(LAYER);
    Util::SetOnClick(background, engine::Callback<>(this, [this] { OnBackgroundTapped(); }));

    constexpr engine::Vector3 START{-3.2f, 2.5f, -41};
    constexpr float USUAL_ASPECT = 16.0f / 9, FARTHEST = -49.5f;  // beyond it, details fade
    constexpr engine::Color BEYOND_THE_SEA{0.09f, 0.23f, 0.33f};
    engine::Camera* camera = Main::Context().wwCamera.Get();
    if (!camera) return;  // tests load the window without the scene
    camera->SetCullingMask(1u << LAYER);
    camera->SetOrder(1);
    camera->SetClearColor(BEYOND_THE_SEA);
    // A narrow screen shows as much of the map's width from farther away.
    const float distance = START.z * std::max(1.0f, USUAL_ASPECT / camera->Aspect());
    // The z values are negative, so the larger one is nearer. At 16:9 or wider the distance stays
    // -41; at 16:10 it becomes about -45.6; at 4:3 it would be about -54.7 and is held at -49.5.
    GameInputArbitrator::GetWWCameraHelper().SetPosition({START.x, START.y, std::max(distance, FARTHEST)});
}

// Clones the signs ahead of time, one for each territory, for InitMap to take. Without a loaded
// window there is nothing to clone, and the pool stays as it is.
void WorldWarWinController::FillDotInfoPool() {
    const WorldWarWinController* window = WinMgr::worldWarWin(Load::Never);
    const WarMapRow* map = FindWarMap(WorldWarMgr::GetMap());
    if (!window) return;
    EmptyDotInfoPool();
    for (size_t i = 0; i < (map ? map->territories : 0); ++i) dotInfoPool.emplace_back(window->dotInfo->Clone());
}

void WorldWarWinController::EmptyDotInfoPool() {
    // The pool is emptied before the first object is destroyed, so it never lists one that is
    // going away. References whose object is already gone are skipped.
    for (const auto& spare : std::exchange(dotInfoPool, {}))
        if (spare) spare->Destroy();
}

void WorldWarWinController::Close() {
    WinMgr::HideWorldWar();
}

// OnDisable undoes each of these steps, so a change to one needs its counterpart in the other. The
// camera is optional, as in Init.
void WorldWarWinController::OnEnable() {
    GlobalVars::worldWarMode = true;
    if (Main::Context().wwCamera) GameInputArbitrator::GetWWCameraHelper().SetActive(true);
    WinMgr::AddOpenedWindowWithAction(&Object(), &WinMgr::HideWorldWar);
}

void WorldWarWinController::OnDisable() {
    GlobalVars::worldWarMode = false;
    if (Main::Context().wwCamera) GameInputArbitrator::GetWWCameraHelper().SetActive(false);
    WinMgr::RemoveOpenedWindow(&Object());
    // PrepareResultsDay may have streamed victory or defeat music, so leaving the map starts the
    // home music again.
    AudioMgr::Stream(TagEnum::home_music);
}

// Fades the details out while the camera is far away.
void WorldWarWinController::Update(float) {
    // Before the map is built, or in a state without participants, there are no details to fade.
    if (!m_UIisInit || !IsWarUnderWay(m_cachedWorldState)) return;
    const float z = GameInputArbitrator::GetWWCameraHelper().GetPosition().z;
    const float start = GlobalVars::WW_CAMERA_LOD_START, finish = GlobalVars::WW_CAMERA_LOD_FINISH;
    // With start -60 and finish -40, a camera at -45 gives 15 / 20 = 0.75. Equal limits cause no
    // division by zero, because a z that is not beyond finish is then not beyond start either.
    const float alpha = z > finish ? 1 : z > start ? (z - start) / (finish - start) : 0;
    // The exact comparison is enough: a resting camera gives the same value again, and the dots
    // are spared the work.
    if (alpha == m_alpha) return;
    m_alpha = alpha;
    UpdateZoomVisibility();
}

void WorldWarWinController::UpdateZoomVisibility() {
    for (const auto& [name, dot] : m_dotControllers)
        if (dot) dot->UpdateZoomVisibility(m_alpha);
}

// --- states

void WorldWarWinController::UpdateUI() {
    constexpr float TRANSITION_SECONDS = 2;
    const WorldWarState state = WorldWarMgr::GetState();
    if (m_cachedWorldState != state || m_rebuildMap) {
        // These cases are built at once, without the loading screen and the delay.
        if (IsTraining() || state == SEARCHING) return DoTransition();
        WinMgr::SetLoadingWinActive(true);
        // The flag stays set until DoTransition clears it, so calls during the two seconds of
        // waiting start no second timer.
        if (std::exchange(m_isTransitionDue, true)) return;  // one is enough, however often it is asked for
        // The window may be destroyed during the wait, hence the reference that is checked before
        // use.
        return Util::WaitSeconds(TRANSITION_SECONDS, [self = engine::Ref(this)] {
            if (self) self->DoTransition();
        });
    }
    if (state == PLANNING_DAY) {
        UpdateSlots();
        UpdateSwapWin();
    } else if (state == BATTLE_DAY) {
        UpdateBattleDay();
        RefreshWarMark();
    } else if (state == RESULTS) {
        UpdateSlots();
    }
    WinMgr::HandleReturnToWorldWarMapView();
}

void WorldWarWinController::DoTransition() {
    // Clearing m_UIisInit makes InitUI build again, and clearing m_isTransitionDue lets the next
    // change of state schedule a transition.
    m_isTransitionDue = m_UIisInit = m_rebuildMap = false;
    // Read again here, not taken from the time of scheduling, so a state that changed during the
    // wait is the one that gets built.
    m_cachedWorldState = WorldWarMgr::GetState();
    InitUI();
    WinMgr::HandleReturnToWorldWarMapView();
}

void WorldWarWinController::InitUI() {
    if (!m_UIisInit) {
        // Selection and recommendation refer to dots, and InitMap may destroy those with the old
        // map, so both are dropped first.
        ClearSelection();
        Recommend(nullptr);
        if (m_cachedWorldState == PLANNING_DAY) {
            PreparePlanningDay();
        } else if (m_cachedWorldState == BATTLE_DAY) {
            PrepareBattleDay();
        } else if (m_cachedWorldState == RESULTS) {
            PrepareResultsDay();
        } else {
            // Without a war under way the map is an empty background. While searching, even the
            // dots' update is left out.
            InitMap();
            ClearMap();
            if (m_cachedWorldState != SEARCHING) UpdateSlots();
        }
        RefreshWarMark();
        m_UIisInit = true;
        // No computed alpha is ever -1, so the next Update passes the real value to the dots even
        // if the camera has not moved.
        m_alpha = -1;
    }
    // While IsAwayAtWar holds, the loading screen stays up.
    if (WinMgr::IsLoadingWinActive() && !WorldWarMgr::IsAwayAtWar()) WinMgr::SetLoadingWinActive(false);
    WorldWarDotController::isSelecting = false;
}

void WorldWarWinController::PreparePlanningDay() {
    AudioMgr::Play(TagEnum::planning_day);
    // Makes InitMap go through the map again even if it is the one already showing.
    m_mapInit = false;
    InitMap();
    ClearMap();
    PopulateMap();
    m_showGoodGuys = true;
    StartPlanningGuides();
    Main::pm()->DoGloryFtue("glory_ww_hud");
    // ClearMap has set m_alpha to 0, so details start out hidden until Update works out the value
    // for the camera's position.
    UpdateZoomVisibility();
}

void WorldWarWinController::PrepareBattleDay() {
    AudioMgr::Play(TagEnum::battle_day);
    m_mapInit = false;
    InitMap();
    ClearMap();
    PopulateMap();
    // The battle map favours the other side, where planning day favours the player's own.
    m_showGoodGuys = false;
    if (!WorldWarMgr::IsObserver()) {
        // Comes after PopulateMap, since a target can be chosen only once the dots have their
        // participants.
        Recommend(GetRecommendedAttack());
        // StartBattleGuides starts no battle guide while another one is running, so those left
        // from planning day are ended first.
        FinishGuide({"world_war_intro", "glory_ww_hud"});
    }
    StartBattleGuides();
    Main::pm()->DoGloryFtue("glory_ww_hud");
    UpdateZoomVisibility();
}

void WorldWarWinController::PrepareResultsDay() {
    // A war that the player's clan did not win gets the defeat music, whoever the winner is.
    AudioMgr::Stream(WorldWarMgr::GetWinner() == Main::pm()->GetClanId2() ? TagEnum::battle_victory
                                                                          : TagEnum::battle_defeat);
    // Unlike the other two days, this one leaves m_mapInit alone, so a map that already shows is
    // kept.
    InitMap();
    ClearMap();  // another war's participants may be on it
    PopulateMap();
    FinishGuide({"world_war_battle_day", "glory_ww_hud"});
    UpdateZoomVisibility();
}

// --- the first time

void WorldWarWinController::StartPlanningGuides() {
    if (WorldWarMgr::IsDebugMode()) return;
    const PlayerModel& player = *Main::pm();
    // One step of this chain applies at a time. Observers have a guide of their own; others get
    // the introduction, then the donation of tactics once they have a stronghold above level 0,
    // and the spy skill after that. If no step fits, nothing starts and a later visit tries again.
    if (WorldWarMgr::IsObserver()) {
        if (!Util::HasSeenWorldWarParticipantFtue())
            RailsMgr::CheckAndGo(TagEnum::STAT_FTUE_WORLD_WAR_OBSERVER, "world_war_observer");
    } else if (player.GetTotalStat(TagEnum::STAT_FTUE_WORLD_WAR_INTRO) <= 0) {
        RailsMgr::CheckAndGo(TagEnum::STAT_FTUE_WORLD_WAR_INTRO, "world_war_intro");
    } else if (player.GetTotalStat(TagEnum::STAT_FTUE_WORLD_WAR_DONATE_TROOP_TACTICS) > 0) {
        Main::TryLearnedSpySkillFTUE();
    } else if (const auto stronghold = TagQuery::First(TagEnum::stronghold); stronghold && stronghold->GetLevel() > 0) {
        RailsMgr::CheckAndGo(TagEnum::STAT_FTUE_WORLD_WAR_DONATE_TROOP_TACTICS, "DonateTroopTacticsWorldWar");
    }
}

void WorldWarWinController::StartBattleGuides() {
    if (WorldWarMgr::IsObserver()) return StartPlanningGuides();
    PlayerModel& player = *Main::pm();
    if (!WorldWarMgr::IsDebugMode() && !RailsMgr::IsEnabled() && WorldWarMgr::CanAttack()) {
        if (player.GetTotalStat(TagEnum::STAT_FTUE_WORLD_WAR_BATTLE_DAY) < 1) {
            // The short guide below goes by this stat, so the full guide counts for both.
            player.SimAdd(TagEnum::STAT_FTUE_WORLD_WAR_BATTLE_DAY_RUBIES_ONLY, 1);
            RailsMgr::CheckAndGo(TagEnum::STAT_FTUE_WORLD_WAR_BATTLE_DAY, "world_war_battle_day");
        } else if (GlobalVars::EnableAllianceCurrency) {
            RailsMgr::CheckAndGo(TagEnum::STAT_FTUE_WORLD_WAR_BATTLE_DAY_RUBIES_ONLY,
                                 "world_war_battle_day_rubies_only");
        }
    }
    Main::TryLearnedSpySkillFTUE();
}

// --- the map

void WorldWarWinController::InitMap() {
    const WarMapRow* row = FindWarMap(WorldWarMgr::GetMap());
    if (!row) row = &WAR_MAPS[1];  // no war yet: any map will do as a background
    engine::SceneObject* map = WinMgr::GetWindow(row->window, Load::IfNeeded);
    // Leaves everything as it is when the map's window could not be loaded, or when this map is
    // already set up.
    if (!map || (m_mapInit && dotContainer == map)) return;
    if (dotContainer && dotContainer != map) dotContainer->Destroy();
    dotContainer = map;
    const engine::AtlasPtr atlas = engine::Atlases::Find(row->name);
    AddMapPicture(*map, atlas, "ground", GROUND_DEPTH);
    // Emptied because entries of the former map would otherwise remain under their names.
    m_dotControllers = {};
    // Iterates over a copy, so changes to the map's children during the loop cannot disturb it.
    for (engine::SceneObject* node : std::vector(map->Children())) {
        auto* dot = node->GetComponent<WorldWarDotController>();
        if (!dot) {
            // Only a node without a controller gets one, along with its picture and sign. On a
            // second pass over the same map, nodes keep what they have.
            dot = node->AddComponent<WorldWarDotController>();
            AddMapPicture(*node, atlas, node->Name(), TERRITORY_DEPTH);
            while (!dotInfoPool.empty() && !dotInfoPool.back()) dotInfoPool.pop_back();
            // Dead references at the end of the pool have just been dropped, so the last entry is
            // usable. An empty pool costs a clone here instead.
            engine::SceneObject* info = dotInfoPool.empty() ? dotInfo->Clone() : dotInfoPool.back().Get();
            if (!dotInfoPool.empty()) dotInfoPool.pop_back();
            info->GetComponent<WarDotInfo>()->label->SetWidth(row->nameWidth);
            dot->Init(*info, *this);
            info->SetActive(true);
        }
        // Participants name their territory by this same string in their position, which is how
        // PopulateMap finds the dot.
        m_dotControllers.Set(node->Name(), dot);
    }
    map->SetActive(true);
    m_mapInit = true;
}

void WorldWarWinController::PopulateMap() {
    const WorldWarMgr::Dots players = WorldWarMgr::GetPlayers();
    for (const WorldWarDot& participant : players) {
        // An empty position means no territory, as for a participant whom ConquerTerritory has
        // driven out.
        if (participant->position.empty()) continue;
        WorldWarDotController* dot = GetDotController(participant->position);
        if (!dot) {
            const WarMapRow* map = FindWarMap(WorldWarMgr::GetMap());
            // A position that the map lacks is logged and skipped, so the other participants still
            // appear.
            DBG::Log("WORLD WAR: could not find position {0} in territory list. Player count is {1}, Map is {2}",
                     DBG::SEVERE, DBG::Main, participant->position, players.size(), map ? map->name : "NONE");
            continue;
        }
        dot->SetPlayer(participant);
        if (participant->IsPlayer()) m_self = dot;
    }
    ClearSelection();
    UpdateAttackWin();
}

void WorldWarWinController::ClearMap() {
    for (const auto& [name, dot] : m_dotControllers) {
        if (!dot) continue;
        // Reset comes first, so that InitUI draws the dot without its former participant.
        dot->Reset();
        dot->InitUI();
    }
    m_alpha = 0;
    ClearSelection();
    UpdateAttackWin();
}

void WorldWarWinController::UpdateSlots() {
    const bool isBattleDay = WorldWarMgr::GetState() == BATTLE_DAY;
    for (const auto& [name, dot] : m_dotControllers)
        if (dot) isBattleDay ? dot->PlayUpdateSequence() : dot->UpdateUI();
    if (selectedDotController) selectedDotController->UpdateSword();
    // Withdraws the recommendation; on battle day UpdateBattleDay makes a new one right after.
    Recommend(nullptr);
}

void WorldWarWinController::UpdateBattleDay() {
    UpdateSlots();
    // Has to follow UpdateSlots, which would clear it again.
    if (!WorldWarMgr::IsObserver()) Recommend(GetRecommendedAttack());
    UpdateAttackWin();  // it tells whether its base is the recommended one
}

void WorldWarWinController::UpdateSlot(const std::string& territoryName) {
    if (WorldWarDotController* dot = GetDotController(territoryName)) dot->UpdateUI();
}

void WorldWarWinController::ConquerTerritory(WorldWarDotController& target, const WorldWarDot& victor,
                                             WorldWarDotData& vanquished) {
    // Example: the holder of A conquers B. The victor's position becomes B, the vanquished one's
    // becomes empty, and the dot of B shows the victor. The two must be different participants, or
    // the clearing would undo the assignment.
    victor->position = target.Object().Name();
    vanquished.position.clear();
    target.SetPlayer(victor);
    if (selectedDotController) selectedDotController->UpdateUI();
}

REGISTER_WINDOW(WorldWarWinController);

}  // namespace game
