/*
 * Turns a set of feature bits into a linked GL program. The bits become #define lines in front of
 * two shared shader sources, whose #ifdef parts then stay or fall away. The bits are also the
 * index into a fixed array, where each program is built at its first use and kept. Building needs
 * a current GL context, and so does the destructor.
 */
#include "platform/graphics/gl_programs.h"

#include <stdexcept>
#include <string>

namespace {

// Colours are multiplied by alpha before they are blended between corners, so a transparent corner
// doesn't tint its neighbours. The flat outputs shape, hole and ramp aren't blended: GL takes them
// from the last vertex of each triangle. Clip and veil positions are affine maps of the pixel
// position, one vec3 for each resulting coordinate.
constexpr const char* VERTEX_SOURCE = R"(
layout(location = 0) in vec2 pos;
layout(location = 1) in vec2 vertexAt;
layout(location = 2) in vec4 vertexColor;
layout(location = 3) in vec4 vertexShape;
layout(location = 4) in float vertexHole;
layout(location = 5) in vec3 vertexPaint;

uniform vec4 view;

out vec4 color;
out vec2 at;
flat out vec4 shape;
flat out float hole;
out vec2 paint;
flat out float ramp;

#ifdef CLIP
uniform vec3 clipX, clipY;
out vec2 inClip;
#endif
#ifdef VEIL
uniform vec3 veilX, veilY;
out vec2 veil;
#endif

void main() {
  gl_Position = vec4(pos * view.xy + view.zw, 0, 1);
  color = vec4(vertexColor.rgb * vertexColor.a, vertexColor.a);
  at = vertexAt;
  shape = vertexShape;
  hole = vertexHole;
  paint = vertexPaint.xy;
  ramp = vertexPaint.z;
#ifdef CLIP
  inClip = vec2(dot(clipX, vec3(pos, 1)), dot(clipY, vec3(pos, 1)));
#endif
#ifdef VEIL
  veil = vec2(dot(veilX, vec3(pos, 1)), dot(veilY, vec3(pos, 1)));
#endif
}
)";

// Coverage is the distance to the edge in pixels plus a half: for a disc of 10 pixels radius,
// perPixel is 0.1, so a radius of 1 gives 0.5 and one of 0.95 gives 1. A hole above 1 makes the
// mask replace the shape's coverage; clip and veil then multiply it. Ramp 11 starts at column 3 *
// 256 = 768 of row 1. The factor 254.999 keeps the column at 254 or less, so its right neighbour
// still belongs to the same ramp. Mirroring turns 1.25 into 0.75.
constexpr const char* FRAGMENT_SOURCE = R"(
in vec4 color;
in vec2 at;
flat in vec4 shape;
flat in float hole;
in vec2 paint;
flat in float ramp;
out vec4 result;

// How much of the pixel lies inside the unit circle around the corner, and outside of the hole. The distance
// is right at the edge, where it matters, for ellipses too.
float coverage(vec2 fromCorner, vec2 perPixel, float hole) {
  vec2 p = max(fromCorner, 1e-4);
  float radius = length(p);
  float pixels = radius / length(p * perPixel);
  return clamp((1.0 - radius) * pixels + 0.5, 0.0, 1.0) * clamp((radius - hole) * pixels + 0.5, 0.0, 1.0);
}

#if defined(RAMP) || defined(VEIL)
uniform sampler2D ramps;
float linearOrRadial(float ramp, vec2 p) { return ramp < 0.0 ? p.x : length(p); }

vec4 rampColor(float ramp, float place) {
  float t = clamp(place, 0.0, 1.0) * 254.999;
  int row = int(abs(ramp)), column = int(t);
  ivec2 texel = ivec2((row & 7) << 8 | column, row >> 3);
  return mix(texelFetch(ramps, texel, 0), texelFetch(ramps, texel + ivec2(1, 0), 0), t - float(column));
}
#endif

#ifdef TILE
uniform int tile;
#endif
#ifdef MASK
uniform sampler2D masks;
#endif
#ifdef IMAGE
uniform sampler2D image;
#endif
#ifdef CLIP
uniform vec2 clipPerPixel;
in vec2 inClip;
#endif
#ifdef VEIL
uniform float veilRamp;
in vec2 veil;
#endif

// Each shape has its own, by its size and colours: where many lie over each other, the same would add up and
// show as a weave.
float noise(vec2 p) {
  float own = fract(shape.z * 997.0 + ramp * 0.618034);
  return fract(52.9829189 * fract(dot(p, vec2(0.06711056, 0.00583715)) + own));
}

void main() {
  float a = 1.0;
#ifdef EDGE
  a = coverage(abs(at) - shape.xy, shape.zw, hole);
#endif
#ifdef FACET
  vec3 inward = vec3(at, 1.0 - at.x - at.y) * shape.xyz;
  a = clamp(min(inward.x, min(inward.y, inward.z)) + 0.5, 0.0, 1.0);
#endif
#ifdef MASK
  if (hole > 1.0) a = texelFetch(masks, ivec2(at), 0).r;
#endif
#ifdef CLIP
  a *= coverage(abs(inClip), clipPerPixel, -1e4);
#endif
#ifdef VEIL
  a *= rampColor(veilRamp, linearOrRadial(veilRamp, veil)).a;
#endif
  result = color * a;
#ifdef RAMP
  float t = linearOrRadial(ramp, paint);
#ifdef SWEEP
  t = fract(atan(paint.y, paint.x) * 0.15915494);
#endif
#ifdef TILE
  t = tile == 1 ? fract(t) : 1.0 - abs(fract(t * 0.5) * 2.0 - 1.0);
#endif
  result *= rampColor(ramp, t);
#endif
#ifdef IMAGE
  result *= texture(image, paint);
#endif
#ifdef DITHER
  // Less than half a step of noise: it hides the steps of slow gradients, and whole steps stay as they are.
  result.rgb += (noise(gl_FragCoord.xy) - 0.5) * 0.0029;
#else
  // Changes nothing, but where only the processor draws, a program that just copies its colour is blended in
  // bytes in those tiles that hold nothing else: a veil over the sky then shows them as a chequered floor.
  result = max(result, 0.0);
#endif
}
)";

GLuint compile(GLenum kind, const std::string& defines, const char* source) {
  // GLSL wants the version before all else, so the defines can only follow it.
  const std::string whole =
      "#version 300 es\nprecision highp float;\nprecision highp int;\n" + defines + source;
  const char* text = whole.c_str();
  const GLuint shader = glCreateShader(kind);
  glShaderSource(shader, 1, &text, nullptr);
  glCompileShader(shader);
  GLint ok = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &ok);
  if (ok) return shader;
  char log[1000] = "";
  glGetShaderInfoLog(shader, sizeof log, nullptr, log);
  throw std::runtime_error("A shader doesn't compile: " + std::string(log));
}

GlProgram build(uint16_t features) {
  constexpr struct {
    uint16_t feature;
    const char* define;
  } DEFINES[] = {{draw::RAMP, "#define RAMP\n"},     {draw::MASK, "#define MASK\n"},
                 {draw::CLIP, "#define CLIP\n"},     {draw::SWEEP, "#define SWEEP\n"},
                 {draw::TILE, "#define TILE\n"},     {draw::IMAGE, "#define IMAGE\n"},
                 {draw::VEIL, "#define VEIL\n"},     {draw::EDGE, "#define EDGE\n"},
                 {draw::DITHER, "#define DITHER\n"}, {draw::FACET, "#define FACET\n"}};
  std::string defines;
  // For RAMP | EDGE, which is 129, this gives two lines, and both shaders get the same ones, so
  // that their inputs and outputs match.
  for (const auto& [feature, define] : DEFINES) {
    if (features & feature) defines += define;
  }

  GlProgram program;
  program.name = glCreateProgram();
  for (const GLuint shader : {compile(GL_VERTEX_SHADER, defines, VERTEX_SOURCE),
                              compile(GL_FRAGMENT_SHADER, defines, FRAGMENT_SOURCE)}) {
    glAttachShader(program.name, shader);
    glDeleteShader(shader);  // goes with the program
  }
  glLinkProgram(program.name);
  GLint ok = 0;
  glGetProgramiv(program.name, GL_LINK_STATUS, &ok);
  if (!ok) throw std::runtime_error("A shader program doesn't link");

  // A uniform that the features leave out has the location -1, and GL silently ignores values set
  // there. So nothing here has to ask which features are on.
  const auto uniform = [&](const char* name) { return glGetUniformLocation(program.name, name); };
  program.view = uniform("view");
  program.clipX = uniform("clipX"), program.clipY = uniform("clipY");
  program.clipPerPixel = uniform("clipPerPixel");
  program.veilX = uniform("veilX"), program.veilY = uniform("veilY");
  program.veilRamp = uniform("veilRamp");
  program.tile = uniform("tile");
  // Setting a uniform needs its program in use. The texture units never change, so they are set
  // once here and stay with the program; the new program is left in use.
  glUseProgram(program.name);
  glUniform1i(uniform("ramps"), RAMPS_UNIT);
  glUniform1i(uniform("masks"), MASKS_UNIT);
  glUniform1i(uniform("image"), IMAGE_UNIT);
  return program;
}

}  // namespace

GlPrograms::~GlPrograms() {
  for (const GlProgram& program : programs) glDeleteProgram(program.name);
}

const GlProgram& GlPrograms::operator[](uint16_t features) {
  // A set of FEATURE_SETS or above throws std::out_of_range. The name 0 marks a program not built
  // yet, and stays when building throws. The array never moves, so the reference holds as long as
  // this object.
  GlProgram& program = programs.at(features);
  if (!program.name) program = build(features);
  return program;
}
