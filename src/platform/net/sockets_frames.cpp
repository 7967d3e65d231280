/*
 * Builds frames to send and cuts received bytes back into frames or lines. Bytes wait in a
 * ByteQueue until takeFrame or takeLine finds a whole unit, copies it out and takes it from the
 * front. A frame may come out still gzipped, so inflate has to run before its bytes are read as
 * payload.
 */
#include "platform/net/sockets_frames.h"

#include <cstdint>
#include <cstdlib>
#include <optional>
#include <utility>

#include "platform/net/gzip.h"

namespace {

constexpr size_t WORTH_COMPRESSING = 513, KEPT_CAPACITY = 256 << 10;

int64_t announcedLength(std::string_view header) {
  uint32_t length = 0;
  for (const char byte : header.substr(0, FRAME_HEADER)) length = length << 8 | uint8_t(byte);
  return int32_t(length);
}

}  // namespace

void ByteQueue::append(std::string_view more) {
  // Erasing only once more than half is taken keeps the moving of the rest cheap: of 100 bytes the
  // front stays until 51 are gone.
  if (taken > bytes.size() / 2) {
    bytes.erase(0, taken);
    taken = 0;
  }
  bytes += more;
}

void ByteQueue::take(size_t count) {
  taken += count;
  if (taken < bytes.size()) return;
  taken = 0;
  bytes.clear();
  if (bytes.capacity() > KEPT_CAPACITY) bytes.shrink_to_fit();
}

std::string frameOf(std::string_view payload) {
  std::string member;
  if (payload.size() >= WORTH_COMPRESSING) member = kx_gzip(payload);
  const bool compressed = !member.empty() && member.size() < payload.size();
  const std::string_view bytes = compressed ? member : payload;
  const uint32_t length = compressed ? -uint32_t(bytes.size()) : uint32_t(bytes.size());
  std::string frame;
  frame.reserve(FRAME_HEADER + bytes.size());
  for (int shift = 24; shift >= 0; shift -= 8) frame += char(length >> shift);
  return frame += bytes;
}

size_t nextFrameSize(const ByteQueue& received) {
  // Widened to 64 bits before abs, so even a length of -2^31 has a positive counterpart.
  return received.size() < FRAME_HEADER ? 0 : size_t(std::abs(announcedLength(received.view())));
}

SockRead takeFrame(ByteQueue& received, size_t limit, Frame& frame) {
  if (received.size() < FRAME_HEADER) return SockRead::NOTHING;
  const size_t size = nextFrameSize(received);
  // Judged by the header alone, so an oversized frame is refused without waiting for its bytes.
  if (size > limit) return SockRead::BAD;
  if (received.size() - FRAME_HEADER < size) return SockRead::NOTHING;
  frame.bytes = received.view().substr(FRAME_HEADER, size);
  frame.compressed = announcedLength(received.view()) < 0;
  received.take(FRAME_HEADER + size);
  return SockRead::READY;
}

bool inflate(Frame& frame, size_t limit) {
  if (!frame.compressed) return true;
  std::optional<std::string> payload = kx_gunzip(frame.bytes, limit);
  if (!payload) return false;
  frame = {std::move(*payload), false};
  return true;
}

SockRead takeLine(ByteQueue& received, size_t limit, std::string& line) {
  // One byte past the limit, so that a line of exactly limit bytes still finds its line feed.
  const size_t end = received.view().substr(0, limit + 1).find('\n');
  if (end == std::string_view::npos) return received.size() > limit ? SockRead::BAD : SockRead::NOTHING;
  line = received.view().substr(0, end);
  received.take(end + 1);
  // With nothing but carriage returns the search gives npos, and npos + 1 is 0: the whole line is
  // erased.
  line.erase(line.find_last_not_of('\r') + 1);
  return SockRead::READY;
}
