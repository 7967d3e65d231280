/*
 * Asks the player whether the host may know the account and passes the answer to the current
 * session, whose question both brings this page up and, once it is no longer asked, ends it.
 */
#include "net/screens/account_question.h"

#include "net/link/session.h"
#include "sandbox/menus/online_commands.h"

bool AccountQuestion::wanted() { return Net::cur && Net::cur->asksForAccount(); }

void AccountQuestion::layOut() {
  const float dp = sim.density;
  drawPanel(200 * dp, "SHOW YOUR ACCOUNT?",
            "This game admits only players who prove their Zembrel account to its host");
  const auto row = [&](float y) {
    return RectF(panel.left + 20 * dp, panel.top + y * dp, panel.right - 20 * dp, panel.top + (y + 46) * dp);
  };
  button(Cmd::SHARE_ACCOUNT, row(84), "Yes, I know this host", MAIN);
  button(Cmd::KEEP_ACCOUNT, row(138), "No, don't join");
}

bool AccountQuestion::command(int id) {
  if (id != Cmd::SHARE_ACCOUNT && id != Cmd::KEEP_ACCOUNT) return false;
  Net::cur->answerAccount(id == Cmd::SHARE_ACCOUNT);
  return true;
}

// Going back counts as a no, so the session still gets an answer.
bool AccountQuestion::back() { return command(Cmd::KEEP_ACCOUNT); }
