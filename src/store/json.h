// JSON, as the web services speak it. Objects keep their keys in the order in which they came; reading a
// value is lenient (the text "5" is a number, and what is missing has a default), reading a text is not.
#pragma once

#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

struct JSONException : std::runtime_error {
  using std::runtime_error::runtime_error;
};

struct JSONValue;
struct JSONMember;

class JSONArray {
 public:
  JSONArray& put(JSONValue value);

  int length() const;
  const JSONValue* opt(int i) const;  // none for null too
  const class JSONObject* optJSONObject(int i) const;
  std::string optString(int i) const;

  std::string toString() const;
  void writeTo(std::string& out) const;

 private:
  std::vector<JSONValue> items;
};

class JSONObject {
 public:
  JSONObject() = default;
  // What follows the object is ignored. Raises a JSONException for anything else.
  explicit JSONObject(std::string_view text);

  // A key keeps its place; null removes it.
  JSONObject& put(std::string_view key, JSONValue value);

  bool has(std::string_view key) const;                      // true for null too
  const JSONValue* opt(std::string_view key) const;          // none for null too
  const std::string& getString(std::string_view key) const;  // raises a JSONException without one
  std::string optString(std::string_view key, std::string_view otherwise = {}) const;
  int32_t optInt(std::string_view key, int32_t otherwise) const;
  int64_t optLong(std::string_view key, int64_t otherwise) const;
  bool optBoolean(std::string_view key, bool otherwise = false) const;
  const JSONObject* optJSONObject(std::string_view key) const;
  const JSONArray* optJSONArray(std::string_view key) const;

  std::string toString() const;
  void writeTo(std::string& out) const;

 private:
  class Parser;
  const JSONMember* find(std::string_view key) const;

  std::vector<JSONMember> map;
};

using JSONKinds =
    std::variant<std::nullptr_t, bool, int32_t, int64_t, double, std::string, JSONObject, JSONArray>;
struct JSONValue : JSONKinds {
  using JSONKinds::variant;
  JSONValue(std::string_view text);
};

struct JSONMember {
  std::string key;
  JSONValue value;
};
