// The numbers of pad inputs and of the keys that the code itself names. Bindings are saved by them.
#pragma once

namespace Pad {
enum : int {
  NONE,
  A,
  B,
  X,
  Y,
  LB,
  RB,
  LT,
  RT,
  L3,
  R3,
  UP,
  DOWN,
  LEFT,
  RIGHT,
  VIEW,
  MENU,
  P1,
  P2,
  P3,
  P4,
  MISC,
  TOUCH,
  // Only in bindings: a whole stick or the whole directional pad, read as a direction.
  L_STICK,
  R_STICK,
  D_PAD,
  COUNT,
};
constexpr bool isDirection(int input) { return input >= UP && input <= RIGHT; }
constexpr bool isWhole(int input) { return input >= L_STICK; }
}  // namespace Pad

namespace Key {
enum : int {
  UP = 19,
  DOWN = 20,
  LEFT = 21,
  RIGHT = 22,
  A = 29,  // and so on, to Z
  COMMA = 55,
  PERIOD = 56,
  SHIFT = 59,
  TAB = 61,
  SPACE = 62,
  ENTER = 66,
  BACKSPACE = 67,
  MINUS = 69,
  SLASH = 76,
  PLUS = 81,
  PAGE_UP = 92,
  PAGE_DOWN = 93,
  ESCAPE = 111,
  DELETE = 112,
  CONTROL = 113,
  HOME = 122,
  END = 123,
  F1 = 131,
  KEYPAD_ENTER = 160,
  LEFT_CLICK = 1000,  // these four are the mouse's
  MIDDLE_CLICK = 1001,
  RIGHT_CLICK = 1002,
  WHEEL = 1003,
};
}  // namespace Key
