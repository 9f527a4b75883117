/*
 * Decides when several introductions may start, asks about notifications and collects the
 * promotion images to download. Most of the tutorial methods test their own conditions and then
 * give RailsMgr a rail together with the stat that belongs to it. Two methods can't always act at
 * once and call themselves again later: the notification question each second until the game is
 * idle, and the command post in the next frame while its rail runs.
 */
#include "liveops/rails/MainFirstTime.h"

#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/loading/MainContent.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GuideSettings.h"
#include "config/settings/MerchantSettings.h"
#include "config/settings/WarSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "content/texts/UtilLocale.h"
#include "core/flow/UtilWaits.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/quests/windows/QuestWinController.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "services/settings/ReminderSettings.h"
#include "social/war/WarSeasonButtonConfig.h"
#include "social/war/WorldWarMgr.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

// There has to be a player model, as it isn't tested here.
int32_t TutorialStat(TagEnum stat) {
    return Main::pm()->GetTotalStat(stat);
}

using SplashSizes = SmallerDictionary<std::string, int64_t>;  // by address

SplashSizes GatherPromoSplashes(const GameConfig& config) {
    SplashSizes splashes;
    // Entries are keyed by the specific address, and empty ones are skipped. If two promotions
    // share an address, the size that was added first is kept, so the order of the calls below
    // matters.
    const auto add = [&](std::string_view address, int64_t size) {
        const std::string specific = Util::GetSpecificSplashUrl(address);
        if (!specific.empty() && !splashes.ContainsKey(specific)) splashes.Set(specific, size);
    };
    if (GlobalVars::TravelingMerchantIsActive)
        add(GlobalVars::TravelingMerchantSplash, GlobalVars::TravelingMerchantSplashSize);
    for (const auto& promo :
         {config.supplyDropEventPromoConfig, config.treasurePassPromoConfig, config.ageUpDealConfig})
        if (promo) add(promo->GetSplashURL(), promo->bundleSize);
    if (const auto& button = GlobalVars::WarSeasonButtonConfig; button && button->enabled)
        add(button->IconSplashUrl, button->IconSplashSize);
    // The list holds pointers so that the three collections aren't copied.
    for (const auto* offers : {&config.saleConfigs, &config.promoConfigs, &config.conditionalSaleConfigs})
        for (const auto& [hash, promo] : *offers) add(promo->GetSplashURL(), promo->bundleSize);
    return splashes;
}

}  // namespace

bool Main::IsIdleGameState() {
    // The player model is read last in the result below, so it is needed only once the game is at
    // home, populated and not busy.
    const bool isBusy = GlobalVars::isInBattle() || GlobalVars::isInBattleCompletion() || GlobalVars::inMapEditorMode ||
                        GlobalVars::inPersistenceError || GlobalVars::isResetting();
    return State() == GamePlayState::Home && GlobalVars::isWorldFinishedPopulating && !isBusy && !pm()->IsInFTUE();
}

// After a start the day's offers, messages and introductions come first.
void Main::AskForNotificationPermission() {
    constexpr float PAUSE_SECONDS = 1;
    // Without a player the question is dropped and not scheduled again.
    if (!pm()) return;
    if (!IsIdleGameState() || WinMgr::IsAnyWindowOpen() || RailsMgr::IsEnabled())
        return Util::WaitSeconds(PAUSE_SECONDS, AskForNotificationPermission);
    // Builds the callback for a button: answer(true) switches all reminders on and answer(false)
    // switches them off.
    const auto answer = [](bool isOn) { return [isOn] { ReminderSettings::SwitchAll(isOn); }; };
    WinMgr::ShowGenericPopup(
        MiscMessageMgr::GetWithLoc("notif_popup_title"), MiscMessageMgr::GetWithLoc("notif_popup_body"), answer(true),
        MiscMessageMgr::GetWithLoc("notif_popup_ok"), answer(false), MiscMessageMgr::GetWithLoc("notif_popup_cancel"));
    PopupWinController::LetBackKeyRefuse();
}

void Main::DoCommandPostFtue() {
    // Waits until the building's own rail has ended, so that the stats read below include it.
    if (RailsMgr::RailId() == "command_post") return Util::WaitForNextFrame(DoCommandPostFtue);
    const auto post = TagQuery::First(TagEnum::command_post);
    if (!GlobalVars::CommandPostFtueEnabled || !post) return;
    constexpr TagEnum LOOT = TagEnum::STAT_FTUE_WORLD_WAR_COMMAND_POST_LOOT;
    constexpr TagEnum RUBIES = TagEnum::STAT_FTUE_WORLD_WAR_COMMAND_POST_LOOT_RUBIES;
    // A player who has seen the loot tutorial doesn't need the building's own.
    const int32_t seen = TutorialStat(LOOT) + TutorialStat(RUBIES);
    // If the loot tutorial was seen once and the one for rubies never, this adds 1. It has to
    // happen before the next check, which turns away players whose stat is still below 1.
    if (TutorialStat(TagEnum::STAT_FTUE_COMMAND_POST) < 1 && seen > 0)
        pm()->SimAdd(TagEnum::STAT_FTUE_COMMAND_POST, seen);
    if (!post->HasWorldWarLoot() || TutorialStat(TagEnum::STAT_FTUE_COMMAND_POST) < 1) return;
    // The loot rail goes first. If this call succeeds, the one for rubies isn't tried this time.
    if (RailsMgr::GoOnceIfIdle(LOOT, "command_post_war_loot")) return;
    if (TutorialStat(TagEnum::STAT_FTUE_WORLD_WAR_BATTLE_DAY_RUBIES_ONLY) >= 1 && post->HasRubies() &&
        GlobalVars::EnableAllianceCurrency)
        RailsMgr::GoOnceIfIdle(RUBIES, "command_post_war_loot_rubies");
}

void Main::DoAdvisorFtue() {
    if (GlobalVars::AdvisorEnabled && !WinMgr::IsPromoWinActive())
        RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_ADVISOR, "advisor");
}

void Main::DoEmissaryFtue() {
    // An emissary already on the map makes the introduction needless.
    if (RailsMgr::IsEnabled() || !pm() || !IsIdleGameState() || TagQuery::First(TagEnum::emissary)) return;
    const int32_t due = pm()->sm.GetAvailableFTUEEmissaryRewardData()["numEmissary"].ToInt();
    // With two due and one seen, the second rail starts. If none is due, the method ends here, as
    // the stat is at least 0. Only the numbers 1 and 2 have a rail.
    if (TutorialStat(TagEnum::FTUE_STAT_EMISSARY) >= due) return;
    if (due == 1) RailsMgr::GoOrQueue("emissary_ftue1");
    if (due == 2) RailsMgr::GoOrQueue("emissary_ftue2");
}

void Main::TryVideoAdsFTUE() {
    // Uses the same test as the videos themselves, so a player who can't get any isn't introduced
    // to them.
    if (QuestWinController::VideosEnabled()) RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_VIDEOS, "video_ads");
}

void Main::TryLearnedSpySkillFTUE() {
    // The skill must have been learned, and the player must take part in the world war and not
    // just observe.
    if (TutorialStat(TagEnum::TECH_SPY_LEVEL_1) > 0 && pm()->GetWorldWarPreference() && !WorldWarMgr::IsObserver())
        RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_SPY_SKILL, "spy_skill");
}

void Main::TrySpyWinFTUE() {
    RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_SPY_WIN, "spy_win");
}

void Main::GetPromoSplashes() {
    MainContext& main = Context();
    main.promoSplashManager.Download(GatherPromoSplashes(gameConfig()));
    const bool isPermitted = HasPermission(DownloadGate::event_loc);
    main.promoSplashManager.ChangePermission(isPermitted);
    // Without the permission the record of an earlier prompt is cleared.
    if (!isPermitted) main.havePromptedForEvent = false;
}

}  // namespace game
