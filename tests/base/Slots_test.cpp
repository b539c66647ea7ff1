/*
 * Checks that Slots makes an object on first request, returns the same one afterwards and destroys
 * them in reverse order.
 */
#include "base/Slots.h"

#include <gtest/gtest.h>

#include <string>

namespace {

struct World {
  std::string log;
  Slots slots;
};
struct First {
  explicit First(World& world) : world(world) {}
  ~First() { world.log += "first "; }
  World& world;
  int value = 1;
};
struct Second {
  // Asking for First here completes it before Second, so it is destroyed later and Second's
  // destructor can still use it.
  explicit Second(World& world) : world(world) { world.slots.Of<First>(world).value = 2; }
  ~Second() { world.log += "second sees " + std::to_string(world.slots.Of<First>(world).value) + ", "; }
  World& world;
};

TEST(Slots, MakesOneOfEachAndDropsThemInReverse) {
  World world;
  Second& second = world.slots.Of<Second>(world);
  EXPECT_EQ(&world.slots.Of<Second>(world), &second);
  EXPECT_EQ(world.slots.Of<First>(world).value, 2);
  world.slots.Clear();
  EXPECT_EQ(world.log, "second sees 2, first ");
  EXPECT_EQ(world.slots.Of<First>(world).value, 1);
}

}  // namespace
