/*
 * Checks how raw JSON from the account service becomes friends and tokens. One test wraps
 * different field sets round the same friend and compares the presence text; the other reads token
 * replies at a fixed moment and compares expiry, profile and refusal.
 */
#include "net/account/api.h"

#include <gtest/gtest.h>

#include "store/json.h"

namespace {

TEST(ZebApi, TellsWhereFriendsAre) {
  const std::string id(32, 'a');
  const std::pair<std::string, const char*> cases[] = {
      {R"("status":"accepted","presence":{"state":"online playing Vantrel","rpcStatus":"In Galaxy"})",
       "online playing Vantrel - In Galaxy"},
      {R"("status":"accepted","presence":{"state":"online playing Vantrel","rpcStatus":""})",
       "online playing Vantrel - Main Menu"},
      {R"("status":"accepted","presence":{"state":"online on the web"})", "online on the web"},
      {R"("status":"accepted","presence":{"state":"asleep"})", "offline"},
      {R"("status":"accepted")", "offline"},
      {R"("status":"incoming","presence":{"state":"online on the web"})", "incoming"},
  };
  for (const auto& [fields, presence] : cases) {
    const JSONObject reply(R"({"friends":[7,{"user":{"id":"short"}},{"user":{"id":")" + id + "\"}," + fields +
                           "}]}");
    const auto friends = ZebApi::parseFriends(reply);
    ASSERT_EQ(friends.size(), 1u);
    EXPECT_EQ(friends[0].name, "Unknown user");
    EXPECT_EQ(friends[0].presence, presence);
  }
}

TEST(ZebApi, TakesTokensForAsLongAsTheyShouldLast) {
  const std::string token(43, 't');
  const auto read = [&](const std::string& access, const std::string& rest) {
    return ZebApi::parseTokens(
        JSONObject(R"({"access_token":")" + access + R"(","refresh_token":")" + token + "\"" + rest + "}"),
        1000);
  };
  // Read at 1000 ms, a token without expires_in lasts 900 s, giving 901'000. Ten seconds are
  // raised to 30, giving 31'000, and the huge number falls back to 900 s.
  EXPECT_EQ(read(token, "")->expiresAt, 901'000);
  EXPECT_EQ(read(token, R"(,"expires_in":10)")->expiresAt, 31'000);
  EXPECT_EQ(read(token, R"(,"expires_in":"9000000000000000000")")->expiresAt, 901'000);
  EXPECT_EQ(read(token, R"(,"user":{"id":1,"sub":"s","username":"Ann"})")->profile.id, "s");
  // At 42 characters the access token is one short, and the whole reply yields nothing.
  EXPECT_FALSE(read(token.substr(1), ""));
}

}  // namespace
