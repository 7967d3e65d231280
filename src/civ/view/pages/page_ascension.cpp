/*
 * Draws the page for the completed Ascension Gate from the cursor down: a title, a summary of the
 * empire, the day of completion and a button to play on. It changes no game state.
 */
#include <fmt/format.h>

#include <cmath>

#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/page_contents.h"
#include "civ/view/pages/pages.h"

void PageContents::ascension(CivView& view) {
  const Civ& civ = view.civ();
  Pages& page = *view.pages;
  const float dp = view.sim.density;
  page.cursorY += 20 * dp;
  page.text("The Ascension Gate is complete.", 0xFFFFD166, true, 20);
  page.cursorY += 8 * dp;
  page.text(
      fmt::format("From a single world your people spread across {}. {} souls now look outward through the "
                  "gate to the next galaxy.",
                  count(civ.colonySystems(), "star system"), Civ::fmtPop(civ.totalPop())),
      0xDDFFFFFF, false, 13);
  page.cursorY += 8 * dp;
  // The day comes from openedDay, not from the current day, and is rounded half up: 120.5 shows as
  // 121.
  page.text(fmt::format("Completed on day {:.0f}. You can keep playing.", std::floor(page.openedDay + 0.5)),
            0x99FFFFFF, false, 12);
  page.cursorY += 16 * dp;
  // The button spans 100 dp to either side of the centre, and the 50 dp step below covers its
  // height of 44 and a gap of 6.
  const float centre = page.area.centerX();
  page.button(Cmd::ASCENSION_CLOSE, {"Keep playing", Icon::PLAY, true},
              {centre - 100 * dp, page.cursorY, centre + 100 * dp, page.cursorY + 44 * dp});
  page.cursorY += 50 * dp;
}
