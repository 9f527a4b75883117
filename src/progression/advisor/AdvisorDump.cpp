/*
 * Registers a terminal command that writes the advisor's candidates for four categories to a text
 * file, in the order in which the advisor ranks them. It does nothing while the advisor is
 * disabled.
 */
#include <fmt/format.h>

#include "config/settings/CitySettings.h"
#include "config/tags/Tag.h"
#include "core/io/IOUtil.h"
#include "core/log/DBG.h"
#include "progression/advisor/AdvisorModel.h"
#include "services/devtools/Terminal.h"

// A list of all that the advisor can recommend now, for whoever tunes his priorities.
namespace game {
namespace {

void DumpAdvisor(Terminal&, const std::vector<std::string>&) {
    if (!GlobalVars::AdvisorEnabled) return;
    std::string text;
    for (const auto& [category, name] :
         {std::pair(EAdvisorCategory::Economy, "economy"), std::pair(EAdvisorCategory::Army, "army"),
          std::pair(EAdvisorCategory::Defenses, "defenses"), std::pair(EAdvisorCategory::Techs, "techs")}) {
        text += fmt::format("<{}>\n", name);
        // Only technologies carry an m_stringID, so the kinds of buildings are written by their
        // tag.
        for (const AdvisorElement& element : AdvisorModel::GetCandidates(category))
            text += fmt::format("entity[{}] level[{}] cost[{}]\n",
                                element.m_stringID.empty() ? ToText(element.m_entityID) : element.m_stringID,
                                element.m_level, element.m_crownCost);
        text += '\n';
    }
    // No separator is put between folder and file name, so PersistentDataPath has to end with one.
    // The log reports the path only if the file was written.
    const std::string path = IOUtil::PersistentDataPath() + "debugDumpAdvisor.txt";
    if (IOUtil::WriteTextFile(path, text)) DBG::Log("Dump'd advisor to: " + path, DBG::WARN);
}

const TerminalCommands ADVISOR_COMMANDS = {
    {"dumpadvisor", "dumpadvisor", "write what the advisor can recommend to a file", DumpAdvisor},
};

}  // namespace
}  // namespace game
