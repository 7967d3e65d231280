// How fast the simulation runs beside that of the others. A frame that took longer moves it further, and a
// guest gains or loses a little until its days pass as quickly as its host's.
#pragma once

#include <cstdint>
#include <optional>

class PaceClock {
 public:
  // How much further than a frame of 1/60 s this one moves the simulation.
  double frameScale(int64_t nowNs);
  void frameSkipped() { lastFrameNs.reset(); }  // the pause doesn't count as a long frame
  double scale() const { return smoothed; }
  double factor() const { return pace; }  // of a guest, beside the scale

  // ---- a guest's days against its host's
  void passed(double days) { localDays += days; }
  struct HostClock {
    int speed = 0;
    double day = 0;
    double lead = 0.05;    // seconds that this copy's bodies are ahead
    bool unsteady = true;  // somebody has paused or aims
  };
  void compare(const HostClock& host, int64_t nowMs);  // at each snapshot

  void timeChanged();    // speed or pause: what was measured is worth nothing
  void systemEntered();  // so, too, but the host's days still count

 private:
  void restart();

  std::optional<int64_t> lastFrameNs;
  double smoothed = 1, pace = 1;
  std::optional<double> hostDay;  // at the last snapshot
  double localDays = 0;           // since then
  int speed = -1;                 // that the window is measured at
  struct Window {
    double hostDays = 0, localDays = 0;
    int64_t since = 0;
  } window;
};
