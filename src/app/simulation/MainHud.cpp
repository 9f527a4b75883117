/*
 * Copies the player's name, nation, level, trophies, stocks and shield from the models into the
 * HUD window. The text and sprite helpers remember in the shared context what they showed last and
 * return early while it is the same, whereas numbers are handed over on each call. updateHud runs
 * all of them and ends with the stocks, which updateHudResourceValues can also refresh alone.
 * Counting trophies writes lifetime quest stats as well, so an update does more than draw.
 */
#include <algorithm>
#include <utility>

#include <fmt/format.h>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/loading/WinMgrLoading.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/ApplicationHooks.h"
#include "core/UtilPlatform.h"
#include "core/io/UtilEncoding.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"
#include "engine/Math.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "player/session/PlayerStatusModel.h"
#include "ui/hud/HudWinController.h"
#include "ui/hud/MainHud.h"
#include "ui/manager/WinMgr.h"
#include "world/buildings/Age.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/ResourcePurchaseWinController.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// Brings the HUD up to date. It runs every frame, so it writes only what has changed.
namespace game {
namespace {

// The crest and the raw name together decide whether the label is rebuilt, so the costlier
// unescaping is done only after one of them has changed.
void ShowName(const PlayerModel& model, HudWinController& hud) {
    MainHudCache& last = Main::Context();
    fmt::memory_buffer crest;  // avoids an allocation in each frame
    // Outside an alliance the buffer stays empty, so leaving one differs from the remembered crest
    // and redraws the name.
    if (model.IsInAlliance()) fmt::format_to(std::back_inserter(crest), "{}", model.GetAllianceCrest());
    const std::string_view crestText(crest.data(), crest.size());
    const std::string name = model.GetShownName();
    if (crestText == last.lastCrestIcon && name == last.lastName) return;
    last.lastCrestIcon = crestText;
    // The name is remembered before it is unescaped, because the next call compares it with the
    // raw name again.
    last.lastName = name;
    std::string shown = Util::TotallyUnEscape(name);
    // With developer tools, a player "Ann" with id 7 and pid 3 is shown as "Ann(7,3)".
    if (Util::HasDeveloperTools()) shown = TextFormat::Format("{0}({1},{2})", shown, model.id(), Main::pid());
    hud.SetName(model.GetAllianceCrestIcon(), shown);
}

void ShowNation(const PlayerModel& model, HudWinController& hud) {
    MainHudCache& last = Main::Context();
    // Both values share one line of text, so a change of either rebuilds it.
    if (model.GetAge() == last.lastAge && model.GetNation() == last.lastNation) return;
    last.lastAge = model.GetAge();
    last.lastNation = model.GetNation();
    const std::string age = Age::GetAgeName(last.lastAge);
    const bool hasNation = last.lastNation != TagEnum::DEFAULT;
    // A nation "N" in an age "A" gives "N - A"; without a nation only "A" is left.
    hud.SetNation(hasNation ? NationConfig::GetDisplayName(last.lastNation) + " - " + age : age);
}

int32_t CountTrophies() {
    // The rating is cut, not rounded: 1234.9 counts as 1234. Without a status record the count is
    // 0.
    const int32_t trophies = Main::psm() ? engine::RoundTowardZero(Main::psm()->rating) : 0;
    if (!Main::ShouldSaveInBattle()) return trophies;
    if (QuestMgr::GetLifetimeStat(TagEnum::trophy_count) != trophies)
        QuestMgr::SetLifetimeStat(TagEnum::trophy_count, trophies);
    // With 1200 stored and 1250 trophies, 50 is added. After a fall to 1180 the difference is -20
    // and the stat keeps 1250.
    const int64_t gained = trophies - QuestMgr::GetLifetimeStat(TagEnum::tq_trophy_gain);
    if (gained > 0) QuestMgr::AddLifetimeStat(TagEnum::tq_trophy_gain, gained);  // the most ever reached
    return trophies;
}

void ShowLeague(const PlayerModel& model, HudWinController& hud) {
    std::string& last = Main::Context().lastLeagueSpriteName;
    const std::string sprite = model.GetLeagueSprite();
    if (sprite == last) return;
    last = sprite;
    hud.SetLeagueSprite(sprite);
}

// Shows the player's level, and celebrates a new one.
void ShowLevel(const PlayerModel& model, HudWinController& hud) {
    const int32_t level = model.GetLevel();
    // Set ahead of the returns below, so the number is right even while the celebration is held
    // back.
    hud.SetLevel(level);
    // While a city loads, each building adds its experience.
    if (!GlobalVars::isWorldFinishedPopulating || !Main::IsAtPeacefulHome()) return;
    int32_t& last = Main::Context().lastLevel;
    // A remembered level of 0 means that none has been noted yet, so the first one seen is only
    // stored. Going from 11 to 12 is new; a lower level is stored without a ribbon.
    const bool isNew = last > 0 && level > last && !model.IsInFTUE();
    // Leaving before the level is stored lets a later call find the same rise and celebrate it
    // once the windows are closed.
    if (isNew && WinMgr::IsAnyWindowActive()) return;  // the ribbon would cover it
    last = level;
    if (isNew) WinMgr::ShowLevelUpWin(MiscMessageMgr::GetWithLoc("player_level_up", level), {});
}

void ShowResources(HudWinController& window, const PlayerModel& model) {
    using Window = HudWinController;
    // The setters are passed as member pointers, so all three resources go through the same cap.
    const auto show = [&](TagEnum resource, auto setTarget, auto setMax) {
        // A stock above its limit is shown as full: 1200 with room for 1000 appears as 1000.
        const int32_t most = model.GetTotalMaxStat(resource);
        (window.*setTarget)(std::min(model.GetTotalStat(resource), most));
        (window.*setMax)(most);
    };
    show(TagEnum::GOLD, &Window::SetTargetGold, &Window::SetMaxGold);
    show(TagEnum::FOOD, &Window::SetTargetFood, &Window::SetMaxFood);
    show(TagEnum::OIL, &Window::SetTargetOil, &Window::SetMaxOil);
}

}  // namespace

void Main::updateHud(PlayerModel* model) {
    HudWinController* hud = WinMgr::hudWin();
    if (!model) return DBG::Log("[HUD ERROR] playerModel is null in updateHud", DBG::SEVERE);
    if (!hud) return DBG::Log("[HUD ERROR] HudWin is null in updateHud", DBG::SEVERE);
    ShowName(*model, *hud);
    ShowNation(*model, *hud);
    const int32_t trophies = CountTrophies();
    hud->SetBuilders(CitizenManager::GetNumCitizensAvailable(), CitizenManager::GetNumHousedCitizens());
    hud->SetXp(model->GetXPTowardsNextLevel(), model->GetXPForNextLevel());
    ShowLevel(*model, *hud);
    hud->SetTrophies(trophies);
    // The modifier lowers only the number shown, not the player's stat: 500 gems with a modifier
    // of 20 appear as 480.
    hud->SetGems(model->GetTotalStat(TagEnum::GEMS) - Context().gemModifier);
    ShowLeague(*model, *hud);
    updateHudResourceValues(*model);
    const PlayerStatusModel* status = psm();
    // An end time of 0 stands for no shield to show, be it hidden or without a status record.
    hud->SetShieldEndTime(!status || status->shieldHidden ? 0 : status->shieldEndTime);
}

// Looks up the HUD itself, since it can be called apart from updateHud, and does nothing while
// there is none.
void Main::updateHudResourceValues(PlayerModel& model) {
    HudWinController* hud = WinMgr::hudWin();
    if (!hud) return;
    ShowResources(*hud, model);
    if (GlobalVars::ResourcePurchaseActive && WinMgr::IsActive(WindowId::resourcePurchaseWin))
        WinMgr::resourcePurchaseWin()->UpdateUI();
}

void Main::SetLoadingScreenRetryText() {
    WinMgr::RegisterLoadingBar(60);
    WinMgr::SetLoadingTip(Application().GetMessageText("error_retrying_server"));
}

}  // namespace game
