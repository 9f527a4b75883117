#pragma once

#include <cstdint>
#include <string>

namespace game {

class EntityController;
struct TechConfig;
enum class AudioClipAction : uint8_t;
enum class TagEnum : uint16_t;

// What an automated test can do without taps. Developers reach it by commands of the terminal.

struct Automation_LibraryUtil {
    static bool ResearchTechnology(const std::string& id);  // and its requirements; false if the library isn't ready
    static bool LibraryIsRequiredLevel(const EntityController& library, const TechConfig& tech);
    static void ResearchTechAndAllRequirements(EntityController& library, const TechConfig& tech);
    static void ResetLibrary();
};

struct AudioTester {
    static void TestAudioClip(TagEnum tag, int32_t level, AudioClipAction action, int32_t times);
    static void TestAudioStream(TagEnum tag);
};

}  // namespace game
