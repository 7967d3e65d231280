/*
 * Draws a coloured disc with a name's first letter, and a small dot whose colour tells the
 * presence.
 */
#include "net/screens/account/avatar.h"

#include <algorithm>
#include <string>

#include "store/text.h"

namespace {

Argb presenceColor(std::string_view presence) {
  const std::string words = lower(presence);
  // The space matters: "Online - Mars" counts as online, while "onlineish" falls through to grey.
  if (words == "online" || words.starts_with("online ")) return 0xFF43C78D;
  if (words == "away") return 0xFFF3C75D;
  if (words == "do not disturb") return 0xFFEE6469;
  return 0xFF8490AB;
}

std::string initial(std::string_view name) {
  name = trimmed(name);
  if (name.empty()) return "?";
  size_t end = 0;
  // Moves end past one whole code point, so a letter of several bytes isn't cut.
  nextCodePoint(name, end);
  return upper(name.substr(0, end));
}

}  // namespace

void drawAvatar(const UiKit& kit, Sheet& sheet, const RectF& row, std::string_view name,
                std::string_view presence) {
  const float dp = kit.density, radius = std::min(14 * dp, 0.3f * row.height());
  const float x = row.left + 28 * dp, y = row.centerY();
  kit.fillPaint.color = 0xFF344C78;
  sheet.drawCircle(x, y, radius, kit.fillPaint);
  kit.textPaint.textAlign = Paint::CENTER;
  kit.label(sheet, initial(name), x, y + 4 * dp, 2 * radius, 12 * dp, 0xFFEAF2FF, true);
  // Set back, since the kit's paint is shared and later labels would come out centred.
  kit.textPaint.textAlign = Paint::LEFT;
  if (presence.empty()) return;
  kit.fillPaint.color = presenceColor(presence);
  sheet.drawCircle(x + radius - dp, y + radius - dp, 3.5f * dp, kit.fillPaint);
}
