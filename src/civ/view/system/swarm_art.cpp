/*
 * Gathers the collectors of the shown system by the star they orbit and has each group drawn as
 * one structure. count() rebuilds the list from the craft, and draw() then runs over it once for
 * the back and once for the front. placeLabels() has to come between count() and the front pass,
 * because a rebuilt list has no labels marked and the front pass writes the marked ones. What
 * lasts from one count to the next is the number last seen at each star, from which the growth
 * animation is timed.
 */
#include "civ/view/system/swarm_art.h"

#include <algorithm>

#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/flight/flight.h"
#include "store/text.h"

namespace {

constexpr int GROWTH_FRAMES = 80;

std::string describe(const Swarm& swarm) {
  std::string text(CivRules::STAGE_NAME[size_t(swarm.stage)]);
  if (swarm.stage == 3) text += " · " + whole(100 * swarm.frameBuilt()) + "% built";
  if (swarm.stage == 4) text += " · " + whole(100 * swarm.sphereClosed()) + "% closed";
  return text + "  ·  " + count(swarm.count, "collector");
}

// How far the structure reaches above its star, in the star's radii.
float heightOf(const Swarm& swarm) {
  if (swarm.stage >= 3) return 3;
  return swarm.stage == 2 ? 2.2f : swarm.count > 2 ? 1.95f : 1.55f;
}

}  // namespace

void SwarmArt::count() {
  swarms.clear();
  const Civ& civ = view.civ();
  const int sys = view.shownSystem();
  for (const Civ::CraftPtr& craft : civ.craft) {
    if (craft->kind != CivRules::DYSON_COLLECTOR || !craft->placed || craft->sys != sys) continue;
    // The craft holds its body weakly; one whose body is gone, or that does not orbit a star
    // directly, is left out.
    const BodyPtr body = craft->live.lock();
    const Orbit* orbit = body ? view.flight->orbitOf(*body) : nullptr;
    if (!orbit || !orbit->host || !orbit->host->isStar) continue;
    auto built =
        std::find_if(swarms.begin(), swarms.end(), [orbit](const Built& b) { return b.star == orbit->host; });
    // The insertion may move the list, so the iterator it returns replaces the old one.
    if (built == swarms.end()) built = swarms.insert(built, Built{orbit->host, {}, false});
    ++built->swarm.count;
    // Dormant collectors count toward the stage but not as ready, and boosted ones are counted
    // among the ready, so boosted <= ready <= count.
    if (craft->dormantDays > 0) continue;
    ++built->swarm.ready;
    if (craft->boostDays > 0) ++built->swarm.boosted;
  }
  // The stage depends on the full number, so it waits until all craft have been counted.
  for (Built& built : swarms) {
    built.swarm.stage = CivRules::swarmStage(built.swarm.count, civ.has(Tech::SWARM_LOGISTICS),
                                             civ.has(Tech::MATRIOSHKA_SHELLS));
    follow(built);
  }
  // Stars without collectors here are forgotten, also when another system is shown. On return they
  // count as newly seen and play no animation.
  std::erase_if(seen, [this](const auto& entry) {
    return std::none_of(swarms.begin(), swarms.end(),
                        [&entry](const Built& b) { return b.star->name == entry.first; });
  });
}

// Many at once come with a loaded game, and make no show of it.
void SwarmArt::follow(Built& built) {
  const int frame = view.sim.frameCount, count = built.swarm.count;
  // A star seen for the first time is entered as if its growth had ended 80 frames ago, which
  // gives a growth of 1 at once.
  Seen& last = seen.try_emplace(built.star->name, Seen{count, frame - GROWTH_FRAMES}).first->second;
  // One or two more restart the animation; a bigger jump or a loss just changes the number. Forty
  // frames later the growth is 0.5.
  if (count > last.count && count <= last.count + 2) last.grownAt = frame;
  last.count = count;
  built.swarm.growth = std::min(1.0f, float(frame - last.grownAt) / GROWTH_FRAMES);
}

void SwarmArt::draw(Canvas& canvas, bool front) {
  SimView& sim = view.sim;
  for (const auto& [star, swarm, labelled] : swarms) {
    // A tiny star is treated as 4 density units in radius, so its structure stays visible. The
    // reach covers the loose panels of a sphere, which go out to 3.4 radii.
    const float r = std::max(sim.screenRadius(*star), 4 * sim.density), reach = 3.5f * r;
    const Vec2 at{sim.camera.wx(star->x), sim.camera.wy(star->y)};
    if (at.x < -reach || at.y < -reach || at.x > float(sim.width) + reach || at.y > float(sim.height) + reach)
      continue;
    // The seed comes from the star's name, so both passes and all frames scatter the panels alike.
    SwarmPainter painter{{canvas, paint, path},  swarm, at,   r, utf16Hash(star->name), sim.density,
                         double(sim.frameCount), front, batch};
    // Uses the star's true radius on the screen, not the enlarged one. For other stars it stays 0
    // and nothing is left out.
    if (!star->blackHole && star->starState == Body::NORMAL) painter.hidden = 0.95f * sim.screenRadius(*star);
    if (swarm.stage >= 3)
      painter.sphere();
    else
      painter.rings();
  }
  // Labels wait until all structures of the front pass are drawn, so none is covered by a
  // neighbour's panels.
  if (!front) return;
  for (const Built& built : swarms) {
    if (!built.labelled) continue;
    const Label label = labelOf(built);
    sim.textPaint.textAlign = Paint::CENTER;
    sim.label(canvas, label.text, label.x, label.y, float(sim.width), label.size,
              built.swarm.boosted ? 0xEEFFE8B0 : 0xCCFFD58A);
  }
}

SwarmArt::Label SwarmArt::labelOf(const Built& built) const {
  const SimView& sim = view.sim;
  const Body& star = *built.star;
  const float r = std::max(sim.screenRadius(star), 4 * sim.density);
  if (1.5f * r <= 16 * sim.density) return {};
  std::string reworded;
  return {std::string(Civ::say(view.civ().species, describe(built.swarm), reworded)), sim.camera.wx(star.x),
          sim.camera.wy(star.y) - r * heightOf(built.swarm) - 10 * sim.density, 9.5f * sim.density};
}

void SwarmArt::placeLabels() {
  SimView& sim = view.sim;
  for (Built& built : swarms) {
    // Reserves a square of 1.4 radii to each side around the star.
    if (built.swarm.stage >= 3) {  // no name is written over the sphere
      const float x = sim.camera.wx(built.star->x), y = sim.camera.wy(built.star->y);
      const float half = 1.4f * sim.screenRadius(*built.star);
      sim.placedLabels.emplace_back(x - half, y - half, x + half, y + half);
    }
    const Label label = labelOf(built);
    sim.textPaint.textSize = label.size;
    const float half = sim.textPaint.measureText(label.text) / 2;
    // An empty text stops the test before any room is asked for.
    built.labelled = !label.text.empty() && sim.labelRoom(label.text, label.x - half, label.y, label.size);
  }
}
