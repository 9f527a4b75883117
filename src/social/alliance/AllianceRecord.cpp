/*
 * Builds alliances and their members from server records, and writes the fields that a player can
 * edit back into a request. Alliance::FromServer fills the alliance first and then passes it to
 * each member, which copies its ids. The times in the records are milliseconds, while
 * Main::getTime is compared in seconds, so they are divided by 1000 where they are used.
 */
#include "social/alliance/AllianceRecord.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/UtilEncoding.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {

std::string GetDisplayName(AllianceRank rank) {
    // The enum's name becomes part of the text key, as in alliance_rank_coleader, so renaming a
    // rank also changes the key that is looked up.
    return MiscMessageMgr::GetWithLoc("alliance_rank_" + ToLowerLetters(ToText(rank)));
}

std::string Clan2::GetPrivacyText(const std::string& privacy) {
    return MiscMessageMgr::GetWithLoc("alliance_type_" + ToLowerLetters(privacy));
}

void Clan2::LoadData(const JsonValue& record) {
    const auto readTyped = [&record](std::string& text, const char* encoded, const char* plain) {
        // A text is replaced if either form of its key is present, and keeps its value otherwise.
        // An empty text that was sent therefore clears the old one.
        if (record.Has(encoded) || record.Has(plain)) text = Util::RetrieveAllianceText(record, encoded, plain);
    };
    clanId = record["id"].ToInt(clanId);
    ownerId = record["ownerId"].ToInt(ownerId);
    readTyped(clanName, "name64", "name");
    crest = record["crest"].ToInt(crest);
    readTyped(motto, "motto64", "motto");
    privacy = record["privacy"].ToText(privacy);
    ratingRequirement = record["ratingRequirement"].ToInt(ratingRequirement);
    rating = record["rating"].ToInt(rating);
    language = record["language"].ToText(language);
    clean = record["clean"].ToBool(clean);
    memberCount = record["memberCount"].ToInt(memberCount);
    glory = record["glory"].ToInt(glory);
    leaderName = record["leaderName"].ToText(leaderName);
    // Reset first, so that nothing of the former leader's league stays behind when the record has
    // none or only a part of it.
    leaderLeague.Reset();
    leaderLeague.LoadObject(record["leaderLeagueMembership"]);
    level = record["level"].ToInt(level);
    if (record.Has("levelCompletionPercentage")) {
        nextLevelPercent = record["levelCompletionPercentage"].ToDouble();
        DBG::Log("LevelCompletionPercentage Received [{0}]", DBG::INFO, DBG::Player, nextLevelPercent);
    }
    readTyped(description, "desc64", "desc");
}

JsonValue Clan2::GetSaveData() const {
    // Typed texts are sent as Base64. The keys differ from those that LoadData reads, such as
    // clanId instead of id and clanName64 instead of name64, so this map can't be read back with
    // it.
    return JsonValue::MakeMap({{"clanId", clanId},
                               {"clanName64", Util::Base64Encode(clanName)},
                               {"crest", crest},
                               {"raidMap", ""},
                               {"raidMapProgression", "0"},
                               {"motto64", Util::Base64Encode(motto)},
                               {"desc64", Util::Base64Encode(description)},
                               {"ratingRequirement", ratingRequirement},
                               {"privacy", privacy},
                               {"language", language},
                               {"clean", clean}});
}

ClanMember ClanMember::FromServer(const JsonValue& record, const Clan2& alliance) {
    ClanMember member;
    member.allianceId = alliance.clanId;
    member.ownerId = alliance.ownerId;
    member.id = {record["userId"].ToInt(-1), Util::TotallyUnEscape(record["name"].ToText())};
    // The names are matched in upper case, hence the conversion. An unknown or missing rank
    // becomes ALLY, the lowest, so it never grants more rights.
    member.rank = ParseAllianceRank(ToUpperLetters(record["rank"].ToText())).value_or(AllianceRank::ALLY);
    member.xp = record["xp"].ToInt();
    member.rating = record["rating"].ToInt();
    member.assistGiven = record["assistGiven"].ToInt();
    member.assistReceived = record["assistReceived"].ToInt();
    member.lifetimeAssistGiven = record["lifetimeAssistGiven"].ToInt();
    member.lifetimeAssistReceived = record["lifetimeAssistReceived"].ToInt();
    member.worldWarStatus = record["warStatus"].ToBool(true);
    // An end time of 5000000 ms is 5000 s: at time 4990 the member is in a war, at 5000 no longer.
    // Without an end time the member counts as not in a war.
    const bool isInWar = record.Has("warEndTime") && Main::getTime() < record["warEndTime"].ToDouble() / 1000;
    // During a war the preference is false whatever the record says; outside one, a missing
    // preference counts as true.
    member.worldWarPreference = !isInWar && record["warPreference"].ToBool(true);
    member.league = record["league"].ToInt(-1);
    member.division = record["division"].ToInt(-1);
    member.season = record["season"].ToInt(-1);
    member.age = record["level"].ToInt(-1);
    member.nation = record["nation"].ToText();
    member.lastSyncTime = record["lastSyncTime"].ToDouble();
    return member;
}

std::string ClanMember::LastSyncTimeDisplayText() const {
    constexpr double ONLINE_SECONDS = 300;
    const double elapsed = Main::getTime() - lastSyncTime / 1000;
    // At time 10000, a last sync of 9800000 ms is 200 seconds ago and shows as online; 9700000 ms
    // is exactly 300 and shows the elapsed time.
    if (elapsed >= ONLINE_SECONDS) return UIMarkup::GetTimeString(elapsed);
    return std::string(UIMarkup::successColor) + MiscMessageMgr::GetWithLoc("alliance_status_online") +
           std::string(UIMarkup::endMarkup);
}

Alliance Alliance::FromServer(const JsonValue& record, int32_t allianceId) {
    Alliance alliance;
    alliance.info.LoadData(record);
    // Set after LoadData, which may have read another id from the record, and before the loop,
    // because each member copies it.
    alliance.info.clanId = allianceId;
    for (const JsonValue& member : record["memberData"].Items())
        alliance.members.push_back(ClanMember::FromServer(member, alliance.info));
    return alliance;
}

}  // namespace game
