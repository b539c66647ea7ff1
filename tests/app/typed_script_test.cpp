/*
 * Feeds typed lines with mistakes to the game through standard input, and checks that each mistake
 * is reported and the run still ends with 0.
 */
#include "app/run.h"

#include <gtest/gtest.h>

#include <iostream>
#include <sstream>

// tarskwar --headless --script -
TEST(TypedScripts, GoOnAfterAMistake) {
  std::istringstream lines(
      "0.1 key wheel up\nlist\n0.1 touch\n0.1 press NoSuchButton\n0.1 until noon\n0.1 until 30 days\n");
  std::streambuf* const keyboard = std::cin.rdbuf(lines.rdbuf());
  testing::internal::CaptureStdout();
  const int result = ::Run({.headless = true, .script = "-"});
  const std::string said = testing::internal::GetCapturedStdout();
  // Without this, std::cin would keep a pointer to the buffer of a destroyed stream.
  std::cin.rdbuf(keyboard);
  EXPECT_EQ(result, 0);
  for (const char* mistake : {"key wheel up", "list", "touch", "NoSuchButton", "noon"})
    EXPECT_NE(said.find(mistake), said.npos) << mistake << " isn't reported in\n" << said;
  EXPECT_NE(said.find("It is "), said.npos) << "the last line still works:\n" << said;
}
