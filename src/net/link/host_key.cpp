#include "net/link/host_key.h"

#include <openssl/evp.h>
#include <openssl/rsa.h>

#include <chrono>
#include <system_error>

namespace MultiplayerAccountCrypto {

namespace {

constexpr int BITS = 2048;

// Empty when it was stopped or the system has no random numbers to give.
KeyPtr generate(std::stop_token stopping) {
  const std::unique_ptr<EVP_PKEY_CTX, decltype(&EVP_PKEY_CTX_free)> context(
      EVP_PKEY_CTX_new_id(EVP_PKEY_RSA, nullptr), EVP_PKEY_CTX_free);
  EVP_PKEY* key = nullptr;
  if (!context || EVP_PKEY_keygen_init(context.get()) <= 0 ||
      EVP_PKEY_CTX_set_rsa_keygen_bits(context.get(), BITS) <= 0)
    return {};
  EVP_PKEY_CTX_set_app_data(context.get(), &stopping);
  EVP_PKEY_CTX_set_cb(context.get(), [](EVP_PKEY_CTX* of) {
    return int(!static_cast<std::stop_token*>(EVP_PKEY_CTX_get_app_data(of))->stop_requested());
  });
  EVP_PKEY_generate(context.get(), &key);
  return KeyPtr(key);
}

}  // namespace

void FreeKey::operator()(evp_pkey_st* key) const { EVP_PKEY_free(key); }

HostKey::~HostKey() { stopping.request_stop(); }  // the future then waits for the thread

bool HostKey::step() {
  if (ready()) return true;
  try {
    if (!making.valid()) making = std::async(std::launch::async, generate, stopping.get_token());
    if (making.wait_for(std::chrono::seconds(0)) == std::future_status::ready) key = making.get();
  } catch (const std::system_error&) {  // no thread is left: again in the next frame
  }
  return ready();
}

}  // namespace MultiplayerAccountCrypto
