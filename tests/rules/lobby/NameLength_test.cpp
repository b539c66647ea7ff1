#include "rules/lobby/NameLength.h"

#include <gtest/gtest.h>

// Every language's players can use as many letters as the game tells them.
TEST(NameLength, LettersOfAllAlphabetsCountOnceAndChineseTwice) {
  constexpr std::pair<const char*, int> kNames[] = {
      {"", 0},     {"Kestrel 7", 9},   {"Nguyễn Văn Đức", 14}, {"четырнадцатькк", 14},
      {"นักรบ", 4}, {"นักรบผู้กล้าสุด", 10}, {"坦克ab", 6},          {"who?", 5}};
  for (const auto& [name, length] : kNames) EXPECT_EQ(NameLength(name), length) << name;
}
