/*
 * Looks up what the law of a job type allows, decides whether the player may ask the alliance for
 * help, and builds and sends the request. The lookups go through one table of tags, by way of
 * KindOf, so an unknown type ends in -1, null, NONE or an empty text. SendRequest fills a request
 * from the job and the player, holds a lock while the server answers, and puts the confirmed
 * request into the alliance's RequestData, where the other methods find it. It does not consult
 * CanRequestForType, so that check is left to its caller.
 */
#include "social/assistance/AllianceSpeedupRequestUtility.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/AllianceSettings.h"
#include "config/tags/ResourceEnum.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "server/RequestLock.h"
#include "server/requests/ServerLaws.h"
#include "social/alliance/AllianceModel.h"
#include "social/assistance/AllianceRequest.h"
#include "social/laws/AllianceLawConfig.h"
#include "social/laws/AllianceLawMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/speedups/SpeedableTarget.h"
#include "world/items/ConsumableConfig.h"

namespace game {
namespace {

// The tags of one type of job.
struct SpeedupKind {
    // Decides whether the player may ask, and at which level the stats below are read.
    AllianceLaw law;
    const char *item, *assistCount, *itemLevel, *cooldown;  // names of tags
    const char* defaultMessage;
};

// The rows stand in the order of the enum's values, as KindOf uses the value as the index:
// BUILDING is 0, LIBRARY 1, UNIVERSITY 2. A new type before MAX_VALUE needs its row at the same
// place, or KindOf would read the wrong row or go past the end.
constexpr SpeedupKind SPEEDUP_KINDS[] = {
    {AllianceLaw::SPEEDUPS_BUILDING, "alliance_speedup_building", "alliance_speedup_assist_count_building",
     "alliance_speedup_level_building", "alliance_speedup_cooldown_building",
     "alliance_speedup_request_default_message_building"},
    {AllianceLaw::SPEEDUPS_LIBRARY, "alliance_speedup_library", "alliance_speedup_assist_count_library",
     "alliance_speedup_level_library", "alliance_speedup_cooldown_library",
     "alliance_speedup_request_default_message_library"},
    {AllianceLaw::SPEEDUPS_UNIVERSITY, "alliance_speedup_university", "alliance_speedup_assist_count_university",
     "alliance_speedup_level_university", "alliance_speedup_cooldown_university",
     "alliance_speedup_request_default_message_university"},
};

// Null for UNKNOWN and MAX_VALUE. The range check comes before the cast, since -1 as size_t would
// be a huge index.
const SpeedupKind* KindOf(AllianceSpeedupType type) {
    return IsSpeedupType(type) ? &SPEEDUP_KINDS[static_cast<size_t>(type)] : nullptr;
}

// A stat that the type's law gives; -1 for an unknown type.
int32_t ReadSpeedupStat(AllianceSpeedupType type, const char* SpeedupKind::*stat, std::optional<int32_t> lawLevel) {
    // The pointer to member picks the column of the table, so the getters for assists, item level
    // and cooldown share this one lookup.
    const SpeedupKind* kind = KindOf(type);
    const TagEnum tag = kind ? Tag::FindByParts({kind->*stat}) : TagEnum::NULL_TAG;
    // A tag that can't be found counts as an unknown type too. Callers can tell this -1 from a 0,
    // which is a stat without a value.
    if (tag == TagEnum::NULL_TAG) return -1;
    // With a level, the answer comes from the law's config and doesn't depend on the player.
    // Without one, it is the player's present total, or 0 while there is no player.
    if (lawLevel) return AllianceLawDataConfig::Current().GetLawBonusAtLevel(kind->law, tag, *lawLevel);
    return Main::pm() ? Main::pm()->GetTotalStat(tag) : 0;
}

// Also the null check for the methods that use Main::pm() directly, such as HasSpeedupLaw, so it
// has to be called before them.
bool IsOwnAllianceReady() {
    const PlayerModel* player = Main::pm();
    return player && player->am.IsPlayerCurrentAllianceLoaded() && AllianceLawMgr::HasBuiltParliament() &&
           GlobalVars::EnableAllianceRequests;
}

// Level 0 means that the law isn't there yet. Main::pm() must not be null here.
bool HasSpeedupLaw(AllianceSpeedupType type) {
    const SpeedupKind* kind = KindOf(type);
    return kind && Main::pm()->am.ResearchData.GetLawLevel(kind->law) >= 1;
}

// One lock for all types of jobs. It is held from sending until the reply, so a second request in
// between is turned away, even for another job.
RequestLock s_helpRequest;

void TellThatRequestFailed() {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("alliance_speedup_request_failed"));
}

// The server sets the id and the expiration. Returns null, logged, for a job that allies can't help with.
std::shared_ptr<AllianceSpeedupRequest> MakeSpeedupRequest(const SpeedableTarget& target, const std::string& message) {
    const PlayerModel& player = *Main::pm();
    if (!player.am.IsPlayerCurrentAllianceLoaded()) return nullptr;
    const auto request = std::make_shared<AllianceSpeedupRequest>();
    const std::string icon = player.GetLeagueIcon();
    // Without a league icon the name stands alone, so that it doesn't begin with a space.
    request->Message = {message, icon.empty() ? player.GetPlayerName() : icon + ' ' + player.GetPlayerName(),
                        player.GetAge(), player.GetLevel()};
    request->UserId = player.id();
    request->SpeedupType = target.GetSpeedupType();
    // The level is stored with the request, so its terms can still be read with GetMaxNumAssists
    // and GetConsumableLevel after the law has risen.
    request->LawLevel =
        player.am.ResearchData.GetLawLevel(AllianceSpeedupRequestUtility::GetLawForSpeedupType(request->SpeedupType));
    request->TargetId = target.GetRequestTargetId();
    request->TargetType = target.GetRequestTargetType();
    request->JobSeconds = target.GetTimeLeft();
    request->AssistResourceType = ResourceEnumExtensions::ToResourceEnum(target.GetAssistResource());
    // Both are needed: the resource type, and an id by which GetRequestForTarget can find the
    // request again, as that method never matches an empty one.
    if (request->AssistResourceType != ResourceEnum::NONE && !request->TargetId.empty()) return request;
    DBG::Log("[AllianceSpeedupRequest] Unable to determine assist resource type for target.", DBG::ERROR, DBG::Player);
    return nullptr;
}

}  // namespace

int32_t AllianceSpeedupRequestUtility::GetMaxNumAssists(SpeedupType type, std::optional<int32_t> lawLevel) {
    return ReadSpeedupStat(type, &SpeedupKind::assistCount, lawLevel);
}

int32_t AllianceSpeedupRequestUtility::GetConsumableLevel(SpeedupType type, std::optional<int32_t> lawLevel) {
    return ReadSpeedupStat(type, &SpeedupKind::itemLevel, lawLevel);
}

int32_t AllianceSpeedupRequestUtility::GetRequestCooldownDurationSeconds(SpeedupType type) {
    constexpr int32_t HOUR = 3600;
    // The stat is in hours: 8 gives 28800 seconds. A negative value is passed on as plain -1, not
    // multiplied to -3600.
    const int32_t hours = ReadSpeedupStat(type, &SpeedupKind::cooldown, {});
    return hours < 0 ? -1 : hours * HOUR;
}

// Null for an unknown type and for an item whose tag isn't found, so the result needs a check
// before use.
const ConsumableConfig* AllianceSpeedupRequestUtility::GetConsumableConfig(SpeedupType type) {
    const SpeedupKind* kind = KindOf(type);
    const TagEnum item = kind ? Tag::FindByParts({kind->item}) : TagEnum::NULL_TAG;
    return item != TagEnum::NULL_TAG ? ConsumableConfig::Get(item) : nullptr;
}

AllianceLaw AllianceSpeedupRequestUtility::GetLawForSpeedupType(SpeedupType type) {
    const SpeedupKind* kind = KindOf(type);
    return kind ? kind->law : AllianceLaw::NONE;
}

// --- whether the player may ask

bool AllianceSpeedupRequestUtility::MeetsRequestPrereqs(SpeedupType type) {
    return IsOwnAllianceReady() && HasSpeedupLaw(type);
}

// The order matters: IsOwnAllianceReady proves that there is a player, and the three checks after
// it use Main::pm() without asking again.
bool AllianceSpeedupRequestUtility::CanRequestForType(SpeedupType type) {
    return IsSpeedupType(type) && IsOwnAllianceReady() && GetRequestCooldownTimeRemaining(type) <= 0 &&
           HasSpeedupLaw(type) && !HasActiveRequestForType(type);
}

// A request that has run out or has all its helpers no longer counts, so it doesn't keep the
// player from asking again. Main::pm() must not be null.
bool AllianceSpeedupRequestUtility::HasActiveRequestForType(SpeedupType type) {
    return std::ranges::any_of(Main::pm()->am.RequestData.GetSpeedupRequestsForCurrentUser(),
                               [type](const std::shared_ptr<AllianceSpeedupRequest>& request) {
                                   return request->SpeedupType == type && IsRequestAlive(*request);
                               });
}

double AllianceSpeedupRequestUtility::GetRequestCooldownTimeRemaining(SpeedupType type) {
    return Main::pm()->am.PlayerData.GetRequestCooldownTimeRemaining(type);
}

bool AllianceSpeedupRequestUtility::IsRequestAlive(const AllianceSpeedupRequest& request) {
    return !request.IsExpired() && !request.IsFulfilledToMax();
}

// --- the player's requests

std::shared_ptr<AllianceSpeedupRequest> AllianceSpeedupRequestUtility::GetRequestForTarget(
    SpeedupType type, const std::string& targetId) {
    const PlayerModel* player = Main::pm();
    // An empty id would otherwise match a request whose own id is empty. Unlike
    // HasActiveRequestForType, this doesn't ask IsRequestAlive.
    if (!player || targetId.empty()) return nullptr;
    for (auto& request : player->am.RequestData.GetSpeedupRequestsForCurrentUser())
        if (request->SpeedupType == type && request->TargetId == targetId) return request;
    return nullptr;
}

void AllianceSpeedupRequestUtility::CancelCurrentRequest(const std::string& targetId, SpeedupType type) {
    // Does nothing when no request fits. GetRequestForTarget returns null without a player, so
    // Main::pm() is valid once there is a request.
    if (const auto request = GetRequestForTarget(type, targetId)) Main::pm()->am.RequestData.RemoveRequest(request);
}

// --- asking

std::string AllianceSpeedupRequestUtility::GetDefaultRequestMessage(const SpeedableTarget& target) {
    const SpeedupKind* kind = KindOf(target.GetSpeedupType());
    return kind ? MiscMessageMgr::GetWithLoc(kind->defaultMessage, target.GetDisplayName()) : std::string();
}

void AllianceSpeedupRequestUtility::ShowResearchSelectionPopup() {
    WinMgr::ShowOkClosePopup(MiscMessageMgr::GetWithLoc("alliance_speedup_request_select_research_title"),
                             MiscMessageMgr::GetWithLoc("alliance_speedup_request_select_research_body"), {},
                             MiscMessageMgr::GetWithLoc("museum_confirm_button"));
}

void AllianceSpeedupRequestUtility::SendRequest(const SpeedableTarget& target, const std::string& message) {
    const auto request = MakeSpeedupRequest(target, message);
    // Comes before the lock is taken. A request that can't be built never gets a reply, and it is
    // the reply that releases the lock.
    if (!request) return TellThatRequestFailed();
    if (!s_helpRequest.TryHold()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));
    ServerHVMREST::RequestAllianceSpeedup(
        Main::pm()->GetClanId2(), *request, [](const std::shared_ptr<AllianceSpeedupRequest>& confirmed) {
            // Released first, on success and failure alike, or the player could not ask again.
            s_helpRequest.Release();
            PlayerModel* player = Main::pm();
            // The player is looked up anew, because he or his alliance may be gone by the time the
            // reply comes. A null reply is a failure.
            if (confirmed && player && player->am.IsPlayerCurrentAllianceLoaded())
                return player->am.RequestData.AddRequest(confirmed, false);
            DBG::Log("[AllianceSpeedupRequestUtility] Alliance speedup request failed. Alerting the user.", DBG::WARN,
                     DBG::Player);
            TellThatRequestFailed();
        });
}

}  // namespace game
