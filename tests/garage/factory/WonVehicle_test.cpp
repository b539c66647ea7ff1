/*
 * Follows a new vehicle from the local server to the screen that presents it, once through an
 * exchange in the factory and once as a gift in the hall. Server changes go through lobby.Do, and
 * the tests then step the rig until the client shows the result. After the presentation is closed,
 * the screen from before has to be on top again.
 */
#include "garage/vehicles/screens/WonVehicleUILogic.h"
#include "localserver/garage/Garage.h"
#include "tables/enums.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/LobbyRig.h"
#include "ui/UISubsystem.h"

#include <algorithm>

class DepotMainUILogic;
class VehicleFactoryUILogic;

namespace won_vehicle_test {

TEST(WonVehicle, VehiclesFromTheFactoryArePresentedOnTheStage) {
  constexpr std::uint32_t kPieces = 3954;
  LobbyRig rig;
  rig.Login("Ann");
  rig.World().lobby.Do("pieces", [&] {
    rig.Player().SetLevel(30);
    // The pieces are given without a display of their own, so that the ObtainItemFrame awaited
    // below belongs to the exchange.
    rig.Player().Give({kPieces, 300}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  rig.World().lobby.Do("entering", [&] {  // the server sends the factories when the player enters the lobby
    localserver::Player player = rig.Player();
    rig.World().lobby.Enter(player);
  });
  rig.Step(1);
  // Removes what the login has opened, so that the factory's screen is the one to return to.
  UISubsystem::PopAllUI();
  rig.Step(1);
  UISubsystem::PushUIPlugin<VehicleFactoryUILogic>();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("StartButton"); }));
  rig.Step(1);
  rig.Click("StartButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
  rig.Step(1);
  rig.Picture("won-vehicle-1");
  // The list of obtained items comes first; the vehicle is presented only after it is tapped away.
  rig.Click("ObtainItemFrame/BGSpriteButton");
  rig.Step(1.5);
  rig.Picture("won-vehicle-2");
  EXPECT_TRUE(UISubsystem::IsTop<WonVehicleUILogic>());
  rig.Click("WonVehicleFrame/Mask");
  rig.Step(1);
  EXPECT_TRUE(UISubsystem::IsTop<VehicleFactoryUILogic>());
}

TEST(WonVehicle, OneThatArrivesInTheHallIsPresentedToo) {
  LobbyRig rig;
  const auto& all = GetMetaDataMap<StdVehicle>();
  // Takes the first vehicle of this kind in the table, so the test isn't tied to an id.
  const auto gold = std::ranges::find(all, int(VehicleRDType::Gold_Vehicle), &StdVehicle::have_type);
  ASSERT_NE(gold, all.end());
  rig.Login("Ann");
  ASSERT_TRUE(rig.Until([] { return UISubsystem::IsTop<DepotMainUILogic>(); }));
  rig.World().lobby.Do("a gift", [&] { localserver::Garage::Add(rig.Player(), std::uint32_t((*gold).id)); });
  EXPECT_TRUE(rig.Until([] { return UISubsystem::IsTop<WonVehicleUILogic>(); }));
  rig.Step(1);
  rig.Click("WonVehicleFrame/Mask");
  EXPECT_TRUE(rig.Until([] { return UISubsystem::IsTop<DepotMainUILogic>(); }));
}

}  // namespace won_vehicle_test
