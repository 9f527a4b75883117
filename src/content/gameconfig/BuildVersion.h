#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace game {

enum class BuildBranch : int32_t {
#define BRANCH(name) name,
#include "content/gameconfig/BuildBranches.inc"
#undef BRANCH
};
std::string ToText(BuildBranch branch);
bool FromText(std::string_view name, BuildBranch& branch);

// Which build this is. The text resource "version", which the build brings along, says it.
struct BuildVersion {
    inline static BuildBranch Branch = BuildBranch::None;
    inline static std::string AssetBundlesBranch;  // where this build's content lies
    inline static std::string Language, CommitHash, OverrideConfig, BundleId, Bucket;
    inline static bool LocWithID = false;
    inline static int32_t BuildVersionNum = 0, BuildRev = 0, RevisionMajor = 0;
    inline static int32_t VersionMajor = 0;  // of the configuration that this build reads
    inline static int32_t VersionMinor = 0;

    static constexpr int32_t CONFIG_VERSION_MAJOR = 931;

    static void Init();
    static std::string MasterVersionString();   // 06-03-931-042_c0ffee
    static std::string DisplayVersionString();  // 6.3.931.42
    static std::string TeamCityBuildId() { return "::TeamCityBuildId::"; }
    static std::string GitHash() { return "::GitHash::"; }
};

}  // namespace game
