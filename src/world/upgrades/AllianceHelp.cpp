#include "world/upgrades/AllianceHelp.h"

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "player/PlayerModel.h"
#include "social/alliance/AllianceEvents.h"
#include "world/entity/EntityController.h"

namespace game {

void AllianceHelp::Listen(EntityController& entity, const std::function<void()>& check) {
    using HelpKind = AllianceSpeedupRequestUtility::SpeedupType;
    using Law = AllianceEvents::Law;
    using RequestType = AllianceEvents::RequestType;
    StopListening(entity);
    if (GlobalVars::EnableAllianceLaws)
        AllianceEvents::LawLevelUpdated.Add({&entity, [check](Law law, bool hasNewLevel) {
                                                 if (law == Law::SPEEDUPS_BUILDING && hasNewLevel) check();
                                             }});
    if (!GlobalVars::EnableAllianceRequests) return;
    AllianceEvents::SpeedUpCooldownFinished.Add({&entity, [check](HelpKind kind) {
                                                     if (kind == HelpKind::BUILDING) check();
                                                 }});
    AllianceEvents::RequestCreated.Add({&entity, [check](RequestType type) {
                                            if (type == RequestType::SPEEDUP_REQUEST) check();
                                        }});
    if (PlayerModel* player = Main::pm())
        for (engine::Event<>* membership : {&player->NewlyJoinedAllianceLoaded, &player->AllianceLeft})
            membership->Add({&entity, check});
    check();
}

void AllianceHelp::StopListening(EntityController& entity) {
    AllianceEvents::LawLevelUpdated.RemoveOwner(&entity);
    AllianceEvents::SpeedUpCooldownFinished.RemoveOwner(&entity);
    AllianceEvents::RequestCreated.RemoveOwner(&entity);
    if (PlayerModel* player = Main::pm())
        for (engine::Event<>* membership : {&player->NewlyJoinedAllianceLoaded, &player->AllianceLeft})
            membership->RemoveOwner(&entity);
}

}  // namespace game
