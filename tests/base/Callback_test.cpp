/*
 * Checks how a Callback keeps, calls and drops its targets, and how a Ref notices that its object
 * has ended. Owner derives from Tracked, which lets both find out that it is gone. Its methods
 * write to a log outside it, so the order of calls can still be read after the owner is destroyed.
 */
#include "base/Callback.h"

#include <gtest/gtest.h>

#include <optional>

namespace {

struct Owner : Tracked {
  explicit Owner(std::string& log, std::string name = "o") : log(log), name(std::move(name)) {}
  void Hear(int n) { log += name + std::to_string(n) + " "; }
  int Answer() const { return 7; }
  std::string& log;
  std::string name;
};

TEST(Callback, EmptyOnesAreSafeToCall) {
  Callback<int(std::string)> none;
  EXPECT_FALSE(none);
  EXPECT_EQ(none("x"), 0);
  none += nullptr;
  EXPECT_FALSE(none);
}

TEST(Callback, CallsTargetsInOrderAndRemovesTheLastOccurrence) {
  std::string log;
  Owner a(log, "a"), b(log, "b");
  Callback<void(int)> call{&a, &Owner::Hear};
  call += {&b, &Owner::Hear};
  call += {&a, &Owner::Hear};
  call(1);
  EXPECT_EQ(log, "a1 b1 a1 ");
  log.clear();
  call -= {&a, &Owner::Hear};
  call(2);
  EXPECT_EQ(log, "a2 b2 ");
  call = {&b, &Owner::Hear};
  log.clear();
  call(3);
  EXPECT_EQ(log, "b3 ");
}

TEST(Callback, ALambdaIsEqualOnlyToItsCopies) {
  int calls = 0;
  const auto count = [&calls] { ++calls; };
  // Each conversion from the lambda makes a target with its own identity, so other differs from
  // kept although both come from count.
  VoidFunctionCallback kept = count, same = kept, other = count;
  VoidFunctionCallback all = kept;
  all -= other;
  all();
  EXPECT_EQ(calls, 1);
  all -= same;
  all();
  EXPECT_EQ(calls, 1);
}

TEST(Callback, SkipsAndForgetsADeadOwner) {
  std::string log;
  std::optional<Owner> owner(std::in_place, log);
  auto held = std::make_shared<int>(0);
  Callback<void(int)> call{&*owner, &Owner::Hear};
  // Naming the owner ties the lambda to its life, though the lambda never uses it.
  call += {*owner, [held, &log](int) { log += "lambda "; }};
  call(1);
  EXPECT_EQ(log, "o1 lambda ");
  owner.reset();
  EXPECT_FALSE(call);
  call(2);
  EXPECT_EQ(log, "o1 lambda ");
  // The dead owner's lambda has been destroyed, not just skipped, so its share of held is gone.
  EXPECT_EQ(held.use_count(), 1);
}

TEST(Callback, ATargetMayChangeTheListOrDestroyEverythingDuringTheCall) {
  std::string log;
  auto owner = std::make_unique<Owner>(log);
  auto call = std::make_unique<Callback<void(int)>>();
  *call += [&](int) {
    *call += [&log](int) { log += "late "; };
    log += "first ";
  };
  *call += [&](int) {
    owner.reset();
    call.reset();
    log += "second ";
  };
  *call += {owner.get(), &Owner::Hear};
  *call += [&log](int) { log += "last "; };
  (*call)(1);
  // The late target is missing because a target added during a call doesn't run in that call. Hear
  // is skipped since its owner has ended, yet the last lambda still runs after the Callback itself
  // is destroyed.
  EXPECT_EQ(log, "first second last ");
}

TEST(Callback, ReturnsTheLastResult) {
  std::string log;
  Owner owner(log);
  Callback<int()> ask = [] { return 1; };
  ask += {&owner, &Owner::Answer};
  EXPECT_EQ(ask(), 7);
}

TEST(Ref, IsEmptyOnceTheObjectEnds) {
  struct Thing : Tracked {
    void End() { EndLife(); }
    int value = 5;
  };
  Thing thing;
  Ref<Thing> ref = &thing;
  Ref<Tracked> base = ref;
  EXPECT_EQ(ref->value, 5);
  EXPECT_TRUE(RefCast<Thing>(base) == ref);
  const Thing copy = thing;
  // The life ends while the object still exists, so even a Ref made from it afterwards is empty.
  // The copy has a life of its own.
  thing.End();
  EXPECT_FALSE(ref);
  EXPECT_FALSE(base);
  EXPECT_THROW(static_cast<void>(ref->value), MissingObject);
  EXPECT_FALSE(Ref<Thing>(&thing));
  EXPECT_TRUE(copy.Alive());
}

}  // namespace
