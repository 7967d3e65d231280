/*
 * Collects input records from several threads under one mutex and hands them to the reader in
 * batches. A push appends a record or overwrites an earlier move; a poll swaps the filled buffer
 * for the emptied one. The two mode flags are atomics, set and read without the lock.
 */
#include "platform/input.h"

#include <atomic>
#include <mutex>
#include <vector>

namespace {

std::mutex mutex;
std::vector<InputEvent> queued, reading;
std::atomic<bool> textMode = false, pointerShown = true;

bool isMove(const InputEvent& e) {
  return (e.type == InputEvent::POINTER && e.a == 2) || (e.type == InputEvent::TOUCH && (e.a & 0xFF) == 2) ||
         e.type == InputEvent::AXIS;
}

// The move of the same pointer or axis that no press, release or key has followed.
InputEvent* earlierMove(const InputEvent& event) {
  for (size_t i = queued.size(); i-- > 0 && isMove(queued[i]);) {
    InputEvent& e = queued[i];
    if (e.type == event.type && e.id == event.id && e.a == event.a) return &e;
  }
  return nullptr;
}

}  // namespace

void kx_iq_push(const InputEvent& event) {
  if (event.type == InputEvent::TEXT && !textMode) return;
  std::lock_guard lock(mutex);
  if (InputEvent* earlier = isMove(event) ? earlierMove(event) : nullptr)
    *earlier = event;
  else
    queued.push_back(event);
}

std::span<const InputEvent> kx_input_poll() {
  std::lock_guard lock(mutex);
  // Cleared before the swap, so that filling starts again on an empty buffer and old records don't
  // return.
  reading.clear();
  std::swap(queued, reading);
  return reading;
}

void kx_input_text_mode(bool on) { textMode = on; }
bool kx_input_text_mode() { return textMode; }
void kx_input_show_pointer(bool shown) { pointerShown = shown; }
bool kx_input_pointer_shown() { return pointerShown; }
