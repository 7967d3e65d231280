/*
 * Turns a pad input or key code into a small picture built from static tables of line art. For a
 * pad, the family picks a look, the input picks a body and a mark, and both are drawn one over the
 * other. For a key, a mouse picture is tried first, then a sign, and last the written name on a
 * cap. The art is laid out around a centre in units of half the picture's edge, so one table
 * serves every size. Names are written with the kit's shared text paint, which is borrowed and
 * partly put back.
 */
#include "ui/button_glyphs.h"

#include <algorithm>
#include <array>
#include <string>

#include "ui/controls.h"
#include "ui/input_codes.h"
#include "ui/theme.h"

namespace {

constexpr Argb BODY = 0xFF1C2550, EDGE = 0xFF7588C4, MARK = 0xFFE8ECFA, LIT = VantrelTheme::YELLOW;
constexpr Argb GREEN = 0xFF86E28B, RED = 0xFFFF8080, BLUE = 0xFF82B4FF, GOLD = 0xFFFFDC6B, PINK = 0xFFF7A6DC;

// ---- what a button looks like without its mark

struct Body {
  LineArt fill, edge;
  // Multiplied by half the edge: 1.1 on a picture with an edge of 40 gives 22 of width. Zero where
  // no name is ever written, as on the cross and the mouse.
  float markWidth, markHeight;  // room for a name, in half sizes
};
const Body FACE{"d 0 0 .92", "w 1 .08 o 0 0 .88", 1.1f, 1.1f};
const Body BUMPER{"B -.96 -.5 .96 .5 .3", "w 1 .08 b -.92 -.46 .92 .46 .28", 1.4f, .8f};
const Body TRIGGER{"f M -.8 .8 L -.8 -.1 Q -.8 -.9 0 -.9 Q .8 -.9 .8 -.1 L .8 .8 Z ;",
                   "w 1 .08 p M -.76 .76 L -.76 -.1 Q -.76 -.86 0 -.86 Q .76 -.86 .76 -.1 L .76 .76 Z ;",
                   1.2f, .8f};
const Body CLICK{"d 0 0 .92", "w 1 .08 o 0 0 .88 o 0 0 .64", .8f, .72f};
const Body STICK{"d 0 0 .62",
                 "w 1 .08 o 0 0 .58 f M 0 -.98 L .2 -.76 L -.2 -.76 Z M 0 .98 L -.2 .76 L .2 .76 Z "
                 "M -.98 0 L -.76 -.2 L -.76 .2 Z M .98 0 L .76 .2 L .76 -.2 Z ;",
                 .8f, .8f};
const Body SMALL{"B -.8 -.54 .8 .54 .54", "w 1 .08 b -.76 -.5 .76 .5 .5", 1.1f, .7f};
const Body PADDLE{"B -.56 -.92 .56 .92 .4", "w 1 .08 b -.52 -.88 .52 .88 .38", .84f, .8f};
// Told apart by its address in drawPad, which lights arms on this body alone. A copy of it would
// not be recognised.
const Body CROSS_PAD{
    "f M -.32 -.92 L .32 -.92 L .32 -.32 L .92 -.32 L .92 .32 L .32 .32 L .32 .92 L -.32 .92 "
    "L -.32 .32 L -.92 .32 L -.92 -.32 L -.32 -.32 Z ;",
    "w 1 .08 p M -.32 -.92 L .32 -.92 L .32 -.32 L .92 -.32 L .92 .32 L .32 .32 L .32 .92 "
    "L -.32 .92 L -.32 .32 L -.92 .32 L -.92 -.32 L -.32 -.32 Z ;",
    0, 0};

// ---- marks: a name, or a sign

struct Mark {
  std::string_view name;
  // Points to art with static storage; null means the mark has no sign. drawPad draws the sign and
  // then the name, each only if it is there.
  const LineArt* sign = nullptr;
  Argb color = MARK;
};
// The constexpr tables below take only the addresses of these signs, so the signs must keep static
// storage.
const LineArt CROSS = "w 1.4 .13 l -.38 -.38 .38 .38 l -.38 .38 .38 -.38";
const LineArt CIRCLE = "w 1.4 .13 o 0 0 .42";
const LineArt SQUARE = "w 1.4 .13 b -.38 -.38 .38 .38 .04";
const LineArt TRIANGLE = "w 1.4 .13 p M 0 -.46 L .44 .32 L -.44 .32 Z ;";
const LineArt LINES = "w 1.2 .11 l -.36 -.22 .36 -.22 l -.36 0 .36 0 l -.36 .22 .36 .22";
const LineArt WINDOWS =
    "w 1.2 .1 b -.36 -.28 .12 .1 .05 p M .2 -.1 L .36 -.1 L .36 .28 L -.12 .28 L -.12 .18 ;";
const LineArt RAYS = "w 1.2 .11 l 0 -.3 0 .12 l -.34 -.24 -.18 .12 l .34 -.24 .18 .12 l -.22 .28 .22 .28";
const LineArt PLUS = "w 1.4 .14 l -.32 0 .32 0 l 0 -.32 0 .32";
const LineArt MINUS = "w 1.4 .14 l -.32 0 .32 0";
const LineArt BACKWARD = "f M .26 -.3 L -.3 0 L .26 .3 Z ;";
const LineArt FORWARD = "f M -.26 -.3 L .3 0 L -.26 .3 Z ;";
const LineArt BAR = "B -.34 -.15 .34 .15 .04";
const LineArt DOTS = "d -.34 0 .1 d 0 0 .1 d .34 0 .1";

// In the order bottom, right, left, top.
using Faces = std::array<Mark, 4>;
// Indexed by the input's distance from Pad::A, so A, B, X and Y must stay consecutive and in this
// order.
constexpr Faces LETTERS{{{"A"}, {"B"}, {"X"}, {"Y"}}};
// Pairs swapped by position: the input Pad::A, at the bottom, shows a B here.
constexpr Faces MIRRORED{{{"B"}, {"A"}, {"Y"}, {"X"}}};
constexpr Faces COLOURED{
    {{"A", nullptr, GREEN}, {"B", nullptr, RED}, {"X", nullptr, BLUE}, {"Y", nullptr, GOLD}}};
constexpr Faces VOWELS{
    {{"O", nullptr, GREEN}, {"A", nullptr, RED}, {"U", nullptr, BLUE}, {"Y", nullptr, GOLD}}};
constexpr Faces SHAPES{{{"", &CROSS}, {"", &CIRCLE}, {"", &SQUARE}, {"", &TRIANGLE}}};
constexpr Faces COLOURED_SHAPES{
    {{"", &CROSS, BLUE}, {"", &CIRCLE, RED}, {"", &SQUARE, PINK}, {"", &TRIANGLE, GREEN}}};

// Bumpers, then triggers.
using Shoulders = std::array<std::string_view, 4>;
// Indexed by the distance from Pad::LB, for triggers too: Pad::LT must lie 2 after it to give LT,
// L2 or ZL.
constexpr Shoulders BUMPERS{"LB", "RB", "LT", "RT"}, NUMBERED{"L1", "R1", "L2", "R2"};
constexpr Shoulders WITH_Z{"L", "R", "ZL", "ZR"};

struct Look {
  std::string_view family;
  // References to the tables above, so a row copies nothing and relies on their static storage.
  const Faces& faces;
  const Shoulders& shoulders;
  const LineArt &view, &menu;
};
// clang-format off
constexpr Look LOOKS[] = {
    {"xboxseries", COLOURED,        BUMPERS,  WINDOWS,  LINES},
    {"xboxone",    COLOURED,        BUMPERS,  WINDOWS,  LINES},
    {"xbox360",    COLOURED,        BUMPERS,  BACKWARD, FORWARD},
    {"ps5",        SHAPES,          NUMBERED, RAYS,     LINES},
    {"ps4",        COLOURED_SHAPES, NUMBERED, RAYS,     LINES},
    {"ps3",        COLOURED_SHAPES, NUMBERED, BAR,      FORWARD},
    {"vita",       COLOURED_SHAPES, NUMBERED, BAR,      FORWARD},
    {"psmove",     COLOURED_SHAPES, NUMBERED, BAR,      FORWARD},
    {"switch",     MIRRORED,        WITH_Z,   MINUS,    PLUS},
    {"wiiu",       MIRRORED,        WITH_Z,   MINUS,    PLUS},
    {"wii",        MIRRORED,        WITH_Z,   MINUS,    PLUS},
    {"steamdeck",  LETTERS,         NUMBERED, WINDOWS,  LINES},
    {"steam",      COLOURED,        BUMPERS,  BACKWARD, FORWARD},
    {"stadia",     LETTERS,         NUMBERED, DOTS,     LINES},
    {"luna",       LETTERS,         BUMPERS,  WINDOWS,  LINES},
    {"ouya",       VOWELS,          NUMBERED, BACKWARD, FORWARD},
    {"oculus",     LETTERS,         BUMPERS,  WINDOWS,  LINES},
    {"vive",       LETTERS,         BUMPERS,  WINDOWS,  LINES},
};
// clang-format on

const Look& lookOf(std::string_view family) {
  // Compares the whole name, so "steam" doesn't stop at the earlier row "steamdeck". Case counts
  // as well.
  const auto found = std::find_if(std::begin(LOOKS), std::end(LOOKS),
                                  [family](const Look& l) { return l.family == family; });
  // An unknown or empty family takes the first row, so the lookup can't fail. Putting another row
  // first changes that default.
  return found == std::end(LOOKS) ? LOOKS[0] : *found;
}

struct Button {
  const Body* body;
  Mark mark;
};
// Joins the body, which depends on the input alone, with a mark that may depend on the family.
// Whatever has no case of its own gets the bare cross, and that is how the directional inputs
// reach it.
Button buttonOf(std::string_view family, int input) {
  const Look& look = lookOf(family);
  switch (input) {
    case Pad::A:
    case Pad::B:
    case Pad::X:
    case Pad::Y: return {&FACE, look.faces[size_t(input - Pad::A)]};
    case Pad::LB:
    case Pad::RB: return {&BUMPER, {look.shoulders[size_t(input - Pad::LB)]}};
    case Pad::LT:
    // Counted from LB rather than LT, because one array holds both pairs.
    case Pad::RT: return {&TRIGGER, {look.shoulders[size_t(input - Pad::LB)]}};
    case Pad::L3: return {&CLICK, {"L"}};
    case Pad::R3: return {&CLICK, {"R"}};
    case Pad::L_STICK: return {&STICK, {"L"}};
    case Pad::R_STICK: return {&STICK, {"R"}};
    case Pad::VIEW: return {&SMALL, {"", &look.view}};
    case Pad::MENU: return {&SMALL, {"", &look.menu}};
    case Pad::MISC: return {&SMALL, {"", &DOTS}};
    case Pad::P1:
    case Pad::P2:
    case Pad::P3:
    case Pad::P4: return {&PADDLE, {Controls::inputName(input)}};
    case Pad::TOUCH: return {&BUMPER, {Controls::inputName(input)}};
    default: return {&CROSS_PAD, {}};
  }
}

// The arms of the directional pad, from up in the order of the inputs.
const std::array<LineArt, 4> ARMS{{"f M 0 -.82 L .22 -.5 L -.22 -.5 Z ;", "f M 0 .82 L .22 .5 L -.22 .5 Z ;",
                                   "f M -.82 0 L -.5 .22 L -.5 -.22 Z ;",
                                   "f M .82 0 L .5 .22 L .5 -.22 Z ;"}};

// ---- keys

const LineArt CAP_SIDE = "B -.9 -.86 .9 .94 .26", CAP_TOP = "B -.9 -.92 .9 .72 .26";
const LineArt CAP_EDGE = "w 1 .06 b -.88 -.9 .88 .92 .26";

struct KeySign {
  int key;
  LineArt art;
};
// Searched before the name is asked for, so a key listed here never shows its text.
const KeySign KEY_SIGNS[] = {
    {19, "w 1.5 .13 l 0 .34 0 -.36 p M -.3 -.08 L 0 -.38 L .3 -.08 ;"},
    {20, "w 1.5 .13 l 0 -.36 0 .34 p M -.3 .06 L 0 .36 L .3 .06 ;"},
    {21, "w 1.5 .13 l .36 0 -.36 0 p M -.08 -.3 L -.38 0 L -.08 .3 ;"},
    {22, "w 1.5 .13 l -.36 0 .36 0 p M .08 -.3 L .38 0 L .08 .3 ;"},
    {59, "w 1.4 .12 p M 0 -.46 L .44 0 L .2 0 L .2 .36 L -.2 .36 L -.2 0 L -.44 0 Z ;"},              // Shift
    {61, "w 1.4 .12 l -.48 0 .3 0 p M .06 -.26 L .32 0 L .06 .26 ; l .48 -.3 .48 .3"},                // Tab
    {62, "w 1.4 .12 p M -.5 .02 L -.5 .26 L .5 .26 L .5 .02 ;"},                                      // Space
    {Key::ENTER, "w 1.4 .12 p M .44 -.34 L .44 .1 L -.4 .1 ; p M -.14 -.16 L -.42 .1 L -.14 .36 ;"},  // Enter
    {67,
     "w 1.4 .11 p M -.56 0 L -.24 -.34 L .52 -.34 L .52 .34 L -.24 .34 Z ; "
     "l -.04 -.14 .26 .14 l -.04 .14 .26 -.14"},  // Backspace
};

// ---- the mouse

const Body MOUSE{"B -.62 -.92 .62 .92 .6",
                 "w 1 .08 b -.58 -.88 .58 .88 .56 l 0 -.88 0 -.5 l -.58 -.08 .58 -.08", 0, 0};
const LineArt LEFT_BUTTON = "f M -.08 -.16 L -.5 -.16 L -.5 -.3 Q -.5 -.76 -.08 -.8 Z ;";
const LineArt RIGHT_BUTTON = "f M .08 -.16 L .5 -.16 L .5 -.3 Q .5 -.76 .08 -.8 Z ;";
const LineArt MIDDLE_BUTTON = "B -.15 -.66 .15 -.16 .15";
// The wheel with one triangle pointing up and one pointing down beneath it; y grows downward.
const LineArt TURNED_WHEEL =
    "B -.13 -.62 .13 -.14 .13 f M 0 .12 L .2 .34 L -.2 .34 Z M 0 .76 L -.2 .54 L .2 .54 Z ;";

// Null means the key isn't one of the mouse's, and drawKey relies on that to choose between mouse
// and key cap.
const LineArt* mouseButton(int key) {
  switch (key) {
    case Key::LEFT_CLICK: return &LEFT_BUTTON;
    case Key::MIDDLE_CLICK: return &MIDDLE_BUTTON;
    case Key::RIGHT_CLICK: return &RIGHT_BUTTON;
    case Key::WHEEL: return &TURNED_WHEEL;
    default: return nullptr;
  }
}

}  // namespace

void ButtonGlyphs::drawPad(Canvas& canvas, std::string_view family, int input, float cx, float cy,
                           float size) {
  const auto [body, mark] = buttonOf(family, input);
  const Place at{cx, cy, size / 2};
  // Back to front: the edge over the fill, then the mark, and the lit arms last so that nothing
  // covers them.
  art(canvas, body->fill, BODY, at);
  art(canvas, body->edge, EDGE, at);
  if (mark.sign) art(canvas, *mark.sign, mark.color, at);
  if (!mark.name.empty()) name(canvas, mark.name, mark.color, at, body->markWidth, body->markHeight);
  if (body != &CROSS_PAD) return;
  for (int arm = 0; arm < int(ARMS.size()); ++arm) {
    // D_PAD lights all four arms, a single direction just its own. UP + 2 lights the left arm, so
    // the inputs must run up, down, left, right without a gap.
    if (input == Pad::D_PAD || input == Pad::UP + arm) art(canvas, ARMS[size_t(arm)], LIT, at);
  }
}

void ButtonGlyphs::drawKey(Canvas& canvas, int key, float cx, float cy, float size) {
  const Place at{cx, cy, size / 2};
  if (const LineArt* button = mouseButton(key)) {
    art(canvas, MOUSE.fill, BODY, at);
    art(canvas, MOUSE.edge, EDGE, at);
    return art(canvas, *button, LIT, at);
  }
  cap(canvas, at);
  // The top face reaches from -.92 to .72, so its middle lies .1 above the centre of the whole
  // cap. Signs and names are centred there.
  const Place top{cx, cy - 0.1f * at.half, at.half};
  for (const KeySign& sign : KEY_SIGNS) {
    if (sign.key == key) return art(canvas, sign.art, MARK, top);
  }
  // Two words stand on two lines.
  const std::string text = Controls::keyName(key);
  // Only the first blank splits; later ones stay in the second line.
  const size_t blank = text.find(' ');
  // A name of a single byte may grow to the full half edge, longer ones to 0.72 of it.
  if (blank == text.npos) return name(canvas, text, MARK, top, 1.5f, text.size() == 1 ? 1 : 0.72f);
  // The two lines lie 0.6 of the half edge apart and are at most 0.56 high, so they don't run into
  // each other. With an edge of 40 that is 12 apart and 11.2 high.
  const float line = 0.3f * at.half;
  name(canvas, std::string_view(text).substr(0, blank), MARK, {top.x, top.y - line, top.half}, 1.5f, 0.56f);
  name(canvas, std::string_view(text).substr(blank + 1), MARK, {top.x, top.y + line, top.half}, 1.5f, 0.56f);
}

// The order makes the depth: the side reaches down to .94 but the top ends at .72, leaving a
// darker strip below as the front of the key.
void ButtonGlyphs::cap(Canvas& canvas, const Place& at) {
  art(canvas, CAP_SIDE, 0xFF11173A, at);
  art(canvas, CAP_TOP, 0xFF232D5E, at);
  art(canvas, CAP_EDGE, 0xFF5A6EAA, at);
}

void ButtonGlyphs::name(Canvas& canvas, std::string_view text, Argb color, const Place& at, float width,
                        float height) {
  // Alignment and weight are set before fitText, so that the size is found for the text as it will
  // be drawn.
  view.textPaint.textAlign = Paint::CENTER;
  view.textPaint.fakeBold = true;
  view.fitText(text, width * at.half, height * at.half);
  view.textPaint.color = color;
  // The baseline lies 0.36 of the fitted size below the centre, which sets capitals about in the
  // middle: 7.2 at size 20. It must be computed after fitText, which sets that size.
  canvas.drawText(text, at.x, at.y + 0.36f * view.textPaint.textSize, view.textPaint);
  // The paint is shared with the rest of the kit, so weight and alignment go back to plain and
  // left. Size and colour stay as they were set here.
  view.textPaint.fakeBold = false;
  view.textPaint.textAlign = Paint::LEFT;
}
