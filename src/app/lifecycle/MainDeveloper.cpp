/*
 * Starts the game from a state in a file and holds the switches that developers use while it runs.
 * A state is read and parsed before anything is replaced; then the player, achievements, quests
 * and campaign are loaded, and the entities come last, because their callback builds the new
 * world. PreparePlayerAtSpecificAge resets the player and goes the same way with the map of an
 * age. The switches work on the shared MainContext.
 */
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "app/lifecycle/MainPause.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainHome.h"
#include "app/simulation/MainSimulation.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/session/MainBattle.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "core/UtilPlatform.h"
#include "core/io/JsonText.h"
#include "core/io/UtilFiles.h"
#include "core/log/DBG.h"
#include "engine/SceneObject.h"
#include "liveops/quests/AchievementMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"
#include "services/devtools/MainDeveloper.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/WorldGrid.h"

// Tools for developers, such as starting from a state in a file instead of a login.
namespace game {
namespace {

constexpr const char* STARTING_MAP = "startingmap";

struct AgeMap {
    const char *file, *campaign;
};
// The index is the age less one: age 3 takes devIronAgeMap with the campaign bronze. Ages 7 to 9
// share one map, and their repeated entries keep the table's size equal to the highest age.
constexpr AgeMap AGE_MAPS[] = {
    {"devStoneAgeMap", "stone"},          {"devBronzeAgeMap", "bronze"},        {"devIronAgeMap", "bronze"},
    {"devClassicalAgeMap", "bronze"},     {"devMedievalAgeMap", "bronze"},      {"devGunpowderAgeMap", "bronze"},
    {"devEnlightenmentAgeMap", "bronze"}, {"devEnlightenmentAgeMap", "bronze"}, {"devEnlightenmentAgeMap", "bronze"},
};

// Logs an error and returns null when the state can't be read.
JsonValue ReadGameState(const std::string& file, const std::string& path) {
    const std::optional<std::string> text = Util::loadFromFile(file, path);
    if (!text || text->empty()) {
        DBG::Log("Could not load game state from file @ {0}/{1}{2}", DBG::ERROR, DBG::Main, path, file, ".txt");
        return {};
    }
    JsonValue state;
    std::string error;
    // Text that parses but has no map at its top is refused too, since the callers look up their
    // parts by key.
    if (ReadJson(*text, state, error) && state.IsMap()) return state;
    DBG::Log("Could not deserialize game state from file @ {0}/{1}{2}", DBG::ERROR, DBG::Main, path, file, ".txt");
    return {};
}

// Completes the load for a chosen age. The player is saved last, after the quests have started and
// the campaigns are reset.
void StartAtAge(bool isLoaded) {
    if (!isLoaded) return Main::OfferRestartWithoutGameData();
    Main::pm()->InitStartTime();
    QuestMgr::Start();
    Main::ResetCampaigns();
    Main::SavePlayerModel();
}

}  // namespace

void Main::LoadEntireGameStateByFile(const std::string& file) {
    // The flag stays up until the completion runs, which happens after a failed read as well as
    // after a finished world.
    GlobalVars::isLoadingFromFile = true;
    LoadEntireGameStateByFile(
        file, false,
        [](bool isLoaded) {
            GlobalVars::isLoadingFromFile = false;
            // A failed read returns before anything is reset, so a world that is already populated
            // can go on. Only without one is a restart offered.
            if (!isLoaded && !GlobalVars::isWorldFinishedPopulating) OfferRestartWithoutGameData();
        },
        "");
}

// Without a completion, a failed read shows only in the log.
void Main::LoadEntireGameStateByFile(const std::string& file, bool reassignIds, const std::string& path) {
    LoadEntireGameStateByFile(file, reassignIds, {}, path);
}

void Main::LoadEntireGameStateByFile(const std::string& file, bool reassignIds,
                                     std::function<void(bool isLoaded)> OnComplete, const std::string& path) {
    const JsonValue state = ReadGameState(file, path);
    if (state.IsNull()) {
        if (OnComplete) OnComplete(false);
        return;
    }
    const std::shared_ptr<PlayerModel> model = Context().pm;
    // A state without a player keeps the present player's data.
    if (const JsonValue* player = state.Find("player")) model->LoadData(*player);
    ResetForNewWorldLoad();
    AchievementMgr::LoadObject(state["achievements"]);
    QuestMgr::Reset();
    QuestMgr::LoadData(state["QuestMgr"]);
    CampaignMgr::LoadObject(state["campaign"]);
    // The captures are copies, so the model and the completion stay alive if the callbacks run
    // after this function has returned.
    DeserializeEntityJSONObjects(model, state["entities"], [=](Entities entities) {
        // The ids are replaced before the entities are handed to the new world, which therefore
        // starts with the new ones.
        if (reassignIds)
            for (const EntityRef& entity : entities) entity->SetUniqueId(model->GetNewUniqueId());
        InitializeNewWorld(model, std::move(entities), [OnComplete] {
            if (OnComplete) OnComplete(true);
        });
    });
}

// Replaces the player's data and the entities but loads no achievements, quests or campaign. When
// the file can't be read, the present world stays as it is.
void Main::LoadJustWorldByFile(std::shared_ptr<PlayerModel> model, const std::string& map) {
    const JsonValue state = ReadGameState(map, "");
    if (state.IsNull()) return;
    ResetForNewWorldLoad();
    model->LoadData(state["player"]);
    DeserializeEntityJSONObjects(model, state["entities"],
                                 [model](Entities entities) { InitializeNewWorld(model, std::move(entities), {}); });
}

void Main::LoginAtSpecificAge(int32_t age, const std::string& nation) {
    if (!Util::HasDeveloperTools()) return;
    LoginAsNewPlayer(false);
    Context().specificAge = age;
    Context().specificNation = nation;
}

void Main::PreparePlayerAtSpecificAge(int32_t age, const std::string& nation) {
    MainContext& main = Context();
    PlayerStatusQuery::Reset(main.player->GetPlayerID());
    RailsMgr::persistenceEnabledThisStep = true;
    main.godMode = false;
    main.newPlayer = true;
    main.pm->PlayerModelReset();
    // The attribute is one higher than the argument: age 3 is stored as "4".
    main.pm->attribs.Set("AGE", std::to_string(age + 1));
    // Outside 1 to 9 there is no entry in the table. The starting map is loaded instead, with the
    // file's own ids, and the nation and campaign arguments play no part.
    if (age < 1 || age > static_cast<int32_t>(std::size(AGE_MAPS))) return LoadEntireGameStateByFile(STARTING_MAP);
    const AgeMap& map = AGE_MAPS[age - 1];
    LoadEntireGameStateByFile(map.file, true, &StartAtAge, "");
    // Set after the call above, which has by then read the file's player data; set earlier, the
    // nation could be overwritten by it.
    main.pm->SetNation(Util::ParseTagEnumNoEdit(nation), true);
    SetCampaign(map.campaign);
}

bool Main::GodMode() {
    return Context().godMode;
}

bool Main::InCombatTest() {
    return Context().inCombatTest;
}

void Main::InCombatTest(bool value) {
    Context().inCombatTest = value;
}

void Main::ToggleGodMode() {
    if (Util::HasDeveloperTools()) Context().godMode = !Context().godMode;
}

void Main::TimeWarp(double seconds) {
    // Warps add up: two of 3600 seconds move the offset by 7200. The player model is told only the
    // new step, not the sum.
    SetTimeOffset(GetTimeOffset() + seconds);
    if (pm()) pm()->UpdateTimeWarpTime(seconds);
}

void Main::ResetTimeWarp() {
    if (pm()) pm()->ResetWarpTime();
}

bool Main::CheckWorldCode(int32_t x, int32_t y, int32_t, int32_t mask) {
    const engine::Vector3& origin = Context().worldOffset;
    // The coordinates count from the world's offset, whose fraction is cut off: an offset of 12.7
    // and an x of 3 give 15. One common bit is enough, so a code of 5 passes a mask of 6.
    return (World::GetCodes(static_cast<int32_t>(origin.x) + x, static_cast<int32_t>(origin.y) + y) & mask) != 0;
}

// Leaves the original switched off and points the caller's reference at an active clone under the
// UI root. A second call with the same reference would clone the clone. An empty reference is left
// alone.
void Main::InstantiateUIWin(engine::Ref<engine::SceneObject>& window) {
    engine::SceneObject* original = window.Get();
    if (!original) return;
    original->SetActive(false);
    window = original->Clone(Context().uiRoot.Get());
    window->SetActive(true);
}

void Main::CheatResetLibrary() {
    if (const EntityRef library = Context().tagQuery->GetOne(TagEnum::library)) library->ResetLibraryResearch();
}

}  // namespace game
