/*
 * Draws small icons from a compact text language, so that one description serves every size and
 * colour. The first draw parses all the texts into steps, which are kept; later draws only walk
 * the steps of their icon. Each step scales its numbers by the size, offsets them by the centre
 * and goes straight to the canvas, except that path letters gather in the shared path until ';'
 * paints it. Ink, stroke width and rotation carry over from one step to the next, so the order
 * within a text matters, but each draw sets them afresh.
 */
#include "ui/icons.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <numbers>
#include <string_view>
#include <vector>

namespace {

// Each icon as strokes in units of its size, y downward:
//   o x y r          ring                   d x y r        disc
//   l x0 y0 x1 y1    line                   k n r0 r1      n rays around the centre
//   a l t r b a0 da  arc of an oval         e l t r b      outline of an oval
//   b l t r b r      outline of a box       B l t r b r    filled box, both with rounded corners
//   p ... ;          outline of a path      f ... ;        filled path; M L Q C Z as usual
//   s n r0 r1 turn   filled star            m x y r X Y R  disc without another disc
//   t degrees        turn what follows      w px size      stroke width, at least px
//   i                dark ink               c              the icon's own colour again
constexpr std::array<std::string_view, Icons::COUNT> ICONS{
    "o 0 0 .7 l -.5 .5 .5 -.5",                                                                     // none
    "d -.55 .55 .22 l -.4 .4 .65 -.65 l .65 -.65 .15 -.62 l .65 -.65 .62 -.15",                     // fling
    "d 0 0 .45 t -20 a -.95 -.28 .95 .28 -10 200",                                                  // planet
    "m 0 0 .7 .4 -.25 .6",                                                                          // moon
    "s 4 .9 .3 0",                                                                                  // star
    "d .4 -.4 .28 l .2 -.2 -.75 .75 l .05 -.45 -.6 .2 l .45 -.05 -.2 .6",                           // comet
    "a -.85 -.85 .85 .85 0 250 a -.57 -.57 .57 .57 110 250 a -.29 -.29 .29 .29 220 250 d 0 0 .12",  // well
    "d 0 0 .22 k 8 .45 .85",                                                             // shockwave
    "s 9 .95 .45 .2",                                                                    // detonate
    "o 0 0 .72 d 0 0 .2 d .51 -.51 .17",                                                 // stabilize
    "B -.5 -.6 -.15 .6 .08 B .15 -.6 .5 .6 .08",                                         // pause
    "f M -.4 -.6 L .6 0 L -.4 .6 Z ;",                                                   // play
    "f M .7 -.5 L 0 0 L .7 .5 Z ; f M .05 -.5 L -.65 0 L .05 .5 Z ;",                    // slower
    "f M -.7 -.5 L 0 0 L -.7 .5 Z ; f M -.05 -.5 L .65 0 L -.05 .5 Z ;",                 // faster
    "o 0 0 .5 l 0 -.9 0 -.65 l 0 .65 0 .9 l -.9 0 -.65 0 l .65 0 .9 0 d 0 0 .16",        // follow
    "a -.65 -.65 .65 .65 -60 290 l .325 -.5629 -.055 -.6129 l .325 -.5629 .345 -.1829",  // reset
    "d 0 0 .28 t -25 e -.95 -.4 .95 .4 d .76 .24 .2",                                    // orbit
    "p M -.85 .5 Q -.1 .6 .4 -.3 ; d .5 -.45 .22",                                       // trajectory
    "o 0 0 .8 a -.3 -.5 .3 .05 180 250 l .05 .05 0 .2 d 0 .48 .09",                      // help
    "p M -.85 0 Q 0 -.85 .85 0 Q 0 .85 -.85 0 ; d 0 0 .22 l -.7 .7 .7 -.7",              // hide
    "p M -.85 0 Q 0 -.85 .85 0 Q 0 .85 -.85 0 ; d 0 0 .22",                              // show
    "l -.55 0 .55 0 l 0 -.55 0 .55",                                                     // plus
    "l -.55 0 .55 0",                                                                    // minus
    "p M .25 -.5 L -.25 0 L .25 .5 ;",                                                   // left
    "p M -.25 -.5 L .25 0 L -.25 .5 ;",                                                  // right
    "l -.45 -.45 .45 .45 l -.45 .45 .45 -.45",                                           // close
    "o 0 0 .75 l -.38 0 .38 0 l 0 -.38 0 .38",                                           // grow
    "o 0 0 .75 l -.38 0 .38 0",                                                          // shrink
    "s 8 .95 .38 .2 i d 0 0 .2 c o 0 0 .2",                                              // supernova
    "d 0 0 .28 o 0 0 .55 a -.85 -.85 .85 .85 15 50 a -.85 -.85 .85 .85 105 50 "
    "a -.85 -.85 .85 .85 195 50 a -.85 -.85 .85 .85 285 50",  // nova
    "d -.6 0 .26 p M -.2 -.42 Q .3 -.62 .85 -.54 ; p M -.2 0 Q .3 -.2 .85 0 ; "
    "p M -.2 .42 Q .3 .22 .85 .54 ;",  // solar wind
    "d -.6 -.6 .17 d 0 -.6 .17 d .6 -.6 .17 d -.6 0 .17 d 0 0 .17 d .6 0 .17 "
    "d -.6 .6 .17 d 0 .6 .17 d .6 .6 .17",                                // menu
    "p M -.6 .65 Q -.7 -.7 .7 -.7 Q .7 .6 -.6 .65 ; l -.6 .65 .25 -.25",  // leaf
    "d 0 0 .18 a -.55 -.55 .55 .55 180 150 a -.9 -.65 .2 .65 70 120 t 180 "
    "a -.55 -.55 .55 .55 180 150 a -.9 -.65 .2 .65 70 120",  // galaxy
    "f M 0 -.95 Q .42 -.45 .3 .35 L -.3 .35 Q -.42 -.45 0 -.95 Z ; "
    "f M -.3 0 L -.62 .55 L -.28 .4 Z M .3 0 L .62 .55 L .28 .4 Z ; d 0 .72 .16",  // rocket
    "p M -.22 -.85 L -.22 -.25 L -.7 .75 L .7 .75 L .22 -.25 L .22 -.85 ; l -.35 -.85 .35 -.85 "
    "f M -.45 .25 L .45 .25 L .65 .7 L -.65 .7 Z ;",                                          // flask
    "a -.75 -.6 .75 .9 180 180 l -.9 .15 .9 .15 l 0 -.6 0 .15 l -.5 -.4 .5 -.4 d 0 -.75 .1",  // dome
    "e -.65 .28 .65 .72 e -.65 -.14 .65 .3 e -.65 -.56 .65 -.12",                             // stack
    "l -.55 -.85 -.55 .9 f M -.55 -.85 L .75 -.5 L -.55 -.1 Z ;",                             // flag
    "l 0 -.85 0 .35 l -.4 -.05 0 .38 l .4 -.05 0 .38 a -.8 .55 .8 1.4 200 140",               // landing
    "f M 0 -.9 Q .75 -.1 .45 .55 Q 0 .95 -.45 .55 Q -.75 -.1 0 -.9 Z ;",                      // drop
    "B -.22 -.22 .22 .22 0 B -.95 -.32 -.4 .32 0 B .4 -.32 .95 .32 0 l -.4 0 .4 0",           // satellite
    "p M -.8 -.05 L 0 -.8 L .8 -.05 ; p M -.55 -.25 L -.55 .75 L .55 .75 L .55 -.25 ;",       // home
    "e -.9 -.5 .9 .5 d 0 0 .28 d .62 -.36 .14",                                               // eye
    "l -.6 .7 .35 -.25 a -.55 -.95 .95 .45 200 130",                                          // pickaxe
    "b -.75 -.75 .75 .75 .25 l 0 -.45 0 .45 l -.45 0 .45 0",                                  // add
    "l -.8 .8 .85 .8 l -.8 .8 -.8 -.85 p M -.55 .35 L -.1 -.15 L .2 .15 L .75 -.6 ;",         // chart
    "l 0 .85 0 -.55 p M 0 .15 Q -.85 .1 -.75 -.55 Q -.1 -.5 0 .15 M 0 -.15 Q .85 -.2 .75 -.85 "
    "Q .1 -.8 0 -.15 ; l -.6 .85 .6 .85",                                                 // sprout
    "l .8 0 -.6 0 p M -.15 -.45 L -.65 0 L -.15 .45 ; l .8 -.75 .8 .75",                  // back from bar
    "d -.55 .55 .27 d .5 .4 .27 l -.3 .55 -.3 -.65 l .75 .4 .75 -.8 l -.3 -.65 .75 -.8",  // music
    "p M 0 -.5 Q -.45 -.8 -.9 -.62 L -.9 .62 Q -.45 .45 0 .75 Q .45 .45 .9 .62 L .9 -.62 "
    "Q .45 -.8 0 -.5 ; l 0 -.5 0 .75",  // book
    "p M -.85 -.2 C -.7 -.95 .2 -.9 .8 -.35 C .95 .3 .4 .9 -.25 .8 C -.85 .7 -.95 .3 -.85 -.2 ; "
    "p M -.2 -.85 C -.45 -.2 .25 .1 -.05 .82 ; d -.45 -.1 .12 d .4 -.2 .12",         // regions
    "o 0 0 .45 o 0 0 .15 w 1.5 .2 k 8 .5 .75",                                       // gear
    "p M 0 -.8 L .65 -.55 Q .65 .45 0 .85 Q -.65 .45 -.65 -.55 Z ; l 0 -.55 0 .55",  // shield
    "w 2 .36 l 0 -.6 0 .6 l -.6 0 .6 0",                                             // bold plus
    "b -.45 -.45 .45 .45 .1 b -.18 -.18 .18 .18 0 "
    "l -.25 -.45 -.25 -.75 l 0 -.45 0 -.75 l .25 -.45 .25 -.75 l -.25 .45 -.25 .75 l 0 .45 0 .75 "
    "l .25 .45 .25 .75 l -.45 -.25 -.75 -.25 l -.45 0 -.75 0 l -.45 .25 -.75 .25 l .45 -.25 .75 -.25 "
    "l .45 0 .75 0 l .45 .25 .75 .25",  // chip
};

// How many numbers follow each letter. The parser trusts this count and draw reads operands by
// position, so a new letter has to agree in all three places. Zero covers the letters that stand
// alone, the space, and anything unknown.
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

// One letter with its numbers, at most six, as for 'a', 'm' and 'C'. Unused places stay 0, so draw
// may read them all without asking which letter it has.
struct Step {
  char op;
  std::array<float, 6> n;
};

// Takes well-formed text for granted: each letter must be followed by as many numbers as operands
// says. "o 0 0 .7 l -.5 .5 .5 -.5" gives two steps, 'o' with three numbers and 'l' with four.
std::vector<Step> parse(std::string_view text) {
  std::vector<Step> steps;
  const char *at = text.data(), *end = at + text.size();
  while (at < end) {
    Step step{*at, {}};
    for (int i = 0; i < operands(step.op); ++i) {
      while (at < end && (*at == ' ' || *at == step.op)) ++at;
      // from_chars stops right behind the number, so the next round begins there. The letter
      // itself was not stepped over yet; the loop above skips it together with the spaces.
      at = std::from_chars(at, end, step.n[size_t(i)]).ptr;
    }
    // A letter without numbers has moved nothing so far, so it must be stepped over here or the
    // loop would never end.
    if (operands(step.op) == 0) ++at;
    // The space after a number arrives as a step of its own and is dropped.
    if (step.op != ' ') steps.push_back(step);
  }
  return steps;
}

const std::vector<Step>& stepsOf(int icon) {
  // Parsed for all icons at once on the first call and then kept, so drawing every frame costs no
  // parsing. The result is in the order of ICONS, which must therefore match the icon numbers.
  static const auto all = [] {
    std::array<std::vector<Step>, Icons::COUNT> parsed;
    std::transform(ICONS.begin(), ICONS.end(), parsed.begin(), parse);
    return parsed;
  }();
  // Not checked here; draw has already turned away numbers outside the table.
  return all[size_t(icon)];
}

// Puts 2 * points corners around the centre, outer and inner in turn, each pi / points further on.
// With four points that is a corner every 45 degrees. Taking off pi / 2 sets the first tip
// straight up, as y runs downward. The turn is in radians, unlike the degrees of 't' and 'a', and
// whatever the path held is lost.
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

// Centre and size are in canvas units, and s is the length of 1 in the icon texts, so an icon
// reaching from -1 to 1 is 2 * s wide. A number outside the table draws nothing.
void Icons::draw(Canvas& canvas, int icon, Argb color, float cx, float cy, float s) {
  if (icon < 0 || icon >= COUNT) return;
  paint.color = color;
  paint.strokeCap = Paint::ROUND;
  paint.strokeJoin = Paint::ROUND_JOIN;
  // Thin strokes stop at 1.5 so that small icons stay readable: size 40 gives 6, while size 10 and
  // below give 1.5.
  paint.strokeWidth = std::max(1.5f, 0.15f * s);
  // turned remembers that a canvas.save is still open; filled keeps the choice between 'p' and 'f'
  // until ';' paints the path.
  bool turned = false, filled = false;

  const auto style = [this](bool fill) { paint.style = fill ? Paint::FILL : Paint::STROKE; };
  for (const auto& [op, n] : stepsOf(icon)) {
    // The argument is the operand's place, not a coordinate: x(2) is the third number, scaled and
    // moved to the centre.
    const auto x = [&n = n, cx, s](int i) { return cx + n[size_t(i)] * s; };
    const auto y = [&n = n, cy, s](int i) { return cy + n[size_t(i)] * s; };
    // Worked out for every step, but it means something only for 'a', 'e', 'b' and 'B', whose
    // first four numbers are left, top, right and bottom.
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
        // Stops at 359 because adding up rounded steps may end just short of 360, which would draw
        // the first ray twice. Eight rays go from 0 to 315 in steps of 45.
        for (float a = 0; a < 359; a += 360 / n[0]) {
          // The size is already in c and d, so the two radii below are used as they stand in the
          // text.
          const float c = std::cos(a * std::numbers::pi_v<float> / 180) * s;
          const float d = std::sin(a * std::numbers::pi_v<float> / 180) * s;
          canvas.drawLine(cx + n[1] * c, cy + n[1] * d, cx + n[2] * c, cy + n[2] * d, paint);
        }
        break;
      case 'a':
        style(false);
        // Start and sweep are in degrees and are not scaled; false leaves the ends unconnected to
        // the centre.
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
        // Uses the shared path, as 'm' does, so neither may stand between 'p' or 'f' and its ';'.
        star(path, int(n[0]), cx, cy, n[1] * s, n[2] * s, n[3]);
        canvas.drawPath(path, paint);
        break;
      case 'm':
        style(true);
        path.reset();
        path.addCrescent(x(0), y(1), n[2] * s, x(3), y(4), n[5] * s);
        canvas.drawPath(path, paint);
        break;
      case 't':
        // A new turn replaces the last one instead of adding to it, so each 't' counts from the
        // upright icon. It also keeps a single save open, however many turns a text has.
        if (turned) canvas.restore();
        turned = true;
        canvas.save();
        canvas.rotate(n[0], cx, cy);
        break;
      // Replaces the usual width for the steps that follow. For "w 1.5 .2", size 20 gives 4 where
      // the default would be 3, and size 5 gives the floor of 1.5.
      case 'w': paint.strokeWidth = std::max(n[0], n[1] * s); break;
      // Lasts until 'c' brings the caller's colour back; the supernova uses the pair to set a dark
      // disc inside its star and then ring it.
      case 'i': paint.color = 0xFF202030; break;
      case 'c': paint.color = color; break;

      case 'p':
      case 'f':
        // The letters up to ';' only add to the path. Several outlines may share it, like the two
        // fins of the rocket, and are then painted in one go.
        filled = op == 'f';
        path.reset();
        break;
      case 'M': path.moveTo(x(0), y(1)); break;
      case 'L': path.lineTo(x(0), y(1)); break;
      case 'Q': path.quadTo(x(0), y(1), x(2), y(3)); break;
      case 'C': path.cubicTo(x(0), y(1), x(2), y(3), x(4), y(5)); break;
      case 'Z': path.close(); break;
      case ';':
        // The style is set only now, because each shape drawn in between sets the paint's style
        // for itself.
        style(filled);
        canvas.drawPath(path, paint);
        break;
    }
  }
  // Closes the last save, so the caller's canvas comes back unrotated.
  if (turned) canvas.restore();
}
