// Burns of craft in flight.
#include <algorithm>
#include <cmath>

#include "civ/view/civ_view.h"
#include "civ/view/flight/craft_texts.h"
#include "civ/view/launch/aim.h"
#include "ui/sfx.h"

using PanelTexts::dv;
using PanelTexts::dvNeeded;

namespace {

// In dv. brake tests against it twice: once for what the craft can spend, and once more after the
// search for a safe burn, which may have shrunk it to zero.
constexpr double LEAST_BURN = 0.005;

void flash(Scene& scene, const Body& body, const CraftRec& craft) {
  scene.addFx(0xFFFFB060, false, body.x, body.y, 0.3, 0.3f, craft.live.lock());
}

}  // namespace

void Aim::burn() {
  const Civ::CraftPtr craft = burnBody && burnBody->alive ? burnBody->craft.lock() : nullptr;
  if (!craft) return cancel();
  // A pull under 3% of power counts as none: nothing is spent and the aim stays open.
  if (rawPower() < 0.03) return;
  Body& body = *burnBody;
  const Start start = burnStart(body);
  if (view.flight->atMouth(*craft) && view.flight->driftsToPark(start.state))
    return view.say("Too weak to leave the wormhole mouth · pull farther, or tap Leave mouth");
  craft->destName.clear();
  // A craft placed at a named world now counts as leaving that world; otherwise it keeps the body
  // it was launched from.
  view.flight->setOrigin(*craft, craft->placed && !craft->world.empty() ? craft->world : craft->launchBody);
  view.flight->unrail(body);
  body.vx = start.state.vx;
  body.vy = start.state.vy;
  craft->dv = std::max(craft->dv - start.dv, 0.0);
  flash(view.sim.scene, body, *craft);
  view.say(craft->name + " burned " + dv(start.dv) + " dv · " + dv(craft->dv) + " left");
  Sfx::play(Sfx::BURN);
  view.sim.session->craftChanged(craft->name, false);
}

// Works in the host's frame and keeps the sense of rotation the craft already has. With host mass
// 4 and r = 1 the speed is sqrt(4 / 1) = 2; at (1, 0) turning with positive spin the craft needs
// (0, 2), so one moving at (0, 1.5) pays 0.5.
void Aim::circularize(Body& body) {
  const Civ::CraftPtr craft = body.craft.lock();
  const BodyPtr host = view.flight->holderAt(body.x, body.y);
  if (!craft || !host) return;
  const FlightState s = FlightState::of(body) - FlightState::of(*host);
  const double r = s.distance(), speed = (s.spin() >= 0 ? 1 : -1) * std::sqrt(host->mass / r);
  const double vx = -speed * s.y / r, vy = speed * s.x / r, cost = std::hypot(vx - s.vx, vy - s.vy);
  if (r < Flight::safeHeight(*host)) return view.say("Too low to circularize around " + host->name);
  // The tiny allowance lets a burn through that costs exactly what is left despite rounding; the
  // clamp below then keeps dv from going negative.
  if (cost > craft->dv + 1e-9)
    return view.say("Need " + dvNeeded(cost) + " dv to circularize, " + dv(craft->dv) + " left");
  view.flight->unrail(body);
  body.vx = host->vx + vx;
  body.vy = host->vy + vy;
  craft->dv = std::max(craft->dv - cost, 0.0);
  view.say("Circular orbit around " + host->name + " · used " + dv(cost) + " dv");
  view.sim.session->craftChanged(craft->name, false);
}

void Aim::brake(Body& body) {
  const Civ::CraftPtr craft = body.craft.lock();
  const BodyPtr host = view.flight->holderAt(body.x, body.y);
  if (!craft) return;
  if (!host) return view.say("Nothing nearby to slow down against");
  const FlightState s = FlightState::of(body) - FlightState::of(*host);
  const double speed = s.speed();
  if (speed < 1e-6) return;
  double burn = std::min({craft->dv, burnCap(), 0.12 * speed});
  if (burn < LEAST_BURN) return view.say("No dv left to brake · " + dv(craft->dv));

  Orbit after;
  // Shortens the velocity without turning it: at speed 2 a burn of 0.24 leaves a factor of 0.88.
  // As a side effect it overwrites after, which then describes the orbit of the latest call.
  const auto braked = [&](double by) {
    const double left = 1 - by / speed;
    const FlightState slower{s.x, s.y, s.vx * left, s.vy * left};
    after.elements(slower, host->mass);
    return slower;
  };
  const double lowest = 1.05 * Flight::safeHeight(*host);
  // An unbound path passes at any height, so a craft that is still escaping isn't held back here.
  const auto tooLow = [&](double by) {
    braked(by);
    return after.bound && after.peri < lowest;
  };
  // Bisection: burn stays too strong and enough stays acceptable while 30 halvings close the gap.
  // If even the present orbit is too low, enough stays 0 and the check below refuses the burn.
  if (tooLow(burn)) {
    double enough = 0;
    for (int i = 0; i < 30; ++i) {
      const double middle = (enough + burn) / 2;
      (tooLow(middle) ? burn : enough) = middle;
    }
    burn = enough;
  }
  if (burn < LEAST_BURN) {
    // A burn of zero puts the present orbit back into after, so the message is chosen by where the
    // craft is now and not by the last trial.
    braked(0);
    return view.say(after.peri < Flight::safeHeight(*host)
                        ? "Too low around " + host->name + " to brake · use Burn along its motion to climb"
                        : "Already at the lowest safe orbit around " + host->name +
                              " · use Burn to go lower");
  }

  // The call to braked here also leaves after matching the burn really made, which the closing
  // message reads.
  view.flight->unrail(body);
  (FlightState::of(*host) + braked(burn)).apply(body);
  craft->dv -= burn;
  view.sim.session->craftChanged(craft->name, false);
  flash(view.sim.scene, body, *craft);
  const std::string left = " · " + dv(craft->dv) + " left",
                    what = craft->name + " braked " + dv(burn) + " dv · ";
  view.say(after.bound ? what + "orbit " + Civ::fmt(after.peri) + "–" + Civ::fmt(after.apo) + " around " +
                             host->name + left
                       : what + "still escaping " + host->name + left);
}
