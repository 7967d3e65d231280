// The number of sentences in each list is part of the draws that follow them: rewrite them freely, but never
// add or remove one.
#include "world/catalogue/lore.h"

#include <array>
#include <cmath>
#include <span>

#include "world/bodies/black_hole.h"
#include "world/bodies/body.h"
#include "world/catalogue/magnetars.h"
#include "world/catalogue/materials.h"
#include "world/random.h"

namespace Lore {

namespace {

using Lines = std::span<const std::string_view>;

// The weight does two jobs in gather: it sets the odds of being picked and limits the amount, so
// what is rarely found is also found in small quantities. The name is a view of a literal; gather
// copies it into a string only for what it picks.
struct Found {  // a resource of a pool and how often it is picked
  std::string_view name;
  double weight;
  Argb color;
};

// All three are views of arrays that last as long as the program, so kinds can share a pool, as
// the two black holes do. No list may be empty: gather reads entry 0 of the pool without asking,
// and pick needs at least one line to choose from.
struct Kind {
  std::span<const Found> pool;
  Lines open, detail;
};

// Iron stands first, so each world of this kind has it, and its weight plays no part in the draws.
// The other six weigh 31 together, which gives iridium 0.8 / 31, or about 2.6%, on the first draw.
// Moving an entry or changing a weight changes what existing seeds turn up.
constexpr Found ROCKY_POOL[]{{"Iron", 10, 0xFFB8C4D0},     {"Silicates", 10, 0xFFA89888},
                             {"Nickel", 7, 0xFFB8C4D0},    {"Titanium", 7, 0xFFB8C4D0},
                             {"Magnesium", 5, 0xFFB8C4D0}, {"Platinum", 1.2, 0xFFFFD34A},
                             {"Iridium", 0.8, 0xFFE88CFF}};
// Opening and detail are drawn separately, so each of these four can meet each of the five below,
// 20 pairs in all. A sentence must make sense beside any of them and bring its own full stop,
// since write puts only a space between the two.
constexpr std::string_view ROCKY_OPEN[]{
    "A cratered, airless ball of rock and metal.",
    "Grey plains of old lava lie between ranges that nothing has ever worn down.",
    "A bare world whose sky is black at noon.",
    "Dust lies ankle-deep here, undisturbed since the last large impact."};
constexpr std::string_view ROCKY_DETAIL[]{
    "Its iron core still holds a faint magnetic field.", "A ring of cliffs still marks the oldest impact.",
    "With no air to share out the warmth, sunlight and shadow are two climates.",
    "Long wrinkles cross the crust where it shrank as it cooled.",
    "Pits near the poles have never seen sunlight."};

// Sunstone weighs less than 2, so unless Materials counts it as a rare metal its amount stays
// under 0.5 + 0.08 = 0.58. It is never "Rich", and "Abundant" takes a draw of 0.94 or more.
constexpr Found DESERT_POOL[]{{"Silica sand", 10, 0xFFE8C890},  {"Iron oxide", 8, 0xFFFF8A4A},
                              {"Lithium salts", 5, 0xFFBFEFFF}, {"Phosphates", 6, 0xFFA89888},
                              {"Rare earths", 2.5, 0xFFE88CFF}, {"Sunstone", 0.9, 0xFFFFD34A}};
constexpr std::string_view DESERT_OPEN[]{"Dunes march round this world in unbroken lines.",
                                         "A dry place of red rock, thin air and long shadows.",
                                         "Rivers ran here once; their beds now carry only sand.",
                                         "The wind has been alone with this planet for a very long time."};
constexpr std::string_view DESERT_DETAIL[]{
    "Storms raise the dust so high that the stars turn orange.",
    "Salt flats mark the last places where water stood.",
    "Frost forms on the dunes before dawn and is gone with the first light.",
    "One canyon takes a day to cross at its narrowest.",
    "Glass lies scattered where lightning has struck the sand."};

// A pick isn't put back, so the odds of the rest rise. Pearls start at 0.8 of 20.8, or 3.8%; once
// the sea salts are taken they have 0.8 of 12.8, or 6.3%.
constexpr Found OCEAN_POOL[]{{"Water", 10, 0xFF5AB4FF},
                             {"Sea salts", 8, 0xFFBFEFFF},
                             {"Deuterium", 5, 0xFF5AB4FF},
                             {"Manganese nodules", 4, 0xFFB8C4D0},
                             {"Methane clathrates", 3, 0xFFFFD9A0},
                             {"Abyssal pearls", 0.8, 0xFFE88CFF}};
constexpr std::string_view OCEAN_OPEN[]{"One sea covers nearly everything, broken by a scatter of islands.",
                                        "Waves cross this planet without ever meeting a coast.",
                                        "Seen from orbit it is a drop of deep blue under white spirals.",
                                        "What land there is barely stands above the tide."};
constexpr std::string_view OCEAN_DETAIL[]{
    "The floor lies so deep that no light has ever reached it.",
    "Warm currents draw bright bands from pole to pole.",
    "A storm has circled the equator for longer than anyone has watched.",
    "Vents on the seabed keep whole valleys above freezing.", "At night each wave leaves a glowing wake."};

// Names aren't free text like the sentences: gather hands them to Materials::keyOf, so a reworded
// one may count as another material.
constexpr Found TERRAN_POOL[]{{"Fresh water", 10, 0xFF5AB4FF}, {"Fertile soil", 9, 0xFF9CC060},
                              {"Iron", 7, 0xFFB8C4D0},         {"Copper", 5, 0xFFE0905A},
                              {"Fossil fuels", 4, 0xFF8A7A6A}, {"Gold", 1.2, 0xFFFFD34A}};
constexpr std::string_view TERRAN_OPEN[]{
    "Continents, seas and drifting cloud: a world one could walk on without a suit.",
    "Green lowlands give way to forest, and forest to snow.",
    "Rain falls here, gathers in rivers and finds its way back to the sea.",
    "A mild world with a thick, breathable sky."};
constexpr std::string_view TERRAN_DETAIL[]{"Its mountains are young and still rising.",
                                           "A broad inland sea tempers the largest continent.",
                                           "The seasons are gentle, and the nights are never quite dark.",
                                           "Deep soil covers the plains where glaciers once lay.",
                                           "Ice holds both poles and feeds the great rivers each spring."};

constexpr Found ICE_POOL[]{{"Water ice", 10, 0xFFBFEFFF},
                           {"Nitrogen ice", 7, 0xFFD8E8FF},
                           {"Ammonia", 6, 0xFFFFD9A0},
                           {"Methane ice", 5, 0xFFA8D8E8},
                           {"Subsurface ocean", 2.5, 0xFF5AB4FF},
                           {"Cryo-crystals", 0.9, 0xFFE88CFF}};
constexpr std::string_view ICE_OPEN[]{"A shell of ice, smooth from afar and full of cracks up close.",
                                      "White from pole to pole, with blue shadows in every crack.",
                                      "Light falls here, and nearly all of it is sent back.",
                                      "Everything here that could freeze has done so."};
constexpr std::string_view ICE_DETAIL[]{"Dark lines show where the crust has split and healed again.",
                                        "Plumes rise from the south and fall back as new snow.",
                                        "Beneath the ice something liquid shifts with the tides.",
                                        "Glaciers of nitrogen creep down from the highlands.",
                                        "Sounds travel through the ice for hours."};

// Entries needn't be sorted, as gather walks them in list order. The last five weigh 25: a draw of
// 0.8 makes 20, which obsidian brings to 12, molten metals to 5, thorium to 2 and basalt to -4, so
// basalt is picked.
constexpr Found LAVA_POOL[]{{"Sulfur", 10, 0xFFF0E060},       {"Obsidian", 8, 0xFF6A5A7A},
                            {"Molten metals", 7, 0xFFFF8A4A}, {"Thorium", 3, 0xFF90FF90},
                            {"Basalt", 6, 0xFFA89888},        {"Diamonds", 1, 0xFFE88CFF}};
constexpr std::string_view LAVA_OPEN[]{"Black crust floats on a sea of glowing rock.",
                                       "The ground here is never older than a few years.",
                                       "Fire fountains light the night side from horizon to horizon.",
                                       "A young, angry world that hasn't finished cooling."};
constexpr std::string_view LAVA_DETAIL[]{"Rivers of lava drain into a basin that never fills.",
                                         "Sulfur frost paints the rims of the vents yellow.",
                                         "Plates of crust collide, tilt and sink within a single day.",
                                         "The rain is molten stone.",
                                         "Tides in the rock lift the ground by the height of a house."};

constexpr Found TOXIC_POOL[]{{"Sulfuric acid", 10, 0xFFC8E05A},  {"Carbon dioxide", 8, 0xFFD8D0B0},
                             {"Chlorine", 5, 0xFFB8F070},        {"Fluorite", 4, 0xFF9AA0FF},
                             {"Exotic polymers", 2, 0xFFFFA0E0}, {"Xenon", 1, 0xFFFFF0A0}};
constexpr std::string_view TOXIC_OPEN[]{
    "Yellow cloud hides the surface for good.", "The air is heavy, hot and eats metal.",
    "Acid rain falls and boils away before it lands.", "A world wrapped in its own poison."};
constexpr std::string_view TOXIC_DETAIL[]{"Under the clouds the light is the colour of old brass.",
                                          "The pressure at the ground would crush a ship's hull.",
                                          "High up, for a narrow band, it is almost pleasant.",
                                          "Crystals grow on the peaks where the vapours cool.",
                                          "The sky goes round faster than the ground."};

constexpr Found GAS_POOL[]{{"Hydrogen", 10, 0xFFFFD9A0},
                           {"Helium", 9, 0xFFFFF0D8},
                           {"Ammonia", 6, 0xFFE8D8B0},
                           {"Helium-3", 2.5, 0xFFFFF0A0},
                           {"Metallic hydrogen", 1.2, 0xFFB8C4D0},
                           {"Organic haze", 4, 0xFFE0A060}};
constexpr std::string_view GAS_OPEN[]{
    "A giant of hydrogen, striped by winds that blow in opposite directions.",
    "There is nothing here to stand on, only deeper cloud.",
    "Storms wider than whole worlds drift in its bands.",
    "It still gives off more heat than it gets, left over from its birth."};
constexpr std::string_view GAS_DETAIL[]{
    "Lightning flickers from one cloud deck to the next.", "Far below, the gas is pressed into a metal sea.",
    "Its magnetic field reaches out past the farthest moon.",
    "The pale zones are rising air, the dark belts sinking.", "Auroras crown both poles without a break."};

constexpr Found ICE_GIANT_POOL[]{{"Methane", 10, 0xFF7AD0E8},       {"Water", 8, 0xFF5AB4FF},
                                 {"Ammonia", 7, 0xFFFFD9A0},        {"Deuterium", 4, 0xFFBFEFFF},
                                 {"Diamond rain", 1.2, 0xFFE88CFF}, {"Hydrogen", 6, 0xFFFFE8C0}};
constexpr std::string_view ICE_GIANT_OPEN[]{
    "A calm, blue-green giant with a hot, slushy heart.",
    "Methane gives the haze its colour and hides all that moves below.",
    "Its seasons are longer than most lives.", "Quiet to look at, with winds that would strip a city."};
constexpr std::string_view ICE_GIANT_DETAIL[]{
    "Deep down, carbon is squeezed into diamonds that fall like hail.",
    "It rolls along its orbit on its side.", "White wisps of frozen methane race around the equator.",
    "The magnetic poles lie nowhere near the ends of its axis.",
    "A dark spot opens in the clouds, lasts some years and closes."};

// With five entries, three extras leave just one out, so comets differ more in amounts than in
// what they hold.
constexpr Found COMET_POOL[]{{"Water ice", 10, 0xFFBFEFFF},
                             {"Dust", 8, 0xFFA89888},
                             {"Carbon monoxide", 5, 0xFFD0E0FF},
                             {"Organics", 4, 0xFFE0A060},
                             {"Amino acids", 1, 0xFF7CFFB0}};
// Three openings, where the planets have four. The count is the bound of the draw, so a fourth
// line here would give existing comets other sentences.
constexpr std::string_view COMET_OPEN[]{"A mountain of dirty ice, left over from the system's birth.",
                                        "Loose rubble and frost, held together by very little.",
                                        "It spends most of its time in the dark and shines for a few weeks."};
constexpr std::string_view COMET_DETAIL[]{"Jets of gas push it about as the star warms it.",
                                          "Its surface is blacker than coal.",
                                          "Each pass costs it a few metres of ice."};

// For this kind write makes one more draw, from LIFE_KINDS, before the resources are drawn.
constexpr Found BIO_POOL[]{{"Biomass", 10, 0xFF7CFFB0},         {"Fresh water", 9, 0xFF5AB4FF},
                           {"Exotic flora", 7, 0xFF5AE0A0},     {"Rare enzymes", 4, 0xFFFFA0D0},
                           {"Medicinal spores", 3, 0xFFD0A0FF}, {"Living crystal", 0.8, 0xFFE88CFF}};
constexpr std::string_view BIO_OPEN[]{
    "A living world, teeming with life from pole to pole.",
    "Something grows on every shore, every slope and in every drop of water.",
    "The air smells of rain and of things no one has named.",
    "Life has remade this planet's sky, its soil and its seas."};
constexpr std::string_view BIO_DETAIL[]{"Whole forests turn to follow the sun.",
                                        "At dusk the coasts light up in slow waves of colour.",
                                        "Its seasons can be told from orbit by the colour of the land.",
                                        "Roots reach down to warm rock and never see a winter.",
                                        "Pollen drifts over the oceans in clouds of its own."};

// Three extras take this whole pool, and two leave one entry out.
constexpr Found RED_DWARF_POOL[]{{"Hydrogen", 10, 0xFFFF9A7A},
                                 {"Helium", 8, 0xFFFFE0C0},
                                 {"Flare energy", 4, 0xFFFF8A4A},
                                 {"Lithium", 2, 0xFFBFEFFF}};
constexpr std::string_view RED_DWARF_OPEN[]{"A small, cool star that burns its fuel drop by drop.",
                                            "Dim and red, and likely to outlive every other star in the sky.",
                                            "One of the galaxy's countless quiet embers."};
constexpr std::string_view RED_DWARF_DETAIL[]{
    "Now and then it throws off a flare that outshines the star itself.",
    "Its worlds must huddle close to stay warm.",
    "It stirs itself like a boiling pot, and so burns nearly all it has."};

constexpr Found MAIN_POOL[]{{"Hydrogen", 10, 0xFFFFD9A0},
                            {"Helium", 9, 0xFFFFF0D8},
                            {"Solar energy", 8, 0xFFFFF0A0},
                            {"Carbon", 3, 0xFF8A8A8A},
                            {"Oxygen", 3, 0xFF5AB4FF}};
constexpr std::string_view MAIN_OPEN[]{
    "A steady star in the middle of a long life.",
    "Hydrogen turns to helium in its core, as it has for billions of years.",
    "Warm, bright and even-tempered: a good star to have."};
constexpr std::string_view MAIN_DETAIL[]{"Dark spots cross its face and come back every few weeks.",
                                         "Loops of hot gas rise from its edge and fall again.",
                                         "Light made in its core takes ages to reach the surface.",
                                         "Its wind blows a bubble around all of its worlds."};

constexpr Found BLUE_GIANT_POOL[]{
    {"Hydrogen", 10, 0xFFB4CCFF}, {"Helium", 9, 0xFFE0E8FF}, {"Ultraviolet energy", 7, 0xFFC8A0FF},
    {"Oxygen", 4, 0xFF5AB4FF},    {"Neon", 3, 0xFFFF7A9A},   {"Silicon", 2, 0xFFA89888}};
constexpr std::string_view BLUE_GIANT_OPEN[]{
    "A blue giant, brilliant and wasteful.",
    "It pours out more light in a second than a small star does in a year.",
    "Born yesterday as stars go, and gone tomorrow."};
constexpr std::string_view BLUE_GIANT_DETAIL[]{"Its wind strips it of a world's weight of gas each year.",
                                               "When it dies, the whole galaxy will see it.",
                                               "Nothing near it keeps an atmosphere for long."};

constexpr Found WHITE_DWARF_POOL[]{{"Carbon", 10, 0xFF9A9A9A},
                                   {"Oxygen", 8, 0xFF5AB4FF},
                                   {"Degenerate matter", 6, 0xFFE8F0FF},
                                   {"Crystal core", 1.5, 0xFFE88CFF}};
constexpr std::string_view WHITE_DWARF_OPEN[]{"The bare core of a dead star, no larger than a planet.",
                                              "No fire is left in it, only heat that has nowhere to go."};
constexpr std::string_view WHITE_DWARF_DETAIL[]{"A spoonful of it would weigh as much as a truck.",
                                                "Its heart is slowly turning to crystal.",
                                                "The shell it threw off has long since blown away."};

constexpr Found NEUTRON_POOL[]{{"Neutronium", 10, 0xFFA0E8FF},
                               {"Heavy elements", 5, 0xFFFFD34A},
                               {"Radio pulses", 7, 0xFFFFF0A0},
                               {"r-process gold", 1.5, 0xFFFFD34A}};
constexpr std::string_view NEUTRON_OPEN[]{"A star's weight in a ball the size of a city.",
                                          "What a supernova left behind, spinning like a top."};
constexpr std::string_view NEUTRON_DETAIL[]{"Its beams sweep the sky with the regularity of a clock.",
                                            "The highest mountain on it is a few millimetres tall.",
                                            "Its crust cracks now and then, and the spin stumbles."};

// Serves the star alone. Planets around a magnetar keep the sentences and pool of their own type,
// and write adds a note to them.
constexpr Found MAGNETAR_POOL[]{{"Neutronium", 10, 0xFFC69CFF},
                                {"Magnetic flux", 8, 0xFFFFF0A0},
                                {"Gamma flashes", 4, 0xFFFF8A4A},
                                {"Heavy elements", 3, 0xFFFFD34A}};
constexpr std::string_view MAGNETAR_OPEN[]{
    "A magnetar: a neutron star with a magnetic field a thousand trillion times Earth's.",
    "Its field is strong enough to pull atoms into needles."};
constexpr std::string_view MAGNETAR_DETAIL[]{"A tremor in its crust can be felt across the galaxy.",
                                             "Ships with unshielded hulls don't come back from here.",
                                             "It will calm down in ten thousand years or so."};

// With three entries, gather cuts the extras to two, so Hawking radiation turns up in spite of its
// 0.6 of 7.6: it loses the first draw as a rule and is the only one left for the second.
constexpr Found BH_POOL[]{{"Accretion plasma", 10, 0xFFFF8A4A},
                          {"Rotational energy", 7, 0xFFB070FF},
                          {"Hawking radiation", 0.6, 0xFFFFF0A0}};
constexpr std::string_view BH_OPEN[]{"A black hole: gravity so strong that not even light escapes.",
                                     "A hole in the sky with the stars bent around its rim."};
constexpr std::string_view BH_DETAIL[]{"Gas heats to millions of degrees on its way in.",
                                       "Clocks near its edge all but stop.",
                                       "It was a star once, and a large one."};
// These lists are as long as those of the ordinary black hole, two openings and three details, and
// the pool is the same. One seed therefore gives the same resources and amounts for both kinds.
constexpr std::string_view SMBH_OPEN[]{
    "The supermassive black hole at the heart of the galaxy, as heavy as millions of suns.",
    "Everything in the galaxy turns about this dark point."};
constexpr std::string_view SMBH_DETAIL[]{"Stars race around it in years instead of ages.",
                                         "Two jets leave its poles at almost the speed of light.",
                                         "It has swallowed whole clusters and is still hungry."};

constexpr Found DEBRIS_POOL[]{{"Iron", 10, 0xFFB8C4D0},
                              {"Silicates", 9, 0xFFA89888},
                              {"Nickel", 5, 0xFFB8C4D0},
                              {"Rare metals", 1.5, 0xFFFFD34A}};
constexpr std::string_view DEBRIS_OPEN[]{"A shattered fragment from a violent collision.",
                                         "A tumbling piece of something that was once larger."};
constexpr std::string_view DEBRIS_DETAIL[]{"One side is smooth where it melted.",
                                           "Its edges are still sharp."};

// By planet type, then the kinds of stars.
enum StarKind { RED_DWARF = 11, MAIN_SEQUENCE, BLUE_GIANT, WHITE_DWARF, NEUTRON_STAR, MAGNETAR };
// The row number is the key: 0 to 10 are indexed straight by a body's type, so these rows must
// keep the order of the World types, and 11 to 16 by StarKind. A new planet type goes in before
// the red dwarf, and RED_DWARF has to move up with it.
constexpr std::array<Kind, 17> KINDS{{{ROCKY_POOL, ROCKY_OPEN, ROCKY_DETAIL},
                                      {DESERT_POOL, DESERT_OPEN, DESERT_DETAIL},
                                      {OCEAN_POOL, OCEAN_OPEN, OCEAN_DETAIL},
                                      {TERRAN_POOL, TERRAN_OPEN, TERRAN_DETAIL},
                                      {ICE_POOL, ICE_OPEN, ICE_DETAIL},
                                      {LAVA_POOL, LAVA_OPEN, LAVA_DETAIL},
                                      {TOXIC_POOL, TOXIC_OPEN, TOXIC_DETAIL},
                                      {GAS_POOL, GAS_OPEN, GAS_DETAIL},
                                      {ICE_GIANT_POOL, ICE_GIANT_OPEN, ICE_GIANT_DETAIL},
                                      {COMET_POOL, COMET_OPEN, COMET_DETAIL},
                                      {BIO_POOL, BIO_OPEN, BIO_DETAIL},
                                      {RED_DWARF_POOL, RED_DWARF_OPEN, RED_DWARF_DETAIL},
                                      {MAIN_POOL, MAIN_OPEN, MAIN_DETAIL},
                                      {BLUE_GIANT_POOL, BLUE_GIANT_OPEN, BLUE_GIANT_DETAIL},
                                      {WHITE_DWARF_POOL, WHITE_DWARF_OPEN, WHITE_DWARF_DETAIL},
                                      {NEUTRON_POOL, NEUTRON_OPEN, NEUTRON_DETAIL},
                                      {MAGNETAR_POOL, MAGNETAR_OPEN, MAGNETAR_DETAIL}}};
// Kept out of the table because flags on the body choose them, not its type.
constexpr Kind BLACK_HOLE{BH_POOL, BH_OPEN, BH_DETAIL}, SUPERMASSIVE{BH_POOL, SMBH_OPEN, SMBH_DETAIL},
    DEBRIS{DEBRIS_POOL, DEBRIS_OPEN, DEBRIS_DETAIL};

// Each one completes "Its dominant life: ...", which is why they start in lower case and have no
// full stop.
constexpr std::array<std::string_view, 10> LIFE_KINDS{"towering fungal forests",
                                                      "swimming filter-feeders the size of whales",
                                                      "crystalline, slow-growing plants",
                                                      "flocks of gliding, leaf-winged creatures",
                                                      "colonies of glowing microbes",
                                                      "six-legged grazers and their predators",
                                                      "floating gas-bag organisms",
                                                      "reefs built by shell-making polyps",
                                                      "carnivorous vines",
                                                      "burrowing, worm-like hives"};

// The order of the tests decides. A black hole is recognised before anything else, then stars by
// state and mass, and the type counts only for what is left. The result refers to a constant, so
// it stays valid.
const Kind& kindOf(const Body& b) {
  if (b.blackHole) return isSupermassive(b) ? SUPERMASSIVE : BLACK_HOLE;
  if (b.isStar) {
    // Body::WHITE_DWARF is a state of the star, while the bare WHITE_DWARF is this file's row 14.
    // The two enums share names but not numbers, so the prefix matters.
    if (b.starState == Body::WHITE_DWARF) return KINDS[WHITE_DWARF];
    if (b.starState == Body::NEUTRON_STAR) return KINDS[b.magnetar ? MAGNETAR : NEUTRON_STAR];
    // Dead stars have returned by now, so mass sorts only the burning ones: below 3500 a red
    // dwarf, from 3500 a main sequence star, and from exactly 40000 a blue giant.
    return KINDS[b.mass < 3500 ? RED_DWARF : b.mass >= 40000 ? BLUE_GIANT : MAIN_SEQUENCE];
  }
  // A small body is debris whatever its type says, except a comet, which has a row of its own.
  return b.small && b.type != World::COMET ? DEBRIS : KINDS[size_t(b.type)];
}

// Takes its index from the shared generator, so each call moves on all the draws after it.
std::string_view pick(Lines lines, Random& rng) { return lines[size_t(rng.nextInt(int32_t(lines.size())))]; }

// Draws in a fixed order: opening, detail, then the life of a living world. gather goes on with
// the same generator, so one more draw in here, or one fewer, would change the resources too. The
// notes on magnetars, moons and rings draw nothing and can be changed without that effect.
std::string write(const Body& b, const Kind& kind, Random& rng) {
  std::string text(pick(kind.open, rng));
  text += ' ';
  text += pick(kind.detail, rng);
  if (!b.isStar) {
    if (b.magnetar) text.append(" ").append(Magnetars::worldNote(b.type));
    if (b.type == World::BIO) {
      // Drawn before the name is looked at, so that Earth uses up the same draw as other living
      // worlds. Moved inside the test, it would make the resources depend on the name.
      const std::string_view life = pick(LIFE_KINDS, rng);
      if (b.name != "Earth") text.append(" Its dominant life: ").append(life).append(".");
    }
    if (b.moon) text += " It is a moon, bound to a larger world.";
  }
  // Outside the block above, so a ringed star gets this line as well.
  if (b.ringed) text += " Bright rings of ice and rock circle it.";
  return text;
}

// The pool's first resource is always there; two or three more by their weights.
std::vector<Res> gather(std::span<const Found> pool, Random& rng) {
  std::vector<Res> found;
  // The amount runs from 0.55 to 1, so the first resource is at least "Abundant": a draw of 0
  // gives 0.55 and one of 0.6 gives 0.82, which is "Rich". fma rounds once, where a plain product
  // and sum may round twice and differ in the last bit.
  found.push_back({std::string(pool[0].name), pool[0].color, std::fma(0.45f, rng.nextFloat(), 0.55f), {}});
  // One time in three there are three extras, otherwise two, but never more than the pool has
  // besides its first entry.
  const int extra = std::min(rng.nextInt(3) == 0 ? 3 : 2, int(pool.size()) - 1);
  // Bit i is set once entry i has been used, and bit 0 is set from the start for the first
  // resource. 32 bits allow pools of up to 32 entries; the longest has seven.
  uint32_t taken = 1;
  for (int n = 0; n < extra; ++n) {
    // Summed afresh each round over what is still free, so the odds always share out the whole of
    // what is left.
    double sum = 0;
    for (size_t i = 1; i < pool.size(); ++i) {
      if (!(taken >> i & 1)) sum += pool[i].weight;
    }
    double target = sum * rng.nextDouble();
    // 0 can stand for "none yet" because entry 0 is never up for drawing.
    size_t at = 0;
    // Each free entry takes its weight off the target, and the one that brings it to 0 or below is
    // picked. For a red dwarf the free weights are 8, 4 and 2: a draw of 0.7 makes 9.8, helium
    // leaves 1.8, and flare energy goes below 0. The used entries must be skipped before the
    // subtraction, as the sum left them out too.
    for (size_t i = 1; i < pool.size() && !at; ++i) {
      if (!(taken >> i & 1) && (target -= pool[i].weight) <= 0) at = i;
    }
    if (!at) break;  // rounding left a crumb behind the last one
    taken |= 1u << at;
    const Found& f = pool[at];
    // Each extra costs two draws, one for which and one for how much, in that order.
    const float u = rng.nextFloat();
    // The range is the most that the draw can add. Rare metals get the full range however low
    // their weight.
    const double range = Materials::keyOf(f.name) == Materials::RARE_METALS || f.weight >= 5 ? 1
                         : f.weight >= 2                                                     ? 0.75
                                                                                             : 0.5;
    // The 0.08 keeps a picked resource from coming out at nothing. With the full range a draw
    // above 0.92 would pass 1, hence the cap.
    found.push_back(
        {std::string(f.name), f.color, float(std::min(std::fma(range, double(u), 0.08), 1.0)), {}});
  }
  return found;
}

}  // namespace

// A label, where one is set, replaces the word altogether, whatever the amount. gather leaves it
// empty.
std::string Res::level() const {
  if (!label.empty()) return label;
  // Tested from the top down, each limit belonging to the higher word. The first resource's lowest
  // amount is exactly 0.55f, so with > in place of >= it could read "Moderate".
  return amount >= 0.8f ? "Rich" : amount >= 0.55f ? "Abundant" : amount >= 0.3f ? "Moderate" : "Trace";
}

// Depends on nothing but the body and its seed, so the same body gets the same text and resources
// each time. The key is only stored, for of to compare later.
Info build(const Body& body, std::string key) {
  // Multiplied as unsigned, where overflow simply wraps round; in a signed type it would be
  // undefined. Changing either number rewrites the lore of every body.
  Random rng(int64_t(uint64_t(body.seed) * 0x9E3779B97F4A7C15 + 17));
  const Kind& kind = kindOf(body);
  Info info;
  info.key = std::move(key);
  // Has to come before gather: both draw from the one generator, and the resources depend on where
  // the text left it.
  info.text = write(body, kind, rng);
  info.resources = gather(kind.pool, rng);
  return info;
}

// Writes the text too and throws it away, because the resources follow from the draws made for it.
// Calling gather alone on a fresh generator would give another list than of shows.
std::vector<Res> rolled(const Body& body) { return build(body).resources; }

// Builds the lore on first use and again when the key differs; otherwise it returns what the body
// already holds. The reference points into the body's own Info, so don't keep it past a later call
// that may replace it.
const Info& of(Body& body) {
  // Type name, star state and rings make up the key, so one for state 0 without rings ends in
  // "/0/false". A change to the body that shows in none of the three keeps the stored text.
  std::string key =
      body.typeName() + "/" + std::to_string(body.starState) + (body.ringed ? "/true" : "/false");
  // The test for null comes first, since a body without lore has no key to compare. The key is
  // moved only after the comparison and isn't used again here.
  if (!body.lore || body.lore->key != key) body.lore = std::make_shared<Info>(build(body, std::move(key)));
  return *body.lore;
}

}  // namespace Lore
