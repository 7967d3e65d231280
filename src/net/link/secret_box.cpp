/*
 * Encrypts a player's secret for a host's RSA key, and decrypts an account token at the host. The
 * host's key travels as the text that publicKey makes; a player gives it to protect or
 * protectSecret along with the secret, and the host gives a protected token to reveal. Both
 * directions go through transformed, so that they use the same padding and hashes, which they must
 * to understand each other. Keys and encrypted secrets are base64url text.
 */
#include "net/link/secret_box.h"

#include <openssl/evp.h>
#include <openssl/rsa.h>
#include <openssl/x509.h>

#include <algorithm>
#include <stdexcept>

#include "net/link/base64url.h"
#include "store/text.h"

namespace MultiplayerAccountCrypto {

namespace {

constexpr size_t MIN_TOKEN = 43, MAX_TOKEN = 300;
constexpr size_t PADDING = 66;  // two SHA-256 hashes and two bytes

const unsigned char* bytesOf(std::string_view text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}

// Encrypts or decrypts as all copies of the game do: with OAEP, whose label is hashed with SHA-256, but whose
// masks are made with SHA-1.
std::optional<std::string> transformed(EVP_PKEY* key, decltype(&EVP_PKEY_encrypt_init) start,
                                       decltype(&EVP_PKEY_encrypt) transform, std::string_view bytes) {
  const std::unique_ptr<EVP_PKEY_CTX, decltype(&EVP_PKEY_CTX_free)> context(EVP_PKEY_CTX_new(key, nullptr),
                                                                            EVP_PKEY_CTX_free);
  if (!context || start(context.get()) <= 0 ||
      EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_OAEP_PADDING) <= 0 ||
      EVP_PKEY_CTX_set_rsa_oaep_md(context.get(), EVP_sha256()) <= 0 ||
      EVP_PKEY_CTX_set_rsa_mgf1_md(context.get(), EVP_sha1()) <= 0)
    return {};
  // The key's size is the most that either direction can yield. size goes in as the room there is
  // and comes back as the bytes written, which after decryption are fewer.
  std::string result(size_t(EVP_PKEY_get_size(key)), '\0');
  size_t size = result.size();
  if (transform(context.get(), reinterpret_cast<unsigned char*>(result.data()), &size, bytesOf(bytes),
                bytes.size()) <= 0)
    return {};
  result.resize(size);
  return result;
}

// A key of at least 2041 bits, as it came from a host.
KeyPtr received(std::string_view publicKey) {
  // Text that can't be decoded becomes empty and fails the length test below. d2i_PUBKEY moves the
  // pointer that it is given, hence the separate variable.
  const std::string der = fromBase64url(publicKey).value_or("");
  const unsigned char* at = bytesOf(der);
  KeyPtr key;
  if (der.size() >= 200 && der.size() <= 450) key.reset(d2i_PUBKEY(nullptr, &at, long(der.size())));
  // 2041 bits are the fewest that need 256 bytes, as 2040 / 8 is just 255. So an accepted key has
  // room for at least 256 - 66 = 190 bytes of secret.
  if (!key || !EVP_PKEY_is_a(key.get(), "RSA") || EVP_PKEY_get_bits(key.get()) < 2041)
    throw std::runtime_error("Invalid server authentication key");
  return key;
}

std::string encrypt(const KeyPtr& key, std::string_view secret) {
  const auto box = transformed(key.get(), EVP_PKEY_encrypt_init, EVP_PKEY_encrypt, secret);
  if (!box) throw std::runtime_error("Invalid server authentication key");
  return toBase64url(*box);
}

}  // namespace

std::string publicKey(const HostKey& key) {
  // With a null pointer i2d_PUBKEY allocates the buffer itself, which then has to go back through
  // OPENSSL_free.
  unsigned char* der = nullptr;
  const int size = i2d_PUBKEY(key.get(), &der);
  if (size <= 0) throw std::runtime_error("The host key isn't ready");
  const std::string text = toBase64url({reinterpret_cast<const char*>(der), size_t(size)});
  OPENSSL_free(der);
  return text;
}

std::string protect(std::string_view publicKey, std::string_view token) {
  if (token.size() < MIN_TOKEN)
    throw std::runtime_error("Sign in to your Zembrel account before joining this server");
  const KeyPtr key = received(publicKey);
  // For a 2048-bit key the limit is 190 bytes; MAX_TOKEN decides only from 366 bytes, or 2928
  // bits, upwards.
  if (token.size() > std::min(MAX_TOKEN, size_t(EVP_PKEY_get_size(key.get())) - PADDING))
    throw std::runtime_error("Your account's sign-in is too long for this server");
  return encrypt(key, token);
}

std::string protectSecret(std::string_view publicKey, std::string_view password) {
  const size_t length = utf16Length(password);
  if (length < 8 || length > 100) throw std::runtime_error("Use an 8-100 character password");
  // The characters were counted in UTF-16, but RSA is limited in bytes: 100 letters of two bytes
  // each are 200 and too many. 170 fit every key that received accepts.
  if (password.size() > 170) throw std::runtime_error("Password is too long");
  return encrypt(received(publicKey), password);
}

std::string reveal(const HostKey& key, std::string_view text) {
  if (!key.ready() || text.size() < 300 || text.size() > 450)
    throw std::runtime_error("Invalid authentication response");
  const auto box = fromBase64url(text);
  std::optional<std::string> token;
  // An RSA ciphertext is exactly as long as the key, 256 bytes for 2048 bits, so another length
  // needn't be tried.
  if (box && box->size() == size_t(EVP_PKEY_get_size(key.get())))
    token = transformed(key.get(), EVP_PKEY_decrypt_init, EVP_PKEY_decrypt, *box);
  if (!token) throw std::runtime_error("Account authentication decryption failed");
  // Whoever has the public key can encrypt anything for it. That decryption worked therefore
  // doesn't show that the result is a token, and its length and characters are checked again.
  if (token->size() < MIN_TOKEN || token->size() > MAX_TOKEN ||
      token->find_first_not_of(BASE64URL) != token->npos)
    throw std::runtime_error("Invalid account access token");
  return std::move(*token);
}

}  // namespace MultiplayerAccountCrypto
