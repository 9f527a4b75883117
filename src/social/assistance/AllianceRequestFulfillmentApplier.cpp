/*
 * Has the server apply the help given on the player's own requests, and moves the start times of
 * the jobs accordingly. ApplyForCurrentUser takes a snapshot of the requests, marks their jobs as
 * waiting and sends the call. Once the answer is there and the player is at home, it clears the
 * marks, sets the new start times, marks the helps as applied and reports the targets that were
 * sped up. A lock shared across the file keeps a second application from starting before the
 * answer to the first.
 */
#include "social/assistance/AllianceRequestFulfillmentApplier.h"

#include <algorithm>
#include <iterator>
#include <memory>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "core/io/JsonValue.h"
#include "core/io/RVGUtil.h"
#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"
#include "player/PlayerModel.h"
#include "progression/library/LibraryHelper.h"
#include "progression/university/MasteryData.h"
#include "progression/university/UniversityHelper.h"
#include "progression/wonders/WonderHelper.h"
#include "server/RequestLock.h"
#include "server/requests/ServerLaws.h"
#include "social/alliance/AllianceModel.h"
#include "social/assistance/AllianceRequest.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/upgrades/JobSpeedUps.h"
#include "world/upgrades/UpgradeHelper.h"

namespace game {
namespace {

using SpeedupRequest = std::shared_ptr<AllianceSpeedupRequest>;
using SpeedupRequests = std::vector<SpeedupRequest>;

// Held from the sending to the answer, not until the answer has been worked through: that part may
// wait until the player is home.
RequestLock s_application;

EntityController* FindEntityOfRequest(const AllianceSpeedupRequest& request) {
    // Target ids are texts: "12" is looked up as 12, and one that is no number as -1. Callers have
    // to expect null, for the building may be gone.
    EntityController* entity = Main::pm()->GetObjectByUniqueId(ParseNumber<int32_t>(request.TargetId).value_or(-1));
    if (!entity)
        DBG::Log(
            "[AllianceRequestFulfillmentApplier] Unable to find upgradable entity with unique ID {0} (request ID: {1})",
            DBG::WARN, DBG::Player, request.TargetId, request.Id);
    return entity;
}

int32_t SkillOfRequest(const AllianceSpeedupRequest& request) {
    return ParseNumber<int32_t>(request.TargetId).value_or(-1);
}

LibraryHelper* FindLibraryOfRequest(const AllianceSpeedupRequest& request) {
    // A library request names a piece of research, not a building, so the library is simply the
    // first entity with that tag.
    const auto building = TagQuery::First(TagEnum::library);
    auto* library = building ? building->Get<LibraryHelper>() : nullptr;
    if (!library)
        DBG::Log("[AllianceRequestFulfillmentApplier] Unable to find library (request ID: {0})", DBG::ERROR,
                 DBG::Player, request.Id);
    return library;
}

// While they wait, the jobs can't be sped up in another way.
void SetInFlightForRequestTargets(const SpeedupRequests& requests, bool inFlight) {
    // Runs twice per application with the same list, first with true and then with false, so that
    // the marks pair up. Targets are looked up anew each time, and one that no longer exists is
    // passed over.
    for (const SpeedupRequest& request : requests) {
        if (request->SpeedupType == AllianceSpeedupType::LIBRARY)
            if (auto* library = FindLibraryOfRequest(*request))
                library->SetSpeedUpInFlight(request->TargetId, inFlight, true);
        if (request->SpeedupType == AllianceSpeedupType::UNIVERSITY) {
            Main::pm()->sm.Masteries().SetSpeedUpInFlight(SkillOfRequest(*request), inFlight);
            if (const UniversityHelper* university = UniversityHelper::AtHome()) university->ShowSpinner(inFlight);
        }
        if (request->SpeedupType == AllianceSpeedupType::BUILDING)
            if (const EntityController* entity = FindEntityOfRequest(*request)) {
                // Entities with an UpgradeHelper keep the mark there; for others JobSpeedUps keeps
                // it.
                if (auto* upgrade = entity->Get<UpgradeHelper>())
                    upgrade->SetSpeedUpInFlight(inFlight, true);
                else
                    JobSpeedUps::SetInFlight(*entity, {}, inFlight);
            }
    }
}

// False for a job that has ended meanwhile.
bool TrySetStartTimeForRequestTarget(const AllianceSpeedupRequest& request, double startTime) {
    // TargetType decides here, not SpeedupType as for the marks: it tells a "wonder" from a
    // "building", and the two take their start time through different calls.
    if (request.TargetType == "library") {
        auto* library = FindLibraryOfRequest(request);
        return library && library->TrySetResearchStartTime(request.TargetId, startTime);
    }
    if (request.TargetType == "university")
        return Main::pm()->sm.Masteries().TrySetResearchStartTime(SkillOfRequest(request), startTime, {});
    if (request.TargetType != "building" && request.TargetType != "wonder") {
        DBG::Log(
            "[AllianceRequestFulfillmentApplier] Unable to set start time for target of unhandled speedup request "
            "type {0} (request ID: {1})",
            DBG::ERROR, DBG::Player, request.SpeedupType, request.Id);
        return false;
    }
    EntityController* entity = FindEntityOfRequest(request);
    if (!entity) return false;
    auto* wonder = entity->Get<WonderHelper>();
    // Both parts matter: an entity with a WonderHelper still goes the way of a normal upgrade if
    // the request names it as a "building".
    const bool isWonder = wonder && request.TargetType == "wonder";
    if (isWonder ? wonder->TrySetWonderStartTime(startTime) : entity->TrySetUpgradeStartTime(startTime)) return true;
    DBG::Log(
        "[AllianceRequestFulfillmentApplier] Failed to set start time for upgradable entity with unique ID {0} "
        "(request ID: {1})",
        DBG::WARN, DBG::Player, request.TargetId, request.Id);
    return false;
}

void SetAllFulfillmentsAppliedAndSeen(AllianceRequest& request) {
    for (AllianceRequestFulfillment& help : request.Fulfillments) {
        // Repeats locally what the server has done, so that CurrentUserHasUnappliedFulfillments
        // doesn't ask for the same help again. It has to come before the message, which is shown
        // for applied help only.
        help.HasBeenApplied = true;
        AllianceRequestsModel::TryShowFulfillmentAppliedMessage(request.UserId, help);
    }
}

// Keys are "BUILDING!12"; the id may contain further marks. Allies may have been asked more than once for a long job.
SpeedupRequests FindRequestsOfArchiveMessage(const std::string& key, const SpeedupRequests& requests) {
    // The cut is at the first mark, so "LIBRARY!a!b" gives the type LIBRARY and the id "a!b".
    // Without a mark the whole key is read as the type, the id stays empty and the key is logged.
    const size_t mark = key.find('!');
    const auto type = RVGUtil::ParseEnumDefault(key.substr(0, mark), AllianceSpeedupType::UNKNOWN);
    const std::string id = mark == key.npos ? std::string() : key.substr(mark + 1);
    SpeedupRequests found;
    if (IsSpeedupType(type) && !id.empty())
        std::ranges::copy_if(requests, std::back_inserter(found), [&](const SpeedupRequest& request) {
            return request->SpeedupType == type && request->TargetId == id;
        });
    else
        DBG::Log("[AllianceRequestFulfillmentApplier] Unable to parse archive message: {0}", DBG::ERROR, DBG::Player,
                 key);
    return found;
}

std::vector<std::string> OnSpeedupApplyResponse(const JsonValue& archiveMessages, const SpeedupRequests& requests) {
    std::vector<std::string> spedUpTargetIds;
    for (const auto& [key, startTime] : archiveMessages.Entries()) {
        const SpeedupRequests found = FindRequestsOfArchiveMessage(key, requests);
        // The requests found share one target, so the time is set once, through the first of them.
        // If the job has ended, they stay unmarked and the target is not reported.
        if (found.empty() || !TrySetStartTimeForRequestTarget(*found.front(), startTime.ToDouble(-1))) continue;
        spedUpTargetIds.push_back(found.front()->TargetId);
        for (const SpeedupRequest& request : found) {
            SetAllFulfillmentsAppliedAndSeen(*request);
            // A full request can't take more help, so its chat line goes. The request itself stays
            // in the list, and one with room left keeps its line.
            if (request->IsFulfilledToMax()) Main::pm()->am.RequestData.RemoveRequestMessage(*request);
        }
    }
    return spedUpTargetIds;
}

bool CanApplyHelp() {
    // The targets are looked up in the home world, so that has to be fully populated before an
    // answer can be used.
    return !s_application.IsHeld() && Main::pm() && Main::IsAtPeacefulHome() && GlobalVars::isWorldFinishedPopulating &&
           !GlobalVars::inMapEditorMode;
}

}  // namespace

bool AllianceRequestFulfillmentApplier::ApplicationInFlight() {
    return s_application.IsHeld();
}

void AllianceRequestFulfillmentApplier::ApplyForCurrentUser(ApplyCompleteCallback onComplete) {
    if (!CanApplyHelp()) {
        // A refusal is reported at once, as a failure without targets. The callback may be empty.
        if (onComplete) onComplete(false, {});
        return;
    }
    // The callbacks hold this same list, so the marks set now are cleared for the same requests,
    // even if the model has dropped some by then.
    const SpeedupRequests requests = Main::pm()->am.RequestData.GetSpeedupRequestsForCurrentUser();
    // CanApplyHelp has just seen the lock free, so the result needs no check.
    s_application.TryHold();
    ++GlobalVars::SpeedUpInFlight;
    SetInFlightForRequestTargets(requests, true);
    ServerHVMREST::ApplyAllianceRequestFulfillments(
        Main::pm()->id(), [requests, onComplete = std::move(onComplete)](int32_t status, const JsonValue& data) {
            s_application.Release();
            // Stops at 0: if the counter was reset during the call, it stays 0 instead of becoming
            // -1.
            GlobalVars::SpeedUpInFlight = std::max(GlobalVars::SpeedUpInFlight - 1, 0);
            // The player may have left for a battle, and the server tells each new start only once.
            JobSpeedUps::OnceHome(
                [requests, onComplete, isGood = status == ServerStatus::OK, messages = data["archiveMessages"]] {
                    // Done for a failed answer too, or the jobs would go on showing that they
                    // wait. The status itself only reaches onComplete.
                    SetInFlightForRequestTargets(requests, false);
                    const std::vector<std::string> spedUp = OnSpeedupApplyResponse(messages, requests);
                    if (onComplete) onComplete(isGood, spedUp);
                });
        });
}

}  // namespace game
