/*
 * Runs the kx_http functions against small servers on this machine. Each Server answers on its own
 * thread, one connection at a time, with what a test's function makes of the request; some tests
 * send the request itself back as the body and inspect it there. A request gets a slot number, and
 * finished() waits until that slot's status is no longer 0. The fixture releases the slots after
 * each test, so that the next one can count from 0.
 */
#include "platform/net/http.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <functional>
#include <thread>

namespace {

using namespace std::chrono_literals;

// Answers each connection's one request with what the function makes of it; an empty answer never comes.
class Server {
 public:
  using Answer = std::function<std::string(const std::string& request)>;

  // Port 0 lets the system choose a free port, which getsockname reads back. The thread starts
  // last, when the port and the members it uses are ready.
  explicit Server(Answer answer) : answer(std::move(answer)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(listener, reinterpret_cast<sockaddr*>(&address), size);
    listen(listener, 32);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    port = std::to_string(ntohs(address.sin_port));
    thread = std::thread([this] { run(); });
  }
  // The loop's poll waits 10 ms at most, so join returns soon. Only then may the kept connections
  // be closed, since the thread adds to that list.
  ~Server() {
    stopping = true;
    thread.join();
    for (const int connection : open) close(connection);
    close(listener);
  }

  std::string url(const std::string& path, const std::string& host = "127.0.0.1") const {
    return "http://" + host + ":" + port + path;
  }

 private:
  void run() {
    while (!stopping) {
      pollfd wait = {listener, POLLIN, 0};
      if (poll(&wait, 1, 10) != 1) continue;
      const int connection = accept(listener, nullptr, nullptr);
      std::string request;
      char bytes[4096];
      while (!isWhole(request)) {
        const ssize_t count = recv(connection, bytes, sizeof bytes, 0);
        if (count <= 0) break;
        request.append(bytes, size_t(count));
      }
      const std::string response = answer(request);
      for (size_t sent = 0; sent < response.size();) {
        // send may take only part of the bytes, so the loop goes on from there. MSG_NOSIGNAL turns
        // a client that hung up early into an error instead of a SIGPIPE that would end the tests.
        const ssize_t count = send(connection, &response[sent], response.size() - sent, MSG_NOSIGNAL);
        if (count <= 0) break;
        sent += size_t(count);
      }
      // Kept open until the server ends, so that the client goes on waiting; a close would end its
      // request.
      if (response.empty()) {
        open.push_back(connection);
      } else {
        close(connection);
      }
    }
  }

  static bool isWhole(const std::string& request) {
    const size_t end = request.find("\r\n\r\n"), length = request.find("Content-Length: ");
    if (end == request.npos) return false;
    // Without the header, length is npos, which is not below end, and the body counts as empty;
    // the same holds when the words occur only in the body. The 16 skips "Content-Length: "
    // itself.
    return request.size() >= end + 4 + (length < end ? std::strtoul(&request[length + 16], nullptr, 10) : 0);
  }

  const Answer answer;
  const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  std::string port;
  std::vector<int> open;
  std::atomic<bool> stopping = false;
  std::thread thread;
};

std::string response(const std::string& status, const std::string& body, const std::string& header = "") {
  return "HTTP/1.1 " + status + "\r\n" + header + "Content-Length: " + std::to_string(body.size()) +
         "\r\n\r\n" + body;
}

// Gives the status, or 0 if nothing is decided after 20000 waits of at least 1 ms, which leaves
// room for the 12 seconds after which a request gives up.
int finished(int slot) {
  for (int i = 0; i < 20'000 && kx_http_poll_status(slot) == 0; ++i) std::this_thread::sleep_for(1ms);
  return kx_http_poll_status(slot);
}

class Http : public testing::Test {
 protected:
  Http() { setenv("no_proxy", "*", 1); }
  ~Http() override {
    for (int slot = 0; slot < 16; ++slot) kx_http_release(slot);
  }
};

TEST_F(Http, SendsWhatTheServicesExpect) {
  const Server server([](const std::string& request) { return response("200 OK", request); });
  const auto sent = [](int slot) { return finished(slot) == 200 ? kx_http_poll_body(slot) : "no answer"; };
  const auto has = [](const std::string& request, const char* text) {
    return request.find(text) != request.npos;
  };

  const std::string get = sent(kx_http_get(server.url("/list?q=%C3%A9")));
  EXPECT_TRUE(get.starts_with("GET /list?q=%C3%A9 HTTP/1.1\r\n"));
  EXPECT_TRUE(has(get, "\r\nAccept: application/json\r\n") &&
              has(get, "\r\nUser-Agent: VantrelCiv-Apple\r\n"));
  EXPECT_FALSE(has(get, "Authorization") || has(get, "Content-Type"));

  const std::string remove = sent(kx_http_request("DELETE", server.url("/presence"), "to.ken", R"({"é":1})"));
  EXPECT_TRUE(remove.starts_with("DELETE /presence "));
  EXPECT_TRUE(has(remove, "\r\nAuthorization: Bearer to.ken\r\n"));
  EXPECT_TRUE(has(remove, "\r\nContent-Type: application/json; charset=utf-8\r\n"));
  EXPECT_TRUE(remove.ends_with("\r\n\r\n{\"é\":1}"));

  const std::string empty = sent(kx_http_post_json(server.url("/"), ""));
  EXPECT_TRUE(empty.starts_with("POST / ") && has(empty, "Content-Length: 0\r\n") &&
              has(empty, "Content-Type"));
}

TEST_F(Http, GivesEveryAnswerWhole) {
  const std::string list(200'000, 'x');
  const Server server([&](const std::string& request) {
    if (request.starts_with("GET /list")) return response("200 OK", list);
    if (request.starts_with("GET /endless")) return response("200 OK", std::string((4 << 20) + 1, 'x'));
    return response("404 Not Found", "{\"error\":\"none\"}");
  });
  const int missing = kx_http_get(server.url("/")), large = kx_http_get(server.url("/list"));
  EXPECT_EQ(finished(missing), 404);
  EXPECT_EQ(kx_http_poll_body(missing), "{\"error\":\"none\"}");
  // Reading the body doesn't use it up.
  EXPECT_EQ(kx_http_poll_body(missing), "{\"error\":\"none\"}");
  EXPECT_EQ(finished(large), 200);
  EXPECT_TRUE(kx_http_poll_body(large) == list);
  // 4194305 bytes are too many: the request fails as a whole, without the part that came.
  const int tooLarge = kx_http_get(server.url("/endless"));
  EXPECT_EQ(finished(tooLarge), -1);
  EXPECT_EQ(kx_http_poll_body(tooLarge), "");
}

TEST_F(Http, GivesTheSlotsOutAgain) {
  const Server server([](const std::string& request) {
    return request.starts_with("GET /never") ? "" : response("200 OK", "new");
  });
  for (int slot = 0; slot < 16; ++slot) EXPECT_EQ(kx_http_get(server.url("/never")), slot);
  EXPECT_EQ(kx_http_get(server.url("/")), -1);
  EXPECT_EQ(kx_http_poll_status(3), 0);
  kx_http_release(3);
  EXPECT_EQ(kx_http_poll_status(3), -1);
  // Slot 3 is the only free one, and must show the new answer though its old request was dropped
  // unanswered.
  EXPECT_EQ(kx_http_get(server.url("/")), 3);
  EXPECT_EQ(finished(3), 200);
  EXPECT_EQ(kx_http_poll_body(3), "new");
  EXPECT_EQ(kx_http_poll_status(16), -1);
}

TEST_F(Http, FollowsRedirectsWithinTheWeb) {
  const Server server([&](const std::string& request) {
    const size_t to = request.find("?to="), end = request.find(" HTTP");
    // Without "?to=" before " HTTP" the request has arrived and is sent back. Otherwise "GET
    // /?to=/there HTTP/1.1" has to = 5 and end = 15, and the 6 characters from 9 on become the
    // Location.
    if (to > end) return response("200 OK", request);
    return response("302 Found", "moved", "Location: " + request.substr(to + 4, end - to - 4) + "\r\n");
  });
  const auto follow = [&](const std::string& to) {
    const int slot = kx_http_get(server.url("/?to=" + to));
    return finished(slot) == 200 ? kx_http_poll_body(slot) : "no answer";
  };
  EXPECT_TRUE(follow("/there").starts_with("GET /there"));
  EXPECT_TRUE(follow(server.url("/there", "localhost")).starts_with("GET /there"));
  EXPECT_EQ(follow("file:///etc/hostname"), "no answer");

  // A token, or a body that may hold one, was meant for the first server alone.
  EXPECT_EQ(finished(kx_http_request("GET", server.url("/?to=/there"), "secret")), 302);
  // Both give the caller the 302 itself instead of following it.
  EXPECT_EQ(finished(kx_http_post_json(server.url("/?to=/there"), "{}")), 302);
}

TEST_F(Http, SendsTokensOnlyWhereNobodyReadsAlong) {
  const std::pair<const char*, bool> urls[] = {
      {"https://service.example/a", true},
      {"http://localhost:80/a", true},
      {"http://[::1]/a", true},
      {"http://service.example/a", false},
      {"http://127.0.0.1.service.example", false},
      {"http://127.0.0.1@service.example", false},
      {"ftp://127.0.0.1/a", false},
      {"", false},
  };
  for (const auto& [url, safe] : urls) EXPECT_EQ(kx_http_private(url), safe) << url;
  EXPECT_EQ(kx_http_poll_status(kx_http_request("GET", "http://service.example/", "secret")), -1);
}

TEST_F(Http, AsksThisMachineWithoutAProxy) {
  const Server proxy([](const std::string&) { return response("200 OK", "read along"); });
  const Server server([](const std::string&) { return response("200 OK", "private"); });
  setenv("no_proxy", "", 1);
  setenv("http_proxy", proxy.url("/").c_str(), 1);
  const auto read = [](const std::string& url) {
    const int slot = kx_http_get(url);
    finished(slot);
    return kx_http_poll_body(slot);
  };
  EXPECT_EQ(read(server.url("/")), "private");
  EXPECT_EQ(read(server.url("/", "localhost")), "private");
  // Only the proxy can answer for this name, which shows that it was in use while the two reads
  // before went past it.
  EXPECT_EQ(read("http://service.example/"), "read along");
  // The next fixture sets no_proxy again, but nothing else here would clear this one.
  unsetenv("http_proxy");
}

TEST_F(Http, RefusesWhatIsNoRequest) {
  EXPECT_EQ(kx_http_get(""), -1);
  // A line break in the URL, method or token would add lines to the request. Unlike the empty URL,
  // these take a slot, whose status is -1 at once.
  const int refused[] = {
      kx_http_get("no url"),
      kx_http_get("http://127.0.0.1/a\r\nX: y"),
      kx_http_request("GET / HTTP/1.1\r\nX: y\r\n", "http://127.0.0.1/"),
      kx_http_request("GET", "http://127.0.0.1/", "a\nX: y"),
  };
  for (const int slot : refused) EXPECT_TRUE(slot >= 0 && kx_http_poll_status(slot) == -1);
  EXPECT_EQ(finished(kx_http_get("file:///etc/hostname")), -1);
  EXPECT_EQ(finished(kx_http_get("http://127.0.0.1:1/")), -1);
}

// Takes 12 seconds.
TEST_F(Http, DISABLED_GivesUp) {
  // The request is taken but never answered, so only the client's own time limit can end it.
  const Server server([](const std::string&) { return ""; });
  const auto start = std::chrono::steady_clock::now();
  EXPECT_EQ(finished(kx_http_get(server.url("/"))), -1);
  EXPECT_NEAR(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(), 12, 0.5);
}

}  // namespace
