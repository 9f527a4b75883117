/*
 * Reads whole files, replaces them in one step, checks names that must stay inside a folder, and
 * packs records into lines of text. Both ReadFile forms share ReadWhole, and both writers go
 * through ReplaceFile, differing only in the permissions they pass. Failed system calls there end
 * in FailFile, which reports them and leaves their errno for the caller. SplitFields undoes what
 * JoinFields does, so their escapes must change together.
 */
#include "engine/Files.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <memory>

#include "engine/Report.h"

namespace engine {
namespace {

// Takes the error as an argument and sets errno again at the end, so nothing that Report does can
// change what the caller sees. The result is always false, which lets callers report and return in
// one statement.
bool FailFile(const char* what, const std::string& path, int error) {
    Report(Severity::Error, fmt::format("Can't {} \"{}\": {}", what, path, std::strerror(error)));
    errno = error;
    return false;
}

// Closes the file on every way out of a function. A negative value is a failed open and is left
// alone.
struct Descriptor {
    int value;
    ~Descriptor() {
        if (value >= 0) ::close(value);
    }
};

template <class Container>
bool ReadWhole(const std::string& path, Container& content) {
    content.clear();
    const Descriptor file{::open(path.c_str(), O_RDONLY | O_CLOEXEC)};
    struct stat status;
    if (file.value < 0 || ::fstat(file.value, &status) != 0) return FailFile("open", path, errno);
    // Opening a folder for reading succeeds, so the kind is checked here, before its size is taken
    // for a length of content.
    if (!S_ISREG(status.st_mode)) return FailFile("read", path, EISDIR);
    // This size is the limit: what is appended to the file after this point isn't read.
    content.resize(static_cast<size_t>(status.st_size));
    size_t done = 0;
    while (done < content.size()) {
        const ssize_t count = ::read(file.value, content.data() + done, content.size() - done);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) {
            const int error = errno;
            content.clear();
            return FailFile("read", path, error);
        }
        if (count == 0) break;  // it became shorter meanwhile
        done += static_cast<size_t>(count);
    }
    content.resize(done);
    return true;
}

// One write may take only a part: of 10 bytes it may accept 4, and the next round offers the other
// 6. On failure errno is still that of the write, which ReplaceFile relies on.
bool WriteAll(int file, std::string_view content) {
    while (!content.empty()) {
        const ssize_t count = ::write(file, content.data(), content.size());
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) return false;
        content.remove_prefix(static_cast<size_t>(count));
    }
    return true;
}

}  // namespace

bool ReadFile(const std::string& path, std::vector<uint8_t>& bytes) {
    return ReadWhole(path, bytes);
}
bool ReadFile(const std::string& path, std::string& text) {
    return ReadWhole(path, text);
}

static bool ReplaceFile(const std::string& path, std::string_view content, mode_t mode) {
    static std::atomic<unsigned> s_counter{0};
    std::error_code ignored;
    const auto folder = std::filesystem::path(path).parent_path();
    if (!folder.empty()) std::filesystem::create_directories(folder, ignored);
    // Process and counter keep two writers of one path apart, as in "save.new812.3". The file lies
    // in the same folder because a rename can't cross file systems.
    const std::string fresh = fmt::format("{}.new{}.{}", path, ::getpid(), ++s_counter);
    const Descriptor file{::open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, mode)};
    if (file.value < 0) return FailFile("write", path, errno);
    // The order matters: the content must be on the disk before the rename makes it visible under
    // the real name. The first failure skips the rest, so an incomplete file never replaces the
    // old one.
    if (!WriteAll(file.value, content) || ::fsync(file.value) != 0 || ::rename(fresh.c_str(), path.c_str()) != 0) {
        // Kept before unlink, which may set errno itself.
        const int error = errno;
        ::unlink(fresh.c_str());
        return FailFile("write", path, error);
    }
    return true;
}

bool WriteFileAtomically(const std::string& path, std::string_view content) {
    return ReplaceFile(path, content, 0644);
}
// The mode applies from the creation of the new file, so the secret isn't readable by others even
// while it is being written.
bool WriteSecretFile(const std::string& path, std::string_view content) {
    return ReplaceFile(path, content, 0600);
}
// Removes rights and grants none: 0755 becomes 0700. Closing a folder this way also bars others
// from reaching what is inside.
void HideFromOthers(const std::string& path) {
    using std::filesystem::perms;
    std::error_code error;
    std::filesystem::permissions(path, perms::group_all | perms::others_all, std::filesystem::perm_options::remove,
                                 error);
    if (error) Report(Severity::Warning, fmt::format("\"{}\" stays open to others: {}", path, error.message()));
}

bool IsRelativeName(std::string_view name) {
    // A NUL would end the name early for system calls, which would then see another name than the
    // one checked here.
    if (name.empty() || name.front() == '/' || name.find('\0') != name.npos) return false;
    // Compares whole parts, so "a..b" passes, while "a/../b" is refused although it would stay
    // inside.
    for (const std::filesystem::path& part : std::filesystem::path(name))
        if (part == "..") return false;
    return true;
}

void ReportRefusedName(std::string_view name) {
    Report(Severity::Error, fmt::format("The name \"{}\" leads out of its folder", name.substr(0, name.find('\0'))));
}

// std::filesystem makes about 25 system calls for each file, and the start looks up hundreds of files.
static std::filesystem::path FindCanonical(const std::filesystem::path& path, std::error_code& error) {
    // realpath allocates its result with malloc, hence free. It fails for a path that doesn't
    // exist; weakly_canonical then resolves the part that does.
    const std::unique_ptr<char, void (*)(void*)> found(::realpath(path.c_str(), nullptr), &std::free);
    return found ? std::filesystem::path(found.get()) : std::filesystem::weakly_canonical(path, error);
}

std::string ResolveBelow(const std::string& folder, std::string_view name) {
    namespace fs = std::filesystem;
    std::error_code error;
    const fs::path root = FindCanonical(folder, error);
    const fs::path full = IsRelativeName(name) && !error ? FindCanonical(root / name, error) : fs::path();
    // The closing slash keeps a neighbour out: for the root "/data/a", the path "/data/ab" would
    // otherwise match. It also refuses the folder itself, as for the name ".".
    const std::string below = root.string() + (root.string().ends_with('/') ? "" : "/");
    if (!error && full.string().starts_with(below)) return full.string();
    ReportRefusedName(name);
    return {};
}

std::string JoinFields(const std::vector<std::string>& fields) {
    std::string line;
    for (size_t i = 0; i < fields.size(); ++i) {
        if (i > 0) line += '\t';
        for (const char c : fields[i]) {
            // The backslash is escaped too, or a backslash followed by an n in the text would come
            // back as a line break.
            if (c == '\\')
                line += "\\\\";
            else if (c == '\n')
                line += "\\n";
            else if (c == '\t')
                line += "\\t";
            else
                line += c;
        }
    }
    return line;
}

std::vector<std::string> SplitFields(std::string_view line) {
    // Starts with one field, so n tabs give n + 1 fields and an empty line gives a single empty
    // one.
    std::vector<std::string> fields(1);
    for (size_t i = 0; i < line.size(); ++i) {
        if (line[i] == '\t') {
            fields.emplace_back();
        } else if (line[i] == '\\' && i + 1 < line.size()) {
            const char c = line[++i];
            // Any other escaped character stands for itself, which covers the doubled backslash. A
            // lone backslash at the end of the line is kept by the branch below.
            fields.back() += c == 'n' ? '\n' : c == 't' ? '\t' : c;
        } else {
            fields.back() += line[i];
        }
    }
    return fields;
}

void KeepFileAside(const std::string& path) {
    std::string aside = path + ".broken";
    // Looks for a free name, so earlier rescued files stay: "x.broken", then "x.broken2",
    // "x.broken3".
    for (int i = 2; ::access(aside.c_str(), F_OK) == 0 && i < 1000; ++i) aside = fmt::format("{}.broken{}", path, i);
    if (::rename(path.c_str(), aside.c_str()) == 0)
        Report(Severity::Error, fmt::format("\"{}\" can't be understood; it is kept as \"{}\"", path, aside));
    else
        FailFile("keep aside", path, errno);
}

}  // namespace engine
