// What bodies are made of: an ordered list of materials with their shares. It follows from the body's kind
// and seed until a collision or an inheritance gives it one of its own.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "gfx/color.h"
#include "world/catalogue/lore.h"

struct Body;

namespace Materials {

struct Comp {
  std::vector<std::string> names;
  std::vector<Argb> colors;
  std::vector<double> shares;  // sum to 1 once normalised, largest first

  size_t size() const { return names.size(); }
  void add(std::string_view name, Argb color, double share);  // the first colour of a name stays
  void normalise();
};

const Comp& of(Body& body);   // its own, or else rolled, and anew when its kind changes
Comp roll(const Body& body);  // stores nothing
Comp mix(const Comp& a, const Comp& b, double massA, double massB);
void absorb(Body& survivor, Body& absorbed);  // call before the masses change
void inherit(Body& child, Body& parent);
void inherit(Body& child, const Comp& comp);

// The form that saves hold: name~share~colour, joined by "|".
std::string save(const Comp& comp);
std::shared_ptr<Comp> load(std::string_view text);  // null when nothing in it reads

// ---- what the civilization game makes of it
enum Class { INERT, STRUCTURALS, VOLATILES, EXOTICS };
enum Key { NO_KEY = -1, IRON, TITANIUM, SILICATES, RARE_METALS, WATER, HELIUM3, KEYS };

extern const std::array<std::string_view, 4> CLASS_NAMES;
extern const std::array<std::string_view, KEYS> KEY_NAMES;
extern const std::array<Argb, KEYS> KEY_MAP_COLORS;

int keyOf(std::string_view name);
int classOf(std::string_view name);
bool energy(std::string_view name);  // given off, not part of the body
double keyShare(const Comp& comp, int key);
std::array<double, 4> classShares(const Comp& comp);
std::array<double, 3> richness(const Comp& comp);  // structurals, volatiles, exotics
// Bits of a world rich in a key material.
enum Rich { RICH_TITANIUM = 1, RICH_RARE_METALS = 2 };
int rich(const Body& body);
std::string_view richLine(int bits);
std::array<double, KEYS> keyYield(const Comp* comp, const std::array<double, 3>& richness, bool dedicated,
                                  int richBits);
// A generated world on its own, for asking what it is made of. Game thread only.
Body worldBody(int64_t systemSeed, const std::string& name, int type, bool moon, double mass);

// ---- texts
Argb mapColor(std::string_view name, Argb color);  // bright enough for a map
std::string fmtShare(double share);
std::string classLine(Body& body);
// At most this many materials, then what energy the body gives off. Remaining: how much of each class of the
// deposits is left; null for all of it.
std::vector<Lore::Res> chips(Body& body, int max, const std::array<double, 3>* remaining = nullptr);

}  // namespace Materials
