/*
 * Tests the upgrade window from its opening to the tap on its button, with panels that only write
 * down what is asked of them. The window picks a panel by the kind of thing shown, tells it the
 * subject, and has it draw the offer. A tap draws the offer again and upgrades only if the price
 * is still the one on the label. All panels write to one list in the fixture, so the order of
 * calls can be compared.
 */
#include <gmock/gmock.h>
#include <pugixml.hpp>

#include "config/bxml/BXmlDocument.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "progression/university/MasterySkillConfig.h"
#include "ui/WindowsFixture.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/upgrades/windows/UpgradeWinController.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {
namespace {

using testing::ElementsAre;

// Writes down what the window asks of it.
struct NotingPanel : UpgradeWinPanel {
    // The list belongs to the test and is held by reference, so it must outlive the window's use
    // of the panel.
    NotingPanel(UpgradeWinController& window, TagEnum ownKind, std::vector<std::string>& allNotes)
        : UpgradeWinPanel(window), kind(ownKind), notes(allNotes) {}
    void Note(const std::string& what) { notes.push_back(ToText(kind) + " " + what); }
    void SetSubject(const Subject& subject) override { Note("of " + ToText(subject.type)); }
    void UpdateUI(bool displayOnly) override {
        Note(displayOnly ? "displays" : "offers");
        // The window compares this label before and after a redraw, so changing price between taps
        // plays the part of a price that moved.
        upgradeWin.upgradeLabel->SetText(price);
    }
    void Upgrade() override { Note("upgrades"); }
    void Instant() override { Note("finishes"); }

    const TagEnum kind;
    std::vector<std::string>& notes;
    std::string price;
};

class UpgradeWinTest : public WindowsTest {
  protected:
    void SetUp() override {
        WindowsTest::SetUp();
        Main::Context().pm = PlayerModel::CreateForLocalPlayer();
        Main::Context().gameConfig = std::make_shared<GameConfig>();
        pugi::xml_document xml;
        xml.load_string(R"(<config><entity id="armory"><components><component type="EntityController"/></components>
            </entity></config>)");
        BXmlDocument document;
        document.Load(xml);
        // Has to come before InitOnceOnCreateNew, which needs the config of the armory's kind.
        EntityConfig::Use(EntityConfig::GetManyByXml(document.Root().FindChildren("entity")));
        armory = engine::SceneObject::Create("armory")->AddComponent<EntityController>();
        ASSERT_TRUE(armory->InitOnceOnCreateNew(TagEnum::armory));
        armory->pm = Main::pm();
    }
    void TearDown() override {
        errors.clear();  // texts and pictures aren't there
        WindowsTest::TearDown();
        EntityConfig::Use({});
        Main::ResetContext();
        GlobalVars::Reset();
    }
    void AddPanel(TagEnum kind) {
        WinMgr::upgradeWin()->AddPanel(kind, std::make_unique<NotingPanel>(*WinMgr::upgradeWin(), kind, notes));
    }
    static bool IsOpen() { return WinMgr::IsActive(WindowId::upgradeWin); }

    EntityController* armory = nullptr;
    std::vector<std::string> notes;
};

TEST_F(UpgradeWinTest, EachSortOfThingReachesItsOwnPanel) {
    const MasterySkillConfig skill;
    struct Case {
        TagEnum kind;
        std::function<void()> show;
        TagEnum type{};
    };
    using enum TagEnum;
    // Written with this-> because the using enum above brings TagEnum::armory into scope, which
    // hides the member of that name.
    EntityController& place = *this->armory;
    // Cases without a type expect the default value of TagEnum as their subject.
    const Case cases[] = {
        {wonder, [&] { WinMgr::ShowWorkWin(place); }},
        {wonder_replace, [&] { WinMgr::ShowWonderReplaceUpgradeWin(place, wonder_pyramid); }, wonder_pyramid},
        {troop, [&] { WinMgr::ShowTroopUpgradeWin(soldier, place, false); }, soldier},
        {spell, [&] { WinMgr::ShowSpellUpgradeWin(archer, place, false); }, archer},
        {coalition, [&] { WinMgr::ShowCoalitionUpgradeWin(CHINA, place, false); }, CHINA},
        {mastery_skill, [&] { WinMgr::ShowMasteryNodeUpgradeWin(skill, place); }},
    };
    for (const Case& each : cases) {
        const std::string kind = ToText(each.kind);
        AddPanel(each.kind);
        // The list is shared by all rounds, so it is emptied before each window opens.
        notes.clear();
        each.show();
        Wait(0.5);
        Tap("upgradeButton");
        // The first offer is drawn on opening, the second by the tap, which checks the price
        // before it upgrades. The price stays the same here, so one tap is enough.
        EXPECT_THAT(notes, ElementsAre(kind + " of " + ToText(each.type), kind + " offers", kind + " offers",
                                       kind + " upgrades"));
        // Closed with time to finish, so that the next kind opens a window of its own.
        WinMgr::Hide(WindowId::upgradeWin);
        Wait(0.5);
    }
}

TEST_F(UpgradeWinTest, ATapPaysOnlyThePriceThatWasShown) {
    auto panel = std::make_unique<NotingPanel>(*WinMgr::upgradeWin(), TagEnum::troop, notes);
    // Moving the unique_ptr passes on ownership but leaves the panel where it is, so this
    // reference stays valid while the window keeps the panel.
    std::string& price = panel->price;
    WinMgr::upgradeWin()->AddPanel(TagEnum::troop, std::move(panel));
    price = "[ff0000]100[-]";
    WinMgr::ShowTroopUpgradeWin(TagEnum::soldier, *armory, false);
    Wait(0.5);
    // Colour tags don't count as part of the price. 100 was shown, so the first tap at 120 only
    // redraws; the second finds 120 unchanged and pays, and the third pays too, as only the red is
    // new.
    for (const auto& [next, pays] : {std::pair{"120", false}, {"120", true}, {"[ff0000]120[-]", true}}) {
        price = next;
        Tap("upgradeButton");
        EXPECT_EQ(notes.back(), pays ? "troop upgrades" : "troop offers") << next;
        EXPECT_EQ(WinMgr::upgradeWin()->upgradeLabel->Text(), next);
    }
}

TEST_F(UpgradeWinTest, WhatIsOnlyLookedAtHasNoButtons) {
    AddPanel(TagEnum::troop);
    // Looking comes first, so the second round also shows that the buttons come back. A refresh
    // from outside must keep the mode the window was opened in, or it would bring the buttons to a
    // window meant for looking.
    for (const bool displayOnly : {true, false}) {
        WinMgr::ShowTroopUpgradeWin(TagEnum::soldier, *armory, displayOnly);
        EXPECT_EQ(notes.back(), displayOnly ? "troop displays" : "troop offers");
        EXPECT_EQ(WinMgr::upgradeWin()->upgradeButtonContainer->IsActiveSelf(), !displayOnly);
        WinMgr::RefreshUpgradeUI();  // a job in the city has ended
        EXPECT_EQ(notes.back(), displayOnly ? "troop displays" : "troop offers");
        EXPECT_EQ(WinMgr::upgradeWin()->upgradeButtonContainer->IsActiveSelf(), !displayOnly);
    }
}

TEST_F(UpgradeWinTest, OnceTheResearchHasFinishedOkOnlyCloses) {
    Main::pm()->m_stats.Set(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);  // such a player would be offered crowns
    AddPanel(TagEnum::troop);
    // Only sets the subject, without starting any research. By the time of the tap no slot is
    // taken, so the button has nothing to offer but closing.
    WinMgr::upgradeWin()->SetTroopNode(TagEnum::soldier, *armory, false);
    WinMgr::upgradeWin()->OnNoResearchSlotsAvailable();
    Wait(0.5);
    ASSERT_TRUE(WinMgr::IsAnyWindowOpen());
    Tap("doButton");
    Wait(0.5);
    EXPECT_FALSE(WinMgr::IsAnyWindowOpen());
}

// In the market, only the confirmed placement ends it.
TEST_F(UpgradeWinTest, TheWarningItselfDoesntEndTheDealOfTheNewAge) {
    GlobalVars::AgeUpDealHash = "deal";
    bool isBegun = false;
    // The button runs the given buy action, which here only sets a flag. The hash must outlast the
    // tap, since the action may still lead to a placement that is never confirmed.
    WinMgr::ShowAgeUpDealWarning({.displayName = "Fort", .buyLabel = "action_build", .buy = [&] { isBegun = true; }});
    Wait(0.5);
    Tap("doButton");
    EXPECT_TRUE(isBegun);
    EXPECT_EQ(GlobalVars::AgeUpDealHash, "deal");
}

}  // namespace
}  // namespace game
