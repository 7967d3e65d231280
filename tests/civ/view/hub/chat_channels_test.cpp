/*
 * Checks the text rules of the chat without a running game: a packet body passes if it is not too
 * long and joins a known channel key, a tab and a text that is not blank once cleaned.
 */
#include "civ/view/hub/chat_channels.h"

#include <gtest/gtest.h>

namespace {

TEST(ChatChannels, AreKnownByTheirKeys) {
  EXPECT_EQ(ChatChannels::channel("  Alliance "), ChatChannels::ALLIANCE);
  EXPECT_EQ(ChatChannels::channel("trading"), ChatChannels::TRADING);
  EXPECT_EQ(ChatChannels::channel("team"), ChatChannels::NONE);
  EXPECT_EQ(ChatChannels::channel(""), ChatChannels::NONE);
}

TEST(ChatChannels, CleanLinesAreShortAndPlain) {
  const std::string letters(600, 'a'), wide = "🛰";  // two units
  EXPECT_EQ(ChatChannels::clean(letters), letters.substr(0, 512));
  // 511 letters and a sign of two units would make 513, one over the limit of 512, so the sign
  // goes as a whole instead of being cut in half.
  EXPECT_EQ(ChatChannels::clean(letters.substr(0, 511) + wide), letters.substr(0, 511));
  EXPECT_EQ(ChatChannels::clean(" one\ttwo\nthree\x7F "), "one two three");
  EXPECT_EQ(ChatChannels::clean(" \t\n"), "");
}

TEST(ChatChannels, PacketsNeedAChannelAndAText) {
  const auto said = ChatChannels::packet("global\thello\tthere");
  ASSERT_TRUE(said);
  EXPECT_EQ(said->channel, ChatChannels::GLOBAL);
  EXPECT_EQ(said->text, "hello there");
  for (const std::string& body :
       {std::string("\thello"), std::string("global hello"), std::string("team\thello"),
        std::string("global\t  "), "global\t" + std::string(2042, 'a')}) {
    EXPECT_FALSE(ChatChannels::packet(body)) << body;
  }
  // The limit counts the key and the tab too: 7 + 2041 bytes make 2048 and pass, while 7 + 2042
  // were refused above.
  EXPECT_TRUE(ChatChannels::packet("global\t" + std::string(2041, 'a')));
}

TEST(ChatCommands, BeginWithASlashAndAWord) {
  EXPECT_FALSE(ChatCommands::isCommand("/"));
  EXPECT_TRUE(ChatCommands::isCommand("/p"));
  EXPECT_FALSE(ChatCommands::isCommand(" /p"));
}

}  // namespace
