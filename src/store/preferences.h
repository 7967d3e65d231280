// The stores of a home folder. "prefs" holds a text file for each; they are read once, kept in memory and
// written by a thread of their own. Only the first copy of the game writes: a second one, running beside it,
// changes nothing until the first has ended.
#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "store/context.h"
#include "store/credentials.h"

class FileContext : public Context {
 public:
  explicit FileContext(const std::filesystem::path& home,
                       std::unique_ptr<CredentialStore> service = systemCredentials());
  ~FileContext() override;  // writes what still waits

  SharedPreferences& getSharedPreferences(std::string_view name) override;
  bool canSave() override;
  std::string takeStoreTrouble() override;
  bool flush() override;

 private:
  struct Impl;
  std::unique_ptr<Impl> impl;
};
