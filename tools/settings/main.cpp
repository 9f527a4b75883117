// settings FILE: adds to a configuration file every global setting that it lacks, with its built-in value. What the
// file says already stays as it is.
#include <fmt/format.h>

#include <filesystem>
#include <map>
#include <pugixml.hpp>
#include <regex>
#include <sstream>
#include <string>

#include "config/settings/SettingsList.h"
#include "engine/Files.h"

namespace {

pugi::xml_node FindSetting(const pugi::xml_node& globalVars, const game::SettingEntry& setting) {
    return globalVars.find_child_by_attribute("globalVar", std::string(setting.attribute).c_str(),
                                              std::string(setting.key).c_str());
}

std::string LineFor(const game::SettingEntry& setting) {
    pugi::xml_document document;
    pugi::xml_node entry = document.append_child("globalVar");
    entry.append_attribute(std::string(setting.attribute).c_str()) = std::string(setting.key).c_str();
    if (!setting.value.empty()) entry.append_attribute("value") = setting.value.c_str();
    std::ostringstream line;
    entry.print(line, "  ", pugi::format_default, pugi::encoding_utf8, 1);
    return line.str();
}

// The beginning of the line on which the node stands, or that of the end tag if there is no node.
size_t LineOf(const std::string& text, const pugi::xml_node& globalVars, const pugi::xml_node& node) {
    const size_t end = text.rfind("</globalVars");
    const size_t line = text.rfind('\n', node ? static_cast<size_t>(node.offset_debug()) : end) + 1;
    return line > static_cast<size_t>(globalVars.offset_debug()) ? line : end;  // nothing may come before <globalVars>
}

// Adds lines to the file's text, so that all others stay as they are. A setting comes after the last one of its topic.
int AddMissingSettings(std::string& text, const pugi::xml_node& globalVars) {
    std::map<std::string_view, pugi::xml_node> lastOfTopic;
    for (const game::SettingEntry& setting : game::ListSettings())
        if (const pugi::xml_node known = FindSetting(globalVars, setting)) {
            pugi::xml_node& last = lastOfTopic[setting.topic];
            if (!last || known.offset_debug() > last.offset_debug()) last = known;
        }
    std::map<size_t, std::string> added;  // by the place before which they come
    std::string_view newTopic;
    int count = 0;
    for (const game::SettingEntry& setting : game::ListSettings()) {
        if (FindSetting(globalVars, setting)) continue;
        const pugi::xml_node last = lastOfTopic[setting.topic];
        std::string& lines = added[LineOf(text, globalVars, last ? last.next_sibling() : last)];
        if (!last && newTopic != setting.topic) lines += fmt::format("  <!-- {} -->\n", newTopic = setting.topic);
        lines += LineFor(setting);
        ++count;
    }
    for (auto place = added.rbegin(); place != added.rend(); ++place) text.insert(place->first, place->second);
    return count;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 2) {
        fmt::print(stderr, "Usage: settings FILE, such as data/config/globalVars.xml\n");
        return 2;
    }
    std::string text;
    if (!std::filesystem::exists(argv[1])) {
        text = "<globalVars>\n</globalVars>\n";
    } else if (!engine::ReadFile(argv[1], text)) {
        fmt::print(stderr, "{} can't be read.\n", argv[1]);
        return 1;
    }
    // An empty element gets an end tag, before which the lines come.
    text = std::regex_replace(text, std::regex("<globalVars\\s*/>"), "<globalVars>\n</globalVars>");
    pugi::xml_document document;
    const pugi::xml_parse_result result =
        document.load_buffer(text.data(), text.size(), pugi::parse_default | pugi::parse_comments);
    const pugi::xml_node globalVars = document.child("globalVars");
    if (!result || !globalVars) {
        fmt::print(stderr, "{}, byte {}: {}\n", argv[1], result.offset,
                   result ? "there is no <globalVars>" : result.description());
        return 1;
    }
    const int added = AddMissingSettings(text, globalVars);
    if (added && !engine::WriteFileAtomically(argv[1], text)) {
        fmt::print(stderr, "{} can't be written.\n", argv[1]);
        return 1;
    }
    fmt::print("{}: {} settings added.\n", argv[1], added);
    return 0;
}
