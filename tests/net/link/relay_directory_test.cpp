/*
 * Checks the one form in which server addresses are kept and the list of relays that is read from
 * JSON. Both parts share the rules for hosts and ports, so a relay with an unusable address is
 * dropped while its neighbours stay.
 */
#include "net/link/relay_directory.h"

#include <gtest/gtest.h>

#include "net/link/server_address.h"

TEST(ServerAddress, HasOneForm) {
  // The limit of 253 characters holds for the text as typed: 247 and ":47620" just fit, 248 don't,
  // and a bare host of 253 still gets the port added.
  const struct {
    std::string typed, kept;
  } cases[] = {
      {" Relay-1.Example ", "relay-1.example:47620"},
      {"203.0.113.5:00080", "203.0.113.5:80"},
      {std::string(247, 'a') + ":47620", std::string(247, 'a') + ":47620"},
      {std::string(253, 'a'), std::string(253, 'a') + ":47620"},
  };
  for (const auto& [typed, kept] : cases) EXPECT_EQ(normalizePrivateServer(typed), kept);
  for (const std::string& typed :
       {std::string(), std::string(":80"), std::string("host:"), std::string("host:0"),
        std::string("host:65536"), std::string("host:+80"), std::string("a..b"), std::string("-host"),
        std::string("host-"), std::string("a b"), std::string("[::1]:80"), std::string("::1"),
        std::string("me@host"), std::string("host/path"), std::string("https://host"),
        std::string(248, 'a') + ":47620"})
    EXPECT_FALSE(normalizePrivateServer(typed)) << typed;
}

TEST(RelayDirectory, ListsWhatCanBeReached) {
  const auto relays = RelayDirectory::parse(R"({"relays": [
    {"online": true, "host": "One.example", "port": 47620, "name": "First", "regionCode": "EU"},
    {"online": "TRUE", "host": "two.example", "port": "47621", "name": "  "},
    {"online": true, "host": "ONE.example", "port": 47620, "name": "Again", "regionCode": "SA"},
    {"host": "off.example", "port": 47620},
    {"online": true, "host": "three.example", "port": 70000},
    {"online": true, "host": "four.example/path", "port": 47620},
    {"online": true, "port": 47620}, 5, null]})");
  ASSERT_EQ(relays.size(), 2u);
  // The third entry has the same address as the first but for its case. It replaces the name and
  // region and keeps the first one's place.
  EXPECT_EQ(relays[0].address + ' ' + relays[0].name + ' ' + relays[0].regionCode,
            "one.example:47620 Again SA");
  // A blank name gives way to the host, and "online" and "port" may be strings.
  EXPECT_EQ(relays[1].address + ' ' + relays[1].name, "two.example:47621 two.example");

  for (const char* json : {"", "{}", R"({"relays": 3})", R"({"relays": [{"online": true, "host": "a", "po)"})
    EXPECT_TRUE(RelayDirectory::parse(json).empty()) << json;
}

TEST(RelayDirectory, SaysWhenThereIsNone) {
  // Asks once and doesn't wait, so a fetch that isn't finished at once counts as failed.
  const auto await = [](const std::function<bool()>& until, int64_t) { return until(); };
  try {
    RelayDirectory::fetch("", await);
    FAIL();
  } catch (const std::runtime_error& failure) {
    EXPECT_STREQ(failure.what(), "Directory HTTP -1");
  }
}
