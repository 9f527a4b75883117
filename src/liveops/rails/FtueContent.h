#pragma once

#include <string>

// The texts and graphics that the tutorial needs come with the game. Sync copies them to where downloads would lie,
// once for each packaged version.
namespace game {

struct FtueLoc {
    static void Sync();  // replaces the language files
    static std::string GetPackagedVersion();
    static std::string GetCurrentVersion();  // last copied; empty: none
    static void SetCurrentVersion(const std::string& version);
};

struct FtueBundles {
    static void Sync();  // only adds bundles
    static std::string GetPackagedVersion();
    static std::string GetCurrentVersion();
    static void SetCurrentVersion(const std::string& version);
};

}  // namespace game
