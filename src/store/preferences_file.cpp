/*
 * Turns a map of texts into the lines of a file and back, and replaces that file by way of a new
 * one beside it: written, synced, read back, then renamed over the old one, which is kept as a
 * copy. Loading checks the marks around the lines and falls back to that copy. load() leaves
 * `damaged` for the next replace(), which then sets the bad file aside and spares the good copy.
 */
#include "store/preferences_file.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <fstream>
#include <optional>
#include <system_error>

#include "store/text.h"

namespace fs = std::filesystem;

namespace {

// Neither line has a "=", so no entry looks like them, and readers of entries pass over them.
constexpr std::string_view FIRST_LINE = "#checked\n", LAST_LINE = "#end ";

std::string lastLine(std::string_view text) {
  uint64_t sum = 0xCBF29CE484222325;
  // The cast keeps bytes above 0x7F from being sign-extended, so the sum is the same whether char
  // is signed or not.
  for (const char c : text) sum = (sum ^ uint8_t(c)) * 0x100000001B3;
  return fmt::format("{}{} {:016x}\n", LAST_LINE, text.size(), sum);
}

bool isWhole(std::string_view text) {
  if (!text.ends_with('\n')) return false;
  const size_t end = text.rfind('\n', text.size() - 2) + 1;  // 0 when there is a single line
  const std::string_view last = text.substr(end);
  // One mark is enough to demand both: a file cut after an entry still has its first line, and the
  // comparison below then fails. With neither mark it counts as an older file and passes.
  if (!text.starts_with(FIRST_LINE) && !last.starts_with(LAST_LINE)) return true;
  return last == lastLine(text.substr(0, end));
}

// A carriage return is escaped, too, because the reader strips one from the end of a line.
void appendEscaped(std::string& out, std::string_view text) {
  for (size_t at = 0; at < text.size();) {
    size_t end = at;
    while (end < text.size() && text[end] != '\\' && text[end] != '\n' && text[end] != '\r' &&
           text[end] != '=') {
      ++end;
    }
    out.append(text, at, end - at);
    if (end == text.size()) return;
    out += '\\';
    out += text[end] == '\n' ? 'n' : text[end] == '\r' ? 'r' : text[end];
    at = end + 1;
  }
}

std::string unescape(std::string_view text) {
  std::string out;
  out.reserve(text.size());
  while (true) {
    const size_t slash = text.find('\\');
    out += text.substr(0, slash);
    if (slash == text.npos) return out;
    if (slash + 1 == text.size()) return out += '\\';
    const char c = text[slash + 1];
    out += c == 'n' ? '\n' : c == 'r' ? '\r' : c;
    text.remove_prefix(slash + 2);
  }
}

// Steps over the sign after a backslash: in a\=b=c the result is 4, not 2.
size_t separator(std::string_view line) {
  for (size_t at = 0; at < line.size(); ++at) {
    if (line[at] == '=') return at;
    if (line[at] == '\\') ++at;
  }
  return line.npos;
}

fs::path beside(const fs::path& file, std::string_view ending) {
  fs::path path = file;
  return path += ending;
}

bool isThere(const fs::path& file) {
  std::error_code ignored;
  return fs::exists(fs::symlink_status(file, ignored));
}

std::optional<std::string> readFile(const fs::path& file) {
  std::error_code error;
  const auto size = fs::file_size(file, error);
  if (error) return {};
  std::string text(size, '\0');
  std::ifstream in(file, std::ios::binary);
  if (!in.read(text.data(), static_cast<std::streamsize>(size))) return {};
  return text;
}

// Reads errno, so it must directly follow the call that failed.
void check(bool worked) {
  if (!worked) throw std::system_error(errno, std::generic_category());
}

struct Descriptor {
  int fd;
  Descriptor(const fs::path& path, int flags) : fd(open(path.c_str(), flags | O_CLOEXEC, 0600)) {
    // If this throws, the destructor doesn't run, so close() never sees a negative descriptor.
    check(fd >= 0);
  }
  Descriptor(const Descriptor&) = delete;
  ~Descriptor() { close(fd); }
};

void writeSynced(const fs::path& path, std::string_view text) {
  const Descriptor file(path, O_WRONLY | O_CREAT | O_TRUNC);
  // write() may take only a part, or nothing when a signal interrupts it; the loop goes on with
  // the rest.
  while (!text.empty()) {
    const ssize_t written = write(file.fd, text.data(), text.size());
    check(written >= 0 || errno == EINTR);
    text.remove_prefix(std::max<ssize_t>(written, 0));
  }
  // The text must be on disk before the rename is, or a crash could leave the name on an empty
  // file.
  check(fsync(file.fd) == 0);
}

void keepAs(const fs::path& file, const fs::path& name) {
  // link() refuses a name that exists already.
  unlink(name.c_str());
  // A second name leaves no moment without the file; some file systems have only the rename.
  check(link(file.c_str(), name.c_str()) == 0 || rename(file.c_str(), name.c_str()) == 0);
}

fs::path freeName(const fs::path& file) {
  fs::path name = beside(file, ".damaged");
  for (int n = 2; isThere(name); ++n) name = beside(file, ".damaged" + std::to_string(n));
  return name;
}

}  // namespace

void PreferenceMap::apply(const PreferenceChanges& changes) {
  // A key removed and put again within one commit keeps its place, so old items are only emptied at first.
  const uint64_t firstNew = nextPlace;
  for (const auto& [key, text] : changes) {
    const auto item = items.find(key);
    if (item == items.end()) {
      if (text) items.emplace(key, Item{nextPlace++, text});
    } else if (text || item->second.place < firstNew) {
      item->second.text = text;
    } else {
      // Put and removed within the same commit: it goes at once, and a later put in that commit
      // gets a new place at the end.
      items.erase(item);
    }
  }
  // Removes what stayed empty. inOrder() relies on this, as it dereferences every text.
  for (const auto& [key, text] : changes) {
    if (text) continue;
    const auto item = items.find(key);
    if (item != items.end() && !item->second.text) items.erase(item);
  }
}

const std::string* PreferenceMap::find(std::string_view key) const {
  const auto item = items.find(key);
  return item == items.end() ? nullptr : item->second.text.get();
}

std::vector<PreferenceMap::Entry> PreferenceMap::inOrder() const {
  std::vector<std::pair<uint64_t, Entry>> placed;
  placed.reserve(items.size());
  // The views point into the map and last only until it changes.
  for (const auto& [key, item] : items) placed.push_back({item.place, {key, *item.text}});
  std::sort(placed.begin(), placed.end());
  std::vector<Entry> entries;
  entries.reserve(placed.size());
  for (const auto& [place, entry] : placed) entries.push_back(entry);
  return entries;
}

std::string preferenceLines(const PreferenceMap& texts) {
  std::string lines;
  for (const auto& [key, text] : texts.inOrder()) {
    appendEscaped(lines, key);
    lines += '=';
    appendEscaped(lines, text);
    lines += '\n';
  }
  return lines;
}

PreferenceChanges readPreferenceLines(std::string_view lines) {
  PreferenceChanges entries;
  while (!lines.empty()) {
    const size_t end = std::min(lines.find('\n'), lines.size());
    std::string_view line = lines.substr(0, end);
    lines.remove_prefix(std::min(end + 1, lines.size()));
    if (line.ends_with('\r')) line.remove_suffix(1);
    const size_t equals = separator(line);
    if (equals == 0 || equals == line.npos) continue;
    entries.push_back({unescape(line.substr(0, equals)),
                       std::make_shared<const std::string>(unescape(line.substr(equals + 1)))});
  }
  return entries;
}

std::string PreferenceFile::load(std::string& trouble) {
  const fs::path copy = beside(path, ".bak");
  const bool there = isThere(path), copyThere = isThere(copy);
  damaged = false;
  if (!there && !copyThere) return {};

  // An empty file leaves no copy beside it.
  std::optional<std::string> lines = readFile(path);
  // Checked before sanitizeUtf8, which may alter bytes that the checksum covers.
  if (lines && (lines->empty() ? !copyThere : isWhole(*lines))) return sanitizeUtf8(*lines);

  // A missing file leaves nothing to set aside.
  damaged = there;
  const std::string name = path.filename().string();
  std::optional<std::string> last = readFile(copy);
  if (last && isWhole(*last)) {
    trouble = name + (there ? " was damaged" : " was missing") + ": its last good copy is in use";
    return sanitizeUtf8(*last);
  }
  trouble = name + " was damaged: what can be read is in use, and the file is kept";
  return lines ? sanitizeUtf8(*lines) : "";
}

void PreferenceFile::replace(std::string_view lines) {
  const fs::path folder = path.parent_path(), fresh = beside(path, ".new"), copy = beside(path, ".bak");
  std::error_code error;
  if (fs::create_directories(folder, error); error) throw std::system_error(error);
  std::string text;
  if (!lines.empty()) {
    text.append(FIRST_LINE).append(lines);
    text += lastLine(text);
  }
  try {
    writeSynced(fresh, text);
    // A comparison sets no errno, so the error is named here.
    if (readFile(fresh) != text) throw std::system_error(EIO, std::generic_category());
    // A damaged file goes to a name of its own; as .bak it would push out the good copy that
    // load() fell back to.
    if (isThere(path)) keepAs(path, damaged ? freeName(path) : copy);
    check(rename(fresh.c_str(), path.c_str()) == 0);
  } catch (...) {
    unlink(fresh.c_str());
    throw;
  }
  damaged = false;
  if (lines.empty()) unlink(copy.c_str());
  // Syncing the folder makes the rename itself last. A file system that can't do this answers
  // EINVAL, which is let pass. The descriptor closes only after check() has read errno.
  check(fsync(Descriptor(folder, O_RDONLY | O_DIRECTORY).fd) == 0 || errno == EINVAL);
}
