/*
 * Provides the profiling calls as empty inline stubs, so that code can mark its steps without
 * measuring them. Samples, timers and scopes take their arguments and drop them, and no clock is
 * read. Only the settings hold state: they are shared static flags, and IsCategoryEnabled picks
 * the one that belongs to a category. The stubs here don't consult them.
 */
#pragma once

#include <cstdint>
#include <string_view>

#include "core/log/Errors.h"
#include "services/devtools/LogLines.h"

// Marks for the steps whose time the studio measures with tools of its own. Here they do nothing, and cost nothing.
// LogLines.h reads and writes what such tools print.
namespace game {

enum class ProfileCategory : int32_t {
    None,
    General,
    Network,
    Serialization,
    MessageProcessing,
    GamePlay,
    Graphics,
    Binary,
};

// Static and writable, so a change holds for the whole program at once.
struct ProfileSettings {
    static inline bool LogToConsole = true, LogToQavix = false, LogToHud = true;
    static inline bool ProfileGeneral = true, ProfileNetwork = true, ProfileSerailization = true,
                       ProfileMessageProcessing = true, ProfileGamePlay = true, ProfileGraphics = true,
                       ProfileBinary = true;

    static bool IsCategoryEnabled(ProfileCategory category) {
        switch (category) {
            case ProfileCategory::None:
                return false;
            case ProfileCategory::General:
                return ProfileGeneral;
            case ProfileCategory::Network:
                return ProfileNetwork;
            case ProfileCategory::Serialization:
                return ProfileSerailization;
            case ProfileCategory::MessageProcessing:
                return ProfileMessageProcessing;
            case ProfileCategory::GamePlay:
                return ProfileGamePlay;
            case ProfileCategory::Graphics:
                return ProfileGraphics;
            case ProfileCategory::Binary:
                return ProfileBinary;
        }
        // The switch has no default, so that compilers can warn about a category without a case. A
        // value outside the enumeration, such as a cast 99, ends up here.
        ThrowArgument("Missing flag to control profile category");
    }
};

struct PrintProfiler {
    static void StaticInit() {}
    static void BeginSample(std::string_view) {}
    static void EndSample() {}
    // Callers get null and may hand it to EndNamedSample, which ignores it; there is no sample to
    // read from.
    static PrintProfileSample* BeginNamedSample(std::string_view) { return nullptr; }
    static void EndNamedSample(PrintProfileSample*) {}
    static double GetTime() { return 0; }
    static void PrintProfileLog(bool /*clearFinished*/) {}
};

struct ProfileTimer {
    ProfileTimer(std::string_view, ProfileCategory, bool /*isEnabled*/) {}
    void Stop() {}
    void StopAndRestart(bool /*isEnabled*/) {}
};

struct ScopeProfiler {
    ScopeProfiler(std::string_view, ProfileCategory) {}
    ~ScopeProfiler() {}  // keeps the compiler from reporting an unused variable
    void Stop() {}
};

}  // namespace game
