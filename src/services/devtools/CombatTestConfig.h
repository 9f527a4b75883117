#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

struct BXmlNode;

// A trial battle for developers: a stored city, and the army that attacks it.
struct CombatTest {
    using Counts = SmallerDictionary<TagEnum, int32_t>;

    std::string title, mapName;
    std::vector<std::string> mapList;  // one of them is drawn
    int32_t age = 1;
    Counts troopValueList, troopLevelList, spellList, spellLevelList;

    std::string GetMapName() const;
};

struct CombatTestConfig {
    struct CapInfo {
        int32_t troops = 0, mercs = 0, spells = 0;
    };
    // A kind that the army may hold, with the age of each level. Each level of a mercenary has a tag of its own.
    struct Unit {
        struct Level {
            int32_t level = 0, age = 0;
            TagEnum type{};
        };
        TagEnum type{}, key{};  // type: troop, mercenary, spell or general
        std::vector<Level> levels;
    };

    std::vector<CombatTest> tests;
    SmallerDictionary<int32_t, CapInfo> caps;  // by age
    std::vector<Unit> units;

    static CombatTestConfig& Instance();
    static void Load(const BXmlNode& tests, const BXmlNode& armies);
};

}  // namespace game
