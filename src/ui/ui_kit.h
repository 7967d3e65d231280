// The immediate-mode kit under every screen. Each frame every visible control registers itself in one list;
// touches, the pad and shortcuts find their target there and end in one command call with the control's id.
// The kit knows controls, toasts, panels and text fitting, and nothing of what a screen shows.
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "gfx/canvas.h"
#include "gfx/view.h"
#include "store/context.h"
#include "ui/icons.h"

// One registered control. Label and sub are empty where there is none.
struct Btn {
  int icon = 0;
  int id = 0;  // 0: takes hits, commands nothing
  std::string label;
  std::string sub;
  bool disabled = false;
  bool active = false;
  int kind = 0;     // a look; ui/command_ids.h names them
  float value = 0;  // 0 to 1: a slider's knob, a share
  Argb color = 0;   // accent of chips and headings
  RectF rect;
};

class UiKit : public View {
 public:
  explicit UiKit(Context& context);

  // ---- controls. Set btnCount to 0, register back to front, then draw in the same order.
  // The record stays valid for the rest of the frame, so that disabled, sub, value or color can be set on it.
  Btn& btn(int id, int kind, int icon, std::string_view label, bool active, float left, float top,
           float right, float bottom);
  Btn& btn(int id, int kind, int icon, std::string_view label, bool active, const RectF& r) {
    return btn(id, kind, icon, label, active, r.left, r.top, r.right, r.bottom);
  }
  Btn* hitUi(float x, float y);  // the back control first, else the one registered last
  Btn* uiById(int id);
  Btn& selector(int leftId, int rightId, std::string_view value, std::string_view caption, float left,
                float top, float right, float bottom);
  void drawBtn(Canvas& canvas, const Btn& control);

  // ---- messages and panels
  void toast(std::string text);  // a repeated text moves to the end; three stay
  void drawToasts(Canvas& canvas);
  void panel(Canvas& canvas, const RectF& rect, Argb color, float radius);
  void outline(Canvas& canvas, const RectF& rect, Argb color, float radius, float width);

  // ---- text, measured and fitted with textPaint
  void fitText(std::string_view text, float maxWidth, float size);  // leaves the fitted size in textPaint
  std::string fitLine(std::string_view text, float maxWidth, float size);
  std::vector<std::string> wrap(std::string_view text, float maxWidth) const;
  std::string ellipsize(std::string_view text, float maxWidth) const;
  // One line in textPaint's alignment, shrunk to the width.
  void label(Canvas& canvas, std::string_view text, float x, float y, float maxWidth, float size, Argb color,
             bool bold = false);

  // ---- state
  float density = 1;        // pixels per interface unit
  std::deque<Btn> btnPool;  // grows only; the first btnCount are this frame's
  int btnCount = 0;
  int pressedId = -1;  // under the held touch; -1 none, -2 a touch that is ignored to its end
  int sliderId = -1;   // being dragged
  std::vector<std::string> toasts;
  std::vector<int64_t> toastTimes;
  bool hudHidden = false;
  float topBarH = 0;  // lower edge of this frame's top bar

  // Shared by every painter: set what you rely on; leave fillPaint filling and without a shader, and
  // textPaint without fake bold.
  Paint fillPaint, textPaint;
  RectF rect;
  Icons icons;

 protected:
  // What the looks of some controls depend on beyond the control itself.
  virtual bool clockStopped() const { return false; }
  virtual int currentTool() const { return 0; }
  virtual float toastTop() const;
  virtual float toastRoom() const { return float(width); }  // from the left
  virtual void drawPowerCard(Canvas&, const Btn&, bool /*pressed*/) {}
};

std::string speedLabel(double daysPerSecond);  // "0.25 days", "1 day"
std::string ymd(int64_t day);                  // "Year 1, Month 1, Day 1" for day 0
