#include "localserver/lobby/NameWords.h"

#include "localserver/lobby/Names.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

using namespace localserver;

// All suggested names are valid, and in the player's language.
TEST(NameWords, OfEveryLanguageMakeNames) {
  constexpr std::uint32_t kThai = 36, kNone = 7;
  std::mt19937 random;
  const NameWords english("data/server");
  for (const std::uint32_t language : {10, 20, 30, 34, 36, 39, 40, 41, 7}) {
    const NameWords words("data/server", language);
    std::set<std::string> names;
    for (int i = 0; i < 200; ++i) {
      const std::uint64_t one = random(), other = random();
      for (const std::string& name : {words.Name(one, other), words.Numbered(one, other)})
        EXPECT_NO_THROW(CheckPublicName(name)) << name;
      EXPECT_EQ(words.Name(one, other) == english.Name(one, other), language == 10 || language == kNone);
      names.insert(words.Name(one, other));
    }
    EXPECT_GT(names.size(), language == kThai ? 120u : 150u) << language;
  }
}

TEST(NameWords, ServerWithoutWordsOffersNumbers) { EXPECT_EQ(NameWords("/nowhere", 40).Name(3, 417), "Player417"); }
