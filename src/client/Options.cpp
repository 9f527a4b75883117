/*
 * Turns the command line into Options. Read goes through the arguments once: two flags stand
 * alone, and every other option takes the argument after it as its value. The first one that
 * doesn't fit ends the reading with a message, while fields set before it keep their new values.
 * No message means that all were read.
 */
#include "client/Options.h"

#include <charconv>
#include <cstring>
#include <filesystem>

namespace client {
namespace {

#ifdef NDEBUG
constexpr bool IS_RELEASE = true;
#else
constexpr bool IS_RELEASE = false;
#endif

// The whole text must be a number: "12" gives 12, while "", "+5" and "12a" are refused. For "12a"
// value is already 12 when false comes back, so callers must go by the result.
bool ReadInt(const char* text, int& value) {
    const char* end = text + std::strlen(text);
    const auto result = std::from_chars(text, end, value);
    return result.ec == std::errc{} && result.ptr == end;
}

// Splits at the first x, so "1280x720" gives 1280 and 720, while "1280x720x2" fails because
// "720x2" is no number. The sides are checked after both are stored.
bool ReadSize(const char* text, int& width, int& height) {
    const char* x = std::strchr(text, 'x');
    return x && ReadInt(std::string(text, x).c_str(), width) && ReadInt(x + 1, height) && width >= 320 &&
           height >= 240 && width <= 8192 && height <= 8192;
}

}  // namespace

const char* Options::Usage() {
    return "--headless            without a window\n"
           "--developer-tools     buildings and roads can be deleted, the console tells more; not in a release\n"
           "--script FILE         play a scenario (docs/scenarios.md), then quit\n"
           "--link ADDRESS        opens a place in the game, also in one that runs already\n"
           "--replay FILE         play a recorded battle (docs/battles.md) and print its state hash, then quit\n"
           "--data DIR            keep the player's local state there\n"
           "--server ADDRESS      the game server; without one the game runs by itself\n"
           "--config-key KEY      who signs the server's configuration: an RSA public key, DER in Base64\n"
           "--exchanges FILE      notes which keys of the server's answers are looked for; not in a release\n"
           "--files DIR           what the data builder made\n"
           "--size WIDTHxHEIGHT   of the window or picture\n";
}

std::string Options::FromCaller(const std::string& name) const {
    // An absolute name replaces the folder, and with an empty folder the name stays as it is.
    return (std::filesystem::path(callerFolder) / name).string();
}

std::optional<std::string> Options::Read(int count, char** arguments, Options& options) {
    // The first argument is the program's own name.
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        if (name == "--headless") {
            options.headless = true;
            continue;
        }
        if (name == "--developer-tools") {
            if (IS_RELEASE) return "A release has no tools for developers";
            options.developerTools = true;
            continue;
        }
        // Whatever isn't a flag needs a value, so an unknown name at the very end lands here too,
        // and the message covers both cases.
        if (i + 1 >= count) return "\"" + name + "\" isn't an option, or its value is missing";
        // Taken as it stands, even if it looks like an option: "--script --headless" makes
        // "--headless" the script.
        const char* value = arguments[++i];
        bool good = true;
        if (name == "--script")
            options.script = value;
        else if (name == "--caller")
            options.callerFolder = value;
        else if (name == "--link")
            options.link = value;
        else if (name == "--replay")
            options.replay = value;
        else if (name == "--data")
            options.dataFolder = value;
        else if (name == "--server")
            options.server = value;
        else if (name == "--config-key")
            options.configKey = value;
        else if (name == "--exchanges")
            options.exchangesFile = value;
        else if (name == "--files")
            options.filesFolder = value;
        else if (name == "--player")
            options.player = value;
        else if (name == "--party")
            options.partyFile = value;
        else if (name == "--from-line")
            good = ReadInt(value, options.fromLine) && options.fromLine >= 0;
        else if (name == "--server-process")
            good = ReadInt(value, options.serverProcess);
        else if (name == "--size")
            good = ReadSize(value, options.width, options.height);
        else
            return "There is no option \"" + name + "\"";
        if (!good) return "\"" + std::string(value) + "\" doesn't fit " + name;
    }
    return std::nullopt;
}

}  // namespace client
