/*
 * Pins how a value turns into text: gains get a plus sign, zero gets none, and the rest beyond the
 * last decimal is cut off unless it is nearly a full unit.
 */
#include "state/garage/properties/PropShowProperty.h"

#include <gtest/gtest.h>

namespace {

TEST(PropShowProperty, ShowsAsManyDecimalsAsItsRow) {
  const struct {
    int decimals;
    float value;
    const char* text;
  } cases[] = {{1, 12.36f, "+12.3"},  {1, 12.39f, "+12.4"}, {1, 12.3f, "+12.3"},
               {1, -12.36f, "-12.3"}, {0, 7.5f, "+7"},      {0, 7.9f, "+8"},
               {0, 0.6f, "0"},        {2, 0.125f, "+0.12"}, {1, 0, "0"}};
  for (const auto& one : cases) {
    StdPropShow row;
    row.Decimal = one.decimals;
    PropShowProperty property(row, one.value);
    EXPECT_EQ(property.ValueUI(), one.text) << one.value;
    // Writing back the value that was read mustn't shift the text.
    property.SetPropValue(property.PropValue());
    EXPECT_EQ(property.ValueUI(), one.text) << one.value << ", the second time";
  }
}

}  // namespace
