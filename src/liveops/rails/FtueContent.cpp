/*
 * Unpacks the language files and tutorial bundles that are shipped with the game into the local
 * folders. Each Sync compares the packaged version with the one recorded on disk, copies the files
 * and records the new version last. A failed copy therefore ends the run with the old version
 * still on record, and the next Sync tries again.
 */
#include "liveops/rails/FtueContent.h"

#include <filesystem>
#include <sstream>

#include "content/bundles/BundleDownloader.h"
#include "content/bundles/BundleMgr.h"
#include "content/texts/LocMgr.h"
#include "core/io/IOUtil.h"
#include "core/io/UtilCompression.h"
#include "core/log/DBG.h"
#include "engine/Assets.h"

namespace game {
namespace {

// A type of its own, so that the asset loader picks the reader below and not the one for plain
// text.
struct PackagedBytes {
    std::string bytes;
};

}  // namespace
}  // namespace game

// The specialization has to stand before the first Load of this type and outside the namespace
// game, which is why that namespace is closed and reopened around it.
template <>
struct engine::AssetType<game::PackagedBytes> {
    static constexpr std::string_view EXTENSIONS[] = {".bytes"};
    static std::shared_ptr<game::PackagedBytes> Read(std::vector<uint8_t> bytes, const std::string&) {
        return std::make_shared<game::PackagedBytes>(game::PackagedBytes{{bytes.begin(), bytes.end()}});
    }
};

namespace game {
namespace {

// Stops at the first white space, so a trailing line break in a version file doesn't make two
// equal versions differ. Empty text gives an empty word.
std::string FirstWordOf(const std::string& text) {
    std::string word;
    std::istringstream(text) >> word;
    return word;
}

// A missing asset reads as empty text.
std::string PackagedText(std::string_view name) {
    const auto text = engine::Assets::Load<std::string>(name);
    return text ? *text : std::string();
}

// The old file stays until the new one is whole.
bool WriteWhole(const std::string& path, std::string_view bytes) {
    IOUtil::EnsureFileDirectoryExists(path);
    IOUtil::FileWriter file = IOUtil::OpenWrite(path);
    file << bytes;
    if (!file.Close()) return false;
    IOUtil::DeviceSetNoBackup(path);
    return true;
}

bool CopyPackaged(const std::string& name, const std::string& path, bool isGzip) {
    const auto packaged = engine::Assets::Load<PackagedBytes>(name);
    if (!packaged) return false;
    // If unpacking fails there is no value, nothing is written and the file already in place
    // stays.
    const std::optional<std::string> bytes = isGzip ? Util::DecompressGZIP(packaged->bytes) : packaged->bytes;
    return bytes && WriteWhole(path, *bytes);
}

// A failure is only logged. The recorded version then stays as it was, so the next Sync copies
// again.
void WriteContentVersion(const std::string& path, const std::string& version, std::string_view nameInLog) {
    if (!WriteWhole(path, version))
        DBG::Log("[Bundles] Exception while trying to write {0}: {1}", DBG::ERROR, DBG::Main, nameInLog, path);
}

std::string LocVersionPath() {
    return IOUtil::GetLocalFilePathString("loc_content_version.txt", LocMgr::LOCALIZATION_FOLDER);
}

std::string BundlesVersionPath() {
    return BundleDownloader::BundleFolder() + "/ftue_content_version.txt";
}

}  // namespace

void FtueLoc::Sync() {
    const std::string version = GetPackagedVersion();
    // Any difference counts, even a lower version. Two empty versions are equal too, so a game
    // without a packaged version copies nothing.
    if (version == GetCurrentVersion()) return;
    for (const std::string& language : LocMgr::Languages()) {
        // The language en-us is passed over. Each other one is unpacked from gzip and replaces its
        // file, and the first failure ends the run.
        if (language == "en-us" || CopyPackaged("Loc/" + language, LocMgr::LanguageFile(language), true)) continue;
        return DBG::Log("[Loc] Exception while trying to extract loc name: {0}", DBG::ERROR, DBG::Main, language);
    }
    SetCurrentVersion(version);
}

std::string FtueLoc::GetPackagedVersion() {
    return FirstWordOf(PackagedText("Loc/loc_version"));
}

std::string FtueLoc::GetCurrentVersion() {
    return FirstWordOf(IOUtil::ReadTextFile(LocVersionPath()).value_or(""));
}

void FtueLoc::SetCurrentVersion(const std::string& version) {
    WriteContentVersion(LocVersionPath(), version, "loc_content_version.txt");
}

void FtueBundles::Sync() {
    const std::string version = GetPackagedVersion();
    if (version == GetCurrentVersion()) return;
    const bool isHD = BundleMgr::GetDeviceVariant().Quality == BundleUtil::Quality::HD;
    std::istringstream names(PackagedText(isHD ? "ftue_bundles_hd" : "ftue_bundles_sd"));
    // The names are separated by white space. A bundle that already exists is kept even under a
    // new version, so a repeated run copies only what is still absent.
    for (std::string name; names >> name;) {
        const std::string path = BundleDownloader::BundleFolder() + "/Game/" + name;
        // With an error code, a failed lookup counts as absent instead of throwing, and the copy
        // is then attempted.
        std::error_code ignored;
        if (IOUtil::IsPlainFileName(name) &&
            (std::filesystem::exists(path, ignored) || CopyPackaged(name, path, false)))
            continue;
        return DBG::Log("[Bundles] Exception while trying to extract ftue bundle name: {0}", DBG::ERROR, DBG::Main,
                        name);
    }
    SetCurrentVersion(version);
}

std::string FtueBundles::GetPackagedVersion() {
    return FirstWordOf(PackagedText("ftue_bundles_version"));
}

std::string FtueBundles::GetCurrentVersion() {
    return FirstWordOf(IOUtil::ReadTextFile(BundlesVersionPath()).value_or(""));
}

void FtueBundles::SetCurrentVersion(const std::string& version) {
    WriteContentVersion(BundlesVersionPath(), version, "ftue_version.txt");
}

}  // namespace game
