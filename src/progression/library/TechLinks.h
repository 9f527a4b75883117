#pragma once

#include <string>
#include <vector>

namespace game {

struct LibraryBranchConfig;
struct LibraryTreeConfig;

// The lines from a book to those in the column to its left that it builds on. There are seven shapes. Two books that
// build on the same two share a crossing: the upper one has XDown, the lower one XUp.
struct TechLink {
    enum class Line { Up, StraightUp, StraightDown, Down, XDown, XUp, Up2 };

    Line line;
    std::vector<std::string> techs;  // that it leads to

    bool operator==(const TechLink&) const = default;
    static std::vector<TechLink> Find(const LibraryTreeConfig& tree, const LibraryBranchConfig& branch, int row);
};

}  // namespace game
