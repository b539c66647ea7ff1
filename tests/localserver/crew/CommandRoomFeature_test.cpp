/*
 * Plays requests from a client against an in-process lobby and checks both the replies and what
 * the database keeps. The first test is one long story: three pieces are given, fitted, raised,
 * taken off and dismantled, and each step counts on the places, levels and papers left by the step
 * before. The second test draws from the shop day by day on a stepped clock, then spends an exact
 * sum of gold on larger draws.
 */
#include "protocol/PROTO_SHOP.h"
#include "rules/crew/CommandRoomRules.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_commander.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"

namespace command_room_feature_test {  // named, since neighbouring tests use the same names for other records

using namespace localserver;
using namespace PROTO_COMMAND_ROOM;

constexpr std::uint32_t kPapers = 2023, kRedRangeTable = 40110, kRangeTable = 40101, kRouteMap = 40301;

// Make() fills the optional slot of the request. Places count from 1, since a piece that isn't
// mounted reports slot_index 0.
TCM_COMMAND_ROOM_EQUIP Fitting(std::uint32_t piece, BATTLEPROP::eVehicleType kind, std::uint32_t place) {
  TCM_COMMAND_ROOM_EQUIP request{.inst_id = piece};
  request.slot.Make() = {.vehicle_type = kind, .slot_index = place};
  return request;
}

TEST(CommandRoomFeature, PiecesAreFittedRaisedAndBroken) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann"), ben(world, "Ben");
  Player player = world.lobby.Of(1);
  const auto refused = [&](auto request) {
    ann.Send(std::move(request));
    return ann.Await<TSM_SEND_ERROR>().error;
  };
  const auto message = [&](auto request) {
    ann.Send(std::move(request));
    return ann.Await<TSM_COMMAND_ROOM_UPDATE_EQUIP>().equip_list;
  };
  // Gives the item inside a lobby action and takes the new piece from the message that follows.
  // Its inst_id is what all later requests need, as the item number alone doesn't tell two pieces
  // apart.
  const auto get = [&](std::uint32_t item) {
    world.lobby.Do("a find", [&] { player.Give({item, 1}); });
    return ann.Await<TSM_COMMAND_ROOM_ADD_EQUIP>().equip_list.front();
  };
  const auto first = get(kRedRangeTable), second = get(kRangeTable), map = get(kRouteMap);
  EXPECT_EQ(first.equip_slot->vehicle_type, BATTLEPROP::eNone);
  refused(Fitting(first.inst_id, BATTLEPROP::eRazi, 1));  // below the rank that unlocks the feature
  world.lobby.Do("a rise", [&] { player.SetLevel(6); });
  ann.Settle();

  EXPECT_EQ(refused(Fitting(first.inst_id, BATTLEPROP::eRazi, 2)), eRoom_NotForSale) << "another place";
  EXPECT_EQ(refused(Fitting(first.inst_id, BATTLEPROP::eNone, 1)), eRoom_NotForSale);
  // Three pieces have been given out so far, so an id 90 further on belongs to none of them.
  EXPECT_EQ(refused(Fitting(first.inst_id + 90, BATTLEPROP::eRazi, 1)), eRoom_NotForSale);
  EXPECT_EQ(message(Fitting(first.inst_id, BATTLEPROP::eRazi, 1)).size(), 1u);
  EXPECT_EQ(refused(Fitting(first.inst_id, BATTLEPROP::eHelicopter, 1)), eRoom_NotForSale) << "one piece is worn once";
  // The place is taken, so the new piece pushes out the old one. One message reports both changes:
  // first the displaced piece, now at 0, then the new one at 1.
  const auto both = message(Fitting(second.inst_id, BATTLEPROP::eRazi, 1));
  ASSERT_EQ(both.size(), 2u);
  EXPECT_EQ(both[0].inst_id, first.inst_id);
  EXPECT_EQ(both[0].equip_slot->slot_index, 0u);
  EXPECT_EQ(both[1].equip_slot->slot_index, 1u);
  message(Fitting(map.inst_id, BATTLEPROP::eRazi, 3));
  EXPECT_EQ(ann.Await<TSM_COMMAND_ROOM_PROP_ACTIVE>().active_list.size(), 1u) << "two of one mode";
  // The second table and the map are mounted; the first table is back at place 0.
  EXPECT_EQ(world.lobby.Of(1).db.First<int>("SELECT COUNT(*) FROM command_piece WHERE place > 0"), 2);

  // Upgrades cost papers, and never more than the player has.
  EXPECT_EQ(refused(TCM_COMMAND_ROOM_Level_Up{.inst_id = first.inst_id, .mode = LEVEL_UP_NORMAL}), eRoom_ItemNotEnough);
  world.lobby.Do("papers", [&] { player.Give({kPapers, 299}); });
  // A normal upgrade adds one level, 1 to 2. A special one adds up to five, 2 to 7, and the next
  // stops at the highest level, 7 to 10, instead of failing.
  EXPECT_EQ(message(TCM_COMMAND_ROOM_Level_Up{.inst_id = first.inst_id, .mode = LEVEL_UP_NORMAL}).front().level, 2u);
  EXPECT_EQ(message(TCM_COMMAND_ROOM_Level_Up{.inst_id = first.inst_id, .mode = LEVEL_UP_SPECIAL}).front().level, 7u);
  EXPECT_EQ(message(TCM_COMMAND_ROOM_Level_Up{.inst_id = first.inst_id, .mode = LEVEL_UP_SPECIAL}).front().level, 10u)
      << "what is left";
  EXPECT_EQ(refused(TCM_COMMAND_ROOM_Level_Up{.inst_id = first.inst_id, .mode = LEVEL_UP_NORMAL}), eGarage_Highest);
  // The 299 papers cover all the levels and the first two quality steps, but leave the third one
  // paper short. The extra paper below completes it and brings the count to exactly 0.
  for (const std::uint32_t step : {2u, 3u})
    EXPECT_EQ(message(TCM_COMMAND_ROOM_Quality_Up{.inst_id = first.inst_id}).front().quality, step);
  EXPECT_EQ(refused(TCM_COMMAND_ROOM_Quality_Up{.inst_id = first.inst_id}), eRoom_ItemNotEnough)
      << "300 finish one, and they had 299";
  world.lobby.Do("one more", [&] { player.Give({kPapers, 1}); });
  EXPECT_EQ(message(TCM_COMMAND_ROOM_Quality_Up{.inst_id = first.inst_id}).front().quality, 4u);
  EXPECT_EQ(player.Count(kPapers), 0);
  EXPECT_EQ(refused(TCM_COMMAND_ROOM_Quality_Up{.inst_id = first.inst_id}), eGarage_Highest);

  // Mounted pieces, those of other players and duplicates can't be dismantled.
  const auto breaks = [](std::vector<std::uint32_t> ids) {
    return TCM_COMMAND_ROOM_EQUIP_BREAK{.inst_id_list = std::move(ids)};
  };
  // One mounted piece refuses the whole list: the first piece, which is free, must still exist for
  // the dismantling further down.
  EXPECT_EQ(refused(breaks({first.inst_id, second.inst_id})), eRoom_NotForSale);
  EXPECT_EQ(refused(breaks({first.inst_id, first.inst_id})), eRoom_NotForSale);
  // This list is both too long and full of duplicates. The error shows that the length is checked
  // before the ids.
  EXPECT_EQ(refused(breaks(std::vector<std::uint32_t>(CommandRoomRules::kMostPieces + 1, first.inst_id))),
            eRoom_TooMuch);
  ben.Send(breaks({first.inst_id}));
  EXPECT_EQ(ben.Await<TSM_SEND_ERROR>().error, eRoom_NotForSale);
  EXPECT_EQ(player.Count(kPapers), 0);
  message(TCM_COMMAND_ROOM_TAKE_OFF{.inst_id = second.inst_id});
  EXPECT_EQ(refused(TCM_COMMAND_ROOM_TAKE_OFF{.inst_id = second.inst_id}), eRoom_NotForSale);
  // Drops the messages received so far, so that the waits below can't be met by one that the
  // take-off caused.
  ann.Forget();
  ann.Send(breaks({first.inst_id, second.inst_id}));
  EXPECT_EQ(ann.Await<TSM_COMMAND_ROOM_DEL_EQUIP>().inst_id_list.size(), 2u);
  ann.Await<TSM_COMMAND_ROOM_PROP_ACTIVE>();  // only then do other games' lists change
  ann.Settle();
  // The count was 0 before, so these 200 papers come from the two dismantled pieces alone. That is
  // less than the 300 spent on the first.
  EXPECT_EQ(player.Count(kPapers), 40 + 150 + 10);

  ann.Leave();
  ann.Login();
  ann.Enter();
  // Only the map is left, and the list after a new log-in must show its place and its rolled
  // values unchanged.
  const auto list = ann.Await<TSM_COMMAND_ROOM_EQUIP_LIST>().equip_list;
  ASSERT_EQ(list.size(), 1u);
  EXPECT_EQ(list.front().equip_slot->slot_index, 3u);
  EXPECT_EQ(list.front().rand_props.size(), 4u);
  EXPECT_EQ(list.front().rand_props.front().prop_val, map.rand_props.front().prop_val) << "as it was rolled";
}

// A week's free draws fill all six slots, and further draws give 5-star pieces as often as the shop promises.
TEST(CommandRoomFeature, AWeekOfFreeDrawsFillsAllPlaces) {
  using namespace PROTO_SHOP;
  constexpr std::uint32_t kShop = 2005, kOne = 41, kTen = 42, kRequisition = 705178;
  // Five worlds with the seeds 1 to 5, so that the promises don't rest on one lucky series of
  // draws.
  for (int player = 0; player < 5; ++player) {
    // Declared before the world, so that the stepped time is there when the world starts and
    // outlasts it.
    Clock::Stepped clock;
    World world{std::make_shared<IoLoop>(), {.seed = std::uint32_t(player + 1)}};
    LobbyClient ann(world, "Ann");
    const Player owner = world.lobby.Online().front();
    world.lobby.Do("a rise", [&] { owner.SetLevel(6); });
    ann.Settle();
    const std::int64_t gold = owner.Count(kGold);
    for (int day = 0; day < 7; ++day) {
      ann.Send(TCM_LOTTERY_REQUEST{.shop_id = kShop, .item_id = kOne});
      const auto drawn = ann.Await<TSM_LOTTERY_RESULT>().item_list;
      ASSERT_EQ(drawn.size(), 1u);
      const auto* row = GetMetaData<StdCommandRoom>(drawn.front().std_id);
      ASSERT_TRUE(row);
      // The result names the kind of piece but not its instance, so the highest id stands for the
      // piece just drawn.
      const auto id = owner.db.First<std::uint32_t>("SELECT MAX(id) FROM command_piece").value_or(0);
      ann.Send(Fitting(id, BATTLEPROP::eRazi, std::uint32_t(row->Trench)));
      ann.Settle();
      clock.Advance(24 * 3600);
      ann.Settle();
    }
    // Seven draws for six places: one draw repeats a place and displaces the piece there, and none
    // may be left empty.
    EXPECT_EQ(owner.db.First<int>("SELECT COUNT(*) FROM command_piece WHERE place > 0"), 6);
    EXPECT_EQ(owner.Count(kGold), gold);

    // Then a draw costs a requisition, if there is one, or gold.
    world.lobby.Do("goods", [&] {
      owner.Give({{kRequisition, 1}, {kGold, 50 + 9 * 450}}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    });
    // The clock has moved on once more, so one of the first two draws is free and the other takes
    // the requisition. The third costs 50 gold, which leaves 9 * 450 for the nine draws of ten.
    for (const std::int64_t left : {50 + 9 * 450, 50 + 9 * 450, 9 * 450}) {
      ann.Send(TCM_LOTTERY_REQUEST{.shop_id = kShop, .item_id = kOne});
      ann.Await<TSM_LOTTERY_RESULT>();
      EXPECT_EQ(owner.Count(kGold), gold + left);
    }
    // Counts the draws since the last 5-star piece, across the borders of the tens. A run of 19
    // others passes, one of 20 fails the check below.
    int since = 0, most = 0;
    for (int i = 0; i < 9; ++i) {
      ann.Send(TCM_LOTTERY_REQUEST{.shop_id = kShop, .item_id = kTen});
      const auto drawn = ann.Await<TSM_LOTTERY_RESULT>().item_list;
      EXPECT_EQ(drawn.size(), 10u);
      for (const auto& one : drawn) {
        since = GetMetaData<StdCommandRoom>(one.std_id)->Star == 5 ? 0 : since + 1;
        most = std::max(most, since);
      }
    }
    EXPECT_LT(most, 20);
  }
}

}  // namespace command_room_feature_test
