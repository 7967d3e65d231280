/*
 * Draws a person's row from the back to the front: the ground, a circle with the initial, the dot
 * for the presence, then the name and the note, both kept within the room to the right.
 */
#include "net/screens/account/person_row.h"

#include <algorithm>
#include <string>

#include "store/text.h"
#include "ui/theme.h"

namespace {

Argb presenceColor(std::string_view presence) {
  const std::string words = lower(presence);
  // The space lets longer texts that begin with "online " pass, but not a longer word; what isn't
  // known turns grey.
  if (words == "online" || words.starts_with("online ")) return 0xFF43C78D;
  if (words == "away") return 0xFFF3C75D;
  if (words == "do not disturb") return 0xFFEE6469;
  return 0xFF8490AB;
}

std::string initial(std::string_view name) {
  name = trimmed(name);
  if (name.empty()) return "?";
  size_t end = 0;
  // Moves end past one whole code point, so a letter of two bytes isn't cut in half.
  nextCodePoint(name, end);
  return upper(name.substr(0, end));
}

}  // namespace

void PersonRow::draw(const UiKit& kit, Sheet& sheet, const RectF& place) const {
  // In low rows the circle shrinks: 30 high at density 1 gives 10.8 instead of 14.
  const float dp = kit.density, radius = std::min(14 * dp, 0.36f * place.height());
  const float x = place.left + 22 * dp, y = place.centerY();
  kit.fillPaint.color = pressed ? 0x33FFFFFF : 0x14FFFFFF;
  sheet.drawRoundRect(place, 12 * dp, 12 * dp, kit.fillPaint);
  kit.fillPaint.color = 0xFF344C78;
  sheet.drawCircle(x, y, radius, kit.fillPaint);
  kit.textPaint.textAlign = Paint::CENTER;
  kit.label(sheet, initial(name), x, y + 4 * dp, 2 * radius, 12 * dp, 0xFFEAF2FF, true);
  kit.textPaint.textAlign = Paint::LEFT;
  if (!presence.empty()) {
    kit.fillPaint.color = presenceColor(presence);
    sheet.drawCircle(x + radius - dp, y + radius - dp, 3.5f * dp, kit.fillPaint);
  }

  const float from = place.left + 44 * dp, room = place.right - from - 8 * dp;
  // Weight and size are set before ellipsize measures the name.
  kit.textPaint.fakeBold = true;
  kit.textPaint.textSize = 13 * dp;
  kit.textPaint.color = 0xFFFFFFFF;
  sheet.drawText(kit.ellipsize(std::string(before).append(name), room), from, y - 2 * dp, kit.textPaint);
  kit.textPaint.fakeBold = false;
  kit.label(sheet, note, from, y + 12 * dp, room, 10.5f * dp, VantrelTheme::PALE_TEXT);
}
