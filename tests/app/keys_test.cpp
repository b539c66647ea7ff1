// Whole games play with keys as people do: nobody is thrown back, stopped or seen elsewhere. `bench_keys` plays longer.
#include "tests/rig/KeyBattle.h"

#include <string>

namespace {

struct Keys : testing::TestWithParam<int> {};

}  // namespace

TEST_P(Keys, DoNoHarm) {
  KeyBattle battle(GetParam(), kKeyKinds[GetParam()].tested);
  battle.Run(20);
  EXPECT_EQ(battle.Faults(), "");
  EXPECT_GT(battle.driven, 100) << "who stands can't be thrown back";
}
INSTANTIATE_TEST_SUITE_P(, Keys, testing::Range(0, int(std::size(kKeyKinds))), [](const auto& test) {
  std::string name = kKeyKinds[test.param].name;
  std::ranges::replace(name, ' ', '_');
  return name;
});
