// What a frame is made of, and how the game thread records it.
//
// On a software renderer each change of program, texture or target costs as much as drawing ten thousand
// pixels. So a frame is recorded to need very few: shapes, lines, outlines, gradients and text are triangles
// of one kind of vertex, and take what else they need from two textures that are filled anew for each frame:
// the coverage of letters and outlines, and the colours of gradients. Everything that isn't for the screen
// itself is painted before it.
#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "platform/graphics/gfx_plane.h"
#include "platform/graphics/renderer.h"

namespace draw {

// The outline that a triangle's pixels are tested against, as a rounded box around the origin: its corners
// are quarters of the unit circle around ±box. A disc is a box of no size, a ring has a hole, a line is a
// box seen from its middle.
struct Shape {
  static constexpr float FULL = -1e4f;  // no hole
  static constexpr float MASK = 2;      // not a shape: coverage comes from the mask page

  float boxX = 0, boxY = 0;
  float perPixelX = 1, perPixelY = 1;  // units of the shape's space in one pixel
  float hole = FULL;                   // radius of the corners' inner circle
};

struct Vertex {
  Point pos;       // pixels of the target
  Point at;        // in the shape's space, or a texel of the mask page
  uint32_t color;  // bytes R, G, B, A; not multiplied by alpha yet; may go over into that of the next vertex
  Shape shape;
  Point paint;  // in the gradient's space, or a place in the image from 0 to 1
  float ramp;   // row of the gradient's colours, negative for a linear one; 0 is white
};

// What a fragment needs beyond a colour and a shape. Each set of features is a program of its own.
enum Feature : uint16_t {
  RAMP = 1,
  MASK = 2,
  CLIP = 4,
  SWEEP = 8,
  TILE = 16,
  IMAGE = 32,
  VEIL = 64,
  EDGE = 128,    // without it the whole shape is covered, however its vertices tell it
  DITHER = 256,  // hides the steps of a slow change of colour
  FACET = 512,   // shapes are triangles: at has the weights of two corners, shape the heights in pixels
};
constexpr int FEATURE_SETS = 1024;
// These do nothing for a draw that doesn't use them, so it can borrow the program of its neighbours.
constexpr uint16_t HARMLESS = RAMP | MASK | CLIP | EDGE | DITHER;

// What all triangles of one draw share.
struct Look {
  uint16_t features = 0;
  uint8_t tileX = 0, tileY = 0;  // clamp, repeat, mirror
  bool smooth = true;            // of an image
  int image = 0;
  Affine clip{0, 0, 0, 0, 0, 0};  // from the target into the space where the clip is the unit disc
  Point clipPerPixel{1, 1};
  Affine veil;  // from the target into the space of a second gradient, which gives only alpha
  float veilRamp = 0;
  bool operator==(const Look&) const = default;
};

struct Batch {
  Look look;
  uint32_t firstIndex = 0, indexCount = 0;
  float area = 0;
};

class Pass {
 public:
  int target = 0;  // a texture, 0 for the screen
  int width = 0, height = 0;
  bool forScreen = false;  // nobody misses it when the frame isn't shown
  bool erase = false;
  uint32_t eraseColor = 0;        // bytes R, G, B, A; multiplied by alpha
  int copyOf = 0;                 // begins as this texture's picture,
  int copyLeft = 0, copyTop = 0;  // from here on
  Bounds bounds;                  // of what is drawn
  std::vector<Vertex> vertices;
  std::vector<uint32_t> indices;
  std::vector<Batch> batches;

  bool isEmpty() const { return batches.empty() && !erase && !copyOf; }
  void clear();
  // Draws the indices from this one on, which cover about so many pixels.
  void draw(Look look, size_t firstIndex, float area);
  // Draws the other's triangles here, moved.
  void append(const Pass& other, Point by);

 private:
  bool joins(const Look& look, float area);

  // The last batches, which share a program: how many pixels it draws, and how many of them would do with
  // less.
  size_t runStart = 0;
  float runArea = 0, runWasted = 0;
};

struct Texture {
  int id = 0, width = 0, height = 0;
  std::vector<uint8_t> pixels;  // RGBA multiplied by alpha, top row first; none for a transparent one
};

// Rows from the top, each as high as its highest piece.
struct Packer {
  int width = 0, height = 0;  // height 0: without end
  int x = 0, y = 0, rowHeight = 0;
  bool place(int w, int h, int& outX, int& outY);
};

constexpr int MASK_PAGE_WIDTH = 2048;
constexpr int RAMP_LENGTH = 256, RAMP_ROW = 8 * RAMP_LENGTH;  // eight ramps lie side by side

}  // namespace draw

struct FrameList {
  std::vector<draw::Texture> created;
  std::vector<draw::Pass> passes;  // in order
  std::vector<int> freed;
  std::vector<uint8_t> masks;   // rows of MASK_PAGE_WIDTH
  std::vector<uint32_t> ramps;  // RAMP_LENGTH colours each, multiplied by alpha

  std::vector<draw::Pass> spare;  // emptied, for their storage
};

namespace draw {

// What was drawn between beginGroup and endGroup, lying in a texture.
struct GroupPicture {
  int texture = 0;  // 0: nothing was drawn
  int textureWidth = 0, textureHeight = 0;
  int left = 0, top = 0, right = 0, bottom = 0;  // pixels of the target
  int u = 0, v = 0;                              // where its left top corner lies in the texture
};

class Recorder {
 public:
  static Recorder& get();  // the game thread's

  void beginFrame(int width, int height);
  FrameListPtr endFrame();
  uint32_t frame = 0;  // counts the lists begun
  int screenWidth = 1280, screenHeight = 720;

  // ---- textures, drawn into and sampled in the order of the calls
  int createTexture(int width, int height, std::vector<uint8_t> pixels = {});
  void freeTexture(int id);
  void eraseTexture(int id, uint32_t color);
  int sample(int id, int byTarget);  // what to put into a Look; 0: there is nothing to show
  // Shows a part of the picture instead of all that was drawn into the target before, which costs next to
  // nothing. False, with nothing done, where it would leave something of that to be seen.
  bool beginWith(int id, int left, int top, int target);

  // ---- drawing
  Pass& pass(int target);
  void beginGroup(int target);
  GroupPicture endGroup(int target);

  // ---- pages of this frame
  struct MaskSpot {
    int u, v;
    uint8_t* texels;  // rows of MASK_PAGE_WIDTH; valid until the next call
  };
  MaskSpot mask(int width, int height);  // width at most MASK_PAGE_WIDTH
  struct RampSpot {
    int row;
    uint32_t* colors;  // to be filled in; null where the colours of this hash are there already
  };
  RampSpot ramp(uint64_t hash);

 private:
  struct Page {
    int texture, width, height;
    Packer packer;
    Pass pass;
  };
  // The open passes of one target: its own, one for each open group, and the pages of finished groups by
  // depth.
  struct Chain {
    int target = 0, width = 0, height = 0;
    Pass base;
    std::vector<Pass> groups;
    std::vector<std::vector<Page>> pages;
  };
  struct Picture {
    int width, height;
    int version;            // the renderer's texture that has it now
    bool onScreen = false;  // sampled by the open pass of the screen
    bool opaque = false;
  };

  Recorder();
  Pass newPass(int target, int width, int height);
  Chain& chain(int target);
  Chain open(int target);
  void finish(Chain& chain);
  void finishPass(Pass&& pass);
  void startOver();
  int addTexture(int width, int height, std::vector<uint8_t> pixels);
  Page& pageFor(Chain& chain, size_t depth, int width, int height, int& u, int& v);

  FrameListPtr list;
  Chain screen, bitmap;
  std::vector<Page> sparePages;
  std::unordered_map<int, Picture> pictures;
  std::vector<int> sampledOnScreen;
  std::unordered_map<uint64_t, int> rampRows;
  Packer masks;
  int lastTexture = 0;
};

}  // namespace draw
