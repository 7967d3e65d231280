// How an option sheet looks: a title, tiles in groups, the comparison, and the buttons below.
#include <algorithm>
#include <cmath>

#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/picker/picker.h"
#include "civ/view/picker/picker_sheet.h"
#include "ui/scroll_bar.h"
#include "ui/theme.h"

namespace {

// Sizes and draws the sheet of the open choice, and registers its buttons as it goes. The
// scrolling part goes through the same painter twice: once with an empty body to learn its height,
// then clipped and shifted by the scroll. Between the two, the panel, the body and the scroll
// limit are settled, and the footer takes what its wrapped texts need. The paints belong to the
// SimView and are shared, so text size and alignment have to be set before wrapping or writing.
// Between layouts, frame() renews the sheet at intervals.
constexpr int RENEW_FRAMES = 15;  // some sheets search the lanes for every tile
constexpr Argb CAPTION = 0xFF9DB4FF;
constexpr size_t MOST_REMARKS = 3;  // lines; the foot of the sheet has the whole reason
constexpr float GAP = 6;            // of tiles, in interface units like every size here

// Lays out the scrolling part from its cursor down, and draws what the body shows. An empty body only
// measures.
class BodyPainter {
 public:
  // The cursor starts above the body by the amount scrolled: with the top at 200 and a scroll of
  // 50, content begins at 150.
  BodyPainter(SimView& sim, Sheet& sheet, const RectF& body, float scroll)
      : sim(sim), sheet(sheet), body(body), dp(sim.density), y(body.top - scroll) {}

  // Group i is drawn against pick i. For a body at 0 without scroll, the returned end is the
  // height of the content.
  float paint(const PickerSheet& choice, const std::array<int, PickerChoice::GROUPS>& picked) {
    intro(choice.intro);
    for (size_t i = 0; i < choice.groups.size(); ++i) group(choice.groups[i], int(i), picked[i]);
    if (!choice.diffs.empty()) comparison(choice.diffs);
    return y;  // its lower end
  }

 private:
  // With the empty body at 0, no row passes, since none starts above 0. The measuring pass
  // therefore draws nothing and registers no tile buttons.
  bool shows(float top, float bottom) const { return bottom > body.top && top < body.bottom; }

  // The cursor moves on whether or not the line shows, so that both passes come to the same
  // height.
  void line(std::string_view text, float size, Argb color, bool bold, float height) {
    if (shows(y, y + height))
      sim.label(sheet, text, body.left + 8 * dp, y + size + dp, body.width() - 16 * dp, size, color, bold);
    y += height;
  }
  void caption(std::string_view text) { line(text, 11 * dp, CAPTION, true, 20 * dp); }

  void intro(std::string_view text) {
    // Set before wrapping, which goes by the shared paint; it has to match the size the lines are
    // drawn in.
    sim.textPaint.textSize = 11 * dp;
    for (const std::string& part : sim.wrap(text, body.width() - 16 * dp))
      line(part, 11 * dp, 0xAAFFFFFF, false, 15 * dp);
    y += 4 * dp;
  }

  void group(const PickerSheet::Group& group, int index, int picked) {
    caption(group.caption);
    const int count = int(group.opts.size());
    // As many columns of 128 units as fit, from 2 to 4, but no more than there are tiles. A body
    // of 584 units has room for 4; three tiles make 3 columns, and a single tile still takes half
    // the width and not all of it.
    const int columns = std::min(std::clamp(int(body.width() / (128 * dp)), 2, 4), std::max(count, 2));
    const float width = (body.width() - (8 + GAP * float(columns - 1)) * dp) / float(columns);
    // The tile with the most lines sets the height for its whole group, which keeps the rows even.
    // Four lines make 13 × 4 + 30 = 82 units.
    size_t lines = 0;
    for (const auto& opt : group.opts) lines = std::max(lines, opt.lines.size() + remarks(opt, width).size());
    const float height = (13 * float(lines) + 30) * dp;
    for (int i = 0; i < count; ++i) {
      const auto& opt = group.opts[size_t(i)];
      const float left = body.left + 4 * dp + float(i % columns) * (width + GAP * dp);
      const float top = y + float(i / columns) * (height + GAP * dp), bottom = top + height;
      if (!shows(top, bottom)) continue;
      tile(opt, {left, top, left + width, bottom}, opt.value == picked);
      // The id holds both group and position, so a group may not have more than MOST_OPTS tiles or
      // its ids would run into the next group's. The touch area is cut to the body, or a tile
      // scrolled half out would take taps meant for the header or footer.
      sim.btn(Cmd::PICK + PickerChoice::MOST_OPTS * index + i, Kind::HIT_ONLY, Icon::NONE, {}, false, left,
              std::max(top, body.top), left + width, std::min(bottom, body.bottom))
          .disabled = !opt.block.empty();
    }
    // Rows are rounded up: 5 tiles in 4 columns give (5 + 3) / 4 = 2.
    y += GAP * dp + float((count + columns - 1) / columns) * (height + GAP * dp);
  }

  // Why a tile can't be chosen, or what speaks against it.
  std::vector<std::string> remarks(const PickerSheet::Opt& opt, float width) const {
    // Size and width have to be those that tile() draws with, because group() counts these lines
    // to set the tile's height.
    sim.textPaint.textSize = 10 * dp;
    // A block takes the place of a hint; the two are not shown together.
    auto lines = sim.wrap(opt.block.empty() ? opt.hint : opt.block, width - 16 * dp);
    if (lines.size() > MOST_REMARKS) {
      lines.resize(MOST_REMARKS);
      lines.back() += " …";
    }
    return lines;
  }

  void tile(const PickerSheet::Opt& opt, const RectF& r, bool picked) {
    const bool blocked = !opt.block.empty();
    // Blocked outranks picked for the fill, but a picked tile keeps its outline even when it is
    // blocked.
    sim.fillPaint.color = blocked ? 0x0FFFFFFF : picked ? 0x405B4BFF : 0x1AFFFFFF;
    sheet.drawRoundRect(r, 10 * dp, 10 * dp, sim.fillPaint);
    if (picked) sim.outline(sheet, r, 0xFF8C7CFF, 10 * dp, 2 * dp);

    const float x = r.left + 8 * dp, width = r.width() - 16 * dp;
    sim.label(sheet, opt.label, x, r.top + 18 * dp, width - (opt.now ? 30 * dp : 0), 12.5f * dp,
              blocked ? 0x66FFFFFF : Tone::WHITE, true);
    if (opt.now) {
      // The alignment is shared, so it goes back to LEFT at once; the labels that follow start
      // from their left edge.
      sim.textPaint.textAlign = Paint::RIGHT;
      sim.label(sheet, "NOW", r.right - 8 * dp, r.top + 17 * dp, 30 * dp, 9 * dp, CAPTION);
      sim.textPaint.textAlign = Paint::LEFT;
    }
    // Both calls of write move this on, so the remarks follow directly below the lines.
    float base = r.top + 33 * dp;
    const auto write = [&](const std::vector<std::string>& lines, float size, Argb color) {
      for (const std::string& text : lines) {
        sim.label(sheet, text, x, base, width, size * dp, color);
        base += 13 * dp;
      }
    };
    write(opt.lines, 10.5f, blocked ? 0x55FFFFFF : 0xAAFFFFFF);
    write(remarks(opt, r.width()), 10, blocked ? 0xAAFF9A70 : Tone::ATTENTION);
  }

  void comparison(const std::vector<PickerSheet::Diff>& diffs) {
    // Indexed by tone + 1: -1 is worse, 0 neutral and 1 better.
    constexpr std::array<Argb, 3> TONES{0xFFFF8080, Tone::WHITE, Tone::GOOD};
    caption("BEFORE → AFTER");
    // Label, before and after take 40, 30 and 30 percent of the width. The room for the before
    // text ends 18 units short of the last column, which leaves space for the arrow.
    const float w = body.width(), before = body.left + 0.4f * w, after = body.left + 0.7f * w;
    const float size = 11.5f * dp, beforeRoom = 0.3f * w - 18 * dp, afterRoom = 0.3f * w - 8 * dp;
    for (const auto& diff : diffs) {
      sim.textPaint.textSize = size;
      const auto was = sim.wrap(diff.before, beforeRoom), is = sim.wrap(diff.after, afterRoom);
      // The longer of the two values sets the row's height, and an empty one still gets a line:
      // two lines make 4 + 14 × 2 = 32 units.
      const float height = (4 + 14 * float(std::max({was.size(), is.size(), size_t(1)}))) * dp;
      if (shows(y, y + height)) {
        const auto write = [&](const std::vector<std::string>& lines, float x, float room, Argb color,
                               bool bold) {
          for (size_t i = 0; i < lines.size(); ++i)
            sim.label(sheet, lines[i], x, y + (12 + 14 * float(i)) * dp, room, size, color, bold);
        };
        write({diff.label}, body.left + 8 * dp, 0.4f * w - 14 * dp, 0xBBFFFFFF, false);
        write(was, before, beforeRoom, 0xCCFFFFFF, false);
        write({"→"}, after - 14 * dp, 14 * dp, 0x88FFFFFF, false);
        write(is, after, afterRoom, TONES[size_t(diff.tone + 1)], diff.tone != 0);
      }
      y += height;
    }
  }

  SimView& sim;
  Sheet& sheet;
  const RectF body;
  const float dp;
  float y;
};

}  // namespace

void Picker::frame() {
  // renew() may close the sheet, so choice can be null after it.
  if (choice && view.sim.frameCount - renewed >= RENEW_FRAMES) renew();
}

// Needs an open choice. It also updates body, scroll and scrollMax, which outlast the call.
void Picker::layOut(Sheet& sheet) {
  SimView& sim = view.sim;
  const PickerSheet& shown = choice->shown;
  const float dp = sim.density, w = float(sim.width), h = float(sim.height);
  sim.fillPaint.color = 0x99000000;
  sheet.drawRect(0, 0, w, h, sim.fillPaint);
  sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, 0, 0, w, h);

  const float height = std::min(h - 60 * dp, 760 * dp);
  const float width = std::min(w - 16 * dp, 600 * dp), inner = width - 32 * dp;
  sim.textPaint.textAlign = Paint::LEFT;
  // The size that the footer texts are drawn in below, so the line counts that set the footer's
  // height are right.
  sim.textPaint.textSize = 11.5f * dp;
  const auto notes = sim.wrap(shown.note, inner), blocks = sim.wrap(shown.block, inner);
  // Each line of note or block adds 15 units to the footer and takes them from the scrolling body;
  // three lines make 58 + 45 = 103.
  const float header = 46 * dp, footer = (58 + 15 * float(notes.size() + blocks.size())) * dp;
  // The measuring pass. Its width has to equal that of the body below, or text would wrap
  // differently and the height would be off.
  const float content =
      BodyPainter(sim, sheet, {0, 0, width - 16 * dp, 0}, 0).paint(shown, choice->pick) + 8 * dp;
  const RectF panel{(w - width) / 2, (h - height) / 2, (w + width) / 2, (h + height) / 2};
  body = {panel.left + 8 * dp, panel.top + header, panel.right - 8 * dp, panel.bottom - footer};
  // Content that fits gives 0 and so no scrolling. When the sheet has become shorter since the
  // last layout, the next line pulls the scroll back to the new end.
  scrollMax = std::max(0.0f, std::floor(content - body.height()));
  scroll = std::min(scroll, scrollMax);

  sim.panel(sheet, panel, 0xF7101830, 18 * dp);
  sim.label(sheet, shown.title, panel.left + 16 * dp, panel.top + 28 * dp, width - 80 * dp, 17 * dp,
            Tone::WHITE, true);
  // The clip cuts off tiles that reach past the body, which shows() lets through when any part of
  // them is inside. It has to be lifted again before the scroll bar and footer are drawn.
  sheet.save();
  sheet.clipRect(body);
  BodyPainter(sim, sheet, body, scroll).paint(shown, choice->pick);
  sheet.restore();
  drawScrollBar(sim, sheet, body, panel.right, scroll, scrollMax);

  float y = body.bottom + 14 * dp;
  const auto write = [&](const std::vector<std::string>& lines, Argb color) {
    for (const std::string& line : lines) {
      sim.label(sheet, line, panel.left + 16 * dp, y, inner, 11.5f * dp, color);
      y += 15 * dp;
    }
  };
  write(notes, Tone::WHITE);
  write(blocks, Tone::ATTENTION);
  drawButtons(sheet, panel);
}

void Picker::drawButtons(Sheet& sheet, const RectF& panel) {
  const PickerSheet& shown = choice->shown;
  const float dp = view.sim.density, width = panel.width();
  const auto button = [&](int id, int kind, Icon::Id icon, std::string_view label, const RectF& bounds) {
    Btn& control = view.sim.btn(id, kind, icon, label, id == Cmd::PICK_COMMIT, bounds);
    // Set before drawing so that the button can look disabled too. A blocking reason stops the
    // commit button alone; Cancel and the second button still work.
    control.disabled = id == Cmd::PICK_COMMIT && !shown.block.empty();
    view.sim.drawBtn(sheet, control);
  };
  button(Cmd::PICK_CANCEL, Kind::ROUND, Icon::CROSS, {},
         {panel.right - 44 * dp, panel.top + 8 * dp, panel.right - 10 * dp, panel.top + 42 * dp});

  const bool three = !shown.altLabel.empty();
  // Three buttons share the width, two keep to a fixed size. On a panel of 600 units, three get
  // about 246 for commit, 134 for Cancel and the remaining 179 for the second; two get 220 and
  // 132.
  const float commit = three ? 0.44f * (width - 40 * dp) : std::min(220 * dp, 0.48f * width);
  const float cancel = three ? 0.24f * (width - 40 * dp) : 0.6f * commit;
  const float left = panel.left + 12 * dp, right = panel.right - 12 * dp;
  const float top = panel.bottom - 46 * dp, bottom = panel.bottom - 10 * dp;
  button(Cmd::PICK_CANCEL, Kind::PILL, Icon::NONE, "Cancel", {left, top, left + cancel, bottom});
  if (three)
    button(Cmd::PICK_SECOND, Kind::PILL, Icon::NONE, shown.altLabel,
           {left + cancel + 8 * dp, top, right - commit - 8 * dp, bottom});
  button(Cmd::PICK_COMMIT, Kind::PILL, Icon::NONE, shown.commitLabel, {right - commit, top, right, bottom});
}
