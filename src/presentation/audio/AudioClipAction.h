#pragma once

#include <cstdint>
#include <string_view>

namespace game {

// The event that a sound belongs to. The numbers are part of the sounds' keys.
enum class AudioClipAction : uint8_t {
    Tap,
    Attack,
    Attack2,
    Plant,
    Hurt,
    Die,
    Place,
    Train,
    Move,
    Upgrade,
    Finish,
    Invalid,
    Activate,
    SmallPulse,
    LargePulse,
    ThrowSpear,
    ShootGun,
    Work,
    Clear,
    GatherGold,
    GatherFood,
    GatherOil,
    Celebrate,
    WonderStage1,
    WonderStage2,
    WonderStage3,
    WonderStage4,
    WonderStage5,
    Heal,
    OnFire,
    Null  // the default sound
};

struct AudioClipActionHelper {
    // By name, letter case ignored; Null, with a warning, for an unknown one.
    static AudioClipAction GetAudioClipActionFromString(std::string_view name);
};

}  // namespace game
