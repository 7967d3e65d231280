/*
 * Answers what the galaxy map asks of the civilization and draws its share in layers, regions,
 * hazards and marks. Sight is renewed when the map opens, and the rules decide what may be
 * visited. The hub and the star card share one place, so building and drawing both ask whether the
 * hub is open.
 */
#include "civ/rules/exploration/sight.h"
#include "civ/view/map/civ_map.h"

#include "civ/view/civ_view.h"
#include "civ/view/hub/hub.h"
#include "civ/view/pages/pages.h"
#include "civ/view/picker/picker.h"

void CivView::mapOpened() {
  pages->open = Pages::NONE;  // it would lie over the next system
  Sight::renew(civ(), shownSystem());
}

bool CivView::fog() const { return civ().fog; }

bool CivView::charted(const Galaxy::StarSys& sys) const { return civ().seen.contains(sys.index); }

bool CivView::mayVisit(const Galaxy::StarSys& sys) const { return Sight::sees(civ(), sys); }

std::string CivView::starNote(const Galaxy::StarSys& sys) const { return std::string(map->card.route(sys)); }

void CivView::drawMapRegions(Canvas& canvas) {
  map->events.drawBeneath(canvas);
  map->territories.draw(canvas);
}
void CivView::drawMapHazards(Canvas& canvas) { map->hazards.draw(canvas); }
void CivView::drawMapMarks(Canvas& canvas) {
  hub->drawMap(canvas);
  map->events.draw(canvas);
  map->marks.draw(canvas);
}
void CivView::buildMapCard() {
  // Added before the choice below, so the button is there with either card.
  map->territories.addButton();
  if (hub->isOpen())
    sim.map.card = hub->place();
  else
    map->card.build();
}
void CivView::drawMapCard(Sheet& sheet) {
  if (!hub->isOpen()) map->card.draw(sheet);
}
void CivView::layOutOverMap(Sheet& sheet) { hub->chat.layOut(sheet); }
