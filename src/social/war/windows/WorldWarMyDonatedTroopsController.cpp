/*
 * Shows what has been donated to the player's base in a war and lets the player give up single
 * troops. Open draws everything from one WorldWarDotData and keeps a plain list of what it drew,
 * which Follow compares with newer data to decide whether to draw again. A removal goes to the
 * server first. When the answer is DONE, OnRemoved takes the troop out of the local data and
 * redraws the panel if it is still open.
 */
#include "social/war/windows/WorldWarMyDonatedTroopsController.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/session/windows/BattleUI.h"
#include "battle/training/windows/UnitCardController.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerWar.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WorldWarWinController.h"
#include "ui/info/InfoWinTroopController.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilSpriteNames.h"

namespace game {
namespace {

const engine::TemplateComponent<WorldWarMyDonatedTroopsController> s_myDonated("WorldWarMyDonatedTroopsController");

}  // namespace

void WorldWarMyDonatedTroopsController::Init() {
    Util::OnTap(closeButton, "world_war_donated_close_click", [this] { Close(); });
    Object().SetActive(false);
}

void WorldWarMyDonatedTroopsController::OnEnable() {
    // The manager keeps this callback beyond the call, so it holds an engine::Ref instead of a
    // bare this and does nothing once the panel is gone.
    WinMgr::AddOpenedWindowWithAction(&Object(), [self = engine::Ref(this)] {
        if (self) self->Close();
    });
}

void WorldWarMyDonatedTroopsController::OnDisable() {
    WinMgr::RemoveOpenedWindow(&Object());
}

void WorldWarMyDonatedTroopsController::Close() {
    Util::DestroyChildren(*grid, true);
    Object().SetActive(false);
}

void WorldWarMyDonatedTroopsController::Open(const WorldWarDotData& dot) {
    Object().SetActive(true);
    // Follow compares against this list. Without it, each call would rebuild the tiles and throw
    // away a bubble that the player has just opened.
    m_shown = ListOf(dot);
    ShowTroops(dot);
    ShowTactics(dot);
    UpdateUI(dot);
    Extensions::SetUISpriteNameUsingXmlId(allianceSprite, Main::pm()->GetAllianceCrestSprite());
}

void WorldWarMyDonatedTroopsController::Follow(const WorldWarDotData& dot) {
    if (Object().IsActive() && ListOf(dot) != m_shown) Open(dot);
}

// Order counts: the same donations in another sequence compare as different. Tactics follow the
// troops with level 0 and no nation, as only their type matters here. Capacities are left out, so
// a change in them alone does not make Follow redraw.
WorldWarMyDonatedTroopsController::Donations WorldWarMyDonatedTroopsController::ListOf(const WorldWarDotData& dot) {
    Donations donations;
    for (const TroopModel& troop : dot.currentDonatedTroops)
        donations.emplace_back(troop.troopType, troop.level, troop.nation);
    for (const SpellBucket& tactic : dot.currentDonatedTroopSpells)
        donations.emplace_back(tactic.spellType, 0, TagEnum::NULL_TAG);
    return donations;
}

// Troops with the same picture share a tile with their number. Its info button explains the last one.
void WorldWarMyDonatedTroopsController::ShowTroops(const WorldWarDotData& dot) {
    SmallerDictionary<std::string, std::pair<int32_t, const TroopModel*>> kinds;
    for (const TroopModel& troop : dot.currentDonatedTroops) {
        // The picture is the key: of three troops, two that look alike share a tile marked 2 and
        // the third gets one marked 1.
        auto& kind = kinds.GetOrAdd(Util::GetUnitSpriteName(troop.troopType, troop.level, ToText(troop.nation)));
        ++kind.first;
        // Points into the dot's own list, which must stay unchanged until the tiles are built.
        kind.second = &troop;
    }
    Util::DestroyChildren(*grid, true);
    for (const auto& [picture, kind] : kinds) {
        InfoWinTroopController& tile = InfoWinTroopController::Add(*grid, *troopSlot, picture);
        tile.amountLabel->SetText(std::to_string(kind.first));
        tile.InitTroopModel(*kind.second);
        AddRemoval(tile.Object(), *kind.second);
    }
    noTroopsLabel->SetActive(dot.currentDonatedTroops.empty());
}

// A tap on a tile opens a bubble, whose button gives up one such troop.
void WorldWarMyDonatedTroopsController::AddRemoval(engine::SceneObject& tile, const TroopModel& troop) {
    engine::SceneObject* bubble = tile.FindDescendant("infoRemoveWin");
    Util::OnTap(&tile, "world_war_donated_troop_click", [bubble] { bubble->SetActive(!bubble->IsActiveSelf()); });
    // The handler owns a copy of the troop, since OnRemoved may change the list it came from
    // before the tap.
    Util::OnTap(tile.FindDescendant("removeButton"), "world_war_remove_donated_click", [this, bubble, troop] {
        bubble->SetActive(false);  // a second tap would give up another one
        Remove(troop);
    });
}

void WorldWarMyDonatedTroopsController::Remove(const TroopModel& troop) {
    const WorldWarDotData* own = WorldWarMgr::GetMyDotData();
    if (!own) return;
    // The war is noted at sending, and a success that arrives in another one is dropped: sent in
    // war 7 and answered in war 8, it changes nothing. A failure is reported only while the player
    // is at the peaceful home.
    const int32_t war = WorldWarMgr::GetWarID();
    ServerHVMREST::WorldWarRemoveDonatedTroops(
        war, WorldWarMgr::GetTerritoryID(own->position), troop, [self = engine::Ref(this), war, troop](int32_t status) {
            if (status == WarStatus::DONE && WorldWarMgr::GetWarID() == war) return OnRemoved(self.Get(), troop);
            if (status != WarStatus::DONE && Main::IsAtPeacefulHome())
                GlobalMessage::Add(MiscMessageMgr::GetWithLoc(
                    "worldwar_donate_error_server_error",
                    TroopConfig::GetDisplayName(troop.troopType, troop.nation, troop.level)));
        });
}

// Static, because the panel may be gone when the answer comes and the local data must be corrected
// even then. The player's data is looked up again, not carried over from the time of sending.
void WorldWarMyDonatedTroopsController::OnRemoved(WorldWarMyDonatedTroopsController* panel, const TroopModel& troop) {
    WorldWarDotData* own = WorldWarMgr::GetMyDotData();
    if (!own) return;
    auto& troops = own->currentDonatedTroops;
    const auto found = std::ranges::find_if(troops, [&troop](const TroopModel& other) {
        return other.troopType == troop.troopType && other.nation == troop.nation && other.level == troop.level;
    });
    // Removes a single entry even if several are equal, so of two identical troops one stays. With
    // no match nothing may be erased, as erasing end() is undefined.
    if (found != troops.end()) troops.erase(found);
    if (panel && panel->Object().IsActive()) panel->Open(*own);
    if (WorldWarWinController* map = WinMgr::worldWarWin(Load::Never)) map->UpdateSwapWin();
}

void WorldWarMyDonatedTroopsController::ShowTactics(const WorldWarDotData& dot) {
    SmallerDictionary<TagEnum, int32_t> kinds;
    for (const SpellBucket& tactic : dot.currentDonatedTroopSpells) ++kinds.GetOrAdd(tactic.spellType);
    Util::DestroyChildren(*strongholdGrid, true);
    for (const auto& [tactic, count] : kinds) {
        // The picture comes from the unit card for some tactics and from the spell at level 1 for
        // the others. These tiles get no AddRemoval, so tactics cannot be given up here.
        const std::string picture = Util::ShouldShowTroopFlagContainer(tactic) ? UnitCardController::GetPicture(tactic)
                                                                               : Util::GetSpellSpriteName(tactic, 1);
        InfoWinTroopController& tile = InfoWinTroopController::Add(*strongholdGrid, *troopSlot, picture);
        tile.amountLabel->SetText(std::to_string(count));
        tile.InitSpell(tactic, 1);
    }
    noTacticsLabel->SetActive(dot.currentDonatedTroopSpells.empty());
}

void WorldWarMyDonatedTroopsController::UpdateUI(const WorldWarDotData& dot) {
    // One count yields the room taken by troops and by tactics, and each is set against its own
    // total from the dot.
    const WarUI::Room given = WarUI::CountDonated(dot, WarUI::RoomRule::WithoutResearch);
    capacityLabel->SetText(
        MiscMessageMgr::GetWithLoc("worldwar_swap_donation_cap", given.troops, dot.totalDonatedTroops));
    strongholdCapacityLabel->SetText(
        MiscMessageMgr::GetWithLoc("stronghold_donation_cap", given.tactics, dot.totalDonatedTroopSpells));
}

}  // namespace game
