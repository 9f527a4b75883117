/*
 * Answers a scenario's questions about the running game by filling a ScenarioGame with functions.
 * AskGame hooks the log first, so that lines count from then on. Questions about a tag go through
 * FindTag, and an unknown name gives an empty answer. The functions for the books share one
 * object, and those that control the server are set only when its process is known.
 */
#include "client/GameAnswers.h"

#include <signal.h>

#include <array>
#include <chrono>
#include <cstdio>
#include <memory>
#include <thread>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/loading/MainContent.h"
#include "client/Books.h"
#include "client/Options.h"
#include "config/tags/TagNames.h"
#include "content/bundles/BundleMgr.h"
#include "core/log/DBG.h"
#include "engine/Camera.h"
#include "engine/SceneObject.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "server/ServerHVMREST.h"
#include "ui/manager/WinMgr.h"
#include "world/entity/EntityController.h"

namespace client {
namespace {

namespace Main = game::Main;
using game::TagEnum;

std::optional<TagEnum> FindTag(const std::string& name) {
    TagEnum tag;
    return game::TagNames::Find(name, tag) ? std::optional(tag) : std::nullopt;
}

// The order is that of the simulation's references, and EntityPosition counts in it. References
// that yield no entity are skipped.
std::vector<game::EntityController*> FindEntities(TagEnum kind) {
    std::vector<game::EntityController*> found;
    for (const auto& reference : Main::Context().m_entitiesInSimulation)
        if (game::EntityController* entity = reference.Get(); entity && entity->HasTag(kind)) found.push_back(entity);
    return found;
}

// An unknown name gives no answer, while a known kind without entities gives 0, so a scenario can
// tell the two apart.
std::optional<int> CountEntities(const std::string& kind) {
    const auto tag = FindTag(kind);
    return tag ? std::optional(static_cast<int>(FindEntities(*tag).size())) : std::nullopt;
}

std::optional<engine::Vector2> EntityPosition(const std::string& kind, int number) {
    const auto tag = FindTag(kind);
    const engine::Camera* camera = engine::Camera::Main();
    if (!tag || !camera) return std::nullopt;
    const auto entities = FindEntities(*tag);
    // Numbers begin at 1: of three entities, 3 takes index 2, while 0 and 4 have no position.
    if (number < 1 || static_cast<size_t>(number) > entities.size()) return std::nullopt;
    const game::EntityController& entity = *entities[static_cast<size_t>(number) - 1];
    if (!entity.isobody) return std::nullopt;
    // The isometric position becomes a place in the scene first, which the camera then turns into
    // one on the screen.
    return camera->WorldToScreen(game::IsoTransform::iso2Screen(entity.isobody->position()));
}

std::optional<double> Total(const std::string& stat) {
    const auto tag = FindTag(stat);
    if (!tag || !Main::pm()) return std::nullopt;
    return Main::pm()->GetTotalStat(*tag);
}

std::vector<engine::Vector2> EntityPositions() {
    std::vector<engine::Vector2> positions;
    const engine::Camera* camera = engine::Camera::Main();
    if (!camera) return positions;
    for (const game::EntityController* entity : FindEntities(TagEnum::selectable))
        if (entity->isobody)
            positions.push_back(camera->WorldToScreen(game::IsoTransform::iso2Screen(entity->isobody->position())));
    return positions;
}

// One counter for each severity, at the index of its value.
std::array<int, static_cast<size_t>(game::DBG::LogSeverity::NumSeverities)> s_loggedLines{};

// A player's console tells only what went wrong.
void WatchConsole(bool printsInfo) {
    game::DBG::SetConsole([printsInfo](game::DBG::LogSeverity severity, const std::string& text) {
        // Counted before the filter below, so info lines that a player's console leaves out count
        // too.
        ++s_loggedLines[static_cast<size_t>(severity)];
        if (printsInfo || severity != game::DBG::INFO) std::fprintf(stderr, "%s\n", text.c_str());
    });
}

int LoggedLines(const std::string& severity) {
    // The index of a name picks the counter, so the order must be that of DBG::LogSeverity.
    static constexpr const char* NAMES[] = {"info", "warn", "error", "severe"};
    for (size_t i = 0; i < std::size(NAMES); ++i)
        if (severity == NAMES[i]) return s_loggedLines[i];
    return 0;
}

// Adds up only gates that are permitted and belong to a bundle. IsBundleGate also fills in
// loadingGate, so it has to come before the question for the size.
int64_t MissingDownloads() {
    int64_t bytes = 0;
    for (const auto& [gate, isPermitted] : Main::Context().downloadPermissions) {
        game::LoadingGate loadingGate;
        if (isPermitted && Main::IsBundleGate(gate, loadingGate))
            bytes += game::BundleMgr::GetDownloadSize(loadingGate);
    }
    return bytes;
}

}  // namespace

ScenarioGame AskGame(const Options& options) {
    WatchConsole(options.developerTools);
    ScenarioGame game;
    // A window that isn't in the scene counts as closed, so this answer is never empty.
    game.isWindowOpen = [](const std::string& window) {
        return std::optional(engine::SceneObject::Find(window) != nullptr);
    };
    game.countEntities = CountEntities;
    game.total = Total;
    game.entityPosition = EntityPosition;
    game.loggedLines = LoggedLines;
    game.entityPositions = EntityPositions;
    game.missingDownloads = MissingDownloads;
    game.canGoBack = &game::WinMgr::IsAnyWindowOpen;
    game.isServerAsked = [] { return game::ServerHVMREST::GetQueueSize() > 0; };
    // The three functions below hold the same books, which live as long as one of them does.
    const auto books = std::make_shared<Books>();
    game.checkBooks = [books] { return books->Check(); };
    game.saveBooks = [books, file = options.dataFolder + "/books"] { books->Save(file); };
    game.openBooks = [books, file = options.dataFolder + "/books"] { books->Load(file); };
    // With 0 or a negative number, kill would signal a whole group of processes. The functions
    // then stay unset, and the scenario's commands for the server fail with a message.
    if (options.serverProcess > 0) {
        game.setServerAnswering = [process = options.serverProcess](bool answers) {
            ::kill(process, answers ? SIGUSR2 : SIGUSR1);
            // The scenario's time flies; the server needs some to notice.
            std::this_thread::sleep_for(std::chrono::milliseconds(200));
        };
        game.crashServer = [process = options.serverProcess] { ::kill(process, SIGKILL); };
    }
    return game;
}

}  // namespace client
