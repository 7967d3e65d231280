// Texts are UTF-8. Where a count, a cut or a hash is told in UTF-16 units, it is here; and the number texts
// that files and peers read, whatever the locale.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

size_t utf16Length(std::string_view text);
// h = 31·h + unit, with 32-bit wrap-around.
int32_t utf16Hash(std::string_view text);
// Orders by UTF-16 units; negative, 0 or positive.
int utf16Compare(std::string_view a, std::string_view b);
// The longest beginning of at most this many units that doesn't split a character.
std::string_view utf16Prefix(std::string_view text, size_t units);

// Reads one code point and moves on; malformed bytes give U+FFFD.
char32_t nextCodePoint(std::string_view text, size_t& at);
void appendUtf8(std::string& out, char32_t codePoint);
std::string sanitizeUtf8(std::string_view bytes);

// Only the letters a to z change.
std::string upper(std::string_view text);
std::string lower(std::string_view text);
// Without the blanks at both ends, those of every script and the unseen ones included.
std::string_view trimmed(std::string_view text);
// Fit to stand between tabs on one line: its own tabs and line ends as blanks.
std::string oneField(std::string_view text);

// The shortest digits that read back as the same value: 0.0, 1234.5678, 1.0E7, 5.0E-4, NaN.
std::string numberText(double value);
std::string numberText(float value);

// The whole text as a number, or nothing. Infinities and NaN don't read.
bool readInt(std::string_view text, int32_t& out);
bool readLong(std::string_view text, int64_t& out);
bool readDouble(std::string_view text, double& out);
bool readFloat(std::string_view text, float& out);

// Toward zero; NaN gives 0, and what doesn't fit gives the nearest end.
int32_t truncInt(double value);
int64_t truncLong(double value);

// Between any of the separators, empty fields included; the last of at most so many keeps the rest.
std::vector<std::string_view> splitText(std::string_view text, std::string_view separators,
                                        size_t most = SIZE_MAX);
