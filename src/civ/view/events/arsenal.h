// Weapons as they are used on a body of the shown system: what each would do and cost, and the order for it.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/outcome.h"
#include "world/bodies/body.h"

class CivView;

class Arsenal {
 public:
  explicit Arsenal(CivView& view) : view(view) {}

  struct Card {
    int id = 0;  // of its command
    std::string title, description;
    std::string harm = {};  // to the player's name, or that there is none; may be empty
    bool atrocity = false;  // the former
    std::string label = {};
    std::string block = {};  // why not now
    bool known = true;       // researched
  };

  static bool suits(const Body& body);  // what can be a target at all
  void aimAt(const BodyPtr& body) { aimed = body; }
  BodyPtr target() const;  // null once it is gone
  std::string title() const;
  std::string block() const;  // why no weapon can be used here
  std::vector<Card> cards();
  Outcome order(int id);

 private:
  Outcome fire(const Body& body);
  Outcome fixEngines(const Body& body, int job);
  Outcome destabilise();
  Outcome cutEngines(const Body& body);
  void addForWorld(const Body& body, std::vector<Card>& all);
  Card bombardment(const Body& body) const;
  Card tug(const Body& body, int job);
  Card starEnd(const Body& body) const;
  std::string starBlock() const;
  std::string reputation(int severity) const;

  CivView& view;
  std::weak_ptr<Body> aimed;
};
