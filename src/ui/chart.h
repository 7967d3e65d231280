// A map larger than its screen, as the pad moves over it: from one target to the next, whether in sight or
// not, and freely.
#pragma once

#include <vector>

class Chart {
 public:
  struct Target {
    int id;
    float x, y, radius;
  };

  virtual ~Chart() = default;
  virtual bool onShow() const = 0;                  // the screen that has it may show something else
  virtual std::vector<Target> targets() const = 0;  // of the latest frame, on the screen or not
  virtual void moveInto(int id) = 0;                // brings the target into view
  virtual int selected() const = 0;                 // a target, or -1; controls for it may lie over the map
  virtual void deselect() = 0;
  virtual void goOn() = 0;  // with what is selected
  virtual void pan(float dx, float dy) = 0;
  virtual void zoomAt(float factor, float x, float y) = 0;
};
