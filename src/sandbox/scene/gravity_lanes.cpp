// The same sums with AVX2. Only these functions are built for it, and never with fused products: the bits
// must be those of the plain form.
#include "sandbox/scene/gravity.h"

#ifdef __x86_64__

#include <immintrin.h>

#include <bit>

#include "sandbox/scene/scene.h"

namespace {

// Takes four partners j at a time for each body i. Every sum and product has the same operands in
// the same grouping as in the plain form, because rounding depends on it.
[[gnu::target("avx2")]] void sweepPairs(PairSweep& s) {
  const double *x = s.x.data(), *y = s.y.data(), *mass = s.mass.data(), *reach = s.reach.data();
  double *ax = s.ax.data(), *ay = s.ay.data();
  const __m256d one = _mm256_set1_pd(1), softening = _mm256_set1_pd(Scene::SOFTENING2);
  for (size_t i = 0; i < s.count; ++i) {
    const double* partner = s.partner[s.kind[i]].data();
    const size_t end = s.partnersEnd[s.kind[i]];
    const __m256d xi = _mm256_set1_pd(x[i]), yi = _mm256_set1_pd(y[i]);
    const __m256d massI = _mm256_set1_pd(mass[i]), reachI = _mm256_set1_pd(reach[i]);
    __m128d sum = _mm_set_pd(ay[i], ax[i]);
    // The last block may run past end: with i = 0 and end = 6 the blocks are 1 to 4 and 5 to 8.
    // Places 6 to 8 have a partner flag of 0, so they change nothing, and PairSweep::clear leaves
    // room for them.
    for (size_t j = i + 1; j < end; j += PairSweep::LANES) {
      const __m256d dx = _mm256_sub_pd(_mm256_loadu_pd(x + j), xi);
      const __m256d dy = _mm256_sub_pd(_mm256_loadu_pd(y + j), yi);
      const __m256d s2 =
          _mm256_add_pd(_mm256_add_pd(_mm256_mul_pd(dx, dx), _mm256_mul_pd(dy, dy)), softening);
      const __m256d felt = _mm256_loadu_pd(partner + j);
      // Lanes have no branch to skip a body, so a flag of 0 turns its q, and with it pull and
      // recoil, into zero.
      const __m256d q = _mm256_mul_pd(_mm256_div_pd(one, _mm256_mul_pd(s2, _mm256_sqrt_pd(s2))), felt);

      const __m256d recoil = _mm256_mul_pd(massI, q);
      _mm256_storeu_pd(ax + j, _mm256_sub_pd(_mm256_loadu_pd(ax + j), _mm256_mul_pd(dx, recoil)));
      _mm256_storeu_pd(ay + j, _mm256_sub_pd(_mm256_loadu_pd(ay + j), _mm256_mul_pd(dy, recoil)));

      // Body i adds its four terms one after the other, x and y together.
      const __m256d pull = _mm256_mul_pd(_mm256_loadu_pd(mass + j), q);
      const __m256d tx = _mm256_mul_pd(dx, pull), ty = _mm256_mul_pd(dy, pull);
      // Unpacking works within each half: even holds the x and y terms of bodies 0 and 2, odd
      // those of 1 and 3. Adding low even, low odd, high even, high odd thus follows list order.
      const __m256d even = _mm256_unpacklo_pd(tx, ty), odd = _mm256_unpackhi_pd(tx, ty);
      sum = _mm_add_pd(sum, _mm256_castpd256_pd128(even));
      sum = _mm_add_pd(sum, _mm256_castpd256_pd128(odd));
      sum = _mm_add_pd(sum, _mm256_extractf128_pd(even, 1));
      sum = _mm_add_pd(sum, _mm256_extractf128_pd(odd, 1));

      // For a body that is no partner the reach becomes 0, and no squared distance is less than
      // that, so it isn't listed.
      const __m256d both = _mm256_mul_pd(_mm256_add_pd(reachI, _mm256_loadu_pd(reach + j)), felt);
      unsigned hits = unsigned(_mm256_movemask_pd(_mm256_cmp_pd(s2, _mm256_mul_pd(both, both), _CMP_LT_OQ)));
      // Taking the lowest set bit first keeps near in list order: a mask of 0101 gives j, then j +
      // 2.
      for (; hits; hits &= hits - 1) s.near.emplace_back(i, j + size_t(std::countr_zero(hits)));
    }
    ax[i] = _mm_cvtsd_f64(sum);
    ay[i] = _mm_cvtsd_f64(_mm_unpackhi_pd(sum, sum));
  }
}

[[gnu::target("avx2")]] void pullParticles(const Pull& pull, Particles& p) {
  const __m256 x = _mm256_set1_ps(pull.x), y = _mm256_set1_ps(pull.y), mass = _mm256_set1_ps(pull.mass);
  const __m256 softening = _mm256_set1_ps(pull.softening2), radius2 = _mm256_set1_ps(pull.radius2);
  // Whole blocks are read and written, so the arrays must have room up to the next multiple of
  // LANES.
  for (size_t i = 0; i < size_t(p.count); i += Particles::LANES) {
    const __m256 dx = _mm256_sub_ps(x, _mm256_loadu_ps(&p.x[i])),
                 dy = _mm256_sub_ps(y, _mm256_loadu_ps(&p.y[i]));
    const __m256 s2 = _mm256_add_ps(_mm256_add_ps(_mm256_mul_ps(dx, dx), _mm256_mul_ps(dy, dy)), softening);
    const __m256 q = _mm256_div_ps(mass, _mm256_mul_ps(s2, _mm256_sqrt_ps(s2)));
    _mm256_storeu_ps(&p.ax[i], _mm256_add_ps(_mm256_loadu_ps(&p.ax[i]), _mm256_mul_ps(dx, q)));
    _mm256_storeu_ps(&p.ay[i], _mm256_add_ps(_mm256_loadu_ps(&p.ay[i]), _mm256_mul_ps(dy, q)));
    const __m256 inside = _mm256_cmp_ps(s2, radius2, _CMP_LT_OQ);
    // Clears life to 0 where the mask is set and keeps its bits elsewhere. With a radius2 of 0 the
    // mask is never set.
    _mm256_storeu_ps(&p.life[i], _mm256_andnot_ps(inside, _mm256_loadu_ps(&p.life[i])));
  }
}

constexpr GravityKernels AVX2_GRAVITY{sweepPairs, pullParticles};

}  // namespace

// Asked at run time, since the AVX2 functions must not be run on a processor without it.
const GravityKernels* laneGravity() { return __builtin_cpu_supports("avx2") ? &AVX2_GRAVITY : nullptr; }

#else

const GravityKernels* laneGravity() { return nullptr; }

#endif
