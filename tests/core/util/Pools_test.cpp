#include "core/util/Pools.h"

#include <gtest/gtest.h>

namespace {

struct Action {
  virtual ~Action() = default;
  int value = 0;
};
struct Fire : Action {};

TEST(Pools, ReuseUnreferencedObjects) {
  engine::Engine engine;
  using GameUtil::GetValidPoolObject, GameUtil::RecyclePoolObject;
  std::shared_ptr<Action> a = GetValidPoolObject<Action>(), b = GetValidPoolObject<Action>();
  a->value = 1;
  b->value = 2;
  RecyclePoolObject(a);
  RecyclePoolObject(a);  // the second call has no effect
  RecyclePoolObject(b);
  a = b = nullptr;
  EXPECT_EQ(GetValidPoolObject<Action>()->value, 1);
  EXPECT_EQ(GetValidPoolObject<Action>()->value, 2);
  EXPECT_EQ(GetValidPoolObject<Action>()->value, 0);

  // An object that is still referenced must not be reused.
  a = std::make_shared<Action>();
  RecyclePoolObject(a);
  EXPECT_NE(GetValidPoolObject<Action>(), a);

  // Objects are pooled by their own class, even if they were held as a base class.
  const Action* fire = nullptr;
  {
    const std::shared_ptr<Action> held = std::make_shared<Fire>();
    fire = held.get();
    RecyclePoolObject(held);
  }
  EXPECT_NE(GetValidPoolObject<Action>().get(), fire);
  EXPECT_EQ(GetValidPoolObject<Fire>().get(), fire);
}

TEST(Pools, AreBounded) {
  engine::Engine engine;
  for (int i = 0; i < 60; ++i) GameUtil::RecyclePoolObject(std::make_shared<int>(7));
  int kept = 0;
  while (*GameUtil::GetValidPoolObject<int>() == 7) ++kept;
  EXPECT_EQ(kept, 50);
  GameUtil::RecyclePoolObject(std::make_shared<int>(7));
  GameUtil::ClearObjectPool();
  EXPECT_EQ(*GameUtil::GetValidPoolObject<int>(), 0);
}

}  // namespace
