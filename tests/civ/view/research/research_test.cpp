/*
 * Checks the research page through the commands its buttons send: starting and cancelling a
 * technology, the reasons given for a closed one, and the choice of doctrines. Results are read
 * from the newest toast and from the civilization itself. A separate test checks which picture
 * stands for a technology.
 */
#include "civ/rules/doctrine.h"
#include "civ/view/commands.h"
#include "civ/view/hud_fixture.h"
#include "civ/view/pages/pages.h"
#include "civ/view/research/research_picture.h"

namespace {

class ResearchPageTest : public CivGameTest {
 protected:
  // Clears old toasts first, so an empty answer means that this press said nothing.
  std::string research(int tech) {
    run->view.toasts.clear();
    view->onUi(Cmd::RESEARCH_TECH + tech);
    return run->view.toasts.empty() ? "" : run->view.toasts.back().text;
  }
  // Takes the first technology in table order that can be researched and has a cost, or -1 if
  // there is none. Passing one in besides gives a second, different one.
  int available(int besides = -1) {
    for (const Tech& tech : Civ::TECHS)
      if (civ().techAvailable(tech) && tech.cost > 0 && tech.id != besides) return tech.id;
    return -1;
  }
};

TEST_F(ResearchPageTest, StartsAndCancels) {
  civ().researched[Tech::ORBITAL_AGE] = true;
  const int tech = available();
  ASSERT_GE(tech, 0);
  civ().res[Civ::SCIENCE] = 0;
  EXPECT_EQ(research(tech), "Not enough science");
  civ().res[Civ::SCIENCE] = 1000;
  research(tech);
  ASSERT_GE(civ().slotOf(tech), 0);
  EXPECT_LT(civ().res[Civ::SCIENCE], 1000);
  while (civ().freeSlot() >= 0) civ().slotTech[size_t(civ().freeSlot())] = Tech::ASCENSION_GATE;
  EXPECT_EQ(research(available(tech)),
            "All 2 research slots are busy · settle another habitable world for more");
  // Pressing a technology that is under way cancels it and pays back its full cost, even with all
  // slots taken.
  research(tech);
  EXPECT_LT(civ().slotOf(tech), 0);
  EXPECT_DOUBLE_EQ(civ().res[Civ::SCIENCE], 1000);
}

TEST_F(ResearchPageTest, SaysWhyATechnologyIsClosed) {
  EXPECT_EQ(research(Tech::ORBITAL_AGE), "Complete this age's goals first. They are listed on the card");
  EXPECT_EQ(research(Tech::JUMP_DRIVE), "Reach the Interplanetary Age first");
  // With every age reached, the age no longer hides the next reason, the missing prerequisites.
  for (int age = 1; age < Tech::TIERS; ++age) civ().researched[size_t(Civ::AGE_TECH[size_t(age)])] = true;
  EXPECT_EQ(research(Tech::JUMP_DRIVE), "Research its prerequisites first");
  EXPECT_TRUE(holds(research(Tech::TRANSFER_AUTOPILOT), "Set up your home system first: "));
}

TEST_F(ResearchPageTest, FollowsADoctrineOnceItsAgeHasCome) {
  // These become the first doctrine that is open and the first that is not.
  int open = 0, closed = 0;
  while (!Doctrine::open(civ(), open)) ++open;
  while (Doctrine::open(civ(), closed)) ++closed;
  // Ids run in threes: option 1 of doctrine 2 would be DOCTRINE + 7.
  view->onUi(Cmd::DOCTRINE + 3 * open + 1);
  EXPECT_EQ(civ().doctrine[size_t(open)], 1);
  EXPECT_TRUE(holds(run->view.toasts.back().text, ": you now follow "));
  view->onUi(Cmd::DOCTRINE + 3 * closed + 2);
  EXPECT_LT(civ().doctrine[size_t(closed)], 0);
  EXPECT_TRUE(holds(run->view.toasts.back().text, "Opens in the "));
}

TEST(ResearchPictureTest, ShowsWhatATechnologyIsAbout) {
  using ResearchPicture::Motif;
  const auto motif = [](int tech) { return ResearchPicture::motifOf(Civ::TECHS[size_t(tech)]); };
  EXPECT_EQ(motif(Tech::ORBITAL_AGE), (Motif{Motif::ICON, Icon::FLAG}));
  EXPECT_EQ(motif(Tech::HYDROPONICS), (Motif{Motif::ICON, Icon::SPROUT}));
  EXPECT_EQ(motif(Tech::WARSHIPS).of, Motif::WARSHIP);
  EXPECT_EQ(motif(Tech::ORBITAL_TUGS).of, Motif::TUG);
  EXPECT_EQ(motif(Tech::LIVING_SHIPS), (Motif{Motif::CRAFT, Civ::COLONY_STARSHIP}));
  EXPECT_EQ(motif(Tech::ASCENSION_GATE), (Motif{Motif::CRAFT, Civ::ASCENSION_GATE}));
}

}  // namespace
