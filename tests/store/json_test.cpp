/*
 * Reads texts as JSON objects and writes them again, so that one comparison covers both ways;
 * where reading fails, the error's message takes the place of the result. Other tests ask an
 * object for values of another kind than it holds, build one by hand, and read one with very many
 * keys.
 */
#include "store/json.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

// What reading the text gives: the object written again, or the message of the error.
std::string read(std::string_view text) {
  try {
    return JSONObject(text).toString();
  } catch (const JSONException& error) {
    return error.what();
  }
}

// The object is the first level and the lists are the others: 3 gives {"a":[[]]}.
std::string nested(int levels) {
  return R"({"a":)" + std::string(size_t(levels - 1), '[') + std::string(size_t(levels - 1), ']') + "}";
}

TEST(Json, ReadsAndWritesAgain) {
  // What follows the object is ignored. A repeated key takes the last value but keeps its first
  // place. Whole numbers lose leading zeros and the sign of -0, while a point or an exponent makes
  // a real number, so 1e2 comes back as 100.0. Half a surrogate pair and a malformed byte each
  // become the replacement character.
  const struct {
    std::string_view text, result;
  } CASES[] = {
      {R"( { "b" : 1 , "a" : [ true , false , null , { } , [ ] ] } and more)",
       R"({"b":1,"a":[true,false,null,{},[]]})"},
      {R"({"a":1,"b":2,"a":3})", R"({"a":3,"b":2})"},
      {R"({"a":[5,5.0,1e2,007,-0,-0.0,1.0E7,12.50,0.00025,-1.,9223372036854775807]})",
       R"({"a":[5,5.0,100.0,7,0,-0.0,1.0E7,12.5,2.5E-4,-1.0,9223372036854775807]})"},
      {R"({"a":"\u00E9\/\q\n\u0001\u001f\"\\é/"})", R"({"a":"é/q\n\u0001\u001f\"\\é/"})"},
      {R"({"a":"\ud83d\ude80 \ud83d \ud83d\u0041"})", R"({"a":"🚀 � �A"})"},
      {"{\"a\":\"\xFF\"}", R"({"a":"�"})"},
  };
  for (const auto& [text, result] : CASES) EXPECT_EQ(read(text), result);
}

TEST(Json, NamesTheFaultAndItsPlace) {
  // Places count from 0 in UTF-16 units: the rocket fills 2 and 3, which puts the x at 6. A value
  // is read before it is asked whether it is an object, so a faulty list names its own fault.
  // Numbers out of range are errors and don't become infinite or rounded.
  const struct {
    std::string_view text, error;
  } CASES[] = {
      {"", "Unexpected end of JSON"},
      {"[1]", "Not a JSON object"},
      {"tru", "Unexpected char at 0: t"},
      {R"({"a":é})", "Unexpected char at 5: é"},
      {R"({"🚀":x})", "Unexpected char at 6: x"},
      {"[1,2,]", "Unexpected char at 5: ]"},
      {"[1 2]", "Expected ',' or ']' at 3"},
      {"[", "Unexpected end of JSON"},
      {"[1", "Unterminated array"},
      {R"({"a":1,})", "Expected key at 7"},
      {R"({"a":1,)", "Expected key at 7"},
      {R"({"a" 1})", "Expected ':' at 5"},
      {R"({"a":1)", "Unterminated object"},
      {R"({"a":1 "b":2})", "Expected ',' or '}' at 7"},
      {R"({"a)", "Unterminated string"},
      {R"({"a\)", "Unterminated escape"},
      {R"({"\u12)", "Bad \\u escape"},
      {R"({"\u12g4":1})", "Bad \\u escape"},
      {R"({"\u-123":1})", "Bad \\u escape"},
      {"-", "Bad number: -"},
      {"1e", "Bad number: 1e"},
      {"1e999", "Bad number: 1e999"},
      {"9223372036854775808", "Bad number: 9223372036854775808"},
  };
  for (const auto& [text, error] : CASES) EXPECT_EQ(read(text), error);
  EXPECT_EQ(read(nested(64)), nested(64));
  // The brackets start at 5, after {"a":, and the 64th of them, at 68, opens level 65.
  EXPECT_EQ(read(nested(65)), "Nested too deeply at 68");
}

TEST(Json, ConvertsWhatItIsAskedFor) {
  const JSONObject reply(R"({"whole":5,"wide":4294967297,"real":-5.9,"huge":1e300,"text":"+12","word":"yes",
                             "TRUE":"TRUE","yes":true,"none":null,"list":["x",7,null,{"k":1}],"inner":{"k":1}})");
  EXPECT_EQ(reply.optInt("whole", 0), 5);
  // 4294967297 is 2^32 + 1, and only the low 32 bits are kept. A real number is cut towards zero
  // and held within the range instead, as the lines below show.
  EXPECT_EQ(reply.optInt("wide", 0), 1);
  EXPECT_EQ(reply.optLong("wide", 0), 4294967297);
  EXPECT_EQ(reply.optInt("real", 0), -5);
  EXPECT_EQ(reply.optLong("huge", 0), std::numeric_limits<int64_t>::max());
  EXPECT_EQ(reply.optInt("text", 0), 12);
  // None of these can be read as a number, not even the boolean, so the default counts.
  for (const char* key : {"word", "yes", "none", "list", "absent"}) EXPECT_EQ(reply.optInt(key, 7), 7) << key;

  EXPECT_TRUE(reply.optBoolean("yes") && reply.optBoolean("TRUE"));
  // A text that doesn't say true is false, and the default has no part in it.
  EXPECT_FALSE(reply.optBoolean("word", true));
  EXPECT_TRUE(reply.optBoolean("whole", true) && reply.optBoolean("none", true));

  EXPECT_EQ(reply.optString("real") + reply.optString("yes") + reply.optString("inner"),
            R"(-5.9true{"k":1})");
  EXPECT_EQ(reply.optString("none", "default"), "default");
  // Only has() can tell a key that holds null from one that is absent.
  EXPECT_TRUE(reply.has("none") && !reply.opt("none") && !reply.has("absent"));
  EXPECT_EQ(reply.getString("word"), "yes");
  // Unlike optString, this doesn't convert a number.
  EXPECT_THROW(reply.getString("whole"), JSONException);

  const JSONArray* list = reply.optJSONArray("list");
  ASSERT_TRUE(list && list->length() == 4 && !reply.optJSONArray("inner"));
  // The null at 2 and the place 9 past the end both give an empty text.
  EXPECT_EQ(list->optString(0) + list->optString(1) + list->optString(2) + list->optString(9), "x7");
  ASSERT_TRUE(list->optJSONObject(3) && !list->optJSONObject(0) && !list->optJSONObject(-1));
  EXPECT_EQ(list->optJSONObject(3)->optInt("k", 0), 1);
}

TEST(Json, BuildsInOrder) {
  JSONObject body;
  body.put("b", 1).put("a", "x").put("list", JSONArray().put(2.5).put(nullptr).put(true)).put("gone", 1);
  // A new value keeps the key's old place, so b stays first. Null removes a key from an object,
  // whereas in the list above it remains as an element.
  body.put("b", int64_t(1) << 40).put("gone", nullptr).put("inner", JSONObject().put("k", "v"));
  EXPECT_EQ(body.toString(), R"({"b":1099511627776,"a":"x","list":[2.5,null,true],"inner":{"k":"v"}})");
  // JSON has no way to write infinity, so it is refused on the way in.
  EXPECT_THROW(body.put("a", std::numeric_limits<double>::infinity()), JSONException);
}

// A list of a few megabytes must not take minutes because of its keys.
TEST(Json, ReadsManyKeys) {
  std::string text = "{";
  // Looking through all earlier keys for each new one would take some 20 billion comparisons.
  for (int i = 0; i < 200'000; ++i) text += '"' + std::to_string(i) + "\":0,";
  // Turns the last comma into the closing brace.
  text.back() = '}';
  EXPECT_EQ(read(text), text);
}

}  // namespace
