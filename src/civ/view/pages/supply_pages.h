// Where materials are, where they are needed and what carries them: an overview for the Supply page, a page
// for each resource's materials and one for each star system.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "civ/rules/civ.h"

class CivView;

class SupplyPages {
 public:
  explicit SupplyPages(CivView& view) : view(view) {}

  int resource = Civ::STRUCTURALS;  // whose materials are listed
  int system = -1;                  // whose supply is shown

  void openSystem(int sys);
  static std::span<const int> materialsOf(int resource);  // in the order they are listed; may be none

  // ---- from the page's cursor down
  void overview();
  void materials();
  void systemSupply();

  std::string lineText(int sys) const;  // what a freight line to there would do

  bool onUi(int id);

 private:
  // ---- the overview
  void systemRow(int sys, bool connected);
  void orderRow(const Supply::Req& req);
  void siteRow(size_t site);

  // ---- materials of a resource
  void materialRow(int material, double inTransit);
  void materialSystems();

  // ---- supply of a system
  void waterRow();
  void siteCard(const Sites::Site& site, int row);
  void stockRow(int material);
  void needRow(const Supply::Req& req);
  void loadRow(const Supply::Load& load);
  void lineRows();

  // ---- commands; each gets the place in the list that its buttons were made from
  void openMaterials(size_t resource);
  void openMaterial(size_t material);
  void closeMaterial(size_t);
  void openHolder(size_t row);
  void openListed(size_t row);
  void openOrdered(size_t row);
  void openSite(size_t site);
  void rushWater(size_t);
  void keepLevel(size_t material);
  void order(size_t material);
  void raiseNeed(size_t row);
  void cancelNeed(size_t row);
  void rushLoad(size_t row);
  void cancelSite(size_t row);

  CivView& view;
  int material = -1;  // whose systems are listed; -1 none

  // What the rows of the latest frame stand for.
  std::vector<int> holders, listed, ordered, loads;
  std::vector<std::string> needs;
};
