/*
 * Fills the panel for the selected war base and carries out what the player can do from it: donate
 * to an ally, request troops, or edit the base. UpdateSwapWin stores the selection through SetDot;
 * the tap handlers read it back later with Dot() and do nothing if it is null. The player's own
 * base and an ally's base have separate containers, filled by ShowOwn and ShowAlly. Both compare
 * the room taken, pending donations included, with the base's two limits, one for troops and one
 * for tactics.
 */
#include "social/war/windows/WorldWarSwapWinController.h"

#include "app/Main.h"
#include "battle/session/windows/BattleUI.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/UtilTextFilters.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerWar.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WinMgrWar.h"
#include "social/war/windows/WorldWarDotController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/layout/LayoutEditor.h"

namespace game {
namespace {

const engine::TemplateComponent<WorldWarSwapWinController> s_warSwapWin("WorldWarSwapWinController");

// How much of a base's room is taken, with what is on its way.
WarUI::Room TakenRoom(const WorldWarDotData& dot, WarUI::RoomRule rule) {
    // Troops and tactics are summed separately: 20 troops given and 5 pending make 25, whatever
    // the tactics are. The rule affects only the given part.
    const WarUI::Room given = WarUI::CountDonated(dot, rule), pending = WarUI::CountPending(dot.position);
    return {given.troops + pending.troops, given.tactics + pending.tactics};
}

}  // namespace

// The handlers are bound once and look up the selection when they fire, so they need no rebinding
// when another base is selected. The panel stays hidden until UpdateSwapWin finds a base to show.
void WorldWarSwapWinController::Init() {
    InitBase("WorldWarSwapWinController_spyButton_click");
    myDonatedTroops->Init();
    Object().SetActive(false);
    Util::OnTap(&donateButton->Object(), "world_war_donate_click", [this] { Donate(); });
    Util::OnTap(requestButton, "world_war_view_donated_click", [this] {
        const WorldWarDotData* dot = Dot();
        if (!dot) return;
        WinMgr::HideChatWin();
        myDonatedTroops->Open(*dot);
    });
    WarUI::OnGuardedTap(editBaseButton, "world_war_edit_base_click", [] {
        WinMgr::HideWorldWar();
        LayoutEditor::StartMapEditorMode(true, true);
    });
    // Submitting the text field and tapping the send button both end in SubmitRequest, so its
    // checks cover either way.
    requestInput->OnSubmitted().Add({this, [this](engine::InputField*) { SubmitRequest(); }});
    Util::OnTap(sendRequestButton, "world_war_request_click", [this] { SubmitRequest(); });
}

void WorldWarSwapWinController::UpdateSwapWin(WorldWarDotController* selected) {
    SetDot(selected);
    const WorldWarDotData* dot = Dot();
    Object().SetActive(dot != nullptr);
    // This has to come before the return below, or the list of donated troops would stay open once
    // nothing is selected.
    if (!dot || !dot->IsPlayer()) myDonatedTroops->Close();
    if (!dot) return;
    if (dot->IsPlayer()) myDonatedTroops->Follow(*dot);
    ShowOwner(*dot);
    ShowBuffs(*dot);
    ownContainer->SetActive(dot->IsPlayer());
    // For an enemy base both containers stay hidden, and neither ShowOwn nor ShowAlly runs.
    allyContainer->SetActive(dot->IsGoodGuy() && !dot->IsPlayer());
    Util::SetActive(scoutButton, !dot->IsPlayer());
    if (dot->IsPlayer())
        ShowOwn(*dot);
    else if (dot->IsGoodGuy())
        ShowAlly(*dot);
    UpdateSpyButton();
}

void WorldWarSwapWinController::ShowOwn(const WorldWarDotData& dot) {
    const WarUI::Room taken = TakenRoom(dot, WarUI::RoomRule::Taken);
    // Full means that both limits are reached: 30 of 30 troops with 1 of 2 tactics still has room.
    // With a tactics limit of 0 the troops alone decide.
    const bool isFull = taken.troops >= dot.totalDonatedTroops && taken.tactics >= dot.totalDonatedTroopSpells;
    requestLimitLabel->SetText(
        isFull ? MiscMessageMgr::GetWithLoc("donated_full")
               : MiscMessageMgr::GetWithLoc("worldwar_swap_donation_cap", taken.troops, dot.totalDonatedTroops));
    // Left alone while the field is selected, because a refresh would otherwise overwrite what the
    // player is typing.
    if (!requestInput->IsSelected()) requestInput->SetValue(dot.donateMessage);
    if (dot.donateMessage.empty()) nameLabel->SetColor({0, 1, 0});  // green until the player has written a request
}

void WorldWarSwapWinController::ShowAlly(const WorldWarDotData& dot) {
    const WarUI::Room taken = TakenRoom(dot, WarUI::RoomRule::Taken);
    const bool isFull = taken.troops >= dot.totalDonatedTroops && taken.tactics >= dot.totalDonatedTroopSpells;
    // Filtered on display too, since SubmitRequest filters only what this client sends.
    requestMessageLabel->SetText(Util::ProfanityFilter(dot.donateMessage, false));
    Util::SetActive(donateButton, !WorldWarMgr::IsObserver());
    isFull ? Util::GrayOutButton(donateButton) : Util::GreenOutButton(donateButton);
    donateLimitLabel->SetText(WarUI::RoomText("worldwar_swap_donation_title", taken.troops, dot.totalDonatedTroops));
    // The "unavailable" text needs a tactics limit of 0 and room for troops. With 10 of 30 troops
    // it shows; with 30 of 30 the base is full and the ordinary count appears instead.
    strongholdDonateLimitLabel->SetText(
        !isFull && dot.totalDonatedTroopSpells == 0
            ? MiscMessageMgr::GetWithLoc("stronghold_donation_unavailable")
            : WarUI::RoomText("worldwar_swap_stronghold_donation_title", taken.tactics, dot.totalDonatedTroopSpells));
}

// Counts with the WithoutResearch rule, whereas ShowAlly counts with Taken, so the state of the
// button does not settle the outcome here.
void WorldWarSwapWinController::Donate() const {
    const WorldWarDotData* dot = Dot();
    if (!dot || WinMgr::IsWorldWarDonateTroopsWinActive()) return;
    const WarUI::Room taken = TakenRoom(*dot, WarUI::RoomRule::WithoutResearch);
    if (taken.troops >= dot->totalDonatedTroops && taken.tactics >= dot->totalDonatedTroopSpells)
        return GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("worldwar_swap_donate_player_full", BattleUI::SafeName(dot->Player().name)));
    WinMgr::HideChatWin();
    WinMgr::ShowWorldWarDonateTroopsWin(dot->position);
}

// The player may have selected another base, or be in another war, when the answer comes.
void WorldWarSwapWinController::SubmitRequest() const {
    const WorldWarDotData* dot = Dot();
    if (!dot || !dot->IsPlayer()) return;
    // Filtered once, before sending, so that the server and the local copy get the same text.
    const std::string message = Util::ProfanityFilter(requestInput->Value(), false);
    const auto tell = [] { GlobalMessage::Add(MiscMessageMgr::GetWithLoc("action_requested_troops")); };
    // Debug mode shows the confirmation only: nothing is sent, and the stored message stays as it
    // was.
    if (WorldWarMgr::IsDebugMode()) return tell();
    ServerHVMREST::WorldWarUpdateRequestMessage(
        WorldWarMgr::GetWarID(), WorldWarMgr::GetTerritoryID(dot->position), message,
        [tell, message, war = WorldWarMgr::GetWarID()](bool success) {
            // The callback holds copies and not this panel. It compares the war's ID with the one
            // at sending time and looks the player's data up again, so an answer for an earlier
            // war changes nothing.
            WorldWarDotData* own = WorldWarMgr::GetWarID() == war ? WorldWarMgr::GetMyDotData() : nullptr;
            if (!success || !own) return;
            // Stored only after success; a failed request leaves the former message in place.
            own->donateMessage = message;
            tell();
        });
}

}  // namespace game
