/*
 * A simulated client sends garage requests to a server inside the test, which then compares the
 * answers and the server's own state with what is expected. The tests up to the paint settings
 * build a World of their own. Those based on Killed use a world that can be restarted midway, to
 * show that ranks, parts and prices outlive the server. State that a request can't easily bring
 * about is set up through lobby.Do, which returns false when the work inside it is refused. Settle
 * or Await has to come between a request and a look at its effect.
 */
#include "localserver/garage/Garage.h"

#include "localserver/battle/Fights.h"
#include "localserver/garage/Loans.h"
#include "localserver/garage/Paints.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_MATCH.h"
#include "protocol/PROTO_TASKVECHILEPROMOTE.h"
#include "protocol/PROTO_TEAM.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/garage/VehicleWays.h"
#include "rules/lobby/Errors.h"
#include "tables/ids.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/KeptWorld.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TestTables.h"

#include <unistd.h>

namespace {

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_VEHICLE;

constexpr std::uint32_t kBulwarkItem = 4004, kTower = 110040;

TEST(Garage, PlayersGetVehiclesAndDriveTheirOwn) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const auto list = ann.Await<TSM_VEHICLE_LIST>().Vehicle;
  ASSERT_EQ(list.size(), 1u);
  EXPECT_EQ(list[0].VehicleStdID, kKestrel);

  ann.Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = kBulwark, .Mode = 1});
  ann.Settle();
  EXPECT_FALSE(ann.Received(CMD_TYPE_SOCIAL_TEAM, PROTO_TEAM::SM_TEAM_MATCH_ENTER))
      << "with a vehicle that the player doesn't own";

  const Player player = world.lobby.Online().front();
  // The same vehicle comes twice in one gift, yet the count below is 1: a vehicle is owned at most
  // once, however many items bring it.
  EXPECT_TRUE(world.lobby.Do("a gift", [&] { player.Give({{kBulwarkItem, 1}, {kBulwarkItem, 1}}); }));
  EXPECT_EQ(ann.Await<TSM_VEHICLE_ADD>().Vehicle->VehicleStdID, kBulwark);
  EXPECT_EQ(player.Count(kBulwarkItem), 1);
  EXPECT_EQ(Garage::Chosen(player, kBulwark).vehicle, kBulwark);
  // Zero names no vehicle, so the garage chooses one itself. It keeps to the Kestrel although the
  // Bulwark is there by now.
  EXPECT_EQ(Garage::Chosen(player, 0).vehicle, kKestrel);
  EXPECT_FALSE(world.lobby.Do("a vehicle that can't be driven", [&] { Garage::Add(player, kTower); }));
  // The same request as before the gift. Only the ownership of the Bulwark has changed, so that is
  // what decides whether it is granted.
  ann.Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = kBulwark, .Mode = 1});
  EXPECT_EQ(ann.Await<PROTO_TEAM::TSM_TEAM_MATCH_ENTER>().Error, 0u);
}

TEST(Garage, ItsListsComeInTheOrderInWhichOtherGamesNeedThem) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  // Returns the index of the first message of that kind among all that Ann has received since she
  // connected. If there is none, the index is received.size(), which isn't less than any other, so
  // a missing earlier list fails the comparison.
  const auto place = [&](std::uint32_t type, std::uint32_t command) {
    const auto is = [=](const MessageObject& one) { return one.Is(type, command); };
    return std::ranges::find_if(ann.received, is) - ann.received.begin();
  };
  EXPECT_LT(place(CMD_TYPE_VEHICLE, SM_EQUIP_LIST_BEGIN), place(CMD_TYPE_VEHICLE, SM_ADVENCEPART_LIST_BEGIN))
      << "it clears the advance parts, too";
  EXPECT_LT(place(CMD_TYPE_VEHICLE, SM_ADVENCEPART_LIST_END), place(CMD_TYPE_VEHICLE, SM_VEHICLE_LIST));
  EXPECT_LT(place(CMD_TYPE_VEHICLE, SM_VEHICLE_LIST),
            place(CMD_TYPE_TASKVECHILEPROMOTE, PROTO_TASKVECHILEPROMOTE::SM_TASKVECHILEPROMOTE_LIST));
}

TEST(Garage, ALentVehicleStaysUntilItsPlayerHasSeenThatItsTimeIsOver) {
  constexpr std::uint32_t kLent = 110069;
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const Player player = world.lobby.Of(1);
  // The loan runs for 50 seconds, so the step of 60 further down takes the clock past its end.
  world.lobby.Do("a loan", [&] { Garage::Lend(player, kLent, 50, 0); });
  // With seen, the client first reports that the player knows about the end of the loan; without
  // it, only the server's own doing can change the result. Either way the garage is asked directly
  // whether the vehicle is still there.
  const auto isThere = [&](bool seen) {
    if (seen) ann.Send(TCM_VEHICLE_DELETE{.VehicleStdID = kLent});
    ann.Settle();
    return Garage::Find(player, kLent).has_value();
  };
  EXPECT_TRUE(isThere(true)) << "its time isn't over";
  clock.Advance(60);
  // The time is over, but nobody has reported it, so the vehicle must stay. Only the request of
  // the next line removes it, while the same request before the end of the loan had no effect.
  EXPECT_TRUE(isThere(false));
  EXPECT_FALSE(isThere(true));
}

TEST(Garage, ItemsCanLendAnOrdinaryVehicleForATime) {
  constexpr std::uint32_t kOriole = 110050, kItem = 9901;
  UseTables();
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  // The row turns item 9901 into vehicle 110050, which is kOriole, for 3600 seconds apiece.
  const TestTables tables({{&StdItem::kClass,
                            "id item_type item_to_param1 item_to_param2 item_to_param3 item_to_param4\n"
                            "9901 3 2 110050 3600 0\n"}},
                          TestTables::Others::OfTheGame);
  const Player player = world.lobby.Of(1);
  world.lobby.Do("a gift", [&] { player.Give({kItem, 2}); });
  EXPECT_FALSE(Garage::Find(player, kOriole)) << "it isn't for good";
  // A lent vehicle is kept under another id than the one that is owned for good, which is why the
  // lookup by kOriole finds nothing and LentFor has to translate the id.
  const auto lent = Garage::Find(player, Garage::LentFor(kOriole));
  ASSERT_TRUE(lent);
  // Two items of 3600 seconds add up to one loan of 7200. The exact comparison needs a clock that
  // reads the same at the gift and here.
  EXPECT_EQ(lent->due, Clock::UnixTime() + 7200);
}

TEST(Garage, PaintSettingsAreStoredAndUsedInBattles) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const auto first = ann.Await<TSM_VEHICLE_LIST>().Vehicle;
  EXPECT_TRUE(first[0].UseEquipPaintStyle && first[0].UsePaintTheme);
  // Each request changes one setting of one vehicle. The theme is switched off for the Kestrel,
  // and the style only for a vehicle that isn't Ann's, so in the battle the style must still be on
  // and the theme off.
  ann.Send(TCM_PAINTING_THEME{.VehicleStdID = kKestrel, .UseTheme = false});
  // a vehicle that Ann doesn't own
  ann.Send(TCM_PAINTING_STYLE{.VehicleStdID = kBulwark, .UseEquipPaintStyle = false});
  ann.Settle();
  const Player player = world.lobby.Online().front();
  const SeatPlan seat = SeatOf(player, Garage::Chosen(player, 0), 0);
  EXPECT_TRUE(seat.vehicle.UseEquipPaintStyle);
  EXPECT_FALSE(seat.vehicle.UsePaintTheme);
}

// A server that is killed and restarted, and keeps its database.
struct Killed : KeptWorld {
  // Silver and parts as one text, so that a single comparison covers both balances and a failure
  // shows them together.
  std::string Has() { return Format("{0} silver, {1} parts", Her().Count(kSilver), Her().Count(kVehicleParts)); }
  // The error number; 0 if the request was granted.
  template <class T> std::uint32_t Ask(T request) {
    // Answers to earlier requests must have arrived before they are forgotten. Otherwise a late
    // error could be taken for the answer to this request. What the request itself brings stays in
    // the client, so a test can still Await it after Ask has returned.
    ann->Settle();
    ann->Forget();
    ann->Send(std::move(request));
    ann->Settle();
    return ann->Received(CMD_TYPE_VEHICLE, SM_VEHICLE_ERROR) ? ann->template Await<TSM_VEHICLE_ERROR>().error : 0;
  }
  // The id of a part is that of its vehicle with the part's number as an additional last digit:
  // part 3 of vehicle 110029 is 1100293.
  std::uint32_t Part(std::uint32_t vehicle, std::uint32_t number) {
    return Ask(TCM_BASEPART_RANKUP{.VehicleStdID = vehicle, .PartStdID = vehicle * 10 + number});
  }
  // One digit for each part's rank, so "2222" means four parts of rank 2. The text is empty if the
  // player has no parts of that vehicle.
  std::string Parts(std::uint32_t vehicle) {
    std::string ranks;
    for (const stBasePart& part : Garage::PartsOf(Her(), vehicle)) ranks += std::to_string(part.Rank);
    return ranks;
  }
};

TEST_F(Killed, NothingIsLostOrPaidTwice) {
  EXPECT_EQ(Her().Count(kVehicleParts), 6) << "for the first rank";
  // The player starts with 50000 silver and 6 parts, and the gift fills them up to exactly the
  // price of all four rounds. A single double payment would make a later request fail, and a lost
  // one would leave something over at the end.
  ASSERT_TRUE(world->lobby.Do("goods", [&] { Her().Give({{kSilver, 190000}, {kVehicleParts, 34}}); }));
  ASSERT_EQ(Has(), "240000 silver, 40 parts") << "which is what a whole Kestrel takes";
  for (std::uint32_t rank = 1; rank < 5; ++rank) {
    SCOPED_TRACE(rank);
    EXPECT_EQ(Part(kKestrel, 1), 0u);
    // A part can be only one rank ahead of its vehicle. In the last round, with rank 4, the first
    // tap has already brought the part to rank 5, so the answer is that there is nothing higher.
    EXPECT_EQ(Part(kKestrel, 1), rank < 4 ? eGarage_VehicleFirst : eGarage_Highest) << "a second tap";
    EXPECT_EQ(Ask(TCM_VEHICLE_RANKUP{.VehicleStdID = kKestrel}), eGarage_PartsFirst);
    // The balance is taken when one of four parts is paid for, and the restart hits the middle of
    // a rank. The refused requests above must not have cost anything either, or the total wouldn't
    // suffice.
    const std::string before = Has();
    Restart();
    EXPECT_EQ(Has(), before);
    for (const std::uint32_t part : {2, 3, 4}) EXPECT_EQ(Part(kKestrel, part), 0u);
    EXPECT_EQ(Ask(TCM_VEHICLE_RANKUP{.VehicleStdID = kKestrel}), 0u);
    EXPECT_EQ(ann->Await<TSM_VEHICLE_UPDATE>().Vehicle->Rank, rank + 1);
  }
  Restart();
  EXPECT_EQ(Has(), "0 silver, 0 parts");
  EXPECT_EQ(ann->Await<TSM_VEHICLE_LIST>().Vehicle.front().Rank, 5u);
  EXPECT_EQ(Parts(kKestrel), "5555");
  EXPECT_EQ(Ask(TCM_VEHICLE_RANKUP{.VehicleStdID = kKestrel}), eGarage_Highest);
  EXPECT_EQ(Part(kKestrel, 2), eGarage_Highest);
}

TEST_F(Killed, ResearchBeginsWithTheParts) {
  EXPECT_EQ(Part(kPlover, 1), eGarage_HigherRank);
  ASSERT_TRUE(world->lobby.Do("a rank", [&] {
    Her().SetLevel(3);
    // The new rank may already have brought the vehicle. It has to go, because the test wants to
    // buy parts for a vehicle that the player doesn't own yet.
    if (Garage::Find(Her(), kPlover)) Garage::Remove(Her(), kPlover);
  }));
  const std::int64_t silver = Her().Count(kSilver);
  // Parts can be bought before the vehicle itself. They are at rank 1 then, and a second purchase
  // of part 3 is refused until the vehicle has come.
  for (const std::uint32_t part : {1, 2, 3}) EXPECT_EQ(Part(kPlover, part), 0u);
  EXPECT_EQ(Part(kPlover, 3), eGarage_VehicleFirst);
  EXPECT_EQ(Ask(TCM_VEHICLE_UNLOCK{.VehicleStdID = kPlover}), eGarage_PartsFirst);
  Restart();
  EXPECT_EQ(ann->Await<TSM_BASEPART_LIST>().Part.size(), 11u) << "with the three that the player already has";
  EXPECT_EQ(Part(kPlover, 4), 0u);
  EXPECT_EQ(Ask(TCM_VEHICLE_UNLOCK{.VehicleStdID = kPlover}), 0u);
  EXPECT_EQ(ann->Await<TSM_VEHICLE_ADD>().Vehicle->VehicleStdID, kPlover);
  EXPECT_EQ(ann->Await<TSM_VEHICLE_UPDATE>().Vehicle->VehicleStdID, kPlover) << "for which the garage waits";
  EXPECT_EQ(Ask(TCM_VEHICLE_UNLOCK{.VehicleStdID = kPlover}), eGarage_HasIt);
  // The whole price of the four parts and the unlocking. The refused requests in between, and the
  // restart, must not add to it.
  EXPECT_EQ(silver - Her().Count(kSilver), 9000);
  EXPECT_EQ(Parts(kPlover), "1111");
}

TEST_F(Killed, AGiftPaysBackTheResearchThatHasBegun) {
  constexpr std::uint32_t kLinnet = 110029, kLinnetItem = 4029;
  ASSERT_TRUE(world->lobby.Do("a rank", [&] { Her().SetLevel(15); }));
  const std::int64_t silver = Her().Count(kSilver);
  // Only two of the four parts are researched, so the gift has to return their price and also
  // complete the set: all four parts end at rank 1.
  for (const std::uint32_t part : {1, 3}) EXPECT_EQ(Part(kLinnet, part), 0u);
  EXPECT_LT(Her().Count(kSilver), silver);
  ASSERT_TRUE(world->lobby.Do("a gift", [&] { Her().Give({kLinnetItem, 1}); }));
  EXPECT_EQ(Her().Count(kSilver), silver);
  EXPECT_EQ(Parts(kLinnet), "1111");
}

TEST_F(Killed, GoldVehiclesAreCheaperForAWeek) {
  EXPECT_EQ(Ask(TCM_VEHICLE_BUY{.VehicleStdID = kPlover}), eRoom_NotForSale);
  const StdVehicle* cheaper = nullptr;
  // All vehicles are asked about, since nothing else tells which one is cheaper. The pointer
  // doubles as a check that no second one has a discount.
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>()) {
    EXPECT_EQ(Ask(TCM_VEHICLE_DISCOUNT{.VehicleStdID = std::uint32_t(row.id)}), 0u);
    const std::uint32_t discount = ann->Await<TSM_VEHICLE_DISCOUNT>().Discount;
    if (discount == 0) continue;
    EXPECT_EQ(discount, 8000u);
    EXPECT_EQ(WayOf(row), VehicleWay::ForGold);
    EXPECT_FALSE(cheaper) << "one a week";
    cheaper = &row;
  }
  ASSERT_TRUE(cheaper);
  const TCM_VEHICLE_BUY request{.VehicleStdID = std::uint32_t(cheaper->id)};
  // A discount of 8000 is the share that remains to be paid, in ten-thousandths: a price of 1000
  // becomes 800. The division rounds down.
  const std::int64_t price = std::int64_t(cheaper->gold_price) * 8 / 10;
  EXPECT_NE(Ask(request), 0u) << "a higher rank opens it";
  ASSERT_TRUE(world->lobby.Do("a rank", [&] { Her().SetLevel(5); }));
  ASSERT_TRUE(world->lobby.Do("gold", [&] {
    // All gold is taken away first, so that the player ends up with exactly one less than the
    // price. One more gold then makes the purchase possible and leaves 0.
    Her().Pay({kGold, Her().Count(kGold)});
    Her().Give({kGold, price - 1});
  }));
  EXPECT_EQ(Ask(request), eRoom_GoldNotEnough);
  ASSERT_TRUE(world->lobby.Do("gold", [&] { Her().Give({kGold, 1}); }));
  EXPECT_EQ(Ask(request), 0u);
  EXPECT_EQ(Ask(request), eGarage_HasIt);
  Restart();
  EXPECT_EQ(Her().Count(kGold), 0);
  EXPECT_TRUE(Garage::Find(Her(), std::uint32_t(cheaper->id)));
}

TEST_F(Killed, TheLastVehicleStaysInTheBattleList) {
  EXPECT_EQ(Ask(TCM_VEHICLE_UNBATTLELIST{.VehicleStdID = kKestrel}), eGarage_LastVehicle);
  EXPECT_EQ(Ask(TCM_VEHICLE_BATTLELIST{.VehicleStdID = kBulwark}), eRoom_NotYourVehicle);
  ASSERT_TRUE(world->lobby.Do("a gift", [&] { Garage::Add(Her(), kBulwark); }));
  EXPECT_EQ(Ask(TCM_VEHICLE_UNBATTLELIST{.VehicleStdID = kKestrel}), 0u);
  EXPECT_EQ(ann->Await<TSM_VEHICLE_UPDATE>().Reason, UPDATE_BATTLELIST);
  // With the Kestrel out of the battle list, the garage's own choice moves on to the Bulwark.
  // Naming the Kestrel explicitly is refused, although the player still owns it.
  EXPECT_EQ(Garage::Chosen(Her(), 0).vehicle, kBulwark);
  EXPECT_FALSE(world->lobby.Do("what stays at home", [&] { Garage::Chosen(Her(), kKestrel); }));
  // The Kestrel is still owned but not in the battle list, so removing the Bulwark would leave
  // that list empty.
  EXPECT_FALSE(world->lobby.Do("the last one", [&] { Garage::Remove(Her(), kBulwark); }));
  ASSERT_TRUE(world->lobby.Do("a better one", [&] {
    Garage::SetRank(Her(), kBulwark, 3);
    Garage::SetPart(Her(), kBulwark, 2, 4);
    // Reset has to undo both changes before it: the vehicle returns from rank 3 to 1, and part 2
    // from 4 to 1.
    Garage::Reset(Her(), kBulwark);
    // The paint is written directly to the table, so that the removal that follows has something
    // worn to clean up.
    Her().db.Run("INSERT INTO paint_worn VALUES (?, ?, 5, 1501, 0)", Her().role, kKestrel);
    Garage::Remove(Her(), kKestrel);
  }));
  EXPECT_TRUE(WornBy(Her(), kKestrel).empty());
  Restart();
  EXPECT_EQ(ann->Await<TSM_VEHICLE_LIST>().Vehicle.size(), 1u);
  EXPECT_EQ(Garage::Chosen(Her(), 0).rank, 1u);
  EXPECT_EQ(Parts(kBulwark), "1111");
  EXPECT_EQ(Parts(kKestrel), "");
}

// One request buys all upgrades up to the next rank, and pays their total price.
TEST_F(Killed, OneRequestBuysAllUpgradesOfARank) {
  ASSERT_TRUE(world->lobby.Do("goods", [&] { Her().Give({kVehicleParts, 4}); }));
  const TCM_VEHICLE_RANKUP all{.VehicleStdID = kKestrel, .OneKey = 1};
  // The single upgrades work at the player's first level, as the line after next doesn't need, but
  // buying them all at once must be refused until the level is higher.
  EXPECT_NE(Ask(all), 0u) << "a higher rank opens it";
  ASSERT_TRUE(world->lobby.Do("a rank", [&] { Her().SetLevel(10); }));
  EXPECT_EQ(Part(kKestrel, 1), 0u);
  // Part 1 is bought before the balance is taken, so the 7000 silver and 3 parts below are the
  // price of what was still lacking, and the part that is already at rank 2 isn't paid for again.
  const std::int64_t silver = Her().Count(kSilver), parts = Her().Count(kVehicleParts);
  EXPECT_EQ(Ask(all), 0u);
  EXPECT_EQ(silver - Her().Count(kSilver), 7000);
  EXPECT_EQ(parts - Her().Count(kVehicleParts), 3);
  EXPECT_EQ(Parts(kKestrel), "2222");
  EXPECT_EQ(Garage::Find(Her(), kKestrel)->rank, 2u);
}

}  // namespace
