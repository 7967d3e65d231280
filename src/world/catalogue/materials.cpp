/*
 * Works out what a body consists of and turns that into game values and texts. roll starts from a
 * fixed table for the body's kind and fills the remainder from Lore; of keeps the result on the
 * body and rolls again when the kind changes, unless a collision or inheritance has pinned a list
 * there. The other functions read such a list and recognise materials by exact name through keyOf
 * and classOf, so a spelling must agree in each table that mentions it. save and load carry a list
 * through text.
 */
#include "world/catalogue/materials.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "store/number_text.h"
#include "store/text.h"
#include "world/bodies/body.h"
#include "world/steady_math.h"

namespace Materials {

namespace {

// Shares are fractions of the whole body. Each table adds up to less than 1, and roll hands the
// gap to the materials from Lore: ROCKY sums to 0.95 and leaves 0.05.
struct Row {
  std::string_view name;
  Argb color;
  double share;
};

constexpr Argb SILICATE = 0xFFA8A090, IRON_GREY = 0xFFB8C0CC, MAGNESIUM = 0xFFC8C8C8, NICKEL = 0xFF9DA8B4,
               WATER_BLUE = 0xFF7FB8FF, ICE = 0xFFD8F0FF, HYDROGEN = 0xFFFFD9A0, HELIUM = 0xFFFFF0C8;

// What a kind of body is made of; its description fills up the rest.
constexpr Row ROCKY[]{{"Silicates", SILICATE, 0.55},
                      {"Iron", IRON_GREY, 0.32},
                      {"Magnesium", MAGNESIUM, 0.06},
                      {"Nickel", NICKEL, 0.02}};
constexpr Row DESERT[]{{"Silicates", SILICATE, 0.55},
                       {"Iron", IRON_GREY, 0.28},
                       {"Iron oxide", 0xFFFF8A5A, 0.06},
                       {"Magnesium", MAGNESIUM, 0.05}};
constexpr Row OCEAN[]{{"Silicates", SILICATE, 0.48},
                      {"Iron", IRON_GREY, 0.27},
                      {"Water", WATER_BLUE, 0.15},
                      {"Magnesium", MAGNESIUM, 0.04}};
constexpr Row TERRAN[]{
    {"Silicates", SILICATE, 0.58}, {"Iron", IRON_GREY, 0.32}, {"Magnesium", MAGNESIUM, 0.05}};
constexpr Row ICY[]{{"Water ice", ICE, 0.45}, {"Silicates", SILICATE, 0.35}, {"Iron", IRON_GREY, 0.12}};
constexpr Row LAVA[]{
    {"Silicates", SILICATE, 0.52}, {"Iron", IRON_GREY, 0.30}, {"Magnesium", MAGNESIUM, 0.06}};
constexpr Row TOXIC[]{
    {"Silicates", SILICATE, 0.55}, {"Iron", IRON_GREY, 0.30}, {"Magnesium", MAGNESIUM, 0.05}};
constexpr Row GAS[]{{"Hydrogen", HYDROGEN, 0.70}, {"Helium", HELIUM, 0.24}};
constexpr Row ICEGIANT[]{{"Water", WATER_BLUE, 0.40},
                         {"Silicates", SILICATE, 0.22},
                         {"Hydrogen", HYDROGEN, 0.14},
                         {"Methane", 0xFF7AD8E8, 0.10},
                         {"Helium", HELIUM, 0.05}};
constexpr Row COMET[]{{"Water ice", ICE, 0.50}, {"Dust", SILICATE, 0.35}};
constexpr Row DEBRIS[]{{"Silicates", SILICATE, 0.55}, {"Iron", IRON_GREY, 0.33}};
constexpr Row STAR[]{{"Hydrogen", HYDROGEN, 0.71}, {"Helium", HELIUM, 0.27}};
constexpr Row DWARF[]{{"Carbon", 0xFF9A9A9A, 0.50}, {"Oxygen", WATER_BLUE, 0.45}};
constexpr Row NEUTRON[]{{"Neutronium", 0xFFA0E8FF, 0.97}};

// Indexed directly by the body's type, so the order has to follow the numbering of the kinds in
// World, and a new kind needs a row here. The lookup is unchecked: types from 0 to 10 are covered.
constexpr std::array<std::span<const Row>, 11> BY_TYPE{ROCKY, DESERT, OCEAN,    TERRAN, ICY,   LAVA,
                                                       TOXIC, GAS,    ICEGIANT, COMET,  TERRAN};

// The order of the tests decides: a black hole gets no table even if it is also marked as a star,
// and star states are looked at before type. An empty span makes roll build the whole body from
// Lore.
std::span<const Row> tableOf(const Body& b) {
  if (b.blackHole) return {};
  if (b.isStar) {
    if (b.starState == Body::WHITE_DWARF) return DWARF;
    // The explicit span is needed because the two arrays differ in length. In a conditional
    // expression they would decay to plain pointers, which do not convert to a span.
    return b.starState == Body::NEUTRON_STAR ? std::span<const Row>(NEUTRON) : STAR;
  }
  // A small body counts as rubble whatever its type says; comets are the exception and keep their
  // icy table.
  if (b.small && b.type != World::COMET) return DEBRIS;
  return BY_TYPE[size_t(b.type)];
}

// Membership in one of these three lists sets a material's class. A name in none of them is inert,
// as Silicates, Basalt, Dust and Carbon are.
constexpr std::array<std::string_view, 15> STRUCTURAL{
    "Iron",       "Nickel",  "Titanium",      "Magnesium",     "Copper",
    "Platinum",   "Iridium", "Molten metals", "Rare metals",   "Manganese nodules",
    "Iron oxide", "Gold",    "Rare earths",   "Lithium salts", "Lithium"};
constexpr std::array<std::string_view, 17> VOLATILE{"Hydrogen",
                                                    "Helium",
                                                    "Water",
                                                    "Water ice",
                                                    "Fresh water",
                                                    "Methane",
                                                    "Methane ice",
                                                    "Ammonia",
                                                    "Nitrogen ice",
                                                    "Carbon monoxide",
                                                    "Carbon dioxide",
                                                    "Deuterium",
                                                    "Methane clathrates",
                                                    "Subsurface ocean",
                                                    "Fossil fuels",
                                                    "Organic haze",
                                                    "Oxygen"};
constexpr std::array<std::string_view, 16> EXOTIC{
    "Helium-3",        "Thorium",        "Metallic hydrogen", "Diamonds",
    "Diamond rain",    "Neutronium",     "Degenerate matter", "Crystal core",
    "Heavy elements",  "r-process gold", "Living crystal",    "Cryo-crystals",
    "Exotic polymers", "Xenon",          "Abyssal pearls",    "Sunstone"};

struct KeyRow {
  std::string_view name;
  int key;
};
// Several materials can feed one key. Apart from the three that map to SILICATES, every name here
// is also in one of the class lists, and keyYield depends on that: a key material without a class
// would yield nothing.
constexpr KeyRow KEY_MEMBERS[]{{"Iron", IRON},
                               {"Iron oxide", IRON},
                               {"Molten metals", IRON},
                               {"Titanium", TITANIUM},
                               {"Silicates", SILICATES},
                               {"Basalt", SILICATES},
                               {"Dust", SILICATES},
                               {"Platinum", RARE_METALS},
                               {"Iridium", RARE_METALS},
                               {"Rare metals", RARE_METALS},
                               {"Rare earths", RARE_METALS},
                               {"Gold", RARE_METALS},
                               {"Water", WATER},
                               {"Water ice", WATER},
                               {"Fresh water", WATER},
                               {"Subsurface ocean", WATER},
                               {"Helium-3", HELIUM3}};

struct IdealRow {
  std::string_view name;
  Argb color;
};
// Used by mapColor only when a material's own colour is too dark or too pale. Names without a row
// get a colour made from their hue.
constexpr IdealRow IDEAL[]{
    {"Iron", 0xFF8E959E},      {"Iron oxide", 0xFFD9573B},  {"Molten metals", 0xFF8E959E},
    {"Titanium", 0xFFBEC4CC},  {"Silicates", 0xFFF3E6C4},   {"Basalt", 0xFFF3E6C4},
    {"Dust", 0xFFF3E6C4},      {"Rare metals", 0xFFF4F6FA}, {"Platinum", 0xFFF4F6FA},
    {"Iridium", 0xFFF4F6FA},   {"Rare earths", 0xFFF4F6FA}, {"Water", 0xFF7FB8FF},
    {"Water ice", 0xFF9FD8FF}, {"Helium-3", 0xFFB98CFF},    {"Hydrogen", 0xFFFF8A2E},
    {"Deuterium", 0xFFFF8A2E}, {"Helium", 0xFFFFE066},      {"Magnesium", 0xFFD6DAE0},
    {"Nickel", 0xFFA6ACB4}};

template <typename List>
bool holds(const List& list, std::string_view name) {
  return std::find(list.begin(), list.end(), name) != list.end();
}

// A clear, light colour of this hue.
Argb mapHue(float hue) {
  // This is the usual HSV conversion with saturation 0.55 and full value, so the weakest channel
  // is 0.45 and the strongest 1. Hue 200 gives x = 3.33 and q = 0.817, hence the channels 115, 208
  // and 255.
  constexpr float S = 0.55f, P = 1 - S;
  const float x = hue / 60, f = x - std::floor(x);
  const float q = std::fma(-f, S, 1.0f), t = std::fma(-(1 - f), S, 1.0f);
  const auto color = [](float r, float g, float b) {
    const auto channel = [](float c) { return int(std::floor(double(c * 255) + 0.5)); };
    return Color::argb(255, channel(r), channel(g), channel(b));
  };
  // The remainder lets a hue of 360 wrap round to the first sector instead of falling into the
  // last one.
  switch (int(std::floor(x)) % 6) {
    case 0: return color(1, t, P);
    case 1: return color(q, 1, P);
    case 2: return color(P, 1, t);
    case 3: return color(P, q, 1);
    case 4: return color(t, P, 1);
    default: return color(1, P, q);
  }
}

std::string tonnes(double t) {
  if (t < 1) return "<1 t";
  if (t < 1e6) return NumberText::grouped(t) + " t";
  static constexpr std::array<std::string_view, 10> SUPERSCRIPT{"⁰", "¹", "²", "³", "⁴",
                                                                "⁵", "⁶", "⁷", "⁸", "⁹"};
  // From a million upwards the exponent is positive, so its text holds digits only and each can
  // index the superscripts.
  int exponent = int(std::floor(std::log10(t)));
  double mantissa = t / std::pow(10.0, exponent);
  // From 9.95 on, one decimal would round up to 10.0, so the mantissa moves to the next power:
  // 9.97e12 reads 1.0×10¹³.
  if (mantissa >= 9.95) mantissa /= 10, ++exponent;
  std::string text = NumberText::fixed(mantissa, 1) + "×10";
  for (char digit : std::to_string(exponent)) text += SUPERSCRIPT[size_t(digit - '0')];
  return text + " t";
}

}  // namespace

const std::array<std::string_view, 4> CLASS_NAMES{"Inert", "Structurals", "Volatiles", "Exotics"};
// Both key arrays are indexed by Key and must keep its order.
const std::array<std::string_view, KEYS> KEY_NAMES{"Iron",        "Titanium", "Silicates",
                                                   "Rare metals", "Water",    "Helium-3"};
const std::array<Argb, KEYS> KEY_MAP_COLORS{0xFF8E959E, 0xFFBEC4CC, 0xFFF3E6C4,
                                            0xFFF4F6FA, 0xFF7FB8FF, 0xFFB98CFF};

// Returns -1 for a material that is no key, so callers have to test for NO_KEY before using the
// result as an index.
int keyOf(std::string_view name) {
  for (const KeyRow& row : KEY_MEMBERS) {
    if (row.name == name) return row.key;
  }
  return NO_KEY;
}

// The result is always 0 to 3 and can index an array of four without a check.
int classOf(std::string_view name) {
  if (holds(STRUCTURAL, name)) return STRUCTURALS;
  if (holds(VOLATILE, name)) return VOLATILES;
  return holds(EXOTIC, name) ? EXOTICS : INERT;
}

// roll drops these names before it shares out the mass, and chips lists them after the materials.
// The suffix test covers any name ending in a lower-case "energy".
bool energy(std::string_view name) {
  return name.ends_with("energy") || name == "Radio pulses" || name == "Magnetic flux" ||
         name == "Gamma flashes" || name == "Hawking radiation";
}

// The three vectors run in parallel, so each new name must be pushed to all of them. Adding leaves
// the sum and the order alone; call normalise once the list is complete.
void Comp::add(std::string_view name, Argb color, double share) {
  const auto at = std::find(names.begin(), names.end(), name);
  if (at != names.end()) {
    shares[size_t(at - names.begin())] += share;
    return;
  }
  names.emplace_back(name);
  colors.push_back(color);
  shares.push_back(share);
}

void Comp::normalise() {
  double sum = 0;
  for (double s : shares) sum += s;
  // An empty list, or one whose shares are all zero, stays as it is, which avoids dividing by
  // zero.
  if (!(sum > 0)) return;
  std::vector<size_t> order;
  for (size_t i = 0; i < size(); ++i) shares[i] /= sum;
  size_t left = size();
  for (size_t i = size(); i-- > 0;) {  // from the end, so that the last one left stays
    // Traces below a billionth are dropped. Inserting at the front undoes the backward walk, so
    // order holds ascending indices again.
    if (shares[i] < 1e-9 && left > 1)
      --left;
    else
      order.insert(order.begin(), i);
  }
  // A stable sort leaves equal shares in the order they were added, so the same input gives the
  // same list.
  std::stable_sort(order.begin(), order.end(), [this](size_t a, size_t b) { return shares[a] > shares[b]; });
  Comp sorted;
  for (size_t i : order) {
    sorted.names.push_back(std::move(names[i]));
    sorted.colors.push_back(colors[i]);
    sorted.shares.push_back(shares[i]);
  }
  *this = std::move(sorted);
}

Comp roll(const Body& body) {
  Comp comp;
  double sum = 0;
  for (const Row& row : tableOf(body)) {
    comp.add(row.name, row.color, row.share);
    sum += row.share;
  }
  // At least 0.02 goes to the Lore materials, however full the table is; normalise later evens out
  // any excess over 1.
  const double rest = std::max(1 - sum, 0.02);

  std::vector<Lore::Res> found = Lore::rolled(body);
  std::erase_if(found, [](const Lore::Res& r) { return energy(r.name); });
  // The weight falls steeply with the amount: 1 weighs 1, while 0.5 weighs 10^-1.6, about 0.025.
  // Those two would split a rest of 0.05 into roughly 0.0488 and 0.0012.
  const auto weight = [](const Lore::Res& r) { return Steady::pow(10.0, double(r.amount - 1) * 3.2); };
  double total = 0;
  for (const auto& r : found) total += weight(r);
  total = std::max(total, 1e-12);
  for (const auto& r : found) comp.add(r.name, r.color, rest * weight(r) / total);
  comp.normalise();
  return comp;
}

const Comp& of(Body& body) {
  // Packs all that tableOf looks at into one number, so a change in any of it shows. The three
  // flags fill the low three bits, and starState has to stay within 0 to 7 to keep the packing
  // unambiguous.
  const int kind = (body.type * 8 + body.starState) * 8 + body.isStar * 4 + body.blackHole * 2 + body.small;
  // A negative rolledFor marks a list that was inherited or mixed; it survives a change of kind.
  // The returned reference holds only until the body is given another list.
  if (!body.materials || (body.rolledFor >= 0 && body.rolledFor != kind)) {
    body.materials = std::make_shared<Comp>(roll(body));
    body.rolledFor = kind;
  }
  return *body.materials;
}

// Weights each share by its body's part of the mass. With masses 3 and 1, iron shares of 0.32 and
// 0.12 give 0.24 + 0.03 = 0.27. Materials of a are added first, so its colours win. If both masses
// are zero, all shares become zero and normalise leaves them so.
Comp mix(const Comp& a, const Comp& b, double massA, double massB) {
  const double m = std::max(massA + massB, 1e-12);
  Comp comp;
  for (size_t i = 0; i < a.size(); ++i) comp.add(a.names[i], a.colors[i], a.shares[i] * massA / m);
  for (size_t i = 0; i < b.size(); ++i) comp.add(b.names[i], b.colors[i], b.shares[i] * massB / m);
  comp.normalise();
  return comp;
}

void absorb(Body& survivor, Body& absorbed) {
  inherit(survivor, mix(of(survivor), of(absorbed), survivor.mass, absorbed.mass));
}

void inherit(Body& child, Body& parent) { inherit(child, of(parent)); }
// The child receives a copy of its own, so later changes to one body do not reach the other. The
// -1 tells of never to roll this list anew.
void inherit(Body& child, const Comp& comp) {
  child.materials = std::make_shared<Comp>(comp);
  child.rolledFor = -1;
}

std::string save(const Comp& comp) {
  std::string text;
  for (size_t i = 0; i < comp.size(); ++i) {
    std::string name = comp.names[i];
    // The separators must not appear inside a name, or load would split the entry in the wrong
    // place. A replaced character is not restored on loading.
    std::replace(name.begin(), name.end(), '|', '/');
    std::replace(name.begin(), name.end(), '~', '-');
    std::replace(name.begin(), name.end(), '\t', ' ');
    if (i) text += '|';
    // The colour is written as a signed number, since load reads an int32_t: 0xFFFFFFFF is saved
    // as -1 and cast back.
    text += name + '~' + numberText(comp.shares[i]) + '~' + std::to_string(int32_t(comp.colors[i]));
  }
  return text;
}

std::shared_ptr<Comp> load(std::string_view text) {
  constexpr size_t MOST = 128;  // saves and peers supply this
  auto comp = std::make_shared<Comp>();
  // The limit counts distinct names, because add merges repeated ones.
  while (!text.empty() && comp->size() < MOST) {
    const std::string_view entry = text.substr(0, text.find('|'));
    // The last entry has no "|" after it, so the step is capped at the length that is left.
    text.remove_prefix(std::min(entry.size() + 1, text.size()));
    // Without a first "~" the second search starts at npos and finds nothing either, so one test
    // below covers both cases.
    const size_t first = entry.find('~'), second = entry.find('~', first == entry.npos ? first : first + 1);
    if (second == entry.npos) continue;
    // The colour ends at a third "~" if there is one; whatever follows it is ignored.
    const std::string_view color = entry.substr(second + 1, entry.find('~', second + 1) - second - 1);
    double share;
    int32_t argb;
    // An entry that does not read is skipped on its own, and the rest of the text still loads.
    if (!readDouble(entry.substr(first + 1, second - first - 1), share) || !readInt(color, argb) || share < 0)
      continue;
    comp->add(entry.substr(0, first), Argb(argb), share);
  }
  if (!comp->size()) return nullptr;
  comp->normalise();
  return comp;
}

double keyShare(const Comp& comp, int key) {
  double sum = 0;
  for (size_t i = 0; i < comp.size(); ++i) {
    if (keyOf(comp.names[i]) == key) sum += comp.shares[i];
  }
  return sum;
}

std::array<double, 4> classShares(const Comp& comp) {
  std::array<double, 4> shares{};
  for (size_t i = 0; i < comp.size(); ++i) shares[size_t(classOf(comp.names[i]))] += comp.shares[i];
  return shares;
}

std::array<double, 3> richness(const Comp& comp) {
  const auto s = classShares(comp);
  return {std::min(s[STRUCTURALS] * 3.2, 3.0), std::min(s[VOLATILES] * 2.2, 3.0),
          std::min(std::fma(s[EXOTICS], 120, 0.05), 2.0)};
}

// Splits each class's richness among its key materials by their part of the class. With
// structurals of 0.40, iron of 0.32 and r[0] of 1.28, iron yields 1.024. r is used as passed in,
// not worked out from comp, and a null comp yields zeros.
std::array<double, KEYS> keyYield(const Comp* comp, const std::array<double, 3>& r, bool dedicated,
                                  int bits) {
  std::array<double, KEYS> y{};
  if (!comp) return y;
  const auto s = classShares(*comp);
  // A base yield for worlds with enough structurals, even if titanium is not listed; any that is
  // listed adds to it in the loop.
  if (s[STRUCTURALS] >= 0.25) y[TITANIUM] = 0.016 * r[0];
  for (size_t i = 0; i < comp->size(); ++i) {
    const int key = keyOf(comp->names[i]), kind = classOf(comp->names[i]);
    const double share = comp->shares[i];
    if (key == SILICATES) {  // inert, so measured against the structurals
      if (s[STRUCTURALS] > 1e-9)
        y[SILICATES] = std::fma(r[0], std::min(2.0, share * 0.5 / s[STRUCTURALS]), y[SILICATES]);
    } else if (key != NO_KEY && kind != INERT && s[size_t(kind)] > 1e-12) {
      y[size_t(key)] += share * r[size_t(kind - 1)] / s[size_t(kind)];
    }
  }
  // This replaces the titanium and rare metal yields from above. Titanium rises from 0.03 of r[0]
  // by six times its share, up to a cap that the rich bit doubles: 0.25 is reached at a share of
  // about 0.037. Without dedicated, the bits have no effect.
  if (dedicated) {
    const double titanium = bits & RICH_TITANIUM ? 0.5 : 0.25, rare = bits & RICH_RARE_METALS ? 0.16 : 0.08;
    y[TITANIUM] = r[0] * std::min(titanium, std::fma(6, keyShare(*comp, TITANIUM), 0.03));
    y[RARE_METALS] =
        std::fma(r[0], std::min(rare, std::fma(4, keyShare(*comp, RARE_METALS), 0.003)), r[2] * 0.02);
  }
  return y;
}

// Judges by the Lore amounts, not by the stored list, so a mix taken on in a collision does not
// alter the bits.
int rich(const Body& body) {
  if (body.isStar || body.blackHole) return 0;
  int bits = 0;
  for (const auto& r : Lore::rolled(body)) {
    if (r.amount < 0.8f) continue;
    const int key = keyOf(r.name);
    if (key == RARE_METALS) bits |= RICH_RARE_METALS;
    if (key == TITANIUM) bits |= RICH_TITANIUM;
  }
  return bits;
}

std::string_view richLine(int bits) {
  if (bits == (RICH_TITANIUM | RICH_RARE_METALS)) return "Rich titanium and rare metals";
  return bits & RICH_TITANIUM ? "Rich titanium" : bits ? "Rich rare metals" : "";
}

Body worldBody(int64_t systemSeed, const std::string& name, int type, bool moon, double mass) {
  Body body(name, 0xFF888888, false, 0, 0, 0, 0, mass, systemSeed);
  body.setType(type);
  body.moon = moon;
  return body;
}

Argb mapColor(std::string_view name, Argb color) {
  const int r = Color::red(color), g = Color::green(color), b = Color::blue(color);
  const int max = std::max({r, g, b}), min = std::min({r, g, b});
  // Keeps a colour that is bright and saturated enough: 0xFFFF8A5A has (255 - 90) / 255 = 0.65 and
  // stays. Testing the maximum first also rules out a division by zero for black.
  if (max >= 140 && double(max - min) / max >= 0.4) return color | 0xFF000000;
  for (const IdealRow& row : IDEAL) {
    if (row.name == name) return row.color;
  }
  // Grey has no hue, so it gets 200, a light blue.
  return mapHue(max == min ? 200 : Color::colorToHSV(color).hue);
}

std::string fmtShare(double x) {
  // The limits sit where rounding would add a digit: 0.0995 prints as 10%, not 10.0%, and 0.00995
  // as 1.0%.
  if (x >= 0.0995) return std::to_string(int(std::floor(x * 100 + 0.5))) + "%";
  if (x >= 0.00995) return NumberText::fixed(x * 100, 1) + "%";
  return x >= 0.0001 ? NumberText::fixed(x * 100, 2) + "%" : "trace";
}

std::string classLine(Body& body) {
  const auto shares = classShares(of(body));
  std::string text;
  // Inert material is left out, so the figures need not reach 100%. Inside the loop the variable
  // hides the function of, which is why the shares are fetched beforehand.
  for (const int of : {STRUCTURALS, VOLATILES, EXOTICS}) {
    text += (text.empty() ? "" : "  ·  ") + std::string(CLASS_NAMES[size_t(of)]) + ' ' +
            fmtShare(shares[size_t(of)]);
  }
  return text;
}

std::vector<Lore::Res> chips(Body& body, int max, const std::array<double, 3>* remaining) {
  std::vector<Lore::Res> list;
  const Comp& comp = of(body);
  // The list is sorted by share, so the cut at max drops the smallest.
  for (size_t i = 0; i < std::min(comp.size(), size_t(max)); ++i) {
    const int kind = classOf(comp.names[i]);
    double left = 1;
    if (remaining && kind != INERT) {
      const double v = (*remaining)[size_t(kind - 1)];
      // A negative value counts as untouched, and at 0.01 or below the deposit is reported as
      // worked out. Inert materials do not run down.
      if (v >= 0) left = v <= 0.01 ? 0 : v;
    }
    // One unit of mass counts as 1e21 tonnes here: half of a body of mass 2 is 1.0×10²¹ t.
    std::string amount = left <= 0 ? "worked out" : tonnes(left * (comp.shares[i] * body.mass * 1e21));
    if (left > 0 && left < 0.995) amount += " left";
    // The square root lifts small shares: 0.01 becomes 0.1.
    list.push_back({comp.names[i], comp.colors[i], float(std::sqrt(comp.shares[i])),
                    fmtShare(comp.shares[i]) + " · " + amount});
  }
  for (auto& r : Lore::rolled(body)) {
    // The test lets the list grow to max + 1 entries, so one energy still fits after a full set of
    // materials.
    if (!energy(r.name) || int(list.size()) > max) continue;
    std::string level = r.level();
    // Lowers an ASCII capital by adding 32, so the level must be non-empty and begin with one.
    level[0] = char(level[0] + 32);
    list.push_back({r.name, r.color, r.amount, "energy · " + level});
  }
  return list;
}

}  // namespace Materials
