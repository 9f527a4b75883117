/*
 * Chooses the lines drawn from a book to its prerequisites in the column on its left. Find
 * compares the book's TECH requirements with those of the books directly above and below. A shared
 * set of several becomes one crossing; otherwise each prerequisite gets its own line, shaped by
 * the distance between the rows.
 */
#include "progression/library/TechLinks.h"

#include <algorithm>
#include <optional>

#include "progression/library/LibraryConfig.h"
#include "progression/library/TechConfig.h"

namespace game {

namespace {

using Techs = std::vector<std::string>;
using Line = TechLink::Line;

// A row outside the branch gives an empty list, so Find can ask for the neighbours of the first
// and last book without checking.
Techs PrerequisitesOf(const LibraryBranchConfig& branch, int row) {
    Techs needed;
    if (row < 0 || row >= static_cast<int>(branch.techs.size())) return needed;
    if (const TechConfig* tech = TechConfig::TryGet(branch.techs[static_cast<size_t>(row)]))
        for (const TechConfig::Requirement& requirement : tech->requirements)
            if (requirement.type == "TECH") needed.push_back(requirement.value);
    return needed;
}

bool ContainsAll(const Techs& all, const Techs& wanted) {
    return std::ranges::all_of(wanted, [&all](const std::string& tech) { return std::ranges::count(all, tech) > 0; });
}

// Returns the row of the technology in the branch, or -1 if it isn't there.
int RowOf(const LibraryBranchConfig& branch, const std::string& tech) {
    const auto found = std::ranges::find(branch.techs, tech);
    return found == branch.techs.end() ? -1 : static_cast<int>(found - branch.techs.begin());
}

// Returns nothing if the row is too far away for a line.
std::optional<Line> LineTo(int from, int row, bool prefersUp) {
    // For a book in row 1, a prerequisite in row 0 gives Down, row 1 a straight line, row 2 Up,
    // row 3 Up2, and row 4 nothing.
    if (from < row) return Line::Down;
    if (from == row) return prefersUp ? Line::StraightUp : Line::StraightDown;
    if (from == row + 1) return Line::Up;
    return from == row + 2 ? std::optional(Line::Up2) : std::nullopt;
}

}  // namespace

std::vector<TechLink> TechLink::Find(const LibraryTreeConfig& tree, const LibraryBranchConfig& branch, int row) {
    const LibraryBranchConfig* left = branch.id > 0 ? tree.GetById(branch.id - 1) : nullptr;
    const Techs needed = PrerequisitesOf(branch, row);
    if (!left || needed.empty()) return {};
    const Techs above = PrerequisitesOf(branch, row - 1), below = PrerequisitesOf(branch, row + 1);
    // The size test matters, because a single shared prerequisite would also pass ContainsAll but
    // needs no crossing.
    if (needed.size() > 1 && ContainsAll(above, needed)) return {{Line::XUp, needed}};
    if (needed.size() > 1 && ContainsAll(below, needed)) return {{Line::XDown, needed}};

    const bool hasAbove =
        std::ranges::any_of(needed, [&](const std::string& tech) { return RowOf(*left, tech) < row; });
    std::vector<TechLink> links;
    for (const std::string& tech : needed) {
        // Matters only for a prerequisite in the same row. With several, the straight line goes up
        // if any of them lies above. A single one goes down only if the book above needs it too
        // and the one below doesn't.
        const bool prefersUp = needed.size() > 1 ? hasAbove : ContainsAll(below, {tech}) || !ContainsAll(above, {tech});
        if (const auto line = LineTo(RowOf(*left, tech), row, prefersUp)) links.push_back({*line, {tech}});
    }
    return links;
}

}  // namespace game
