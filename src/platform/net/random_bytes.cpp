/*
 * Fills the span from getrandom, carrying on after short reads and interrupting signals until it
 * is full.
 */
#include "platform/net/random_bytes.h"

#include <sys/random.h>

#include <cerrno>

bool kx_random(std::span<uint8_t> out) {
  while (!out.empty()) {
    const ssize_t count = getrandom(out.data(), out.size(), 0);
    if (count < 0 && errno != EINTR) return false;
    if (count > 0) out = out.subspan(size_t(count));
  }
  return true;
}
