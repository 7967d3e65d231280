/*
 * Translates SDL events into the records of the input queue, scaling positions from window units
 * to drawable pixels. One dispatcher passes each event to a handler, and the handlers remember
 * what is held: mouse buttons, keys, fingers and open pads. That memory lets a release match its
 * press, drops repeated presses and lets a loss of focus end whatever is still down. Modes travel
 * the other way: the game sets flags, and they are compared with SDL's state and applied here. The
 * size must be set before positions come out in pixels.
 */
#include "platform/input_window.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <string>
#include <string_view>

#include "platform/input.h"

namespace {

enum Action { DOWN = 0, UP = 1, MOVE = 2, CANCEL = 3, POINTER_DOWN = 5, POINTER_UP = 6 };
constexpr int BACKSPACE = 8;
constexpr size_t MOST_FINGERS = 4;

// By SDL_GameControllerButton.
constexpr std::array<int, SDL_CONTROLLER_BUTTON_MAX> PAD_BUTTONS{
    1,  2,  3,  4,       // A B X Y
    15, 0,  16,          // View, the system's own, Menu
    9,  10, 5,  6,       // stick clicks, shoulders
    11, 12, 13, 14,      // up, down, left, right
    21, 17, 18, 19, 20,  // Misc, paddles
    22,                  // touch pad
};

int padFamily(SDL_GameController* pad) {
  switch (SDL_GameControllerGetType(pad)) {
    case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_PRO:
    case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_JOYCON_LEFT:
    case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_JOYCON_RIGHT:
    case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_JOYCON_PAIR: return 3;
    case SDL_CONTROLLER_TYPE_PS5: return 4;
    case SDL_CONTROLLER_TYPE_PS4:
    case SDL_CONTROLLER_TYPE_PS3: return 5;
    default: return 0;
  }
}

// What the key at this place says on a US keyboard: other scripts, and digits that need Shift, have no code
// of their own.
SDL_Keycode usKey(SDL_Scancode place) {
  // In the order of SDL's scancodes from A on: the key for 1 is 26 places after A and finds '1'. A
  // scancode below A wraps to a huge index and so fails the same test as one beyond the text.
  constexpr std::string_view FROM_A = "abcdefghijklmnopqrstuvwxyz1234567890\r\x1b\b\t -=[]\\#;'`,./";
  const size_t index = size_t(place) - SDL_SCANCODE_A;
  return index < FROM_A.size() ? SDL_Keycode(FROM_A[index]) : SDL_Keycode(SDLK_UNKNOWN);
}

void pushText(int codePoint) { kx_iq_push({InputEvent::TEXT, 0, codePoint}); }

void pushText(const std::string& utf8) {
  // The size includes the terminating zero, so the converted text ends in a zero code point, which
  // is what stops the loop below.
  std::unique_ptr<char, decltype(&SDL_free)> points(
      SDL_iconv_string("UTF-32LE", "UTF-8", utf8.c_str(), utf8.size() + 1), SDL_free);
  if (!points) return;  // not UTF-8
  for (const char* at = points.get();; at += sizeof(uint32_t)) {
    uint32_t point;
    std::memcpy(&point, at, sizeof point);
    if (point == 0) return;
    pushText(int(point));
  }
}

void pasteClipboard() {
  // More than any prompt takes; a whole document would only stall the game.
  constexpr size_t MOST_BYTES = 4096;
  std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
  if (!text) return;
  size_t length = std::strlen(text.get());
  // Steps back while the cut would fall on a continuation byte, so no character is split. If a
  // three-byte character starts at 4095, bytes 4096 and 4097 continue it and the length becomes
  // 4095.
  if (length > MOST_BYTES)
    for (length = MOST_BYTES; (text.get()[length] & 0xC0) == 0x80;) --length;
  pushText(std::string(text.get(), length));
}

// Code 0 stands for nothing to report. Unknown keys, further mouse buttons and releases of keys
// that aren't held all end here without a record.
void pushKey(int code, bool down, int repeats = 0) {
  if (code != 0) kx_iq_push({InputEvent::KEY, repeats, code, down ? 1.f : 0.f});
}

// These buttons reach the game as KEY records; the left one goes out as a pointer instead.
int mouseKey(int button) {
  return button == SDL_BUTTON_MIDDLE ? 1001 : button == SDL_BUTTON_RIGHT ? 1002 : 0;
}

void pushPointer(int action, float x, float y) { kx_iq_push({InputEvent::POINTER, 0, action, x, y}); }

}  // namespace

int keyCode(SDL_Keycode key) {
  // The ranges rely on SDL numbering these keys without gaps: c gives 29 + 2 = 31. Keypad 0 comes
  // after keypad 9 in SDL, so it needs a case of its own below.
  if (key >= SDLK_0 && key <= SDLK_9) return 7 + (key - SDLK_0);
  if (key >= SDLK_a && key <= SDLK_z) return 29 + (key - SDLK_a);
  if (key >= SDLK_F1 && key <= SDLK_F12) return 131 + (key - SDLK_F1);
  if (key >= SDLK_KP_1 && key <= SDLK_KP_9) return 145 + (key - SDLK_KP_1);
  switch (key) {
    case SDLK_ASTERISK:
    case SDLK_KP_MULTIPLY: return 17;
    case SDLK_UP: return 19;
    case SDLK_DOWN: return 20;
    case SDLK_LEFT: return 21;
    case SDLK_RIGHT: return 22;
    case SDLK_COMMA: return 55;
    case SDLK_PERIOD: return 56;
    case SDLK_LALT: return 57;
    case SDLK_RALT: return 58;
    case SDLK_LSHIFT: return 59;
    case SDLK_RSHIFT: return 60;
    case SDLK_TAB: return 61;
    case SDLK_SPACE: return 62;
    case SDLK_RETURN: return 66;
    case SDLK_BACKSPACE: return 67;
    case SDLK_BACKQUOTE: return 68;
    case SDLK_MINUS: return 69;
    case SDLK_EQUALS: return 70;
    case SDLK_LEFTBRACKET: return 71;
    case SDLK_RIGHTBRACKET: return 72;
    case SDLK_BACKSLASH: return 73;
    case SDLK_SEMICOLON: return 74;
    case SDLK_QUOTE: return 75;
    case SDLK_SLASH: return 76;
    case SDLK_PLUS: return 81;
    case SDLK_PAGEUP: return 92;
    case SDLK_PAGEDOWN: return 93;
    case SDLK_ESCAPE: return 111;
    case SDLK_DELETE: return 112;
    case SDLK_LCTRL: return 113;
    case SDLK_RCTRL: return 114;
    case SDLK_CAPSLOCK: return 115;
    case SDLK_HOME: return 122;
    case SDLK_END: return 123;
    case SDLK_INSERT: return 124;
    case SDLK_KP_0: return 144;
    case SDLK_KP_MINUS: return 156;
    case SDLK_KP_PLUS: return 157;
    case SDLK_KP_ENTER: return 160;
    default: return 0;
  }
}

WindowInput::~WindowInput() {
  for (const auto& [id, pad] : pads) SDL_GameControllerClose(pad);
}

void WindowInput::setSize(int windowWidth, int windowHeight, int drawableWidth, int drawableHeight) {
  width = float(drawableWidth);
  height = float(drawableHeight);
  // A window 800 wide with 1600 drawable pixels gives 2, so a click at 100 is reported at 200.
  // Fingers don't use the scale, as SDL gives them as fractions of the window.
  scaleX = width / float(windowWidth);
  scaleY = height / float(windowHeight);
}

void WindowInput::handle(const SDL_Event& event) {
  switch (event.type) {
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: return mouseButton(event.button);
    case SDL_MOUSEMOTION: return mouseMoved(event.motion);
    case SDL_MOUSEWHEEL: return wheel(event.wheel);
    case SDL_KEYDOWN: return keyDown(event.key);
    case SDL_KEYUP: return keyUp(event.key);
    case SDL_TEXTINPUT: return pushText(std::string(event.text.text));
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: return finger(event.tfinger);
    case SDL_CONTROLLERDEVICEADDED: return padAdded(event.cdevice.which);
    case SDL_CONTROLLERDEVICEREMOVED: return padRemoved(event.cdevice.which);
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
      if (const int code = PAD_BUTTONS.at(event.cbutton.button))
        kx_iq_push(
            {InputEvent::BUTTON, event.cbutton.which, code, float(event.cbutton.state == SDL_PRESSED)});
      return;
    case SDL_CONTROLLERAXISMOTION:  // numbered as the game numbers them, up negative
      // The raw range is -32768 to 32767, so the lowest value divides to slightly less than -1 and
      // is clamped.
      return kx_iq_push({InputEvent::AXIS, event.caxis.which, event.caxis.axis,
                         std::max(-1.f, float(event.caxis.value) / SDL_JOYSTICK_AXIS_MAX)});
    case SDL_WINDOWEVENT:
      if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) focusLost();
      return;
  }
}

void WindowInput::applyModes() {
  // The game's thread only sets flags; the SDL calls are made here, on the window's thread, and
  // only when SDL's state differs.
  if (kx_input_text_mode() != bool(SDL_IsTextInputActive()))
    kx_input_text_mode() ? SDL_StartTextInput() : SDL_StopTextInput();

  const int pointer = kx_input_pointer_shown() ? SDL_ENABLE : SDL_DISABLE;
  if (pointer != SDL_ShowCursor(SDL_QUERY)) SDL_ShowCursor(pointer);
}

void WindowInput::mouseButton(const SDL_MouseButtonEvent& event) {
  const bool down = event.state == SDL_PRESSED;
  const Uint32 button = SDL_BUTTON(event.button);
  // Drops a press of a button already held and a release of one that isn't, such as a release
  // arriving after focusLost has cleared the mask. Past this test the state is known to differ, so
  // toggling the bit is right.
  if (down == bool(heldButtons & button)) return;
  heldButtons ^= button;
  if (event.button == SDL_BUTTON_LEFT)
    pushPointer(down ? DOWN : UP, float(event.x) * scaleX, float(event.y) * scaleY);
  else
    pushKey(mouseKey(event.button), down);
}

void WindowInput::mouseMoved(const SDL_MouseMotionEvent& event) {
  constexpr int MEANT = 12;  // more than a knock against the table
  // Sums the movement while the pointer is hidden: steps of 5 + 4 and 3 + 1 make 13, which passes
  // 12. From then on each motion without the left button sends the record, until the pointer is
  // shown and the sum returns to 0.
  hiddenMotion = kx_input_pointer_shown() ? 0 : hiddenMotion + std::abs(event.xrel) + std::abs(event.yrel);
  const float x = float(event.x) * scaleX, y = float(event.y) * scaleY;
  if (heldButtons & SDL_BUTTON_LMASK)
    pushPointer(MOVE, x, y);
  else if (hiddenMotion > MEANT)
    kx_iq_push({InputEvent::SCROLL, 0, 0, x, y});
}

void WindowInput::wheel(const SDL_MouseWheelEvent& event) {
  // One notch becomes 1000. An amount of 0 must not be sent, because a SCROLL record with id 0
  // means that the hidden mouse has moved.
  const int amount = int(std::lround(event.preciseY * 1000));
  if (amount == 0) return;  // sideways
  kx_iq_push({InputEvent::SCROLL, amount, 0, float(event.mouseX) * scaleX, float(event.mouseY) * scaleY});
}

void WindowInput::keyDown(const SDL_KeyboardEvent& event) {
  const SDL_Keysym& key = event.keysym;
  Key& held = keys.at(key.scancode);
  if (event.repeat) {
    ++held.repeats;
  } else {
    const int code = keyCode(key.sym);
    // On a French layout the key for 1 says &, which has no code, so its place decides: '1', code
    // 8. The result is stored by scancode for the repeats and the release.
    held = {code ? code : keyCode(usKey(key.scancode)), 0};
  }
  pushKey(held.code, true, held.repeats);

  if (!kx_input_text_mode()) return;
  // SDL's text events carry neither Backspace nor a paste, so both are added as text here.
  // Backspace repeats while held, the paste doesn't.
  if (key.sym == SDLK_BACKSPACE) pushText(BACKSPACE);
  if (key.sym == SDLK_v && (key.mod & KMOD_CTRL) && !event.repeat) pasteClipboard();
}

void WindowInput::keyUp(const SDL_KeyboardEvent& event) {
  Key& held = keys.at(event.keysym.scancode);
  pushKey(held.code, false);
  // Forgetting the key makes a second release push code 0, which pushKey drops.
  held = {};
}

void WindowInput::finger(const SDL_TouchFingerEvent& event) {
  auto at =
      std::find_if(fingers.begin(), fingers.end(), [&](const Finger& f) { return f.id == event.fingerId; });
  if (event.type == SDL_FINGERDOWN) {
    // A fifth finger is never stored, so its later motion and lift find no entry and are ignored
    // too.
    if (at != fingers.end() || fingers.size() == MOST_FINGERS) return;
    at = fingers.insert(fingers.end(), {event.fingerId, 0, 0});
  }
  if (at == fingers.end()) return;
  at->x = event.x * width;
  at->y = event.y * height;

  // The list already holds a finger that lands and still holds one that lifts, so a size of 1
  // means the first down or the last up.
  const bool alone = fingers.size() == 1;
  if (event.type == SDL_FINGERMOTION) return pushFingers(MOVE);
  if (event.type == SDL_FINGERDOWN) return pushFingers(alone ? DOWN : POINTER_DOWN);
  pushFingers(alone ? UP : POINTER_UP);
  // Erased after the push, so that the records of the lift still include this finger. Those behind
  // it move down one index, and the index is the id that the game sees.
  fingers.erase(at);
}

void WindowInput::pushFingers(int action) {
  const int count = int(fingers.size());
  for (int i = 0; i < count; ++i) {
    const int last = i == count - 1;
    // Each event sends the whole list. For a move of two fingers, the first has 2 + 512 = 514 and
    // the second, marked last, 2 + 512 + 4096 = 4610.
    kx_iq_push({InputEvent::TOUCH, i, action | count << 8 | last << 12, fingers[i].x, fingers[i].y});
  }
}

void WindowInput::padAdded(int index) {
  SDL_GameController* pad = SDL_GameControllerOpen(index);
  if (!pad) return;
  // SDL announces a new pad by device index but reports its later events and removal by instance
  // id, so the map is keyed by the latter. It owns the open pads until padRemoved or the
  // destructor closes them.
  const SDL_JoystickID id = SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(pad));
  pads[id] = pad;
  kx_iq_push({InputEvent::PAD_CONNECTED, id, padFamily(pad)});
}

void WindowInput::padRemoved(SDL_JoystickID id) {
  const auto pad = pads.find(id);
  if (pad == pads.end()) return;
  SDL_GameControllerClose(pad->second);
  pads.erase(pad);
  kx_iq_push({InputEvent::PAD_DISCONNECTED, id});
}

// The releases will go to another window. SDL itself lets go of the keys.
void WindowInput::focusLost() {
  int x, y;
  SDL_GetMouseState(&x, &y);
  // Reads the held buttons and fingers before they are cleared: the left button and touches are
  // cancelled, the other buttons released as keys.
  if (heldButtons & SDL_BUTTON_LMASK) pushPointer(CANCEL, float(x) * scaleX, float(y) * scaleY);
  for (const int button : {SDL_BUTTON_MIDDLE, SDL_BUTTON_RIGHT})
    if (heldButtons & SDL_BUTTON(button)) pushKey(mouseKey(button), false);
  heldButtons = 0;
  if (!fingers.empty()) pushFingers(CANCEL);
  fingers.clear();
}
