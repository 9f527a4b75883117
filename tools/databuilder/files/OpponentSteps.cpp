/*
 * Runs a Python script that generates cities, and splits its single JSON result into separate
 * files. The script writes to the path of the list of rivals; BuildOpponents reads all of it into
 * memory, writes the maps and cities, and finally overwrites that path with the list itself. A
 * failed script ends the step before anything is read.
 */
#include "files/OpponentSteps.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <iterator>

#include "core/io/UtilFiles.h"
#include "core/io/UtilJson.h"

namespace databuilder {
namespace {

namespace fs = std::filesystem;
using game::JsonValue;

// The script says by itself what has gone wrong.
bool RunPython(std::string script, std::string input, std::string output) {
    // The strings are taken by value because posix_spawnp wants writable arguments. It looks
    // python3 up in PATH and returns 0 on success. A status of 0 means a normal exit with code 0;
    // a signal or another exit code counts as failure.
    std::string python = "python3";
    char* arguments[] = {python.data(), script.data(), input.data(), output.data(), nullptr};
    pid_t child = 0;
    int status = 0;
    return posix_spawnp(&child, arguments[0], nullptr, nullptr, arguments, environ) == 0 &&
           waitpid(child, &status, 0) == child && status == 0;
}

void WriteJson(const fs::path& file, const JsonValue& value, Problems& problems) {
    std::ofstream stream(file);
    // Flushing here makes a failed write show up now, when it can still be reported, rather than
    // silently in the destructor.
    if (!(stream << game::Util::JsonSerialize(value)).flush()) problems.Add(file, "", "can't be written");
}

void BuildOpponents(const fs::path& folder, const fs::path& script, Output& output, Problems& problems) {
    // The script's output borrows the place of the list of rivals, which replaces it.
    const fs::path list = output.New("rivals/rivals.json");
    if (!RunPython(script, folder, list)) return problems.Add(folder, "", "the cities can't be generated");
    std::ifstream stream(list);
    const JsonValue generated = game::Util::JsonDeserialize(std::string(std::istreambuf_iterator<char>(stream), {}));
    for (const auto& [name, state] : generated["maps"].Entries()) {
        // A copy, since the generated document is const and the digests are added to the map.
        JsonValue map = state;
        game::Util::AddMapDigests(map);
        WriteJson(output.New("maps/" + name + ".txt"), map, problems);
    }
    for (const auto& [name, state] : generated["cities"].Entries())
        WriteJson(output.New("rivals/" + name + ".json"), state, problems);
    WriteJson(list, generated["rivals"], problems);
}

}  // namespace

Step OpponentsStep(const fs::path& data) {
    const fs::path tools = fs::path(DATABUILDER_SOURCES).parent_path(), folder = data / "opponents";
    const fs::path script = tools / "cities/opponents.py";
    // The scripts are listed beside the data they read, as the result depends on both.
    return {"opponents",
            {folder, data / "config/entities", data / "config/campaign", script, tools / "cities/city.py"},
            {"files"},
            [=](Output& output, Problems& problems) { BuildOpponents(folder, script, output, problems); }};
}

}  // namespace databuilder
