/*
 * Lets a script compare the number of citizens at work on the first port with a number.
 */
#include "client/scenarios/Scenario.h"
#include "client/scenarios/ScenarioGame.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// Expeditions in scenarios.
namespace client {
namespace {

Answer AskCrews(const Scenario&, const Words& words) {
    // Without a port the count is 0, so "crews = 0" holds and "crews >= 1" doesn't.
    const auto dock = game::TagQuery::First(game::TagEnum::port);
    const size_t citizens = dock ? game::CitizenManager::GetCitizensOnJob(*dock).size() : 0;
    return Compare(static_cast<double>(citizens), words[1], words[2]);
}

const Conditions REWARD_CONDITIONS = {{"crews =|>=|<= N", AskCrews}};

}  // namespace
}  // namespace client
