// What the galaxy map may show of a computer rival. A shared game can hide territories from its players, and
// show all of them to an operator.
#pragma once

#include "civ/rules/rivals/recon.h"
#include "civ/view/civ_view.h"

struct RivalSight {
  bool worlds = false;  // on charted systems
  bool everywhere = false;
  const Recon::Intel* intel = nullptr;

  static RivalSight of(const CivView& view, const Rival& rival) {
    const Session& session = *view.sim.session;
    if (rival.eliminated) return {};
    if (session.operatorView()) return {true, true};
    if (session.fog()) {
      const bool shown = Recon::botVisibleUnderFog(rival);
      return {shown, false, shown ? nullptr : Recon::activeBotIntel(view.civ(), rival)};
    }
    return {rival.met, false, rival.met ? Recon::activeBotIntel(view.civ(), rival) : nullptr};
  }
  bool shows(const CivView& view, int system) const {
    return worlds && view.civ().inGalaxy(system) &&
           (everywhere || view.sim.charted(view.galaxy().systems[size_t(system)]));
  }
};
