/*
 * Checks the banner of global messages, the toasts and the texts for times and resources. The
 * banner gathers lines and holds them back while the name of a new age is shown; toasts wait in a
 * queue and show one by one. The tests add messages, let time pass with Wait and read the text
 * back from the windows. The markup tests need no window and compare plain strings.
 */
#include "config/settings/PresentationSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Widgets.h"
#include "ui/WindowsFixture.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

class MessagesTest : public WindowsTest {
  protected:
    // Load::Never keeps the lookup from making the window, so reading the banner doesn't change
    // what is tested. No window and a hidden one both read as empty.
    static std::string Banner() {
        engine::SceneObject* window = WinMgr::globalMessageWin(Load::Never);
        return window && window->IsActiveSelf() ? window->GetComponentInChildren<engine::Label>(true)->Text() : "";
    }
    static std::string Toast() {
        engine::SceneObject* window = WinMgr::globalToasterMessageWin(Load::Never);
        return window ? window->FindDescendant("Label")->GetComponent<engine::Label>()->Text() : "";
    }
};

TEST_F(MessagesTest, TheBannerKeepsItsLastFiveLines) {
    for (int i = 1; i <= 7; ++i) GlobalMessage::Add(std::to_string(i));
    // A line equal to the last one isn't added again; if it were, 3 would have dropped out.
    GlobalMessage::Add("7");
    EXPECT_EQ(Banner(), "3[-]\n4[-]\n5[-]\n6[-]\n7[-]\n");
    Wait(2);
    // A new line starts the time anew: two seconds later the banner is still up, four after the
    // first lines came, and it is gone within three seconds of this one.
    GlobalMessage::Add("8");
    Wait(2);
    EXPECT_EQ(Banner(), "4[-]\n5[-]\n6[-]\n7[-]\n8[-]\n");  // its whole time ran again
    Wait(0.6);
    Wait(0.4);
    EXPECT_EQ(Banner(), "");
    GlobalMessage::Add("9");
    EXPECT_EQ(Banner(), "9[-]\n");
}

TEST_F(MessagesTest, LinesWaitForTheNameOfAnAge) {
    GlobalMessage::Add("lost");
    // Age 1 brings up no name, so the banner stays; age 5 does, and the line added after it has to
    // wait.
    GlobalMessage::AgeUp(1);
    EXPECT_EQ(Banner(), "lost[-]\n");
    GlobalMessage::AgeUp(5);
    GlobalMessage::ClearAll();  // clears the lines; the age's name still fades by itself
    GlobalMessage::Add("next");
    EXPECT_EQ(Banner(), "");
    EXPECT_TRUE(WinMgr::IsActive(WindowId::ageUpWin));
    Wait(6.1);
    Wait(0.4);
    EXPECT_FALSE(WinMgr::IsActive(WindowId::ageUpWin));
    EXPECT_EQ(Banner(), "next[-]\n");
}

TEST_F(MessagesTest, ToastsComeOneAfterTheOther) {
    for (const char* text : {"a", "b", "c"}) ToasterMessage::Add(text);
    EXPECT_EQ(Toast(), "a");
    Wait(0.4);  // it comes in
    // The text on show and those still waiting aren't queued twice, so c follows b and nothing
    // comes after it.
    ToasterMessage::Add("a");
    ToasterMessage::Add("b");
    Wait(GlobalVars::ToasterNotifTTLInSec);
    EXPECT_EQ(Toast(), "b");
    Wait(GlobalVars::ToasterNotifTTLInSec);
    EXPECT_EQ(Toast(), "c");
    Wait(GlobalVars::ToasterNotifTTLInSec);
    ToasterMessage::Add("d");
    EXPECT_EQ(Toast(), "d");
}

// A new start destroys their windows in the middle of what they show.
TEST_F(MessagesTest, BothGoOnAfterTheirWindowsAreGone) {
    GlobalMessage::AgeUp(5);
    ToasterMessage::Add("old");
    // Whatever the two were waiting for is gone with the windows. If they still waited for the
    // age's name or for the old toast to end, the new texts below wouldn't show at once.
    WinMgr::DestroyAll();
    GlobalMessage::Add("line");
    ToasterMessage::Add("new");
    EXPECT_EQ(Banner(), "line[-]\n");
    EXPECT_EQ(Toast(), "new");
}

TEST(UIMarkupTest, TimesShowTheirTwoLargestUnits) {
    const auto unit = [](const char* id) { return MiscMessageMgr::GetWithLoc(id); };
    const std::string w = unit("time_week"), d = unit("time_day"), h = unit("time_hour"), m = unit("time_minute"),
                      s = unit("time_second");
    // Fractions are cut, so 59.9 gives 59. The second unit is the one right below the first and is
    // left out when it is 0: 3601 shows one hour, not the odd second. Negative times aren't split
    // up.
    const std::pair<double, std::string> shortTimes[] = {
        {0, "0" + s},    {59.9, "59" + s}, {60, "1" + m},    {61, "1" + m + " 1" + s},    {3600, "1" + h},
        {3601, "1" + h}, {86400, "1" + d}, {-90, "-90" + s}, {90000, "1" + d + " 1" + h}, {3660, "1" + h + " 1" + m}};
    for (const auto& [seconds, text] : shortTimes) EXPECT_EQ(UIMarkup::GetTimeString(seconds), text) << seconds;
    // With true, each unit down to the second is written: 90061 is 86400 + 3600 + 60 + 1. Zero
    // gives no text, and without days the text starts with a space.
    EXPECT_EQ(UIMarkup::GetTimeString(0, true), "");
    EXPECT_EQ(UIMarkup::GetTimeString(90061, true), "1" + d + " 1" + h + " 1" + m + " 1" + s);
    EXPECT_EQ(UIMarkup::GetTimeString(3661, true), " 1" + h + " 1" + m + " 1" + s);
    EXPECT_EQ(UIMarkup::GetRoundedTimeString(58.5), "58" + s);
    EXPECT_EQ(UIMarkup::GetTimeStringSansSeconds(59), "");
    EXPECT_EQ(UIMarkup::GetTimeStringSansSeconds(9 * 86400), "1" + w + " 2" + d);
}

TEST(UIMarkupTest, TellsWhenATimesTextChanges) {
    // From 3700 to 3699 the text stays at one hour and one minute, while from 3660 to 3659 the
    // minute drops out. Below an hour the seconds show, so each of them counts.
    const std::tuple<int64_t, int64_t, bool> cases[] = {{100000, 99999, false}, {3700, 3699, false},
                                                        {3660, 3659, true},     {3599, 3598, true},
                                                        {86401, 86400, true},   {5, 5, false}};
    for (const auto& [before, after, changes] : cases)
        EXPECT_EQ(UIMarkup::HasTimeChangedEnoughToUpdateString(before, after), changes) << before;
}

TEST(UIMarkupTest, KnowsTheSignsOfResources) {
    // Signs and ids can't be derived from the tags' names, as crown and xp show. A tag that is no
    // resource has no sign.
    EXPECT_EQ(UIMarkup::GetResourceTextIcon(TagEnum::GEMS), "[crown]");
    EXPECT_EQ(UIMarkup::GetResourceTextIcon(TagEnum::collectible_type14), "[marble]");
    EXPECT_EQ(UIMarkup::GetResourceTextIcon(TagEnum::house), "");
    EXPECT_EQ(UIMarkup::GetResourceXmlId(TagEnum::FOOD, true), "food");
    EXPECT_EQ(UIMarkup::GetResourceXmlId(TagEnum::RUBIES, true), "ruby");
    EXPECT_EQ(UIMarkup::GetResourceXmlId(TagEnum::collectible_type2), "collectible_type2");
    EXPECT_EQ(UIMarkup::GetResourceXmlId(TagEnum::GOLDLARGE), "xp");
}

}  // namespace
}  // namespace game
