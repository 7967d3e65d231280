/*
 * Moves sensor studies forward and works the stations on worlds. runCraft() calls study() for each
 * working sensor, and a finished study may open new kinds of station. runOperations() gives every
 * station a status and hands those that nothing holds back to operate(), which adds their rates to
 * civ.prod and puts materials straight into the stockpile.
 */
#include <algorithm>
#include <cmath>

#include "civ/rules/economy/economy_day.h"
#include "civ/rules/words.h"

// Several craft at one world share the work.
void EconomyDay::study(const CraftRec& c) {
  const int study = Civ::studyOf(c.kind);
  if (civ.studied(c.sys, c.world, study) || !civ.worlds) return;
  const int type = civ.worlds->type(c.sys, c.world);
  const bool ringed = civ.worlds->ringed(c.sys, c.world);
  // The shift binds tighter than the &, so this tests one bit: a mask of 5 with study 2 gives 1,
  // with study 1 it gives 0.
  if (!(Civ::studiesUseful(type, ringed) >> study & 1)) return;

  const std::string key = Civ::studyKey(study, c.sys, c.world);
  double& done = civ.studies[key];
  // Every sensor adds the full step to the same entry, so two of them finish a ten-day study in
  // five.
  done += days;
  if (done < Civ::STUDY_DAYS[size_t(study)]) return;
  // This ends the life of the entry that done refers to, so done must not be used below.
  civ.studies.erase(key);
  civ.doneKeys.insert(key);

  std::string opened;
  for (int op : Civ::opsFor(type, ringed))
    if ((Civ::OP_STUDIES[size_t(op)] >> study & 1) && civ.opReady(c.sys, c.world, op))
      opened += (opened.empty() ? " · a station there can now build: " : ", ") +
                std::string(Civ::OP_NAMES[size_t(op)]);
  civ.tell(Message::DONE,
           std::string(Civ::STUDY_NAMES[size_t(study)]) + " of " + c.world + " complete" + opened);
}

void EconomyDay::runOperations() {
  for (WorldOp& op : civ.worldOps) {
    // Cleared first, so a station that stands idle shows no output from an earlier step.
    op.out.fill(0);
    op.running = false;
    if (op.repairDays > 0) {
      // Repair takes up the whole step, even if it ends early; the station can work from the next
      // one.
      op.repairDays = std::max(0.0, op.repairDays - days);
      op.status = "offline · " + wholeDays(std::ceil(op.repairDays)) + " to repair";
    } else if (!civ.crew(op.sys, op.world)) {
      op.status = "idle · needs a powered Orbital Station in orbit";
    } else if (civ.inDebt) {
      op.status = "idle · in debt";
    } else {
      operate(op);
    }
    // Idle and broken stations pay as well. The sum is charged by fixedFlows(), which runs later.
    upkeepSum += 0.5 * op.level * upkeep;
  }
}

void EconomyDay::operate(WorldOp& op) {
  const auto kind = size_t(op.kind);
  int sensors = 0;
  for (size_t study = 0; study < Civ::STUDY_KIND.size(); ++study) {
    const auto watches = [&op, study](const CraftRec& c) {
      return c.kind == Civ::STUDY_KIND[study] && c.placed && c.world == op.world && c.dormantDays <= 0;
    };
    // Looks for one craft of each useful kind, so a second of the same kind adds nothing.
    if (Civ::OP_STUDIES[kind] >> study & 1) sensors += civ.findCraft(op.sys, watches) != nullptr;
  }
  // Levels start at 1, and a 0 would read outside the table. Two sensors give 1 + 0.15 * 2 = 1.3
  // before the level's factor.
  const double output = (1 + 0.15 * sensors) * Civ::OP_LEVEL_MUL[size_t(op.level) - 1];
  for (size_t r = 0; r < op.out.size(); ++r) {
    op.out[r] = Civ::OP_OUT[kind][r] * output * civ.modOf(op.sys, int(r)) * (r == Civ::SCIENCE ? science : 1);
    civ.prod[r] += op.out[r];
  }
  op.running = true;
  op.status = sensors ? "running · +" + whole(15 * sensors) + "% from sensors in orbit" : "running";

  const bool home = op.sys == civ.homeSys;
  // A negative key means the station yields no material. The home system gets none either.
  if (!home && Civ::OP_KEY[kind] >= 0)
    civ.addMat(op.sys, Civ::OP_KEY[kind], output * Civ::OP_KEY_DAY[kind] * days);
  if (op.kind == Civ::HELIUM_3_SCOOP) {
    civ.addMat(op.sys, Civ::HELIUM_3, 3 * output * civ.he3Factor(op.sys, op.world) * days);
    if (home) op.status += " · no helium-3 to stockpile in your home system";
  }
}
