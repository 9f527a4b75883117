#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <set>

#include "app/Main.h"
#include "client/scenarios/CityErrands.h"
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
    double lastChange = 0;   // when something was built last
    bool needsLand = false;  // a building found no place

    explicit Diary(const Scenario& scenario) : file(scenario.GetOptions().dataFolder + "/long-game") {
        std::ifstream(file) >> begin >> age >> sessions >> lastChange >> needsLand;
        ++sessions;  // the one that begins
        if (begin == 0) begin = lastChange = Now();
    }
    static double Now() { return static_cast<double>(engine::Clock::UtcMilliseconds()) / 1000; }
    double Days() const { return (Now() - begin) / DAY; }
    void Note() {
        if (const int now = Main::pm()->GetAge(); now != age) {
            age = now;
            fmt::print("      age {} after {:.2f} days\n", age, Days());
        }
        std::ofstream(file) << fmt::format("{:.3f} {} {} {:.3f} {:d}\n", begin, age, sessions, lastChange, needsLand);
    }
};

// How long the game stays closed. In the first age the player doesn't leave.
double HoursAway(int age) {
    constexpr double HOURS[] = {0.02, 0.5, 2, 4, 4, 6, 6, 8};
    return HOURS[std::min<size_t>(static_cast<size_t>(age), std::size(HOURS)) - 1];
}

// Builds what can be paid, the most wanted first.
engine::Task BuildCity(Scenario& scenario, Diary& diary, int wanted) {
    constexpr double LONGEST_STANDSTILL = 20 * DAY;
    std::set<std::string> refused;
    int built = 0;
    while (scenario.Problem().empty()) {
        co_await CloseWindows(scenario);
        co_await Collect(scenario);
        co_await OpenWhatWaits(scenario);
        co_await ClaimQuests(scenario);
        diary.Note();
        if (diary.age >= wanted) co_return;
        Goal goal = FindGoal();
        const std::vector<Plan> plans = FindPlans();
        const auto forest = std::ranges::find_if(plans, &Plan::IsForest);
        if (diary.needsLand && forest != plans.end()) goal.land = forest->price;
        const auto isPossible = [&](const Plan& one) { return !refused.contains(one.Text()) && CanPay(one, goal); };
        const auto isLand = [&](const Plan& one) { return goal.land.amount > 0 && one.IsForest() && isPossible(one); };
        auto plan = std::ranges::find_if(plans, isLand);
        if (plan == plans.end()) plan = std::ranges::find_if(plans, isPossible);
        if (plan == plans.end()) {
            fmt::print("      day {:.2f}: built {}; {}\n", diary.Days(), built, DescribeCity(plans));
            if (diary.Now() - diary.lastChange > LONGEST_STANDSTILL) scenario.Fail("nothing goes on");
            co_return;
        }
        const Plan chosen = *plan;
        std::string reason;
        co_await Carry(scenario, chosen, &reason);
        if (reason.empty()) {
            ++built;
            if (chosen.IsForest()) diary.needsLand = false;
            diary.lastChange = diary.Now();
        } else {
            refused.insert(chosen.Text());
            diary.needsLand |= reason == NO_ROOM;
            const std::string& folder = scenario.GetOptions().dataFolder;
            co_await Try(scenario, {"shot", fmt::format("{}/refused {}.png", folder, chosen.Text())});
            fmt::print("      refused: {}: {}\n", chosen.Text(), reason);
        }
    }
}

// Between sessions the game mostly waits in the background. Now and then the player ends it, or it crashes.
engine::Task PlayUntilAge(Scenario& scenario, Words words) {
    constexpr double SECONDS_TO_SAVE = 30;
    constexpr int SESSIONS_TO_END = 8, SESSIONS_TO_CRASH = 15, SESSIONS_TO_BATTLE = 4, ERRANDS = 2;
    const int wanted = static_cast<int>(Number(words[1]));
    Diary diary(scenario);
    Errands errands(scenario, words[2]);
    for (; scenario.Problem().empty(); ++diary.sessions) {
        co_await scenario.WaitFor({"window", "LoadingWin", "closed"}, 60);
        co_await Scenario::Skip(2);
        co_await CloseWindows(scenario);
        co_await Try(scenario, {"pinch", "0.4"});
        co_await Collect(scenario);
        co_await errands.Run(ERRANDS);
        co_await BuildCity(scenario, diary, wanted);
        if (diary.age >= wanted || !scenario.Problem().empty()) co_return;
        const double away = HoursAway(diary.age) * HOUR;
        if (diary.sessions % SESSIONS_TO_CRASH == 0) {
            // A crash may lose the last seconds, which the books would report. So the game saves first, and nothing new
            // begins.
            co_await Scenario::Skip(SECONDS_TO_SAVE);
            co_return scenario.StopAndRepeat(ScenarioEnd::Kill, away);
        }
        if (diary.sessions % SESSIONS_TO_BATTLE == 0) co_await FightCampaignBattle(scenario);
        if (diary.sessions % SESSIONS_TO_BATTLE == 2) co_await TrainTroops(scenario);
        co_await SendCitizensOut(scenario);
        if (diary.sessions % SESSIONS_TO_END == 0) co_return scenario.StopAndRepeat(ScenarioEnd::Restart, away);
        co_await Try(scenario, {"away", fmt::format("{}", away)});
    }
}

const Commands LONG_GAME_COMMANDS = {{"play-until-age N ERRANDS", PlayUntilAge}};

}  // namespace
}  // namespace client
