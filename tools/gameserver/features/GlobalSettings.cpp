/*
 * Looks up settings by name in the game's XML, which is parsed at the first use and then kept
 * together with an index of its nodes.
 */
#include "features/GlobalSettings.h"

#include <fmt/format.h>

#include <map>
#include <pugixml.hpp>
#include <stdexcept>

#include "Service.h"

namespace gameserver {

pugi::xml_node GlobalSettings::Find(const std::string& name) {
    static const pugi::xml_document s_document = [] {
        pugi::xml_document document;
        document.load_buffer(GlobalSettingsXml().data(), GlobalSettingsXml().size());
        return document;
    }();
    // The nodes are only handles into s_document, so that must be built first and live as long as
    // this index.
    static const auto s_settings = [] {
        std::map<std::string, pugi::xml_node> settings;  // of several with a name the last one counts, as in the game
        // A setting is listed under its tag and under its attrib, so either name finds it.
        for (const pugi::xml_node setting : s_document.child("globalVars").children("globalVar"))
            for (const char* kind : {"tag", "attrib"})
                if (const pugi::xml_attribute found = setting.attribute(kind)) settings[found.value()] = setting;
        return settings;
    }();
    const auto found = s_settings.find(name);
    if (found == s_settings.end())
        throw std::runtime_error(fmt::format("data/config/globalVars.xml lacks the setting \"{}\"", name));
    return found->second;
}

// Only a missing name throws. A setting without a value attribute reads as 0.
int64_t GlobalSettings::Number(const std::string& name) {
    return Find(name).attribute("value").as_llong();
}

double GlobalSettings::Decimal(const std::string& name) {
    return Find(name).attribute("value").as_double();
}

std::string GlobalSettings::Text(const std::string& name) {
    return Find(name).attribute("value").value();
}

// Keeps the order of the document, and is empty if the setting has no config entries.
std::vector<double> GlobalSettings::Table(const std::string& name) {
    std::vector<double> values;
    for (const pugi::xml_node entry : Find(name).children("config"))
        values.push_back(entry.attribute("value").as_double());
    return values;
}

}  // namespace gameserver
