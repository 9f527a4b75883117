#pragma once

#include <string>

#include "client/scenarios/CityPlans.h"
#include "client/scenarios/Scenario.h"

// What a diligent player does in a city, by taps alone. What fails is left for another day; only what the books find,
// and a window that can't be closed, ends the scenario.
namespace client {

constexpr char NO_ROOM[] = "there is no room";

// Runs a line of a script. The reason why it failed is kept unless there is one already.
engine::Task Try(Scenario& scenario, Words words, std::string* reason = nullptr);
engine::Task CloseWindows(Scenario& scenario);
engine::Task Collect(Scenario& scenario);        // what farms, caravans and visitors hold
engine::Task OpenWhatWaits(Scenario& scenario);  // a new age, cleared land, research
engine::Task ClaimQuests(Scenario& scenario);
engine::Task SendCitizensOut(Scenario& scenario);  // to trees, rocks, mines, ruins, animals
engine::Task TrainTroops(Scenario& scenario);
engine::Task FightCampaignBattle(Scenario& scenario);

// The reason stays empty when the work has begun.
engine::Task Carry(Scenario& scenario, Plan plan, std::string* reason);

}  // namespace client
