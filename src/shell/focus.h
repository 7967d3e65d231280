// What a pad's confirm would press. Everything on screen that can be pressed is a spot; the focus is one of
// them, remembered by its id for each combination of pages, so a page shows its focus again on return.
#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <vector>

#include "sandbox/sim_view.h"

struct Spot {
  int id;
  RectF rect;
  float x;            // where a confirm taps, at half height
  const Btn* button;  // null: not in the view's list
};

enum class Way { NOWHERE = -1, UP, DOWN, LEFT, RIGHT };

// The spot that a step this way leads to, or null.
const Spot* nextSpot(std::span<const Spot> spots, const RectF& from, int fromId, Way way);

class Focus {
 public:
  explicit Focus(SimView& view) : view(view) {}

  // Collects the spots from the buttons just built and finds the focused one among them.
  void refresh();
  const Spot* spot() const;  // null without a focus, or when another page has opened since
  bool step(Way way);        // false when nothing lies there
  void drop() { focused = false; }

  float x = 0, y = 0;  // centre of the focused spot

  float centreX() const;  // of the scene, clear of panels
  float centreY() const;

 private:
  void collect();
  void collectButtons();
  void add(int id, const RectF& rect);
  void add(int id, const RectF& rect, float x, const Btn* button);
  uint32_t layerNow() const;
  const Spot* nearest(int id) const;
  const Spot* first() const;
  void take(const Spot& spot);

  SimView& view;
  std::vector<Spot> spots;
  bool focused = false;
  int focusId = 0;
  uint32_t layer = 0;              // the pages on show when the spots were collected
  std::map<uint32_t, int> memory;  // the last focus of each layer
};
