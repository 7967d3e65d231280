/*
 * Takes the frame's input records in order and routes each by type. While the on-screen keyboard
 * is open, pad buttons go to it and stick movement is dropped. Mouse and touch records become
 * motion events that the keyboard may claim before the view gets them. Pointers, the wheel and key
 * presses also take control away from the pad.
 */
#include "shell/console_pads.h"

#include <algorithm>
#include <array>

#include "shell/console_osk.h"
#include "ui/input_codes.h"

namespace {

struct Family {
  std::string_view key, name;
};

// By the family code of a connected pad.
constexpr std::array<Family, 6> FAMILIES{{{"xboxseries", "Controller"},
                                          {"wii", "Wii Controller"},
                                          {"vita", "PS Vita"},
                                          {"switch", "Nintendo Controller"},
                                          {"ps5", "Controller"},
                                          {"ps4", "Controller"}}};

// Codes outside the table, such as -1 or 6, get the first entry.
const Family& family(int code) {
  return FAMILIES[code > 0 && code < int(FAMILIES.size()) ? size_t(code) : 0];
}

}  // namespace

void ConsolePads::poll() {
  for (const InputEvent& event : kx_input_poll()) dispatch(event);
  // Set after the whole batch, so the pointer reflects the latest input.
  kx_input_show_pointer(!pad.inUse());
}

void ConsolePads::dispatch(const InputEvent& event) {
  const bool pressed = event.b != 0;
  switch (event.type) {
    case InputEvent::PAD_CONNECTED: return pad.connect(event.id, family(event.a).key, family(event.a).name);
    case InputEvent::PAD_DISCONNECTED: return pad.disconnect(event.id);
    case InputEvent::BUTTON: return button(event.id, event.a, pressed);
    case InputEvent::AXIS:
      // The sticks must not move the game under the keyboard.
      if (!osk.isOpen()) pad.axis(event.id, event.a, event.b);
      return;
    case InputEvent::POINTER: byFinger = false; return offer(MotionEvent::pointer(event.a, event.b, event.c));
    case InputEvent::TOUCH: return finger(event);
    case InputEvent::SCROLL:
      pad.leave();
      // The record's id carries thousandths here: 1500 becomes 1.5.
      if (keys.generic(MotionEvent::wheel(event.b, event.c, float(event.id) / 1000))) view.needsDraw = true;
      return;
    case InputEvent::KEY:
      if (pressed) pad.leave();
      keys.key(event.a, event.id, pressed);
      return;
    case InputEvent::BACK: return keys.back();
    case InputEvent::TEXT: return keys.text(char32_t(event.a));
  }
}

void ConsolePads::button(int device, int code, bool pressed) {
  if (osk.isOpen()) {
    osk.handlePadButton(code, pressed);
  } else {
    pad.button(device, code, pressed);
  }
}

// One record brings one finger; the event goes out with the record that has bit 12 set. In 0x1201
// that bit is set, the count is 2 and the action is 1.
void ConsolePads::finger(const InputEvent& event) {
  const size_t index = size_t(std::clamp(event.id, 0, int(touches.xs.size()) - 1));
  touches.xs[index] = event.b;
  touches.ys[index] = event.c;
  const bool last = event.a & 1 << 12;
  if (!last) return;
  touches.action = event.a & 0xFF;
  touches.pointerCount = std::clamp(event.a >> 8 & 0xF, 1, int(touches.xs.size()));
  byFinger = true;
  offer(touches);
}

void ConsolePads::offer(const MotionEvent& event) {
  // Comes before the keyboard's turn, so a tap on a key takes over from the pad too.
  pad.leave();
  // It also keeps the end of the tap that closed it.
  if (event.pointerCount == 1 && osk.handleTouch(event)) return;
  view.onTouchEvent(event);
}
