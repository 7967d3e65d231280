/*
 * Works out softened inverse-square pulls, between bodies pair by pair and from one source on many
 * particles. A PairSweep is cleared, filled by add in the order of the bodies, then swept, which
 * adds to its accelerations and lists the pairs within reach. Callers reach both sums through a
 * table of functions, chosen once for the processor.
 */
#include "sandbox/scene/gravity.h"

#include <cmath>

#include "sandbox/scene/scene.h"

namespace {

void sweepPairs(PairSweep& s) {
  const double *x = s.x.data(), *y = s.y.data(), *mass = s.mass.data(), *reach = s.reach.data();
  double *ax = s.ax.data(), *ay = s.ay.data();
  for (size_t i = 0; i < s.count; ++i) {
    const double* partner = s.partner[s.kind[i]].data();
    const size_t end = s.partnersEnd[s.kind[i]];
    double sumX = ax[i], sumY = ay[i];
    for (size_t j = i + 1; j < end; ++j) {
      if (partner[j] == 0) continue;
      const double dx = x[j] - x[i], dy = y[j] - y[i];
      const double s2 = dx * dx + dy * dy + Scene::SOFTENING2, q = 1 / (s2 * std::sqrt(s2));
      const double pull = mass[j] * q, recoil = mass[i] * q, both = reach[i] + reach[j];
      sumX += dx * pull;
      sumY += dy * pull;
      // Each pair is visited once, so j gets its opposite share here; the partner table must
      // therefore be symmetrical.
      ax[j] -= dx * recoil;
      ay[j] -= dy * recoil;
      if (s2 < both * both) s.near.emplace_back(i, j);
    }
    ax[i] = sumX;
    ay[i] = sumY;
  }
}

void pullParticles(const Pull& pull, Particles& p) {
  for (size_t i = 0; i < size_t(p.count); ++i) {
    const float dx = pull.x - p.x[i], dy = pull.y - p.y[i];
    const float s2 = dx * dx + dy * dy + pull.softening2, q = pull.mass / (s2 * std::sqrt(s2));
    p.ax[i] += dx * q;
    p.ay[i] += dy * q;
    if (s2 < pull.radius2) p.life[i] = 0;
  }
}

}  // namespace

const GravityKernels PLAIN_GRAVITY{sweepPairs, pullParticles};

const GravityKernels& gravityKernels() {
  static const GravityKernels& fastest = laneGravity() ? *laneGravity() : PLAIN_GRAVITY;
  return fastest;
}

void PairSweep::clear(size_t bodies) {
  count = 0;
  near.clear();
  partnersEnd = {};
  // The spare places are idle and zero, so a kernel may read and write whole lanes past the last
  // body.
  const size_t room = bodies + LANES;
  kind.assign(room, IDLE);
  for (auto* lane : {&x, &y, &mass, &reach, &ax, &ay}) lane->assign(room, 0);
  for (auto& lane : partner) lane.assign(room, 0);
}

void PairSweep::add(Kind bodyKind, double bodyX, double bodyY, double bodyMass, double bodyReach) {
  // Entries left out are false: small bodies pair only with large ones.
  static constexpr bool PARTNERS[KINDS][KINDS]{{true, true, true}, {true, true}, {true}};
  const size_t at = count++;
  // An idle body still uses up its place, so indices keep matching the list of bodies.
  if (bodyKind == IDLE) return;
  kind[at] = bodyKind;
  x[at] = bodyX;
  y[at] = bodyY;
  mass[at] = bodyMass;
  reach[at] = bodyReach;
  for (size_t other = 0; other < KINDS; ++other) {
    if (!PARTNERS[other][bodyKind]) continue;
    partner[other][at] = 1;
    partnersEnd[other] = at + 1;
  }
}
