/*
 * Holds what the windows of a war share: the colours of the sides, texts about players, the step
 * to the next base, actions, and counts of donations. Scout, PrepareAttack and PlayReplay ask
 * MayAct before they start, and OnGuardedTap puts the same question before any action given to it.
 * Work that runs later carries ids or copies instead of references to a base, and looks the base
 * up again if it needs one.
 */
#include "social/war/windows/WarUI.h"

#include <fmt/format.h>

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "battle/army/TroopConfig.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/BattleUI.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/flow/UtilWaits.h"
#include "core/text/CultureInfo.h"
#include "core/text/NumericFormatter.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "player/session/PlayerStatusModel.h"
#include "server/requests/ServerAttacks.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WorldWarHudController.h"
#include "social/war/windows/WorldWarWinController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/buildings/Age.h"

namespace game::WarUI {
namespace {

// Filled by position, so the colours must keep the order of SideLook's fields.
constexpr SideLook GOOD_LOOK = {
    {0.37f, 0.65f, 1}, {0, 0.25f, 0.37f, 0.82f}, {0.5f, 0.73f, 1}, {0.25f, 0.5f, 1}, "ww_nav_blue"};
constexpr SideLook BAD_LOOK = {{1, 0.5f, 0.37f}, {0.37f, 0, 0, 0.82f}, {1, 0.37f, 0.37f}, {1, 0, 0}, "ww_nav_red"};

// With numTroops 10 and numOffset 3, Taken gives 7 and WithoutResearch gives 10. The remaining
// rule asks the config of the troop's level, and a troop without one counts 0.
int32_t HousingOf(const TroopModel& troop, RoomRule rule) {
    if (rule == RoomRule::Taken) return troop.numTroops - troop.numOffset;
    if (rule == RoomRule::WithoutResearch) return troop.numTroops;
    const auto config = TroopConfig::GetLevelConfig(troop.troopType, troop.nation, troop.level);
    return config ? config->popValue : 0;
}

}  // namespace

const SideLook& LookOf(bool isGood) {
    return isGood ? GOOD_LOOK : BAD_LOOK;
}

// --- texts

std::string PlayerName(const std::string& name, int32_t playerId) {
    // The name is made safe before the colour markup goes around it; otherwise that markup would
    // go through SafeName as well.
    const std::string safe = BattleUI::SafeName(name);
    return playerId == Main::pm()->id() ? Extensions::Colorized(safe, UIMarkup::playerColor) : safe;
}

std::string NameOf(const WorldWarDotData& dot) {
    return PlayerName(dot.Player().name, dot.Player().id);
}

engine::Color NameColor(const WorldWarDotData& dot) {
    // The player's label keeps the default colour, because NameOf already puts the colour into the
    // text.
    return dot.IsPlayer() ? engine::Color() : LookOf(dot.IsGoodGuy()).name;
}

std::string AgeAndNation(int32_t age, const std::string& nation) {
    const TagEnum tag = Tag::GetTagFromString(nation, true);
    // An unknown nation, or one without a config, leaves just the age, with no dash.
    const bool hasNation = tag != TagEnum::DEFAULT && NationConfig::Get(tag);
    return Age::GetAgeName(age) + (hasNation ? " - " + NationConfig::GetDisplayName(tag) : "");
}

std::string LevelOf(const ClanMember& member) {
    return std::to_string(ClientModel::GetLevel(member.xp));
}

std::string Percent(float value) {
    // 47.26 becomes "47.3", and 99.96 becomes "100.0" and then "100". The ending is cut before
    // Localize, which may write the decimal point in another way.
    std::string text = fmt::format("{:.1f}", value);
    if (text.ends_with(".0")) text.resize(text.size() - 2);
    return CultureInfo::Current().Localize(text) + NumericFormatter::PercentSign();
}

void ShowCrest(engine::Image* crest, const Alliance* alliance) {
    // Without an alliance the crest keeps the picture it had.
    if (alliance) Extensions::SetUISpriteNameUsingXmlId(crest, alliance->info.GetCrestSpriteId());
}

// --- the next or previous base

void ShowArrows(const SideLook& look, engine::Image& next, engine::Image& back) {
    next.SetSpriteName(look.arrow);
    back.SetSpriteName(look.arrow);
}

void StepToNeighbour(const WorldWarDotData& dot, bool isForward) {
    // The id alone waits for the next frame. The base and the map are looked up there, as either
    // may be gone by then.
    Util::WaitForNextFrame([id = dot.Player().id, isForward] {
        const WorldWarDotData* next = WorldWarMgr::GetDot(WorldWarMgr::GetNeighbouringMember(id, isForward).id);
        WorldWarWinController* map = WinMgr::worldWarWin(Load::Never);
        // A side with one member has no other base, and zooming to the selected base again would unselect it.
        if (map && next && next->Player().id != id) map->ZoomToDot(*next);
    });
}

// --- actions

bool MayAct() {
    // PlayReplay sets the second flag, so a replay that is starting blocks further actions.
    return RailsMgr::ShouldAllowWorldWarAction() && !GlobalVars::isInReplayInitialization;
}

void OnGuardedTap(engine::SceneObject* button, const char* historyEvent, std::function<void()> action) {
    // The test runs at each tap, not when the button is wired, so the answer is current.
    Util::OnTap(button, historyEvent, [action = std::move(action)] {
        if (MayAct()) action();
    });
}

void Scout(const PlayerID& player) {
    constexpr float SECONDS = 2;
    if (!MayAct()) return;
    // The loading window covers the wait, and the map is hidden just before the scouting starts.
    // The player is copied, so the caller's reference needn't last for those 2 seconds.
    WinMgr::SetLoadingWinActive(true);
    Util::WaitSeconds(SECONDS, [player] {
        WinMgr::HideWorldWar();
        WorldWarMgr::ScoutPlayer(player);
    });
}

void PrepareAttack(const PlayerID& target) {
    if (!MayAct()) return;
    WinMgr::ShowBattlePrepWin(
        [id = target.id] {
            // Runs when the player goes on from the preparation window. If the base can't be found
            // by then, no attack is requested.
            if (const WorldWarDotData* dot = WorldWarMgr::GetBadGuyDot(id)) WorldWarMgr::RequestAttack(*dot);
        },
        MiscMessageMgr::GetWithLoc("battle_prep_desc"), false, false);
}

void PlayReplay(const std::shared_ptr<AttackHistoryData>& record, bool returnsToReport) {
    // If another battle is already loading, nothing would clear isInReplayInitialization.
    if (!record || record->replayId == 0 || !MayAct() || GlobalVars::inStartPlayerAttack) return;
    // Set before anything loads, so that MayAct already refuses a second tap.
    GlobalVars::isInReplayInitialization = true;
    WorldWarHudController* hud = WinMgr::worldWarHud(Load::Never);
    // Without a HUD the replay still starts, just without the reports screen.
    if (returnsToReport && hud) hud->ShowReportsScreen();
    Main::StartReplay(ServerHVMREST::GetReplay(*record), record, {}, true, false);
}

// --- how full a base is

Room CountDonated(const WorldWarDotData& dot, RoomRule rule) {
    Room room;
    for (const TroopModel& troop : dot.currentDonatedTroops) room.troops += HousingOf(troop, rule);
    // Taken counts the entries, the other rules add up their counts: entries of 3 and 2 give 2 by
    // the first and 5 by the others.
    if (rule == RoomRule::Taken)
        room.tactics = static_cast<int32_t>(dot.currentDonatedTroopSpells.size());
    else
        for (const SpellBucket& tactic : dot.currentDonatedTroopSpells) room.tactics += tactic.count;
    return room;
}

Room CountPending(const std::string& territoryName) {
    const PlayerStatusModel* status = Main::psm();
    // Before the status has arrived, nothing counts as pending.
    if (!status) return {};
    const int32_t* troops = status->pendingTroopDonationsByTerritoryAsPop.Find(territoryName);
    const int32_t* tactics = status->pendingTroopSpellDonationsByTerritory.Find(territoryName);
    // A territory that isn't in the table gives a null pointer, which counts as 0.
    return {troops ? *troops : 0, tactics ? *tactics : 0};
}

std::string RoomText(const char* textId, int32_t used, int32_t capacity) {
    // 19 of 20 shows both numbers; 20 of 20 is full, and so is a capacity of 0.
    return used < capacity ? MiscMessageMgr::GetWithLoc(textId, used, capacity)
                           : MiscMessageMgr::GetWithLoc("donated_full");
}

}  // namespace game::WarUI
