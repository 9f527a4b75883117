#pragma once

#include <functional>
#include <optional>
#include <random>
#include <string>
#include <vector>

#include "engine/Component.h"
#include "engine/Math.h"

namespace client {

// What a scenario asks of the running game. Each gives nothing when the game can't tell yet.
struct ScenarioGame {
    std::function<std::optional<bool>(const std::string& window)> isWindowOpen;
    std::function<std::optional<int>(const std::string& kind)> countEntities;
    std::function<std::optional<double>(const std::string& stat)> total;
    // Pixels, from the lower left corner; `number` counts the entities of the kind from 1.
    std::function<std::optional<engine::Vector2>(const std::string& kind, int number)> entityPosition;
    std::function<int(const std::string& severity)> loggedLines;
    std::function<int64_t()> missingDownloads;  // bytes
    std::function<void(bool answers)> setServerAnswering;
    std::function<void()> crashServer;
    std::function<bool()> isServerAsked;                            // and has still to answer
    std::function<std::vector<engine::Vector2>()> entityPositions;  // pixels, of those that can be tapped
    std::function<bool()> canGoBack;                                // the back key closes something
    // What changed since the last question and isn't accounted for. The books are kept over a new start.
    std::function<std::optional<std::string>()> checkBooks;
    std::function<void()> saveBooks, openBooks;
};

enum class ScenarioEnd { Passed, Failed, Restart, Kill };

struct ScenarioLine {
    int number = 0;
    std::string text;
    std::vector<std::string> words;

    static std::optional<double> ToNumber(const std::string& word);
};

// Plays a script of taps, waits and expectations through the real input. docs/scenarios.md lists the commands.
class Scenario : public engine::Component {
  public:
    // Says what is wrong, and where, when the script can't be read.
    static std::optional<std::string> Read(const std::string& path, std::vector<ScenarioLine>& lines);

    Scenario(std::vector<ScenarioLine> lines, size_t firstLine, ScenarioGame game);

    void Start() override;
    void LateUpdate(float) override;

    // Set once the script has ended, or stopped for a new start of the game.
    std::optional<ScenarioEnd> End() const { return m_end; }
    size_t NextLine() const { return m_next; }            // where a restarted game goes on
    double SecondsAway() const { return m_secondsAway; }  // that pass before it does

  private:
    static constexpr double FINGER_SECONDS = 0.06;  // a short touch: some frames, as a person's

    struct Answer {
        bool holds = false;
        std::string found;
    };

    engine::Task Play();
    engine::Task Run(const ScenarioLine& line);
    engine::Task Touch(engine::Vector2 place, double seconds);
    engine::Task Tap(std::string name, int times, double seconds);
    engine::Task Drag(engine::Vector2 from, engine::Vector2 to);
    engine::Task Pinch(float factor);
    engine::Task Wait(double seconds);
    engine::Task PlayAtRandom(uint32_t seed, double seconds);
    engine::Task DoAtRandom(std::mt19937& random, engine::Vector2& finger, std::string& what);
    engine::Vector2 RandomPlace(std::mt19937& random) const;
    engine::Task WaitFor(std::vector<std::string> condition, double seconds);
    Answer Ask(const std::vector<std::string>& condition) const;
    std::optional<engine::Vector2> Find(const std::string& name, std::string& problem) const;
    void OpenBooks();
    void Fail(const std::string& found);

    std::vector<ScenarioLine> m_lines;
    size_t m_next;
    ScenarioGame m_game;
    double m_start = 0, m_secondsAway = 0;
    bool m_keepsBooks = false;
    std::string m_problem;
    std::optional<ScenarioEnd> m_end;
};

}  // namespace client
