/*
 * Checks the spectator's camera in its different views: following the vehicle, looking from above,
 * flying freely and flying to a marked place. The fixture builds a flat map and a custom match
 * that is being watched, then sets the camera up behind a vehicle at x = 100, z = 100. The tests
 * feed input through the vehicle stub or through key events, run frames and compare the position
 * and angles of the one shared eye. Returning from another view has to lead to the same place,
 * {100, 2, 87}.
 */
#include "scene/camera/WatchCameraFallow.h"

#include "core/state/ArenaMatch.h"
#include "core/state/GlobalDatas.h"
#include "core/util/Geometry.h"
#include "engine/terrain.h"
#include "engine/ui/widget.h"
#include "io/input/InputSubsystem.h"
#include "scene/EnvorimentSetter.h"
#include "tests/scene/camera/CameraTest.h"

namespace {

using engine::Vec3;
using enum CameraFallow::Direction;

struct Watch : CameraTest {
  Watch() {
    AddMap();
    // The free view needs a custom match; with the normal mode IsCameraFreeView() is false.
    ArenaMatch::Ins().MatchMode = EMatchMode::EMatchModeCustom;
    GlobalDatas::Datas().IsLookBattle = true;
    camera.Setup(&vehicle);
    camera.ResetCameraFallow();
  }
  // A flat map of 200 × 200 m.
  void AddMap() {
    Add("Envoriment", 0, {100, 0, 100})->Add<EnvorimentSetter>()->MapSize = {200, 200};
    const auto data = std::make_shared<engine::TerrainData>();
    data->side = 2;
    data->size = {200, 10, 200};
    // Two samples per side make four heights. They are all 0, so the ground lies at y = 0.
    data->heights.resize(4);
    Add("Ground", GameActor::LAYER_TERRAIN)->Add<engine::Terrain>()->SetData(data);
    game.Step();
  }
  // Logs each switch of the view from above, so "+-" means that it was entered once and left once.
  WatchCameraFallow camera{[this](bool above) { received += above ? "+" : "-"; }};
  std::string received;
};

TEST_F(Watch, FollowsAsInBattle) {
  ExpectNear(Eye().Position(), {100, 2, 87});
  CameraFallow::EnableShootEffect({}, 0, 0.1f, 0);
  Run(camera, 0.03f);
  EXPECT_LT(Eye().Position().z, 86.95f);
}

TEST_F(Watch, IsThereInTheFirstFrame) {
  WatchCameraFallow another;
  // The eye is moved away first, or the place where the fixture's camera left it would satisfy the
  // check. No frame runs: Setup() alone has to place it.
  Eye().SetPosition({0, 0, 0});
  another.Setup(&vehicle);
  ExpectNear(Eye().Position(), {100, 2, 87});
}

// For example around a lost base, at the end of its battle.
TEST_F(Watch, CirclesItsVehicle) {
  EXPECT_TRUE(camera.SetCameraAutoRotate(360, 4, {}, false));
  // 360 degrees in 4 s make 90 degrees in this second, which turns the offset of 13 m along -z
  // into 13 m along -x. One frame more or less is 0.9 degrees or 0.2 m, within the tolerance.
  Run(camera, 1, 0.01f);
  ExpectNear(Eye().Position(), {87, 2, 100}, 0.3f);
}

TEST_F(Watch, LooksFromAbove) {
  camera.TopViewWatchCamera(true);
  EXPECT_EQ(received, "+");
  Run(camera, 0.3f);
  // Distance and angle are measured from a point 1 m below the vehicle's position.
  const auto way = [&] { return Eye().Position() - (vehicle.at - engine::kUp); };
  EXPECT_NEAR(Length(way()), 125, 0.1f);
  EXPECT_NEAR(Angle(way(), engine::kUp), 25, 0.1f);
  EXPECT_LT(way().z, 0);

  vehicle.input = {0, 0, -60};  // zooms out, far beyond the limit
  Run(camera, 0.1f);
  // The zoom may overshoot its limit of 200 m while input arrives, and springs back once it ends.
  EXPECT_GT(Length(way()), 200);
  vehicle.input = {};
  Run(camera, 3);
  EXPECT_NEAR(Length(way()), 200, 0.1f);

  camera.KickOffCamera(true, true);
  EXPECT_FALSE(CameraView::Ins().CameraKickoff()) << "there is no scope in this view";
  camera.TopViewWatchCamera(false);
  EXPECT_EQ(received, "+-");
  Run(camera, 1);
  ExpectNear(Eye().Position(), {100, 2, 87});
}

TEST_F(Watch, FliesFreelyOverTheMap) {
  vehicle.pitch = -10;  // a little upwards
  Run(camera, 1);
  const auto button = engine::Node::New("Forward");
  button->Add<engine::Sprite>();
  camera.OnKeyDown(button, Forward);
  camera.SetWatchViewMode(EWatchViewMode::FreeView);
  const Vec3 start = Eye().Position();
  Run(camera, 0.5f);
  ExpectNear(Eye().Position(), start);  // the keys were pressed before this view started
  // A pitch of -10 degrees reads as 350, because Euler angles are kept between 0 and 360. The 300
  // below is likewise 60 degrees upwards, where the pitch stops.
  EXPECT_NEAR(Eye().Euler().x, 350, 0.1f);

  camera.OnKeyDown(button, Forward);
  InputSubsystem::ExecuteKeyEvent('a', true, false);
  EXPECT_EQ(button->Get<engine::Widget>()->color.a, 1);
  Run(camera, 0.5f);
  EXPECT_GT(Eye().Position().z, start.z + 5);
  EXPECT_LT(Eye().Position().x, start.x - 5);
  camera.OnKeyUp(button, Forward);
  EXPECT_EQ(button->Get<engine::Widget>()->color.a, 0);
  const float z = Eye().Position().z;
  // The key 'a' is still held, so the camera flies on to the left for 20 s while its z must stay
  // where the forward button was released.
  Run(camera, 20);
  EXPECT_NEAR(Eye().Position().z, z, 0.1f);
  EXPECT_NEAR(Eye().Position().x, 0, 1) << "at the map's edge";
  ExpectNear(CameraView::Ins().CameraTargetPosition, Eye().Position());  // by which things show their details
  camera.ResetFreeView();

  vehicle.input = {0, 100, 0};
  Run(camera, 2);
  EXPECT_NEAR(Eye().Euler().x, 300, 0.1f);
  vehicle.input = {0, -100, 0};
  camera.OnKeyDown({}, Forward);
  Run(camera, 5);
  EXPECT_GT(Eye().Position().y, 0.4f) << "above the ground";
}

TEST_F(Watch, TurnsEquallyFarAtAnyFrameRate) {
  camera.SetWatchViewMode(EWatchViewMode::FreeView);
  const auto turn = [&](float rate) {  // by a finger that moves 450 units a second
    const float before = Eye().Euler().y;
    // The movement is split by frame rate: 15 units a frame at 30 frames a second, 3.75 at 120.
    // Both add up to about 220 units, which turn the camera by about 75 degrees.
    vehicle.input = {450 / rate, 0, 0};
    Run(camera, 0.49f, 1 / rate);
    vehicle.input = {};
    // Lets the turn come to rest before it is measured.
    Run(camera, 3);
    return GameUtil::DeltaAngle(before, Eye().Euler().y);
  };
  const float slow = turn(30);
  EXPECT_NEAR(slow, 75, 5);
  EXPECT_NEAR(turn(120), slow, 5);
}

// The camera doesn't feel them, neither now nor on its return.
TEST_F(Watch, HitsDuringTheFlightDieDown) {
  camera.SetWatchViewMode(EWatchViewMode::FreeView);
  const Vec3 place = Eye().Position();
  CameraFallow::EnableShakeEffect(0.1f, 0);
  // The shake has to run out during the flight although the eye doesn't show it. If its time stood
  // still, it would appear after the return below.
  Run(camera, 1.5f);
  ExpectNear(Eye().Position(), place, 0.001f);
  camera.SetWatchViewMode(EWatchViewMode::FallowView);
  Run(camera, 0.1f);
  ExpectNear(Eye().Position(), {100, 2, 87}, 0.001f);
}

TEST_F(Watch, FliesOnWhenTheWatchedVehicleRespawns) {
  camera.SetWatchViewMode(EWatchViewMode::FreeView);
  Run(camera, 0.1f);
  const Vec3 place = Eye().Position(), way = Eye().Forward();
  vehicle.input = {3, 1, 0};
  camera.OnKeyDown({}, Forward);
  vehicle.at.x = 150;
  // The vehicle is now 50 m away, and input and a key are pending. The reset may use none of these
  // to move or turn the eye.
  camera.ResetCameraFallow();
  ExpectNear(Eye().Position(), place);
  ExpectNear(Eye().Forward(), way);
}

TEST_F(Watch, OnlySpectatorsOfCustomRoomsFlyFreely) {
  camera.SetWatchViewMode(EWatchViewMode::FreeView);
  EXPECT_TRUE(CameraFallow::IsCameraFreeView());
  // The view mode remains FreeView, but the match no longer permits it. The camera then neither
  // flies nor follows the vehicle to its new place.
  ArenaMatch::Ins().MatchMode = EMatchMode::EMatchModeNormal;
  EXPECT_FALSE(CameraFallow::IsCameraFreeView());
  vehicle.at.x = 150;
  const Vec3 start = Eye().Position();
  Run(camera, 1);
  ExpectNear(Eye().Position(), start);
}

TEST_F(Watch, FliesToThePlaceMarkedOnTheMinimap) {
  CameraView::Ins().CamTargetLocPos = {64, -64, 0};  // a quarter of the map east and south of its centre
  camera.SetWatchViewMode(EWatchViewMode::MoveCam);
  Run(camera, 3);
  // 64 units on the minimap are 50 m here, so x = 100 + 50 and z = 100 - 50; the minimap's y
  // becomes the world's z.
  ExpectNear(Eye().Position(), {150, 80, 50}, 0.1f);
  EXPECT_TRUE(CameraFallow::IsCameraFreeView()) << "otherwise the picture turns grey if the watched vehicle is a wreck";
}

TEST_F(Watch, StopsForAKeyThatWasReleasedDuringTheFlight) {
  camera.SetWatchViewMode(EWatchViewMode::FreeView);
  camera.OnKeyDown({}, Forward);
  camera.SetWatchViewMode(EWatchViewMode::MoveCam);
  Run(camera, 3);
  // A press outside the free view has no effect, but a release must count there too. Otherwise the
  // key would still be held when the free view returns.
  camera.OnKeyUp({}, Forward);
  camera.SetWatchViewMode(EWatchViewMode::FreeView);
  const Vec3 place = Eye().Position();
  Run(camera, 1);
  ExpectNear(Eye().Position(), place);
}

}  // namespace
