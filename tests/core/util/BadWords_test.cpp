/*
 * Bad words are stored as a tree of characters, and the check walks a text along it to find or
 * mask them. The tests build small trees by hand, then feed in cut and inconsistent data, and at
 * last try the game's own list with harmless phrases in several languages.
 */
#include "core/util/BadWords.h"

#include <gtest/gtest.h>

namespace {

// The top bit of a record says that a word ends there. The other bits are its number of children.
constexpr std::uint32_t kWord = 0x80000000;

// Writes the size of the records in bytes, the records, the size of the text in bytes and the
// text. Records stand in depth-first order, beginning with the root, which has no character. In
// kTree the root has 3 children; "d" is kWord | 1, since "bad" ends there and "badly" goes on. So
// 9 records go with 8 characters.
Bytes Tree(std::initializer_list<std::uint32_t> shape, std::string_view characters) {
  Bytes tree;
  const auto add = [&tree](std::uint32_t number) {
    for (const std::uint8_t byte : ByteUtil::Write(number)) tree.push_back(byte);
  };
  add(std::uint32_t(shape.size()) * 4);
  for (const std::uint32_t record : shape) add(record);
  add(std::uint32_t(characters.size()));
  tree.insert(tree.end(), characters.begin(), characters.end());
  return tree;
}

// 坏蛋, bad, badly and 毒.
const Bytes kTree = Tree({3, 1, kWord, 1, 1, kWord | 1, 1, kWord, kWord}, "坏蛋badly毒");

struct BadWordsTest : testing::Test {
  engine::Engine engine;
};

TEST_F(BadWordsTest, MasksAndFinds) {
  const BadWordsCheck words(kTree);
  // Masks have one star per character, not per byte. Latin letters count as symbols inside a
  // Chinese word and are masked with it, also right after it, as in "坏蛋xy人".
  const struct {
    const char *text, *masked;
    bool found;
  } cases[] = {
      {"hello", "hello", false},
      {"a bad day", "a *** day", true},
      {"badly", "*****", true},
      {"badl", "badl", false},  // the longest path through the tree counts, but no word ends there
      {"b-ad", "b-ad", false},
      {"坏蛋", "**", true},
      {"坏x1蛋", "****", false},    // symbols between the characters don't help
      {"坏人蛋", "坏人蛋", false},  // other characters in between do
      {"坏蛋xy人", "****人", true},
      {"毒 bad毒", "* ****", true},
      {"坏bad蛋", "*****", true},
      {"*坏*蛋*", "*****", false},
      {"", "", false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(words.CheckAndReplaceBadWords(c.text), c.masked) << c.text;
    EXPECT_EQ(words.CheckHasBadWords(c.text), c.found) << c.text;
  }
}

TEST_F(BadWordsTest, DamagedDataIsHarmless) {
  // Tries each possible cut. An out_of_range is accepted, but any other exception fails the test.
  for (std::size_t size = 0; size < kTree.size(); ++size) {
    try {
      BadWordsCheck(ByteView(kTree).first(size)).CheckAndReplaceBadWords("a bad 坏蛋");
    } catch (const std::out_of_range&) {
    }
  }
  // Numbers of children and text lengths that exceed the data.
  const BadWordsCheck few(Tree({0x7FFFFFFF, 0x7FFFFFFF, kWord}, "b"));
  EXPECT_FALSE(few.CheckHasBadWords("abc"));
  // The size at the start is far larger than the four bytes that follow.
  EXPECT_THROW(BadWordsCheck(AsBytes("\xFF\xFF\xFF\xFF....")), std::out_of_range);
  // A million records with one child each form a tree a million levels deep, which would overflow
  // the stack if each level took a call.
  std::vector<std::uint32_t> chain(1000000, 1);
  // Room for the two sizes as well. The last four bytes stay 0, so there is no text.
  Bytes deep(4 * chain.size() + 8);
  const auto length = std::uint32_t(4 * chain.size());
  std::memcpy(deep.data(), &length, 4);
  std::memcpy(deep.data() + 4, chain.data(), length);
  EXPECT_FALSE(BadWordsCheck(deep).CheckHasBadWords("abc"));
}

TEST_F(BadWordsTest, TheGameHasItsWords) {
  EXPECT_EQ(BadWordsCheck::Ins().CheckAndReplaceBadWords("Buy a WALLHACK here"), "Buy a ******** here");
  EXPECT_TRUE(BadWordsCheck::Ins().CheckHasBadWords("卖外挂"));
  EXPECT_FALSE(BadWordsCheck::Ins().CheckHasBadWords("Good shot, tank destroyer! 打得好"));
  for (const std::string words :
       {"Nazir, подстрахуй! Не надо оскорблять", "快回去死守基地", "外挂装甲", "โหดเหี้ยม", "สัสดี", "cái lồng"}) {
    EXPECT_FALSE(BadWordsCheck::Ins().CheckHasBadWords(words)) << words;
    EXPECT_EQ(BadWordsCheck::Ins().CheckAndReplaceBadWords(words), words);
  }
}

}  // namespace
