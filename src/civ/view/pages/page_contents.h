// What stands on the pages that this area has itself. Each function draws through the rows of view.pages,
// from the cursor down; those that take an id do what the page's buttons ask for and say whether it was one
// of them.
#pragma once

class CivView;

namespace PageContents {

void research(CivView& view);
bool researchUi(CivView& view, int id);

void empire(CivView& view);
bool empireUi(CivView& view, int id);

void fleet(CivView& view);

void market(CivView& view);
bool marketUi(CivView& view, int id);

void goals(CivView& view);

void drop(CivView& view);
bool dropUi(CivView& view, int id);

void ascension(CivView& view);

void weapons(CivView& view);
bool weaponsUi(CivView& view, int id);

}  // namespace PageContents
