/*
 * Answers what a scenario asks about the running game, and finds entities and their pixels for the
 * commands that tap. GAME_CONDITIONS ties each wording to a function that gets the split words and
 * returns whether the condition holds, with a text that tells what was found. WatchConsole must
 * run before `log` can find anything, because its callback fills the counters that AskLog reads.
 * Kinds of entities are looked up as tags, and FindEntities sets the order on which numbers such
 * as house#2 rest.
 */
#include "client/scenarios/ScenarioGame.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <array>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/loading/MainContent.h"
#include "client/scenarios/Scenario.h"
#include "config/tags/TagNames.h"
#include "content/bundles/BundleMgr.h"
#include "core/log/DBG.h"
#include "engine/Camera.h"
#include "engine/NativeAlert.h"
#include "engine/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Markup.h"
#include "engine/ui/TextFit.h"
#include "engine/ui/Touches.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "world/entity/EntityController.h"

namespace client {
namespace Main = game::Main;
using game::TagEnum;

namespace {

struct LoggedLines {
    int count = 0;
    std::string last;
};
// Indexed by severity. The counts only grow, so one logged error makes `log error none` fail for
// the rest of the run.
std::array<LoggedLines, static_cast<size_t>(game::DBG::LogSeverity::NumSeverities)> s_loggedLines;

std::optional<TagEnum> FindTag(const std::string& name) {
    TagEnum tag;
    return game::TagNames::Find(name, tag) ? std::optional(tag) : std::nullopt;
}

// Walks the simulation's list, skips references that give no entity and keeps those with the tag.
// The list is built anew for each call.
std::vector<game::EntityController*> FindEntities(TagEnum kind) {
    std::vector<game::EntityController*> found;
    for (const auto& reference : Main::Context().entitiesInSimulation)
        if (game::EntityController* entity = reference.Get(); entity && entity->HasTag(kind)) found.push_back(entity);
    // Entities that are rebuilt or return from a journey move to the end of the simulation's list. Sorted by id, they
    // keep their number.
    std::ranges::stable_sort(found, {}, &game::EntityController::uniqueId);
    return found;
}

Answer Unknown(const std::string& name) {
    return {false, "the game doesn't know \"" + name + "\""};
}

Answer IsOpen(bool isOpen, const std::string& wanted) {
    return {isOpen == (wanted == "open"), isOpen ? "it is open" : "it is closed"};
}

Answer AskWindow(const Scenario&, const Words& words) {
    return IsOpen(engine::SceneObject::Find(words[1]) != nullptr, words[2]);
}

Answer AskAlert(const Scenario&, const Words& words) {
    return IsOpen(engine::NativeAlert::Current() != nullptr, words[1]);
}

// A widget that doesn't exist counts as hidden, so `hidden` holds for an unknown name too.
Answer AskWidget(const Scenario&, const Words& words) {
    const engine::SceneObject* widget = engine::FindWidget(words[1]);
    const bool isShown = widget && widget->IsActive();
    return {isShown == (words[2] == "shown"), isShown ? "it is shown" : "it is hidden"};
}

Answer AskText(const Scenario&, const Words& words) {
    engine::SceneObject* widget = engine::FindWidget(words[1]);
    if (!widget) return {false, "there is no widget \"" + words[1] + "\""};
    const auto* field = widget->GetComponent<engine::InputField>();
    const auto* label = widget->GetComponentInChildren<engine::Label>();
    if (!field && !label) return {false, "\"" + words[1] + "\" shows no text"};
    std::string text = field ? field->Value() : engine::StripMarkup(label->Text());
    // When the text has nothing but blanks, find_last_not_of returns npos, and npos + 1 wraps to
    // 0: the whole text goes.
    text.erase(text.find_last_not_of(" \n") + 1);
    // Three words ask for the exact text. With four, words[2] is `has`, and words[3] may stand
    // anywhere in the text.
    const bool holds = words.size() == 3 ? text == words[2] : text.find(words[3]) != text.npos;
    return {holds, "the text is \"" + text + "\""};
}

Answer AskTextsFit(const Scenario&, const Words&) {
    const auto cramped = engine::FindCrampedTexts(engine::Canvas::Main()->Object());
    return {cramped.empty(), fmt::format("these have no room: {}", fmt::join(cramped, ", "))};
}

Answer AskZoom(const Scenario&, const Words& words) {
    return Compare(engine::Camera::Main()->OrthographicSize(), words[1], words[2]);
}

Answer AskClock(const Scenario& scenario, const Words& words) {
    return Compare(scenario.Seconds(), words[1], words[2]);
}

Answer AskDownloads(const Scenario&, const Words&) {
    int64_t missing = 0;
    // Only gates that are permitted and belong to a bundle add to the sum.
    for (const auto& [gate, isPermitted] : Main::Context().downloadPermissions) {
        game::LoadingGate loadingGate;
        if (isPermitted && Main::IsBundleGate(gate, loadingGate))
            missing += game::BundleMgr::GetDownloadSize(loadingGate);
    }
    return {missing == 0, fmt::format("{} bytes are still to come", missing)};
}

Answer AskLog(const Scenario&, const Words& words) {
    static constexpr std::string_view NAMES[] = {"info", "warn", "error", "severe"};
    // `log warn none` starts at index 1 and also checks error and severe, so a worse line breaks
    // the condition as well. NAMES must keep the order of LogSeverity, whose values index the
    // counters. An unknown name starts at the end and checks nothing.
    for (auto severity = static_cast<size_t>(std::ranges::find(NAMES, words[1]) - NAMES); severity < std::size(NAMES);
         ++severity) {
        const auto& [count, last] = s_loggedLines[severity];
        if (count > 0) return {false, fmt::format("{} such lines were logged, the last of them: {}", count, last)};
    }
    return {true, {}};
}

Answer AskEntities(const Scenario&, const Words& words) {
    const auto tag = FindTag(words[1]);
    return tag ? Compare(static_cast<double>(FindEntities(*tag).size()), words[2], words[3]) : Unknown(words[1]);
}

Answer AskTotal(const Scenario&, const Words& words) {
    const auto tag = FindTag(words[1]);
    // Without a player model the answer is Unknown too, even for a tag that exists.
    return tag && Main::pm() ? Compare(Main::pm()->GetTotalStat(*tag), words[2], words[3]) : Unknown(words[1]);
}

const Conditions GAME_CONDITIONS = {
    {"window NAME open|closed", AskWindow},
    {"alert open|closed", AskAlert},
    {"widget NAME shown|hidden", AskWidget},
    {"text NAME TEXT", AskText},
    {"text NAME has TEXT", AskText},
    {"texts fit", AskTextsFit},
    {"zoom >=|<= SIZE", AskZoom},
    {"clock >= SECONDS", AskClock},
    {"downloads done", AskDownloads},
    {"log info|warn|error|severe none", AskLog},
    {"entities KIND =|>=|<= N", AskEntities},
    {"total STAT =|>=|<= N", AskTotal},
};

}  // namespace

void WatchConsole(bool printsInfo) {
    game::DBG::SetConsole([printsInfo](game::DBG::LogSeverity severity, const std::string& text) {
        // Counts before it decides about printing, so info lines that aren't shown still reach
        // AskLog.
        auto& [count, last] = s_loggedLines[static_cast<size_t>(severity)];
        ++count;
        last = text;
        if (printsInfo || severity != game::DBG::INFO) std::fprintf(stderr, "%s\n", text.c_str());
    });
}

game::EntityController* FindEntity(const std::string& name) {
    // Without a mark, substr(0, npos) takes the whole name, and the number is 1. `house#2` gives
    // the tag house and the number 2, hence index 1 of the list sorted by id. Numbers below 1 or
    // beyond the list give null.
    const size_t mark = name.find('#');
    const auto tag = FindTag(name.substr(0, mark));
    if (!tag) return nullptr;
    const double number = mark == name.npos ? 1 : Number(name.substr(mark + 1));
    const auto entities = FindEntities(*tag);
    if (number < 1 || number > static_cast<double>(entities.size())) return nullptr;
    game::EntityController* entity = entities[static_cast<size_t>(number) - 1];
    // Callers read isobody without a check, so an entity that has none is reported as not found.
    return entity->isobody ? entity : nullptr;
}

// Without a camera the result is (-1, -1), which IsOnScreen in the input commands takes for a
// place off the screen.
engine::Vector2 PixelOfPlace(engine::Vector3 place) {
    const engine::Camera* camera = engine::Camera::Main();
    return camera ? camera->WorldToScreen(game::IsoTransform::iso2Screen(place)) : engine::Vector2{-1, -1};
}

std::vector<engine::Vector2> PixelsOfSelectableEntities() {
    std::vector<engine::Vector2> pixels;
    for (const game::EntityController* entity : FindEntities(TagEnum::selectable))
        if (entity->isobody) pixels.push_back(PixelOfPlace(entity->isobody->position()));
    return pixels;
}

}  // namespace client
