// What came of an order that a player gave: whether it was carried out, and what to tell them. Every order is
// a function of the rules that answers with one, whoever gives it: a screen, a peer, a test.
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
