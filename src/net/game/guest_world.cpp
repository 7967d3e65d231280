// The host's world comes to a guest: its galaxy is built anew from a few numbers, the rest is told.
#include <algorithm>
#include <stdexcept>
#include <utility>

#include "net/game/coop_guest.h"
#include "net/game/line_check.h"
#include "net/game/live_craft.h"
#include "platform/platform.h"
#include "sandbox/menus/world_load.h"
#include "sandbox/saves/galaxy_state.h"
#include "sandbox/scene/system_scene.h"
#include "store/text.h"
#include "world/galaxy/home_system.h"

namespace {

// The first line of the host's description. Numbers that no galaxy has throw.
struct GalaxyLine {
  std::string name;
  int64_t seed = 0;
  int shape = 0, stars = 0, lifePercent = 0, lanesAndHazard = 0, version = 0;

  // Wants at least seven fields parted by tabs: the name, then the six numbers in the order of the
  // members. Fields after those are ignored. buildGalaxy turns the exception into the text that
  // the player sees.
  static GalaxyLine parse(std::string_view line) {
    const auto f = splitText(line, "\t");
    GalaxyLine g;
    if (f.size() < 7 || !readLong(f[1], g.seed) || !readInt(f[2], g.shape) || !readInt(f[3], g.stars) ||
        !readInt(f[4], g.lifePercent) || !readInt(f[5], g.lanesAndHazard) || !readInt(f[6], g.version))
      throw std::invalid_argument("the host's galaxy can't be read");
    g.name = utf16Prefix(f[0], SaveSlots::LONGEST_NAME);
    // A version outside the range is moved to its nearest end, so a 2 is built as a 3.
    g.version = std::clamp(g.version, 3, Galaxy::VERSION);
    return g;
  }
  std::shared_ptr<Galaxy> build() const {
    return std::make_shared<Galaxy>(name, seed, shape, stars, lifePercent, lanesAndHazard, version);
  }
};

// So that no two players give one name to new craft.
std::string craftTag(int seat, bool dedicatedHost) {
  // Seats 1 to 3 of a friend's game get b, c and d, and lower ones count as 1, so a is not given
  // out here. Seat 4, or any seat on a dedicated server, is spelled out, as in p4.
  if (dedicatedHost || seat > 3) return "p" + std::to_string(seat);
  return std::string(1, char('a' + std::max(seat, 1)));
}

}  // namespace

// Returns an empty text once the building has begun, or else the reason why it can't. Setting load
// is also what makes listens hold back until the galaxy is there.
std::string CoopGuest::buildGalaxy() {
  try {
    const GalaxyLine line = GalaxyLine::parse(world.substr(0, world.find('\n')));
    net->galaxyName = line.name;
    load = std::make_shared<WorldLoad>(sim, "Loading world", line.name, true);
    // The line is captured by value, because the building may go on after this method has
    // returned.
    load->build([line] { return line.build(); });
    sim.screens.add(load);
    return {};
  } catch (const std::invalid_argument& e) {
    return std::string("Couldn't open that galaxy: ") + e.what();
  }
}

// Until the galaxy stands nothing can be made of what the host says.
bool CoopGuest::listens() const { return started || !load || (load->result() && load->longEnough()); }

// Puts the whole game together in next and hands it over at the end, so a failure on the way
// leaves the running simulation untouched. False, or a Refused caught in snapshot, ends the visit.
bool CoopGuest::openWorld(const SnapshotHead& head, std::string_view civilization) {
  // What follows the first line. For a world of "ab", a newline and "cd" it starts at 3; without a
  // newline the minimum picks the last character, and the rest is empty.
  const std::string_view state =
      std::string_view(world).substr(std::min(world.find('\n'), world.size() - 1) + 1);
  Game next;
  next.galaxy = load->result();
  next.joinedWorld = true;
  next.orbitRate = head.orbitRate;
  revealSavedPockets(*next.galaxy, state);
  // Counted after the saved pockets are revealed, since both the check of the lines and the lookup
  // of the home rely on this number.
  const int systems = int(next.galaxy->systems.size());

  const KeyedLines lines = KeyedLines::parse(std::string(civilization));
  checkLines(lines, {}, systems, LARGEST_CIVILIZATION);
  next.civ = Civ::load(lines.join(), next.galaxy);
  if (!next.civ) return false;
  next.civ->craftTag = craftTag(net->mySeat, net->dedicatedHost);
  const int homeSys = next.civ->homeSys;
  Galaxy::StarSys& home =
      homeSys >= 0 && homeSys < systems ? next.galaxy->systems[size_t(homeSys)] : homeSystem(*next.galaxy);
  loadGalState(next, state);  // it may have given these systems other worlds
  ensureHome(home, next.civ->homeWorld, next.civ->species);
  homesMade = {home.index};
  makeHomes(next);
  // Bodies that were told before the world was open. They are stored after the galaxy's state,
  // which would otherwise be loaded over them.
  for (const auto& [system, theirs] : std::exchange(early, {})) theirs.store(next);
  next.currentSystem = &home;
  next.shownAs = home.storedBodies;

  // Copied now, because next is moved away before the greeting needs the name.
  const std::string name = next.galaxy->name;
  if (!sim.openWorld(std::move(next))) return false;
  load = nullptr;
  started = true;
  startCopy(copy, view.civ(), civilization);
  timeChanges = head.timeSeq.value_or(0);
  someoneAims = head.aiming;
  setTime(head.speed, head.paused);
  systemEntered(view.shownSystem());
  sim.toast("Joined " + name +
            (vsMode() ? " · VS.: your species has independent resources and research"
                      : " · resources and research are shared"));
  return true;
}

// The first snapshot opens the world. Later ones set the time, and in co-op they also replace the
// civilization; in VS each keeps its own, so the text is left alone.
void CoopGuest::snapshot(const std::string& body) {
  const size_t line = body.find('\n');
  const SnapshotHead head = SnapshotHead::parse(body.substr(0, line));
  const std::string_view text = std::string_view(body).substr(std::min(line, body.size() - 1) + 1);
  players = head.players;
  ordersMerged = mergesOrders(text);
  if (!started) {
    if (!load) return;
    bool opened = false;
    try {
      opened = openWorld(head, text);
    } catch (const Refused& why) {
      Log::w("VantrelCoop", "the host's world", why.what());
    }
    if (!opened) end("Couldn't open the host's galaxy");
    return;
  }
  if (!sim.game.joinedWorld || !sim.game.civ) return;
  sim.game.orbitRate = head.orbitRate;
  followTime(head);
  if (vsMode()) return;

  // takeSnapshot compares records, so craft in flight are written into theirs first.
  view.flight->syncCrafts();
  const Taken taken = takeSnapshot(copy, view.civ(), watch(), text, head.merged);
  // Sent before the refusal is looked at: what the player did has to reach the host even when this
  // snapshot is left out.
  if (!taken.told.empty()) sendChanges(taken.told);
  if (!taken.refusal.empty()) return Log::w("VantrelCoop", "a snapshot was left out", taken.refusal);
  // The flag counts for one snapshot only, and a refused one returns earlier and leaves it set for
  // the next.
  const bool exactly = std::exchange(arrived, false);
  bodies.shift(followRecords(view, exactly || flies(view.shownSystem())));
  pace.compare({.speed = head.speed,
                .day = view.civ().day,
                .lead = bodies.leadSeconds(),
                .unsteady = head.paused || sim.paused || head.aiming || sim.isAiming()},
               kx_time_uptime_ms());
}

void CoopGuest::galaxy(const std::string& body) {
  if (!plays()) return;
  applyGalStateLive(sim.game, body);
  sim.map.routeStale = true;
}
