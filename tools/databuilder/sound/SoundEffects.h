/*
 * Describes effects as data, each with a function that draws into a Sound already sized from its
 * entry.
 */
#pragma once
#include <string_view>
#include <vector>

#include "sound/Sound.h"

namespace databuilder {

struct SoundEffect {
    // Only a view: the characters must outlive the entry and its copies.
    std::string_view name;
    double seconds, loudness, room;
    void (*make)(Sound&);
    bool loops = false;
};

extern const std::vector<SoundEffect> INTERFACE_SOUNDS, CITY_SOUNDS, BATTLE_SOUNDS, AMBIENT_SOUNDS;

std::vector<SoundEffect> AllSoundEffects();
Sound MakeSound(const SoundEffect& effect);

}  // namespace databuilder
