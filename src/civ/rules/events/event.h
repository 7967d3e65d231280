// What the sky does to those who live under it. Each kind of event is a record: one function rolls it,
// strike() carries it out and returns what it did, and a view shows record and losses. A replay takes the
// same record and rolls nothing. Another kind is a record in a file of its own, its place in Event and in
// eventsOfDay, and a show() in the view.
#pragma once

#include <set>
#include <variant>
#include <vector>

#include "civ/rules/events/flare.h"
#include "civ/rules/events/star_moods.h"

using Event = std::variant<Flare, Eruption, StarMood>;

// Rolled, not carried out yet; see rollFlares.
std::vector<Event> eventsOfDay(Civ& civ, const std::set<int>& watched, bool hosts);
