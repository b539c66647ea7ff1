#include "core/util/Pools.h"

#include <gtest/gtest.h>

namespace {

struct Action {
  virtual ~Action() = default;
  int value = 0;
};
struct Fire : Action {};

TEST(Pools, GiveBackWhatNobodyUses) {
  engine::Engine engine;
  using GameUtil::GetValidPoolObject, GameUtil::RecyclePoolObject;
  std::shared_ptr<Action> a = GetValidPoolObject<Action>(), b = GetValidPoolObject<Action>();
  a->value = 1, b->value = 2;
  RecyclePoolObject(a);
  RecyclePoolObject(a);  // counts once
  RecyclePoolObject(b);
  a = b = nullptr;
  EXPECT_EQ(GetValidPoolObject<Action>()->value, 1);
  EXPECT_EQ(GetValidPoolObject<Action>()->value, 2);
  EXPECT_EQ(GetValidPoolObject<Action>()->value, 0);

  // Somebody kept it: it must not become two things at once.
  a = std::make_shared<Action>();
  RecyclePoolObject(a);
  EXPECT_NE(GetValidPoolObject<Action>(), a);

  // By their own class, whatever they were held as.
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
