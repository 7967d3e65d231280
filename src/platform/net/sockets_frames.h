// What travels on a connection: frames of the game, or lines of text, both taken from the bytes that have
// come.
//
// A frame is a signed 32-bit length, highest byte first, and as many bytes: the payload itself, or after a
// negative length the gzip member that holds it.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

constexpr size_t FRAME_HEADER = 4, MAX_FRAME = 32 << 20;

enum class SockRead {
  NOTHING,  // not there yet
  READY,
  BAD  // nothing more can be read from here
};

// Bytes in order: appended behind, taken from the front.
class ByteQueue {
 public:
  size_t size() const { return bytes.size() - taken; }
  std::string_view view() const { return std::string_view(bytes).substr(taken); }
  void append(std::string_view more);
  void take(size_t count);

 private:
  std::string bytes;
  size_t taken = 0;
};

struct Frame {
  std::string bytes;
  bool compressed = false;
};

std::string frameOf(std::string_view payload);  // compressed when that is shorter
// How long the next frame says it is, without its header; 0 before that has come.
size_t nextFrameSize(const ByteQueue& received);
SockRead takeFrame(ByteQueue& received, size_t limit, Frame& frame);
// Leaves the payload in the frame; false when it is damaged or longer than the limit.
bool inflate(Frame& frame, size_t limit);

// Lines end with a line feed; carriage returns before it don't count.
SockRead takeLine(ByteQueue& received, size_t limit, std::string& line);
