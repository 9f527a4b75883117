/*
 * Fills the static fields of BuildVersion from the attributes of one XML root, and formats them as
 * version texts. Init replaces what is missing or unreadable with defaults, logging some of the
 * cases, so it always runs to its end. The two version texts mix these numbers with those of
 * DataVersion, so both need their Init first; BuildVersion goes first, because a new data version
 * file takes its major number from here.
 */
#include "content/gameconfig/BuildVersion.h"

#include <fmt/format.h>

#include <pugixml.hpp>

#include "config/settings/GlobalVars.h"
#include "content/gameconfig/DataVersion.h"
#include "core/Enums.h"
#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"
#include "engine/Assets.h"

namespace game {
namespace {

// Made from the same list as the enum, so a branch's value is also its place here; ToText relies
// on that.
constexpr std::pair<std::string_view, BuildBranch> BUILD_BRANCH_NAMES[] = {
#define BRANCH(name) {#name, BuildBranch::name},
#include "content/gameconfig/BuildBranches.inc"
#undef BRANCH
};

BuildBranch ReadBuildBranch(const pugi::xml_node& version) {
    const pugi::xml_attribute branch = version.attribute("branch");
    if (!branch) return BuildBranch::Dev;
    try {
        // Throws for a name that isn't in the enum. Such a name is logged and counts as Dev, like
        // a missing attribute, which isn't logged.
        return Enums::Str2Enum<BuildBranch>(branch.value());
    } catch (const ArgumentError& error) {
        DBG::WriteToConsole(DBG::WARN,
                            fmt::format("Exception caught in buildBranch string \"{}\", using BuildBranch.Dev instead. "
                                        " Exception: {}",
                                        branch.value(), error.what()));
        return BuildBranch::Dev;
    }
}

// The given default is for a missing attribute only; text that isn't a number gives 0. So
// BuildMinor is 1 when absent but 0 when it reads "abc".
int32_t ReadBuildNumber(const pugi::xml_node& version, const char* name, int32_t absent) {
    const pugi::xml_attribute number = version.attribute(name);
    return number ? ParseNumber<int32_t>(number.value()).value_or(0) : absent;
}

}  // namespace

std::string ToText(BuildBranch branch) {
    const auto index = static_cast<size_t>(branch);
    // A negative value becomes a huge index, so it too ends as an empty text.
    return std::string(index < std::size(BUILD_BRANCH_NAMES) ? BUILD_BRANCH_NAMES[index].first : "");
}

bool FromText(std::string_view name, BuildBranch& branch) {
    return RVGUtil::FindEnumName(BUILD_BRANCH_NAMES, name, branch);
}

void BuildVersion::Init() {
    const auto text = engine::Assets::Load<std::string>("version");
    pugi::xml_document document;
    if (text) {
        if (const auto result = document.load_string(text->c_str()); !result)
            DBG::WriteToConsole(DBG::ERROR, fmt::format("Exception caught in version init: {}", result.description()));
    }
    // Without a text this node is empty. pugixml allows asking an empty node for attributes, so
    // every line below then yields its default.
    const pugi::xml_node version = document.document_element();
    Branch = ReadBuildBranch(version);
    AssetBundlesBranch = version.attribute("assetBundlesBranch").as_string("Dev");
    Language = version.attribute("language").as_string("en-us");
    // Points into the document or to the literal, and both last until the end of this method.
    const std::string_view withID = version.attribute("locWithID").as_string("False");
    LocWithID = RVGUtil::EqualsIgnoringCase(withID, "True");
    // Any other word counts as false but is logged. A missing attribute reads as "False" and
    // isn't.
    if (!LocWithID && !RVGUtil::EqualsIgnoringCase(withID, "False"))
        DBG::WriteToConsole(DBG::ERROR, fmt::format("Exception caught in version init: locWithID is \"{}\"", withID));
    CommitHash = version.attribute("CommitVersion").value();
    // Here the case of the letters matters, unlike above. The flag is only ever set, so other
    // values leave it as it was.
    if (std::string_view(version.attribute("automatedBuild").value()) == "True") GlobalVars::isAutomatedBuild = true;
    BuildVersionNum = ReadBuildNumber(version, "BuildVersion", 0);
    BuildRev = ReadBuildNumber(version, "BuildRev", 0);
    // 6 and 3 give 63. The two parts stay apart only while BuildRev is below 10.
    RevisionMajor = BuildRev + BuildVersionNum * 10;
    // Built in, not read from the text.
    VersionMajor = CONFIG_VERSION_MAJOR;
    VersionMinor = ReadBuildNumber(version, "BuildMinor", 1);
    OverrideConfig = version.attribute("overrideConfig").value();
    BundleId = version.attribute("BundleIdentifier").value();
}

std::string BuildVersion::MasterVersionString() {
    // The third and fourth parts are the loaded data's version, not VersionMajor and VersionMinor
    // of this struct.
    return TextFormat::Format("{0:D2}-{1:D2}-{2:D3}-{3:D3}_{4}", BuildVersionNum, BuildRev, DataVersion::VersionMajor(),
                              DataVersion::VersionMinor(), CommitHash);
}

std::string BuildVersion::DisplayVersionString() {
    return fmt::format("{}.{}.{}.{}", BuildVersionNum, BuildRev, DataVersion::VersionMajor(),
                       DataVersion::VersionMinor());
}

}  // namespace game
