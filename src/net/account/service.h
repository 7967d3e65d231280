// The way to the account service and back.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "net/account/api.h"
#include "store/context.h"
#include "store/json.h"

// Where the service is, as the setting "accountService" says, and the platform's requests to it. A test puts
// its own answers in their place.
class AccountService {
 public:
  explicit AccountService(Context& context) : settings(context.getSharedPreferences("vantrel")) {}
  virtual ~AccountService() = default;

  // Without a slash at its end. Empty when there is none, or one where others could read along.
  std::string address() const;
  std::string hostName() const;
  std::string linkPage() const;  // where players enter a code

  virtual int request(std::string_view method, const std::string& url, std::string_view token,
                      std::optional<std::string_view> body);
  virtual int pollStatus(int slot);
  virtual std::string pollBody(int slot);
  virtual void release(int slot);

 private:
  const SharedPreferences& settings;
};

struct AccountReply {
  int status = -1;                 // of HTTP; -1 when none came
  std::optional<JSONObject> json;  // whatever the status

  bool worked() const { return status >= 200 && status < 300; }
  const JSONObject* result() const { return worked() && json ? &*json : nullptr; }
  std::string error() const;  // in words for the player; empty when there is none
};

// Requests under way, and who waits for their answers. Of each kind there is one, and a newer one takes its
// place; only actions go side by side.
class AccountRequests {
 public:
  using Answer = std::function<void(const AccountReply&)>;

  explicit AccountRequests(AccountService& service) : service(service) {}
  AccountRequests(const AccountRequests&) = delete;
  ~AccountRequests();

  // False when it can't be sent: the service has no address, or too much is under way.
  bool start(const ZebApi::Request& request, std::string_view token, Answer answer = {});
  bool underWay(ZebApi::Kind kind) const;
  void poll();  // hands out the answers that have come
  // Somebody signed in or out: what is under way still arrives, but nobody hears the answer.
  void forget() { ++signIns; }

 private:
  struct PendingReq {
    int slot;
    ZebApi::Kind kind;
    int signIns;
    Answer answer;
  };

  AccountService& service;
  std::vector<PendingReq> pending;
  int signIns = 0;
};
