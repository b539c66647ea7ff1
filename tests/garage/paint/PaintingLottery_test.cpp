// The wheel of paint in the shop.
#include "core/app/GameManager.h"
#include "economy/shop/ShopTab.h"
#include "net/session/NetSubsystem.h"
#include "state/economy/shop/ShopLotteries.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/paint/draw/PaintingLotteryManager.h"
#include "tables/row_names.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "ui/controls/UIEventListener.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TurntableAnimation.h"

class ShopMainUILogic;

namespace painting_lottery_test {

using namespace PROTO_SHOP;
// kOne and kTen are the ids of the single draw and of the series of ten, which also name the
// buttons, as in Draw32. The series is paid with kTins.
constexpr std::uint32_t kOne = 31, kTen = 32, kTins = 2021;

// Plays the server's offer: one draw for 5 and ten for 45. The price already has the discount in
// it, which counts in parts of 10,000: 10 × 5 × 9000 / 10000 = 45.
void ReceiveDraws(PlayerRig& ui) {
  TSM_SHOP_LOTTERY8 shop{.shop_id = DrawShopId::Paints};
  for (const auto& [id, price, discount] : {std::tuple(kOne, 5u, 10000u), std::tuple(kTen, 45u, 9000u)})
    shop.lottery_list.push_back({.shop_id = DrawShopId::Paints,
                                 .id = id,
                                 .last_count = 99,
                                 .price = price,
                                 .discount = discount,
                                 .must_get_info = {{.item_id = 7061, .left_count = 12}}});
  ui.Receive(std::move(shop));
}

// The result of one series, with group_id naming the sector: group 3 is Jackpot3 on the wheel.
// Sector 2 comes twice with different paints, so the pointer must stop there twice and name both.
TSM_LOTTERY_RESULT TenPrizes() {
  TSM_LOTTERY_RESULT result{.shop_id = DrawShopId::Paints, .lottery_id = kTen};
  for (const auto& [item, group, count] : {std::tuple(7061u, 1u, 1u),
                                           {7004u, 2u, 1u},
                                           {7005u, 2u, 1u},
                                           {7037u, 3u, 1u},
                                           {kTins, 4u, 3u},
                                           {7041u, 5u, 1u},
                                           {7112u, 7u, 1u},
                                           {7051u, 9u, 1u},
                                           {2002u, 10u, 6000u},
                                           {7111u, 11u, 1u}})
    result.item_list.push_back({.std_id = item, .count = count, .group_id = group});
  return result;
}

TEST(PaintingLottery, StopsAtEachPrizeAndNamesIt) {
  PlayerRig ui;
  GlobalDatas::Datas().SetMilitaryrank(5);
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Paint, 50);
  ReceiveDraws(ui);
  const auto open = [&] {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, std::string("1|2008"));
    ui.Step(0.6);
  };
  ui.Pictures("paint-draw", open);
  ui.Pictures("paint-draw-turning", [&] {
    open();
    ui.Receive(TenPrizes());
    ui.Step(2.2);
  });
  ui.Pictures("paint-draw-prizes", [&] {
    PaintingLotteryManager::SkinLotteryAni.Set(true);
    open();
    ui.Receive(TenPrizes());
    ui.Step(4);
    // The setting is static and would outlast this picture, but the steps below need a wheel that
    // turns.
    PaintingLotteryManager::SkinLotteryAni.Set(false);
  });

  open();
  ui.Click("Draw32");
  ASSERT_TRUE(ui.Sent<TCM_LOTTERY_REQUEST>());
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("LotteryAni"));
  // The wheel has started before the server's answer. An error must stop it and let the player
  // draw again, or the shop would stay blocked by a request that brought nothing.
  ui.Receive(TSM_SEND_ERROR{.error = 1082});
  EXPECT_FALSE(ui.Shown("LotteryAni"));
  ui.Receive(
      TSM_LOTTERY_UPDATE{.shop_id = DrawShopId::Paints, .update_list = {{.id = kTen, .price = 45}}});  // uncounted
  ui.Click("Draw32");
  EXPECT_TRUE(ui.Sent<TCM_LOTTERY_REQUEST>()) << "possible again after the answer";

  const TSM_LOTTERY_RESULT result = TenPrizes();
  // Sector 3 is complete with these seven and the flag in the result. The screen must keep this to
  // itself until the prizes are closed, which the checks on Jackpot3 follow: first it still has
  // the flag's picture and no OwnParent, afterwards another picture and OwnParent.
  for (std::uint32_t flag = 1202; flag <= 1208; ++flag)  // the drawn one was the last that was missing
    PaintDataManager::Ins().AddPaint({.painting_id = flag, .status = PROTO_PAINTING::EPS_AlreadyHave});
  ui.Receive(result);
  const auto pointer = ui.Find("DrawPoint")->Get<TurntableAnimation>();
  std::vector<std::string> seen, expected;
  // The limit ends the loop even if the wheel doesn't stop.
  for (int i = 0; i < 600 && pointer->IsTurning(); ++i) {
    ui.Step();
    // Notes the label when it differs from the last one noted, so a name that stays for many steps
    // counts once.
    if (const std::string received = ui.Shown("PrizeLabel") ? ui.Text("PrizeLabel") : "";
        !received.empty() && (seen.empty() || seen.back() != received))
      seen.push_back(received);
    if (i == 60) {  // the screen can't be closed while the wheel turns
      EXPECT_FALSE(ui.Shown("Jackpot3/OwnParent")) << "it would tell what the pointer will stop at";
      ui.Click("CloseButton");
      EXPECT_TRUE(UISubsystem::IsTop<ShopMainUILogic>());
    }
  }
  ui.Step(0.5);
  for (const auto& one : result.item_list)
    expected.push_back(Format("{0} × {1}", L(GetMetaData<StdItem>(one.std_id)->item_name), one.count));
  // The pointer may visit the prizes in another order than the list has them, so both are sorted
  // first.
  std::ranges::sort(seen);
  std::ranges::sort(expected);
  EXPECT_EQ(seen, expected);
  const auto flag = ui.Find("Jackpot3/ItemIcon")->Get<engine::Picture>();
  EXPECT_EQ(flag->standIn, "GUI/Decal/flag_clover") << "the pointer would stop at another prize";
  EXPECT_TRUE(ui.Shown("ObtainItemFrame"));
  ui.Step(2);
  ui.Click("ObtainItemFrame/BGSpriteButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("PrizeLabel")) << "the last prize would be named until the next draw";
  EXPECT_EQ(flag->standIn, "paintdraw.paint_btn_type2");
  EXPECT_TRUE(ui.Shown("Jackpot3/OwnParent"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST(PaintingLottery, NamesAllPaintsThatASectorCanBring) {
  PlayerRig ui;
  GlobalDatas::Datas().SetMilitaryrank(5);
  ReceiveDraws(ui);
  UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, std::string("1|2008"));
  ui.Step(0.6);
  // Calls the press handler directly, since the description stays just while the sector is held
  // and has to be read before the release.
  const auto hold = [&](const char* sector, bool holds) {
    const auto sign = ui.Find(sector);
    UIEventListener::Get(sign)->onPress(sign, holds);
    ui.Step(0.5);
  };
  hold("Jackpot3/Icon", true);
  EXPECT_EQ(ui.Text("OthertipsFrame/ItemName"), "Flags");
  EXPECT_TRUE(ui.Text("OthertipsFrame/InfoLabel").ends_with("Clover flag, Anchor flag"));
  hold("Jackpot3/Icon", false);
  EXPECT_FALSE(ui.Shown("OthertipsFrame/ItemName"));
  hold("Jackpot11/Icon", true);
  EXPECT_EQ(ui.Text("OthertipsFrame/ItemName"), "Weapons");
  EXPECT_EQ(ui.Text("OthertipsFrame/InfoLabel"), "Brass barrel, Scales, Signal red, Brass tubes");
}

// From the main screen to a series of ten draws.
void DrawTen(LobbyRig& rig) {
  // Waits for each screen before the next click. A failed ASSERT ends just this helper, so callers
  // wrap it in ASSERT_NO_FATAL_FAILURE to stop as well.
  rig.Step(3);
  rig.Click("OldShopButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("Place11"); }));
  rig.Step(0.5);
  rig.Click("Place11");  // the supply shop has the draws
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("Shop2008"); }));
  rig.Click("Shop2008");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("Draw32"); }));
  rig.Step(0.5);
  rig.Click("Draw32");
}

// Players who own all paints get tins instead, and see why, even if the connection drops after the payment.
TEST(PaintingLottery, ShowsReplacedPrizesAlsoAfterAReconnect) {
  localserver::World::Options slow;
  // The delay keeps the result on its way for a moment after the server has taken the payment, and
  // in this gap the connection is cut below.
  slow.lobby.line.delay = 0.3;
  LobbyRig rig(slow);
  rig.World().lobby.OnNewRole([](localserver::Player& player) { player.SetLevel(5); });
  rig.Login("Ann");
  rig.World().lobby.Do("all paints", [&] {
    localserver::Player her = rig.Player();
    (*rig.World().lobby.FindCheat("paint"))(her, {});
    her.Give({kTins, 145}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  ASSERT_NO_FATAL_FAILURE(DrawTen(rig));
  // Not compared with 145 - 45 = 100, since replaced paints bring tins back.
  ASSERT_TRUE(rig.Until([&] { return rig.Player().Count(kTins) != 145; }));
  GameManager::GetSubsystem<NetSubsystem>()->ActiveDisconnect(SocketType::Socket_Depot);
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
  rig.Step(2);
  int replaced = 0;
  // One cell for each of the ten draws. A cell with ProtoSourceLabel was a paint the player owns
  // already: its name is now that of the tins, and the label says why. The others are skipped.
  for (int i = 0; i < 10; ++i) {
    const std::string cell = Format("TempItem_{0}/", i);
    if (!rig.Shown(cell + "ProtoSourceLabel")) continue;
    ++replaced;
    EXPECT_EQ(rig.Text(cell + "ItemName"), L("ID_Item_2021"));
    EXPECT_NE(rig.Text(cell + "ProtoSourceLabel").find(L("ID_ItemOwned")), std::string::npos);
  }
  EXPECT_GE(replaced, 5) << "most sectors contain paints";
}

// With a real server: the paint that the result names is in the wardrobe.
TEST(PaintingLottery, GivesTheNamedPrizes) {
  LobbyRig rig;
  rig.World().lobby.OnNewRole([](localserver::Player& player) { player.SetLevel(5); });
  rig.Login("Ann");
  rig.World().lobby.Do("tins", [&] { rig.Player().Give({kTins, 145}, {.show = PROTO_ITEMPACK::emItemShowType_None}); });
  std::vector<std::uint32_t> named;
  ShopLotteryEvents::Ins().OnReceiveShopLotteryResult += [&named](const TSM_LOTTERY_RESULT& result, bool&) {
    for (const auto& one : result.item_list) named.push_back(one.std_id);
  };
  ASSERT_NO_FATAL_FAILURE(DrawTen(rig));
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
  EXPECT_EQ(named.size(), 10u);
  // 145 - 45 = 100, and more if the wheel brought tins.
  EXPECT_GE(rig.Player().Count(kTins), 100);
  for (const std::uint32_t id : named) {
    const auto* item = GetMetaData<StdItem>(id);
    // item_to_param1 says what kind of thing the item turns into and item_to_param2 which one.
    // Prizes that aren't paints are passed over.
    if (item->item_to_param1 == PROTO_ITEMPACK::ItemType_Painting) {
      EXPECT_TRUE(PaintDataManager::Ins().CheckIsForeveryHave(item->item_to_param2)) << id;
    }
  }
}

// 10,000 draws: 6 % from the starred sectors, and at least one in 15 draws.
TEST(PaintingLottery, KeepsToItsOdds) {
  localserver::World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const localserver::Player player = world.lobby.Online().front();
  world.lobby.Do("a rich player", [&] {
    player.SetLevel(5);
    // 1000 series × 45 tins, so the player can pay to the end.
    player.Give({kTins, 45'000}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  std::map<std::uint32_t, int> came;
  int missed = 0, free = 0, freeSpecial = 0;
  for (int i = 0; i < 1000; ++i) {
    if (i % 100 == 0) world.db.Run("DELETE FROM tally WHERE name = 'drawn.32'");  // the next day
    ann.Forget();
    ann.Send(TCM_LOTTERY_REQUEST{.shop_id = DrawShopId::Paints, .item_id = kTen});
    for (const auto& one : ann.Await<TSM_LOTTERY_RESULT>().item_list) {
      const bool special = one.group_id == 1 || one.group_id == 7;
      ++came[one.group_id];
      // missed counts the draws since the last starred sector, across series. After 14 misses the
      // 15th draw has to be starred. Such draws are left out of free, because they would raise the
      // measured chance above 6 %.
      if (missed == 14) {
        ASSERT_TRUE(special);
      } else {
        ++free;
        freeSpecial += special;
      }
      missed = special ? 0 : missed + 1;
    }
  }
  // About 9,600 of the draws are by chance, for which the usual spread is near 0.0024, so a
  // deviation of 0.01 is very unlikely.
  EXPECT_NEAR(freeSpecial / double(free), 0.06, 0.01);
  const double others = 10'000 - came[1] - came[7];
  // The weights add up to 94, which is what the 6 % for the starred groups 1 and 7 leave. They are
  // compared among the other draws alone, because the guaranteed prizes shift the shares: group 2
  // should get 14 / 94 of these, about 0.149.
  for (const auto& [group, weight] :
       {std::pair(2u, 14), {3u, 10}, {4u, 10}, {5u, 10}, {6u, 10}, {8u, 14}, {9u, 8}, {10u, 6}, {11u, 7}, {12u, 5}})
    EXPECT_NEAR(came[group] / others, weight / 94.0, 0.015) << group;
  std::printf("starred: %.2f %% of %d draws by chance, %d in all\n", 100.0 * freeSpecial / free, free,
              came[1] + came[7]);
}

}  // namespace painting_lottery_test
