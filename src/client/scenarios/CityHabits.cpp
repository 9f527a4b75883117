/*
 * Plays the city by running script lines, mostly taps on named widgets and entities, and looks at
 * the game's state to see what came of them. The lines go through Try, which turns an ordinary
 * failure into a reason and lets the scenario go on, but runs nothing more once a problem stands.
 * Most habits end with CloseWindows, so that the next one finds the city uncovered. Carry hands a
 * plan to Upgrade if it has an entity and to Build if not. The game goes on during a co_await, so
 * entities are held as Ref and tested again, and lists are copied before they are walked.
 */
#include "client/scenarios/CityHabits.h"

#include <fmt/format.h>

#include <algorithm>
#include <vector>

#include "app/Main.h"
#include "app/MainContext.h"
#include "battle/campaign/CampaignConfig.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/training/TrainingQueue.h"
#include "client/scenarios/ScenarioGame.h"
#include "config/tags/Tag.h"
#include "engine/InputState.h"
#include "engine/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Touches.h"
#include "liveops/quests/Quest.h"
#include "liveops/quests/QuestMgr.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/manager/WinMgr.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/land/DebrisHelper.h"
#include "world/land/GoldMineHelper.h"
#include "world/land/GoodyCampHelper.h"
#include "world/land/GoodyHutHelper.h"
#include "world/market/MarketRules.h"
#include "world/production/GatherableHelper.h"

namespace client {
namespace {

using game::EntityController;
using game::TagEnum;
namespace Main = game::Main;

std::string NameOf(const EntityController& entity) {
    const std::string kind = game::Tag::GetStringFromTag(entity.entityId);
    // Counts up from 1 until the lookup gives back this very entity. If the lookup finds nothing
    // first, that unused name is returned, and the line that uses it has to cope.
    for (int number = 1;; ++number) {
        const std::string name = fmt::format("{}#{}", kind, number);
        const EntityController* found = FindEntity(name);
        if (!found || found == &entity) return name;
    }
}

bool IsShown(const char* name) {
    const engine::SceneObject* widget = engine::FindWidget(name);
    return widget && widget->IsActive();
}

bool IsWithinReach(const char* name) {
    // IsShown comes first because it rules out a null widget, which the second lookup
    // dereferences.
    return IsShown(name) && engine::IsWidgetTouchable(*engine::FindWidget(name));
}

// Whether it is a plant, an animal, a mine or something to find around the city.
bool IsWild(const EntityController& entity) {
    // ExpansionHelper isn't asked for here: forests come from FindPlans with a price, and are
    // cleared through Carry.
    return entity.Has<game::DebrisHelper>() || entity.Has<game::HuntableHelper>() ||
           entity.Has<game::GoldMineHelper>() || entity.Has<game::GoodyHutHelper>() ||
           entity.Has<game::GoodyCampHelper>() || entity.Has<game::GatherableHelper>();
}

int64_t CountTroops() {
    // The number comes from the first troop factory that has a queue and isn't summed over
    // several. Without such a building it is 0, which keeps FightCampaignBattle from starting.
    for (const auto& building : game::TagQuery::All(TagEnum::troop_factory))
        if (const auto* queue = game::TrainingQueue::Of(building.Get())) return queue->GetHousing().housed;
    return 0;
}

// Windows that can't simply be closed, and the lines that answer them.
struct Reply {
    // The reply is used when this widget is shown and touchable; its lines then run in order.
    const char* widget;
    std::vector<Words> lines;
};
// CloseWindows takes the first entry whose widget is within reach, so the order decides if two of
// them are.
const Reply REPLIES[] = {
    {"PickNameWin/okButton", {{"tap", "nameInput"}, {"type", "Ada"}, {"tap", "okButton"}}},
    {"DownloadBundleWin/confirmButton", {{"tap", "DownloadBundleWin/confirmButton"}}},
    {"ResearchCompleteWin/okButton", {{"tap", "ResearchCompleteWin/okButton"}}},
    {"NationSelectWin/selectNationButton",
     {{"tap", "nation_rome"}, {"wait", "1"}, {"tap", "selectNationButton"}, {"wait", "1"}, {"tap", "doButton"}}},
};

// The card is taken by value, so that the coroutine's frame owns the text while it is suspended.
// Reaching the end of the list or finding no card isn't reported here; the caller's tap on the
// card then fails and gives the reason.
engine::Task ScrollTo(std::string card) {
    constexpr int MOST = 12;
    const engine::Vector2 middle = engine::Canvas::ScreenSize() * 0.5f;
    for (int i = 0; i < MOST; ++i) {
        const engine::SceneObject* widget = engine::FindWidget(card);
        if (!widget || !widget->IsActive() || engine::IsWidgetTouchable(*widget)) co_return;
        // Drags to the left bring up cards from the right. Twelve drags of 300 cover 3600 at most,
        // which bounds the search for a card that stays out of reach.
        co_await Scenario::Drag(middle, middle - engine::Vector2{300, 0});
        co_await Scenario::Skip(0.5);
    }
}

// The first tap may open what a building offers today.
engine::Task Select(Scenario& scenario, engine::Ref<EntityController> entity, std::string* reason) {
    constexpr int TAPS = 4;
    constexpr engine::Vector2 BELOW_BUBBLE{0, 18};
    // Each round looks at the entity, taps it and checks the selection. A window that opened
    // instead is closed and the tap repeated, up to four times. The entity may vanish during a
    // pause, so it is tested again before use.
    for (int i = 0; i < TAPS && entity; ++i) {
        const std::string name = NameOf(*entity);
        co_await Try(scenario, {"look-at", name}, reason);
        std::string cover;  // a bubble in front of the building
        co_await Try(scenario, {"tap", name}, &cover);
        // The failed tap is noted in cover and not in reason, since this second touch, a little
        // lower on the building, may still select it.
        if (!cover.empty() && entity)
            co_await Scenario::Touch(PixelOfPlace(entity->isobody->position()) - BELOW_BUBBLE,
                                     Scenario::FINGER_SECONDS);
        co_await Scenario::Skip(1);
        // Being selected isn't enough: an open window would cover the action icons that the
        // callers tap next.
        if (entity == game::GameInputArbitrator::SelectedObject() && !game::WinMgr::IsAnyWindowOpen()) co_return;
        co_await CloseWindows(scenario);
    }
    if (reason->empty()) *reason = "taps don't select it";
}

engine::Task BuildNear(Scenario& scenario, Plan plan, Words place, std::string* reason) {
    const std::string card = "MarketWin/" + game::Tag::GetStringFromTag(plan.kind);
    // Success is judged by this count and not by the taps: if it was 2 and is 3 afterwards, the
    // building stands, and a reason noted on the way is cleared.
    const int before = game::MarketRules::GetNumberOnWorld(plan.kind);
    co_await Try(scenario, {"look-at", place[0], place[1]}, reason);
    co_await Try(scenario, {"tap", "marketButton"}, reason);
    co_await Scenario::Skip(1);
    co_await Try(scenario, {"tap", "MarketWin/" + plan.category + "Button"}, reason);
    co_await Scenario::Skip(0.5);
    co_await ScrollTo(card);
    co_await Try(scenario, {"tap", card}, reason);
    co_await Scenario::Skip(2);
    co_await Try(scenario, {"tap", "m_confirmationButton"}, reason);
    co_await Scenario::Skip(2);  // until the price has flown there
    if (game::MarketRules::GetNumberOnWorld(plan.kind) > before)
        reason->clear();
    else if (reason->empty())
        *reason = IsShown("m_confirmationButton") ? NO_ROOM : "it isn't there";
    // Leaves the placing of a building that wasn't confirmed, so that the next attempt starts from
    // the plain city. No reason is passed, as a failure here shouldn't hide the one above.
    if (IsShown("m_cancelButton")) co_await Try(scenario, {"tap", "m_cancelButton"});
}

// The game looks for a free place near the middle of the screen.
engine::Task Build(Scenario& scenario, Plan plan, std::string* reason) {
    static const Words PLACES[] = {{"0", "0"},   {"12", "0"},   {"0", "12"},   {"-12", "0"},  {"0", "-12"},
                                   {"12", "12"}, {"12", "-12"}, {"-12", "12"}, {"-12", "-12"}};
    // Kept between calls, so that the next building starts where the last one fitted. If that is
    // place 7 and it and 8 are full, the search goes on at 0. After nine refusals it is back at 7
    // and the reason is still NO_ROOM.
    static size_t s_place = 0;  // where there was room last
    for (size_t i = 0; i < std::size(PLACES); ++i) {
        reason->clear();
        co_await BuildNear(scenario, plan, PLACES[s_place], reason);
        // Ends on success, when the reason is empty, and on failures that another place wouldn't
        // mend. The place is then left as it is.
        if (*reason != NO_ROOM) co_return;
        s_place = (s_place + 1) % std::size(PLACES);
    }
}

engine::Task Upgrade(Scenario& scenario, Plan plan, std::string* reason) {
    co_await Select(scenario, plan.what, reason);
    // The icon depends on what was selected: the town hall advances the age, a forest is cleared,
    // and other entities are upgraded.
    const char* icon = plan.kind == TagEnum::town_hall ? "action_ageup"
                       : plan.IsForest()               ? "action_clear"
                                                       : "action_upgrade";
    co_await Try(scenario, {"tap", icon}, reason);
    co_await Scenario::Skip(1);
    co_await Try(scenario, {"tap", "UpgradeWin/upgradeButton"}, reason);
    co_await Scenario::Skip(1);
    // The entity's state decides, not the taps. For a plan from level 3 to 4, either running work
    // or a level of 4 counts, so work that is finished at once is a success too.
    if (plan.what && (plan.what->IsUpgrading() || plan.what->GetLevel() >= plan.level))
        reason->clear();
    else if (reason->empty())
        *reason = "its work hasn't begun";
}

// The words end with the lambda's call while the task may still be suspended; ScrollTo is safe to
// resume because it has its own copy of the card.
const Commands HABIT_COMMANDS = {{"scroll-to CARD", [](Scenario&, Words words) { return ScrollTo(words[1]); }}};

}  // namespace

engine::Task Try(Scenario& scenario, Words words, std::string* reason) {
    // A standing problem turns this into a no-op, so callers can write their lines one after
    // another without testing in between.
    if (!scenario.Problem().empty()) co_return;
    co_await FindCommand(words)->run(scenario, words);
    // What the books find is left standing, and so stops the lines after it and ends the scenario.
    // Other problems go on to become a reason.
    if (scenario.Problem().empty() || scenario.Problem().starts_with("the books:")) co_return;
    // The last word names the target, as in "marketButton: " followed by the problem. The first
    // reason wins, because later failures often follow from it.
    if (reason && reason->empty()) *reason = fmt::format("{}: {}", words.back(), scenario.Problem());
    // The empty text withdraws the problem; otherwise the check at the top would skip the lines
    // that follow.
    scenario.Fail({});
}

engine::Task CloseWindows(Scenario& scenario) {
    constexpr int MOST = 20;
    // Each round deals with one window and waits, since closing one may uncover or open another.
    // Replies are tried before Escape because their windows don't close by it.
    for (int i = 0; i < MOST && scenario.Problem().empty(); ++i) {
        const auto reply = std::ranges::find_if(REPLIES, IsWithinReach, &Reply::widget);
        if (reply != std::end(REPLIES))
            for (const Words& line : reply->lines) co_await Try(scenario, line);
        else if (game::WinMgr::IsAnyWindowOpen())
            engine::Input::InjectKey({engine::Key::Escape});
        else
            co_return;
        co_await Scenario::Skip(1);
    }
    // Reached after 20 rounds, or at once when a problem stands. In the latter case the shot is
    // skipped and the older problem is kept.
    const std::string picture = scenario.GetOptions().dataFolder + "/open window.png";
    co_await Try(scenario, {"shot", picture});
    if (scenario.Problem().empty()) scenario.Fail("a window can't be closed: " + picture);
}

// One tap collects from all buildings of a kind.
engine::Task Collect(Scenario& scenario) {
    for (const char* icon : {"foodGuitarPick", "goldGuitarPick", "oilGuitarPick"}) {
        if (!IsShown(icon)) continue;
        co_await Try(scenario, {"tap", icon});
        co_await Scenario::Skip(1);
    }
    constexpr int MOST_BOXES = 12;
    // Boxes are opened one by one while the icon is shown; the limit ends the loop if a tap
    // doesn't make it go away.
    for (int i = 0; i < MOST_BOXES && IsShown("lootGuitarPick"); ++i) {
        co_await Try(scenario, {"tap", "lootGuitarPick"});
        co_await Scenario::Skip(1);
    }
}

engine::Task OpenWhatWaits(Scenario& scenario) {
    // The references are gathered first, because the taps let the simulation run, and it may
    // change the list of entities that is being walked.
    std::vector<engine::Ref<EntityController>> waiting;
    for (const auto& reference : Main::Context().entitiesInSimulation)
        if (reference && reference->ShouldHarvestOnTap() && !reference->IsResourceGenerator())
            waiting.push_back(reference);
    for (const auto& entity : waiting) {
        if (!entity) continue;
        co_await Try(scenario, {"look-at", NameOf(*entity)});
        co_await Try(scenario, {"tap", NameOf(*entity)});
        co_await Scenario::Skip(2);
        co_await CloseWindows(scenario);
    }
}

engine::Task ClaimQuests(Scenario& scenario) {
    constexpr int ROWS = 3, MOST = 10;
    for (int i = 0; i < MOST; ++i) {
        // Asked anew in each round, since a claim changes the quests; the reference isn't used
        // after the first pause.
        const auto& quests = game::QuestMgr::GetCurrentQuests();
        if (std::ranges::none_of(quests, &game::Quest::CanClaimReward)) co_return;
        co_await Try(scenario, {"tap", "questButton"});
        co_await Scenario::Skip(1);
        for (int row = 1; row <= ROWS; ++row) {
            const std::string button = fmt::format("ClaimButton0{}", row);
            if (!IsShown(button.c_str())) continue;
            co_await Try(scenario, {"tap", button});
            // One claim a round: the rows may have moved after it, so the window is closed and
            // opened again for the next.
            break;
        }
        co_await Scenario::Skip(3);
        co_await CloseWindows(scenario);
    }
}

engine::Task SendCitizensOut(Scenario& scenario) {
    constexpr int MOST = 10, STAY = 2;
    constexpr const char* ICONS[] = {"action_hunt",    "action_mine",   "action_explore", "action_open",
                                     "action_recruit", "action_gather", "action_clear"};
    std::vector<engine::Ref<EntityController>> places;
    for (const auto& reference : Main::Context().entitiesInSimulation)
        if (reference && IsWild(*reference) && !reference->IsUpgrading()) places.push_back(reference);
    int sent = 0;
    for (const auto& place : places) {
        // Checked before each place: with 3 citizens free one more errand is begun, with 2 it
        // ends, so that some stay for building.
        if (sent == MOST || !scenario.Problem().empty() || game::CitizenManager::GetNumCitizensAvailable() <= STAY)
            co_return;
        std::string reason;
        if (place) co_await Select(scenario, place, &reason);
        // The shown icon tells what can be done with the selected place, so its kind needn't be
        // looked up. Without one of these icons the place is passed over and doesn't count as
        // sent.
        const auto icon = std::ranges::find_if(ICONS, IsShown);
        if (!reason.empty() || icon == std::end(ICONS)) continue;
        co_await Try(scenario, {"tap", *icon});
        co_await Scenario::Skip(0.5);
        co_await CloseWindows(scenario);
        ++sent;
    }
}

// The latest kinds are the strongest ones.
engine::Task TrainTroops(Scenario& scenario) {
    constexpr const char* SECONDS = "1.5";  // of holding a kind's card
    std::vector<engine::Ref<EntityController>> buildings;
    for (const auto& building : game::TagQuery::All(TagEnum::troop_factory)) buildings.push_back(building);
    for (const auto& building : buildings) {
        const auto* queue = game::TrainingQueue::Of(building.Get());
        // Only an idle building with free room is filled; one that still trains is left alone
        // until its queue is empty.
        if (!queue || building->IsUpgrading() || !queue->GetEntries().empty() || queue->GetFreeRoom() <= 0) continue;
        // A copy, because the pauses below may outlast the queue that this pointer refers to. The
        // queue is fetched again before each kind for the same reason.
        const std::vector<TagEnum> kinds = queue->GetKinds();
        std::string reason;
        co_await Select(scenario, building, &reason);
        co_await Try(scenario, {"tap", "action_train"}, &reason);
        co_await Scenario::Skip(1);
        // Goes from the last kind to the first, so weaker kinds only get the room that stronger
        // ones leave. A failure to select the building or open its window skips the loop, while a
        // failed hold just moves on to the next kind.
        for (auto kind = kinds.rbegin(); kind != kinds.rend() && reason.empty(); ++kind) {
            queue = game::TrainingQueue::Of(building.Get());
            if (queue && queue->IsAvailable(*kind) && queue->HasRoomToQueue(*kind))
                co_await Try(scenario, {"hold", "TrainTroopsWin/" + game::Tag::GetStringFromTag(*kind), SECONDS});
        }
        co_await CloseWindows(scenario);
    }
}

engine::Task FightCampaignBattle(Scenario& scenario) {
    constexpr int FEWEST_TROOPS = 10, LONGEST_BATTLE = 200;  // seconds
    constexpr const char* DISTANCES[] = {"10", "14", "18", "22"};
    if (CountTroops() < FEWEST_TROOPS || !scenario.Problem().empty()) co_return;
    std::string reason;
    co_await Try(scenario, {"tap", "attackButton"}, &reason);
    co_await Scenario::Skip(1);
    if (IsShown("CampaignAdvanceWin/advanceButton")) co_await Try(scenario, {"tap", "advanceButton"}, &reason);
    co_await Scenario::Skip(1);
    const std::string campaign = game::Tag::GetStringFromTag(game::CampaignMgr::GetCurrentCampaign()) + "/SelectButton";
    if (IsShown(campaign.c_str())) co_await Try(scenario, {"tap", campaign}, &reason);
    co_await Scenario::Skip(1);
    const auto& dots = game::CampaignMgr::dots();
    // Picks the first dot that can be reached and isn't conquered yet. Between fetching the dots
    // and copying the id no pause may come unless the battle is given up, as the reference could
    // go stale.
    const auto dot = std::ranges::find_if(dots, [](const auto& one) {
        return game::CampaignMgr::CanBeReached(one) && !game::CampaignMgr::IsConquered(one.id);
    });
    if (dot == dots.end() || !reason.empty()) co_return co_await CloseWindows(scenario);
    const int32_t id = dot->id;  // the game may load its configuration anew meanwhile
    co_await Try(scenario, {"tap", fmt::format("CampaignWin/{}", id)}, &reason);
    co_await Try(scenario, {"tap", "CampaignWin/attackButton"}, &reason);
    if (!reason.empty()) co_return co_await CloseWindows(scenario);
    co_await Try(scenario, {"wait-for", "window", "LoadingWin", "closed", "60"});
    co_await Scenario::Skip(2);
    // The troops are set down at growing distances along one direction, so that a refusal close by
    // still leaves places further out. Refusals aren't noted as a reason.
    for (const char* distance : DISTANCES) co_await Try(scenario, {"deploy", distance, "0"});
    // Looks once a second for the result, for 200 seconds at most. If it doesn't come, the tap on
    // the home button fails and its reason is printed.
    for (int i = 0; i < LONGEST_BATTLE && !engine::SceneObject::Find("BattleResultWin"); ++i)
        co_await Scenario::Skip(1);
    co_await Scenario::Skip(6);
    co_await Try(scenario, {"tap", "BattleResultWin/homeButton"}, &reason);
    co_await Scenario::Skip(1);
    co_await Try(scenario, {"wait-for", "window", "LoadingWin", "closed", "60"});
    co_await Scenario::Skip(3);
    co_await CloseWindows(scenario);
    fmt::print("      battle {}: {}\n", id, reason.empty() ? "fought" : reason);
}

engine::Task Carry(Scenario& scenario, Plan plan, std::string* reason) {
    // This is no coroutine: it passes on the task of the chosen one, which owns the moved plan.
    // The scenario and the reason must outlive that task.
    return plan.what ? Upgrade(scenario, std::move(plan), reason) : Build(scenario, std::move(plan), reason);
}

}  // namespace client
