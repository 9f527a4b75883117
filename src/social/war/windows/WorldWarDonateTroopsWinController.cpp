/*
 * Lets a player give troops and tactics to a base on the war map. Open gathers what the player
 * has, OpenTab picks the list, and FillRow fills the recycled rows, whose taps check the rules
 * before anything is sent. A sent donation is counted as pending in PlayerStatusModel, so that the
 * checks allow for it before the server replies. The answers go to free functions that carry a
 * WarDonation instead of the window, so they work after it has closed. They take the pending count
 * back, apply or undo the gift, and refresh whichever windows are there.
 */
#include "social/war/windows/WorldWarDonateTroopsWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/army/TroopSpellContainerHelper.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/tactics/SpellMgr.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/WarSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Grid.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "player/client/TroopDonations.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"
#include "server/requests/ServerWar.h"
#include "services/analytics/events/AllianceEvents.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WinMgrWar.h"
#include "social/war/windows/WorldWarWinController.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

template <class... Values>
void Tell(const char* textId, const Values&... values) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(textId, values...));
}

void TellRefusal(const char* textId) {
    GlobalMessage::Add(Extensions::Colorized(MiscMessageMgr::GetWithLoc(textId), UIMarkup::errorColor));
}

// The donation that was sent. By the time of its answer the window may show another base, and the war may be over.
struct WarDonation {
    int32_t warId, donorId;
    std::string territory;

    // False when nobody is logged in or another player is, in which case the answer must not touch
    // the current player's data.
    bool IsDonorHere() const { return Main::pm() && Main::pm()->id() == donorId; }
    // Looks the base up by name at the time of the answer instead of keeping a pointer. Callers
    // must expect null, as another war may have replaced the one donated to.
    WorldWarDotData* Base() const {
        return WorldWarMgr::GetWarID() == warId ? WorldWarMgr::GetDot(territory) : nullptr;
    }
};

int32_t PendingOf(const SmallerDictionary<std::string, int32_t>& counts, const std::string& territory) {
    const int32_t* count = counts.Find(territory);
    return count ? *count : 0;
}

// An answer may arrive after a new login, which has reset the counts. Then there is nothing to subtract.
template <class Counts, class Key>
void CountPending(Counts& counts, const Key& key, int32_t change) {
    // An addition may create the entry, a subtraction may not. Otherwise a late answer would leave
    // a count below zero, and CanDonate, which subtracts it, would find one troop more than the
    // player has.
    if (change > 0 || counts.ContainsKey(key)) counts.GetOrAdd(key) += change;
}

// Keeps three counts in step: by kind, by base, and by base in housing space. For a troop with
// numTroops 5, sending adds 1, 1 and 5, and the answer subtracts the same. Both calls must
// therefore get the same troop.
void CountPendingTroop(const WarDonation& donation, const TroopModel& troop, int32_t change) {
    PlayerStatusModel* status = Main::psm();
    if (!status) return;
    CountPending(status->pendingTroopDonationsByType, troop.troopType, change);
    CountPending(status->pendingTroopDonationsByTerritory, donation.territory, change);
    CountPending(status->pendingTroopDonationsByTerritoryAsPop, donation.territory, change * troop.numTroops);
}

void RefreshAfterDonation(const std::string& territory) {
    // A refresh should not bring up a window, so each is fetched with Load::Never and skipped when
    // null.
    if (WorldWarWinController* map = WinMgr::worldWarWin(Load::Never)) {
        map->UpdateSwapWin();
        map->UpdateSlot(territory);
    }
    WinMgr::UpdateWorldWarHudRetrainButton();
    if (WorldWarDonateTroopsWinController* window = WinMgr::worldWarDonateTroopsWin(Load::Never))
        if (window->IsShown()) window->OnArmyChanged();
}

// Returns true if the troop was taken out of its camp.
bool OnTroopAnswer(const WarDonation& donation, const TroopModel& troop, int32_t status) {
    if (!donation.IsDonorHere()) return false;
    // Done before the status is looked at, because the donation is no longer pending whether it
    // was accepted or refused.
    CountPendingTroop(donation, troop, -1);
    PlayerModel& donor = *Main::pm();
    if (status != WarStatus::DONE && Main::IsAtPeacefulHome())
        Tell(status == WarStatus::DONOR_VERSION ? "trooprequest_version" : "worldwar_donate_error_server_error",
             TroopConfig::GetDisplayName(troop.troopType, troop.nation, donor.GetTroopLevel(troop.troopType)));
    // The camp is touched only after the server has agreed. Unless a troop was really taken from
    // it, nothing below is counted, refunded or saved.
    const bool isGiven = status == WarStatus::DONE && TroopDonations::TakeFromCamp(troop.troopType);
    if (isGiven) {
        TroopDonations::Count(donor, troop);
        if (donor.IsInAlliance()) Analytics::GetEvent<AllianceUserEvent>().DonateWarTroops(donor.GetClanId2());
        // Added locally so that the base's used space and the donor's own total are right in the
        // refresh below, without asking the server again.
        if (WorldWarDotData* base = donation.Base()) base->currentDonatedTroops.push_back(troop);
        donor.AddToRetrainArmy(troop);
        TroopDonations::Refund(donor, troop.troopType);
        Main::SavePlayerModel();
    }
    // Runs after a refusal too, since the pending counts have changed and the cells depend on
    // them.
    RefreshAfterDonation(donation.territory);
    return isGiven;
}

// A tactic in the army stays in the inventory until a battle uses it.
int32_t CountDonatable(TagEnum tactic) {
    const auto stronghold = TagQuery::First(TagEnum::stronghold);
    const auto* tactics = stronghold ? stronghold->Get<TroopSpellContainerHelper>() : nullptr;
    const int32_t inArmy = tactics ? tactics->CountActive(tactic) : 0;
    // An army may still hold one that was given away, as that was possible once.
    return std::max(0, Main::player()->GetInventoryCountByTroopSpellType(tactic) - inArmy);
}

void TellTacticRefusal(TagEnum tactic, int32_t status) {
    const std::string name = SpellMgr::GetDisplayName(tactic);
    if (status == WarStatus::DONOR_VERSION) return Tell("troopspellrequest_version", name);
    if (status == WarStatus::NO_WAR_LAYOUT) return Tell("troopspellrequest_war_layout", name);
    // Any other status gets the general message with the code appended.
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("worldwar_donate_troopspells_error", name) +
                       MiscMessageMgr::GetWithLoc("status_code_prefix", status));
}

void OnTacticAnswer(const WarDonation& donation, TagEnum tactic, int32_t status) {
    if (!donation.IsDonorHere()) return;
    if (Main::psm()) CountPending(Main::psm()->pendingTroopSpellDonationsByTerritory, donation.territory, -1);
    PlayerModel& donor = *Main::pm();
    if (status != WarStatus::DONE) {
        // DonateTactic has already called DoDonateTroopSpell before sending, so a refusal has to
        // undo it. This comes before the refresh, so that the cells show the restored count.
        Main::player()->UndoDonateTroopSpell(tactic);
        if (Main::IsAtPeacefulHome()) TellTacticRefusal(tactic, status);
        return RefreshAfterDonation(donation.territory);
    }
    if (WorldWarDotData* base = donation.Base()) base->currentDonatedTroopSpells.push_back({tactic, 1});
    const auto stronghold = TagQuery::First(TagEnum::stronghold);
    // The stronghold is looked up again, as it may no longer be there when the answer comes.
    if (auto* tactics = stronghold ? stronghold->Get<TroopSpellContainerHelper>() : nullptr)
        tactics->DonateTroopSpell(tactic);
    QuestMgr::AddLifetimeStat(TagEnum::donate_troop_spell, 1);
    if (donor.IsInAlliance()) Analytics::GetEvent<AllianceUserEvent>().DonateWarTroopSpell(donor.GetClanId2());
    Main::SavePlayerModel();
    RefreshAfterDonation(donation.territory);
}

}  // namespace

// --- the window

void WorldWarDonateTroopsWinController::Init() {
    constexpr int BUFFERED_ROWS = 4;
    Util::OnTap(closeButton, "world_war_donate_close_click", [this] { Close(); });
    m_donatableTroops = GlobalVars::DonatableTroopsWW;
    // The row must have its slots before the scroller receives it as the template; FillRow later
    // reaches them by child index.
    for (size_t i = 0; i < SLOTS_PER_ROW; ++i) engine::AddChild(*rowObj, slot->Object())->SetActive(true);
    m_infScroller.OnCellActivated = [this](int row, engine::SceneObject& rowObject) { FillRow(row, rowObject); };
    m_infScroller.Init(*container, *rowObj, BUFFERED_ROWS, 0, "troopSpells");
    sortMenu->Init(*sortDropdownLabel, [this] { Sort(); });
    Util::OnTap(&troopsTab->Object(), "world_war_donate_troops_tab", [this] { OpenTab(false); });
    Util::OnTap(&strongholdTab->Object(), "world_war_donate_tactics_tab", [this] { TryOpenStronghold(); });
    Util::OnTap(sortDropdownButton, "world_war_sort_menu_click",
                [this] { Util::SetActive(sortMenu, !sortMenu->Object().IsActiveSelf()); });
}

void WorldWarDonateTroopsWinController::Open(const std::string& territoryName) {
    m_territoryName = territoryName;
    // Must come before OpenTab, because the cells read their counts from TroopMgr.
    TroopMgr::GatherTroops();
    m_donatableTroopSpells.clear();
    // Tests the whole inventory, not CountDonatable, so a tactic that is entirely in the army is
    // still listed and a tap can explain why it cannot be given.
    for (const auto& [tactic, count] : Main::player()->GetTroopSpellInventory())
        if (count > 0 && Util::IsTroopSpellWWDonatable(tactic)) m_donatableTroopSpells.push_back(tactic);
    // Cleared before the menu is reset, because Sort, the menu's callback, chooses its list by
    // this flag.
    m_isStronghold = false;
    sortMenu->Reset();
    OpenTab(false);
}

// Switches to another base but keeps the gathered troops, the tactics list and the chosen order.
// It goes back to the troops tab, as the new base may have no room for tactics.
void WorldWarDonateTroopsWinController::UpdateTerritory(const std::string& territoryName) {
    m_territoryName = territoryName;
    OpenTab(false);
}

// Looked up on each use, so the window holds no pointer to a base that a new war could replace.
// Null if there is no such base.
WorldWarDotData* WorldWarDonateTroopsWinController::Base() const {
    return WorldWarMgr::GetDot(m_territoryName);
}

// --- tabs and the list

void WorldWarDonateTroopsWinController::OpenTab(bool isStronghold) {
    // Set first: the list chosen by Kinds and the slots drawn at the end depend on it.
    m_isStronghold = isStronghold;
    Util::SetActive(sortMenu, false);
    troopsTab->SetNormalSprite(isStronghold ? "tab" : "tab_active");
    strongholdTab->SetNormalSprite(isStronghold ? "tab_active" : "tab");
    strongholdEmptyLabel->SetActive(isStronghold && m_donatableTroopSpells.empty());
    const WorldWarDotData* base = Base();
    ownerLabel->SetText(base ? base->Name() : std::string());
    sortMenu->UpdateSorting(isStronghold);
    UpdateCapacityLabel();
    UpdateSlots(true);
}

// Needs a stronghold of the player's own and a base with places for tactics; each lack has its own
// message. A tap on the tab that is already open does nothing.
void WorldWarDonateTroopsWinController::TryOpenStronghold() {
    if (!TagQuery::First(TagEnum::stronghold)) return TellRefusal("troopspellrequest_no_stronghold");
    const WorldWarDotData* base = Base();
    if (!base || base->totalDonatedTroopSpells <= 0) return TellRefusal("troopspellrequest_no_stronghold_ally");
    if (!m_isStronghold) OpenTab(true);
}

void WorldWarDonateTroopsWinController::Sort() {
    const auto order = sortMenu->Current();
    // Reorders the list itself, so later redraws and newly scrolled rows keep the order.
    TroopComparer().Sort(Kinds(), m_isStronghold, order.sort, order.isAscending);
    UpdateSlots(m_isStronghold);
}

void WorldWarDonateTroopsWinController::UpdateSlots(bool resetToOrigin) {
    // Rounds up, so a part-filled last row still counts. If SLOTS_PER_ROW were 4, 9 kinds would
    // give (9 + 3) / 4 = 3 rows and 8 would give 11 / 4 = 2.
    m_infScroller.SetNumTotalCells(static_cast<int>((Kinds().size() + SLOTS_PER_ROW - 1) / SLOTS_PER_ROW));
    m_infScroller.Update(resetToOrigin);
}

// Gathers again before drawing, or the cells would show the counts from before the donation.
void WorldWarDonateTroopsWinController::OnArmyChanged() {
    TroopMgr::GatherTroops();
    UpdateSlots(false);
    UpdateCapacityLabel();
}

void WorldWarDonateTroopsWinController::UpdateCapacityLabel() {
    const WorldWarDotData* base = Base();
    if (!base) return;
    // Shows confirmed donations only. CanDonate adds the pending ones, so it can refuse while the
    // label still shows room.
    const WarUI::Room given = WarUI::CountDonated(*base, WarUI::RoomRule::Taken);
    troopsCapacityLabel->SetText(
        MiscMessageMgr::GetWithLoc("worldwar_swap_donation_cap", given.troops, base->totalDonatedTroops));
    strongholdCapacityLabel->SetText(
        MiscMessageMgr::GetWithLoc("worldwar_swap_donation_cap", given.tactics, base->totalDonatedTroopSpells));
}

void WorldWarDonateTroopsWinController::FillRow(int row, engine::SceneObject& rowObject) {
    const std::vector<TagEnum>& kinds = Kinds();
    for (size_t i = 0; i < SLOTS_PER_ROW; ++i) {
        engine::SceneObject* child = rowObject.Child(static_cast<int>(i));
        const size_t index = static_cast<size_t>(row) * SLOTS_PER_ROW + i;
        // Rows are reused, so a slot past the end has to be hidden and one within it shown again.
        // With 4 slots, row 2 begins at index 8; for 9 kinds only its first slot is visible.
        child->SetActive(index < kinds.size());
        if (index >= kinds.size()) continue;
        auto& cell = *child->GetComponent<DonateTroopsSlotController>();
        m_isStronghold ? InitTroopSpellSlot(cell, kinds[index]) : InitSlot(cell, kinds[index]);
    }
}

void WorldWarDonateTroopsWinController::InitSlot(DonateTroopsSlotController& cell, TagEnum troop) {
    const PlayerModel& player = *Main::pm();
    const int32_t level = player.GetTroopLevel(troop);
    const auto config = TroopConfig::GetLevelConfig(troop, level);
    cell.troopType = troop;
    // The space the troop takes after the player's research: 5 less a bonus of 1 gives 4.
    cell.troopPop = (config ? config->popValue : 0) - player.GetTotalStat(Util::GetTechPopBonusStat(troop));
    cell.slotImage->ShowUnit(troop, level);
    cell.nameLabel->SetText(TroopConfig::GetDisplayName(troop, player.GetNation(), level));
    cell.countLabel->SetText("[x]" + std::to_string(TroopMgr::GetTroopCount(troop)));
    cell.roomLabel->SetText(MiscMessageMgr::GetWithLoc("donate_troops_room", cell.troopPop));
    cell.ShowDonatable(CanDonate(troop, cell.troopPop, false));
    // Checked again on the tap, this time with messages, because the base or the pending counts
    // may have changed since the cell was drawn.
    Util::OnTap(&cell.Object(), "world_war_donate_troop_click", [this, troop, housing = cell.troopPop] {
        if (CanDonate(troop, housing, true)) DonateTroop(troop);
    });
}

void WorldWarDonateTroopsWinController::InitTroopSpellSlot(DonateTroopsSlotController& cell, TagEnum tactic) {
    cell.troopType = tactic;
    // A tactic takes one place whatever its kind, so no room text is shown.
    cell.troopPop = 1;
    cell.slotImage->ShowTactic(tactic, 1);
    cell.nameLabel->SetText(SpellMgr::GetDisplayName(tactic));
    cell.countLabel->SetText("[x]" + std::to_string(CountDonatable(tactic)));
    cell.roomLabel->SetText({});
    cell.ShowDonatable(CanDonateTroopSpell(tactic, false));
    Util::OnTap(&cell.Object(), "world_war_donate_tactic_click", [this, tactic] {
        // The popup can outlive this window, so its callback captures nothing and fetches the
        // window anew. The player may pick another tactic there than the one tapped, which is why
        // DonateTactic repeats the check.
        if (CanDonateTroopSpell(tactic, true))
            WinMgr::ShowArmyMarkerDonateWin(tactic, m_donatableTroopSpells, [](TagEnum chosen) {
                if (auto* window = WinMgr::worldWarDonateTroopsWin(Load::Never)) window->DonateTactic(chosen);
            });
    });
}

// --- donating

bool WorldWarDonateTroopsWinController::CanDonate(TagEnum troop, int32_t housing, bool printErrors) const {
    const WorldWarDotData* base = Base();
    const PlayerStatusModel* status = Main::psm();
    // Returns without a message even when errors are wanted, as there is no base or status to
    // judge by.
    if (!base || !status) return false;
    const int32_t* pendingOfType = status->pendingTroopDonationsByType.Find(troop);
    // Donations on their way use up space too. With 30 places, 17 taken and 5 pending, 8 are left:
    // a troop of 8 fits, one of 9 does not.
    const int32_t taken = WarUI::CountDonated(*base, WarUI::RoomRule::Taken).troops +
                          PendingOf(status->pendingTroopDonationsByTerritoryAsPop, m_territoryName);
    // How many of the base's troops came from this player, found by donorId; the limit below is
    // per donor and base.
    const auto own =
        static_cast<int32_t>(std::ranges::count(base->currentDonatedTroops, Main::pm()->id(), &TroopModel::donorId));
    const char* reason = nullptr;
    // The first rule that fails gives the only message. With 3 troops and 3 pending, 0 remain, and
    // the player is told of that even if the base is full as well.
    if (TroopMgr::GetTroopCount(troop) - (pendingOfType ? *pendingOfType : 0) < 1)
        reason = "worldwar_donate_error_dont_have_any";
    else if (base->totalDonatedTroops - taken < housing)
        reason = "worldwar_donate_error_no_room";
    else if (own + PendingOf(status->pendingTroopDonationsByTerritory, m_territoryName) >=
             GlobalVars::MAX_TROOP_DONATIONS)
        reason = "worldwar_donate_error_max_donate";
    if (reason && printErrors) {
        const PlayerModel& player = *Main::pm();
        Tell(reason, TroopConfig::GetDisplayName(troop, player.GetNation(), player.GetTroopLevel(troop)));
    }
    return !reason;
}

bool WorldWarDonateTroopsWinController::CanDonateTroopSpell(TagEnum tactic, bool printErrors) const {
    const WorldWarDotData* base = Base();
    const PlayerStatusModel* status = Main::psm();
    if (!base || !status || !TagQuery::First(TagEnum::stronghold)) return false;
    const bool hasAny = CountDonatable(tactic) > 0;
    // Counted in entries, not housing: 3 places with 1 given and 1 pending leave 1, which is
    // enough.
    const int32_t room = base->totalDonatedTroopSpells - static_cast<int32_t>(base->currentDonatedTroopSpells.size()) -
                         PendingOf(status->pendingTroopSpellDonationsByTerritory, m_territoryName);
    // If the inventory has some but none can be given, the army holds them all, and that gets its
    // own message.
    if (printErrors && !hasAny)
        Tell(Main::player()->GetInventoryCountByTroopSpellType(tactic) > 0 ? "worldwar_donate_error_in_army"
                                                                           : "alliance_gifting_fail_wondercd",
             SpellMgr::GetDisplayName(tactic));
    // Only asked when the player has one to give, so a tap brings at most one message.
    if (printErrors && hasAny && room < 1) Tell("worldwar_donate_error_no_room_troopspells");
    return hasAny && room >= 1;
}

// Sends the housing space that research saves separately. A base with such research of its own subtracts its own
// savings, so it gets the full space.
void WorldWarDonateTroopsWinController::DonateTroop(TagEnum kind) {
    const PlayerModel& player = *Main::pm();
    const int32_t level = player.GetDonateLevel(kind), saved = player.GetTotalStat(Util::GetTechPopBonusStat(kind));
    const auto config = TroopConfig::GetLevelConfig(kind, level);
    const int32_t housing = config ? config->popValue : 0;
    // With a popValue of 5 and 1 saved, a base without a deduction gets 4 and 1, and a base with
    // one gets 5 and 1. Base() is used without a test because the tap handler calls CanDonate
    // first, which fails on a missing base.
    TroopModel troop(kind, level, player.GetNation(),
                     Base()->GetTroopSpaceDeduction(kind) <= 0 ? housing - saved : housing, saved);
    // CanDonate counts a player's gifts by this id, so it must be set before the troop is sent and
    // later added to the base.
    troop.donorId = player.id();
    const WarDonation donation{WorldWarMgr::GetWarID(), player.id(), m_territoryName};
    // Counted before sending, so that the redraw below and a quick second tap already allow for
    // this troop.
    CountPendingTroop(donation, troop, 1);
    // The callback holds copies of the donation and the troop and no pointer to the window, so the
    // answer can be handled after it closes.
    ServerHVMREST::WorldWarDonateTroop(
        donation.warId, WorldWarMgr::GetTerritoryID(m_territoryName), troop,
        [donation, troop](int32_t status) { return OnTroopAnswer(donation, troop, status); });
    UpdateSlots(false);
}

void WorldWarDonateTroopsWinController::DonateTactic(TagEnum tactic) {
    // Also makes sure that the player status exists, which the pending count below uses without a
    // test.
    if (!CanDonateTroopSpell(tactic, false)) return;
    const WarDonation donation{WorldWarMgr::GetWarID(), Main::pm()->id(), m_territoryName};
    // Applied before the request, unlike a troop, which leaves its camp only on success;
    // OnTacticAnswer undoes it if the server refuses.
    Main::player()->DoDonateTroopSpell(tactic);
    CountPending(Main::psm()->pendingTroopSpellDonationsByTerritory, m_territoryName, 1);
    ServerHVMREST::WorldWarDonateTroopSpell(
        donation.warId, WorldWarMgr::GetTerritoryID(m_territoryName), {tactic, 1},
        [donation, tactic](int32_t status) { OnTacticAnswer(donation, tactic, status); });
    UpdateSlots(true);
}

REGISTER_WINDOW(WorldWarDonateTroopsWinController);

}  // namespace game
