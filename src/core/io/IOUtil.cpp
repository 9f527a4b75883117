/*
 * Builds paths below the data folder, reads and replaces files, and keeps one log file open. Path
 * functions check the names first and return an empty path for a bad one, which the later steps
 * treat as nothing to do or as a failure. FileWriter streams into a temporary file and renames it
 * in Close. The log stream is shared by all threads under m_LogLock, with an atomic flag beside it
 * for quick checks.
 */
#include "core/io/IOUtil.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <mutex>

#include "core/ApplicationHooks.h"
#include "core/flow/MainThreadQueue.h"
#include "core/log/DBG.h"
#include "engine/Device.h"
#include "engine/Files.h"

namespace game::IOUtil {

namespace {

std::mutex m_LogLock;  // lines come from any thread
std::ofstream m_LogWriter;
std::atomic<bool> m_IsLogOpen = false;

void WriteIOConsoleError(const std::string& text) {
    DBG::WriteToConsole(DBG::ERROR, text);
}

}  // namespace

bool IsPlainFileName(std::string_view name) {
    // The explicit length 3 makes the null character one of those searched for; a plain literal
    // would end before it. An empty name passes.
    return name != "." && name != ".." && name.find_first_of(std::string_view("/\\\0", 3)) == std::string_view::npos;
}

std::string PersistentDataPath() {
    return engine::Device::DataFolder() + "/";
}

std::string GetLocalFilePathString(std::string_view filename, std::string_view subdir) {
    if (!IsPlainFileName(filename) || !IsPlainFileName(subdir)) {
        DBG::Log("Not the name of a local file: \"{0}\" in \"{1}\"", DBG::ERROR, DBG::Player, filename, subdir);
        return {};
    }
    return fmt::format("{}{}/{}", PersistentDataPath(), subdir, filename);
}

std::string GetLocalFilePath(std::string_view filename, std::string_view subdir) {
    std::string path = GetLocalFilePathString(filename, subdir);
    // A rejected name gives an empty path, which has no parent folder, so nothing is made.
    EnsureFileDirectoryExists(path);
    return path;
}

std::string GetSavePath(std::string_view fileNameWithoutExt) {
    // A view without data becomes an empty name, so the result is the folder with its slash; an
    // empty string gives ".txt" in it.
    return GetLocalFilePath(fileNameWithoutExt.data() ? fmt::format("{}.txt", fileNameWithoutExt) : "", "Saves");
}

void EnsureFileDirectoryExists(const std::string& filePath) {
    const auto folder = std::filesystem::path(filePath).parent_path();
    std::error_code error;
    if (folder.empty() || std::filesystem::exists(folder, error)) return;
    std::filesystem::create_directories(folder, error);
    if (error) WriteIOConsoleError(fmt::format("Can't make the folder {}: {}", folder.string(), error.message()));
}

std::optional<std::string> ReadTextFile(const std::string& fullFilename) {
    std::error_code ignored;
    if (!std::filesystem::exists(fullFilename, ignored)) {
        DBG::LogNonShipbuild(fmt::format("Could not read from text file: {}", fullFilename), DBG::WARN);
        return std::nullopt;
    }
    std::string text;
    if (!engine::ReadFile(fullFilename, text)) return std::nullopt;
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
    return text;
}

bool ReadFileBytes(const std::string& fullFilename, std::vector<uint8_t>& bytes) {
    return engine::ReadFile(fullFilename, bytes);
}

bool WriteTextFile(const std::string& fullFilename, std::string_view contents) {
    std::string text;
    text.reserve(contents.size() + 1);
    text.append(contents).append("\n");
    // Cleared so that a failure which sets no errno doesn't report an older one.
    errno = 0;
    if (engine::WriteFileAtomically(fullFilename, text)) return true;
    const int error = errno;
    // The number is captured by value because errno belongs to the thread that failed.
    MainThreadQueue::Enqueue([error] { Application().OnWriteTextFileFailed(error); });
    return false;
}

FileWriter::FileWriter(std::string filePath) : m_path(std::move(filePath)) {
    static std::atomic<unsigned> s_counter{0};
    if (m_path.empty()) {
        setstate(failbit);
        return;
    }
    // Process id and counter keep two writers of the same file from sharing a temporary one. It
    // lies beside the target because a rename can't cross file systems.
    m_newPath = fmt::format("{}.part{}.{}", m_path, ::getpid(), ++s_counter);
    open(m_newPath, std::ios::binary | std::ios::trunc);
}

// m_newPath is emptied explicitly, because a moved-from string may keep its text, and the
// destructor of the old object would then delete the file that this one writes.
FileWriter::FileWriter(FileWriter&& other) noexcept
    : std::ofstream(std::move(other)),
      m_path(std::move(other.m_path)),
      m_newPath(std::exchange(other.m_newPath, std::string())) {}

FileWriter::~FileWriter() {
    // Close clears the name, so one that is still set marks a file that was never finished and has
    // to go.
    if (m_newPath.empty()) return;
    close();
    ::unlink(m_newPath.c_str());
}

// Works once: a second call finds no temporary name and returns false.
bool FileWriter::Close() {
    if (m_newPath.empty()) return false;
    flush();
    // The stream gives no access to its descriptor, so the file is opened again for fsync, which
    // flushes the file's data whichever descriptor wrote it. This has to follow flush, which hands
    // the stream's buffer to the system.
    const int file = good() ? ::open(m_newPath.c_str(), O_RDONLY | O_CLOEXEC) : -1;
    bool done = file >= 0 && ::fsync(file) == 0;
    if (file >= 0) ::close(file);
    close();
    // Closing can fail too, so the stream is checked again before the rename makes the new content
    // visible.
    done = done && good() && ::rename(m_newPath.c_str(), m_path.c_str()) == 0;
    if (!done) {
        ::unlink(m_newPath.c_str());
        DBG::Log("Can't write the file {0}: {1}", DBG::ERROR, DBG::Player, m_path, std::strerror(errno));
    }
    m_newPath.clear();
    return done;
}

FileWriter OpenWrite(const std::string& filePath) {
    return FileWriter(filePath);
}
std::ifstream OpenRead(const std::string& filePath) {
    return std::ifstream(filePath, std::ios::binary);
}

bool CreateLogFile(std::string_view filename) {
    const std::string path = GetLocalFilePath(filename, "Logs");
    std::ofstream writer(path, std::ios::trunc);
    if (!writer) {
        WriteIOConsoleError(fmt::format("Can't make the log file {}", path));
        return false;
    }
    {
        // The block releases the lock before the Log call below: WriteToLogFile takes the same
        // mutex, and a thread can't lock it twice.
        const std::lock_guard guard(m_LogLock);
        m_LogWriter = std::move(writer);
        m_IsLogOpen = true;
    }
    DBG::Log("Created LogFile " + path, DBG::INFO, DBG::Player);
    return true;
}

void WriteToLogFile(const std::string& output) {
    // Spares callers the lock while no log is open. If the log closes between this check and the
    // lock, the line is lost, as a closed stream writes nothing.
    if (!m_IsLogOpen) return;
    const std::lock_guard guard(m_LogLock);
    m_LogWriter << output << '\n';
}

void CloseLogFile() {
    const std::lock_guard guard(m_LogLock);
    m_LogWriter.close();
    m_IsLogOpen = false;
}

bool IsLogOpen() {
    return m_IsLogOpen;
}

}  // namespace game::IOUtil
