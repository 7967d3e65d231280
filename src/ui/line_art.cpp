/*
 * Turns a picture's text into steps once, then replays them at any place, size and colour.
 * LineArt's constructor cuts the text into letters with their numbers, and Pen::draw goes through
 * them in order. Order matters, because stroke width, colour, rotation and the path carry over
 * from one step to the next.
 */
#include "ui/line_art.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <numbers>

namespace {

// Must match what draw reads for each letter, and Step has room for six numbers. Unknown letters
// get 0 and draw passes over them.
constexpr int operands(char op) {
  switch (op) {
    case 't': return 1;
    case 'w':
    case 'M':
    case 'L': return 2;
    case 'o':
    case 'd':
    case 'k': return 3;
    case 'l':
    case 's':
    case 'e':
    case 'Q': return 4;
    case 'b':
    case 'B': return 5;
    case 'a':
    case 'm':
    case 'C': return 6;
    default: return 0;
  }
}

// Corners alternate between the radii: five points make ten corners, 36 degrees apart. The first
// is straight up when turn is 0; turn is in radians, unlike the degrees of 't'.
void star(Path& path, int points, float cx, float cy, float outer, float inner, float turn) {
  path.reset();
  for (int i = 0; i < 2 * points; ++i) {
    const float a =
        float(i) * std::numbers::pi_v<float> / float(points) + turn - std::numbers::pi_v<float> / 2;
    const float r = i % 2 ? inner : outer;
    path.lineTo(cx + r * std::cos(a), cy + r * std::sin(a));
  }
  path.close();
}

}  // namespace

LineArt::LineArt(const char* text) {
  const char *at = text, *end = at + std::strlen(text);
  while (at < end) {
    Step step{*at, {}};
    // The first round also skips the letter itself, so the scan always moves on. from_chars
    // doesn't skip spaces, hence the loop before it. Where it can't read a number, the operand
    // stays 0.
    for (int i = 0; i < operands(step.op); ++i) {
      while (at < end && (*at == ' ' || *at == step.op)) ++at;
      at = std::from_chars(at, end, step.n[size_t(i)]).ptr;
    }
    if (operands(step.op) == 0) ++at;
    if (step.op != ' ') steps.push_back(step);
  }
}

void Pen::draw(Canvas& canvas, const LineArt& art, Argb color, float cx, float cy, float s) {
  paint.color = color;
  paint.strokeCap = Paint::ROUND;
  paint.strokeJoin = Paint::ROUND_JOIN;
  // At size 20 strokes are 3 wide; below size 10 they stay at 1.5.
  paint.strokeWidth = std::max(1.5f, 0.15f * s);
  bool turned = false, filled = false;

  const auto style = [this](bool fill) { paint.style = fill ? Paint::FILL : Paint::STROKE; };
  for (const auto& [op, n] : art.steps) {
    const auto x = [&n = n, cx, s](int i) { return cx + n[size_t(i)] * s; };
    const auto y = [&n = n, cy, s](int i) { return cy + n[size_t(i)] * s; };
    const RectF box(x(0), y(1), x(2), y(3));
    switch (op) {
      case 'o':
      case 'd':
        style(op == 'd');
        canvas.drawCircle(x(0), y(1), n[2] * s, paint);
        break;
      case 'l':
        style(false);
        canvas.drawLine(x(0), y(1), x(2), y(3), paint);
        break;
      case 'k':
        style(false);
        // Stops at 359, since rounded steps such as 360 / 7 could add up to just under 360 and
        // draw the first ray twice.
        for (float a = 0; a < 359; a += 360 / n[0]) {
          const float c = std::cos(a * std::numbers::pi_v<float> / 180) * s;
          const float d = std::sin(a * std::numbers::pi_v<float> / 180) * s;
          canvas.drawLine(cx + n[1] * c, cy + n[1] * d, cx + n[2] * c, cy + n[2] * d, paint);
        }
        break;
      case 'a':
        style(false);
        canvas.drawArc(box, n[4], n[5], false, paint);
        break;
      case 'e':
        style(false);
        canvas.drawOval(box, paint);
        break;
      case 'b':
      case 'B':
        style(op == 'B');
        canvas.drawRoundRect(box, n[4] * s, n[4] * s, paint);
        break;
      case 's':
        style(true);
        star(path, int(n[0]), cx, cy, n[1] * s, n[2] * s, n[3]);
        canvas.drawPath(path, paint);
        break;
      case 'm':
        style(true);
        // Crescent and star use the same path as 'p' and 'f', so neither may stand between those
        // and their ';'.
        path.reset();
        path.addCrescent(x(0), y(1), n[2] * s, x(3), y(4), n[5] * s);
        canvas.drawPath(path, paint);
        break;
      case 't':
        // Undoing the last turn first makes every angle count from upright: 't 30' and then 't 50'
        // turn by 50, not 80.
        if (turned) canvas.restore();
        turned = true;
        canvas.save();
        canvas.rotate(n[0], cx, cy);
        break;
      case 'w': paint.strokeWidth = std::max(n[0], n[1] * s); break;
      case 'i': paint.color = 0xFF202030; break;
      case 'c': paint.color = color; break;

      case 'p':
      case 'f':
        filled = op == 'f';
        path.reset();
        break;
      case 'M': path.moveTo(x(0), y(1)); break;
      case 'L': path.lineTo(x(0), y(1)); break;
      case 'Q': path.quadTo(x(0), y(1), x(2), y(3)); break;
      case 'C': path.cubicTo(x(0), y(1), x(2), y(3), x(4), y(5)); break;
      case 'Z': path.close(); break;
      case ';':
        // Set only now, as shapes drawn since the path began may have changed the style.
        style(filled);
        canvas.drawPath(path, paint);
        break;
    }
  }
  if (turned) canvas.restore();
}
