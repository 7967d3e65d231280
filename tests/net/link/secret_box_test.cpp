/*
 * Checks the encryption that carries tokens and passwords to a host: a player seals them with the
 * host's public key, and the host opens them with its private one. The tests cover the round trip,
 * the exact padding and the message for each refusal. They share one key, which is made once
 * before the first of them.
 */
#include "net/link/secret_box.h"

#include <gtest/gtest.h>
#include <openssl/evp.h>
#include <openssl/rsa.h>

#include <chrono>
#include <functional>
#include <thread>

#include "net/link/base64url.h"

using namespace MultiplayerAccountCrypto;

namespace {

// Gives "none" if nothing was thrown, which matches no expected message. Exceptions of other types
// pass through and fail the test.
std::string failureOf(const std::function<void()>& call) {
  try {
    call();
  } catch (const std::runtime_error& failure) {
    return failure.what();
  }
  return "none";
}

class SecretBox : public testing::Test {
 protected:
  // The key is made in steps, and step() returns true once it is ready. It has to be finished
  // before a test is constructed, because forPlayers is taken from it then.
  static void SetUpTestSuite() {
    while (!key.step()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  static inline HostKey key;
  const std::string forPlayers = publicKey(key);
};

TEST_F(SecretBox, OpensForTheHostAlone) {
  // The key takes 294 bytes, which are 392 characters of base64. The header says the same: 0x122
  // is 290, and its own four bytes make 294.
  EXPECT_EQ(forPlayers.size(), 392u);
  EXPECT_TRUE(fromBase64url(forPlayers)->starts_with("\x30\x82\x01\x22"));
  // 190 bytes are the most that OAEP with SHA-256 leaves of a 256-byte block: 256 - 2 * 32 - 2.
  // The box is 256 bytes whatever the length, so 342 characters without padding.
  for (const size_t length : {43, 190}) {
    const std::string token(length, '-'), box = protect(forPlayers, token);
    EXPECT_EQ(box.size(), 342u);
    EXPECT_EQ(reveal(key, box), token);
  }
}

// Other copies of the game and dedicated servers read it, so the padding is fixed to the last detail.
TEST_F(SecretBox, IsPaddedAsPeersExpect) {
  const std::string password = "G\xC3\xBCnther's moon",
                    box = *fromBase64url(protectSecret(forPlayers, password));
  const std::unique_ptr<EVP_PKEY_CTX, decltype(&EVP_PKEY_CTX_free)> context(
      EVP_PKEY_CTX_new(key.get(), nullptr), EVP_PKEY_CTX_free);
  EVP_PKEY_decrypt_init(context.get());
  // The padding mode comes first, because OpenSSL accepts the two digests only for OAEP. Without
  // the last call it would use SHA-256 for the mask as well, and the box wouldn't open.
  EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_OAEP_PADDING);
  EVP_PKEY_CTX_set_rsa_oaep_md(context.get(), EVP_sha256());
  EVP_PKEY_CTX_set_rsa_mgf1_md(context.get(), EVP_sha1());
  unsigned char opened[256];
  size_t size = sizeof opened;
  ASSERT_EQ(EVP_PKEY_decrypt(context.get(), opened, &size, reinterpret_cast<const unsigned char*>(box.data()),
                             box.size()),
            1);
  EXPECT_EQ(std::string(opened, opened + size), password);
}

TEST_F(SecretBox, SaysWhyItStaysShut) {
  const std::string token(43, 'a'), box = protect(forPlayers, token);
  const std::string badKey = "Invalid server authentication key",
                    badBox = "Account authentication decryption failed";
  // 57 euro signs are 57 characters but 171 bytes, so they pass the limit on characters and fail
  // the one on bytes.
  std::string altered = box, euros;
  altered[100] = altered[100] == 'A' ? 'B' : 'A';
  while (euros.size() < 171) euros += "\xE2\x82\xAC";
  // The lengths lie next to the limits: tokens of 42 and 191 bytes, passwords of 7 and 101
  // characters. A box of 299 characters is refused by its form, while one of 340 gets as far as
  // the decryption. The token with a dot can be sealed and is refused after it was opened.
  const struct {
    std::string expected;
    std::function<void()> call;
  } cases[] = {
      {"Sign in to your Zembrel account before joining this server",
       [&] { protect(forPlayers, token.substr(1)); }},
      {"Your account's sign-in is too long for this server",
       [&] { protect(forPlayers, std::string(191, 'a')); }},
      {badKey, [&] { protect("", token); }},
      {badKey, [&] { protect(forPlayers + "=", token); }},
      {badKey, [&] { protect(std::string(392, 'A'), token); }},
      {"Use an 8-100 character password", [&] { protectSecret(forPlayers, "seven77"); }},
      {"Use an 8-100 character password", [&] { protectSecret(forPlayers, std::string(101, 'a')); }},
      {"Password is too long", [&] { protectSecret(forPlayers, euros); }},
      {"Invalid authentication response", [&] { reveal(HostKey(), box); }},
      {"Invalid authentication response", [&] { reveal(key, box.substr(0, 299)); }},
      {badBox, [&] { reveal(key, box.substr(0, 340)); }},
      {badBox, [&] { reveal(key, std::string(342, '_')); }},
      {badBox, [&] { reveal(key, altered); }},
      {"Invalid account access token", [&] { reveal(key, protect(forPlayers, "." + token)); }},
  };
  for (const auto& [expected, call] : cases) EXPECT_EQ(failureOf(call), expected);
}

}  // namespace
