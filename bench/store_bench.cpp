// What saving costs late in a game, with thousands of visited systems and some 30 MB in the store: a commit,
// which the game waits for, and the rest, which it doesn't.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <filesystem>
#include <string>

#include "store/preferences.h"

namespace {

namespace fs = std::filesystem;

struct LateGame {
  // The process id keeps two runs at the same time out of each other's folder.
  const fs::path home = fs::temp_directory_path() / ("store_bench." + std::to_string(getpid()));
  const std::string system = text(3'000), galaxy = text(300'000);

  LateGame() {
    // Ends with the constructor, before a benchmark opens its own context on the folder.
    FileContext game(home, std::make_unique<CredentialStore>());
    auto save = game.getSharedPreferences("vantrel").edit();
    // 10,000 entries of about 3,000 characters make the 30 MB.
    for (int i = 0; i < 10'000; ++i) save.putString("sys.1." + std::to_string(i), system);
    save.commit();
  }
  ~LateGame() { fs::remove_all(home); }

  // Adds whole lines of 28 characters until size is reached, so 3,000 gives 3,024.
  static std::string text(size_t size) {
    std::string lines;
    while (lines.size() < size) lines += "planet\t12.5\t-1.0E7\tKepler=4\n";
    return lines;
  }

  // Writes the same two keys each time, so the store doesn't grow with the iterations.
  bool save(FileContext& game) const {
    return game.getSharedPreferences("vantrel")
        .edit()
        .putString("gstate.1", galaxy)
        .putString("sys.1.7", system)
        .commit();
  }
};

void SaveCommit(benchmark::State& state) {
  const LateGame late;
  // Declared after late and so destroyed before it: the context is gone when the folder is
  // removed.
  FileContext game(late.home, std::make_unique<CredentialStore>());
  for (auto _ : state) benchmark::DoNotOptimize(late.save(game));
}
BENCHMARK(SaveCommit)->Iterations(2'000)->Unit(benchmark::kMicrosecond);

void SaveWrite(benchmark::State& state) {
  const LateGame late;
  FileContext game(late.home, std::make_unique<CredentialStore>());
  for (auto _ : state) {
    late.save(game);
    // Puts the rest of the write into the time of each iteration.
    game.flush();
  }
}
BENCHMARK(SaveWrite)->UseRealTime()->Unit(benchmark::kMillisecond);

void SaveOpen(benchmark::State& state) {
  const LateGame late;
  for (auto _ : state) {
    // The temporary dies at the semicolon, so each iteration opens the store anew and its closing
    // counts too.
    FileContext(late.home, std::make_unique<CredentialStore>()).getSharedPreferences("vantrel");
  }
}
BENCHMARK(SaveOpen)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
