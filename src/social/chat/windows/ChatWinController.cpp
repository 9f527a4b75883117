/*
 * Runs the chat window: the list of messages, the input line and the buttons for requests and
 * challenges. OnEnable hooks the window up to ChatMgr, whose callbacks then redraw the list, a
 * single message or the status; OnDisable unhooks it. The list counts its cells from the newest
 * message, while m_messages has the newest last, so each step between the two turns the index
 * round. FixedUpdate keeps the buttons and the times current.
 */
#include "social/chat/windows/ChatWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "core/text/TextNumbers.h"
#include "core/text/Utf8.h"
#include "core/text/UtilTextFilters.h"
#include "engine/Clock.h"
#include "engine/ui/Touches.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "social/alliance/AllianceModel.h"
#include "social/alliance/AllianceTroops.h"
#include "social/alliance/windows/AllianceBanners.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "social/chat/ChatMessages.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/windows/ChatSlotController.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/RecyclingGrid.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilCamera.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/rules/UtilCosts.h"

namespace game {

// Both are defined here, where the type of the grid helper is complete; unique_ptr needs that to
// delete it.
ChatWinController::ChatWinController() : m_list(std::make_unique<InfiniteScrollingGridHelper>()) {}
ChatWinController::~ChatWinController() = default;

void ChatWinController::Awake() {
    WindowController::Awake();
    WireOnce();
}

void ChatWinController::WireOnce() {
    // The exchange returns the old value, so just the first call gets past it. Wired twice, the
    // input line would run its handlers twice for one Enter.
    if (std::exchange(m_isWired, true)) return;
    WindowController::Init();
    Util::OnTap(perksButton, "chat_perks_click", [] {
        // Does nothing while the alliance's record isn't there.
        if (const Clan2* alliance = Main::pm()->Alliance()) WinMgr::ShowAlliancePerksWin(*alliance);
    });
    Util::OnTap(allianceButton, "chat_alliance_click", [this] {
        const auto gate = TagQuery::First(TagEnum::alliance_gate);
        // An unfinished gate stops the player here; if no gate is found at all, the window opens.
        if (gate && !gate->IsConstructed()) return AllianceBanners::Say("alliance_gate_error", gate->GetDisplayName());
        Close();
        WinMgr::ShowAllianceManagerWin();
    });
    Util::OnTap(alliancesButton, "chat_alliances_click", [this] {
        Close();
        const auto gate = TagQuery::First(TagEnum::alliance_gate);
        // The button for players without an alliance: it shows them the gate that needs work, or
        // else opens the alliances. Its label is chosen in UpdateUI.
        if (gate && !gate->IsConstructed()) return Util::CenterCameraOnIsoPosition(gate->isobody->position(), {});
        WinMgr::ShowAllianceManagerWin();
    });
    Util::OnTap(&troopRequestButton->Object(), "chat_request_click", [] {
        if (ChatMgr::IsChatConnected()) AllianceTroops::Ask(*Main::pm());
    });
    Util::OnTap(&challengeButton->Object(), "chat_challenge_click", [this] { AskForChallenge(); });
    Util::OnTap(sendButton, "chat_submit_click", [this] { Submit(); });
    chatInput->OnSubmitted().Add({this, [this](engine::InputField* field) {
                                      Submit();
                                      engine::Touches::Select(&field->Object());  // the next line can be typed at once
                                  }});
    chatInput->OnChanged().Add({this, [this](engine::InputField* typed) {
                                    GlobalVars::lastInputTime = Main::GetLocalTime();
                                    // Nothing can be typed while the chat is offline.
                                    if (!ChatMgr::IsChatConnected()) typed->SetValue({});
                                    ShowStatus();
                                }});
}

void ChatWinController::OnEnable() {
    constexpr int BUFFERED_ROWS = 12;
    WindowController::OnEnable();
    if (!Main::pm()) return;
    // The grid is set up once and kept when the window is reopened. The callback is set first, so
    // cells that Init may activate are filled.
    if (!m_list->Initialized()) {
        m_list->OnCellActivated = [this](int index, engine::SceneObject& cell) { FillRow(index, cell); };
        m_list->Init(*chatScroll, *chatSlot, BUFFERED_ROWS, 0, "chatwin");
    }
    // The callbacks hold a Ref and test it, so one that comes after the window is gone does
    // nothing.
    ChatMgr::OnMessagesChanged = [self = engine::Ref(this)] {
        if (self) self->ShowMessages(false);
    };
    ChatMgr::OnMessageChanged = [self = engine::Ref(this)](const ChatMessage& message) {
        if (self) self->Refresh(message);
    };
    ChatMgr::OnStatusChanged = [self = engine::Ref(this)] {
        if (self) self->UpdateUI();  // the chat of an alliance that the player has just joined connects, too
    };
    // Before the rows are filled, so that the window opens with no message inspected.
    m_inspected.clear();
    UpdateUI();
    ShowMessages(true);
}

void ChatWinController::OnDisable() {
    WindowController::OnDisable();
    // A closed window isn't redrawn. What it misses is made up for in OnEnable, which loads the
    // list again from the start.
    ChatMgr::OnMessagesChanged = nullptr;
    ChatMgr::OnMessageChanged = nullptr;
    ChatMgr::OnStatusChanged = nullptr;
}

void ChatWinController::UpdateUI() {
    const PlayerModel& player = *Main::pm();
    const bool isMember = player.IsInAlliance();
    allianceTrue->SetActive(isMember);
    allianceFalse->SetActive(!isMember);
    if (!isMember) {
        const bool hasGate = Util::HasRepairedAllianceGate();
        gateLabel->SetText(MiscMessageMgr::GetWithLoc(hasGate ? "gate_msg_join_alliance" : "chat_gate_message"));
        alliancesLabel->SetText(MiscMessageMgr::GetWithLoc(hasGate ? "leaderboard_alliances_tab" : "show_me"));
        // All that follows needs an alliance.
        return;
    }
    clanNameLabel->SetText(player.GetAllianceName());
    // Right after joining, the alliance's own record isn't loaded yet.
    levelLabel->SetText(std::to_string(player.Alliance() ? player.Alliance()->level : player.GetAllianceLevel()));
    Extensions::SetUISpriteNameUsingXmlId(crestSprite, player.GetAllianceCrestSprite());
    Util::SetActive(challengeButton, GlobalVars::FriendlyBattlesEnabled);
    HandleChatStatusChange();
    UpdateRequestButton();
    ChatMgr::HideUnseenNotification();
}

void ChatWinController::HandleChatStatusChange() {
    const bool isConnected = ChatMgr::IsChatConnected();
    chatInput->defaultText = MiscMessageMgr::GetWithLoc(isConnected ? "chat_entry_prompt" : "chat_unavailable");
    // A half-typed message survives a change of status as long as the chat is connected, and is
    // dropped otherwise.
    if (!isConnected || chatInput->Value().empty()) chatInput->SetValue({});
    ShowStatus();
    UpdateRequestButton();
}

// Near the end of a long message, the status shows how much room is left.
void ChatWinController::ShowStatus() {
    constexpr int TELLS_BEFORE_END = 40;
    // Counted in UTF-16 units, so a character outside the basic plane, such as most emoji, counts
    // as 2. With a limit of 200, the count would appear from 161 on.
    const int length = static_cast<int>(ToUtf16(chatInput->Value()).size()), most = chatInput->characterLimit;
    if (ChatMgr::IsChatConnected() && length > most - TELLS_BEFORE_END)
        return statusLabel->SetText(MiscMessageMgr::GetWithLoc("chat_length", length, most));
    statusLabel->SetText(
        MiscMessageMgr::GetWithLoc(ChatMgr::IsChatConnected() ? "chat_available" : "chat_unavailable"));
}

// --- the messages

void ChatWinController::ShowMessages(bool resetToOrigin) {
    // Must come before m_messages is replaced, as it compares the old list with the new one.
    if (!resetToOrigin) KeepPlace();
    m_messages = ChatMgr::GetChatMessages();
    m_list->SetNumTotalCells(static_cast<int>(m_messages.size()));
    // A player who is at the newest message stays there and sees new ones come in; anyone further
    // down keeps their place.
    m_list->Update(resetToOrigin || m_list->OnFirstCell());
    emptyLabel->SetText(m_messages.empty() ? MiscMessageMgr::GetWithLoc("chat_empty") : "");
    ChatMgr::MarkAllSeen();
}

// Keeps the scroll position of a player who reads older messages while the list changes.
void ChatWinController::KeepPlace() {
    const auto& messages = ChatMgr::GetChatMessages();
    // Looks for the message at the current place, and if it is gone, for the next older one that
    // is still there. At place 3 of 10 the message is number 6; if two more arrive, it is still
    // number 6 and its place is 12 - 6 - 1 = 5. At place 0 nothing is done, and if no message is
    // found, the place stays as it is.
    for (int index = m_list->CurrentIndex(); index > 0 && index < std::ssize(m_messages); ++index) {
        const ChatMessagePtr& read = m_messages[m_messages.size() - 1 - static_cast<size_t>(index)];
        const auto now = std::ranges::find(messages, read->id, &ChatMessage::id);
        if (now != messages.end()) return m_list->SetCurrentIndex(static_cast<int>(messages.end() - now) - 1);
    }
}

void ChatWinController::FillRow(int index, engine::SceneObject& cell) {
    // With 10 messages, cell 0 gets number 9, the newest.
    const ChatMessagePtr message = m_messages.at(m_messages.size() - 1 - static_cast<size_t>(index));
    Fill(*cell.GetComponent<ChatSlotController>(), message);
}

// A tap on a message shows the way to its sender's city.
void ChatWinController::Fill(ChatSlotController& row, const ChatMessagePtr& message) {
    // The player's own messages don't lead anywhere, so they are not shown as inspected.
    row.SetupMessage(message, m_inspected == message->id && !message->IsOwn(), [this, id = message->id] {
        // A second tap closes it again. The id is remembered and not the row, which may show
        // another message after scrolling. The whole list is updated, because the row inspected
        // before has to change too.
        m_inspected = m_inspected == id ? std::string() : id;
        m_list->Update_(false);
    });
}

void ChatWinController::Refresh(const ChatMessage& message) {
    m_list->CallOnActive([&](engine::SceneObject& cell) {
        auto& row = *cell.GetComponent<ChatSlotController>();
        // Rows out of view need nothing, as FillRow fills them when they come in. The pointer
        // passed on is the row's own m_message, which SetupMessage overwrites; that works because
        // it takes its message by value.
        if (row.Message() && row.Message()->id == message.id) Fill(row, row.Message());
    });
}

// --- what the player does

// Runs for the Enter key and for the button.
void ChatWinController::Submit() {
    GlobalVars::lastInputTime = Main::GetLocalTime();
    if (!ChatMgr::IsChatConnected()) return chatInput->SetValue({});
    // The input line is emptied in any case, but if the filters leave nothing, no message is sent.
    const std::string text =
        Util::ProfanityFilter(Util::EmojiFilter(std::string(TrimBlanks(chatInput->Value()))), false);
    chatInput->SetValue({});
    ShowStatus();
    if (!text.empty()) ChatMgr::SendText(text);
}

void ChatWinController::FixedUpdate() {
    // The buttons below need a player, and the chat needs an alliance.
    if (!Main::pm() || !Main::pm()->IsInAlliance()) return;
    UpdateRequestButton();
    if (const double now = engine::Clock::RealTime(); now >= m_nextRefresh) {
        // Counted from now and not from the time that was due, so a long pause is followed by one
        // refresh and not by a burst: due at 11 but reached at 15.3, the next one comes at 16.3.
        m_nextRefresh = now + 1;
        ChatMgr::RemoveEndedRequests();
        m_list->CallOnActive([](engine::SceneObject& cell) { cell.GetComponent<ChatSlotController>()->UpdateTimes(); });
    }
}

void ChatWinController::UpdateRequestButton() {
    const PlayerModel& player = *Main::pm();
    const bool isConnected = ChatMgr::IsChatConnected();
    std::string text = MiscMessageMgr::GetWithLoc("chat_request_troops");
    // The order matters: a request that can't be bumped says so, even if there is also time left
    // to wait. Otherwise a running wait shows the price of asking now, and with no wait the plain
    // text stays.
    if (!player.CanTroopRequestBump()) {
        text = MiscMessageMgr::GetWithLoc("chat_request_troops_full");
    } else if (!player.CanTroopRequest()) {
        // The price follows from the time left, so both come from the same reading and match in
        // the label.
        const double timeLeft = player.GetTroopRequestTimeRemaining();
        const auto [resource, amount] = Util::GetTroopRequestBumpCost(timeLeft);
        text = MiscMessageMgr::GetWithLoc("chat_request_now", amount, UIMarkup::GetResourceTextIcon(resource)) + '\n' +
               MiscMessageMgr::GetWithLoc("chat_request_timer", UIMarkup::GetTimeString(timeLeft));
    }
    troopRequestButton->Object().GetComponentInChildren<engine::Label>(true)->SetText(text);
    Util::EnableButton(troopRequestButton, isConnected);
    const double wait = player.ChallengeRequestCooldownRemaining();
    challengeButton->Object().GetComponentInChildren<engine::Label>(true)->SetText(
        wait > 0 ? UIMarkup::GetTimeString(wait) : MiscMessageMgr::GetWithLoc("challenge"));
    // Stays enabled during the cooldown, because a tap then tells how long to wait.
    Util::EnableOtherButton(challengeButton, isConnected);
}

void ChatWinController::AskForChallenge() {
    if (!ChatMgr::IsChatConnected()) return;
    if (const double wait = Main::pm()->ChallengeRequestCooldownRemaining(); wait > 0)
        return AllianceBanners::Say("challenge_on_cooldown", UIMarkup::GetTimeString(wait));
    // If the player has a challenge in the chat already, they are asked first; agreeing opens the
    // same window, and cancelling does nothing.
    if (!ChatMgr::FindOwnChallenge()) return WinMgr::ShowAllianceBattleWin();
    WinMgr::ShowOkCancelPopup(MiscMessageMgr::GetWithLoc("challenge_has_challenge_title"),
                              MiscMessageMgr::GetWithLoc("challenge_has_challenge_body"),
                              &WinMgr::ShowAllianceBattleWin, {});
}

REGISTER_WINDOW(ChatWinController);

}  // namespace game
