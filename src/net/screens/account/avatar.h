// What stands for somebody at the left end of a Kind::POPOVER_ROW: an initial in place of the picture.
#pragma once

#include <string_view>

#include "ui/ui_kit.h"

// The presence colours a dot; without one there is none.
void drawAvatar(const UiKit& kit, Sheet& sheet, const RectF& row, std::string_view name,
                std::string_view presence = {});
