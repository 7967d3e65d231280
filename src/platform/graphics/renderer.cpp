/*
 * Replays a recorded frame with GL: it creates the frame's textures, uploads its two pages, draws
 * its passes in order and then frees textures. A pass binds its target, may begin with a copy or a
 * single colour, and sends its triangles batch by batch, setting only some of the state anew
 * between them. Textures are found by the recorder's ids, and a few freed ones are kept for reuse.
 * All calls share one GL state: the vertex array stays bound, and IMAGE_UNIT is the active unit
 * except while the pages are uploaded.
 */
#include "platform/graphics/renderer.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <bit>
#include <cstddef>
#include <unordered_map>

#include "platform/graphics/gfx_record.h"
#include "platform/graphics/gl_programs.h"

namespace {

using draw::Look;
using draw::Vertex;

// Each texture has a framebuffer of its own, through which it's drawn into, cleared and copied
// from. Those with mipmaps came with pixels; the others began transparent.
struct GlTexture {
  GLuint texture = 0, framebuffer = 0;
  int width = 0, height = 0;
  bool mipmaps = false;
};

// A page of texels that is filled anew for each frame and grows with the largest one.
struct PageTexture {
  GLuint texture = 0;
  int width, height = 0;
  GLenum internalFormat, format;

  void upload(const void* texels, int rows) {
    if (!texture) glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    // Heights go up in powers of two from 64, so 100 rows make 128 and a slightly larger frame
    // needs no new storage. New storage loses the old texels, which doesn't matter, as the upload
    // below brings this frame's rows.
    if (rows > height) {
      height = int(std::bit_ceil(unsigned(std::max(rows, 64))));
      glTexImage2D(GL_TEXTURE_2D, 0, GLint(internalFormat), width, height, 0, format, GL_UNSIGNED_BYTE,
                   nullptr);
      // No sampler object is bound to the units of the pages, so the filter comes from the
      // texture. GL's default one expects mipmaps, and without them the texture would be
      // incomplete.
      glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
      glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    }
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, rows, format, GL_UNSIGNED_BYTE, texels);
  }
};

// The indices are the locations in the vertex shader. Two fields reach over several members: index
// 3 takes boxX to perPixelY as four floats, and index 5 takes paint together with ramp. Reordering
// the members of Shape or Vertex would break this.
void vertexFormat() {
  const auto field = [](GLuint index, GLint count, GLenum type, bool normalized, size_t offset) {
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, count, type, normalized, sizeof(Vertex),
                          reinterpret_cast<const void*>(offset));
  };
  field(0, 2, GL_FLOAT, false, offsetof(Vertex, pos));
  field(1, 2, GL_FLOAT, false, offsetof(Vertex, at));
  // Normalized: a byte of 255 arrives as 1.0.
  field(2, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, color));
  field(3, 4, GL_FLOAT, false, offsetof(Vertex, shape));
  field(4, 1, GL_FLOAT, false, offsetof(Vertex, shape) + offsetof(draw::Shape, hole));
  field(5, 3, GL_FLOAT, false, offsetof(Vertex, paint));
}

// The lowest byte is red. The colour must be multiplied by alpha already, as blending expects it
// of all pixels.
void clear(uint32_t rgba) {
  const auto channel = [rgba](int shift) { return float(rgba >> shift & 0xFF) / 255; };
  glClearColor(channel(0), channel(8), channel(16), channel(24));
  glClear(GL_COLOR_BUFFER_BIT);
}

}  // namespace

struct Renderer::Impl {
  GlPrograms programs;
  std::unordered_map<int, GlTexture> textures;
  std::vector<GlTexture> spare;  // given up lately; a new one takes the driver some milliseconds
  // Channels in the order of the screen's, so that a copy moves whole rows.
  GLenum pictureFormat = epoxy_has_gl_extension("GL_EXT_texture_format_BGRA8888") ? GL_BGRA_EXT : GL_RGBA;
  GLuint samplers[3][3][2][2] = {};  // by tile modes, smoothness and mipmaps
  GLuint vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
  PageTexture masks{0, draw::MASK_PAGE_WIDTH, 0, GL_R8, GL_RED};
  PageTexture ramps{0, draw::RAMP_ROW, 0, GL_RGBA8, GL_RGBA};

  Impl();
  ~Impl();
  GLuint sampler(const Look& look, bool mipmaps);
  void create(const draw::Texture& texture);
  void free(int id);
  bool reuse(const draw::Texture& texture);
  static void destroy(const GlTexture& texture);
  void uploadPages(const FrameList& list);
  void drawPass(const draw::Pass& pass, int drawableWidth, int drawableHeight);
  void copy(const draw::Pass& pass, int drawableWidth, int drawableHeight);
  void apply(const Look& look, const Look* before, const float view[4]);
};

Renderer::Impl::Impl() {
  glGenVertexArrays(1, &vertexArray);
  glGenBuffers(1, &vertexBuffer);
  glGenBuffers(1, &indexBuffer);
  // The vertex array remembers the index buffer bound while it is, and each attribute remembers
  // the vertex buffer bound when it's described. So both are bound before vertexFormat, and stay
  // so for the uploads in drawPass.
  glBindVertexArray(vertexArray);
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
  vertexFormat();
  glEnable(GL_BLEND);
  // For colours already multiplied by alpha: the source is added whole, and what lies below is
  // dimmed by the source's alpha.
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glActiveTexture(GL_TEXTURE0 + IMAGE_UNIT);
}

Renderer::Impl::~Impl() {
  for (const auto& [id, texture] : textures) destroy(texture);
  for (const GlTexture& texture : spare) destroy(texture);
  glDeleteTextures(1, &masks.texture);
  glDeleteTextures(1, &ramps.texture);
  // Samplers that were never made are 0, which GL skips.
  glDeleteSamplers(sizeof samplers / sizeof(GLuint), &samplers[0][0][0][0]);
  glDeleteBuffers(1, &vertexBuffer);
  glDeleteBuffers(1, &indexBuffer);
  glDeleteVertexArrays(1, &vertexArray);
}

GLuint Renderer::Impl::sampler(const Look& look, bool mipmaps) {
  // Made at first use and kept. A sampler overrules the texture's own filter and wrapping, so one
  // image can be shown in different ways within a frame.
  GLuint& sampler = samplers[look.tileX][look.tileY][look.smooth][mipmaps];
  if (sampler) return sampler;
  constexpr GLint WRAP[] = {GL_CLAMP_TO_EDGE, GL_REPEAT, GL_MIRRORED_REPEAT};
  glGenSamplers(1, &sampler);
  glSamplerParameteri(sampler, GL_TEXTURE_WRAP_S, WRAP[look.tileX]);
  glSamplerParameteri(sampler, GL_TEXTURE_WRAP_T, WRAP[look.tileY]);
  glSamplerParameteri(sampler, GL_TEXTURE_MAG_FILTER, look.smooth ? GL_LINEAR : GL_NEAREST);
  const GLint smaller = look.smooth ? GL_LINEAR_MIPMAP_NEAREST : GL_NEAREST_MIPMAP_NEAREST;
  const GLint whole = look.smooth ? GL_LINEAR : GL_NEAREST;
  glSamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, mipmaps ? smaller : whole);
  return sampler;
}

void Renderer::Impl::create(const draw::Texture& texture) {
  // Spare textures have no mipmaps, so they can only stand in for one without pixels.
  if (texture.pixels.empty() && reuse(texture)) return;
  GlTexture made{0, 0, texture.width, texture.height, !texture.pixels.empty()};
  glGenTextures(1, &made.texture);
  glBindTexture(GL_TEXTURE_2D, made.texture);
  const auto fill = [&](GLenum format) {
    glTexImage2D(GL_TEXTURE_2D, 0, GLint(format), texture.width, texture.height, 0, format, GL_UNSIGNED_BYTE,
                 made.mipmaps ? texture.pixels.data() : nullptr);
  };
  fill(made.mipmaps ? GL_RGBA : pictureFormat);
  if (made.mipmaps) {
    glGenerateMipmap(GL_TEXTURE_2D);
  } else {
    // There is just the one level, and GL is told not to look for others.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
  }
  glGenFramebuffers(1, &made.framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, made.framebuffer);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, made.texture, 0);
  // A driver may know that order and yet not draw in it.
  if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) fill(pictureFormat = GL_RGBA);
  // Storage made without data has undefined contents. The framebuffer bound above makes this clear
  // the new texture.
  if (!made.mipmaps) clear(0);
  textures[texture.id] = made;
}

bool Renderer::Impl::reuse(const draw::Texture& texture) {
  const auto fits = [&](const GlTexture& t) {
    return t.width == texture.width && t.height == texture.height;
  };
  const auto it = std::find_if(spare.begin(), spare.end(), fits);
  if (it == spare.end()) return false;
  // It still holds the picture of its former owner.
  glBindFramebuffer(GL_FRAMEBUFFER, it->framebuffer);
  clear(0);
  textures[texture.id] = *it;
  spare.erase(it);
  return true;
}

void Renderer::Impl::free(int id) {
  // Spares lie in the order they were given up, so a fifth one pushes out the oldest. An unknown
  // id is ignored.
  constexpr size_t MOST_SPARE = 4;
  const auto it = textures.find(id);
  if (it == textures.end()) return;
  if (it->second.mipmaps)
    destroy(it->second);
  else
    spare.push_back(it->second);
  textures.erase(it);
  if (spare.size() <= MOST_SPARE) return;
  destroy(spare.front());
  spare.erase(spare.begin());
}

void Renderer::Impl::destroy(const GlTexture& texture) {
  glDeleteFramebuffers(1, &texture.framebuffer);
  glDeleteTextures(1, &texture.texture);
}

void Renderer::Impl::uploadPages(const FrameList& list) {
  glActiveTexture(GL_TEXTURE0 + MASKS_UNIT);
  masks.upload(list.masks.data(), int(list.masks.size() / size_t(masks.width)));
  glActiveTexture(GL_TEXTURE0 + RAMPS_UNIT);
  ramps.upload(list.ramps.data(), int(list.ramps.size() / size_t(ramps.width)));
  // Creating textures and setting images bind to whichever unit is active, and would otherwise
  // replace the ramps.
  glActiveTexture(GL_TEXTURE0 + IMAGE_UNIT);
}

void Renderer::Impl::drawPass(const draw::Pass& pass, int drawableWidth, int drawableHeight) {
  // Scale and offset from pixels to GL's range of -1 to 1, with y turned over for the screen: in a
  // pass 1280 wide, x = 320 becomes 320 * 2 / 1280 - 1 = -0.5.
  float view[] = {2.0f / float(pass.width), -2.0f / float(pass.height), -1, 1};
  if (pass.target) {
    const GlTexture& target = textures.at(pass.target);
    glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
    glViewport(0, 0, target.width, target.height);
    view[1] = -view[1], view[3] = -1;  // the first row of a texture is its top
  } else {
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, drawableWidth, drawableHeight);
  }
  if (pass.copyOf) copy(pass, drawableWidth, drawableHeight);
  if (pass.erase) clear(pass.eraseColor);
  if (pass.batches.empty()) return;

  // Each pass gives the buffers new storage, so draws still waiting on the previous data aren't
  // disturbed. The attributes refer to the buffer, not its storage, and stay valid.
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(pass.vertices.size() * sizeof(Vertex)), pass.vertices.data(),
               GL_STREAM_DRAW);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(pass.indices.size() * sizeof(uint32_t)),
               pass.indices.data(), GL_STREAM_DRAW);
  const Look* before = nullptr;
  for (const draw::Batch& batch : pass.batches) {
    apply(batch.look, before, view);
    before = &batch.look;
    // With index buffers, GL takes the start as an offset in bytes: first index 6 is byte 24.
    glDrawElements(GL_TRIANGLES, GLsizei(batch.indexCount), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(batch.firstIndex * sizeof(uint32_t)));
  }
}

// Into the bound target. The screen is as large as its drawable, and its first row is the lowest.
void Renderer::Impl::copy(const draw::Pass& pass, int drawableWidth, int drawableHeight) {
  const auto from = textures.find(pass.copyOf);
  if (from == textures.end()) return;
  const bool screen = !pass.target;
  // Only the reading side changes, so the pass's target stays bound for drawing. For the screen,
  // the top and bottom of the destination are swapped, which turns the picture over.
  glBindFramebuffer(GL_READ_FRAMEBUFFER, from->second.framebuffer);
  glBlitFramebuffer(pass.copyLeft, pass.copyTop, pass.copyLeft + pass.width, pass.copyTop + pass.height, 0,
                    screen ? drawableHeight : 0, screen ? drawableWidth : pass.width,
                    screen ? 0 : pass.height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

// Sets what differs from the look before, or everything where there was none.
void Renderer::Impl::apply(const Look& look, const Look* before, const float view[4]) {
  // The lookup may build a program and leave it in use. That only happens for features not met
  // before, and then the next lines choose the program anyway.
  const GlProgram& program = programs[look.features];
  if (!before || before->features != look.features) {
    glUseProgram(program.name);
    glUniform4fv(program.view, 1, view);
    // Uniforms belong to their program, so after a switch the look before says nothing about what
    // this one holds.
    before = nullptr;
  }
  if (look.features & draw::CLIP &&
      (!before || before->clip != look.clip || before->clipPerPixel != look.clipPerPixel)) {
    // Each vec3 is one row of the map: x in the clip's space is a * x + c * y + e. A borrowed CLIP
    // with the default look maps each pixel to the middle of the disc, where coverage is 1.
    glUniform3f(program.clipX, look.clip.a, look.clip.c, look.clip.e);
    glUniform3f(program.clipY, look.clip.b, look.clip.d, look.clip.f);
    glUniform2f(program.clipPerPixel, look.clipPerPixel.x, look.clipPerPixel.y);
  }
  if (look.features & draw::VEIL) {
    glUniform3f(program.veilX, look.veil.a, look.veil.c, look.veil.e);
    glUniform3f(program.veilY, look.veil.b, look.veil.d, look.veil.f);
    glUniform1f(program.veilRamp, look.veilRamp);
  }
  // A gradient runs along one coordinate, so tileX alone decides; images are tiled by their
  // sampler.
  if (look.features & draw::TILE) glUniform1i(program.tile, look.tileX);
  if (look.features & draw::IMAGE) {
    const auto image = textures.find(look.image);
    const bool known = image != textures.end();
    glBindTexture(GL_TEXTURE_2D, known ? image->second.texture : 0);
    glBindSampler(IMAGE_UNIT, sampler(look, known && image->second.mipmaps));
  }
}

Renderer::Renderer() : impl(std::make_unique<Impl>()) {}
// Defined here because std::unique_ptr needs the complete Impl to delete it.
Renderer::~Renderer() = default;

void Renderer::replay(const FrameList& list, int drawableWidth, int drawableHeight, bool toScreen) {
  for (const draw::Texture& texture : list.created) impl->create(texture);
  // Without the screen, the other passes are still drawn, since later frames may sample their
  // textures. Creating and freeing happen either way.
  const auto wanted = [toScreen](const draw::Pass& pass) { return toScreen || !pass.forScreen; };
  if (std::any_of(list.passes.begin(), list.passes.end(), wanted)) impl->uploadPages(list);
  for (const draw::Pass& pass : list.passes) {
    if (wanted(pass)) impl->drawPass(pass, drawableWidth, drawableHeight);
  }
  // Last, because the passes of this frame may still use these textures.
  for (int id : list.freed) impl->free(id);
}

std::vector<uint8_t> Renderer::readPixels(int width, int height) {
  // Rows of four bytes a pixel always fit GL's default packing alignment of 4, so there is no
  // padding between them.
  const size_t row = size_t(width) * 4;
  std::vector<uint8_t> pixels(row * size_t(height));
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  // GL gives the lowest row first, so rows are swapped from both ends inward. Of three rows, 0 and
  // 2 change places and the middle one stays.
  for (int top = 0, bottom = height - 1; top < bottom; ++top, --bottom) {
    std::swap_ranges(pixels.begin() + ptrdiff_t(size_t(top) * row),
                     pixels.begin() + ptrdiff_t(size_t(top + 1) * row),
                     pixels.begin() + ptrdiff_t(size_t(bottom) * row));
  }
  return pixels;
}
