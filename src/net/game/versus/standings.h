// How the others stand to the local player of a versus game, as the host last said. Each message replaces all
// that the one before said of its kind.
#pragma once

#include <map>
#include <set>
#include <string_view>

#include "sandbox/session.h"

class VsStandings {
 public:
  bool hear(std::string_view kind, std::string_view body);  // false: it is about something else
  Session::Standing of(int seat) const;

 private:
  struct Relation {
    std::set<int> with;
    int offeredBy = -1;  // peace, where they are at war
  };
  struct Survey {
    bool underway;
    std::string status;
  };
  void surveysSaid(std::string_view body);

  Relation alliance, war, charts, cohabitation;
  std::map<int, Survey> surveys;
};
