/*
 * Opens one window after another and has LookAt() examine each: buildings at their first and
 * highest level, troops, tactics, techs and some popups. Texts without enough room gather in the
 * fixture's list and are reported at the end, so one run names them all. The whole tour is
 * repeated for German, Spanish and English.
 */
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "gameserver/WindowPagesFixture.h"
#include "player/PlayerModel.h"
#include "progression/library/TechConfig.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityConfig.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/upgrades/UpgradeConfig.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {
namespace {

TEST_P(WindowPagesTest, AllTextsHaveRoom) {
    int pages = 0;
    for (const auto& [kind, config] : EntityConfig::All()) {
        if (!config->HasTag(TagEnum::building) || !config->upgradeHelperConfig) continue;
        for (const int level : {1, config->upgradeHelperConfig->GetMaxLevel()}) {
            WinMgr::ShowInfoWinSimple(kind, level);
            LookAt(WindowId::infoWin);
            ++pages;
        }
    }
    // Guards against a loop that finds nothing and so passes. Each kind of building adds two
    // pages, so more than 40 means at least 21 kinds.
    EXPECT_GT(pages, 40);
    const GameConfig& config = Main::gameConfig();
    for (const auto& [troop, maxLevel] : config.troopMaxLevels) {
        WinMgr::ShowTroopInfoWin(*TroopConfig::Get(troop), maxLevel, TagEnum::NULL_TAG, TagEnum::NULL_TAG);
        LookAt(WindowId::infoWin);
    }
    for (const auto& tactic : config.spells) {
        WinMgr::ShowSpellInfoWin(tactic->name, tactic->GetMaxLevel());
        LookAt(WindowId::infoWin);
    }
    for (const auto& [id, tech] : config.techs) {
        // A capstone has a window function of its own, but both open under the same window id, so
        // one look serves for both.
        tech->isCapstone ? WinMgr::ShowCapstoneInfoWin(*tech, 0, false) : WinMgr::ShowTechInfoWin(*tech);
        LookAt(WindowId::infoWin);
    }
    // One past the highest allowed age is the first that can only be announced.
    WinMgr::ShowComingSoonAgeWin(GlobalVars::GetMaximumAllowedAge() + 1);
    LookAt(WindowId::comingSoonAgeWin);
    Main::pm()->m_stats.Set(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);
    WinMgr::NotEnoughCrowns();
    LookAt(WindowId::okCancelWin);
    WinMgr::ShowMuseumResourcePopup(1000, 1000, TagEnum::RUBIES, {}, {});
    LookAt(WindowId::okCloseWin);
    WinMgr::ShowPickNameWin(false);
    LookAt(WindowId::pickNameWin);
    for (const std::string& text : cramped) ADD_FAILURE() << text;
    EXPECT_THAT(log, testing::Not(testing::HasSubstr("misc message")));
}

INSTANTIATE_TEST_SUITE_P(Languages, WindowPagesTest, testing::Values("de_DE", "es_ES", "en_US"));

}  // namespace
}  // namespace game
