/*
 * Starts the particles for resources that leave a building and picks the sound that goes with an
 * effect. Most of the fire functions hand a resource tag to PlayResourceStolen; fruit instead
 * plays its effect directly and then asks PlayParticleResourceAudio for the sound.
 */
#include "ui/toolkit/UtilResourceEffects.h"

#include "config/tags/TagEnum.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "world/entity/EntityController.h"

namespace game::Util {
namespace {

// Damage and particle effects of one resource share a sound. Effects not listed give NULL_TAG,
// which the caller treats as silence, so a new effect needs a case here to be heard.
TagEnum SoundOfEffect(TagEnum effect) {
    using enum TagEnum;
    switch (effect) {
        case gold_damage:
        case gold_particle:
            return GOLD;
        case food_damage:
        case food_particle:
            return FOOD;
        case oil_damage:
        case oil_particle:
            return OIL;
        case fruit_particle:
            return FRUIT;
        case crown:
        case crown_burst:
            return GEMS;
        default:
            return NULL_TAG;
    }
}

}  // namespace

void PlayParticleResourceAudio(TagEnum effectTag, int32_t amount) {
    const TagEnum sound = SoundOfEffect(effectTag);
    if (sound == TagEnum::NULL_TAG) return;
    constexpr int32_t LARGE_FROM = 128, NO_AMOUNT = -1;
    // 127 is small and 128 is large. The value -1 has to be excluded first, or it would pass as a
    // small amount.
    const bool isSmall = amount != NO_AMOUNT && amount < LARGE_FROM;
    AudioMgr::Play(sound, isSmall ? AudioClipAction::SmallPulse : AudioClipAction::LargePulse);
}

void fireGoldParticles(EntityController& entity, int32_t amount) {
    ParticleEffectsMgr::PlayResourceStolen(TagEnum::GOLD, static_cast<float>(amount), entity);
}
void fireFoodParticles(EntityController& entity, int32_t amount) {
    ParticleEffectsMgr::PlayResourceStolen(TagEnum::FOOD, static_cast<float>(amount), entity);
}
void fireOilParticles(EntityController& entity, int32_t amount) {
    ParticleEffectsMgr::PlayResourceStolen(TagEnum::OIL, static_cast<float>(amount), entity);
}
void fireRubyParticles(EntityController& entity, int32_t amount) {
    ParticleEffectsMgr::PlayResourceStolen(TagEnum::RUBIES, static_cast<float>(amount), entity);
}
void fireFragmentParticles(EntityController& entity, int32_t amount) {
    ParticleEffectsMgr::PlayResourceStolen(TagEnum::MYSTERIOUS_FRAGMENT, static_cast<float>(amount), entity);
}

// Reads the position from the entity's isobody, so the entity must have one.
void fireFruitParticles(EntityController& entity, int32_t amount) {
    ParticleEffectsMgr::Play(TagEnum::fruit_particle, IsoTransform::iso2Screen(entity.isobody->position()), 1,
                             static_cast<float>(amount));
    PlayParticleResourceAudio(TagEnum::fruit_particle, amount);
}

}  // namespace game::Util
