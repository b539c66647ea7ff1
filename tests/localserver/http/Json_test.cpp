#include "localserver/http/Json.h"

#include <gtest/gtest.h>

using namespace localserver;

// Strangers can send such bodies: reading them must not take seconds, nor overflow the stack.
TEST(LauncherJson, OfUnreasonableSizeIsRefused) {
  const auto withMembers = [](int count) {
    std::string text = "{\"uid\":\"a:b\"";
    for (int i = 1; i < count; ++i) text += ",\"m" + std::to_string(i) + "\":0";
    return text + "}";
  };
  EXPECT_EQ(ReadJson(withMembers(1000)).size(), 1000u);
  EXPECT_TRUE(ReadJson(withMembers(1001)).empty());
  const auto nested = [](std::size_t depth) {
    return "{\"list\":" + std::string(depth, '[') + std::string(depth, ']') + "}";
  };
  EXPECT_FALSE(ReadJson(nested(40)).empty());
  EXPECT_TRUE(ReadJson(nested(100'000)).empty());
  std::string lists = "{\"a\":[[]";
  while (lists.size() < 500'000) lists += ",[]";
  EXPECT_TRUE(ReadJson(lists + "]}").empty());
}

// The library would refuse them within texts, and describe all of them in its message: 500 KB took 54 ms.
TEST(LauncherJson, HasBlanksInPlaceOfLineBreaks) {
  EXPECT_EQ(TextOf(ReadJson("{\r\n\t\"uid\": \"a\nb\"\n}"), "uid"), "a b");
}
