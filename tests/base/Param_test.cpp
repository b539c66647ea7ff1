/*
 * Checks that a Param gives its value back only when asked for the right type. Numbers, texts,
 * shared records, shared class objects, tracked objects and table rows are put in and asked for by
 * right and wrong types.
 */
#include "base/Param.h"

#include <gtest/gtest.h>

namespace {

enum class Colour : std::int32_t { Red = 3 };
struct Record {
  int a = 1;
  static const int kRecord;
};
// Its address marks the type, not its value, so it needs one definition outside the class.
const int Record::kRecord = 0;
struct Item : Shared {};
struct Gun : Item {};
struct Screen : Tracked {};
struct Shop : Screen {};

TEST(Param, GivesAValueOnlyByItsExactType) {
  const Param number = 5;
  EXPECT_EQ(*number.As<int>(), 5);
  EXPECT_FALSE(number.As<unsigned>());
  EXPECT_FALSE(number.As<Record>());
  EXPECT_EQ(number.Text(), "");
  // The argument is the answer for a Param that holds no bool.
  EXPECT_TRUE(number.Bool(true));
  EXPECT_EQ(Param("abc").Text(), "abc");
  EXPECT_EQ(Param(std::string_view("abc")).Text(), "abc");
}

TEST(Param, ReadsAnyWholeNumberOrEnumeration) {
  EXPECT_EQ(Param(std::uint8_t{200}).Int(), 200);
  EXPECT_EQ(Param(Colour::Red).Int(), 3);
  EXPECT_EQ(Param(-4L).Int(), -4);
  EXPECT_FALSE(Param(1.5).Int());
  EXPECT_FALSE(Param().Int());
}

TEST(Param, SharesRecordsAndKnowsThoseOfTheCodec) {
  auto record = std::make_shared<Record>();
  EXPECT_EQ(Param(record).As<Record>(), record);
  const Param decoded(std::static_pointer_cast<void>(record), &Record::kRecord);
  EXPECT_EQ(decoded.As<Record>(), record);
  EXPECT_FALSE(decoded.As<int>());
  EXPECT_FALSE(Param(std::shared_ptr<Record>()));
}

TEST(Param, FindsSharedDataAndObjectsByBaseAndDerivedClass) {
  std::shared_ptr<Item> gun = std::make_shared<Gun>();
  const Param item = gun;
  // The Param was made from a pointer to Item, yet the derived class is found by the object's real
  // type.
  EXPECT_EQ(item.As<Gun>(), gun);
  EXPECT_EQ(Param(std::make_shared<Item>()).As<Gun>(), nullptr);

  auto shop = std::make_unique<Shop>();
  const Param screen = Ref<Screen>(shop.get());
  EXPECT_TRUE(screen.Object<Shop>());
  EXPECT_FALSE(screen.As<Shop>());
  // The Param doesn't keep the object alive, so Object finds nothing once the owner lets go.
  shop.reset();
  EXPECT_FALSE(screen.Object<Screen>());
}

TEST(Param, KeepsRows) {
  static const Record row;
  EXPECT_EQ(Param(&row).Row<Record>(), &row);
  EXPECT_EQ(Param(5).Row<Record>(), nullptr);
}

}  // namespace
