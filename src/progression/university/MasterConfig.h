#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/LocID.h"
#include "content/gameconfig/GameConfig.h"

namespace game {

// Hidden masters aren't kept.
enum class SkillTreeStatus : int32_t { available, comingSoon, hidden };
enum class CellCategory : int32_t { skill, branch, spacer };
enum class CellType : int32_t { skill_1, A, Af, B, C, D, E, F, G, Gf, x_skill, x_three, x_two, None };

// A cell of a master's tree: a skill, the lines between two rows, or an empty place.
struct MasteryNodeConfig {
    CellCategory cellCategory{};
    int32_t entryID = 0;
    std::string cellID;
    CellType cellType{};  // of lines: their shape
    int32_t skillID = 0;  // 0 without one

    static CellType GetTypeFromString(std::string_view name);  // None for any other text
    static std::string GetStringFromType(CellType type);
};

// Someone who teaches at the university.
struct MasterConfig {
    int32_t id = 0;
    std::string name;  // for code and configuration
    std::string sprite, shoulderSprite;
    LocID displayedNameID{}, techDescriptionID{}, descriptionID{};
    int32_t orderID = 0;
    bool newStatus = false;
    int32_t capstoneSkillId = 0;  // 0: the tree has none
    SkillTreeStatus status{};
    std::vector<MasteryNodeConfig> nodeConfigs;  // row by row

    // Puts the skills of the trees into gc, whose tables of costs and growth are there already. Fails on a skill with
    // fewer levels in its tables than it has.
    static GameConfig::Map<int32_t, MasterConfig> GetManyByXml(const BXmlNodeIterator& nodes, GameConfig& gc);
    static const MasterConfig* Get(std::string_view name);
    static const MasterConfig* Get(int32_t id);

    std::string GetDisplayedName() const;
    std::string GetTechDescription() const;  // the title
    std::string GetDescription() const;
    bool IsAvailable() const { return status == SkillTreeStatus::available; }
    std::string GetViewName(bool isCompleted) const;  // sorts the masters: those still to be learnt come first
};

}  // namespace game
