/*
 * Researches technologies and resets the library from terminal commands or automated tests.
 * ResearchTechnology looks up the technology and the library, checks the library's level, and then
 * walks through the requirements recursively, with one set of visited ids for the whole walk.
 */
#include <set>

#include "app/lifecycle/MainLogin.h"
#include "config/tags/TagEnum.h"
#include "progression/library/LibraryHelper.h"
#include "progression/library/TechConfig.h"
#include "services/devtools/AutomationHooks.h"
#include "services/devtools/MainDeveloper.h"
#include "services/devtools/Terminal.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {

namespace {

// A technology counts as researched before those that it needs, and each is visited once.
void ResearchOnce(LibraryHelper& library, const TechConfig& tech, std::set<std::string>& visited) {
    // Marked before its requirements are followed, so two technologies that need each other can't
    // recurse forever.
    if (!visited.insert(tech.id).second) return;
    // Even if this one is already researched, the walk goes on, because something it needs may
    // still be open.
    if (!library.HasResearchedTech(tech)) library.InstantResearch(tech);
    // Requirements of other types, and ids without a config, are passed over.
    for (const TechConfig::Requirement& needed : tech.requirements)
        if (const TechConfig* other = needed.type == "TECH" ? TechConfig::TryGet(needed.value) : nullptr)
            ResearchOnce(library, *other, visited);
}

const TerminalCommands LIBRARY_COMMANDS = {
    {"researchtech", "researchtech <id>", "research a technology with all that it needs",
     [](Terminal& terminal, const std::vector<std::string>& words) {
         // The count is tested first, so words[1] is read only if it exists.
         if (words.size() != 2 || !Automation_LibraryUtil::ResearchTechnology(words[1]))
             terminal.AddString("The library can't research that", Terminal::RED);
     }},
    {"resetlibrary", "resetlibrary", "forget all research of the library",
     [](Terminal&, const auto&) { Automation_LibraryUtil::ResetLibrary(); }},
};

}  // namespace

bool Automation_LibraryUtil::ResearchTechnology(const std::string& id) {
    const TechConfig* tech = TechConfig::TryGet(id);
    const auto library = TagQuery::First(TagEnum::library);
    // Both pointers must be tested before they are dereferenced for the level.
    if (!tech || !library || !LibraryIsRequiredLevel(*library, *tech)) return false;
    ResearchTechAndAllRequirements(*library, *tech);
    return true;
}

bool Automation_LibraryUtil::LibraryIsRequiredLevel(const EntityController& library, const TechConfig& tech) {
    const int32_t needed = LibraryHelper::GetLevelReq(tech);
    // A requirement of 0 or less refuses the technology at any level. If 3 is needed, level 2
    // fails and level 3 passes.
    return needed > 0 && library.GetLevel() >= needed;
}

void Automation_LibraryUtil::ResearchTechAndAllRequirements(EntityController& library, const TechConfig& tech) {
    std::set<std::string> visited;
    if (auto* helper = library.Get<LibraryHelper>()) ResearchOnce(*helper, tech, visited);
}

void Automation_LibraryUtil::ResetLibrary() {
    Main::CheatResetLibrary();
}

}  // namespace game
