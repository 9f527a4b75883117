#include "world/upgrades/JobSpeedUps.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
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

void JobSpeedUps::Send(EntityController& entity, const char* targetType, int32_t targetId,
                       const Consumable::Counts& used, std::function<void(std::optional<int64_t> startTime)> onReply) {
    if (Player* player = Main::player()) player->ClaimConsumables(used);
    ServerHVMREST::ApplySpeedUp(entity.pm->id(), targetType, std::to_string(targetId), Consumable::GetSaveObject(used),
                                [self = engine::Ref(&entity), used, onReply = std::move(onReply)](double startTime) {
                                    if (Player* player = Main::player()) player->FinishConsumableClaim(used);
                                    GlobalVars::SpeedUpInFlight = std::max(GlobalVars::SpeedUpInFlight - 1, 0);
                                    if (self) onReply(ToStoredTime(startTime));
                                });
}

void JobSpeedUps::ShowEnd(EntityController& entity) {
    WinMgr::UpdateShowMeSpeedUp();
    GameInputArbitrator::DoUnselect(false);
    if (entity.isobody) Util::CenterCameraOnIsoPosition(entity.isobody->position());
}

}  // namespace game
