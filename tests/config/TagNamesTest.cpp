/*
 * Checks that tag values and names map onto each other, and that expertise tags are found by
 * composing a name. The fixture hooks into the DBG console and keeps the error texts. A failed
 * lookup gives NULL_TAG and, unless squelched, one logged error, so tests compare both the result
 * and the collected messages.
 */
#include <gmock/gmock.h>

#include <fstream>

#include "config/tags/Tag.h"
#include "core/log/DBG.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct TagNamesTest : testing::Test {
    std::vector<std::string> errors;
    TagNamesTest() {
        DBG::Reset();
        DBG::SetConsole([this](DBG::LogSeverity severity, const std::string& text) {
            if (severity == DBG::ERROR) errors.push_back(text);
        });
    }
    // The console callback holds `this`, so DBG is reset before `errors` goes away.
    ~TagNamesTest() override { DBG::Reset(); }
};

TEST_F(TagNamesTest, EveryValueHasANameOfItsOwnThatLeadsBack) {
    for (size_t value = 0; value < TAG_COUNT; ++value) {
        const TagEnum tag{static_cast<uint16_t>(value)};
        ASSERT_FALSE(ToText(tag).empty()) << value;
        // Two values that shared a name couldn't both lead back, so this also proves the names
        // unique.
        ASSERT_EQ(Tag::GetTagFromString(ToText(tag)), tag) << ToText(tag);
    }
    EXPECT_EQ(Tag::GetStringFromTag(TagEnum::NULL_TAG), "NULL");
    EXPECT_EQ(Tag::GetStringFromTag(TagEnum{8705}), "NUM_TAGS");
    // One past NUM_TAGS gives an empty string and logs nothing.
    EXPECT_EQ(Tag::GetStringFromTag(TagEnum{8706}), "");
    EXPECT_THAT(errors, ElementsAre());
}

TEST_F(TagNamesTest, FixedValuesAndNamesThatDifferInCaseOnly) {
    // "gold" is 5515 and "GOLD" 5188, so a lookup that ignored case would mix them up.
    const std::pair<const char*, int> expected[] = {
        {"gold", 5515},        {"GOLD", 5188},
        {"BOOST", 160},        {"boost", 234},
        {"RESOURCE", 162},     {"resource", 3704},
        {"COALITION", 164},    {"coalition", 8006},
        {"Landmine_FX", 7864}, {"landmine_fx", 7865},
        {"town_hall", 70},     {"GEMS", 5202},
        {"DEFAULT", 6612},     {"MAX_MERCENARIES", 5173},
        {"none", 8704},
    };
    for (const auto& [name, value] : expected) EXPECT_EQ(static_cast<int>(Tag::GetTagFromString(name)), value) << name;
}

TEST_F(TagNamesTest, UnknownNameIsLoggedUnlessSquelched) {
    EXPECT_EQ(Tag::GetTagFromString("Gold", true), TagEnum::NULL_TAG);
    EXPECT_THAT(errors, ElementsAre());
    EXPECT_EQ(Tag::GetTagFromString("Gold"), TagEnum::NULL_TAG);
    EXPECT_EQ(Tag::GetTagFromString(""), TagEnum::NULL_TAG);
    EXPECT_THAT(errors, ElementsAre(HasSubstr("Missing tag lookup: Gold"), HasSubstr("Missing tag lookup: ")));
}

TEST_F(TagNamesTest, ExpertiseTagsFollowFromUnitAndNation) {
    EXPECT_EQ(Tag::BuildExpertiseHPTag(TagEnum::soldier, TagEnum::DEFAULT), TagEnum{8551});
    // The nation goes between unit and bonus in the name; DEFAULT leaves that part out.
    EXPECT_EQ(Tag::BuildExpertiseHPTag(TagEnum::soldier, TagEnum::JAPAN), TagEnum::EXPERTISE_SOLDIER_JAPAN_HP_BONUS);
    EXPECT_EQ(Tag::BuildExpertiseDamageTag(TagEnum::attack_heli, TagEnum::DEFAULT),
              TagEnum::EXPERTISE_ATTACK_HELI_DAMAGE_BONUS);
    EXPECT_THAT(errors, ElementsAre());
    EXPECT_EQ(Tag::BuildExpertiseDamageTag(TagEnum::soldier, TagEnum::KOREA), TagEnum::NULL_TAG);
    EXPECT_THAT(errors, ElementsAre(HasSubstr("Missing tag lookup: EXPERTISE_SOLDIER_KOREA_DAMAGE_BONUS")));
}

}  // namespace
}  // namespace game
