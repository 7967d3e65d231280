/*
 * Checks the online settings on top of a store in memory, partly through the setters and partly by
 * writing raw texts beneath them. The settings read the store again at each call, so such a text
 * takes effect at once. Bad values are dealt with on reading, by a default or the nearest limit,
 * and typed texts are tidied when they are set.
 */
#include "net/screens/online_settings.h"

#include <gtest/gtest.h>

#include "ui/memory_store.h"

namespace {

struct OnlineSettingsTest : testing::Test {
  // Has to stand before the settings, which are built from it.
  MemoryStore store;
  OnlineSettings settings{store};
};

using List = std::vector<std::string>;

}  // namespace

TEST_F(OnlineSettingsTest, AnythingInTheStoreIsAValidChoice) {
  EXPECT_EQ(settings.playerName(), "Player");
  EXPECT_EQ(settings.mode(), "coop");
  EXPECT_EQ(settings.capacity(), 4);
  EXPECT_EQ(settings.species(), 1);
  EXPECT_FALSE(settings.isPublic() || settings.accountsOnly() || settings.allowsNearby());

  // Numbers out of range move to the nearest limit: 99 becomes 32 and -3 becomes 0. "VS" in
  // capitals isn't taken for a mode, while "TRUE" does count as true. A name of blanks counts as
  // none.
  store.values = {{"coopMaxPlayers", "99"},
                  {"coopGameMode", "VS"},
                  {"vsSpecies", "-3"},
                  {"multiplayerName", " \t "},
                  {"coopPublic", "TRUE"}};
  EXPECT_EQ(settings.capacity(), 32);
  EXPECT_EQ(settings.mode(), "coop");
  EXPECT_EQ(settings.species(), 0);
  EXPECT_EQ(settings.playerName(), "Player");
  EXPECT_TRUE(settings.isPublic());
}

TEST_F(OnlineSettingsTest, TypedTextsAreTrimmedAndCut) {
  // The tab becomes a space, the outer blank goes, and 32 characters remain: 8 for "Ann Lee " and
  // 24 of the 40 x.
  settings.setPlayerName(" Ann\tLee " + std::string(40, 'x'));
  EXPECT_EQ(settings.playerName(), "Ann Lee " + std::string(24, 'x'));
  settings.setPassword("  " + std::string(50, 'p'));
  EXPECT_EQ(settings.password(), std::string(40, 'p'));
  EXPECT_EQ(settings.setRelay(" https://Relay.example/ "), "Relay.example");
}

TEST_F(OnlineSettingsTest, AnIdentityIsMadeOnceAndABrokenOneReplaced) {
  const std::string first = settings.identity();
  EXPECT_EQ(first.size(), 36u);
  EXPECT_EQ(settings.identity(), first);
  // The length is still 36, so it is the content that gets this one replaced.
  store.values["vs.identity"] = "0123ABCD" + first.substr(8);
  const std::string second = settings.identity();
  EXPECT_NE(second, first);
  EXPECT_EQ(settings.identity(), second);
}

TEST_F(OnlineSettingsTest, RelaysAreSwitchedOffAndOnAgain) {
  settings.setRelay("Mine.example");
  // Commas and line breaks both separate. The own relay comes first, doubles and nonsense are
  // dropped, and a missing port is filled in.
  store.values["browseRelays"] = "b.example:1, nonsense!,b.example:1\nc.example";
  EXPECT_EQ(settings.relays(), (List{"mine.example:47620", "b.example:1", "c.example:47620"}));
  // Takes the relay as relays() writes it, in small letters and with its port.
  settings.toggleRelay("mine.example:47620");
  EXPECT_EQ(settings.relays(), (List{"b.example:1", "c.example:47620"}));
  settings.toggleRelay("mine.example:47620");
  EXPECT_EQ(settings.relays().size(), 3u);
}

TEST_F(OnlineSettingsTest, ThereIsRoomForSoManyPrivateServers) {
  // The names all differ, so it is the number that stops the next one.
  for (int i = 0; i < 32; ++i) EXPECT_TRUE(settings.addPrivateServer("s" + std::to_string(i) + ":1"));
  EXPECT_FALSE(settings.addPrivateServer("late:1"));
  EXPECT_EQ(settings.privateServers().size(), 32u);
}
