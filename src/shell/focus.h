// What a pad's confirm would press. Everything on screen that can be pressed is a spot; the focus is one of
// them, remembered by its id for each screen, so a page shows its focus again on return.
#pragma once

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "sandbox/sim_view.h"
#include "ui/chart.h"

struct Spot {
  int id;
  RectF rect;
  float x;                      // where a confirm taps, at half height
  const Btn* button = nullptr;  // none, as long as it is out of sight
};

enum class Way { NOWHERE = -1, UP, DOWN, LEFT, RIGHT };

// That the top screen shows, or null.
Chart* chartOf(const SimView& view);

// The spot that a step this way leads to, or null.
const Spot* nextSpot(std::span<const Spot> spots, const RectF& from, int fromId, Way way);

class Focus {
 public:
  explicit Focus(SimView& view) : view(view) {}

  // Collects the spots from the controls just laid out and finds the focused one among them.
  void refresh();
  const Spot* spot() const;  // null without a focus, or when another page has opened since
  bool step(Way way);        // false when nothing lies there. A chart moves along
  void drop() { focused = false; }

  float x = 0, y = 0;  // centre of the focused spot

  float centreX() const;  // of the scene, clear of panels
  float centreY() const;

 private:
  void collect();
  std::span<const Spot> onChart(const Chart& chart, int fromId);
  std::string_view layerNow() const { return view.screens.top().name(); }
  const Spot* nearest(int id) const;
  const Spot* instead() const;
  const Spot* first() const;
  const Spot* among(const Chart& chart) const;
  void take(const Spot& spot);

  SimView& view;
  std::vector<Spot> spots;
  std::vector<Spot> charted;  // kept for its storage
  bool focused = false;
  int focusId = 0;
  std::string layer;                               // the screen on top when the spots were collected
  std::map<std::string, int, std::less<>> memory;  // the last focus of each
};
