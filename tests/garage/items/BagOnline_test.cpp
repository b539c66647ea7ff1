/*
 * Plays a client against the local server and checks that both agree about the player's items. The
 * first test sends many random sales, uses and purchases and compares the two bags after each
 * round. The second checks how a vehicle that the player already has is presented.
 */
#include "localserver/garage/Bag.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ObtainItemData.h"
#include "tests/rig/LobbyRig.h"

#include <map>
#include <random>

namespace {

using namespace PROTO_ITEMPACK;

TEST(BagOnline, GameAndServerHaveTheSame) {
  LobbyRig rig;
  rig.Login("Ann");
  const localserver::Player player = rig.Player();
  const auto give = [&](const Items& items) { rig.World().lobby.Do("a gift", [&] { player.Give(items); }); };
  ObtainBatch::Ins().IsShowObtainItem = false;
  give({{2001, 9'000}, {1000, 900}, {3101, 300}, {3102, 50}, {3103, 50}, {3104, 20}});
  // A fixed seed repeats the same numbers, so a failure can be reproduced.
  std::mt19937 random(3);
  const auto any = [&](std::initializer_list<std::uint32_t> of) { return of.begin()[random() % of.size()]; };
  for (int i = 0; i < 40; ++i) {
    // The 50 requests go out without a step in between. Later ones may thus name stacks that
    // earlier ones have used up, which the server has to cope with.
    for (int k = 0; k < 50; ++k) {
      const auto& bag = ItemManager::ItemInfoList();
      // An empty bag gives id 0, and the counts reach from 0 to 9,999, so many requests can't be
      // fulfilled.
      const std::uint32_t stack = bag.empty() ? 0 : bag[random() % bag.size()]->ItemID(),
                          count = any({0, 1, 2, 5, 30, 9'999});
      switch (random() % 3) {
        case 0: NetSubsystem::Send(TCM_ITEM_SELL{.ItemID = stack, .Num = count}); break;
        case 1: NetSubsystem::Send(TCM_ITEM_USE{.ItemID = stack, .Num = count, .chooseidx = {any({0, 3, 9})}}); break;
        default: NetSubsystem::Send(TCM_ITEM_QUICKBUY{.ItemStdID = any({1000, 1001, 1002, 1003, 3104}), .Num = count});
      }
    }
    rig.Step(0.3);
    std::map<std::uint32_t, std::int64_t> has, shown;
    for (const auto& stack : localserver::Bag::All(player)) has[stack.id] = stack.count;
    // Adds up instead of assigning, so a stack that the client lists twice shows as a difference.
    for (const auto& stack : ItemManager::ItemInfoList()) shown[stack->ItemID()] += stack->mItem.Num;
    ASSERT_EQ(shown, has) << i;
    for (const std::uint32_t money : {2001, 2002}) ASSERT_EQ(ItemManager::GetItemCount(money), player.Count(money));
  }
}

TEST(BagOnline, ASecondVehicleIsShownAsItsReplacement) {
  LobbyRig rig;
  rig.Login("Ann");
  // The vehicle comes as silver instead, and the source label still names it.
  rig.World().lobby.Do("a gift", [&] { rig.Player().Give({4001, 1}); });
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
  rig.Step(3);
  EXPECT_EQ(rig.Text("ItemName"), "Silver");
  EXPECT_TRUE(rig.Text("ProtoSourceLabel").starts_with("Kestrel"));
  rig.Picture("second-vehicle");
}

}  // namespace
