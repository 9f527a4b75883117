#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <set>

#include "app/Main.h"
#include "client/scenarios/CityHabits.h"
#include "client/scenarios/CityPlans.h"
#include "client/scenarios/Scenario.h"
#include "engine/Clock.h"
#include "player/PlayerModel.h"

// A diligent player, who comes back some times a day and always builds what the next age needs, by taps alone.
namespace client {
namespace {

namespace Main = game::Main;

constexpr double MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;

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

// Plays a session, and asks for the next one, until the age is reached.
engine::Task PlayUntilAge(Scenario& scenario, Words words) {
    constexpr double LONGEST_STANDSTILL = 20 * DAY, SECONDS_TO_SAVE = 30;
    constexpr int SESSIONS_TO_CRASH = 7, SESSIONS_TO_BATTLE = 4;
    const int wanted = static_cast<int>(Number(words[1]));
    co_await scenario.WaitFor({"window", "LoadingWin", "closed"}, 60);
    co_await Scenario::Wait(2);
    Diary diary(scenario);
    std::set<std::string> refused;
    int built = 0;
    bool needsLand = false;
    co_await CloseWindows(scenario);
    co_await Try(scenario, {"pinch", "0.4"});
    while (scenario.Problem().empty()) {
        co_await CloseWindows(scenario);
        co_await Collect(scenario);
        co_await OpenWhatWaits(scenario);
        co_await ClaimQuests(scenario);
        diary.Note();
        if (diary.age >= wanted) co_return;
        Goal goal = FindGoal();
        goal.needsLand = needsLand;
        const std::vector<Plan> plans = FindPlans();
        const auto isPossible = [&](const Plan& one) { return !refused.contains(one.Text()) && CanPay(one, goal); };
        auto plan = std::ranges::find_if(
            plans, [&](const Plan& one) { return needsLand && one.IsForest() && isPossible(one); });
        if (plan == plans.end()) plan = std::ranges::find_if(plans, isPossible);
        if (plan == plans.end()) {
            fmt::print("      day {:.2f}: built {}; {}\n", diary.Days(), built, DescribeCity(plans));
            if (diary.Now() - diary.lastChange > LONGEST_STANDSTILL) co_return scenario.Fail("nothing goes on");
            break;
        }
        const Plan chosen = *plan;
        std::string reason;
        co_await Carry(scenario, chosen, &reason);
        if (reason.empty()) {
            ++built;
            diary.lastChange = diary.Now();
        } else {
            refused.insert(chosen.Text());
            needsLand |= reason == NO_ROOM;
            const std::string& folder = scenario.GetOptions().dataFolder;
            co_await Try(scenario, {"shot", fmt::format("{}/refused {}.png", folder, chosen.Text())});
            fmt::print("      refused: {}: {}\n", chosen.Text(), reason);
        }
    }
    // A crash loses what came in the last seconds. That would be right, but the books don't know it: nothing new
    // begins.
    const bool crashes = diary.sessions % SESSIONS_TO_CRASH == 0;
    if (crashes) {
        co_await Scenario::Wait(SECONDS_TO_SAVE);
    } else {
        if (diary.sessions % SESSIONS_TO_BATTLE == 0) co_await FightCampaignBattle(scenario);
        co_await RunErrand(scenario, diary.sessions);
        co_await TrainTroops(scenario);
        co_await SendCitizensOut(scenario);
    }
    if (!scenario.Problem().empty()) co_return;
    scenario.StopAndRepeat(crashes ? ScenarioEnd::Kill : ScenarioEnd::Restart, HoursAway(diary.age) * HOUR);
}

const Commands LONG_GAME_COMMANDS = {{"play-until-age N", PlayUntilAge}};

}  // namespace
}  // namespace client
