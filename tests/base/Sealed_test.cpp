/*
 * Checks that a sealed text can be opened by the two sides that share a key, and by no other pair
 * tried here. Each side combines its own keys with the open key of the other.
 */
#include "base/Sealed.h"

#include <gtest/gtest.h>

TEST(Sealed, OnlyTheReceiverReadsAText) {
  const Sealed::Keys server = Sealed::NewKeys(), game = Sealed::NewKeys(), stranger = Sealed::NewKeys();
  const auto here = Sealed::SharedKey(game, server.open), there = Sealed::SharedKey(server, game.open);
  // The key is dereferenced below, so the test has to stop here without one.
  ASSERT_TRUE(here);
  EXPECT_EQ(here, there);
  for (const std::string text : {"", "Ann's secret", "секрет"}) {
    std::string sealed = Sealed::Seal(text, *here);
    EXPECT_EQ(Sealed::Unseal(sealed, *there), text);
    EXPECT_NE(sealed, Sealed::Seal(text, *here)) << "who sends the same twice would be recognised";
    EXPECT_FALSE(Sealed::Unseal(sealed, *Sealed::SharedKey(stranger, game.open)));
    // Swaps the last digit for a different one, whatever it was.
    sealed.back() = sealed.back() == '0' ? '1' : '0';
    EXPECT_FALSE(Sealed::Unseal(sealed, *there)) << "it was changed on its way";
  }
  for (const std::string& noKey : {std::string(), std::string("key"), std::string(64, '0'), std::string(62, 'a')})
    EXPECT_FALSE(Sealed::SharedKey(game, noKey)) << noKey;
  for (const char* noText : {"", "0", "xy", "00112233"}) EXPECT_FALSE(Sealed::Unseal(noText, *here)) << noText;
}
