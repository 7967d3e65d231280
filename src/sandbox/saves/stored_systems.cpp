/*
 * Turns a star system into text and back: a header line of fields parted by tabs, then a line for
 * each natural body. header() and parseSnapshot() must agree on the order of the fields. For the
 * galaxy's records, summarize() parses the stored text again and keeps a short list of planets in
 * the record, which livingWorld() then searches.
 */
#include "sandbox/saves/stored_systems.h"

#include <algorithm>
#include <cmath>

#include "sandbox/saves/body_line.h"
#include "store/text.h"

namespace {

constexpr std::string_view TAG = "v1";

std::string header(double time, const std::string& view, std::string_view title, int speedIndex,
                   double speed) {
  return std::string(TAG) + '\t' + numberText(time) + '\t' + view + '\t' + oneField(title) + '\t' +
         std::to_string(speedIndex) + '\t' + numberText(speed) + '\n';
}

}  // namespace

std::string bodiesText(const std::vector<BodyPtr>& bodies) {
  std::string text;
  for (const auto& body : bodies) {
    if (body->natural()) (text += bodyLine(*body)) += '\n';
  }
  return text;
}

std::string snapshotText(const Snapshot& s) {
  const std::string view = numberText(s.camX) + '\t' + numberText(s.camY) + '\t' + numberText(s.zoom);
  // A snapshot without a speed is written with 1, so the text has the eighth field in either case.
  return header(s.time, view, s.title, s.speedIndex, s.speed.value_or(1)) + bodiesText(s.bodies);
}

std::string wrapSavedSystem(const Galaxy::StarSys& sys, std::string_view bodies, double time, bool civ) {
  return header(time, "0\t0\t1", sys.name, civ ? CIV_SPEED : PLAIN_SPEED, 1).append(bodies);
}

std::optional<Snapshot> parseSnapshot(std::string_view text) {
  if (!text.starts_with(TAG)) return {};
  // Without a line break the whole text is the header. The body loop then starts past the end and
  // destroyed stays false, so such a text is refused.
  const size_t headEnd = std::min(text.find('\n'), text.size());
  const auto head = splitText(text.substr(0, headEnd), "\t");
  Snapshot s;
  if (head.size() < 7 || !readDouble(head[1], s.time) || !readDouble(head[2], s.camX) ||
      !readDouble(head[3], s.camY) || !readDouble(head[4], s.zoom) || !readInt(head[6], s.speedIndex))
    return {};
  s.title = head[5];
  if (head.size() > 7) {
    double speed;
    if (!readDouble(head[7], speed)) return {};
    s.speed = speed;
  }
  for (size_t at = headEnd + 1; at < text.size();) {
    const size_t end = std::min(text.find('\n', at), text.size());
    const std::string_view line = text.substr(at, end - at);
    // A line that doesn't parse sets a flag and the rest is still read.
    if (BodyPtr body = parseBodyLine(line))
      s.bodies.push_back(std::move(body));
    else
      (isNewerBody(line) ? s.newer : s.damaged) = true;
    if (s.bodies.size() > MAX_STORED_BODIES) return {};
    at = end + 1;
  }
  const bool destroyed = headEnd + 1 == text.size();  // there was nothing left to write
  if (s.bodies.empty() && !destroyed && !s.newer) return {};
  return s;
}

Inventory inventoryOf(const std::vector<BodyPtr>& bodies) {
  Inventory inventory;
  for (const auto& body : bodies) {
    if (body->natural()) inventory.emplace_back(body->name, body->mass);
  }
  return inventory;
}

// Order counts: the same bodies in another order differ. Masses may differ by a millionth of the
// earlier one, taken as at least 1: by 0.02 for 20000, by 0.000001 for 0.3.
bool isSame(const Inventory& before, const Inventory& now) {
  return std::ranges::equal(before, now, [](const auto& a, const auto& b) {
    return a.first == b.first && std::fabs(a.second - b.second) <= std::max(1.0, a.second) * 1e-6;
  });
}

void summarize(Galaxy::StarSys& sys) {
  // summaryStar doubles as the mark that the work is done, so changed bodies are summed up again
  // only once it is empty.
  if (sys.storedBodies.empty() || !sys.summaryStar.empty()) return;
  sys.summaryPlanets.clear();
  sys.summaryMoons = 0;
  // Set before parsing, so that a text that can't be read isn't tried again on the next call.
  sys.summaryStar = "No star left";
  const auto stored = parseSnapshot(sys.storedBodies);
  if (!stored) return;

  const Body* star = nullptr;
  for (const auto& body : stored->bodies) {
    if (body->isStar && (!star || body->mass > star->mass)) star = body.get();
  }
  if (star) sys.summaryStar = star->typeName();
  for (const auto& body : stored->bodies) {
    if (body->isStar) continue;
    sys.summaryMoons += body->moon;
    if (body->moon || body->small) continue;
    Galaxy::Planet world;
    world.name = body->name;
    world.mass = body->mass;
    world.color = body->color;
    world.rings = body->ringed;
    world.type = body->type;
    world.orbit = star ? std::hypot(body->x - star->x, body->y - star->y) : std::hypot(body->x, body->y);
    sys.summaryPlanets.push_back(std::move(world));
  }
  // The innermost comes first, and so livingWorld() finds the innermost living world.
  std::ranges::stable_sort(sys.summaryPlanets, {}, &Galaxy::Planet::orbit);
}

// The pointer may lead into summaryPlanets and ends with the next change to that list.
const Galaxy::Planet* livingWorld(Galaxy::StarSys& sys) {
  if (sys.hazardKind >= 0) return nullptr;
  if (sys.storedBodies.empty()) return sys.bioWorld();
  summarize(sys);
  const auto found = std::ranges::find(sys.summaryPlanets, World::BIO, &Galaxy::Planet::type);
  return found == sys.summaryPlanets.end() ? nullptr : &*found;
}
