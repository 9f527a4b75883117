/*
 * Joins the four tables of effects into one list and makes a sound of an entry: an empty buffer,
 * the entry's own function, echo, then level.
 */
#include "sound/SoundEffects.h"

namespace databuilder {

std::vector<SoundEffect> AllSoundEffects() {
    std::vector<SoundEffect> all;
    for (const auto* table : {&INTERFACE_SOUNDS, &CITY_SOUNDS, &BATTLE_SOUNDS, &AMBIENT_SOUNDS})
        all.insert(all.end(), table->begin(), table->end());
    return all;
}

Sound MakeSound(const SoundEffect& effect) {
    Sound sound(effect.seconds, effect.loops);
    effect.make(sound);
    // Even at size 0 Room would mix in some echo, so 0 skips it.
    if (effect.room > 0) sound.Room(effect.room);
    sound.Finish(effect.loudness);
    return sound;
}

}  // namespace databuilder
