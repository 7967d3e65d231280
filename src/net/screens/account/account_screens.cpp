/*
 * Runs the account's controller once a frame and turns what it hands back into toasts, the sign-in
 * card or a joined game. The friends panel is opened from here too, in place of the pause menu.
 */
#include "net/screens/account/account_screens.h"

#include "net/account/controller.h"
#include "net/screens/account/friends_panel.h"
#include "net/screens/account/invitation.h"
#include "net/screens/account/link_card.h"
#include "platform/platform.h"
#include "sandbox/menus/pause_menu.h"
#include "sandbox/menus/title.h"

void AccountScreens::frame(SimView& sim, ZebController& account,
                           const std::function<void(const FoundGame&)>& join) {
  account.setPresenceStatus(sim.screens.find<TitleMenu>() ? "Main Menu" : "In Galaxy");
  account.poll(kx_time_now_ms());
  // An empty notice ends the loop, so several in one frame all become toasts.
  for (std::string notice = account.takeNotice(); !notice.empty(); notice = account.takeNotice())
    sim.toast(std::move(notice));
  if (account.snapshot()->link && !sim.screens.find<LinkCard>()) sim.screens.open<LinkCard>(sim, account);

  const std::string invitation = account.takeAcceptedSessionId();
  if (invitation.empty()) return;
  const auto game = Invitation::game(invitation);
  if (!game) return sim.toast("That invitation can't be read");
  // When saving fails, the player stays in the open game.
  if (sim.saveGame()) join(*game);  // which leaves the open game behind
}

void AccountScreens::openFriends(CivView& view, ZebController& account) {
  view.sim.screens.close<PauseMenu>();
  view.sim.screens.raise<FriendsPanel>(view, account);
}
