// The tables of what the empire has: worlds, ships, spacecraft and lines. Pages draw them among their own
// rows; the player sorts each by a tap on a column.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/civ.h"
#include "civ/rules/supply/freight_line.h"
#include "world/bodies/body.h"

class CivView;

class Ledgers {
 public:
  explicit Ledgers(CivView& view) : view(view) {}

  // ---- from the page's cursor down
  void dockyards();  // with what they build
  void worlds();
  void ships();
  void craft();
  void lines();

  void showShip(std::string_view vessel);  // opens its page, moves it into view and lights it up for a while
  bool onUi(int id);

 private:
  enum Table : int { WORLDS, SHIPS, LINES, CRAFT, TABLES };
  struct Order {
    int column = 0;
    bool descending = false;
  };
  struct Key {  // what a row has in a column: a number or a text
    double number = 0;
    std::string text{};
  };
  static const std::array<std::array<std::string_view, 4>, TABLES> COLUMNS;

  void header(Table table);
  std::vector<size_t> inOrder(Table table, size_t rows,
                              const std::function<Key(size_t row, int column)>& key) const;

  void drawWorld(size_t colony);
  void drawShip(size_t vessel);
  void drawCraft(size_t craft);
  void drawLine(size_t line);
  void drawDockyard(size_t dock);
  bool lit(const Vessel& vessel);
  std::string buildText(const Dock& dock, int kind) const;

  // ---- commands; each gets the place in the list that its buttons were made from
  void sortBy(size_t column);
  void goToWorld(size_t colony);
  void supplyWorld(size_t colony);
  void dropOnWorld(size_t colony);
  void goToCraft(size_t craft);
  void dropFromCraft(size_t craft);
  void openLine(size_t line);
  void rerouteLine(size_t line);
  void build(size_t button);
  void openHull(size_t);
  void openWeapon(size_t);
  void openDesigns(size_t);
  void routeShip(size_t vessel);
  void driveShip(size_t vessel);
  void refitShip(size_t vessel);
  void holdShip(size_t vessel);
  void scrapShip(size_t vessel);

  BodyPtr show(Civ::CraftPtr craft);  // null when it isn't flying there
  void dropFrom(Civ::CraftPtr craft);

  CivView& view;
  std::array<Order, TABLES> orders;
  std::vector<FreightLine> shownLines;
  struct {
    std::string vessel;
    bool toScroll = false;
    int64_t since = 0;
  } focus;
};
