// The account client with a service whose answers a test gives, and a clock that it moves.
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "net/account/controller.h"
#include "ui/memory_store.h"

struct MemoryContext : Context {
  std::map<std::string, MemoryStore, std::less<>> stores;
  SharedPreferences& getSharedPreferences(std::string_view name) override {
    // A store comes into being when first asked for. Map nodes stay in place, so references handed
    // out remain valid as others are added.
    return stores[std::string(name)];
  }
};

struct FakeAccountService : AccountService {
  struct Exchange {
    std::string request, token, body;  // "GET /api/..."
    // Stays 0 until answer() sets it, which stands for a request still under way.
    int status = 0;
    std::string reply;
    bool released = false;
  };
  std::vector<Exchange> exchanges;

  using AccountService::AccountService;

  int request(std::string_view method, const std::string& url, std::string_view token,
              std::optional<std::string_view> body) override {
    // The slot is the index in exchanges, so release() just marks an entry and removes none. The
    // address is cut off, leaving a path that asked() can match by its beginning.
    exchanges.push_back({std::string(method) + " " + url.substr(address().size()), std::string(token),
                         std::string(body.value_or("")), 0, "", false});
    return int(exchanges.size()) - 1;
  }
  int pollStatus(int slot) override { return exchanges[size_t(slot)].status; }
  std::string pollBody(int slot) override { return exchanges[size_t(slot)].reply; }
  void release(int slot) override { exchanges[size_t(slot)].released = true; }
};

class AccountTest : public testing::Test {
 protected:
  struct Browser : Host {
    std::string opened;
    bool openUrl(std::string_view url) override {
      opened = url;
      return true;
    }
  };

  // The members are already built when this runs, but the address is in the store before start()
  // makes the controller.
  AccountTest() { context.stores["vantrel"].values["accountService"] = "https://accounts.example/"; }

  void start() {
    zeb.emplace(context, service, browser, ZebController::Device{"console", "Vantrel", "0.8"});
    frame();
  }
  // The clock moves on before the poll, so ms is the time that seems to have passed since the last
  // frame.
  void frame(int64_t ms = 16) { zeb->poll(now += ms); }

  // The newest request under way that begins so, or null.
  FakeAccountService::Exchange* asked(std::string_view request) {
    // Goes backwards from the newest. The pointer holds until the next request, which may move the
    // vector's contents.
    for (size_t i = service.exchanges.size(); i-- > 0;) {
      auto& exchange = service.exchanges[i];
      if (!exchange.released && exchange.request.starts_with(request)) return &exchange;
    }
    return nullptr;
  }
  // Answers it, and runs the frame that hears so.
  void answer(std::string_view request, int status, std::string reply) {
    auto* exchange = asked(request);
    // A failure here ends answer() alone; the calling test goes on.
    ASSERT_TRUE(exchange) << "Nobody asks for " << request;
    exchange->status = status;
    exchange->reply = std::move(reply);
    frame();
  }

  static std::string token(std::string name) { return name.append(43, 'x'); }
  static std::string id(char letter) { return std::string(32, letter); }
  static std::string tokens(const std::string& name, const std::string& user = id('a')) {
    return R"({"access_token":")" + token("access " + name) + R"(","refresh_token":")" +
           token("refresh " + name) + R"(","user":{"id":")" + user + R"(","username":"Ann"}})";
  }

  void signIn() {
    // Stored before start(), so the controller finds it and asks for new tokens. The order of the
    // answers matters, as answer() fails if nobody has asked yet.
    context.stores["zeb_prefs"].values["refresh_token"] = token("refresh 0");
    start();
    answer("POST /api/mobile/token", 200, tokens("1"));
    answer("GET /api/social/friends", 200, "{}");
    answer("GET /api/social/invites", 200, "{}");
  }

  std::string status() { return zeb->snapshot()->account.status; }
  std::string keptToken() { return context.getSharedPreferences("zeb_prefs").getString("refresh_token"); }

  MemoryContext context;
  FakeAccountService service{context};
  Browser browser;
  // Declared after the context, service and browser it is given, so it is destroyed before them.
  std::optional<ZebController> zeb;
  int64_t now = 1'700'000'000'000;
};
