/*
 * Checks which sounds and music AudioMgr plays, when they end and how loud the music is. The
 * fixture writes silent files of one second under an asset root, installs a table of clips and
 * streams that names them and starts AudioMgr. The tests then move time on by hand: sounds are
 * judged by what Play returns between calls of Frame, music by the text that Listen gathers from
 * the stream source. The player's sound and music settings are a second input, so the order of
 * setting, call and time step matters.
 */
#include <fmt/format.h>

#include <cstring>
#include <filesystem>

#include "app/MainFixture.h"
#include "content/gameconfig/GameConfig.h"
#include "engine/Files.h"
#include "engine/audio/Audio.h"
#include "player/session/Player.h"
#include "presentation/audio/AudioConfig.h"
#include "presentation/audio/AudioMgr.h"

namespace game {
namespace {

// A second of silence.
std::string MakeWav() {
    constexpr uint32_t RATE = 8000;
    std::string wav = "RIFF";
    // Copies the low bytes of the number as they lie in memory, which gives a valid header on a
    // little-endian machine only.
    const auto put = [&wav](uint32_t value, size_t bytes) { wav.append(reinterpret_cast<const char*>(&value), bytes); };
    // The size field counts what follows it: 36 bytes of headers and 16000 of samples, two bytes
    // for each of the 8000.
    put(36 + RATE * 2, 4);
    wav += "WAVEfmt ";
    for (const auto& [value, bytes] :
         {std::pair{16u, 4u}, {1u, 2u}, {1u, 2u}, {RATE, 4u}, {RATE * 2, 4u}, {2u, 2u}, {16u, 2u}})
        put(value, bytes);
    wav += "data";
    put(RATE * 2, 4);
    return wav + std::string(RATE * 2, '\0');
}

class AudioTest : public MainTest {
  protected:
    void SetUp() override {
        MainTest::SetUp();
        StartAlone();
        ASSERT_TRUE(engine::WriteFileAtomically(folder + "/files/Audio/second.wav", MakeWav()));
        engine::Assets::AddRoot(folder + "/files");
        AudioConfig config;
        const auto add = [&config](TagEnum tag, const char* file, int32_t limit, float interval, float delay = 0) {
            AudioClipConfig clip;
            clip.tag = tag;
            clip.files = {file};
            clip.levels = {0};
            clip.limit = limit;
            clip.interval = interval;
            clip.delay = delay;
            config.audioClips.push_back(clip);
        };
        add(TagEnum::ui_click, "second.wav", 2, 0.05f);
        add(TagEnum::house, "second.wav", 0, 0, 0.5f);
        add(TagEnum::market, "missing.wav", 0, 0);
        // Each "...wav" is ".." followed by ".wav": with the endings taken out, the name reads
        // ../../second and climbs out of the Audio folder.
        add(TagEnum::road, "...wav/...wav/second.wav", 0, 0);
        for (const char* file : {"home", "attack"})
            ASSERT_TRUE(engine::WriteFileAtomically(folder + "/files/Audio/" + file + ".wav", MakeWav()));
        using enum AudioCurve;
        // Home music takes 2 seconds to reach full volume and 4 to fade out. Attack music rises to
        // 0.5 in 2 seconds and, having no curve for its end, stops at once, whatever its 9 says.
        config.audioStreams = {{TagEnum::home_music, "home.wav", 2, 4, Linear, Linear, 1, true},
                               {TagEnum::attack_music, "attack.wav", 2, 9, Linear, None, 0.5f, true}};
        Main::gameConfig().audio = std::make_shared<const AudioConfig>(config);
        AudioMgr::Initialize();
    }
    void TearDown() override {
        AudioMgr::Reset();
        MainTest::TearDown();
    }
    // The music and its volume in percent, after each of the next seconds.
    static std::string Listen(int seconds) {
        std::string heard;
        for (int second = 0; second < seconds; ++second) {
            // One update covers a whole second, so an entry shows the volume after that second's
            // step: 50 and 100 for a fade of two seconds.
            AudioMgr::OnUpdate(1);
            const engine::AudioSource& music = AudioMgr::streamSource();
            // The clip is read only while the source plays; in the gap between two pieces the
            // entry is "none 0".
            const std::string name = music.IsPlaying() ? std::filesystem::path(music.Clip()->Name()).stem() : "none";
            heard += fmt::format("{}{} {:.0f}", second > 0 ? ", " : "", name, music.Volume() * 100);
        }
        return heard;
    }
    static void SwitchMusic(bool on) {
        Main::player()->SetMusicEnabled(on);
        AudioMgr::ToggleMusic(on);
    }
};

TEST_F(AudioTest, OneSoundNeverPilesUp) {
    const auto play = [] { return AudioMgr::Play(TagEnum::ui_click); };
    EXPECT_TRUE(play());
    EXPECT_FALSE(play()) << "too soon";
    Frame(0.1);
    EXPECT_TRUE(play());
    Frame(0.1);
    EXPECT_FALSE(play()) << "two at once are enough";
    // The second click began at 0.1 and lasts a second; by 1.4 both are over and there is room
    // again.
    for (int i = 0; i < 12; ++i) Frame(0.1);
    EXPECT_TRUE(play());
    Main::player()->SetSoundEnabled(false);
    Frame(0.1);
    EXPECT_FALSE(play());
    Main::player()->SetSoundEnabled(true);
}

TEST_F(AudioTest, SoundsEndWhenTheyAreSwitchedOff) {
    // Asking has an effect: when the answer is false, Play has just started one more sound.
    const auto isFull = [] { return !AudioMgr::Play(TagEnum::ui_click); };  // two at once are enough
    for (int i = 0; i < 2; ++i) {
        EXPECT_FALSE(isFull());
        Frame(0.1);
    }
    ASSERT_TRUE(isFull());
    Main::player()->SetSoundEnabled(false);
    // Ends one of the two clicks, not both: the next isFull starts one more, and the one after it
    // must find two again.
    AudioMgr::Stop(TagEnum::ui_click);
    Main::player()->SetSoundEnabled(true);
    Frame(0.1);
    EXPECT_FALSE(isFull()) << "a loop can be ended after the switch, too";
    Frame(0.1);
    ASSERT_TRUE(isFull());
    AudioMgr::StopSounds();
    EXPECT_FALSE(isFull());
}

TEST_F(AudioTest, OnlyWhatSoundsTellsItsEnd) {
    int ends = 0;
    const auto end = [&ends] { ++ends; };
    EXPECT_FALSE(AudioMgr::Play(TagEnum::market, end)) << "its file is missing";
    EXPECT_FALSE(AudioMgr::Play(TagEnum::road, end)) << "its file lies outside";
    EXPECT_FALSE(AudioMgr::Play(TagEnum::town_hall, end)) << "it has no sound";
    EXPECT_TRUE(AudioMgr::Play(TagEnum::house, end));
    Frame(0.1);
    EXPECT_TRUE(AudioMgr::Play(TagEnum::house, end)) << "while the first one still waits";
    // With the delay of 0.5, the sounds begin at 0.5 and 0.6 and end at 1.5 and 1.6. At 0.8 nobody
    // has been told; at 1.8 both have, and the three refused calls never added to the count.
    for (int i = 0; i < 7; ++i) Frame(0.1);
    EXPECT_EQ(ends, 0);
    for (int i = 0; i < 10; ++i) Frame(0.1);
    EXPECT_EQ(ends, 2);
}

TEST_F(AudioTest, TheOldMusicFadesOutBeforeTheNewFadesIn) {
    AudioMgr::Stream(TagEnum::home_music);
    EXPECT_EQ(Listen(3), "home 50, home 100, home 100");
    AudioMgr::Stream(TagEnum::home_music);
    EXPECT_EQ(Listen(1), "home 100") << "it plays already";
    AudioMgr::Stream(TagEnum::attack_music);
    EXPECT_EQ(Listen(7), "home 75, home 50, home 25, none 0, attack 25, attack 50, attack 50")
        << "the old one passes the very volume of the new one";
    AudioMgr::Stream(TagEnum::home_music);
    EXPECT_EQ(Listen(3), "none 0, home 50, home 100") << "without a curve it ends at once";
}

TEST_F(AudioTest, TheMusicMakesRoomAndComesBack) {
    AudioMgr::Stream(TagEnum::home_music);
    Listen(2);
    AudioMgr::FadeOutMusic();
    // The faded piece goes on playing at volume 0 instead of giving way to "none", so FadeInMusic
    // can raise it again.
    EXPECT_EQ(Listen(5), "home 75, home 50, home 25, home 0, home 0");
    AudioMgr::FadeInMusic();
    EXPECT_EQ(Listen(3), "home 50, home 100, home 100");
}

TEST_F(AudioTest, MusicThatWasOffComesBackWithTheRightPiece) {
    AudioMgr::Stream(TagEnum::home_music);
    Listen(2);
    AudioMgr::Stream(TagEnum::attack_music);
    Listen(1);
    SwitchMusic(false);  // in the middle of the change
    // The change is completed although music is off: home music fades to its end and attack music
    // takes its place, silent.
    EXPECT_EQ(Listen(4), "home 50, home 25, none 0, attack 0");
    AudioMgr::FadeInMusic();
    EXPECT_EQ(Listen(1), "attack 0") << "the player's switch holds";
    SwitchMusic(true);
    EXPECT_EQ(Listen(3), "attack 25, attack 50, attack 50");

    SwitchMusic(false);
    AudioMgr::Stream(TagEnum::home_music);  // while it is off
    // The switch fades at 25 points a second, even for a piece without a curve of its own. The
    // wanted piece changes only when music is on again.
    EXPECT_EQ(Listen(2), "attack 25, attack 0");
    SwitchMusic(true);
    EXPECT_EQ(Listen(3), "none 0, home 50, home 100");
}

}  // namespace
}  // namespace game
