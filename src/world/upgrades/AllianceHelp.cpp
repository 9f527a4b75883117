/*
 * Subscribes an entity's check to alliance events that can change whether allies can help, and
 * removes those subscriptions again. The entity's address is the owner key that ties both steps
 * together.
 */
#include "world/upgrades/AllianceHelp.h"

#include "app/Main.h"
#include "config/settings/AllianceSettings.h"
#include "player/PlayerModel.h"
#include "social/alliance/AllianceEvents.h"
#include "world/entity/EntityController.h"

namespace game {

// The check is copied into each subscription, so what it captures must live until StopListening.
void AllianceHelp::Listen(EntityController& entity, AllianceSpeedupType kind, const std::function<void()>& check) {
    using Law = AllianceEvents::Law;
    using RequestType = AllianceEvents::RequestType;
    const Law ownLaw = AllianceSpeedupRequestUtility::GetLawForSpeedupType(kind);
    if (GlobalVars::EnableAllianceLaws)
        AllianceEvents::LawLevelUpdated.Add({&entity, [ownLaw, check](Law law, bool hasNewLevel) {
                                                 if (law == ownLaw && hasNewLevel) check();
                                             }});
    // With requests switched off, only the law subscription can remain, and the immediate check at
    // the end is not run.
    if (!GlobalVars::EnableAllianceRequests) return;
    AllianceEvents::SpeedUpCooldownFinished.Add({&entity, [kind, check](AllianceSpeedupType finished) {
                                                     if (finished == kind) check();
                                                 }});
    AllianceEvents::RequestCreated.Add({&entity, [check](RequestType type) {
                                            if (type == RequestType::SPEEDUP_REQUEST) check();
                                        }});
    if (PlayerModel* player = Main::pm())
        for (engine::Event<>* membership : {&player->NewlyJoinedAllianceLoaded, &player->AllianceLeft})
            membership->Add({&entity, check});
    // Runs once now, so the caller starts from the present state rather than waiting for an event.
    check();
}

// Removal goes by owner, whatever the kind and the settings, so a building's and a research's
// checks end together.
void AllianceHelp::StopListening(EntityController& entity) {
    AllianceEvents::LawLevelUpdated.RemoveOwner(&entity);
    AllianceEvents::SpeedUpCooldownFinished.RemoveOwner(&entity);
    AllianceEvents::RequestCreated.RemoveOwner(&entity);
    if (PlayerModel* player = Main::pm())
        for (engine::Event<>* membership : {&player->NewlyJoinedAllianceLoaded, &player->AllianceLeft})
            membership->RemoveOwner(&entity);
}

}  // namespace game
