#pragma once
#include <string>
#include <vector>

#include "build/Entry.h"
#include "sound/Sound.h"

namespace databuilder {

// A chord such as F, Dm, Bb7 or Gsus as pitches from its root upwards, three or four an octave; empty if unknown.
std::vector<double> ParseChord(const std::string& text);
// A note such as A4 or Bb3 as a pitch (C4 is 60); below 0 if unknown.
double ParseNote(const std::string& text);

// Plays a piece of music.xml: chords for its bars, and lines that follow them.
Sound PlayPiece(const Entry& piece);

}  // namespace databuilder
