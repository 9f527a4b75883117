/*
 * Answers questions about the machine from system files, environment variables, POSIX calls and
 * SDL, mostly with a fallback where the system gives nothing usable. One static state holds the
 * data folder, the local server flag and the wish to keep the screen on. The data folder is set
 * explicitly or, failing that, when it is first asked for. Web pages and mails both go through
 * OpenOutside, which only reports the address when there is no window.
 */
#include "engine/Device.h"

#include <SDL.h>
#include <fmt/format.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "engine/Files.h"
#include "engine/Report.h"
#include "engine/graphics/Renderer.h"

namespace engine {
namespace {

struct DeviceState {
    std::string dataFolder;
    bool localServer = false, keepScreenOn = false;
};
DeviceState s_deviceState;

// A missing or unreadable file gives an empty string, which the callers treat as unknown.
std::string FirstLineOf(const std::string& path) {
    std::string line;
    std::ifstream file(path);
    std::getline(file, line);
    return line;
}

// Megabytes by the names that the system's memory report uses; -1 when it has no such line.
int MemoryMegabytes(const std::string& name) {
    char buffer[512];  // on the stack, because this runs during frames, which don't allocate
    std::ifstream report;
    // The buffer must be set before the file is opened, or the library may ignore it and allocate
    // its own.
    report.rdbuf()->pubsetbuf(buffer, sizeof buffer);
    report.open("/proc/meminfo");
    std::string key, unit;
    // Taking the rest of the line as the unit also copes with lines that have none. "MemTotal:
    // 16384000 kB" gives 16000.
    for (int64_t kilobytes; report >> key >> kilobytes && std::getline(report, unit);)
        if (key == name + ":") return static_cast<int>(kilobytes / 1024);
    return -1;
}

std::string DefaultDataFolder() {
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    // Only absolute paths count; a relative one would depend on the working directory.
    if (data && *data == '/') return std::string(data) + "/citygame";
    return home && *home == '/' ? std::string(home) + "/.local/share/citygame"
                                : std::filesystem::temp_directory_path().string() + "/citygame";
}

}  // namespace

namespace Device {

std::string Model() {
    std::string model = FirstLineOf("/sys/class/dmi/id/product_name");
    return model.empty() ? "PC" : model;
}

std::string Name() {
    char name[256] = "";
    // The last byte stays zero, because a name that was cut off may come without a terminator.
    return ::gethostname(name, sizeof name - 1) == 0 && *name ? name : "PC";
}

std::string OperatingSystem() {
    utsname system;
    return ::uname(&system) == 0 ? fmt::format("{} {} {}", system.sysname, system.release, system.machine) : "Linux";
}

int SystemMemoryMegabytes() {
    return std::max(0, MemoryMegabytes("MemTotal"));
}

int GraphicsMemoryMegabytes() {
    const std::string own = FirstLineOf("/sys/class/drm/card0/device/mem_info_vram_total");
    // The file holds bytes: 8589934592 gives 8192.
    if (!own.empty()) return static_cast<int>(std::strtoll(own.c_str(), nullptr, 10) / (1024 * 1024));
    return SystemMemoryMegabytes() / 4;  // shared with the CPU; drivers commonly allow a quarter
}

int ProcessorCount() {
    // sysconf() returns -1 on failure, hence at least one.
    return static_cast<int>(std::max(1L, ::sysconf(_SC_NPROCESSORS_ONLN)));
}

float Dpi() {
    float dpi = 0;
    const bool shown = Renderer::Mode() == RenderMode::Window;
    // Zero means unknown.
    return shown && SDL_GetDisplayDPI(0, &dpi, nullptr, nullptr) == 0 ? dpi : 0;
}

Vector2 ScreenSize() {
    return Renderer::DrawableSize();
}

std::string SystemLanguage() {
    // The first variable that is set and not empty decides, in the order of precedence that POSIX
    // gives them.
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(name);
        if (!value || !*value) continue;
        std::string language(value);
        // "de_DE.UTF-8" becomes "de_DE" here and "de-DE" below.
        language = language.substr(0, language.find_first_of(".@"));
        std::replace(language.begin(), language.end(), '_', '-');
        return language == "C" || language == "POSIX" ? "en-US" : language;
    }
    return "en-US";
}

Network Reachability() {
    if (s_deviceState.localServer) return Network::Local;
    ifaddrs* interfaces = nullptr;
    if (::getifaddrs(&interfaces) != 0) return Network::None;
    Network network = Network::None;
    for (const ifaddrs* i = interfaces; i; i = i->ifa_next) {
        // The loopback interface runs without any network, so it proves nothing.
        const bool runs = (i->ifa_flags & IFF_UP) && (i->ifa_flags & IFF_RUNNING) && !(i->ifa_flags & IFF_LOOPBACK);
        // An interface can be listed without an address, and then the pointer is null.
        const int family = i->ifa_addr ? i->ifa_addr->sa_family : AF_UNSPEC;
        if (!runs || (family != AF_INET && family != AF_INET6)) continue;
        // Linux names interfaces of mobile modems with this prefix, for example "wwan0".
        const bool mobile = std::string_view(i->ifa_name).starts_with("ww");
        // Any other interface outranks a mobile one, whichever is listed first: "wwan0" and "eth0"
        // give Local in both orders.
        if (!mobile || network == Network::None) network = mobile ? Network::Mobile : Network::Local;
    }
    ::freeifaddrs(interfaces);
    return network;
}

void SetLocalServer(bool local) {
    s_deviceState.localServer = local;
}

void SetKeepScreenOn(bool on) {
    s_deviceState.keepScreenOn = on;
    // Without a window the wish is only remembered.
    if (Renderer::Mode() == RenderMode::Window) on ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}
bool KeepsScreenOn() {
    return s_deviceState.keepScreenOn;
}

bool IsMemoryLow() {
    const int available = MemoryMegabytes("MemAvailable");
    // A twentieth of the memory, at most 512: 8000 megabytes give 400, 16000 give 512. If the
    // total is unknown the limit is 0, and memory never counts as low.
    const int limit = std::min(512, SystemMemoryMegabytes() / 20);
    return available >= 0 && available < limit;
}

void SetDataFolder(const std::string& path) {
    std::error_code error;
    // True only if the folder was created by this call; one that already exists gives false
    // without an error.
    const bool isNew = std::filesystem::create_directories(path, error);
    if (!error && (isNew || path == DefaultDataFolder())) HideFromOthers(path);  // another one may be shared on purpose
    if (error) Report(Severity::Error, fmt::format("Can't make the data folder \"{}\": {}", path, error.message()));
    // Made absolute, so that a later change of the working directory doesn't move it. This reuses
    // the error variable, so the report has to come first.
    s_deviceState.dataFolder = std::filesystem::absolute(path, error).lexically_normal().string();
    if (s_deviceState.dataFolder.ends_with('/')) s_deviceState.dataFolder.pop_back();
}

const std::string& DataFolder() {
    // Runs on the first call unless a folder was set before, and may then create the folder.
    if (s_deviceState.dataFolder.empty()) SetDataFolder(DefaultDataFolder());
    return s_deviceState.dataFolder;
}

static std::string EscapeMailPart(std::string_view text) {
    std::string escaped;
    for (const char c : text) {
        const bool isPlain =
            std::isalnum(static_cast<unsigned char>(c)) || c == '.' || c == '-' || c == '_' || c == '@';
        // Works byte by byte: "a b&c" becomes "a%20b%26c", so a subject can't start another field
        // of the mail link. The cast keeps bytes above 127 from becoming negative numbers.
        escaped += isPlain ? std::string(1, c) : fmt::format("%{:02X}", static_cast<unsigned char>(c));
    }
    return escaped;
}

// Opens an address with the desktop's default program for it, without a shell.
static bool OpenOutside(const std::string& url, const char* program) {
    if (Renderer::Mode() != RenderMode::Window) {
        Report(Severity::Info, fmt::format("With a window, the {} would show {}", program, url));
        // Counts as success, so that a run without a window carries on as if the page had opened.
        return true;
    }
    if (SDL_OpenURL(url.c_str()) == 0) return true;
    Report(Severity::Error, fmt::format("Can't open the {}: {}", program, SDL_GetError()));
    return false;
}

bool OpenWebPage(const std::string& url) {
    // Other schemes could start programs other than a browser.
    const bool web = url.starts_with("https://") || url.starts_with("http://");
    // Spaces and control characters are refused. As the bytes are unsigned, those of UTF-8 letters
    // pass.
    const bool clean = std::all_of(url.begin(), url.end(), [](unsigned char c) { return c > ' ' && c != 127; });
    if (!web || !clean || url.size() > 8192) {
        Report(Severity::Error, fmt::format("Not a web address: \"{}\"", url.substr(0, 200)));
        return false;
    }
    return OpenOutside(url, "browser");
}

bool ComposeMail(const std::string& address, const std::string& subject, const std::string& body) {
    return OpenOutside(fmt::format("mailto:{}?subject={}&body={}", EscapeMailPart(address), EscapeMailPart(subject),
                                   EscapeMailPart(body)),
                       "mail program");
}

}  // namespace Device
}  // namespace engine
