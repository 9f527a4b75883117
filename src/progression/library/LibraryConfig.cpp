/*
 * Reads the library's bookcases from XML and answers questions about them: which tree has an id, a
 * book or a capstone, and how far the player has come. A tree holds branches, and a branch holds
 * the names of its books; the ids of the chapters aren't stored but derived by ChapterOf. The
 * lookups return pointers into the configuration's own vectors, or null without a match, so a
 * result must not outlive that configuration.
 */
#include "progression/library/LibraryConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "progression/library/TechConfig.h"
#include "world/entity/HelperTypes.h"

namespace game {

LibraryBranchConfig LibraryBranchConfig::GetByXml(const BXmlNode& node) {
    LibraryBranchConfig branch{.id = Util::BXmlInt(node, "id", 0), .level = Util::BXmlInt(node, "level", 0)};
    for (const BXmlNode& tech : node.FindChildren("tech")) branch.techs.push_back(Util::BXmlString(tech, "id", ""));
    return branch;
}

LibraryTreeConfig LibraryTreeConfig::GetByXml(const BXmlNode& node) {
    LibraryTreeConfig tree;
    tree.id = Util::BXmlInt(node, "id", 0);
    tree.displayNameId = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    tree.descriptionId = Util::BXmlLocID(node, "description", "descriptionID", true);
    tree.comingSoon = Util::BXmlBool(node, "comingSoon", false);
    tree.bookcaseIcon = Util::BXmlString(node, "bookcaseIcon", "");
    // Without this node the capstone stays unset, and an unset one equals no id in GetByCapstone.
    if (const BXmlNode capstone = node.FindChild("capstone"); !capstone.IsNull())
        tree.capstone = Util::BXmlString(capstone.FindChild("tech"), "id", "");
    tree.branches = ReadConfigs<LibraryBranchConfig>(node.FindChildren("branch"));
    return tree;
}

const LibraryBranchConfig* LibraryTreeConfig::GetById(int32_t branchId) const {
    const auto branch = std::ranges::find(branches, branchId, &LibraryBranchConfig::id);
    return branch == branches.end() ? nullptr : &*branch;
}

std::string LibraryTreeConfig::GetDisplayName() const {
    return LocMgr::Get(displayNameId);
}

std::string LibraryTreeConfig::GetDescription() const {
    return LocMgr::Get(descriptionId);
}

int32_t LibraryTreeConfig::GetTotalChapters() const {
    // Counts every branch as full, whatever it lists: 3 branches give 3 * 4 * 5 = 60 chapters.
    // GetLibraryTreeProgress counts the listed books instead.
    return static_cast<int32_t>(branches.size()) * BOOKS_PER_BRANCH * CHAPTERS_PER_BOOK;
}

std::pair<int32_t, int32_t> LibraryTreeConfig::GetLibraryTreeProgress(const std::set<std::string>& researched) const {
    int32_t done = 0, total = 0;
    // The total grows with the chapter in the loop's header, so a branch with 2 books adds 10. A
    // chapter that is in the set adds 1 to done.
    for (const LibraryBranchConfig& branch : branches)
        for (const std::string& book : branch.techs)
            for (int32_t chapter = 1; chapter <= CHAPTERS_PER_BOOK; ++chapter, ++total)
                done += researched.contains(LibraryConfig::ChapterOf(book, chapter));
    return {done, total};
}

LibraryConfig LibraryConfig::GetByXml(const BXmlNode& node) {
    return {ReadConfigs<LibraryTreeConfig>(node.FindChildren("libraryTree"))};
}

const LibraryConfig& LibraryConfig::Current() {
    // Lets callers use the result without a check: with no bookcases, the lookups return null.
    static const LibraryConfig s_none;
    const auto& config = Main::gameConfig().libraryConfig;
    return config ? *config : s_none;
}

const LibraryTreeConfig* LibraryConfig::GetById(int32_t id) const {
    const auto tree = std::ranges::find(bookcases, id, &LibraryTreeConfig::id);
    return tree == bookcases.end() ? nullptr : &*tree;
}

// The first book whose name is a part of the technology's.
const LibraryTreeConfig* LibraryConfig::GetByTechConfig(const TechConfig& tech) const {
    // Matching a part of the id lets any chapter find its book: "ep_crops_a_03" contains
    // "ep_crops_a". If one book's name is contained in another's, the order of the configuration
    // decides.
    for (const LibraryTreeConfig& tree : bookcases)
        for (const LibraryBranchConfig& branch : tree.branches)
            for (const std::string& book : branch.techs)
                if (tech.id.find(book) != std::string::npos) return &tree;
    return nullptr;
}

const LibraryTreeConfig* LibraryConfig::GetByCapstone(std::string_view techId) const {
    const auto tree = std::ranges::find_if(
        bookcases, [techId](const LibraryTreeConfig& bookcase) { return bookcase.capstone == techId; });
    return tree == bookcases.end() ? nullptr : &*tree;
}

std::string LibraryConfig::ChapterOf(std::string_view book, int32_t chapter) {
    // The zero is fixed text, so chapter 5 gives "_05" but 10 would give "_010". With five
    // chapters to a book, one digit is enough.
    return std::string(book) + (chapter == 1 ? std::string() : "_0" + std::to_string(chapter));
}

LibraryHelperConfig::LibraryHelperConfig(const BXmlNode& node)
    : secondSlotCost(Util::BXmlInt(node, "secondSlotCost", 0)),
      secondSlotCostType(Util::BXmlTagEnum(node, "secondSlotCostType", TagEnum::NULL_TAG)) {}

REGISTER_HELPER_CONFIG(LibraryHelperConfig);

}  // namespace game
