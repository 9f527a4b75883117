
/*
 * Searches for an opponent and lands an army by playing touches and other script commands, and
 * answers questions about tray slots, stars and rating. Both commands are coroutines that let
 * frames pass between their steps, so they look widgets up again by name instead of keeping them.
 * A command reports failure through the scenario's problem text, a condition through its answer.
 */
#include <vector>

#include "app/Main.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/windows/DeployTroopsSlotController.h"
#include "client/scenarios/CityHabits.h"
#include "client/scenarios/Scenario.h"
#include "client/scenarios/ScenarioScript.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Touches.h"
#include "player/session/PlayerStatusModel.h"

// Commands and conditions about campaigns and attacks on other players.
namespace client {
namespace {

// A search takes as long as the server and the city's pictures need.
engine::Task SkipToOpponent(Scenario& scenario, Words words) {
    constexpr int MOST_OFFERS = 6;  // they come in a random order
    constexpr double MOST_SECONDS = 60;
    for (int offer = 0; offer < MOST_OFFERS; ++offer) {
        co_await scenario.WaitFor({"widget", "nextMatchButton", "shown"}, MOST_SECONDS);
        co_await scenario.WaitFor({"widget", "loading_globe_win", "hidden"}, MOST_SECONDS);
        // WaitFor returns normally after a timeout and only leaves a problem behind. This also
        // catches a timeout of the wait at the end of the previous round.
        if (!scenario.Problem().empty()) co_return;
        const engine::SceneObject* name = engine::FindWidget("BattleWin/nameLabel");
        const engine::SceneObject* next = engine::FindWidget("nextMatchButton");
        if (!name || !next) co_return scenario.Fail("no opponent is shown");
        // A part of the name is enough, with matching case: "Rob" accepts "Robin". The search ends
        // with that opponent still on the screen.
        if (name->GetComponent<engine::Label>()->Text().find(words[1]) != std::string::npos) co_return;
        co_await Scenario::Touch(engine::Canvas::PointToPixel(engine::WidgetCenter(*next)), Scenario::FINGER_SECONDS);
        // The globe must have appeared before the next round waits for it to go. Otherwise that
        // round could read the old name again and use up an offer on it.
        co_await scenario.WaitFor({"widget", "loading_globe_win", "shown"}, MOST_SECONDS);
    }
    scenario.Fail("that opponent wasn't offered");
}

Answer AskTraySlot(const Scenario&, const Words& words) {
    engine::SceneObject* widget = engine::FindWidget(words[1]);
    const auto* slot = widget ? widget->GetComponent<game::DeployTroopsSlotController>() : nullptr;
    // A missing slot fails the question for "disabled" too, not only for "enabled".
    if (!slot) return {false, "the tray has no such slot"};
    const bool isEnabled = slot->GetIsEnabled();
    return {isEnabled == (words[2] == "enabled"), isEnabled ? "it is enabled" : "it is disabled"};
}

// Drops the whole army near one place, kind after kind.
engine::Task Deploy(Scenario& scenario, Words words) {
    const engine::SceneObject* battle = engine::FindWidget("BattleWin");
    if (!battle) co_return scenario.Fail("there is no battle");
    std::vector<game::DeployTroopsSlotController*> slots;
    battle->GetComponentsInChildren(slots);
    // Names are copied before the first wait, and the slot pointers aren't used after it, since
    // the tray can change while frames pass.
    Words kinds;
    for (const auto* slot : slots)
        if (slot->GetIsEnabled()) kinds.push_back(slot->Object().Name());
    co_await Try(scenario, {"look-at", words[1], words[2]});
    for (const std::string& kind : kinds) {
        // A kind that was enabled at the start may no longer be when its turn comes.
        if (!AskTraySlot(scenario, {"slot", kind, "enabled"}).holds) continue;
        std::string reason;  // the tray may be wider than the screen
        co_await Try(scenario, {"tap", "BattleWin/" + kind}, &reason);
        // The cell is held only if the tap gave no reason for failing. A kind that can't be tapped
        // is passed over, and the next one is tried.
        if (reason.empty()) co_await Try(scenario, {"hold-cell", words[1], words[2], "2"});
    }
}

Answer AskCampaignStars(const Scenario&, const Words& words) {
    using game::CampaignMgr;
    // DOT counts within the current campaign, so the same line can ask about another place once
    // the campaign changes.
    return Compare(CampaignMgr::GetStars(CampaignMgr::GetCurrentCampaign(), std::atoi(words[1].c_str())), words[2],
                   words[3]);
}

Answer AskBattleStars(const Scenario&, const Words& words) {
    return Compare(game::BattleMgr::GetVictoryCount(), words[1], words[2]);
}

Answer AskOwnRating(const Scenario&, const Words& words) {
    if (!game::Main::psm()) return {false, "there is no player"};
    return Compare(static_cast<int32_t>(game::Main::psm()->rating), words[1], words[2]);
}

const Commands ATTACKING_COMMANDS = {{"skip-to NAME", SkipToOpponent}, {"deploy X Y", Deploy}};

const Conditions ATTACKING_CONDITIONS = {
    {"dot-stars DOT =|>=|<= N", AskCampaignStars},
    {"battle-stars =|>=|<= N", AskBattleStars},
    {"slot NAME enabled|disabled", AskTraySlot},
    {"rating =|>=|<= N", AskOwnRating},
};

}  // namespace
}  // namespace client
