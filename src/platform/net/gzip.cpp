/*
 * Packs data into a gzip member and unpacks one. Packing goes through the data once: a match
 * finder looks for earlier copies, and literals or matches are written with the fixed Huffman
 * codes, followed by checksum and length. Unpacking steps over the header, sizes the output by the
 * length in the trailer and inflates into it block by block, with a bit reader feeding two
 * decoders, one for literals and lengths and one for distances. The result is returned only if it
 * fills that length exactly and its checksum agrees. Both directions share the base tables and the
 * fixed codes.
 */
#include "platform/net/gzip.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>

static_assert(std::endian::native == std::endian::little, "bits and numbers are copied as they are");

namespace {

using namespace std::string_view_literals;

// The sv suffix keeps the zero bytes, at which a plain C string would end. Reading compares only
// the first three bytes, since flags and the fields after them may differ.
constexpr auto HEADER = "\x1F\x8B\x08\0\0\0\0\0\0\xFF"sv;
constexpr size_t TRAILER_SIZE = 8;  // CRC-32 and length of the data

// A match is told as the code of the next lower base, then extra bits for the rest.
constexpr std::array<uint16_t, 29> LEN_BASE = {3,  4,  5,  6,   7,   8,   9,   10,  11, 13,
                                               15, 17, 19, 23,  27,  31,  35,  43,  51, 59,
                                               67, 83, 99, 115, 131, 163, 195, 227, 258};
constexpr std::array<uint8_t, 29> LEN_EXTRA = {0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 2,
                                               2, 3, 3, 3, 3, 4, 4, 4, 4, 5, 5, 5, 5, 0};
constexpr std::array<uint16_t, 30> DIST_BASE = {
    1,   2,   3,   4,   5,   7,    9,    13,   17,   25,   33,   49,   65,    97,    129,
    193, 257, 385, 513, 769, 1025, 1537, 2049, 3073, 4097, 6145, 8193, 12289, 16385, 24577};
constexpr std::array<uint8_t, 30> DIST_EXTRA = {0, 0, 0, 0, 1, 1, 2, 2,  3,  3,  4,  4,  5,  5,  6,
                                                6, 7, 7, 8, 8, 9, 9, 10, 10, 11, 11, 12, 12, 13, 13};
constexpr int END_OF_BLOCK = 256, FIRST_LENGTH = 257;
constexpr size_t MIN_MATCH = 3, MAX_MATCH = 258, WINDOW = 32768;

template <class Number>
Number load(const char* from) {
  Number value;
  // Copied rather than cast, because the numbers can start at any address.
  std::memcpy(&value, from, sizeof value);
  return value;
}

// The table k tells what a byte does to the CRC when k more bytes follow, so that eight go at a time.
constexpr auto CRC_TABLES = [] {
  std::array<std::array<uint32_t, 256>, 8> tables{};
  for (uint32_t byte = 0; byte < 256; ++byte) {
    uint32_t crc = byte;
    // The crc isn't reset between tables: each one carries the previous result through eight more
    // zero bits, that is, one more byte.
    for (auto& table : tables) {
      for (int bit = 0; bit < 8; ++bit) crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320 : 0);
      table[byte] = crc;
    }
  }
  return tables;
}();

uint32_t crc32(std::string_view data) {
  uint32_t crc = ~0u;
  for (; data.size() >= 8; data.remove_prefix(8)) {
    // The running CRC affects only the first four of the eight bytes. Byte 0 has seven more behind
    // it and so uses table 7, byte 7 uses table 0.
    const uint64_t bytes = load<uint64_t>(data.data()) ^ crc;
    crc = 0;
    for (int i = 0; i < 8; ++i) crc ^= CRC_TABLES[7 - i][bytes >> 8 * i & 0xFF];
  }
  for (const char c : data) crc = crc >> 8 ^ CRC_TABLES[0][(crc ^ c) & 0xFF];
  return ~crc;
}

// ---- compressing

struct Code {
  uint16_t bits;  // the first one lowest, as they are written
  uint8_t length;
};

constexpr Code huffman(uint32_t code, int length) {
  uint32_t bits = 0;
  // Huffman codes are defined from their highest bit, but the stream fills from the lowest, so the
  // code is mirrored: 110 becomes 011.
  for (int i = 0; i < length; ++i) bits |= (code >> i & 1) << (length - 1 - i);
  return {uint16_t(bits), uint8_t(length)};
}

constexpr auto FIXED_CODES = [] {
  // Symbols 286 and 287 stand for no length, yet they take part in the fixed code and complete it.
  // The finder never leads to them, and copyMatch refuses them.
  std::array<Code, 288> codes{};
  for (uint32_t s = 0; s < 144; ++s) codes[s] = huffman(0x30 + s, 8);
  for (uint32_t s = 144; s < 256; ++s) codes[s] = huffman(0x190 + s - 144, 9);
  for (uint32_t s = 256; s < 280; ++s) codes[s] = huffman(s - 256, 7);
  for (uint32_t s = 280; s < 288; ++s) codes[s] = huffman(0xC0 + s - 280, 8);
  return codes;
}();

class BitWriter {
 public:
  explicit BitWriter(char* out) : out(out) {}

  void put(uint32_t value, int length) {
    // Value must have no bits above its length, or they would spoil what is put next.
    bits |= uint64_t(value) << count;
    count += length;
  }
  void put(Code code) { put(code.bits, code.length); }
  // Writes whole bytes. Must follow every 56 bits at the latest, and touches 8 bytes behind the end.
  void flush() {
    // Stores all eight bytes but moves on only past the full ones; the next flush overwrites the
    // rest. With 13 bits waiting, one byte is done and 5 bits stay.
    std::memcpy(out, &bits, sizeof bits);
    out += count / 8;
    bits >>= count & ~7;
    count &= 7;
  }
  char* finish() {
    // Rounds up to a whole byte; the padding bits are zeros.
    count = (count + 7) & ~7;
    flush();
    return out;
  }

 private:
  char* out;
  uint64_t bits = 0;
  int count = 0;
};

struct Match {
  size_t length = 0, distance = 0;
};

// Finds earlier places with the same three bytes: the latest one of each hash, and from each the one before.
class MatchFinder {
 public:
  explicit MatchFinder(std::string_view data) : data(data) { head.fill(-1); }

  void insert(size_t at) {
    if (at + MIN_MATCH > data.size()) return;
    int32_t& latest = head[hash(at)];
    // The slot belonged to the position 32768 earlier, which is now out of reach. Positions must
    // be inserted in order, each once, for the chain to lead backwards.
    chain[at % WINDOW] = latest;
    latest = int32_t(at);
  }

  Match longest(size_t at) const {
    Match best;
    if (at + MIN_MATCH > data.size()) return best;
    const size_t most = std::min(MAX_MATCH, data.size() - at);
    int32_t candidate = head[hash(at)];
    for (int tries = 12; tries > 0 && candidate >= 0; --tries, candidate = chain[candidate % WINDOW]) {
      const size_t distance = at - candidate;
      // Must come before the chain is followed further: beyond the window a slot may already
      // belong to a later position.
      if (distance >= WINDOW) break;
      // A candidate that differs at this byte can't beat the best length so far, so the full
      // comparison is saved. The index stays inside the data because the loop ends once the best
      // reaches the most.
      if (data[candidate + best.length] != data[at + best.length]) continue;
      const size_t length = common(candidate, at, most);
      if (length > best.length) best = {length, distance};
      if (best.length == most) break;
    }
    // Different bytes can share a hash, so a candidate may agree in fewer than three. No code
    // exists for that, and length 0 tells the caller to write a literal.
    return best.length < MIN_MATCH ? Match{} : best;
  }

 private:
  size_t hash(size_t at) const {
    const auto byte = [&](size_t i) { return uint32_t(uint8_t(data[at + i])); };
    // The shift leaves 13 of the 32 bits, an index into the 8192 entries of head.
    return (byte(0) | byte(1) << 8 | byte(2) << 16) * 0x9E3779B1u >> 19;
  }

  size_t common(size_t a, size_t b, size_t most) const {
    size_t n = 0;
    for (; n + 8 <= most; n += 8) {
      const uint64_t difference = load<uint64_t>(&data[a + n]) ^ load<uint64_t>(&data[b + n]);
      // The lowest byte comes first in memory, so the lowest differing bit tells how many bytes
      // agree: bit 19 means 2.
      if (difference) return n + size_t(std::countr_zero(difference)) / 8;
    }
    while (n < most && data[a + n] == data[b + n]) ++n;
    return n;
  }

  std::string_view data;
  std::array<int32_t, 8192> head;
  std::array<int32_t, WINDOW> chain;
};

// The code of the next lower base and what is left above it.
template <size_t N>
std::pair<size_t, uint32_t> split(const std::array<uint16_t, N>& bases, size_t value) {
  // Length 14 lies between the bases 13 and 15, so it gives code 9 and rest 1, written as symbol
  // 266 and one extra bit. The value must not be below the first base.
  const size_t code = size_t(std::upper_bound(bases.begin(), bases.end(), value) - bases.begin()) - 1;
  return {code, uint32_t(value - bases[code])};
}

void putMatch(BitWriter& out, Match match) {
  const auto [length, lengthRest] = split(LEN_BASE, match.length);
  const auto [distance, distanceRest] = split(DIST_BASE, match.distance);
  out.put(FIXED_CODES[FIRST_LENGTH + length]);
  out.put(lengthRest, LEN_EXTRA[length]);
  // Fixed distance codes are simply 5-bit numbers, but mirrored like every Huffman code; the extra
  // bits after them are not.
  out.put(huffman(uint32_t(distance), 5));
  out.put(distanceRest, DIST_EXTRA[distance]);
}

// One block with the fixed codes, which take no second look at the data.
char* deflate(std::string_view data, char* to) {
  // The finder's tables take 160 KB, too much to put on the stack of an unknown thread.
  const auto finder = std::make_unique<MatchFinder>(data);
  BitWriter out(to);
  out.put(0b011, 3);  // the last block, fixed codes
  for (size_t at = 0; at < data.size();) {
    const Match match = finder->longest(at);
    if (match.length > 0) {
      putMatch(out, match);
    } else {
      out.put(FIXED_CODES[uint8_t(data[at])]);
    }
    // A match takes at most 8 + 5 + 5 + 13 = 31 bits, so one flush per step stays well under the
    // writer's 56.
    out.flush();
    // Positions inside a match are inserted too, so that later matches can start there. The loop
    // also moves on to the next unwritten byte.
    for (const size_t end = at + std::max<size_t>(match.length, 1); at < end; ++at) finder->insert(at);
  }
  out.put(FIXED_CODES[END_OF_BLOCK]);
  return out.finish();
}

// ---- inflating

class BitReader {
 public:
  explicit BitReader(std::string_view data) : next(data.data()), end(next + data.size()) {}

  // At least 56 bits can be taken afterwards; behind the end they are zeros.
  void refill() {
    if (end - next >= 8) {
      // Loads eight bytes but counts only those that fit whole. With 10 bits left, 6 bytes are
      // added and the count becomes 10 | 56 = 58. Bits above the count are read again by the next
      // refill, which ORs the same values in.
      bits |= load<uint64_t>(next) << count;
      next += (63 - count) / 8;
      count |= 56;
      return;
    }
    for (; count < 56; count += 8) {
      if (next < end) {
        bits |= uint64_t(uint8_t(*next++)) << count;
      } else {
        // The count grows as if a byte had been read. Reading ahead is no error yet; overrun
        // reports it once one of these zeros has been taken.
        ++missing;
      }
    }
  }
  uint32_t peek(int length) const { return uint32_t(bits) & ((1u << length) - 1); }
  void skip(int length) {
    bits >>= length;
    count -= length;
  }
  uint32_t take(int length) {
    const uint32_t value = peek(length);
    skip(length);
    return value;
  }
  bool overrun() const { return missing * 8 > count; }

  // The bytes from the next whole one on.
  std::string_view rest() const {
    // Goes back over whole bytes that were read ahead but not used, leaving out the supplied ones;
    // loose bits of the current byte are dropped. Valid only without an overrun, or the start
    // would lie behind the end.
    const char* from = next - (count / 8 - missing);
    return {from, size_t(end - from)};
  }

 private:
  const char* next;
  const char* end;
  uint64_t bits = 0;
  int count = 0, missing = 0;  // missing: bytes supplied from behind the end
};

class Decoder {
 public:
  // False when the lengths ask for more codes than there are; some may be left over.
  bool build(std::span<const uint8_t> lengths) {
    counts.fill(0);
    fast.fill(0);
    for (const uint8_t length : lengths) ++counts[length];
    // Length 0 marks a symbol that isn't used, so it must not claim any code.
    counts[0] = 0;
    std::array<uint16_t, 16> nextCode{}, nextPlace{};
    int free = 1;
    for (size_t length = 1; length < counts.size(); ++length) {
      // Each longer length doubles the codes still free. Three codes of length 1 give 2 - 3 = -1
      // and are refused.
      free = free * 2 - counts[length];
      if (free < 0) return false;
      // Codes follow from the lengths alone. For lengths 2, 1, 2 the first code of length 2 is (0
      // + 1) << 1 = 2, so symbol 1 gets 0, symbol 0 gets 10 and symbol 2 gets 11.
      nextCode[length] = uint16_t((nextCode[length - 1] + counts[length - 1]) << 1);
      nextPlace[length] = uint16_t(nextPlace[length - 1] + counts[length - 1]);
    }
    for (size_t symbol = 0; symbol < lengths.size(); ++symbol) {
      const uint8_t length = lengths[symbol];
      if (length == 0) continue;
      symbols[nextPlace[length]++] = uint16_t(symbol);
      const uint32_t code = nextCode[length]++;
      if (length > FAST_BITS) continue;
      // Fills each entry whose lowest bits are this code, whatever follows it; a code of length 2
      // takes 256 of the 1024. A filled entry is never 0, since its length is at least 1.
      for (size_t at = huffman(code, length).bits; at < fast.size(); at += size_t(1) << length)
        fast[at] = uint16_t(length * 512 + symbol);
    }
    return true;
  }

  // -1 when no code begins like this.
  int next(BitReader& in) const {
    if (const uint16_t entry = fast[in.peek(FAST_BITS)]) {
      in.skip(entry / 512);
      return entry % 512;
    }
    // Handles codes longer than the table's 10 bits, adding one bit at a time. At each length,
    // first is the lowest code and place its index in symbols; a code within the count is found,
    // otherwise both move on to the next length.
    int code = 0, first = 0, place = 0;
    for (int length = 1; length < int(counts.size()); ++length) {
      code = code * 2 + int(in.peek(length) >> (length - 1));
      const int count = counts[length];
      if (code - first < count) {
        in.skip(length);
        return symbols[place + code - first];
      }
      place += count;
      first = (first + count) * 2;
    }
    return -1;
  }

 private:
  static constexpr int FAST_BITS = 10;
  std::array<uint16_t, 1 << FAST_BITS> fast;  // by the next bits: code length × 512 + symbol
  std::array<uint16_t, 16> counts;            // codes of each length
  std::array<uint16_t, 288> symbols;          // in the order of their codes
};

// Inflates into a text of known length.
class Inflater {
 public:
  Inflater(std::string_view deflated, std::string& out) : in(deflated), out(out) {}

  bool run() {
    for (bool last = false; !last;) {
      in.refill();
      last = in.take(1);
      const uint32_t type = in.take(2);
      const bool good = type == 0   ? copyStored()
                        : type == 1 ? useFixedCodes() && inflateBlock()
                        : type == 2 ? readCodes() && inflateBlock()
                                    : false;
      // Zeros supplied behind the end can decode as valid symbols, so a block that seemed to go
      // well is still refused here.
      if (!good || in.overrun()) return false;
    }
    return written == out.size();
  }

 private:
  bool copyStored() {
    // Checked first because rest needs it.
    if (in.overrun()) return false;
    const std::string_view rest = in.rest();
    if (rest.size() < 4) return false;
    const auto length = load<uint16_t>(rest.data()), complement = load<uint16_t>(rest.data() + 2);
    // The header's four bytes are known to be there, so the subtraction can't wrap. The length
    // must match its complement and fit both the input and the space left in the output.
    if (length != uint16_t(~complement) || length > rest.size() - 4 || length > out.size() - written)
      return false;
    std::copy_n(rest.data() + 4, length, out.data() + written);
    written += length;
    in = BitReader(rest.substr(4 + length));
    return true;
  }

  bool useFixedCodes() {
    std::array<uint8_t, FIXED_CODES.size()> lengths;
    std::transform(FIXED_CODES.begin(), FIXED_CODES.end(), lengths.begin(),
                   [](Code code) { return code.length; });
    // Only 30 of the 32 possible 5-bit codes are given out; the decoder returns -1 for the other
    // two.
    std::array<uint8_t, DIST_BASE.size()> distanceLengths;
    distanceLengths.fill(5);
    return symbols.build(lengths) && distances.build(distanceLengths);
  }

  // The code lengths of both alphabets are one list, itself written in codes.
  bool readCodes() {
    const size_t symbolCount = in.take(5) + 257, distanceCount = in.take(5) + 1, lengthCount = in.take(4) + 4;
    // These limits keep both alphabets within the 316 entries of the array below.
    if (symbolCount > 286 || distanceCount > 30) return false;
    constexpr std::array<uint8_t, 19> ORDER = {16, 17, 18, 0, 8,  7, 9,  6, 10, 5,
                                               11, 4,  12, 3, 13, 2, 14, 1, 15};
    // Lengths that the stream doesn't send stay 0, meaning unused.
    std::array<uint8_t, ORDER.size()> lengthLengths{};
    for (size_t i = 0; i < lengthCount; ++i) {
      in.refill();
      lengthLengths[ORDER[i]] = uint8_t(in.take(3));
    }
    // The symbol decoder is borrowed to read the lengths and is rebuilt at the end, so all of them
    // must be read before that.
    if (!symbols.build(lengthLengths)) return false;

    std::array<uint8_t, 286 + 30> lengths;
    const size_t count = symbolCount + distanceCount;
    for (size_t i = 0; i < count;) {
      in.refill();
      const int symbol = symbols.next(in);
      // Symbol 16 repeats the previous length, and at the start there is none.
      if (symbol < 0 || (symbol == 16 && i == 0)) return false;
      const size_t repeat = symbol < 16    ? 1
                            : symbol == 16 ? 3 + in.take(2)
                            : symbol == 17 ? 3 + in.take(3)
                                           : 11 + in.take(7);
      // A run may cross from the symbols into the distances, but not pass the end of the list.
      if (repeat > count - i) return false;
      std::fill_n(&lengths[i], repeat,
                  symbol < 16    ? uint8_t(symbol)
                  : symbol == 16 ? lengths[i - 1]
                                 : uint8_t(0));
      i += repeat;
    }
    const std::span all(lengths);
    return symbols.build(all.first(symbolCount)) && distances.build(all.subspan(symbolCount, distanceCount));
  }

  bool inflateBlock() {
    for (;;) {
      // One refill lasts for a whole match: 15 + 5 + 15 + 13 = 48 bits at most.
      in.refill();
      const int symbol = symbols.next(in);
      if (symbol == END_OF_BLOCK) return true;
      // Tested after the end of the block, which may still follow when the output is full. Each
      // further pass writes something, so the loop ends even on endless zeros.
      if (symbol < 0 || written == out.size()) return false;
      if (symbol < END_OF_BLOCK) {
        out[written++] = char(symbol);
      } else if (!copyMatch(size_t(symbol - FIRST_LENGTH))) {
        return false;
      }
    }
  }

  bool copyMatch(size_t lengthCode) {
    if (lengthCode >= LEN_BASE.size()) return false;
    const size_t length = LEN_BASE[lengthCode] + in.take(LEN_EXTRA[lengthCode]);
    const int distanceCode = distances.next(in);
    if (distanceCode < 0) return false;
    const size_t distance = DIST_BASE[size_t(distanceCode)] + in.take(DIST_EXTRA[size_t(distanceCode)]);
    // A match must start inside what has been written and end inside the output.
    if (distance > written || length > out.size() - written) return false;
    char* to = out.data() + written;
    const char* from = to - distance;
    written += length;
    if (distance >= length) {
      std::memcpy(to, from, length);
    } else {  // it repeats what it has just written
      // Must go forward byte by byte: with distance 1 and length 5, a last byte a becomes five
      // more. memcpy doesn't allow such an overlap.
      for (size_t i = 0; i < length; ++i) to[i] = from[i];
    }
    return true;
  }

  BitReader in;
  std::string& out;
  size_t written = 0;
  Decoder symbols, distances;
};

// Steps over the header with its optional fields; nothing when it doesn't end.
std::optional<std::string_view> deflatedPart(std::string_view member) {
  enum { HEADER_CRC = 2, EXTRA = 4, NAME = 8, COMMENT = 16 };
  const int flags = member[3];
  size_t start = HEADER.size();
  // The two bytes can be read even if the header is followed by nothing, since the caller has made
  // sure of a trailer behind it. A start past the end is caught by the search or by the final
  // test.
  if (flags & EXTRA) start += 2 + load<uint16_t>(member.data() + start);
  for (const int text : {NAME, COMMENT}) {
    if (!(flags & text)) continue;
    const size_t end = member.find('\0', start);
    if (end == member.npos) return {};
    start = end + 1;
  }
  if (flags & HEADER_CRC) start += 2;
  if (start >= member.size()) return {};
  return member.substr(start);
}

}  // namespace

std::string kx_gzip(std::string_view data) {
  // A literal takes 9 bits at most; the rest is for header, trailer and the writer's last steps.
  std::string member(data.size() + data.size() / 8 + 64, '\0');
  HEADER.copy(member.data(), HEADER.size());
  char* end = deflate(data, member.data() + HEADER.size());
  for (const uint32_t number : {crc32(data), uint32_t(data.size())}) {
    std::memcpy(end, &number, sizeof number);
    end += sizeof number;
  }
  member.resize(size_t(end - member.data()));
  return member;
}

std::optional<std::string> kx_gunzip(std::string_view member, size_t limit) {
  if (member.size() < HEADER.size() + TRAILER_SIZE || !member.starts_with(HEADER.substr(0, 3))) return {};
  const size_t end = member.size() - TRAILER_SIZE;
  // The claimed size is tested before it sizes the buffer. The 1032 below is 258 bytes for every
  // two bits, four times per byte.
  const auto crc = load<uint32_t>(&member[end]), size = load<uint32_t>(&member[end + 4]);
  const auto deflated = deflatedPart(member.substr(0, end));
  // Two bits can stand for 258 bytes and never for more: a size beyond that is a lie.
  if (!deflated || size > limit || size / 1032 > deflated->size()) return {};
  std::string data(size, '\0');
  if (!Inflater(*deflated, data).run() || crc32(data) != crc) return {};
  return data;
}
