/*
 * Reads the university's masters with their skill trees from configuration nodes, and finds them
 * again by id or name. GetManyByXml reads each node through ReadMaster, whose ReadTree walks the
 * rows and cells; a cell with a skill also puts that skill into gc.masterySkills. Both Get methods
 * search the masters of Main::gameConfig() and return pointers that the configuration owns, or
 * null.
 */
#include "progression/university/MasterConfig.h"

#include <fmt/format.h>

#include <algorithm>
#include <optional>

#include "app/Main.h"
#include "config/bxml/AttributeTable.h"
#include "content/texts/LocMgr.h"
#include "progression/university/MasterySkillConfig.h"

namespace game {
namespace {

// The position of a name is its CellType value, so the order must match the enum: "B" stands at
// index 3, as CellType::B does. A new type goes into both at the same place.
constexpr std::string_view CELL_TYPE_NAMES[] = {"skill_1", "A", "Af", "B",       "C",       "D",     "E",
                                                "F",       "G", "Gf", "x_skill", "x_three", "x_two", "None"};

// Returns nothing for a cell that only keeps a place free.
std::optional<MasteryNodeConfig> ReadCell(const BXmlNode& node) {
    const std::string type = Util::BXmlString(node, "cellType", "");
    // This has to come before the category is chosen: "x_skill" contains "skill" too and would
    // otherwise count as one.
    if (type.find('x') != type.npos) return std::nullopt;
    // "skill_1" becomes a skill and "Af" a branch. A type with "spacer" in it isn't in the name
    // table, so its cellType is None.
    return MasteryNodeConfig{.cellCategory = type.find("skill") != type.npos    ? CellCategory::skill
                                             : type.find("spacer") != type.npos ? CellCategory::spacer
                                                                                : CellCategory::branch,
                             .entryID = Util::BXmlInt(node, "entryId", 0),
                             .cellID = Util::BXmlString(node, "cellId", ""),
                             .cellType = MasteryNodeConfig::GetTypeFromString(type),
                             .skillID = Util::BXmlInt(node, "skillId", 0)};
}

void ReadTree(const BXmlNode& node, MasterConfig& master, GameConfig& gc) {
    for (const BXmlNode& row : node.Children())
        for (const BXmlNode& cellNode : row.Children()) {
            std::optional<MasteryNodeConfig> cell = ReadCell(cellNode);
            if (!cell) continue;
            // The cell's node also carries the attributes of its skill, so the same node is read
            // twice.
            if (cell->skillID != 0) {
                auto skill = std::make_shared<const MasterySkillConfig>(MasterySkillConfig::GetByXml(cellNode, gc));
                // Read before the pointer is moved into gc. If a tree had several capstones, the
                // last one read would count.
                if (skill->isCapstone) master.capstoneSkillId = skill->id;
                gc.masterySkills.Set(cell->skillID, std::move(skill));
            }
            master.nodeConfigs.push_back(std::move(*cell));
        }
}

MasterConfig ReadMaster(const BXmlNode& node, GameConfig& gc) {
    MasterConfig master;
    master.id = Util::BXmlInt(node, "skillTreeListId", 0);
    master.name = Util::BXmlString(node, "skillTreeRefName", "");
    master.displayedNameID = Util::BXmlLocID(node, "skillTreeListName", "skillTreeListNameID", true);
    master.techDescriptionID = Util::BXmlLocID(node, "skillTreeListTitle", "skillTreeListTitleID", true);
    master.descriptionID = Util::BXmlLocID(node, "skillTreeListDescription", "skillTreeListDescriptionID", true);
    master.sprite = Util::BXmlString(node, "sprite", "");
    master.shoulderSprite = Util::BXmlString(node, "shoulderSprite", "");
    ReadTree(node, master, gc);
    master.orderID = Util::BXmlInt(node, "orderID", 0);
    master.newStatus = Util::BXmlBool(node, "newStatus", false);
    const int32_t status = Util::BXmlInt(node, "availableStatus", 0);
    // The numbers in the configuration differ from the enum's own values, so a cast won't do. A
    // missing or unknown number hides the master.
    master.status = status == 2   ? SkillTreeStatus::available
                    : status == 1 ? SkillTreeStatus::comingSoon
                                  : SkillTreeStatus::hidden;
    return master;
}

}  // namespace

CellType MasteryNodeConfig::GetTypeFromString(std::string_view name) {
    const auto found = std::ranges::find(CELL_TYPE_NAMES, name);
    return found == std::end(CELL_TYPE_NAMES) ? CellType::None
                                              : static_cast<CellType>(found - std::begin(CELL_TYPE_NAMES));
}

std::string MasteryNodeConfig::GetStringFromType(CellType type) {
    // A negative value turns into a huge size_t, so one comparison covers both ends of the range.
    const auto index = static_cast<size_t>(type);
    return index < std::size(CELL_TYPE_NAMES) ? std::string(CELL_TYPE_NAMES[index]) : std::string();
}

GameConfig::Map<int32_t, MasterConfig> MasterConfig::GetManyByXml(const BXmlNodeIterator& nodes, GameConfig& gc) {
    GameConfig::Map<int32_t, MasterConfig> masters;
    for (const BXmlNode& node : nodes) {
        auto master = ReadEntry("master", Util::BXmlString(node, "skillTreeRefName", ""),
                                [&] { return std::make_shared<const MasterConfig>(ReadMaster(node, gc)); });
        // Hidden masters are dropped only after reading, so the skills of their trees stay in gc.
        if (master->status != SkillTreeStatus::hidden) masters.Set(master->id, master);
    }
    return masters;
}

const MasterConfig* MasterConfig::Get(std::string_view name) {
    for (const auto& [id, master] : Main::gameConfig().masters)
        if (master->name == name) return master.get();
    return nullptr;
}

const MasterConfig* MasterConfig::Get(int32_t id) {
    const auto* master = Main::gameConfig().masters.Find(id);
    return master ? master->get() : nullptr;
}

std::string MasterConfig::GetDisplayedName() const {
    return LocMgr::Get(displayedNameID);
}

std::string MasterConfig::GetTechDescription() const {
    return LocMgr::Get(techDescriptionID);
}

std::string MasterConfig::GetDescription() const {
    return LocMgr::Get(descriptionID);
}

std::string MasterConfig::GetViewName(bool isCompleted) const {
    // Order 2, id 15 and name "X" give "a002_015_X", or "b002_015_X" once completed. The padding
    // makes text order agree with number order up to 999.
    return fmt::format("{}{:03}_{:03}_{}", isCompleted ? 'b' : 'a', orderID, id, name);
}

}  // namespace game
