/*
 * Defines two build steps, one for the effects from the tables in the code and one for the pieces
 * in music.xml. Each gathers its list, then makes and writes the sounds in parallel, every job
 * sharing the step's output and problems. Write picks the format by length.
 */
#include "sound/SoundSteps.h"

#include "build/Parallel.h"
#include "sound/Music.h"
#include "sound/SoundEffects.h"

namespace databuilder {
namespace {

constexpr double LONG = 3;  // seconds from which a sound is worth compressing

void Write(const Sound& sound, const std::string& name, Output& output, Problems& problems) {
    // Measured on the samples, not on the entry; exactly 3 seconds still gives a WAV file.
    const bool compressed = double(sound.Length()) / SAMPLE_RATE > LONG;
    const auto file = output.New("Audio/" + name + (compressed ? ".ogg" : ".wav"));
    if (!(compressed ? sound.WriteOgg(file, 0.4f) : sound.WriteWav(file)))
        problems.Add(file, "", "could not be written");
}

}  // namespace

std::vector<Step> SoundSteps(const std::filesystem::path& data) {
    // The music step keeps a copy of this path, since it runs after this function has returned.
    const std::filesystem::path music = data / "sound/music.xml";
    return {
        {"sounds",
         {},
         {"sound"},
         [](Output& output, Problems& problems) {
             const auto effects = AllSoundEffects();
             InParallel(effects.size(), [&](size_t i) {
                 Write(MakeSound(effects[i]), std::string(effects[i].name), output, problems);
             });
         }},
        {"music",
         {music},
         {"sound"},
         [=](Output& output, Problems& problems) {
             // Read before the parallel part, so the jobs only look at their own entry of a
             // finished list.
             const auto pieces = ReadEntries(music, problems);
             InParallel(pieces.size(),
                        [&](size_t i) { Write(PlayPiece(pieces[i]), pieces[i].Id(), output, problems); });
         }},
    };
}

}  // namespace databuilder
