// All that the player gets to see of the account: the picture for the screens, and notices that the shell
// shows as toasts.
#pragma once

#include <deque>
#include <memory>
#include <string>
#include <utility>

#include "net/account/social.h"

class AccountDisplay {
 public:
  const ZebSocial::Snapshot& shown() const { return next; }
  ZebSocial::Snapshot& edit() {
    published.reset();
    return next;
  }
  std::shared_ptr<const ZebSocial::Snapshot> snapshot() {
    if (!published) published = std::make_shared<const ZebSocial::Snapshot>(next);
    return published;
  }

  void tell(std::string notice) { notices.push_back(std::move(notice)); }
  // Empty when there is none.
  std::string takeNotice() {
    if (notices.empty()) return {};
    std::string notice = std::move(notices.front());
    notices.pop_front();
    return notice;
  }

 private:
  ZebSocial::Snapshot next;
  std::shared_ptr<const ZebSocial::Snapshot> published;
  std::deque<std::string> notices;
};
