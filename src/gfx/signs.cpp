/*
 * Builds two outlines from simple shapes and finds them by character. Both are made once, at the
 * first lookup, and the pointers returned stay valid until the program ends.
 */
#include "gfx/signs.h"

namespace {

Path padlock() {
  Path p;
  p.addRoundRect({0.1f, -0.36f, 0.6f, 0.02f}, 0.06f, 0.06f);
  // The shackle: up on the outside, back down on the inside.
  p.moveTo(0.17f, -0.36f);
  p.lineTo(0.17f, -0.46f);
  p.cubicTo(0.17f, -0.71f, 0.53f, -0.71f, 0.53f, -0.46f);
  p.lineTo(0.53f, -0.36f);
  p.lineTo(0.45f, -0.36f);
  p.lineTo(0.45f, -0.46f);
  p.cubicTo(0.45f, -0.6f, 0.25f, -0.6f, 0.25f, -0.46f);
  p.lineTo(0.25f, -0.36f);
  p.close();
  return p;
}

Path satellite() {
  Path p;
  p.addRoundRect({-0.1f, -0.13f, 0.1f, 0.13f}, 0.03f, 0.03f);
  for (const float side : {-1.0f, 1.0f}) {
    const float x = side * 0.27f;
    p.addRect(x - 0.12f, -0.1f, x - 0.015f, 0.1f);
    p.addRect(x + 0.015f, -0.1f, x + 0.12f, 0.1f);
  }
  p.addRect(-0.4f, -0.015f, 0.4f, 0.015f);
  p.addRect(-0.015f, 0.13f, 0.015f, 0.2f);
  p.addCircle(0, 0.23f, 0.045f);
  Matrix place;
  // The parts are laid out around the origin, so they turn there before they move. The new centre,
  // x 0.42, is half of the 0.84 advance.
  place.setRotate(-40);
  place.postTranslate(0.42f, -0.29f);
  p.transform(place);
  return p;
}

}  // namespace

const Sign* findSign(char32_t character) {
  static const Sign PADLOCK{padlock(), 0.7f}, SATELLITE{satellite(), 0.84f};
  return character == U'🔒' ? &PADLOCK : character == U'🛰' ? &SATELLITE : nullptr;
}
