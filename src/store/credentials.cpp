/*
 * Keeps texts in the keyring through libsecret's blocking calls and runs them one at a time on a
 * worker thread. read() and write() wrap a request in a closure, post() queues it, and run() calls
 * the closures in order; the answer comes through a future or `done`. The mutex guards the queue
 * and the closing flag but is released during a call, so posting doesn't wait for the keyring.
 */
#include "store/credentials.h"

#include <libsecret/secret.h>

#include <chrono>
#include <utility>

namespace {

// The name and both attributes take part in each lookup; after a change to them, texts stored
// earlier are no longer found.
const SecretSchema SCHEMA = {
    "VantrelCiv",
    SECRET_SCHEMA_NONE,
    {{"store", SECRET_SCHEMA_ATTRIBUTE_STRING}, {"key", SECRET_SCHEMA_ATTRIBUTE_STRING}, {}},
    0,
    0,
    0,
    0,
    0,
    0,
    0,
    0};

class Keyring : public CredentialStore {
 public:
  ~Keyring() override { g_object_unref(cancellable); }

  std::optional<std::string> read(const std::string& store, const std::string& key) override {
    // No error is asked for, so a failed or cancelled lookup looks the same as a missing text.
    char* text = secret_password_lookup_sync(&SCHEMA, cancellable, nullptr, "store", store.c_str(), "key",
                                             key.c_str(), nullptr);
    if (!text) return {};
    std::string result = text;
    secret_password_free(text);
    return result;
  }

  bool write(const std::string& store, const std::string& key, const std::string& text) override {
    const std::string label = "VantrelCiv " + key;
    return secret_password_store_sync(&SCHEMA, SECRET_COLLECTION_DEFAULT, label.c_str(), text.c_str(),
                                      cancellable, nullptr, "store", store.c_str(), "key", key.c_str(),
                                      nullptr);
  }

  bool erase(const std::string& store, const std::string& key) override {
    GError* error = nullptr;  // also false without an error, when there was nothing to erase
    secret_password_clear_sync(&SCHEMA, cancellable, &error, "store", store.c_str(), "key", key.c_str(),
                               nullptr);
    if (!error) return true;
    g_error_free(error);
    return false;
  }

  void cancel() override { g_cancellable_cancel(cancellable); }

 private:
  GCancellable* cancellable = g_cancellable_new();
};

}  // namespace

std::unique_ptr<CredentialStore> systemCredentials() { return std::make_unique<Keyring>(); }

// run() starts at once and uses the mutex, the queue and the flag, so thread has to stay the last
// member.
CredentialQueue::CredentialQueue(std::unique_ptr<CredentialStore> service)
    : service(std::move(service)), thread([this] { run(); }) {}

CredentialQueue::~CredentialQueue() {
  {
    std::unique_lock lock(mutex);
    closing = true;
    changed.notify_all();
    // Waiting releases the mutex, which run() needs to take finished calls off the queue.
    changed.wait_for(lock, std::chrono::seconds(1), [this] { return calls.empty(); });
  }
  // Ends a call that hangs, so that join() can return. Calls still queued run nevertheless, and
  // what their `done` uses must live until then.
  service->cancel();
  thread.join();
}

std::future<std::optional<std::string>> CredentialQueue::read(std::string store, std::string key) {
  // Shared because std::function needs a closure that can be copied, and a promise can't be.
  auto answer = std::make_shared<std::promise<std::optional<std::string>>>();
  post([=, this] { answer->set_value(service->read(store, key)); });
  return answer->get_future();
}

void CredentialQueue::write(std::string store, std::string key, std::shared_ptr<const std::string> text,
                            std::function<void(bool)> done) {
  post([=, this] { done(text ? service->write(store, key, *text) : service->erase(store, key)); });
}

void CredentialQueue::post(std::function<void()> call) {
  const std::lock_guard lock(mutex);
  calls.push_back(std::move(call));
  changed.notify_all();
}

void CredentialQueue::run() {
  std::unique_lock lock(mutex);
  while (true) {
    changed.wait(lock, [this] { return closing || !calls.empty(); });
    // Asks for an empty queue, not for closing, so waiting calls are finished first.
    if (calls.empty()) return;
    const auto& call = calls.front();  // stays valid while others are added behind it
    lock.unlock();
    call();
    lock.lock();
    // Removed only after the call, so an empty queue tells the destructor that none is under way.
    calls.pop_front();
    changed.notify_all();
  }
}
