/*
 * Mixes the parts of a piece and brings the result to its final loudness. Each part is measured
 * and spread over three tracks, which mix sends through their effects and joins; finish then cuts,
 * fades and amplifies.
 */
#include "stage.h"

#include <cmath>

namespace {

constexpr float MUSIC = -18, EFFECTS = -17;  // LUFS

// Peaks are bent, not cut: without memory, so that joined parts stay joined.
float soften(float sample) {
  // Up to 0.7 nothing changes; above, the sample nears 0.98 without reaching it. 1.0 becomes about
  // 0.84.
  constexpr float KNEE = 0.7f, ROOM = 0.98f - KNEE;
  const float over = std::fabs(sample) - KNEE;
  return over <= 0 ? sample : std::copysign(KNEE + ROOM * over / (over + ROOM), sample);
}

void fadeOut(Track& track, float seconds) {
  const size_t size = track.frames.size();
  for (size_t i = 0; i < size; ++i)
    track.frames[i] = track.frames[i] * ease(float(size - i) / RATE / seconds);
}

void amplify(Track& track, float decibels) {
  const float gain = std::pow(10.f, decibels / 20);
  for (Frame& frame : track.frames) frame = {soften(frame.left * gain), soften(frame.right * gain)};
}

// Needs at least one point, and the points in order of time.
float curveAt(const Curve& curve, double time) {
  if (time <= curve.front().first) return curve.front().second;
  for (size_t i = 1; i < curve.size(); ++i) {
    const auto [from, a] = curve[i - 1];
    const auto [to, b] = curve[i];
    if (time < to) return a + (b - a) * float((time - from) / (to - from));
  }
  return curve.back().second;
}

}  // namespace

std::vector<Note> shaped(std::vector<Note> notes, const Curve& levels) {
  for (Note& note : notes) note.level *= curveAt(levels, note.at);
  // A note is judged by its start alone, so one held across a later zero sounds on.
  std::erase_if(notes, [](const Note& note) { return note.level <= 0; });
  return notes;
}

void Stage::add(const Track& part, Place place) {
  const float gain = std::pow(10.f, (place.loudness - loudness(part)) / 20);
  direct.add(part, gain);
  room.add(part, gain * place.room);
  if (place.echo > 0) echo.add(part, gain * place.echo);
}

Track Stage::mix() {
  // The echo comes first because the room takes in half of it, and both must be done before they
  // join the direct sound.
  pass(echo, Echo(space.echo, space.again));
  room.add(echo, 0.5f);
  pass(room, Room(room, space.ring, space.brightness));
  direct.add(echo, 1);
  direct.add(room, 1);
  pass(direct, Tape(direct));
  pass(direct, Filter(Filter::HIGH, 28));
  return std::move(direct);
}

Song finish(Track loop, Track opening, Track outro, float rise, float fall) {
  // The opening must not be longer than the loop, or this wraps round below zero.
  const size_t start = loop.frames.size() - opening.frames.size();
  for (size_t i = 0; i < opening.frames.size(); ++i)
    opening.frames[i] += loop.frames[start + i] * ease(float(i) / RATE / rise);
  outro.frames.erase(outro.frames.begin(), outro.frames.begin() + size_t(SWELL * RATE));
  fadeOut(outro, fall);

  // All three parts get the loop's gain; measured one by one, they would step in level where they
  // join.
  const float gain = MUSIC - loudness(loop);
  for (Track* part : {&opening, &loop, &outro}) amplify(*part, gain);
  return {std::move(opening), std::move(loop), std::move(outro)};
}

Track finish(Track effect) {
  fadeOut(effect, 0.3f);
  amplify(effect, EFFECTS - loudness(effect));
  return effect;
}
