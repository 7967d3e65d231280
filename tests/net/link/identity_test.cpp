/*
 * Checks that one account name gives one fixed token, that a leading space changes it, and that
 * blank text throws.
 */
#include "net/link/identity.h"

#include <gtest/gtest.h>

#include <stdexcept>

TEST(Identity, IsTheSameForAnAccountOnEveryHost) {
  EXPECT_EQ(ZebIdentity::token("abc"), "f7c14768-ca40-333a-83ee-7230d282c4b5");
  EXPECT_NE(ZebIdentity::token(" abc"), ZebIdentity::token("abc"));
  EXPECT_THROW(ZebIdentity::token(" \t"), std::invalid_argument);
}
