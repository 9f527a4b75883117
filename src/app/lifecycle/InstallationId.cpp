/*
 * Finds or makes the id and leaves it in both places before returning it. A file whose record is
 * intact wins over the preferences, the preferences win over a new id, and a new one is drawn only
 * when both yield nothing.
 */
#include "app/lifecycle/InstallationId.h"

#include <fmt/format.h>

#include <filesystem>
#include <random>

#include "core/io/UtilCompression.h"
#include "core/log/DBG.h"
#include "engine/Device.h"
#include "engine/Files.h"
#include "engine/Preferences.h"

namespace game {
namespace {

constexpr const char* INSTALLATION_KEY = "installation";

// Reading builds this record again and compares it whole, so a change in the id, the checksum or
// the line end is noticed. The id must not contain a blank, because reading cuts at the first one.
std::string InstallationRecord(const std::string& id) {
    return id + ' ' + Util::Checksum(id) + '\n';
}

// Empty when the file is missing or damaged.
std::string ReadInstallationFile(const std::string& path) {
    std::string record;
    if (!std::filesystem::exists(path)) return {};
    if (engine::ReadFile(path, record)) {
        engine::HideFromOthers(path);
        std::string id = record.substr(0, record.find(' '));
        if (record == InstallationRecord(id)) return id;
    }
    // Reached when the file exists but can't be read or doesn't match, before the caller writes a
    // new one to the same path.
    engine::KeepFileAside(path);
    return {};
}

std::string MakeInstallationId() {
    std::random_device random;
    std::string id;
    // Padding to eight digits keeps the length at 32: a draw of 0x1f gives 0000001f.
    for (int i = 0; i < 4; ++i) id += fmt::format("{:08x}", random());
    return id;
}

}  // namespace

// Whoever knows the id can log in to the city.
std::string InstallationId() {
    const std::string path = engine::Device::DataFolder() + "/installation";
    const std::string preferred = engine::Preferences::GetText(INSTALLATION_KEY);
    std::string id = ReadInstallationFile(path);
    if (id.empty()) {
        id = preferred.empty() ? MakeInstallationId() : preferred;
        engine::WriteSecretFile(path, InstallationRecord(id));
    } else if (id != preferred) {
        DBG::Log("The preferences have lost the installation's id. It is restored from {0}", DBG::WARN, DBG::Main,
                 path);
    }
    engine::Preferences::SetText(INSTALLATION_KEY, id);
    engine::Preferences::Save();
    return id;
}

}  // namespace game
