// The option sheets over a civilization's screens: one choice of the player's at a time, laid out as tiles,
// with what it would change. Each choice is built anew from the rules for as long as its sheet is open.
#pragma once

#include <memory>
#include <string>

#include "ui/sheet.h"

class CivView;
struct Civ;
struct Dock;
struct PickerChoice;
struct Vessel;

class Picker {
 public:
  explicit Picker(CivView& view);
  ~Picker();

  // ---- what can be chosen. Every sheet opens on what is set now.
  void openHull();  // of new ships, like their weapon
  void openWeapon();
  void openDesigns();
  void openBuild(int kind, const Dock* dock = nullptr);  // from which design; warships need no dockyard
  void openRoute(const Vessel& vessel);
  void openDrive(const Vessel& vessel);
  void openRefit(const Vessel& vessel);
  void openSatellite(int star);  // to send there
  void openKeep(int system, int material);

  static std::string whereDesigns(const Civ& civ);  // the button for them, as a sentence begins

  bool isOpen() const { return choice != nullptr; }
  bool close();  // false when none was open
  void frame();  // renews the sheet; it closes when what it is about is gone
  void layOut(Sheet& sheet);
  void scrollBy(float by);
  bool onUi(int id);

  RectF body;  // of the sheet, as last laid out: it scrolls

 private:
  void open(std::unique_ptr<PickerChoice> next);
  bool renew();  // false when what the choice is about is gone; then the sheet is closed
  void tap(int id);
  void commit();
  void drawButtons(Sheet& sheet, const RectF& panel);

  CivView& view;
  std::unique_ptr<PickerChoice> choice;
  int renewed = 0;  // frame
  int tapped = 0;
  float scroll = 0, scrollMax = 0;
};
