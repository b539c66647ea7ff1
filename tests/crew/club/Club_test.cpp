// The members' club: gifts turn members into friends.
#include "protocol/PROTO_MEMBER.h"
#include "state/crew/club/MemberClubManager.h"
#include "state/crew/members/MemberDataManager.h"
#include "state/garage/items/ObtainItemData.h"
#include "tables/rows_crew.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

class MemberClubLotteryUILogic;
class MemberClubMainUILogic;
class ShopMainUILogic;

namespace club_test {

using namespace PROTO_MEMBER_CLUB;

TEST(Club, CalculatesTheProgressOfAFriendship) {
  PlayerRig ui;
  // A copy, so the points set below don't reach the manager's own record.
  auto member = *MemberClubManager::Ins().GetSingleMemberClubInRoleInfo(4105);  // needs 300 points to become a friend
  // The percentage is rounded down, but a little progress shows as at least 1: 1 of 300 points is
  // 0.33% and gives 1, while 299 are 99.67% and give 99, so that 100 means a friend. More points
  // than needed stay at 100.
  for (const auto& [points, percent] : {std::pair{0u, 0}, {1u, 1}, {150u, 50}, {299u, 99}, {300u, 100}, {900u, 100}}) {
    member.mFriendProgress = points;
    EXPECT_EQ(member.GetFeelingPercent(), percent) << points;
  }
}

TEST(Club, ShowsTheSelectedMemberAndSendsTheGifts) {
  PlayerRig ui;
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 5000);
  ui.Receive(TSM_FETCH_REMAINDER_PRESENT{.remainderPresent = 3, .memberInfo = {{4105, 120}, {4103, 1500}, {4118, 30}}});
  ui.Receive(TSM_LOTTERY_INFO{.totalTimes = 5, .usedTimes = 1, .moneyType = 2, .lotteryMoney = 2000});
  // Starts the club's screen anew for each way, so that nothing picked on an earlier one is left.
  // Time passes before each click for the window that the click before it has opened.
  const auto open = [&](std::initializer_list<const char*> way) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<MemberClubMainUILogic>();
    for (const char* button : way) {
      ui.Step(0.5);
      ui.Click(button);
    }
    ui.Step(0.5);
  };
  ui.Pictures("club", [&] { open({}); });
  ui.Pictures("club-nothing", [&] { open({"Club4105"}); });
  // Given after the picture "club-nothing", which shows the member's panel without gifts.
  for (const std::uint32_t gift : {6201u, 6204u, 6207u, 6210u, 6214u}) ui.Have(gift, 5);
  ui.Pictures("club-gifts", [&] { open({"Club4105", "GiftItem#2/AddButton"}); });
  ui.Pictures("club-friend", [&] { open({"Club4103"}); });
  ui.Pictures("club-draw", [&] { open({"LotteryButton"}); });
  ui.Pictures("club-thanks", [&] {
    open({"Club4105"});
    ui.Receive(TSM_MEMBER_RETURN_GIFTS{.memberId = 4105, .giftList = {{16001, 3}}});
  });

  open({"VavovaButton"});
  EXPECT_TRUE(ui.Shown("Club4118"));
  EXPECT_FALSE(ui.Shown("Club4105"));
  ui.Click("FiveStarSelect");
  EXPECT_FALSE(ui.Shown("Club4118"));
  ui.Click("ThreeStarSelect");
  EXPECT_TRUE(ui.Shown("NobodyLabel"));
  // Ends with the five-star and the three-star box picked one by one; the box for all must light
  // up then, although four stars were not picked.
  for (const char* box : {"AllSelect", "AllSelect", "FiveStarSelect", "ThreeStarSelect"}) ui.Click(box);
  EXPECT_TRUE(ui.Shown("AllSelect/SelectSprite")) << "nobody of the club has four stars";

  open({"Club4105"});
  // Five taps on a gift of which the player has five, but three gifts are left today, so the
  // request below must carry 3.
  for (int i = 0; i < 5; ++i) ui.Click("GiftItem#1/AddButton");
  UISubsystem::PushUIPlugin<ShopMainUILogic>();  // where more gifts are sold
  ui.Step(0.6);
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  // The new day's message arrives while gifts are picked. It names no members, and neither the
  // picked gifts nor the points received at the start may be lost by it: 4103 can still be invited
  // below.
  ui.Receive(TSM_FETCH_REMAINDER_PRESENT{.remainderPresent = 3});  // midnight
  ui.Click("GgsGiveGiftBytton");
  const auto given = ui.Sent<TCM_PRESENT_GIFT>();
  ASSERT_TRUE(given);
  ASSERT_EQ(given->giftList.size(), 1u);
  EXPECT_EQ(given->giftList[0].itemId, 6210u) << "liked gifts come first";
  EXPECT_EQ(given->giftList[0].itemCount, 3u) << "today's limit of gifts";
  EXPECT_EQ(given->memberId, 4105u);
  open({"Club4103", "GgInviteButton"});
  EXPECT_EQ(ui.Sent<TCM_TAKE_MEMBER>()->memberId, 4103u);

  open({"Club4105"});
  ui.Receive(TSM_MEMBER_RETURN_GIFTS{.memberId = 4105, .giftList = {{16001, 3}}});
  // Closes everything while the thanks have just come; the obtained items must then wait to be
  // shown later.
  UISubsystem::ClearAllUI();
  EXPECT_TRUE(ObtainedEarlier::Ins().ShowNext()) << "something closed it above the member's thanks";
  open({});
  bool shown = false;
  // Here the club is open without a member's window, so the thanks go to the general display of
  // obtained items, which this hook replaces.
  ObtainEvents::Ins().show = [&shown](std::shared_ptr<ObtainItemData>) { shown = true; };
  ui.Receive(TSM_MEMBER_RETURN_GIFTS{.memberId = 4105, .giftList = {{16001, 3}}});
  EXPECT_TRUE(shown) << "the player had closed the member's window before the thanks came";
}

TEST(Club, ShowsPeopleOfAllPlaces) {
  // One member of type 1 and one of type 6: the places of these two get a button, a place without
  // members gets none.
  const TestTables tables({{&StdMember::kClass,
                            "memberid ship_type membertype memberstar MakefriendsSwitch KnowValue\n"
                            "1 1 1 3 1 100\n2 1 6 5 1 100\n"}},
                          TestTables::Others::OfTheGame);
  PlayerRig ui;
  UISubsystem::PushUIPlugin<MemberClubMainUILogic>();
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("Club2"));
  EXPECT_TRUE(ui.Shown("SupplyerSelect"));
  EXPECT_FALSE(ui.Shown("JixieshiSelect")) << "nobody has this place";
  ui.Click("SupplyerSelect");
  EXPECT_FALSE(ui.Shown("Club2"));
  EXPECT_TRUE(ui.Shown("Club1"));
}

// With the server, in the running game: rank 14 unlocks the club, and the new friend joins the reserve.
TEST(Club, AFriendWonWithGiftsJoinsTheReserve) {
  LobbyRig rig;
  rig.World().lobby.OnNewRole([](localserver::Player& player) { player.SetLevel(14); });
  rig.Login("Ann");
  rig.World().lobby.Do("gifts, and somebody who almost is a friend", [&] {
    localserver::Player player = rig.Player();
    player.Give({6210, 5}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    // 280 of the 300 points needed, so the single gift given below has to bring at least the last
    // 20.
    player.db.Run("INSERT INTO friendship VALUES (?, 4105, 280)", player.role);
  });
  rig.Step(3);
  rig.Click("OfficerButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("MemberClubButton"); }));
  rig.Step(0.5);
  rig.Click("MemberClubButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("Club4105"); }));
  rig.Step(0.5);
  rig.Click("Club4105");
  rig.Step(0.5);
  rig.Click("GiftItem/AddButton");
  rig.Click("GgsGiveGiftBytton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("GgInviteButton") || rig.Shown("PgCloseButton"); }));
  rig.Step(0.5);
  // A window with its own close button may come in front of the invitation; it and the obtained
  // items after it have to be closed first.
  if (rig.Shown("PgCloseButton")) {
    rig.Click("PgCloseButton");
    rig.Step(2);
    rig.Click("ObtainItemFrame");
    rig.Step(0.6);
  }
  rig.Click("GgInviteButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("GotMemberPlace"); }));
  rig.Step(0.6);
  rig.Click("MbgSprite");
  rig.Step(0.5);
  EXPECT_TRUE(rig.Shown("GgsGiveGiftBytton")) << "the friendship starts again at 0";
  rig.Click("GiveGiftPanel/CloseButton");
  rig.Step(0.5);
  rig.Click("PageHead/CloseButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ViewNoTeamButton"); }));
  rig.Step(0.5);
  rig.Click("ViewNoTeamButton");
  rig.Step(0.5);
  EXPECT_TRUE(rig.Shown("Member4105"));
}

}  // namespace club_test
