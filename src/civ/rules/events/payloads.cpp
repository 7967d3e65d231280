/*
 * Turns events into lines of text and back. Kind<> gives each record its key, its order of fields
 * and its test; text() finds the kind by visiting the variant, read() by comparing keys. The same
 * fields() writes and reads for all kinds but Bulletin, so that the two orders can't drift apart.
 * A new member of Event without a Kind of its own doesn't compile.
 */
#include "civ/rules/events/payloads.h"

#include <cmath>
#include <utility>

#include "civ/model/rules.h"
#include "civ/rules/save/save_line.h"

namespace Payload {

namespace {

constexpr size_t LONGEST_NAME = 80, LONGEST_TEXT = 2000;
constexpr double FAR = 1e6, FAST = 1e5;  // no scene reaches them

// Each kind: its name, its fields in order, and what they may be. l is a SaveLine or a LoadLine.
template <class Record>
struct Kind;

template <>
struct Kind<Flare> {
  static constexpr std::string_view NAME = "flare";
  static void fields(auto& l, auto& e) { l(e.sys)(e.strength)(e.great); }
  // rollFlare() stays below 2.8. NaN fails the comparisons, so it is refused, too.
  static bool sound(Flare& e) { return e.sys >= 0 && e.strength >= 0 && e.strength <= 3; }
};

template <class Record>
struct OneStar {
  static void fields(auto& l, auto& e) { l(e.sys); }
  static bool sound(Record& e) { return e.sys >= 0; }
};

template <>
struct Kind<Supernova> : OneStar<Supernova> {
  static constexpr std::string_view NAME = "nova";
};

template <>
struct Kind<Superflare> : OneStar<Superflare> {
  static constexpr std::string_view NAME = "sflare";
};

// Shortens the text in place, so that a long name is trimmed and not refused; only an empty one
// counts as unsound.
bool cut(std::string& text, size_t longest) {
  text = sanitizeUtf8(utf16Prefix(text, longest));
  return !text.empty();
}

template <>
struct Kind<Visitor> {
  static constexpr std::string_view NAME = "visitor";
  static void fields(auto& l, auto& e) {
    l(e.sys)(e.name)(e.kind)(e.mass)(e.small)(e.state.x)(e.state.y)(e.state.vx)(e.state.vy);
  }
  static bool sound(Visitor& e) {
    constexpr double HEAVIEST = 0.5;
    return e.sys >= 0 && cut(e.name, LONGEST_NAME) && e.kind >= Strike::COMET &&
           e.kind <= Strike::INTERSTELLAR && e.mass > 0 && e.mass <= HEAVIEST && e.state.distance() <= FAR &&
           e.state.speed() <= FAST;
  }
};

template <>
struct Kind<Drop> {
  static constexpr std::string_view NAME = "pod";
  static void fields(auto& l, auto& e) { l(e.sys)(e.station)(e.world)(e.payload)(e.x)(e.y); }
  static bool sound(Drop& e) {
    return e.sys >= 0 && cut(e.station, LONGEST_NAME) && cut(e.world, LONGEST_NAME) && e.payload >= 0 &&
           e.payload < int(CivRules::PAYLOAD_NAMES.size()) && std::hypot(e.x, e.y) <= FAR;
  }
};

template <>
struct Kind<Bulletin> {
  static constexpr std::string_view NAME = "news";
  // The glow travels as one field of text, empty without a glow, so that the fields after it keep
  // their places. The grade isn't sent: a bulletin read back has the default, NEWS.
  static void fields(SaveLine& l, const Bulletin& e) {
    l(e.sys)(e.glow ? e.glow->text() : std::string())(e.headline)(e.text);
  }
  static void fields(LoadLine& l, Bulletin& e) {
    std::string glow;
    l(e.sys)(glow)(e.headline)(e.text);
    // A damaged glow costs only the mark: the news is still taken.
    e.glow = MapGlow::read(glow);
  }
  static bool sound(Bulletin& e) {
    // The text may end up empty, as the result isn't asked for here; an empty headline refuses the
    // bulletin.
    cut(e.text, LONGEST_TEXT);
    return e.sys >= -1 && cut(e.headline, LONGEST_TEXT);
  }
};

template <class Meeting>
struct TwoStars {
  static void fields(auto& l, auto& e) { l(e.sys)(e.host).index(e.outcome, 0, StarsMeet::NEAR_MISS); }
  // Two different stars, as none can meet itself.
  static bool sound(Meeting& e) { return e.sys >= 0 && e.host >= 0 && e.sys != e.host; }
};

template <>
struct Kind<StarFlung> : TwoStars<StarFlung> {
  static constexpr std::string_view NAME = "flung";
};

template <>
struct Kind<StarsMet> : TwoStars<StarsMet> {
  static constexpr std::string_view NAME = "met";
};

template <>
struct Kind<DyingGiant> : OneStar<DyingGiant> {
  static constexpr std::string_view NAME = "giant";
};

template <>
struct Kind<Starquake> : OneStar<Starquake> {
  static constexpr std::string_view NAME = "quake";
};

template <>
struct Kind<Kilonova> : OneStar<Kilonova> {
  static constexpr std::string_view NAME = "kilonova";
};

template <>
struct Kind<StarSwallowed> : OneStar<StarSwallowed> {
  static constexpr std::string_view NAME = "swallowed";
};

template <class Record>
std::optional<Event> readAs(LoadLine line) {
  Record record;
  Kind<Record>::fields(line, record);
  return Kind<Record>::sound(record) ? std::optional<Event>(std::move(record)) : std::nullopt;
}

template <class... Records>
std::optional<Event> readAny(const LoadLine& line, const std::variant<Records...>*) {
  // The fold tries the kinds in order until one has the line's key and reads well. Each readAs()
  // gets its own copy of the line. The pointer argument only serves to deduce the kinds and is
  // never followed, so read() can pass null.
  std::optional<Event> event;
  ((line.key() == Kind<Records>::NAME && (event = readAs<Records>(line))) || ...);
  return event;
}

}  // namespace

std::string text(const Event& event) {
  std::string line;
  std::visit(
      [&line]<class Record>(const Record& record) {
        SaveLine l(line, Kind<Record>::NAME);
        Kind<Record>::fields(l, record);
      },
      event);
  line.pop_back();  // the end of the line
  return line;
}

std::optional<Event> read(std::string_view line) {
  // A damaged line ends as nothing, like an unknown key or an unsound record; other exceptions
  // pass on to the caller.
  try {
    return readAny(LoadLine(line), static_cast<const Event*>(nullptr));
  } catch (const LoadLine::Damaged&) {
    return {};
  }
}

}  // namespace Payload
