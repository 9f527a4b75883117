/*
 * Lets a scenario play guided sequences by tapping where the guide points, and asks about guides
 * and quests. The follow commands differ in their condition: each hands a function to
 * FollowGuideWhile, which once a second asks it, checks the deadline and taps what GuidedPixel
 * returns. GuidedPixel reads the current step and its pointer from RailsMgr anew for each tap, so
 * no pixel is kept while the guide moves on. The quest commands go straight to QuestMgr, without a
 * tap.
 */
#include <algorithm>

#include "app/Main.h"
#include "client/scenarios/Scenario.h"
#include "client/scenarios/ScenarioGame.h"
#include "config/tags/Tag.h"
#include "engine/Camera.h"
#include "engine/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Touches.h"
#include "liveops/quests/Quest.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailPointer.h"
#include "liveops/rails/RailStep.h"
#include "liveops/rails/RailsMgr.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"

// Guided sequences and quests in scenarios.
namespace client {
namespace {

using game::RailsMgr;

// Where a player who follows the guide would tap. Returns nothing while the step only has to be waited for.
std::optional<engine::Vector2> GuidedPixel() {
    const game::RailStep* step = RailsMgr::CurrentStep();
    if (!step) return std::nullopt;
    // Windows that random taps have opened over the guide: the account, and "leave the game?".
    for (const char* name : {"AccountLoginWin/closeButton", "OkCancelWin/dontButton"})
        if (const auto* no = engine::FindWidget(name); no && no->IsActive())
            return engine::Canvas::PointToPixel(engine::WidgetCenter(*no));
    // What the pointer shows comes before the continue button: first a point on the canvas, then
    // an entity in the world, whose place must go through the camera.
    if (const auto point = RailsMgr::Pointer().ShownPoint()) return engine::Canvas::PointToPixel(*point);
    if (const game::EntityController* entity = RailsMgr::Pointer().ShownEntity())
        return PixelOfPlace(entity->isobody->position());
    // Only a step with this tag is continued by its button. For other steps the target is ignored.
    const engine::SceneObject* button =
        step->HasTags(game::TagEnum::show_continue_button) ? step->TryGetUITarget() : nullptr;
    if (button && button->IsActive()) return engine::Canvas::PointToPixel(engine::WidgetCenter(*button));
    return std::nullopt;
}

engine::Task StartGuide(Scenario&, Words words) {
    RailsMgr::Go(words[1]);
    co_return;
}

// Taps once a second, as long as `goesOn` says so.
engine::Task FollowGuideWhile(Scenario& scenario, std::function<bool()> goesOn, double seconds) {
    const double end = scenario.Seconds() + seconds;
    for (;;) {
        co_await Scenario::Wait(1);
        // Asked before the deadline, so a guide that ends during the last second still counts as
        // done. As the wait comes first, even a condition that is false from the start costs one
        // second.
        if (!goesOn()) co_return;
        if (scenario.Seconds() > end) co_return scenario.Fail("the guide still runs: " + RailsMgr::RailId());
        if (const auto pixel = GuidedPixel()) co_await Scenario::Touch(*pixel, Scenario::FINGER_SECONDS);
    }
}

engine::Task FollowGuide(Scenario& scenario, Words words) {
    co_await FollowGuideWhile(
        scenario, [] { return !RailsMgr::RailId().empty(); }, Number(words[1]));
}

// Goes on when the guide ends elsewhere, since an empty id differs from the goal too. Another
// guide may still start until the time is up.
engine::Task FollowGuideTo(Scenario& scenario, Words words) {
    co_await FollowGuideWhile(
        scenario, [goal = words[1]] { return RailsMgr::RailId() != goal; }, Number(words[2]));
}

engine::Task FollowGuideSteps(Scenario& scenario, Words words) {
    constexpr double LONGEST_STEP = 120;
    for (int left = static_cast<int>(Number(words[1])); left > 0 && scenario.Problem().empty(); --left) {
        // The config's address tells steps apart. Without a current step isSameStep is false, so
        // each count that is left takes just the one second of the first wait.
        const auto config = RailsMgr::CurrentStep() ? RailsMgr::CurrentStep()->config : nullptr;
        const auto isSameStep = [config] {
            return RailsMgr::CurrentStep() && RailsMgr::CurrentStep()->config == config;
        };
        co_await FollowGuideWhile(scenario, isSameStep, LONGEST_STEP);
    }
}

// main.cpp has looked for this line before the game began.
engine::Task AllowGuides(Scenario&, Words) {
    co_return;
}

engine::Task ReportProgress(Scenario&, Words words) {
    game::QuestMgr::AddLifetimeStat(game::Tag::GetTagFromString(words[1]), static_cast<int64_t>(Number(words[2])));
    co_return;
}

engine::Task ClaimQuests(Scenario&, Words) {
    const game::QuestMgr::Quests& quests = game::QuestMgr::GetCurrentQuests();
    for (;;) {
        // Searches from the start after each claim, so no iterator has to outlive a change of the
        // list. A refused claim ends the loop; otherwise the same quest would be found again and
        // again.
        const auto done = std::ranges::find_if(quests, &game::Quest::CanClaimReward);
        if (done == quests.end() || !game::QuestMgr::ClaimReward((*done)->config->name)) co_return;
    }
}

Answer AskQuest(const Scenario&, const Words& words) {
    std::string current;
    for (const auto& quest : game::QuestMgr::GetCurrentQuests())
        current += game::Tag::GetStringFromTag(quest->config->name) + ' ';
    const bool isCurrent = game::QuestMgr::IsQuestActive(game::Tag::GetTagFromString(words[1]));
    return {isCurrent == (words[2] == "current"), current};
}

// An empty id reads as `none`, so `guide none` holds while no guide runs.
Answer AskGuide(const Scenario&, const Words& words) {
    const std::string running = RailsMgr::RailId().empty() ? "none" : RailsMgr::RailId();
    return {running == words[1], running};
}

Answer AskQuests(const Scenario&, const Words& words) {
    return Compare(static_cast<double>(game::QuestMgr::GetCurrentQuests().size()), words[1], words[2]);
}

const Commands GUIDE_COMMANDS = {
    {"guides on", AllowGuides},
    {"start-guide ID", StartGuide},
    {"follow-guide SECONDS", FollowGuide},
    {"follow-guide-to ID SECONDS", FollowGuideTo},
    {"follow-steps N", FollowGuideSteps},
    {"progress STAT N", ReportProgress},
    {"claim-quests", ClaimQuests},
};

const Conditions GUIDE_CONDITIONS = {
    {"guide ID", AskGuide},
    {"quests =|>=|<= N", AskQuests},
    {"quest NAME current|absent", AskQuest},
};

}  // namespace
}  // namespace client
