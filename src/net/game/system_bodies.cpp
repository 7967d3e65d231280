/*
 * Carries the bodies of star systems as text between players and the galaxy's own store: a head
 * with system and time, then a line for each body. read checks what arrives by parsing and
 * rewriting it, and store puts it into the galaxy. savedTexts packs many systems into few long
 * messages, which readSaved takes apart again through read.
 */
#include "net/game/system_bodies.h"

#include "sandbox/saves/body_line.h"
#include "sandbox/saves/stored_systems.h"
#include "store/text.h"

namespace {

constexpr std::string_view NEXT = "===\n";
constexpr double LATEST = 1e9;  // a clock that is further on stands still

std::string head(const SystemBodies& s) { return std::to_string(s.system) + '\t' + numberText(s.time); }

}  // namespace

std::string SystemBodies::text() const { return head(*this) + (snap ? "\t1\n" : "\t0\n") + lines; }

std::optional<SystemBodies> SystemBodies::read(std::string_view text) {
  const size_t end = text.find('\n');
  if (end == text.npos) return {};
  const auto fields = splitText(text.substr(0, end), "\t");
  SystemBodies read;
  // The range is tested as a negated whole, so that a time that is not a number fails too.
  if (fields.size() < 2 || !readInt(trimmed(fields[0]), read.system) ||
      !readDouble(trimmed(fields[1]), read.time) || !(read.time >= 0 && read.time <= LATEST))
    return {};
  read.snap = fields.size() > 2 && trimmed(fields[2]) == "1";
  size_t bodies = 0;
  for (const std::string_view line : splitText(text.substr(end + 1), "\n")) {
    if (bodies == MAX_STORED_BODIES) break;
    const BodyPtr body = parseBodyLine(line);
    if (body) ++bodies, (read.lines += bodyLine(*body)) += '\n';  // not what else the line may hold
  }
  if (!bodies) return {};
  return read;
}

std::optional<SystemBodies> SystemBodies::stored(const Galaxy::StarSys& sys) {
  const std::string_view text = sys.storedBodies;
  const size_t end = text.find('\n');
  if (end == text.npos) return {};
  const auto fields = splitText(text.substr(0, end), "\t");
  SystemBodies stored{.system = sys.index, .lines = std::string(text.substr(end + 1))};
  // A head without a time leaves it at 0.
  if (fields.size() > 1) readDouble(fields[1], stored.time);
  return stored;
}

void SystemBodies::store(Game& game) const {
  if (!game.galaxy || system < 0 || system >= int(game.galaxy->systems.size())) return;
  Galaxy::StarSys& sys = game.galaxy->systems[size_t(system)];
  sys.storedBodies = wrapSavedSystem(sys, lines, time, game.civ != nullptr);
  sys.summaryStar.clear();
  summarize(sys);
  game.unsavedSystems.insert(system);
}

std::vector<BodyPtr> SystemBodies::bodies() const {
  std::vector<BodyPtr> all;
  for (const std::string_view line : splitText(lines, "\n"))
    if (BodyPtr body = parseBodyLine(line)) all.push_back(std::move(body));
  return all;
}

std::vector<std::string> savedTexts(const std::vector<SystemBodies>& systems) {
  std::vector<std::string> texts;
  for (const SystemBodies& s : systems) {
    // A system is never split: one beyond the limit gets a text to itself. After 1,000,000 bytes,
    // another 60,000 would pass 1,048,576, so a new text begins.
    if (texts.empty() || texts.back().size() + s.lines.size() > SAVED_LENGTH)
      texts.emplace_back();
    else
      texts.back() += NEXT;
    (texts.back() += head(s)) += '\n' + s.lines;
  }
  return texts;
}

std::vector<SystemBodies> readSaved(std::string_view text) {
  std::vector<SystemBodies> systems;
  while (!text.empty()) {
    // Between lines only: a name may end in the same signs.
    size_t end = text.find("\n===\n");
    // The line feed stays with the system before it. In "3\t5\nA\n===\n" the match is at 5, so end
    // is 6, and 10 characters are removed below.
    end = end == text.npos ? text.size() : end + 1;
    // A system that can't be read is left out, and the rest still follow.
    if (auto read = SystemBodies::read(text.substr(0, end))) systems.push_back(std::move(*read));
    text.remove_prefix(std::min(end + NEXT.size(), text.size()));
  }
  return systems;
}
