/*
 * Runs the build steps whose inputs, sources or set of outputs no longer match their stamp. A step
 * writes into a folder of its own through Output; only if it reports no problem are its files
 * renamed into place and a new stamp written. A failed step keeps its old stamp and doesn't stop
 * the steps after it.
 */
#include "build/Step.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <fstream>
#include <iterator>

namespace databuilder {
namespace fs = std::filesystem;
namespace {

class ContentHash {
  public:
    void Add(std::string_view data) {
        while (data.size() >= 8) {
            uint64_t word;
            std::memcpy(&word, data.data(), 8);
            Mix(word);
            data.remove_prefix(8);
        }
        // The last word holds the 0 to 7 bytes left over and, in its top byte, their number: "ab"
        // gives 0x0200000000006261. It is mixed in even when nothing is left, so each Add ends
        // with a mark and "ab", "c" differs from "a", "bc".
        uint64_t rest = data.size() << 56;
        for (size_t i = 0; i < data.size(); i++) rest |= uint64_t(uint8_t(data[i])) << (8 * i);
        Mix(rest);
    }
    std::string Text() const { return fmt::format("{:016x}", m_state); }

  private:
    void Mix(uint64_t word) {
        m_state = (m_state ^ word) * 0x9e3779b97f4a7c15ull;
        // Multiplying carries changes only towards the high bits; the shift brings them back down
        // to the low ones.
        m_state ^= m_state >> 29;
    }
    uint64_t m_state = 0xcbf29ce484222325ull;
};

std::string ReadFile(const fs::path& path) {
    std::ifstream stream(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// A path that doesn't exist takes the first branch and is hashed as "missing", so the hash changes
// once the file appears.
void AddFiles(ContentHash& hash, const fs::path& path) {
    if (!fs::is_directory(path)) {
        hash.Add(path.filename().string());
        hash.Add(fs::exists(path) ? ReadFile(path) : "missing");
        return;
    }
    std::vector<fs::path> files;
    for (const auto& entry : fs::recursive_directory_iterator(path))
        if (entry.is_regular_file()) files.push_back(entry.path());
    // The iterator's order is unspecified; without sorting, the same files could give another
    // hash.
    std::sort(files.begin(), files.end());
    for (const auto& file : files) {
        // Relative names count, so a renamed file changes the hash but a moved folder doesn't.
        hash.Add(fs::relative(file, path).string());
        hash.Add(ReadFile(file));
    }
}

std::string HashOf(const Step& step) {
    ContentHash hash;
    for (const auto& input : step.inputs) AddFiles(hash, input);
    for (const auto& folder : step.sources) AddFiles(hash, fs::path(DATABUILDER_SOURCES) / folder);
    return hash.Text();
}

// A stamp's first line is the hash, the others are the names of the outputs.
std::vector<std::string> ReadStamp(const fs::path& path) {
    std::vector<std::string> lines;
    std::ifstream stream(path);
    for (std::string line; std::getline(stream, line);) lines.push_back(line);
    return lines;
}

// The test for an empty stamp must come first, as begin() + 1 needs a line to skip. Outputs are
// checked for presence, not for content.
bool IsUpToDate(const std::vector<std::string>& stamp, const std::string& hash, const fs::path& output) {
    return !stamp.empty() && stamp[0] == hash &&
           std::all_of(stamp.begin() + 1, stamp.end(), [&](const auto& name) { return fs::exists(output / name); });
}

// The first line of `earlier` is the hash, so its names start at 1. With a and b before and a and
// c now, b is removed.
void Publish(const fs::path& from, const fs::path& output, const std::vector<std::string>& names,
             const std::vector<std::string>& earlier) {
    for (const auto& name : names) {
        fs::create_directories((output / name).parent_path());
        fs::rename(from / name, output / name);
    }
    for (size_t i = 1; i < earlier.size(); i++)
        if (std::find(names.begin(), names.end(), earlier[i]) == names.end()) fs::remove(output / earlier[i]);
}

void WriteStamp(const fs::path& path, const std::string& hash, const std::vector<std::string>& names) {
    fs::create_directories(path.parent_path());
    // The stamp is written beside its place and renamed once the inner block has closed the
    // stream, so a half-written one never stands under the real name.
    const fs::path fresh = path.string() + ".new";
    {
        std::ofstream stream(fresh);
        stream << hash << '\n';
        for (const auto& name : names) stream << name << '\n';
    }
    fs::rename(fresh, path);
}

// The most memory that the program has held since the last Reset, in MB.
class MemoryPeak {
  public:
    // On Linux, writing 5 here sets the peak VmHWM back to the present size. Without it, a step
    // would be charged for the peak of an earlier one.
    static void Reset() { std::ofstream("/proc/self/clear_refs") << 5; }
    static int Megabytes() {
        std::ifstream status("/proc/self/status");
        for (std::string word; status >> word;)
            if (long kilobytes; word == "VmHWM:" && status >> kilobytes) return int(kilobytes / 1024);
        return 0;
    }
};

}  // namespace

// Only the folder is created. The step must write the file and ask for each name once: Publish
// renames every listed name, and a file that is absent or already moved makes that throw.
fs::path Output::New(const std::string& name) {
    std::lock_guard lock(m_mutex);
    m_names.push_back(name);
    fs::create_directories((m_folder / name).parent_path());
    return m_folder / name;
}

std::vector<std::string> Output::Names() const {
    std::lock_guard lock(m_mutex);
    auto names = m_names;
    // Threads ask for names in a varying order; sorting keeps the stamp the same from run to run.
    std::sort(names.begin(), names.end());
    return names;
}

StepResult RunSteps(const std::vector<Step>& steps, const fs::path& output, Problems& problems,
                    const std::function<void(const std::string&)>& say) {
    StepResult result;
    for (const auto& step : steps) {
        const fs::path stampFile = output / ".stamps" / step.name;
        const auto stamp = ReadStamp(stampFile);
        // Hashed only when the step's turn comes, because an input may lie in the output folder.
        // Since this is before the run, an input edited meanwhile makes the step run again next
        // time.
        const std::string hash = HashOf(step);
        if (IsUpToDate(stamp, hash, output)) {
            result.upToDate++;
            continue;
        }
        const auto start = std::chrono::steady_clock::now();
        const fs::path unfinished = output / ".unfinished" / step.name;
        fs::remove_all(unfinished);
        Output files(unfinished);
        // A list of its own shows whether this step failed, whatever earlier steps have reported.
        Problems found;
        MemoryPeak::Reset();
        step.run(files, found);
        const int megabytes = MemoryPeak::Megabytes();
        for (const auto& message : found.All()) problems.Add(step.name, "", message);
        if (!found.Any()) {
            // The old stamp goes before any output is touched: if publishing is interrupted, the
            // next run finds no stamp and repeats the step.
            fs::remove(stampFile);
            Publish(unfinished, output, files.Names(), stamp);
            WriteStamp(stampFile, hash, files.Names());
            fs::create_directories(output / MEMORY_FOLDER);
            std::ofstream(output / MEMORY_FOLDER / step.name) << megabytes;
            result.ran++;
            const std::chrono::duration<double> spent = std::chrono::steady_clock::now() - start;
            say(fmt::format("{}: {} files in {:.1f} s, {} MB of memory", step.name, files.Names().size(), spent.count(),
                            megabytes));
        }
        fs::remove_all(output / ".unfinished");
    }
    return result;
}

}  // namespace databuilder
