#include "world/upgrades/JobSpeedUps.h"

#include <utility>
#include <vector>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/requests/ServerItems.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

struct LateReply {
    int32_t playerId, uniqueId;
    std::function<void(EntityController&)> act;
};

std::vector<LateReply>& LateReplies() {
    static auto* replies = new std::vector<LateReply>;
    return *replies;
}

}  // namespace

std::optional<int64_t> JobSpeedUps::ToStoredTime(double seconds) {
    constexpr double LATEST = 1e12;
    if (!(seconds >= 0 && seconds < LATEST)) return std::nullopt;
    return static_cast<int64_t>(seconds);
}

void JobSpeedUps::Send(int32_t playerId, const std::string& targetType, const std::string& targetId,
                       const Consumable::Counts& used, std::function<void(double startTime)> onReply) {
    if (Player* player = Main::player()) player->ClaimConsumables(used);
    const auto onAnswer = [used, onReply = std::move(onReply)](double startTime) {
        if (Player* player = Main::player()) player->FinishConsumableClaim(used);
        onReply(startTime);
    };
    ServerHVMREST::ApplySpeedUp(playerId, targetType, targetId, Consumable::GetSaveObject(used), onAnswer,
                                Main::pm() ? static_cast<int64_t>(Main::pm()->GetSpeedupVideoResetTime()) : 0);
}

void JobSpeedUps::Send(EntityController& entity, const std::string& targetType, const std::string& targetId,
                       const Consumable::Counts& used, std::function<void(std::optional<int64_t> startTime)> onReply,
                       std::function<void(EntityController& successor, double startTime)> onLateReply) {
    Send(entity.pm->id(), targetType, targetId, used,
         [self = engine::Ref(&entity), uniqueId = entity.uniqueId(), onReply = std::move(onReply),
          onLateReply = std::move(onLateReply)](double startTime) {
             if (self)
                 onReply(ToStoredTime(startTime));
             else if (ToStoredTime(startTime))
                 OnceHome(uniqueId, [=](EntityController& successor) { onLateReply(successor, startTime); });
         });
}

void JobSpeedUps::OnceHome(int32_t uniqueId, std::function<void(EntityController&)> act) {
    if (!Main::pm()) return;
    LateReplies().push_back({Main::pm()->id(), uniqueId, std::move(act)});
    if (Main::IsAtPeacefulHome() && !GlobalVars::isInWorldInitialization) UseLateReplies();
}

void JobSpeedUps::UseLateReplies() {
    for (const LateReply& late : std::exchange(LateReplies(), {})) {
        const PlayerModel* player = Main::pm();
        EntityController* entity =
            player && player->id() == late.playerId ? player->GetObjectByUniqueId(late.uniqueId) : nullptr;
        if (entity) late.act(*entity);
    }
}

void JobSpeedUps::ShowEnd(EntityController& entity) {
    WinMgr::UpdateShowMeSpeedUp();
    GameInputArbitrator::DoUnselect(false);
    if (entity.isobody) Util::CenterCameraOnIsoPosition(entity.isobody->position());
}

}  // namespace game
