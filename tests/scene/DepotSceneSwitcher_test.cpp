/*
 * Switches the hall between two looks, showing one child of Looks at a time and dimming the sun
 * for the lottery.
 */
#include "scene/DepotSceneSwitcher.h"

#include "engine/render/light.h"
#include "tests/scene/LobbyTest.h"

namespace {

TEST_F(LobbyTest, TheHallChangesItsLookAndComesBack) {
  using enum DepotSceneSwitchType;
  const auto sun = engine::Node::New("Sun")->Add<engine::DirectionalLight>();
  // Differs from the lottery's 0.9, so a light that isn't restored would be noticed.
  sun->intensity = 1.7f;
  const auto looks = engine::Node::New("Looks");
  const auto first = engine::Node::New("Default", looks), lottery = engine::Node::New("Lottery", looks);
  lottery->SetActive(false);
  looks->Add<DepotSceneSwitcher>();
  for (const auto type : {Default, Lottery, Lottery, Default}) {  // Lottery twice: the first light must be restored
    DepotSceneSwitcher::Instance()->SwitchScene(type);
    EXPECT_EQ(first->Active(), type == Default);
    EXPECT_EQ(lottery->Active(), type == Lottery);
    EXPECT_FLOAT_EQ(sun->intensity, type == Default ? 1.7f : 0.9f);
  }
}

}  // namespace
