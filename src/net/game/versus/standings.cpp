/*
 * Turns the host's messages into sets and maps by seat, and answers from them how one seat stands
 * to the local player. hear() picks the tables by the message's kind and refills them; of() only
 * reads, so it shows the latest message of each kind.
 */
#include "net/game/versus/standings.h"

#include <initializer_list>

#include "net/link/player_names.h"
#include "store/text.h"

namespace {

// Parts that name no seat are skipped, and repeated seats count once.
std::set<int> readSeats(std::string_view text) {
  std::set<int> seats;
  for (const std::string_view part : splitText(text, ","))
    if (const auto seat = Net::seatIn(part)) seats.insert(*seat);
  return seats;
}

}  // namespace

bool VsStandings::hear(std::string_view kind, std::string_view body) {
  // Of each relation the body has two fields: those it holds with, and who offers it.
  const auto said = [body](std::initializer_list<Relation*> relations) {
    const auto fields = splitText(body, "\t");
    size_t at = 0;
    // Each relation is emptied first, so fields missing from a short body mean nobody. In
    // TREATY_STATE charts take fields 0 and 1, cohabitation 2 and 3.
    for (Relation* relation : relations) {
      *relation = {};
      if (at < fields.size()) relation->with = readSeats(fields[at]);
      if (at + 1 < fields.size()) readInt(trimmed(fields[at + 1]), relation->offeredBy);
      at += 2;
    }
    return true;
  };
  if (kind == "ALLY_STATE") return said({&alliance});
  if (kind == "WAR_STATE") return said({&war});
  if (kind == "TREATY_STATE") return said({&charts, &cohabitation});
  if (kind != "RECON_STATE") return false;
  surveysSaid(body);
  return true;
}

// A line holds seat, flag and status; one without all three is dropped.
void VsStandings::surveysSaid(std::string_view body) {
  constexpr size_t LONGEST = 200;
  surveys.clear();
  for (const std::string_view line : splitText(body, "\n")) {
    const auto fields = splitText(line, "\t", 3);
    if (const auto seat = Net::seatIn(fields[0]); seat && fields.size() == 3)
      surveys[*seat] = {trimmed(fields[1]) == "1", std::string(utf16Prefix(fields[2], LONGEST))};
  }
}

// Expects a real seat: -1 would equal an offeredBy that stands for no offer.
Session::Standing VsStandings::of(int seat) const {
  Session::Standing s;
  s.atWar = war.with.contains(seat);
  s.allied = alliance.with.contains(seat);
  s.charts = charts.with.contains(seat);
  s.cohabitation = cohabitation.with.contains(seat);
  s.offersPeace = seat == war.offeredBy;
  s.invites = seat == alliance.offeredBy;
  s.offersCharts = seat == charts.offeredBy;
  s.offersCohabitation = seat == cohabitation.offeredBy;
  if (const auto survey = surveys.find(seat); survey != surveys.end()) {
    s.reconUnderway = survey->second.underway;
    s.reconStatus = survey->second.status;
  }
  return s;
}
