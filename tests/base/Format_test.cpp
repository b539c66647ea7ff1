/*
 * Checks the filling of numbered places in a text, with the forms for digits, decimals and
 * exponents. The first test holds pairs of result and expectation, and the second holds texts that
 * must come back as they are.
 */
#include "base/Format.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

TEST(Format, FillsEveryForm) {
  // Halves are rounded away from zero, judged by the number's decimal digits: 1.005 gives 1.01
  // although the double lies slightly below it. A negative number that rounds to zero loses its
  // sign, so -0.04 gives 0.0.
  const struct {
    std::string got, want;
  } cases[] = {
      {Format("{0} of {1}", 3, "five"), "3 of five"},
      {Format("{1}{0}{1}", 'a' - 96, std::string("x")), "x1x"},
      {Format("{0:00}:{1:00}", 5, 123), "05:123"},
      {Format("{0:0#}", 7), "07"},
      {Format("{0:D2}", -7), "-07"},
      {Format("{0:0}", 2.5), "3"},
      {Format("{0:0}", -2.5), "-3"},
      {Format("{0:0.0}", 0.25f), "0.3"},
      {Format("{0:0.00}", 1.005), "1.01"},
      {Format("{0:0.00000}", 1.5), "1.50000"},
      {Format("{0:0.##}", 1.5), "1.5"},
      {Format("{0:f1}", 9.96), "10.0"},
      {Format("{0:F2}", 0.004), "0.00"},
      {Format("{0:f1}", -0.04), "0.0"},
      {Format("{0:g2}", 1234.0), "1.2E+03"},
      {Format("{0:g3}", 12.345), "12.3"},
      {Format("{0}", 0.1f), "0.1"},
      {Format("{0}", 16777216.0f), "1.677722E+07"},
      {Format("{0}", 0.00012f), "0.00012"},
      {Format("{0}", 1e-7), "1E-07"},
      {Format("{0}", 100.0), "100"},
      {Format("{0} {1}", true, false), "True False"},
      {Format("{0}", std::numeric_limits<std::int64_t>::min()), "-9223372036854775808"},
      {Format("{0}", std::numeric_limits<std::uint64_t>::max()), "18446744073709551615"},
      {Format("{0}", std::numeric_limits<float>::quiet_NaN()), "NaN"},
      {Format("{{{0}}}", 1), "{1}"},
  };
  for (const auto& c : cases) EXPECT_EQ(c.got, c.want);
}

TEST(Format, ReturnsAMalformedTextUnchanged) {
  // Just one argument is passed, so "{0} {1}" fails at its second place, and the first isn't
  // filled either.
  for (const char* text : {"{0} {1}", "{", "}", "{x}", "a {0", "{0:q}", "{0:f1000}", "{-1}", "{0,5}", "{0.5}"})
    EXPECT_EQ(Format(text, 1), text);
  EXPECT_EQ(Format("{\"json\": 1}"), "{\"json\": 1}");
}

}  // namespace
