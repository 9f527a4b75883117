#pragma once

#include <cstdint>

namespace game {

class EntityController;
enum class TagEnum : uint16_t;

// Effects and sounds for resources that fly out of a building.
namespace Util {

// Plays the sound for a small or a large amount. -1 stands for a burst without an amount.
void PlayParticleResourceAudio(TagEnum effectTag, int32_t amount);

void fireGoldParticles(EntityController& entity, int32_t amount);
void fireFoodParticles(EntityController& entity, int32_t amount);
void fireOilParticles(EntityController& entity, int32_t amount);
void fireRubyParticles(EntityController& entity, int32_t amount);      // they sound like gold
void fireFragmentParticles(EntityController& entity, int32_t amount);  // likewise
void fireFruitParticles(EntityController& entity, int32_t amount);

}  // namespace Util
}  // namespace game
