/*
 * Keeps each named store in memory and lets a thread per store write it to a file. A change is
 * applied at once to the game's map and queued as a commit; the writer gathers commits, applies
 * them to its own map and replaces the file. One key of some stores goes to the credential service
 * instead. A lock on the folder decides whether there are writers; canSave() tries for it again
 * and then reads the stores anew. A store's mutex guards the commits and flags, not the maps.
 */
#include "store/preferences.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <exception>
#include <future>
#include <map>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>
#include <vector>

#include "platform/platform.h"
#include "store/preferences_file.h"

using namespace std::chrono_literals;

namespace {

constexpr auto GATHER = 100ms;  // a save is several commits: they become one write
// The longest wait between rounds of the writer, so a failed save is tried again without a new
// commit.
constexpr auto RETRY = 5s;

struct Credential {
  std::string_view store, key;
};
constexpr Credential CREDENTIAL_KEYS[] = {{"zeb_prefs", "refresh_token"}, {"vantrel", "coopPassword"}};

std::string credentialKeyOf(std::string_view store) {
  for (const Credential& row : CREDENTIAL_KEYS) {
    if (row.store == store) return std::string(row.key);
  }
  return {};
}

// Messages for the player, from any thread.
class Troubles {
 public:
  void report(std::string text) {
    kx_log_line(text);
    const std::lock_guard lock(mutex);
    waiting.push_back(std::move(text));
  }

  std::string take() {
    const std::lock_guard lock(mutex);
    if (waiting.empty()) return {};
    std::string text = std::move(waiting.front());
    waiting.pop_front();
    return text;
  }

 private:
  std::mutex mutex;
  std::deque<std::string> waiting;
};

class FileSharedPreferences : public SharedPreferences {
 public:
  FileSharedPreferences(const std::string& name, const std::filesystem::path& folder, bool mayWrite,
                        CredentialQueue& credentials, Troubles& troubles);
  ~FileSharedPreferences() override;

  std::string getString(std::string_view key, std::string_view fallback) const override;
  bool contains(std::string_view key) const override { return find(key); }
  std::vector<std::string> keys() const override;
  bool flush();
  void open(bool mayWrite);  // reads the file; again, when this copy of the game takes it over

 protected:
  bool apply(PreferenceChanges&& changes) override;

 private:
  const std::string* find(std::string_view key) const;
  void askForCredential() const;
  void keepCredential(std::shared_ptr<const std::string> text);
  bool queue(PreferenceChanges&& changes);
  void run();
  bool save();

  const std::string name, credentialKey;
  CredentialQueue& credentials;
  Troubles& troubles;

  // The game thread's. The credential joins the texts when it is first asked for.
  mutable PreferenceMap texts;
  mutable bool credentialKnown;
  mutable std::future<std::optional<std::string>> credential;

  bool credentialTold = false;  // the credential queue's

  // The writer's.
  PreferenceFile file;
  PreferenceMap written;
  bool unsaved = false;

  std::mutex mutex;  // for what follows
  std::condition_variable wake, settled;
  std::vector<PreferenceChanges> commits;  // not yet in `written`
  bool urgent = false;                     // somebody waits for the file
  bool closing = false;
  bool failing = false;
  std::thread writer;  // none in a second copy of the game
};

FileSharedPreferences::FileSharedPreferences(const std::string& name, const std::filesystem::path& folder,
                                             bool mayWrite, CredentialQueue& credentials, Troubles& troubles)
    : name(name),
      credentialKey(credentialKeyOf(name)),
      credentials(credentials),
      troubles(troubles),
      file{folder / (name + ".cfg")} {
  open(mayWrite);
}

void FileSharedPreferences::open(bool mayWrite) {
  std::string trouble;
  // A second call drops what was changed while there was no writer, since the first copy of the
  // game may have rewritten the file.
  texts = {};
  texts.apply(readPreferenceLines(file.load(trouble)));
  written = texts;
  if (!trouble.empty()) troubles.report(trouble);
  // After trouble the writer's first round saves without waiting for a commit.
  unsaved = urgent = !trouble.empty();
  credentialKnown = credentialKey.empty() || texts.find(credentialKey);
  if (!mayWrite) return;

  // Started only now, because the thread uses `written` and `unsaved` without the lock. From here
  // on joinable() also means that this store may write.
  writer = std::thread([this] { run(); });
  // An older file may hold the credential. Its line stays until the service has taken it.
  if (const std::string* text = texts.find(credentialKey)) {
    credentials.write(name, credentialKey, std::make_shared<const std::string>(*text), [this](bool worked) {
      if (!worked) return;
      // Goes to the writer alone: `texts` belongs to the game thread and keeps the credential.
      queue({{credentialKey, nullptr}});
      if (flush()) queue({});  // written once more, so that the copy beside the file loses it, too
    });
  }
}

FileSharedPreferences::~FileSharedPreferences() {
  if (!writer.joinable()) return;
  {
    const std::lock_guard lock(mutex);
    // Being urgent cuts both waits of the loop short. It ends after the round that clears the
    // flag, and a save that fails then isn't repeated.
    closing = urgent = true;
    wake.notify_one();
  }
  writer.join();
}

std::string FileSharedPreferences::getString(std::string_view key, std::string_view fallback) const {
  const std::string* text = find(key);
  return text ? *text : std::string(fallback);
}

// Doesn't ask the service, so the credential is listed only if it is already among the texts.
std::vector<std::string> FileSharedPreferences::keys() const {
  std::vector<std::string> keys;
  for (const auto& [key, text] : texts.inOrder()) keys.emplace_back(key);
  return keys;
}

const std::string* FileSharedPreferences::find(std::string_view key) const {
  if (!credentialKnown && key == credentialKey) askForCredential();
  return texts.find(key);
}

void FileSharedPreferences::askForCredential() const {
  const bool first = !credential.valid();
  if (first) credential = credentials.read(name, credentialKey);
  // The game doesn't stand still while the player unlocks the keyring: a later answer serves later calls.
  if (credential.wait_for(first ? 1s : 0s) != std::future_status::ready) return;
  credentialKnown = true;
  if (auto text = credential.get()) {
    // Into `texts` only and not queued, so the file doesn't get the credential.
    texts.apply({{credentialKey, std::make_shared<const std::string>(std::move(*text))}});
  }
}

void FileSharedPreferences::keepCredential(std::shared_ptr<const std::string> text) {
  // An answer to an earlier read that is still on its way is no longer looked at, and can't
  // replace the newer text.
  credentialKnown = true;
  const bool erased = !text;
  credentials.write(name, credentialKey, std::move(text), [this, erased](bool worked) {
    if (worked || erased || std::exchange(credentialTold, true)) return;
    troubles.report("The system keeps no passwords: you will be asked again next time");
  });
}

bool FileSharedPreferences::apply(PreferenceChanges&& changes) {
  // Comes first: the loop takes the credential out of the changes, and the game's map must still
  // get it.
  texts.apply(changes);
  for (auto& [key, text] : changes) {
    if (credentialKey.empty() || key != credentialKey) continue;
    keepCredential(std::exchange(text, nullptr));  // the file only loses what it had
  }
  return queue(std::move(changes));
}

bool FileSharedPreferences::queue(PreferenceChanges&& changes) {
  if (!writer.joinable()) return false;
  const std::lock_guard lock(mutex);
  commits.push_back(std::move(changes));
  wake.notify_one();
  // Tells how the latest save went, not that this commit is on disk.
  return !failing;
}

bool FileSharedPreferences::flush() {
  if (!writer.joinable()) return false;
  std::unique_lock lock(mutex);
  urgent = true;
  wake.notify_one();
  settled.wait(lock, [this] { return !urgent; });
  return !failing;
}

void FileSharedPreferences::run() {
  std::unique_lock lock(mutex);
  while (!closing || urgent) {
    // Returns at once for commits or a waiter, else after RETRY. If the last save failed, the
    // round then tries again, about 5.1 seconds later with both waits.
    wake.wait_for(lock, RETRY, [this] { return urgent || !commits.empty(); });
    wake.wait_for(lock, GATHER, [this] { return urgent; });
    const auto fresh = std::exchange(commits, {});
    // Read together with the commits: a flush that comes during a round nobody waited for stays
    // pending and gets the next one, since its commits may have missed the exchange.
    const bool answering = urgent;
    lock.unlock();
    for (const PreferenceChanges& changes : fresh) written.apply(changes);
    // Counts commits, not changes, so the empty one from open() makes a write of its own.
    unsaved |= !fresh.empty();
    const bool worked = !unsaved || save();
    lock.lock();
    failing = !worked;
    if (answering) urgent = false;
    settled.notify_all();
  }
}

bool FileSharedPreferences::save() {
  try {
    file.replace(preferenceLines(written));
    unsaved = false;
    // `failing` still has the result of the round before, so a message comes when saving breaks or
    // recovers, not at every try. Only this thread changes it, hence no lock here.
    if (failing) troubles.report("Saving works again");
  } catch (const std::exception& error) {
    if (!failing) troubles.report(std::string("Could not save: ") + error.what() + ". The game keeps trying");
  }
  return !unsaved;
}

// Held until the process ends. Where locks aren't to be had, the game goes on without.
struct FolderLock {
  const int fd;
  bool ours = false;

  // Without O_CLOEXEC a child process would inherit the descriptor and could keep the folder
  // locked after the game has ended.
  explicit FolderLock(const std::filesystem::path& folder)
      : fd(open((folder / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    take();
  }
  // Only a lock held elsewhere says no. Without a descriptor, or where flock fails for another
  // reason, the answer is yes.
  bool take() { return ours = fd < 0 || flock(fd, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK; }
  FolderLock(const FolderLock&) = delete;
  ~FolderLock() {
    if (fd >= 0) close(fd);
  }
};

std::filesystem::path made(std::filesystem::path folder) {
  std::error_code ignored;  // the first write says what is wrong
  std::filesystem::create_directories(folder, ignored);
  return folder;
}

}  // namespace

// The order of the members matters both ways: the folder is made before its lock is opened, and
// the lock is let go after the writers of the stores have ended.
struct FileContext::Impl {
  const std::filesystem::path home;
  FolderLock lock;
  Troubles troubles;
  std::map<std::string, FileSharedPreferences, std::less<>> stores;
  CredentialQueue credentials;  // ends before the stores that it reports to

  Impl(const std::filesystem::path& folder, std::unique_ptr<CredentialStore> service)
      : home(made(folder)), lock(home), credentials(std::move(service)) {}
};

FileContext::FileContext(const std::filesystem::path& home, std::unique_ptr<CredentialStore> service)
    : impl(std::make_unique<Impl>(home, std::move(service))) {}

FileContext::~FileContext() { flush(); }

SharedPreferences& FileContext::getSharedPreferences(std::string_view name) {
  if (name.empty()) name = "default";
  const auto store = impl->stores.find(name);
  if (store != impl->stores.end()) return store->second;
  // Built in place, since a store holds a mutex and a thread that points back to it. Map nodes
  // don't move, so the reference stays good while other stores are added.
  return impl->stores
      .try_emplace(std::string(name), std::string(name), impl->home / "prefs", impl->lock.ours,
                   impl->credentials, impl->troubles)
      .first->second;
}

bool FileContext::canSave() {
  if (impl->lock.ours) return true;
  if (!impl->lock.take()) return false;
  // Each store reads its file again, as the first copy may have changed it, and gets a writer.
  // Stores opened later find `ours` already set.
  for (auto& [name, store] : impl->stores) store.open(true);
  return true;
}

std::string FileContext::takeStoreTrouble() { return impl->troubles.take(); }

bool FileContext::flush() {
  bool worked = true;
  // `&=` has no short cut: the other stores are flushed even after one has failed.
  for (auto& [name, store] : impl->stores) worked &= store.flush();
  return worked;
}
