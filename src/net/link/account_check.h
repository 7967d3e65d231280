// A host in online mode admits only players with a verified account: it asks a guest for the token of theirs,
// and the account service whose that is.
#pragma once

#include <string>
#include <string_view>

#include "net/link/peer.h"

namespace Net {

extern std::string accountService;  // its address, as in "https://example.org"

// Makes the key for which guests protect their tokens. Once a frame, also ahead of hosting; true when it is
// ready.
bool prepareAccounts();

void ask(Peer& peer);
void heardToken(Peer& peer, std::string_view text);
// Whether the service knows the account; refuses the guest when it doesn't or can't say.
bool isVerified(Peer& peer);

}  // namespace Net
