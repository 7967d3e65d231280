/*
 * Checks the codes that players type or pass on: relay room codes, codes that hold an address and
 * port, and invitations. An invitation is built in two layers, first a payload of version, relay
 * and room, then a session id around it, and each layer can refuse on its own.
 */
#include "net/link/join_codes.h"

#include <gtest/gtest.h>

TEST(JoinCodes, AreReadHoweverTheyAreTyped) {
  for (const char* code : {"k7m-wq2", "K7M WQ2", "K7MWQ2"}) {
    EXPECT_TRUE(JoinCodes::isRelayCode(code)) << code;
    EXPECT_EQ(JoinCodes::relayCodeOf(code), "K7MWQ2");
    EXPECT_EQ(JoinCodes::shareCode(code), "K7M-WQ2");
  }
  // One dash or space in the middle is forgiven, but a tab or line break is not, and neither are 0
  // and I.
  for (const char* code : {"", "K7MWQ", "K7MWQ22", "K7MWQ0", "K7MWQI", "K7M\tWQ2", "K7MWQ2\n"})
    EXPECT_FALSE(JoinCodes::isRelayCode(code)) << code;
  EXPECT_EQ(JoinCodes::shareCode("4821"), "4821");
  EXPECT_EQ(JoinCodes::maskCode("K7M-WQ2"), "###-###");
}

TEST(JoinCodes, HoldAnAddress) {
  const auto address = JoinCodes::directAddress(" 60n00-h9eg0");
  ASSERT_TRUE(address);
  EXPECT_EQ(address->host, "192.168.1.20");
  EXPECT_EQ(address->port, 47616);
  EXPECT_EQ(JoinCodes::directCode(0xC0A80114, 47616), "60N00H9EG0");
  for (const char* code : {"60N00H9EG", "60N00H9EGU", "60N00H9EG00", "60N00G0000"})
    EXPECT_FALSE(JoinCodes::directAddress(code)) << code;
}

TEST(Invitations, CarryARelayAndItsRoom) {
  const auto payload = SocialJoinSecret::encode(" https://203.0.113.5:47620// ", "\tk7m-wq2\n");
  ASSERT_TRUE(payload);
  EXPECT_EQ(ZebSessionId::encode(*payload), "s1.djF8MjAzLjAuMTEzLjU6NDc2MjB8SzdNV1Ey");
  const auto decoded = SocialJoinSecret::decode(*payload);
  ASSERT_TRUE(decoded);
  EXPECT_EQ(decoded->relay + ' ' + decoded->room, "203.0.113.5:47620 K7MWQ2");

  EXPECT_EQ(SocialJoinSecret::encode("", "K7MWQ2"), "v1||K7MWQ2");
  EXPECT_FALSE(SocialJoinSecret::encode("example.org/relay", "K7MWQ2"));
  EXPECT_FALSE(SocialJoinSecret::encode("", "K7MWQ"));
  for (const char* wrong : {"", "v1|", "v1|K7MWQ2", "v2||K7MWQ2", "v1|||K7MWQ2", "v1|a b|K7MWQ2"})
    EXPECT_FALSE(SocialJoinSecret::decode(wrong)) << wrong;

  // One more character in the relay still gives a payload that decodes, but its session id no
  // longer fits, so both results need checking.
  const auto longest = SocialJoinSecret::encode(std::string(83, 'a'), "K7MWQ2");
  const auto tooLong = SocialJoinSecret::encode(std::string(84, 'a'), "K7MWQ2");
  ASSERT_TRUE(longest && tooLong && SocialJoinSecret::decode(*tooLong));
  EXPECT_TRUE(ZebSessionId::encode(*longest));
  EXPECT_FALSE(ZebSessionId::encode(*tooLong));
}
