/*
 * Draws a clash between a vessel and its attacker as a short scene that is a function of the
 * seconds since it began. Battle keeps what has to stay the same throughout: the clash, a copy of
 * the vessel and the bearing of the attacker. For each frame a new Painter works out where
 * everyone is at that moment, then draws the layers. Nothing is carried from one frame to the
 * next, so chance has to come from the clash's id.
 */
#include "civ/view/figures/battle.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "civ/rules/fleet/ship_parts.h"
#include "civ/view/figures/weapon_fire.h"
#include "ui/theme.h"

namespace {

constexpr float PI = std::numbers::pi_v<float>;
constexpr Argb OURS = 0xFF66C8FF, LOST = Tone::BAD;

// When things happen, in seconds.
constexpr float PLUNDER = 1.3f, ROCK_HITS = 1.8f, VESSEL_DIES = 2.05f, FLIGHT = 2.2f, RAIDER_DIES = 2.25f,
                DECIDED = 2.4f, PLUNDERED = 2.6f, FADE = 2.9f;

// Eases from 0 to 1 and clamps outside, so callers can pass t minus a start time unchecked: 0
// before it, 1 from a second after it. smooth(0.25) is about 0.16.
float smooth(float x) {
  x = std::clamp(x, 0.0f, 1.0f);
  return x * x * (3 - 2 * x);
}
float angleOf(Vec2 v) { return std::atan2(v.y, v.x); }
float length(Vec2 v) { return std::hypot(v.x, v.y); }

// The same seed in every frame, or explosions would flicker. The id is widened before the product,
// which could overflow an int.
Random diceOf(const Clash& clash) { return Random(int64_t(clash.id) * 7919); }

// A copy, so the battle can go on showing a vessel that the civilization no longer has. One that
// is not found by name gets a bare vessel of its kind, and without a kind nothing is returned and
// drawVessel makes do with a dot.
std::optional<Vessel> copyOf(const Civ& civ, const Clash& clash) {
  const auto known = std::ranges::find(civ.vessels, clash.vessel, &Vessel::name);
  if (!clash.vessel.empty() && known != civ.vessels.end()) return *known;
  if (clash.vesselKind < 0) return {};
  Vessel stranger;
  stranger.kind = clash.vesselKind;
  return stranger;
}

// One frame of a battle: first its places, then the layers from back to front.
class Painter {
 public:
  Painter(const Battle& battle, Canvas& canvas, ShipArt& art, float dp, const Battle::Stage& stage, float t)
      : battle(battle),
        clash(battle.clash),
        canvas(canvas),
        art(art),
        weapons(canvas, dp),
        dp(dp),
        t(t),
        spot(stage.vessel),
        way(Vec2::polar(battle.bearing)),
        gone(rock() || is(Clash::DESTROYED) ? 0 : smooth(t - DECIDED)),
        fade(1 - smooth(2 * (t - FADE))),
        enemy(clash.cause == Clash::BY_ENEMY ? clash.color | 0xFF000000
              : rock()                       ? 0xFFB8A890
                                             : LOST),
        cargo(clash.vesselKind < 0 ? 0xFFFFC857 : ShipArt::cargoColor(clash.vesselKind)) {
    // A rock closes in from 90 dp to 0 between 0.2 and 1.8 seconds, just when ROCK_HITS. A ship
    // comes from about 112 dp to 62 in the first half second and stays there until it withdraws.
    const float near = rock() ? 90 * (1 - smooth((t - 0.2f) / 1.6f)) : 62 * (1.8f - 0.8f * smooth(2 * t));
    attacker = spot + way * (dp * (near + 120 * gone));
    // The order matters: a seized vessel is placed by the attacker, and guns and escorts are
    // placed by the vessel.
    vessel = vesselPlace();
    placeGuns(stage.platforms);
  }

  void draw() {
    drawEscorts();
    fire();
    if (is(Clash::PLUNDERED) && t > PLUNDER && t < PLUNDERED) drawPlunder();
    // A lost vessel stays for 0.05 seconds after its explosion starts, so that the blast covers
    // its disappearance.
    if (!is(Clash::LOST) || t <= VESSEL_DIES + 0.05f) drawVessel();
    if (is(Clash::LOST)) weapons.blast(vessel, t - VESSEL_DIES, cargo, 1, diceOf(clash));
    if (is(Clash::STRUCK)) weapons.blast(vessel, t - ROCK_HITS, 0xFFE8D8C0, 0.55f, diceOf(clash));
    rock() ? drawRock() : drawAttacker();
    if (is(Clash::DESTROYED)) weapons.blast(attacker, t - RAIDER_DIES, enemy, 1.3f, diceOf(clash));
    drawCaption();
  }

 private:
  bool is(int outcome) const { return clash.outcome == outcome; }
  bool rock() const { return clash.cause == Clash::BY_ROCK; }

  Vec2 vesselPlace() const {
    Vec2 at = spot;
    // The swaying is for a vessel without any guns on its side, and stops when the fight is
    // decided.
    if (clash.guns.empty() && t > 0.5f && t < DECIDED && !rock())  // all that it can do is dodge
      at = at + Vec2{4 * std::sin(9 * t), 3 * std::cos(7 * t)} * dp;
    if (is(Clash::GOT_AWAY)) at = at - way * (110 * dp * smooth(t - FLIGHT));
    // Drawn to a point 16 dp short of the attacker and then along with it, as the target moves
    // with the withdrawing ship.
    if (is(Clash::SEIZED)) at = at + (attacker - way * (16 * dp) - at) * smooth(t - DECIDED);
    return at;
  }

  // Platforms where they are, the vessel's own gun on it, escorts around it.
  void placeGuns(std::span<const Vec2> platforms) {
    // Fills guns in step with clash.guns, one place for each entry; drawEscorts and fire use one
    // index for both.
    size_t platform = 0;
    int escorts = 0;
    for (size_t i = 0; i < clash.guns.size(); ++i) {
      if (clash.guns[i] == Clash::PLATFORM) {
        // If the stage gives fewer platforms than took part, the rest stand behind the vessel, 12
        // dp apart.
        const Vec2 behind = spot - way * (70 * dp) + Vec2{12 * dp * float(platform), 0};
        guns.push_back(platform < platforms.size() ? platforms[platform] : behind);
        ++platform;
      } else if (i == 0 && clash.armed) {
        guns.push_back(vessel);
      } else {
        // Escorts alternate between both sides and fall back toward the rear: 0.55, -0.7, then
        // 0.85 of PI from the attacker's bearing.
        const float side = escorts % 2 ? -1 : 1;
        const float angle = battle.bearing + side * (0.55f + 0.15f * float(escorts)) * PI;
        guns.push_back(vessel + Vec2::polar(angle, 15 * dp));
        ++escorts;
      }
    }
  }
  // Has to agree with the cases in placeGuns: the first gun is the vessel's own only if it is
  // armed and that gun is no platform.
  bool escort(size_t gun) const { return clash.guns[gun] != Clash::PLATFORM && !(gun == 0 && clash.armed); }

  // Fades the drawing as a whole through a layer, so overlapping parts do not show through each
  // other. The layer covers 60 dp around the place, which a drawing has to fit into; at nearly
  // full opacity it is skipped.
  template <class Draw>
  void faint(Vec2 at, float opacity, Draw&& draw) {
    const int alpha = int(255 * std::clamp(opacity, 0.0f, 1.0f));
    const float reach = 60 * dp;
    const bool layer = alpha < 250;
    if (layer) canvas.saveLayerAlpha({at.x - reach, at.y - reach, at.x + reach, at.y + reach}, alpha);
    draw();
    if (layer) canvas.restore();
  }

  void drawEscorts() {
    for (size_t i = 0; i < guns.size(); ++i) {
      if (!escort(i)) continue;
      const Vec2 at = guns[i];
      const float aim = angleOf(attacker - at);
      const ShipLook look{.role = Vessel::ESCORT, .weapon = clash.guns[i], .accent = OURS, .aim = aim};
      faint(at, fade, [&] {
        art.draw(canvas, look, {at.x, at.y, aim, art.scaleOnScreen(at.x, at.y)}, double(i) + t);
      });
    }
  }

  // Gun by gun, each a little later than the one before.
  void fire() {
    // Shooting at a rock ends just before it hits, and at a doomed raider when it explodes.
    const float end = rock() ? 1.75f : is(Clash::DESTROYED) ? RAIDER_DIES : 2.35f;
    for (size_t i = 0; i < guns.size(); ++i) {
      const WeaponFire::Salvo salvo{guns[i], attacker, 0.5f, end};
      // Each gun has its own clock, 0.23 seconds behind the previous one: the third starts 0.46
      // seconds late.
      const float own = t - 0.23f * float(i);
      const int weapon = clash.guns[i];
      // Tested before the rock, so platforms fire their double rail shots at anything, while every
      // other gun turns to point defence against a rock.
      if (weapon == Clash::PLATFORM) {
        weapons.rail(salvo, own, 0xFFFFC98A, 2.6f);
        weapons.rail(salvo, own - 0.12f, 0xFFFFC98A, 2.6f);
      } else if (weapon == Weapon::POINT_DEFENCE || rock()) {
        weapons.pointDefence(salvo, own);
      } else if (weapon == Weapon::MISSILES) {
        weapons.missiles(salvo, own, int(i));
      } else if (weapon == Weapon::RAILGUN) {
        weapons.rail({guns[i], attacker, 0.55f, end}, own, 0xFFCFF6FF, 1.6f);
      }
    }
    // A rock does not shoot back, and a destroyed attacker falls silent when it vanishes. Against
    // a vessel that is lost, the fire ends at 2 seconds, just before it explodes.
    if (rock() || (is(Clash::DESTROYED) && t > RAIDER_DIES + 0.05f)) return;
    weapons.plasma({attacker, vessel, 0.55f, is(Clash::LOST) ? 2 : 2.3f}, t, enemy,
                   clash.cause == Clash::BY_ENEMY);
  }

  // Its cargo goes over to the raider.
  void drawPlunder() {
    const Vec2 over = attacker - vessel;
    const float distance = length(over);
    if (distance <= 0) return;
    Paint paint(0xAAFF8A80);
    paint.strokeWidth = 1.2f * dp;
    paint.style = Paint::STROKE;
    paint.setDash(6 * dp, 6 * dp);
    canvas.drawLine(vessel.x, vessel.y, attacker.x, attacker.y, paint);
    for (const float start : {0.0f, 0.25f, 0.5f, 0.75f}) {
      // Only the fraction counts, so the four pods follow each other in a loop: at t = 1.8 the one
      // that started at 0.5 is at 1.2, which is 0.2 of the way.
      const float way = 1.4f * (t - PLUNDER) + start;
      const Vec2 pod = vessel + over * (way - std::floor(way));
      canvas.drawCircle(pod.x, pod.y, 1.8f * dp, Paint(cargo));
    }
  }

  void drawVessel() {
    const bool robbed = is(Clash::PLUNDERED) && t > DECIDED, taken = is(Clash::SEIZED) && t > DECIDED;
    const float opacity = fade * (robbed || (is(Clash::STRUCK) && t > ROCK_HITS) ? 0.56f : 1);
    if (!battle.vessel) {
      const Paint dot(Color::withAlpha(taken ? LOST : cargo, int(255 * opacity)));
      canvas.drawCircle(vessel.x, vessel.y, 2.2f * dp, dot);
      return;
    }
    const Vessel& v = *battle.vessel;
    const float aim = angleOf(attacker - vessel);
    const ShipLook look{.role = v.kind,
                        .hull = v.hull,
                        .drive = v.drive == Drive::AUTOMATIC ? v.driveUsed : v.drive,
                        .weapon = v.weapon,
                        .accent = taken ? LOST : OURS,
                        .cargo = taken ? LOST : cargo,
                        .load = robbed ? 0.0f : 1.0f,
                        .aim = aim};
    // Lies at an angle to its attacker during the fight, and turns its back on it once it flees.
    const float heading = is(Clash::GOT_AWAY) && t > FLIGHT ? angleOf(way * -1) : aim + 1.2f;
    faint(vessel, opacity, [&] {
      art.draw(canvas, look, {vessel.x, vessel.y, heading, art.scaleOnScreen(vessel.x, vessel.y)}, t);
    });
  }

  void drawAttacker() {
    if (is(Clash::DESTROYED) && t >= RAIDER_DIES + 0.05f) return;
    // Turns around when a fifth of the withdrawal is done, about 0.3 seconds after the decision.
    const float heading = angleOf(vessel - attacker) + (gone > 0.2f ? PI : 0);
    const ShipPlace place{attacker.x, attacker.y, heading, art.hostileScale(attacker.x, attacker.y)};
    const float opacity = fade * (1 - 0.6f * gone);
    clash.cause == Clash::BY_ENEMY ? art.drawRival(canvas, enemy, place, opacity)
                                   : art.drawRaider(canvas, enemy, place, opacity);
  }

  void drawRock() {
    constexpr int CORNERS = 7;
    if (t >= ROCK_HITS + 0.05f) return;
    Path path;
    for (int m = 0; m < CORNERS; ++m) {
      // The corners' sizes come from the id, so the rock keeps its ragged shape while it turns.
      const float size = 4 + 0.32f * float((clash.id * 7919LL + 37 * m) % 5);
      const Vec2 p = attacker + Vec2::polar(2 * t + 2 * PI * float(m) / CORNERS, size * dp);
      m ? path.lineTo(p.x, p.y) : path.moveTo(p.x, p.y);
    }
    path.close();
    canvas.drawPath(path, Paint(0xFF8C8070));
  }

  void drawCaption() {
    if (t <= 1) return;
    const bool won = is(Clash::DESTROYED) || is(Clash::DRIVEN_OFF) || is(Clash::TURNED_BACK);
    Paint text(Color::withAlpha(won ? 0x9BE89B : 0xFF9A8A, int(221 * fade * smooth((t - 1) / 0.4f))));
    text.textAlign = Paint::CENTER;
    text.textSize = 9.5f * dp;
    const std::string words(Clash::words(clash.outcome));
    canvas.drawText(clash.vessel.empty() ? words : clash.vessel + " · " + words, spot.x, spot.y + 26 * dp,
                    text);
  }

  // Members are initialized in this order: clash has to stand before gone and enemy, whose
  // initializers call rock() or is().
  const Battle& battle;
  const Clash& clash;
  Canvas& canvas;
  ShipArt& art;
  WeaponFire weapons;
  const float dp, t;
  const Vec2 spot, way;    // where the fight is, and which way the attacker is
  const float gone, fade;  // how far the attacker has withdrawn; how visible everything is
  const Argb enemy, cargo;
  Vec2 attacker, vessel;
  std::vector<Vec2> guns;
};

}  // namespace

// An ambush within 4 dp gives no usable direction, so the bearing is then a random one that stays
// the same for this clash.
Battle::Battle(const Civ& civ, const Clash& clash, Vec2 toAmbush, float dp)
    : clash(clash),
      vessel(copyOf(civ, clash)),
      bearing(length(toAmbush) < 4 * dp ? float(2 * std::numbers::pi * diceOf(clash).nextDouble())
                                        : angleOf(toAmbush)) {}

void Battle::draw(Canvas& canvas, ShipArt& art, float dp, const Stage& stage, float seconds) const {
  Painter(*this, canvas, art, dp, stage, seconds).draw();
}
