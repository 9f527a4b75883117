#pragma once

#include <optional>
#include <string>
#include <vector>

#include "client/scenarios/Scenario.h"
#include "config/tags/TagEnum.h"

namespace client {

// What a diligent player looks after now and then: research, expeditions, the inbox … A file lists the errands, each as
// a line "errand NAME [KIND]" and the lines of a script (tests/scenarios/home/errands.script). An errand needs a
// building or visitor of that kind. It is done if every line succeeds; otherwise it is left for another day.
class Errands {
  public:
    // How often each errand was tried and done is stored beside the books, and survives a restart.
    Errands(Scenario& scenario, const std::string& file);

    engine::Task Run(int count);  // those that have waited longest

  private:
    struct Errand {
        std::string name;
        game::TagEnum needs{};
        std::vector<ScenarioLine> lines;
        int lastTurn = 0, tries = 0, done = 0;
    };
    static bool IsPossible(const Errand& errand);
    engine::Task Run(Errand& errand);
    void Save() const;

    Scenario& m_scenario;
    std::vector<Errand> m_errands;
    int m_turn = 0;
};

}  // namespace client
