/*
 * Runs the store of preferences on real files in a folder of its own. Each context from start() is
 * one run of the game: values go from an edit through commit into memory and on to the file, and
 * once the context is gone they can be read there or by the next one. As only one context at a
 * time may write, most tests end one before they start another. The later tests damage the file,
 * make writing fail and kill a process while it saves.
 */
#include "store/preferences.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <map>
#include <sstream>
#include <thread>

#include "store/preferences_file.h"

namespace fs = std::filesystem;
using namespace std::chrono_literals;

namespace {

// Lives longer than one run of the game.
struct Service {
  std::map<std::string, std::string> texts;
  // When false, nothing can be read, written or erased, but the texts stay for a later run.
  bool running = true;
};

class FakeCredentials : public CredentialStore {
 public:
  explicit FakeCredentials(Service& service) : service(service) {}
  std::optional<std::string> read(const std::string& store, const std::string& key) override {
    const auto text = service.texts.find(store + "/" + key);
    return service.running && text != service.texts.end() ? std::optional(text->second) : std::nullopt;
  }
  bool write(const std::string& store, const std::string& key, const std::string& text) override {
    if (service.running) service.texts[store + "/" + key] = text;
    return service.running;
  }
  bool erase(const std::string& store, const std::string& key) override {
    if (service.running) service.texts.erase(store + "/" + key);
    return service.running;
  }

 private:
  Service& service;
};

// The folder is named after the process, so test programs running side by side don't meet. The
// contexts are locals of the tests and therefore gone before the folder is removed.
class Preferences : public testing::Test {
 protected:
  Preferences() { fs::create_directories(home / "prefs"); }
  ~Preferences() override { fs::remove_all(home); }

  std::unique_ptr<FileContext> start() {
    return std::make_unique<FileContext>(home, std::make_unique<FakeCredentials>(service));
  }
  std::string read(const std::string& name) const {
    std::ostringstream text;
    text << std::ifstream(home / "prefs" / name, std::ios::binary).rdbuf();
    return text.str();
  }
  std::string entries(const std::string& name) const {  // without the lines that guard them
    const std::string text = read(name);
    // Leaves out the first line and everything from the last "#end " on. Searching from the back
    // keeps an entry that contains those characters whole.
    const size_t from = text.find('\n') + 1, end = text.rfind("#end ");
    EXPECT_TRUE(text.starts_with("#") && end != text.npos) << text;
    return text.substr(from, end - from);
  }
  void write(const std::string& name, std::string_view text) const {
    std::ofstream(home / "prefs" / name, std::ios::binary) << text;
  }

  const fs::path home = fs::temp_directory_path() / ("preferences_test." + std::to_string(getpid()));
  Service service;
};

TEST_F(Preferences, WritesEscapedLinesInOrderAndReadsThemBack) {
  // Has a backslash, a line feed, a carriage return and an equals sign, which are escaped in the
  // file, and a tab and other characters, which aren't. The backslash at its end must not swallow
  // the end of the line.
  const std::string odd = "a\\b\nc\rd=e\tä😀\\";
  {
    auto game = start();
    auto& prefs = game->getSharedPreferences("vantrel");
    prefs.edit().putString("first", "1").putString("k=1", odd).putFloat("rate", 0.02f).commit();
    // The key first changes from text to a number and still keeps its place at the top.
    prefs.edit().putInt("first", -5).putBoolean("on", true).putString("late", "").commit();
    EXPECT_TRUE(game->flush());
  }
  EXPECT_EQ(entries("vantrel.cfg"),
            "first=-5\nk\\=1=a\\\\b\\nc\\rd\\=e\tä😀\\\\\nrate=0.02\non=true\nlate=\n");
  auto game = start();
  const auto& prefs = game->getSharedPreferences("vantrel");
  EXPECT_EQ(prefs.getString("k=1"), odd);
  EXPECT_EQ(prefs.getInt("first", 0), -5);
  EXPECT_TRUE(prefs.contains("late"));
  EXPECT_EQ(game->takeStoreTrouble(), "");
}

TEST_F(Preferences, ReadsWhatOtherWritersLeave) {
  // Lines without a key or without an equals sign are skipped, and carriage returns at line ends
  // are dropped. The second a replaces the value of the first but keeps its place. A lone
  // backslash at the end of a value stands for itself.
  write("default.cfg", "\r\na=1\r\n=v\nkv\nk\\\nb=2\nend=v\\\na=3\nbad=\xFF\n");
  auto game = start();
  const auto& prefs = game->getSharedPreferences("");
  EXPECT_EQ(prefs.keys(), (std::vector<std::string>{"a", "b", "end", "bad"}));
  EXPECT_EQ(prefs.getString("a"), "3");
  EXPECT_EQ(prefs.getString("end"), "v\\");
  EXPECT_EQ(prefs.getString("bad"), "\uFFFD");
}

TEST_F(Preferences, ReadsEveryKindFromText) {
  write("default.cfg", "int=+12\nwide=2147483648\nreal=12.5\nyes=yes\ntrue=TRUE\none=1\nempty=\n");
  auto game = start();
  const auto& prefs = game->getSharedPreferences("default");
  EXPECT_EQ(prefs.getInt("int", 7), 12);
  // 2147483648 is one more than fits, and a real number isn't cut to a whole one: both give the
  // default.
  for (const char* key : {"wide", "real", "empty", "absent"}) EXPECT_EQ(prefs.getInt(key, 7), 7) << key;
  EXPECT_EQ(prefs.getFloat("real", 0), 12.5f);
  EXPECT_TRUE(prefs.getBoolean("true", false) && prefs.getBoolean("one", false));
  // Any other text that is present means false; the default is only for absent keys.
  EXPECT_FALSE(prefs.getBoolean("yes", true) || prefs.getBoolean("empty", true));
  EXPECT_TRUE(prefs.getBoolean("absent", true));
}

TEST_F(Preferences, KeepsPlacesWithinACommit) {
  auto game = start();
  auto& prefs = game->getSharedPreferences("s");
  prefs.edit().putString("a", "1").putString("b", "1").putString("c", "1").commit();
  // Removing a and putting it back within one commit keeps its place, and d comes and goes without
  // a trace.
  prefs.edit().remove("a").putString("a", "2").putString("d", "1").remove("d").remove("c").commit();
  EXPECT_EQ(prefs.keys(), (std::vector<std::string>{"a", "b"}));
  // In a commit of its own the removal gives up the place, so a comes after b when it returns.
  prefs.edit().remove("a").commit();
  prefs.edit().putString("a", "3").commit();
  EXPECT_TRUE(game->flush());
  EXPECT_EQ(entries("s.cfg"), "b=1\na=3\n");
}

TEST_F(Preferences, KeepsCredentialsOutOfTheFile) {
  write("vantrel.cfg", "a=1\ncoopPassword=old\n");
  // The file still has the password in plain text, and there is nowhere else to put it. It must
  // stay readable there and survive the saving of other keys.
  service.running = false;
  {
    auto game = start();  // without a service the line stays
    auto& prefs = game->getSharedPreferences("vantrel");
    EXPECT_EQ(prefs.getString("coopPassword"), "old");
    prefs.edit().putString("a", "2").commit();
  }
  EXPECT_EQ(entries("vantrel.cfg"), "a=2\ncoopPassword=old\n");
  service.running = true;
  // Opening the preferences is enough to move the password to the service. The context is gone at
  // the end of this statement, and its file is written by then.
  start()->getSharedPreferences("vantrel");
  EXPECT_EQ(entries("vantrel.cfg"), "a=2\n");
  // The backup is rewritten as well, or the password would live on in it.
  EXPECT_EQ(entries("vantrel.cfg.bak"), "a=2\n");
  {
    auto game = start();
    auto& prefs = game->getSharedPreferences("vantrel");
    EXPECT_EQ(prefs.getString("coopPassword"), "old");
    prefs.edit().putString("coopPassword", "new").commit();
    EXPECT_EQ(prefs.getString("coopPassword"), "new");
  }
  EXPECT_EQ(service.texts["vantrel/coopPassword"], "new");
  // Removing the key reaches through to the service.
  start()->getSharedPreferences("vantrel").edit().remove("coopPassword").commit();
  EXPECT_TRUE(service.texts.empty());
  EXPECT_EQ(entries("vantrel.cfg"), "a=2\n");

  service.running = false;
  auto game = start();
  auto& prefs = game->getSharedPreferences("vantrel");
  // The service is away again. A new password is then kept for this run only: it can be read back,
  // but it isn't written to the file, and saving still counts as having worked.
  prefs.edit().putString("coopPassword", "brief").commit();
  EXPECT_TRUE(game->flush());
  EXPECT_EQ(prefs.getString("coopPassword"), "brief");
  EXPECT_EQ(entries("vantrel.cfg"), "a=2\n");
}

TEST_F(Preferences, SetsADamagedFileAsideAndUsesTheLastGoodOne) {
  {
    auto game = start();
    auto& prefs = game->getSharedPreferences("vantrel");
    for (const char* value : {"1", "2"}) {
      prefs.edit().putString("a", value).putString("b", value).commit();
      // Each round needs a write of its own, so that the backup holds the values of round 1 when
      // the file holds those of round 2.
      EXPECT_TRUE(game->flush());
    }
  }
  // One file that breaks off within a line and one with nothing in it.
  for (const char* damage : {"a=3\nb", ""}) {
    write("vantrel.cfg", damage);
    auto game = start();
    auto& prefs = game->getSharedPreferences("vantrel");
    // Both values come from the backup. The a=3 that could still be read isn't mixed in, since the
    // two would not belong together.
    EXPECT_EQ(prefs.getString("a") + prefs.getString("b"), "11") << damage;
    EXPECT_EQ(game->takeStoreTrouble(), "vantrel.cfg was damaged: its last good copy is in use");
    EXPECT_TRUE(game->flush());
    // The good copy is back in the file. The second damage then finds the same backup, so the
    // repair hasn't put the damaged text in its place.
    EXPECT_EQ(entries("vantrel.cfg"), "a=1\nb=1\n");
  }
  EXPECT_EQ(read("vantrel.cfg.damaged"), "a=3\nb");
  // The second damaged file gets a name of its own and doesn't overwrite the first.
  EXPECT_TRUE(fs::exists(home / "prefs/vantrel.cfg.damaged2"));
}

TEST_F(Preferences, ReadsWhatIsLeftOfHalfAFile) {
  // There is neither a final line break nor a backup. The lines that can be read are then used,
  // and the file is kept as it was under another name.
  write("vantrel.cfg", "a=1\nb=2");
  start()->getSharedPreferences("vantrel");
  EXPECT_EQ(entries("vantrel.cfg"), "a=1\nb=2\n");
  EXPECT_EQ(read("vantrel.cfg.damaged"), "a=1\nb=2");
}

TEST_F(Preferences, LetsOnlyTheFirstCopyWrite) {
  auto first = start();
  first->getSharedPreferences("vantrel").edit().putString("a", "first").commit();
  EXPECT_TRUE(first->flush());
  {
    auto second = start();
    EXPECT_FALSE(second->canSave());
    auto& prefs = second->getSharedPreferences("vantrel");
    // Commit tells that nothing will be saved, but the value counts in memory for as long as this
    // copy runs.
    EXPECT_FALSE(prefs.edit().putString("a", "second").commit());
    EXPECT_EQ(prefs.getString("a"), "second");
  }
  EXPECT_EQ(entries("vantrel.cfg"), "a=first\n");
}

TEST_F(Preferences, ASecondCopyTakesOverWhatTheFirstLeft) {
  // The first is made before the second and so has the right to write.
  auto first = start(), second = start();
  auto& prefs = second->getSharedPreferences("vantrel");
  prefs.edit().putString("a", "second").commit();
  first->getSharedPreferences("vantrel").edit().putString("a", "first").commit();
  // Ends the first copy, which saves its value and gives up the right to write.
  first = nullptr;
  EXPECT_TRUE(second->canSave());
  // Taking over reads the file anew, so what the first copy saved wins over the second's unsaved
  // change. The reference to the preferences stays good.
  EXPECT_EQ(prefs.getString("a"), "first");
  EXPECT_TRUE(prefs.edit().putString("b", "second").commit() && second->flush());
  EXPECT_EQ(entries("vantrel.cfg"), "a=first\nb=second\n");
}

TEST_F(Preferences, NoticesEveryCutAndEveryAlteredByte) {
  PreferenceFile file{home / "prefs/s.cfg"};
  // After two writes the older text is in the backup, and a load that falls back to it can be told
  // from one that doesn't.
  file.replace("a=1\nb=1\n");
  file.replace("a=2\nb=2\n");
  const std::string whole = read("s.cfg");
  // Noticed means both that the older text is returned and that trouble is reported. A new object
  // loads each time, so nothing is remembered from the undamaged file.
  const auto isNoticed = [&](const std::string& text) {
    write("s.cfg", text);
    std::string trouble;
    PreferenceFile damaged{file.path};
    return damaged.load(trouble).find("a=1\nb=1\n") != std::string::npos && !trouble.empty();
  };
  for (size_t at = 0; at < whole.size(); ++at) {
    EXPECT_TRUE(isNoticed(whole.substr(0, at))) << at;
    // Each byte becomes a zero, a line break, and itself with the lowest bit flipped, the smallest
    // change there is.
    for (const char c : {'\0', '\n', char(whole[at] ^ 1)}) {
      std::string text = whole;
      text[at] = c;
      // Where the byte was a line break already, the text is unchanged and there is nothing to
      // notice.
      EXPECT_TRUE(text == whole || isNoticed(text)) << at << ' ' << int(c);
    }
  }
  // The whole file must pass, or a load that always fell back would satisfy the checks above.
  EXPECT_FALSE(isNoticed(whole));
}

TEST_F(Preferences, TellsOfAFailedWriteAndTriesAgain) {
  auto game = start();
  auto& prefs = game->getSharedPreferences("vantrel");
  prefs.edit().putString("a", "1").commit();
  EXPECT_TRUE(game->flush());

  rlimit limit;
  getrlimit(RLIMIT_FSIZE, &limit);
  const rlimit full = {4096, limit.rlim_max};
  // By default this signal ends the process when a file grows past the limit. Ignored, it lets the
  // write fail with an error instead.
  const auto handler = signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &full);
  // 10,000 characters can't fit into the 4096 bytes allowed.
  prefs.edit().putString("b", std::string(10'000, 'x')).commit();
  // The results are kept and checked later, because the limit holds for every file of this process
  // until it is lifted.
  const bool worked = game->flush(), committed = prefs.edit().putString("a", "2").commit();
  setrlimit(RLIMIT_FSIZE, &limit);
  signal(SIGXFSZ, handler);

  EXPECT_FALSE(worked || committed);
  EXPECT_EQ(game->takeStoreTrouble(), "Could not save: File too large. The game keeps trying");
  // The failed attempt has left the last good file as it was.
  EXPECT_EQ(entries("vantrel.cfg"), "a=1\n");
  // With room again, this writes both changes, although neither commit could be saved at its time.
  EXPECT_TRUE(game->flush());
  EXPECT_TRUE(entries("vantrel.cfg").starts_with("a=2\nb=xxx"));
  EXPECT_EQ(game->takeStoreTrouble(), "Saving works again");
}

// Every commit of the killed game was whole: all entries are of one round, and of none before the last that
// it knew to be on the disk.
TEST_F(Preferences, SurvivesKillsWhileSaving) {
  constexpr int KILLS = 8, ENTRIES = 40;
  // The latest round that is certain to be on the disk, carried from one kill to the next.
  int known = 0;
  for (int kill = 0; kill < KILLS; ++kill) {
    int pipes[2];
    ASSERT_EQ(pipe(pipes), 0);
    const pid_t child = fork();
    if (child == 0) {
      auto game = start();
      auto& prefs = game->getSharedPreferences("vantrel");
      for (int round = known + 1;; ++round) {
        auto save = prefs.edit();
        for (int i = 0; i < ENTRIES; ++i) {
          // The round leads each value, so entries of different rounds can be told apart. Forty of
          // them make about 800 kB, which gives a kill time to fall within a write.
          save.putString("sys." + std::to_string(i), std::to_string(round) + std::string(20'000, '='));
        }
        // A round is reported only after flush has confirmed it. Reported earlier, it could be
        // missing from the disk without any fault.
        if (save.commit() && game->flush() && ::write(pipes[1], &round, sizeof round) < 0) _exit(1);
      }
    }
    // While this process held the writing end, the loop that empties the pipe would wait forever
    // after the child's death.
    close(pipes[1]);
    // Waits until at least one round has been saved.
    ASSERT_GT(::read(pipes[0], &known, sizeof known), 0);
    // Spreads the kills over the saving: 0, 7919, 15838, then 23757 - 20000 = 3757 microseconds,
    // and so on.
    std::this_thread::sleep_for(std::chrono::microseconds(7'919 * kill % 20'000));
    ::kill(child, SIGKILL);
    // The child has to be gone before a new context can have the right to write. The loop below
    // then takes the reports still in the pipe, so that known is the last of them.
    waitpid(child, nullptr, 0);
    while (::read(pipes[0], &known, sizeof known) > 0) continue;
    close(pipes[0]);

    auto game = start();
    EXPECT_EQ(game->takeStoreTrouble(), "");
    const auto& prefs = game->getSharedPreferences("vantrel");
    const std::string first = prefs.getString("sys.0", "0");
    for (int i = 0; i < ENTRIES; ++i) ASSERT_EQ(prefs.getString("sys." + std::to_string(i), "0"), first);
    const int found = std::atoi(first.c_str());
    // It may be greater, since a kill can fall between the save and its report.
    EXPECT_GE(found, known);
    known = found;
  }
}

}  // namespace
