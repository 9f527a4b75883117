/*
 * Expands short skill trees into grid cells and the growth and cost tables that go with them.
 * Assemble first finds the highest numbers in use in dest, then takes the masters one after
 * another, and a TreeBuilder lays out each tree row by row from the top. The builders draw their
 * ids from one shared ExistingNumbers, so the order in which cells and tables are made decides
 * their numbers. Each row also depends on the skill ids of the row above and on the levels counted
 * so far. Bad input throws midway, which leaves dest partly filled.
 */
#include "config/bxml/UniversityXmlConverter.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <pugixml.hpp>
#include <utility>
#include <vector>

#include "core/log/DBG.h"
#include "core/log/Errors.h"
#include "core/text/TextNumbers.h"

namespace game {
namespace {

constexpr std::string_view Letters = "ABCDE";
// The column of skill q in a row of n skills, at index 3 * q + n - 1. One skill stands in column
// 2, two stand in 1 and 3, three in 0, 2 and 4. The -1 entries belong to q >= n, which does not
// occur.
constexpr int32_t SkillColumns[] = {2, 1, 0, -1, 3, 2, -1, -1, 4};
constexpr size_t MOST_SKILLS_IN_ROW = 3;
// Cells without a skill, by the number of skills in the row.
constexpr std::array<const char*, 5> FILLERS[] = {
    {"x_skill", "x_three", nullptr, "x_three", "x_skill"},
    {"x_two", nullptr, "x_two", nullptr, "x_two"},
    {nullptr, "x_three", nullptr, "x_three", nullptr},
};

// The keys are the codes that AddRow builds. For example, 905 is 9 + (14 << 6): the first skill
// has 9 = 1 | 2 << 2, which joins it to the first and second skill above, and the next has 14 = 2
// | 3 << 2, the second and third.
constexpr std::pair<int32_t, std::string_view> CONNECTORS[] = {
    {1, "F"},    {2, "F"},   {9, "G"},     {57, "A"},   {65, "Gf"},   {129, "E"},
    {130, "Gf"}, {905, "B"}, {4161, "Af"}, {8769, "C"}, {12417, "D"},
};

using AttributeNames = std::pair<const char*, const char*>;  // in the source, and in the result

constexpr AttributeNames MASTER_ATTRIBUTES[] = {
    {"ID", "skillTreeListId"},
    {"refName", "skillTreeRefName"},
    {"name", "skillTreeListName"},
    {"subtitle", "skillTreeListTitle"},
    {"flavorText", "skillTreeListDescription"},
    {"sprite", "sprite"},
};

// An attribute that is present but empty passes; only a missing one throws.
std::string Require(pugi::xml_node element, const char* name) {
    const pugi::xml_attribute attribute = element.attribute(name);
    if (!attribute)
        throw ArgumentError(std::string(element.name()) + ' ' + element.attribute("ID").value() + " has no \"" + name +
                            '"');
    return attribute.value();
}

// The whole text has to be one number that fits into 32 bits, so an empty text, "12a" or a leading
// space throws.
int32_t RequireNumber(pugi::xml_node element, const char* name) {
    const std::string text = Require(element, name);
    int32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        throw ArgumentError(std::string(name) + " is no number: \"" + text + '"');
    return number;
}

// A missing flag counts as false, but a text that ParseBool can't read throws.
const char* ReadFlag(pugi::xml_node skill, const char* name) {
    const pugi::xml_attribute attribute = skill.attribute(name);
    if (!attribute) return "False";
    const auto flag = ParseBool(attribute.value());
    if (!flag) throw ArgumentError(std::string(name) + " is neither true nor false: \"" + attribute.value() + '"');
    return *flag ? "True" : "False";
}

std::string ToLowerCase(std::string text) {
    for (char& c : text)
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c | 0x20);
    return text;
}

void Write(pugi::xml_node element, const char* name, const std::string& value) {
    element.append_attribute(name) = value.c_str();
}

// Copies an attribute and its translations, whose names end in the language: name, name-de, name-es.
void Copy(pugi::xml_node from, pugi::xml_node to, AttributeNames names) {
    Write(to, names.second, Require(from, names.first));
    // The prefix includes the hyphen, so copying "sprite" does not pick up "spriteA". The hyphen
    // stays in the new name: "name-de" becomes "skillTreeListName-de".
    const std::string prefix = std::string(names.first) + '-';
    for (const pugi::xml_attribute attribute : from.attributes())
        if (const std::string_view name = attribute.name(); name.starts_with(prefix))
            Write(to, (names.second + std::string(name.substr(prefix.size() - 1))).c_str(), attribute.value());
}

pugi::xml_node RequireChild(pugi::xml_node dest, const char* name) {
    const pugi::xml_node child = dest.child(name);
    if (!child) throw ArgumentError(std::string(dest.name()) + " has no <" + name + '>');
    return child;
}

// Gives the position in the list as text, so "available" becomes "2". An unknown status gives an
// empty text and does not throw.
std::string StatusNumber(const std::string& status) {
    constexpr std::string_view STATUSES[] = {"hidden", "comingSoon", "available"};
    const auto found = std::ranges::find(STATUSES, status);
    return found == std::end(STATUSES) ? std::string() : std::to_string(found - STATUSES);
}

// Holds the highest tier and entry numbers found in dest, or 0 if there are none. Once Assemble
// has moved them to a fresh block, they are the next numbers to hand out.
struct ExistingNumbers {
    int32_t tier = 0, entry = 0;

    explicit ExistingNumbers(pugi::xml_node dest) {
        for (const char* table : {"growths", "costs"})
            for (const pugi::xml_node row : RequireChild(dest, table).children("tier")) {
                const int32_t id = RequireNumber(row, "id");
                // InsertBuffCost gives ids that start with 999 to its second copies. Counting
                // 999100, the copy of 100, would move the next block to 999200 instead of 200.
                if (!Require(row, "id").starts_with("999")) tier = std::max(tier, id);
            }
        for (const pugi::xml_node master : RequireChild(dest, "masters").children("master"))
            for (const pugi::xml_node cells : master.children("skills"))
                for (const pugi::xml_node cell : cells.children("skill"))
                    entry = std::max(entry, RequireNumber(cell, "entryId"));
    }
};

// The result is greater than number even if that is a multiple already: with step 100, 0 gives
// 100, 137 gives 200 and 200 gives 300.
int32_t NextMultiple(int32_t number, int32_t step) {
    return number - number % step + step;
}

// Puts one master's tree together, row by row.
class TreeBuilder {
  public:
    TreeBuilder(pugi::xml_node dest, pugi::xml_node source, pugi::xml_node cells, ExistingNumbers& numbers)
        : m_dest(dest), m_source(source), m_cells(cells), m_numbers(numbers) {}

    // Rows count from 0 and must follow without a gap, because the first row without skills ends
    // the tree. Skills of a row keep their order in the source, which sets their place from left
    // to right. On false, the rows before the overfull one are already in the result.
    bool Build() {
        for (int32_t row = 0;; ++row) {
            std::vector<pugi::xml_node> skills;
            for (const pugi::xml_node skill : m_source.children("skill"))
                if (skill.attribute("row").value() == std::to_string(row)) skills.push_back(skill);
            if (skills.empty()) break;
            if (skills.size() > MOST_SKILLS_IN_ROW) {
                DBG::Log("Too many skills in university row", DBG::ERROR);
                return false;
            }
            AddRow(row, skills);
        }
        AddSpacer(m_cells, "spacer", "Z0");
        return true;
    }

  private:
    void AddSpacer(pugi::xml_node parent, std::string_view type, const std::string& cellId) {
        pugi::xml_node cell = parent.append_child("skill");
        Write(cell, "skillId", "0");
        Write(cell, "entryId", std::to_string(m_numbers.entry++));
        Write(cell, "cellId", cellId);
        Write(cell, "cellType", std::string(type));
    }

    // Numbers are given in the order in which cells are made; in the result they stand by column.
    void AddRow(int32_t row, const std::vector<pugi::xml_node>& skills) {
        // Scratch space with one slot per column, of which only the contents are copied. If a
        // first row of two skills starts at entry 1000, the skills B0 and D0 get 1000 and 1001,
        // then the fillers A0, C0 and E0 get 1002 to 1004.
        pugi::xml_document slots;
        std::array<pugi::xml_node, 5> slot;
        for (pugi::xml_node& each : slot) each = slots.append_child("slot");
        std::vector<std::string> ids;
        int32_t code = 0;
        for (size_t q = 0; q < skills.size(); ++q) {
            const auto column = static_cast<size_t>(SkillColumns[3 * q + skills.size() - 1]);
            ids.push_back(Require(skills[q], "ID"));
            // Rows of skills take even numbers and the connectors between them odd ones: row 1 has
            // cells such as B2, and its connector is A1.
            AddSkill(slot[column], skills[q], Letters[column] + std::to_string(2 * row));
            code |= ConnectionsOf(skills[q]) << (6 * q);
        }
        // FILLERS is null in just those columns that SkillColumns gives to skills, so every slot
        // ends up with one cell.
        for (size_t column = 0; column < slot.size(); ++column)
            if (const char* filler = FILLERS[skills.size() - 1][column])
                AddSpacer(slot[column], filler, Letters[column] + std::to_string(2 * row));
        // The connector stands before the cells of its row, though its entry number is higher,
        // since they were made first.
        if (row > 0) AddConnector(row, code);
        for (const pugi::xml_node each : slot) m_cells.append_copy(each.first_child());
        // Replaced only now, because ConnectionsOf looks for this row's requirements among the ids
        // of the row above.
        m_previousRow = std::move(ids);
    }

    // A code without a picture is logged, and the tree goes on without that cell. This includes 0,
    // where no skill of the row is connected to the one above.
    void AddConnector(int32_t row, int32_t code) {
        if (const std::string_view type = UniversityXmlConverter::GetConnectorConfiguration(code); !type.empty())
            return AddSpacer(m_cells, type, 'A' + std::to_string(2 * row - 1));
        std::string layout;
        for (int32_t skill = 0; skill < 3; ++skill) {
            layout += '(';
            for (int32_t field = 0; field < 3; ++field)
                if (const int32_t place = code >> (6 * skill + 2 * field) & 3)
                    layout += (field > 0 ? ", " : "") + std::to_string(place);
            layout += ") ";
        }
        DBG::Log(
            "Cannot find connector sprite for university skill prereq configuration #{0} on row {1} with layout {2}",
            DBG::ERROR, DBG::Main, code, row + 1, layout);
    }

    static bool IsCapstone(pugi::xml_node skill) { return ToLowerCase(Require(skill, "capstone")) == "true"; }

    // Packs the connections of one skill into six bits, two for each place, with 0 for none. A
    // capstone is joined to the whole row above, whatever its requirements say; another skill is
    // joined to those required skills that are found there. Requirements on the first and third
    // skill give 1 | 3 << 2 = 13.
    int32_t ConnectionsOf(pugi::xml_node skill) const {
        constexpr int32_t NONE = 4;  // sorts last
        std::array<int32_t, 3> places{NONE, NONE, NONE};
        const bool isCapstone = IsCapstone(skill);
        constexpr const char* REQUIRED[] = {"reqSkillA_ID", "reqSkillB_ID", "reqSkillC_ID"};
        for (size_t i = 0; i < places.size(); ++i) {
            // For a capstone, std::min stops at the end of a row above that has fewer than three
            // skills.
            const auto above = isCapstone
                                   ? m_previousRow.begin() + static_cast<ptrdiff_t>(std::min(i, m_previousRow.size()))
                                   : std::ranges::find(m_previousRow, Require(skill, REQUIRED[i]));
            if (above != m_previousRow.end()) places[i] = static_cast<int32_t>(above - m_previousRow.begin()) + 1;
        }
        // Sorting gives the same code for 3 and 1 as for 1 and 3. The mask below turns NONE, which
        // is 4, into 0.
        std::ranges::sort(places);
        int32_t code = 0;
        for (size_t i = 0; i < places.size(); ++i) code |= (places[i] & 3) << (2 * i);
        return code;
    }

    // The growth and cost tables are stored under one tier id, which the cell refers to as
    // buffGrowth and buffCost. Each config child is one level, so their number is the maximum
    // level.
    void AddSkill(pugi::xml_node slot, pugi::xml_node source, const std::string& cellId) {
        const std::string tier = std::to_string(m_numbers.tier++), id = Require(source, "ID");
        const auto configs = source.children("config");
        const auto levels = static_cast<int32_t>(std::distance(configs.begin(), configs.end()));
        const bool isCapstone = IsCapstone(source);
        UniversityXmlConverter::InsertBuffGrowth(m_dest, source, tier);
        UniversityXmlConverter::InsertBuffCost(m_dest, source, tier);

        pugi::xml_node cell = slot.append_child("skill");
        Write(cell, "skillId", id);
        Write(cell, "entryId", std::to_string(m_numbers.entry++));
        Write(cell, "cellId", cellId);
        Write(cell, "cellType", "skill_1");
        Write(cell, "buffId", id);
        Copy(source, cell, {"buffNameA", "buffNameA"});
        Copy(source, cell, {"buffNameB", "buffNameB"});
        Write(cell, "buffGrowth", tier);
        Write(cell, "buffCost", tier);
        Copy(source, cell, {"spriteA", "spriteA"});
        Copy(source, cell, {"spriteB", "spriteB"});
        Write(cell, "available", "1");
        Write(cell, "maxLv", std::to_string(levels));
        Write(cell, "univLv", Require(source, "reqUniLevel"));
        Copy(source, cell, {"tagEnum", "tagEnum"});
        Copy(source, cell, {"description", "description"});
        Write(cell, "masterId", Require(m_source, "ID"));
        const std::string citizens = Require(source, "citizenCost");
        const std::string_view otherCitizens = source.attribute("overrideCitizenCost").value();
        Write(cell, "civilianCost", citizens);
        Write(cell, "overrideCivilianCost", otherCitizens.empty() ? citizens : std::string(otherCitizens));
        // A capstone gets the sum of the levels of the skills made before it, including those to
        // its left in the same row: after skills of 5, 5 and 10 levels it is 20.
        Write(cell, "leaderLv", std::to_string(isCapstone ? m_levels : 0));
        Copy(source, cell, {"affectsResearch", "affectsResearch"});
        Write(cell, "isCapstone", isCapstone ? "1" : "0");
        Write(cell, "isFlatBonus", ReadFlag(source, "isFlatBonus"));
        Write(cell, "hideInfoBar", ReadFlag(source, "hideInfoBar"));
        AddRequirements(cell, source);
        // Added last, so that a capstone's own levels are not part of its leaderLv.
        m_levels += levels;
    }

    // The id "0" ends the list: of "12", "0" and "15" only 12 is written. The attributes after it
    // are still read, so a missing one throws all the same.
    static void AddRequirements(pugi::xml_node cell, pugi::xml_node source) {
        constexpr AttributeNames REQUIREMENTS[] = {
            {"reqSkillA_ID", "reqSkillA_Lv"}, {"reqSkillB_ID", "reqSkillB_Lv"}, {"reqSkillC_ID", "reqSkillC_Lv"}};
        pugi::xml_node list;
        bool hasEnded = false;
        for (const auto& [idName, levelName] : REQUIREMENTS) {
            const std::string id = Require(source, idName), level = Require(source, levelName);
            hasEnded |= id == "0";
            if (hasEnded) continue;
            if (!list) list = cell.append_child("prereqs");
            pugi::xml_node required = list.append_child("skill");
            Write(required, "id", id);
            Write(required, "level", level);
        }
    }

    pugi::xml_node m_dest, m_source, m_cells;
    ExistingNumbers& m_numbers;
    std::vector<std::string> m_previousRow;  // ids of its skills
    int32_t m_levels = 0;                    // of all skills so far
};

}  // namespace

void UniversityXmlConverter::Assemble(pugi::xml_node dest, pugi::xml_node src) {
    // This throws if dest lacks one of its three tables, so "masters" can be used below without
    // another check.
    ExistingNumbers numbers(dest);
    for (const pugi::xml_node source : src.children("master")) {
        // Each master starts at a new hundred of tiers and a new thousand of entries. A larger
        // tree runs on into the following block, and the next master starts after it.
        numbers.tier = NextMultiple(numbers.tier, 100);
        numbers.entry = NextMultiple(numbers.entry, 1000);
        pugi::xml_node master = dest.child("masters").append_child("master");
        for (const AttributeNames& names : MASTER_ATTRIBUTES) Copy(source, master, names);
        if (const std::string shoulder = Require(source, "shoulderSprite"); !shoulder.empty())
            Write(master, "shoulderSprite", shoulder);
        Write(master, "availableStatus", StatusNumber(Require(source, "availableStatus")));
        Write(master, "orderID", Require(source, "orderShown"));
        Write(master, "newStatus", Require(source, "newStatus"));
        // A failed tree ends the conversion: this master stays as far as it was built, and the
        // following ones are not added.
        if (!TreeBuilder(dest, source, master.append_child("skills"), numbers).Build()) return;
    }
}

std::string_view UniversityXmlConverter::GetConnectorConfiguration(int32_t code) {
    for (const auto& [known, type] : CONNECTORS)
        if (known == code) return type;
    return {};
}

void UniversityXmlConverter::InsertBuffGrowth(pugi::xml_node dest, pugi::xml_node srcSkill, const std::string& tierId) {
    pugi::xml_node tier = RequireChild(dest, "growths").append_child("tier");
    Write(tier, "id", tierId);
    for (const pugi::xml_node config : srcSkill.children("config")) {
        pugi::xml_node level = tier.append_child("level");
        Write(level, "level", Require(config, "level"));
        Write(level, "bonus", Require(config, "bonusAmount"));
    }
}

void UniversityXmlConverter::InsertBuffCost(pugi::xml_node dest, pugi::xml_node srcSkill, const std::string& tierId) {
    // The same costs are written under two ids, joined as text: tier 100 also gets a table 999100.
    for (const std::string& id : {tierId, "999" + tierId}) {
        pugi::xml_node tier = RequireChild(dest, "costs").append_child("tier");
        Write(tier, "id", id);
        for (const pugi::xml_node config : srcSkill.children("config")) {
            pugi::xml_node level = tier.append_child("level");
            Write(level, "level", Require(config, "level"));
            Write(level, "timeInSecs", Require(config, "researchTime"));
            Write(level, "costType", ToLowerCase(Require(config, "costType")));
            Write(level, "costAmount", Require(config, "costAmount"));
            Write(level, "xpReward", "0");
        }
    }
}

}  // namespace game
