/*
 * Sends speed-up items to the server and brings the answer back to the right entity, even if that
 * was replaced while the request ran. Two lists that belong to no entity make this work: one of
 * jobs that await an answer, one of replies that wait for the city. Send claims the items, and the
 * answer first settles the claim, then goes to the caller. If the entity is gone, the reply goes
 * through OnceHome, which finds the successor by its unique id. UseLateReplies has to be called
 * after the city is built, or waiting replies stay in the list.
 */
#include "world/upgrades/JobSpeedUps.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/RequestLock.h"
#include "server/requests/ServerItems.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

// An entry counts as long as its lock is held. It names the entity by id, as a pointer would not
// survive a rebuilt city.
struct JobInFlight {
    int32_t uniqueId;
    std::string work;
    RequestLock request;
};

std::vector<JobInFlight>& JobsInFlight() {
    // Allocated and not freed, so the list can still be used while other static objects are
    // destroyed at exit.
    static auto* jobs = new std::vector<JobInFlight>;
    return *jobs;
}

struct LateReply {
    int32_t playerId;
    std::function<void()> act;
};

std::vector<LateReply>& LateReplies() {
    static auto* replies = new std::vector<LateReply>;
    return *replies;
}

}  // namespace

bool JobSpeedUps::IsInFlight(const EntityController& entity, std::string_view work) {
    return std::ranges::any_of(JobsInFlight(), [&](const JobInFlight& job) {
        return job.uniqueId == entity.uniqueId() && job.work == work && job.request.IsHeld();
    });
}

// Entries with a lapsed lock are swept out here too. The same entity and work is removed before it
// is added, so there is at most one entry for the pair.
void JobSpeedUps::SetInFlight(const EntityController& entity, std::string_view work, bool inFlight) {
    std::vector<JobInFlight>& jobs = JobsInFlight();
    std::erase_if(jobs, [&](const JobInFlight& job) {
        return !job.request.IsHeld() || (job.uniqueId == entity.uniqueId() && job.work == work);
    });
    if (inFlight) jobs.emplace_back(JobInFlight{entity.uniqueId(), std::string(work), {}}).request.TryHold();
}

bool JobSpeedUps::RefuseWhileInFlight(const EntityController& entity) {
    const bool isInFlight = entity.IsUpgrading() ? entity.IsSpeedUpInFlight() : entity.IsSpeedUpInFlightResearch();
    if (isInFlight) GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_wait"));
    return isInFlight;
}

std::optional<int64_t> JobSpeedUps::ToStoredTime(double seconds) {
    constexpr double LATEST = 1e12;
    // Written as a negated range so that NaN is refused too; casting such a value to an integer
    // would be undefined. 12.9 gives 12, and the -1 of a refusal gives nothing.
    if (!(seconds >= 0 && seconds < LATEST)) return std::nullopt;
    return static_cast<int64_t>(seconds);
}

void JobSpeedUps::Send(int32_t playerId, const std::string& targetType, const std::string& targetId,
                       const Consumable::Counts& used, std::function<void(double startTime)> onReply) {
    // The claim comes before the request, so the items count as claimed while the answer is
    // awaited.
    if (Player* player = Main::player()) player->ClaimConsumables(used);
    const auto onAnswer = [used, onReply = std::move(onReply)](double startTime) {
        // The player is looked up again, since it may have changed since the request. The claim
        // ends on a refusal as well, and before onReply runs.
        if (Player* player = Main::player()) player->FinishConsumableClaim(used);
        onReply(startTime);
    };
    ServerHVMREST::ApplySpeedUp(playerId, targetType, targetId, Consumable::GetSaveObject(used), onAnswer,
                                Main::pm() ? static_cast<int64_t>(Main::pm()->GetSpeedupVideoResetTime()) : 0);
}

void JobSpeedUps::Send(EntityController& entity, const std::string& targetType, const std::string& targetId,
                       const Consumable::Counts& used, std::function<void(std::optional<int64_t> startTime)> onReply,
                       std::function<void(EntityController&, std::optional<int64_t> startTime)> onLateReply) {
    Send(entity.pm->id(), targetType, targetId, used,
         [self = engine::Ref(&entity), uniqueId = entity.uniqueId(), onReply = std::move(onReply),
          onLateReply = std::move(onLateReply)](double startTime) {
             const std::optional<int64_t> stored = ToStoredTime(startTime);
             // With the entity still alive the reply is used at once. Otherwise the id, copied
             // before sending, leads to the new instance.
             if (self) return onReply(stored);
             OnceHome(uniqueId, [=](EntityController& successor) { onLateReply(successor, stored); });
         });
}

void JobSpeedUps::OnceHome(int32_t uniqueId, std::function<void(EntityController&)> act) {
    OnceHome([uniqueId, act = std::move(act)] {
        // Main::pm() can be used unchecked here because UseLateReplies tests it just before it
        // runs the act. If no entity has the id any more, the reply is dropped.
        if (EntityController* entity = Main::pm()->GetObjectByUniqueId(uniqueId)) act(*entity);
    });
}

void JobSpeedUps::OnceHome(std::function<void()> act) {
    if (!Main::pm()) return;
    LateReplies().push_back({Main::pm()->id(), std::move(act)});
    // Even at home the reply goes through the list, so those that came earlier run first.
    if (Main::IsAtPeacefulHome() && !GlobalVars::isInWorldInitialization) UseLateReplies();
}

void JobSpeedUps::UseLateReplies() {
    // The list is emptied before the loop, so an act may call OnceHome again without changing what
    // is being walked through. Replies meant for another player are dropped.
    for (const LateReply& late : std::exchange(LateReplies(), {}))
        if (Main::pm() && Main::pm()->id() == late.playerId) late.act();
}

void JobSpeedUps::ShowEnd(EntityController& entity) {
    WinMgr::UpdateShowMeSpeedUp();
    GameInputArbitrator::DoUnselect(false);
    if (entity.isobody) Util::CenterCameraOnIsoPosition(entity.isobody->position());
}

}  // namespace game
