// Plays a piece of the game's music, or its effects, into Ogg Vorbis files in the current directory.
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <iostream>
#include <stdexcept>
#include <string>

#include "songs.h"

namespace {

void write(const std::string& file, const Track& track) {
  std::vector<int16_t> samples;
  // Left and right alternate, as the encoder expects of raw stereo. Samples have to lie within -1
  // and 1 or they overflow 16 bits; soften in stage.cpp keeps them below 0.98, so 32112 is about
  // the most that arrives here.
  for (const Frame& frame : track.frames)
    for (const float sample : {frame.left, frame.right})
      samples.push_back(int16_t(std::lround(32767 * sample)));

  // The serial number would else be another in every build.
  const std::string command = "oggenc --quiet --raw --raw-rate=" + std::to_string(RATE) +
                              " --quality=5 --serial=1 --output=" + file + " -";
  FILE* encoder = popen(command.c_str(), "w");
  const bool written =
      encoder && fwrite(samples.data(), sizeof(int16_t), samples.size(), encoder) == samples.size();
  // The order matters: pclose is reached only with an open pipe, but then even after a short
  // write, so the encoder is waited for before the exception leaves.
  if (!encoder || pclose(encoder) != 0 || !written) throw std::runtime_error("can't encode " + file);
}

// For "def" this makes def_intro.ogg, def_loop.ogg and def_outro.ogg. All three are already at
// their final level.
void write(const std::string& name, const Song& song) {
  write(name + "_intro.ogg", song.intro);
  write(name + "_loop.ogg", song.loop);
  write(name + "_outro.ogg", song.outro);
}

}  // namespace

// Failures from composing and encoding end here as a message and a failing exit code. Files
// finished before that stay.
int main(int argc, char** argv) {
  const std::string piece = argc == 2 ? argv[1] : "";
  try {
    if (piece == "def")
      write(piece, wonder());
    else if (piece == "gal")
      write(piece, starMap());
    else if (piece == "bh")
      write(piece, blackHole());
    else if (piece == "alert")
      write(piece, alarm());
    else if (piece == "sfx")
      for (const Sound& sound : shortSounds()) write("sfx_" + sound.name + ".ogg", sound.track);
    else
      throw std::invalid_argument("usage: score def|gal|bh|alert|sfx");
    return EXIT_SUCCESS;
  } catch (const std::exception& e) {
    std::cerr << "score: " << e.what() << '\n';
    return EXIT_FAILURE;
  }
}
