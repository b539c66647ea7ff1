#include "garage/vehicles/screens/WonVehicleUILogic.h"
#include "tests/rig/LobbyRig.h"
#include "ui/UISubsystem.h"

#include <cstdlib>

class VehicleFactoryUILogic;

namespace won_vehicle_test {

TEST(WonVehicle, VehiclesFromTheFactoryArePresentedOnTheStage) {
  constexpr std::uint32_t kPieces = 3954;
  LobbyRig rig;
  rig.Login("Ann");
  rig.World().lobby.Do("pieces", [&] {
    rig.Player().SetLevel(30);
    rig.Player().Give({kPieces, 300}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  rig.World().lobby.Do("entering", [&] {  // the server sends the factories when the player enters the lobby
    localserver::Player player = rig.Player();
    rig.World().lobby.Enter(player);
  });
  rig.Step(1);
  UISubsystem::PopAllUI();
  rig.Step(1);
  const auto look = [&](const char* name) {
    if (const char* folder = std::getenv("PICTURES")) rig.Shot(std::string(folder) + "/" + name + ".png");
  };
  UISubsystem::PushUIPlugin<VehicleFactoryUILogic>();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("StartButton"); }));
  rig.Step(1);
  rig.Click("StartButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
  rig.Step(1);
  look("won-vehicle-1");
  rig.Click("ObtainItemFrame/BGSpriteButton");
  rig.Step(1.5);
  look("won-vehicle-2");
  EXPECT_TRUE(UISubsystem::IsTop<WonVehicleUILogic>());
  rig.Click("WonVehicleFrame/Mask");
  rig.Step(1);
  EXPECT_TRUE(UISubsystem::IsTop<VehicleFactoryUILogic>());
}

}  // namespace won_vehicle_test
