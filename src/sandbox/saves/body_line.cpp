/*
 * Turns a body into a line of fields parted by tabs, and back. A field is known by its place
 * alone, so new ones can only go at the end, and the reader takes any line with the first twelve.
 * Both directions walk the same list of flags. Reading parses the numbers, then checks their
 * ranges, and only then works out what the line doesn't carry, such as spin and radius.
 */
#include "sandbox/saves/body_line.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "store/text.h"
#include "world/catalogue/materials.h"

namespace {

constexpr size_t LONGEST_NAME = 100;  // UTF-16 units

// In the order of their bits.
template <typename SomeBody>
auto flagsOf(SomeBody& b) {
  // The order is part of the saved form, so a new flag goes last. A ringed star gives 1 + 8 = 9.
  // isStar must stay first, as the parser also reads it straight from bit 1.
  return std::array{&b.isStar, &b.moon, &b.small, &b.ringed, &b.mutualCollide, &b.magnetar, &b.hybrid};
}

// Reads what later versions of a line may leave empty or out.
template <typename Read, typename Value>
bool optional(const std::vector<std::string_view>& fields, size_t i, Read read, Value& value) {
  // A missing or empty field keeps the value the body already has; one that is there but
  // unreadable fails the whole line.
  return i >= fields.size() || fields[i].empty() || read(fields[i], value);
}

bool sane(const Body& b) {
  const double values[] = {b.x, b.y, b.vx, b.vy, b.mass, b.density, b.novaGlow, b.feedGlow};
  return std::ranges::all_of(values, [](double v) { return std::isfinite(v); }) && b.mass > 0 &&
         b.density > 0 && b.type >= 0 && b.type < int(Body::P_NAMES.size()) && b.starState >= Body::NORMAL &&
         b.starState <= Body::COLLAPSING && b.visitorKind >= 0 && b.visitorKind <= 3 && b.homeStyle >= 0 &&
         b.homeStyle <= 2;
}

}  // namespace

std::string bodyLine(const Body& b) {
  int flags = 0, bit = 1;
  for (const bool* flag : flagsOf(b)) {
    if (*flag) flags |= bit;
    bit <<= 1;
  }

  std::string line = oneField(b.name);
  const auto add = [&line](const std::string& field) { (line += '\t') += field; };
  for (double value : {b.x, b.y, b.vx, b.vy, b.mass}) add(numberText(value));
  add(std::to_string(int32_t(b.color)));
  add(std::to_string(flags));
  add(std::to_string(b.type));
  add(std::to_string(b.starState));
  add(numberText(b.density));
  add(std::to_string(b.seed));
  // The field is written even when empty, or the ones after it would move up.
  add(b.materials && b.rolledFor < 0 ? Materials::save(*b.materials) : "");
  add(std::to_string(b.visitorKind));
  add(std::to_string(b.homeStyle));
  add(numberText(b.novaGlow));
  add(numberText(b.feedGlow));
  return line;
}

// Tells a body of a type unknown here from a damaged line; parseBodyLine() returns null for both.
bool isNewerBody(std::string_view line) {
  const auto f = splitText(line, "\t");
  int32_t type;
  return f.size() >= 12 && readInt(f[8], type) && type >= int32_t(Body::P_NAMES.size());
}

BodyPtr parseBodyLine(std::string_view line) {
  const auto f = splitText(line, "\t");
  if (f.size() < 12) return nullptr;
  double x, y, vx, vy, mass;
  int32_t color, flags;
  if (!readDouble(f[1], x) || !readDouble(f[2], y) || !readDouble(f[3], vx) || !readDouble(f[4], vy) ||
      !readDouble(f[5], mass) || !readInt(f[6], color) || !readInt(f[7], flags))
    return nullptr;

  const auto body = std::make_shared<Body>(std::string(utf16Prefix(f[0], LONGEST_NAME)), Argb(color),
                                           (flags & 1) != 0, x, y, vx, vy, mass);
  for (bool* flag : flagsOf(*body)) {
    *flag = flags & 1;
    flags >>= 1;
  }
  const bool read = readInt(f[8], body->type) && readInt(f[9], body->starState) &&
                    readDouble(f[10], body->density) && readLong(f[11], body->seed) &&
                    optional(f, 13, readInt, body->visitorKind) &&
                    optional(f, 14, readInt, body->homeStyle) && optional(f, 15, readFloat, body->novaGlow) &&
                    optional(f, 16, readFloat, body->feedGlow);
  if (!read || !sane(*body)) return nullptr;
  if (f.size() > 12) body->materials = Materials::load(f[12]);
  body->spin = Body::spinOf(body->seed);
  body->updateRadius();
  body->clearEvent();
  body->look = nullptr;
  return body;
}
