/*
 * Turns callbacks about the home player's event progress into what they see: a toast for a
 * finished stage goal, a refreshed events button, and conditional sales that depend on how full a
 * goal is. It keeps no state; the details come from the goal and stage passed in and from the
 * player model, which may be null and is checked before each use.
 */
#include "liveops/events/EventGreeter.h"

#include "app/Main.h"
#include "app/simulation/MainFeatureObjects.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/Callback.h"
#include "engine/Math.h"
#include "liveops/events/EventGoalConfig.h"
#include "liveops/events/EventNameUtil.h"
#include "liveops/events/EventStageConfig.h"
#include "liveops/offers/ConditionalID.h"
#include "player/PlayerModel.h"
#include "ui/hud/WinMgrHud.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/popups/ToasterMessage.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

constexpr const char* GAP = "   ";

std::string WithSymbol(int32_t amount, std::string_view symbol) {
    return NumericFormatter::ToDelimitedString(amount) + std::string(symbol);
}

}  // namespace

EventGreeter& EventGreeter::Instance() {
    // Created on the first call; later calls return the same object.
    static EventGreeter s_greeter;
    return s_greeter;
}

// Some sales begin when the player is so far with a goal.
void EventGreeter::OnStageGoalCounted(const EventGoalData& goal) {
    PlayerModel* player = Main::pm();
    const int32_t needed = goal.Config->amountNeeded;
    if (!player || goal.GetProgress() >= needed || goal.IsLocked()) return;
    // 45 of 60 gives 75, and 1 of 3 is passed on as 33, since the fraction is cut off below.
    const float percent = static_cast<float>(goal.GetProgress()) / static_cast<float>(needed) * 100;
    player->UpdateConditional(ConditionalID::QuestEventGoal, engine::RoundTowardZero(percent), ToText(goal.Stat));
    // With a window open, the sale check is left for when the main HUD is shown. With none open
    // and the player not at a peaceful home, this call makes no check.
    if (WinMgr::IsAnyWindowActive())
        WinMgr::OnShowMainHud(engine::Callback<>([] {
            // Looks the player up again, as the pointer from above may no longer be valid when
            // this runs.
            if (Main::pm()) Main::pm()->CheckConditionalSaleStatus(false);
        }));
    else if (Main::IsAtPeacefulHome())
        player->CheckConditionalSaleStatus(false);
}

void EventGreeter::OnStageGoalComplete(const EventGoalData& goal, const EventStageData& stage) {
    // A goal counts as unseen only if the event window isn't active at this moment.
    if (!WinMgr::IsEventWinActive() && Main::pm() && Main::pm()->sm.GetEventData())
        Main::pm()->sm.GetEventData()->IncrementUnseenEarnedGoals();
    std::string text = MiscMessageMgr::GetWithLoc("event_goal_complete") + "\n" +
                       EventNameUtil::GetNameForGoalWithStat(goal.Stat) + GAP;
    if (goal.Config->xp > 0) text += goal.Config->GetXpString() + GAP;
    if (goal.Config->rp > 0) text += WithSymbol(goal.Config->rp, UIMarkup::eventRPIcon);
    // The stage name is escaped because it goes into a text that also holds markup. With 3 of 8
    // goals done, the count reads "3 /8".
    text += "\n" + MiscMessageMgr::GetWithLoc("event_stage_label") + " " + UIMarkup::Escape(stage.Config->name) + GAP +
            std::to_string(stage.GetNumCompletedGoals()) + " /" + std::to_string(stage.Config->goals.size()) + GAP +
            std::string(UIMarkup::treasureIcon);
    ToasterMessage::Add(text);
}

void EventGreeter::OnRewardsEarned() {
    WinMgr::UpdateEventsButton();
}

void EventGreeter::OnRequirementMet(EventRequirement token) {
    // Until the world is populated, the token has no effect here.
    if (token == EventRequirement::EVENT_PASS && GlobalVars::isWorldFinishedPopulating) Main::TryPlaceEventFunkyBoost();
}

}  // namespace game
