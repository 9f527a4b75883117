/*
 * Sets off the whole celebration in one call: the fanfare first, then the cheering citizens, then
 * fireworks over the town hall and each home.
 */
#include "world/buildings/CityCelebration.h"

#include "config/tags/TagEnum.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {

namespace {

void PlayFanfare() {
    AudioMgr::FadeOutMusic();
    // The music returns through the callback once the fanfare has been started. If it can't be
    // played, the music is faded in right here, or it would stay silent.
    if (!AudioMgr::Play(TagEnum::age_up, &AudioMgr::FadeInMusic)) AudioMgr::FadeInMusic();
}

void ShowFireworks(EntityController& building) {
    ParticleEffectsMgr::Play(TagEnum::ageUp, building);
    ParticleEffectsMgr::Play(TagEnum::fireworks, building);
}

}  // namespace

void Util::CelebrateInCity(EntityController& townHall) {
    constexpr float SECONDS_OF_CHEERING = 5;
    PlayFanfare();
    for (const EntityController::Ref& citizen : TagQuery::All(TagEnum::citizen)) {
        citizen->DoInteruptingAnimation(TagEnum::celebrate, SECONDS_OF_CHEERING);
        AudioMgr::Play(TagEnum::citizen, AudioClipAction::Celebrate);
    }
    ShowFireworks(townHall);
    AudioMgr::Play(TagEnum::fireworks);
    for (const EntityController::Ref& home : TagQuery::All(TagEnum::citizen_home)) ShowFireworks(*home);
}

}  // namespace game
