// Starts each test program, as if in New York: tests do the same everywhere, and notice mix-ups of local time and UTC.
#include "tests/rig/InTimeZone.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

int main(int argc, char** argv) {
  testing::InitGoogleMock(&argc, argv);
  const InTimeZone newYork(kNewYork);
  return RUN_ALL_TESTS();
}
