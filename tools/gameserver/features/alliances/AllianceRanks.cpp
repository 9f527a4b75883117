/*
 * Promotes, demotes and removes members for a caller of higher rank, and mails a leader's message
 * to the whole alliance. Promote, Demote and Kick share one gate, FindSubordinate, which checks
 * the caller and then fills in both ranks; each of them goes on to change the standing and post a
 * line to the chat.
 */
#include <algorithm>

#include "core/text/Utf8.h"
#include "engine/ControlCharacters.h"
#include "features/Mail.h"
#include "features/Stock.h"
#include "features/alliances/AllianceChat.h"
#include "features/alliances/Alliances.h"

// What members of a higher rank do with others, and messages to all.
namespace gameserver {
namespace {

// Ranks are plain numbers here, so that the next one up or down is one step away. Complete only if
// FindSubordinate returned no refusal.
struct Subordinate {
    int64_t player = -1;
    int32_t rank = 0, ownRank = 0;
};

// The member that the request names, if the caller outranks that one.
std::optional<Reply> FindSubordinate(Call& call, Subordinate& found) {
    if (auto refusal = RefuseStranger(call, AllianceRank::COUNCIL)) return refusal;
    found.player = call.body["member_id"].ToLong(-1);
    const Membership member = MembershipOf(call.database, found.player);
    if (member.alliance != call.Part(0)) return Reply{Status::NOT_IN_ALLIANCE, {}, "no member", false};
    found.rank = static_cast<int32_t>(member.rank);
    found.ownRank = static_cast<int32_t>(MembershipOf(call.database, call.player).rank);
    // Nobody is below their own rank, so this also keeps callers from naming themselves.
    if (found.rank >= found.ownRank) return Reply{Status::RANK_TOO_LOW, {}, "not below one's own rank", false};
    return std::nullopt;
}

void SetRank(Database& database, int64_t player, int32_t rank) {
    database.Run("UPDATE alliance_standing SET rank = ? WHERE player = ?", rank, player);
}

// If a leader promotes a co-leader, the two change places.
Reply Promote(Call& call) {
    Subordinate member;
    if (auto refusal = FindSubordinate(call, member)) return *refusal;
    const int32_t rank = member.rank + 1;
    // The member stood below the caller, so the new rank is at most the caller's own, and LEADER
    // comes up only when the caller is the leader. Stepping down here keeps the alliance at one
    // leader.
    if (rank == static_cast<int32_t>(AllianceRank::LEADER)) SetRank(call.database, call.player, member.rank);
    SetRank(call.database, member.player, rank);
    PostToChat(call, call.Part(0), call.player, "PROMOTE_MESSAGE", NameOf(call.database, member.player));
    return {};
}

Reply Demote(Call& call) {
    Subordinate member;
    if (auto refusal = FindSubordinate(call, member)) return *refusal;
    // Ranks start at 0, so one less would be no rank.
    if (member.rank == 0) return Reply::Decline("the lowest rank");
    SetRank(call.database, member.player, member.rank - 1);
    PostToChat(call, call.Part(0), call.player, "DEMOTE_MESSAGE", NameOf(call.database, member.player));
    return {};
}

Reply Kick(Call& call) {
    Subordinate member;
    if (auto refusal = FindSubordinate(call, member)) return *refusal;
    PostToChat(call, call.Part(0), call.player, "KICKED_MESSAGE", NameOf(call.database, member.player));
    SendMail(call, member.player, MakeAllianceMail(call, call.Part(0), "ALLIANCE_KICKED"));
    // More than clearing the alliance: this also runs the leave hooks of other features.
    ExitAlliance(call, member.player);
    return {};
}

Reply SendLeaderMail(Call& call) {
    constexpr size_t LONGEST_SUBJECT = 100, LONGEST_TEXT = 1000;
    if (auto refusal = RefuseStranger(call, AllianceRank::COLEADER)) return *refusal;
    // Line breaks survive in the text, but become spaces in the subject.
    const std::string subject = engine::ReplaceControlCharacters(call.body["subject"].ToText(), ' '),
                      text = engine::ReplaceControlCharacters(call.body["message"].ToText(), ' ', "\n");
    // The text may be empty, the subject may not.
    if (subject.empty() || game::ToUtf16(subject).size() > LONGEST_SUBJECT || game::ToUtf16(text).size() > LONGEST_TEXT)
        return Reply::Decline("too short or too long");
    JsonValue mail = MakeAllianceMail(call, call.Part(0), "ALLIANCE_LEADER");
    // The subject becomes the first paragraph, or the whole message if there is no text.
    mail.Set("message", text.empty() ? subject : subject + "\n\n" + text);
    // The sender is a member too and gets a copy.
    for (const int64_t member : MembersOf(call.database, call.Part(0))) SendMail(call, member, mail);
    return {};
}

const RouteTable ALLIANCE_RANK_ROUTES = {
    {"POST", "alliance/{}/promote", Promote, Effect::Deferrable},
    {"POST", "alliance/{}/demote", Demote, Effect::Deferrable},
    {"POST", "alliance/{}/kick", Kick, Effect::Deferrable},
    {"POST", "alliance/{}/leaderMail", SendLeaderMail, Effect::Deferrable},
};

}  // namespace
}  // namespace gameserver
