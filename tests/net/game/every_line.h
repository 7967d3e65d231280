// A saved civilization with a line of every kind.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

// Builds the text of one saved civilization with a line for each kind, for tests that load it
// whole or send its lines to a host one by one. It is written with blanks between the fields, and
// each blank becomes a tab; so a name here can't contain a blank, while two blanks in a row, or
// one at a line's end, make an empty field. A new line must survive loading and saving, as
// TakesAllThatIsSaved counts them, and a new world name belongs in the list in aimedAt() too.
inline std::string everyLine() {
  // With blanks for tabs.
  constexpr std::string_view EVERYTHING = R"(civ25
home 3 Eden 12.5 0 9 2.5
species 2
civname Testers
res 1.0 2.0 3.0 4.0 5.0 6.0
price 1.5 1.0 1.0 1.0 1.0 1.0
tech 0 1 2 3
slots 5 10.0
doctrine 3.000 1 0 2 -1 -1 -1 -1
arms 1.000 2.000 1
gate 4 1
anom 4 1.500
toll 0.1000 0.2000 1 4
slug 4 0.5000 20.000 Ares Slug
tug 4 0 50.000 60.000 1 Luna Ares
tut 2
hunger 0.9000 0.1000 1 1
war 3.0000 0.1000 1 2 1.5000
crowd 1.0000 1 2.000 1
goals 1 3
col 3 Eden 3 0 650.0 1 1 1 Sol 1.0 0.0 0.0 0.0 0.0 0.0 2 0 1.0 0.5,0.25,0.25 1.0 0.1
ocol 5 Dust 3 0 20.0 1 1 1 Far 0.0 0.0 0.0 0.0 0.0 0.0 0 0 1.0  0.0 0.0
craft 3 2 Probe Eden 1 1.0 0.0 0.0 1.0 5.0 0.0 Eden 3.0 20.0 0 Eden Sol Ares
launchseq 2
launchplan 2 3 Eden 2 Ares 1.0 20.0 0 
ship 3 4 5.0 9.0 Ark Far 11 0.0 0 0
dock 3 Eden 0 2
vessel Hauler 0 3 Eden 4 1 2.0 3.0 1.0 2 0 0 0 -1 0 1 0 0.0
vseq 3
vhull 1
vweap 2
design Fast 0 1 0 -1
supply 3.0 1 4
req 3:1:2:-1 3 1 2 -1 40.0 2.0 0.0 0
load 1 3 4 1 2 40.0 3.0 5.0 4:1:2:-1 0 0 0.0 0.0 -1 0 0
rlog 3:4 1.0 40.0 0.0
keep 3 10.0 0.0 0.0 0.0 0.0 0.0
lseq 1 40.0 2.0
pbase 7 0.5 3.0 0.0 2 50.0 1 0.0 0
raider 1 7 -1 0.0 3 0 0.0 0.0
strand 5 1 0.0 20.0
site 1 3 3 500.0,0.0,0.0,0.0,0.0,0.0 20.0,0.0,0.0,0.0,0.0,0.0 2.0
siteseq 1
freight 3 4 2
scope 1 0.5
flown 3:Ares 11.0
flyday 12.0 20.0 40.0
hzc 8
hzrig Rig 8 2 5.0 -1
hzroll 99
wop 3 Eden 1 2 0.0
study st1:3:Ares 4.0
smod 3 1 0.5 20.0 Flare
nova 9 30.0
collide 9 10 100.0 150.0 1
trader Heron Osk 3 -1 4 0.0 5.0 9.0 3,-1,-1 1,-1,-1 Sol|| 1 2 10.0,0.0,0.0,0.0,0.0,0.0 5.0,0.0,0.0,0.0,0.0,0.0 1 Eden Hello 77
merchant 9.0
rivals 1
rep 60.0
rival 1 Kel Union 1 -65536 20 Kelia 2.0 10.0 1 30.0 0 5.0 1 0 -1  0.0 -1  0.0 0 0 0.0 0.0 1 0 -1  0.0 0.0 90.0 2
rwar 1 1 0 1 3 Eden 0.5 4.0 0.1 0.0 20.0 1 2 0 0.0 0.0 3:Ares 1 0.0 0.0 0.0
rcol 1 20 Kelia 3 0 1.0 650.0 700.0 0.0 30.0 20.0
rshipseq 4
rship 4 1 0 20 21 1.0 22 Kelo 3 0 1.0 0 0 -1
rmega 1 0.5 0
rblock 1 10.000 1 0 0.000 0.000 2.000
rmis bot:1 Kel 1.0 20.0 5.0 1.0 0 -65536 20 0.0 
rintel bot:1 Kel -65536 20 1.0 361.0 0 20:150
rcool bot:1 9.0
mstock 3 1.0 2.0 3.0 4.0 5.0 6.0
mined 3:Ares 1.0 0.0 0.0
surv 3:Ares
visit 3 4
fog 1
seen 3 4 5
)";
  // The literal can't be changed, so the tabs go into a copy. It ends with a line end, so
  // splitting it gives an empty last piece that callers have to skip.
  std::string text(EVERYTHING);
  std::ranges::replace(text, ' ', '\t');
  return text;
}
