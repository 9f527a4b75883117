#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <optional>
#include <set>

#include "app/Main.h"
#include "app/MainContext.h"
#include "client/scenarios/Scenario.h"
#include "client/scenarios/ScenarioGame.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "engine/Clock.h"
#include "engine/InputState.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Touches.h"
#include "liveops/quests/Quest.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/manager/WinMgr.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/land/ExpansionHelper.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/MarketRules.h"
#include "world/production/HarvestHelper.h"
#include "world/upgrades/UpgradeConfig.h"
#include "world/upgrades/UpgradeHelper.h"

// A diligent player, who comes back some times a day and always builds what the next age needs, by taps alone.
namespace client {
namespace {

using game::EntityController;
using game::TagEnum;
namespace Main = game::Main;

constexpr double MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
constexpr TagEnum RESOURCES[] = {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL};

// --- what the player knows

struct Price {
    TagEnum resource{};
    int amount = 0;
    int citizens = 0;
};

// A new building, or the next level of one.
struct Plan {
    TagEnum kind{};
    std::string category;                // of the market
    engine::Ref<EntityController> what;  // none: a new one
    int level = 0;
    Price price;

    std::string Text() const {
        const std::string text = fmt::format("{} {}", game::Tag::GetStringFromTag(kind), level);
        return what && IsForest() ? fmt::format("{} of {}", text, what->uniqueId()) : text;
    }
    bool IsForest() const { return what && what->Has<game::ExpansionHelper>(); }
};

// What the next age takes is saved up as soon as the player's level allows it.
struct Goal {
    Price price;
    bool isNear = false;
    bool needsRoom = false;  // the storages don't hold as much
};

int Stock(TagEnum resource) {
    return Main::pm()->GetTotalStat(resource);
}

EntityController* TownHall() {
    return game::TagQuery::First(TagEnum::town_hall).Get();
}

Goal FindGoal() {
    Goal goal;
    const EntityController* hall = TownHall();
    const auto* levels = hall ? hall->Get<game::UpgradeHelper>() : nullptr;
    if (!levels || levels->IsUpgrading() || !levels->HasNextUpgradeLevel()) return goal;
    goal.isNear = Main::pm()->GetPlayerLevel() >= game::GlobalVars::AgeLevelReqs(Main::pm()->GetAge() + 1);
    goal.price = {levels->GetUpgradeType(), levels->GetUpgradeAmount(), levels->NumCitizensConsumed()};
    goal.needsRoom = Main::pm()->GetTotalMaxStat(goal.price.resource) < goal.price.amount;
    return goal;
}

bool IsStorage(TagEnum kind) {
    return kind == TagEnum::gold_mine || kind == TagEnum::food_storage || kind == TagEnum::oil_storage;
}

// Walls, roads and the like are bought by the piece, and no age needs them.
bool IsBuiltInLines(TagEnum kind) {
    return kind == TagEnum::wall || kind == TagEnum::road || kind == TagEnum::gate_base;
}

bool CanPay(const Plan& plan, const Goal& goal) {
    if (Stock(plan.price.resource) < plan.price.amount) return false;
    if (game::CitizenManager::GetNumCitizensAvailable() < plan.price.citizens) return false;
    const bool isGoal = plan.what && plan.what->entityId == TagEnum::town_hall;
    if (isGoal) return goal.isNear;
    if (!goal.isNear || (goal.needsRoom && IsStorage(plan.kind))) return true;
    const bool isDue = Stock(goal.price.resource) >= goal.price.amount;  // and waits only for citizens
    return !isDue && (plan.price.resource != goal.price.resource || goal.needsRoom);
}

// What earns and stores comes first, then what is cheap: each level brings experience. Forests are cleared from the
// middle outwards.
double Rank(const Plan& plan) {
    if (plan.kind == TagEnum::town_hall) return 0;
    if (plan.IsForest()) return plan.price.amount * 0.1 + plan.what->isobody->position().Length();
    const auto* config = game::EntityConfig::Get(plan.kind);
    const bool earns = (config && config->harvestHelperConfig) || plan.kind == TagEnum::house || IsStorage(plan.kind);
    return plan.price.amount * (plan.price.resource == TagEnum::OIL ? 50.0 : 1) * (earns ? 0.3 : 1);
}

std::vector<Plan> FindPlans() {
    std::vector<Plan> plans;
    for (const auto& item : Main::gameConfig().marketItems) {
        const auto& levels = game::UpgradeConfigsOf(item->tag);
        const bool isOffered = item->purchaseType == "upgradeable_building" && item->category != "citizens";
        if (!isOffered || IsBuiltInLines(item->tag) || levels.size() < 2) continue;
        const auto stock = game::MarketRules::CountStock(item->tag);
        if (stock.IsFull() || !game::MarketRules::IsUnlocked(*item) || levels[1].persistentCostDeltas.empty()) continue;
        const auto& cost = levels[1].persistentCostDeltas.front();
        const auto price =
            game::MarketRules::GetPrice(*item, game::EntityConfig::Get(item->tag), {cost.tag, cost.GetAmount()}, stock);
        plans.push_back({item->tag, item->category, {}, 1, {price.resource, price.amount, levels[1].numCitizens}});
    }
    for (const auto& reference : Main::Context().m_entitiesInSimulation) {
        EntityController* entity = reference.Get();
        const auto* forest = entity ? entity->Get<game::ExpansionHelper>() : nullptr;
        if (forest && !forest->IsBeingCleared() && forest->CanClear())
            plans.push_back(
                {entity->entityId,
                 "",
                 engine::Ref(entity),
                 1,
                 {forest->GetRampingCostType(), forest->GetRampingCostAmount(), forest->NumCitizensConsumed()}});
        const auto* levels = entity ? entity->Get<game::UpgradeHelper>() : nullptr;
        if (!levels || IsBuiltInLines(entity->entityId) || levels->IsUpgrading() || !levels->HasNextUpgradeLevel() ||
            levels->AtMaxUpgrades() || entity->HasTag(TagEnum::citizen_home) || entity->IsWonder())
            continue;
        plans.push_back({entity->entityId,
                         "",
                         engine::Ref(entity),
                         entity->GetLevel() + 1,
                         {levels->GetUpgradeType(), levels->GetUpgradeAmount(), levels->NumCitizensConsumed()}});
    }
    std::ranges::stable_sort(plans, {}, Rank);
    return plans;
}

// --- what the player does

std::string NameOf(const EntityController& entity) {
    const std::string kind = game::Tag::GetStringFromTag(entity.entityId);
    for (int number = 1;; ++number) {
        const std::string name = fmt::format("{}#{}", kind, number);
        const EntityController* found = FindEntity(name);
        if (!found || found == &entity) return name;
    }
}

// A tap that can't be made says why, and the player goes on; what the books find stays.
engine::Task Try(Scenario& scenario, Words words, std::string* reason = nullptr) {
    if (!scenario.Problem().empty()) co_return;
    co_await FindCommand(words)->run(scenario, words);
    if (scenario.Problem().empty() || scenario.Problem().starts_with("the books:")) co_return;
    if (reason && reason->empty()) *reason = fmt::format("{}: {}", words.back(), scenario.Problem());
    scenario.Fail({});
}

bool IsShown(const char* name) {
    const engine::SceneObject* widget = engine::FindWidget(name);
    return widget && widget->IsActive();
}

// Windows that want more than to be closed, and the taps that answer them.
struct Reply {
    const char* widget;
    std::vector<Words> lines;
};
const Reply REPLIES[] = {
    {"PickNameWin/okButton", {{"tap", "nameInput"}, {"type", "Ada"}, {"tap", "okButton"}}},
    {"DownloadBundleWin/confirmButton", {{"tap", "DownloadBundleWin/confirmButton"}}},
    {"ResearchCompleteWin/okButton", {{"tap", "ResearchCompleteWin/okButton"}}},
    {"NationSelectWin/selectNationButton",
     {{"tap", "nation_rome"}, {"wait", "1"}, {"tap", "selectNationButton"}, {"wait", "1"}, {"tap", "doButton"}}},
};

engine::Task CloseWindows(Scenario& scenario) {
    constexpr int MOST = 20;
    for (int i = 0; i < MOST; ++i) {
        const auto reply = std::ranges::find_if(REPLIES, IsShown, &Reply::widget);
        if (reply != std::end(REPLIES))
            for (const Words& line : reply->lines) co_await Try(scenario, line);
        else if (game::WinMgr::IsAnyWindowOpen())
            engine::Input::InjectKey({engine::Key::Escape});
        else
            co_return;
        co_await Scenario::Wait(1);
    }
    scenario.Fail("a window can't be closed");
}

// One tap collects from all buildings of a kind.
engine::Task Collect(Scenario& scenario) {
    for (const char* icon : {"foodGuitarPick", "goldGuitarPick", "oilGuitarPick"}) {
        if (!IsShown(icon)) continue;
        co_await Try(scenario, {"tap", icon});
        co_await Scenario::Wait(1);
    }
}

// What has been made elsewhere waits for a tap: a new age, research, a boat.
engine::Task OpenWhatWaits(Scenario& scenario) {
    std::vector<engine::Ref<EntityController>> waiting;
    for (const auto& reference : Main::Context().m_entitiesInSimulation)
        if (reference && reference->ShouldHarvestOnTap() && !reference->IsResourceGenerator())
            waiting.push_back(reference);
    for (const auto& entity : waiting) {
        if (!entity) continue;
        co_await Try(scenario, {"look-at", NameOf(*entity)});
        co_await Try(scenario, {"tap", NameOf(*entity)});
        co_await Scenario::Wait(2);
        co_await CloseWindows(scenario);
    }
}

engine::Task ClaimQuests(Scenario& scenario) {
    constexpr int ROWS = 3, MOST = 10;
    for (int i = 0; i < MOST; ++i) {
        const auto& quests = game::QuestMgr::GetCurrentQuests();
        if (std::ranges::none_of(quests, &game::Quest::CanClaimReward)) co_return;
        co_await Try(scenario, {"tap", "questButton"});
        co_await Scenario::Wait(1);
        for (int row = 1; row <= ROWS; ++row) {
            const std::string button = fmt::format("ClaimButton0{}", row);
            if (!IsShown(button.c_str())) continue;
            co_await Try(scenario, {"tap", button});
            break;
        }
        co_await Scenario::Wait(3);
        co_await CloseWindows(scenario);
    }
}

engine::Task ScrollTo(const std::string& card) {
    constexpr int MOST = 12;
    const engine::Vector2 middle = engine::Canvas::ScreenSize() * 0.5f;
    for (int i = 0; i < MOST; ++i) {
        const engine::SceneObject* widget = engine::FindWidget(card);
        if (!widget || !widget->IsActive() || engine::IsWidgetTouchable(*widget)) co_return;
        co_await Scenario::Drag(middle, middle - engine::Vector2{300, 0});
        co_await Scenario::Wait(0.5);
    }
}

engine::Task Build(Scenario& scenario, Plan plan, std::string* reason) {
    const std::string card = "MarketWin/" + game::Tag::GetStringFromTag(plan.kind);
    const int before = game::MarketRules::GetNumberOnWorld(plan.kind);
    co_await Try(scenario, {"tap", "marketButton"}, reason);
    co_await Scenario::Wait(1);
    co_await Try(scenario, {"tap", "MarketWin/" + plan.category + "Button"}, reason);
    co_await Scenario::Wait(0.5);
    co_await ScrollTo(card);
    co_await Try(scenario, {"tap", card}, reason);
    co_await Scenario::Wait(2);
    co_await Try(scenario, {"tap", "m_confirmationButton"}, reason);
    co_await Scenario::Wait(1);
    if (game::MarketRules::GetNumberOnWorld(plan.kind) > before)
        reason->clear();
    else if (reason->empty())
        *reason = "it isn't there";
    if (IsShown("m_cancelButton")) co_await Try(scenario, {"tap", "m_cancelButton"});
}

// The first tap may open what a building offers today.
engine::Task Select(Scenario& scenario, engine::Ref<EntityController> entity, std::string* reason) {
    constexpr int TAPS = 4;
    for (int i = 0; i < TAPS && entity; ++i) {
        const std::string name = NameOf(*entity);
        co_await Try(scenario, {"look-at", name}, reason);
        co_await Try(scenario, {"tap", name}, reason);
        co_await Scenario::Wait(1);
        if (entity == game::GameInputArbitrator::SelectedObject() && !game::WinMgr::IsAnyWindowOpen()) co_return;
        co_await CloseWindows(scenario);
    }
    if (reason->empty()) *reason = "taps don't select it";
}

engine::Task Upgrade(Scenario& scenario, Plan plan, std::string* reason) {
    co_await Select(scenario, plan.what, reason);
    const char* icon = plan.kind == TagEnum::town_hall ? "action_ageup"
                       : plan.IsForest()               ? "action_clear"
                                                       : "action_upgrade";
    co_await Try(scenario, {"tap", icon}, reason);
    co_await Scenario::Wait(1);
    co_await Try(scenario, {"tap", "UpgradeWin/upgradeButton"}, reason);
    co_await Scenario::Wait(1);
    if (plan.what && (plan.what->IsUpgrading() || plan.what->GetLevel() >= plan.level))
        reason->clear();
    else if (reason->empty())
        *reason = "its work hasn't begun";
}

// --- the days of play, over all starts of the game

struct Diary {
    std::string file;
    double begin = 0;
    int age = 0, sessions = 0;
    double lastChange = 0;  // when something was built last

    explicit Diary(const Scenario& scenario) : file(scenario.GetOptions().dataFolder + "/long-game") {
        std::ifstream(file) >> begin >> age >> sessions >> lastChange;
        ++sessions;
        if (begin == 0) begin = lastChange = Now();
    }
    static double Now() { return static_cast<double>(engine::Clock::UtcMilliseconds()) / 1000; }
    double Days() const { return (Now() - begin) / DAY; }
    void Note() {
        if (const int now = Main::pm()->GetAge(); now != age) {
            age = now;
            fmt::print("      age {} after {:.2f} days\n", age, Days());
        }
        std::ofstream(file) << fmt::format("{:.3f} {} {} {:.3f}\n", begin, age, sessions, lastChange);
    }
};

// How long the game stays closed. In the first age the player doesn't leave.
double HoursAway(int age) {
    constexpr double HOURS[] = {0.02, 0.5, 2, 4, 4, 6, 6, 8};
    return HOURS[std::min<size_t>(static_cast<size_t>(age), std::size(HOURS)) - 1];
}

std::string Describe(const std::vector<Plan>& plans) {
    std::string text = fmt::format("level {}, {} citizens free,", Main::pm()->GetPlayerLevel(),
                                   game::CitizenManager::GetNumCitizensAvailable());
    for (const TagEnum resource : RESOURCES)
        text += fmt::format(" {} of {} {},", Stock(resource), Main::pm()->GetTotalMaxStat(resource),
                            game::Tag::GetStringFromTag(resource));
    for (size_t i = 0; i < std::min<size_t>(plans.size(), 5); ++i)
        text += fmt::format(" {} for {}", plans[i].Text(), plans[i].price.amount);
    return text;
}

// Plays a session, and asks for the next one, until the age is reached.
engine::Task PlayUntilAge(Scenario& scenario, Words words) {
    constexpr double LONGEST_STANDSTILL = 20 * DAY, SECONDS_TO_SAVE = 30;
    constexpr int SESSIONS_TO_CRASH = 7;
    const int wanted = static_cast<int>(Number(words[1]));
    co_await scenario.WaitFor({"window", "LoadingWin", "closed"}, 60);
    co_await Scenario::Wait(2);
    Diary diary(scenario);
    std::set<std::string> refused;
    int built = 0;
    co_await CloseWindows(scenario);
    co_await Try(scenario, {"pinch", "0.4"});
    while (scenario.Problem().empty()) {
        co_await CloseWindows(scenario);
        co_await Collect(scenario);
        co_await OpenWhatWaits(scenario);
        co_await ClaimQuests(scenario);
        diary.Note();
        if (diary.age >= wanted) co_return;
        const Goal goal = FindGoal();
        const std::vector<Plan> plans = FindPlans();
        const auto plan = std::ranges::find_if(
            plans, [&](const Plan& one) { return !refused.contains(one.Text()) && CanPay(one, goal); });
        if (plan == plans.end()) {
            fmt::print("      day {:.2f}: built {}; {}\n", diary.Days(), built, Describe(plans));
            if (diary.Now() - diary.lastChange > LONGEST_STANDSTILL) co_return scenario.Fail("nothing goes on");
            break;
        }
        const Plan chosen = *plan;
        std::string reason;
        co_await (chosen.what ? Upgrade(scenario, chosen, &reason) : Build(scenario, chosen, &reason));
        if (reason.empty()) {
            ++built;
            diary.lastChange = diary.Now();
        } else {
            refused.insert(chosen.Text());
            const std::string& folder = scenario.GetOptions().dataFolder;
            co_await Try(scenario, {"shot", fmt::format("{}/refused {}.png", folder, chosen.Text())});
            fmt::print("      refused: {}: {}\n", chosen.Text(), reason);
        }
    }
    if (!scenario.Problem().empty()) co_return;
    const bool crashes = diary.sessions % SESSIONS_TO_CRASH == 0;
    if (crashes) co_await Scenario::Wait(SECONDS_TO_SAVE);
    scenario.StopAndRepeat(crashes ? ScenarioEnd::Kill : ScenarioEnd::Restart, HoursAway(diary.age) * HOUR);
}

const Commands LONG_GAME_COMMANDS = {{"play-until-age N", PlayUntilAge}};

}  // namespace
}  // namespace client
