/*
 * Chooses and draws the small tile that stands for a technology. motifOf tries the craft that the
 * technology unlocks, then three technologies with a fixed picture, then word stems in the name,
 * and last the icon of the branch. draw lays down a tinted tile, puts the chosen motif on it and
 * dims it while the technology is closed. The tables by branch here are indexed with tech.branch,
 * so their order has to follow the branches.
 */
#include "civ/view/research/research_picture.h"

#include <algorithm>
#include <string>
#include <vector>

#include "civ/view/figures/craft_art.h"
#include "sandbox/sim_view.h"
#include "store/text.h"
#include "ui/line_art.h"
#include "ui/theme.h"

namespace {

using Motif = ResearchPicture::Motif;

// The heading is -36 degrees in radians, the same figure that opens the layer drawings below. The
// box is the number of drawing units across a tile: at 42 dp, one unit is about 1.9 dp.
constexpr float CRAFT_HEADING = -0.62831855f, CRAFT_BOX = 22;

// Stems that give a technology away, told by its name. The first that fits decides.
struct Stems {
  // Rows are tried from top to bottom and a stem may match anywhere in the name, so moving a row
  // can change pictures. "Solar Sail" gets the star, because "solar" stands in an earlier row than
  // "sail"; "AI Research" gets the chip before "research" can claim it for the flask.
  Icon::Id icon;
  std::string_view stems;
};
constexpr Stems STEMS[] = {
    {Icon::FLAG, "age"},
    {Icon::SPROUT,
     "crop,farm,food,soil,hydropon,aquacult,fertilis,pest,meat,nutrition,mycolog,drought,terrace"},
    {Icon::BOLD_PLUS, "medic,vaccin,health,pharma,sanitation,longevity,childcare,cloning,bionic"},
    {Icon::LEAF, "gene,bio,ecosys,xeno,uplift,panspermia,neural,consciousness,symbiot"},
    {Icon::SHIELD, "shield,harden,defenc,defens,shelter,faraday,sweeper,composite hull"},
    {Icon::BURST, "bombard,destabil,antimatter,strange matter,nuclear pulse"},
    {Icon::CHART, "logistic,supply,schedul"},
    {Icon::CHIP,
     "comput,software,artilect,station ai, ai ,ai research,avionics,data,mind,compiler,overclock,simulation,"
     "singularity,omniscience,information"},
    {Icon::BOOK, "universit,journal,review,academy,archive,education,patent,method,theory"},
    {Icon::FLASK,
     "lab,research,science,institut,grant,think tank,particle,experiment,field station,calibrat,safety,"
     "collaborat,tech transfer,unified,accelerat"},
    {Icon::STACK, "commerce,bank,account,guild,market,mint,futures,exchange,economy,scarcity,census"},
    {Icon::PICKAXE,
     "mining,mine,drill,ore,smelt,furnace,foundr,prospect,extraction,refin,isotope,assay,asteroid,starlift"},
    {Icon::GEAR, "automation,manufactur,factor,assembl,fabricat,robot,printing,replicat,recycl,truss,lean"},
    {Icon::SHOCKWAVE, "power,fusion grid,reactor,grid,supercond,zero-point,tidal power"},
    {Icon::WELL, "grav"},
    {Icon::GALAXY, "jump,gate,galactic,slipstream"},
    {Icon::CROSSHAIR,
     "autopilot,guidance,avoidance,hazard nav,docking,attitude,navigation,tracking,radar,vectoring"},
    {Icon::SYSTEM,
     "sensor,imaging,hyperspectral,subsurface,plume,telescope,observ,interfero,lens,survey,mapping,monitor,"
     "weather,storm,magnetosphere,tidal model"},
    {Icon::NOVA, "relay,signal,comm,network,booster"},
    {Icon::STAR, "stellar,star,dyson,matrioshka,solar,collector"},
    {Icon::PLANET, "terraform,climate,planetary,ocean"},
    {Icon::DOME,
     "habitat,dome,arcolog,urban,housing,megacit,city,rotation,spin,berth,torus,ringworld,modular,deep hab"},
    {Icon::FLING, "elevator,skyhook,mass driver,launch,antigravity,catapult"},
    {Icon::BRAKE, "aerobrak,damper"},
    {Icon::MOON, "cryo-sleep,dormant"},
    {Icon::WIND, "sail,beamed,plasma"},
    {Icon::ROCKET,
     "rocket,engine,thruster,drive,torch,turbopump,stag,methalox,propul,fairing,cryogenic,propellant,refuel,"
     "heavy lift"},
};
// The last resort of motifOf, for names that fit no stem.
constexpr std::array<Icon::Id, CivRules::Tech::BRANCHES> BRANCH_ICONS{
    Icon::ROCKET, Icon::SATELLITE, Icon::ORBIT, Icon::GEAR, Icon::LEAF, Icon::FLASK};

// A picture of several colours, back to front.
struct Layer {
  LineArt art;
  Argb color;
};
// The drawings are built on the first call and kept, so the returned reference stays valid. Any
// motif but the tug yields the warship; draw asks for these two alone.
const std::vector<Layer>& layersOf(Motif::Of motif) {
  static const std::vector<Layer> WARSHIP{
      {"t -36 d -6.5 0 3", 0x5566C8FF},
      {"t -36 f M 8 0 L 2 -2.6 L -6 -2.2 L -6 2.2 L 2 2.6 Z ;", 0xFFC8D4E4},
      {"t -36 d 1 -1 .9 d -2.5 1 .9", 0xFF5A6A80},
      {"t -36 d -6.3 0 1", 0xFFFFFFFF},
  };
  static const std::vector<Layer> TUG{
      {"t -36 d -5 0 3", 0x55FFB066},
      {"t -36 B -4.5 -2.4 2.5 2.4 1", 0xFFE0B070},
      {"t -36 w 1 1.1 l 2.5 -1.8 6 -2.8 l 2.5 1.8 6 2.8", 0xFFC8D4E4},
  };
  return motif == Motif::TUG ? TUG : WARSHIP;
}

// A craft counts as unlocked by its own technology and by all others of the same family, so the
// levels of a family share one picture. A negative entry in KIND_TECH belongs to no technology,
// and a negative family to no family, which is why two technologies without one do not match.
bool unlocks(const CivRules::Tech& tech, int kind) {
  const int by = CivRules::KIND_TECH[size_t(kind)];
  if (by < 0) return false;
  const int family = CivRules::FAM_OF[size_t(tech.id)];
  return by == tech.id || (family >= 0 && CivRules::FAM_OF[size_t(by)] == family);
}

}  // namespace

const std::array<Argb, CivRules::Tech::BRANCHES> ResearchPicture::TINTS{0xFFFFC857, 0xFF66C8FF, 0xFFB79CFF,
                                                                        0xFFFFA45C, 0xFF5BE37D, 0xFF8AB4FF};

Motif ResearchPicture::motifOf(const CivRules::Tech& tech) {
  // Starts at 1, so kind 0 gives no picture. Where several kinds fit, the lowest number wins.
  for (int kind = 1; kind < int(CivRules::KIND_TECH.size()); ++kind) {
    if (unlocks(tech, kind)) return {Motif::CRAFT, kind};
  }
  if (tech.id == CivRules::Tech::WARSHIPS) return {Motif::WARSHIP};
  if (tech.id == CivRules::Tech::ORBITAL_TUGS) return {Motif::TUG};
  if (tech.id == CivRules::Tech::LIVING_SHIPS) return {Motif::CRAFT, CivRules::COLONY_STARSHIP};

  const int family = CivRules::FAM_OF[size_t(tech.id)];
  // Blanks around it, so that a stem can ask for a whole word.
  std::string name = " ";
  // The family's name replaces the technology's own, which gives its levels the same icon.
  name.append(family < 0 ? tech.name : CivRules::FAM_NAME[size_t(family)]).append(" ");
  // The stems are in lower case. Only A to Z are shifted ('A' is 65, 'a' is 97); other bytes, such
  // as those of accented letters in UTF-8, pass unchanged.
  std::ranges::transform(name, name.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
  for (const auto& [icon, stems] : STEMS) {
    for (const std::string_view stem : splitText(stems, ",", SIZE_MAX)) {
      if (name.find(stem) != std::string::npos) return {Motif::ICON, icon};
    }
  }
  return {Motif::ICON, BRANCH_ICONS[size_t(tech.branch)]};
}

void ResearchPicture::draw(SimView& sim, Canvas& canvas, const CivRules::Tech& tech, State state, float x,
                           float y, float size) {
  const float dp = sim.density, half = size / 2, radius = 10 * dp;
  // Once known, the branch's tint gives way to the common colour for good news.
  const Argb tint = state == KNOWN ? Tone::GOOD : TINTS[size_t(tech.branch)];
  const int alpha = state == CLOSED ? 128 : 255;
  const RectF tile(x - half, y - half, x + half, y + half);
  sim.fillPaint.color = Color::withAlpha(tint, 0x22);
  canvas.drawRoundRect(tile, radius, radius, sim.fillPaint);
  sim.outline(canvas, tile, Color::withAlpha(tint, 0x55), radius, dp);

  const Motif motif = motifOf(tech);
  if (motif.of == Motif::ICON) {
    // An icon is dimmed by its alpha alone; returning here skips the clip and the veil below.
    sim.icons.draw(canvas, Icon::Id(motif.number), Color::withAlpha(tint, alpha), x, y, 0.3f * size);
    return;
  }
  canvas.save();
  canvas.clipRect(tile);
  // Pixels to a drawing unit. The pen takes it as it is, while CraftArt is given it with the
  // density divided out: a tile of 84 pixels at density 2 makes 3.82 for the pen and 1.91 for
  // CraftArt.
  const float unit = size / CRAFT_BOX;
  if (motif.of == Motif::CRAFT) {
    CraftArt(sim).draw(canvas, motif.number, false, x, y, CRAFT_HEADING, 0, unit / dp);
  } else {
    Pen pen;
    for (const auto& [art, color] : layersOf(motif.of)) {
      // Multiplies the layer's own alpha with that of the state, so glows stay fainter than hulls:
      // in a closed tile 85 becomes 42 and 255 becomes 128.
      pen.draw(canvas, art, Color::withAlpha(color, Color::alpha(color) * alpha / 255), x, y, unit);
    }
  }
  canvas.restore();
  // CraftArt is passed no alpha, so a dark veil does the dimming. It comes after restore, so that
  // the tile's clip no longer applies and the veil keeps its rounded corners.
  if (state == CLOSED) {
    sim.fillPaint.color = 0x66101420;
    canvas.drawRoundRect(tile, radius, radius, sim.fillPaint);
  }
}
