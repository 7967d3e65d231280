/*
 * Runs web requests with curl on one worker thread and hands the answers back through numbered
 * slots. kx_http_request fills a Request, puts it in a slot and queues it for the Worker, whose
 * loop makes a Transfer of it. The atomic status carries the answer back: the worker fills the
 * response first and sets the status last, and kx_http_poll_body reads the response only once the
 * status isn't 0. Slot and transfer share the Request, so releasing a slot never frees what curl
 * still uses.
 */
#include "platform/net/http.h"

#include <curl/curl.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <list>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace {

constexpr size_t SLOTS = 16, MAX_RESPONSE = 4 << 20;
constexpr long TIMEOUT_MS = 12'000, MAX_REDIRECTS = 16;

struct Request {
  std::string method, url, token;
  std::optional<std::string> body;
  std::string response;
  std::atomic<int> status = 0;  // set last: who sees it may read the response
  std::atomic<bool> released = false;
};
using RequestPtr = std::shared_ptr<Request>;

// Nothing when the text is no URL.
std::string partOfUrl(const std::string& text, CURLUPart which) {
  const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
  char* part = nullptr;
  if (curl_url_set(url.get(), CURLUPART_URL, text.c_str(), 0) != CURLUE_OK ||
      curl_url_get(url.get(), which, &part, 0) != CURLUE_OK)
    return {};
  const std::unique_ptr<char, decltype(&curl_free)> owned(part, curl_free);
  return part;
}

bool staysHere(const std::string& url) {
  const std::string host = partOfUrl(url, CURLUPART_HOST);
  return partOfUrl(url, CURLUPART_SCHEME) == "http" &&
         (host == "127.0.0.1" || host == "localhost" || host == "[::1]");
}

// The response never exceeds the maximum, so the subtraction can't wrap. With 4,190,000 of the
// 4,194,304 bytes held, a chunk of 4,304 still fits and one of 4,305 fails the transfer.
size_t receive(const char* bytes, size_t, size_t count, void* request) {
  std::string& response = static_cast<Request*>(request)->response;
  if (count > MAX_RESPONSE - response.size()) return 0;  // ends the transfer
  response.append(bytes, count);
  return count;
}

// A request on its way, with all that curl reads meanwhile.
class Transfer {
 public:
  Transfer(CURLM* multi, RequestPtr started)
      : request(std::move(started)), multi(multi), easy(curl_easy_init()) {
    // curl_easy_setopt is variadic and converts nothing, so each value must already have the type
    // its option expects: hence 1L and curl_off_t.
    const auto set = [this](CURLoption option, auto value) { curl_easy_setopt(easy, option, value); };
    set(CURLOPT_URL, request->url.c_str());
    if (staysHere(request->url)) set(CURLOPT_PROXY, "");  // it would read along
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    set(CURLOPT_FOLLOWLOCATION, request->token.empty() && !request->body ? 1L : 0L);
    set(CURLOPT_MAXREDIRS, MAX_REDIRECTS);
    set(CURLOPT_TIMEOUT_MS, TIMEOUT_MS);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L);  // giving up never waits for a name to be resolved

    addHeader("Accept: application/json");
    addHeader("User-Agent: VantrelCiv-Apple");
    if (!request->token.empty()) addHeader("Authorization: Bearer " + request->token);
    // curl keeps only a pointer to the body, which must stay unchanged while the transfer lives.
    // An empty body is still posted; only a missing one makes a GET.
    if (request->body) {
      addHeader("Content-Type: application/json; charset=utf-8");
      set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request->body->size()));
      set(CURLOPT_POSTFIELDS, request->body->data());
    }
    set(CURLOPT_HTTPHEADER, headers);
    if (request->method != (request->body ? "POST" : "GET"))
      set(CURLOPT_CUSTOMREQUEST, request->method.c_str());

    set(CURLOPT_WRITEFUNCTION, receive);
    set(CURLOPT_WRITEDATA, request.get());
    set(CURLOPT_PRIVATE, request.get());
    curl_multi_add_handle(multi, easy);
  }
  Transfer(const Transfer&) = delete;
  // The handle leaves the multi handle before it is cleaned up, and the header list goes last
  // because the handle refers to it.
  ~Transfer() {
    curl_multi_remove_handle(multi, easy);
    curl_easy_cleanup(easy);
    curl_slist_free_all(headers);
  }

  bool over() const { return request->status != 0 || request->released; }

 private:
  void addHeader(const std::string& line) { headers = curl_slist_append(headers, line.c_str()); }

  const RequestPtr request;
  CURLM* const multi;
  CURL* const easy;
  curl_slist* headers = nullptr;
};

// The thread that talks to the servers. It sleeps unless something moves.
class Worker {
 public:
  Worker() : thread([this] { run(); }) {}
  // The flag is set before the wake-up, so the woken loop sees it. Joining ends run() and with it
  // the transfers, which need the multi handle until then.
  ~Worker() {
    stopping = true;
    wake();
    thread.join();
    curl_multi_cleanup(multi);
  }

  void start(RequestPtr request) {
    {
      std::lock_guard lock(mutex);
      started.push_back(std::move(request));
    }
    wake();
  }
  // May be called from any thread. A wake-up that comes before the poll ends the next one at once,
  // so no request is left lying.
  void wake() { curl_multi_wakeup(multi); }

 private:
  void run() {
    std::list<Transfer> transfers;
    while (!stopping) {
      {
        std::lock_guard lock(mutex);
        for (RequestPtr& request : started) transfers.emplace_back(multi, std::move(request));
        started.clear();
      }
      int running = 0;
      curl_multi_perform(multi, &running);
      reportFinished();
      transfers.remove_if([](const Transfer& transfer) { return transfer.over(); });
      // curl returns sooner for its own timeouts, so the 60 seconds don't delay the 12-second
      // limit.
      curl_multi_poll(multi, nullptr, 0, 60'000, nullptr);
    }
  }

  void reportFinished() {
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
      Request* request = nullptr;
      long status = 0;
      curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &request);
      // An error status such as 404 is also an answer and keeps its body. Only a failed transfer
      // loses what it had received, and reports -1, since 0 would mean it still runs.
      if (message->data.result == CURLE_OK) {
        curl_easy_getinfo(message->easy_handle, CURLINFO_RESPONSE_CODE, &status);
      } else {
        request->response.clear();
      }
      request->status = status > 0 ? int(status) : -1;
    }
  }

  CURLM* const multi = (curl_global_init(CURL_GLOBAL_DEFAULT), curl_multi_init());
  std::mutex mutex;
  std::vector<RequestPtr> started;
  std::atomic<bool> stopping = false;
  std::thread thread;  // last: it uses the others
};

Worker& worker() {
  static Worker worker;
  return worker;
}

std::array<RequestPtr, SLOTS> slots;  // game thread

Request* at(int slot) { return slot >= 0 && slot < int(SLOTS) ? slots[size_t(slot)].get() : nullptr; }

// With a line break in it, a text could add headers of its own.
bool isPlain(std::string_view text) {
  // As unsigned char, bytes above 127 pass; spaces and control characters don't. Empty text
  // passes, which a missing token or method relies on.
  return std::all_of(text.begin(), text.end(), [](unsigned char c) { return c > ' ' && c != 127; });
}

}  // namespace

bool kx_http_private(std::string_view url) {
  const std::string text(url);
  return partOfUrl(text, CURLUPART_SCHEME) == "https" || staysHere(text);
}

int kx_http_request(std::string_view method, std::string_view url, std::string_view token,
                    std::optional<std::string_view> body) {
  const auto free = std::find(slots.begin(), slots.end(), nullptr);
  if (url.empty() || free == slots.end()) return -1;
  // The slot is taken even if the request is refused below: the caller then polls -1 and must
  // release the number all the same.
  const auto request = *free = std::make_shared<Request>();
  request->method = method.empty() ? "GET" : method;
  request->url = url;
  request->token = token;
  request->body = body;
  const bool isUrl = !partOfUrl(request->url, CURLUPART_URL).empty();
  if (isPlain(method) && isPlain(url) && isPlain(token) && isUrl && (token.empty() || kx_http_private(url))) {
    worker().start(request);
  } else {
    request->status = -1;
  }
  return int(free - slots.begin());
}

int kx_http_get(std::string_view url) { return kx_http_request("GET", url); }
int kx_http_post_json(std::string_view url, std::string_view body) {
  return kx_http_request("POST", url, {}, body);
}

int kx_http_poll_status(int slot) {
  const Request* request = at(slot);
  return request ? request->status.load() : -1;
}

std::string kx_http_poll_body(int slot) {
  const Request* request = at(slot);
  return request && request->status != 0 ? request->response : std::string();
}

// The flag is set before the wake-up, so the worker drops the running transfer at once. The slot
// is free for a new request immediately, whatever the worker still holds.
void kx_http_release(int slot) {
  Request* request = at(slot);
  if (!request) return;
  request->released = true;
  if (request->status == 0) worker().wake();
  slots[size_t(slot)] = nullptr;
}
