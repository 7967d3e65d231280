// What came of an order that a player gave: whether it was carried out, and what to tell them. Every order is
// a function of the rules, whoever gives it: a screen, a peer, a test. Where success is told in the giver's
// own words, it answers with a plain text instead: why not, or nothing once it is done.
#pragma once

#include <string>
#include <utility>

struct Outcome {
  enum Kind : int { REFUSED, DONE, BUILT, LAUNCHED, DEPARTED, DROPPED, LANDED };

  Kind kind = REFUSED;
  std::string text{};  // may be empty

  bool done() const { return kind != REFUSED; }
};

inline Outcome refused(std::string why) { return {Outcome::REFUSED, std::move(why)}; }
