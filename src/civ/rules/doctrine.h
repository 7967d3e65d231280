// The seven standing decisions of a people. The first choice of each is free; changing one is a reform.
#pragma once

#include <array>
#include <string>
#include <string_view>

struct Civ;

namespace Doctrine {

enum Decision : int { GROWTH, ECONOMY, FOREIGN_POLICY, MILITARY, OUR_PEOPLE, KNOWLEDGE, DESTINY };
enum Growth : int { MANY_WORLDS, GREAT_WORLDS, HARMONY };
enum Economy : int { FREE_MARKET, PLANNED_ECONOMY, SCIENCE_STATE };
enum ForeignPolicy : int { OPEN_ARMS, GUARDED_BORDERS, ISOLATION };
enum Military : int { PACIFISM, DETERRENCE, MILITARISM };
enum OurPeople : int { WELCOMING, CLOSED_DOORS, DIASPORA };
enum Knowledge : int { OPEN_SCIENCE, SECRECY, APPLIED_SCIENCE };
enum Destiny : int { ASCENSION, DOMINION, COMMONWEALTH };

struct Option {
  std::string_view name, desc;
};
struct Row {
  std::string_view name, ask;
  int age;  // it opens in
  std::array<Option, 3> options;
};
extern const std::array<Row, 7> DECISIONS;

bool is(const Civ& civ, int decision, int option);
bool open(const Civ& civ, int decision);
bool isNative(const Civ& civ, int decision, int option);
int pending(const Civ& civ);
std::string nativeText(const Civ& civ);

constexpr double REFORM_PAUSE = 720;  // days until the next
double reformCost(const Civ& civ);
std::string block(const Civ& civ, int decision, int option);  // why not, or empty
std::string choose(Civ& civ, int decision, int option);

// ---- what the choices change: factors, unless named otherwise
double out(const Civ& civ, int resource);
double upkeep(const Civ& civ);
double colonyCost(const Civ& civ);
double cap(const Civ& civ);
double grow(const Civ& civ);
double youngGrow(const Civ& civ);
double repLoss(const Civ& civ);
double border(const Civ& civ);
double embargo(const Civ& civ);
double repCap(const Civ& civ);  // highest reputation
double platform(const Civ& civ);
double fleet(const Civ& civ);
double weariness(const Civ& civ);
double attitude(const Civ& civ);  // points of everybody's mood
double rivalTech(const Civ& civ);

}  // namespace Doctrine
