/*
 * Turns the command line into either a drawing of sheets or a run of build steps. With --sheets
 * its folder goes to DrawSheets; otherwise the steps are gathered in one list and run into OUTPUT.
 * Both ways report to the same Problems, whose messages are printed to stderr at the end and
 * decide the exit code.
 */
#include <fmt/format.h>

#include <cstdio>
#include <string>
#include <vector>

#include "art/PictureSteps.h"
#include "build/Step.h"
#include "bundles/BundleSteps.h"
#include "config/ConfigSteps.h"
#include "files/CopySteps.h"
#include "files/OpponentSteps.h"
#include "sound/SoundSteps.h"
#include "war/WarSteps.h"

// databuilder DATA OUTPUT [--sheets FOLDER]
int main(int count, char** arguments) {
    using namespace databuilder;
    std::vector<std::string> places;
    std::string sheets;
    for (int i = 1; i < count; i++) {
        const std::string argument = arguments[i];
        // Without a folder after it, --sheets counts as a place: `DATA OUTPUT --sheets` makes
        // three places and ends in the usage text.
        if (argument == "--sheets" && i + 1 < count)
            sheets = arguments[++i];
        else
            places.push_back(argument);
    }
    if (places.size() != 2) {
        fmt::print(stderr,
                   "databuilder DATA OUTPUT [--sheets FOLDER]\n"
                   "turns the sources in DATA into what the client loads, in OUTPUT\n");
        return 2;
    }
    Problems problems;
    const std::string emblems = places[0] + "/art/emblems.json";  // emblems.py keeps it
    if (!sheets.empty()) {
        DrawSheets(places[0], emblems, sheets, problems);
    } else {
        std::vector<Step> steps = PictureSteps(places[0], emblems);
        steps.push_back(WarStep(places[0], emblems));  // draws pictures, too, so it comes before what packs them
        for (auto& step : SoundSteps(places[0])) steps.push_back(std::move(step));
        for (auto& step : BundleSteps(places[0], places[1])) steps.push_back(std::move(step));
        steps.push_back(SplashStep(places[0], emblems));
        for (auto& step : ConfigSteps(places[0], places[1])) steps.push_back(std::move(step));
        for (auto& step : CopySteps(places[0])) steps.push_back(std::move(step));
        steps.push_back(OpponentsStep(places[0]));
        RunSteps(steps, places[1], problems, [](const std::string& line) {
            fmt::print("{}\n", line);
            // Flushed after each line, so that progress shows at once even when stdout is a pipe.
            std::fflush(stdout);
        });
    }
    for (const auto& message : problems.All()) fmt::print(stderr, "{}\n", message);
    return problems.Any() ? 1 : 0;
}
