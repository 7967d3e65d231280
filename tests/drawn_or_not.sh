#!/bin/sh
# A game is the same whether anybody sees it: the same script, once with every frame drawn, once with none and
# once with the galaxy map open from the last order on, must leave the same save.
set -eu
drive=$1
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT

play() { # NAME OPTION SCRIPT
  printf '%s\n' "$3" > "$work/$1.drive"
  "$drive" --home "$work/$1" $2 "$work/$1.drive"
}

compare() { # GAME ORDERS
  end='wait 600'
  play "$1-drawn" --draw "$2
wait 3
$end"
  play "$1-undrawn" '' "$2
wait 3
$end"
  play "$1-map" '' "$2
key G
wait 1
$end"
  for other in undrawn map; do
    diff "$work/$1-drawn/prefs/vantrel.cfg" "$work/$1-$other/prefs/vantrel.cfg" > "$work/differences" && continue
    echo "$1: drawn and $other differ"
    cut -c 1-2000 "$work/differences"
    exit 1
  done
}

compare civilization 'await 500
press 500
await 590
press 590
await 519
press 519
await 2027 600
press 2027
press 30302
wait 5
press 2412 60
wait 30
key Escape
press 2001
wait 5
press 2037
down 300 500
wait 2
move 270 510
wait 2
move 235 520
wait 60
up
wait 5
press 2027
await 30300
press 30300
wait 60
press 30303
wait 60
key Escape
press 3 2
wait 2
press 3 2'

compare sandbox 'await 500
press 500
await 505
press 505
await 24
press 24
await 519
press 519
await 18 600
press 18
wait 2
press 102
drag 700 200 760 240
press 104
tap 250 200
press 105
drag 900 150 960 170
wait 30
press 110
tap 250 200
press 3 2'
