#include "world/upgrades/JobSpeedUps.h"

#include "app/Main.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/requests/ServerItems.h"
#include "ui/manager/WinMgrShowing.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"

namespace game {

std::optional<int64_t> JobSpeedUps::ToStoredTime(double seconds) {
    constexpr double LATEST = 1e12;
    if (!(seconds >= 0 && seconds < LATEST)) return std::nullopt;
    return static_cast<int64_t>(seconds);
}

void JobSpeedUps::Send(int32_t playerId, const std::string& targetType, const std::string& targetId,
                       const Consumable::Counts& used, std::function<void(double startTime)> onReply) {
    if (Player* player = Main::player()) player->ClaimConsumables(used);
    ServerHVMREST::ApplySpeedUp(playerId, targetType, targetId, Consumable::GetSaveObject(used),
                                [used, onReply = std::move(onReply)](double startTime) {
                                    if (Player* player = Main::player()) player->FinishConsumableClaim(used);
                                    onReply(startTime);
                                });
}

void JobSpeedUps::Send(EntityController& entity, const char* targetType, int32_t targetId,
                       const Consumable::Counts& used, std::function<void(std::optional<int64_t> startTime)> onReply) {
    Send(entity.pm->id(), targetType, std::to_string(targetId), used,
         [self = engine::Ref(&entity), onReply = std::move(onReply)](double startTime) {
             if (self) onReply(ToStoredTime(startTime));
         });
}

void JobSpeedUps::ShowEnd(EntityController& entity) {
    WinMgr::UpdateShowMeSpeedUp();
    GameInputArbitrator::DoUnselect(false);
    if (entity.isobody) Util::CenterCameraOnIsoPosition(entity.isobody->position());
}

}  // namespace game
