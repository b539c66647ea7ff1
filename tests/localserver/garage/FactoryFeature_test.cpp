/*
 * Plays the vehicle factory through a client: an order is begun, searched for parts and ended, and
 * the finished pieces are exchanged for a vehicle. Days pass by a change to the database instead
 * of the clock. Refused is the tool of both tests, and it really carries out what it asks: a
 * request that isn't refused has taken effect.
 */
#include "localserver/garage/Garage.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "protocol/PROTO_VEHICLE_FACTORY.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"

namespace factory_feature_test {

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_VEHICLE_FACTORY;

constexpr std::uint32_t kMagpie = 110054, kFactory = 1, kPieces = 3954;

// Members are initialised in the order of their declaration, and her needs Ann to be online
// already.
struct FactoryFeature : testing::Test {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player her = world.lobby.Online().front();

  // Clears older messages first, so that an error found afterwards belongs to this request. Orders
  // and exchanges report errors in different messages, so both count.
  template <class T> bool Refused(T request) {
    ann.Settle();
    ann.Forget();
    ann.Send(request);
    ann.Settle();
    return ann.Received(CMD_TYPE_VEHICLEFACTORY, SM_SEND_ERROR) ||
           ann.Received(CMD_TYPE_EXCHANGE, PROTO_EXCHANGE::SM_SEND_ERROR);
  }
  // Moves the factory's tallies one period into the past, which makes today's order look like
  // yesterday's.
  void Tomorrow() { her.db.Run("UPDATE tally SET period = period - 1 WHERE name LIKE 'factory.%'"); }
};

TEST_F(FactoryFeature, TwentyDaysMakeAVehicle) {
  const PROTO_EXCHANGE::TCM_EXCHANGE take{.exchange_id = kFactory,
                                          .exchange_type = PROTO_EXCHANGE::EExchangeType_VehicleFactory};
  EXPECT_TRUE(Refused(TCM_SALVAGE_ORDER_BEGIN{.factory_id = kFactory})) << "her rank doesn't open it";
  world.lobby.Do("a rank", [&] { her.SetLevel(10); });
  int days = 0;
  // The condition tries the exchange itself, so the vehicle is taken as soon as it is granted. The
  // bound of 40 ends the loop if that never happens.
  for (; Refused(take) && days < 40; ++days) {
    ann.Send(TCM_SALVAGE_ORDER_BEGIN{.factory_id = kFactory});
    for (std::size_t part = 1; part <= 6; ++part) {
      ann.Send(TCM_SALVAGE_REQUEST{.factory_id = kFactory});
      const auto found = ann.Await<TSM_FACTORY_UPDATE>();
      ASSERT_EQ(found.factory->collocted_parts.size(), part) << "always one that is missing";
      EXPECT_GE(found.factory->salvage_list.size(), 2u);
      EXPECT_LE(found.factory->salvage_list.size(), 4u);
    }
    EXPECT_TRUE(Refused(TCM_SALVAGE_REQUEST{.factory_id = kFactory})) << "it is whole";
    EXPECT_FALSE(Refused(TCM_SALVAGE_ORDER_END{.factory_id = kFactory}));
    EXPECT_TRUE(Refused(TCM_SALVAGE_ORDER_BEGIN{.factory_id = kFactory})) << "one a day";
    Tomorrow();
  }
  std::printf("%d days\n", days);
  EXPECT_EQ(days, 20);
  EXPECT_TRUE(Garage::Find(her, kMagpie));
  // The exchange has used up all pieces, with none left over from the twentieth day.
  EXPECT_EQ(her.Count(kPieces), 0);
}

TEST_F(FactoryFeature, FurtherSearchesCostMoreAndMore) {
  world.lobby.Do("a rank", [&] { her.SetLevel(19); });
  for (const std::uint32_t factory : {1, 2}) ann.Send(TCM_SALVAGE_ORDER_BEGIN{.factory_id = factory});
  for (int i = 0; i < 6; ++i) ann.Send(TCM_SALVAGE_REQUEST{.factory_id = 1});
  ann.Settle();
  const auto search = [&] {
    const std::int64_t before = her.Count(kSilver);
    EXPECT_FALSE(Refused(TCM_SALVAGE_REQUEST{.factory_id = 2}));
    return before - her.Count(kSilver);  // the search can also find some silver
  };
  // Up to 1600 silver may be found, so a price of 2000 must still cost more than 400, and the next
  // one of 4000 more than 2400.
  EXPECT_GT(search(), 2000 - 1600);
  EXPECT_EQ(ann.Await<TSM_VEHICLEFACTORY>().factory_list.front().salvage_count, 2u) << "in every factory";
  EXPECT_GT(search(), 4000 - 1600);
  EXPECT_FALSE(Refused(TCM_SALVAGE_ORDER_END{.factory_id = 2}));
  EXPECT_EQ(her.Count(3955), 3) << "broken off after two parts";
}

}  // namespace factory_feature_test
