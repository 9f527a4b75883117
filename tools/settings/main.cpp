// settings FILE: adds to a configuration file every global setting that it lacks, with its built-in value. What the
// file says already stays as it is.
#include <fmt/format.h>

#include <pugixml.hpp>

#include "config/settings/SettingsList.h"

namespace {

pugi::xml_node FindSetting(const pugi::xml_node& globalVars, const game::SettingEntry& setting) {
    return globalVars.find_child_by_attribute("globalVar", std::string(setting.attribute).c_str(),
                                              std::string(setting.key).c_str());
}

int AddMissingSettings(pugi::xml_node globalVars) {
    int added = 0;
    std::string_view topic;
    for (const game::SettingEntry& setting : game::ListSettings()) {
        if (FindSetting(globalVars, setting)) continue;
        if (topic != setting.topic) {
            topic = setting.topic;
            globalVars.append_child(pugi::node_comment).set_value(fmt::format(" {} ", topic).c_str());
        }
        pugi::xml_node entry = globalVars.append_child("globalVar");
        entry.append_attribute(std::string(setting.attribute).c_str()) = std::string(setting.key).c_str();
        if (!setting.value.empty()) entry.append_attribute("value") = setting.value.c_str();
        ++added;
    }
    return added;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 2) {
        fmt::print(stderr, "Usage: settings FILE, such as data/config/globalVars.xml\n");
        return 2;
    }
    pugi::xml_document document;
    const pugi::xml_parse_result result = document.load_file(argv[1], pugi::parse_default | pugi::parse_comments);
    if (!result && result.status != pugi::status_file_not_found) {
        fmt::print(stderr, "{}, byte {}: {}\n", argv[1], result.offset, result.description());
        return 1;
    }
    pugi::xml_node globalVars = document.child("globalVars");
    if (!globalVars) globalVars = document.append_child("globalVars");
    const int added = AddMissingSettings(globalVars);
    if (added && !document.save_file(argv[1], "  ", pugi::format_default | pugi::format_no_declaration)) {
        fmt::print(stderr, "{} can't be written.\n", argv[1]);
        return 1;
    }
    fmt::print("{}: {} settings added.\n", argv[1], added);
    return 0;
}
