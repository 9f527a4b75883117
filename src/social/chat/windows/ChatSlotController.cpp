/*
 * Fills one row of the chat list with a message. SetupMessage resets what the kinds of messages
 * share, then picks the Show method for the kind, which fills its part and hands it to FitHeight.
 * UpdateTimes writes what changes with the clock and is also called on its own later. Rows are
 * reused, so whatever one message switches on, the next has to switch off, and the tap handlers
 * hold the message or copies of its data instead of reading it from the row.
 */
#include "social/chat/windows/ChatSlotController.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/session/MainBattle.h"
#include "config/settings/WarSettings.h"
#include "core/text/ExtensionsText.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerAlliances.h"
#include "server/requests/ServerAttacks.h"
#include "social/alliance/AllianceRecord.h"
#include "social/alliance/windows/AllianceBanners.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/windows/Challenges.h"
#include "social/chat/windows/DonateTroopsWinController.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WorldWarWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"

namespace game {
namespace {

const engine::TemplateComponent<ChatSlotController> s_chatSlot("ChatSlotController");

constexpr engine::Color ASKS{0.62f, 0.36f, 0.02f, 1}, COMES{0.12f, 0.45f, 0.16f, 1}, GOES{0.70f, 0.2f, 0.18f, 1},
    SAYS{0.35f, 0.29f, 0.20f, 1};

// Colours the text by what it tells. A type without a case of its own gets the colour of ordinary
// talk, so a new kind needs no change here to be readable.
engine::Color ColorOf(ChatMessage::Type type) {
    using enum ChatMessage::Type;
    switch (type) {
        case TROOP_REQUEST:
        case SPEED_UP_REQUEST:
        case JOIN_REQUEST:
            return ASKS;
        case JOIN_MESSAGE:
        case PROMOTE_MESSAGE:
        case JOIN_ACCEPTED:
            return COMES;
        case LEFT_MESSAGE:
        case KICKED_MESSAGE:
        case DEMOTE_MESSAGE:
            return GOES;
        default:
            return SAYS;
    }
}

std::string AgeAndLevel(const ChatMessage& message) {
    // The title is the bare name if the age is below 1, and a level below 1 is left out. Age 3 and
    // level 40 add a comma, the short name of the age and "(III), 40".
    if (message.userAge < 1) return {};
    return ", " + Age::GetShortAgeName(message.userAge) + " (" + Extensions::ToRoman(message.userAge) + ')' +
           (message.userLevel > 0 ? ", " + std::to_string(message.userLevel) : "");
}

void VisitHome(const PlayerID& player) {
    WinMgr::HideChatWin();
    if (WinMgr::IsWorldWarActive()) WinMgr::HideWorldWar();
    Main::StartPlayerVisit(player, false);
}

// Only participants of the war have a base on its map.
void VisitWarBase(const PlayerID& player) {
    // Load::Never asks for the map without loading it. If there is none, or it has no dot for the
    // player, the chat stays open and a banner tells why.
    WorldWarWinController* map = WinMgr::worldWarWin(Load::Never);
    if (!map || !map->GetDotController(player.id)) return AllianceBanners::Say("worldwar_inspect_warbase_error");
    WinMgr::HideChatWin();
    WarUI::Scout(player);
}

}  // namespace

void ChatSlotController::SetupMessage(ChatMessagePtr shown, bool isInspected, const std::function<void()>& onInspect) {
    // The row takes its share of the message first, because the reference below and
    // ShowWayToSender both go through m_message.
    m_message = std::move(shown);
    m_isInspected = isInspected;
    const ChatMessage& message = *m_message;
    titleLabel->SetText(UIMarkup::EscapeName(message.username) + AgeAndLevel(message));
    ShowWayToSender(isInspected);
    descriptionLabel->SetText(message.text);
    descriptionLabel->SetColor(ColorOf(message.type));
    // The row may have shown an active donation before, which leaves it with the selected card.
    back->SetSpriteName("card");
    Util::OnTap(&back->Object(), "chat_inspect_click", onInspect);
    // Hides the part of the row's previous message. FitHeight turns on the one that is needed.
    for (engine::Widget* part : {requestPart.Get(), joinPart.Get(), replayPart.Get(), challengePart.Get()})
        Util::SetActive(part, false);

    // Troop requests and challenges are cast to shared pointers, as their taps have to keep the
    // message alive. Join requests are told apart by type alone, and a message of no special kind
    // gets no part.
    if (const auto request = std::dynamic_pointer_cast<TroopRequestMessage>(m_message))
        ShowTroopRequest(request);
    else if (const auto* speedUp = dynamic_cast<const SpeedUpRequestMessage*>(&message))
        ShowSpeedUpRequest(*speedUp);
    else if (const auto* replay = dynamic_cast<const ReplayMessage*>(&message))
        ShowReplay(*replay);
    else if (const auto challenge = std::dynamic_pointer_cast<ChallengeMessage>(m_message))
        ShowChallenge(challenge);
    else if (message.type == ChatMessage::Type::JOIN_REQUEST)
        ShowJoinRequest();
    else
        FitHeight(nullptr);
    // Has to follow ShowChallenge, which leaves the remaining time and the enabling of the attack
    // button to it.
    UpdateTimes();
}

void ChatSlotController::UpdateTimes() {
    // A row that hasn't been filled yet has no message.
    if (!m_message) return;
    // An inspected row shows no time. The flag is kept in the row so that later updates leave the
    // label blank as well.
    timeLabel->SetText(m_isInspected ? "" : m_message->TimeText());
    const auto* challenge = dynamic_cast<const ChallengeMessage*>(m_message.get());
    if (!challenge) return;
    // Read once, so the text and the button change over together: above 0 the time is shown and
    // the attack can be tapped, at 0 the challenge has expired and it can't.
    const double timeLeft = challenge->GetTimeRemaining();
    challengeDuration->SetText(
        MiscMessageMgr::GetWithLoc("chat_challenge_title") + " - " +
        (timeLeft > 0 ? MiscMessageMgr::GetWithLoc("chat_challenge_time_remaining", UIMarkup::GetTimeString(timeLeft))
                      : MiscMessageMgr::GetWithLoc("challenge_expired")));
    Util::EnableButton(challengeAttackButton, timeLeft > 0, Util::ButtonColor::Red);
}

// While a war is on, its map offers both the sender's home city and their war base.
void ChatSlotController::ShowWayToSender(bool isInspected) {
    // A copy for the taps, which must still lead to this sender if the row shows another message
    // later.
    const PlayerID sender{m_message->userId, m_message->username};
    const bool isOverWar = GlobalVars::worldWarEnabled && WinMgr::IsWorldWarActive();
    const WorldWarState war = WorldWarMgr::GetState();
    const bool isUnderWay = war == WorldWarState::PLANNING_DAY || war == WorldWarState::BATTLE_DAY;
    // Away from the war map an inspected row offers just the visit. On the map it offers both ways
    // during planning and battle days, and neither in any other state of the war.
    visitButton->SetActive(isInspected && (!isOverWar || isUnderWay));
    warBaseButton->SetActive(isInspected && isOverWar && isUnderWay);
    visitLabel->SetText(MiscMessageMgr::GetWithLoc(isOverWar ? "worldwar_inspect_home" : "alliance_visit_button"));
    Util::OnTap(visitButton, "chat_visit_click", [sender] { VisitHome(sender); });
    Util::OnTap(warBaseButton, "chat_visit_war_base_click", [sender] { VisitWarBase(sender); });
}

// Sets the row's height from its text and the part for its kind of message.
void ChatSlotController::FitHeight(engine::Widget* part) {
    constexpr float TITLE = 30, FOOT = 12, GAP = 4;
    // The label must lay out its new text before its height is read, or the row would be sized for
    // the previous message.
    descriptionLabel->UpdateText();
    const float text = descriptionLabel->Text().empty() ? 0 : descriptionLabel->Height();
    // With a text 40 high and a part 50 high, the card gets 30 + 40 + 12 + 54 = 136 and the row
    // 140. The extra GAP on the row keeps the cards apart.
    const float height = TITLE + text + FOOT + (part ? part->Height() + GAP : 0);
    back->SetHeight(height);
    Object().GetComponent<engine::Widget>()->SetHeight(height + GAP);
    back->UpdateAnchors();
    if (!part) return;
    Util::SetActive(part, true);
    part->UpdateAnchors();
}

// --- requests

void ChatSlotController::ShowProgress(int done, int of) {
    // A capacity of 0 gives an empty bar instead of a division by zero. The casts keep the
    // fraction: 3 of 8 is 0.375, where whole numbers would give 0.
    donateBar->SetValue(of > 0 ? static_cast<float>(done) / static_cast<float>(of) : 0);
    donateLabel->SetText(std::to_string(done) + '/' + std::to_string(of));
    FitHeight(requestPart);
}

void ChatSlotController::ShowTroopRequest(const std::shared_ptr<TroopRequestMessage>& request) {
    back->SetSpriteName(request->IsActiveDonation ? "card_selected" : "card");
    donateButtonLabel->SetText(MiscMessageMgr::GetWithLoc("alliance_donate_button"));
    // Hidden rather than greyed out when the player can't donate to this request; the progress
    // below is shown either way.
    Util::SetActive(donateButton, request->CanDonateTo());
    Util::GreenOutButton(donateButton);
    Util::OnTap(&donateButton->Object(), "trooprequestmsg:msgbuttonclick", [request] {
        // Asked when the button is tapped, since the row may have been filled before the messages
        // arrived.
        if (!ChatMgr::HasGottenMessages()) return AllianceBanners::Say("settings_please_wait");
        if (auto* window = WinMgr::donateTroopsWin()) window->Open(request);
    });
    ShowProgress(request->GetShownDonations(), request->capacity);
}

void ChatSlotController::ShowSpeedUpRequest(const SpeedUpRequestMessage& request) {
    // The callbacks of the message may be unset: that counts as no assists here, and as not yet
    // assisted for the button below.
    const int assists = request.assists ? request.assists() : 0;
    donateButtonLabel->SetText(MiscMessageMgr::GetWithLoc("alliance_speedup_assist_title"));
    // The button disappears when the request is full or the player's own, and is merely disabled
    // once the player has assisted.
    Util::SetActive(donateButton, assists < request.capacity && !request.IsOwn());
    Util::EnableButton(donateButton, !request.hasAssisted || !request.hasAssisted());
    Util::OnTap(&donateButton->Object(), "speedup_assist_click", request.assist);
    ShowProgress(assists, request.capacity);
}

void ChatSlotController::ShowJoinRequest() {
    // Builds the tap handler for either answer, as accepting and rejecting differ just in the
    // server call. It copies the ids, so the row may be reused before the server replies. The
    // message goes away on success; after a failure it stays and can be answered again.
    const auto answer = [alliance = m_message->allianceId, player = m_message->userId,
                         id = m_message->id](auto request) {
        return [=] {
            request(alliance, player, [id](bool success) {
                if (success) ChatMgr::RemoveChatMessage(id);
            });
        };
    };
    Util::OnTap(acceptButton, "chat_accept_click", answer(&ServerHVMREST::AcceptAllianceRequest));
    Util::OnTap(declineButton, "chat_decline_click", answer(&ServerHVMREST::RejectAllianceRequest));
    // Members below council rank see the text of the request but not the buttons.
    const bool mayAnswer = Main::pm()->AllianceRankAtLeast(AllianceRank::COUNCIL);
    FitHeight(mayAnswer ? joinPart.Get() : nullptr);
}

// --- battles

// The player who shares the replay is on the blue side.
void ChatSlotController::ShowReplay(const ReplayMessage& replay) {
    // If the one who shares it was attacked, the attacker goes to the red side and the defender to
    // the blue one.
    const bool hasAttacked = replay.attacker.id == replay.userId;
    const auto fill = [](engine::Image* crest, engine::Label* name, engine::Label* alliance, const PlayerID& player,
                         const std::string& allianceName, int32_t crestNumber) {
        name->SetText(player.name);
        alliance->SetText(allianceName);
        // A player without an alliance has no crest to show.
        Util::SetActive(crest, !allianceName.empty());
        Extensions::SetUISpriteNameUsingXmlId(crest, Clan2::GetCrestSpriteId(crestNumber));
    };
    attackSprite->SetSpriteName(hasAttacked ? "chatwin_attackBlue" : "chatwin_attackRed");
    // This call and the next choose opposite sides, so each side is filled exactly once and
    // nothing from an earlier replay is left.
    fill(hasAttacked ? blueCrest : redCrest, hasAttacked ? blueNameLabel : redNameLabel,
         hasAttacked ? blueAllianceLabel : redAllianceLabel, replay.attacker, replay.attackerAlliance,
         replay.attackerCrest);
    fill(hasAttacked ? redCrest : blueCrest, hasAttacked ? redNameLabel : blueNameLabel,
         hasAttacked ? redAllianceLabel : blueAllianceLabel, replay.attackee, replay.attackeeAlliance,
         replay.attackeeCrest);
    // With 2 stars, the pictures at 0 and 1 are filled and the rest are empty.
    for (int i = 0; i < static_cast<int>(stars.size()); ++i)
        stars[static_cast<size_t>(i)]->SetSpriteName(i < replay.stars ? "star" : "star_empty");
    percentLabel->SetText(NumericFormatter::ToPercentString(replay.damage));
    watchButton->SetActive(replay.ReplayAvailable());
    Util::SetActive(oldReplayLabel, !replay.ReplayAvailable());
    // Copies the whole replay, because the reference is good just as long as the row holds this
    // message.
    Util::OnTap(watchButton, "chat_watch_click", [replay] {
        const auto record = ServerHVMREST::GetReplay(replay.replayUrl, replay.attacker.id, replay.attackee.id);
        WinMgr::Hide(WindowId::chatWin);
        Main::StartReplay(record, nullptr, {}, false, false);
    });
    FitHeight(replayPart);
}

void ChatSlotController::ShowChallenge(const std::shared_ptr<ChallengeMessage>& challenge) {
    using enum ChallengeMessage::State;
    const ChallengeMessage::State state = challenge->GetState();
    const ChallengeResultData* mine = challenge->GetMyResult();
    // The first case that applies wins: a wrong version hides even a result the player has, and so
    // does a running update. Without a result the label is blank.
    challengeResultLabel->SetText(state == WrongVersion ? MiscMessageMgr::GetWithLoc("chat_challenge_version")
                                  : state == Updating   ? MiscMessageMgr::GetWithLoc("challenge_updating")
                                  : !mine               ? std::string()
                                                        : MiscMessageMgr::GetWithLoc("chat_challenge_you_got") + '\n' +
                                                std::to_string(mine->stars) + "[star] " +
                                                NumericFormatter::ToPercentString(mine->damage));
    // At most one of the two buttons is visible. Others see the attack button until they have
    // attacked and the results afterwards, while the owner sees the results from the start. In the
    // wrong version or during an update both are hidden.
    Util::SetActive(challengeAttackButton, state == HasNotAttacked && !challenge->IsOwn());
    Util::OnTap(&challengeAttackButton->Object(), "challenge_attack_click",
                [challenge] { Challenges::Attack(challenge); });
    Util::SetActive(challengeResultsButton, state == HasAttacked || (state == HasNotAttacked && challenge->IsOwn()));
    // There is something to look at once anyone has attacked; the player's own result counts even
    // if attackOccurred isn't set.
    Util::EnableOtherButton(challengeResultsButton, challenge->attackOccurred || mine);
    Util::OnTap(&challengeResultsButton->Object(), "challenge_results_click",
                [challenge] { Challenges::ShowResults(*challenge); });
    FitHeight(challengePart);
}

}  // namespace game
