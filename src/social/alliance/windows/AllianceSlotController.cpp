/*
 * Fills the rows of alliance lists and member lists, and carries out what a player may do with a
 * member. An alliance row only passes its id to the caller's callback when tapped. A member row
 * keeps copies of the member and the viewer, decides from the two ranks which buttons to show, and
 * sends promotions, demotions and kicks through Ask. After a success Ask calls the viewer's
 * onChanged, so that the owner can load the list again.
 */
#include "social/alliance/windows/AllianceSlotController.h"

#include "app/Main.h"
#include "battle/session/MainBattle.h"
#include "config/settings/AllianceSettings.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Markup.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerAlliances.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/AllianceEvents.h"
#include "social/alliance/windows/AllianceBanners.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<AllianceSlotController> s_allianceSlot("AllianceSlotController");
const engine::TemplateComponent<AllianceMemberSlotController> s_memberSlot("AllianceMemberSlotController");

std::string Grouped(int32_t amount) {
    return NumericFormatter::ToDelimitedString(amount);
}

}  // namespace

void AllianceSlotController::Init(const Clan2& alliance, const std::function<void(int32_t)>& onTap) {
    Object().SetName(alliance.clanName);
    Extensions::SetUISpriteNameUsingXmlId(crestSprite, alliance.GetCrestSpriteId());
    nameLabel->SetText(alliance.clanName);
    levelLabel->SetText(std::to_string(alliance.level));
    rankLabel->SetText(alliance.GetPrivacyText());
    membersLabel->SetText(std::to_string(alliance.memberCount) + '/' + std::to_string(GlobalVars::AllianceMemberCap));
    medalsLabel->SetText(Grouped(alliance.rating));
    gloryLabel->SetText(Grouped(alliance.glory));
    // The callback and the id are copied into the handler, because both parameters may be gone by
    // the time of a tap.
    Util::OnTap(&Object(), "alliance_row_click", [onTap, id = alliance.clanId] { onTap(id); });
}

void AllianceSlotController::Fill(engine::SceneObject& list, const AllianceSlotController& pattern,
                                  const std::vector<Clan2>& alliances, const std::function<void(int32_t)>& onTap) {
    Util::DestroyChildren(list, true);
    for (const Clan2& alliance : alliances) {
        AllianceSlotController& row = Util::AddCopy(pattern, list);
        // A copy of a hidden pattern would be hidden as well.
        row.Object().SetActive(true);
        row.Init(alliance, onTap);
    }
    // The list may stand outside a scroll view. This comes after the rows, so that the position is
    // reset for the new content.
    if (auto* scroll = list.GetComponentInParent<engine::ScrollView>()) scroll->ResetPosition();
}

// --- members

void AllianceMemberSlotController::Init(const ClanMember& member, int number, const Viewer& viewer) {
    m_member = member;
    m_viewer = viewer;
    const bool isOwnRow = member.id.id == Main::pm()->id();
    // A rank counts only inside the viewer's own alliance and only above ALLY. The comparison is
    // strict, so two members of equal rank get no buttons for each other.
    m_isHigherRank = viewer.isMember && !isOwnRow && viewer.rank > member.rank && viewer.rank > AllianceRank::ALLY;
    Object().SetName(std::to_string(number));
    back->SetSpriteName(isOwnRow ? "card_selected" : "card");
    numberLabel->SetText(std::to_string(number) + '.');
    nameLabel->SetText(member.id.name);
    rankLabel->SetText(GetDisplayName(member.rank));
    levelLabel->SetText(std::to_string(ClientModel::GetLevel(member.xp)));
    medalsLabel->SetText(Grouped(member.rating));
    givenLabel->SetText(Grouped(member.assistGiven));
    receivedLabel->SetText(Grouped(member.assistReceived));
    lifetimeLabel->SetText(Grouped(member.lifetimeAssistGiven));
    lastOnlineLabel->SetText(member.LastSyncTimeDisplayText());

    HideInfoWin();
    for (engine::SceneObject* button : {&promoteButton->Object(), &demoteButton->Object(), kickButton.Get()})
        button->SetActive(m_isHigherRank);
    Util::EnableOtherButton(demoteButton, member.rank > AllianceRank::ALLY);
    // The player's own row has no panel to open. A tap on it just runs onOpen, which closes the
    // panel of another row, and the buttons get no handlers.
    if (isOwnRow) return Util::OnTap(&Object(), "alliance_member_click", m_viewer.onOpen);
    Util::OnTap(&Object(), "alliance_member_click", [this] { ToggleInfoWin(); });
    Util::OnTap(visitButton, "alliance_visit_click", [this] {
        // Copied first, because hiding the window may destroy this row and m_member with it.
        const PlayerID player = m_member.id;
        WinMgr::Hide(WindowId::AllianceWin);
        Main::StartPlayerVisit(player, false);
    });
    Util::OnTap(&promoteButton->Object(), "alliance_promote_click", [this] { PromotePlayer(); });
    Util::OnTap(&demoteButton->Object(), "alliance_demote_click", [this] {
        if (m_member.rank > AllianceRank::ALLY) Ask(&ServerHVMREST::DemoteAllianceMember, &AllianceUserEvent::Demote);
    });
    Util::OnTap(kickButton, "alliance_kick_click", [this] { KickPlayer(); });
}

void AllianceMemberSlotController::ToggleInfoWin() {
    // Read before onOpen, which closes this row's panel too. Read afterwards it would be false
    // each time, and a tap on an open row would open it again.
    const bool wasOpen = infoWindow->IsActiveSelf();
    m_viewer.onOpen();
    infoWindow->SetActive(!wasOpen);
}

// Promoting a co-leader makes that member the leader in the player's place, so ask first.
void AllianceMemberSlotController::PromotePlayer() {
    // The popup can be answered after a reload has destroyed this row, so the row is held by a
    // reference and tested.
    const auto promote = [self = engine::Ref(this)] {
        if (self) self->Ask(&ServerHVMREST::PromoteAllianceMember, &AllianceUserEvent::Promote);
    };
    if (m_member.rank != AllianceRank::COLEADER) return promote();
    // Names are chosen by players, so their markup is escaped before they go into a popup's text.
    WinMgr::ShowOkCancelPopup(
        MiscMessageMgr::GetWithLoc("alliance_promote_leader_title"),
        MiscMessageMgr::GetWithLoc("alliance_promote_leader_body", engine::EscapeMarkup(m_member.id.name)), promote,
        {});
}

void AllianceMemberSlotController::KickPlayer() {
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("alliance_kick_member_title"),
        MiscMessageMgr::GetWithLoc("alliance_kick_member_body", engine::EscapeMarkup(m_member.id.name)),
        [self = engine::Ref(this)] {
            if (self) self->Ask(&ServerHVMREST::KickAllianceMember, &AllianceUserEvent::Kick);
        });
}

// The shared path of the three changes to a member. The caller passes a request and the analytics
// event that belongs to it. While one request is running, a further one from this row is dropped.
void AllianceMemberSlotController::Ask(void (*request)(int32_t, int32_t, std::function<void(bool)>),
                                       void (AllianceUserEvent::*event)(int32_t, int32_t)) {
    HideInfoWin();
    if (!m_request.TryHold()) return;
    // The callback carries its own ids and onChanged, as the row may be gone when the answer
    // comes. Only the lock needs the row; the event and the reload go ahead without it.
    request(m_member.allianceId, m_member.id.id,
            [self = engine::Ref(this), onChanged = m_viewer.onChanged, event, id = m_member.allianceId,
             player = m_member.id.id](bool success) {
                if (self) self->m_request.Release();
                if (!success) return;
                (Analytics::GetEvent<AllianceUserEvent>().*event)(id, player);
                // Comes last, because the owner's reload destroys the rows, this one included.
                onChanged();
            });
}

}  // namespace game
