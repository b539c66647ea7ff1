/*
 * Checks that registered classes are found by their exact name, can be created from it and know
 * their base class.
 */
#include "base/TypeInfo.h"

#include <gtest/gtest.h>

namespace {

struct Node : Shared {
  static constexpr std::string_view kName = "Node";
  virtual int Run() = 0;
};
struct Wait : Node {
  static constexpr std::string_view kName = "Wait";
  using Base = Node;
  int Run() override { return 5; }
};

TEST(TypeInfo, FindsAndMakesClassesByName) {
  Types types;
  types.Add<Node>();
  types.Add<Wait>();
  const TypeInfo* wait = types.Find("Wait");
  ASSERT_EQ(wait, &TypeOf<Wait>());
  EXPECT_EQ(std::dynamic_pointer_cast<Node>(wait->create())->Run(), 5);
  EXPECT_TRUE(wait->IsSubClassOf(TypeOf<Node>()));
  EXPECT_FALSE(types.Find("Node")->IsSubClassOf(*wait));
  // Node has a pure virtual method, so there is nothing to create; callers must check for null.
  EXPECT_EQ(types.Find("Node")->create, nullptr);
  EXPECT_EQ(types.Find("wait"), nullptr);
}

}  // namespace
