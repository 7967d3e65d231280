#include <unistd.h>

#include <algorithm>
#include <string>

#include "platform/platform.h"

static std::string joined(std::initializer_list<std::string_view> pieces) {
  std::string text;
  for (const std::string_view piece : pieces) text += piece;
  return text;
}

void kx_log_line(std::string_view text) {
  std::string line = joined({"[Vantrel] ", text});
  // Some texts come from peers; none may pass for a line of its own.
  std::replace_if(
      line.begin(), line.end(), [](unsigned char c) { return c < ' '; }, ' ');
  line += '\n';
  // One write, so that lines of several threads don't mix.
  [[maybe_unused]] const ssize_t written = write(STDERR_FILENO, line.data(), line.size());
}

void Log::w(std::string_view tag, std::string_view message, std::string_view failure) {
  kx_log_line(joined({"[", tag, "] W: ", message, " (", failure, ")"}));
}

void VantrelLog::log(std::string_view tag, std::string_view source, std::string_view message) {
  kx_log_line(joined({"[", tag, "][", source, "] ", message}));
}
