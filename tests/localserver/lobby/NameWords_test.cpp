/*
 * Draws names from the word files of data/server, from a small file made here and from a folder
 * that doesn't exist, to check validity, variety and fallbacks.
 */
#include "localserver/lobby/NameWords.h"

#include "base/Files.h"
#include "localserver/lobby/Names.h"
#include "tests/rig/TempFolder.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

using namespace localserver;

// All suggested names are valid, and in the player's language.
TEST(NameWords, OfEveryLanguageMakeNames) {
  constexpr std::uint32_t kThai = 36, kNone = 7;
  // The default seed makes the draws the same in each run.
  std::mt19937 random;
  const NameWords english("data/server");
  for (const std::uint32_t language : {10, 20, 30, 34, 36, 39, 40, 41, 7}) {
    const NameWords words("data/server", language);
    std::set<std::string> names;
    for (int i = 0; i < 200; ++i) {
      const std::uint64_t one = random(), other = random();
      for (const std::string& name : {words.Name(one, other), words.Numbered(one, other)})
        EXPECT_NO_THROW(CheckPublicName(name)) << name;
      // Language 7 has no words of its own and gets the English ones.
      EXPECT_EQ(words.Name(one, other) == english.Name(one, other), language == 10 || language == kNone);
      names.insert(words.Name(one, other));
    }
    EXPECT_GT(names.size(), language == kThai ? 120u : 150u) << language;
  }
}

// A server's operator may write their own words, also with a spreadsheet, and only a few.
TEST(NameWords, CanBeFewAndInQuotes) {
  const TempFolder folder("names");
  GameUtil::CreateFolder(folder / "names");
  // Green's second cell is empty and gives no word. Fir is the only second word, so index 5 must
  // still find it.
  GameUtil::SaveStringToFile(folder / "names/English.tsv", "first\tsecond\n\"Brown\"\tFir\nGreen\t\n");
  const NameWords words(folder);
  EXPECT_EQ(words.Name(0, 0), "BrownFir");
  EXPECT_EQ(words.Name(1, 5), "GreenFir");
  EXPECT_EQ(words.Numbered(0, 417), "Fir417");
}

// The name is then "Player" and the second number.
TEST(NameWords, ServerWithoutWordsOffersNumbers) { EXPECT_EQ(NameWords("/nowhere", 40).Name(3, 417), "Player417"); }
