// The key pair of a host that admits only verified accounts: players encrypt their tokens for it. It is made
// once a run, on a thread of its own because that takes up to seconds, and never leaves the memory.
#pragma once

#include <future>
#include <memory>
#include <stop_token>

struct evp_pkey_st;

namespace MultiplayerAccountCrypto {

struct FreeKey {
  void operator()(evp_pkey_st* key) const;
};
using KeyPtr = std::unique_ptr<evp_pkey_st, FreeKey>;

class HostKey {
 public:
  ~HostKey();

  // Once a frame: the first call starts the work, and one that failed is started again. True when the key is
  // ready.
  bool step();
  bool ready() const { return key != nullptr; }
  evp_pkey_st* get() const { return key.get(); }

 private:
  std::stop_source stopping;
  std::future<KeyPtr> making;
  KeyPtr key;
};

}  // namespace MultiplayerAccountCrypto
