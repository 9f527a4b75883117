/*
 * Converts small university documents written as strings and checks the cells, numbers and
 * messages that come out. Skill and Master build the source text, and Assemble parses it and lets
 * the converter write into `target`. The constructor gives `target` its empty sections, which a
 * test may replace beforehand. Cells boils a master's skills down to short strings, and everything
 * logged is gathered in `errors`.
 */
#include "config/bxml/UniversityXmlConverter.h"

#include <gmock/gmock.h>

#include <pugixml.hpp>
#include <sstream>

#include "core/log/DBG.h"
#include "core/log/Errors.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct UniversityXmlConverterTest : testing::Test {
    // A skill with as many levels as `levels`; needs: ids of the row above.
    static std::string Skill(int row, int id, int levels, std::vector<int> needs = {}, const char* more = "") {
        // Pads with zeros, the id for "no skill needed": {1} becomes {1, 0, 0}.
        needs.resize(3);
        std::ostringstream text;
        // `more` takes the place of the capstone value, so "TRUE" also tests that capitals are
        // understood.
        text << "<skill row='" << row << "' ID='" << id << "' capstone='" << (*more ? more : "false")
             << "' buffNameA='0' buffNameB='Lore' buffNameB-de='Kunde' spriteA='a' spriteB='b' tagEnum='GOLD'"
                " description='d' affectsResearch='0' reqUniLevel='1' citizenCost='4'";
        // Indexing the literal picks the letter: i = 1 writes reqSkillB_ID and reqSkillB_Lv.
        for (int i = 0; i < 3; ++i)
            text << " reqSkill"
                 << "ABC"[i] << "_ID='" << needs[i] << "' reqSkill"
                 << "ABC"[i] << "_Lv='2'";
        text << '>';
        for (int level = 1; level <= levels; ++level)
            text << "<config level='" << level
                 << "' bonusAmount='5' researchTime='60' costType='Gold' costAmount='7'/>";
        return text.str() + "</skill>";
    }
    static std::string Master(const std::string& skills) {
        return "<master ID='4' refName='m' name='Ann' name-de='Anna' subtitle='s' flavorText='f' sprite='p'"
               " shoulderSprite='' availableStatus='available' orderShown='1' newStatus='0'>" +
               skills + "</master>";
    }
    void Assemble(const std::string& masters) {
        pugi::xml_document source;
        // A failed ASSERT leaves only this helper, not the test that called it.
        ASSERT_TRUE(source.load_string(("<masters>" + masters + "</masters>").c_str()));
        UniversityXmlConverter::Assemble(target.document_element(), source.document_element());
    }
    // "C0=9" for skill 9, "A1:Gf" for any other cell.
    std::vector<std::string> Cells(int master = 0) const {
        std::vector<std::string> cells;
        auto node = target.document_element().child("masters").child("master");
        while (master-- > 0) node = node.next_sibling();
        // Cells come in document order, so the expected lists below also fix the order of output.
        // Skill id 0 marks a cell that only holds a picture.
        for (const auto cell : node.child("skills").children()) {
            const std::string id = cell.attribute("skillId").value(), place = cell.attribute("cellId").value();
            cells.push_back(place + (id != "0" ? "=" + id : std::string(":") + cell.attribute("cellType").value()));
        }
        return cells;
    }
    UniversityXmlConverterTest() {
        target.load_string("<university><growths/><costs/><masters/></university>");
        DBG::Reset();
        DBG::SetConsole([this](DBG::LogSeverity, const std::string& text) { errors += text + '\n'; });
    }
    // The callback writes to `errors`, so it has to be gone before the member is.
    ~UniversityXmlConverterTest() override { DBG::Reset(); }
    pugi::xml_document target;
    std::string errors;
};

TEST_F(UniversityXmlConverterTest, RowsAreJoinedByThePictureOfTheirLines) {
    // One skill leads to two, and the capstone needs none. A single skill sits in column C, a pair
    // in B and D. Lines between the rows are one cell each: A1 is "Gf" where the row splits, A3 is
    // "G" before the capstone, and a spacer closes the list.
    Assemble(Master(Skill(0, 1, 3) + Skill(1, 2, 2, {1}) + Skill(1, 3, 2, {1}) + Skill(2, 9, 1, {}, "TRUE")));
    EXPECT_THAT(Cells(),
                ElementsAre("A0:x_skill", "B0:x_three", "C0=1", "D0:x_three", "E0:x_skill",  //
                            "A1:Gf", "A2:x_two", "B2=2", "C2:x_two", "D2=3", "E2:x_two",     //
                            "A3:G", "A4:x_skill", "B4:x_three", "C4=9", "D4:x_three", "E4:x_skill", "Z0:spacer"));
    const auto capstone = target.select_node("//skill[@skillId='9']").node();
    EXPECT_STREQ(capstone.attribute("isCapstone").value(), "1");
    // The rows above have 3 + 2 + 2 = 7 levels.
    EXPECT_STREQ(capstone.attribute("leaderLv").value(), "7") << "all levels before it";
    const auto second = target.select_node("//skill[@skillId='2']").node();
    EXPECT_STREQ(second.attribute("buffNameB-de").value(), "Kunde") << "translations go along";
    EXPECT_STREQ(second.child("prereqs").first_child().attribute("level").value(), "2");
    EXPECT_STREQ(target.select_node("//master/@skillTreeListName-de").attribute().value(), "Anna");
}

TEST_F(UniversityXmlConverterTest, NumbersGoOnBehindWhatIsThere) {
    // Each section already holds a number that new ones must not collide with.
    target.load_string(
        "<university><growths><tier id='250'/></growths><costs><tier id='999300'/></costs>"
        "<masters><master><skills><skill entryId='1005'/></skills></master></masters></university>");
    Assemble(Master(Skill(0, 1, 1)) + Master(Skill(0, 2, 1)));
    EXPECT_STREQ(target.select_node("//skill[@skillId='1']/@buffCost").attribute().value(), "300");
    // New numbers start at the next round step: entry 1005 is followed by 2000, and tier 999300 by
    // 999400. The second skill's buffCost of 400 is one step of 100 behind the first's 300.
    EXPECT_STREQ(target.select_node("//skill[@skillId='1']/@entryId").attribute().value(), "2000");
    EXPECT_STREQ(target.select_node("//skill[@skillId='2']/@buffCost").attribute().value(), "400");
    EXPECT_STREQ(target.select_node("//costs/tier[@id='999400']/level/@costType").attribute().value(), "gold");
}

TEST_F(UniversityXmlConverterTest, SaysWhatIsWrong) {
    Assemble(Master(Skill(0, 1, 1) + Skill(1, 2, 1, {77})));
    // Skill 77 doesn't exist, so no layout fits the lines. The source counts rows from 0, the
    // message from 1, hence row 2.
    EXPECT_THAT(errors, HasSubstr("configuration #0 on row 2 with layout () () ()"));
    Assemble(Master(Skill(0, 1, 1) + Skill(0, 2, 1) + Skill(0, 3, 1) + Skill(0, 4, 1)) + Master(Skill(0, 5, 1)));
    EXPECT_THAT(errors, HasSubstr("Too many skills in university row"));
    // A master without skills and the other attributes isn't merely logged: the conversion throws.
    EXPECT_THROW(Assemble("<master ID='1'/>"), ArgumentError);
}

}  // namespace
}  // namespace game
