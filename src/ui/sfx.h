// The eight short effects, heard from anywhere in the game.
#pragma once

#include "platform/audio.h"

namespace Sfx {

enum Effect { LAUNCH, BURN, ORBIT, DROP, BUILD, DONE, NEWS, JUMP };

inline bool enabled = true;
inline float level = 1;  // master volume times that of the effects

void init(Mixer* mixer = kx_audio());  // without a mixer nothing sounds

// Does nothing while the same effect is younger than 350 ms.
void play(Effect effect, float volume = 1);

}  // namespace Sfx
