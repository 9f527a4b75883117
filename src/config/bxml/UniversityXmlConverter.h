#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace pugi {
class xml_node;
}

namespace game {

// Masters and their skills are written in a short form: a <master> with a <skill> for each skill, which names its row
// in the tree and up to three skills of the row above that have to come first. This class turns them into what the
// game reads: a grid of cells with the lines that join them, and tables of growth and costs.
struct UniversityXmlConverter {
    // Adds the masters of src to dest, which already holds "growths", "costs" and "masters". Fails on a missing
    // attribute or a number that is none. A tree that can't be drawn is logged.
    static void Assemble(pugi::xml_node dest, pugi::xml_node src);

    // The lines between two rows. The code has six bits for each skill of the lower row: the positions, counted from 1,
    // of the up to three skills above that it is connected to. Empty if there is no picture for the code.
    static std::string_view GetConnectorConfiguration(int32_t code);

    // The levels of a skill, as a table with that id.
    static void InsertBuffGrowth(pugi::xml_node dest, pugi::xml_node srcSkill, const std::string& tierId);
    static void InsertBuffCost(pugi::xml_node dest, pugi::xml_node srcSkill, const std::string& tierId);
};

}  // namespace game
