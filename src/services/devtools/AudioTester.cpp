/*
 * Lets a developer play sounds and change the music from the terminal. Each command turns its
 * words into a tag and numbers, complains in red if the tag is unknown, and otherwise calls
 * AudioTester, which automated tests can also use directly.
 */
#include "config/tags/Tag.h"
#include "core/text/TextNumbers.h"
#include "presentation/audio/AudioClipAction.h"
#include "presentation/audio/AudioMgr.h"
#include "services/devtools/AutomationHooks.h"
#include "services/devtools/Terminal.h"

namespace game {

namespace {

void RunTestClip(Terminal& terminal, const std::vector<std::string>& words) {
    // The first word is the command itself. A missing name and an unknown one both end as
    // NULL_TAG.
    const TagEnum tag = words.size() > 1 ? Tag::GetTagFromString(words[1], true) : TagEnum::NULL_TAG;
    if (tag == TagEnum::NULL_TAG) return terminal.AddString("There is no such sound", Terminal::RED);
    // A word that is missing or isn't a number falls back to the usual value.
    const auto number = [&words](size_t place, int32_t usual) {
        return words.size() > place ? ParseNumber<int32_t>(words[place]).value_or(usual) : usual;
    };
    const AudioClipAction action =
        words.size() > 2 ? AudioClipActionHelper::GetAudioClipActionFromString(words[2]) : AudioClipAction::Tap;
    // With 2 and 3 as the last two words, the sound of level 2 is played three times.
    AudioTester::TestAudioClip(tag, number(3, 1), action, number(4, 1));
}

void RunTestStream(Terminal& terminal, const std::vector<std::string>& words) {
    const TagEnum tag = words.size() > 1 ? Tag::GetTagFromString(words[1], true) : TagEnum::NULL_TAG;
    if (tag == TagEnum::NULL_TAG) return terminal.AddString("There is no such music", Terminal::RED);
    AudioTester::TestAudioStream(tag);
}

const TerminalCommands AUDIO_COMMANDS = {
    {"testclip", "testclip <kind> <action> <level> <times>", "play a sound", RunTestClip},
    {"teststream", "teststream <music>", "change the music", RunTestStream},
};

}  // namespace

void AudioTester::TestAudioClip(TagEnum tag, int32_t level, AudioClipAction action, int32_t times) {
    // The repeats follow each other without a pause; zero or less plays nothing.
    for (int32_t i = 0; i < times; ++i) AudioMgr::Play(tag, level, action);
}

void AudioTester::TestAudioStream(TagEnum tag) {
    AudioMgr::Stream(tag);
}

}  // namespace game
