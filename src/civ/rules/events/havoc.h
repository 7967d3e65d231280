// What great events do to everyone in a star system, each event in its own measure.
#pragma once

#include <string_view>

struct Civ;

namespace Havoc {

bool playerIn(const Civ& civ, int sys);  // with a colony or a craft
bool present(const Civ& civ, int sys);   // so that the player hears of what happens there: others count, too

// The rest lives on, at least a million.
void thin(double& people, double kept);
int thinPlayer(Civ& civ, int sys, double kept);  // how many colonies suffer
void thinOthers(Civ& civ, int sys, double kept);

int darken(Civ& civ, int sys, double days);  // craft that flares can harm; how many there are
int loseCraft(Civ& civ, int sys);            // how many

// A star is gone: nothing is sent there any more, nor waits for anything.
void abandon(Civ& civ, int sys);

}  // namespace Havoc
