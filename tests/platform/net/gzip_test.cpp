/*
 * Compares kx_gzip and kx_gunzip with fixed bytes, with each other and with the machine's gzip
 * program, then feeds kx_gunzip members with optional header fields, flipped bits and missing
 * ends. The size passed to kx_gunzip is the most it may give; beyond that, or on bad input, it
 * gives nothing. The inputs are computed, so a failure comes again with the same bytes.
 */
#include "platform/net/gzip.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace {

constexpr size_t LIMIT = 1 << 20;

std::string noise(size_t size) {
  std::string bytes;
  // The top byte is taken because the low bits of such a generator repeat after a few steps. Each
  // call starts at 1 again, so two calls of one size give the same bytes.
  for (uint32_t state = 1; bytes.size() < size; state = state * 1664525 + 1013904223)
    bytes += char(state >> 24);
  return bytes;
}

// Like the texts that peers exchange: words that come again, among numbers that don't.
std::string records(int count) {
  std::string text;
  for (uint32_t i = 0; i < uint32_t(count); ++i) {
    // The product wraps at 32 bits: 2 gives 1013904226.
    text += "craft\tCeres " + std::to_string(i) + "\t" + std::to_string(i * 2654435761u) + "\t0.0\tfalse\n";
  }
  return text;
}

TEST(Gzip, WritesTheBytesThatPeersKnow) {
  const std::string header("\x1F\x8B\x08\0\0\0\0\0\0\xFF", 10);
  EXPECT_EQ(kx_gzip(""), header + std::string("\x03\0\0\0\0\0\0\0\0\0", 10));
  EXPECT_EQ(kx_gzip("abc"), header + std::string("\x4B\x4C\x4A\x06\0\xC2\x41\x24\x35\x03\0\0\0", 13));
}

TEST(Gzip, ReadsWhatItWrites) {
  const std::string data[] = {"",
                              "a",
                              std::string(1000, 'a'),
                              noise(70'000),
                              records(5000),
                              noise(40'000) + noise(40'000)};  // repeated beyond the reach of a match
  for (const std::string& one : data) {
    const std::string member = kx_gzip(one);
    EXPECT_LE(member.size(), one.size() + one.size() / 8 + 64);
    EXPECT_TRUE(kx_gunzip(member, one.size()) == one) << one.size();
    // One byte less than needed must be refused. Empty data is left out, since 0 - 1 would wrap to
    // the largest size.
    EXPECT_TRUE(one.empty() || !kx_gunzip(member, one.size() - 1));
  }
  EXPECT_LT(kx_gzip(data[2]).size(), 40u);
}

TEST(Gzip, AgreesWithOtherPrograms) {
  const auto dir = std::filesystem::temp_directory_path() / ("gzip_test." + std::to_string(getpid()));
  std::filesystem::create_directory(dir);
  const auto write = [&](const char* name, const std::string& bytes) {
    std::ofstream(dir / name, std::ios::binary) << bytes;
  };
  const auto read = [&](const char* name) {
    std::ostringstream bytes;
    bytes << std::ifstream(dir / name, std::ios::binary).rdbuf();
    return bytes.str();
  };
  // Codes of its own, a stored block, both in one member.
  for (const std::string& data :
       {records(3000), noise(50'000), records(2000) + noise(100'000) + records(50)}) {
    write("data", data);
    write("ours.gz", kx_gzip(data));
    ASSERT_EQ(
        std::system(
            ("cd " + dir.string() + " && gzip -9c data > theirs.gz && gzip -dc ours.gz > back").c_str()),
        0);
    EXPECT_TRUE(read("back") == data);
    EXPECT_TRUE(kx_gunzip(read("theirs.gz"), LIMIT) == data);  // has a name in its header, too
  }
  std::filesystem::remove_all(dir);
}

TEST(Gzip, StepsOverOptionalFields) {
  const std::string plain = kx_gzip("abc");
  const auto withFields = [&](char flags, const std::string& fields) {
    std::string member = plain;
    member[3] = flags;
    return kx_gunzip(member.insert(10, fields), LIMIT);
  };
  EXPECT_EQ(withFields(4 + 8 + 16 + 2, std::string("\3\0xyzname\0comment\0CR", 20)), "abc");
  // The name runs on to the first zero in the compressed bytes, after which only the eight bytes
  // of checksum and length are left.
  EXPECT_FALSE(withFields(8, "a name without an end"));
  EXPECT_FALSE(withFields(4, "\xFF\xFF"));
}

TEST(Gzip, NeverGivesDamagedData) {
  const std::string data = records(30), member = kx_gzip(data);
  // Bit 80 is the first after the ten bytes of header. A flip in the unused bits behind the last
  // code may do no harm, so the right data is accepted too.
  for (size_t bit = 80; bit < member.size() * 8; ++bit) {
    std::string damaged = member;
    damaged[bit / 8] = char(damaged[bit / 8] ^ 1 << bit % 8);
    const auto read = kx_gunzip(damaged, LIMIT);
    EXPECT_TRUE(!read || *read == data) << bit;
  }
  for (size_t size = 0; size < member.size(); ++size) EXPECT_FALSE(kx_gunzip(member.substr(0, size), LIMIT));
}

}  // namespace
