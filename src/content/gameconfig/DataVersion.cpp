/*
 * Keeps the version of the game data in memory and in a small XML file. Init loads the file, or
 * makes a new one from the build's major version when there is none or it can't be parsed. The
 * getters read the memory only. Save merges both numbers into the file as it stands.
 */
#include "content/gameconfig/DataVersion.h"

#include <filesystem>
#include <pugixml.hpp>

#include "content/gameconfig/BuildVersion.h"
#include "core/io/IOUtil.h"
#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"
#include "engine/Files.h"

namespace game {
namespace {

struct DataVersionNumbers {
    int32_t major = 0, minor = 0;
};
// Both numbers are 0 until Init has run.
DataVersionNumbers s_dataVersion;

std::string DataVersionPath() {
    return IOUtil::GetLocalFilePath("data_version.xml", "Version");
}

void SetDataVersionNumber(pugi::xml_node root, const char* name, int32_t value) {
    // An existing attribute is overwritten, so repeated saves don't add a second one. pugixml's
    // attributes are handles, so setting the chosen one changes the document.
    pugi::xml_attribute attribute = root.attribute(name);
    (attribute ? attribute : root.append_attribute(name)).set_value(value);
}

void CreateNewDataVersionFile() {
    // Needs BuildVersion::Init to have run; before that the major version is 0.
    s_dataVersion = {BuildVersion::VersionMajor, 0};
    DataVersion::Save();
}

}  // namespace

void DataVersion::Init() {
    const std::string path = DataVersionPath();
    DBG::Log("Trying to load data version file from " + path);
    s_dataVersion = {};
    if (std::filesystem::exists(path)) {
        pugi::xml_document document;
        const pugi::xml_parse_result result = document.load_file(path.c_str());
        if (result) {
            const pugi::xml_node root = document.document_element();
            // Must come before the minor number, whose setter saves both at once: in the other
            // order the file would be written with a major of 0. Text that isn't a number counts
            // as 0.
            s_dataVersion.major = ParseNumber<int32_t>(root.attribute("DataMajor").value()).value_or(0);
            VersionMinor(ParseNumber<int32_t>(root.attribute("DataMinor").value()).value_or(0));
            return;
        }
        DBG::Log("Failed to parse an existing DataVersikn file. Creating a new one. Error: {0}", DBG::ERROR, DBG::Main,
                 result.description());
        // Comes before the new file is made, because Save writes to the same path.
        engine::KeepFileAside(path);
    }
    CreateNewDataVersionFile();
}

int32_t DataVersion::VersionMajor() {
    return s_dataVersion.major;
}
// Doesn't save, unlike the minor number's setter. The change reaches the file with the next Save.
void DataVersion::VersionMajor(int32_t major) {
    s_dataVersion.major = major;
}
int32_t DataVersion::VersionMinor() {
    return s_dataVersion.minor;
}
void DataVersion::VersionMinor(int32_t minor) {
    s_dataVersion.minor = minor;
    Save();
}

void DataVersion::Save() {
    const std::string path = DataVersionPath();
    pugi::xml_document document;
    document.load_file(path.c_str());  // other entries of the file stay
    pugi::xml_node root = document.document_element();
    // A new file has no root yet, so it gets one here.
    if (!root) root = document.append_child("ROOT");
    SetDataVersionNumber(root, "DataMajor", s_dataVersion.major);
    SetDataVersionNumber(root, "DataMinor", s_dataVersion.minor);
    // Opened for writing after the old content has been read, since it's the same path.
    IOUtil::FileWriter file = IOUtil::OpenWrite(path);
    document.save(file);
    // A failed write is logged and nothing more: the numbers in memory stay valid for this run.
    if (!file.Close()) DBG::Log("Can't write {0}", DBG::ERROR, DBG::Main, path);
}

}  // namespace game
