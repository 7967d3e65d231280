// A host and its guests play one civilization at random over links that delay, stall, bunch and cut what they
// send. In the end everything that anybody did is there for all, and paid once.
#include <gtest/gtest.h>

#include <algorithm>
#include <climits>
#include <deque>
#include <memory>

#include "civ/rules/days.h"
#include "civ/rules/supply/freight_line.h"
#include "net/game/busy_civ.h"
#include "net/game/guest_copy.h"
#include "net/game/host_merge.h"
#include "net/game/snapshot.h"

namespace {

// STEP has to divide 1000, or passTime would miss the full seconds at which midnight comes.
constexpr int STEP = 20, SNAPSHOT_EVERY = 1000, DIFF_EVERY = 500;  // ms

// As a broken or hostile program might send it.
void alter(std::string& text, Random& random) {
  static constexpr std::string_view VALUES[]{
      "",         "NaN",    "Infinity",    "-1",  "2147483647", "-2147483648", "1.0E308",
      "-1.0E308", "1.0E15", "99999999999", "0",   "x",          "-5.0",        "7",
      "1",        ",,,",    "a|b|c|d",     "200", "5:5",        "craft"};
  for (int hits = 1 + random.nextInt(4); hits > 0 && !text.empty(); --hits) {
    const size_t at = size_t(random.nextInt(int32_t(text.size())));
    // With no line break before at, rfind gives npos, and adding 1 wraps to 0, the start of the
    // first line. The last line may lack its break, so next is held to the size.
    const size_t line = text.rfind('\n', at) + 1, next = std::min(text.find('\n', at), text.size());
    // Picks the field behind the next tab. If no tab follows, field is npos, field + 1 wraps to 0
    // and the text's first field is taken instead.
    const size_t field = text.find('\t', at), end = text.find_first_of("\t\n", field + 1);
    // Cases 0 to 3 come up once in eight each; the other half of the hits swaps a field for one of
    // VALUES.
    switch (random.nextInt(8)) {
      case 0: text[at] = char(random.nextInt(256)); break;
      case 1: text.erase(at, size_t(random.nextInt(40))); break;
      case 2: text.resize(at); break;
      case 3: {
        std::string copies;
        for (int i = random.nextInt(3000); i > 0; --i) copies += text.substr(line, next - line) + '\n';
        text.insert(line, copies);
        break;
      }
      default:
        if (end != text.npos)
          text.replace(field + 1, end - field - 1, VALUES[random.nextInt(std::size(VALUES))]);
    }
  }
}

// One direction of a connection. Messages keep their order: latest never goes down, so the queue
// is sorted by due and receive can stop at the first that isn't due yet. One due at 299 holds back
// a later one that would be due at 40, and both arrive in a bunch.
class Link {
 public:
  explicit Link(Random& random) : random(random) {}

  void send(int now, std::string body) {
    if (random.nextInt(200) == 0) stalledUntil = now + random.nextInt(3000);
    const int due = std::max(now + 20 + random.nextInt(280), stalledUntil);
    latest = std::max(latest, due);
    underWay.push_back({latest, std::move(body)});
  }
  std::vector<std::string> receive(int now) {
    std::vector<std::string> bodies;
    for (; !underWay.empty() && underWay.front().due <= now; underWay.pop_front())
      bodies.push_back(std::move(underWay.front().body));
    return bodies;
  }
  void cut() { underWay.clear(); }

 private:
  struct Sent {
    int due;
    std::string body;
  };
  std::deque<Sent> underWay;
  int latest = 0, stalledUntil = 0;
  Random& random;
};

struct Guest {
  Guest(Random& random, int seat) : craftTag(1, char('a' + seat)), up(random), down(random) {}

  const std::string craftTag;
  std::shared_ptr<Civ> civ;
  GuestCopy copy;
  GuestRecord record;  // the host's
  Link up, down;
  int nextDiff = 0;
  std::vector<std::pair<int, Deed>> deeds;  // by the number of the change that tells them
};

class Together {
 public:
  Together(const BusyCiv& world, int guestCount, int64_t seed)
      : world(world),
        random(seed),
        host(world.open(world.text)),
        before(tallyOf(*host)),
        stock(host->res),
        materials(materialsOf(*host)) {
    host->prod = stock;  // what players owe is forgiven beyond what the days bring in
    for (int seat = 1; seat <= guestCount; ++seat) {
      guests.push_back(std::make_unique<Guest>(random, seat));
      join(*guests.back());
    }
  }

  void play(int ms, int deedsPerMinute) {
    for (const int end = now + ms; now < end; now += STEP) {
      if (days) passTime();
      // At 100 deeds a minute the chance is 2000 in 60000 per step, or 1 in 30; a minute has 3000
      // steps, which makes 100 on average. At 0 it never holds.
      const auto acts = [&] { return random.nextInt(60000) < deedsPerMinute * STEP; };
      if (acts())
        if (const auto deed = randomDeed(*host, random)) done.push_back(*deed);
      for (const auto& guest : guests) {
        if (acts()) actAs(*guest);
        if (cuts && random.nextInt(3000) == 0) rejoin(*guest);
      }
      exchange();
    }
  }

  // Needs a quiet time before it, or deeds still under way would count as missing. Starting from
  // the first tally and stocks, it adds and pays the deeds that counted, gives back what was begun
  // twice, and compares the result with the host; then it compares the guests with the host.
  void expectAllThere() {
    for (const auto& guest : guests) keepDeeds(*guest, guest->copy.seq);
    Tally expected = before;
    Civ::Output paid = stock;
    double left = materials;
    for (const Deed& deed : done) {
      if (!deed.what.empty()) expected[deed.what] += deed.by;
      for (size_t r = 0; r < paid.size(); ++r) paid[r] -= deed.paid[r];
      left -= deed.materials;
    }
    for (auto& [what, count] : expected) {  // begun by several: all but one got their payment back
      // Two who begin the same tech make a count of 2: the price of one comes back and the count
      // falls to 1.
      if (what.starts_with("tech"))
        for (const Tech& t = Civ::TECHS[size_t(std::stoi(what.substr(5)))]; count > 1; --count) {
          paid[Civ::SCIENCE] += host->techSci(t);
          paid[Civ::EXOTICS] += t.exoCost;
        }
      // A line that wasn't there before may be there once; one that was keeps its old count. Three
      // begun where there was none leave 1 and bring back two prices.
      if (what.starts_with("line"))
        for (const int had = before.contains(what) ? before.at(what) : 1; count > had; --count)
          for (size_t r = 0; r < FreightLine::COST.size(); ++r) paid[r] += FreightLine::COST[r];
    }
    // A single thing removed by two players would stand at -1, which just means that it is gone.
    std::erase_if(expected, [](const auto& entry) { return entry.second <= 0; });
    // A thing that expected doesn't know is added at 0 here, so what the host has too much of ends
    // below 0 and fails as well.
    for (const auto& [what, count] : tallyOf(*host)) expected[what] -= count;
    for (const auto& [what, missing] : expected) EXPECT_EQ(missing, 0) << what;
    // Once days have passed, the deeds alone no longer explain the stocks.
    if (!lived) {
      for (size_t r = 0; r < paid.size(); ++r) EXPECT_NEAR(host->res[r], paid[r], 1e-4) << r;
      EXPECT_NEAR(materialsOf(*host), left, 1e-4);
    }
    const std::string shared = world.open(host->save())->save();  // stocks spent twice are at zero there, too
    for (const auto& guest : guests) {
      guest->civ->scopeAimed = host->scopeAimed;
      EXPECT_EQ(guest->civ->save(), shared);
      EXPECT_TRUE(guest->copy.pending.empty());
    }
  }

  // Whatever came over the links, it can be saved, loaded and played on.
  void expectSound() {
    expectSound(*host);
    for (const auto& guest : guests) expectSound(*guest->civ);
  }

  bool cuts = false;     // connections break now and then
  bool days = false;     // pass, 1 a second
  bool altered = false;  // every other message
  int told = 0;          // changes sent that held anything

 private:
  // Moves the host's civilization alone; the guests get the new days with the snapshots.
  void passTime() {
    lived = true;
    if (now % 1000 == 0) Days::midnight(*host);
    Days::pass(*host, STEP / 1000.0);
  }

  void expectSound(const Civ& civ) {
    const auto loaded = world.open(civ.save());
    ASSERT_TRUE(loaded);
    for (int day = 0; day < 30; ++day) {
      Days::midnight(*loaded);
      Days::pass(*loaded, 1);
    }
    EXPECT_TRUE(Civ::load(loaded->save()));
  }

  void join(Guest& guest) {
    const std::string text = snapshotText(*host);
    guest.civ = world.open(text);
    guest.civ->craftTag = guest.craftTag;
    guest.record = {};
    startCopy(guest.copy, *guest.civ, text);
  }

  // Only what had reached the host counts.
  void keepDeeds(Guest& guest, int merged) {
    for (const auto& [seq, deed] : guest.deeds)
      if (seq <= merged) done.push_back(deed);
    guest.deeds.clear();
  }
  // Who leaves tells all before; who is cut off loses what was under way.
  void rejoin(Guest& guest) {
    if (random.nextBoolean()) {
      tell(guest, tellChanges(guest.copy, *guest.civ, {}));
      // INT_MAX makes everything under way due, however late it was.
      for (const std::string& body : guest.up.receive(INT_MAX)) receive(guest, body);
    }
    // Has to come before join, which clears the record and with it the merged count.
    keepDeeds(guest, guest.record.merged);
    // Left in place, old messages would reach the host after join and be taken for the new
    // record's.
    guest.up.cut();
    guest.down.cut();
    join(guest);
  }

  void actAs(Guest& guest) {
    const auto deed = randomDeed(*guest.civ, random);
    if (!deed) return;
    // The next change told will be number copy.seq + 1, so the deed counts once the host has
    // merged that number.
    guest.deeds.emplace_back(guest.copy.seq + 1, *deed);
    if (!deed->steered.empty()) guest.copy.touched.steered.insert(deed->steered);
    if (!deed->removed.empty()) guest.copy.touched.removed.insert(deed->removed);
    // Makes exchange tell it in this very step instead of up to 500 ms later.
    if (!deed->steered.empty() || !deed->removed.empty()) guest.nextDiff = now;
  }

  void send(Link& link, std::string body) {
    if (altered && random.nextBoolean()) alter(body, random);
    link.send(now, std::move(body));
  }

  void tell(Guest& guest, const Diff& diff) {
    told += !diff.empty();
    send(guest.up, diffText(diff, -1));
  }

  bool receive(Guest& guest, const std::string& body) {
    const Received received = receiveDiff(*host, guest.record, recent, body);
    EXPECT_TRUE(altered || received.refusal.empty()) << received.refusal;
    return received.urgent;
  }

  void take(Guest& guest, std::string_view body) {
    // Without a line break, end is the last character, so end + 1 is still a valid start for
    // substr. For an empty body end wraps to npos, and end + 1 to 0.
    const size_t end = std::min(body.find('\n'), body.size() - 1);
    SnapshotHead head;
    try {
      head = SnapshotHead::parse(body.substr(0, end));
    } catch (const Refused&) {
      EXPECT_TRUE(altered);
      return;
    }
    const Taken taken = takeSnapshot(guest.copy, *guest.civ, {}, body.substr(end + 1), head.merged);
    EXPECT_TRUE(altered || taken.refusal.empty()) << taken.refusal;
    if (!taken.told.empty()) tell(guest, taken.told);
  }

  // The host hears its guests before it writes a snapshot, so an urgent change goes out to all in
  // the same step, along with the number last merged for each guest.
  void exchange() {
    bool urgent = false;
    for (const auto& guest : guests) {
      for (const std::string& body : guest->up.receive(now)) urgent |= receive(*guest, body);
    }
    if (urgent || now >= nextSnapshot) {
      nextSnapshot = now + SNAPSHOT_EVERY;
      const std::string text = snapshotText(*host);
      recent.add(text, now);
      for (const auto& guest : guests) {
        SnapshotHead head;
        head.merged = guest->record.merged;
        send(guest->down, head.text() + text);
      }
    }
    for (const auto& guest : guests) {
      // A snapshot holds the whole state, so of a bunch the newest is enough.
      if (const auto bodies = guest->down.receive(now); !bodies.empty()) take(*guest, bodies.back());
      if (now < guest->nextDiff) continue;
      guest->nextDiff = now + DIFF_EVERY;
      tell(*guest, tellChanges(guest->copy, *guest->civ, {}));
    }
  }

  const BusyCiv& world;
  Random random;
  const std::shared_ptr<Civ> host;
  std::vector<std::unique_ptr<Guest>> guests;
  const Tally before;
  const Civ::Output stock;
  const double materials;
  RecentSnapshots recent;
  std::vector<Deed> done;
  int now = 0, nextSnapshot = 0;
  bool lived = false;
};

const BusyCiv& busy() {
  static const BusyCiv world;
  return world;
}

void trial(int guests, int64_t seed, int seconds, bool cuts, bool days) {
  SCOPED_TRACE(seed);
  Together game(busy(), guests, seed);
  game.cuts = cuts;
  game.days = days;
  game.play(seconds * 1000, 100);
  game.cuts = false;
  // Time for the last deeds to reach the host and for snapshots to come back, with no more cuts.
  game.play(8000, 0);
  const int told = game.told;
  game.play(5000, 0);
  EXPECT_EQ(game.told, told) << "nobody did anything";
  game.days = false;
  // With the days halted, the guests catch up with a host that stands still, so the saves can be
  // equal.
  game.play(8000, 0);
  game.expectAllThere();
}

TEST(Together, EverythingDoneIsThereForAllAndPaidOnce) { trial(3, 1, 30, false, false); }
TEST(Together, DaysPassForAll) { trial(2, 2, 30, true, true); }

void alteredTrial(int64_t seed, int seconds) {
  SCOPED_TRACE(seed);
  Together game(busy(), 2, seed);
  game.days = game.altered = true;
  game.play(seconds * 1000, 200);
  game.expectSound();
}

TEST(Together, AlteredMessagesBreakNothing) { alteredTrial(1, 10); }

// Run by hand, also with the sanitizers.
TEST(Together, DISABLED_LongAlteredTrial) {
  for (int64_t seed = 1; seed <= 12 && !testing::Test::HasFailure(); ++seed) alteredTrial(seed, 300);
}

// Minutes of many games; run by hand. More players would at times spend a stock more often than the host lets
// them leave debts.
TEST(Together, DISABLED_LongTrial) {
  // The seed also picks the setting: seed 6 has 1 guest, with cuts and with days passing.
  for (int64_t seed = 1; seed <= 40 && !testing::Test::HasFailure(); ++seed)
    trial(1 + int(seed % 3), seed, 600, seed % 2 == 0, seed % 4 >= 2);
}

}  // namespace
