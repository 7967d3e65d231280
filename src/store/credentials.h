// Passwords and tokens never stand in a file: the system's credential service keeps them.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

// One text for each store and key. The base is a system without such a service: it has nothing and takes
// nothing.
class CredentialStore {
 public:
  virtual ~CredentialStore() = default;
  virtual std::optional<std::string> read(const std::string& /*store*/, const std::string& /*key*/) {
    return {};
  }
  virtual bool write(const std::string& /*store*/, const std::string& /*key*/, const std::string& /*text*/) {
    return false;
  }
  virtual bool erase(const std::string& /*store*/, const std::string& /*key*/) { return false; }
  virtual void cancel() {}  // from any thread: ends the call under way and lets later ones fail at once
};

std::unique_ptr<CredentialStore> systemCredentials();

// Calls the service in order on a thread of its own, because a call lasts until the player has unlocked the
// keyring.
class CredentialQueue {
 public:
  explicit CredentialQueue(std::unique_ptr<CredentialStore> service);
  ~CredentialQueue();  // what still waits has a second to finish

  std::future<std::optional<std::string>> read(std::string store, std::string key);
  // Without a text the credential is erased. `done` hears on the queue's thread whether it worked.
  void write(std::string store, std::string key, std::shared_ptr<const std::string> text,
             std::function<void(bool)> done);

 private:
  void post(std::function<void()> call);
  void run();

  std::unique_ptr<CredentialStore> service;
  std::mutex mutex;
  std::condition_variable changed;
  std::deque<std::function<void()>> calls;  // the first one is under way
  bool closing = false;
  std::thread thread;
};
