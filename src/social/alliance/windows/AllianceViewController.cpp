/*
 * Shows one alliance with its facts, members and buttons, or a list of open alliances when the id
 * is -1. Show is the way in: it stores the id, raises the request number and asks the server, and
 * OnLoaded keeps the answer in m_alliance and draws the parts from it. An answer with an older
 * number is dropped, so the latest call to Show decides what is on screen. Joining and leaving
 * share one guard, change the player model and then refresh the window. Rank, war preference and
 * bookmarks are read from the player model, so it has to be up to date before the buttons and rows
 * are drawn.
 */
#include "social/alliance/windows/AllianceViewController.h"

#include <algorithm>
#include <functional>

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/WarSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "core/text/CultureInfo.h"
#include "core/text/NumericFormatter.h"
#include "core/text/UtilTextFilters.h"
#include "engine/ui/Markup.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"
#include "server/requests/ServerAlliances.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/WarEvents.h"
#include "social/alliance/AllianceLevelsConfig.h"
#include "social/alliance/AllianceModel.h"
#include "social/alliance/windows/AllianceBanners.h"
#include "social/alliance/windows/AllianceWinController.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "social/laws/windows/CityHallSummaryWinController.h"
#include "social/leagues/windows/LeaderboardWinController.h"
#include "social/war/WorldWarMgr.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"

namespace game {
namespace {

const engine::TemplateComponent<AllianceViewController> s_allianceView("AllianceViewController");

int32_t OwnMedals() {
    return Main::psm() ? engine::RoundTowardZero(Main::psm()->rating) : 0;
}

// The fields are filled by position, so the order here must follow the order in
// AllianceBookmarkData.
AllianceBookmarkData ToBookmark(const Clan2& alliance) {
    return {alliance.clanId,      alliance.clanName, alliance.crest, alliance.privacy,
            alliance.memberCount, alliance.rating,   alliance.glory, alliance.level};
}

}  // namespace

// The result is used without a test, so the view has to sit inside an alliance window.
AllianceWinController& AllianceViewController::Window() const {
    return *Object().GetComponentInParent<AllianceWinController>();
}

// The id -1 stands for no alliance. A player who is in none can have it too, and without the first
// test the two would match and the view would count as the player's own.
bool AllianceViewController::IsOwn() const {
    return m_allianceId != -1 && m_allianceId == Main::pm()->GetClanId2();
}

void AllianceViewController::WireOnce() {
    // Show runs again for each alliance and each reload, but the handlers are added once. They
    // read m_allianceId and m_alliance at the time of the tap, so they needn't be renewed.
    if (std::exchange(m_isWired, true)) return;
    static constexpr std::pair<const char*, Column> HEADS[] = {
        {"sortName", Column::Name},   {"sortLevel", Column::Level},       {"sortMedals", Column::Medals},
        {"sortGiven", Column::Given}, {"sortReceived", Column::Received}, {"sortLifetime", Column::Lifetime},
        {"sortLogin", Column::Login}};
    for (const auto& [button, column] : HEADS)
        Util::OnTap(memberHeads->FindDescendant(button), "alliance_sort_click", [this, column] { SortBy(column); });
    Util::OnTap(levelButton, "alliance_perks_click", [this] { OpenPerks(); });
    Util::OnTap(leaveButton, "alliance_leave_click", [this] { Leave(); });
    Util::OnTap(&joinButton->Object(), "alliance_join_click", [this] { Join(); });
    Util::OnTap(&bookmarkButton->Object(), "alliance_bookmark_click", [this] { ToggleBookmark(); });
    Util::OnTap(sendMailButton, "alliance_mail_click", [] { WinMgr::ShowAllianceMessageWin(); });
    Util::OnTap(&participationButton->Object(), "alliance_participation_click", [this] { ChooseParticipation(); });
    Util::OnTap(warHistoryButton, "alliance_war_history_click", [this] { pastWars->Open(); });
    Util::OnTap(leaderboardsButton, "alliance_leaderboards_click",
                [] { WinMgr::ShowLeaderboard(LeaderboardWinController::Tab::Alliances); });
    Util::OnTap(lawsButton, "alliance_laws_click", [this] {
        // While an alliance loads, m_alliance still holds the one before. The laws open only if
        // the data belongs to the id on show.
        if (m_alliance.info.clanId == m_allianceId) WinMgr::ShowAllianceLawSummaryWin(m_alliance.info);
    });
}

void AllianceViewController::Show(int32_t allianceId) {
    WireOnce();
    // A reload of the same alliance, as after a promotion, leaves the war history open. A change
    // to another one closes it.
    if (m_allianceId != allianceId) pastWars->Close();
    m_allianceId = allianceId;
    // Raised before either request goes out, so that answers to earlier calls no longer match. If
    // calls 7 and 8 follow quickly, the answer to 7 is dropped even when it comes last.
    ++m_request;
    allianceTrue->SetActive(allianceId != -1);
    allianceFalse->SetActive(allianceId == -1);
    if (allianceId == -1) return ShowOpen();
    ShowLoading();
    ServerHVMREST::GetAllianceMembers(allianceId,
                                      [self = engine::Ref(this), request = m_request](const Alliance* alliance) {
                                          if (self && request == self->m_request) self->OnLoaded(alliance);
                                      });
}

void AllianceViewController::ShowOpen() {
    Util::DestroyChildren(*openList, true);
    noneLabel->SetText(MiscMessageMgr::GetWithLoc("alliance_searching"));
    ServerHVMREST::GetOpenAlliancesList(
        {.language = LocMgr::GetLanguageDisplayName(LocMgr::GetCurrentLanguage()),
         .maxMemberCount = GlobalVars::SuggestedAllianceMemberCutoff},
        [self = engine::Ref(this), request = m_request](const std::vector<Clan2>* alliances) {
            if (!self || request != self->m_request) return;
            // A failed request is treated like an empty list and ends in the "none open" text. The
            // copy is needed for sorting, as the answer is const.
            std::vector<Clan2> found = alliances ? *alliances : std::vector<Clan2>();
            // Most glory first; alliances with equal glory keep the server's order.
            std::ranges::stable_sort(found, std::greater(), &Clan2::glory);
            AllianceSlotController::Fill(*self->openList, *self->openSlot, found,
                                         [self](int32_t id) { self->Window().ShowAlliance(id); });
            self->noneLabel->SetText(found.empty() ? MiscMessageMgr::GetWithLoc("alliance_none_open") : "");
        });
}

// Blanks the previous alliance at once, so that its rows and buttons can't be used for the new id
// while the answer is on its way.
void AllianceViewController::ShowLoading() {
    Util::DestroyChildren(*memberList, true);
    for (engine::Label* label : {clanNameLabel.Get(), mottoLabel.Get(), descriptionLabel.Get(), clanLevelLabel.Get(),
                                 xpLabel.Get(), factsLabel.Get(), valuesLabel.Get()})
        label->SetText({});
    xpBar->SetValue(0);
    // Has to follow the loop, which blanks this label with the others.
    clanNameLabel->SetText(MiscMessageMgr::GetWithLoc("alliance_searching"));
    // ShowButtons brings back those that apply when the data is in. If loading fails, they stay
    // hidden.
    for (engine::SceneObject* button :
         {leaveButton.Get(), sendMailButton.Get(), lawsButton.Get(), warHistoryButton.Get(), &joinButton->Object(),
          &bookmarkButton->Object(), &participationButton->Object()})
        button->SetActive(false);
}

void AllianceViewController::OnLoaded(const Alliance* alliance) {
    // The rest of the view stays as ShowLoading left it, and m_alliance keeps its old content.
    if (!alliance) return clanNameLabel->SetText(MiscMessageMgr::GetWithLoc("alliance_not_available"));
    m_alliance = *alliance;
    // The members now stand in the server's order, so no column is marked as sorted. The next tap
    // on a head then starts with that column's normal direction.
    m_column = Column::None;
    const auto own =
        std::ranges::find(m_alliance.members, Main::pm()->id(), [](const ClanMember& member) { return member.id.id; });
    // The player's model can name this alliance while the server's member list doesn't contain the
    // player, so the search result is tested before it is read.
    if (IsOwn() && own != m_alliance.members.end()) {
        // During a war it is false for all who fight. A real refusal comes with each sync.
        if (own->worldWarPreference) Main::pm()->SetWorldWarPreference(true);
        // The server's rank replaces the one in the model. This must happen before ShowButtons and
        // ShowMembers, which take the player's rank from the model.
        if (own->rank != Main::pm()->GetAllianceRank()) {
            Main::pm()->SetAllianceRank(own->rank);
            Window().UpdateUI();
        }
    }
    ShowFacts();
    ShowButtons();
    ShowMembers();
    ShowArrows();
    RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_ALLIANCE_PERKS, "alliance_perks");
}

void AllianceViewController::ShowFacts() {
    const Clan2& info = m_alliance.info;
    const auto grouped = [](int32_t amount) { return NumericFormatter::ToDelimitedString(amount) + '\n'; };
    Extensions::SetUISpriteNameUsingXmlId(clanCrest, info.GetCrestSpriteId());
    clanNameLabel->SetText(info.clanName);
    mottoLabel->SetText(info.motto);
    descriptionLabel->SetText(info.description);
    clanLevelLabel->SetText(std::to_string(info.level));
    factsLabel->SetText(MiscMessageMgr::GetWithLoc("alliance_facts"));
    // Six lines in a fixed order: members, medals, required medals, glory, privacy and language,
    // with the clean mark on the last one. They stand beside the lines of the "alliance_facts"
    // text, so a line added or moved here needs the same change there.
    valuesLabel->SetText(std::to_string(m_alliance.members.size()) + '/' +
                         std::to_string(GlobalVars::AllianceMemberCap) + '\n' + grouped(info.rating) +
                         grouped(info.ratingRequirement) + grouped(info.glory) + info.GetPrivacyText() + '\n' +
                         engine::EscapeMarkup(info.language) +
                         (info.clean ? " - " + MiscMessageMgr::GetWithLoc("alliance_clean_true") : ""));
    const auto& levels = Main::gameConfig().allianceLevelsConfig;
    // Without a levels config, or at its highest level, there is no next level, and both the bar
    // and its percentage go.
    const bool canGrow = levels && info.level < levels->maxLevel;
    Util::SetActive(xpBar, canGrow);
    // The percentage becomes a fraction for the bar. At 42.7 the bar gets 0.427, while the label
    // cuts off the decimals and shows 42.
    xpBar->SetValue(static_cast<float>(info.nextLevelPercent / 100));
    xpLabel->SetText(canGrow ? NumericFormatter::ToPercentString(engine::RoundTowardZero(info.nextLevelPercent)) : "");
}

void AllianceViewController::ShowButtons() {
    const PlayerModel& player = *Main::pm();
    // The repaired gate is needed to leave, send mail, take part in wars and join. Laws and
    // bookmarks don't depend on it.
    const bool hasGate = Util::HasRepairedAllianceGate();
    leaveButton->SetActive(IsOwn() && hasGate);
    sendMailButton->SetActive(IsOwn() && hasGate && player.AllianceRankAtLeast(AllianceRank::COLEADER));
    lawsButton->SetActive(GlobalVars::EnableAllianceLaws);
    const bool canHaveWars = IsOwn() && hasGate && GlobalVars::worldWarEnabled;
    Util::SetActive(participationButton, canHaveWars);
    warHistoryButton->SetActive(canHaveWars);
    SetParticipation(player.GetWorldWarPreference());
    // Too few medals hide the button. A player who has enough but is already in an alliance sees
    // it disabled.
    Util::SetActive(joinButton, !IsOwn() && hasGate && OwnMedals() >= m_alliance.info.ratingRequirement);
    Util::EnableButton(joinButton, !player.IsInAlliance());

    Util::SetActive(bookmarkButton, true);
    const bool isMarked = player.IsAllianceBookmarked(m_allianceId);
    bookmarkButton->Object().GetComponentInChildren<engine::Label>(true)->SetText(
        MiscMessageMgr::GetWithLoc(isMarked ? "alliance_unbookmark_button" : "alliance_bookmark_button"));
    if (!isMarked) return;
    // Fresh data is at hand, so the saved copy of a marked alliance is renewed too. The bookmark
    // list draws from that copy before its own requests are answered.
    Main::pm()->UpdateBookmark(ToBookmark(m_alliance.info));
    Main::SavePlayerModel();
}

// --- members

void AllianceViewController::ShowMembers() {
    Util::DestroyChildren(*memberList, true);
    // Given to the rows as onOpen, so that opening one panel closes the others. It walks the list
    // when it is called and so finds the rows of that moment. The component is used without a
    // test, so the list may hold only member rows.
    const auto closeAll = [self = engine::Ref(this)] {
        if (!self) return;
        for (engine::SceneObject* row : self->memberList->Children())
            row->GetComponent<AllianceMemberSlotController>()->HideInfoWin();
    };
    // The rank is the one the player holds in their own alliance, whichever alliance is on show.
    // Only isMember tells the row whether that rank means something here.
    const AllianceMemberSlotController::Viewer viewer = {.rank = Main::pm()->GetAllianceRank(),
                                                         .isMember = IsOwn(),
                                                         .onOpen = closeAll,
                                                         .onChanged = [self = engine::Ref(this)] {
                                                             // Loads everything again instead of changing one
                                                             // row, because making a co-leader the leader changes
                                                             // the player's rank as well. The id is read now, so
                                                             // a late answer reloads the alliance that is on
                                                             // screen by then.
                                                             if (self) self->Show(self->m_allianceId);
                                                         }};
    int number = 0;
    // Numbers follow the order in which the rows are drawn, so after a sort the top row is 1
    // again.
    for (const ClanMember& member : m_alliance.members) {
        AllianceMemberSlotController& row = Util::AddCopy(*memberSlot, *memberList);
        row.Object().SetActive(true);
        row.Init(member, ++number, viewer);
    }
    memberList->GetComponentInParent<engine::ScrollView>()->ResetPosition();
}

// Names from A to Z and numbers from the largest down; a second tap turns the order round.
void AllianceViewController::SortBy(Column column) {
    // Needs the old m_column, so it comes before the assignment. Three taps on the medals head
    // give false, true, false, and a tap on another head starts at false again.
    m_isReversed = column == m_column && !m_isReversed;
    m_column = column;
    // Sorts the stored members themselves. ShowMembers draws them in their stored order, so it has
    // to come afterwards.
    SortMembers();
    ShowMembers();
    ShowArrows();
}

void AllianceViewController::ShowArrows() {
    // Heads are matched to columns by position alone: the children of memberHeads must stand in
    // the order of the enum from Name on, or the arrow appears over the wrong head. Each child
    // also needs a descendant named "arrow" with a label.
    auto column = Column::Name;
    for (engine::SceneObject* head : memberHeads->Children()) {
        const char* arrow = column != m_column ? "" : m_isReversed ? "^" : "v";
        head->FindDescendant("arrow")->GetComponent<engine::Label>()->SetText(arrow);
        column = Column{static_cast<uint8_t>(static_cast<int>(column) + 1)};
    }
}

void AllianceViewController::SortMembers() {
    // Gives the columns' different number types one common type, so that a single comparison
    // serves them.
    const auto valueOf = [column = m_column](const ClanMember& member) -> double {
        switch (column) {
            case Column::Level:
                // The level on the row is worked out from xp, so sorting by xp also puts members
                // of the same level in order.
                return member.xp;
            case Column::Medals:
                return member.rating;
            case Column::Given:
                return member.assistGiven;
            case Column::Received:
                return member.assistReceived;
            case Column::Lifetime:
                return member.lifetimeAssistGiven;
            case Column::Login:
                return member.lastSyncTime;
            // Names don't get this far, as the comparison below handles them first.
            default:
                return 0;
        }
    };
    const CultureInfo& culture = CultureInfo::Current();
    // Stable, so ties keep the order of the sort before. A tap on medals and then on given leaves
    // members who gave the same amount in order of medals.
    std::ranges::stable_sort(m_alliance.members, [&](const ClanMember& a, const ClanMember& b) {
        // Reversing swaps the two members instead of negating the result. With a negated result
        // two equal members would each come before the other, which the sort doesn't allow.
        const ClanMember &first = m_isReversed ? b : a, &second = m_isReversed ? a : b;
        // Compares by the culture's sort keys and not by the raw bytes, so that the order suits
        // the current culture.
        if (m_column == Column::Name) return culture.SortKey(first.id.name) < culture.SortKey(second.id.name);
        return valueOf(first) > valueOf(second);
    });
}

void AllianceViewController::OpenPerks() const {
    WinMgr::ShowAlliancePerksWin(m_alliance.info);
}

// --- joining and leaving

void AllianceViewController::Join() {
    using namespace AllianceBanners;
    // The gate, the medals and the player's alliance are tested again here, because they can
    // change after ShowButtons has drawn the button.
    const PlayerModel& player = *Main::pm();
    if (!Util::HasRepairedAllianceGate()) return Refuse("alliance_need_repair");
    if (player.IsInAlliance()) return Refuse("alliance_you_are_in_alliance");
    if (OwnMedals() < m_alliance.info.ratingRequirement) return Say("alliance_need_more_glory");
    // Only a "PRIVATE" alliance asks for a message first. With another privacy value the join goes
    // out at once with an empty message.
    if (m_alliance.info.privacy != "PRIVATE") return SendJoin({});
    WinMgr::ShowInputPopup(engine::EscapeMarkup(m_alliance.info.clanName),
                           MiscMessageMgr::GetWithLoc("alliance_join_request_body"),
                           [self = engine::Ref(this)](const std::string& typed) {
                               if (self) self->SendJoin(Util::ProfanityFilter(typed, false));
                           });
}

void AllianceViewController::SendJoin(const std::string& message) {
    // Leave uses the same guard, so a join and a leave can't run at the same time. OnJoined
    // releases it.
    if (!m_guard.TryBegin()) return;
    Util::EnableButton(joinButton, false);
    // The record goes into the callback as a copy, since the view may show another alliance when
    // the answer comes.
    ServerHVMREST::JoinAlliance(m_allianceId, message,
                                [self = engine::Ref(this), alliance = m_alliance.info](bool success, int32_t) {
                                    const bool isPrivate = alliance.privacy == "PRIVATE";
                                    // For a private alliance success means only that the request
                                    // was delivered, so the player isn't in it yet. The model is
                                    // changed without asking for the view, because the membership
                                    // must be recorded even if the view has gone.
                                    if (success && !isPrivate && Main::pm())
                                        Main::pm()->OnAllianceJoined(alliance, true);
                                    if (self) self->OnJoined(alliance, isPrivate, success);
                                });
}

void AllianceViewController::OnJoined(const Clan2& alliance, bool isPrivate, bool success) {
    m_guard.End();
    // The model is already up to date here: after a join the button stays disabled, and after a
    // refusal or a sent request it can be used again.
    Util::EnableButton(joinButton, !Main::pm()->IsInAlliance());
    if (!success) return AllianceBanners::Refuse("alliance_cant_happen");
    if (isPrivate) {
        if (Player* player = Main::player()) player->DailyAllianceModel().DisplayReceiveCrownMessage();
        return AllianceBanners::Say("alliance_request_sent");
    }
    if (!WorldWarMgr::IsDebugMode()) WorldWarMgr::ServerLoadData();
    Window().UpdateUI();
    // The player may have moved on to another alliance during the request, and then the tab is
    // left alone.
    if (m_allianceId == alliance.clanId) Window().OpenTab(AllianceWinController::Tab::Alliance);
}

void AllianceViewController::Leave() {
    const bool isLeader = Main::pm()->GetAllianceRank() == AllianceRank::LEADER;
    // A leader gets texts of their own: the ids below become
    // "alliance_leave_confirmation_body_leader" and "alliance_leave_confirmation_title_leader".
    const std::string suffix = isLeader ? "_leader" : "";
    const auto leave = [self = engine::Ref(this)] {
        // The guard is taken when the player confirms and not when the popup opens, so a cancelled
        // popup leaves nothing to release.
        if (!self || !self->m_guard.TryBegin()) return;
        Main::pm()->LeaveAlliance([self] {
            if (!self) return;
            self->m_guard.End();
            self->Window().UpdateUI();
            // Asks the model where the player is now: -1 brings up the open alliances, and another
            // id loads that alliance.
            if (self->Window().IsAllianceViewActive()) self->Show(Main::pm()->GetClanId2());
        });
    };
    std::string body = MiscMessageMgr::GetWithLoc("alliance_leave_confirmation_body" + suffix);
    // The extra paragraph is meant for a player who would give up attacks by leaving now. It needs
    // a battle day, a player who isn't an observer and an attack that can still be made; with two
    // left, the text names 2.
    if (WorldWarMgr::GetState() == WorldWarState::BATTLE_DAY && !WorldWarMgr::IsObserver() && WorldWarMgr::CanAttack())
        body += "\n" + MiscMessageMgr::GetWithLoc("alliance_leave_war_attacks", WorldWarMgr::GetAttacksLeft());
    WinMgr::ShowOkCancelPopup(MiscMessageMgr::GetWithLoc("alliance_leave_confirmation_title" + suffix), body, leave,
                              {});
}

void AllianceViewController::ToggleBookmark() {
    PlayerModel& player = *Main::pm();
    // Removal is tested before the cap, so that a player with a full list can still unmark. The
    // cap is compared before adding: with a cap of 10 the tenth bookmark goes in and the eleventh
    // is refused, and nothing is saved then.
    if (player.IsAllianceBookmarked(m_allianceId))
        player.RemoveAllianceBookmark(m_allianceId);
    else if (std::ssize(player.GetAllianceBookmarks()) >= GlobalVars::AllianceBookmarkCap)
        return AllianceBanners::Say("alliance_too_many_bookmarks");
    else
        player.AddAllianceBookmark(ToBookmark(m_alliance.info));
    Main::SavePlayerModel();
    ShowButtons();
}

// --- wars

void AllianceViewController::SetParticipation(bool takesPart) {
    participationButton->Object().GetComponentInChildren<engine::Label>(true)->SetText(
        MiscMessageMgr::GetWithLoc(takesPart ? "world_war_button" : "world_war_button_off"));
    takesPart ? Util::GreenOutButton(participationButton) : Util::RedOutButton(participationButton);
}

void AllianceViewController::ChooseParticipation() {
    const auto text = [](const char* id) { return MiscMessageMgr::GetWithLoc(id); };
    const auto post = TagQuery::First(TagEnum::command_post);
    // A command post that is still being built counts the same as none, and the choice isn't
    // offered.
    if (!post || !post->IsConstructed())
        return WinMgr::ShowOkClosePopup(text("worldwar_choose_participation_missing_command_post_title"),
                                        text("worldwar_choose_participation_missing_command_post_body"), {},
                                        text("popup_ok"));
    // Shared by both choices of the popup. It holds the view by a reference, because the popup and
    // the request can outlast it.
    const auto choose = [self = engine::Ref(this)](bool takesPart) {
        ServerHVMREST::SetWorldWarCombatantPreference(Main::pm()->GetClanId2(), Main::pm()->id(), takesPart,
                                                      [self, takesPart](bool success) {
                                                          // The preference changes only after the server has
                                                          // accepted it, so a refusal leaves the model and the
                                                          // button as they were. The model and the event don't
                                                          // need the view, and just the button is skipped if
                                                          // it has gone.
                                                          if (!success || !Main::pm()) return;
                                                          Main::pm()->SetWorldWarPreference(takesPart);
                                                          auto& event = Analytics::GetEvent<WarUserEvent>();
                                                          takesPart ? event.PlayerOptIn() : event.PlayerOptOut();
                                                          if (self) self->SetParticipation(takesPart);
                                                      });
    };
    WinMgr::ShowGenericPopup(
        text("worldwar_choose_participation_title"), text("worldwar_choose_participation_body"),
        [choose] { choose(true); }, text("worldwar_choose_participants_in"), [choose] { choose(false); },
        text("worldwar_choose_participants_out"));
}

}  // namespace game
