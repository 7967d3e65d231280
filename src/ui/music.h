// Directs the ambient music: each song has an intro, a loop and an outro, and songs follow each other with
// fades. The mixer joins intro and loop by itself, so music goes on while the game stands still.
#pragma once

#include <array>
#include <future>
#include <vector>

#include "platform/audio.h"

class AmbientMusic {
 public:
  enum Song { DEFAULT, GALAXY, BLACK_HOLE, ALERT };

  // Without a mixer there is no music.
  explicit AmbientMusic(Mixer* mixer = kx_audio());

  void update(Song wanted);  // once a step, with the song that fits the scene
  void setEnabled(bool on);
  void setLevel(float to);  // 0 to 1

 private:
  struct Files {
    SoundFile intro, loop, outro;
  };
  // One sounding part: a song's intro and loop, or its outro.
  struct Voice {
    Song song;
    bool outro;
    float fade, target, rate;  // the fade moves to its target by rate a step
    SoundPtr sound = {};

    void fadeTo(float to, float perStep) { target = to, rate = perStep; }
    float volume(float level) const;
    bool step(float level);  // false when it is over
  };
  using Library = std::array<Files, 4>;

  static Library load();
  void enter(Song song);
  void leave(Voice& voice, Song next);
  void play(Voice voice, const SoundFile& first, const SoundFile& loop);
  Voice* current();  // of the song wanted last
  bool alarmRinging() const;

  Mixer* mixer;
  std::future<Library> loading;
  Library files;
  std::vector<Voice> voices;
  bool enabled = true;
  float level = 1;
};
