/*
 * Carries out a view's resizing, its queue of posted work and the recognition of a pinch. The
 * queue is shared by every view, and the detector reports to its listener from within
 * onTouchEvent().
 */
#include "gfx/view.h"

#include <cmath>
#include <deque>
#include <exception>
#include <utility>

#include "platform/platform.h"

static std::deque<std::function<void()>> postQueue;

void View::consoleSetSize(int w, int h) {
  if (w == width && h == height) return;
  width = w;
  height = h;
  onSizeChanged(w, h);
}

void View::post(std::function<void()> runnable) { postQueue.push_back(std::move(runnable)); }

void View::drainPosted() {
  // What these post waits for the next frame.
  for (size_t n = postQueue.size(); n > 0; --n) {
    // Taken off the queue before it runs, so that one that throws is not run again.
    const std::function<void()> runnable = std::move(postQueue.front());
    postQueue.pop_front();
    try {
      runnable();
    } catch (const std::exception& e) {
      Log::w("Vantrel", "Posted work failed", e.what());
    }
  }
}

bool ScaleGestureDetector::onTouchEvent(const MotionEvent& event) {
  constexpr float BEGIN_SPAN = 16, LEAST_SPAN = 8;  // pixels
  const bool moves = event.action == MotionEvent::MOVE || event.action == MotionEvent::POINTER_DOWN;
  // One finger left, or any finger lifted, ends the pinch.
  if (event.pointerCount < 2 || !moves) return inProgress = false;

  focusX = (event.xs[0] + event.xs[1]) * 0.5f;
  focusY = (event.ys[0] + event.ys[1]) * 0.5f;
  const float span = std::hypot(event.xs[1] - event.xs[0], event.ys[1] - event.ys[0]);
  // At 8 pixels or less nothing is reported, but the pinch goes on and prevSpan stays, so the next
  // report covers the whole change.
  if (inProgress && span > LEAST_SPAN) {
    currSpan = span;
    listener.onScale(*this);
    // Only after the listener has run: within onScale, spans of 100 and then 120 give a factor of
    // 1.2.
    prevSpan = currSpan;
  } else if (!inProgress && span > BEGIN_SPAN) {
    prevSpan = currSpan = span;
    listener.onScaleBegin(*this);
    inProgress = true;
  }
  return inProgress;
}

float ScaleGestureDetector::getScaleFactor() const {
  return inProgress && prevSpan > 1 ? currSpan / prevSpan : 1;
}
