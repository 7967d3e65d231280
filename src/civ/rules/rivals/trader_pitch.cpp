// What merchants say when they dock.
#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <utility>

#include "civ/rules/rivals/traders.h"
#include "store/text.h"

namespace {

// The closer method draws an index below 8 into this list, so the size and that number must change
// together. These lines are returned as they are, without filling in placeholders.
constexpr std::array<std::string_view, 8> CLOSERS{
    "Their crew is already haggling with your dockworkers.",
    "Somewhere in the hold, something is clicking. Nobody asks.",
    "The captain's parrot-drone demands a landing fee in peanuts.",
    "Rumour says this ship once outran a pulsar flare.",
    "A child in the crowd asks if the ship is for sale. It is not. Probably.",
    "The cargo manifest is three metres long and suspiciously smudged.",
    "Half the crew has gone looking for a decent meal.",
    "They swear the dents are from asteroids, not customs officers."};
// Counts kept lines only; blank lines and # lines don't use it up.
constexpr size_t MOST_LINES = 50;

// pitch draws 0 to 4 for which, so the default branch is the fifth greeting and a new one needs a
// higher bound there.
std::string greeting(const Trader& t, int which) {
  const std::string& ship = t.ship;
  const std::string& world = t.dockWorld;
  switch (which) {
    case 0:
      // Slot 1 is the star visited before this one, as arrive shifts the history and puts the
      // present star in slot 0. It is empty until the first journey ends.
      return fmt::format("The {} drops out of the {} lane, its hull scarred by a hundred jumps.", ship,
                         t.cargoName[1].empty() ? "outer" : t.cargoName[1]);
    case 1: return fmt::format("A battered freighter, the {}, hails {} on an open channel.", ship, world);
    case 2:
      return fmt::format(
          "Running lights on the long-range scope: the {}, an independent trader, asks for clearance to land "
          "on {}.",
          ship, world);
    case 3:
      return fmt::format(
          "The {} glides in on cold thrusters, holds groaning with cargo, and settles onto {}.", ship, world);
    default: return fmt::format("Bells ring in the {} spaceport: the {} has come to trade.", world, ship);
  }
}

void replaceAll(std::string& text, std::string_view what, std::string_view with) {
  // Going on behind the inserted text keeps a value that contains its own placeholder from being
  // replaced forever. The searched text must not be empty.
  for (size_t at = 0; (at = text.find(what, at)) != text.npos; at += with.size())
    text.replace(at, what.size(), with);
}

// Lines may be numbered: "12 = text".
std::string_view withoutNumber(std::string_view line) {
  const size_t equals = line.find('=');
  if (equals == line.npos) return line;
  const std::string_view key = trimmed(line.substr(0, equals));
  // Only digits before the equals sign count as a number: "12 = Hello" gives "Hello", while "a =
  // b" and "= b" stay whole.
  const bool number = !key.empty() && key.find_first_not_of("0123456789") == key.npos;
  return number ? trimmed(line.substr(equals + 1)) : line;
}

}  // namespace

std::vector<std::string> Traders::readLines(std::string_view text) {
  std::vector<std::string> lines;
  while (!text.empty() && lines.size() < MOST_LINES) {
    // Splits at either character, so a CRLF ending yields one extra empty line, which is dropped
    // below.
    const size_t end = std::min(text.find_first_of("\r\n"), text.size());
    const std::string_view line = trimmed(text.substr(0, end));
    // The last line may have no line break; the clamp keeps the cut inside the text.
    text.remove_prefix(std::min(end + 1, text.size()));
    if (line.starts_with('#')) continue;
    // A bare "12 =" leaves no words and is skipped too.
    if (const std::string_view words = withoutNumber(line); !words.empty()) lines.emplace_back(words);
  }
  return lines;
}

// By the trader and the day alone, so that the flights' draws don't change it.
std::string Traders::pitch(const Civ& civ, const Trader& t) const {
  // Day 12.5 gives 12500, so the text can change within a day. The greeting, the two phrases and
  // the closer share this stream in that order; an added draw shifts the choices after it.
  Random draws(t.seed ^ int64_t(civ.day * 1000));
  const auto& names = Civ::resNames(civ.species);
  const std::string_view bargain = names[size_t(t.bargain)], wanted = names[size_t(t.wanted)];

  std::string text = greeting(t, draws.nextInt(5));
  const int slot = t.carried(t.bargain);
  // Goods loaded at the very star where the ship is docked can't be praised as fresh from afar, so
  // they get the other line, as do goods it doesn't carry.
  if (slot < 0 || t.cargoName[size_t(slot)] == civ.systemName(t.at))
    text += fmt::format(" {}: \"{}? I'm practically giving it away. Don't tell my partners.\"", t.captain,
                        bargain);
  else
    text += fmt::format(" {}: \"Fresh {} from {}! I'll let it go cheap, the holds are full.\"", t.captain,
                        lower(bargain), t.cargoName[size_t(slot)]);
  if (draws.nextBoolean())
    text += fmt::format(" \"What I really need is {}. I'll pay double, maybe more.\"", lower(wanted));
  else
    text += fmt::format(
        " \"{} sells for a fortune out past the next lane. Every tonne you spare, I'll pay well for.\"",
        wanted);
  // True for one draw in three.
  if (!draws.nextInt(3)) text += " \"Exotics? You won't find those on any market. Only from folk like me.\"";
  return text + " " + closer(civ, t, draws);
}

std::string Traders::closer(const Civ& civ, const Trader& t, Random& draws) const {
  // With lines of the player's own, a built-in one still comes up one time in three. Without them
  // the first draw is skipped altogether.
  if (closers.empty() || draws.nextInt(3) == 2) return std::string(CLOSERS[size_t(draws.nextInt(8))]);
  std::string line = closers[size_t(draws.nextInt(int32_t(closers.size())))];
  const auto& names = Civ::resNames(civ.species);
  const std::array<std::pair<std::string_view, std::string>, 7> values{
      {{"{captain}", t.captain},
       {"{ship}", t.ship},
       {"{world}", t.dockWorld},
       {"{system}", civ.systemName(t.at)},
       {"{selling}", lower(names[size_t(t.bargain)])},
       {"{wanted}", lower(names[size_t(t.wanted)])},
       {"{from}", t.cargoName[1].empty() ? "the outer lanes" : t.cargoName[1]}}};
  // Replaced one after another in the order of the list, on a copy, so the stored closer keeps its
  // placeholders.
  for (const auto& [placeholder, value] : values) replaceAll(line, placeholder, value);
  return line;
}
