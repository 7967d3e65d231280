// The few programs that draw everything, built from one source for just the features that a draw needs.
#pragma once

#include <epoxy/gl.h>

#include <array>
#include <cstdint>

#include "platform/graphics/gfx_record.h"

struct GlProgram {
  GLuint name = 0;
  GLint view = -1;  // from pixels of the target to GL's space: scale, offset
  GLint clipX = -1, clipY = -1, clipPerPixel = -1;
  GLint veilX = -1, veilY = -1, veilRamp = -1;
  GLint tile = -1;
};

enum TextureUnit : GLint { RAMPS_UNIT, MASKS_UNIT, IMAGE_UNIT };

class GlPrograms {
 public:
  ~GlPrograms();
  const GlProgram& operator[](uint16_t features);

 private:
  std::array<GlProgram, draw::FEATURE_SETS> programs;
};
