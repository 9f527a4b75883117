#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "build/Problems.h"

namespace databuilder {

// Where a step writes. Files appear under their names only when the whole step has succeeded.
class Output {
  public:
    explicit Output(std::filesystem::path folder) : m_folder(std::move(folder)) {}
    // A path for writing the file `name` (relative to the output folder). Steps call it from any thread.
    std::filesystem::path New(const std::string& name);
    std::vector<std::string> Names() const;

  private:
    std::filesystem::path m_folder;
    mutable std::mutex m_mutex;
    std::vector<std::string> m_names;
};

// One thing the builder does. It runs again when an input, its own sources or an output has changed.
struct Step {
    std::string name;
    // Files and folders that are read, folders with all that is below them.
    std::vector<std::filesystem::path> inputs;
    // Folders of the builder's sources that decide the result, relative to the builder's folder.
    std::vector<std::string> sources;
    std::function<void(Output&, Problems&)> run;
};

// Below the output: a file for each step, which tells the most memory in MB that its last run took.
constexpr const char* MEMORY_FOLDER = ".memory";

struct StepResult {
    int ran = 0;
    int upToDate = 0;
};

// Runs the steps in order. A step with problems leaves its earlier outputs as they were, and no half-written ones.
StepResult RunSteps(const std::vector<Step>& steps, const std::filesystem::path& output, Problems& problems,
                    const std::function<void(const std::string&)>& say);

}  // namespace databuilder
