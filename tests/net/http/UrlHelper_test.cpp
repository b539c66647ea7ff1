/*
 * Pins down URL encoding and decoding, including what becomes of broken escapes.
 */
#include "net/http/UrlHelper.h"

#include <gtest/gtest.h>

namespace {

TEST(UrlHelper, Encode) {
  const struct {
    std::string_view plain, encoded;
  } cases[] = {{"a b", "a+b"}, {"a+b", "a%2bb"}, {"~", "%7e"}, {"!()*-._", "!()*-._"}, {"é", "%c3%a9"}, {"", ""}};
  // Pairs must hold both ways, so escapes have lower-case digits here.
  for (const auto& [plain, encoded] : cases) {
    EXPECT_EQ(UrlHelper::UrlEncode(plain), encoded);
    EXPECT_EQ(UrlHelper::UrlDecode(encoded), plain);
  }
}

TEST(UrlHelper, Decode) {
  const struct {
    std::string_view encoded, plain;
  } cases[] = {{"%C3%A9", "é"},  {"%u00e9", "é"},    {"%ud83d%ude00", "😀"}, {"%ud83dx", "\xEF\xBF\xBDx"},
               {"%zz%", "%zz%"}, {"100%5", "100%5"}, {"%u12", "%u12"},       {"%ff", "\xEF\xBF\xBD"}};
  // Incomplete or non-hexadecimal escapes stay as text; half a surrogate pair or invalid UTF-8
  // becomes U+FFFD.
  for (const auto& [encoded, plain] : cases) EXPECT_EQ(UrlHelper::UrlDecode(encoded), plain) << encoded;
}

}  // namespace
