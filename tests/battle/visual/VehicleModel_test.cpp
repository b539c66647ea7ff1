/*
 * Builds a small node tree by hand and checks which nodes VehicleModel picks as wheels and rotors,
 * then that ShowRotors hides one child of the rotor and shows the other.
 */
#include "battle/visual/VehicleModel.h"

#include "battle/visual/Rotors.h"
#include "tests/battle/Driving.h"

using engine::Node;

namespace {
using ForeignModels = Driving;
}

TEST_F(ForeignModels, NameTheirWheelsAndRotorsDifferently) {
  const auto root = Node::New("tank"), body = Node::New("vehicle_body", root), wheel = Node::New("Wheel_L_01", body);
  wheel->SetLocalPosition({-1, 0, 0});
  // Differs from the wheel only by a suffix and mustn't count as a second one.
  Node::New("Wheel_L_01_B", body);
  const auto rotor = Node::New("rotate_01", body), blades = Node::New("main_normal01", rotor),
             disc = Node::New("main_dynamic01", rotor);
  const VehicleModel model(root);
  EXPECT_EQ(model.left.wheels, VehicleModel::Nodes{wheel});
  EXPECT_EQ(model.rotors, Rotors{rotor});
  ShowRotors(model.rotors, true);
  EXPECT_FALSE(blades->Active());
  EXPECT_TRUE(disc->Active());
}
