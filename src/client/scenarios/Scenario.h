#pragma once

#include <optional>
#include <string>

#include "client/Options.h"
#include "client/books/Books.h"
#include "client/scenarios/Party.h"
#include "client/scenarios/ScenarioScript.h"
#include "engine/Component.h"
#include "engine/Math.h"

namespace client {

enum class ScenarioEnd { Passed, Failed, Restart, Kill };

// Plays one player's lines of a script through the real input. docs/scenarios.md lists the commands.
class Scenario : public engine::Component {
  public:
    static constexpr double FINGER_SECONDS = 0.06;  // a short touch lasts some frames, as a person's does

    Scenario(const ScenarioScript& script, const Options& options, Party& party);

    void Start() override;
    void LateUpdate(float) override;
    // Runs one frame, as soon as it is this player's turn.
    void RunFrame();

    // Set once the script has ended, or has stopped for a restart of the game.
    std::optional<ScenarioEnd> End() const { return m_end; }
    size_t NextLine() const { return m_next; }            // where a restarted game goes on
    double SecondsAway() const { return m_secondsAway; }  // how much time passes before it does

    // For commands and conditions.
    const Options& GetOptions() const { return m_options; }
    bool HasOtherPlayers() const { return m_party.IsShared(); }
    // Whether this player has run the command, also before a restart.
    bool HasRun(const std::string& command) const { return m_script.Has(m_options.player, command, m_next); }
    double Seconds() const;  // since the script, or its part after a restart, began
    void Fail(std::string found) { m_problem = std::move(found); }
    const std::string& Problem() const { return m_problem; }
    void Stop(ScenarioEnd end, double secondsAway = 0);
    void StopAndRepeat(ScenarioEnd end, double secondsAway);  // the restarted game runs the present line again
    void OpenBooks();
    bool IsServerAnswering() const;
    void ExpectServer();  // it has crashed, and ./play starts it again
    void SetAway(bool isAway) { m_isAway = isAway; }
    static engine::Task Wait(double seconds);
    static engine::Task Skip(double seconds);  // in long frames: cheap, and enough where only time has to pass
    engine::Task WaitFor(Words condition, double seconds);

    // Places are pixels from the lower left corner.
    static engine::Task Touch(engine::Vector2 place, double seconds);
    static engine::Task Drag(engine::Vector2 from, engine::Vector2 to);

  private:
    engine::Task Play();
    engine::Task AwaitCity();
    engine::Task RunLine(Words words);
    void AwaitServer();
    std::string BooksFile() const { return m_options.dataFolder + "/books"; }

    const ScenarioScript& m_script;
    const Options& m_options;
    Party& m_party;
    size_t m_next, m_current = 0;
    bool m_isIdle = false;  // waits for another player's lines
    bool m_isAway = false;  // the game's idle time runs
    bool m_isStoredPlayer;
    double m_start = 0, m_secondsAway = 0;
    std::optional<double> m_crash;  // when the server ended
    std::optional<Books> m_books;
    int m_framesUnseen = 0;
    std::string m_problem;
    bool m_areBooksWrong = false;
    std::optional<ScenarioEnd> m_end;
};

}  // namespace client
