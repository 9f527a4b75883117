#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;
struct TechConfig;

// A column of a bookcase: the books of one stage of learning.
struct LibraryBranchConfig {
    int32_t id = 0;     // one more than that of the branch to the left
    int32_t level = 0;  // the library's level that the window names for this branch; below 1: none
    std::vector<std::string> techs;

    static LibraryBranchConfig GetByXml(const BXmlNode& node);
};

// A bookcase: a tree of technologies. Each is a book with five chapters, which are researched one after the other; the
// capstone follows when all have been read.
struct LibraryTreeConfig {
    static constexpr int32_t BOOKS_PER_BRANCH = 4, CHAPTERS_PER_BOOK = 5;

    int32_t id = -1;
    LocID displayNameId{}, descriptionId{};
    std::vector<LibraryBranchConfig> branches;
    std::optional<std::string> capstone;  // its technology
    std::string bookcaseIcon;
    bool comingSoon = false;

    static LibraryTreeConfig GetByXml(const BXmlNode& node);
    const LibraryBranchConfig* GetById(int32_t branchId) const;  // null: there is none
    std::string GetDisplayName() const;
    std::string GetDescription() const;
    int32_t GetTotalChapters() const;
    // Researched chapters, and all.
    std::pair<int32_t, int32_t> GetLibraryTreeProgress(const std::set<std::string>& researched) const;
};

// The library's bookcases. A book is called by its first chapter, "ep_crops_a"; the second is "ep_crops_a_02".
struct LibraryConfig {
    std::vector<LibraryTreeConfig> bookcases;

    static LibraryConfig GetByXml(const BXmlNode& node);
    static const LibraryConfig& Current();  // an empty one while there is none
    const LibraryTreeConfig* GetById(int32_t id) const;
    const LibraryTreeConfig* GetByTechConfig(const TechConfig& tech) const;  // that holds its book
    const LibraryTreeConfig* GetByCapstone(std::string_view techId) const;

    static std::string ChapterOf(std::string_view book, int32_t chapter);  // counted from 1
};

// The price of the library's second research slot.
class LibraryHelperConfig {
  public:
    explicit LibraryHelperConfig(const BXmlNode& node);

    int32_t secondSlotCost;
    TagEnum secondSlotCostType;
};

}  // namespace game
