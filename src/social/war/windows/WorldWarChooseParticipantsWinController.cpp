/*
 * Lets a leader pick which alliance members go to the next war and then starts the search for an
 * opponent. Show empties the window and asks the server for the members, OnLoaded sorts them and
 * collects those already chosen, and UpdateUI redraws the labels, the button and the recycled
 * rows. A tap on a row goes to Toggle, which changes the local copy, tells the server and redraws.
 * The choice is held twice, in each member's worldWarStatus and in the set m_participants, and the
 * two must change together. OnStart goes on only when the number chosen fits a configured war
 * size.
 */
#include "social/war/windows/WorldWarChooseParticipantsWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/RVGStringUtil.h"
#include "core/text/TextLetters.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerAlliances.h"
#include "server/requests/ServerWar.h"
#include "services/analytics/events/WarEvents.h"
#include "social/war/WorldWarConfig.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WinMgrWar.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<WorldWarChooseParticipantsSlotController> s_chooseParticipantsSlot(
    "WorldWarChooseParticipantsSlotController");

constexpr engine::Color READY{0.55f, 0.96f, 0.38f}, NOT_READY{0.98f, 0.37f, 0.25f};

// Must be in ascending order: the threshold methods and OnStart take the front as the smallest
// size and the back as the largest.
const std::vector<int32_t>& WarSizes() {
    return WorldWarMgr::GetConfig().worldWarCombatants;
}

// Both flags are needed, so a status left on for a member who is unavailable does not count as
// chosen.
bool IsChosen(const ClanMember& member) {
    return member.worldWarPreference && member.worldWarStatus;
}

}  // namespace

// --- a member

void WorldWarChooseParticipantsSlotController::Init(const ClanMember& member, int index,
                                                    WorldWarChooseParticipantsWinController& window) {
    slotNumber->SetText(std::to_string(index + 1) + ".");
    level->SetText(WarUI::LevelOf(member));
    playerName->SetText(WarUI::PlayerName(member.id.name, member.id.id));
    allianceRank->SetText(MiscMessageMgr::GetWithLoc("alliance_rank_" + ToLowerLetters(ToText(member.rank))));
    ageNationLabel->SetText(WarUI::AgeAndNation(member.age, member.nation));
    lastLoginLabel->SetText(member.LastSyncTimeDisplayText());
    Extensions::SetUISpriteNameUsingXmlId(
        leagueBadge, LeagueObj::GetLeagueSprite(member.league, member.division, member.season), true);
    // A missing preference is tested first, so such a member reads as unavailable whatever the
    // status says. The button is red both for that case and for a member who is out; only this
    // text tells them apart.
    activateLabel->SetText(MiscMessageMgr::GetWithLoc(!member.worldWarPreference
                                                          ? "worldwar_choose_participants_unavailable"
                                                      : member.worldWarStatus ? "worldwar_choose_participants_in"
                                                                              : "worldwar_choose_participants_out"));
    IsChosen(member) ? Util::GreenOutButton(activateButton) : Util::RedOutButton(activateButton);
    inactiveSprite->SetActive(!IsChosen(member));
    // Captures the id by value, because the member reference points into a list that a later load
    // replaces.
    Util::OnTap(&activateButton->Object(), "world_war_choose_member_click",
                [&window, id = member.id.id] { window.Toggle(id); });
}

// --- the sizes of wars

int32_t WorldWarChooseParticipantsWinController::GetLowerCombatantThreshold(const std::vector<int32_t>& sizes,
                                                                            int32_t count) {
    int32_t lower = sizes.empty() ? 0 : sizes.front();
    // The integer division gives 1 only while size <= count < 2 * size. With sizes 10, 15, 20 and
    // a count of 17, 15 gives 1 and is taken, 20 gives 0, and the result is 15. A count of 7
    // matches none and leaves the smallest, 10.
    for (const int32_t size : sizes)
        if (size > lower && count / size == 1) lower = size;
    return lower;
}

int32_t WorldWarChooseParticipantsWinController::GetUpperCombatantThreshold(const std::vector<int32_t>& sizes,
                                                                            int32_t count) {
    int32_t upper = sizes.empty() ? 0 : sizes.back();
    // A quotient of 0 means the size is still above the count, and the smallest such size wins.
    // With sizes 10, 15, 20 and a count of 12, 10 gives 1, 15 gives 0 and is taken, and 20 is no
    // longer below it. With nothing above the count, the largest size stays.
    for (const int32_t size : sizes)
        if (size < upper && count / size == 0) upper = size;
    return upper;
}

bool WorldWarChooseParticipantsWinController::IsReady(const std::vector<int32_t>& sizes, int32_t count) {
    const int32_t lower = GetLowerCombatantThreshold(sizes, count);
    // The first test keeps an empty size list, whose threshold is 0, from dividing by zero. The
    // second is needed because 0 % lower is 0 and would pass. With sizes 10, 15, 20, a count of 15
    // leaves 0 and is ready, while 17 leaves 2 and is not.
    return lower >= 1 && count >= 1 && count % lower == 0;
}

// --- the window

void WorldWarChooseParticipantsWinController::Init() {
    constexpr int BUFFERED_ROWS = 10;
    WindowController::Init();
    Util::OnTap(&startWarButton->Object(), "world_war_start_click", [this] { OnStart(); });
    m_scroller.OnCellActivated = [this](int index, engine::SceneObject& row) {
        // The cast turns a negative index into a huge one, so this single test covers both ends of
        // the list.
        if (static_cast<size_t>(index) < m_allianceMembers.size())
            row.GetComponent<WorldWarChooseParticipantsSlotController>()->Init(
                m_allianceMembers[static_cast<size_t>(index)], index, *this);
    };
    m_scroller.Init(*grid, *playerSlot, BUFFERED_ROWS, 0, "WorldWarChooseParticpantWin");
}

void WorldWarChooseParticipantsWinController::Show() {
    // Emptied and drawn before the request goes out, so members from an earlier opening do not
    // stay on screen while the answer is awaited.
    m_participants.clear();
    m_allianceMembers.clear();
    UpdateUI(true);
    ServerHVMREST::GetAllianceMembers(Main::pm()->GetClanId2(),
                                      [self = engine::Ref(this), request = ++m_request](const Alliance* alliance) {
                                          if (self && self->m_request == request) self->OnLoaded(alliance);
                                      });
}

void WorldWarChooseParticipantsWinController::OnLoaded(const Alliance* alliance) {
    // The player may have changed alliance while the request ran. A null or foreign answer leaves
    // both lists empty, and the redraw below still happens.
    if (alliance && alliance->info.clanId == Main::pm()->GetClanId2()) {
        m_allianceMembers = alliance->members;
        // Highest xp first; the id settles ties, so equal members keep the same order on each
        // load.
        std::ranges::sort(m_allianceMembers, std::greater(),
                          [](const ClanMember& member) { return std::pair(member.xp, member.id.id); });
        for (const ClanMember& member : m_allianceMembers)
            if (IsChosen(member)) m_participants.insert(member.id.id);
    }
    UpdateUI(true);
}

void WorldWarChooseParticipantsWinController::UpdateUI(bool resetToOrigin) {
    const int32_t count = CountChosen();
    const int32_t lower = GetLowerCombatantThreshold(WarSizes(), count);
    const int32_t upper = GetUpperCombatantThreshold(WarSizes(), count);
    const bool isReady = IsReady(WarSizes(), count);
    totalLabel->SetText(MiscMessageMgr::GetWithLoc("worldwar_choose_participants_total", count));
    totalLabel->SetColor(isReady ? engine::Color{0.5f, 1, 0} : engine::Color{1, 0.37f, 0.25f});
    instructionLabel->SetColor(isReady ? READY : NOT_READY);
    // When the upper threshold equals the smallest size, the count is still below that size, so
    // only a minimum is named. With sizes 10, 15, 20, a count of 7 asks for 10, and a count of 12
    // names 10 and 15.
    if (isReady)
        instructionLabel->SetText(
            MiscMessageMgr::GetWithLoc("worldwar_choose_participants_instruction_complete", lower, lower));
    else if (WarSizes().empty() || upper == WarSizes().front())
        instructionLabel->SetText(MiscMessageMgr::GetWithLoc("worldwar_choose_participants_instruction_min", lower));
    else
        instructionLabel->SetText(MiscMessageMgr::GetWithLoc("worldwar_choose_participants_instruction", lower, upper));
    Extensions::SetUISpriteNameUsingXmlId(allianceCrest, Main::pm()->GetAllianceCrestSprite());
    // The grey look is only a hint; OnStart repeats the readiness test itself.
    isReady ? Util::GreenOutButton(startWarButton) : Util::GrayOutButton(startWarButton);
    m_scroller.SetNumTotalCells(static_cast<int>(m_allianceMembers.size()));
    m_scroller.Update(resetToOrigin);
}

// The server keeps each choice, so that another leader finds it. If it refuses, the next opening shows that.
void WorldWarChooseParticipantsWinController::Toggle(int32_t playerId) {
    const auto member =
        std::ranges::find(m_allianceMembers, playerId, [](const ClanMember& candidate) { return candidate.id.id; });
    if (member == m_allianceMembers.end() || !member->worldWarPreference) return;
    // Flips the stored member and then the set: the row takes its colour from the first, the count
    // comes from the second.
    member->worldWarStatus = !member->worldWarStatus;
    if (member->worldWarStatus)
        m_participants.insert(playerId);
    else
        m_participants.erase(playerId);
    ServerHVMREST::SetWorldWarStatus(Main::pm()->GetClanId2(), playerId, member->worldWarStatus);
    UpdateUI(false);
}

// The largest wars take long to find.
void WorldWarChooseParticipantsWinController::OnStart() {
    const int32_t count = CountChosen();
    // Passing this also proves that the size list is not empty, which the call to back() below
    // relies on.
    if (!IsReady(WarSizes(), count)) return;
    const int32_t size = GetLowerCombatantThreshold(WarSizes(), count);
    if (size != WarSizes().back()) return BeginSearchForOpponent();
    // The window may be gone by the time the leader answers, hence the reference that is tested
    // before use.
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("worldwar_long_queue_confirm_title"),
                           MiscMessageMgr::GetWithLoc("worldwar_long_queue_confirm_body", size),
                           [self = engine::Ref(this)] {
                               if (self) self->BeginSearchForOpponent();
                           });
}

void WorldWarChooseParticipantsWinController::BeginSearchForOpponent() {
    // Tested here rather than in OnStart, because a search can begin while the confirmation popup
    // is open.
    if (WorldWarMgr::IsSearchInFlight()) return;
    WorldWarMgr::BeginSearchForOpponent({m_participants.begin(), m_participants.end()});
    WinMgr::RefreshWorldWarHud();
    WinMgr::HideWorldWarChooseParticipants();
    Analytics::GetEvent<WarEvent>().StartWar();
    // Reads m_participants after the window was hidden, so hiding must leave this object and its
    // set intact.
    for (const int32_t id : m_participants) Analytics::GetEvent<WarUserEvent>().LeaderOptIn(id);
}

REGISTER_WINDOW(WorldWarChooseParticipantsWinController);

}  // namespace game
