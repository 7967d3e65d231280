/*
 * Builds the service's addresses, sends requests through the platform's numbered slots and brings
 * answers back to their callers. start() records a slot with the current sign-in count, and poll()
 * reads and releases finished slots, then calls the answer if the count still matches. A recorded
 * slot is released by poll(), by a newer request that replaces it, or by the destructor.
 */
#include "net/account/service.h"

#include <algorithm>
#include <utility>

#include "platform/net/http.h"
#include "store/text.h"

static constexpr size_t LONGEST_ERROR = 200;

std::string AccountService::address() const {
  std::string address = settings.getString("accountService");
  while (address.ends_with('/')) address.pop_back();
  return kx_http_private(address) ? address : std::string();
}

std::string AccountService::hostName() const {
  std::string name = address();
  // Without an address find() returns npos, and adding 3 wraps around to 2; erasing that from an
  // empty string is allowed and leaves it empty.
  name.erase(0, name.find("://") + 3);
  return name.substr(0, name.find_first_of(":/"));
}

std::string AccountService::linkPage() const {
  const std::string base = address();
  return base.empty() ? base : base + "/link";
}

int AccountService::request(std::string_view method, const std::string& url, std::string_view token,
                            std::optional<std::string_view> body) {
  return kx_http_request(method, url, token, body);
}
int AccountService::pollStatus(int slot) { return kx_http_poll_status(slot); }
std::string AccountService::pollBody(int slot) { return kx_http_poll_body(slot); }
void AccountService::release(int slot) { kx_http_release(slot); }

// A body that isn't JSON is no exception for the caller: the reply keeps its status and has no
// json.
static std::optional<JSONObject> readJson(const std::string& text) {
  try {
    return JSONObject(text);
  } catch (const JSONException&) {
    return {};
  }
}

std::string AccountReply::error() const {
  return json ? std::string(utf16Prefix(json->optString("error"), LONGEST_ERROR)) : std::string();
}

// Gives the slots back without calling an answer. The service must still exist at this point.
AccountRequests::~AccountRequests() {
  for (const PendingReq& request : pending) service.release(request.slot);
}

bool AccountRequests::start(const ZebApi::Request& request, std::string_view token, Answer answer) {
  if (request.kind != ZebApi::Kind::ACTION) {
    // The older request's answer is never called, and it is dropped even if the new one then can't
    // be sent. Requests from before a forget() are left to finish.
    std::erase_if(pending, [&](const PendingReq& older) {
      if (older.kind != request.kind || older.signIns != signIns) return false;
      service.release(older.slot);
      return true;
    });
  }
  const std::string address = service.address();
  const int slot =
      address.empty() ? -1 : service.request(request.method, address + request.path, token, request.body);
  if (slot >= 0) pending.push_back({slot, request.kind, signIns, std::move(answer)});
  return slot >= 0;
}

bool AccountRequests::underWay(ZebApi::Kind kind) const {
  return std::any_of(pending.begin(), pending.end(), [&](const PendingReq& request) {
    return request.kind == kind && request.signIns == signIns;
  });
}

void AccountRequests::poll() {
  // An answer may start further requests, and these may take others' places.
  for (size_t i = 0; i < pending.size();) {
    const int slot = pending[i].slot, status = service.pollStatus(slot);
    if (status == 0) {
      ++i;
      continue;
    }
    // Taken out before the answer runs, because the answer may add or erase entries. If an erased
    // one makes others move up past i, the next poll finds them.
    const PendingReq request = std::move(pending[i]);
    pending.erase(pending.begin() + ptrdiff_t(i));
    const AccountReply reply{status, readJson(service.pollBody(slot))};
    // Released first, so a request started by the answer can already have this slot.
    service.release(slot);
    // Compared for each answer, so a forget() in one silences the older ones still to come in this
    // loop.
    if (request.answer && request.signIns == signIns) request.answer(reply);
  }
}
