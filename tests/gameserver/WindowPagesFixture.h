#pragma once

#include <cstdlib>
#include <set>

#include "ColdStartFixture.h"
#include "app/simulation/MainSimulation.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "content/texts/PreConfigLocMgr.h"
#include "engine/ui/TextFit.h"
#include "liveops/offers/OfferSync.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/upgrades/ExpandSelectionHelper.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {

// The sample game in each language, with the pages that a new player's taps don't reach.
class WindowPagesTest : public gameserver::ColdStartTest, public testing::WithParamInterface<std::string> {
  protected:
    void SetUp() override {
        ColdStartTest::SetUp();
        setenv("LC_ALL", GetParam().c_str(), 1);
        OfferSync::isTakingPart = false;  // their windows would come in between
        ASSERT_TRUE(StartGame()) << log;
        Main::pm()->id({Main::pm()->id(), "Ada"});  // or a window would ask for a name at some time
        for (int i = 0; i < 60; ++i) Frame();
        ASSERT_EQ(MiscMessageMgr::GetWithLoc("popup_yes") == "Yes", GetParam() == "en_US") << log;
        log.clear();
    }
    void TearDown() override {
        unsetenv("LC_ALL");
        OfferSync::isTakingPart = true;
        ColdStartTest::TearDown();
        LocMgr::Reset();
        PreConfigLocMgr::Reset();
        WinMgr::ResetState();
    }
    static void Pass(double seconds) {
        for (; seconds > 0; seconds -= 0.1) {
            // On a busy machine an answer takes its time.
            for (int tries = 0; tries < 20 && engine::Http::Running() > 0; ++tries) {
                engine::Http::Wait(0.1);
                engine::Http::Update();
            }
            engine::Http::Update();
            Frame(0.1);
        }
    }
    // For free, and with the experience for any age.
    static void AdvanceTo(int age) {
        EntityController& hall = *TagQuery::First(TagEnum::town_hall);
        if (age > 3)
            Main::pm()->SetNation(TagEnum::ROME);  // the window of nations would come again until one is chosen
        while (hall.GetLevel() < age) hall.InstantUpgrade();
        Main::pm()->AddNonPersistent(TagEnum::XP, 100'000'000);
        Pass(10);
        WinMgr::CloseUIs();
        GlobalMessage::ClearAll();
    }
    // For free, at one of a line of places outside the city.
    static EntityController& Build(TagEnum kind, int level, int place = 0) {
        EntityController& building = *EntityFactory::CreateEntityByConfig(kind, *Main::pm());
        building.SetLevel(level);
        building.FinalFactoryCall();
        building.ForcePosition({static_cast<float>(place - 6), 14, 0});
        Main::AddToSimulation(&building);
        Frame(0.2);
        return building;
    }
    static void ShowUpgradeOfWalls(int level) {  // of three in a row
        Build(TagEnum::wall, level, 0);
        Build(TagEnum::wall, level, 2);
        EntityController& wall = Build(TagEnum::wall, level, 1);
        auto& run = *wall.Get<ExpandSelectionHelper>();
        run.ExpandSelection();
        WinMgr::ShowUpgradeWin(run.GetAllSelected(), wall, false);
    }
    void LookAt(WindowId id) {
        Frame();
        ASSERT_TRUE(WinMgr::IsActive(id)) << static_cast<int>(id);
        for (std::string& text : engine::FindCrampedTexts(*WinMgr::GetWindow(id))) cramped.insert(std::move(text));
        WinMgr::Hide(id);
    }

    std::set<std::string> cramped;
};

}  // namespace game
