#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;

enum class AudioCurve : uint8_t { None, Linear, Exponential };

// The sound files for an event of an object. docs/sounds.md describes the format.
struct AudioClipConfig {
    TagEnum tag{};
    std::string action;  // a name of AudioClipAction
    std::vector<int32_t> levels;
    std::vector<std::string> files;  // one is drawn each time
    float volume = 1, randomPitch = 0, randomVolume = 0;
    float delay = 0;
    int32_t limit = 0;   // sounding at once; 0: any number
    float interval = 0;  // seconds between two starts
    bool loop = false;

    static AudioClipConfig GetByXml(const BXmlNode& node);
};

struct AudioStreamConfig {
    TagEnum tag{};
    std::string file;
    float fadeInTime = 0, fadeOutTime = 0;
    AudioCurve fadeInCurve = AudioCurve::None, fadeOutCurve = AudioCurve::None;
    float volume = 1;
    bool loop = false;

    static AudioStreamConfig GetByXml(const BXmlNode& node);
};

struct AudioConfig {
    std::vector<AudioClipConfig> audioClips;
    std::vector<AudioStreamConfig> audioStreams;

    static AudioConfig GetByXml(const BXmlNode& node);
};

}  // namespace game
