// The player's conversations with other accounts, over everything else: their list, or the messages of one.
// Who plays in another player's galaxy reads and writes on its channels here too.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "civ/view/hub/chat.h"
#include "net/account/controller.h"
#include "sandbox/sim_view.h"
#include "ui/screen.h"
#include "ui/second_tap.h"

class MessagesPanel : public Screen {
 public:
  MessagesPanel(CivView& view, ZebController& account);

  std::string_view name() const override;
  bool over() const override { return Screen::over() || !account.snapshot()->messages.open; }
  float toastTop() const override { return foot(1, 0, 1).top - 114 * kit.density; }  // three of them
  void layOut() override;
  bool command(int id) override;
  void close() override;
  bool leads(int id) const override;

 private:
  using Thread = ZebSocial::Thread;
  struct Line {
    std::string name, text;  // the name begins a message
  };

  // The lines of buttons from the foot of the panel up.
  RectF foot(int line, int index, int of) const;
  void button(int id, Icon::Id icon, std::string_view label, const RectF& place, bool lit = false,
              bool idle = false);
  void note(std::string_view text, float y);

  void layOutList();
  void layOutChannels(const RectF& row);
  void layOutChannel();
  void layOutThread(const Thread& thread);
  void layOutMessages(const Thread& thread);
  void wrapMessages(const Thread& thread, float width);

  bool inGame() const;  // of another player, whose channels are at hand
  size_t perPage() const;
  void openRow(size_t index);
  void askMessage(const std::string& conversation);
  void askChannelMessage();
  void askPlayers(bool group);
  void leave(const std::string& conversation);

  SimView& sim;
  Chat& chat;
  ZebController& account;
  std::shared_ptr<const ZebSocial::Snapshot> now;  // as laid out
  RectF panel;
  int channel = ChatChannels::NONE;  // on show
  size_t page = 0;
  SecondTap leaving;

  // ---- the messages in lines, until others come or the panel changes its size
  std::shared_ptr<const ZebSocial::Snapshot> wrapped;
  float wrappedWidth = 0;
  std::string wrappedThread;
  std::vector<Line> lines;
};
