// Feeds random bytes to everything that reads from the network; the first byte chooses the reader.
//   clang++ -std=c++20 -O1 -fsanitize=fuzzer,address,undefined -fno-sanitize-recover=all -Isrc -o /tmp/fuzz
//     tests/net_trials/fuzz.cpp src/store/{json,text}.cpp src/platform/net/{gzip,sockets_frames}.cpp
//   /tmp/fuzz -runs=4000000 -malloc_limit_mb=100 -timeout=5
#include <cstdlib>

#include "platform/net/gzip.h"
#include "platform/net/sockets_frames.h"
#include "store/json.h"

namespace {

void expect(bool holds) {
  if (!holds) std::abort();
}

// What was read once reads as the same again.
void readJson(std::string_view text) {
  try {
    const std::string written = JSONObject(text).toString();
    expect(JSONObject(written).toString() == written);
  } catch (const JSONException&) {}
}

void readMember(std::string_view bytes) {
  const auto data = kx_gunzip("\x1F\x8B\x08" + std::string(bytes), MAX_FRAME);
  expect(!data || data->size() <= MAX_FRAME);
  expect(kx_gunzip(kx_gzip(bytes), bytes.size()) == bytes);
}

// In pieces, as a connection brings them, and in turn as frames and lines.
void readConnection(std::string_view bytes) {
  constexpr size_t LIMIT = 1 << 20;
  ByteQueue received;
  Frame frame;
  std::string line;
  for (size_t at = 0; at < bytes.size(); at += 7) {
    received.append(bytes.substr(at, 7));
    while (takeFrame(received, LIMIT, frame) == SockRead::READY)
      expect(!inflate(frame, LIMIT) || frame.bytes.size() <= LIMIT);
    if (takeLine(received, 20, line) == SockRead::READY) expect(line.size() <= 20);
  }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size == 0) return 0;
  const std::string_view bytes(reinterpret_cast<const char*>(data) + 1, size - 1);
  constexpr void (*READERS[])(std::string_view) = {readJson, readMember, readConnection};
  READERS[data[0] % 3](bytes);
  return 0;
}
