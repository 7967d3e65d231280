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

  bool strayed = false;  // what the player had moved to is gone, and the focus went on by itself
  float x = 0, y = 0;    // centre of the focused spot

  float centreX() const;  // of the scene, clear of panels
  float centreY() const;

 private:
  void collect();
  std::span<const Spot> onChart(const Chart& chart, int fromId);
  std::string_view layerNow() const { return view.screens.top().name(); }
  int litButton() const;
  const Spot* nearest(int id) const;
  bool undoes(const Spot& spot) const;
  const Spot* instead() const;
  const Spot* first() const;
  const Spot* among(const Chart& chart) const;
  void take(const Spot& spot);
  void raise();

  SimView& view;
  std::vector<Spot> spots;
  std::vector<Spot> charted;  // kept for its storage
  bool focused = false;
  bool undoing = false;  // what the focused control did when it got the focus
  int focusId = 0;
  float raised = 0;   // how far the marker stands above the middle of the map
  std::string layer;  // the screen on top when the spots were collected
  struct Last {
    int id, lit;  // the page's main button at the time
  };
  std::map<std::string, Last, std::less<>> memory;  // the last focus of each
};
