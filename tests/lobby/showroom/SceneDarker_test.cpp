/*
 * Checks the fade that dims the hall's lightmap and the labels of its 3D interface, and reports to
 * the caller when it is done. The fixture builds a small hall with one label and collects the
 * callbacks in a string, so both their number and their order are compared. Fades are also
 * reversed, disabled or impossible, and the callback must still fit the last request.
 */
#include "lobby/showroom/SceneDarker.h"

#include "core/setting/GameQuality.h"
#include "tests/scene/LobbyTest.h"

namespace {

struct Darker : LobbyTest {
  Darker() {
    const auto root = engine::Node::New("3DUI Root", engine::Node::New("GameLogic"));
    wall = engine::Node::New("WallOffset", root);
    label = engine::Node::New("Label", wall)->Add<engine::Sprite>();
    darker = engine::Node::New("Darker")->Add<SceneDarker>();
    darker->AnimCurve.keys = {{0, 1, 0, -1}, {1, 0, -1, 0}};  // linear
    darker->UIObjs = wall;
    ui.Step();
    // Set after the first step, so the component can't rely on a colour that it read when it
    // started.
    label->color = {1, 0, 0, 0.5f};  // set later by the lobby
  }
  void Darken() {
    SceneDarker::StartDarkerScene([this] { received += "dark "; });
  }
  void Brighten() {
    SceneDarker::StartBrighterScene([this] { received += "bright "; });
  }
  float Light() const { return hall->properties.Float("_LightmapBrighter"); }

  Ref<engine::Node> wall;
  Ref<engine::Sprite> label;
  Ref<SceneDarker> darker;
  std::string received;
};

TEST_F(Darker, DimsTheHallAndBrightensItAgain) {
  AddBox({0, 1, 0}, engine::kOne, sketch::Paint({1, 1, 1, 1}));  // the vehicle's material lacks the property
  Darken();
  EXPECT_FALSE(wall->Active());
  ui.Step(0.5);
  // Half of the linear curve: 0.8 * 0.5 = 0.4. Alpha isn't faded.
  EXPECT_NEAR(Light(), 0.4f, 0.04f);
  EXPECT_NEAR(label->color.r, 0.55f, 0.05f);
  EXPECT_EQ(label->color.a, 0.5f);
  EXPECT_EQ(received, "");
  ui.Step(0.6);
  EXPECT_EQ(received, "dark ");
  EXPECT_EQ(Light(), 0);
  Brighten();
  EXPECT_TRUE(wall->Active());
  ui.Step(1.2);
  EXPECT_EQ(received, "dark bright ");
  EXPECT_EQ(Light(), 0.8f);
  EXPECT_EQ(label->color, (engine::Color{1, 0, 0, 0.5f}));
}

TEST_F(Darker, TurnsBackOnTheWay) {
  Darken();
  ui.Step(0.5);
  const float light = Light();
  Brighten();
  ui.Step(0.03);
  EXPECT_GT(Light(), light);
  EXPECT_LT(Light(), light + 0.1f) << "the hall must not flash";
  // Only the remaining half has to be faded back, so less than a full second is enough. The
  // callback of the interrupted darkening never comes.
  ui.Step(0.7);
  EXPECT_EQ(received, "bright ");
  // Starts the opposite fade from inside the callback of the first.
  SceneDarker::StartDarkerScene([this] { Brighten(); });
  ui.Step(1.1);
  EXPECT_LT(Light(), 0.3f);
  ui.Step(1.1);
  EXPECT_EQ(received, "bright bright ");
  EXPECT_EQ(Light(), 0.8f);
}

TEST_F(Darker, TheHallIsBrightAfterItIsDisabled) {
  Darken();
  ui.Step(0.5);
  darker->SetEnabled(false);
  EXPECT_EQ(Light(), 0.8f);
  EXPECT_EQ(label->color, (engine::Color{1, 0, 0, 0.5f}));
  // Disabling finishes the fade and answers its caller, but the wall stays hidden until Brighten.
  EXPECT_EQ(received, "dark ");
  Brighten();
  EXPECT_EQ(received, "dark bright ");
  EXPECT_TRUE(wall->Active());
}

// Otherwise the caller would wait for the callback forever.
TEST_F(Darker, AnswersAtOnceWhereNothingFades) {
  GameSetting::SetQuality(EQuality_Low);
  Darken();
  EXPECT_FALSE(wall->Active());
  EXPECT_EQ(Light(), 0.8f);
  Brighten();
  EXPECT_EQ(received, "dark bright ");
  engine::DestroyNow(&darker->Node());
  Darken();
  EXPECT_TRUE(wall->Active());
  EXPECT_EQ(received, "dark bright dark ");
}

}  // namespace
